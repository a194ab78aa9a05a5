/*
 * Turns the user's price alerts and orders into figures on the intraday chart. Loading and drawing
 * are apart: the Load and Group functions give plain lists of integer prices and marks, which the
 * window keeps, and the Draw functions place them in the current plot at each paint. Orders and
 * fills pass through AddMark, which drops what doesn't belong to the day and gathers the rest by
 * minute, price and side.
 */
#include "panes/tick/chart/UserPrices.h"

#include "libs/alerts/AlertMgr.h"
#include "libs/controls/FontRef.h"
#include "libs/orders/Order.h"
#include "libs/orders/OrderUtil.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "services/QocMgr.h"
#include "ui/intraday/TickList.h"

#include <cmath>

using namespace market;

namespace {

constexpr COLORREF AlertColor = RGB(255, 0, 128);
constexpr UINT AlertTagId = 47363, MoreId = 39123;
constexpr int ColorBidMark = 423, ColorAskMark = 424, ColorBoughtMark = 425, ColorSoldMark = 426;
constexpr int ArrowHalfWidth = 4, ArrowHeight = 9;

int ToUnits(const CStockAttr& symbol, double price)
{
    // Gives the units in which the symbol's own fields hold prices: with two decimals 12.5 becomes
    // 1250.
    return static_cast<int>(COrderUtil::Double2Long(price * std::pow(10.0, symbol.GetDecimalPt())));
}

int GetOrderMarkPrice(CStockKey& key, const COrder& order)
{
    switch (order.priceType) {
    case GX_PT_LIMITUP:
        return key.GetField(FieldUpLimit);
    case GX_PT_LIMITDOWN:
        return key.GetField(FieldDownLimit);
    case GX_PT_REFERENCE:
        return key.GetField(FieldReference);
    default:
        // A price of zero is taken as it stands only if the order has a limit price; otherwise the
        // mark is put at the symbol's FieldPrice.
        return order.price != 0 || order.HasLimitPrice() ? ToUnits(key, order.price) : key.GetField(FieldPrice);
    }
}

// An order of a night session belongs to the trading date that follows it.
bool IsOfDay(CStockKey& key, const COrder& order, const CTime& time)
{
    // The order's trading date comes first, and the time serves only where none is set. Both sides
    // are compared as one number, 5 March 2024 being 20240305.
    auto& day = order.tradeDate.GetTime() > 0 ? order.tradeDate : time;
    return day.GetYear() * 10000 + day.GetMonth() * 100 + day.GetDay() == key.GetTradingDate();
}

void AddMark(std::vector<OrderMark>& marks, CStockKey& key, const COrder& order, bool isFill)
{
    // A fill stands at the time of its match, or at that of the order if it has none.
    auto& when = isFill && order.matchTime.GetTime() > 0 ? order.matchTime : order.orderTime;
    double quantity = isFill ? order.GetQty() : order.GetOpenQty();
    int price = isFill ? ToUnits(key, order.price) : GetOrderMarkPrice(key, order);
    bool isRefused = !isFill && order.GetOutcome() == OrderOutcome::Refused;
    if (!IsOfDay(key, order, when) || isRefused || quantity <= 0 || !key.HasPrice(price)
        || (!order.IsBuy() && !order.IsSell()))
        return;
    // Seconds are dropped, so that orders of one minute meet in one mark: 09:05:40 gives 9 * 3600
    // + 5 * 60 = 32700.
    OrderMark fresh { when.GetTime() > 0 ? when.GetHour() * 3600 + when.GetMinute() * 60 : 0, price, order.IsBuy() };
    auto mark = std::ranges::find_if(
        marks, [&](auto& each) { return each.time == fresh.time && each.price == price && each.isBuy == fresh.isBuy; });
    // The iterator is the end here, so this appends; the one returned stays good after the vector
    // has grown.
    if (mark == marks.end())
        mark = marks.insert(mark, fresh);
    auto side
        = GetString(isFill ? (fresh.isBuy ? texts::Bought : texts::Sold) : (fresh.isBuy ? texts::Bids : texts::Asks));
    // The quantity is shown in trading units, 2000 at a unit of 1000 as 2. The lower bound of 1
    // keeps a unit of zero from dividing.
    mark->lines.push_back(
        { FormatText("%s %s%s@%s", side, COrderUtil::FormatPrice(quantity / std::max(1, order.GetVolUnit())),
              order.IsInShares() ? GetString(texts::Shares) : CString(), FormatPriceText(key, price)),
            isFill ? (fresh.isBuy ? ColorBoughtMark : ColorSoldMark) : (fresh.isBuy ? ColorBidMark : ColorAskMark) });
}

// None before the first tick in view.
std::optional<int> FindMarkPosition(const DayPlot& plot, const TickList& ticks, int time)
{
    if (!plot.GetRequest().hasTickAxis)
        return plot.GetRequest().time.OffsetOf(time);
    // The count of ticks before the minute is also the index of the first tick in it: after three
    // earlier ones, index 3. If no such tick has come yet, the last one is taken; with no ticks at
    // all this is -1 and gives no position.
    int tick = std::min(ticks.CountUpTo(time - 1), ticks.GetTickCount() - 1);
    return tick >= plot.ticks.first ? std::optional(tick) : std::nullopt;
}

// A buy points up from below its price, a sale down from above. The lines go on in that direction as far as there is
// room.
void DrawOrderMark(ChartLayers& layers, const CRect& area, CPoint tip, const OrderMark& mark, CFontRef& font)
{
    int away = mark.isBuy ? 1 : -1, line = font.GetHeight();
    for (int row = 0; row < ArrowHeight; ++row) {
        // Rows 0 to 4 widen the head from 1 to 9 pixels, rows 5 to 8 are a shaft 3 pixels wide.
        int half = row <= ArrowHalfWidth ? row : 1, y = tip.y + away * (row + 1);
        // The first line gives the arrow its color. There always is one, since AddMark adds a line
        // to each mark it makes.
        layers.Fill(CRect(tip.x - half, y, tip.x + half + 1, y + 1) & area, layers.GetColor(mark.lines.front().color));
    }
    int count = static_cast<int>(mark.lines.size()), shown = std::min(count, area.Height() / line);
    // For a sale the block ends where the arrow begins: tip at 50, three lines of 12 pixels, top
    // at 50 - 9 - 36 = 5. The next step pushes the block back into the area if it sticks out.
    int top = mark.isBuy ? tip.y + ArrowHeight + 1 : tip.y - ArrowHeight - shown * line;
    top = std::max<int>(area.top, std::min<int>(top, area.bottom - shown * line));
    for (int index = 0; index < shown; ++index) {
        auto [text, color] = mark.lines[index];
        // If not all lines fit, the last row shown gives way to the text for more. It changes a
        // copy, not the mark.
        if (index == shown - 1 && shown < count)
            text = GetString(MoreId);
        int width = font.CalcValueSizeCached(nullptr, text).cx;
        // Centered on the arrow but kept two pixels off the sides; a text wider than the area
        // starts at the left.
        int left = std::max<int>(area.left + 2, std::min<int>(tip.x - width / 2, area.right - 2 - width));
        layers.DrawHaloLabel(text, { left, top + index * line }, layers.GetColor(color), font);
    }
}

}

std::vector<int> LoadAlertPrices(const CStockAttr& symbol)
{
    std::vector<int> prices;
    auto* alerts = GetMgrAlert();
    if (!alerts)
        return prices;
    CString id;
    symbol.GetID(id);
    // Held until the return, as the conditions are read in place from the shared map.
    auto lock = alerts->AlertWLock();
    if (auto entry = alerts->AlertMap().find(id); entry != alerts->AlertMap().end()) {
        for (auto& condition : entry->second.conditions) {
            if (condition.field == FieldPrice && condition.kind == AlertReaches && condition.active)
                prices.push_back(ToUnits(symbol, std::atof(condition.priceText)));
        }
    }
    return prices;
}

void DrawAlertPrices(ChartLayers& layers, const CStockAttr& symbol, std::span<const int> prices)
{
    for (int price : prices) {
        // A price for which no line is drawn gets no tag either.
        if (auto y = layers.DrawPriceLevelLine(price, AlertColor))
            layers.DrawPriceTag(*y, GetString(AlertTagId) + FormatPriceText(symbol, price), AlertColor);
    }
}

std::vector<OrderMark> GroupOrderMarks(CStockKey& key, std::span<const COrder> orders, std::span<const COrder> fills)
{
    std::vector<OrderMark> marks;
    // Orders go before fills, so a mark that has both takes the color of the open order.
    for (auto& order : orders)
        AddMark(marks, key, order, false);
    for (auto& fill : fills)
        AddMark(marks, key, fill, true);
    return marks;
}

void DrawOrderMarks(
    ChartLayers& layers, const DayPlot& plot, const TickList& ticks, std::span<const OrderMark> marks, CFontRef& font)
{
    for (auto& mark : marks) {
        auto position = FindMarkPosition(plot, ticks, mark.time);
        // Marks outside the price range are left out, not moved to its edge.
        if (position && plot.price && plot.price->GetRange().Contains(mark.price))
            DrawOrderMark(layers, plot.areas.chart, { plot.PositionToX(*position), plot.price->PriceToY(mark.price) },
                mark, font);
    }
}
