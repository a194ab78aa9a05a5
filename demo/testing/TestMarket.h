#pragma once

#include "libs/market/demo/DemoMarket.h"
#include "libs/quotes/DataService.h"

// The demonstration market behind the program's quotes: tests and measurements choose its day and move its clock.
inline market::DemoMarket& TestMarket()
{
    return dynamic_cast<market::DemoMarket&>(DataService::Get().Market());
}

// Before its first use. Nobody else moves it.
inline void HoldTestMarket(const market::MarketOptions& options = {})
{
    DataService::Get().SetConnector([options] { return std::make_shared<market::DemoMarket>(options); });
}
