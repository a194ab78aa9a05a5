/*
 * Runs the dialog in which the user marks the entries of one of two lists and, for the Relative
 * list, fills rows with symbols of his own. All edits go into the rows and m_workLists; only a
 * successful OnOK copies them to m_resultLists. A row's text counts only once ResolveRow has found
 * an id for it, so leaving a field, pressing Enter, ticking a box and OK all lead there. Since a
 * search moves the focus itself, m_suppressCheck holds back the checks that this would set off.
 */
#include "panes/tick/chart/BenchListDlg.h"

#include "libs/text/Texts.h"
#include "platform/ctl/edit.h"
#include "platform/dlg/ddx.h"
#include "shell/AppValues.h"
#include "util/SymbolSearch.h"
#include "util/Values.h"

namespace {

constexpr UINT DialogId = 353, FirstListNameId = 60520, DuplicateId = 63723, NothingCheckedId = 43516;
// Posted by the dialog to itself, with the row as wParam.
constexpr UINT WM_VALIDATE_ROW = WM_USER + 0xc8;
constexpr UINT ButtonStrip = 55;
constexpr int SearchImage = 2, ImageSide = 16, FlatButton = 2;

// The rectangle is in client coordinates, as MoveWindow expects for a child. The control must
// exist, as the pointer isn't checked.
CRect GetItemRect(const CWnd& dialog, int id)
{
    CRect rect;
    dialog.GetDlgItem(id)->GetWindowRect(&rect);
    dialog.ScreenToClient(&rect);
    return rect;
}

}

// The range entries require the ids of each kind of row control to be consecutive; the handlers
// subtract the first id to get the row.
BEGIN_MESSAGE_MAP(CBenchListDlg, CDialog)
ON_BN_CLICKED(DrawBox, UpdateLayout)
ON_CONTROL(CBN_SELCHANGE, ListCombo, OnListChosen)
ON_CONTROL_RANGE(BN_CLICKED, FirstLookup, FirstLookup + RowCount - 1, OnLookup)
ON_CONTROL_RANGE(BN_CLICKED, FirstCheck, FirstCheck + RowCount - 1, OnRowChecked)
ON_CONTROL_RANGE(EN_KILLFOCUS, FirstEdit, FirstEdit + RowCount - 1, OnEditLeft)
ON_MESSAGE(WM_VALIDATE_ROW, OnValidateRow)
END_MESSAGE_MAP()

CBenchListDlg::CBenchListDlg(
    bool showBenchmark, int listIndex, const CBenchList* relative, const CBenchList* absolute, CWnd* parent)
    : CDialog(DialogId, parent)
    , m_showBenchmark(showBenchmark)
    , m_listIndex(listIndex)
    , m_resultLists { *relative, *absolute }
    , m_workLists(m_resultLists)
{
}

// Only attaches the controls. Texts and marks are moved by hand, so a later UpdateData wouldn't
// store them.
void CBenchListDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, ListCombo, m_combo);
    DDX_Control(exchange, CheckList, m_checkList);
    for (int id = FirstLookup; auto& row : m_rows)
        DDX_Control(exchange, id++, row.lookup);
}

BOOL CBenchListDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    // Recorded before UpdateLayout can move anything, because these places are its starting point
    // each time.
    m_listRect = GetItemRect(*this, CheckList);
    m_labelRect = GetItemRect(*this, ListLabel);
    CheckDlgButton(DrawBox, m_showBenchmark);
    m_toolTip.Create(this, 0);
    for (auto& row : m_rows) {
        m_toolTip.AddWindowTool(&row.lookup, GetString(texts::SearchSymbol));
        row.lookup.SetBitmap(ButtonStrip, ImageSide, ImageSide, SearchImage);
        row.lookup.SetStyle(FlatButton);
    }
    // The order matters: FillListCombo settles m_shownList, FillCheckList reads it, and
    // UpdateLayout needs it together with the number of combo items.
    FillListCombo();
    FillCheckList();
    FillCustomRows();
    UpdateLayout();
    return TRUE;
}

// ---- The lists of the service -------------------------------------------------------------------------------------

void CBenchListDlg::FillListCombo()
{
    for (auto& list : m_workLists) {
        if (list.GetCount() == 0)
            continue;
        // The kind serves as item data and as index into m_workLists. An empty list gets no item;
        // if both are empty, m_shownList keeps its initial value.
        int item = m_combo.AddString(GetString(FirstListNameId + static_cast<UINT>(list.GetKind())));
        m_combo.SetItemData(item, static_cast<DWORD_PTR>(list.GetKind()));
        // The first item is selected as a fallback and gives way when the list of the wanted kind
        // follows.
        if (item == 0 || list.GetKind() == m_listIndex) {
            m_combo.SetCurSel(item);
            m_shownList = list.GetKind();
        }
    }
}

void CBenchListDlg::FillCheckList()
{
    m_checkList.ResetContent();
    // Item n must stand for entry n, because StoreChecks reads the marks back by position. A
    // sorting list box would mix them up.
    for (auto& [symbol, isChecked] : GetShownList().GetEntries())
        m_checkList.SetCheck(m_checkList.AddString(FormatSymbolTitle(symbol)), isChecked);
}

void CBenchListDlg::StoreChecks()
{
    for (int item = 0; auto& entry : GetShownList().GetEntries())
        entry.isChecked = m_checkList.GetCheck(item++) == 1;
}

void CBenchListDlg::OnListChosen()
{
    // Has to come before m_shownList changes, or the marks on screen would be stored in the newly
    // chosen list.
    StoreChecks();
    m_shownList = static_cast<int>(m_combo.GetItemData(m_combo.GetCurSel()));
    FillCheckList();
    UpdateLayout();
}

void CBenchListDlg::UpdateLayout()
{
    bool isOn = IsDlgButtonChecked(DrawBox) != 0, showsRows = m_shownList == CBenchList::Relative;
    m_combo.EnableWindow(isOn && m_combo.GetCount() > 1);
    m_checkList.EnableWindow(isOn);
    std::vector<UINT> custom { CustomGroup, ServiceGroup };
    for (UINT row = 0; row < RowCount; ++row)
        custom.insert(custom.end(), { FirstLookup + row, FirstEdit + row, FirstCheck + row });
    for (UINT id : custom) {
        auto* control = GetDlgItem(static_cast<int>(id));
        control->ShowWindow(showsRows ? SW_SHOW : SW_HIDE);
        // The rows are disabled when hidden, too, and OnOK relies on that to skip their
        // validation. ServiceGroup is always left enabled.
        control->EnableWindow(id == ServiceGroup || (showsRows && isOn));
    }
    // Starts from the recorded places, not the current ones, so repeated calls don't add up their
    // shifts.
    CRect list = m_listRect, label = m_labelRect;
    if (!showsRows) {
        CRect rows = GetItemRect(*this, CustomGroup);
        label.OffsetRect(rows.left - label.left, GetItemRect(*this, ServiceGroup).top - label.top);
        // Without the rows, the list takes over their width and bottom edge but keeps its distance
        // from the label: if that was 4 pixels, a label ending at 20 puts the list at 24.
        list = { rows.left, label.bottom + m_listRect.top - m_labelRect.bottom, rows.right, rows.bottom };
    }
    m_checkList.MoveWindow(list);
    GetDlgItem(ListLabel)->MoveWindow(label);
}

// ---- The user's own rows ------------------------------------------------------------------------------------------

void CBenchListDlg::FillCustomRows()
{
    auto& list = m_workLists[CBenchList::Relative];
    for (int index = 0; auto& row : m_rows) {
        // A symbol without a display name leaves its row blank and its id empty. An accepted one
        // starts with wasAccepted set, so that ValidateRow doesn't tick a row that was stored
        // unticked.
        if (GetSymbolDisplayName(list.GetCustomSymbol(index), row.text)) {
            row.id = list.GetCustomSymbol(index);
            row.wasAccepted = true;
            SetDlgItemText(static_cast<int>(FirstEdit) + index, row.text);
            CheckDlgButton(static_cast<int>(FirstCheck) + index, list.IsCustomChecked(index));
        }
        ++index;
    }
}

CString CBenchListDlg::GetRowText(UINT row) const
{
    CString text;
    GetDlgItemText(static_cast<int>(FirstEdit + row), text);
    return text;
}

std::optional<UINT> CBenchListDlg::GetFocusedRow() const
{
    for (UINT row = 0; row < RowCount; ++row) {
        if (HasFocus(FirstEdit + row))
            return row;
    }
    return {};
}

bool CBenchListDlg::ResolveRow(UINT row, bool viaButton)
{
    auto query = GetRowText(row);
    // Text that still matches the accepted one, whatever its case, needs no search. The button is
    // pressed to find something else, so it searches with an empty query instead.
    if (!m_rows[row].id.IsEmpty() && query.CompareNoCase(m_rows[row].text) == 0) {
        if (!viaButton)
            return true;
        query.Empty();
    }
    CString id, text;
    // The search window takes the focus from the edit field, which would otherwise post another
    // check of the same row. The former value is put back at the end, in case it was already set.
    bool wasSuppressed = std::exchange(m_suppressCheck, true);
    bool isFound = OpenSymbolSearch(this, query, id) && GetSymbolDisplayName(id, text);
    // The row itself is left out, so choosing its own symbol again isn't a duplicate. On a
    // failure, id and text keep their former values.
    auto isTaken = [&](const Row& other) { return &other != &m_rows[row] && other.id.CompareNoCase(id) == 0; };
    if (isFound && std::ranges::any_of(m_rows, isTaken)) {
        ShowMessageBoxById(this, DuplicateId);
        isFound = false;
    }
    if (isFound) {
        m_rows[row].id = id;
        m_rows[row].text = text;
        SetDlgItemText(static_cast<int>(FirstEdit + row), text);
    } else
        GotoDlgCtrl(GetDlgItem(static_cast<int>(FirstEdit + row))); // gone with a page that was closed meanwhile
    m_suppressCheck = wasSuppressed;
    return isFound;
}

bool CBenchListDlg::ValidateRow(UINT row, bool fromCheckBox)
{
    auto check = static_cast<int>(FirstCheck + row);
    bool isChecked = IsDlgButtonChecked(check) != 0, isEmpty = GetRowText(row).IsEmpty();
    // Emptying an unticked row is how a symbol is removed. Clearing wasAccepted lets the next
    // symbol in this row be ticked automatically again.
    if (isEmpty && !isChecked) {
        m_rows[row].id = m_rows[row].text = CString();
        m_rows[row].wasAccepted = false;
        return true;
    }
    // The user is about to take the mark off the row that he has emptied.
    if (isEmpty && !fromCheckBox && HasFocus(FirstCheck + row))
        return true;
    if (!ResolveRow(row, false))
        return false;
    // Only the first accepted symbol ticks the row; later changes leave the mark to the user. With
    // the focus on the check box, his click decides. wasAccepted is set in either case, as the
    // exchange runs first.
    if (!std::exchange(m_rows[row].wasAccepted, true) && !HasFocus(FirstCheck + row))
        CheckDlgButton(check, TRUE);
    return true;
}

void CBenchListDlg::OnLookup(UINT id)
{
    UINT row = id - FirstLookup;
    // Read before ResolveRow fills in the text. Replacing a symbol by the button doesn't touch its
    // mark here.
    bool wasEmpty = GetRowText(row).IsEmpty();
    if (!m_suppressCheck && ResolveRow(row, true) && wasEmpty)
        CheckDlgButton(static_cast<int>(FirstCheck + row), TRUE);
}

void CBenchListDlg::OnRowChecked(UINT id)
{
    // An empty row that stayed checked would ask again whenever it is left.
    if (!ValidateRow(id - FirstCheck, true) && GetRowText(id - FirstCheck).IsEmpty())
        CheckDlgButton(static_cast<int>(id), FALSE);
}

// Only afterwards is it known where the focus has gone.
void CBenchListDlg::OnEditLeft(UINT id)
{
    if (!m_suppressCheck)
        PostMessage(WM_VALIDATE_ROW, id - FirstEdit);
}

LRESULT CBenchListDlg::OnValidateRow(WPARAM row, LPARAM)
{
    // Nothing is checked when the focus has left the dialog or gone to Cancel, so that a
    // half-typed symbol doesn't open a search then.
    if (row < RowCount && !m_suppressCheck && IsChild(GetFocus()) && !HasFocus(IDCANCEL))
        ValidateRow(static_cast<UINT>(row), false);
    return 0;
}

BOOL CBenchListDlg::PreTranslateMessage(MSG* message)
{
    // Enter in a row's field looks up its text. Passed on, the key would press the default button
    // and close the dialog.
    auto row = message->message == WM_KEYDOWN && message->wParam == VK_RETURN ? GetFocusedRow() : std::nullopt;
    if (!row)
        return CDialog::PreTranslateMessage(message);
    ResolveRow(*row, false);
    return TRUE;
}

// ---- Closing ------------------------------------------------------------------------------------------------------

bool CBenchListDlg::IsAnyChecked()
{
    // The user's rows count only while they are on display; marks left in them don't count for the
    // other list.
    bool hasRows = m_shownList == CBenchList::Relative;
    return GetShownList().GetCheckedCount() > 0 || (hasRows && GetShownList().GetCustomCheckedCount() > 0);
}

void CBenchListDlg::OnOK()
{
    auto& relative = m_workLists[CBenchList::Relative];
    for (UINT row = 0; row < RowCount; ++row) {
        bool isEditable = GetDlgItem(static_cast<int>(FirstEdit + row))->IsWindowEnabled();
        // Returning keeps the dialog open. Rows before this one are in m_workLists by then, but
        // m_resultLists is still unchanged.
        if (isEditable && GetRowText(row) != m_rows[row].text && !ValidateRow(row, false))
            return;
        relative.SetCustomSymbol(static_cast<int>(row), m_rows[row].id);
        relative.SetCustomChecked(static_cast<int>(row), IsDlgButtonChecked(static_cast<int>(FirstCheck + row)) != 0);
    }
    // Must precede IsAnyChecked, which counts the marks in the work list, not those on screen.
    StoreChecks();
    if (IsDlgButtonChecked(DrawBox) && !IsAnyChecked()) {
        ShowMessageBoxById(this, NothingCheckedId);
        GotoDlgCtrl(GetDlgItem(IDOK));
        return;
    }
    m_showBenchmark = IsDlgButtonChecked(DrawBox) != 0;
    // With an empty combo box nothing could be chosen, so the caller's index is kept.
    if (m_combo.GetCount() > 0)
        m_listIndex = m_shownList;
    m_resultLists = m_workLists;
    // Closing moves the focus as well, and leaving a field must not post a check to a dialog that
    // is going away.
    m_suppressCheck = true;
    CDialog::OnOK();
}

void CBenchListDlg::OnCancel()
{
    m_suppressCheck = true;
    CDialog::OnCancel();
}
