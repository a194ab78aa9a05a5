/*
 * Shows the members of the industry that the pane points to as a sortable grid, with a scroll bar
 * beside it and tabs below that choose the columns. CreatePart has to succeed before Start,
 * because the other methods use m_pane untested. ReloadRows subscribes to the symbols, fills
 * m_buffer, builds the columns and attaches the buffer to the grid; quote notifications then
 * change single rows of that buffer. Top row, selection and sort are kept in the settings under
 * GetPart, so a reload can bring them back. The derived panel brings its own symbols and tabs and
 * reports its selection to the pane.
 */
#include "panes/sector/SectorIdxInfo.h"

#include "libs/controls/FontRef.h"
#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "pages/pane/PrintChild.h"
#include "panes/sector/SectorFigures.h"
#include "panes/sector/SectorMembers.h"
#include "panes/sector/SectorPaneWnd.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
#include "ui/grid/GridLook.h"
#include "util/ColorSet.h"
#include "util/TextLists.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CSectorIdxInfo, CWnd)
IMPLEMENT_DYNCREATE(CSectorIdxInfoFI, CSectorIdxInfo)

namespace {

constexpr UINT GridId = 8889, IndexInfoScrollBarId = 8890, IndexInfoTabsId = 8891;
enum TabTitle : UINT { PricesTitle = 62694, OrdersTitle, ChangesTitle, MoneyFlowTitle = 62698 };
constexpr int IndexInfoTabsHeight = 18;
constexpr UINT_PTR WidthTimer = 1;
constexpr UINT WidthMs = 9000; // between two looks at texts that have grown

bool IsMemberItem(int item)
{
    return item == market::ItemSubIndustries || item == market::ItemConstituents;
}

}

BEGIN_MESSAGE_MAP(CSectorIdxInfo, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
ON_WM_KEYDOWN()
ON_WM_VSCROLL()
ON_CONTROL(QOTCN_SELCHANGE, IndexInfoTabsId, OnTabSelected)
END_MESSAGE_MAP()

// ---- Life ---------------------------------------------------------------------------------------------------------

CSectorIdxInfo::~CSectorIdxInfo()
{
    // Done here because m_grid and the other child controls are gone by the time CWnd's destructor
    // runs, while handlers called during the destruction may still need them.
    if (GetSafeHwnd())
        DestroyWindow();
}

BOOL CSectorIdxInfo::CreatePart(CWnd* pane, UINT id)
{
    m_pane = dynamic_cast<CSectorPaneWnd*>(pane);
    return m_pane && Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), pane, id)
        && m_grid.Create(this, GridId)
        && m_scrollBar.Create(nullptr, "", WS_CHILD, CRect(), this, IndexInfoScrollBarId, FALSE, 0)
        && m_tabs.Create(WS_CHILD | WS_VISIBLE, CRect(), this, IndexInfoTabsId);
}

CSectorModeData& CSectorIdxInfo::Settings() const
{
    return *m_pane->GetSettings();
}

CSectorModeData::Part CSectorIdxInfo::GetPart() const
{
    return Settings().GetCSTabType() == 0 ? CSectorModeData::PartFundFlow : CSectorModeData::PartIndexInfo;
}

void CSectorIdxInfo::Start()
{
    // Read first, because SetTopRow writes its row back to this setting. It is applied last,
    // because SetTopRow clamps to the rows that exist and would make it 0 while there are none.
    auto topRow = static_cast<int>(Settings().GetScreenStart(GetPart()));
    m_pool.Init(GetApplicationId());
    m_grid.SetStockPool(&m_pool);
    FillTabs();
    OnColorChange();
    OnSettingsChanged();
    ReloadRows();
    SetTopRow(topRow);
}

void CSectorIdxInfo::OnPaneActivate(bool isShown)
{
    if (isShown) {
        ReloadRows();
        // The stored row is used again rather than 0, so that the reloads which OnDataNotify and
        // ReloadData start through here keep the place.
        return SetTopRow(static_cast<int>(Settings().GetScreenStart(GetPart())));
    }
    KillTimer(WidthTimer);
    m_pool.UpdateQuoteListWithData(m_quoteList, "", false, false);
}

void CSectorIdxInfo::OnSettingsChanged()
{
    m_grid.ShowHeader(Settings().GetShowHeader() != 0);
    m_grid.ShowTriangles(Settings().GetShowUpDownSymbol() != 0);
    OnFontChange();
}

void CSectorIdxInfo::OnFontChange()
{
    if (auto* font = Settings().GetFontRef(FontText))
        m_tabs.SetTabFont(font->GetFont(), FALSE);
    PlaceChildren();
    Invalidate(FALSE);
}

void CSectorIdxInfo::OnColorChange()
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    m_scrollBar.ColorSetChange(colors->GetStyleColumn());
    m_tabs.SetBKColor(colors->GetStyleColumn(), colors->GetColor(ColorPaneBack));
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

// ---- Pages --------------------------------------------------------------------------------------------------------

std::vector<UINT> CSectorIdxInfo::GetTabTitles() const
{
    return { PricesTitle, OrdersTitle, ChangesTitle };
}

void CSectorIdxInfo::FillTabs()
{
    m_tabs.RemoveAllTabs();
    for (int tab = 0; auto title : GetTabTitles())
        m_tabs.InsertTab(tab++, GetString(title), 1);
    m_tabs.SetShowRotationBtn(FALSE);
    m_tabs.SetCurSel(std::max(GetTab(), 0));
}

void CSectorIdxInfo::OnTabSelected()
{
    if (m_tabs.GetCurSel() >= 0)
        ShowPage(m_tabs.GetCurSel());
}

// Rows, selection and order stay where the new page has them too.
void CSectorIdxInfo::ShowPage(int tab)
{
    auto topRow = m_grid.GetTopRow();
    StoreTab(tab);
    ReloadRows();
    SetTopRow(topRow);
    m_pane->MarkDocModified(ViewChange);
}

// ---- Rows ---------------------------------------------------------------------------------------------------------

std::vector<CString> CSectorIdxInfo::FindSymbols() const
{
    auto isWithoutTab = Settings().GetCSTabType() == 0;
    auto* source = m_pane->GetSourceKey(isWithoutTab ? CSectorPaneWnd::SourceTable : CSectorPaneWnd::SourceFundFlow);
    return source ? ReadMembers(*source, isWithoutTab ? market::ItemSubIndustries : market::ItemConstituents)
                  : std::vector<CString>();
}

void CSectorIdxInfo::OnSourceChanged()
{
    // Clearing the old symbol first keeps ReloadRows from looking it up among the new members, and
    // lets StoreSelection see whatever the grid has selected then as a change.
    Settings().SetActiveSymbolID(GetPart(), {});
    ReloadRows();
    SetTopRow(0);
    StoreSelection();
}

void CSectorIdxInfo::ReloadRows()
{
    Subscribe(FindSymbols());
    auto page = GetPage();
    std::vector<int> fields;
    for (auto& column : page)
        fields.push_back(column.field);
    CUIntArray rowKeys;
    for (std::size_t row = 0; row < m_symbols.size(); ++row)
        rowKeys.Add(static_cast<UINT>(row));
    // The grid is detached while the buffer is emptied and refilled, so it can't read half-built
    // rows. Columns come before RestoreSort, which looks for the sorted field among them, and the
    // buffer is attached again after both.
    m_grid.SetDataSource(nullptr);
    m_buffer.RemoveAll();
    m_buffer.SetSymbols(&m_pool, m_symbols, fields.data(), static_cast<int>(fields.size()), rowKeys);
    if (ShowsShares(page)) {
        for (int row = 0; row < std::ssize(m_symbols); ++row)
            UpdateShareDifference(row, {});
    }
    BuildColumns();
    m_grid.SetSymbols(m_symbols);
    if (auto selected = m_rows.Lookup(Settings().GetActiveSymbolID(GetPart())); selected >= 0)
        m_grid.SelectIndex(selected);
    RestoreSort();
    m_grid.SetDataSource(&m_buffer);
    m_textState.Reset();
    FitColumns();
    PlaceChildren();
}

void CSectorIdxInfo::Subscribe(const std::vector<CString>& symbols)
{
    if (m_quoteList)
        m_pool.UpdateQuoteListWithData(m_quoteList, JoinText(symbols), true, false);
    else
        m_quoteList = m_pool.AddQuoteListWithData(JoinText(symbols), true, false);
    // Rows are numbered without gaps: of three symbols whose second has no key, the first gets row
    // 0 and the third row 1.
    m_symbols.clear();
    m_rows.RemoveAll();
    for (auto& symbol : symbols) {
        auto* key = m_pool.GetPoolStockKey(symbol);
        if (!key)
            continue;
        key->UpdateQuote();
        auto row = static_cast<int>(m_symbols.size());
        m_symbols.push_back(symbol);
        m_rows.Add(symbol, row);
        CString readId;
        if (key->GetReadID(readId); !readId.IsEmpty())
            m_rows.Add(readId, row);
    }
}

// The grid marks its cursor beside the name where the column of codes, its first, is hidden.
void CSectorIdxInfo::BuildColumns()
{
    m_grid.RemoveAllColumns();
    // The hidden column holds index 0, so the first column of the page gets 1, the number at which
    // RestoreSort and FitColumns begin. AddColumn returns one more than the new index.
    m_grid.AddColumn("", 0);
    m_grid.SetColumnField(0, market::FieldId);
    for (auto& column : GetPage())
        m_grid.SetColumnField(m_grid.AddColumn(GetString(column.title), 0) - 1, column.field);
}

void CSectorIdxInfo::RestoreSort()
{
    // The settings hold StoredShareDifference in place of ShareDifferenceColumn; StoreGridSort
    // translates the other way. Where the page lacks the stored field, the grid gets a default
    // TickGridSort.
    auto stored = Settings().GetSortFieldId(GetPart());
    auto field = stored == StoredShareDifference ? ShareDifferenceColumn : static_cast<int>(stored);
    TickGridSort sort;
    for (int column = 1; column < m_grid.GetColumnCount(); ++column) {
        if (m_grid.GetColumnField(column) == field)
            sort = { column, static_cast<int>(Settings().GetSortState(GetPart())) };
    }
    m_grid.SetSort(sort);
}

void CSectorIdxInfo::StoreGridSort(const TickGridSort& sort)
{
    // A negative field is stored as 0, since the cast to UINT would turn -1 into 4294967295.
    auto field = m_grid.GetColumnField(sort.column);
    Settings().SetSortFieldId(
        GetPart(), field == ShareDifferenceColumn ? StoredShareDifference : static_cast<UINT>(std::max(field, 0)));
    Settings().SetSortState(GetPart(), static_cast<UINT>(sort.mark));
    m_pane->MarkDocModified(ViewChange);
}

// ---- Live data ----------------------------------------------------------------------------------------------------

void CSectorIdxInfo::OnDataNotify(const DataNotify& notify)
{
    auto* item = notify.AsItemChange();
    // After these kinds of change the list of members itself may differ, so all is reloaded
    // instead of single rows.
    if (notify.GetKind() == RWS_ExchChange || notify.AsExchSymbolChange() || notify.GetGroupKind()
        || notify.AsGroupChange() || (item && IsMemberItem(item->item)))
        return OnPaneActivate(true);
    if (!notify.IsQuote() || !notify.GetSymbolID())
        return;
    // The pool gets the notification before UpdateRow reads the keys from it. There may be no rows
    // at all, as when the symbol is only a market index.
    CArray<int> rows;
    m_rows.Lookup(notify.GetSymbolID(), &rows);
    m_pool.DoRwSDataNotify(notify);
    auto isTrade = notify.GetKind() == RWS_SymbolTick && notify.ListsSet(market::SetTrades);
    for (auto row : rows)
        UpdateRow(row, isTrade);

    // All shares are parts of the market's turnover.
    auto isMarket = [&](int index) {
        auto* key = m_pane->GetMarketKey(index);
        return key && key->IsMyID(notify.GetSymbolID());
    };
    // Two market indexes are looked at, and news of either can change the share in every row, not
    // just in that of one symbol. The rows had no trade of their own in this case, hence false.
    for (int row = 0; ShowsShares(GetPage()) && (isMarket(0) || isMarket(1)) && row < std::ssize(m_symbols); ++row)
        UpdateRow(row, false);
}

void CSectorIdxInfo::UpdateRow(int row, bool isTrade)
{
    auto* key = m_pool.GetPoolStockKey(m_symbols[row]);
    if (!key)
        return;
    // The cell is copied because the buffer's update may overwrite it, and UpdateShareDifference
    // needs the old one to tell whether its text changed.
    auto* difference = ShowsShares(GetPage()) ? m_buffer.FindCell(row, ShareDifferenceColumn) : nullptr;
    auto before = difference ? *difference : CQuoteDataItem();
    m_buffer.UpdateRow(key, nullptr, nullptr, row, &m_textState, isTrade);
    if (difference)
        UpdateShareDifference(row, before);
    // SetTimer with a running timer's id starts it over, so the columns are fitted 9 seconds after
    // the last call here.
    if (m_textState.IsChanged())
        SetTimer(WidthTimer, WidthMs, nullptr);
    if (!m_pane->PutOffRepaint())
        m_grid.RedrawRowIfChanged(row);
}

// The buffer knows the usual share only.
void CSectorIdxInfo::UpdateShareDifference(int row, const CQuoteDataItem& before)
{
    auto* share = m_buffer.FindCell(row, market::FieldTurnoverShare);
    auto* cell = m_buffer.FindCell(row, ShareDifferenceColumn);
    auto* key = m_pool.GetPoolStockKey(m_symbols[row]);
    if (!share || !cell || !key)
        return;
    auto usual = ReadUsualShare(*key);
    // Without a usual share, or with the share itself shown as --, there is nothing to subtract;
    // atof would read that text as 0.
    auto hasValue = usual && share->GetText() != "--";
    auto difference = hasValue ? SubtractShares(std::atof(share->GetText()), *usual) : 0;
    // A difference of 0.25 gives +0.25 here and 2500 as the value below; 0.004 shows as +0.00 but
    // keeps the value 40.
    auto text = hasValue ? CString(FormatText(difference > 0 ? "+%.2f" : "%.2f", difference)) : CString("--");
    // An unchanged text puts the old cell back whole, so it doesn't pass for a new value.
    if (text == before.GetText()) {
        *cell = before;
        return;
    }
    *cell = *share; // marked as that has been
    cell->fieldId = ShareDifferenceColumn;
    cell->SetText(text);
    // INT_MIN sets a missing difference below every real one.
    cell->value = hasValue ? static_cast<int>(std::lround(difference * 10000)) : INT_MIN;
}

void CSectorIdxInfo::ReloadData()
{
    constexpr UINT QuoteAndData = 1;
    m_pool.UpdateStocksData(QuoteAndData, JoinText(m_symbols));
    OnPaneActivate(true);
}

// ---- Selection ----------------------------------------------------------------------------------------------------

void CSectorIdxInfo::StoreSelection()
{
    auto symbol = m_grid.GetSelectedSymbol();
    // Choosing the same symbol again ends here, so neither the pane nor the document hears of it.
    // A real change is stored before OnSelectionChanged, which can thus read it from the settings.
    if (symbol.CompareNoCase(Settings().GetActiveSymbolID(GetPart())) == 0)
        return;
    Settings().SetActiveSymbolID(GetPart(), symbol);
    OnSelectionChanged();
    m_pane->MarkDocModified(ViewChange);
}

void CSectorIdxInfo::SelectSymbol(const CString& symbol)
{
    auto row = m_rows.Lookup(symbol);
    if (row < 0)
        return;
    m_grid.SelectIndex(row);
    m_grid.Resort(); // and shows it
    StoreSelection();
}

void CSectorIdxInfo::ChooseSymbol(const CString& symbol, bool opens)
{
    if (symbol.IsEmpty())
        return;
    StoreSelection();
    m_pane->BroadcastSymbol(symbol, opens, true);
}

void CSectorIdxInfo::OpenSymbol(const CString& symbol)
{
    m_pane->BroadcastSymbol(symbol, true, true);
}

void CSectorIdxInfo::ShowSymbolMenu(const CString& symbol, CPoint onScreen)
{
    m_pane->ShowSymbolMenu(symbol, onScreen);
}

// Positions count the rows as sorted on screen, while the selected index is a row of m_symbols, so
// the two have to be matched.
int CSectorIdxInfo::GetSelectedPosition() const
{
    for (int position = 0; position < m_grid.GetRowCount(); ++position) {
        if (m_grid.GetRowId(position) == m_grid.GetSelectedIndex())
            return position;
    }
    return -1;
}

void CSectorIdxInfo::OnKeyDown(UINT key, UINT, UINT)
{
    auto tabs = m_tabs.GetTabCount();
    if (key == VK_SPACE || key == VK_BACK) {
        // Going back adds tabs - 1 instead of subtracting 1, which keeps the remainder from being
        // negative: of three tabs, 0 leads to 2. There has to be at least one tab.
        m_tabs.SetCurSel((m_tabs.GetCurSel() + (key == VK_SPACE ? 1 : tabs - 1)) % tabs, TRUE);
        return;
    }
    auto page = std::max(1, m_grid.GetVisibleRowCount());
    auto step = key == VK_UP ? -1 : key == VK_DOWN ? 1 : key == VK_PRIOR ? -page : key == VK_NEXT ? page : 0;
    auto position = GetSelectedPosition();
    if (position < 0 || (step == 0 && key != VK_RETURN))
        return;
    position = std::clamp(position + step, 0, m_grid.GetRowCount() - 1);
    m_grid.SelectIndex(m_grid.GetRowId(position));
    // Moving down brings the row to the lower edge: with 10 rows visible, position 10 makes row 1
    // the top. Moving up puts it at the top.
    if (position < m_grid.GetTopRow() || position >= m_grid.GetTopRow() + page)
        SetTopRow(step < 0 ? position : position - page + 1);
    ChooseSymbol(m_grid.GetSelectedSymbol(), key == VK_RETURN);
}

// ---- The grid -----------------------------------------------------------------------------------------------------

CFontRef* CSectorIdxInfo::GetGridFont(bool ofDigits)
{
    return Settings().GetFontRef(ofDigits ? FontDigit : FontText);
}

bool CSectorIdxInfo::IsSplitterDragged()
{
    return m_pane->IsSplitterTracking();
}

BOOL CSectorIdxInfo::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto* notify = AsGridNotify(wParam, lParam);
    if (!notify)
        return CWnd::OnNotify(wParam, lParam, result);
    if (wParam == GridHeaderClicked)
        m_grid.SortByHeader(notify->second);
    return TRUE;
}

void CSectorIdxInfo::SetTopRow(int row)
{
    // With 30 rows of which 12 are visible, last is 18, so a request for 25 ends there; when all
    // fit it is 0. Scroll bar and setting get the clamped row too, so callers such as OnVScroll
    // may pass one out of range.
    auto last = std::max(0, m_grid.GetRowCount() - m_grid.GetVisibleRowCount());
    row = std::clamp(row, 0, last);
    if (row != m_grid.GetTopRow())
        m_grid.SetTopRow(row);
    m_scrollBar.SetScrollPos(row);
    Settings().SetScreenStart(GetPart(), static_cast<UINT>(row));
}

void CSectorIdxInfo::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    auto top = m_grid.GetTopRow();
    auto page = std::max(1, m_grid.GetVisibleRowCount());
    switch (code) {
    case SB_LINEUP:
        return SetTopRow(top - 1);
    case SB_LINEDOWN:
        return SetTopRow(top + 1);
    case SB_PAGEUP:
        return SetTopRow(top - page);
    case SB_PAGEDOWN:
        return SetTopRow(top + page);
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        return SetTopRow(static_cast<int>(position));
    }
}

// ---- Places -------------------------------------------------------------------------------------------------------

CSize CSectorIdxInfo::GetGridSize() const
{
    CRect client;
    GetClientRect(client);
    return { client.Width(), std::max(0, client.Height() - IndexInfoTabsHeight) };
}

bool CSectorIdxInfo::NeedsScrollBar() const
{
    auto size = GetGridSize();
    // Asks for the rows that would fit in this height rather than those of the grid's present
    // window, so the answer holds before PlaceChildren moves it.
    return size.cy > 0 && m_grid.GetVisibleRowCount(size.cy) < m_grid.GetRowCount();
}

void CSectorIdxInfo::FitColumns()
{
    auto page = GetPage();
    auto* font = GetGridFont(false);
    if (!font || page.empty())
        return;
    std::vector<int> needs;
    for (auto& column : page) {
        constexpr double TitleMargin = 0.8;
        auto widthOf = [&](const CString& text) { return font->CalcTextSizeCached(nullptr, text).cx; };
        // A title 60 wide with a 國 of 14 needs 71: 60 plus 11.2, cut to an integer.
        auto need = static_cast<int>(widthOf(GetString(column.title)) + TitleMargin * widthOf("國"));
        for (int row = 0; row < std::ssize(m_symbols); ++row) {
            if (auto* cell = m_buffer.FindCell(row, column.field))
                need = std::max(need, m_grid.GetColumnWidthForField(column.field, cell->GetText()));
        }
        needs.push_back(need);
    }
    auto room = GetGridSize().cx - (NeedsScrollBar() ? CFlatScrollbar::Thickness : 0);
    for (int column = 1; auto width : FitPanelColumns(std::move(needs), room))
        m_grid.SetColumnWidth(column++, width);
    m_grid.Layout();
    m_grid.Invalidate(FALSE);
}

void CSectorIdxInfo::PlaceChildren()
{
    auto size = GetGridSize();
    if (!m_tabs.GetSafeHwnd())
        return;
    auto needsBar = NeedsScrollBar();
    auto width = std::max(0, static_cast<int>(size.cx) - (needsBar ? CFlatScrollbar::Thickness : 0));
    m_grid.MoveWindow(0, 0, width, size.cy);
    m_scrollBar.MoveWindow(width, 0, CFlatScrollbar::Thickness, size.cy);
    m_scrollBar.ShowWindow(needsBar ? SW_SHOWNA : SW_HIDE);
    m_tabs.MoveWindow(0, size.cy, size.cx, IndexInfoTabsHeight);
    // The grid has its new size by now, on which the visible rows depend. With 30 rows and a page
    // of 12, the highest scroll position is 29 - 12 + 1 = 18, the same limit as in SetTopRow.
    m_scrollBar.SetScrollInfo({ .cbSize = sizeof(SCROLLINFO),
        .fMask = SIF_ALL,
        .nMax = std::max(0, m_grid.GetRowCount() - 1),
        .nPage = static_cast<UINT>(m_grid.GetVisibleRowCount()),
        .nPos = m_grid.GetTopRow() });
    FitColumns();
}

void CSectorIdxInfo::OnSize(UINT, int width, int height)
{
    Default();
    // Sizes can arrive while the window is being created, before there are tabs or columns.
    // Leaving at a size of zero also keeps SetTopRow from overwriting the stored row.
    if (width <= 0 || height <= 0 || !m_tabs.GetSafeHwnd() || m_grid.GetColumnCount() == 0)
        return;
    PlaceChildren();
    SetTopRow(m_grid.GetTopRow());
}

void CSectorIdxInfo::OnTimer(UINT_PTR id)
{
    if (id != WidthTimer) {
        Default();
        return;
    }
    // Windows timers repeat until killed; one fitting is enough until UpdateRow asks again.
    KillTimer(WidthTimer);
    FitColumns();
}

void CSectorIdxInfo::OnPaint()
{
    // Made even when there are no colors, since its BeginPaint marks the area as painted and so
    // stops further WM_PAINT messages.
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    if (auto* colors = GetColorSetOf(this))
        dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
}

void CSectorIdxInfo::PaintTo(CDC& dc, int scale)
{
    PrintChild(dc, m_grid, scale, [&] { m_grid.PaintTo(&dc); });
    PrintChild(dc, m_scrollBar, scale, [&] { m_scrollBar.Printing(&dc); });
    PrintChild(dc, m_tabs, scale, [&] { m_tabs.PrintToDC(&dc); });
}

// ---- The fund-flow panel ------------------------------------------------------------------------------------------

std::vector<UINT> CSectorIdxInfoFI::GetTabTitles() const
{
    return { ChangesTitle, MoneyFlowTitle };
}

std::vector<CString> CSectorIdxInfoFI::FindSymbols() const
{
    // Reads sub-industries whatever GetCSTabType says, unlike the base class.
    auto* industry = GetPane().GetSourceKey(CSectorPaneWnd::SourceTable);
    return industry ? ReadMembers(*industry, market::ItemSubIndustries) : std::vector<CString>();
}

void CSectorIdxInfoFI::OnSelectionChanged()
{
    // Reached through StoreSelection, so only when the stored symbol has changed.
    GetPane().OnFundFlowSelected();
}
