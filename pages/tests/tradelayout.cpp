/*
 * Reads trade groups and view sets from small XML texts and checks what the two managers keep of
 * them. A group is a snapshot that changes only when it is loaded again, while view sets stay as
 * first loaded until Reset(). Broken, missing and out of range input is mixed in to pin down the
 * values that stand in for it.
 */
#include "pages/TradeLayoutMgr.h"

#include <gtest/gtest.h>

namespace {

using Location = CTradeGroupItem::ViewLocation;

// View-1 sits inside View-0 and not beside it, so the group counts three views but has no view 1
// of its own.
constexpr const char* Book = R"(<KVConfig><GroupDoc ID="513" ViewCount="3">
    <View-0 Description="證券"><View-1 Description="inner"/></View-0><View-2 Description="複委託"/>
    </GroupDoc></KVConfig>)";

}

TEST(TradeLayout, AGroupIsReadAgainWithWhatItsViewsHaveSaved)
{
    XmlDocument layout;
    ASSERT_TRUE(layout.LoadText(R"(<KVConfig><GroupDocs>
        <GroupDoc ID="500" ViewCount="1" PreCreate="1" OrderView="501,2" MatchView="500,0" TrackView="x"><View-0/></GroupDoc>
        <GroupDoc><ID>508</ID><HtmlMode>1</HtmlMode><ViewCount>2000000000</ViewCount></GroupDoc>
        </GroupDocs></KVConfig>)"));
    CTradeLayoutMgr store;
    ASSERT_TRUE(store.ReloadGroup(layout.GetRoot(), 500));
    auto group = *store.FindGroup(500);
    EXPECT_TRUE(group.PreCreate);
    EXPECT_EQ(group.InitView, -1);
    // Kind 3 comes from OrderView and kind 1 from MatchView. The unreadable "x" and kinds without
    // an entry give an empty location.
    EXPECT_EQ(group.GetViewLocation(3), (Location { 501, 2 }));
    EXPECT_EQ(group.GetViewLocation(1), (Location { 500, 0 }));
    for (int kind : { -1, 0, 4, 6 })
        EXPECT_EQ(group.GetViewLocation(kind), Location()) << kind;
    // Loading group 500 doesn't bring in its neighbour.
    EXPECT_FALSE(store.FindGroup(508));

    // The store has its own copy, so the new widths show only after another ReloadGroup().
    layout.SelectNode("//View-0").SetAttribute("Widths", "80,60");
    EXPECT_FALSE(store.FindGroup(500)->GetViewXml(0).Find("80,60") >= 0);
    store.ReloadGroup(layout.GetRoot(), 500);
    EXPECT_TRUE(store.FindGroup(500)->GetViewXml(0).Find("80,60") >= 0);

    // This group gives its values as child elements instead of attributes, and its huge view count
    // must not keep it from loading.
    ASSERT_TRUE(store.ReloadGroup(layout.GetRoot(), 508));
    EXPECT_TRUE(store.FindGroup(508)->HtmlMode);
}

TEST(TradeLayout, TheBookLosesItsLastViewWithoutSubBrokerage)
{
    CTradeLayoutMgr store;
    // The same store is loaded three times; the count going from 2 back to 3 shows that a load
    // replaces the group.
    for (auto [supportTrade, count] : { std::pair(0x07, 2), { 0, 3 }, { 0x11, 3 } }) {
        ASSERT_TRUE(store.LoadGroupXml(Book, 513, supportTrade));
        EXPECT_EQ(store.FindGroup(513)->GetViewCount(), count) << supportTrade;
    }
    // A text that can't be parsed leaves the group from the last round in place, which the checks
    // below rely on.
    EXPECT_FALSE(store.LoadGroupXml("<KVConfig><Group", 513, 0));
    auto* book = store.FindGroup(513);
    ASSERT_TRUE(book);
    EXPECT_EQ(book->GetViewDescription(0), "證券");
    EXPECT_EQ(book->GetViewDescription(1), "Unkown");
    // View 1 is missing and view 3 lies past the last index, 2; both give an empty text.
    EXPECT_EQ(book->GetViewXml(1) + book->GetViewXml(3), "");
}

TEST(TradeLayout, ViewSetsAreLoadedOncePerService)
{
    CTradeViewSetMgr sets;
    EXPECT_FALSE(sets.LoadFromXml("<Other/>"));
    EXPECT_FALSE(sets.IsLoaded());
    ASSERT_TRUE(sets.LoadFromXml(R"(<KVConfig><TradeViewSet ID="2"/>
        <TradeViewSet ID="1" TradeBar="1" TradeBarType="4" TradeBarLayout="CTradeBarLayout"><GroupDoc ID="501"/></TradeViewSet>
        </KVConfig>)"));
    constexpr const char* Later = "<KVConfig><TradeViewSet ID='3'/></KVConfig>";
    // A load without a Reset() before it is ignored, so set 3 isn't found.
    sets.LoadFromXml(Later);
    EXPECT_FALSE(sets.FindSet(3));
    EXPECT_FALSE(sets.FindSet(2)->Group || sets.FindSet(2)->TradeBar);
    EXPECT_EQ(sets.FindSet(1)->TradeBarType, 4);
    EXPECT_EQ(sets.FindSet(1)->Group->ID, 501);

    sets.Reset();
    sets.LoadFromXml(Later);
    EXPECT_TRUE(sets.FindSet(3) && !sets.FindSet(1));
}
