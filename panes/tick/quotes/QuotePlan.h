#pragma once

#include <vector>

class CStockKey;

// What a quote panel shows of a symbol, from the top down. Of each list of fields, the first half stands on the left.
struct QuotePlan {
    std::vector<int> upper;
    bool hasInOutRow = false;
    bool hasMarketButtons = false;
    std::vector<int> lower;
    int depthLevels = 0;
    bool hasDealers = false;
    bool followsTextWidths = false; // else the halves part in the middle
};

// The tick page shows the full form; the others are for the panels of smaller windows.
enum class QuoteForm { Full, Compact, Stacked, WithDepth, RowsWithBar, Rows };

QuotePlan PlanQuotePanel(const CStockKey& key, QuoteForm form = QuoteForm::Full); // empty for a type without one
