/*
 * Keeps the texts of a square table of cross rates, with the dollar at index 0 and the quoted
 * currencies after it. Each rate comes from two rates per dollar, so a new quote touches only one
 * row and one column. A changed cell notes the second of its change, and ClearMarks later ends the
 * mark and returns the cells concerned.
 */
#include "panes/tick/modules/FXTableBuf.h"

#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"

// The previous close stands in for a missing side: bid 0, ask 7.8 and close 7.6 give 7.7. Without
// a close, the one side there is counts alone.
std::optional<double> GetMidQuote(double bid, double ask, double previousClose)
{
    auto sideOf = [&](double price) { return price > 0 ? price : std::max(previousClose, 0.0); };
    auto lower = sideOf(bid), upper = sideOf(ask);
    if (lower > 0 && upper > 0)
        return (lower + upper) / 2;
    return lower > 0 || upper > 0 ? std::optional(std::max(lower, upper)) : std::nullopt;
}

std::optional<double> GetMidQuote(CStockKey& key)
{
    auto read = [&](int field) {
        CString text;
        key.GetFieldString(field, text);
        // Text that isn't a number gives 0, which counts as no price.
        return std::atof(text);
    };
    return GetMidQuote(read(market::FieldBid), read(market::FieldAsk), read(market::FieldReference));
}

void CFXTableBuf::Build(std::vector<FXQuote> quotes)
{
    m_quotes = std::move(quotes);
    // The texts are set directly and not through Update, so that a new table starts without marks.
    m_cells.assign(static_cast<std::size_t>(GetOrder() * GetOrder()), {});
    for (int row = 0; row < GetOrder(); ++row) {
        for (int column = 0; column < GetOrder(); ++column)
            At({ row, column }).text = ComputeRate({ row, column });
    }
}

void CFXTableBuf::ResetTexts()
{
    m_cells.assign(m_cells.size(), {});
}

std::optional<double> CFXTableBuf::GetPerDollar(int index) const
{
    if (index == 0)
        return 1;
    auto& quote = m_quotes[index - 1];
    // A currency quoted in dollars is turned over: 1.25 dollars for one make 0.8 per dollar.
    return quote.isPerDollar || !quote.mid ? quote.mid : 1 / *quote.mid;
}

CString CFXTableBuf::ComputeRate(Place place) const
{
    auto given = GetPerDollar(place.row), received = GetPerDollar(place.column);
    // The diagonal is 1 even for a currency that has no quote.
    if (place.row == place.column)
        given = received = 1;
    return given && received ? CString(FormatText("%.4f", *received / *given)) : CString("--");
}

// All other rates are quotients of two that haven't changed.
void CFXTableBuf::UpdateCurrency(int index, std::optional<double> mid, std::int64_t second)
{
    // The dollar has no quote, so index must be at least 1.
    m_quotes[index - 1].mid = mid;
    for (int other = 0; other < GetOrder(); ++other) {
        Update({ other, index }, second);
        Update({ index, other }, second);
    }
}

void CFXTableBuf::Update(Place place, std::int64_t second)
{
    auto text = ComputeRate(place);
    // A rate that still reads the same to four decimals neither sets a mark nor prolongs one.
    if (auto& cell = At(place); cell.text != text)
        cell = { text, second };
}

std::vector<CFXTableBuf::Place> CFXTableBuf::ClearMarks(std::int64_t second)
{
    constexpr int MarkedSeconds = 3;
    std::vector<Place> cleared;
    for (int row = 0; row < GetOrder(); ++row) {
        for (int column = 0; column < GetOrder(); ++column) {
            auto& markedAt = At({ row, column }).markedAt;
            // A cell marked at second 100 keeps its mark through 102 and loses it at 103.
            if (!markedAt || second < *markedAt + MarkedSeconds)
                continue;
            markedAt.reset();
            cleared.push_back({ row, column });
        }
    }
    return cleared;
}
