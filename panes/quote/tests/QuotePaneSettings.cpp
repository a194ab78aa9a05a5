/*
 * Changes the settings of a sorted quote pane and checks that sort, cursor and widths survive
 * unless the change itself ends them. Some tests hand the pane an edited copy of its settings,
 * others go through the real settings sheet or content wizard. A dialog blocks the command that
 * opens it, so its step is posted beforehand and runs in the dialog's own message loop. The
 * document's change level tells whether the page counts as edited.
 */
#include "pages/pane/PaneCommands.h"
#include "panes/quote/tests/QuoteWorld.h"
#include "platform/dlg/sheet.h"
#include "shell/Messages.h"

namespace {

// The sort column is stored as a field number, not as a position among the columns.
constexpr int PriceField = 48;

class QuotePaneSettingsTest : public testing::Test {
protected:
    // Sorted by price, the cursor on the last row.
    QuotePaneSettingsTest()
    {
        world.SetColumns("1,2,48");
        // The list has 2317.TW before 2330.TW and the sort turns them round, so a sort that got
        // lost shows at once in the rows.
        world.Open(
            { { "ListID", world.AddList("Mine", "#Chips,2317.TW,2330.TW,#Banks,2888.TW") }, { "SortColumn", "48" },
                { "Ascending", "1" }, { "ActiveSymbolID", "2888.TW" }, { "ColumnWidth", "101,102,103" } });
    }
    void Change(const std::function<void(CQuoteModeData&)>& edit)
    {
        // The edit is made on a copy, so the pane still has its old settings when it is given the
        // new ones.
        CQuoteModeData copy(world.Settings());
        edit(copy);
        world.Quotes().OnModeDataChanged(&copy);
        world.app.Pump();
    }
    // Posted, since the clock stands still.
    void InNextDialog(std::function<void()> step)
    {
        // The step is taken out of nextStep before it runs, so it can queue another one for a
        // further box, as the wizard test does.
        steps.onNotify = [this](UINT, int, LPARAM) { std::exchange(nextStep, {})(); };
        nextStep = std::move(step);
        steps.PostMessage(WM_USER);
    }
    // The step gets the dialog's page; then that button is pressed.
    void Run(UINT command, UINT button, const std::function<void(CWnd&)>& step)
    {
        // References are enough here, because Command returns only after the dialog has closed.
        // The cast throws if some other window has come up instead of a sheet or wizard.
        InNextDialog([&] {
            auto& sheet = dynamic_cast<CPropertySheet&>(world.Dialog());
            step(*sheet.GetActivePage());
            sheet.SendMessage(WM_COMMAND, button);
        });
        world.Command(command);
    }

    using Rows = std::vector<CString>;
    QuoteWorld world;
    Receiver steps;
    std::function<void()> nextStep;
};

}

TEST_F(QuotePaneSettingsTest, OtherGridsKeepSortCursorAndWidths)
{
    auto rows = world.ScreenRows();
    world.Command(CmdOneColumn + 1);
    ASSERT_EQ(world.Quotes().GetGrids().GetCount(), 2);
    EXPECT_TRUE(world.StateOf(CmdOneColumn + 1).isChecked);
    EXPECT_EQ(world.document.GetChangeLevel(), ContentChange);

    // Two rows by the two columns set above make four grids.
    Change([](auto& settings) {
        settings.SetRow(2);
        settings.SetShowHeader(0);
    });
    ASSERT_EQ(world.Quotes().GetGrids().GetCount(), 4);
    EXPECT_FALSE(world.Grid(3).IsHeaderShown());
    EXPECT_EQ(world.Grid(3).GetRowHeight(), world.Grid(0).GetRowHeight());
    EXPECT_EQ(world.ScreenRows(), rows);
    EXPECT_EQ(world.CursorSymbol(), "2888.TW");
    EXPECT_EQ(world.Settings().GetColumnWidths(), (std::vector<UINT> { 101, 102, 103 }));
}

TEST_F(QuotePaneSettingsTest, SectionsFollowTheirSwitches)
{
    const Rows bySection { "#Chips", "2330.TW", "2317.TW", "#Banks", "2888.TW" };
    ASSERT_EQ(world.ScreenRows(), bySection);
    Change([](auto& settings) { settings.SetShowSubTitle(0); });
    // Five entries less the two headings. Row 2 is then 2888.TW, still behind both chips, so the
    // sections keep their order even while their headings are hidden.
    EXPECT_EQ(world.Quotes().GetGrids().GetPaging().rowCount, 3);
    EXPECT_EQ(world.CellText(world.Grid(), 2, 0), "2888.TW");
    EXPECT_EQ(world.CursorSymbol(), "2888.TW");
    Change([](auto& settings) { settings.SetShowSubTitle(1); });
    EXPECT_EQ(world.ScreenRows(), bySection);
}

TEST_F(QuotePaneSettingsTest, ALargerFontMakesRowsHigherAndKeepsTheSort)
{
    auto height = world.Grid().GetRowHeight();
    Change([](auto& settings) { settings.SetFontSize(40); });
    EXPECT_GT(world.Grid().GetRowHeight(), height);
    // Row 0 is the heading, so the first sorted symbol is in row 1.
    EXPECT_EQ(world.CellText(world.Grid(), 1, 0), "2330.TW");
    EXPECT_EQ(world.Settings().GetSortColumn(), PriceField);
}

TEST_F(QuotePaneSettingsTest, AnotherListAndColumnSetAtOnceEndTheSort)
{
    world.AddList("Other", "2888.TW,2330.TW");
    auto& set = *world.hub->GetTitleMgr()->GetTitle(1);
    Change([&](auto& settings) {
        settings.SetListID({ ListUser, "Other" });
        settings.SetTitleListID(set.GetID());
        settings.SetColumn(2);
    });
    // This is the new list's own order. The sort must go together with the list and the columns it
    // was made for.
    EXPECT_EQ(world.ScreenRows(), (Rows { "2888.TW", "2330.TW" }));
    EXPECT_EQ(world.Grid(1).GetColumnCount(), set.GetCount());
    EXPECT_EQ(world.Settings().GetSortColumn(), CQuoteModeData::NoSortColumn);
    EXPECT_EQ(world.Quotes().GetTitle(true).Left(5), "Other");
}

TEST_F(QuotePaneSettingsTest, OnlyAConfirmedSheetReachesThePaneAndItLeavesTheCursorWhereItWent)
{
    constexpr int HeaderBox = 1200;
    Run(CmdPaneSettings, IDCANCEL, [](CWnd& page) { page.CheckDlgButton(HeaderBox, 0); });
    EXPECT_TRUE(world.Grid().IsHeaderShown());
    // A cancelled sheet must not leave the page marked as changed.
    EXPECT_EQ(world.document.GetChangeLevel(), 0);

    Run(CmdPaneSettings, IDOK, [&](CWnd& page) {
        page.CheckDlgButton(HeaderBox, 0);
        // The cursor moves while the sheet holds settings from before, with 2888.TW in them. OK
        // may apply the header box, but must not bring that old symbol back.
        world.Quotes().SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>("2317.TW"));
    });
    EXPECT_FALSE(world.Grid().IsHeaderShown());
    CString symbol;
    world.Settings().GetActiveSymbol(symbol);
    EXPECT_EQ(symbol, "2317.TW");
}

TEST_F(QuotePaneSettingsTest, ThePageMayCloseUnderAnOpenSheetOrWizard)
{
    const std::pair<UINT, UINT> dialogs[] = { { CmdPaneSettings, IDOK }, { CmdContentWizard, ID_WIZFINISH } };
    for (auto [command, button] : dialogs) {
        // The page is replaced first and the button pressed afterwards, so the dialog's result has
        // no pane left to go to. The new page must stay unchanged and no dialog may remain open.
        Run(command, button, [&](CWnd&) { world.Open({}); });
        EXPECT_TRUE(GetModalWindows().empty());
        EXPECT_EQ(world.document.GetChangeLevel(), 0);
    }
}

TEST_F(QuotePaneSettingsTest, TheWizardFillsAnEmptyCellAndAsksBeforeItChangesAFilledOne)
{
    constexpr int LockBox = 1198;
    ASSERT_TRUE(world.Show({ { { world.Tab(ModeUnassigned) } } }));
    Run(CmdNewPane + UINT { ModeQuote }, ID_WIZFINISH, [](CWnd& page) { page.CheckDlgButton(LockBox, 1); });
    ASSERT_TRUE(world.Pane<CQuotePaneWnd>());
    EXPECT_FALSE(world.ScreenRows().empty());

    // No comes first: the lock must still be set when the second round begins, and only Yes may
    // clear it.
    for (UINT answer : { IDNO, IDYES }) {
        EXPECT_TRUE(world.Settings().GetLockSymbol());
        InNextDialog([&] {
            auto& wizard = dynamic_cast<CPropertySheet&>(world.Dialog());
            wizard.PressButton(PSBTN_NEXT);
            // The wizard has to start from the pane's present settings, here the lock set when the
            // cell was filled.
            EXPECT_TRUE(wizard.GetActivePage()->IsDlgButtonChecked(LockBox));
            wizard.GetActivePage()->CheckDlgButton(LockBox, 0);
            wizard.PressButton(PSBTN_FINISH);
            InNextDialog([&] { world.Dialog().SendMessage(WM_COMMAND, answer); });
        });
        world.Command(CmdContentWizard);
    }
    EXPECT_FALSE(world.Settings().GetLockSymbol());
    EXPECT_FALSE(world.ScreenRows().empty());
}
