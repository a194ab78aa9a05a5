/*
 * Checks the page of a single symbol: how it is opened, what it keeps over a restart, how linked
 * cells follow a typed code, and what it does when the market changes under it. Some tests reach
 * the page by typing or through menus; others write a page file around the text of WriteTab and
 * hand it to Start. Market time is set before Start. Two tests move it on while the quote line is
 * cut, so that the program meets the new state only when the line is back.
 */
#include "platform/file/file.h"
#include "platform/text/format.h"
#include "tests/e2e/harness/Terminal.h"

#include <chrono>
#include <cstring>
#include <gtest/gtest.h>

namespace {

const auto Menu = Class("CXTPPopupBar");
// More than one tab may carry this name, so only one that begins less than 50 pixels from the left
// edge counts.
const auto FirstWorkspace
    = Text("個股看盤").In(Class("CZoltFlatTabCtrl")).Where("first", [](auto& tab) { return tab.rect.left < 50; });

Match InPage(const std::string& text)
{
    return Text(text).In(Class("CTickPaneWnd"));
}

// A tab of a cell. It belongs to a group of cells that follow one symbol.
std::string WriteTab(int tab, const char* place, const char* list = "")
{
    // The callers put these tabs into pages of size 1000,1000, so 1,1,499,999 is the left half and
    // 501,1,999,999 the right. SyncID is 1 in each tab, which puts all cells written here into the
    // same group.
    return FormatText(R"(<Modes Index="%d"><Param Rect="%s" Mode="1" SyncID="1"/><Mode Index="1" Init="1")"
                      R"( ShowTitle="1" ShowGroupInfo="0" LockSymbol="0" Layout="2" Subchart="3" ShowTab="0")"
                      R"( Chart="1" YScale="1" Percent="5" YScaleL="0" YScaleU="0" YLabel="1" LineColor="1")"
                      R"( ShowBenchmark="1" ShowMaxMinPrice="1" Volume="2" VolumeScale="1" Ind="0")"
                      R"( WatchListID="%s" SymbolID="2330.TW"/></Modes>)",
        tab, place, list);
}

}

TEST(TickPage, OpensFromAListAndForATypedCodeAndKeepsItsTab)
{
    Terminal terminal;
    auto enter = [&](const std::string& code, const std::string& title) {
        terminal.Type(code);
        terminal.Press("Return");
        terminal.WaitFor(InPage(title));
    };
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("報價").In(Class("CEazyToolBar")), Command("產業一覽").In(Menu) });
    terminal.Click(Text("半導體").In(Class("CLinkViewWnd")));
    terminal.DoubleClick(Text("晶圓代工").In(Class("CQuoteGrid")));
    terminal.WaitFor(InPage("晶圓代工(2330)"));
    // The page came from a row of a list, so this key moves it to another symbol. Which one comes
    // isn't checked, only that the old title goes.
    terminal.Press("Next");
    terminal.WaitUntilGone(InPage("晶圓代工(2330)"));
    enter("2317", "電子代工(2317)");

    // The page of another workspace, which has changed earlier, is saved after this one.
    terminal.Click(Text("大盤看盤"));
    // This page has to end on another symbol than the first workspace, which was left at 2317. The
    // title awaited after the switch back can then only be that of the first workspace.
    enter("2317", "電子代工(2317)");
    enter("2330", "晶圓代工(2330)");
    terminal.Click(FirstWorkspace);
    terminal.WaitFor(InPage("電子代工(2317)"));
    terminal.Click(InPage("分價表"));
    terminal.WaitFor(Class("CTickPVHTableWnd"));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("看盤").In(Class("CEazyToolBar")), Command("個股看盤").In(Menu) });
    // No tab is clicked in this second run, so the price table can only be there because the page
    // was stored with it.
    terminal.WaitFor(Class("CTickPVHTableWnd"));

    terminal.DoubleClick(Class("CTickChartWnd"));
    terminal.WaitFor(Class("CInspector"));
    // The inspector is open by now, and a typed code must reach the page all the same.
    enter("2330", "晶圓代工(2330)");
}

TEST(TickPage, ASymbolTypedIntoATitleNamesTheTabsAndLeadsWhatIsLinked)
{
    // The left cell holds two tabs and the right cell one. They start with the same symbol and the
    // same group, so a code typed into one title has to move the other cell too.
    auto content = R"(<?xml version="1.0" encoding="UTF-8"?><Page Version="116" Active="0"><PageData Index="0")"
                   R"( Name="Tabs" Size="1000,1000" Active="0"><Cell Index="0" ModeNo="2" Active="0" RotateTime="3")"
                   R"( ShowTab="1" MultiSync="0">)"
        + WriteTab(0, "1,1,499,999") + WriteTab(1, "1,1,499,999")
        + R"(</Cell><Cell Index="1" ModeNo="1" Active="0" RotateTime="3" ShowTab="1">)" + WriteTab(0, "501,1,999,999")
        + "</Cell></PageData></Page>";
    const auto SymbolEdit = Class("CFAPSymbolComboBoxEditCtrl").In(Class("CTickPaneWnd"));
    Terminal terminal;
    auto page = terminal.GetFolder() + "/Tabs.qop";
    ASSERT_TRUE(WriteWholeFile(page, content));
    // The setting has to lie there before Start. It is written to the common data folder and to
    // that of the user demo.
    for (auto* folder : { "/User/Data", "/User/demo/Data" }) {
        auto settings = terminal.GetFolder() + folder;
        ASSERT_TRUE(CreateFolder(settings.c_str()));
        ASSERT_TRUE(WriteWholeFile(settings + "/SysParam.xml", "<SysParam SymbolToolBar='1'/>"));
    }
    terminal.Start({ page });
    terminal.SignIn();
    terminal.Hover(InPage("晶圓代工(2330)"));
    terminal.KeepPicture("title-before");
    terminal.WaitFor(SymbolEdit);
    terminal.Click(SymbolEdit);
    // Selects the old text, so that the typed code replaces it.
    terminal.Press("ctrl+a");
    terminal.Type("2317");
    terminal.Press("Return");
    terminal.WaitFor(InPage("電子代工(2317)"));
    // The code was typed into one title, yet the name must be found exactly twice, once for each
    // cell. A single find would mean that the linked cell has stayed behind.
    auto namesBoth = [&] { return Text("電子代工 商品盤勢").FindAll(terminal.Look()).size() == 2; };
    terminal.WaitUntil("the names of both cells", namesBoth);
    terminal.KeepPicture("title-after");
}

TEST(TickPage, FollowsARankingThatIsToldAsASymbol)
{
    constexpr int Watched = 6; // at the end, where the order changes most
    auto content = R"(<?xml version="1.0" encoding="UTF-8"?><Page Version="116" Active="0"><PageData Index="0")"
                   R"( Name="Ranking" Size="1000,1000" Active="0"><Cell Index="0" ModeNo="1" Active="0")"
                   R"( RotateTime="3" ShowTab="0">)"
        + WriteTab(0, "1,1,999,999", "3,L01,L0101") + "</Cell></PageData></Page>";
    Terminal terminal;
    terminal.SetEnvironment("QO_MARKET_RANKS", "symbols");
    terminal.SetMarketStart("20260105090200");
    auto page = terminal.GetFolder() + "/Ranking.qop";
    ASSERT_TRUE(WriteWholeFile(page, content));
    terminal.Start({ page });
    terminal.SignIn();
    terminal.WaitFor(InPage("晶圓代工(2330)"));
    // The first text with an opening bracket is taken for the title, such as the name followed by
    // (2330). The result is empty while there is none.
    auto getTitle = [&] {
        auto titles = TextWith("(").In(Class("CTickPaneWnd")).FindAll(terminal.Look());
        return titles.empty() ? std::string() : titles.front().text;
    };
    auto go = [&](const char* key) {
        auto last = getTitle();
        terminal.Press(key);
        // An empty title counts as not yet arrived, so the step ends only when a title other than
        // the last one stands there. Without this, a title could be read before the page has
        // moved.
        terminal.WaitUntil("the next symbol", [&] { return !getTitle().empty() && getTitle() != last; });
        return getTitle();
    };
    // Walks six places back and strings the titles together, then six forward, so that the next
    // reading begins where this one did. A change of order among the six gives a different string.
    auto readOrder = [&] {
        std::string order;
        for (int i = 0; i < Watched; ++i)
            order += go("Prior");
        for (int i = 0; i < Watched; ++i)
            go("Next");
        return order;
    };
    auto order = readOrder();
    auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3); // it is told once a minute
    // Each turn walks twelve steps. The loop ends with the first reading that differs, and after
    // three minutes the assertion leaves the test.
    while (readOrder() == order)
        ASSERT_LT(std::chrono::steady_clock::now(), end);
}

TEST(TickPage, IsMadeByTheWizard)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.BeginPage("商品盤勢");
    terminal.Click(Control(12324));
    terminal.Click(Control(1104));
    terminal.Click(Control(12325));
    terminal.WaitFor(Class("CTickChartWnd"));
}

TEST(TickPage, GoesAlongWhenItsStockIsListedAndComesBackWithIt)
{
    const auto chart = Class("CTickChartWnd");
    Terminal terminal;
    terminal.SetMarketStart("20260105103900");
    terminal.Start();
    terminal.SignIn();
    terminal.Type("6999.TE"); // an emerging stock until 10:40
    terminal.Press("Return");
    terminal.WaitFor(Text("15").In(chart)); // when it stops trading
    // The line is cut at about 10:39 and comes back at 10:45, so the change at 10:40 happens
    // unseen. The chart must then turn to the hours of the listed stock, which end at 13:30.
    terminal.CutQuoteLine();
    terminal.MoveMarketOn("20260105104500");
    terminal.CutQuoteLine(false);
    terminal.WaitFor(Text("13:30").In(chart));
    EXPECT_EQ(terminal.Quit(), 0);

    // By this time the stock is already listed, and no code is typed. The symbol kept from the
    // last run has to lead to the listed stock by itself.
    terminal.SetMarketStart("20260105110000");
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("13:30").In(chart));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(TickPage, ItsNewsReachADayThatALostLineHasHidden)
{
    auto tab = WriteTab(0, "1,1,999,999");
    // Both texts must stand in WriteTab exactly as written here: find gives npos for a missing
    // one, and replace would then throw.
    for (auto [from, to] : { std::pair("Subchart=\"3\"", "Subchart=\"9\""), { "2330.TW", "2008.TW" } })
        tab.replace(tab.find(from), std::strlen(from), to);
    Terminal terminal;
    auto page = terminal.GetFolder() + "/News.qop";
    WriteWholeFile(page,
        R"(<?xml version="1.0" encoding="UTF-8"?><Page Version="116" Active="0"><PageData Index="0")"
        R"( Name="News" Size="1000,1000" Active="0"><Cell Index="0" ModeNo="1" Active="0")"
        R"( RotateTime="3" ShowTab="1">)"
            + tab + "</Cell></PageData></Page>");
    terminal.SetMarketStart("20260109150000"); // a Friday
    terminal.Start({ page });
    terminal.SignIn();
    terminal.WaitFor(Class("CTickNewsWnd"));
    // The line is away from Friday 15:00 until Saturday 20:00, so the item of 01/10 16:20 falls
    // into the gap and can't have come in as it happened.
    terminal.CutQuoteLine();
    terminal.MoveMarketOn("20260110200000");
    terminal.CutQuoteLine(false);
    terminal.WaitFor(TextWith("01/10 16:20").In(Class("CTickNewsWnd")));
    EXPECT_EQ(terminal.Quit(), 0);
}
