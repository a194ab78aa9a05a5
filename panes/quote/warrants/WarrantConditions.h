#pragma once

#include "platform/afx.h"
#include "util/Values.h"

constexpr const char* OpenCondition = "--"; // the live value is taken

// What the user assumes about the underlying of some warrants, as it is typed and stored.
struct WarrantConditions {
    CString underlying;
    CString price = OpenCondition;
    CString volatility = OpenCondition; // percent
    CString holdingDays = "0";

    bool operator==(const WarrantConditions&) const = default;
};

enum class WarrantInput { Price, Volatility, HoldingDays };

struct WarrantInputError {
    CString message;
    std::optional<WarrantInput> input; // the first that is wrong
};
std::optional<WarrantInputError> CheckConditions(const WarrantConditions& conditions);

// The same as numbers; NoNumber is missing.
struct WarrantAssumptions {
    static WarrantAssumptions Of(const WarrantConditions& conditions);
    double GetYears(std::optional<int> remainingDays) const; // never 0, which the calculators take as missing

    CString underlying;
    double price = NoNumber;
    double volatility = NoNumber; // a fraction
    int holdingDays = 0;
};
