#pragma once

#include "platform/text/string.h"

#include <cstdint>
#include <memory>
#include <vector>

// One hit of an alert condition, as the service sent it. Threads share it, so nobody changes it.
struct CSignalItem {
    CString alertId; // "AL000134.TW"
    CString alertName; // with placeholders %1, %2 ... for thresholds
    CString marketName;
    CString symbol;
    CString timeText; // "09:00:05"
    int market = 0; // exchange of the alert
    int series = 0;
    std::uint32_t sequence = 0;
    std::uint32_t tradeDate = 0;
    int time = 0; // seconds since midnight
    int price = 0; // in the symbol's unit, like the reference price
    int reference = 0;
    int volume = -1; // of the trade
    int totalVolume = -1; // of the day
    int lastVolume = 0; // of the day before
    char side = '0'; // '1' sold at the bid, '2' bought at the ask
};
// The service may send an item more than once.
inline bool IsSameSignal(const CSignalItem& a, const CSignalItem& b)
{
    return a.sequence == b.sequence && a.series == b.series && a.tradeDate == b.tradeDate && a.alertId == b.alertId;
}

using SignalItemPtr = std::shared_ptr<const CSignalItem>;
using SignalItems = std::vector<SignalItemPtr>;
