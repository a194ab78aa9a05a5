/*
 * Checks the rates and the bills selection first as plain values and then inside real pages. The
 * fixture at the end prepares a simulated market and a module configuration, and its Open shows
 * the module behind an address and pumps the messages, so that the tests meet windows already
 * filled. They then advance the market, scroll or choose, and read the outcome from cell texts,
 * cell places and the navigation record.
 */
#include "pages/NavMgr.h"
#include "pages/XmlConfigMgr.h"
#include "panes/tick/modules/FXTableBuf.h"
#include "panes/tick/modules/FXTableWnd.h"
#include "panes/tick/modules/TickTSBaseModuleWnd.h"
#include "panes/tick/tables/TickTSModuleWnd.h"
#include "panes/tick/tests/TickWorld.h"

TEST(GetMidQuote, TakesThePreviousCloseForAMissingSide)
{
    // With a bid of 0, an ask of 34 and a close of 30 the close stands in for the bid: (30 + 34) /
    // 2 = 32. If the close is 0 too, the ask is used alone, and with nothing at all there is no
    // mid.
    struct {
        double bid, ask, previousClose;
        std::optional<double> mid;
    } cases[] = { { 32, 34, 30, 33 }, { 0, 0, 30, 30 }, { 0, 34, 30, 32 }, { 0, 30, 0, 30 }, { 0, 0, 0, {} } };
    for (auto& each : cases)
        EXPECT_EQ(GetMidQuote(each.bid, each.ask, each.previousClose), each.mid) << each.bid << ", " << each.ask;
}

TEST(FXTableBuf, CrossesRatesThroughTheDollarAndMarksChanges)
{
    CFXTableBuf rates;
    rates.Build({ { true, 32.15 }, { true, 150 }, { false, 1.085 }, { true, {} } });
    // Row 1 and column 2 hold 150 / 32.15 = 4.6656, the reverse 32.15 / 150 = 0.2143. The third
    // quote is in dollars for a unit, so a dollar is worth 1 / 1.085 = 0.9217 of it. The fourth
    // has no mid, which leaves dashes.
    struct {
        CFXTableBuf::Place place;
        const char* text;
    } cases[] = { { { 0, 1 }, "32.1500" }, { { 1, 0 }, "0.0311" }, { { 0, 3 }, "0.9217" }, { { 3, 0 }, "1.0850" },
        { { 1, 2 }, "4.6656" }, { { 2, 1 }, "0.2143" }, { { 2, 2 }, "1.0000" }, { { 0, 4 }, "--" },
        { { 4, 1 }, "--" } };
    for (auto& [place, text] : cases)
        EXPECT_EQ(rates.GetText(place), text) << place.row << ", " << place.column;

    constexpr int Now = 1000;
    // To four decimals this is still 32.1500, and an unchanged text earns no mark.
    rates.UpdateCurrency(1, 32.150001, Now);
    EXPECT_FALSE(rates.IsMarked({ 0, 1 }));
    rates.UpdateCurrency(1, 32.5, Now);
    EXPECT_TRUE(rates.IsMarked({ 0, 1 }) && rates.IsMarked({ 1, 0 }) && rates.IsMarked({ 1, 2 }));
    // A cell between two other currencies does not depend on the one that moved.
    EXPECT_FALSE(rates.IsMarked({ 2, 3 }));
    // A mark set in second 1000 is still there in 1002 and goes in 1003.
    EXPECT_TRUE(rates.ClearMarks(Now + 2).empty());
    EXPECT_FALSE(rates.ClearMarks(Now + 3).empty());
    EXPECT_FALSE(rates.IsMarked({ 0, 1 }));
}

TEST(ChequeSelection, SaysWhatIsWrong)
{
    EXPECT_EQ(ChequeSelection::Parse("7,14-1,2-3")->GetText(), "7,14-1,2-3");
    // An empty part in the middle is refused.
    EXPECT_FALSE(ChequeSelection::Parse("7,14--3"));
    // A fault of 0 means that the selection can be used. A blank inside the first part counts like
    // a missing one, and when the second and third are both empty, the second is reported.
    struct {
        ChequeSelection selection;
        UINT fault;
    } cases[] = { { { "10,1,30", "1", "1" }, 0 }, { { "", "1", "1" }, 60311 }, { { "1 0", "1", "1" }, 60311 },
        { { "10", "", "" }, 60309 }, { { "10", "1", "" }, 60310 } };
    for (auto& [selection, fault] : cases)
        EXPECT_EQ(selection.FindFault(), fault) << selection.GetText();
}

namespace {

struct Modules : testing::Test, PageWorld {
    Modules()
    {
        RwConnect(RwRealTime);
        TickWorld::Market().Seek(market::DateOf(TickWorld::Market().Now()), 100000);
        configuration.Reload();
        // The configuration must be in place before a page is opened, as the table looks up its
        // module map on creation. The destructor withdraws it, since it is a member and ends with
        // the fixture.
        Services().Set(&configuration);
    }
    ~Modules() override { Services().Set(static_cast<CXmlConfigMgr*>(nullptr)); }

    CChildViewWnd& Open(const CString& address)
    {
        EXPECT_TRUE(Show({ { { Tab(ModeUnassigned) } } }) && document.OnOpenDocument(address));
        frame.GetActiveDocView()->OnInitialUpdate();
        app.Pump();
        return *document.GetContentWnd();
    }

    CXmlConfigMgr configuration;
};

}

TEST_F(Modules, TheCrossRatesFollowTheMarketAndScroll)
{
    auto& view = Open("module://6?1102");
    auto& table = *dynamic_cast<CFXTableWnd*>(view.GetWindow(GW_CHILD));
    // The dollar and the eleven currencies of the map.
    ASSERT_EQ(table.GetRates().GetOrder(), 12);
    EXPECT_TRUE(ShowsText(table, "美元") && ShowsText(table, table.GetRates().GetText({ 0, 1 })));
    auto before = table.GetRates().GetText({ 0, 2 });
    TickWorld::Market().Advance(600'000);
    app.Pump();
    EXPECT_NE(table.GetRates().GetText({ 0, 2 }), before);
    TickWorld::SavePictureOf(view, "cross-rates");

    // In a window this small the rows no longer all fit, so that there is something to scroll.
    view.MoveWindow(0, 0, 400, 300);
    app.Pump();
    auto corner = table.GetCellRect({ 3, 3 });
    table.SendMessage(WM_VSCROLL, SB_LINEDOWN);
    // One line down puts row 4 where row 3 was, while the header row keeps its place.
    EXPECT_EQ(table.GetCellRect({ 4, 3 }).top, corner.top);
    EXPECT_EQ(table.GetCellRect({ -1, 3 }).top, table.GetCellRect({ -1, -1 }).top);
}

TEST_F(Modules, TheBillsPageFiltersTheTradesBelowIt)
{
    auto& view = static_cast<CTickTSBaseModuleWnd&>(Open("module://19?BILL.TW|1"));
    auto& page = *dynamic_cast<CTickPaneTSModuleWnd*>(view.GetDlgItem(9290));
    auto& choice = *dynamic_cast<RIRChequeRateDetailHtmlWnd*>(view.GetDlgItem(1000));
    ASSERT_TRUE(page.GetTradeList());
    EXPECT_EQ(view.GetModuleParam(), "63&0");
    TickWorld::SavePictureOf(view, "bills");
    // The new choice has to reach the trades' parameter at once and the navigation record as well,
    // which is checked below.
    choice.SetQueryRangeDetail("10,1,30", "1,2", "2,1");
    EXPECT_EQ(view.GetModuleParam(), "6&2");
    CString text;
    choice.GetQueryRangeDetail({}, {}, {}, text);
    EXPECT_EQ(text, "10,1,30-1,2-2,1");
    EXPECT_EQ(document.GetNavMgr()->GetCurrentRecord()->link.GetTarget(), "6&2");

    // Opening the page again from the record brings back the deal type 2 alone. The rest is as on
    // a first opening: 63 stands before the "&" again, and the ranges chosen above are gone.
    frame.GetActiveDocView()->OnInitialUpdate();
    auto& again = *document.GetContentWnd();
    EXPECT_EQ(again.GetModuleParam(), "63&2");
    dynamic_cast<RIRChequeRateDetailHtmlWnd*>(again.GetDlgItem(1000))->GetQueryRangeDetail({}, {}, {}, text);
    EXPECT_EQ(text, "10,1,180-1,2,3,4,5-2,1");
}
