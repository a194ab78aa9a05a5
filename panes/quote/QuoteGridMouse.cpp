/*
 * Turns mouse events on a grid into links, trade offers, menus and tool tips. Most handlers find
 * the cell under the point, then its row and field, and ask IsOverSymbolText whether the text
 * itself was hit. A press stores its quote in m_pressed, which a double click must match before it
 * acts. Tool tips pass through an id: OnToolHitTest packs column or row into it and GetTipText
 * unpacks it.
 */
#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/market/Quote.h"
#include "libs/quotes/StockKey.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteTips.h"
#include "platform/ctl/tooltip.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/QuoteCellDraw.h"
#include "ui/quote/QuoteFields.h"
#include "ui/quote/SymbolTip.h"

// Symbols as links, tool tips and alert marks. Whatever the pane is told may end the grid.

namespace {

// Tools of the header go by their column, these by their row.
constexpr UINT_PTR FirstSymbolTool = 0x1000, FirstBadgeTool = 0x2000;

}

// ---- Links

CStockKey* CQuoteGrid::GetLinkedKey(const SymbolRow& row, int field) const
{
    // A row without a key gives null for the underlying too, so callers check just the result.
    return field == market::FieldUnderlying && row.key ? m_pane.GetUnderlyingKey(row.key) : row.key;
}

CString CQuoteGrid::GetLinkedSymbol(const SymbolRow& row, int field) const
{
    if (field != market::FieldUnderlying)
        return row.symbol;
    CString symbol;
    GetUnderlyingId(row.key, symbol);
    return symbol;
}

bool CQuoteGrid::IsOverSymbolText(const GridCell& cell, CPoint point) const
{
    auto row = GetSymbolRow(cell.row);
    if (!row)
        return false;
    auto field = GetField(row->content, cell.column);
    // The underlying is a link in whichever column it stands, but symbol labels only among the
    // fixed columns.
    if (field != market::FieldUnderlying && !(IsSymbolLabelField(field) && cell.column < GetFixedColumnCount()))
        return false;
    auto text = FormatQuoteCellText(GetCellSource(*row, field), *m_colorSet).text;
    // The name has to be spread as it is when drawn, or the measured width would not match what
    // the user sees.
    if (field == market::FieldName)
        text = SpreadShortName(row->key, text);
    auto left = GetCellParts(*row, cell, field).text.left;
    // Only the text counts, not the blank rest of the cell: with a left edge of 20 and a width of
    // 48, 20 to 67 are hits.
    return point.x >= left && point.x < left + row->content.textFont->CalcTextSizeCached(nullptr, text).cx;
}

std::optional<GridCell> CQuoteGrid::FindLink(CPoint point) const
{
    auto cell = HitTest(point);
    return cell && IsOverSymbolText(*cell, point) ? cell : std::nullopt;
}

// ---- Moves

BOOL CQuoteGrid::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    // A page tool's cursor goes before whatever lies under the mouse.
    if (auto cursor = m_pane.GetPageToolCursor()) {
        SetCursor(cursor);
        return TRUE;
    }
    // The trade side shows its own cursor over a price that it would take.
    auto cell = HitTest(GetMousePoint());
    auto row = cell ? GetSymbolRow(cell->row) : std::nullopt;
    return (row && OfferToTrade(row->key, GetField(row->content, cell->column), true))
        || CLiveGrid::OnSetCursor(window, hitTest, message);
}

// ---- Clicks

void CQuoteGrid::OnLButtonDown(UINT flags, CPoint point)
{
    // Cleared before the early returns, so that a double click after a press on a heading or blank
    // space finds nothing to match.
    m_pressed = {};
    // Has to exist before the focus moves, since that already runs code outside the grid.
    WindowGuard alive(this);
    GetParent()->SetFocus();
    auto cell = HitTest(point);
    if (cell && IsSubTitleRow(cell->row))
        return;
    if (auto row = cell ? GetSymbolRow(cell->row) : std::nullopt) {
        auto field = GetField(row->content, cell->column);
        // Keeps symbol, field and key rather than a position, because rows may change places
        // before the second click.
        m_pressed = PressedQuote(row->symbol, field, row->key);
        if (auto* alerts = GetIWVSymbolAlertMgr(); alerts && field == market::FieldName)
            alerts->OnMouse(TRUE, GetSafeHwnd(), point);
        auto symbol = GetLinkedSymbol(*row, field);
        bool isLink = IsOverSymbolText(*cell, point);
        // A link to the underlying ends the click here, without the base class. In the compact
        // display, or for a symbol of no known type, it counts as a plain press.
        if (isLink && field == market::FieldUnderlying && GetSymbolType(symbol) && !IsCompactDisplay())
            return m_pane.PassSymbol(symbol);
        // A link to the row's own symbol passes it on and still lets the base class handle the
        // press, if the grid is left.
        if (isLink && field != market::FieldUnderlying)
            m_pane.PassSymbol(symbol);
    }
    if (alive)
        CLiveGrid::OnLButtonDown(flags, point);
}

bool CQuoteGrid::OfferToTrade(CStockKey* quote, int field, bool onlyAsks)
{
    // A row may have no key yet; nothing is offered then.
    if (!quote)
        return false;
    return m_pane.IsMiniTrade() ? m_pane.FillTicketFromQuote(quote, field, onlyAsks)
                                : GetMainFrame()->FillTradePaneFromQuote(quote, field, onlyAsks);
}

void CQuoteGrid::OnLButtonDblClk(UINT flags, CPoint point)
{
    auto cell = HitTest(point);
    if (!cell)
        return CLiveGrid::OnLButtonDblClk(flags, point);
    auto row = GetSymbolRow(cell->row);
    auto field = row ? GetField(row->content, cell->column) : 0;
    // Windows sends the second press as a double click, not as another button-down, so m_pressed
    // still holds the first. If the row now shows another symbol, nothing happens.
    if (!row || !m_pressed.Is(row->symbol, field))
        return;
    WindowGuard alive(this);
    // The taken quote is held until the condition has been worked out, so it outlasts the offer.
    // The guard is asked before the pane is touched again.
    if (OfferToTrade(m_pressed.Take().get(), field, false) && alive && !m_pane.IsMiniTrade())
        m_pane.PassSymbol(row->symbol);
    // The row is fetched anew, as the calls above may have changed what the cell shows.
    row = alive && IsOverSymbolText(*cell, point) ? GetSymbolRow(cell->row) : std::nullopt;
    if (auto* key = row ? GetLinkedKey(*row, GetField(row->content, cell->column)) : nullptr)
        m_pane.OpenSymbol(key);
}

void CQuoteGrid::OnContextMenu(CWnd*, CPoint screen)
{
    auto point = screen;
    ScreenToClient(&point);
    m_isMenuOnHeader = PointInHeader(point);
    // Kept for GetMenuHeader, which is asked later; -1 means that no column was hit.
    m_menuHeader = HeaderHitTest(point).value_or(-1);
    auto cell = FindLink(point);
    if (auto row = cell ? GetSymbolRow(cell->row) : std::nullopt) {
        CPoint corner(cell->rect.left, cell->rect.bottom);
        ClientToScreen(&corner);
        // The menu opens below the cell rather than at the mouse, and gets the row of the table,
        // not of the grid.
        return m_pane.ShowCellMenu(m_topRow + cell->row, GetField(row->content, cell->column), corner);
    }
    PassMenuOn(screen);
}

bool CQuoteGrid::GetMenuHeader(int& column) const
{
    column = m_menuHeader;
    return m_isMenuOnHeader;
}

// ---- Tool tips

INT_PTR CQuoteGrid::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto offer = [&](UINT_PTR first, int index, const CRect& rect) {
        // Column 3 of the header becomes 3, the symbol in row 5 becomes 0x1005 and its badge
        // 0x2005. Indexes must stay below 0x1000 to be told apart.
        return OfferTip(first + static_cast<UINT_PTR>(index), rect, info);
    };
    if (auto column = HeaderHitTest(point))
        return offer(0, *column, GetColumnRect(*column));
    auto cell = HitTest(point);
    auto row = cell ? GetSymbolRow(cell->row) : std::nullopt;
    if (!row)
        return -1;
    auto field = GetField(row->content, cell->column);
    if (auto badge = GetCellParts(*row, *cell, field).badge; badge.PtInRect(point))
        return offer(FirstBadgeTool, cell->row, badge);
    auto hasTip = field == market::FieldId || field == market::FieldName || field == market::FieldUnderlying;
    return hasTip && IsOverSymbolText(*cell, point) ? offer(FirstSymbolTool, cell->row, cell->rect) : -1;
}

CString CQuoteGrid::GetTipText(UINT_PTR tool) const
{
    if (tool < FirstSymbolTool) {
        auto content = m_pane.GetGridContent();
        auto column = static_cast<int>(tool);
        if (!content.titles || !m_columns.Has(column))
            return {};
        auto field = GetField(content, column);
        return GetHeaderTip(
            field, m_columns[column].title, field == content.sortField ? content.sortMark : SortMarkNone);
    }
    // The remainder gives back the row for both kinds: 0x1005 and 0x2005 lead to 5.
    auto row = GetSymbolRow(static_cast<int>(tool % FirstSymbolTool));
    if (!row || !row->key)
        return {};
    if (tool >= FirstBadgeTool)
        return GetBadgeTip(*row->key);
    // The id of a symbol tool names only the row, so the column comes from the hot cell. Without
    // one there is no tip.
    auto* key = m_hotCell.column < 0 ? nullptr : GetLinkedKey(*row, GetField(row->content, m_hotCell.column));
    return key ? GetSymbolTip(*key) : CString();
}

// A heading's tip stands above it, clear of the prices.
BOOL CQuoteGrid::OnToolTipShow(UINT, NMHDR* header, LRESULT*)
{
    // FALSE leaves the tip where the control would put it; TRUE says that its place has been
    // settled here.
    if (header->idFrom >= FirstSymbolTool)
        return FALSE;
    CRect tip, grid;
    ::GetWindowRect(header->hwndFrom, &tip);
    GetWindowRect(grid);
    // With the grid at 300 and a tip 20 high, the tip goes to 280. It is moved only if its height
    // fits above the grid.
    if (grid.top >= tip.Height())
        FromHandle(header->hwndFrom)
            ->SetWindowPos(
                nullptr, tip.left, grid.top - tip.Height(), 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    return TRUE;
}
