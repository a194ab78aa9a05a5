/*
 * Tells whether a contract is in an opening trial, and finds its last real price even then.
 */
#include "libs/quotes/OpeningTrial.h"

#include "libs/quotes/StockKey.h"

bool IsOpeningTrial(CStockKey& symbol)
{
    int state = symbol.GetField(market::FieldState);
    return state == market::StateOpeningTrial || state == market::StateSecondOpeningTrial;
}

int GetTradedPrice(CStockKey& symbol)
{
    if (!IsOpeningTrial(symbol))
        return symbol.GetField(market::FieldPrice);
    // During a trial FieldPrice isn't a real trade, so the price comes from the last entry of the
    // trades.
    int lastTrade = symbol.UpdateTick(market::SetTrades) - 1;
    return symbol.GetTickField(market::SetTrades, lastTrade, market::FieldPrice);
}
