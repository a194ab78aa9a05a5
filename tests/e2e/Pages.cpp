/*
 * Checks that the pages a user arranges are kept, whether the terminal is closed, ended by the
 * system, killed or loses its display. A fixture gives the tests the steps they share: start and
 * sign in, choose from the menu of a page tab, count cells and enter a name. Most tests change a
 * page, end the program in some way and start it again in the same folder. Screen and files are
 * both examined, as unsaved copies, page files and the parameters that name them must agree.
 */
#include "pages/PageCommands.h"
#include "platform/file/file.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <csignal>
#include <filesystem>
#include <gtest/gtest.h>

using namespace page_command;

namespace {

constexpr int NameEdit = 1121, PageTree = 1315;

const auto Cell = Class("CPaneFrame");
const auto Quotes = Class("CQuotePaneWnd");
const auto Menu = Class("CXTPPopupBar");

// Inherits from the terminal, so the tests call its steps directly and have one terminal, with its
// folder, for the length of a test.
class Pages : public testing::Test, protected Terminal {
protected:
    void OpenTerminal()
    {
        Start();
        SignIn();
        // The watch list is taken as the sign that the page has been built. Clicks sent earlier
        // could miss it.
        WaitFor(Text("2330.TW").In(Quotes));
    }
    void ChooseOnPageTab(int command)
    {
        auto view = WaitFor(Class("CPageViewWnd"));
        ClickAt({ view.rect.left + 12, view.rect.bottom - 20 }, RightButton);
        Click(Command(command).In(Menu));
        // The menu must be gone before the method returns, since the next call could otherwise
        // find its command in the old menu.
        WaitUntilGone(Menu);
    }
    // Waits until the number of cells is exactly the one asked for and returns their places from
    // top to bottom and, at the same height, from left to right. Callers rely on this order when
    // they take the first or compare two lists.
    std::vector<CRect> WaitForCells(std::size_t count)
    {
        std::vector<CRect> places;
        WaitUntil(std::to_string(count) + " cells", [&] {
            // Each try starts from an empty list. Cells of an earlier look would otherwise be
            // counted again.
            places.clear();
            for (auto& cell : Cell.FindAll(Look()))
                places.push_back(cell.rect);
            return places.size() == count;
        });
        std::ranges::sort(places, {}, [](auto& place) { return std::pair(place.top, place.left); });
        return places;
    }
    void EnterName(const std::string& name)
    {
        // Keys go to whatever has the focus, so the field must have it first. Selecting the old
        // text lets the new name replace it.
        WaitFor(Control(NameEdit).Focused());
        Press("ctrl+a");
        Type(name);
        Press("Return");
        WaitUntilGone(Control(NameEdit));
    }
    static Match Within(const Match& match, CRect place)
    {
        // Tests the middle of what was found, so a text that reaches over the edge still belongs
        // to one cell. This tells the same symbol apart when several cells show it.
        return match.Where("in its cell", [place](auto& seen) { return place.PtInRect(seen.rect.CenterPoint()); });
    }
};

}

TEST_F(Pages, AreCopiedSplitDraggedSavedAndThereAgainAfterARestart)
{
    OpenTerminal();
    ChooseOnPageTab(CopyAsNewPage);
    WaitFor(TextWith("未命名"));
    ChooseOnPageTab(AddPage);
    WaitForCells(1);
    ChooseOnPageTab(RenamePage);
    EnterName("Mine");
    ChooseOnPageTab(SplitBeside);
    ChooseOnPageTab(SplitBelow);
    WaitForCells(3);
    ChooseOnPageTab(MergeCells);
    auto left = WaitForCells(2).front();
    // The bar between the two cells lies at the right edge of the left one. It is pulled to x =
    // 300, and the next wait looks for exactly that edge.
    DragAt({ left.right, left.CenterPoint().y }, { 300, left.CenterPoint().y });
    WaitUntil("the bar to move", [&] { return WaitForCells(2).front().right == 300; });
    auto places = WaitForCells(2);

    Press("ctrl+s");
    EnterName("Desk");
    WaitFor(Text("Desk"));
    EXPECT_EQ(Quit(), 0);

    Start();
    SignIn();
    WaitFor(Text("Desk"));
    // Compares the full rectangles with those from before the restart, so the dragged bar counts
    // as well as the number of cells.
    EXPECT_EQ(WaitForCells(2), places);
}

TEST_F(Pages, HomeIsTheWatchListAlsoWhereAStockCameBackAtTheStart)
{
    OpenTerminal();
    // The double click replaces the watch list with the chart of the stock, and the program is
    // closed in this state. The next start therefore comes back to the chart, and the home button
    // has to lead away from it.
    DoubleClick(Text("2330.TW").In(Quotes));
    WaitUntilGone(Quotes);
    EXPECT_EQ(Quit(), 0);

    Start();
    SignIn();
    WaitFor(TextWith("(2330)").In(Class("CTickPaneWnd")));
    Click(Command("首頁"));
    WaitFor(Text("2330.TW").In(Quotes));
}

TEST_F(Pages, AreKeptWhenTheSystemEndsTheProgram)
{
    OpenTerminal();
    ChooseOnPageTab(CopyAsNewPage);
    ChooseOnPageTab(RenamePage);
    EnterName("Mine");
    ChooseOnPageTab(RenamePage); // its dialog stays open
    WaitFor(Control(NameEdit));
    // Ends the program from outside while a dialog is open. It must still leave in order and write
    // the page without asking for a file name.
    EXPECT_EQ(Terminate(), 0);

    Start();
    SignIn();
    WaitFor(Text("未命名1"));
    EXPECT_NE(ReadWholeFile(GetFolder() + "/User/demo/Page/未命名1.qop").value_or("").find("Mine"), std::string::npos);
    Kill();
    // Empties the page files after the program has been killed, so that it cannot write them
    // again. The next start must report the page and not fail on an empty file.
    for (auto& page : std::filesystem::directory_iterator(GetFolder() + "/User/demo/Page"))
        std::filesystem::resize_file(page, 0);
    Start();
    SignIn();
    WaitFor(TextWith("無法開啟頁面").In(Class("CTextPopup")));
}

TEST_F(Pages, OutlastACrash)
{
    auto folder = GetFolder() + "/User/demo/";
    auto isThere = [&](const char* file) { return ReadWholeFile(folder + file).has_value(); };
    OpenTerminal();
    ChooseOnPageTab(CopyAsNewPage);
    ChooseOnPageTab(RenamePage);
    WaitFor(Control(NameEdit).Focused());
    Press("ctrl+a");
    Type("Mine");
    auto copy = folder + "Unsaved/未命名1.qop";
    // The copy appears while the rename dialog is still open, so it does not wait for the dialog
    // to end. The new name reaches it after Return.
    WaitUntil("a copy of the page without a file", [&] { return ReadWholeFile(copy).has_value(); });
    Press("Return"); // which only the dialog gets
    WaitUntil("the name in it", [&] { return ReadWholeFile(copy).value_or("").find("Mine") != std::string::npos; });
    Kill();

    OpenTerminal();
    Click(Text("2317.TW").In(Quotes));
    // The start after the kill tells of the page it has found. By then the copy has left the
    // folder for unsaved pages, and the page can be opened from the tree.
    WaitFor(TextWith("未命名1").In(Class("CTextPopup")));
    EXPECT_FALSE(isThere("Unsaved/未命名1.qop"));
    Click(Command(OpenPage));
    DoubleClick(Text("未命名1").In(Control(PageTree)));
    WaitFor(Class("CChildFrame").Reading("未命名1"));
    WaitForCells(4);
    ChooseOnPageTab(SplitBeside);
    WaitForCells(5);
    auto size = ReadWholeFile(folder + "Page/未命名1.qop")->size();
    // No save command is given here. The growth of the file shows that the fifth cell was written
    // by the program itself, which the second kill then puts to the test.
    WaitUntil("the change in its file", [&] { return ReadWholeFile(folder + "Page/未命名1.qop")->size() > size; });
    Kill();

    Start();
    SignIn();
    WaitFor(Class("CChildFrame").Reading("未命名1"));
    WaitForCells(5);
    EXPECT_FALSE(isThere("Unsaved/未命名1.qop"));
}

TEST_F(Pages, AreKeptWhenTheDisplayGoes)
{
    auto copy = GetFolder() + "/User/demo/Unsaved/未命名1.qop";
    OpenTerminal();
    ChooseOnPageTab(CopyAsNewPage);
    WaitUntil("a copy of the page without a file", [&] { return ReadWholeFile(copy).has_value(); });
    // Losing the display ends the program with 1 and not 0, so the orderly saving at the end
    // cannot be relied on. The copy has to be there already.
    EXPECT_EQ(EndDisplay(), 1);
    EXPECT_TRUE(ReadWholeFile(copy)); // for the next start
    // The log must hold no report of a sanitizer, and it is printed when it does.
    EXPECT_EQ(ReadLog().find("Sanitizer"), std::string::npos) << ReadLog();
}

TEST_F(Pages, AreKeptWhenTheDesktopSessionEnds)
{
    for (int signal : { SIGTERM, SIGKILL }) {
        BeginSession();
        OpenTerminal();
        ChooseOnPageTab(CopyAsNewPage);
        WaitFor(TextWith("未命名"));
        EXPECT_EQ(EndSession(signal), 0);
        // Removing the file checks that it was written, since the call returns false for a missing
        // one. It also clears the folder, so that the second signal starts from the same state and
        // its page gets the same name.
        EXPECT_TRUE(std::filesystem::remove(GetFolder() + "/User/demo/Page/未命名1.qop")) << signal;
    }
}

TEST_F(Pages, AnUpdateOfADeliveredPageKeepsTheUsersOwn)
{
    auto system = GetFolder() + "/System/Rc";
    OpenTerminal();
    Click(Text("全部新聞"));
    EXPECT_EQ(Quit(), 0);

    std::filesystem::create_directories(system);
    // The delivered page is given a late date and a single cell. The page from before had four, so
    // the number of cells tells which of the two is open.
    WriteWholeFile(system + "/Watch.qop", R"(<Page Version="116" System="1" FileDate="20991231" Active="0">
        <PageData Index="0" Size="1000,1000"><Cell Index="0" ModeNo="1" Active="0"><Modes Index="0">
        <Param Rect="1,1,999,999" Mode="4" SyncID="0"/></Modes></Cell></PageData></Page>)");
    OpenTerminal();
    WaitForCells(1);
    WaitFor(TextWith("自選看盤 (更換前)").In(Class("CTextPopup")));
    KeepPicture("updated-page");
    Click(Command(OpenPage));
    DoubleClick(Text("自選看盤 (更換前)").In(Control(PageTree)));
    WaitFor(Class("CChildFrame").Reading("自選看盤 (更換前)"));
    WaitForCells(4);
    KeepPicture("former-page");
}

TEST_F(Pages, CellsOfOneGroupFollowOneAnother)
{
    OpenTerminal();
    auto cells = WaitForCells(4);
    // The smallest sum of left and top is the upper left cell, and the largest difference is the
    // upper right one. With corners at (0,0), (500,0), (0,400) and (500,400) the sums are 0, 500,
    // 400, 900 and the differences 0, 500, -400, 100.
    auto own = std::ranges::min(cells, {}, [](auto& cell) { return cell.left + cell.top; });
    auto chart = std::ranges::max(cells, {}, [](auto& cell) { return cell.left - cell.top; });
    // The same steps take the chart out of the group and put it back, so the calls have to come in
    // pairs. Escape ends the picking, and later clicks choose symbols again.
    auto leaveOrJoin = [&] {
        ChooseOnPageTab(PickSyncGroup);
        ClickAt(chart.CenterPoint());
        Press("Escape");
    };
    leaveOrJoin();
    // The list moves to another symbol while the chart is out of the group. Choosing 2330 after it
    // has joined again is then a real change that the chart must follow.
    Click(Within(Text("2317.TW"), own));
    leaveOrJoin();
    Click(Within(Text("2330.TW"), own));
    WaitFor(Within(TextWith("(2330)"), chart));
    EXPECT_EQ(Quit(), 0);

    OpenTerminal();
    Click(Within(Text("2317.TW"), own));
    WaitFor(Within(TextWith("(2317)"), chart));
}

TEST_F(Pages, ADamagedFileOpensAsFarAsItGoesAndStaysAsItIs)
{
    OpenTerminal();
    ChooseOnPageTab(CopyAsNewPage);
    WaitFor(TextWith("未命名"));
    Press("ctrl+s");
    EnterName("Desk");
    WaitFor(Text("Desk"));
    EXPECT_EQ(Quit(), 0);

    namespace fs = std::filesystem;
    fs::path file;
    for (auto& entry : fs::recursive_directory_iterator(GetFolder())) {
        if (entry.path().filename() == "Desk.qop")
            file = entry;
    }
    auto size = fs::file_size(file) / 2;
    // Cuts the file to half its length. The same size is compared at the end, so neither opening
    // the rest of the page nor quitting may write the file.
    fs::resize_file(file, size);

    Start();
    EnterLogin("demo", "demo");
    WaitFor(TextWith("檔案已損毀"));
    Click(Control(IDOK));
    Click(Text("2317.TW").In(Quotes));
    EXPECT_EQ(Quit(), 0);
    EXPECT_EQ(fs::file_size(file), size);
}

TEST_F(Pages, FollowTheirFileAndSpareWhatAnotherWorkspaceSaved)
{
    constexpr int RenameButton = 1102;
    const auto tree = Control(PageTree), tabs = Class("CQOStatusBar");
    auto parameters = GetFolder() + "/User/demo/Data/SysParam.xml";
    std::filesystem::create_directories(std::filesystem::path(parameters).parent_path());
    // The parameters name a page file that the test saves later. They are written before the
    // start, and the end of the test looks for the new file name in them after the renaming.
    WriteWholeFile(parameters, R"(<SysParam CustomPage1="[ZOLT.INSTALLFOLDER]\[ZOLT.USER]\Page\Desk.qop"/>)");
    OpenTerminal();
    ChooseOnPageTab(CopyAsNewPage);
    WaitFor(TextWith("未命名"));
    Press("ctrl+s");
    EnterName("Desk");
    WaitFor(Text("Desk").In(tabs));

    // Another page is brought to the front, so the file is renamed while its own page is open in
    // the background. The tab has to take the new name.
    Click(Text("大盤看盤").In(tabs));
    Click(Command("開啟舊頁"));
    Click(Text("Desk").In(tree));
    Click(Control(RenameButton));
    EnterName("Table");
    WaitFor(Text("Table").In(tabs));
    DoubleClick(Text("Table").In(tree));
    // The file is now open twice, and the number tells the second page from the first.
    WaitFor(Text("Table (2)").In(tabs));

    auto saveSplit = [&] {
        // Counts the cells before the split, so the helper works for a page of whatever size and
        // waits for one cell more before it saves.
        auto cells = Cell.FindAll(Look()).size();
        ChooseOnPageTab(SplitBeside);
        WaitForCells(cells + 1);
        Press("ctrl+s");
    };
    auto unsplit = Cell.FindAll(Look()).size();
    saveSplit();
    // The title must equal the name and not merely contain it, which is how a saved page is told
    // from one with changes.
    WaitFor(Class("CChildFrame").Where("saved", [](auto& seen) { return seen.text == "Table"; }));
    Click(Text("Table").In(tabs));
    // The first page still has its old number of cells, so the other page's save has not changed
    // it. Saving it now would overwrite that work, and the question comes up.
    WaitForCells(unsplit);
    saveSplit();
    WaitFor(TextWith("另一個工作區"));
    Click(Control(IDNO));

    EXPECT_EQ(Terminate(), 0);
    auto folder = GetFolder() + "/User/demo/Page/";
    // After the answer no, the page goes to a file of its own when the program ends. The file that
    // the other page saved is spared.
    EXPECT_TRUE(std::filesystem::exists(folder + "Table (2).qop"));
    EXPECT_FALSE(std::filesystem::exists(folder + "Desk.qop"));
    EXPECT_NE(ReadWholeFile(parameters)->find("Page\\Table.qop"), std::string::npos) << "the own chart page";
}
