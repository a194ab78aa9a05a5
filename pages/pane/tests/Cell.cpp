/*
 * Drives a page cell through real windows and checks what the user would see. Show builds a page,
 * then clicks, keys and commands act on it, and the results are read from the strip's titles, the
 * event log of the probe panes, the command states and the document's change level. A command that
 * opens a dialog or menu doesn't return until that is closed, so the reaction is queued with
 * Answer or frame.Then before the command is sent.
 */
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/tests/FakeTools.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/pane/tests/ProbePane.h"
#include "pages/wizard/WizardPropertySheet.h"
#include "platform/ctl/edit.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"

namespace {

constexpr UINT SwitchTo(int mode)
{
    return CmdSwitchMode + static_cast<UINT>(mode);
}

class CellTest : public testing::Test, protected PageWorld {
protected:
    static CString Tick(const char* symbol, const char* more = "", int syncID = -1)
    {
        return Tab(ModeTick, FormatText("SymbolID='%s' %s", symbol, more), syncID);
    }
    // Takes the tab first, whereas Pane takes the cell first: Probe(0, 1) is tab 0 of cell 1.
    // Without arguments it is the shown pane of the first cell.
    ProbePane& Probe(int tab = -1, int cell = 0) { return *Pane<ProbePane>(cell, tab); }
    // The shown one in brackets. Fails when strip, windows and records have come apart.
    CString Tabs()
    {
        CString titles;
        auto& strip = Cell().GetTabStrip();
        EXPECT_EQ(strip.GetTabCount(), Cell().GetCellData().GetTabCount());
        for (int index = 0; index < strip.GetTabCount(); ++index) {
            bool isShown = index == strip.GetCurSel();
            EXPECT_EQ(Pane(0, index)->GetPaneData(), Cell().GetCellData().GetTab(index));
            EXPECT_EQ(Pane(0, index)->IsWindowVisible() != 0, isShown);
            // Both forms add two characters, so neighbours that aren't shown have two spaces
            // between them: A shown before B and C gives "[A] B  C ".
            titles.AppendFormat(isShown ? "[%s]" : " %s ", strip.GetTabText(index));
        }
        return titles;
    }
    void ClickTab(const char* title, int button = VK_LBUTTON)
    {
        auto& strip = Cell().GetTabStrip();
        // The title has to be drawn in the strip at that moment; a tab that has no room there
        // can't be clicked this way.
        user.Click(strip, FindText(strip, title).value().rect.CenterPoint(), button);
    }
    CRect PlaceOf(const CWnd& child, int cell = 0)
    {
        // Goes by way of the screen, so that the result can be compared with the cell's client
        // rectangle.
        CRect place;
        child.GetWindowRect(place);
        Cell(cell).ScreenToClient(place);
        return place;
    }
    static TabRecords NamedTabs(int count, const char* name)
    {
        TabRecords records;
        while (count--) {
            // The reference is to the record on the heap, not to the vector's element, so it stays
            // good when the vector grows.
            auto& record = *records.emplace_back(std::make_unique<CPaneData>());
            record.SetModeNo(ModeTick);
            record.PaneName = name;
        }
        return records;
    }
};

}

TEST_F(CellTest, StartsAPaneWhenItsTabIsFirstShown)
{
    // The outer braces hold the cells, the next ones a cell's tabs and, after them, its settings.
    // A second argument to Show holds the settings of the page.
    ASSERT_TRUE(Show({ { { Tick("A"), Tick("B"), Tick("C") } } }));
    ClickTab("A");
    EXPECT_EQ(document.GetChangeLevel(), 0);
    ClickTab("B");
    EXPECT_EQ(Tabs(), " A [B] C ");
    EXPECT_EQ(CWnd::GetFocus(), Pane());
    EXPECT_EQ(document.GetChangeLevel(), ViewChange);
    ClickTab("A");
    // The log tells first showing from coming back: A was started with the page, hidden for B and
    // shown again, B was started by its click and then hidden, and C was never started.
    EXPECT_EQ(Probe(0).events, "init hidden shown ");
    EXPECT_EQ(Probe(1).events, "init hidden ");
    EXPECT_EQ(Probe(2).events, "");

    // Keeps the bare handle, because the next Show replaces the page, and the hub is asked about
    // that window afterwards.
    HWND hidden = *Pane(0, 2);
    EXPECT_EQ(hub->AddNotifyWnd(hidden), 0) << "gets data though it was never shown";
    ASSERT_TRUE(Show({ { { Tab(ModeUnassigned) } } }));
    EXPECT_EQ(hub->RemoveNotifyWnd(hidden), 0);
    EXPECT_EQ(hub->RemoveNotifyWnd(*Pane()), 0) << "an empty pane wants none";
}

TEST_F(CellTest, ShowsItsStripAndZoomButtonOnlyWhereTheyServe)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B"), Tick("C") } } }));
    CRect client;
    Cell().GetClientRect(client);
    // A single tab needs no strip, so the pane fills the cell up to a border of two pixels. Once
    // the strip is there, the pane begins one pixel below it.
    EXPECT_EQ(PlaceOf(*Pane()), CRect(2, 2, client.right - 2, client.bottom - 2));
    Command(CmdShowTabStrip);
    EXPECT_EQ(PlaceOf(*Pane()).top, PlaceOf(Cell().GetTabStrip()).bottom + 1);

    // The same button is clicked twice: the first click zooms the cell and makes it active, the
    // second undoes the zoom.
    for (bool zooms : { true, false }) {
        user.Click(*Cell(1).GetDlgItem(CmdZoomButton));
        EXPECT_TRUE(Cell(1).IsActiveCell());
        EXPECT_EQ(View()->IsCellZoomed(), zooms);
        EXPECT_EQ(static_cast<CQOTwoStateBtn*>(Cell(1).GetDlgItem(CmdZoomButton))->GetCheck() != 0, zooms);
    }

    Cell().ShowNotice("搜尋中...");
    EXPECT_FALSE(Pane()->IsWindowVisible() || Cell().GetTabStrip().IsWindowVisible());
    Cell().ShowNotice({});
    frame.isBare = true;
    Cell().RecalcLayout();
    // A bare frame drops the border as well. The rectangle measured at the start still holds,
    // since the zoom has been undone.
    EXPECT_EQ(PlaceOf(*Pane()), client);

    frame.isBare = false;
    ASSERT_TRUE(Show({ { { Tick("B"), Tick("C") } } }));
    // Two tabs bring up the strip, but a page with one cell has nothing to zoom against.
    EXPECT_FALSE(Cell().GetDlgItem(CmdZoomButton)->IsWindowVisible());
}

TEST_F(CellTest, MarksTheActiveCellAndItsGroupAtTheBorder)
{
    ASSERT_TRUE(Show({ { { Tick("A", "", 2) } }, { { Tick("B", "", 2) } }, { { Tick("C") } } }));
    // outer and inner are colour indexes for the pixels at x = 0 and x = 1. With sync shown, cells
    // 0 and 1 share group 2: the active cell keeps 1 outside and gets 5 inside, its partner gets 5
    // in both, and cell 2, in no group, stays as it was.
    struct {
        bool showsSync;
        int cell, outer, inner;
    } cases[] = { { false, 0, 1, 0 }, { false, 1, 2, 0 }, { true, 0, 1, 5 }, { true, 1, 5, 5 }, { true, 2, 2, 0 } };
    for (auto& c : cases) {
        frame.showsSync = c.showsSync;
        Cell(c.cell).RedrawWindow();
        CClientDC dc(&Cell(c.cell));
        EXPECT_EQ(dc.GetPixel(0, 9), frame.colors.GetColor(c.outer)) << c.cell << c.showsSync;
        EXPECT_EQ(dc.GetPixel(1, 9), frame.colors.GetColor(c.inner)) << c.cell << c.showsSync;
    }
}

TEST_F(CellTest, InsertsAndReplacesTabsOrStaysAsItWas)
{
    ASSERT_TRUE(Show({ { { Tick("A", "", 3), Tick("B", "", 3) } } }));
    ASSERT_TRUE(Cell().InsertTabs(0, NamedTabs(2, "N")));
    // New tabs go in after the given index and the first of them is shown. Of two equal names one
    // gets a number. The newcomers also take over the sync group and the rectangle of the cell's
    // other tabs.
    EXPECT_EQ(Tabs(), " A [N(1)] N  B ");
    EXPECT_EQ(Cell().GetPaneDataAt(2)->SyncID, 3);
    EXPECT_EQ(Cell().GetPaneDataAt(2)->Rect, Cell().GetPaneDataAt(0)->Rect);

    ProbePane::failsToCreate = true;
    // The second call is made only if the first has returned false, so this passes only when both
    // fail. The old tabs and the old mode must then still be there.
    EXPECT_FALSE(Cell().RebuildTabs(0, NamedTabs(2, "X")) || Cell().SwitchMode(ModeKChart, false));
    ProbePane::failsToCreate = false;
    EXPECT_EQ(Tabs(), " A [N(1)] N  B ");
    EXPECT_EQ(Pane()->GetCurrentModeNo(), ModeTick);

    // Four tabs and twenty more would make 24. The cell stops at 16, leaves out the last eight and
    // still reports success.
    ASSERT_TRUE(Cell().InsertTabs(3, NamedTabs(20, "")));
    EXPECT_EQ(Cell().GetTabCount(), 16);
    EXPECT_FALSE(StateOf(CmdAddTab).isEnabled);
    // Index 5 is beyond the single new tab, which is shown all the same.
    ASSERT_TRUE(Cell().RebuildTabs(5, NamedTabs(1, "X")));
    EXPECT_EQ(Tabs(), "[X]");
}

TEST_F(CellTest, AnotherKindTakesOverWhatWasShown)
{
    struct {
        CString tab, cell, page;
        bool force;
        const char *symbol, *list;
    } cases[] = {
        { Tick("A", "List='2,TSE'"), "", "", false, "A", "2,TSE" },
        { Tick("A", "List='2,TSE'"), "", "", true, "A", "0," },
        { Tick("A", "List='3,Rank'"), "", "", false, "A", "0," },
        { Tab(0), "MultiSync='1'", "SyncSymbol='1'", false, "of the pages", "0," },
        { Tab(0), "MultiSync='1'", "", false, "of the cell", "0," },
        { Tab(0), "MultiSync='1'", "SyncSymbol='1'", true, "", "0," },
    };
    for (auto& c : cases) {
        ASSERT_TRUE(Show({ { { c.tab }, c.cell } }, c.page));
        // Set after Show, which builds the page anew, and before the switch that reads them.
        document.GetPageSet()->Symbol = "of the pages";
        Cell().GetCellData().SyncSymbol = "of the cell";
        ASSERT_TRUE(Cell().SwitchModeCommand(ModeKChart, c.force));
        EXPECT_EQ(Probe().Settings().symbol, c.symbol);
        EXPECT_EQ(Probe().Settings().list.ToString(), c.list);
        EXPECT_EQ(Probe().events, "init ");
        EXPECT_EQ(document.GetChangeLevel(), 2);
    }

    ASSERT_TRUE(Show({ { { Tick("A", "Lock='1'") } } }));
    // The lock is among the settings of the tick mode. Going to the chart and back must find those
    // again and not start from defaults; a locked tab may switch to the chart but not to the
    // sector mode.
    Command(SwitchTo(ModeKChart));
    EXPECT_TRUE(StateOf(SwitchTo(ModeKChart)).isChecked);
    EXPECT_FALSE(StateOf(SwitchTo(ModeSector)).isEnabled || Cell().SwitchMode(ModeSector, false));
    Command(SwitchTo(ModeTick));
    EXPECT_TRUE(Probe().Settings().isLocked) << "its earlier settings";
}

TEST_F(CellTest, TheWizardsSymbolGoesBeforeTheOneThatWasShown)
{
    for (auto* chosen : { "", "2317.TW" }) {
        ASSERT_TRUE(Show({ { { Tick("A") } } }));
        CWizardPropertySheet wizard(&frame);
        // The wizard isn't opened: mode and symbol are put straight into it, so that only the
        // taking over of its result is tested.
        wizard.SetMode(ModeKChart);
        wizard.GetModeData(ModeKChart)->SetActiveSymbol(chosen, TRUE, FALSE);
        Cell().TakeWizardResult(wizard, true);
        EXPECT_EQ(Probe().Settings().symbol, *chosen ? chosen : "A");
    }
}

TEST_F(CellTest, TabsFollowOneSymbolWhenAskedTo)
{
    ASSERT_TRUE(Show({ { { Tick("2330.TW", "List='2,TSE'"), Tick("B"), Tick("C"), Tick("D", "Lock='1'") } } }));
    // Starts B's pane and goes back, so that the sync later meets a running pane in B and one not
    // yet started in C.
    ClickTab("B");
    ClickTab("2330.TW");
    Answer(IDCANCEL);
    Command(CmdMultiSync);
    EXPECT_EQ(Tabs(), "[2330.TW] B  C  D ");

    Answer(IDOK);
    Command(CmdMultiSync);
    EXPECT_EQ(Cell().GetTabStrip().GetCaptionText(), "晶圓代工");
    EXPECT_EQ(Tabs(), "[2330.TW] 商品盤勢  商品盤勢  商品盤勢 ");
    SendSymbol(*View(), "X");
    // The running pane is told the list and the symbol when the sync begins, and then X. C, not
    // started, gets no events, but its settings carry the same list.
    EXPECT_EQ(Probe(1).events, "init hidden 2,TSE 2330.TW X ");
    EXPECT_EQ(Probe(2).events, "");
    EXPECT_EQ(Probe(2).Settings().list, Probe(0).Settings().list);
    EXPECT_EQ(Cell().GetTabStrip().GetCaptionText(), "X");

    Answer(IDOK);
    Command(CmdMultiSync);
    SendSymbol(*View(), "Y");
    // After the sync has ended, Y reaches the shown tab alone. B and C keep X, the last symbol
    // they shared, and the locked D has kept its own throughout.
    EXPECT_EQ(Tabs(), "[Y] X  X  D ");
    EXPECT_EQ(Cell().GetTabStrip().GetCaptionText(), "");
}

TEST_F(CellTest, DeletesRenamesAndOrdersTabs)
{
    constexpr int OrderUp = 1101;
    ASSERT_TRUE(Show({ { { Tick("A"), Tick("B"), Tick("C") } } }));
    ClickTab("C");
    frame.Then([&] {
        user.Click(*Dialog().GetDlgItem(OrderUp));
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    Command(CmdOrderTabs);
    // C moved up one place and is still the shown tab: the selection goes with the pane, not with
    // the index.
    EXPECT_EQ(Tabs(), " A [C] B ");
    EXPECT_EQ(Pane()->GetPaneName(), "") << "goes on following its symbol";

    frame.Then([&] {
        user.Type("mine");
        user.Key(VK_RETURN);
    });
    Command(CmdRenameTab);
    EXPECT_EQ(Tabs(), " A [mine] B ");

    // Cancelling keeps all three. Deleting the tab in the middle shows the one before it; deleting
    // the first shows the one that moves up into its place.
    for (auto [answer, left] : { std::pair(IDCANCEL, " A [mine] B "), { IDOK, "[A] B " }, { IDOK, "[B]" } }) {
        Answer(answer);
        Command(CmdDeleteTab);
        EXPECT_EQ(Tabs(), left);
    }
    EXPECT_FALSE(StateOf(CmdDeleteTab).isEnabled);
    EXPECT_EQ(CWnd::GetFocus(), Pane());
}

TEST_F(CellTest, SurvivesItsPageClosingUnderAQuestion)
{
    for (UINT command : { CmdDeleteTab, CmdMultiSync, CmdRenameTab, CmdOrderTabs, CmdTabRotation }) {
        ASSERT_TRUE(Show({ { { Tick("A"), Tick("B") } } }));
        // While the question is open, the page it was asked on is replaced, and only then comes
        // the OK. The command goes on after its cell has gone and must not touch the new tabs. The
        // bare handle can still be sent to if the dialog has closed meanwhile.
        frame.Then([&] {
            HWND dialog = Dialog();
            Show({ { { Tick("C"), Tick("D") } } });
            ::SendMessage(dialog, WM_COMMAND, IDOK, 0);
        });
        Command(command);
        EXPECT_EQ(Tabs(), "[C] D ") << command;
    }
}

TEST_F(CellTest, ChoosesTabsAndCommandsFromTheMenuOfItsStrip)
{
    ASSERT_TRUE(Show({ { { Tick("A"), Tick("B") } } }));
    auto choose = [&](int steps) {
        // Copies steps, because the keys are pressed after choose has returned and a reference to
        // its parameter would no longer be valid.
        frame.Then([=, this] {
            for (int step = 0; step < steps; ++step)
                user.Key(VK_DOWN);
            user.Key(VK_RETURN);
        });
    };
    // The menu lists the tabs first, so two steps down reach B. The fourth stop deletes the shown
    // tab, and the OK queued after it answers the question that follows.
    choose(2);
    ClickTab("A", VK_RBUTTON);
    EXPECT_EQ(Tabs(), " A [B]");
    choose(4);
    Answer(IDOK);
    ClickTab("B", VK_RBUTTON);
    EXPECT_EQ(Tabs(), "[A]");
}

TEST_F(CellTest, ReachesTabsThatHaveNoRoomInTheStrip)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } } }));
    ASSERT_TRUE(Cell().InsertTabs(0, NamedTabs(15, "a rather long name")));
    // With sixteen long titles, showing the last one pushes A out of the strip. The click near the
    // right edge opens a list of the tabs, and one step down in it is A.
    Cell().SetActiveTab(15);
    auto& strip = Cell().GetTabStrip();
    EXPECT_TRUE(ShowsText(strip, strip.GetTabText(15)) && !ShowsText(strip, "A"));
    frame.Then([&] {
        user.Key(VK_DOWN);
        user.Key(VK_RETURN);
    });
    user.Click(strip, { PlaceOf(strip).Width() - 5, 9 });
    EXPECT_TRUE(Cell().GetActiveIndex() == 0 && ShowsText(strip, "A"));
}

TEST_F(CellTest, TabsTakeTurnsWithoutTakingTheKeyboard)
{
    TestClock clock;
    ASSERT_TRUE(Show({ { { Tick("A"), Tick("B") }, "Rotate='1' RotateTime='5'" } }));
    frame.SetFocus();
    CWnd elsewhere;
    elsewhere.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1, 1), &frame, 1);
    elsewhere.SetFocus();
    // The waits add up: 4900 ms is short of the five seconds, 5100 is past them, and 10100 is past
    // the second turn. The clock moves in steps of 100 ms, so that the timers run on the way.
    for (auto [waitMs, tabs] : { std::pair(4900, "[A] B "), { 200, " A [B]" }, { 5000, "[A] B " } }) {
        clock.Advance(app, waitMs, 100);
        EXPECT_EQ(Tabs(), tabs);
    }
    EXPECT_EQ(CWnd::GetFocus(), &elsewhere);
    EXPECT_EQ(document.GetChangeLevel(), 0);
    MSG click { .hwnd = *Pane(), .message = WM_RBUTTONUP };
    EXPECT_TRUE(Pane()->PreTranslateMessage(&click)) << "no menu for a pane that is about to go";

    // What the user types, chooses or draws there is for the tab that he sees.
    CEdit field;
    field.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 50, 20), &Cell(), 99);
    field.SetFocus();
    // The text has to change in each round. Typing counts for ten seconds after the last change,
    // and three rounds last fifteen.
    for (int turn = 0; turn < 3; ++turn) {
        field.ReplaceSel("2");
        clock.Advance(app, 5000, 100);
        EXPECT_EQ(Tabs(), "[A] B ");
    }
    field.DestroyWindow();
    Pane()->SetCapture();
    clock.Advance(app, 5000, 100);
    EXPECT_EQ(Tabs(), "[A] B ");
    ReleaseCapture();

    FakeTools tools;
    tools.tool = 1; // in hand for the chart that he sees
    frame.tools = &tools;
    // The pointer moves by a pixel in each round, which renews the tool's claim. When it then
    // rests for longer than ten seconds, the tabs take turns again.
    for (int step = 1; step < 4; ++step) {
        CPoint place(step, step);
        frame.ClientToScreen(&place);
        SetCursorPos(place.x, place.y);
        clock.Advance(app, 5000, 100);
        EXPECT_EQ(Tabs(), "[A] B ");
    }
    clock.Advance(app, 12000, 100);
    EXPECT_EQ(Tabs(), " A [B]") << "a forgotten tool";
    Cell().SetActiveTab(0);
    frame.tools = nullptr;

    frame.isViewActive = false;
    clock.Advance(app, 5000, 100);
    EXPECT_EQ(Tabs(), "[A] B ");
}

TEST_F(CellTest, OffersOnlyWhatThePageAllows)
{
    const UINT commands[] = { CmdAddTab, CmdDeleteTab, CmdRenameTab, CmdOrderTabs, CmdMultiSync, CmdTabRotation,
        CmdPaneSettings, SwitchTo(ModeKChart), CmdRestoreSystemPageButton, CmdShowTabStrip };
    // Each digit of enabled stands for the command at the same place in the list above.
    // "0001000000" leaves a locked page with CmdOrderTabs alone, and in a cell that rotates
    // "0000110100" leaves syncing, rotation and the switch to the chart.
    struct {
        const char *cell, *page, *enabled;
    } cases[] = {
        { "", "", "1111111100" },
        { "", "Lock='1'", "0001000000" },
        { "", "System='1'", "0000001010" },
        { "", "Rotate='1'", "0000000100" },
        { "Rotate='1'", "", "0000110100" },
    };
    for (auto& c : cases) {
        ASSERT_TRUE(Show({ { { Tick("A"), Tick("B") }, c.cell } }, c.page));
        CString enabled;
        for (auto command : commands)
            enabled += StateOf(command).isEnabled ? "1" : "0";
        EXPECT_EQ(enabled, c.enabled) << c.cell << c.page;
    }
}

TEST_F(CellTest, HandsCommandsToTheShownPaneOfTheActiveCell)
{
    ASSERT_TRUE(Show({ { { Tick("A") } }, { { Tick("B") } } }));
    user.Click(*Pane(1));
    for (UINT command : std::initializer_list<UINT> {
             CmdPaneSettings, CmdFontLarger, CmdReferenceSettings, CmdSymbolTrendPage, CmdSymbolChartPage })
        Command(command);
    EXPECT_EQ(Probe(0, 0).events, "init ");
    // Of the five commands three reach the shown pane of the clicked cell. The other two open
    // pages in the frame instead, with that pane's symbol B.
    EXPECT_EQ(Probe(0, 1).events, "init command:6115 command:6105 command:7511 ");
    EXPECT_EQ(frame.opened, (std::vector<CString> { "1:B", "0:B" }));
}

TEST_F(CellTest, DrawingToolsGoWithTheShownPane)
{
    constexpr int Line = 1, Refused = 20;
    ASSERT_TRUE(Show({ { { Tick("A"), Tick("B") } } }));
    EXPECT_FALSE(StateOf(CmdSelectTool + static_cast<UINT>(Line)).isEnabled) << "a frame without tools";
    FakeTools tools;
    frame.tools = &tools;
    // Choosing a tool that is already in hand puts it back, hence the 0 in the third step, while a
    // refused tool leaves the current one as it was.
    for (auto [chosen, current] : { std::pair(Line, Line), { Refused, Line }, { Line, 0 }, { Line, Line } }) {
        Command(CmdSelectTool + static_cast<UINT>(chosen));
        EXPECT_EQ(tools.tool, current);
    }
    ClickTab("B");
    EXPECT_EQ(tools.host, Pane());

    Cell().GetActivePaneData()->LoadToolData("B");
    Cell().GetActivePaneData()->AddTool("line");
    for (UINT answer : { IDCANCEL, IDOK }) {
        frame.Then([answer] {
            EXPECT_TRUE(
                std::ranges::any_of(DrawnTexts(Dialog()), [](auto& shown) { return shown.text.Find(" 1 條") >= 0; }));
            Dialog().SendMessage(WM_COMMAND, answer);
        });
        Command(CmdClearTools);
        EXPECT_EQ(Cell().GetActivePaneData()->GetToolCount(), answer == IDOK ? 0 : 1);
    }

    Cell().GetActivePaneData()->AddTool("line");
    Cell().ClearActiveTab();
    EXPECT_TRUE(tools.host == nullptr && tools.tool == ToolPointer);
    EXPECT_EQ(Cell().GetActivePaneData()->GetToolCount(), 0) << "another pane may show another symbol";
    // The count is that of the figures now loaded. The line itself isn't lost: it stays filed
    // under symbol B.
    EXPECT_EQ(Cell().GetActivePaneData()->GetToolDataCommand(), "[B]line");
    // The frame belongs to the fixture and outlives the local tools, so its pointer to them is
    // taken back.
    frame.tools = nullptr;
}

TEST_F(CellTest, AnEmptyCellIsPickedFirstAndThenAsksForContent)
{
    Answer(IDOK); // what the page lacks
    // The sector mode has no pane here, so the first cell shows that mode's name and the note on a
    // missing kind, while the second invites the user to choose.
    ASSERT_TRUE(Show({ { { Tab(ModeSector) } }, { { Tab(ModeUnassigned) } } }));
    EXPECT_TRUE(ShowsText(*Pane(0), "資金流向") && ShowsText(*Pane(0), GetString(58451)));
    EXPECT_TRUE(ShowsText(*Pane(1), "請設定欄框內容"));
    auto asksAfter = [](CWnd& window, UINT message, WPARAM wParam, CPoint point = {}) {
        auto* cell = window.IsKindOf(RUNTIME_CLASS(CPaneFrame)) ? &window : window.GetParent();
        window.SendMessage(message, wParam, MAKELPARAM(point.x, point.y));
        MSG posted;
        // The request for the wizard is posted to the cell as a command. Taking it off the queue
        // keeps the dialog from opening and the next check from finding an old request.
        return PeekMessage(&posted, *cell, WM_COMMAND, WM_COMMAND, PM_REMOVE) && posted.wParam == CmdContentWizard;
    };
    EXPECT_FALSE(asksAfter(*Pane(0), WM_LBUTTONDBLCLK, 0));
    // The default point, the pane's corner, lies beside the frame, so this click only activates
    // the cell and the same click two lines on asks.
    EXPECT_FALSE(asksAfter(*Pane(1), WM_LBUTTONDOWN, 0));
    EXPECT_TRUE(Cell(1).IsActiveCell());
    EXPECT_TRUE(asksAfter(*Pane(1), WM_LBUTTONDOWN, 0));
    EXPECT_TRUE(asksAfter(*Pane(1), WM_KEYDOWN, VK_RETURN));
    EXPECT_FALSE(asksAfter(*Pane(0), WM_LBUTTONDOWN, 0));
    EXPECT_TRUE(asksAfter(*Pane(1), WM_LBUTTONDOWN, 0, user.CenterOf(*Pane(1)))) << "the invitation itself";
    EXPECT_FALSE(asksAfter(*Pane(1), WM_LBUTTONDBLCLK, 0, user.CenterOf(*Pane(1)))) << "a second time";
    EXPECT_TRUE(asksAfter(Cell(1), WM_COMMAND, CmdAddTab));
    EXPECT_EQ(Cell(1).GetActiveIndex(), 1);
    QOSAppInitState(1);
    EXPECT_FALSE(asksAfter(*Pane(1), WM_KEYDOWN, VK_RETURN)) << "still signing in";
}
