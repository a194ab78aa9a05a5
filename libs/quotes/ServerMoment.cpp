/*
 * Takes date and time from a single clock reading, or gives the empty moment without a connection.
 */
#include "libs/quotes/ServerMoment.h"

#include "libs/market/Calendar.h"
#include "libs/quotes/DataService.h"

ServerMoment GetServerMoment()
{
    auto& service = DataService::Get();
    if (!service.IsConnected())
        return {};
    auto now = service.Market().Now();
    return { market::DateOf(now), market::ClockOfSeconds(market::SecondsOf(now)) };
}
