#include "web/store/StrategyStore.h"
#include "demo/broker/HttpServer.h"

#include <gtest/gtest.h>

TEST(StrategyStore, BuildsItsAddressesWithTheLastGoodToken)
{
    CStrategyStoreURLMgrImp store("somebody", "key");
    store.SetStoreAddress("store.test");
    store.SetUrlList("Token:a;Home:b;My:c");
    ASSERT_TRUE(store.SplitUrlList());
    EXPECT_EQ(store.GetHomeUrl(), "");

    store.SetUrlList("Token:https://[ZOLT.STRATEGYSTORE]/t?k={0}&u={1};Home:h?t={0};;strategy:s");
    store.SplitUrlList();
    EXPECT_EQ(store.GetTokenAddress(), "https://store.test/t?k=[ZOLT.RWKEY]&u=" + store.GetUserKey());
    EXPECT_LT(store.GetUserKey().Find("somebody"), 0);
    EXPECT_EQ(store.GetStrategyUrl(), "s");

    for (auto* reply : { R"({"Success":true,"Result":{"token":"1","home":"H","logout":"L"}})",
             R"({"Success":true,"Result":{"token":"2&x"}})", R"({"Success":false,"Result":{"token":"3"}})", "[1", "" })
        store.TakeTokenReply(reply);
    EXPECT_EQ(store.GetHomeUrl(), "h?t=2%26x");
    EXPECT_EQ(store.GetHome() + store.GetLogout(), "HL");
}

TEST(StrategyStore, GetsItsTokenFromASiteOnThisMachineToo)
{
    broker::HttpServer site(
        0, [](auto&) { return true; },
        [](auto&) { return broker::HttpReply { .body = R"({"Success":true,"Result":{"token":"T"}})" }; });
    CStrategyStoreURLMgrImp store("somebody", "key");
    store.SetStoreAddress(FormatText("http://127.0.0.1:%d", int { site.Port() }));
    store.SetUrlList("Token:[ZOLT.STRATEGYSTORE]/token;Home:h?t={0};;strategy:s");
    store.SplitUrlList();
    store.RequestToken();
    EXPECT_EQ(store.GetHomeUrl(), "h?t=T");
}
