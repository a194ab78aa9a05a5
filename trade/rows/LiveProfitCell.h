/*
 * Shows a profit in whole dollars and appends an age mark for the quotes of the symbols it counts,
 * worked out anew for each caption.
 */
#pragma once

#include "libs/orders/HeldContract.h"
#include "libs/tradegrid/Cells.h"

// At the market's prices, in whole dollars.
class LiveProfitCell : public CReportRecordItemNumber {
public:
    explicit LiveProfitCell(const std::vector<CString>& symbols) // that it counts
        : CReportRecordItemNumber(0, 0)
        , m_quotes(symbols.begin(), symbols.end())
    {
    }
    CString GetCaption(CXTPReportColumn* column) override
    {
        return CReportRecordItemNumber::GetCaption(column) + FindAgeMark(m_quotes);
    }

private:
    std::vector<HeldQuote> m_quotes;
};
