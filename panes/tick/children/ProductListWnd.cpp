/*
 * Lists the products of the pane's symbol in a grid and keeps the quotes of the rows around the
 * visible ones live. LoadList builds the symbols, the lookup from symbol to row, the subscription
 * and the cell buffer in that order; later notifications update single rows through the lookup.
 * Scrolling moves the grid at once and the subscription a little later, by a timer. Sorting needs
 * the quotes of the whole list, so it subscribes to all rows, after loading them if need be.
 * Unsubscribe undoes the live part when the list is hidden, deactivated, given another symbol or
 * destroyed.
 */
#include "panes/tick/children/ProductListWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/DataSets.h"
#include "libs/market/FieldSet.h"
#include "pages/pane/PrintChild.h"
#include "panes/tick/TickModeData.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "ui/grid/ColumnRoom.h"
#include "ui/table/StripControls.h"
#include "util/ColorSet.h"
#include "util/TextLists.h"

#include <numeric>

namespace {

constexpr UINT GridId = 5566, ScrollBarId = 9109;
enum : UINT_PTR { FitTimer = 1, SubscribeTimer = 11 };
constexpr UINT FitMs = 300; // after a text has grown: a figure without room isn't shown, and others grow with it
constexpr UINT SubscribeMs = 50; // after the last scrolling
constexpr FieldSet VolumeFields { market::FieldLastVolume, market::FieldVolume };

}

// Gives the rows to keep live: the visible page with a page before and two from its top on. Of 100
// rows with 10 to a page, top row 0 gives 0 to 30, and 50 gives 40 to 70. At the end two pages
// before are taken: 90 gives 70 to 100. `end` is the row after the last.
RowRange GetLiveRows(int count, int pageRows, int topRow)
{
    constexpr int LeastRows = 20;
    int first = 0;
    if (topRow > 0 && topRow >= pageRows)
        first = topRow + pageRows < count ? topRow - pageRows : std::max(topRow - 2 * pageRows, 0);
    int end = first + LeastRows;
    // Pages of six rows or fewer would make three pages less than 20 rows, so 20 from the first
    // are taken instead.
    if (3 * pageRows >= LeastRows)
        end = first > 0 ? topRow + 2 * pageRows : 3 * pageRows;
    return { first, std::min(end, count) };
}

IMPLEMENT_DYNAMIC(CProductListWnd, CTickNoToolChildWnd)

BEGIN_MESSAGE_MAP(CProductListWnd, CTickNoToolChildWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_KEYDOWN()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_TIMER()
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_AUTOSORT_RESULT, OnSortResult)
END_MESSAGE_MAP()

// ---- Life ---------------------------------------------------------------------------------------------------------

int CProductListWnd::OnCreate(const CREATESTRUCT* create)
{
    // The order matters: the grid and the scroll bar are children of the window that the base
    // class sets up first.
    if (CTickNoToolChildWnd::OnCreate(create) == -1 || !m_grid.Create(this, GridId)
        || !m_scrollBar.CreateIn(this, ScrollBarId, GetColorSet()))
        return -1;
    m_pool.Init(GetApplicationId());
    m_grid.SetStockPool(&m_pool);
    m_grid.SetRealTimeSort(IsServerSorted());
    // AddColumn returns one more than the index that SetColumnField takes. The width of 0 holds
    // only until FitColumns shares out the room.
    for (auto& column : m_columns.all)
        m_grid.SetColumnField(m_grid.AddColumn(GetString(column.title), 0) - 1, column.field);
    return 0;
}

void CProductListWnd::OnDestroy()
{
    // Comes before the base class, while the window that owns the timers still exists.
    Unsubscribe();
    CTickNoToolChildWnd::OnDestroy();
}

void CProductListWnd::OnShowChild(bool isShown)
{
    if (isShown)
        ShowSymbol(LoadGridSort());
    else
        Unsubscribe();
}

void CProductListWnd::OnPaneActivate(bool isActive)
{
    // Coming back keeps the selection and the position, whereas showing the tab starts at the top
    // with the stored order.
    if (isActive)
        Reload(false);
    else
        Unsubscribe();
}

void CProductListWnd::OnSymbolChange()
{
    // Done here because ShowSymbol returns at once for a hidden tab, and the old quotes have to go
    // in that case too.
    Unsubscribe();
    ShowSymbol({});
}

void CProductListWnd::OnColorChange()
{
    m_scrollBar.SetColors(GetColorSet());
    if (GetSafeHwnd())
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

void CProductListWnd::Print(CDC* dc, int scale)
{
    OnDraw(dc);
    PrintChild(*dc, m_grid, scale, [&] { m_grid.PaintTo(dc); });
    PrintChild(*dc, m_scrollBar, scale, [&] { m_scrollBar.Printing(dc); });
}

// ---- Rows ---------------------------------------------------------------------------------------------------------

CString CProductListWnd::FindProductText(CStockKey& key, int item, const char* kind)
{
    key.UpdateDBData(item);
    CString text;
    // Doesn't stop at the first match: of several rows of this kind the last one counts. The kind
    // is the first string of a row, the text its last.
    for (int index = 0, count = key.GetDBItemCount(item); index < count; ++index) {
        auto* row = key.GetDBItemStringArrayAt(item, index);
        if (row && !row->IsEmpty() && row->GetAt(0).CompareNoCase(kind) == 0)
            text = row->GetAt(row->GetSize() - 1);
    }
    return text;
}

void CProductListWnd::ShowSymbol(const TickGridSort& sort)
{
    if (!GetSafeHwnd() || !IsChildShown())
        return;
    // Set before LoadList, which decides by the sort whether to subscribe to all rows.
    m_grid.SetSort(sort);
    m_view.ScrollTo(0);
    LoadList();
    Repaint();
}

void CProductListWnd::Reload(bool refreshesQuotes)
{
    if (!GetSafeHwnd() || !IsChildShown())
        return;
    constexpr UINT QuoteData = 1;
    if (refreshesQuotes && !m_symbols.empty())
        m_pool.UpdateStocksData(QuoteData, JoinText(m_symbols));
    // Remembered by symbol, as the new list may have it in another row. If it is gone, the lookup
    // gives a negative row and nothing is selected.
    auto selected = m_grid.GetSelectedSymbol();
    auto position = m_view.GetPosition();
    LoadList();
    if (auto row = m_rows.Lookup(selected); row >= 0)
        m_grid.SelectIndex(row);
    ScrollGridTo(position);
}

void CProductListWnd::LoadList()
{
    // A load still running, and a click waiting for it, belong to the old symbols.
    m_load.Abort();
    m_clickedColumn = -1;
    auto* key = GetStockKey();
    m_symbols = key ? FindProducts(*key) : std::vector<CString>();
    m_rows.RemoveAll();
    m_liveRows.clear(); // the same places may have other symbols
    for (int row = 0; auto& symbol : m_symbols)
        m_rows.Add(symbol, row++);
    // Without a source the grid has no cells to read while symbols and buffer don't match. It gets
    // the buffer back after the subscription has rebuilt it.
    m_grid.SetDataSource(nullptr);
    m_grid.SetSymbols(m_symbols);
    m_view.SetRowCount(m_grid.GetRowCount());
    // An order compares all rows, so a sorted list needs all quotes; otherwise those near the view
    // are enough.
    if (m_grid.GetSort().mark != SortMarkNone)
        SubscribeAll();
    else
        SubscribeVisible();
    m_grid.SetDataSource(&m_buffer);
    m_textState.Reset();
    PlaceControls();
    // The order is only right when the quotes are there, so OnQuotesLoaded sorts again.
    if (m_grid.GetSort().mark != SortMarkNone && !m_symbols.empty())
        m_load.Start(JoinText(m_symbols));
    RestartAutoSort();
}

void CProductListWnd::Subscribe(const std::vector<int>& rows, bool keepsOthers)
{
    std::vector<CString> ids;
    for (auto row : rows)
        ids.push_back(m_symbols[row]);
    // Zero means that there is no list yet; later calls change the one that exists.
    if (m_quoteList)
        m_pool.UpdateQuoteListWithData(m_quoteList, JoinText(ids), true, keepsOthers);
    else
        m_quoteList = m_pool.AddQuoteListWithData(JoinText(ids), true, keepsOthers);
    m_liveRows = rows;
    for (auto row : rows) {
        auto& symbol = m_symbols[row];
        auto* key = m_pool.GetPoolStockKey(symbol);
        if (!key)
            continue;
        key->UpdateQuote();
        CString readId;
        // Quotes may come under the id that is read instead of the listed one, so that id leads to
        // the same row. An id already known keeps its row.
        if (key->GetReadID(readId); !readId.IsEmpty() && m_rows.Lookup(readId) < 0)
            m_rows.Add(readId, row);
    }
    RebuildQuoteBuffer();
}

void CProductListWnd::SubscribeAll()
{
    std::vector<int> rows(m_symbols.size());
    std::iota(rows.begin(), rows.end(), 0);
    // Nothing is sent if the same rows are subscribed already, as sorting by one column after
    // another would do.
    if (rows != m_liveRows || !m_quoteList)
        Subscribe(rows, false);
}

void CProductListWnd::SubscribeVisible()
{
    // The range counts positions on the screen, which GetRowId turns into indexes of m_symbols.
    auto range = GetLiveRows(m_grid.GetRowCount(), m_view.GetPageRows(), m_view.GetPosition());
    std::vector<int> rows;
    for (int position = range.first; position < range.end; ++position)
        rows.push_back(m_grid.GetRowId(position));
    Subscribe(rows, true);
}

void CProductListWnd::Unsubscribe()
{
    KillTimer(SubscribeTimer);
    m_load.Abort();
    m_autoSort.Release();
    // The exchange leaves zero behind, so a second call removes nothing and the next Subscribe
    // asks for a new list.
    if (auto list = std::exchange(m_quoteList, 0))
        m_pool.RemoveQuoteListWithData(list);
    m_pool.ClearPoolStockKey();
    m_liveRows.clear();
}

void CProductListWnd::RebuildQuoteBuffer()
{
    std::vector<int> fields;
    for (auto& column : m_columns.all)
        fields.push_back(column.field);
    CUIntArray rowKeys;
    // The keys are the indexes in m_symbols, the same numbers that UpdateRow and MeasureColumn use
    // for the buffer.
    for (std::size_t row = 0; row < m_symbols.size(); ++row)
        rowKeys.Add(static_cast<UINT>(row));
    m_buffer.SetSymbols(&m_pool, m_symbols, fields.data(), static_cast<int>(fields.size()), rowKeys);
}

// ---- Live data ----------------------------------------------------------------------------------------------------

void CProductListWnd::OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol)
{
    if (auto* status = notify.AsJobStatus()) {
        // Handling the status may destroy this window, so the guard is asked before going on.
        WindowGuard alive(this);
        if (m_load.OnJobStatus(*status) && alive)
            OnQuotesLoaded();
        return;
    }
    auto* item = notify.AsItemChange();
    // These may change which products there are; the list is read again, but quotes are only
    // refreshed for the group changes below.
    if (notify.GetKind() == RWS_ExchChange || notify.AsExchSymbolChange()
        || (item && item->item == GetProductItem() && isForPaneSymbol) || (notify.AsSunrise() && isForPaneSymbol))
        return Reload(false);
    if (notify.GetGroupKind() || notify.AsGroupChange())
        return Reload(true);
    if (!notify.IsQuote() || !notify.GetSymbolID())
        return;
    // A symbol may stand in more than one row, and all of them are updated.
    CArray<int> rows;
    if (m_rows.Lookup(notify.GetSymbolID(), &rows) < 0)
        return;
    // The pool goes first, because UpdateRow reads the new values from its keys.
    m_pool.DoRwSDataNotify(notify);
    auto isTrade = notify.GetKind() == RWS_SymbolTick && notify.ListsSet(market::SetTrades);
    for (auto row : rows)
        UpdateRow(row, isTrade);
}

void CProductListWnd::UpdateRow(int row, bool isTrade)
{
    auto* key = m_pool.GetPoolStockKey(m_symbols[row]);
    if (!key)
        return;
    m_buffer.UpdateRow(key, key->next.get(), nullptr, row, &m_textState, isTrade);
    // The flag lets only the first change start the timer. Later ones don't put it off, so busy
    // quotes can't keep the columns from being fitted.
    if (m_textState.IsChanged() && !std::exchange(m_isFitDue, true))
        SetTimer(FitTimer, FitMs, nullptr);
    // While the splitter is dragged only the buffer is updated, not the screen.
    if (!IsSplitterDragged())
        m_grid.RedrawRowIfChanged(row);
}

void CProductListWnd::OnTimer(UINT_PTR id)
{
    if (id != FitTimer && id != SubscribeTimer) {
        Default();
        return;
    }
    // Windows timers repeat; stopping it here makes each run once.
    KillTimer(id);
    if (id == SubscribeTimer) {
        SubscribeVisible();
        m_grid.Invalidate(FALSE);
        return;
    }
    m_isFitDue = false;
    m_textState.SetChanged(0);
    FitColumns();
}

LRESULT CProductListWnd::OnLoginNotify(WPARAM kind, LPARAM record)
{
    // The record is only read as a command if the kind says that it is one.
    auto* command = kind == QOS_Command ? reinterpret_cast<const QosCommand*>(record) : nullptr;
    if (!command)
        return 0;
    if (command->command == QOSC_ServerSortReleased)
        m_autoSort.Release();
    FitColumns();
    return 0;
}

// ---- Order --------------------------------------------------------------------------------------------------------

BOOL CProductListWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto* notify = AsGridNotify(wParam, lParam);
    if (!notify)
        return CTickNoToolChildWnd::OnNotify(wParam, lParam, result);
    if (wParam == GridHeaderClicked)
        OnHeaderClicked(notify->second);
    return TRUE;
}

void CProductListWnd::OnHeaderClicked(int column)
{
    // Kept until the quotes have come, since OnQuotesLoaded tells by it whether a click is
    // waiting.
    m_clickedColumn = column;
    auto isComplete = m_liveRows.size() == m_symbols.size();
    // Sorts at once if nothing has to be loaded or the load can't start; otherwise OnQuotesLoaded
    // does it.
    if (m_symbols.empty() || isComplete || !m_load.Start(JoinText(m_symbols)))
        SortByClickedColumn();
}

void CProductListWnd::OnQuotesLoaded()
{
    if (m_clickedColumn >= 0) {
        SortByClickedColumn();
        return;
    }
    // No click is waiting, so this load belongs to a list that was sorted from the start. It is
    // sorted again without moving the view.
    auto position = m_view.GetPosition();
    SubscribeAll();
    RebuildQuoteBuffer();
    m_grid.Resort();
    ScrollGridTo(position);
}

void CProductListWnd::SortByClickedColumn()
{
    SubscribeAll();
    m_grid.SortByHeader(std::exchange(m_clickedColumn, -1));
    RestartAutoSort();
}

void CProductListWnd::RestartAutoSort()
{
    auto sort = m_grid.GetSort();
    auto isWanted = IsServerSorted() && sort.mark != SortMarkNone;
    // Called even when no order is wanted, with an empty list of symbols.
    m_autoSort.Follow(
        m_hWnd, isWanted ? JoinText(m_symbols) : CString(), m_grid.GetSortField(), sort.mark == SortMarkAscending);
}

LRESULT CProductListWnd::OnSortResult(WPARAM request, LPARAM)
{
    auto order = m_autoSort.ReadOrder(request);
    if (order.empty())
        return 0;
    // The server compares volumes in shares, the list the lots and contracts that it shows.
    if (VolumeFields.Has(m_grid.GetSortField())) {
        SubscribeAll();
        m_grid.Resort();
    } else {
        m_grid.ApplyRowOrder(JoinText(order));
        // The new order has brought other rows into view.
        SubscribeVisible();
    }
    return 1;
}

TickGridSort CProductListWnd::LoadGridSort()
{
    auto* settings = GetModeData();
    auto stored = settings ? settings->GetGridSortState(GetChildType()) : CTickModeData::GridSort();
    // Any other stored state, or a column that the grid doesn't have, gives an unsorted list.
    bool isSorted = stored.state == SortMarkDescending || stored.state == SortMarkAscending;
    return isSorted && m_grid.GetColumnField(stored.column) >= 0 ? TickGridSort { stored.column, stored.state }
                                                                 : TickGridSort();
}

void CProductListWnd::StoreGridSort(const TickGridSort& sort)
{
    if (auto* settings = GetModeData())
        settings->SetGridSortState(sort.column, sort.mark, GetChildType());
    NotifyPageChanged();
}

// ---- Selection ----------------------------------------------------------------------------------------------------

void CProductListWnd::OnKeyDown(UINT key, UINT, UINT)
{
    if (!GetModeData() || m_symbols.empty() || (key != VK_RETURN && !GetScrollCodeOfKey(key)))
        return;
    // Enter moves nothing here; it then opens the row that is selected.
    MoveSelection(key);
    if (!IsMainFrameDispMode2(this))
        TellPage(m_grid.GetSelectedSymbol(), key == VK_RETURN);
}

void CProductListWnd::MoveSelection(UINT key)
{
    if (key == VK_UP)
        m_grid.SelectPrevRow();
    else if (key == VK_DOWN)
        m_grid.SelectNextRow();
    if ((key != VK_PRIOR && key != VK_NEXT) || m_grid.GetRowCount() == 0)
        return;
    // At least one row, so that the keys still move the selection when not even one row fits.
    int position = 0, page = std::max(m_view.GetPageRows(), 1);
    // The selection is an index of m_symbols, so its position on the screen has to be searched
    // for.
    while (position < m_grid.GetRowCount() && m_grid.GetRowId(position) != m_grid.GetSelectedIndex())
        ++position;
    // Of 30 rows with 10 to a page, position 25 goes down to 29 and up to 15.
    position = std::clamp(position + (key == VK_NEXT ? page : -page), 0, m_grid.GetRowCount() - 1);
    m_grid.SelectIndex(m_grid.GetRowId(position));
    ScrollGridTo(position);
}

void CProductListWnd::TellPage(const CString& symbol, bool opens)
{
    if (auto* host = GetTickHost(); host && !symbol.IsEmpty())
        host->LinkSymbolToPage(symbol, opens, true);
}

void CProductListWnd::OpenSymbol(const CString& symbol)
{
    if (auto* host = GetTickHost())
        host->OpenSymbolPage(symbol);
}

void CProductListWnd::ShowSymbolMenu(const CString& symbol, CPoint onScreen)
{
    if (auto* host = GetTickHost())
        host->TrackSymbolMenu(symbol, onScreen);
}

// ---- Places -------------------------------------------------------------------------------------------------------

CFontRef* CProductListWnd::GetGridFont(bool ofDigits)
{
    return GetFontRef(ofDigits ? FontDigit : FontText);
}

bool CProductListWnd::IsSplitterDragged()
{
    auto* host = GetTickHost();
    return host && host->PutOffRepaint();
}

CRect CProductListWnd::GetListArea() const
{
    CRect client;
    GetClientRect(client);
    return client;
}

void CProductListWnd::OnSize(UINT type, int width, int height)
{
    CTickNoToolChildWnd::OnSize(type, width, height);
    // The size may change before OnCreate has made the scroll bar.
    if (type == SIZE_MINIMIZED || width == 0 || height == 0 || !m_scrollBar.GetSafeHwnd())
        return;
    auto pageRows = m_view.GetPageRows();
    PlaceControls();
    // SetTimer with the same id starts the wait again, so a drag of the border subscribes once,
    // after it pauses.
    if (m_view.GetPageRows() != pageRows && m_quoteList)
        SetTimer(SubscribeTimer, SubscribeMs, nullptr);
}

void CProductListWnd::PlaceControls()
{
    if (!m_scrollBar.GetSafeHwnd())
        return;
    auto area = GetListArea();
    // Has to come first: whether a scroll bar is needed depends on the rows of a page.
    m_view.SetPageRows(area.Height() > 0 ? m_grid.GetVisibleRowCount(area.Height()) : 0);
    auto bar = area;
    if (m_view.NeedScrollBar() && IsListSupported())
        area.right = bar.left = std::max(area.right - CFlatScrollbar::Thickness, area.left);
    else
        bar.SetRectEmpty();
    PlaceControl(m_grid, IsListSupported() ? area : CRect());
    PlaceControl(m_scrollBar, bar);
    m_scrollBar.ShowView(m_view);
    // A new row count or page size may have moved the view, and the grid follows it.
    if (m_grid.GetTopRow() != m_view.GetPosition())
        m_grid.SetTopRow(m_view.GetPosition());
    FitColumns();
}

int CProductListWnd::MeasureColumn(int column) const
{
    constexpr double TitleMargin = 0.8; // of a character
    auto* font = GetFontRef(FontText);
    auto& [field, title] = m_columns.all[column];
    auto widthOf = [&](const CString& text) { return font ? font->CalcTextSizeCached(nullptr, text).cx : 0; };
    auto need = 0;
    // Only live rows are measured, as the others may have no quotes yet.
    for (auto row : m_liveRows) {
        if (auto* cell = m_buffer.FindCell(row, field))
            need = std::max(need, m_grid.GetColumnWidthForField(field, cell->GetText()));
    }
    // No column asks for less than its title and a margin: a title of 40 and a character of 20
    // need 56 pixels.
    return std::max(need, static_cast<int>(widthOf(GetString(title)) + TitleMargin * widthOf("國")));
}

void CProductListWnd::ShareRoom()
{
    std::vector<int> needs;
    for (int column = 0; column < std::ssize(m_columns.all); ++column)
        needs.push_back(MeasureColumn(column));
    CRect grid;
    m_grid.GetClientRect(grid);
    for (int column = 0; auto width : ShareColumnRoom(std::move(needs), m_columns.givenUp, grid.Width()))
        m_grid.SetColumnWidth(column++, width);
    m_grid.Layout();
}

void CProductListWnd::FitColumns()
{
    // Shares the room once more at most, so two layouts can't alternate forever.
    bool hadCode = m_grid.IsColumnShown(0);
    ShareRoom();
    if (m_grid.IsColumnShown(0) != hadCode) // the mark of the selection has moved to the names, or from them
        ShareRoom();
    m_grid.Invalidate(FALSE);
}

void CProductListWnd::ScrollGridTo(int topRow)
{
    if (m_view.ScrollTo(topRow))
        OnViewMoved();
}

void CProductListWnd::OnViewMoved()
{
    m_grid.SetTopRow(m_view.GetPosition());
    m_scrollBar.ShowView(m_view);
    // Each further scroll starts the wait again, so rows that only fly past aren't subscribed.
    SetTimer(SubscribeTimer, SubscribeMs, nullptr);
}

void CProductListWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    if (m_view.Scroll(static_cast<int>(code), m_scrollBar.GetThumbPosition(position), m_view.GetPageRows()))
        OnViewMoved();
}

BOOL CProductListWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    // One message moves one page, whether delta is 120 or 240; a part of a notch moves nothing.
    if (m_view.NeedScrollBar() && delta != 0 && delta % WHEEL_DELTA == 0)
        OnVScroll(delta > 0 ? SB_PAGEUP : SB_PAGEDOWN, 0, nullptr);
    return TRUE;
}
