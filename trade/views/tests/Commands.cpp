#include "libs/orders/TradeFormatUtil.h"
#include "libs/quotes/RwProxy.h"
#include "services/AlertTSEventHub.h"
#include "trade/views/MenuActions.h"
#include "trade/views/TradeGroups.h"

#include <gtest/gtest.h>
#include <regex>

TEST(TradeCommand, NamesGroupAndPage)
{
    struct {
        const char* text;
        int group;
        ViewLocationKind location;
    } cases[] = {
        { "Q:Oryx:0", GroupStock, LocationQuery },
        { "f:Oryx:3:8", GroupFutOpt, LocationOrder },
        { "Q:Oryx:0:1:9800-1:6", GroupOddLot, LocationPreOrder },
        { "Q:Oryx:0:2:9800-1:4", GroupAfterHours, LocationMatch },
        { "Q:Oryx:4:100::0", GroupOverseas, LocationOrder },
        { "Q:Oryx:5:9", GroupEmerging, LocationQuery },
        { "Q:Oryx:77", GroupStock, LocationQuery },
    };
    for (auto& c : cases) {
        auto command = ParseTradeCommand(c.text);
        ASSERT_TRUE(command) << c.text;
        EXPECT_EQ(std::pair(command->group, command->location), std::pair(c.group, c.location)) << c.text;
    }
    auto view = ParseTradeCommand("M:Oryx:501,2");
    EXPECT_EQ(std::tuple(view->kind, view->group, view->page), std::tuple(TradeCommand::View, 1, 2));
    EXPECT_EQ(ParseTradeCommand("X:Oryx:0")->kind, TradeCommand::Nothing);
    EXPECT_FALSE(ParseTradeCommand("Q:Oryx"));
}

TEST(TradeCommand, LeadsToWhatBecameOfAnOrder)
{
    COrder order;
    order.TSID = "Oryx";
    order.account = "9800-1"; // which may be one of each market
    order.market = GX_DEAL_OPTION;
    auto command = *ParseTradeCommand(CTradeFormatUtil::FormatQueryCommand(order));
    EXPECT_EQ(std::tuple(command.location, command.account, command.market),
        std::tuple(LocationQuery, "9800-1", GX_DEAL_OPTION));
    order.state = ORDER_PREORDER;
    EXPECT_EQ(ParseTradeCommand(CTradeFormatUtil::FormatQueryCommand(order))->location, LocationPreOrder);
}

TEST(SignedUrl, FillsFourPlacesAndLeavesOtherEscapesAlone)
{
    CTime now(2026, 1, 5, 9, 30, 7);
    auto address = BuildSignedUrl("http://x/%20%n?a=%s&d=%s&t=%s&m=%s&%s", 7001, "K200000001", now);
    ASSERT_TRUE(address);
    EXPECT_TRUE(std::regex_match(
        address->Std(), std::regex("http://x/%20%n\\?a=K200000001&d=20260105&t=093007&m=[0-9a-f]{32}&%s")));
    EXPECT_FALSE(BuildSignedUrl("http://x/%s", 7002, "K200000001", now));
}

TEST(AlertTSEventHub, TellsEachListenerOnceUntilItIsRemoved)
{
    struct Counter : ITSCallBackListener {
        void OnTSEvent(const RwTradeTS&) override { ++count; }
        int count = 0;
    } first, second;
    auto& hub = GetAlertTSEventHub();
    RwTradeTS trade {};
    for (auto* listener : { &first, &first, &second })
        hub.AddListener(listener);
    hub.Fire(&trade);
    hub.Fire(nullptr);
    hub.RemoveListener(&first);
    hub.Fire(&trade);
    hub.RemoveListener(&second);
    EXPECT_EQ(std::pair(first.count, second.count), std::pair(1, 2));
}
