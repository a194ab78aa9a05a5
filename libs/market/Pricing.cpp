/*
 * Values options by the Black-Scholes formula. DistancesOf supplies the terms that OptionPrice and
 * PriceOption share, and ImpliedVolatility runs OptionPrice backwards by bisection.
 */
#include "libs/market/Pricing.h"

#include "libs/market/Random.h"

#include <algorithm>

namespace market {
namespace {

struct Distances {
    double d1, d2, root, discount;
};

Distances DistancesOf(const OptionTerms& terms)
{
    // The lower limits for time and volatility keep root above zero, as it is a divisor here and
    // in gamma.
    double years = std::max(terms.years, 1e-10);
    double root = std::max(terms.volatility, 1e-6) * std::sqrt(years);
    double drift = terms.rate * years;
    double d1 = (Log(terms.spot / terms.strike) + drift) / root + root / 2;
    return { d1, d1 - root, root, Exp(-drift) };
}

double Density(double value)
{
    return Exp(-value * value / 2) * 0.3989422804014327;
}

}

double NormalDistribution(double value)
{
    // The polynomial holds for values from zero up; negative ones are mirrored.
    if (value < 0)
        return 1 - NormalDistribution(-value);
    if (value > 8)
        return 1;
    double k = 1 / (1 + 0.2316419 * value);
    double sum = k * (0.319381530 + k * (-0.356563782 + k * (1.781477937 + k * (-1.821255978 + k * 1.330274429))));
    return 1 - Density(value) * sum;
}

double OptionPrice(const OptionTerms& terms)
{
    // Written as a negation so that NaN is turned away too.
    if (!(terms.spot > 0) || !(terms.strike > 0))
        return 0;
    auto [d1, d2, root, discount] = DistancesOf(terms);
    double call = terms.spot * NormalDistribution(d1) - terms.strike * discount * NormalDistribution(d2);
    // A put follows from the call by put-call parity.
    return std::max(0., terms.isCall ? call : call - terms.spot + terms.strike * discount);
}

OptionValues PriceOption(const OptionTerms& terms)
{
    if (!(terms.spot > 0) || !(terms.strike > 0))
        return {};
    auto [d1, d2, root, discount] = DistancesOf(terms);
    double years = std::max(terms.years, 1e-10);
    double density = Density(d1), sign = terms.isCall ? 1 : -1;
    double exercised = terms.strike * discount * NormalDistribution(sign * d2);
    OptionValues values;
    values.price = OptionPrice(terms);
    values.delta = sign * NormalDistribution(sign * d1);
    values.gamma = density / (terms.spot * root);
    // Theta is per calendar day, vega and rho per percentage point.
    values.theta = (-terms.spot * density * root / (2 * years) - sign * terms.rate * exercised) / 365;
    values.vega = terms.spot * density * std::sqrt(years) / 100;
    values.rho = sign * years * exercised / 100;
    values.exerciseProbability = NormalDistribution(sign * d2);
    return values;
}

double ImpliedVolatility(OptionTerms terms, double price)
{
    double low = 0.001, high = 5;
    terms.volatility = low;
    double least = OptionPrice(terms);
    terms.volatility = high;
    // A price outside what volatilities from 0.001 to 5 can produce yields 0, which callers take
    // as "none".
    if (price <= least || price >= OptionPrice(terms))
        return 0;
    // The price rises with volatility, so halving the range closes in on it; 40 rounds leave a
    // width of about 5e-12.
    for (int i = 0; i < 40; ++i) {
        terms.volatility = (low + high) / 2;
        (OptionPrice(terms) < price ? low : high) = terms.volatility;
    }
    return (low + high) / 2;
}

}
