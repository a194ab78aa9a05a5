#pragma once

// Black-Scholes values of options and warrants, with the same bits on every machine.
namespace market {

struct OptionTerms {
    double spot = 0;
    double strike = 0;
    double years = 0; // to expiry; at least 1e-10 is taken
    double volatility = 0; // a fraction, 0.25
    double rate = 0;
    bool isCall = true;
};

struct OptionValues {
    double price = 0, delta = 0, gamma = 0, theta = 0, vega = 0,
           rho = 0; // theta a day, vega and rho a percentage point
    double exerciseProbability = 0; // a fraction
};

double NormalDistribution(double value);
double OptionPrice(const OptionTerms&);
OptionValues PriceOption(const OptionTerms&);
// The volatility that gives the price, by 40 halvings between 0.001 and 5; 0 when no such volatility exists.
double ImpliedVolatility(OptionTerms, double price);

}
