/*
 * Drives a quote pane by keys, clicks and the symbol dialog, and checks what becomes of its list.
 * ScreenRows and CursorSymbol tell what the pane shows, StoredList what has been saved; the two
 * differ when the pane is sorted or has not yet heard of a change. Steps inside a dialog are
 * queued before the command that opens it, since that command returns only once the dialog has
 * closed. The tests with a hurried user are about actions that come right after a change the user
 * did not make.
 */
#include "panes/quote/tests/QuoteWorld.h"

#include "libs/program/SingleDBChecker.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "panes/quote/QuoteCursorKeys.h"
#include "panes/quote/SymbolEditDlg.h"
#include "platform/win/clipboard.h"

namespace {

using Rows = std::vector<CString>;
using Edit = CSymbolEditDlg;

class QuoteEditing : public testing::Test, public QuoteWorld {
protected:
    QuoteEditing() { SetColumns("1,2,48"); }

    void OpenList(const Rows& entries, Attributes others = {})
    {
        others["ListID"] = AddList("mine", Join(entries));
        Open(others).SetFocus();
    }
    CString StoredList()
    {
        // Unsaved edits are dropped first, so that only what was really saved is compared. A list
        // that does not exist reads as an empty string.
        Lists().RevertSymbolLists();
        CQOSymbolList* list = nullptr;
        return Lists().GetSymbolList("mine", list) ? Join(list->entries) : CString();
    }
    // Runs the step in the next dialog or message box, by a timer: the clock has to run.
    void InNextDialog(std::function<void()> step) { frame.Then(std::move(step)), ReleaseClock(); }
    void Press(UINT button, const CString& entry = {})
    {
        // The text goes in before the button is pressed, since the button acts on it. Without an
        // entry the field is emptied, so nothing left over from an earlier step gets added.
        Dialog().SetDlgItemText(Edit::EntryEdit, entry);
        Dialog().SendMessage(WM_COMMAND, button);
    }
    static bool IsEnabled(UINT button) { return Dialog().GetDlgItem(button)->IsWindowEnabled(); }

    // By price: b, c, a.
    const CString a = "1218.TW", b = "2330.TW", c = "2317.TW", d = "1101.TW";
};

}

TEST(QuoteCursorKeys, GoByWhatTheUserSees)
{
    // Four grids of ten rows, two above two.
    struct {
        // Row-major grids count along the line, so grid 2 (rows 20 to 29) is below grid 0 and Down
        // from row 9 gives 20. Otherwise grid 1 is below grid 0 and Down gives 10.
        bool isRowMajor;
        // A short list leaves grids empty: with 15 rows there is no row 20 below row 9, so Down
        // goes on to row 10 in the next column. With 25 rows, Up from row 10 finds the last filled
        // row of the column before, 24.
        int rowCount;
        UINT key;
        // Equal numbers mean that the key leaves the cursor alone, as Right from row 3 does with
        // 22 rows, where row 23 does not exist. A page is 40 rows: from row 30 of 50, Next stops
        // at the last row, 49.
        int from, to;
    } cases[] = {
        { false, 99, VK_DOWN, 9, 10 },
        { true, 99, VK_DOWN, 9, 20 },
        { true, 99, VK_DOWN, 29, 10 },
        { true, 99, VK_DOWN, 39, 40 },
        { true, 15, VK_DOWN, 9, 10 },
        { true, 25, VK_DOWN, 24, 24 },
        { true, 25, VK_UP, 10, 24 },
        { true, 99, VK_UP, 0, 0 },
        { false, 99, VK_RIGHT, 3, 23 },
        { true, 99, VK_RIGHT, 3, 13 },
        { false, 99, VK_RIGHT, 23, 13 },
        { false, 22, VK_RIGHT, 3, 3 },
        { false, 99, VK_LEFT, 3, 3 },
        { false, 99, VK_LEFT, 77, 77 }, // off screen
        { false, 50, VK_NEXT, 30, 49 },
        { false, 40, VK_NEXT, 3, 3 },
        { false, 99, VK_PRIOR, 30, 0 },
    };
    for (auto& c : cases) {
        QuoteCursorKeys keys(
            { 10, 4, c.rowCount }, { .blockRows = 2, .blockColumns = 2, .isRowMajor = c.isRowMajor }, 0);
        EXPECT_EQ(keys.GetRowAfter(c.key, c.from), c.to) << c.key << " from " << c.from;
    }
}

TEST_F(QuoteEditing, KeysPassHeadingsScrollAndOpenTheSymbol)
{
    auto stocks = MostTraded(100);
    // The second heading moves all later stocks by two: entry 3 is stocks[1], entry 4 is
    // stocks[2].
    Rows entries { "#top", stocks[0], "#rest" };
    entries.insert(entries.end(), stocks.begin() + 1, stocks.end());
    OpenList(entries);
    user.Key(VK_DOWN);
    EXPECT_EQ(CursorSymbol(), stocks[1]);
    auto page = Quotes().GetGrids().GetPaging().GetRowsPerScreen();
    // The cursor starts on row 3 and takes page - 3 steps, which ends on row "page", the first one
    // below the screen. So the screen has to scroll by exactly one row.
    for (int row = 3; row < page; ++row)
        user.Key(VK_DOWN);
    EXPECT_EQ(Settings().GetScreenStart(), 1);
    user.Key(VK_NEXT);
    EXPECT_EQ(CursorSymbol(), entries[2 * page]);
    EXPECT_GE(Quotes().GetGrids().GetActiveGridForCursor(), 0);
    // Two pages back from row 2 * page is row 0, a heading, which cannot hold the cursor. The
    // start must still return to 0, or the top heading would stay out of view.
    user.Key(VK_PRIOR), user.Key(VK_PRIOR), user.Key(VK_UP);
    EXPECT_EQ(CursorSymbol(), stocks[0]);
    EXPECT_EQ(Settings().GetScreenStart(), 0);

    Command(CmdNextSymbol);
    user.Key(VK_RETURN), user.Key(VK_RETURN, { VK_CONTROL });
    EXPECT_EQ(frame.opened, (Rows { "51:" + stocks[1] + "|1,mine", "52:" + stocks[1] + "|1,mine" }));
}

TEST_F(QuoteEditing, DeleteRemovesTheSymbolUnderTheCursorAlsoWhenSorted)
{
    // An "Ascending" of 1 puts the highest price first, as the next check shows.
    OpenList({ "#x", a, b, c }, { { "SortColumn", "48" }, { "Ascending", "1" }, { "ActiveSymbolID", b } });
    ASSERT_EQ(ScreenRows(), (Rows { "#x", b, c, a }));
    user.Key(VK_DELETE);
    EXPECT_EQ(ScreenRows(), (Rows { "#x", c, a }));
    EXPECT_EQ(CursorSymbol(), c);
    // The stored list keeps its own order, a before c, although the screen shows c first. Only the
    // deleted symbol may be missing from it.
    EXPECT_EQ(StoredList(), Join(Rows { "#x", a, c }));
    // Two presses take c and a; the third finds only the heading and must leave it.
    for (int time = 0; time < 3; ++time)
        user.Key(VK_DELETE);
    EXPECT_EQ(StoredList(), "#x");

    // An explicit list consists of the symbols in its ID and has no stored list behind it, so
    // there is nothing to edit.
    Open({ { "ListID", CListID(ListExplicit, a).ToString() } }).SetFocus();
    user.Key(VK_DELETE);
    EXPECT_EQ(ScreenRows(), Rows { a });
    EXPECT_FALSE(StateOf(ID_QUOTE_EDITSYMBOLS).isEnabled);
}

TEST_F(QuoteEditing, TheDialogEditsAtTheCursorAndOtherPanesFollow)
{
    auto tab = QuoteTab({ { "ListID", AddList("mine", "") } });
    Show({ { { tab } }, { { tab } } });
    InNextDialog([&] {
        EXPECT_FALSE(IsEnabled(Edit::Delete) || IsEnabled(Edit::Replace));
        user.Type("1218"), user.Key(VK_RETURN);
        user.Type("晶圓代工"), user.Key(VK_RETURN);
        EXPECT_EQ(ScreenRows(), (Rows { a, b }));
        EXPECT_TRUE(IsEnabled(Edit::MoveUp) && !IsEnabled(Edit::MoveDown));
        Press(Edit::MoveUp);
        EmptyClipboard();
        SetClipboardData(CF_TEXT, "2317\r\n1218, nosuch\t1101\r\n");
        user.Key('V', { VK_CONTROL });
        InNextDialog([] { Dialog().SendMessage(WM_COMMAND, IDOK); }); // names the unknown one
        // Sent without Press, which would overwrite the pasted text. The box that names the
        // unknown symbol opens inside this call, so its answer is queued before.
        Dialog().SendMessage(WM_COMMAND, Edit::InsertBefore);
        CString left;
        Dialog().GetDlgItemText(Edit::EntryEdit, left);
        EXPECT_EQ(left, "nosuch");
        // Of the pasted symbols c and d go before b, while a is in the list already and stays
        // where it is. The cursor is then on d, the last one inserted, so the Replace below turns
        // d into 2888.TW.
        EXPECT_EQ(ScreenRows(), (Rows { c, d, b, a }));
        Press(Edit::Replace, "2888 灣區金控");
        Press(Edit::CursorDown);
        Press(Edit::Delete);
        // OK also takes what is still in the entry field. That puts d back, after a.
        Press(IDOK, "1101");
    });
    Command(ID_QUOTE_EDITSYMBOLS);
    EXPECT_EQ(StoredList(), Join(Rows { c, "2888.TW", a, d }));
    // The second pane was never touched; it follows because it shows the same list.
    EXPECT_EQ(ScreenRows(1), (Rows { c, "2888.TW", a, d }));
}

TEST_F(QuoteEditing, AllThatIsEnteredIsTakenOrNamed)
{
    struct {
        // The entry replaces a in the list a, b. A symbol that is elsewhere in the list, like b in
        // the third case, is not added twice and keeps its place.
        const char* entry;
        Rows list;
        const char* left;
    } cases[] = {
        { "1218 1101", { a, d, b }, "" }, // the symbol under the cursor is among them
        { "1101 1218", { d, a, b }, "" },
        { "晶圓代工 1101", { d, b }, "" },
        { "1101 nosuch", { d, b }, "nosuch" },
    };
    for (auto& test : cases) {
        OpenList({ a, b });
        InNextDialog([&] {
            if (*test.left)
                InNextDialog([] { Dialog().SendMessage(WM_COMMAND, IDOK); });
            Press(Edit::Replace, test.entry);
            CString left;
            Dialog().GetDlgItemText(Edit::EntryEdit, left);
            EXPECT_EQ(left, test.left) << test.entry;
            // This also empties the field; otherwise OK would try the unknown symbol once more.
            Press(IDOK);
        });
        Command(ID_QUOTE_EDITSYMBOLS);
        EXPECT_EQ(StoredList(), Join(test.list)) << test.entry;
    }
}

TEST_F(QuoteEditing, KeysChangeNoListThatADialogMayHold)
{
    OpenList({ a, b });
    {
        // As long as this object lives, list editing counts as taken and the key does nothing. The
        // inner block ends its life before the second Delete.
        CSingleDBChecker dialogOfAnotherFrame;
        user.Key(VK_DELETE);
    }
    EXPECT_EQ(ScreenRows(), (Rows { a, b }));
    user.Key(VK_DELETE);
    EXPECT_EQ(ScreenRows(), Rows { b });
}

TEST_F(QuoteEditing, DeleteIsForTheSymbolThatTheUserSawAtTheCursor)
{
    auto other = AddList("other", Join(Rows { c, d }));
    auto tab = QuoteTab({ { "ListID", AddList("mine", Join(Rows { a, b, c })) }, { "ActiveSymbolID", b } });
    Show({ { { tab, QuoteTab({ { "ListID", other } }) }, "Rotate='1' RotateTime='5'" } });
    Quotes().SetFocus();
    Advance(1000);
    user.isHurried = true;
    ASSERT_EQ(CursorSymbol(), b);
    SendSymbol(Quotes(), c); // by a chart that takes turns
    ASSERT_EQ(CursorSymbol(), c);
    // The cursor has only just been sent to c, so the key is still meant for b, which the user had
    // before his eyes.
    user.Key(VK_DELETE);
    EXPECT_EQ(ScreenRows(), (Rows { a, c }));
    SendSymbol(Quotes(), a);
    ClickCell(Grid(), 1, 1);
    user.Key(VK_DELETE);
    EXPECT_EQ(ScreenRows(), Rows { a }) << "he has chosen it himself";

    // With the 1000 from above this makes the 5 seconds of RotateTime. A Delete right after the
    // turn must not hit the new tab's list.
    Advance(4000);
    ASSERT_EQ(ScreenRows(), (Rows { c, d })) << "the next tab's turn";
    user.Key(VK_DELETE);
    EXPECT_EQ(ScreenRows(), (Rows { c, d }));
}

TEST_F(QuoteEditing, AClickAndDeleteAreForTheSymbolThatHasJustMoved)
{
    OpenList({ a, b, c, d });
    Advance(1000);
    user.isHurried = true;
    AddList("mine", Join(Rows { a, c, d, b }));
    Broadcast(QOSC_UserLists); // as a live order would move them
    Grid().UpdateWindow();
    // Row 1 held b until now and holds c after the move. The click is still taken as one on b,
    // which is now in row 3.
    ClickCell(Grid(), 1, 1);
    ASSERT_EQ(CursorSymbol(), b);
    user.Key(VK_DELETE);
    EXPECT_EQ(ScreenRows(), (Rows { a, c, d }));
    Grid().UpdateWindow();
    ClickCell(Grid(), 3, 1); // where it has stood
    user.Key(VK_DELETE);
    EXPECT_EQ(ScreenRows(), (Rows { a, c })) << "the cursor had gone to the next one";
}

TEST_F(QuoteEditing, AHeldDeleteRemovesOneSymbol)
{
    OpenList({ a, b, c });
    Advance(1000);
    user.isHurried = true;
    user.Key(VK_DELETE);
    // Bit 30 of lParam says that the key was down already, which is how Windows marks the repeats
    // of a held key.
    Quotes().SendMessage(WM_KEYDOWN, VK_DELETE, 1 | KF_REPEAT << 16);
    EXPECT_EQ(ScreenRows(), (Rows { b, c }));
    user.Key(VK_DELETE);
    EXPECT_EQ(ScreenRows(), Rows { c }) << "pressed again at once";
}

TEST_F(QuoteEditing, NothingIsRemovedInPlaceOfASymbolThatHasJustGone)
{
    OpenList({ a, b, c, d }, { { "ActiveSymbolID", d } });
    auto removeElsewhere = [&](const Rows& left) {
        AddList("mine", Join(left));
        Broadcast(QOSC_UserLists);
    };
    Advance(1000);
    user.isHurried = true;
    removeElsewhere({ a, b, c });
    user.Key(VK_DELETE);
    EXPECT_EQ(ScreenRows(), (Rows { a, b, c }));

    InNextDialog([&] {
        // After b has gone the cursor must be back on a, since each round needs one step down to
        // reach b. Neither may Replace put d in another symbol's place.
        for (auto button : { Edit::Delete, Edit::Replace, Edit::MoveDown }) {
            Press(Edit::CursorDown);
            ASSERT_EQ(CursorSymbol(), b);
            removeElsewhere({ a, c });
            Press(button, d);
            EXPECT_EQ(ScreenRows(), (Rows { a, c })) << button;
            removeElsewhere({ a, b, c });
        }
        Press(Edit::Delete);
        EXPECT_EQ(ScreenRows(), (Rows { b, c })) << "the dialog has shown it since";
        Press(IDOK);
    });
    Command(ID_QUOTE_EDITSYMBOLS);
}

TEST_F(QuoteEditing, DeletesTheSymbolAtTheCursorAlsoWhenHeadingsHaveChangedElsewhere)
{
    OpenList({ "#x", a, b, c });
    user.Key(VK_DOWN);
    ASSERT_EQ(CursorSymbol(), b);
    // Without the heading b moves from index 2 to 1, and index 2 is now c. A Delete by the pane's
    // old index would remove the wrong symbol, so it must do nothing until the broadcast.
    AddList("mine", Join(Rows { a, b, c }));
    user.Key(VK_DELETE); // nobody has told the pane yet
    EXPECT_EQ(StoredList(), Join(Rows { a, b, c }));
    Broadcast(QOSC_UserLists);
    user.Key(VK_DELETE);
    EXPECT_EQ(StoredList(), Join(Rows { a, c }));
    EXPECT_EQ(ScreenRows(), (Rows { a, c }));
}

TEST_F(QuoteEditing, WhatWasEditedStaysWhenThePageEndsBehindTheDialog)
{
    OpenList({ a, b });
    InNextDialog([&] {
        Press(Edit::InsertAfter, c);
        Broadcast(QOSC_UserLists); // another program has saved its lists
        EXPECT_EQ(ScreenRows(), (Rows { a, c, b }));
        // This replaces the page while the dialog is still open on the old pane. The insertion
        // must outlive that pane.
        Open({ { "ListID", CListID(ListExplicit, a).ToString() } });
    });
    Command(ID_QUOTE_EDITSYMBOLS);
    EXPECT_EQ(StoredList(), Join(Rows { a, c, b }));
}

TEST_F(QuoteEditing, AMoveCrossesHiddenHeadingsAndADoubleIsRefused)
{
    OpenList({ a, "#x", b }, { { "ShowSubTitle", "0" } });
    EXPECT_TRUE(Quotes().GetEditor().DoMoveSymbol(true));
    EXPECT_FALSE(Quotes().GetEditor().DoMoveSymbol(true));
    // DoMoveSymbol changes the list only in memory, and StoredList would drop the move without
    // this. The heading keeps its place while a and b change sides around it.
    Lists().SaveSymbolList();
    EXPECT_EQ(StoredList(), Join(Rows { b, "#x", a }));

    InNextDialog([] { Dialog().SendMessage(WM_COMMAND, IDOK); });
    EXPECT_FALSE(Quotes().GetEditor().DoInsertSymbol(b, true));
    EXPECT_EQ(CursorSymbol(), b);
}
