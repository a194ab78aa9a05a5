#pragma once

#include "demo/testing/TestDealing.h"

#include <gtest/gtest.h>

// Index options and their quotes, without a broker.
struct StrategyMarket : testing::Test, TestQuotes {
    StrategyMarket()
    {
        StockMgr()->Create(nullptr);
        StockMgr()->Init("test");
    }
    ~StrategyMarket() override { StockMgr()->Fini(); }
};
