#pragma once

#include "demo/testing/TestDealing.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"

#include <gtest/gtest.h>

// Index options and their quotes, without a broker.
struct StrategyMarket : testing::Test, TestQuotes {
    StrategyMarket()
    {
        RwConnect(RwRealTime); // the calendar is the market's
        GetTradeHub()->Create();
        GetTradeHub()->Init("test");
    }
    ~StrategyMarket() override { GetTradeHub()->Fini(); }
};
