/*
 * Keeps the ladder's prices in one descending list that ends in 0, which is what lets the finders
 * use a binary search. Update fills it either between the day's limits or around the price, and
 * places the centre row that the keyboard prices start from. Both ways of filling depend on StepUp
 * and StepDown moving strictly, as a repeated price would give two rows for one.
 */
#include "trade/ladder/LadderPrices.h"

#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"

namespace {

constexpr int MostRows = 20'000; // a day's limits that lie further apart are no limits

}

int LadderPrices::ReadPrice(CStockKey& key, int field)
{
    int value = key.GetField(field);
    return value == INT_MIN || value == INT_MAX ? 0 : value;
}

LadderPrices::Quote LadderPrices::Quote::Read(CStockKey& key)
{
    int price = ReadPrice(key, market::FieldPrice);
    return { ReadPrice(key, market::FieldUpLimit), ReadPrice(key, market::FieldDownLimit),
        price ? price : ReadPrice(key, market::FieldReference) };
}

int LadderPrices::StepUp(const CStockAttr& symbol, int price)
{
    int next = symbol.FindUpperPrice(price);
    // A result that is not higher is replaced by a price at least 1 higher, so a step never stands
    // still.
    return next > price ? next : price + std::max(1, symbol.FindSpread(price + 1));
}

int LadderPrices::StepDown(const CStockAttr& symbol, int price)
{
    int next = symbol.FindLowerPrice(price);
    return next < price && next > 0 ? next : price - std::max(1, symbol.FindSpread(price - 1));
}

int LadderPrices::Find(int price) const
{
    auto found = std::ranges::lower_bound(m_prices, price, std::greater());
    return price && found != m_prices.end() && *found == price ? static_cast<int>(found - m_prices.begin()) : -1;
}

int LadderPrices::FindAtOrBelow(int price) const
{
    if (!price)
        return -1;
    auto below = std::ranges::lower_bound(m_prices, price, std::greater());
    // With rows 103, 102, 100 and 0, price 101 gives row 2 and 110 gives row 0; 99 would reach the
    // 0 and is held at row 2.
    return std::clamp(static_cast<int>(below - m_prices.begin()), 0, std::max(0, GetLast()));
}

std::vector<int> LadderPrices::GetSpread(int row, bool isBuy, int count, int step) const
{
    std::vector<int> rows;
    if (!GetPrice(row)) // the pressed price has left the ladder
        return rows;
    // From row 10 with step 2, three buys take rows 10, 12 and 14, three sells 10, 8 and 6. Rows
    // without a price are passed over, so fewer than `count` may come back.
    for (int i = 0; i < count; ++i, row += isBuy ? step : -step) {
        if (GetPrice(row))
            rows.push_back(row);
    }
    return rows;
}

void LadderPrices::Update(const CStockAttr& symbol, const Quote& quote, bool isCentred)
{
    bool hasLimits = quote.downLimit > 0 && quote.downLimit < quote.upLimit;
    if (!std::exchange(m_wasBuilt, true) || !hasLimits) {
        // It stands still while the price moves, unless the price stays in the middle.
        if (m_prices.empty() || isCentred || !m_prices.front())
            BuildAround(symbol, quote.price);
        else if (int row = Find(quote.price); row >= 0)
            m_centre = row;
        return;
    }
    // The list still fits if it starts at the upper limit and its lowest price is the first at or
    // below the lower one.
    if (m_prices.size() < 2 || m_prices.front() != quote.upLimit || GetPrice(GetLast()) > quote.downLimit
        || GetPrice(GetLast() - 1) <= quote.downLimit)
        BuildBetween(symbol, quote.upLimit, quote.downLimit);
    // Without a price this is -1, where GetPrice gives 0, so the keyboard has no rows either.
    m_centre = FindAtOrBelow(quote.price);
}

void LadderPrices::BuildBetween(const CStockAttr& symbol, int upLimit, int downLimit)
{
    m_prices = { upLimit };
    while (m_prices.back() > downLimit && GetCount() < MostRows)
        m_prices.push_back(StepDown(symbol, m_prices.back()));
    m_prices.push_back(0);
}

void LadderPrices::BuildAround(const CStockAttr& symbol, int price)
{
    // Without a price all rows stay 0; Update recognises that by the first row and builds again.
    m_prices.assign(2 * RowsAround + 1, 0);
    m_centre = 0;
    if (price <= 0)
        return;
    m_centre = RowsAround;
    auto* middle = &m_prices[RowsAround];
    *middle = price;
    for (int i = 1; i <= RowsAround; ++i)
        middle[-i] = StepUp(symbol, middle[1 - i]);
    // One step fewer than upwards, so row 100 stays 0 for the summary. Close to zero the loop ends
    // early and the remaining rows stay 0 too.
    for (int i = 1; i < RowsAround && middle[i - 1] > 1; ++i)
        middle[i] = std::max(0, StepDown(symbol, middle[i - 1]));
}
