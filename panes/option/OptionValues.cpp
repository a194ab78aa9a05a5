/*
 * Calculates what the option pane shows or sorts by, from plain values and without keeping state.
 * Missing or unusable input comes back as an empty optional, -1, 0 or an empty string.
 */
#include "panes/option/OptionValues.h"

#include "libs/quotes/MonthFutures.h"

#include <chrono>
#include <cmath>
#include <numeric>

namespace {

std::chrono::year_month_day DateOf(int number)
{
    return { std::chrono::year(number / 10000), std::chrono::month(static_cast<unsigned>(number / 100 % 100)),
        std::chrono::day(static_cast<unsigned>(number % 100)) };
}

}

std::optional<double> ComputeColumn(
    int column, const OptionPrices& call, const OptionPrices& put, double strike, const OptionPrices& futures)
{
    auto difference = [](std::optional<double> a, std::optional<double> b) {
        return a && b ? std::optional(*a - *b) : std::nullopt;
    };
    // Relies on the order of the columns: those up to ColumnLongSpread buy the call and sell the
    // put. With strike 20000, call ask 150 and put bid 100, the synthetic long costs 20050; a
    // futures bid of 20060 makes the long spread 10.
    auto synthetic = column <= ColumnLongSpread ? difference(call.ask, put.bid) : difference(call.bid, put.ask);
    if (synthetic)
        *synthetic += strike;
    switch (column) {
    case ColumnLongSpread:
        return difference(futures.bid, synthetic);
    case ColumnShortSpread:
        return difference(synthetic, futures.ask);
    default:
        return synthetic;
    }
}

int FindNearestStrike(const std::vector<OptionRow*>& rows, double price)
{
    // Strikes are stored as text. The rows may be in any order.
    auto distance = [&](const OptionRow* row) { return std::abs(std::atof(row->strike) - price); };
    auto nearest = std::ranges::min_element(rows, {}, distance);
    return nearest == rows.end() ? -1 : static_cast<int>(nearest - rows.begin());
}

int GetDaysLeft(int today, int lastTradingDate)
{
    constexpr auto MostYears = std::chrono::years(3);
    if (today <= 0 || lastTradingDate <= 0)
        return 0;
    auto from = DateOf(today), to = DateOf(lastTradingDate);
    // Only the years are compared: from 2025, a date in 2028 passes and one in 2029 gives 0.
    if (!from.ok() || !to.ok() || to.year() - from.year() > MostYears)
        return 0;
    // Both ends count: the 15th to the 15th is 1 day, to the 17th 3. A last day two days ago gives
    // -1, which becomes 0.
    auto days = (std::chrono::sys_days(to) - std::chrono::sys_days(from)).count() + 1;
    return static_cast<int>(std::max(days, 0L));
}

CString GetFuturesOfMonth(const CString& futures, const CString& month)
{
    // atoi stops at the slash, so "2025/01" becomes 2025 * 100 + 1 = 202501.
    auto digits = std::atoi(month.Right(2));
    return digits > 0 ? GetFuturesOfMonth(futures, std::atoi(month) * 100 + digits) : CString();
}

OptionSelection OptionSelection::Parse(const CString& text)
{
    int comma = text.Find(',');
    // Only the first comma separates; later ones stay in the text.
    return comma > 0 ? OptionSelection { std::atoi(text), text.Mid(comma + 1) } : OptionSelection();
}

CString OptionSelection::Format() const
{
    return text.IsEmpty() ? CString() : CString(FormatText("%d,", type)) + text;
}

std::vector<int> SortRowsByValue(const std::vector<std::optional<double>>& values, bool isAscending)
{
    std::vector<int> order(values.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, [&](int a, int b) {
        auto &left = values[a], &right = values[b];
        // Two missing values count as equal, which keeps the ordering valid and their rows in
        // place. For 5, none, 3 the result is 2, 0, 1 ascending and 0, 2, 1 descending.
        if (!left || !right)
            return left.has_value() && !right;
        return isAscending ? *left < *right : *left > *right;
    });
    return order;
}
