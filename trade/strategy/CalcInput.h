#pragma once

#include "libs/orders/OptionCalcEng.h"
#include "libs/orders/StockMgr2.h"

#include <optional>

// What the option calculator takes, from the quotes of this moment.

OptionCalcEng::Item MakeCalcItem(const CSymbolInfoFutOpt& contract, bool isBuy, double price, int volume = 1);
// Of the underlying of an option product ("TXO00.TF"); also sets the calculator's interest. None without a price.
std::optional<OptionCalcEng::Outlook> MakeOutlook(const CString& target, double rangeCount, int holdingDays);
