#pragma once

#include "platform/text/string.h"

#include <memory>

enum AlertDirection : int { AlertBull = 1, AlertBear = 2 }; // 0: neither

// A condition that was met. Shared by pointer and never changed after it was delivered. A number without value is
// -2147483648; a bid or ask of 999999999, with either sign, is a market order.
struct WVSymbolAlertCenterDataItem {
    int triggerDate = 0; // yyyymmdd
    int triggerTime = 0; // hhmmss
    CString symbol;
    int triggerCount = 0; // of the symbol, up to this one
    int sequence = 0; // of the day; the larger, the later
    CString alertName;
    CString periodText; // pushed by a strategy: its sensor id
    double price = 0;
    CString priceMark; // why it wasn't that of the moment
    double vol = 0;
    double periodChange = 0;
    double periodRatio = 0;
    double preClose = 0;
    double bid = 0;
    double ask = 0;
    double totalVol = 0;
    double periodVol = 0;
    double upLimit = 0;
    double downLimit = 0;
    int volKind = 0;
    int direction = 0;
    CString bsType; // its name
    CString message;
    CString source;
    int date = 0; // of the data
    int time = 0;
    int groupIndex = 0;
    int ws = 0;
};
using AlertHit = std::shared_ptr<const WVSymbolAlertCenterDataItem>;
