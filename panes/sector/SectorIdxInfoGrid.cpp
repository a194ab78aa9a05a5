/*
 * Draws a cell of the side panels' grid by handing its text and a style to the common quote
 * drawing, after choosing the text color for the turnover share difference.
 */
#include "panes/sector/SectorIdxInfoGrid.h"

#include "panes/sector/SectorPanelPages.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/QuoteCellDraw.h"
#include "ui/quote/QuoteDataBuf.h"
#include "util/SysParam.h"
#include "util/Values.h"

CRect CSectorIdxInfoGrid::DrawValue(CDC* dc, const Cell& cell)
{
    // Without a buffer, or without an entry for this cell, the item is null and the cell is drawn
    // from its text alone.
    auto* item = GetBuffer() ? GetBuffer()->FindCell(cell.index, cell.field) : nullptr;
    QuoteCellStyle style { .font = GetOwner().GetGridFont(!IsTextQuoteField(cell.field)),
        .changeMark = GridParameters().GetShowDataUpdateBkClr(),
        .showsPriceMarker = true,
        .showsTriangle = m_showsTriangles,
        .showsTrial = IsShowingSimQuote(cell.key) };
    // A value of 25 gets ColorUp and -25 gets ColorDown, while 0 keeps the usual color. INT_MIN
    // needs its own test because it is below zero and would otherwise get ColorDown.
    if (item && cell.field == ShareDifferenceColumn && item->value != INT_MIN && item->value != 0)
        style.textColorId = item->value > 0 ? ColorUp : ColorDown;
    return DrawQuoteCell(
        dc, *m_colorSet, cell.inside, cell.text, { cell.field, cell.symbol.Std(), cell.key, GetBuffer(), item }, style);
}
