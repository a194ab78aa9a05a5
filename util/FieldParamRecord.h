#pragma once

#include "platform/text/string.h"

#include <vector>

// A condition on a market's trades, as the settings of the signal pane keep it.
struct CFieldParamRecord {
    int market = 0; // 1 Taiwan, 7 Hong Kong, 8 mainland China
    int kind = 2; // 0 volume of a trade above a number, 1 above a share of the day before, 2 none
    int enabled = 0;
    std::vector<int> params;
    int alertIndex = -1; // place of its alert among the active ones; not stored

    void SetParams(const std::vector<int>& values) { params = values; }
    bool operator==(const CFieldParamRecord&) const = default;
};

// Records as one attribute: "market,kind,enabled,value,...;..." Those without values are left out.
namespace attr_text {

CString Write(const std::vector<CFieldParamRecord>& records);
bool Read(const CString& text, std::vector<CFieldParamRecord>& records);

}
