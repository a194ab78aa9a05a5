/*
 * Tests the alert grid inside a real page: alerts are told through the alert data, and the tests
 * look at row counts, drawn texts and the menu's symbol. The fixture tells one alert, "old" of
 * 2330.TW, before any grid exists, so row counts in these tests start from one. Open then shows a
 * monitor page and finds the grid in it. Since hits reach the grid only after a delay, a test must
 * go through WaitForRows before it looks at rows.
 */
#include "alerts/monitor/alertgrid/AlertGrid.h"

#include "alerts/monitor/alertgrid/AlertCells.h"
#include "alerts/monitor/MonitorColumns.h"
#include "alerts/monitor/RIRModeData.h"
#include "alerts/monitor/RIRPaneWnd.h"
#include "demo/testing/TestDealing.h"
#include "pages/pane/tests/PageWorld.h"
#include "platform/testing/drawn.h"
#include "platform/win/hand.h"

namespace {

constexpr const char* OwnAlerts = "一般警示";

// A monitor of alerts, the last one of them old when it is opened.
class AlertGridTest : public testing::Test {
protected:
    AlertGridTest()
    {
        InitWVSymbolAlertData(world.owner->GetAlertMgrInterface());
        Tell("2330.TW", "old");
    }
    ~AlertGridTest() override
    {
        // The frame goes first, because the grid in it listens to the alert data that is ended
        // next.
        world.frame.DestroyWindow();
        FinitWVSymbolAlertData();
    }
    static AlertHit Make(const char* symbol, const char* name, int direction = 0, const char* source = OwnAlerts)
    {
        // Each call makes an object of its own, so two alerts with equal values are still two
        // hits. The price of 1010 against 1000 makes it a rise unless a test changes it.
        auto hit = std::make_shared<WVSymbolAlertCenterDataItem>();
        hit->triggerDate = 20260105;
        hit->triggerTime = 93005;
        hit->symbol = symbol;
        hit->alertName = name;
        hit->source = source;
        hit->direction = direction;
        hit->price = 1010;
        hit->preClose = 1000;
        hit->bid = 999999999;
        return hit;
    }
    template <class... Values> static void Tell(Values... values) { AddPushedAlertHit(Make(values...)); }
    CAlertGrid& Open(const CString& settings = {})
    {
        EXPECT_TRUE(world.Show({ { { world.Tab(
            ModeMonitor, "Init='1' UIType='1' MarqueeData='3' AlertCheckField='2,3,4,8,-1,-2,-8,' " + settings) } } }));
        grid = dynamic_cast<CAlertGrid*>(Pane().GetWindow(GW_CHILD));
        // The grid need not be the first child of the pane, so the others are searched until the
        // cast succeeds.
        for (auto* child = Pane().GetWindow(GW_CHILD); child && !grid; child = child->GetWindow(GW_HWNDNEXT))
            grid = dynamic_cast<CAlertGrid*>(child);
        return *grid;
    }
    RIRPaneWnd& Pane() { return *world.Pane<RIRPaneWnd>(); }
    bool WaitForRows(int count)
    {
        // Pumps messages while it waits, as the grid takes over new hits on its own thread and not
        // when they are told.
        return world.app.PumpUntil([&] { return grid->GetRowCount() == count; });
    }

    PageWorld world;
    TestDealing dealing;
    CAlertGrid* grid = nullptr;
};

}

TEST_F(AlertGridTest, ShowsOldAndNewAlertsOnceEach)
{
    for (int number = 0; number < 20; ++number)
        Tell("2317.TW", "before");
    auto& alerts = Open();
    for (int number = 0; number < 20; ++number)
        Tell("2317.TW", "after", AlertBull);
    Tell("2454.TW", "no", 0, "elsewhere");
    // One old alert, 20 told before opening and 20 after it make 41. The one from "elsewhere" is
    // left out, as its source is not among those shown.
    ASSERT_TRUE(WaitForRows(41));
    EXPECT_TRUE(ShowsText(alerts, "09:30:05"));
    EXPECT_TRUE(ShowsText(alerts, "after"));
    EXPECT_TRUE(ShowsText(alerts, "市價"));
    EXPECT_TRUE(ShowsText(alerts, "40")); // alerts of the symbol

    Pane().SendMessage(WM_COMMAND, AlertsBySymbol);
    // The 41 alerts belong to two symbols. No sorting is set, so they stand in the order of their
    // ids and not of their times.
    EXPECT_EQ(alerts.GetRowCount(), 2);
    EXPECT_EQ(alerts.GetSymbols(), (std::vector<CString> { "2317.TW", "2330.TW" }));
    EXPECT_EQ(Pane().GetSettings()->SortField, MonitorBySymbol);

    LogoutWVSymbolAlertData(); // as at the beginning of a day
    EXPECT_TRUE(WaitForRows(0));
    Tell("2330.TW", "new");
    EXPECT_TRUE(WaitForRows(1));
}

TEST_F(AlertGridTest, ShowsWhatStrategiesFoundBeforeTheLoginOnce)
{
    Open();
    ASSERT_TRUE(WaitForRows(1));
    LogoutWVSymbolAlertData();
    ASSERT_TRUE(WaitForRows(0));
    // These two come as history and not as pushed alerts, which lets the test send one of them by
    // both ways.
    InitWVSymbolAlertData(world.owner->GetAlertMgrInterface(), { Make("2330.TW", "a"), Make("2317.TW", "a") });
    ASSERT_TRUE(WaitForRows(2));
    for (auto* name : { "a", "b" }) // the first one was still on its way
        Tell("2317.TW", name);
    // "a" of 2317.TW is already in the history and adds no row; "b" is new, so two rows become
    // three. The count of the symbol is 2 for the same reason.
    EXPECT_TRUE(WaitForRows(3));
    EXPECT_EQ(GetIWVSymbolAlertData()->GetTriggerCount("2317.TW"), 2);
    // The line was cut for a while.
    InitWVSymbolAlertData(world.owner->GetAlertMgrInterface(), { Make("2317.TW", "b"), Make("2454.TW", "c") });
    // The second history repeats "b", which is known, and brings "c": three rows become four.
    EXPECT_TRUE(WaitForRows(4));
}

TEST_F(AlertGridTest, AFallHasATriangleOrASign)
{
    // A copy that can be changed, made before the alert is told. 985 against a close of 1000 is a
    // fall of 15.
    auto fall = std::make_shared<WVSymbolAlertCenterDataItem>(*Make("2317.TW", "fall"));
    fall->price = 985;
    AddPushedAlertHit(fall);
    for (auto hasTriangle : { true, false }) {
        auto& alerts = Open(hasTriangle ? "" : "ShowUpDownSymbol='0'");
        ASSERT_TRUE(WaitForRows(2));
        // The text must match as a whole, or "15.00" would also be found in "-15.00". The old
        // alert rose by 10, so it can't supply either text.
        EXPECT_EQ(ShowsText(alerts, "15.00"), hasTriangle);
        EXPECT_EQ(ShowsText(alerts, "-15.00"), !hasTriangle);
    }
    EXPECT_EQ(FindText(*grid, OwnAlerts)->color, RGB(36, 131, 243));
}

TEST_F(AlertGridTest, ThePeriodsVolumeIsInLotsUnlessTheStockIsEmerging)
{
    auto hit = *Make("2330.TW", "volume");
    hit.periodText = "1分";
    hit.periodVol = 25000;
    // The same volume of 25000 shares is 25 lots of 1000 for the first stock and stays 25000 for
    // the emerging one.
    for (auto& [id, text] : { std::pair(CString("2330.TW"), "25"), { TestDealing::EmergingStock(), "25000" } }) {
        MatchSymbol symbol(id);
        EXPECT_EQ((AlertCellMaker { symbol, hit }.Format(ColumnPeriodVolume).text), text) << id;
    }
}

TEST_F(AlertGridTest, FiltersByWhatIsDoubleClicked)
{
    auto& alerts = Open("SortField='1'");
    Tell("2317.TW", "other");
    ASSERT_TRUE(WaitForRows(2));
    auto place = FindText(alerts, "other")->rect.CenterPoint();
    NoteLook();
    alerts.SendMessage(WM_LBUTTONDOWN, 0, MAKELPARAM(place.x, place.y));
    // Comes between the two clicks, so the second one may land on another row. The filter has to
    // follow the alert that was under the first.
    Tell("1101.TW", "between"); // moves the rows
    ASSERT_TRUE(WaitForRows(3));
    alerts.SendMessage(WM_LBUTTONDBLCLK, 0, MAKELPARAM(place.x, place.y));
    EXPECT_EQ(alerts.GetRowCount(), 1);
    EXPECT_TRUE(ShowsText(alerts, "other"));
}

TEST_F(AlertGridTest, ARightClickMeansTheStockThatWasSeenThere)
{
    auto& alerts = Open();
    ASSERT_TRUE(WaitForRows(1));
    alerts.UpdateWindow();
    auto place = FindText(alerts, "old")->rect.CenterPoint();
    NoteLook();
    Tell("2317.TW", "new");
    ASSERT_TRUE(WaitForRows(2));
    alerts.UpdateWindow();
    // Makes sure that the new row really lies under the mouse now; otherwise the right click would
    // prove nothing.
    EXPECT_TRUE(FindText(alerts, "new")->rect.PtInRect(place));
    world.user.isHurried = true;
    world.frame.Then([] { menu_tracker::CloseAll(); });
    world.user.RightClick(alerts, place);
    // The mouse hasn't moved since "old" was seen there, so the menu is for its stock and not for
    // that of the row which slid in.
    EXPECT_EQ(world.frame.menuSymbol, "2330.TW");

    // Hiding the page ends what was seen before: once it is back, the row now under the mouse
    // counts.
    world.View()->ShowWindow(SW_HIDE);
    Tell("2454.TW", "newest");
    ASSERT_TRUE(WaitForRows(3));
    world.View()->ShowWindow(SW_SHOW);
    world.app.Pump();
    EXPECT_TRUE(FindText(alerts, "newest")->rect.PtInRect(place));
    world.frame.Then([] { menu_tracker::CloseAll(); });
    world.user.RightClick(alerts, place);
    EXPECT_EQ(world.frame.menuSymbol, "2454.TW") << "the others were there before the page was hidden";
}

TEST_F(AlertGridTest, SortsByAHeading)
{
    auto& alerts = Open("SortField='1'");
    Tell("2317.TW", "other");
    ASSERT_TRUE(WaitForRows(2));
    std::string order;
    for (int click = 0; click < 4; ++click) {
        auto place = FindText(alerts, "警示名稱")->rect.CenterPoint();
        for (auto message : { WM_LBUTTONDOWN, WM_LBUTTONUP })
            alerts.SendMessage(message, 0, MAKELPARAM(place.x, place.y));
        order += alerts.GetSymbols().front().Std().substr(0, 4) + " ";
    }
    // "other" of 2317.TW sorts after "old" of 2330.TW, so the first click sorts descending and the
    // second ascending. With two states only, the fourth would give 2330; the third click leads to
    // a state in between, whose front is 2317, as it is in the order of ids.
    EXPECT_EQ(order, "2317 2330 2317 2317 ");
}

TEST_F(AlertGridTest, LeavesAUserWhoHasScrolledWhereHeIs)
{
    for (int number = 0; number < 60; ++number)
        Tell("2317.TW", FormatText("number %d", number).c_str());
    auto& alerts = Open();
    ASSERT_TRUE(WaitForRows(61));
    Pane().SendMessage(WM_VSCROLL, SB_PAGEDOWN);
    auto top = [&] {
        auto texts = DrawnTexts(alerts);
        // Leaves only the alert names of the form used here, so that headings and other columns
        // can't pass for the top row.
        std::erase_if(texts, [](auto& text) { return text.text.Left(6) != "number"; });
        return std::ranges::min(texts, {}, [](auto& text) { return text.rect.top; }).text;
    };
    auto seen = top();
    // Proves that the page did scroll, without which the next check would say little.
    EXPECT_NE(seen, "number 59");
    for (int number = 60; number < 80; ++number)
        Tell("2330.TW", FormatText("number %d", number).c_str());
    ASSERT_TRUE(WaitForRows(81));
    // Twenty rows came in above, yet the same alert is on top: the first row has moved along with
    // them.
    EXPECT_EQ(top(), seen);
    // The position is in the high word, here 0, so this scrolls to the very top, where the newest
    // alert stands.
    Pane().SendMessage(WM_VSCROLL, SB_THUMBPOSITION);
    EXPECT_EQ(top(), "number 79");
}
