/*
 * Builds what the ladder shows as cells that can be compared, from a snapshot of the market and
 * the prices, orders and settings it refers to. LadderBook::Read takes the snapshot; MakeLine then
 * fills one row and MakeSummary the totals. LadderFace holds references to the rest, so those
 * objects must outlive it, and the prices must have been updated for rows to have any. Both
 * methods fade the market columns last, once their colours are final.
 */
#include "trade/ladder/LadderFace.h"

#include "libs/market/Fields.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "platform/win/theme.h"

#include <numeric>

namespace {

constexpr COLORREF UpLimitBackground = RGB(255, 0, 0), DownLimitBackground = RGB(0, 255, 0);
constexpr COLORREF UpLimitText = RGB(255, 255, 255);

CString FormatPositive(int value)
{
    return value > 0 ? CString(FormatText("%d", value)) : CString();
}

template <std::size_t Levels>
int FindVolume(const std::array<int, Levels>& prices, const std::array<int, Levels>& volumes, int price)
{
    auto found = std::ranges::find(prices, price);
    // A level without a price reads as 0, and so does a row without one; if 0 were not ruled out,
    // they would match each other.
    return price && found != prices.end() ? volumes[found - prices.begin()] : 0;
}

// What the market has told, beside the user's own orders.
void FadeOldCells(LadderLine& line)
{
    for (auto column : { BidVolume, PriceCell, AskVolume }) {
        auto& cell = line.cells[column];
        cell.background = FadeIfOld(cell.background, theme::Field);
        // The text fades towards the ground as already faded, so the ground has to come first.
        cell.color = FadeIfOld(cell.color, cell.background);
    }
}

int Sum(const std::array<int, 5>& volumes)
{
    return std::accumulate(volumes.begin(), volumes.end(), 0);
}

}

LadderBook LadderBook::Read(CStockKey& key)
{
    LadderBook book;
    // Each call reads five consecutive fields from the given one, so the same index in the prices
    // and in the volumes means the same level.
    auto read = [&](std::array<int, 5>& values, int field) {
        for (int& value : values)
            value = LadderPrices::ReadPrice(key, field++);
    };
    read(book.bids, market::FieldBidPrices);
    read(book.bidVolumes, market::FieldBidVolumes);
    read(book.asks, market::FieldAskPrices);
    read(book.askVolumes, market::FieldAskVolumes);
    // Before the first trade this is the reference price, whose row is then treated as the last
    // price.
    book.price = LadderPrices::Quote::Read(key).price;
    book.ageMark = GetPriceAgeMark(key);
    book.side = key.GetField(market::FieldSide);
    key.GetFieldString(market::FieldTime, book.time);
    return book;
}

LadderCell LadderFace::Colored(CQTModeData4::ColorItem item, const CString& text) const
{
    auto color = settings.GetItemColor(item);
    // keepsGround comes from a comparison, so a chosen colour equal to the default counts as not
    // chosen.
    return { text, {}, color.background, color.text,
        color.background != CQTModeData4::GetDefaultColor(item).background };
}

CString LadderFace::FormatOrders(const CQTPriceOrder& sum) const
{
    // With a unit of 1000, a total of 5000 with 2000 matched shows as 5(2).
    return FormatText("%d(%d)", sum.total / unit, sum.matched / unit);
}

LadderLine LadderFace::MakeLine(int row) const
{
    LadderLine line { row, prices.GetPrice(row) };
    auto& cells = line.cells;
    // Orders are looked up by the decimal price: 10050 with a base of 100 becomes 100.5.
    double price = line.price / decimalBase;
    for (bool isBuy : { true, false }) {
        auto column = isBuy ? CQTModeData4::BuyColumn : CQTModeData4::SellColumn;
        auto touching = line.price ? waiting.Describe(price, isBuy, unit) : CString();
        auto& touchCell = cells[isBuy ? MitBuys : MitSells] = Colored(column, touching);
        if (!touching.IsEmpty())
            touchCell.brief = waiting.Describe(price, isBuy, unit, true);
        cells[isBuy ? DeleteMitBuys : DeleteMitSells].isEnabled = !touching.IsEmpty();
        auto* own = line.price ? orders.Find(price, isBuy) : nullptr;
        cells[isBuy ? OwnBuys : OwnSells] = Colored(column, own ? FormatOrders(*own) : CString());
        // Orders that are no longer open still show in the row, but their delete button is off.
        cells[isBuy ? DeleteBuys : DeleteSells].isEnabled = own && own->IsOpen();
    }
    int bid = FindVolume(book.bids, book.bidVolumes, line.price);
    int ask = FindVolume(book.asks, book.askVolumes, line.price);
    cells[BidVolume] = Colored(CQTModeData4::BidColumn, FormatPositive(bid));
    cells[AskVolume] = Colored(CQTModeData4::AskColumn, FormatPositive(ask));
    cells[PriceCell] = MakePrice(row);
    FadeOldCells(line);
    return line;
}

LadderCell LadderFace::MakePrice(int row) const
{
    int price = prices.GetPrice(row);
    bool isLast = price && price == book.price;
    bool isBuyRow = isKeyboardOn && row == keyboard.GetRow(prices, true),
         isSellRow = isKeyboardOn && row == keyboard.GetRow(prices, false);
    // Where the two keyboard rows meet, as at distance 0, neither keyboard colour applies and the
    // row is coloured like any other. Elsewhere the keyboard colours win over the side of the last
    // trade.
    auto item = isBuyRow && !isSellRow             ? CQTModeData4::KeyboardBuyPrice
        : isSellRow && !isBuyRow                   ? CQTModeData4::KeyboardSellPrice
        : isLast && book.side == market::SideInner ? CQTModeData4::TradeAtBid
        : isLast && book.side == market::SideOuter ? CQTModeData4::TradeAtAsk
                                                   : CQTModeData4::PriceColumn;
    auto cell = Colored(item);
    if (price)
        symbol.GetPriceString(price, cell.text, 0);
    if (isLast)
        cell.mark = book.ageMark;
    // The grounds of the two ends replace the one picked above, whatever it was. Row 0 is tested
    // first, which decides for a ladder with a single price.
    if (price && row == 0) {
        cell.background = UpLimitBackground;
        cell.color = UpLimitText;
    } else if (price && row == prices.GetLast())
        cell.background = DownLimitBackground;
    cell.isCurrent = isLast && isCentred;
    return cell;
}

LadderLine LadderFace::MakeSummary() const
{
    LadderLine line;
    auto& cells = line.cells;
    for (bool isBuy : { true, false }) {
        auto item = isBuy ? CQTModeData4::OwnBuyTotal : CQTModeData4::OwnSellTotal;
        auto sum = orders.GetSum(isBuy);
        cells[isBuy ? MitBuys : MitSells] = Colored(item, FormatPositive(waiting.GetTotal(isBuy) / unit));
        // Unlike in the rows, the sum disappears when nothing is open.
        cells[isBuy ? OwnBuys : OwnSells] = Colored(item, sum.IsOpen() ? FormatOrders(sum) : CString());
    }
    cells[BidVolume] = Colored(CQTModeData4::MarketBidTotal, FormatPositive(Sum(book.bidVolumes)));
    cells[AskVolume] = Colored(CQTModeData4::MarketAskTotal, FormatPositive(Sum(book.askVolumes)));
    cells[PriceCell] = Colored(CQTModeData4::TradeTime, book.time);
    FadeOldCells(line);
    return line;
}
