#include "trade/ladder/PriceBasis.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/Frequency.h"

namespace {

// The terms of warrants and options change with their stock, so that their prices go on. An index isn't corrected.
CString FindStockBehind(const CString& id)
{
    auto symbol = FindSymbol(id);
    if (symbol && symbol->type == market::TypeFutures)
        symbol = FindSymbol(symbol->spotId);
    return symbol && symbol->type == market::TypeStock && !symbol->right ? symbol->id : "";
}

bool HasExDate(CStockKey& stock, int after, int until)
{
    stock.UpdateDBData(market::ItemExDates);
    for (int row = 0; row < stock.GetDBItemCount(market::ItemExDates); ++row) {
        auto* texts = stock.GetDBItemStringArrayAt(market::ItemExDates, row);
        int date = texts && !texts->IsEmpty() ? atoi(texts->GetAt(0)) : 0;
        if (date > after && date <= until)
            return true;
    }
    return false;
}

int FindLastTradedDay(CStockKey& stock, int before)
{
    auto bars = stock.GetNewHistData(FreqDay, before, 0, 1, 0, true, false);
    return bars.empty() ? 0 : bars[0].Date;
}

}

PriceBasis::PriceBasis(const CString& symbol)
    : m_stock(FindStockBehind(symbol))
{
    if (auto* stock = m_stock.Get())
        Remember(*stock);
}

bool PriceBasis::HasChanged()
{
    auto* stock = m_stock.Get();
    int day = stock ? stock->GetTradingDate() : 0, reference = stock ? stock->GetField(market::FieldReference) : 0;
    if (day < m_day || reference <= 0) // no quotes now, or older ones
        return false;
    auto beginsElsewhere = [&] { // not so if it has traded since, which decides that price anew
        return m_nextReference > 0 && reference != m_nextReference && FindLastTradedDay(*stock, day) <= m_lastTradedDay;
    };
    if (m_day > 0 && day > m_day && (HasExDate(*stock, m_day, day) || beginsElsewhere()))
        return true;
    Remember(*stock);
    return false;
}

// Without a trade the last offers may decide the next reference price. A suspended stock may trade again on the same
// day.
void PriceBasis::Remember(CStockKey& stock)
{
    int state = stock.GetField(market::FieldState), price = stock.GetField(market::FieldPrice);
    m_day = std::max(stock.GetTradingDate(), 0);
    m_lastTradedDay = state == market::StateClosed ? m_day : m_day - 1;
    m_nextReference = 0;
    if (state == market::StateClosed)
        m_nextReference = std::max(price, 0);
    else if (state == market::StateSuspended)
        m_nextReference = price > 0 ? price : stock.GetField(market::FieldReference);
}
