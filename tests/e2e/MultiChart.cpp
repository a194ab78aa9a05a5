/*
 * Drives the terminal through its windows to check the page that shows many charts at once. The
 * first test pages forward and back by keyboard, cuts the page to one row in its settings dialog
 * and starts the terminal again to see that the setting was kept. The second writes page files of
 * its own, opens the terminal with them and waits until the names on the charts come in another
 * order. Targets are found by window class, text or control number.
 */
#include "platform/file/file.h"
#include "platform/text/format.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>
#include <regex>

namespace {

constexpr int PaneSettings = 6115, RowsBox = 1123;

const auto Menu = Class("CXTPPopupBar");
const auto Charts = Class("CMultiChartBase");

}

TEST(MultiChart, IsPagedThroughOnTheDeliveredPageAndKeepsItsSettings)
{
    Terminal terminal;
    auto openPage = [&] {
        terminal.Start();
        terminal.SignIn();
        terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("多圖比較").In(Menu) });
    };
    openPage();
    terminal.WaitFor(Text("電子類指數").In(Charts));
    terminal.Click(Charts);
    terminal.Press("Next");
    // The text has to go before the way back is tried. Without this wait, the one after "Prior"
    // could be met by the first page still standing there, and paging would go untested.
    terminal.WaitUntilGone(Text("電子類指數").In(Charts));
    terminal.Press("Prior");
    terminal.WaitFor(Text("電子類指數").In(Charts));

    auto sheet = Window("多圖比較設定");
    terminal.RightClick(Charts);
    terminal.Click(Command(PaneSettings).In(Menu));
    terminal.DoubleClick(Control(RowsBox).In(sheet)); // selects the number
    terminal.Type("1");
    terminal.Click(Control(IDOK).In(sheet));
    // With one row there is no room for this chart, so its going shows that the dialog's number
    // has reached the page before the terminal quits.
    terminal.WaitUntilGone(Text("機械指數").In(Charts));
    EXPECT_EQ(terminal.Quit(), 0);

    // The text that is expected is awaited first. The check for the missing one would pass on a
    // page that has not drawn anything yet.
    openPage();
    terminal.WaitFor(Text("電子類指數").In(Charts));
    EXPECT_FALSE(terminal.Shows(Text("機械指數").In(Charts))) << "one row";
    EXPECT_EQ(terminal.Quit(), 0);
}

// Not every service tells that a group has changed.
TEST(MultiChart, ARankingThatIsToldAsASymbolMovesTheChartsOfAllPages)
{
    // Three places are filled in: rules of the whole page before the cell, the cell's mode number,
    // and settings inside its mode. An unused place gets an empty text, so one frame serves both
    // kinds of page.
    constexpr auto File = R"(<?xml version="1.0" encoding="UTF-8"?><Page Version="116" Active="0"><PageData Index="0")"
                          R"( Name="Ranking" Size="1000,1000" Active="0">%s<Cell Index="0" ModeNo="1" Active="0")"
                          R"( RotateTime="3" ShowTab="0"><Modes Index="0"><Param Rect="1,1,999,999" Mode="%d")"
                          R"( SyncID="-1"/>%s</Modes></Cell></PageData></Page>)";
    constexpr auto Split = R"(<PageRule Content="SplitPage" SplitData="&lt;data SymbolCount=&quot;9&quot;)"
                           R"( SubChart1=&quot;1&quot; SubChart2=&quot;1&quot; FontSize=&quot;14&quot;)"
                           R"( TextFontFace=&quot;Arial&quot; DigitFontFace=&quot;Arial&quot;)"
                           R"( WatchListID=&quot;3,L01,L0101&quot; BaseSymbolIndex=&quot;36&quot;/>"/>)";
    constexpr auto Grid = R"(<Mode Index="12" Init="1" LockSymbol="0" Col="5" Row="5" VolChart="1" CycleMode="0")"
                          R"( CycleTime="5" LineWidth="2" UseUserList="0" ListID="3,L01,L0101"/>)";
    Terminal terminal;
    terminal.SetEnvironment("QO_MARKET_RANKS", "symbols");
    terminal.SetMarketStart("20260105090230"); // the order changes with each minute
    auto page = terminal.GetFolder() + "/Ranking.qop";
    auto listNames = [&] {
        // Takes a run of characters outside printable ASCII, with an optional number in brackets
        // behind it. "電子類指數" and "電子類指數(12)" match, while "12.5" does not, so prices that change
        // do not count as another order.
        static const std::regex Name("[^ -~]+(\\([0-9]+\\))?");
        std::vector<std::string> names;
        for (auto& seen : terminal.Look()) {
            if (seen.kind == Seen::Text && std::regex_match(seen.text, Name))
                names.push_back(seen.text);
        }
        return names;
    };
    // The ranking is shown in two forms: mode 12 with its list inside the mode, then mode 0 with
    // the list in a rule of the page.
    for (auto& content : { FormatText(File, "", 12, Grid), FormatText(File, Split, 0, "") }) {
        ASSERT_TRUE(WriteWholeFile(page, content));
        terminal.Start({ page });
        terminal.SignIn();
        std::vector<std::string> before;
        terminal.WaitUntil("the charts", [&] {
            // The exchange stores the new list and hands back the one from the look before. The
            // wait ends when two looks in a row agree on at least ten names, so a page that is
            // still filling is not taken for the first order.
            auto last = std::exchange(before, listNames());
            return before.size() > 9 && before == last;
        });
        terminal.KeepPicture("ranking-before");
        terminal.WaitUntil("another order", [&] { return listNames() != before; });
        terminal.KeepPicture("ranking-after");
        EXPECT_EQ(terminal.Quit(), 0);
    }
}
