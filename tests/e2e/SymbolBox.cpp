/*
 * Types into the symbol box and watches where it leads: codes with a star choose a kind of pane or
 * a workspace, while a symbol typed over a list opens that symbol's page. Settings, lists and the
 * page file are written into the terminal's folder before it starts, because it reads them from
 * there. The second test builds its own page of three equal lists, so that linked and separate
 * panes can be compared side by side.
 */
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

// The user's list three times, side by side; the first two panes are one group.
std::string MakePage()
{
    // The cells differ only in index, place and group. ListID names the list Mine, which the test
    // writes to SymbolList.xml; the two have to agree.
    auto cell = [](const std::string& index, const std::string& rect, const std::string& group) {
        return "<Cell Index='" + index + "' ModeNo='1' Active='0'><Modes Index='0'><Param Rect='" + rect
            + "' Mode='4' SyncID='" + group
            + "'/><Mode Index='4' Init='1' ShowTitle='0' LockSymbol='0' LockGroup='0' Column='1' CycleMode='0' "
              "CycleTime='3' SortColumn='-1' Ascending='0' ListID='1,Mine'/></Modes></Cell>";
    };
    // The places divide a page of 1000 by 1000 into three columns, 1 to 329, 331 to 659 and 661 to
    // 999. The first two share group 1; the third has -1 and stays on its own.
    return "<Page Version='116'><PageData Index='0' Active='0' Size='1000,1000'>" + cell("0", "1,1,329,999", "1")
        + cell("1", "331,1,659,999", "1") + cell("2", "661,1,999,999", "-1") + "</PageData></Page>";
}

// Sorts its own copy, so results can be compared with a list of codes by position on the screen,
// whatever order the search returns.
std::vector<Seen> FromLeftToRight(std::vector<Seen> things)
{
    std::ranges::sort(things, {}, [](auto& seen) { return seen.rect.left; });
    return things;
}

}

TEST(SymbolBox, CodesChooseTheWorkspaceAndTheKindOfPane)
{
    Terminal terminal;
    // Written both to the folder without a user and to that of demo, so the setting holds before
    // and after the login.
    for (auto* folder : { "/User/Data", "/User/demo/Data" }) {
        std::filesystem::create_directories(terminal.GetFolder() + folder);
        std::ofstream(terminal.GetFolder() + folder + "/SysParam.xml") << "<SysParam KeyBoardType='0'/>";
    }
    auto newPage = Class("CChildFrame").Reading("未命名1");
    auto enter = [&](const std::string& text) {
        terminal.Type(text);
        terminal.Press("Return");
    };
    terminal.Start();
    terminal.SignIn();
    terminal.Click(Command("開啟新頁"));
    terminal.Click(Control(1).Reading("確定"));
    terminal.WaitFor(Class("CUnassignedPaneWnd").Focused());
    enter("*24");
    terminal.WaitFor(Class("CQuotePaneWnd"));
    // The box must have let go of the old code first, or the next one would be typed behind it.
    terminal.WaitUntilGone(Class("CFAPSymbolComboBoxEditCtrl").Reading("*24"));
    // Only one digit shorter than the code before, yet it changes the workspace: the new page goes
    // out of sight, and *1 brings it back.
    enter("*2");
    terminal.WaitUntilGone(newPage);
    enter("*1");
    terminal.WaitFor(newPage);
}

TEST(SymbolBox, OpensThePageOfASymbolThatIsTypedOverAList)
{
    Terminal terminal;
    auto folder = terminal.GetFolder() + "/User/demo/Data";
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/SymbolList.xml")
        << "<SymbolList Default='0'><List ID='Mine' Name='Mine' Value='TSE.TW,2330.TW,2317.TW,0700.HK'/></SymbolList>";
    auto file = terminal.GetFolder() + "/group.qop";
    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // before the program opens it.
    std::ofstream(file) << MakePage();
    auto grid = Class("CQuoteGrid");
    auto waitForCursors = [&](const std::vector<std::string>& codes) {
        terminal.WaitUntil("cursors on " + testing::PrintToString(codes), [&] {
            // One look serves both cursors and rows, so their positions belong to the same moment.
            // The number of cursors must equal the number of codes, and each must stand less than
            // 5 from the height of its code: centres at 120 and 123 match, 120 and 125 do not. The
            // first row found is enough, since the three lists have the same rows at the same
            // heights.
            auto sight = terminal.Look();
            auto cursors = FromLeftToRight(Text(">>").In(grid).FindAll(sight));
            return std::ranges::equal(cursors, codes, [&](auto& cursor, auto& code) {
                auto rows = Text(code).In(grid).FindAll(sight);
                return !rows.empty() && std::abs(rows[0].rect.CenterPoint().y - cursor.rect.CenterPoint().y) < 5;
            });
        });
    };
    terminal.Start({ file });
    terminal.SignIn();
    waitForCursors({ "TSE.TW", "TSE.TW", "TSE.TW" });

    // Two steps lead from TSE.TW past 2330.TW to 2317.TW. The second pane follows as a member of
    // the group, and the third stays where it was.
    terminal.Press("Down Down");
    waitForCursors({ "2317.TW", "2317.TW", "TSE.TW" });

    // The code is typed in two parts, so that the list of suggestions is seen for an unfinished
    // code before Return takes the whole one.
    terminal.Type("231");
    terminal.WaitFor(TextWith("電子代工").In(Class("CSymbolComboBoxList")));
    terminal.Type("7");
    terminal.Press("Return");
    terminal.WaitFor(Text("電子代工(2317)").In(Class("CTickPaneWnd")));

    terminal.Type("linglian"); // a stock of the United States
    terminal.Click(Text("FIM.US").In(Class("CSymbolComboBoxList")));
    terminal.WaitFor(Text("Linglian Inc.(FIM.US)").In(Class("CTickPaneWnd")));
    terminal.Choose({ Command("個股"), Command("公司速覽") });
    terminal.WaitFor(Text("Linglian Inc.(FIM.US)").In(Class("CF10ProfileView")));
    terminal.KeepPicture("symbol-foreign-company");
    EXPECT_EQ(terminal.Quit(), 0);
}
