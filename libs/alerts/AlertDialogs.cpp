/*
 * Lets the user edit the conditions of a CQoAlertMgr and look through the hits they produced. The
 * setup dialog works on m_rows, a copy, so the manager goes on unchanged until OnOK merges that
 * copy with what the manager holds by then and puts it back under the manager's lock. Its list
 * follows the order of m_rows, so a list index is also an index into m_rows. The history window
 * keeps its hits oldest first in m_shown and turns the row number round to display the newest on
 * top. Closing it hides it and tells the manager that the hits were seen.
 */
#include "libs/alerts/AlertDialogs.h"

#include "libs/controls/ListTools.h"
#include "libs/market/Calendar.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/program/Common.h"
#include "libs/quotes/FieldTraits.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockAttr.h"
#include "libs/quotes/StockSource.h"
#include "libs/quotes/TradedSymbol.h"
#include "libs/symbols/Title.h"
#include "platform/text/number.h"

#include <cmath>
#include <ranges>

namespace {

constexpr UINT SetupTemplate = 540, HistoryTemplate = 541;
constexpr int List = 1225;
constexpr int SymbolEdit = 1121, ValueEdit = 1122, NoteEdit = 1123;
constexpr int FieldCombo = 1275, KindCombo = 1276;
constexpr int AlertAddButton = 1101, ChangeButton = 1102, AlertDeleteButton = 1103, SearchButton = 1104,
              SetupButton = 1105;
constexpr int OpensCheck = 1198;

// The field combo is filled in this order, so the index selected there is an index into this
// array.
constexpr int WatchedFields[] = { market::FieldPrice, market::FieldBid, market::FieldAsk, market::FieldChange,
    market::FieldChangeRatio, market::FieldLastVolume, market::FieldVolume };

constexpr DialogText SymbolColumn { 61550, "商品" };
constexpr DialogText ConditionColumn { 61551, "條件" };
constexpr DialogText StateColumn { 61552, "狀態" };
constexpr DialogText NoteColumn { 61553, "備註" };
constexpr DialogText TimeColumn { 61554, "時間" };
constexpr DialogText PriceColumn { 61555, "成交" };
constexpr DialogText Watching { 61556, "監控中" };
constexpr DialogText Triggered { 61557, "已觸發" };
constexpr DialogText Ended { 61565, "已到期" };
// The position of a name is what condition.kind stores, so the order must agree with AlertAtLeast,
// AlertAtMost and AlertReaches.
constexpr DialogText KindNames[] = { { 61558, "大於等於" }, { 61559, "小於等於" }, { 61560, "觸及" } };
constexpr DialogText Unreachable { 61561, "這個數值不可能達到，請重新輸入。" };
constexpr DialogText NotSaved { 61562, "警示條件無法儲存，請確認資料夾可以寫入。" };
constexpr DialogText AskToAdd { 61563, "%s\n%s\n\n這個條件還不在清單裡，要新增嗎？" };

CString TitleOf(const CQoAlertMgr& manager, const CString& symbol)
{
    CString name;
    CStockAttr(symbol).GetName(name);
    return manager.GetEntryCode(symbol) + " " + name;
}

// Whether the field of the symbol can ever have that value.
bool IsReachable(const CString& symbol, int field, double value)
{
    constexpr double LeastRatio = -100;
    CStockAttr attributes(symbol);
    auto kind = GetFieldKind(field);
    bool hasDecimals = kind == FieldKind::Price || kind == FieldKind::Change;
    // Prices and changes are counted in units of the last decimal: 12.34 with two decimals becomes
    // 1234. Other fields keep their value.
    auto units = value * (hasDecimals ? std::pow(10.0, attributes.GetDecimalPt()) : 1);
    // Must come before the conversion to int below, which a huge number would overflow.
    if (std::abs(units) >= market::MarketPrice)
        return false;
    // The multiplication can miss the whole number by a tiny fraction, so the units are rounded
    // and not cut off.
    if (kind == FieldKind::Price)
        return attributes.HasPrice(static_cast<int>(std::lround(units)));
    // A change may have either sign. A percentage of -100 passes and -100.5 is refused; the
    // remaining kinds start at 0.
    return kind == FieldKind::Change || value >= (kind == FieldKind::Percent ? LeastRatio : 0);
}

// The order of the tests decides: a name that has passed on shows as ended even if its condition
// was met before, and lateness is told only of a condition that is still being watched.
CString GetStateText(const CString& symbol, const AlertCondition& condition)
{
    int lastDay = condition.start.lastDay;
    if (HasNamePassedOn(symbol, lastDay)) // which has disarmed it
        return Ended;
    if (!condition.active)
        return Triggered;
    auto* feed = stock_source::GetFeed();
    // Without a feed today is 0, and no last day above 0 counts as reached.
    int today = feed ? market::DateOf(feed->Now()) : 0;
    // Reaching the last day is not enough; as long as the symbol can still be found, the condition
    // isn't shown as ended.
    if (lastDay > 0 && lastDay <= today && !FindSymbol(symbol))
        return Ended;
    PooledKey key(symbol);
    auto lateness = key.Get() ? DescribeLateRights(*key.Get()) : CString();
    return lateness.IsEmpty() ? CString(Watching) : lateness;
}

CString FormatHitTime(const WVSymbolAlertCenterDataItem& hit)
{
    int date = hit.triggerDate, time = hit.triggerTime;
    // The digits are those of the clock: 93005 becomes 09:30:05.
    CString clock = FormatText("%02d:%02d:%02d", time / 10000, time / 100 % 100, time % 100);
    if (GetAlertDay(hit) == GetAlertDay())
        return clock;
    CString day = FormatText("%02d/%02d", date / 100 % 100, date % 100);
    // A hit that was found in a daily bar has the time 0 and shows its day alone.
    return time > 0 ? day + " " + clock : day;
}

}

BEGIN_MESSAGE_MAP(CAlertSetupDlg, CXTResizeDialog)
ON_WM_SIZE()
ON_BN_CLICKED(SearchButton, OnSearch)
ON_BN_CLICKED(AlertAddButton, OnAdd)
ON_BN_CLICKED(ChangeButton, OnChange)
ON_BN_CLICKED(AlertDeleteButton, OnDelete)
ON_NOTIFY(LVN_ITEMCHANGED, List, OnSelected)
END_MESSAGE_MAP()

CAlertSetupDlg::CAlertSetupDlg(CQoAlertMgr& manager, const CString& symbol, CWnd* parent)
    : CXTResizeDialog(SetupTemplate, parent)
    , m_manager(manager)
    , m_firstSymbol(symbol)
{
    // Keeps a quote from disarming conditions while they are being copied.
    auto lock = manager.AlertWLock();
    for (auto& [id, entry] : manager.AlertMap()) {
        for (auto& condition : entry.conditions)
            m_rows.push_back({ id, condition });
    }
    // TakeChangesOfOthers needs this state to tell a row that was deleted here from one that was
    // added elsewhere.
    m_first = m_rows;
}

BOOL CAlertSetupDlg::OnInitDialog()
{
    SetResize(List, { 0, 0 }, { 1, 1 });
    for (int id : { int(IDOK), int(IDCANCEL) })
        SetResize(id, { 1, 1 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();
    m_list.SubclassDlgItem(List, this);
    PrepareList(m_list, { { SymbolColumn, 150 }, { ConditionColumn, 140 }, { StateColumn, 104 }, { NoteColumn, 100 } });
    m_field.SubclassDlgItem(FieldCombo, this);
    m_kind.SubclassDlgItem(KindCombo, this);
    for (int field : WatchedFields) {
        char name[CQOTitleMgr::FieldNameSize];
        CQOTitleMgr::GetFieldName(field, name);
        m_field.AddString(name);
    }
    for (auto& name : KindNames)
        m_kind.AddString(CString(name));
    m_field.SetCurSel(0);
    m_kind.SetCurSel(AlertAtLeast);
    SetDlgItemText(SymbolEdit, m_manager.GetEntryCode(m_firstSymbol));
    // Taken once the symbol is filled in, so that TakeTyped doesn't hold the preset for something
    // typed.
    m_filledIn = GetFields();
    ShowRows(-1);
    if (m_firstSymbol.IsEmpty())
        return TRUE;
    GetDlgItem(ValueEdit)->SetFocus(); // all that is left to type
    // TRUE would make the framework move the focus to the first control again.
    return FALSE;
}

void CAlertSetupDlg::OnSize(UINT type, int width, int height)
{
    CXTResizeDialog::OnSize(type, width, height);
    // The first size messages can arrive before OnInitDialog has attached the list.
    if (m_list.GetSafeHwnd())
        FillLastColumn(m_list);
}

// Rebuilds the list from m_rows; a negative index selects nothing. Selecting a row brings
// OnSelected into play, which overwrites whatever stands in the fields.
void CAlertSetupDlg::ShowRows(int selected)
{
    m_list.DeleteAllItems();
    for (int index = 0; auto& row : m_rows) {
        m_list.InsertItem(index, TitleOf(m_manager, row.symbol));
        m_list.SetItemText(index, 1, row.condition.Describe(row.symbol));
        m_list.SetItemText(index, 2, GetStateText(row.symbol, row.condition));
        m_list.SetItemText(index++, 3, row.condition.note);
    }
    if (selected >= 0)
        SelectRow(m_list, selected);
    EnableButtons();
}

void CAlertSetupDlg::EnableButtons()
{
    for (int id : { ChangeButton, AlertDeleteButton })
        GetDlgItem(id)->EnableWindow(GetSelectedRow(m_list) >= 0);
}

void CAlertSetupDlg::OnSelected(NMHDR*, LRESULT*)
{
    EnableButtons();
    auto selected = GetSelectedRow(m_list);
    // OnDelete shortens m_rows before the list is rebuilt, so the list may for a moment have a row
    // more.
    if (selected < 0 || selected >= std::ssize(m_rows))
        return;
    auto& row = m_rows[selected];
    SetDlgItemText(SymbolEdit, m_manager.GetEntryCode(row.symbol));
    SetDlgItemText(ValueEdit, row.condition.priceText);
    SetDlgItemText(NoteEdit, row.condition.note);
    m_field.SetCurSel(static_cast<int>(std::ranges::find(WatchedFields, row.condition.field) - WatchedFields));
    m_kind.SetCurSel(row.condition.kind);
    // From here on only what differs from the chosen row counts as typed.
    m_filledIn = GetFields();
}

void CAlertSetupDlg::OnSearch()
{
    CString text, symbol;
    GetDlgItemText(SymbolEdit, text);
    if (m_manager.FindSymbol(this, text, true, symbol))
        SetDlgItemText(SymbolEdit, m_manager.GetEntryCode(symbol));
}

CAlertSetupDlg::Fields CAlertSetupDlg::GetFields()
{
    Fields fields { .field = m_field.GetCurSel(), .kind = m_kind.GetCurSel() };
    GetDlgItemText(SymbolEdit, fields.symbol);
    GetDlgItemText(ValueEdit, fields.value);
    GetDlgItemText(NoteEdit, fields.note);
    return fields;
}

// Returns nothing when an entry can't be used, with the focus on the control to correct. The
// symbol is found first because IsReachable needs its decimals and prices. The start of the
// condition is left alone; GetNewStockKey takes it when the row has reached the manager.
std::optional<CAlertSetupDlg::Row> CAlertSetupDlg::ReadFields()
{
    auto refuse = [this](int control, const DialogText& text) {
        qoShowMessageStr(this, CString(text), MB_OK | MB_ICONEXCLAMATION);
        GotoDlgCtrl(GetDlgItem(control)); // gone when a logout has closed the dialog
        return std::nullopt;
    };
    Row row { .isEdited = true };
    CString typed;
    GetDlgItemText(SymbolEdit, typed);
    if (!m_manager.FindSymbol(this, typed, false, row.symbol)) {
        GotoDlgCtrl(GetDlgItem(SymbolEdit));
        return {};
    }
    auto& condition = row.condition;
    GetDlgItemText(ValueEdit, condition.priceText);
    // The condition keeps this text and not the number: it is what gets saved, what IsSame
    // compares and what IsAlertMet reads again.
    condition.priceText = ToPlainNumber(condition.priceText);
    auto value = ReadNumber(condition.priceText);
    if (!value)
        return refuse(ValueEdit, dialog_text::Number);
    GetDlgItemText(NoteEdit, condition.note);
    // Without a selection the combo returns -1, which is raised to the first entry.
    condition.field = WatchedFields[std::max(m_field.GetCurSel(), 0)];
    condition.kind = std::max(m_kind.GetCurSel(), 0);
    if (!IsReachable(row.symbol, condition.field, *value))
        return refuse(ValueEdit, Unreachable);
    return row;
}

std::vector<CAlertSetupDlg::Row>::iterator CAlertSetupDlg::FindSame(const Row& row)
{
    return std::ranges::find_if(m_rows, [&](auto& other) { return other.IsSame(row); });
}

// IsSame ignores whether a condition is still active, so typing one that was already met replaces
// its row and doesn't put a second beside it.
void CAlertSetupDlg::Add(const Row& row)
{
    auto place = FindSame(row);
    if (place == m_rows.end())
        place = m_rows.insert(place, row);
    else
        *place = row;
    ShowRows(static_cast<int>(place - m_rows.begin()));
}

void CAlertSetupDlg::OnAdd()
{
    auto row = ReadFields();
    if (!row)
        return;
    Add(*row);
    GotoDlgCtrl(GetDlgItem(ValueEdit)); // what he types next is another one
}

void CAlertSetupDlg::OnChange()
{
    auto selected = GetSelectedRow(m_list);
    if (auto row = selected >= 0 ? ReadFields() : std::nullopt) {
        // The whole condition is replaced, including its start, so the changed one is watched from
        // the time it is agreed to.
        m_rows[selected] = *row;
        ShowRows(selected);
    }
}

void CAlertSetupDlg::OnDelete()
{
    auto selected = GetSelectedRow(m_list);
    if (selected < 0)
        return;
    m_rows.erase(m_rows.begin() + selected);
    // The fields still show the deleted row. If they weren't marked as filled in, TakeTyped could
    // bring it back on OK.
    m_filledIn = GetFields();
    // Of three rows, deleting index 2 selects index 1. Deleting the only row gives -1, which
    // selects none.
    ShowRows(std::min(selected, static_cast<int>(m_rows.size()) - 1));
}

// Returns false when the dialog has to stay open: the entry is unusable or the user cancelled the
// question. Unchanged fields or a blank value mean there is nothing to take. Without a chosen row,
// or with an equal one in the list, the entry is added unasked; on No it is dropped and OK goes
// on.
bool CAlertSetupDlg::TakeTyped()
{
    auto fields = GetFields();
    if (fields == m_filledIn || fields.value.Trim().IsEmpty())
        return true;
    auto row = ReadFields();
    if (!row)
        return false;
    // With a row chosen, the entry may be a change of that.
    int answer = IDYES;
    if (GetSelectedRow(m_list) >= 0 && FindSame(*row) == m_rows.end()) {
        CString question = FormatText(AskToAdd, TitleOf(m_manager, row->symbol),
            row->condition.Describe(row->symbol) + "  " + row->condition.note);
        answer = qoShowMessageStr(this, question, MB_YESNOCANCEL | MB_ICONQUESTION);
    }
    if (answer == IDYES)
        Add(*row);
    return answer == IDYES || answer == IDNO;
}

// Merges three states: m_first as the base, the manager's present conditions, and m_rows as the
// user left them. If the base was A and B, the user deleted B and the manager now also has C, the
// result is A and C. The caller must hold the manager's lock until the result is written back.
void CAlertSetupDlg::TakeChangesOfOthers()
{
    // The manager files moved symbols under their new id, and without the same step here their
    // rows would match nothing.
    for (auto* rows : { &m_rows, &m_first }) {
        for (auto& row : *rows)
            row.symbol = GetPresentId(row.symbol);
    }
    std::vector<Row> present;
    for (auto& [id, entry] : m_manager.AlertMap()) {
        for (auto& condition : entry.conditions)
            present.push_back({ GetPresentId(id), condition });
    }
    auto isIn = [](auto& rows, auto& row) {
        return std::ranges::any_of(rows, [&](auto& other) { return other.IsSame(row); });
    };
    // An unedited row that the manager no longer has was deleted elsewhere. Edited ones stay, as
    // the manager can't know them yet.
    std::erase_if(m_rows, [&](auto& row) { return !row.isEdited && !isIn(present, row); });
    for (auto& row : m_rows) {
        // One that was met meanwhile must not sound a second time.
        auto isWatched = [&](auto& other) { return other.condition.active && other.IsSame(row); };
        if (!row.isEdited && std::ranges::none_of(present, isWatched))
            row.condition.active = false;
    }
    for (auto& row : present) {
        // A condition that is in m_first but not in m_rows was deleted by the user and must not
        // come back.
        if (!isIn(m_first, row) && !isIn(m_rows, row))
            m_rows.push_back(row);
    }
    // If saving fails, the next OK has to compare with this state and not with that of the
    // opening.
    m_first = std::move(present);
}

void CAlertSetupDlg::OnOK()
{
    // May ask the user something, so it runs before the lock is taken.
    if (!TakeTyped())
        return;
    {
        auto lock = m_manager.AlertWLock();
        TakeChangesOfOthers();
        auto before = std::exchange(m_manager.AlertMap(), {});
        for (auto& row : m_rows) {
            auto& entry = m_manager.AlertMap()[row.symbol];
            entry.conditions.push_back(row.condition);
            // Keeps the count of trades already looked at. Otherwise the next notification would
            // start again at the first trade of the day.
            entry.progress = before[row.symbol].progress;
        }
        // The entries were built without keys, and a condition typed here has no start yet. Both
        // are supplied before the lock is released, so no quote meets a half-finished entry.
        m_manager.GetNewStockKey();
    }
    if (m_manager.Save())
        return CXTResizeDialog::OnOK();
    // Rereads the file, while the rows stay in the dialog for another try.
    m_manager.AlertParamUpdate(); // he may cancel now
    ShowRows(-1);
    qoShowMessageStr(this, CString(NotSaved), MB_OK | MB_ICONEXCLAMATION);
}

BEGIN_MESSAGE_MAP(CAlertHistDlg, CXTResizeDialog)
ON_WM_SIZE()
ON_BN_CLICKED(OpensCheck, OnOpensByItself)
ON_BN_CLICKED(SetupButton, OnSetup)
ON_NOTIFY(LVN_GETDISPINFO, List, OnCellAsked)
ON_NOTIFY(NM_DBLCLK, List, OnOpenSymbol)
END_MESSAGE_MAP()

CAlertHistDlg::CAlertHistDlg(CQoAlertMgr& manager)
    : CXTResizeDialog(HistoryTemplate, nullptr)
    , m_manager(manager)
{
}

CAlertHistDlg::~CAlertHistDlg()
{
    // Destroyed here, while m_list and the handlers of this class still exist.
    if (GetSafeHwnd())
        DestroyWindow();
}

bool CAlertHistDlg::Open(CWnd* parent)
{
    if (!Create(HistoryTemplate, parent))
        return false;
    CenterWindow();
    // A pinned order window would hide it.
    SetWindowPos(&wndTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    qoSetFilterHwnd({ m_hWnd }, 0);
    return true;
}

BOOL CAlertHistDlg::OnInitDialog()
{
    SetResize(List, { 0, 0 }, { 1, 1 });
    SetResize(OpensCheck, { 0, 1 }, { 0, 1 });
    for (int id : { SetupButton, int(IDCANCEL) })
        SetResize(id, { 1, 1 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();
    m_list.SubclassDlgItem(List, this);
    m_list.ModifyStyle(0, LVS_OWNERDATA); // hundreds may be met at once, and few of them are seen
    PrepareList(m_list,
        { { TimeColumn, 104 }, { SymbolColumn, 140 }, { ConditionColumn, 130 }, { PriceColumn, 70 },
            { NoteColumn, 80 } });
    return FALSE;
}

void CAlertHistDlg::OnCancel()
{
    // The window is kept for the next ShowHistory, so hiding it is the only sign that the user is
    // done with these hits.
    m_manager.OnHistorySeen();
    ShowWindow(SW_HIDE);
}

void CAlertHistDlg::OnSize(UINT type, int width, int height)
{
    CXTResizeDialog::OnSize(type, width, height);
    if (m_list.GetSafeHwnd())
        FillLastColumn(m_list);
}

void CAlertHistDlg::ShowHits(const std::vector<AlertHit>& hits)
{
    if (!GetSafeHwnd())
        return;
    CheckDlgButton(OpensCheck, m_manager.OpensHistory());
    // True if the old hits are the beginning of the new ones, compared by pointer. Only then can
    // the selection be carried over.
    bool goesOn = m_shown.size() <= hits.size() && std::equal(m_shown.begin(), m_shown.end(), hits.begin());
    int added = goesOn ? static_cast<int>(hits.size() - m_shown.size()) : 0;
    auto selected = goesOn ? GetSelectedRows(m_list) : std::vector<int>();
    int top = m_list.GetTopIndex();
    m_shown = hits;
    m_list.SetItemCount(static_cast<int>(hits.size()));
    m_list.SetItemState(-1, 0, LVIS_SELECTED);
    // New hits come in at the top. If 3 hits grow to 5, the hit in row 1 moves to row 3.
    for (int row : selected)
        m_list.SetItemState(row + added, LVIS_SELECTED, LVIS_SELECTED);
    // Rows that were scrolled to stay in sight while more come.
    if (top > 0 && added > 0)
        m_list.EnsureVisible(top + added + m_list.GetCountPerPage() - 1, FALSE);
}

CString CAlertHistDlg::GetText(const WVSymbolAlertCenterDataItem& hit, int column) const
{
    // The cases follow the columns set up in OnInitDialog.
    switch (column) {
    case 0:
        return FormatHitTime(hit);
    case 1:
        return TitleOf(m_manager, hit.symbol);
    case 2:
        return hit.message;
    case 3:
        return hit.price == market::NoNumber ? "--" : FormatText("%.10g%s", hit.price, hit.priceMark);
    default:
        // Without a note, Meet uses the message as the name, and the same text would stand in two
        // columns.
        return hit.alertName == hit.message ? CString() : hit.alertName;
    }
}

void CAlertHistDlg::OnCellAsked(NMHDR* header, LRESULT*)
{
    auto& item = reinterpret_cast<NMLVDISPINFO*>(header)->item;
    // Row 0 is the newest hit and the last element: of 5 hits, row 0 reads index 4 and row 4 index
    // 0.
    auto fromEnd = std::ssize(m_shown) - 1 - item.iItem;
    if (item.mask & LVIF_TEXT && fromEnd >= 0 && fromEnd < std::ssize(m_shown))
        CopyFixed(item.pszText, static_cast<std::size_t>(item.cchTextMax), GetText(*m_shown[fromEnd], item.iSubItem));
}

void CAlertHistDlg::OnOpenSymbol(NMHDR*, LRESULT*)
{
    if (auto row = GetSelectedRow(m_list); row >= 0)
        m_manager.OpenSymbol(m_shown.rbegin()[row]->symbol);
}

void CAlertHistDlg::OnOpensByItself()
{
    m_manager.SetOpensHistory(IsDlgButtonChecked(OpensCheck) != 0);
}

void CAlertHistDlg::OnSetup()
{
    // No symbol is passed, so the dialog opens without one filled in.
    CQoAlertMgr::SetupAlert(&m_manager, {}, this);
}
