/*
 * Drives whole pages of panes through commands, mouse and keys, and compares the result with short
 * texts. Show() and ShowXml() build a page, the helpers act on it, and Symbols() prints its cells
 * while checking that records and windows agree. The sections cover how symbols spread between
 * panes, the layout with its undo, the clipboard, and the pages of a set with their printing. Most
 * state lives in the document's page set, so a test can also look at tabs and pages that have no
 * window yet. Answers to questions must be queued before the command that asks them.
 */
#include "libs/program/SingleDBChecker.h"
#include "pages/PageClipboard.h"
#include "pages/PageCommands.h"
#include "pages/PageParameters.h"
#include "pages/PageSplitWnd.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/pane/tests/ProbePane.h"
#include "platform/doc/print.h"
#include "platform/testing/clock.h"
#include "platform/win/clipboard.h"
#include "shell/Messages.h"

#include <cstring>

using namespace page_command;

namespace {

constexpr int NameEdit = 1121;

class PageViewTest : public testing::Test, protected PageWorld {
protected:
    static CString Tick(const char* symbol, int group = -1, const char* more = "")
    {
        // A group of -1 means that the pane follows nobody; more takes further attributes such as
        // a lock.
        return Tab(ModeTick, FormatText("SymbolID='%s' %s", symbol, more), group);
    }
    static CString PageXml(const char* symbol, const char* inside = "")
    {
        auto tab = Tick(symbol);
        // The tab gets a place inside the 100 by 100 of its page, which the XML has to state
        // itself.
        tab.Replace("<Param", "<Param Rect='1,1,99,99'");
        return FormatText("<PageData Name='%s' Size='100,100'>%s<Cell ModeNo='1' Active='0'><Modes Index='0'>%s</Modes>"
                          "</Cell></PageData>",
            symbol, inside, tab);
    }
    bool ShowThreePages(const char* attributes = "")
    {
        return ShowXml(
            FormatText("<Page Version='116' %s>", attributes) + PageXml("A") + PageXml("B") + PageXml("C") + "</Page>");
    }

    static CString SymbolOf(const CPaneData& tab)
    {
        auto* settings = static_cast<ProbeModeData*>(tab.GetCurrentModeData());
        // A tab without settings belongs to an empty cell and is shown as "-".
        return settings ? settings->symbol : "-";
    }
    // Of the records: cells by blanks, tabs by "/", the active cell marked. Fails when the windows differ.
    CString Symbols()
    {
        CString text;
        auto& page = *View()->GetPageData();
        // Checked in every call, so each comparison of symbols also proves that there is one
        // window for each record.
        EXPECT_EQ(View()->GetPaneFrameCount(), page.GetCellCount());
        EXPECT_EQ(View()->GetActiveCell(), &Cell(page.GetActiveCell()));
        for (int i = 0; i < page.GetCellCount(); ++i) {
            EXPECT_EQ(page.GetCell(i)->Window, &Cell(i));
            text += i == page.GetActiveCell() ? " *" : " ";
            for (auto& tab : page.GetCell(i)->Tabs)
                text += SymbolOf(*tab) + "/";
            text.TrimRight('/');
        }
        // Drops the blank before the first cell. With B active, the cells A and B/C give " A *B/C"
        // and then "A *B/C".
        return text.Mid(1);
    }
    CPageSplitWnd& Split() { return *View()->GetActiveSplitWnd(); }
    CRect PlaceOf(int cell)
    {
        CRect place;
        Cell(cell).GetWindowRect(place);
        // In the coordinates of the split window, as the stored rectangles are, so the two can be
        // compared directly.
        Split().ScreenToClient(place);
        return place;
    }
    // The bar starts where the cell ends, so its right edge is the point to grab.
    void DragBarAfter(int cell, int x) { user.Drag(Split(), { PlaceOf(cell).right, 100 }, { x, 100 }); }
    void ClickCell(int cell) { user.Click(*Pane(cell)); }
    // SendMessage returns only after the message is handled, so the pointer needs to live no
    // longer than the call.
    void SendSymbol(const char* symbol) { View()->SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>(symbol)); }
    CString PageNames()
    {
        CString names;
        auto& pages = *document.GetPageSet();
        // Every name is followed by a blank, the last one too, so the expected texts end with one.
        for (int i = 0; i < pages.GetPageCount(); ++i)
            names += (i == pages.GetActiveIndex() ? "*" : "") + pages.GetPageName(i) + " ";
        return names;
    }
};

}

// ---- Following ----------------------------------------------------------------------------------------------------

TEST_F(PageViewTest, PanesOfAGroupFollowOneAnotherOnce)
{
    ASSERT_TRUE(Show({ { { Tick("A", 0) } }, { { Tick("B", 0), Tick("hidden", 0) } },
        { { Tick("C", 0), Tick("D", 0) }, "MultiSync='1'" }, { { Tick("other", 1) } }, { { Tick("none") } },
        { { Tick("locked", 0, "Lock='1'") } } }));
    SendSymbol("X");
    // Cell 1 passes the symbol to its visible tab only, while MultiSync in cell 2 takes the hidden
    // one along. The locked pane stays although it is in the group.
    EXPECT_EQ(Symbols(), "*X X/hidden X/X other none locked");
    // A single "X" after the start shows that followers don't send the symbol round again.
    EXPECT_EQ(Pane<ProbePane>(1)->events, "init X ");

    // A click in a list: the pane keeps what it shows, its group follows.
    Pane(0)->BroadcastSymbol("Y", false, true, "Y|1,list");
    // Pane 0 still shows X, since it only announced Y.
    EXPECT_EQ(Symbols(), "*X Y/hidden Y/Y other none locked");
    EXPECT_EQ(frame.currentSymbol, "Y|1,list");
    EXPECT_TRUE(frame.opened.empty());

    // A pane outside the group feeds the active one, and through it the group.
    Pane(4)->BroadcastSymbol("Z", true, true);
    // The sender keeps "none"; cell 0 takes Z and hands it on to its group.
    EXPECT_EQ(Symbols(), "*Z Z/hidden Z/Z other none locked");
    EXPECT_EQ(frame.opened, std::vector<CString> { "Z" });

    CListID list(ListGroup, "G1,G2");
    View()->SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list));
    EXPECT_EQ(Pane<ProbePane>(1)->Settings().list, list);
    EXPECT_NE(Pane<ProbePane>(3)->Settings().list, list);
    // The second tab of the MultiSync cell has to get the list although it isn't shown.
    EXPECT_EQ(static_cast<ProbeModeData*>(Cell(2).GetPaneDataAt(1)->GetCurrentModeData())->list, list) << "hidden";
}

TEST_F(PageViewTest, WhatAllCellsAreToldReachesNoOtherGroup)
{
    ASSERT_TRUE(Show({ { { Tick("A", 0) } }, { { Tick("B", 0) } }, { { Tick("C", 1) } }, { { Tick("D") } } }));
    for (int active : { 0, 2, 3 }) {
        ClickCell(active);
        // Emptied after the click, so that only what the message below causes is found.
        for (int i = 0; i < 4; ++i)
            Pane<ProbePane>(i)->events.Empty();
        View()->SendMessage(WM_PANE_SETSYMBOLALL, reinterpret_cast<WPARAM>("X"));
        std::string told;
        for (int i = 0; i < 4; ++i)
            told += Pane<ProbePane>(i)->events.Find("all:X") >= 0 ? '+' : '-';
        // From a cell in a group the symbol reaches that group and the cells without one. From
        // cell 3, which has no group, it reaches no grouped cell at all.
        EXPECT_EQ(told, active == 0 ? "++-+" : active == 2 ? "--++" : "---+") << active;
    }
}

TEST_F(PageViewTest, OnlyADeliveredPageTakesTheSymbolOfTheOneBefore)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } }, { { Tick("C", -1, "Lock='1'") } } }));
    // The first round runs on a user's page, which keeps its symbols. System is set at the end of
    // it, so the second round takes X everywhere but in the locked cell.
    for (auto* symbols : { "*A B C", "*X X C" }) {
        PageParameters::Parse(";PG,X|1,list").ApplyTo(*document.GetPageSet());
        EXPECT_EQ(Symbols(), symbols);
        document.GetPageSet()->System = 1;
    }
}

TEST_F(PageViewTest, ATabThatWasNeverShownStoresTheSymbolWithoutItsList)
{
    ASSERT_TRUE(Show({ { { Tick("A", 0) } }, { { Tick("B", 0), Tick("C", 0) }, "MultiSync='1'" } }));
    Pane(0)->SetPageRuleSymbol("X|1,list");
    // The hidden tab gets the part before the bar, "X", and the cell's SyncSymbol is the same.
    EXPECT_EQ(SymbolOf(*Cell(1).GetPaneDataAt(1)), "X");
    EXPECT_EQ(Cell(1).GetCellData().SyncSymbol, "X");
}

TEST_F(PageViewTest, TheComRuleReachesEveryCell)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B", 3) } } }));
    // B is in group 3 and the active cell in none, so only the rule can carry the symbol over.
    View()->GetPageData()->Rule.Content = "Com";
    SendSymbol("X");
    EXPECT_EQ(Symbols(), "*X X");
}

TEST_F(PageViewTest, SynchronisedPagesFollowWhetherShownBeforeOrNot)
{
    ASSERT_TRUE(ShowThreePages());
    View()->SelectPage(1);
    SendSymbol("X");
    auto symbolOfPage = [&](int page) { return SymbolOf(*document.GetPageSet()->GetPage(page)->GetActivePaneData()); };
    // Page 0 was shown on opening and page 2 never was. Neither follows until synchronising is
    // switched on, which then brings both to X at once.
    EXPECT_EQ(symbolOfPage(0) + symbolOfPage(2), "AC");
    Command(SyncIndicator);
    EXPECT_EQ(symbolOfPage(0) + symbolOfPage(2), "XX");
    SendSymbol("Y");
    EXPECT_EQ(symbolOfPage(0) + symbolOfPage(1) + symbolOfPage(2), "YYY");
}

TEST_F(PageViewTest, LinkedPanesOfASynchronisedPageStayTogether)
{
    auto cell = [](const char* symbol, int group, int place) {
        auto tab = Tick(symbol, group);
        // Each cell is 29 wide, so starts of 1, 31 and 61 place the three side by side.
        tab.Replace("<Param", FormatText("<Param Rect='%d,1,%d,99'", place, place + 29));
        return FormatText("<Cell ModeNo='1' Active='0'><Modes Index='0'>%s</Modes></Cell>", tab);
    };
    // The %s for the page name stays in the text, so that the same layout can be filled in twice
    // below.
    CString linked = "<PageData Name='%s' Size='100,100'>" + CString(cell("A", 2, 1)) + cell("B", 2, 31)
        + cell("alone", -1, 61) + "</PageData>";
    ASSERT_TRUE(ShowXml("<Page Version='116' SyncSymbol='1'>" + CString(FormatText(linked, "shown"))
        + FormatText(linked, "hidden") + PageXml("C") + "</Page>"));
    // Showing page 2 leaves page 0 as one that had its windows and page 1 as one that never did.
    // Both must pass X on to the linked partner and leave the third cell alone.
    View()->SelectPage(2);
    SendSymbol("X");
    for (int page = 0; page < 2; ++page) {
        CString symbols;
        for (auto* tab : document.GetPageSet()->GetPage(page)->GetTabs())
            symbols += SymbolOf(*tab) + " ";
        EXPECT_EQ(symbols, "X X alone ") << page;
    }
}

TEST_F(PageViewTest, TheUserPicksTheCellsOfAGroup)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B", 0) } }, { { Tick("C") } } }));
    auto groups = [&] {
        return std::vector { Pane(0)->GetPaneData()->SyncID, Pane(1)->GetPaneData()->SyncID,
            Pane(2)->GetPaneData()->SyncID };
    };
    Command(PickSyncGroup);
    ClickCell(0); // he may count it among those to link
    ClickCell(2);
    user.Key(VK_ESCAPE);
    EXPECT_FALSE(View()->GetGroupPicker().IsPicking());
    // Group 0 is taken by B, so the two picked cells get the next number, 1.
    EXPECT_EQ(groups(), (std::vector { 1, 0, 1 }));
    EXPECT_EQ(document.GetChangeLevel(), ContentChange);

    Command(PickSyncGroup);
    ClickCell(0);
    user.RightClick(*Pane(1), { 20, 20 });
    // Only cell 0 was clicked, yet cell 2 loses its group too, since nobody would be left to
    // follow it.
    EXPECT_EQ(groups(), (std::vector { -1, 0, -1 }));
}

// ---- The layout ---------------------------------------------------------------------------------------------------

TEST_F(PageViewTest, SplitsMergesDeletesAndUndoesItAll)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B"), Tick("C") } } }));
    auto left = PlaceOf(0), right = PlaceOf(1);
    EXPECT_FALSE(StateOf(Undo).isEnabled);

    Command(SplitBelow);
    // The new cell is added at the end of the records, is empty and becomes the active one,
    // wherever it lies on the page.
    EXPECT_EQ(Symbols(), "A B/C *-");
    // Both halves together cover just the place that the cell had before.
    EXPECT_EQ(PlaceOf(0) | PlaceOf(2), left);
    EXPECT_EQ(document.GetChangeLevel(), ContentChange);

    ClickCell(1);
    // The question is modal, so its answer has to be waiting before the command is sent.
    Answer(IDCANCEL);
    Command(MergeCells);
    EXPECT_EQ(Symbols(), "A *B/C -");
    Answer(IDOK);
    Command(MergeCells);
    // B/C spreads over the whole left side, which takes away both cells there.
    EXPECT_EQ(Symbols(), "*B/C");
    EXPECT_EQ(PlaceOf(0), left | right);
    // The last cell of a page can't be deleted.
    EXPECT_FALSE(StateOf(DeleteCell).isEnabled);

    Command(Undo);
    EXPECT_EQ(Symbols(), "A *B/C -");
    Answer(IDOK);
    Command(DeleteCell);
    EXPECT_EQ(Symbols(), "*A -");
    // Two steps are left, the deletion and the split. The cancelled merge added none, and the
    // other was undone already.
    Command(Undo);
    Command(Undo);
    EXPECT_EQ(Symbols(), "*A B/C");
    EXPECT_EQ(PlaceOf(0), left);
    EXPECT_FALSE(StateOf(Undo).isEnabled);
}

TEST_F(PageViewTest, UndoingLeavesTheOtherCellsAsTheyAreByNow)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } }, { { Tick("C") } } }));
    auto* bystander = Pane<ProbePane>(2);
    auto place = PlaceOf(2);
    ClickCell(1);
    for (UINT command : { SplitBelow, DeleteCell, Cut }) {
        // Only deleting asks, and an answer queued for the other commands would be left over.
        if (command == DeleteCell)
            Answer(IDOK);
        Command(command);
        View()->SetActiveCell(bystander->GetPaneFrame());
        // The number of the command serves as a symbol, so each round leaves another trace in the
        // third cell. Undoing must keep it.
        SendSymbol(FormatText("%d", command).c_str());
        Command(Undo);
        EXPECT_EQ(Symbols(), CString(FormatText("A *B %d", command)));
        // The very same window, not one built again with the same contents.
        EXPECT_EQ(Pane(2), bystander);
        EXPECT_EQ(PlaceOf(2), place);
    }

    // What was put into the new cell can't be had back, so the user is asked.
    Command(SplitBelow);
    Cell(3).SwitchMode(ModeTick, true);
    SendSymbol("new");
    Answer(IDCANCEL);
    Command(Undo);
    // 6111 is the number of Cut, left in the third cell by the last round above.
    EXPECT_EQ(Symbols(), "A B 6111 *new");
    Answer(IDOK);
    Command(Undo);
    EXPECT_EQ(Symbols(), "A *B 6111");
}

TEST_F(PageViewTest, BarsAreDraggedAndResizingDoesNotDrift)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } }, { { Tick("C") } } }));
    auto first = PlaceOf(0);
    // Ends at the width it started with. Rounding at the narrow sizes must not add up, so the
    // places come from the stored layout and not from the last size.
    for (int width : { 97, 1333, 211, 1000 })
        frame.MoveWindow(0, 0, width, 700);
    DragBarAfter(0, first.right);
    EXPECT_EQ(PlaceOf(0), first);
    // Letting go of the bar where it was taken is no change, so nothing needs to be saved.
    EXPECT_EQ(document.GetChangeLevel(), Unchanged);

    // The border of a cell is as good as the bar.
    user.Press(Cell(0), { first.Width() - 1, 100 });
    // Pane 2 doesn't touch the bar that is dragged, but it has to know of the drag as well.
    EXPECT_TRUE(Pane(2)->IsSplitterTracking());
    user.Move(Split(), { 150, 100 });
    user.Release(Split(), { 150, 100 });
    EXPECT_FALSE(Pane(2)->IsSplitterTracking());
    EXPECT_EQ(PlaceOf(0).right, 150);
    // The record must follow the window, or saving would store the old place.
    EXPECT_EQ(Cell(0).GetCellData().GetRect(), PlaceOf(0));

    // Undoing a drag leaves the panes as they are by now.
    SendSymbol("X");
    Command(Undo);
    EXPECT_EQ(PlaceOf(0), first);
    EXPECT_EQ(Symbols(), "*X B C");

    Answer(IDCANCEL);
    // At 5 the first cell has hardly any width left, so the user is asked: Cancel puts the bar
    // back, OK removes the cell.
    DragBarAfter(0, 5);
    EXPECT_EQ(PlaceOf(0), first);
    Answer(IDOK);
    DragBarAfter(0, 5);
    EXPECT_EQ(Symbols(), "*B C");
    Command(Undo);
    EXPECT_EQ(Symbols(), "*X B C");
    EXPECT_EQ(PlaceOf(0), first);
}

TEST_F(PageViewTest, SomePagesKeepTheirLayout)
{
    struct {
        const char* attributes;
        bool isDragged;
    } cases[] = { { "Lock='1'", false }, { "Rotate='1'", false }, { "System='1'", true } };
    for (auto& c : cases) {
        ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } } }, c.attributes));
        // Fills the clipboard, so that Paste is disabled because of the page and not for want of
        // contents.
        Command(Copy);
        for (UINT command :
            { NewCell, SplitBeside, MergeCells, DeleteCell, Cut, Paste, PasteTabs, AddPage, RenamePage })
            EXPECT_FALSE(StateOf(command).isEnabled) << c.attributes << command;
        int width = PlaceOf(0).Width();
        DragBarAfter(0, 2);
        // On a system page the bar still moves, but the cell stops at a width of 16 instead of
        // being deleted.
        EXPECT_EQ(PlaceOf(0).Width(), c.isDragged ? 16 : width) << c.attributes;
    }
}

TEST_F(PageViewTest, AZoomedCellFillsThePageAlsoWhenItOpensAgain)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } } }));
    ClickCell(1);
    auto place = PlaceOf(1);
    Command(Zoom);
    auto file = config.GetRootFolder() + "/zoomed.qop";
    ASSERT_TRUE(document.OnSaveDocument(file));
    // Read back from the file, so both the zoom and the place from before it must have been saved.
    ASSERT_TRUE(ShowXml(*ReadWholeFile(file)));

    CRect whole;
    Split().GetClientRect(whole);
    EXPECT_EQ(PlaceOf(1), whole);
    EXPECT_FALSE(Cell(0).IsWindowVisible());
    // Splitting needs the real layout, which is covered while one cell is zoomed.
    EXPECT_FALSE(StateOf(SplitBeside).isEnabled);
    Command(Zoom);
    EXPECT_EQ(PlaceOf(1), place);
    EXPECT_TRUE(Cell(0).IsWindowVisible());
}

// ---- The clipboard ------------------------------------------------------------------------------------------------

TEST_F(PageViewTest, CellsAreCutCopiedAndPasted)
{
    // Cells copied by another test may still be there and would enable Paste.
    EmptyClipboard();
    ASSERT_TRUE(Show({ { { Tick("甲", 0), Tick("B", 0) } }, { { Tick("C", 4) } } }));
    EXPECT_FALSE(StateOf(Paste).isEnabled);
    Command(Cut);
    // Cutting the cell empties it but leaves it standing, and both of its tabs go to the
    // clipboard.
    EXPECT_EQ(Symbols(), "*- C");
    ClickCell(1);
    auto place = Cell(1).GetCellData().GetRect();
    // PasteTabs adds behind the tabs that are there, while Paste further down replaces them.
    Command(PasteTabs);
    EXPECT_EQ(Symbols(), "- *C/甲/B");
    Command(Paste);
    EXPECT_EQ(Symbols(), "- *甲/B");
    // The tabs were in group 0. In their new cell they take over its group, 4, and its place.
    EXPECT_EQ(Pane(1, 1)->GetPaneData()->SyncID, 4);
    EXPECT_EQ(Pane(1, 1)->GetPaneData()->Rect, place);
    // One step each for the cut, the added tabs and the paste.
    for (int i = 0; i < 3; ++i)
        Command(Undo);
    EXPECT_EQ(Symbols(), "*甲/B C");

    // Contents that can't be read must neither change a cell nor count as something to paste.
    for (auto* damaged : { "\x05<Page", "\x40short" }) {
        SetClipboardData(RegisterClipboardFormat("Zolt 1.0 Clip board Data"), damaged);
        Command(Paste);
        EXPECT_EQ(Symbols(), "*甲/B C");
        EXPECT_FALSE(CPageClipboard::IsAvailable());
    }
}

TEST_F(PageViewTest, UndoingAPasteAsksForWhatWasDoneInTheCellSince)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } } }));
    Command(Copy);
    ClickCell(1);
    Command(Paste);
    // Stands for work done in the pasted pane, which undoing would throw away.
    Pane(1)->MarkDocModified(ContentChange);
    Answer(IDCANCEL);
    Command(Undo);
    EXPECT_EQ(Symbols(), "A *A");
    Answer(IDOK);
    Command(Undo);
    EXPECT_EQ(Symbols(), "A *B");
}

TEST_F(PageViewTest, CuttingTheOnlyCellIsUndone)
{
    ASSERT_TRUE(Show({ { { Tick("A"), Tick("B") } } }));
    auto place = PlaceOf(0);
    Command(Cut);
    Command(Undo);
    EXPECT_EQ(Symbols(), "*A/B");
    EXPECT_EQ(PlaceOf(0), place);
    // The restored pane gets the focus back too, so that keys reach it at once.
    EXPECT_EQ(CWnd::GetFocus(), Pane(0));
}

TEST_F(PageViewTest, NothingTakesASetBeyondItsPaneLimit)
{
    CellText full { std::vector(16, Tick("A")) };
    // Three times 16 tabs, 15 and 1 make exactly 64, the limit. Pasting the 16 copied tabs over
    // the last cell would give 63 + 16 = 79.
    ASSERT_TRUE(Show({ full, full, full, { std::vector(15, Tick("B")) }, { { Tick("C") } } }));
    Command(Copy);
    ClickCell(4);
    for (UINT command : { SplitBelow, AddPage, Paste, PasteTabs }) {
        // Each command is refused with a message that has to be closed.
        Answer(IDOK);
        Command(command);
        EXPECT_EQ(document.GetPageSet()->CountPanes(), 64) << command;
    }
}

// ---- Pages --------------------------------------------------------------------------------------------------------

TEST_F(PageViewTest, PagesAreAddedNamedOrderedAndDeleted)
{
    ASSERT_TRUE(ShowThreePages());
    Command(AddPage);
    // The name comes from the position, as this is the fourth page.
    EXPECT_EQ(PageNames(), "A B C *頁面4 ");

    auto enter = [&](const char* name) {
        frame.Then([name] {
            Dialog().SetDlgItemText(NameEdit, name);
            // Posted and not sent, so this function has returned before the dialog closes or
            // brings up a message of its own.
            Dialog().PostMessage(WM_COMMAND, IDOK);
        });
    };
    // The entries are used up in this order: a name that exists, the message about it, and then
    // one whose blanks are trimmed.
    enter("B");
    Answer(IDOK); // that the name is used
    enter(" 期貨 ");
    Command(RenamePage);
    EXPECT_EQ(PageNames(), "A B C *期貨 ");

    frame.Then([] {
        constexpr UINT MoveUp = 1101;
        // Two steps up take the new page from fourth to second place.
        Dialog().SendMessage(WM_COMMAND, MoveUp);
        Dialog().SendMessage(WM_COMMAND, MoveUp);
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    Command(OrderPages);
    EXPECT_EQ(PageNames(), "A *期貨 B C ");
    EXPECT_EQ(Symbols(), "*-");

    // The new page is empty and goes without a question. The next one has contents, so an answer
    // is queued for it.
    Command(DeletePage);
    EXPECT_EQ(Symbols(), "*B");
    Answer(IDOK);
    Command(DeletePage);
    EXPECT_EQ(PageNames(), "A *C ");
    EXPECT_EQ(Symbols(), "*C");
}

TEST_F(PageViewTest, PagesRotateUnlessTheUserIsBusy)
{
    TestClock clock;
    ASSERT_TRUE(ShowThreePages("Rotate='1' RotateTime='4'"));
    // Stands for an input field outside the page; turning pages must not take the focus from it.
    CWnd symbolBox;
    symbolBox.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 5, 5), &frame, 1);
    symbolBox.SetFocus();
    clock.Advance(app, 4100);
    EXPECT_EQ(Symbols(), "*B");
    // Two turns of 4 seconds lead from B over C back to A.
    clock.Advance(app, 8000);
    EXPECT_EQ(Symbols(), "*A");
    EXPECT_EQ(CWnd::GetFocus(), &symbolBox);
    EXPECT_EQ(document.GetChangeLevel(), Unchanged);
    {
        // While this object exists the pages must stand still. A turn here would show in the last
        // check, because three pages don't come back to A after one or two turns.
        CSingleDBChecker dialog;
        clock.Advance(app, 4000);
    }
    View()->SetRotation(false);
    clock.Advance(app, 4000);
    EXPECT_EQ(Symbols(), "*A");
}

TEST_F(PageViewTest, AQuestionOutlivesItsPage)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } } }));
    frame.Then([&] {
        // Replaces the page while the merge question is still open. The answer that follows must
        // not reach for cells that are gone.
        document.OnNewDocument();
        frame.GetActiveView()->OnInitialUpdate();
        // The question may have been closed together with its page, and then there is nothing to
        // answer.
        if (!GetModalWindows().empty())
            Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    Command(MergeCells);
    EXPECT_EQ(Symbols(), "*-");
}

TEST_F(PageViewTest, SavesThePageOrTheActiveCellAsAPicture)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } } }));
    auto file = config.GetRootFolder() + "/page.bmp";
    auto widthOf = [&](PrintMode mode) {
        // A bitmap file holds its width as 32 bits at byte 18. It is copied out because the bytes
        // of a string needn't be aligned for an int.
        constexpr int WidthOffset = 18;
        // Stays 0 when saving fails, which the last check relies on.
        std::int32_t width = 0;
        if (frame.GetActiveDocView()->SavePicture(file, mode))
            std::memcpy(&width, ReadWholeFile(file)->data() + WidthOffset, sizeof width);
        return width;
    };
    EXPECT_EQ(widthOf(PrintWhole), 1000);
    EXPECT_EQ(widthOf(PrintActivePart), PlaceOf(0).Width());
    // The extension picks the format, in capitals too; each format is known by its first bytes.
    for (auto [name, start] :
        { std::pair("/page.PNG", "\x89PNG"), { "/page.jpg", "\xff\xd8\xff" }, { "/page.bmp", "BM" } }) {
        file = config.GetRootFolder() + name;
        widthOf(PrintWhole);
        EXPECT_TRUE(ReadWholeFile(file)->starts_with(start)) << name;
    }
    // page.bmp is a file by now, so no folder can be made below it. The user is told, and the
    // answer closes that message.
    file = config.GetRootFolder() + "/page.bmp/not/a/folder.bmp";
    Answer(IDOK);
    EXPECT_EQ(widthOf(PrintWhole), 0);
}

TEST_F(PageViewTest, PanesWithoutAFontOfTheirOwnFollowTheDefault)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } } }));
    auto fontOf = [&](int cell) -> CModeData& {
        return *View()->GetPageData()->GetCell(cell)->GetTab(0)->GetCurrentModeData();
    };
    // Cell 0 is left without a size of its own and cell 1 gets one, so only the first may follow
    // the default.
    fontOf(0).ResetFont();
    fontOf(1).SetFontSize(24);
    parameters.DefaultFont = 20;
    View()->OnFontsChanged();
    EXPECT_EQ(fontOf(0).GetFontSize(), 20);
    EXPECT_EQ(fontOf(1).GetFontSize(), 24);

    // Now both cells have their own size. A new default changes neither, so the document must not
    // count as changed.
    fontOf(0).SetFontSize(24);
    document.SetChangeLevel(Unchanged, false);
    parameters.DefaultFont = 22;
    View()->OnFontsChanged();
    EXPECT_EQ(document.GetChangeLevel(), Unchanged);
}

TEST_F(PageViewTest, ADarkPageFillsThePaperOnWhite)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } } }));
    CPrintInfo info;
    CDC paper;
    ASSERT_TRUE(
        paper.CreatePrinterDC({ .file = ToNativePath(config.GetRootFolder() + "/page.pdf"), .isLandscape = true }));
    ASSERT_TRUE(paper.StartDoc("page") && paper.StartPage());
    frame.GetActiveDocView()->OnPrint(&paper, &info);
    // Read while the paper still has the mapping that OnPrint() set, so a point of the page finds
    // its counterpart on the paper.
    auto middle = PlaceOf(0).CenterPoint();
    EXPECT_EQ(paper.GetPixel(middle.x, middle.y), RGB(255, 255, 255));
    // The screen colours are dark again after printing, so white was used for the paper only.
    EXPECT_EQ(frame.colors.GetColor(ColorPaneBack), RGB(0, 0, 0));

    // Its last line of cells, where the paper ends.
    constexpr int TopMargin = 200;
    auto height = paper.GetDeviceCaps(VERTRES) - 2 * TopMargin;
    // Back to plain device pixels from the upper edge, the unit in which the height was taken.
    paper.SetMapMode(MM_TEXT);
    paper.SetViewportOrg(0, 0);
    int lowest = 0;
    // Goes down one column of the paper and keeps the last row that isn't white.
    for (int y = 0; y < paper.GetDeviceCaps(VERTRES); ++y) {
        if (paper.GetPixel(paper.GetDeviceCaps(HORZRES) / 2 - 100, y) != RGB(255, 255, 255))
            lowest = y;
    }
    // The page should end at the lower margin; a fiftieth of the height is allowed for rounding,
    // so 100 for a height of 5000.
    EXPECT_NEAR(lowest, TopMargin + height, height / 50);
}
