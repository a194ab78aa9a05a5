/*
 * Fills a page of empty cells with every kind of pane by means of the wizards, and checks that
 * panes and settings survive a restart and a copy. Two more tests cover a double click on the way
 * through a wizard and a new page that the user calls off. The fixture is itself the terminal. It
 * compares panes by class and place on the screen, and settings by the text of the page files.
 */
#include "pages/PageCommands.h"
#include "platform/file/file.h"
#include "platform/text/format.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>
#include <regex>

namespace {

constexpr int Kinds = 16, Columns = 4;
constexpr int Next = 12324, Finish = 12325, NameEdit = 1121;
constexpr int KindButtons = 8438; // + mode

const auto Menu = Class("CXTPPopupBar");
const auto EmptyCell = Class("CUnassignedPaneWnd");
// Matches a step of any wizard by the start of its class name, so MakePane need not know which
// steps a kind of pane has.
const auto Step = Match(
    "a step", [](auto&, auto& seen) { return seen.kind == Seen::Window && seen.className.starts_with("CWizardPP_"); });

// One page with an empty cell for each kind of pane.
std::string MakeEmptyPage()
{
    std::string cells;
    for (int i = 0; i < Kinds; ++i) {
        // Four cells to a row, each 250 units wide and high with a margin of one. Cell 5 has left
        // 250 and top 250, and its rectangle is 251,251,499,499.
        int left = i % Columns * 250, top = i / Columns * 250;
        cells += FormatText(R"(<Cell Index="%d" ModeNo="1" Active="0" RotateTime="3"><Modes Index="0">)"
                            R"(<Param Rect="%d,%d,%d,%d" Mode="0" SyncID="-1"/></Modes></Cell>)",
            i, left + 1, top + 1, left + 249, top + 249);
    }
    return R"(<?xml version="1.0" encoding="UTF-8"?><Page Version="116" Active="0">)"
           R"(<PageData Index="0" Name="Kinds" Size="1000,1000" Active="0">)"
        + cells + "</PageData></Page>";
}

// The settings of all panes, as the file keeps them, but for the widths that a table has measured.
std::string ReadCells(const std::string& file)
{
    auto text = ReadWholeFile(file).value_or("");
    // What comes before the first cell is left out, since the head of the page holds its name and
    // a copy has another. A file that is missing or has no cell gives an empty text, so callers
    // can wait for it.
    auto first = text.find("<Cell");
    return first == std::string::npos
        ? ""
        : std::regex_replace(text.substr(first), std::regex(" ColumnWidth=\"[^\"]*\""), "");
}

class Wizards : public testing::Test, protected Terminal {
protected:
    // Their kinds and places.
    std::vector<std::string> GetPanes()
    {
        std::vector<std::string> panes;
        auto sight = Look();
        for (auto& seen : sight) {
            // Only windows directly inside a pane frame count. A parent below zero is tested
            // first, as it is no index into what was seen.
            if (seen.kind == Seen::Window && seen.parent >= 0 && sight[seen.parent].className == "CPaneFrame")
                panes.push_back(FormatText("%s %d %d", seen.className, seen.rect.left, seen.rect.top));
        }
        return panes;
    }

    // Through all steps of its wizard. Half of them start on its first page.
    void MakePane(int mode)
    {
        auto empty = EmptyCell.FindAll(Look());
        if (mode % 2 == 0) {
            DoubleClick(EmptyCell);
            Click(Control(KindButtons + mode));
            Click(Control(Next));
        } else {
            RightClick(EmptyCell);
            Click(Command(static_cast<int>(CmdNewPane) + mode).In(Menu));
        }
        // Goes on until a step has no Next button. Waiting for the class of the old step to go
        // prevents the same step from being clicked through twice.
        for (auto step = WaitFor(Step); Shows(Control(Next)); step = WaitFor(Step)) {
            Click(Control(Next));
            WaitUntilGone(Class(step.className));
        }
        Click(Control(Finish));
        // Exactly one empty cell fewer: the pane has taken a cell, and only one.
        WaitUntil("the pane", [&] { return EmptyCell.FindAll(Look()).size() + 1 == empty.size(); });
    }
};

}

TEST_F(Wizards, MakeEveryKindOfPaneThatIsThereAgainAfterARestart)
{
    auto page = GetFolder() + "/Kinds.qop", copy = GetFolder() + "/User/demo/Page/Copy.qop";
    ASSERT_TRUE(WriteWholeFile(page, MakeEmptyPage()));
    Start({ page });
    SignIn();
    WaitFor(EmptyCell);
    for (int mode = 1; mode <= Kinds; ++mode)
        MakePane(mode);
    auto panes = GetPanes();
    Press("ctrl+s");
    // The last kind made must be in the file; until then it may be unsaved or half written.
    WaitUntil("the file", [&] { return ReadCells(page).find("<Mode Index=\"16\"") != std::string::npos; });
    EXPECT_EQ(Quit(), 0);

    // Started without the file's name, so the terminal must open the page again by itself.
    Start();
    SignIn();
    WaitUntil("the same panes", [&] { return GetPanes() == panes; });
    Choose({ Command("選單"), Command("頁面"), Command(page_command::CopyAsNewPage) });
    WaitFor(TextWith("未命名"));
    Press("ctrl+s");
    WaitFor(Control(NameEdit).Focused());
    Press("ctrl+a");
    Type("Copy");
    Press("Return");
    WaitUntil("the copy", [&] { return !ReadCells(copy).empty(); });
    // Equal apart from the page's head and the measured column widths.
    EXPECT_EQ(ReadCells(copy), ReadCells(page));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Wizards, ADoubleClickOnNextStaysOnTheLastStep)
{
    constexpr int BarMode = 2;
    auto page = GetFolder() + "/Kinds.qop";
    ASSERT_TRUE(WriteWholeFile(page, MakeEmptyPage()));
    Start({ page });
    SignIn();
    RightClick(EmptyCell);
    Click(Command(static_cast<int>(CmdNewPane) + BarMode).In(Menu));
    WaitFor(Class("CWizardPP_Bar_1"));
    KeepPicture("bar-step-1");
    // The second click may arrive when the last step already shows. It must not finish the wizard,
    // so Finish still has to be there below.
    DoubleClick(Control(Next));
    WaitUntilGone(Class("CWizardPP_Bar_1"));
    KeepPicture("bar-step-2");
    Click(Control(Finish));
    WaitFor(Class("CBarPaneWnd"));
}

TEST_F(Wizards, APageThatTheUserKeepsStaysAsItIs)
{
    constexpr int KindList = 1226;
    const auto Question = TextWith("是否儲存");
    auto choosePage = [&](int command) { Choose({ Command("選單"), Command("頁面"), Command(command) }); };
    Start();
    SignIn();
    choosePage(page_command::CopyAsNewPage);
    WaitFor(TextWith("未命名"));
    // Taken once the unnamed copy is shown, as these are the panes that must remain.
    auto panes = GetPanes();
    choosePage(NewPage);
    Click(Text("技術分析").In(Control(KindList)));
    Click(Control(IDOK));
    WaitFor(Step);
    Click(Control(Finish));
    WaitFor(Question);
    // Cancelling the question about saving also calls off the new page, although its wizard was
    // finished.
    Click(Control(IDCANCEL));
    WaitUntilGone(Question);
    EXPECT_EQ(GetPanes(), panes);
}
