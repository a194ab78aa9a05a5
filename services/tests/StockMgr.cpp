/*
 * Tests the hub and what it creates on a started World: which windows get its notifications, how
 * stock lists answer and are edited, and how column sets and lists fall back to defaults.
 * Notifications are mostly sent straight to the hub with SendMessage, which returns after they are
 * handled, so results can be checked at once. The last test drives a message manager of its own,
 * without the hub.
 */
#include "services/tests/World.h"

#include "libs/login/QOSProxy.h"
#include "libs/market/GroupKinds.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "libs/symbols/SymbolListMgr.h"
#include "services/MgrMsg.h"
#include "services/MgrRw.h"
#include "services/SharedSymbolList.h"
#include "services/StockList.h"
#include "services/TitleList.h"

namespace {

class HubTest : public testing::Test {
protected:
    // ASSERT macros cannot be used in a constructor, so after a failed start the test body still
    // runs.
    HubTest() { EXPECT_TRUE(world.Start()); }
    std::unique_ptr<CStockList> NewList(int type, const char* id)
    {
        // The hub may write another id into the object it gets, so each call has its own.
        CListID listId(type, id);
        return world.hub->CreateStockList(&listId);
    }
    World world;
};

RwTick TickOf(const char* id)
{
    RwTick tick {};
    CopyFixed(tick.id, id);
    return tick;
}

}

TEST_F(HubTest, WindowsMayComeAndGoDuringAPass)
{
    Receiver a, b, c, late;
    for (auto* window : { &a, &b, &c })
        EXPECT_EQ(world.hub->AddNotifyWnd(*window), 1);
    EXPECT_EQ(world.hub->AddNotifyWnd(b), 0);
    // The first window takes itself out and adds another in the middle of the pass. The hub must
    // neither skip b and c nor miss late, which is reached in the same pass.
    a.onNotify = [&](UINT, int, LPARAM) {
        world.hub->RemoveNotifyWnd(a);
        world.hub->AddNotifyWnd(late);
    };
    auto tick = TickOf("2330.TW");
    world.hub->SendMessage(WM_RW_NOTIFY, RWS_SymbolTick, reinterpret_cast<LPARAM>(&tick));
    EXPECT_EQ(b.received.size(), 1u);
    EXPECT_EQ(c.received.size(), 1u);
    EXPECT_EQ(late.received.size(), 1u);
    // Already removed in the callback, so there is nothing left to remove and the result is 0.
    EXPECT_EQ(world.hub->RemoveNotifyWnd(a), 0);
}

TEST_F(HubTest, OnlySomeNotificationsReachWindows)
{
    struct {
        WPARAM kind;
        bool acceptsNews;
        int received;
    } cases[] = {
        { RWS_NewsTick, true, 1 },
        { RWS_NewsTick, false, 0 },
        { RWS_DirectoryChange, false, 0 },
    };
    for (auto& c : cases) {
        Receiver pane;
        world.hub->AddNotifyWnd(pane);
        // The fake news cage refers to this flag, so a change takes effect however early the cage
        // was made.
        world.host.acceptsNews = c.acceptsNews;
        world.hub->SendMessage(WM_RW_NOTIFY, c.kind);
        EXPECT_EQ(std::ssize(pane.received), c.received) << c.kind;
    }
}

TEST_F(HubTest, ADialogInAReceiverGetsTheNextNotification)
{
    Receiver pane;
    world.hub->AddNotifyWnd(pane);
    auto isNested = false;
    auto seen = 0;
    pane.onNotify = [&](UINT message, int kind, LPARAM) {
        if (message != WM_RW_NOTIFY || kind != RWS_MsgData)
            return;
        // The first notification runs a message loop inside the receiver, as a modal dialog does,
        // and waits there for the other two. If the hub held them back until the receiver
        // returned, seen would stay at 1 and isNested would be false.
        if (++seen == 1)
            isNested = world.app.PumpUntil([&] { return seen == 3; });
    };
    for (auto* text : { "1", "2", "3" }) // equal ones would merge
        RwAddMsgDataNotify(8, text);
    world.app.Pump();
    EXPECT_TRUE(isNested);
    EXPECT_EQ(seen, 3);
}

TEST_F(HubTest, ListsFilterWhatConcernsThem)
{
    auto list = NewList(ListExplicit, "2330.TW,nobody,2317.TW");
    ASSERT_NE(list, nullptr);
    // An unknown id keeps its row, which is why 2317.TW is found at 2 and not at 1.
    EXPECT_EQ(list->GetCount(), 3);
    int index = -1;
    EXPECT_TRUE(list->FindSymbol("2317.tw", index));
    EXPECT_EQ(index, 2);

    std::int16_t taiwan = 1, hongKong = 7;
    auto mine = TickOf("2317.tw"), other = TickOf("1101.TW");
    // For a tick the result has the row in its high word and 1 in its low word: row 2 gives
    // 131073. A change of a whole exchange gives 1 and names its rows; row 1, the unknown id, is
    // not among them. RWS_InfoDataChange gives 1 without naming rows.
    struct {
        int kind;
        const void* payload;
        int result;
        std::vector<int> changed;
    } cases[] = {
        { RWS_SymbolTick, &mine, (2 << 16) + 1, { 2 } },
        { RWS_SymbolTick, &other, 0, {} },
        { RWS_ExchChange, &taiwan, 1, { 0, 2 } },
        { RWS_ExchChange, &hongKong, 0, {} },
        { RWS_InfoDataChange, &taiwan, 1, {} },
        { RWS_NewsTick, &taiwan, 0, {} },
    };
    for (auto& c : cases) {
        CArray<int> changed;
        EXPECT_EQ(list->FilterNotify({ c.kind, c.payload }, &changed), c.result) << "kind " << c.kind;
        EXPECT_EQ(std::vector<int>(changed.begin(), changed.end()), c.changed) << "kind " << c.kind;
    }
}

TEST_F(HubTest, UserListsAreEditedWithTheirHeadings)
{
    auto* lists = world.hub->GetSymbolListMgr();
    lists->AddSymbolList("mine", ListUser, "mine", "2330.TW,#Half,2317.TW,1101.TW");
    auto list = NewList(ListUser, "mine");
    ASSERT_NE(list, nullptr);
    ASSERT_EQ(list->GetCount(), 3);
    // A heading is no symbol and is not counted. Its section keeps the index of the first symbol
    // after it, here 1.
    ASSERT_EQ(list->GetSections().size(), 1u);
    EXPECT_EQ(list->GetSections()[0].first, 1);
    // The new symbol goes in after position 0 and before the heading, so the section now begins at
    // 2.
    EXPECT_TRUE(list->InsertSymbol("mine", 0, 0, "2412.TW", 0));
    EXPECT_EQ(list->GetIDsText(), "2330.TW,2412.TW,2317.TW,1101.TW");
    EXPECT_EQ(list->GetSections()[0].first, 2);
    // Positions come in pairs, with headings counted and without. The rows are 2330, 2412, #Half,
    // 2317, 1101, so the last one is 4 or 3. After the swap, 2317 is row 3 or symbol 2, and that
    // one is deleted.
    EXPECT_TRUE(list->SwapSymbols("mine", 0, 4, 0, 3));
    EXPECT_TRUE(list->DeleteSymbol("mine", 3, 2));
    EXPECT_EQ(list->GetIDsText(), "1101.TW,2412.TW,2330.TW");
    EXPECT_TRUE(list->IsCurrent());
    EXPECT_FALSE(list->DeleteSymbol("mine", 9, 2));
    // Replaces the stored list behind the open one, which then no longer counts as current. Edits
    // made through the open list itself leave it current.
    lists->AddSymbolList("mine", ListUser, "mine", "2330.TW");
    EXPECT_FALSE(list->IsCurrent());
}

TEST_F(HubTest, AStockIsFoundInAListByItsIdOnTheFormerBoard)
{
    auto list = NewList(ListExplicit, "2330.TW,2317.TE,1101.TW"); // 2317 is listed
    int index = -1;
    EXPECT_TRUE(list->FindSymbol("2317.TE", index));
    EXPECT_EQ(index, 1);
    // The list has 1101.TW, yet the .TE id leads to the same row. 2454 is there in neither form,
    // and an empty id matches nothing.
    EXPECT_TRUE(list->FindSymbol("1101.TE", index));
    EXPECT_EQ(index, 2);
    EXPECT_FALSE(list->FindSymbol("2454.TE", index));
    EXPECT_FALSE(list->FindSymbol("", index));
}

TEST_F(HubTest, AListThatIsGoneLeadsToTheDefaultOne)
{
    CListID id(ListUser, "gone");
    // The hub writes the id of the list it opened in its place back into id. A type it does not
    // know, such as 9 below, has no default and gives null.
    EXPECT_TRUE(world.hub->CreateStockList(&id));
    EXPECT_EQ(id.GetID(), "我的商品組合");
    CListID wrong(9, "");
    EXPECT_FALSE(world.hub->CreateStockList(&wrong));
    CListID group;
    ASSERT_TRUE(world.hub->SetFirstGroupListID(world.hub->GetSymbolListMgr(), &group));
    auto list = world.hub->CreateStockList(&group);
    ASSERT_TRUE(list);
    EXPECT_GT(list->GetCount(), 0);
    EXPECT_FALSE(list->GetName().IsEmpty());
    CString symbol;
    world.hub->GetFirstListSymbol(symbol, nullptr);
    EXPECT_FALSE(symbol.IsEmpty());
}

TEST_F(HubTest, ARankingTellsItsTimeOnceItHasCome)
{
    RwConnect(RwRealTime);
    auto ranking = NewList(ListSpecial, "L01,L0101");
    auto* list = dynamic_cast<CSpecialList*>(ranking.get());
    ASSERT_TRUE(list);
    CString title;
    list->GetTitle(title);
    EXPECT_EQ(title, "成交值前五十");
    RwGroupChange change { .kind = market::RankingGroups };
    CopyFixed(change.groupId, "L01");
    // Before this notification the title has no time. The 10:00 is the moment at which World holds
    // the market.
    list->FilterNotify({ RWS_GroupChange, &change });
    list->GetTitle(title);
    EXPECT_EQ(title, "成交值前五十 10:00");
}

TEST_F(HubTest, ASharedListAnswersForTheSymbolsOfItsOwn)
{
    CSharedSymbolList shared(NewList(ListExplicit, "2317.TW"));
    int index = -1;
    // The search ignores case, while the text keeps the spelling of the list.
    EXPECT_TRUE(shared.FindSymbol("2317.tw", index));
    EXPECT_EQ(shared.GetSymbolsText(), "2317.TW");
}

TEST_F(HubTest, ColumnSetsFallBackToTheDefault)
{
    auto titles = world.hub->CreateTitleList("gone");
    ASSERT_TRUE(titles);
    CString id;
    EXPECT_TRUE(world.hub->GetDefaultTitleId(id));
    EXPECT_EQ(titles->GetID(), id);
    EXPECT_GT(titles->GetCount(), 0);
    EXPECT_GT(titles->GetFieldID(2, 0), 0);
    // One past the last column gives 0 instead of a field.
    EXPECT_EQ(titles->GetFieldID(0, titles->GetCount()), 0);
    int isCycleChanged, areFieldsChanged;
    EXPECT_TRUE(titles->IsUpToDate(isCycleChanged, areFieldsChanged));
}

namespace {

class FakeMgrMsg : public CMgrMsg {
public:
    std::vector<CString> waiting;

protected:
    // Hands out the waiting texts once and leaves none, so whatever a later reader gets must come
    // from the lines the manager has kept.
    std::vector<CString> ReadTexts(int) override { return std::exchange(waiting, {}); }
};

}

TEST_F(HubTest, ReportLinesComeAgainForLateReaders)
{
    FakeMgrMsg messages;
    ASSERT_TRUE(messages.InitPos(world.host.GetWnd()));
    Receiver view;
    std::vector<int> counts;
    CMsgSymbol* shown = nullptr;
    view.onNotify = [&](UINT, int, LPARAM payload) {
        shown = reinterpret_cast<CMsgSymbol*>(payload);
        counts.push_back(shown->newCount);
    };
    messages.AddNotifyWnd(WM_TRADEMSG, view);
    messages.waiting = { "a", "b" };
    // The first AddRef reads two texts. The second finds none waiting, but the view is told of the
    // same two again, hence the counts 2 and 2.
    EXPECT_EQ(messages.AddRef("TS01", "1"), 1);
    EXPECT_EQ(messages.AddRef("TS01", "1"), 2);
    EXPECT_EQ(counts, (std::vector { 2, 2 }));

    std::vector<CString> weeks(500, "c");
    for (int day = 0; day < 3; ++day) {
        messages.waiting = weeks;
        messages.SendMessage(WM_TRADEMSG, TradeMsgNewLine, shown->subscription);
        EXPECT_EQ(counts.back(), 500);
    }
    EXPECT_EQ(shown->lines.GetSize(), 800); // the last batch, and what a list shows
    // In all 2 + 3 * 500 = 1502 lines came in; the 800 kept and the 702 dropped add up to that.
    EXPECT_EQ(shown->droppedCount, 702);
    // Forgets the three batches, so that the size at the end shows whether a further notification
    // came.
    counts.resize(2);
    messages.RemoveRef("TS01", "1");
    messages.RemoveRef("TS01", "1");
    // One more RemoveRef than there were AddRefs: the count stays at 0 and does not go below.
    EXPECT_EQ(messages.RemoveRef("TS01", "1"), 0);
    EXPECT_TRUE(shown->lines.IsEmpty()); // still there for orders that are shown
    messages.SendMessage(WM_TRADEMSG, TradeMsgNewLine, 0);
    EXPECT_EQ(counts.size(), 2u);
    messages.TermPre();
    messages.TermPos();
}
