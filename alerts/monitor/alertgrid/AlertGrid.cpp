/*
 * Shows the alerts of a monitor pane as a grid, by time or by symbol, with the tabs, buttons and
 * filter around it. Hits are queued under m_lock by OnAlertHit() and BeginAnew(); the timer or
 * SetShown() then calls TakeHits(), which moves the accepted ones into m_store. Painting,
 * measuring and mouse handling read the rows back through GetItem() and have GetCells() format
 * them. Order, sorting, filter and column widths live in the settings of the pane, which must be
 * up to date before the methods that apply them run.
 */
#include "alerts/monitor/alertgrid/AlertGrid.h"

#include "alerts/monitor/alertgrid/AlertSignalSourceSettingDlg.h"
#include "alerts/monitor/alertgrid/RTMonitorProgressDlg.h"
#include "alerts/monitor/alertgrid/TriggerAuth.h"
#include "alerts/monitor/MonitorCellDraw.h"
#include "alerts/monitor/RIRModeData.h"
#include "alerts/monitor/RIRPaneWnd.h"
#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/Fields.h"
#include "libs/market/FieldSet.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "services/LoginState.h"
#include "shell/AppValues.h"
#include "ui/grid/EmptyNote.h"
#include "ui/grid/GridColors.h"
#include "ui/table/StripControls.h"

namespace {

constexpr UINT GridId = 9037;
constexpr UINT TimeText = 64134, SymbolText = 64133;
constexpr UINT AllText = 47858, BullText = 64129, BearText = 64130, NoSourceText = 64125;
constexpr int ColorButtonOff = 480, ColorButtonOn = 481, ColorButtonText = 482, ColorButtonTextOn = 483;
constexpr int TabKind = 2;
constexpr UINT_PTR HitTimer = 1004;
constexpr UINT HitMs = 300;
constexpr int LeftMargin = 2, ButtonGap = 3, TitleGap = 40, TabsHeight = 18;
constexpr COLORREF OwnSourceColor = RGB(36, 131, 243);
constexpr int SortedAtOnce = 5000; // rows; more take a while, and the user is told

int GetWidth(CFontRef& font, const CString& text)
{
    return static_cast<int>(font.CalcTextSizeCached(nullptr, text).cx);
}

}

IMPLEMENT_DYNCREATE(CAlertGrid, CGrid)

BEGIN_MESSAGE_MAP(CAlertGrid, CGrid)
ON_WM_TIMER()
ON_WM_PAINT()
ON_WM_SETCURSOR()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, OnToolTipText)
END_MESSAGE_MAP()

// ---- Its life

CAlertGrid::~CAlertGrid()
{
    // Comes first, so that no further hits are announced to a grid that is being taken down.
    if (auto* data = GetIWVSymbolAlertData())
        data->RemoveListener(this);
    if (!GetSafeHwnd())
        return;
    m_marks.Reset(m_hWnd);
    // These windows are children of the pane, not of the grid, so destroying the grid would leave
    // them standing.
    for (auto* window : { static_cast<CWnd*>(&m_toolTip), static_cast<CWnd*>(&m_timeButton),
             static_cast<CWnd*>(&m_symbolButton), static_cast<CWnd*>(&m_filter), static_cast<CWnd*>(&m_tabs) })
        window->DestroyWindow();
    DestroyWindow();
}

bool CAlertGrid::Create(RIRPaneWnd& pane)
{
    m_pane = &pane;
    auto& settings = *pane.GetSettings();
    if (!CGrid::Create(CRect(), &pane, GridId) || !CreateControls())
        return false;
    EnableToolTips(TRUE);
    // Remembers the stored sort column as the one clicked last, so that the first click on it
    // continues its cycle instead of starting over.
    m_clickedField = settings.SortColumn;
    ApplySorting();
    SetUpColumns();
    m_filter.SetFilter(settings.FilterKind, settings.FilterText);
    Attach();
    SetTimer(HitTimer, HitMs);
    return true;
}

// The first page of a user may stand before his alerts are there.
void CAlertGrid::Attach()
{
    auto* data = GetIWVSymbolAlertData();
    // The flag is set only once the data exist, because || skips the exchange while the pointer is
    // null. Until then each tick of the timer tries again; afterwards the call does nothing.
    if (!data || std::exchange(m_isAttached, true))
        return;
    for (int kind : m_pane->GetSettings()->TriggerSource) {
        if (CWVTriggerAuth::IsAllowed(kind))
            m_sources.push_back(CWVTriggerAuth::GetKindName(kind));
    }
    // The sources must be listed by now: Accepts() refuses a hit whose source is not among them.
    data->AddListener(this);
    data->RequestHits(this);
}

bool CAlertGrid::CreateControls()
{
    constexpr DWORD Style = WS_CHILD | WS_CLIPSIBLINGS | BS_CENTER;
    if (!m_toolTip.Create(m_pane, 0) || !m_timeButton.Create(GetString(TimeText), Style, CRect(), m_pane, AlertsByTime)
        || !m_symbolButton.Create(GetString(SymbolText), Style, CRect(), m_pane, AlertsBySymbol)
        || !m_filter.Create(*m_pane, *this, m_toolTip) || !m_tabs.Create(WS_CHILD, CRect(), m_pane, AlertTabStrip))
        return false;
    // The position of a tab is the number that GetTab() hands to the store, so this order has to
    // match AlertsAll and its siblings.
    for (auto text : { AllText, BullText, BearText })
        m_tabs.InsertTab(m_tabs.GetTabCount(), GetString(text));
    m_tabs.SetTabBitmap(TabKind);
    m_tabs.SetShowRotationBtn(FALSE);
    m_tabs.SetCurSel(AlertsAll);
    // No columns exist yet at this point; SetOrder() checks for that before it measures them.
    SetOrder(m_pane->GetSettings()->SortField);
    ColorControls();
    return true;
}

void CAlertGrid::ColorControls()
{
    auto* colors = GetColorSetOf(m_pane);
    if (!colors)
        return;
    for (auto* button : { &m_timeButton, &m_symbolButton }) {
        button->SetTowStateFaceColor(colors->GetColor(ColorButtonOff), colors->GetColor(ColorButtonOn));
        button->SetTwoStateTextColor(colors->GetColor(ColorButtonText), colors->GetColor(ColorButtonTextOn));
        // The border takes the same colour in both states, so only face and text show which button
        // is on.
        button->SetTowStateBorderColor(colors->GetColor(ColorButtonOff), colors->GetColor(ColorButtonOff));
    }
    m_filter.OnColorChanged();
    m_tabs.SetBKColor(colors->GetStyleColumn(), colors->GetColor(ColorPaneBack));
}

void CAlertGrid::OnColorChange()
{
    ColorControls();
    Invalidate();
}

void CAlertGrid::ApplyFieldSettings()
{
    // The symbols are built again by GetSymbol() when next needed. FitColumn(-1) then measures all
    // columns and overwrites the widths just read from the settings.
    m_symbols.clear();
    SetUpColumns();
    FitColumn(-1);
}

// ---- Alerts on their way

int CAlertGrid::OnAlertHit(AlertHit hit)
{
    std::lock_guard guard(m_lock);
    // Before the history has come, hits are dropped, as BeginAnew() replaces the queue anyway.
    // Later the sequence must rise: after 41, another 41 is ignored and 42 is queued. Only the
    // queue is touched here; rows and windows wait for TakeHits().
    if (!m_awaitsHistory && hit && hit->sequence > m_lastSequence) {
        m_lastSequence = hit->sequence;
        m_incoming.hits.push_back(std::move(hit));
    }
    return 0;
}

int CAlertGrid::BeginAnew(const AlertHits& hits)
{
    std::lock_guard guard(m_lock);
    // Discards whatever was still queued, as the new list stands for everything so far.
    m_incoming = { hits, true };
    // Relies on the last hit having the highest sequence: after 7, 8, 9 the next one taken must be
    // at least 10. With an empty list, anything above 0 will do.
    m_lastSequence = hits.empty() ? 0 : hits.back()->sequence;
    m_awaitsHistory = false;
    return 0;
}

void CAlertGrid::OnTimer(UINT_PTR id)
{
    if (id != HitTimer)
        return CGrid::OnTimer(id);
    // Runs even while the grid is hidden, so that hits are collected from the moment the data
    // exist. They stay queued until the grid is shown.
    Attach();
    if (m_isShown)
        TakeHits();
}

void CAlertGrid::SetShown(bool isShown)
{
    m_isShown = isShown;
    // Saves the user from seeing old rows until the next tick.
    if (isShown)
        TakeHits();
}

void CAlertGrid::TakeHits()
{
    Incoming incoming;
    {
        // The queue is swapped for an empty one, so the lock is held for a moment only and not
        // while the store and the windows are at work.
        std::lock_guard guard(m_lock);
        std::swap(incoming, m_incoming);
    }
    // A new list without hits must still get through, since it has to clear the old rows.
    // Otherwise an idle tick ends here and repaints nothing.
    if (incoming.hits.empty() && !incoming.isAnew)
        return;
    if (incoming.isAnew)
        m_store.Clear();
    for (auto& hit : incoming.hits) {
        if (Accepts(*hit))
            m_store.Add(hit);
    }
    if (incoming.isAnew)
        return ShowRowsAnew();
    auto isWider = m_pane->GetSettings()->AutoCol && WidenColumns();
    // By symbol, a new hit can move rows, and the marks are drawn by row number.
    if (IsBySymbol())
        m_marks.Reset(m_hWnd);
    // Layout() reserves room for the scrollbar according to the number of rows and the width of
    // the columns, so it has to be run again when either may have outgrown the area.
    if (isWider || GetRowCount() > GetVisibleRowCount())
        m_pane->RecalcLayout();
    Invalidate();
}

bool CAlertGrid::Accepts(const WVSymbolAlertCenterDataItem& hit) const
{
    if (hit.symbol.IsEmpty() || !std::ranges::count(m_sources, hit.source))
        return false;
    auto* list = m_pane->GetSymbolList();
    int index = 0;
    // A pane without a symbol list, or with an empty one, takes the hits of any symbol. The index
    // is required by the call and not used.
    return !list || list->GetCount() == 0 || list->FindSymbol(hit.symbol, index);
}

void CAlertGrid::OnQuoteNotify(const DataNotify& notify)
{
    auto kind = notify.GetKind();
    if (kind != RWS_ExchChange && kind != RWS_ExchSymbolChage && kind != RWS_DirectoryChange
        && kind != RWS_SpreadChange)
        return;
    // Drops the cached symbols so that the next paint builds them from the changed data.
    // References got from GetSymbol() are invalid after this.
    m_symbols.clear();
    Invalidate();
}

// Each user has alerts of his own.
void CAlertGrid::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    // The payload is read as a command only for this kind of notice; for other kinds the pointer
    // stays null.
    auto* command = kind == QOS_Command ? reinterpret_cast<const QosCommand*>(payload) : nullptr;
    // m_isAttached also vouches for the data pointer, which is used here without a test of its
    // own: Attach() sets the flag only after finding the data.
    if (m_isAttached && command && command->command == QOSC_State && std::atoi(command->text) == StateLoggedIn)
        GetIWVSymbolAlertData()->Reload(0);
}

// ---- Rows

bool CAlertGrid::IsBySymbol() const
{
    // SortField holds the order of the rows, by time or by symbol. The column they are sorted by
    // is kept apart, in SortColumn.
    return m_pane->GetSettings()->SortField == MonitorBySymbol;
}

int CAlertGrid::GetTab() const
{
    // With no tab selected the control reports a negative index, which counts as the first tab.
    return std::max(m_tabs.GetCurSel(), 0);
}

int CAlertGrid::GetRowCount() const
{
    return m_store.GetRowCount(IsBySymbol(), GetTab());
}

int CAlertGrid::GetArrivedCount() const
{
    return m_store.GetArrivedCount(GetTab());
}

AlertHit CAlertGrid::GetItem(int visibleRow) const
{
    // Rows are counted from the top of the window: with m_firstRow at 20, visible row 3 is row 23
    // of the store. Callers take a null result as the end of the rows.
    return m_store.GetRow(IsBySymbol(), GetTab(), m_firstRow + visibleRow);
}

std::vector<CString> CAlertGrid::GetSymbols() const
{
    std::vector<CString> symbols;
    // Asks for the rows by symbol even when the grid shows them by time, so a symbol with several
    // hits is not listed once per hit.
    for (int row = 0; row < m_store.GetRowCount(true, GetTab()); ++row)
        symbols.push_back(m_store.GetRow(true, GetTab(), row)->symbol);
    return symbols;
}

void CAlertGrid::SetFirstRow(int row)
{
    if (std::exchange(m_firstRow, row) == row)
        return;
    NoteScrolledByUser();
    m_marks.Reset(m_hWnd);
    Invalidate();
}

void CAlertGrid::ShowRowsAnew()
{
    NoteScrolledByUser();
    m_marks.Reset(m_hWnd);
    if (m_pane->GetSettings()->AutoCol)
        WidenColumns();
    m_pane->ResetRowScroll();
    Invalidate();
}

void CAlertGrid::SetOrder(int order)
{
    // Sets the buttons and the display but not the settings. IsBySymbol() reads those, so
    // SortField must already hold the new order.
    m_timeButton.SetCheck(order == MonitorByTime);
    m_symbolButton.SetCheck(order == MonitorBySymbol);
    NoteScrolledByUser();
    m_marks.Reset(m_hWnd);
    if (m_columns.Count() > 0 && m_pane->GetSettings()->AutoCol)
        WidenColumns();
    Invalidate();
}

void CAlertGrid::OnTabChange()
{
    ShowRowsAnew();
}

void CAlertGrid::OnFilterChanged(int kind, CString text)
{
    auto& settings = *m_pane->GetSettings();
    // Stored as well as applied, so that Create() can restore the filter.
    settings.FilterKind = kind;
    settings.FilterText = text;
    m_store.SetFilter({ kind, text });
    ShowRowsAnew();
}

// ---- Sorting

// The settings call the state of the sorting its direction: none, descending, ascending.
void CAlertGrid::SortBy(int column)
{
    constexpr int StateCount = 3;
    if (!IsBySymbol())
        return;
    auto& settings = *m_pane->GetSettings();
    auto field = m_pane->GetColumnField(column);
    auto isSameAgain = std::exchange(m_clickedField, field) == field;
    // With none, descending and ascending as 0, 1 and 2, repeated clicks on a column go 1, 2, 0
    // and then 1 again. Another column starts with descending.
    settings.Ascending = isSameAgain ? (settings.Ascending + 1) % StateCount : SortMarkDescending;
    settings.SortColumn = settings.Ascending == SortMarkNone ? RIRModeData::NoSortColumn : field;
    ApplySorting();
    {
        std::optional<CRTMonitorProgressDlg> notice;
        if (m_store.GetCount() > SortedAtOnce)
            notice.emplace(*this);
        // The count itself is not needed. The call makes the store work out its rows while the
        // notice is still up; without it, that would happen after the notice has gone.
        GetRowCount();
    }
    ShowRowsAnew();
    m_pane->MarkChanged();
}

void CAlertGrid::ApplySorting()
{
    auto& settings = *m_pane->GetSettings();
    auto field = settings.SortColumn;
    if (settings.Ascending == SortMarkNone || field == RIRModeData::NoSortColumn)
        return m_store.SetSorting({}, false);
    // The field is captured by value, so the function keeps its column even if the settings
    // change. It also uses the grid itself, whose member the store is.
    m_store.SetSorting([this, field](auto& hit) { return GetCells(*hit).MakeSortKey(field); },
        settings.Ascending == SortMarkAscending);
}

// ---- Columns

CFontRef* CAlertGrid::GetFont(bool forText) const
{
    return m_pane->GetSettings()->GetFontRef(forText ? FontText : FontDigit);
}

int CAlertGrid::GetTextHeight() const
{
    // The pane is null until Create() has run, and the height is then 0.
    auto* font = m_pane ? GetFont(true) : nullptr;
    return font ? font->GetHeight() : 0;
}

void CAlertGrid::SetUpColumns()
{
    auto& settings = *m_pane->GetSettings();
    RemoveAllColumns();
    // The columns must exist before any is measured, because MeasureColumn() reads their titles
    // from m_columns.
    for (auto& column : m_pane->GetColumns())
        AddColumn(column.title, GridColumns::MinimumWidth);
    for (int column = 0; column < m_columns.Count(); ++column) {
        auto& stored = settings.ColumnWidth[column];
        // A width of 0 means that none has been stored. The measured one is written back through
        // the reference and so kept in the settings.
        if (stored == 0)
            stored = static_cast<UINT>(MeasureColumn(column));
        SetColumnWidth(column, static_cast<int>(stored));
    }
    auto fixed = ::GetFixedColumnCount(settings);
    SetFixedColumnCount(fixed);
    ShowHeader(settings.ShowHeader);
    SetRowTextHeight(GetTextHeight());
    SetLayoutMode(GridFromLeft);
    // The inner max keeps the upper bound from falling below the lower one, which std::clamp
    // forbids: 3 columns, all fixed, give the range 3 to 3. With 10 columns and 2 fixed, a stored
    // 0 becomes 2 and a stored 15 becomes 9.
    SetFirstScrollColumn(std::clamp(settings.FirstCol, fixed, std::max(m_columns.Count() - 1, fixed)));
}

int CAlertGrid::MeasureColumn(int column) const
{
    auto *textFont = GetFont(true), *digitFont = GetFont(false);
    if (!textFont || !digitFont)
        return GridColumns::MinimumWidth;
    auto field = m_pane->GetColumnField(column);
    auto isText = IsAlertTextColumn(field);
    auto widest = GetWidth(*textFont, m_columns[column].title + "國");
    auto digit = GetWidth(*digitFont, "8");
    // The change column gets more room, as a triangle may be drawn there. With a digit 8 wide it
    // adds 16 to the two margins, other columns add 4.
    auto margin = 2 * GridTextMargin + (field == market::FieldChange ? 2 * digit : digit / 2);
    // The last fixed column makes room for the marks, as wide as a row is high.
    if (ShowsMarks() && field == m_pane->GetColumnField(GetFixedColumnCount() - 1))
        margin += GetRowHeight();
    // Only the rows in view are measured, so the result depends on the scroll position but not on
    // the length of the list.
    for (int row = 0; row < GetVisibleRowCount(); ++row) {
        auto hit = GetItem(row);
        if (!hit)
            break;
        auto text = GetCells(*hit).Format(field).text;
        auto size
            = isText ? textFont->CalcTextSizeCached(nullptr, text) : digitFont->CalcValueSizeCached(nullptr, text);
        widest = std::max(widest, static_cast<int>(size.cx) + margin);
    }
    return widest;
}

void CAlertGrid::FitColumn(int column)
{
    auto& widths = m_pane->GetSettings()->ColumnWidth;
    for (int index = 0; index < m_columns.Count(); ++index) {
        // A negative column stands for all of them. Unlike WidenColumns(), this can also make a
        // column narrower.
        if (column >= 0 && index != column)
            continue;
        auto width = MeasureColumn(index);
        widths[index] = static_cast<UINT>(width);
        SetColumnWidth(index, width);
    }
    SetLayoutMode(GridFromLeft);
    RecalcLayout();
    Invalidate();
}

bool CAlertGrid::WidenColumns()
{
    auto& widths = m_pane->GetSettings()->ColumnWidth;
    auto isWider = false;
    for (int column = 0; column < m_columns.Count(); ++column) {
        auto width = MeasureColumn(column);
        // Columns only grow here, so they do not jump back and forth as hits come and go.
        // TakeHits() uses the result to decide on a new layout of the pane.
        if (width <= m_columns[column].width)
            continue;
        widths[column] = static_cast<UINT>(width);
        SetColumnWidth(column, width);
        isWider = true;
    }
    if (isWider)
        RecalcLayout();
    return isWider;
}

// ---- Places

void CAlertGrid::Layout(const CRect& client, const CRect& title)
{
    auto* font = GetFont(true);
    if (!font)
        return;
    auto tabTop = client.bottom - TabsHeight;
    // In a low pane the tabs stop at the title instead of covering it: a client bottom of 30 puts
    // them at 12, but a title ending at 20 pushes them to 20, and the grid gets no height.
    PlaceControl(m_tabs, { client.left, std::max<int>(tabTop, title.bottom), client.right, client.bottom });

    CRect area(client.left + LeftMargin, title.bottom, client.right, std::max<int>(tabTop, title.bottom));
    int columnWidth = 0;
    for (auto& column : m_columns.all)
        columnWidth += column.shown ? column.width : 0;
    // Has to be decided before the window is moved, hence the number of rows is worked out from
    // the height of the new area.
    if (GetRowCount() > GetVisibleRowCount(area.Height()) || columnWidth > area.Width())
        area.right -= CFlatScrollbar::Thickness;
    MoveWindow(area);

    auto band = title;
    band.DeflateRect(0, title.IsRectEmpty() ? 0 : 2, 0, title.IsRectEmpty() ? 0 : 1);
    auto buttonWidth = GetWidth(*font, "國國國  ");
    CRect byTime(
        band.left + GetWidth(*font, GetString(texts::AlertRecords) + "國") + TitleGap, band.top, 0, band.bottom);
    byTime.right = byTime.left + buttonWidth;
    auto bySymbol = byTime + CPoint(buttonWidth + ButtonGap, 0);
    // An empty title rectangle stands for a hidden title; the buttons and the filter then get
    // empty rectangles as well.
    auto hasButtons = !title.IsRectEmpty();
    for (auto* button : { &m_timeButton, &m_symbolButton })
        button->SetFont(font->GetFont());
    m_filter.SetFonts(font->GetFont());
    PlaceControl(m_timeButton, hasButtons ? byTime : CRect());
    PlaceControl(m_symbolButton, hasButtons ? bySymbol : CRect());

    CRect filter(0, title.top, title.right - 2 * title.Height() - 2, title.bottom);
    filter.left = filter.right - m_filter.GetMinWidth();
    // Placed from the right, and only if clear of the symbol button. A title 20 high that ends at
    // 500 puts its right edge at 458; with a minimum width of 150 it starts at 308, so the button
    // and its gap must end before that.
    PlaceControl(m_filter, hasButtons && filter.left > bySymbol.right + ButtonGap ? filter : CRect());
}

void CAlertGrid::DrawTitle(CDC& dc, const CRect& title, CFontRef& font)
{
    if (auto* colors = GetColorSetOf(m_pane))
        DrawGridLabel(&dc, font.GetFont(), colors->GetColor(ColorPlain), GetString(texts::AlertRecords), title);
}

void CAlertGrid::DrawSourceLabel(CDC& dc, const CRect& rect, CFontRef& font, bool isHot)
{
    auto* colors = GetColorSetOf(m_pane);
    CRect button;
    m_symbolButton.GetWindowRect(button);
    m_pane->ScreenToClient(&button);
    // In a narrow pane the label would run into the symbol button, so it is left out.
    if (!colors || rect.left < button.right)
        return;
    auto color = colors->GetColor(ColorPlain);
    DrawGridLabel(&dc, font.GetFont(), color, GetString(texts::Source), rect);
    if (m_filter.IsWindowVisible())
        dc.FillSolidRect(rect.left - 3, rect.top + 2, 1, rect.Height() - 4, color);
    if (isHot)
        dc.FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, color);
}

bool CAlertGrid::ChooseSources()
{
    auto& settings = *m_pane->GetSettings();
    std::vector<CAlertSignalSourceSettingDlg::Item> items;
    for (int kind = 0; kind < CWVTriggerAuth::KindCount; ++kind) {
        auto isChosen = std::ranges::count(settings.TriggerSource, kind) > 0;
        // A kind that is not allowed is shown as disabled even if the settings still list it.
        items.push_back({ CWVTriggerAuth::GetKindName(kind),
            !CWVTriggerAuth::IsAllowed(kind) ? CAlertSignalSourceSettingDlg::Disabled : isChosen });
    }
    CAlertSignalSourceSettingDlg dialog(m_pane);
    dialog.SetItems(items);
    dialog.SetNoSelectionHandler(
        [&dialog] { qoShowMessageStr(&dialog, GetString(NoSourceText), MB_OK | MB_ICONEXCLAMATION); });
    // The dialog runs its own message loop, in which the grid may be destroyed. Members may be
    // used after it only if the guard still holds.
    WindowGuard alive(this);
    if (qoDoModal(&dialog) != IDOK || !alive)
        return false;
    std::vector<int> chosen;
    for (auto& item : dialog.GetResult()) {
        // The dialog gives back names, not kinds, so they are translated here: whatever is not the
        // strategy centre counts as the user's own alerts.
        if (item.state == CAlertSignalSourceSettingDlg::Checked)
            chosen.push_back(item.name == CWVTriggerAuth::GetKindName(CWVTriggerAuth::StrategyCentre)
                    ? CWVTriggerAuth::StrategyCentre
                    : CWVTriggerAuth::OwnAlerts);
    }
    m_pane->GetSettings()->UpdateTriggerSources(CWVTriggerAuth::GetAllowedKinds(), chosen);
    return true;
}

// ---- Painting

bool CAlertGrid::ShowsMarks() const
{
    // Measuring, drawing and mouse handling all ask this, so that the room kept for the marks
    // agrees with what is drawn and clicked.
    return IsBySymbol() && !IsCompactDisplay() && m_pane->GetSettings()->ShowSymbolnNameField;
}

int CAlertGrid::GetNameField() const
{
    for (auto& column : m_pane->GetColumns()) {
        if (column.code == ColumnName)
            return column.field;
    }
    return market::FieldName;
}

const MatchSymbol& CAlertGrid::GetSymbol(const CString& id) const
{
    // Builds the symbol on first use and keeps it. The reference holds until m_symbols is cleared,
    // so do not store it.
    return m_symbols.try_emplace(id, id).first->second;
}

AlertCellMaker CAlertGrid::GetCells(const WVSymbolAlertCenterDataItem& hit) const
{
    auto* data = GetIWVSymbolAlertData();
    // The result refers to the cached symbol and to the hit without owning them; use it at once,
    // while the caller holds the hit. Without the data, the count carried by the hit serves
    // instead.
    return { GetSymbol(hit.symbol), hit, data ? data->GetTriggerCount(hit.symbol, GetTab()) : hit.triggerCount };
}

void CAlertGrid::OnPaint()
{
    CGrid::OnPaint();
    // Must follow the painting, because the marks are drawn along with the cells.
    m_marks.Publish(m_hWnd, GetMainFrame());
}

void CAlertGrid::DrawBackground(CDC* dc, const CRect& clip)
{
    if (m_colorSet)
        dc->FillSolidRect(&clip, m_colorSet->GetColor(ColorGridBackground));
    if (m_colorSet && GetRowCount() == 0)
        DrawEmptyNote(*dc, *m_colorSet, GetFont(true), GetRowRect(0));
}

void CAlertGrid::DrawHeaderCell(int column, const CRect& cell, CDC* dc)
{
    auto* font = GetFont(true);
    if (!font || !m_colorSet || cell.IsRectEmpty())
        return;
    auto& settings = *m_pane->GetSettings();
    auto field = m_pane->GetColumnField(column);
    // The sort column stays in the settings while the rows are shown by time, but then it has no
    // effect and gets no mark.
    auto isSorted = IsBySymbol() && field == settings.SortColumn;
    DrawGridHeading(dc, *m_colorSet, cell,
        { .title = m_columns[column].title,
            .font = font,
            .field = field,
            .isText = IsAlertTextColumn(field),
            .isHot = m_hot == std::pair(-1, column),
            .isPressed = m_columns[column].pressed,
            .sortMark = isSorted ? settings.Ascending : SortMarkNone });
}

void CAlertGrid::DrawGridRow(int row, const CRect& rowRect, CDC* dc)
{
    // DrawGridCell() uses m_colorSet without testing it and relies on this return.
    if (!m_colorSet || !GetItem(row))
        return;
    if (row % 2 == 0)
        dc->FillSolidRect(&rowRect, m_colorSet->GetColor(ColorEvenRow));
    CGrid::DrawGridRow(row, rowRect, dc);
}

void CAlertGrid::DrawGridCell(int row, int column, const CRect& place, CDC* dc)
{
    auto field = m_pane->GetColumnField(column);
    auto hit = GetItem(row);
    auto isText = IsAlertTextColumn(field);
    auto* font = GetFont(isText);
    if (!hit || !font)
        return;
    auto cell = GetCells(*hit).Format(field);
    auto color = m_colorSet->GetColor(cell.color);
    // The colour chosen by Format() gives way in two cases: labels of a symbol take the symbol's
    // colour, and the user's own alerts stand out in the source column.
    if (IsSymbolLabelField(field))
        color = GetSymbolColor(hit->symbol, m_colorSet);
    else if (field == ColumnSource && cell.text == CWVTriggerAuth::GetKindName(CWVTriggerAuth::OwnAlerts))
        color = OwnSourceColor;
    auto rect = place;
    if (ShowsMarks() && m_pane->GetColumnParam(column) == ColumnName)
        m_marks.Draw(dc, m_hWnd, row, hit->symbol, rect);
    DrawMonitorCell(*dc, *m_colorSet, rect, cell,
        { .font = font,
            .color = color,
            .isLabel = isText,
            .isHot = m_hot == std::pair(row, column),
            .hasTriangle = field == market::FieldChange && m_pane->GetSettings()->ShowUpDownSymbol });
}

// ---- Mouse

std::optional<CAlertGrid::TextHit> CAlertGrid::HitText(CPoint point) const
{
    auto cell = HitTest(point);
    auto field = cell ? m_pane->GetColumnField(cell->column) : 0;
    auto hit = cell ? GetSeenItem(cell->row) : nullptr;
    auto* font = GetFont(true);
    if (!hit || !font || (!IsSymbolLabelField(field) && field != ColumnAlertName))
        return {};
    auto width = GetWidth(*font, GetCells(*hit).Format(field).text);
    // Only the text itself reacts, not the blank rest of the cell: a text 60 wide in a cell
    // starting at 100 ends at 160 plus the margin.
    if (point.x > cell->rect.left + GridTextMargin + width)
        return {};
    return TextHit { hit, *cell, field };
}

void CAlertGrid::SetHot(std::optional<std::pair<int, int>> cell)
{
    if (m_hot == cell)
        return;
    // Both the cell left and the cell entered are repainted. Braces evaluate from left to right,
    // so the old one is taken out first; a row below 0 stands for the header.
    for (auto& changed : { std::exchange(m_hot, cell), cell }) {
        if (changed && changed->first < 0)
            InvalidateHeader(FALSE);
        else if (changed)
            InvalidateCell(changed->first, changed->second);
    }
}

void CAlertGrid::TellMarks(CPoint point, bool isClick) const
{
    if (auto* alerts = GetIWVSymbolAlertMgr(); alerts && ShowsMarks())
        alerts->OnMouse(isClick, m_hWnd, point, GetTab());
}

BOOL CAlertGrid::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (!HitText(GetMousePoint()))
        return CGrid::OnSetCursor(window, hitTest, message);
    SetCursor(LoadCursor(IDC_HAND));
    return TRUE;
}

void CAlertGrid::OnMouseMove(UINT flags, CPoint point)
{
    // Windows ends the tracking once it has reported the mouse leaving, so it is requested anew
    // with each move.
    TRACKMOUSEEVENT track { sizeof track, TME_LEAVE, m_hWnd, 0 };
    TrackMouseEvent(&track);
    std::optional<std::pair<int, int>> hot;
    if (auto column = HeaderHitTest(point))
        hot = { -1, *column };
    else if (auto text = HitText(point))
        hot = { text->cell.row, text->cell.column };
    SetHot(hot);
    TellMarks(point, false);
    CGrid::OnMouseMove(flags, point);
}

void CAlertGrid::OnMouseLeave()
{
    SetHot({});
    if (auto* alerts = GetIWVSymbolAlertMgr())
        alerts->OnMouseLeave(m_hWnd);
}

void CAlertGrid::OnLButtonDown(UINT flags, CPoint point)
{
    // Following a symbol reaches into the pane and beyond, and the grid may be gone afterwards;
    // the base class is called only if it is not.
    WindowGuard alive(this);
    m_pane->SetFocus();
    TellMarks(point, true);
    // Kept for a double click, which then acts on the text first pressed even if the rows have
    // moved since.
    m_pressed = HitText(point);
    if (m_pressed && m_pressed->field != ColumnAlertName)
        m_pane->FollowSymbol(m_pressed->hit->symbol, false);
    if (alive)
        CGrid::OnLButtonDown(flags, point);
}

// What is clicked becomes the filter.
void CAlertGrid::OnLButtonDblClk(UINT flags, CPoint point)
{
    auto text = m_pressed;
    if (!text)
        return CGrid::OnLButtonDblClk(flags, point);
    // The filter sits in the title, so a hidden title is opened first; otherwise rows would vanish
    // with no filter to be seen.
    if (auto& settings = *m_pane->GetSettings(); !settings.ShowTitle) {
        settings.ShowTitle = 1;
        m_pane->RecalcLayout();
        m_pane->MarkChanged();
    }
    if (text->field == ColumnAlertName)
        m_filter.SetFilter(FilterByAlertName, text->hit->alertName);
    else
        m_filter.SetFilter(FilterBySymbol, text->hit->symbol);
}

void CAlertGrid::OnContextMenu(CWnd*, CPoint screen)
{
    auto point = screen;
    ScreenToClient(&point);
    auto cell = HitTest(point);
    auto hit = cell ? GetSeenItem(cell->row) : nullptr;
    if (!hit)
        return m_pane->ShowPaneMenu(screen);
    // The menu opens at the lower left corner of the cell, wherever in it the click was.
    CPoint corner(cell->rect.left, cell->rect.bottom);
    ClientToScreen(&corner);
    m_pane->ShowSymbolMenu(hit->symbol, corner);
}

// ---- Tool tips: the whole title of a column, and how it is sorted

INT_PTR CAlertGrid::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto column = HeaderHitTest(point);
    if (!column)
        return -1;
    auto tool = static_cast<UINT_PTR>(*column);
    // The column number serves as the id of the tool, and OnToolTipText() gets it back when the
    // text is asked for.
    if (info)
        *info = { .hwnd = GetSafeHwnd(), .uId = tool, .rect = GetColumnRect(*column), .lpszText = LPSTR_TEXTCALLBACK };
    return *column;
}

BOOL CAlertGrid::OnToolTipText(UINT, NMHDR* header, LRESULT*)
{
    auto column = static_cast<int>(header->idFrom);
    if (!m_columns.Has(column))
        return FALSE;
    auto& settings = *m_pane->GetSettings();
    m_tipText = m_columns[column].title;
    if (IsBySymbol() && settings.Ascending != SortMarkNone && m_pane->GetColumnField(column) == settings.SortColumn)
        m_tipText += " " + GetString(settings.Ascending == SortMarkDescending ? texts::Descending : texts::Ascending);
    // The tip reads the text after this method has returned, so it must live in a member and not
    // in a local string.
    reinterpret_cast<TOOLTIPTEXT*>(header)->lpszText = m_tipText;
    return TRUE;
}
