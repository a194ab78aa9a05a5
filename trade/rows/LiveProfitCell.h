#pragma once

#include "libs/quotes/PriceAge.h"
#include "libs/tradegrid/Cells.h"

// At the market's prices, in whole dollars.
class LiveProfitCell : public CReportRecordItemNumber {
public:
    LiveProfitCell()
        : CReportRecordItemNumber(0, 0)
    {
    }
    CString GetCaption(CXTPReportColumn* column) override
    {
        return CReportRecordItemNumber::GetCaption(column) + (AreQuotesLive() ? "" : "?");
    }
};
