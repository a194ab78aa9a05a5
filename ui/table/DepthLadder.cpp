/*
 * Turns the fields of a quote into blocks of bid and ask levels and lays these out as rows with
 * optional bars. For blocks that share columns, Measure has to see each of them before Fit, and
 * Fit has to run before Place or Draw; PlaceAlone does all of this for one block. Fit decides
 * whether there are bars, and m_barWidth then selects which of two sets of column positions
 * GetCell uses. Place returns the bottom of what it placed, where a next block can start.
 */
#include "ui/table/DepthLadder.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"

using enum market::Field;
using enum DepthRow::Column;
using market::DepthLevels;

namespace {

constexpr int LeastGap = 5, GridMargin = 4;

DepthBlock ReadLevels(CStockKey& key, int bidPrices, int levels, const PriceLimits& limits)
{
    DepthBlock block;
    block.rows.reserve(DepthLevels);
    // Adding the level to the first price field moves all four fields of the row, as OfFields
    // derives the others from it.
    for (int level = 0; level < std::min(levels, DepthLevels); ++level)
        block.rows.push_back(DepthRow::OfFields(key, bidPrices + level, limits));
    return block;
}

// The sum that comes with the quote leaves out the odd shares of emerging stocks.
CString FormatSumWithShares(CStockKey& key, int firstVolumeField)
{
    double sum = 0;
    // Negative volumes count as 0, so they can't lower the sum.
    for (int level = 0; level < DepthLevels; ++level)
        sum += std::max(GetQuoteVolume(key, firstVolumeField + level), 0.0);
    return "(" + VolumeCell(key, sum, FieldLastVolume).text + ")";
}

void SetHeadingOfFields(DepthBlock& block, CStockKey& key, int bidSumField, int askSumField)
{
    auto total = [&](int field) {
        auto cell = QuoteVolumeCell(key, field);
        // INT_MIN in the field is shown as (0), while the cell keeps its other properties.
        cell.text = "(" + (key.GetField(field) == INT_MIN ? CString("0") : cell.text) + ")";
        return cell;
    };
    block.heading = { { total(bidSumField), LabelCell(texts::Buy, ColorQuoteTitle),
        LabelCell(texts::Sell, ColorQuoteTitle), total(askSumField) } };
}

}

DepthRow DepthRow::OfFields(CStockKey& key, int bidPriceField, const PriceLimits& limits)
{
    // From a first price field f and L levels, the row reads f, f + L, f + 2L and f + 3L.
    int bidVolume = bidPriceField + DepthLevels, askPrice = bidVolume + DepthLevels, askVolume = askPrice + DepthLevels;
    // The sizes are held at 0 or more, so a field of INT_MIN yields no bar.
    return { { QuoteVolumeCell(key, bidVolume), QuotePriceCell(key, bidPriceField, limits),
                 QuotePriceCell(key, askPrice, limits), QuoteVolumeCell(key, askVolume) },
        std::max(key.GetField(bidVolume), 0), std::max(key.GetField(askVolume), 0) };
}

DepthBlock DepthBlock::OfQuote(CStockKey& key, int levels)
{
    auto block = ReadLevels(key, FieldBidPrices, levels, PriceLimits::Of(key));
    SetHeadingOfFields(block, key, FieldBidVolumeSum, FieldAskVolumeSum);
    // Only the texts are replaced, so the colors set with the heading stay. The sums run over all
    // DepthLevels, even when fewer levels are shown.
    if (key.GetSymbolType() == market::TypeEmergingStock) {
        block.heading.cells[BidVolume].text = FormatSumWithShares(key, FieldBidVolumes);
        block.heading.cells[AskVolume].text = FormatSumWithShares(key, FieldAskVolumes);
    } else
        block.titleMark = GetDeferralMark(key.GetField(FieldDeferral));
    return block;
}

DepthBlock DepthBlock::OfOddLots(CStockKey& key)
{
    auto block = ReadLevels(key, FieldOddLotBidPrices, DepthLevels, PriceLimits::OfOddLots(key));
    SetHeadingOfFields(block, key, FieldOddLotBidVolumeSum, FieldOddLotAskVolumeSum);
    block.titleMark = GetDeferralMark(key.GetField(FieldOddLotDeferral));
    return block;
}

DepthBlock DepthBlock::OfBlockTrades(CStockKey& key)
{
    auto block = ReadLevels(key, FieldBlockBidPrices, DepthLevels, PriceLimits::Of(key));
    // The sums are made from the rows just read, in double so that large sizes don't overflow an
    // int. A sum of 0 is passed on as INT_MIN.
    double bids = 0, asks = 0;
    for (auto& row : block.rows) {
        bids += row.bidSize;
        asks += row.askSize;
    }
    block.SetHeading(key, texts::Buy, texts::Sell, bids > 0 ? bids : INT_MIN, asks > 0 ? asks : INT_MIN);
    // SetHeading doesn't use the title color, so it is applied to all four cells afterwards.
    for (auto& cell : block.heading.cells)
        cell.color = ColorQuoteTitle;
    return block;
}

void DepthBlock::SetHeading(CStockKey& key, UINT bidTitleId, UINT askTitleId, double bidTotal, double askTotal)
{
    auto total = [&](double volume) { return ValueCell { "(" + VolumeCell(key, volume, FieldLastVolume).text + ")" }; };
    heading = { { total(bidTotal), LabelCell(bidTitleId), LabelCell(askTitleId), total(askTotal) } };
}

int DepthBlock::GetLargestSize() const
{
    int largest = 0;
    for (auto& row : rows)
        largest = std::max({ largest, row.bidSize, row.askSize });
    return largest;
}

void DepthLadder::Measure(const CellMetrics& metrics, const DepthBlock& block)
{
    auto measure = [&](const DepthRow& row, int volumeExtra, int priceExtra) {
        // Both volume columns get the wider of the two widths, which keeps the bid and ask sides
        // symmetrical.
        int volume = std::max(metrics.GetWidth(row.cells[BidVolume]), metrics.GetWidth(row.cells[AskVolume]));
        for (auto column : { BidVolume, AskVolume })
            m_columns.Widen(column, volume + volumeExtra);
        for (auto column : { BidPrice, AskPrice })
            m_columns.Widen(column, metrics.GetWidth(row.cells[column]) + priceExtra);
    };
    m_bracketWidth = metrics.GetWidth({ ")" });
    measure(block.heading, 0, block.titleMark ? metrics.GetWidth({ "0" }) : 0);
    // Rows get room for two brackets because the heading's sums already contain theirs: with
    // brackets 4 wide, a volume of 30 needs 38.
    for (auto& row : block.rows)
        measure(row, 2 * m_bracketWidth, 0);
    // The maximum over all measured blocks gives their bars one scale. It is lowered again only by
    // PlaceAlone.
    m_largestSize = std::max(m_largestSize, block.GetLargestSize());
}

void DepthLadder::Fit(int left, int right)
{
    int margin = m_style.gridColor == NoColor ? 0 : GridMargin;
    m_left = left += margin;
    m_right = right -= margin;
    // These positions serve when the bars are left out below.
    m_columns.SpreadEvenly(left, right);
    // Four columns have three gaps; the changes add one on each outer side, and each change gets
    // the width of a volume column.
    int changeWidth = m_style.hasChanges ? m_columns.GetWidth(BidVolume) : 0, gaps = m_style.hasChanges ? 5 : 3;
    int room = right - left - m_columns.GetTotalWidth() - 2 * changeWidth - 2 * m_style.barGap;
    int priceWidth = std::max(m_columns.GetWidth(BidPrice), m_columns.GetWidth(AskPrice));
    // LongBars in a room of 400, with volumes of 50 and prices of 40, leave 400 - 180 - 30 = 190.
    // The bars want 120 but can have (190 - 15 - 1) / 2 = 87, and the gaps become (190 - 174) / 3
    // = 5.
    m_barWidth
        = std::min(std::max(m_style.barFactor * priceWidth, m_style.narrowestBar), (room - gaps * LeastGap - 1) / 2);
    if (m_barWidth < m_style.narrowestBar || m_largestSize < 1) {
        m_barWidth = 0;
        return;
    }
    int gap = (room - 2 * m_barWidth) / gaps;
    left += m_style.hasChanges ? changeWidth + gap : 0;
    for (auto column : { BidVolume, BidPrice, AskPrice, AskVolume }) {
        m_lefts[column] = left;
        // Bars stand between volume and price on both sides, so there is none between the two
        // prices. In the example above the columns start at 0, 157, 202 and 349.
        left += m_columns.GetWidth(column) + gap + (column == BidPrice ? 0 : m_barWidth + m_style.barGap);
    }
}

int DepthLadder::Place(CellSheet& sheet, const DepthBlock& block, int top, int firstRow) const
{
    // A rectangle's bottom is exclusive, so a line may end one past the area, as in Fits.
    int bottom = sheet.GetArea().bottom + 1, line = sheet.GetLineHeight();
    if (top + line > bottom)
        return top;
    PlaceHeading(sheet, block, top, top + line);
    top += line;
    int height = m_style.gridColor == NoColor ? sheet.GetDigitHeight() : line;
    for (auto row = static_cast<std::size_t>(firstRow); row < block.rows.size() && top + height <= bottom; ++row) {
        PlaceRow(sheet, block.rows[row], top, top + height);
        top += height;
    }
    return top;
}

int DepthLadder::PlaceAlone(CellSheet& sheet, const DepthBlock& block, int top)
{
    // The scale starts afresh for this block, but the column widths are kept and can only grow.
    m_largestSize = 0;
    Measure(sheet, block);
    Fit(sheet.GetArea().left, sheet.GetArea().right);
    return Place(sheet, block, top);
}

int DepthLadder::Draw(CellPainter& painter, const DepthBlock& block, int top, int bottom, int firstRow) const
{
    // Place adds 1 to the area's bottom, so it is taken off here. The sides come from the last
    // Fit.
    CellSheet sheet(painter, { m_left, top, m_right, bottom - 1 });
    top = Place(sheet, block, top, firstRow);
    sheet.Draw(painter);
    return top;
}

CRect DepthLadder::GetCell(int column, int top, int bottom) const
{
    int left = m_lefts[column];
    return m_barWidth ? CRect(left, top, left + m_columns.GetWidth(column), bottom)
                      : m_columns.GetCell(column, top, bottom);
}

void DepthLadder::PlaceHeading(CellSheet& sheet, const DepthBlock& block, int top, int bottom) const
{
    auto& cells = block.heading.cells;
    PlaceGrid(sheet, top, bottom);
    for (auto column : { BidVolume, BidPrice, AskVolume })
        sheet.Add(cells[column], GetCell(column, top, bottom));
    sheet.AddMarked({ cells[AskPrice], block.titleMark }, GetCell(AskPrice, top, bottom));
    // The bid title ends at the right edge of its cell, so its mark goes directly before the text.
    // Measure has widened the price columns for this when there is a mark.
    int bidTitle = GetCell(BidPrice, top, bottom).right - sheet.GetWidth(cells[BidPrice]);
    sheet.AddMark(block.titleMark, ColorValue, { bidTitle - sheet.GetMarkWidth(), top, bidTitle, bottom });
}

void DepthLadder::PlaceRow(CellSheet& sheet, const DepthRow& row, int top, int bottom) const
{
    PlaceGrid(sheet, top, bottom);
    for (auto column : { BidVolume, BidPrice, AskPrice, AskVolume }) {
        // The volumes line up with the digits of the sums, inside their brackets.
        auto cell = GetCell(column, top, bottom);
        cell.right -= column == BidVolume || column == AskVolume ? m_bracketWidth : 0;
        sheet.Add(row.cells[column], cell);
    }
    if (m_barWidth == 0)
        return;
    // In the example in Fit, the bid bar spans 55 to 142 and the ask bar 257 to 344. They grow
    // away from the prices, the bid bar leftwards and the ask bar rightwards.
    int bidEnd = m_lefts[BidPrice] - m_style.barGap, askStart = GetCell(AskPrice, top, bottom).right + m_style.barGap;
    sheet.AddBar(
        { bidEnd - m_barWidth, top, bidEnd, bottom }, row.bidSize, m_largestSize, ColorBidBar, CellSheet::FromRight);
    sheet.AddBar(
        { askStart, top, askStart + m_barWidth, bottom }, row.askSize, m_largestSize, ColorAskBar, CellSheet::FromLeft);
    if (m_style.hasChanges) {
        sheet.Add(row.bidChange, { m_left, top, m_lefts[BidVolume] - LeastGap, bottom });
        sheet.Add(row.askChange, { GetCell(AskVolume, top, bottom).right, top, m_right, bottom });
    }
}

void DepthLadder::PlaceGrid(CellSheet& sheet, int top, int bottom) const
{
    if (m_style.gridColor == NoColor)
        return;
    // Both frames include the pixel column at middle, so the two halves share one line instead of
    // showing a double one. The extra pixel at the bottom does the same for rows below one
    // another.
    int middle = (GetCell(BidPrice, top, bottom).right + GetCell(AskPrice, top, bottom).left) / 2;
    sheet.AddFrame({ m_left - GridMargin, top, middle + 1, bottom + 1 }, m_style.gridColor);
    sheet.AddFrame({ middle, top, m_right + GridMargin, bottom + 1 }, m_style.gridColor);
}
