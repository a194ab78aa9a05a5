#include "libs/quotes/MonthFutures.h"

#include "libs/quotes/StockSource.h"
#include "platform/text/format.h"

CString GetFuturesOfMonth(const CString& futures, int month)
{
    constexpr int MonthLength = 2;
    int dot = futures.Find('.');
    if (dot < MonthLength)
        return {};
    auto contract = futures.Left(dot - MonthLength) + FormatText("%02d", month % 100).c_str() + futures.Mid(dot);
    auto number = stock_source::Find(contract.Std());
    // Options of the last weeks outlive the futures, whose name is then that of next year's.
    bool isOfYear = number != market::NoSymbol && stock_source::GetSymbols()->At(number).expiry / 100 == month;
    return isOfYear ? contract : CString();
}
