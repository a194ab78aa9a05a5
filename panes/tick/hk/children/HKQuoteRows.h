#pragma once

#include "platform/text/string.h"

#include <climits>
#include <optional>
#include <vector>

class CStockKey;

struct HKQuoteRow {
    int field = 0; // by which its value is colored
    CString text;
    int value = INT_MIN; // of the field; INT_MIN also for what is computed

    bool operator==(const HKQuoteRow&) const = default;
};

// The figures of a Hong Kong stock, in the order of their labels. The averages need market::ItemDailyCloses.
std::vector<HKQuoteRow> ReadHKQuoteRows(CStockKey& key);
CString GetHKQuoteLabel(int row);

// Over that many days, of which today may be one. Closes: the newest first.
std::optional<double> GetAverageClose(std::optional<double> today, const std::vector<double>& closes, int days);
