/*
 * Paints headings, rows and cells. OnPaint first settles which column is too narrow for its
 * numbers, then the base class paints. Whole rows come through DrawGridRow and single changed
 * cells through RedrawCells, and both end in DrawCell, which fills the background before it adds
 * marks, badge and text. GetCellParts divides a cell for drawing as well as for the mouse, so a
 * change there moves what can be clicked too.
 */
#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/market/Quote.h"
#include "libs/quotes/StockKey.h"
#include "panes/quote/QuoteCandle.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/warrants/WarrantAnalysis.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "services/AutoSort.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/QuoteCellDraw.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/TradingState.h"
#include "util/SysParam.h"

// A cell keeps within its own rectangle and leaves the grid lines alone, so that any one can be painted by itself.

namespace {

CFontRef* GetFontOf(const QuoteGridContent& content, int field)
{
    return IsTextQuoteField(field) || field == FieldMessage ? content.textFont : content.digitFont;
}

std::optional<StateBadge> GetBadgeOf(CStockKey* key, const CColorSet* colors)
{
    return key ? GetStateBadge(key->GetField(market::FieldState), key->GetField(market::FieldDeferral), colors)
               : std::nullopt;
}

}

bool CQuoteGrid::IsListEmpty() const
{
    // Without a list the answer is false: nothing is known yet, which differs from a list with no
    // entries.
    return GetList() && GetList()->GetCount() == 0;
}

void CQuoteGrid::DrawHeaderCell(int column, const CRect& cell, CDC* dc)
{
    auto content = m_pane.GetGridContent();
    if (!content.titles || !content.textFont || !m_colorSet)
        return;
    auto field = GetField(content, column);
    auto isText = IsTextQuoteField(field) || field == FieldMessage;
    auto isSorted = field == content.sortField && content.sortMark != SortMarkNone;
    // A cut-off column loses its title along with its numbers.
    GridHeading heading { .title = column == m_cutOffColumn ? CString() : m_columns[column].title,
        .font = content.textFont,
        .field = field,
        .isText = isText,
        .isHot = column == m_hotHeader,
        .isPressed = m_columns[column].pressed,
        .isAutoSorted = isSorted && CAutoSort::IsAllowed(field),
        .sortMark = isSorted ? content.sortMark : SortMarkNone };
    // Leaves the same space that GetCellParts takes for the cursor mark, so the heading lines up
    // with the text below it.
    if (column == 0 && IsTextQuoteField(field))
        heading.indent = content.textFont->CalcTextSizeCached(dc, m_pane.GetCursorMarkText()).cx;
    DrawGridHeading(dc, *m_colorSet, cell, heading);
}

// ---- Rows

void CQuoteGrid::DrawGridRow(int row, const CRect& rowRect, CDC* dc)
{
    auto* entry = GetEntry(row);
    if (!entry || !m_colorSet)
        return;
    if (entry->IsSection())
        return DrawSubTitleRow(dc, rowRect, row, entry->text);
    // The order matters: the fill covers the whole row, the lines go on top, and the cells then
    // paint only inside them.
    dc->FillSolidRect(&rowRect, GetRowColor(row));
    DrawGridLines(dc, m_columns, rowRect, row);
    auto symbolRow = GetSymbolRow(row);
    for (int column = 0; symbolRow && column < GetColumnCount(); ++column) {
        // Cells outside the clipping area are skipped, so a small update does not cost a whole
        // row.
        if (auto rect = CellIn(rowRect, column); dc->RectVisible(&rect))
            DrawCell(dc, *symbolRow, { row, column, rect });
    }
}

void CQuoteGrid::RedrawCells(std::span<const GridCell> cells, CDC* dc)
{
    // The span must not be empty, and its cells must share one row, because the first one's is
    // used for them all.
    if (auto row = GetSymbolRow(cells.front().row)) {
        // Selected once for the run, as most cells show numbers.
        CContextObjHandler<CFont> mostCells(dc, row->content.digitFont->GetFont());
        for (auto& cell : cells)
            DrawCell(dc, *row, cell);
    }
}

void CQuoteGrid::DrawSubTitleRow(CDC* dc, const CRect& rowRect, int row, const CString& heading)
{
    dc->FillSolidRect(&rowRect, m_colorSet->GetColor(ColorSubTitleBack));
    DrawGridLines(dc, m_columns, rowRect, row, false);
    auto rect = rowRect;
    rect.DeflateRect(GridTextMargin + 1, 1, GridTextMargin + 1, 2);
    if (auto* font = m_pane.GetGridContent().textFont)
        DrawGridLabel(dc, font->GetFont(), m_colorSet->GetColor(ColorSubTitleText), heading, rect);
}

// ---- Cells

bool CQuoteGrid::HasRoomForNumbers(const QuoteGridContent& content, int column) const
{
    auto field = GetField(content, column);
    if (IsTextQuoteField(field) || field == FieldMessage)
        return true;
    auto inside = GetInsideOfCell({ .column = column, .rect = m_columns[column].rect }, GetClient().right);
    for (int row = 0, count = GetVisibleRowCount(); row < count; ++row) {
        // Only rows on screen are measured, and a missing value has no say. IsListRow has to come
        // first, for the entry is used without a check.
        auto* cell = IsListRow(row) ? content.buffer->FindCell(GetEntry(row)->listIndex, field) : nullptr;
        // One number too wide is enough. If the inside is 50 and the margin 4, a text of 47 has no
        // room.
        if (cell && content.digitFont->CalcValueSizeCached(nullptr, cell->text).cx > inside.Width() - GridTextMargin)
            return false;
    }
    return true;
}

// At the edge of the pane only the short numbers of a column would be seen, between gaps that look like missing values.
int CQuoteGrid::FindCutOffColumn() const
{
    auto content = m_pane.GetGridContent();
    // The first scrolled column is left out, so it keeps its numbers however narrow it gets.
    for (int column = m_columns.firstScrolled + 1; column < GetColumnCount(); ++column) {
        auto& place = m_columns[column];
        bool isCut = place.inView && place.rect.Width() < place.width;
        // HasRoomForNumbers uses buffer and font unchecked, so they are tested before it is
        // called.
        if (isCut && content.titles && content.buffer && content.digitFont && !HasRoomForNumbers(content, column))
            return column;
    }
    return -1;
}

void CQuoteGrid::OnPaint()
{
    if (auto column = FindCutOffColumn(); column != m_cutOffColumn) {
        // Both the old and the new column need painting: one gets its numbers back, the other
        // loses them. Either may be -1. The member is set before the base class paints, since
        // drawing reads it.
        for (auto each : { std::exchange(m_cutOffColumn, column), column })
            InvalidateColumnRows(each);
    }
    CLiveGrid::OnPaint();
}

CQuoteGrid::CellParts CQuoteGrid::GetCellParts(const SymbolRow& row, const GridCell& cell, int field) const
{
    CellParts parts { .inside = GetInsideOfCell(cell, GetClient().right) };
    auto& text = parts.text;
    // A number that has grown by a digit may come close to the line on its left.
    auto isNumber = !IsTextQuoteField(field) && field != FieldMessage;
    text = { parts.inside.left + (isNumber ? 0 : GridTextMargin), cell.rect.top + 1,
        parts.inside.right - GridTextMargin, cell.rect.bottom - 2 };
    auto take = [&text](int width) {
        // A part ends at the right edge at the latest: from a text of 10 to 30, taking 8 gives 10
        // to 18, and taking 50 gives 10 to 30 and leaves nothing.
        CRect taken(text.left, text.top, std::min<int>(text.left + width, text.right), text.bottom);
        text.left = taken.right;
        return taken;
    };
    // The room is taken in every row, not just at the cursor, so that texts do not jump when it
    // moves.
    if (cell.column == 0)
        parts.cursorMark
            = take(GetFontOf(row.content, field)->CalcTextSizeCached(nullptr, m_pane.GetCursorMarkText()).cx);
    // The badge is a square as high as the text, so a narrower cell has none.
    if (!IsSymbolLabelField(field) || text.Width() < text.Height() || !GetBadgeOf(row.key, m_colorSet))
        return parts;
    // The code stays whole where the name beside it can bear the badge.
    auto isBeforeName = field == market::FieldId && IsSymbolLabelField(GetField(row.content, cell.column + 1));
    auto room = text.Width() - text.Height() - GridTextMargin;
    // In a text 80 wide and 16 high with a margin of 4, the room is 60: a code of 50 gets the
    // badge, one of 65 leaves it to the name. A cell with no name beside it takes the badge in any
    // case.
    if (!isBeforeName || row.content.textFont->CalcTextSizeCached(nullptr, row.symbol).cx <= room) {
        parts.badge = take(text.Height());
        take(GridTextMargin);
    }
    return parts;
}

QuoteCellSource CQuoteGrid::GetCellSource(const SymbolRow& row, int field) const
{
    // Relies on the underlying's fields having consecutive ids. For them the key changes to the
    // underlying, but the buffered item is still looked up under the row's own list index.
    auto isOfUnderlying = field >= market::FieldUnderlyingPrice && field <= market::FieldUnderlyingChangeRatio;
    auto* buffer = row.content.buffer;
    return { field, row.symbol.Std(), isOfUnderlying && row.key ? m_pane.GetUnderlyingKey(row.key) : row.key, buffer,
        buffer ? buffer->FindCell(row.listIndex, field) : nullptr };
}

QuoteCellStyle CQuoteGrid::GetCellStyle(const SymbolRow& row, int field) const
{
    auto namesCurve = row.content.isWarrantView && IsSymbolLabelField(field) && field != market::FieldId;
    return { .font = GetFontOf(row.content, field),
        .changeMark = GridParameters().GetShowDataUpdateBkClr(),
        .textColorId = namesCurve ? FirstCurveColor + row.row % CurveColorCount : -1,
        .showsPriceMarker = row.content.showsPriceMarker,
        .showsTriangle = row.content.showsUpDownSymbol,
        .spreadsShortNames = true,
        .showsTrial = row.showsTrial };
}

void CQuoteGrid::DrawCell(CDC* dc, const SymbolRow& row, const GridCell& cell)
{
    auto field = GetField(row.content, cell.column);
    auto parts = GetCellParts(row, cell, field);
    if (parts.inside.IsRectEmpty())
        return;
    auto source = GetCellSource(row, field);
    auto style = GetCellStyle(row, field);
    auto isCutOff = cell.column == m_cutOffColumn;

    // One fill for a cell is most of what it costs.
    if (!isCutOff && style.changeMark == ChangeMarkFill && IsMarkedAsChanged(source.item)) {
        FillCellBackground(dc, m_colorSet, parts.inside);
        // Already done, so DrawQuoteCell must not mark the change again.
        style.changeMark = ChangeMarkNone;
    } else {
        // Symbol labels all ask for the cue of the name, so that code and name are colored
        // together.
        auto cue = m_pane.GetCueColorId(row.listIndex, IsSymbolLabelField(field) ? market::FieldName : field);
        auto back = cue == IQuoteGridPane::NoCue ? GetRowColor(row.row) : m_colorSet->GetColor(cue);
        if (cue == ColorUp || cue == ColorDown) // colors for texts; nothing can be read on their full strength
            back = CXTPDrawHelpers::BlendColors(back, GetRowColor(row.row), 0.35);
        dc->FillSolidRect(&parts.inside, back);
    }
    if (row.row == m_cursorRow && m_isCursorShown && !IsCompactDisplay() && !parts.cursorMark.IsRectEmpty())
        DrawGridLabel(dc, style.font->GetFont(), m_colorSet->GetColor(ColorCursorMark), m_pane.GetCursorMarkText(),
            parts.cursorMark);
    if (!parts.badge.IsRectEmpty())
        DrawBadge(dc, row, parts.badge);
    if (field == market::FieldName)
        m_alertMarks.Draw(dc, GetSafeHwnd(), row.row, row.symbol, parts.text);

    // Ends here and not earlier, so that the cell has been filled and old numbers are gone.
    if (isCutOff)
        return;
    if (field == FieldMessage)
        return DrawMessage(dc, row, parts.text);
    if (field == FieldKBar) {
        // Without a bar or a candle the cell stays blank; no text is drawn in its place.
        auto bar = m_pane.GetKBar(row.listIndex);
        if (auto candle = bar ? QuoteCandle::Of(row.key, *bar) : std::nullopt)
            candle->Draw(dc, *m_colorSet, parts.text);
        return;
    }
    auto drawn = DrawQuoteCell(dc, *m_colorSet, parts.inside, parts.text, source, style);
    // The underline follows the rectangle that was really drawn, not the cell, so an empty text
    // gets none.
    if (IsHot(cell) && !drawn.IsRectEmpty())
        DrawLink(dc, GetLinkedSymbol(row, field), drawn, style.textColorId);
}

void CQuoteGrid::DrawLink(CDC* dc, const CString& symbol, const CRect& text, int colorId)
{
    // A symbol of no known type is no link and stays without a line.
    if (GetSymbolType(symbol))
        dc->FillSolidRect(text.left, text.bottom - 1, text.Width(), 1,
            colorId < 0 ? GetSymbolColor(symbol, m_colorSet) : m_colorSet->GetColor(colorId));
}

void CQuoteGrid::DrawMessage(CDC* dc, const SymbolRow& row, const CRect& rect)
{
    CString text;
    // Holds unless the pane sets another color along with the text.
    int colorId = ColorPlain;
    if (m_pane.GetSignalMessage(row.symbol, text, colorId))
        DrawGridLabel(dc, row.content.textFont->GetFont(), m_colorSet->GetColor(colorId), text, rect);
}

void CQuoteGrid::DrawBadge(CDC* dc, const SymbolRow& row, const CRect& rect)
{
    auto badge = GetBadgeOf(row.key, m_colorSet);
    LOGFONT face {};
    if (!badge || !row.content.textFont->GetFont())
        return;
    row.content.textFont->GetFont()->GetLogFont(&face);
    // Heights in a LOGFONT may be negative or positive, so two units are taken towards zero: -12
    // becomes -10 and 16 becomes 14.
    face.lfHeight += face.lfHeight < 0 ? 2 : -2;
    CFont smaller;
    smaller.CreateFontIndirect(&face);
    // Declared after the font, so it lets go of it first; GDI does not delete a font that is still
    // selected.
    CContextObjHandler<CFont> usesFont(dc, &smaller);
    CDrawFunc::DrawTextICON(dc, rect, badge->text, badge->textColor, badge->fillColor);
    CDrawFunc::DrawChartBorder(dc, rect, badge->textColor);
}
