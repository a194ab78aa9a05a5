#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKeyPool.h"
#include "services/AutoSort.h"
#include "shell/IMainFrame.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/QuoteCellDraw.h"
#include "ui/grid/TickGrid.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/quote/SymbolTip.h"
#include "util/SysParam.h"
#include "util/Values.h"

// Cells, links and tool tips. Whatever the owner is told may end the grid.

// ---- Painting

CFontRef* CTickGrid::GetFontOf(int field) const
{
    return m_owner.GetGridFont(!IsTextQuoteField(field));
}

bool CTickGrid::BearsCursorMark(int column) const
{
    auto field = GetColumnField(column);
    return field == market::FieldId ? IsColumnShown(column) : field == market::FieldName && !IsColumnShown(0);
}

int CTickGrid::GetMarkWidth() const
{
    auto* font = m_owner.GetGridFont(false);
    return font ? font->CalcTextSizeCached(nullptr, GetMoreMark(this)).cx : 0;
}

void CTickGrid::DrawHeaderCell(int column, const CRect& cell, CDC* dc)
{
    auto field = GetColumnField(column);
    auto* font = m_owner.GetGridFont(false);
    if (!font || !m_colorSet || cell.IsRectEmpty())
        return;
    auto isSorted = column == m_sort.column && m_sort.mark != SortMarkNone;
    DrawGridHeading(dc, *m_colorSet, cell,
        { .title = m_columns[column].title,
            .font = font,
            .indent = BearsCursorMark(column) ? GetMarkWidth() : 0,
            .field = field,
            .isText = IsTextQuoteField(field),
            .isHot = column == m_hotHeader,
            .isPressed = m_columns[column].pressed,
            .isAutoSorted = isSorted && m_isRealTimeSort && CAutoSort::IsAllowed(field),
            .sortMark = isSorted ? m_sort.mark : SortMarkNone });
}

std::optional<CTickGrid::Cell> CTickGrid::GetCell(const GridCell& place) const
{
    Cell cell { .index = m_rows.GetIndex(m_topRow + place.row), .field = GetColumnField(place.column), .place = place };
    if (cell.index < 0 || cell.field < 0 || !GetFontOf(cell.field) || !m_colorSet)
        return {};
    cell.symbol = m_rows.GetSymbol(cell.index);
    cell.key = GetRowKey(cell.index);
    cell.inside = GetInsideOfCell(place, GetClient().right);
    cell.text = { cell.inside.left + (IsTextQuoteField(cell.field) ? GridTextMargin : 0), place.rect.top + 1,
        cell.inside.right - GridTextMargin, place.rect.bottom - 2 };
    if (BearsCursorMark(place.column))
        cell.text.left = std::min<int>(cell.text.left + GetMarkWidth(), cell.text.right);
    return cell;
}

COLORREF CTickGrid::GetRowColor(int row) const
{
    return m_colorSet->GetColor(row % 2 == 0 ? ColorEvenRow : ColorOddGridRow);
}

void CTickGrid::DrawGridRow(int row, const CRect& rowRect, CDC* dc)
{
    if (m_rows.GetIndex(m_topRow + row) < 0 || !m_colorSet)
        return;
    dc->FillSolidRect(&rowRect, GetRowColor(row));
    DrawGridLines(dc, m_columns, rowRect, row);
    for (int column = 0; column < GetColumnCount(); ++column) {
        auto rect = CellIn(rowRect, column);
        if (auto cell = dc->RectVisible(&rect) ? GetCell({ row, column, rect }) : std::nullopt)
            DrawCell(dc, *cell);
    }
}

void CTickGrid::RedrawCells(std::span<const GridCell> cells, CDC* dc)
{
    for (auto& place : cells) {
        if (auto cell = GetCell(place))
            DrawCell(dc, *cell);
    }
}

void CTickGrid::DrawCell(CDC* dc, Cell cell)
{
    if (cell.inside.IsRectEmpty())
        return;
    dc->FillSolidRect(&cell.inside, GetRowColor(cell.place.row));
    if (cell.index == m_selected && BearsCursorMark(cell.place.column))
        DrawGridLabel(dc, GetFontOf(cell.field)->GetFont(), m_colorSet->GetColor(ColorCursorMark), GetMoreMark(this),
            { cell.inside.left + GridTextMargin, cell.text.top, cell.text.left, cell.text.bottom });
    if (cell.field == market::FieldName)
        m_alertMarks.Draw(dc, GetSafeHwnd(), cell.place.row, cell.symbol, cell.text);
    if (!cell.key && cell.field == market::FieldId)
        return DrawGridLabel(
            dc, GetFontOf(cell.field)->GetFont(), m_colorSet->GetColor(ColorPlain), cell.symbol, cell.text);
    if (!cell.key)
        return;
    auto drawn = DrawValue(dc, cell);
    if (!drawn.IsRectEmpty() && IsHot(cell.place))
        dc->FillSolidRect(drawn.left, drawn.bottom - 1, drawn.Width(), 1, GetSymbolColor(cell.symbol, m_colorSet));
}

CRect CTickGrid::DrawValue(CDC* dc, const Cell& cell)
{
    QuoteCellSource source { cell.field, cell.symbol.Std(), cell.key, m_buffer,
        m_buffer ? m_buffer->FindCell(cell.index, cell.field) : nullptr };
    return DrawQuoteCell(dc, *m_colorSet, cell.inside, cell.text, source,
        { .font = GetFontOf(cell.field),
            .changeMark = GridParameters().GetShowDataUpdateBkClr(),
            .showsPriceMarker = true,
            .showsTriangle = true,
            .showsTrial = IsShowingSimQuote(cell.key) });
}

// ---- Symbols as links

CString CTickGrid::GetLabel(const Cell& cell) const
{
    return FormatQuoteCellText({ cell.field, cell.symbol.Std(), cell.key, m_buffer,
                                   m_buffer ? m_buffer->FindCell(cell.index, cell.field) : nullptr },
        *m_colorSet)
        .text;
}

bool CTickGrid::IsOverSymbolText(const Cell& cell, CPoint point) const
{
    auto width = GetFontOf(cell.field)->CalcTextSizeCached(nullptr, GetLabel(cell)).cx;
    return point.x >= cell.text.left && point.x < std::min<int>(cell.text.left + width, cell.text.right);
}

std::optional<CTickGrid::Cell> CTickGrid::GetSymbolCell(CPoint point) const
{
    auto place = HitTest(point);
    auto cell = place ? GetCell(*place) : std::nullopt;
    return cell && IsSymbolLabelField(cell->field) ? cell : std::nullopt;
}

std::optional<CTickGrid::Cell> CTickGrid::GetHotCell(CPoint point) const
{
    auto cell = GetSymbolCell(point);
    return cell && IsOverSymbolText(*cell, point) ? cell : std::nullopt;
}

std::optional<GridCell> CTickGrid::FindLink(CPoint point) const
{
    auto hot = GetHotCell(point);
    return hot ? std::optional(hot->place) : std::nullopt;
}

// ---- Mouse

BOOL CTickGrid::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    // The trade side shows its own cursor over a price that it would take.
    auto place = HitTest(GetMousePoint());
    auto cell = place ? GetCell(*place) : std::nullopt;
    return (cell && OfferToTrade(cell->key, cell->field, true)) || CLiveGrid::OnSetCursor(window, hitTest, message);
}

void CTickGrid::OnLButtonDown(UINT flags, CPoint point)
{
    m_pressed = {};
    WindowGuard alive(this);
    GetParent()->SetFocus();
    auto place = HitTest(point);
    if (!place)
        return CLiveGrid::OnLButtonDown(flags, point);
    if (auto pressed = GetCell(*place))
        m_pressed = PressedQuote(pressed->symbol, pressed->field, pressed->key);
    if (auto* alerts = GetIWVSymbolAlertMgr(); alerts && GetColumnField(place->column) == market::FieldName)
        alerts->OnMouse(TRUE, GetSafeHwnd(), point);
    auto hot = GetHotCell(point);
    if (!hot)
        return; // a price is there to be double-clicked
    SelectIndex(hot->index);
    if (!IsCompactDisplay())
        m_owner.PassSymbol(hot->symbol);
    if (alive)
        CLiveGrid::OnLButtonDown(flags, point);
}

bool CTickGrid::OfferToTrade(CStockKey* quote, int field, bool onlyAsks)
{
    return quote && GetMainFrame() && GetMainFrame()->FillTradePaneFromQuote(quote, field, onlyAsks);
}

void CTickGrid::OnLButtonDblClk(UINT flags, CPoint point)
{
    auto place = HitTest(point);
    if (!place)
        return CLiveGrid::OnLButtonDblClk(flags, point);
    auto cell = GetCell(*place);
    if (!cell || !m_pressed.Is(cell->symbol, cell->field))
        return;
    auto hot = GetHotCell(point);
    if (!hot)
        OfferToTrade(m_pressed.Take().get(), cell->field, false);
    else if (!IsCompactDisplay())
        m_owner.OpenSymbol(hot->symbol);
}

void CTickGrid::OnContextMenu(CWnd*, CPoint screen)
{
    auto point = screen;
    ScreenToClient(&point);
    if (auto hot = GetHotCell(point)) {
        CPoint corner(hot->place.rect.left, hot->place.rect.bottom);
        ClientToScreen(&corner);
        return m_owner.ShowSymbolMenu(hot->symbol, corner);
    }
    PassMenuOn(screen);
}

BOOL CTickGrid::OnMouseWheel(UINT, short delta, CPoint)
{
    GetParent()->SendMessage(WM_VSCROLL, delta < 0 ? SB_PAGEDOWN : SB_PAGEUP);
    return TRUE;
}

// ---- Tool tips

INT_PTR CTickGrid::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    constexpr UINT_PTR FirstTool = 100;
    auto cell = GetSymbolCell(point);
    bool hasTip = cell && !m_alertMarks.IsOver(cell->place.row, point); // those tell of the alerts
    return hasTip ? OfferTip(FirstTool + static_cast<UINT_PTR>(cell->place.row), cell->place.rect, info) : -1;
}

CString CTickGrid::GetTipText(UINT_PTR) const
{
    auto cell = GetSymbolCell(GetMousePoint());
    return cell && cell->key ? GetSymbolTip(*cell->key, false) : CString();
}
