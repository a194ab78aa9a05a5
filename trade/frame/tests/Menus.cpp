/*
 * Checks that two forms of the trade menu's XML are read into trees of items, and how much of a
 * button is lit.
 */
#include "trade/frame/TradeMenuItems.h"
#include "trade/frame/TradePaneTheme.h"

#include <gtest/gtest.h>

TEST(TradeMenu, ReadsTheNestedForm)
{
    auto menus
        = ParseTradeMenu("<TradeMenu2007><MenuItem Text='a'><MenuItem Text='b'><MenuItem Text='c' Url='501,3'/>"
                         "</MenuItem><MenuItem Url='0,0' Param='CMD' Footer='6296'/></MenuItem></TradeMenu2007>");
    ASSERT_EQ(menus.size(), 1u);
    auto& view = menus[0].children.at(0).children.at(0);
    // Url names group and page: '501,3' opens page 3 of group 501, while '0,0' leaves the item a
    // command.
    EXPECT_EQ(std::tuple(view.OpensView(), view.groupId, view.page), std::tuple(true, 501, 3));
    auto& command = menus[0].children.at(1);
    EXPECT_EQ(std::tuple(command.OpensView(), command.footer), std::tuple(false, 6296));
    EXPECT_TRUE(ParseTradeMenu("<TradeMenu2007").empty());
}

TEST(TradeMenu, JoinsTheGroupsOfASection)
{
    auto menus = ParseTradeMenu("<TradeMenu><Book Text='book'/><Trade Text='trade'>"
                                "<PopupMenu><MenuItem Url='500,0'/><MenuItem Url='500,1'/></PopupMenu>"
                                "<PopupMenu><MenuItem Url='501,0'/></PopupMenu></Trade></TradeMenu>");
    ASSERT_EQ(menus.size(), 2u);
    EXPECT_EQ(menus[0].text, "trade");
    ASSERT_EQ(menus[0].children.size(), 3u);
    // Both popups end in one list, where only index 2, the first item of the second popup, marks a
    // new group.
    EXPECT_FALSE(menus[0].children[0].beginsGroup);
    EXPECT_TRUE(menus[0].children[2].beginsGroup);
}

TEST(TradePaneTheme, LightsTheUsualHeightOfAButton)
{
    // The lit part is 20 high and centred, (30 - 20) / 2 = 5 from either edge; a button of 16 is
    // lit whole.
    EXPECT_EQ(CTradePanePaintManager::GetLitRect({ 0, 0, 20, 30 }, 18), CRect(0, 5, 20, 25));
    EXPECT_EQ(CTradePanePaintManager::GetLitRect({ 0, 0, 20, 16 }, 18), CRect(0, 0, 20, 16));
}
