#pragma once

#include "libs/orders/AccountChoice.h"

#include <optional>

// The pages on which an order form was left, in a place and the window of it that it stands in. They are known as long
// as the account, but a page that a symbol from elsewhere has brought only in this run.
struct LastPages {
    TradePlace place;
    CString window, tsid;

    void Keep(int barType, bool isChosen) const; // by the user
    std::optional<int> Find() const;
    int FindForStocks() const; // that of lots or of odd ones, to which the next code of a stock leads

private:
    CString Get(const char* which) const;
};
