/*
 * Drives the commands and context menus of a quote pane and checks the result in the pane, its
 * settings and the stored columns. The text functions for field lists and sheet cells are tested
 * first, without a pane. Commands go directly through Command, while menu items need InMenuAt,
 * which opens the menu with a right click, runs the test's step by a timer while it is open, and
 * closes it. Item and Offers look into the open menu, so they belong inside such a step.
 */
#include "panes/quote/tests/QuoteWorld.h"
#include "ui/quote/QuoteSheet.h"

#include "pages/PageCommands.h"
#include "pages/pane/PaneCommands.h"
#include "panes/quote/QuoteFieldList.h"

namespace {

using Rows = std::vector<CString>;

class QuoteCommands : public testing::Test, public QuoteWorld {
protected:
    QuoteCommands() { SetColumns("1,2,48,52"); }

    // Goes through the windows of this thread and keeps the last visible popup bar. A menu has to
    // be open, since the result is dereferenced. The callback captures nothing, because Windows
    // wants a plain function, and the result travels through its parameter.
    static CXTPPopupBar& OpenMenu()
    {
        CXTPPopupBar* menu = nullptr;
        auto find = [](HWND window, LPARAM found) -> BOOL {
            auto* bar = DYNAMIC_DOWNCAST(CXTPPopupBar, CWnd::FromHandle(window));
            if (bar && bar->IsWindowVisible())
                *reinterpret_cast<CXTPPopupBar**>(found) = bar;
            return TRUE;
        };
        EnumThreadWindows(GetCurrentThreadId(), find, reinterpret_cast<LPARAM>(&menu));
        return *menu;
    }
    // TRUE makes the search go into submenus. The result is null for an item that the menu doesn't
    // have, while Offers is false for a missing item and for a disabled one.
    static CXTPControl* Item(UINT id) { return OpenMenu().GetControls()->FindControl(id, TRUE); }
    static bool Offers(UINT id) { return Item(id) && Item(id)->GetEnabled(); }

    // The step runs while the menu of that point of the grid is open; by a timer, so the clock has to run.
    void InMenuAt(CPoint point, std::function<void()> step)
    {
        auto hasRun = false;
        ReleaseClock();
        // Queued before the right click, because the open menu holds up the code after it until
        // CloseAll. The flag catches a menu that never opened, where the expectations in the step
        // would be skipped unnoticed.
        frame.Then([&] {
            hasRun = true;
            step();
            menu_tracker::CloseAll();
        });
        user.Move(Grid(), point);
        user.RightClick(Grid(), point);
        app.Pump();
        ASSERT_TRUE(hasRun);
    }
    void InBodyMenu(std::function<void()> step) { InMenuAt(Grid().GetCellRect(0, 2).CenterPoint(), std::move(step)); }
    void InHeaderMenu(int column, std::function<void()> step)
    {
        InMenuAt(Grid().GetColumnRect(column).CenterPoint(), std::move(step));
    }
    CString StoredColumns()
    {
        hub->GetTitleMgr()->Update();
        return hub->GetTitleMgr()->GetTitle(0)->GetFieldList();
    }

    const CString cheap = "1218.TW", dear = "2330.TW";
};

}

TEST(QuoteFieldList, ColumnsComeAndGoWithAllTheirLevels)
{
    // Commas separate columns and a colon the levels inside one, so column 1 is "48:78" as a
    // whole. A column past the end appends when inserting and changes nothing when deleting. The
    // last remaining column can't be deleted.
    struct {
        const char* fields;
        int column;
        const char *inserted, *deleted;
    } cases[] = {
        { "1,48:78,51", 0, "1,7,48:78,51", "1,48:78,51" },
        { "1,48:78,51", 1, "1,48:78,7,51", "1,51" },
        { "1,48:78,51", 2, "1,48:78,51,7", "1,48:78" },
        { "1,48:78,51", 3, "1,48:78,51,7", "1,48:78,51" },
        { "1", 0, "1,7", "1" },
    };
    for (auto& c : cases) {
        EXPECT_EQ(WithFieldAfter(c.fields, c.column, 7), c.inserted);
        EXPECT_EQ(WithoutColumn(c.fields, c.column), c.deleted);
    }
    // A field that isn't exported leaves its place empty, so the others keep theirs.
    EXPECT_EQ(GetExportedFields("1,253,48,126"), "1,,48,");
    // A comma or quote puts the cell in quotes, with inner quotes doubled. Text that a spreadsheet
    // would take for a formula gets an apostrophe, also after a leading space; "-1.50" is a plain
    // number and stays, "-2+f()" does not.
    const std::pair<const char*, const char*> cells[] = { { "-1.50", "-1.50" }, { "--", "--" }, { "", "" },
        { "1,200", "\"1,200\"" }, { "a\"b", "\"a\"\"b\"" }, { " =A1", "'=A1" }, { "-2+f()", "'-2+f()" } };
    for (auto [text, cell] : cells)
        EXPECT_EQ(ToSheetCell(text), cell);
}

TEST_F(QuoteCommands, ASheetHasAllFieldsThatShareAColumn)
{
    EXPECT_EQ(MakeQuoteSheet(cheap, "1:2,48:78"), MakeQuoteSheet(cheap, "1,2,48,78"));
}

TEST_F(QuoteCommands, TheBodyMenuOffersWhatTheListAllows)
{
    Open({ { "ListID", AddList("mine", "#a," + cheap) } });
    InBodyMenu([] {
        EXPECT_TRUE(Offers(ID_QUOTE_SHOWSUBTITLE) && Offers(ID_QUOTE_EDITSYMBOLS) && Offers(page_command::Copy));
        EXPECT_TRUE(Item(CmdShowTitle)->GetChecked());
        // Here the item has to be missing altogether; a disabled one would fail.
        EXPECT_FALSE(Item(CmdRestorePaneOfSystemPage));
    });
    Open({ { "ListID", CListID(ListExplicit, cheap).ToString() } });
    InBodyMenu(
        [] { EXPECT_FALSE(Offers(ID_QUOTE_SHOWSUBTITLE) || Offers(ID_QUOTE_EDITSYMBOLS) || Offers(CmdShowTitle)); });
    Open({ { "ListID", CListID(ListExplicit, cheap).ToString() }, { "ShowType", "2" } });
    EXPECT_FALSE(StateOf(page_command::Copy).isEnabled);
}

TEST_F(QuoteCommands, ColumnsAreInsertedAndDeletedInAllPanesOfTheirSet)
{
    auto tab = QuoteTab({ { "ListID", AddList("mine", cheap + "," + dear) } });
    ASSERT_TRUE(Show({ { { tab } }, { { tab } } }));
    InHeaderMenu(0, [] {
        EXPECT_FALSE(Offers(ID_QUOTE_DELETECOLUMN));
        // The items that insert a column have the field number as their ID: 7 goes in after column
        // 0, where the menu was opened.
        Item(7)->OnExecute();
    });
    EXPECT_EQ(StoredColumns(), "1,7,2,48,52");
    EXPECT_EQ(Quotes(1).GetColumns().GetField(1), 7);

    // Column 3 is field 48 since the insertion. Sorting by it puts the dearer stock first.
    user.Click(Grid(), Grid().GetColumnRect(3).CenterPoint());
    app.Pump();
    ASSERT_EQ(ScreenRows(), (Rows { dear, cheap }));
    for (auto [answer, columns] : { std::pair(IDNO, "1,7,2,48,52"), std::pair(IDYES, "1,7,2,52") }) {
        InHeaderMenu(3, [&] {
            // The answer is set beforehand, because the question holds up OnExecute until it is
            // closed.
            Answer(answer);
            Item(ID_QUOTE_DELETECOLUMN)->OnExecute();
        });
        EXPECT_EQ(StoredColumns(), columns);
    }
    EXPECT_EQ(ScreenRows(), (Rows { cheap, dear })) << "the sort went with its column";

    // The question is about column 2 of "1,7,2,52", which is field 2. While it is open the set
    // becomes "1,52,7,2", where place 2 holds field 7. Deleting by place would remove the wrong
    // one; by field it leaves "1,52,7".
    InHeaderMenu(2, [&] {
        frame.Then([&] {
            SetColumns("1,52,7,2"); // in another frame
            Dialog().SendMessage(WM_COMMAND, IDYES);
        });
        Item(ID_QUOTE_DELETECOLUMN)->OnExecute();
    });
    EXPECT_EQ(StoredColumns(), "1,52,7") << "the one that was asked about";
}

TEST_F(QuoteCommands, TheSymbolMenuIsAboutTheSymbolUnderTheMouse)
{
    Open({ { "ListID", AddList("mine", cheap + "," + dear) } });
    auto cell = Grid().GetCellRect(1, 1);
    InMenuAt({ cell.left + 12, cell.CenterPoint().y }, [&] {
        EXPECT_TRUE(Offers(CmdAddToList) && Offers(ID_QUOTE_EDITSYMBOLS));
        // The row under the mouse, not the one the cursor was on, sets the symbol, and the cursor
        // moves along.
        EXPECT_EQ(frame.currentSymbol.SpanExcluding("|"), dear);
        EXPECT_EQ(CursorSymbol(), dear);
    });
}

TEST_F(QuoteCommands, APaneMayEndUnderItsMenu)
{
    Open({ { "ListID", AddList("mine", cheap) } });
    InHeaderMenu(2, [&] {
        // The view is gone when the item runs. The command must cope with that and leave the
        // columns alone.
        frame.GetActiveView()->DestroyWindow();
        Item(7)->OnExecute();
    });
    EXPECT_EQ(hub->GetTitleMgr()->GetTitle(0)->GetFieldList(), "1,2,48,52");
}

TEST_F(QuoteCommands, RotationPagesUntilItIsSwitchedOff)
{
    Open({ { "ListID", AddList("mine", Join(MostTraded(100))) } });
    Command(ID_QUOTE_ROTATE);
    EXPECT_EQ(document.GetChangeLevel(), ContentChange);
    Advance(3000);
    EXPECT_EQ(Settings().GetScreenStart(), Quotes().GetGrids().GetPaging().GetRowsPerScreen());
    Command(ID_QUOTE_ROTATE);
    // Twice the time of a step, so a timer that is still running would show.
    Advance(6000);
    EXPECT_EQ(Settings().GetScreenStart(), Quotes().GetGrids().GetPaging().GetRowsPerScreen());
}

TEST_F(QuoteCommands, ColumnsShiftInAllGridsWhileTheyDoNotFit)
{
    SetColumns("1,2,48,52,7,8,9,49,50");
    Open({ { "ListID", AddList("mine", Join(MostTraded(100))) } });
    Command(ID_COLUMNS_RIGHT);
    // Shifting columns is no change of the document.
    EXPECT_EQ(document.GetChangeLevel(), 0);

    Command(ID_QUOTE_ONEACROSS + 1);
    ASSERT_EQ(Quotes().GetGrids().GetCount(), 2);
    EXPECT_TRUE(StateOf(ID_QUOTE_ONEACROSS + 1).isChecked);
    constexpr int Last = 8;
    // The last column is whole when its visible width equals the width in the settings. cmp_equal
    // compares the two correctly even if only one of them is signed.
    auto isLastWhole
        = [&] { return std::cmp_equal(Grid(1).GetColumnRect(Last).Width(), Settings().GetColumnWidths()[Last]); };
    ASSERT_FALSE(isLastWhole());
    // Eight steps reach the last of nine columns at any width; those beyond the end have no
    // effect.
    for (int step = 0; step < Last; ++step)
        Command(ID_COLUMNS_RIGHT);
    EXPECT_TRUE(isLastWhole());
    EXPECT_GT(Settings().GetFirstCol(), 2);
    EXPECT_FALSE(Quotes().GetDlgItem(ID_COLUMNS_RIGHT)->IsWindowEnabled());
    EXPECT_TRUE(Settings().IsAutoColumnWidth());
    Command(ID_QUOTE_AUTOWIDTH);
    EXPECT_TRUE(isLastWhole()) << "new widths leave the place";
    Command(ID_COLUMNS_LEFT);
    EXPECT_FALSE(isLastWhole());
}

TEST_F(QuoteCommands, SwitchesAndFontSizesShowAtOnce)
{
    Open({ { "ListID", AddList("mine", "#a," + cheap + ",#b," + dear) } });
    Command(ID_QUOTE_SHOWSUBTITLE);
    // Two headings and two stocks make four rows; without the headings two are left, and the
    // second stock moves up to row 1.
    EXPECT_EQ(Quotes().GetGrids().GetPaging().rowCount, 2);
    EXPECT_EQ(CellText(Grid(), 1, 0), dear);
    EXPECT_EQ(CursorSymbol(), cheap);
    Command(CmdShowTitle);
    EXPECT_EQ(Quotes().GetCaptionHeight(), 0);
    Command(ID_QUOTE_SHOWHEADER);
    // Without the header the first row begins at the upper edge of the grid.
    EXPECT_EQ(Grid().GetRowRect(0).top, 0);

    auto height = Grid().GetRowHeight();
    Command(CmdFontLarger);
    EXPECT_GT(Grid().GetRowHeight(), height);
    Command(CmdFontDefault);
    // The pane was opened without a font size, so the default must give back exactly the height it
    // started with.
    EXPECT_EQ(Grid().GetRowHeight(), height);
}
