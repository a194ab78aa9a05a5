/*
 * Places pairs of label and value, and the dealers' quotes, on a sheet from a given top downwards.
 * Each function returns the y below its last line, so a caller can stack parts by passing one
 * result on as the next top. The column layouts measure all texts first and place them in a second
 * pass, because a column's width depends on its widest cell.
 */
#include "panes/tick/quotes/PanelParts.h"

#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/tables/BrokerData.h"
#include "ui/table/ColumnFit.h"

namespace {

constexpr int PanelLabelGap = 5;

void PlacePair(CellSheet& sheet, const LabelledCell& pair, const CRect& line)
{
    // A label too wide for its line ends at the line's right edge instead of running into the
    // neighbouring half.
    int labelEnd = std::min<int>(line.left + sheet.GetWidth(pair.label), line.right);
    sheet.Add(pair.label, { line.left, line.top, labelEnd, line.bottom });
    sheet.AddMarked(pair.value, { labelEnd + PanelLabelGap, line.top, line.right, line.bottom });
}

}

int PlacePairs(CellSheet& sheet, std::span<const LabelledCell> pairs, int top)
{
    auto& area = sheet.GetArea();
    int line = sheet.GetLineHeight(), space = sheet.GetWidth(LabelCell("國"));
    int middle = area.left + (area.Width() - space) / 2;
    // Expects an even number of pairs. Of six, 0 and 3 share the first line, 1 and 4 the second, 2
    // and 5 the third.
    for (std::size_t row = 0, rows = pairs.size() / 2; row < rows; ++row, top += line) {
        PlacePair(sheet, pairs[row], { area.left, top, middle, top + line });
        PlacePair(sheet, pairs[rows + row], { middle + space, top, area.right, top + line });
    }
    return top;
}

int PlacePairLines(CellSheet& sheet, std::span<const LabelledCell> pairs, int top)
{
    int line = sheet.GetLineHeight();
    for (auto& pair : pairs) {
        PlacePair(sheet, pair, { sheet.GetArea().left, top, sheet.GetArea().right, top + line });
        top += line;
    }
    return top;
}

int PlacePairColumns(CellSheet& sheet, std::span<const LabelledCell> pairs, int top)
{
    auto rows = pairs.size() / 2;
    auto columnOf = [&](std::size_t pair) { return pair < rows ? 0 : 2; };
    ColumnFit columns(4);
    // The gap is counted in the value's width, so spreading the columns keeps room for it.
    for (std::size_t pair = 0; pair < pairs.size(); ++pair) {
        columns.Widen(columnOf(pair), sheet.GetWidth(pairs[pair].label));
        columns.Widen(columnOf(pair) + 1, sheet.GetWidth(pairs[pair].value) + PanelLabelGap);
    }
    columns.SpreadEvenly(sheet.GetArea().left, sheet.GetArea().right);
    int line = sheet.GetLineHeight();
    for (std::size_t pair = 0; pair < pairs.size(); ++pair) {
        int y = top + static_cast<int>(pair % rows) * line;
        auto value = columns.GetCell(columnOf(pair) + 1, y, y + line);
        // Values of the left half give up the gap at their right edge, which keeps them apart from
        // the labels of the right half.
        value.right -= pair < rows ? PanelLabelGap : 0;
        sheet.Add(pairs[pair].label, columns.GetCell(columnOf(pair), y, y + line));
        sheet.AddMarked(pairs[pair].value, value);
    }
    return top + static_cast<int>(rows) * line;
}

int PlaceDealerQuotes(CellSheet& sheet, CStockKey& key, int top)
{
    constexpr std::size_t MostDealers = 20;
    constexpr int SideColumns = 3;
    using Line = std::array<ValueCell, SideColumns>;
    auto dealers = ReadBrokerRows(key);
    auto limits = PriceLimits::Of(key);
    std::array<std::vector<Line>, 2> lines;
    ColumnFit columns(2 * SideColumns);
    for (auto side : { BidSide, AskSide }) {
        // Cut before the loop, so the total in the title covers only the dealers that are shown.
        dealers[side].resize(std::min(dealers[side].size(), MostDealers));
        double total = 0;
        // Keeps the first place for the title, which can be filled only after the loop has summed
        // the total.
        lines[side].emplace_back();
        for (auto& dealer : dealers[side]) {
            auto texts = dealer.FormatCells(false, key);
            auto price = PriceCell(key, dealer.price, limits);
            // A price in a coloured box leaves the other two cells in the plain value colour;
            // otherwise they take the price's own.
            int color = price.boxColor == NoColor ? price.color : ColorValue;
            lines[side].push_back({ LabelCell(texts[0], color), ValueCell { texts[1], color }, price });
            total += dealer.value;
        }
        lines[side][0]
            = { LabelCell(texts::Dealer, ColorQuoteTitle), ValueCell { FormatText("%.0f", total), ColorQuoteTitle },
                  LabelCell(side == BidSide ? texts::Buy : texts::Sell, ColorQuoteTitle) };
        for (auto& line : lines[side]) {
            // The side's value selects the first or the second three of the six columns.
            for (int column = side * SideColumns; auto& cell : line)
                columns.Widen(column++, sheet.GetWidth(cell));
        }
    }
    columns.Spread(sheet.GetArea().left, sheet.GetArea().right, { .least = 2, .most = INT_MAX });
    int height = sheet.GetLineHeight(), bottom = top;
    for (auto side : { BidSide, AskSide }) {
        for (int y = top; auto& line : lines[side]) {
            for (int column = side * SideColumns; auto& cell : line)
                sheet.Add(cell, columns.GetCell(column++, y, y + height));
            // The longer side sets the bottom: 4 lines against 9 give top plus 9 heights. Each
            // side has at least its title, so the result is below top even without dealers.
            bottom = std::max(bottom, y += height);
        }
    }
    return bottom;
}
