/*
 * Values a set of futures and options at evenly spaced prices of their underlying and sums up what
 * may be gained or lost. CalcStrategyStat checks the input, SetRange lays out the prices, ProfitOf
 * gives each leg's profit at each of them, and Summarise draws the figures from the total. With
 * series the curves and Greeks of the legs are kept too; without, only the total is built. The
 * rate is shared by all calculations and stays 0 until Set_RisklessR is called, so that has to
 * come first.
 */
#include "libs/orders/OptionCalcEng.h"

#include "libs/market/Pricing.h"

#include <algorithm>
#include <cmath>

namespace OptionCalcEng {
namespace {

double g_rate = 0;

constexpr double DaysOfYear = 365;

int SideOf(const Item& item)
{
    return item.isBuy ? 1 : -1;
}

// What a point is worth; sold ones count against the holder.
double MoneyForPoint(const Item& item)
{
    return double(SideOf(item)) * item.volume * item.chainFactor;
}

market::OptionTerms TermsOf(const Item& item, double price, const Outlook& outlook)
{
    int days = item.daysLeft - outlook.holdingDays;
    // The dividends are spread evenly over the days left, and those still to come are taken off
    // the price. 60 points with 30 days left and 10 of them held: 60 * 20 / 30 = 40. Callers have
    // dealt with options that have ended, so `days` is above 0.
    double dividends = item.daysLeft > 0 ? item.dividendPoints * days / item.daysLeft : 0;
    return { .spot = price - dividends,
        .strike = double(item.strike),
        .years = days / DaysOfYear,
        .volatility = outlook.pricedVolatility > 0 ? outlook.pricedVolatility : outlook.volatility,
        .rate = g_rate,
        .isCall = item.isCall };
}

double ValueOf(const Item& item, double price, const Outlook& outlook)
{
    if (item.kind == FuturesItem)
        return price;
    if (item.daysLeft <= outlook.holdingDays)
        return std::max(item.isCall ? price - item.strike : item.strike - price, 0.);
    return market::OptionPrice(TermsOf(item, price, outlook));
}

double ProfitOf(const Item& item, double price, const Outlook& outlook)
{
    // Two contracts sold at 100 points and now worth 130, at a factor of 50: -1 * 2 * 50 * (130 -
    // 100) = -3000.
    return MoneyForPoint(item) * (ValueOf(item, price, outlook) - item.price);
}

Greeks GreeksOf(const Item& item, double price, const Outlook& outlook)
{
    double side = SideOf(item);
    if (item.kind == FuturesItem)
        return { .delta = side };
    // An ended option moves with the underlying in full or not at all; exactly at the strike its
    // delta is 0.
    if (item.daysLeft <= outlook.holdingDays)
        return { .delta = side * (item.isCall ? price > item.strike : -(price < item.strike)) };
    auto values = market::PriceOption(TermsOf(item, price, outlook));
    return { side * values.delta, side * values.gamma, side * values.theta, side * values.vega, side * values.rho };
}

void Add(Greeks& sum, const Greeks& leg, double weight)
{
    sum.delta += weight * leg.delta;
    sum.gamma += weight * leg.gamma;
    sum.theta += weight * leg.theta;
    sum.vega += weight * leg.vega;
    sum.rho += weight * leg.rho;
}

// Of the underlying over the holding time, as a fraction of its price.
double DeviationOf(const Outlook& outlook)
{
    // At least one day is counted, as Expect divides by the result and a holding time of 0 would
    // make it 0.
    return outlook.volatility * std::sqrt(std::max(outlook.holdingDays, 1) / DaysOfYear);
}

void SetRange(const Outlook& outlook, Result& result)
{
    // Price 1000, deviation 0.02, count 5, step 30: the reach is 100, the lowest price 900, and
    // 200 / 30 rounds up to 7 steps, so the highest is 1110. The range is thus a whole number of
    // steps, which MakeSeries relies on for its count. The lowest stays at 1 or more because
    // Expect takes its logarithm.
    double reach = std::max(outlook.price * outlook.rangeCount * DeviationOf(outlook), double(outlook.step));
    result.lowestPrice = std::max(static_cast<int>(outlook.price - reach), 1);
    int steps = static_cast<int>(std::ceil((outlook.price + reach - result.lowestPrice) / outlook.step));
    result.highestPrice = result.lowestPrice + steps * outlook.step;
}

// Where the profit turns into a loss or back. On a level stretch without either, where that begins.
std::vector<double> FindBreakEvens(const std::vector<double>& profits, const Result& result, int step)
{
    std::vector<double> found;
    int last = -1; // with a profit or loss
    for (int i = 0; i < std::ssize(profits); ++i) {
        if (profits[i] == 0)
            continue;
        if (last >= 0 && (profits[i] > 0) != (profits[last] > 0)) {
            // Between neighbours the line is cut in proportion: -30 at place 4 and 10 at place 5
            // give -30 / -40 = 0.75, so the crossing is at 4.75 steps. If zeros lie between, the
            // first of them is taken.
            double steps = i - last > 1 ? 1 : profits[last] / (profits[last] - profits[i]);
            found.push_back(result.lowestPrice + (last + steps) * step);
        }
        last = i;
    }
    return found;
}

// The price is spread log-normally, and stays within the range.
void Expect(const std::vector<double>& profits, const Outlook& outlook, Result& result)
{
    double deviation = DeviationOf(outlook);
    double drift = g_rate * outlook.holdingDays / DaysOfYear - deviation * deviation / 2;
    double total = 0, gains = 0, mean = 0;
    for (int i = 0; i < std::ssize(profits); ++i) {
        double price = result.lowestPrice + i * outlook.step;
        double distance = (std::log(price / outlook.price) - drift) / deviation;
        // The log-normal density without its constant factors, which cancel when the sums are
        // divided by `total`. The division by the price belongs to it, since the grid is even in
        // prices and not in their logarithms.
        double weight = std::exp(-distance * distance / 2) / price;
        total += weight;
        mean += weight * profits[i];
        gains += profits[i] > 0 ? weight : 0;
    }
    result.stat.expectedReturn = mean / total;
    result.stat.profitProbability = gains / total;
}

void Summarise(
    const std::vector<Item>& items, const std::vector<double>& profits, const Outlook& outlook, Result& result)
{
    auto& stat = result.stat;
    for (auto& item : items)
        stat.premium -= item.kind == OptionItem ? MoneyForPoint(item) * item.price : 0;
    auto priceAt = [&](auto place) { return result.lowestPrice + (place - profits.begin()) * outlook.step; };
    auto [worst, best] = std::ranges::minmax_element(profits);
    stat.profitTarget = std::max(*best, 0.);
    // minmax_element gives the last of several equal largest values, but the first of the
    // smallest. The search makes both prices the lowest at which the value occurs.
    stat.targetPrice = priceAt(std::ranges::find(profits, *best));
    stat.maxRisk = std::max(-*worst, 0.);
    stat.maxLossPoint = priceAt(worst);
    stat.breakEvens = FindBreakEvens(profits, result, outlook.step);
    Expect(profits, outlook, result);
}

std::vector<Series> MakeSeries(const std::vector<Item>& items, const Outlook& outlook, const Result& result)
{
    std::vector<Series> series(items.size() + 1);
    auto& sum = series.back();
    int count = (result.highestPrice - result.lowestPrice) / outlook.step + 1;
    sum.profits.resize(count);
    sum.greeks.resize(count);
    int smallest = std::ranges::min(items, {}, &Item::chainFactor).chainFactor;
    for (std::size_t leg = 0; leg < items.size(); ++leg) {
        auto& item = items[leg];
        // The Greeks of the whole are in units of the smallest contract: beside a factor of 50,
        // one contract of 200 counts 4 times.
        double weight = item.volume * double(item.chainFactor) / std::max(smallest, 1);
        // The profits look to the end of the holding time, the Greeks to today, hence a second
        // outlook. With 10 days left they are priced with 9; with 1 left, still with 1, so that
        // the option isn't yet treated as ended.
        auto today = outlook;
        today.holdingDays = item.daysLeft > 1 ? 1 : 0; // today is one of those left, as the option chain counts
        for (int i = 0; i < count; ++i) {
            double price = result.lowestPrice + i * outlook.step;
            series[leg].profits.push_back(ProfitOf(item, price, outlook));
            series[leg].greeks.push_back(GreeksOf(item, price, today));
            sum.profits[i] += series[leg].profits.back();
            Add(sum.greeks[i], series[leg].greeks.back(), weight);
        }
    }
    return series;
}

}

void COptionCalcEng::Set_RisklessR(double rate)
{
    g_rate = rate;
}

bool COptionCalcEng::CalcStrategyStat(
    const std::vector<Item>& items, const Outlook& outlook, bool withSeries, Result& result)
{
    result = {};
    // The logarithm and the divisions further on need these above 0, and a step below 1 would keep
    // the loop over the prices from ending.
    if (items.empty() || outlook.price <= 0 || outlook.volatility <= 0 || outlook.rangeCount <= 0 || outlook.step < 1)
        return false;
    SetRange(outlook, result);
    if (withSeries) {
        result.series = MakeSeries(items, outlook, result);
        Summarise(items, result.series.back().profits, outlook, result);
        return true;
    }
    std::vector<double> profits;
    for (int price = result.lowestPrice; price <= result.highestPrice; price += outlook.step) {
        double profit = 0;
        for (auto& item : items)
            profit += ProfitOf(item, price, outlook);
        profits.push_back(profit);
    }
    Summarise(items, profits, outlook, result);
    return true;
}

}
