/*
 * Lays out order book figures on a CellSheet in three forms: a vertical ladder with asks above
 * bids, a single side with its bars, and a ten-level display. Widths are measured before cells are
 * placed, so that columns line up across rows. The ten-level form reads its lines from the key
 * with the best level first, then reorders them if the layout is vertical. It also marks the level
 * where the average price stands, or how far beyond the last one it lies.
 */
#include "panes/tick/quotes/Ladders.h"

#include "libs/controls/DrawFunc.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "platform/gdi/guards.h"
#include "util/Values.h"

using namespace market;
using enum DepthRow::Column;

namespace {

constexpr UINT PriceTextId = 62535;
constexpr UINT BidTotalTextId = 62511, AskTotalTextId = 62522; // the ten levels follow each
constexpr int ColorLadderFrame = 70, ColorTotalsBack = 399;
constexpr int TenLevels = 10, LadderGap = 5;

int GetWidest(const CellSheet& sheet, const DepthBlock& book, DepthRow::Column column)
{
    int widest = 0;
    for (auto& row : book.rows)
        widest = std::max(widest, sheet.GetWidth(row.cells[column]));
    return widest;
}

// A line of the ten-level display.
struct LevelLine {
    ValueCell label, price, volume;
    bool isTotal = false;
    bool holdsAverage = false;
    int distanceBeyond = 0;
};

// The total, then the levels from the best.
std::vector<LevelLine> ReadTenLevels(CStockKey& key, BookSide side)
{
    auto limits = PriceLimits::Of(key);
    bool isBid = side == BidSide, hasTotals = GetTenLevelRows(key) > TenLevels;
    // The total takes the first id and the levels the next ten: bids run from 62512 to 62521, asks
    // from 62523 to 62532.
    UINT textId = isBid ? BidTotalTextId : AskTotalTextId;
    int averageField = isBid ? FieldBookAverageBid : FieldBookAverageAsk;
    int average = hasTotals ? key.GetField(averageField) : INT_MIN;
    std::vector<LevelLine> lines;
    if (hasTotals) {
        int field = isBid ? FieldBookBidVolume : FieldBookAskVolume;
        lines.push_back({ LabelCell(textId, ColorQuoteTitle, DT_LEFT), QuotePriceCell(key, averageField, limits),
            key.GetField(field) == INT_MIN ? ValueCell { "0" } : QuoteVolumeCell(key, field), true });
    }
    int nearField = isBid ? FieldBidPrices : FieldAskPrices, farField = isBid ? FieldFarBidPrices : FieldFarAskPrices;
    for (int level = 0; level < TenLevels; ++level) {
        // Volumes lie DepthLevels fields past their prices, in the near block as in the far one.
        int field = level < DepthLevels ? nearField + level : farField + level - DepthLevels;
        auto price = QuotePriceCell(key, field, limits);
        // The average is matched by its displayed text, so one that reads like a level's price
        // counts as on it. Without a totals row the list is empty at the first level, and HasPrice
        // must refuse INT_MIN before front() is read.
        lines.push_back(
            { LabelCell(++textId, ColorQuoteTitle, DT_LEFT), price, QuoteVolumeCell(key, field + DepthLevels), false,
                key.HasPrice(average) && price.text == lines.front().price.text });
    }
    lines.back().distanceBeyond = GetDistanceBeyond(key, side, key.GetField(farField + DepthLevels - 1), average);
    return lines;
}

// Values: the side, and the number of triangles; none makes a diamond.
void DrawAverageMark(CellPainter& painter, const CellSheet::Item& item)
{
    auto [side, triangles] = item.values;
    CColorText color(painter.GetDC(), side == BidSide ? RGB(255, 0, 0) : RGB(0, 255, 0));
    auto upper = item.rect, lower = item.rect;
    upper.bottom = lower.top = item.rect.CenterPoint().y;
    if (triangles == 1)
        return CDrawFunc::DrawTriangle(painter.GetDC(), item.rect, side == AskSide);
    // For a diamond the halves get opposite flags; two triangles get the same one, true for asks.
    CDrawFunc::DrawTriangle(painter.GetDC(), upper, triangles == 0 || side == AskSide);
    CDrawFunc::DrawTriangle(painter.GetDC(), lower, triangles != 0 && side == AskSide);
}

void PlaceLevelLine(CellSheet& sheet, const LevelLine& line, BookSide side, const ColumnFit& widths, const CRect& row)
{
    constexpr int LeastSpare = 10;
    // Columns of 60, 40 and 30 with a total of 130 in a row of 200 give a spare of 35: the price
    // ends at 135 and the volume runs from 170 to 200.
    int spare = std::max((row.Width() - widths.GetTotalWidth()) / 2, LeastSpare);
    int labelEnd = row.left + widths.GetWidth(0), priceEnd = labelEnd + widths.GetWidth(1) + spare;
    if (line.isTotal)
        sheet.AddFill(row, ColorTotalsBack);
    sheet.Add(line.label, { row.left, row.top, labelEnd, row.bottom });
    sheet.Add(line.price, { labelEnd, row.top, priceEnd, row.bottom });
    sheet.Add(line.volume,
        { priceEnd + spare, row.top, std::min<int>(priceEnd + spare + widths.GetWidth(2), row.right), row.bottom });
    // A square at the end of the label cell, in the width PlaceTenLevels adds to the label for it;
    // a row 16 high gives a mark of 8 by 8.
    CRect mark(labelEnd - row.Height(), row.top, labelEnd, row.bottom);
    mark.DeflateRect(row.Height() / 4, row.Height() / 4);
    if (line.holdsAverage || line.distanceBeyond > 0)
        sheet.AddFigure(DrawAverageMark, mark, NoColor, { side, line.holdsAverage ? 0 : line.distanceBeyond });
}

}

void PlaceVerticalLadder(CellSheet& sheet, const DepthBlock& book, int top, int& volumeWidth)
{
    constexpr int NarrowestBar = 20, BarGap = 10;
    auto& area = sheet.GetArea();
    auto title = LabelCell(PriceTextId, ColorQuoteTitle);
    auto& totals = book.heading.cells;
    int bracket = sheet.GetWidth(ValueCell { ")" }), line = sheet.GetLineHeight(), largest = book.GetLargestSize();
    // The caller's width only grows, so passing the same variable again keeps the columns from
    // narrowing.
    volumeWidth = std::max({ volumeWidth, sheet.GetWidth(totals[BidVolume]), sheet.GetWidth(totals[AskVolume]),
        GetWidest(sheet, book, BidVolume) + bracket, GetWidest(sheet, book, AskVolume) + bracket });
    int price = std::max({ GetWidest(sheet, book, BidPrice), GetWidest(sheet, book, AskPrice), sheet.GetWidth(title) });
    // In an area 400 wide with prices of 60 and volumes of 50, a wing is 170, the room 60 and the
    // bar 55, so volumes start 67 from the price and the change takes the outer 50. At a width of
    // 300 the bar would be 5, below NarrowestBar, so bars and changes are left out and volumes
    // stand centred in the wing.
    int wing = (area.Width() - price) / 2, room = wing - BarGap - 2 * volumeWidth;
    int bar = largest > 0 ? std::min(std::max(2 * price, NarrowestBar), room - LadderGap) : 0;
    bool hasBars = bar >= NarrowestBar;
    int toVolume = hasBars ? BarGap + bar + (room - bar) / 2 : std::max((wing - volumeWidth) / 2, 0);

    // So far from the prices, and so wide.
    auto cell = [&](BookSide side, int distance, int width) {
        int left = side == AskSide ? area.left + wing + price + distance : area.left + wing - distance - width;
        return CRect(std::max<int>(left, area.left), top, left + width, top + line);
    };
    auto placeLevel = [&](const DepthRow& row, BookSide side) {
        bool isBid = side == BidSide;
        auto volume = cell(side, toVolume, volumeWidth);
        volume.right -= bracket;
        // A distance of minus the price width puts the cell on the price column itself.
        sheet.Add(row.cells[isBid ? BidPrice : AskPrice], cell(AskSide, -price, price));
        sheet.Add(row.cells[isBid ? BidVolume : AskVolume], volume);
        if (hasBars) {
            sheet.AddBar(cell(side, BarGap, bar), isBid ? row.bidSize : row.askSize, largest,
                isBid ? ColorBidBar : ColorAskBar, isBid ? CellSheet::FromRight : CellSheet::FromLeft);
            sheet.Add(isBid ? row.bidChange : row.askChange, cell(side, wing - volumeWidth, volumeWidth));
        }
        top += line;
    };
    sheet.Add(title, cell(AskSide, -price, price));
    sheet.Add(totals[AskVolume], cell(AskSide, toVolume, volumeWidth));
    top += line;
    for (auto row = book.rows.rbegin(); row != book.rows.rend(); ++row)
        placeLevel(*row, AskSide);
    sheet.AddFill({ area.left, top, area.right, top + 1 }, ColorUp);
    for (auto& row : book.rows)
        placeLevel(row, BidSide);
    sheet.Add(totals[BidVolume], cell(BidSide, toVolume, volumeWidth));
}

void PlaceBookSide(CellSheet& sheet, const DepthBlock& book, BookSide side)
{
    constexpr int NarrowestBar = 50, BarGap = 10;
    bool isBid = side == BidSide;
    auto& area = sheet.GetArea();
    auto first = isBid ? BidVolume : AskPrice, last = isBid ? BidPrice : AskVolume;
    int firstWidth = GetWidest(sheet, book, first), lastWidth = GetWidest(sheet, book, last), largest = 0;
    int room = area.Width() - firstWidth - lastWidth;
    // Bids with columns of 40 and 60 in an area of 220 leave a room of 120 and ask for a bar of
    // 90, giving gaps of 10; the bars then run from 50 to 150. The bar figure only settles the
    // gaps and whether there is space for bars at all.
    int bar
        = std::min(std::max(std::max(firstWidth, lastWidth) * (isBid ? 3 : 4) / 2, NarrowestBar), room - 2 * LadderGap);
    int gap = std::min((room - bar) / 2, BarGap);
    for (auto& row : book.rows)
        largest = std::max(largest, isBid ? row.bidSize : row.askSize);

    SpreadRows rows(sheet, DepthLevels);
    int barsLeft = area.left + firstWidth, barsRight = std::max<int>(area.right - lastWidth, barsLeft + LadderGap);
    for (int level = 0; auto& row : book.rows) {
        // Asks fill from the bottom, so their best level is in the last row.
        int place = isBid ? level : DepthLevels - 1 - level;
        sheet.Add(row.cells[first], rows.GetCell(place, area.left, barsLeft));
        sheet.Add(row.cells[last], rows.GetCell(place, barsRight, area.right));
        if (bar >= NarrowestBar) {
            sheet.AddBar(rows.GetCell(place, barsLeft + gap, barsRight - gap), isBid ? row.bidSize : row.askSize,
                largest, isBid ? ColorBidBar : ColorAskBar, isBid ? CellSheet::FromRight : CellSheet::FromLeft);
        }
        ++level;
    }
}

bool HasTenLevels(const CStockKey& key)
{
    int exchange = key.GetExchID();
    return key.GetSymbolType() == TypeGeneralStock && IsTypeAmong(exchange, ExchangeShanghai, ExchangeShenzhen)
        && HasSpecialMarketRight(exchange);
}

int GetTenLevelRows(const CStockKey& key)
{
    // The comparison adds one row for the totals everywhere but Shenzhen.
    return TenLevels + (key.GetExchID() != ExchangeShenzhen);
}

void PlaceTenLevels(CellSheet& sheet, CStockKey& key, int top, bool isVertical)
{
    // Indexed by BookSide here and in rows below, so bids must come first.
    std::array sides { ReadTenLevels(key, BidSide), ReadTenLevels(key, AskSide) };
    int line = sheet.GetLineHeight(), height = GetTenLevelRows(key) * line;
    ColumnFit widths(3);
    for (auto& lines : sides) {
        for (auto& each : lines) {
            widths.Widen(0, sheet.GetWidth(each.label) + line); // and its mark
            widths.Widen(1, sheet.GetWidth(each.price));
            widths.Widen(2, sheet.GetWidth(each.volume));
        }
    }
    auto& area = sheet.GetArea();
    int middle = area.CenterPoint().x;
    std::array rows { CRect(area.left, top, middle, top + line),
        CRect(middle + LadderGap, top, area.right, top + line) };
    if (isVertical) {
        // The totals stand at both ends, and the best levels meet in the middle.
        std::reverse(sides[AskSide].begin() + sides[AskSide].front().isTotal, sides[AskSide].end());
        // Moves the bids' total from first to last; without a total the offset is 0 and nothing
        // moves.
        std::ranges::rotate(sides[BidSide], sides[BidSide].begin() + sides[BidSide].front().isTotal);
        rows[AskSide].left = area.left;
        rows[BidSide] = rows[AskSide] + CPoint(0, height);
    }
    for (auto side : { BidSide, AskSide }) {
        for (auto& each : sides[side]) {
            PlaceLevelLine(sheet, each, side, widths, rows[side]);
            rows[side].OffsetRect(0, line);
        }
    }
    sheet.AddFill(isVertical ? CRect(area.left, top + height, area.right, top + height + 1)
                             : CRect(middle + 2, area.top, middle + 3, std::min<int>(top + height, area.bottom)),
        ColorLadderFrame);
}

int GetDistanceBeyond(const CStockAttr& symbol, BookSide side, int tenthPrice, int averagePrice)
{
    auto isBeyond = [&](int price) { return side == BidSide ? averagePrice < price : averagePrice > price; };
    if (!symbol.HasPrice(tenthPrice) || !symbol.HasPrice(averagePrice) || !isBeyond(tenthPrice))
        return 0;
    // For bids with a tenth price of 1000 and steps of 1, ten steps reach 990: an average of 995
    // or 990 gives 1, 985 gives 2, and 1000 or more has already given 0.
    int price = tenthPrice;
    for (int step = 0; step < TenLevels; ++step)
        price = side == BidSide ? symbol.FindLowerPrice(price) : symbol.FindUpperPrice(price);
    return isBeyond(price) ? 2 : 1;
}

SpreadRows::SpreadRows(const CellSheet& sheet, int count)
    : height(sheet.GetLineHeight())
{
    auto& area = sheet.GetArea();
    // Spare height is shared between the rows, up to one row height each, and count must be above
    // 1 for the division. Five rows of 16 in a height of 100 get a pitch of 21; in 200 the pitch
    // stops at 32 and the block of 144 starts 28 down. Rows that do not fit start at the top and
    // run past the bottom.
    pitch = height + std::clamp((area.Height() - count * height) / (count - 1), 0, height);
    top = area.top + std::max(area.Height() - (count - 1) * pitch - height, 0) / 2;
}

CRect SpreadRows::GetCell(int row, int left, int right) const
{
    return { left, top + row * pitch, right, top + row * pitch + height };
}
