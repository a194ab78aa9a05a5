/*
 * Lays out four small quote windows: one side of the book each for asks and bids, and two lists of
 * six figures. The lists share PlaceRows, which takes labels and values from QuoteCells and lines
 * from SpreadRows; their LayOut only chooses the fields and the edges, with a margin on the side
 * facing the book.
 */
#include "panes/tick/quotes/PaneChildWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/quotes/Ladders.h"
#include "panes/tick/quotes/QuoteCells.h"

using namespace market;

namespace {

constexpr int MarginToBook = 20, PaneChildLabelGap = 5;

}

IMPLEMENT_DYNAMIC(CPaneChildWnd, CQuoteSheetWnd)
IMPLEMENT_DYNCREATE(CPaneAskWnd, CPaneChildWnd)
IMPLEMENT_DYNCREATE(CPaneBidWnd, CPaneChildWnd)
IMPLEMENT_DYNCREATE(CLeftInfoWnd, CPaneChildWnd)
IMPLEMENT_DYNCREATE(CRightInfoWnd, CPaneChildWnd)

void CPaneBABaseWnd::LayOut(CellSheet& sheet, CStockKey& key)
{
    // For other symbol types the sheet gets no cells.
    if (IsTypeAmong(key.GetSymbolType(), TypeStock, TypeFutures, TypeOption, TypeGeneralStock))
        PlaceBookSide(sheet, ReadDepth(key, DepthLevels), m_side);
}

void CPaneInfoWnd::LoadRows(CStockKey&, Start)
{
    // Outside a trial, QuoteCells shows the time only once this set has a record.
    Subscribe(SetTrades);
}

void CPaneInfoWnd::PlaceRows(CellSheet& sheet, CStockKey& key, const Fields& fields, int left, int right) const
{
    QuoteCells cells(key, *GetColorSet());
    SpreadRows rows(sheet, std::ssize(fields));
    for (int row = 0; int field : fields) {
        auto label = cells.GetFieldLabel(field);
        int labelEnd = left + sheet.GetWidth(label);
        sheet.Add(label, rows.GetCell(row, left, labelEnd));
        // The row moves on only here, so label and value share a line. A label 40 wide starting at
        // 10 ends at 50, and its value begins at 55.
        sheet.AddMarked(cells.GetFieldValue(field), rows.GetCell(row++, labelEnd + PaneChildLabelGap, right));
    }
}

void CLeftInfoWnd::LayOut(CellSheet& sheet, CStockKey& key)
{
    PlaceRows(sheet, key, { FieldPrice, FieldChange, FieldChangeRatio, FieldLastVolume, FieldVolume, FieldTime },
        sheet.GetArea().left, sheet.GetArea().right - MarginToBook);
}

void CRightInfoWnd::LayOut(CellSheet& sheet, CStockKey& key)
{
    PlaceRows(sheet, key, { FieldHigh, FieldLow, FieldOpen, FieldAverage, FieldAmplitude, FieldValue },
        sheet.GetArea().left + MarginToBook, sheet.GetArea().right);
}
