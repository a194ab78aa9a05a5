#pragma once

#include "panes/option/OptionRows.h"

#include <optional>

struct OptionPrices {
    std::optional<double> bid, ask;
};

// One of the columns of OptionColumn; none while a price is missing.
std::optional<double> ComputeColumn(
    int column, const OptionPrices& call, const OptionPrices& put, double strike, const OptionPrices& futures);

int FindNearestStrike(const std::vector<OptionRow*>& rows, double price); // the first of equals; -1 without rows

// Dates are yyyymmdd. The last day counts; 0 once it is over, and without a plausible date.
int GetDaysLeft(int today, int lastTradingDate);

// The contract of that month ("2025/01") of the same product: FITX*1.TF gives FITX01.TF. Empty once it has ended.
CString GetFuturesOfMonth(const CString& futures, const CString& month);

// The selected month or strike, as the settings keep it: "<COptionModeData::GetType>,<text>".
struct OptionSelection {
    static OptionSelection Parse(const CString& text);
    CString Format() const;

    int type = 0; // 0: none
    CString text;
};

// The order of the rows by their values; those without one come last in both directions.
std::vector<int> SortRowsByValue(const std::vector<std::optional<double>>& values, bool isAscending);
