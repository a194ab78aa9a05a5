/*
 * Tests how page files are read, repaired, saved and shared between workspaces. Small helpers
 * build page XML from cells, and the fixture writes it to a scratch file and opens it in the
 * document. Many tests then raise the change level, which decides how a save treats the page, and
 * compare the file's bytes before and after. Others cover the lists and column sets a page brings
 * along, the user's own copies of delivered pages, the configuration, and the parameters in an
 * address.
 */
#include "libs/files/AttrSet.h"
#include "libs/files/RcFile.h"
#include "libs/files/SqlStore.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/Title.h"
#include "pages/dialogs/FileDialogs.h"
#include "pages/Layout.h"
#include "pages/NavMgr.h"
#include "pages/PageParameters.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/pane/tests/ProbePane.h"
#include "pages/SystemPages.h"
#include "pages/UserFiles.h"
#include "pages/XmlConfigMgr.h"
#include "platform/testing/drawn.h"
#include "platform/testing/fulldisk.h"
#include "platform/testing/modal.h"

// GoogleTest finds this overload by its name and prints the description when two omissions differ,
// instead of raw bytes.
void PrintTo(const PageOmissions& omissions, std::ostream* out)
{
    *out << omissions.Describe().GetString();
}

namespace {

// Builds a cell whose tabs all share one rectangle and mode. ModeNo holds the number of tabs, so
// it always agrees with the Modes elements that follow. The mode is text so that a test can pass
// something that isn't a number.
CString CellXml(const char* rect, const char* mode = "1", int tabs = 1)
{
    CString xml = FormatText("<Cell ModeNo='%d' Active='0'>", tabs);
    for (int i = 0; i < tabs; ++i)
        xml.AppendFormat(
            "<Modes Index='%d'><Param Rect='%s' Mode='%s' SyncID='0'/><Mode Index='%s' SymbolID='2330.TW'/></Modes>", i,
            rect, mode, mode);
    return xml + "</Cell>";
}

// Active='99' lies beyond the cells in these tests, so opening such a page also shows that an
// active pane is found regardless.
CString PageXml(const CString& cells, const char* size = "100,100")
{
    return FormatText("<PageData Size='%s' Active='99'>%s</PageData>", size, cells);
}

CString FileXml(const CString& pages, int version = 116)
{
    return FormatText("<Page Version='%d'>%s</Page>", version, pages);
}

// Recursion ends at a count of 0 with an empty string; a negative count would not end.
CString Repeat(const CString& text, int count)
{
    return count ? text + Repeat(text, count - 1) : CString();
}

// Left and Right tile a page of 100 by 100 with a gap of 2 between them, from 49 to 51, and Whole
// fills it alone.
const CString Left = CellXml("1,1,49,99"), Right = CellXml("51,1,99,99"), Whole = CellXml("1,1,99,99");

// Adds a scratch page file to PageWorld, with shortcuts to write and open it, to reach the active
// pane's settings and to read the file back.
class PageFileTest : public testing::Test, protected PageWorld {
protected:
    // Points the store of the user's own copies at this test's data folder.
    PageFileTest() { qoRCSetPath(config.GetUserDataFolder()); }

    // Replaces the scratch file before opening it. It returns false when either step fails, so
    // callers assert on it.
    bool Open(const CString& xml)
    {
        return WriteWholeFile(m_file, xml.Std()) && document.OnOpenDocument("page://" + m_file);
    }
    // The cast relies on the active tab holding ProbeModeData. The reference belongs to the page
    // that is open now, so call this again after opening another one.
    ProbeModeData& Settings()
    {
        return *static_cast<ProbeModeData*>(document.GetActivePage()->GetActivePaneData()->GetCurrentModeData());
    }
    // Requires that the file can be read, as the result is dereferenced unchecked.
    CString Stored() { return *ReadWholeFile(m_file); }

    CString m_file = config.GetRootFolder() + "/page.qop";
};

}

// The first save brings the XML into the program's own form; the second goes through a copy of the
// page set and must give the same bytes. That way a field that the copy or the writer forgets
// shows up as a difference.
TEST_F(PageFileTest, WritingWhatWasReadChangesNothing)
{
    ASSERT_TRUE(
        Open("<Page Version='116' Lock='1' SyncSymbol='1' Rotate='1' RotateTime='9' Active='1'>" + PageXml(Left + Right)
            + "<PageData Name='看盤 &amp; 喆' Size='100,100' ShowCrossLine='1' Zoom='1'><PageRule Content='Com' "
              "SplitData='&lt;data/>'/>"
            + CellXml("1,1,99,99", "10", 3) + "</PageData></Page>"));
    ASSERT_TRUE(document.OnSaveDocument(m_file));
    auto first = Stored();
    ASSERT_TRUE(document.OnOpenDocument("page://" + m_file));
    CMultiPageData copy(*document.GetPageSet());
    ASSERT_TRUE(document.ReplacePageSet(copy) && document.OnSaveDocument(m_file));
    EXPECT_EQ(Stored(), first);
    // Five panes: one in each of the two cells of the first page and three tabs on the second.
    EXPECT_EQ(std::tuple(copy.Lock, copy.SyncSymbol, copy.Rotate, copy.RotateTime, copy.CountPanes()),
        std::tuple(1, 1, 1, 9, 5));
    EXPECT_EQ(copy.GetActivePage()->Name, "看盤 & 喆");
    EXPECT_EQ(copy.GetActivePage()->Rule.SplitData, "<data/>");
}

// Each case has one kind of damage or excess, the omissions that must be noted for it, and the
// panes that remain. Whatever happens to the file in memory, its bytes on disk must stay as they
// were.
TEST_F(PageFileTest, BadFilesOpenAsFarAsTheyMakeSenseAndAreNeverOverwritten)
{
    // Limits are met by dropping the rest: of 40 cells 32 stay, of 20 tabs 16. In the last case
    // four pages of 15 tabs make 60 panes, the fifth gets the 4 that are left up to 64 and loses
    // 11, and two pages go. A cell with mode 'x' is noted as left out but still counts as a pane.
    // Cutting at 400 characters falls within the second page's right cell, so its left one remains
    // and the layout is repaired.
    struct {
        CString xml;
        PageOmissions omissions;
        int panes;
    } cases[] = {
        { FileXml(PageXml(Left + Right), 200), { .isNewerVersion = true }, 2 },
        { FileXml(PageXml(Whole) + PageXml(Left + Right)).Left(400), { .isCutOff = true, .layouts = 1 }, 2 },
        { FileXml(PageXml(Left + CellXml("51,1,99,99", "55"))), { .unknownPanes = 1 }, 2 },
        { FileXml(PageXml(Left + CellXml("51,1,99,99", "x"))), { .cells = 1 }, 2 },
        { FileXml(PageXml(Left + "<Cell/>")), { .cells = 1, .layouts = 1 }, 2 },
        { FileXml(PageXml(Left + Whole)), { .layouts = 1 }, 2 },
        { FileXml(PageXml(Left + Right, "-5,0")), { .layouts = 1 }, 2 },
        { FileXml(PageXml(CellXml("-2147483647,1,2147483647,99"))), { .layouts = 1 }, 1 },
        { FileXml(PageXml(CellXml("1,1,2147483646,2147483646"), "2147483647,2147483647")), { .layouts = 1 }, 1 },
        { FileXml(PageXml(Repeat(Whole, 40))), { .cells = 8, .layouts = 1 }, 32 },
        { FileXml(PageXml(CellXml("1,1,99,99", "1", 20))), { .tabs = 4 }, 16 },
        { FileXml(Repeat(PageXml(CellXml("1,1,99,99", "1", 15)), 7)), { .pages = 2, .tabs = 11 }, 64 },
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.xml.Left(400).GetString());
        ASSERT_TRUE(Open(c.xml));
        auto& pages = *document.GetPageSet();
        EXPECT_EQ(pages.Omissions, c.omissions);
        EXPECT_EQ(pages.CountPanes(), c.panes);
        for (int i = 0; i < pages.GetPageCount(); ++i) {
            // Even after a repair the panes must cover the page without gaps or overlaps, and an
            // active pane must exist.
            CLayout layout;
            layout.CopyFromPage(*pages.GetPage(i));
            EXPECT_TRUE(layout.IsTiled());
            EXPECT_TRUE(pages.GetPage(i)->GetActivePaneData());
        }

        // A mere view change reports success so that the user can leave, though nothing is
        // written. A change of content has to report failure, or it would be lost unnoticed.
        document.SetChangeLevel(ViewChange);
        EXPECT_TRUE(document.SaveModified());
        document.SetChangeLevel(ContentChange);
        EXPECT_FALSE(document.AutoSave());
        EXPECT_FALSE(document.DoFileSave()); // asks for a name, which this frame never gives
        EXPECT_EQ(Stored(), c.xml);
    }
}

// Version 117 and an empty cell give two things to report in one message. The rest sees whether
// the protection of the file outlives leaving the page and coming back.
TEST_F(PageFileTest, TheUserIsToldOnceWhatWasLeftOutAndTheFileStaysSafeOnTheWayBack)
{
    auto xml = FileXml(PageXml(Left + "<Cell/>"), 117);
    CString told;
    ASSERT_TRUE(ShowXml(xml));
    // The message appears while messages are pumped, so the test waits for the box before reading
    // its drawn text.
    ASSERT_TRUE(app.PumpUntil([] { return FindUnasked(); }));
    for (auto& line : DrawnTexts(*FindUnasked()))
        told += line.text;
    // Closes the box, which would otherwise still be open when the questions below are asked.
    FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    EXPECT_GE(told.Find("較新的版本"), 0) << told;
    EXPECT_GE(told.Find("1 個欄框"), 0) << told;

    document.SetChangeLevel(ContentChange);
    // The answer is set up before the call that asks. Cancel keeps the user on the page, while No
    // lets him leave without saving.
    Answer(IDCANCEL);
    EXPECT_FALSE(document.PrepareToLeave());
    Answer(IDNO);
    ASSERT_TRUE(document.PrepareToLeave() && document.OnNewDocument());
    frame.GetActiveView()->DestroyWindow();
    ASSERT_TRUE(document.GetNavMgr()->Back());
    // Both the protection and the unsaved change must come back with the page. Without the first,
    // a save after stepping back could overwrite the file that was read only in part.
    EXPECT_TRUE(document.IsFileProtected());
    EXPECT_EQ(document.GetChangeLevel(), ContentChange);
}

// The same file appears twice in the history. The entry for the first visit was made when the
// symbol was "first", but the file got "second" later, so stepping back must show the newer one.
TEST_F(PageFileTest, TheWayBackNeverBringsAPageThatIsOlderThanItsFile)
{
    ASSERT_TRUE(Open(FileXml(PageXml(Whole))));
    Settings().symbol = "first";
    document.SetChangeLevel(ContentChange);
    ASSERT_TRUE(document.PrepareToLeave() && document.OnOpenDocument("page://" + m_file));
    EXPECT_EQ(Settings().symbol, "first");
    Settings().symbol = "second";
    document.SetChangeLevel(ViewChange);
    ASSERT_TRUE(document.PrepareToLeave() && document.GetNavMgr()->Back());
    EXPECT_EQ(Settings().symbol, "second");
}

// Two documents open the same file and one saves a change of content. The other now holds an older
// copy, and neither its view nor its content may replace what was saved.
TEST_F(PageFileTest, AWorkspaceWithAnOlderCopyOfAPageNeverReplacesWhatAnotherSaved)
{
    ASSERT_TRUE(Open(FileXml(PageXml(Whole))));
    CqoDoc other;
    other.m_bAutoDelete = FALSE;
    ASSERT_TRUE(other.OnOpenDocument("page://" + m_file));
    other.GetActivePage()->GetActivePaneData()->SetModeNo(ModeKChart);
    other.SetChangeLevel(ContentChange);
    ASSERT_TRUE(other.DoFileSave());
    auto saved = Stored();

    document.SetChangeLevel(ViewChange);
    // True means that the user may go on; the unchanged bytes show that the view was dropped
    // rather than written.
    EXPECT_TRUE(document.SaveModified());
    EXPECT_EQ(Stored(), saved);
    document.SetChangeLevel(ContentChange);
    EXPECT_FALSE(document.DoFileSave()); // asks for a name, which this frame never gives
    EXPECT_EQ(Stored(), saved);

    // Whoever reads it again may write it again, and a mere view never holds up the others.
    ASSERT_TRUE(document.OnOpenDocument("page://" + m_file));
    document.SetChangeLevel(ViewChange);
    // This document is up to date again, so its view may be written. Right after that, the other
    // one's change of content must still save, although the file has changed since its own save.
    ASSERT_TRUE(document.SaveModified());
    other.SetChangeLevel(ContentChange);
    EXPECT_TRUE(other.DoFileSave());
}

// Runs the same edits on a delivered page and on a file of the user, as their changes are kept in
// different places.
TEST_F(PageFileTest, EachWorkspaceOfAPageAddsItsDrawingsToThoseOfTheOthers)
{
    auto folder = GetProgramFolder() + "/System/Rc";
    ASSERT_TRUE(CreateFolder(folder) && WriteWholeFile(folder + "/Both.qop", FileXml(PageXml(Whole)).Std()));
    ASSERT_TRUE(WriteWholeFile(m_file, FileXml(PageXml(Whole)).Std()));
    for (auto& address : { CString("page://[ZOLT.RCFILE]\\Both.qop"), "page://" + m_file }) {
        CqoDoc other;
        other.m_bAutoDelete = FALSE;
        ASSERT_TRUE(document.OnOpenDocument(address) && other.OnOpenDocument(address));
        // Makes one edit as a workspace would: it picks the stock whose drawings are meant, edits
        // them, marks the content as changed and stores it at once.
        auto change = [](CqoDoc& workspace, const char* symbol, auto edit) {
            auto& tab = *workspace.GetActivePage()->GetActivePaneData();
            tab.LoadToolData(symbol);
            edit(tab);
            workspace.SetChangeLevel(ContentChange);
            workspace.KeepChanges();
        };
        change(document, "2330", [](auto& tab) { tab.AddTool("a"); });
        change(other, "2330", [](auto& tab) { tab.AddTool("b"); });
        // Removes b, which this workspace drew, but must leave a, which it hasn't seen since it
        // opened the page.
        change(other, "2330", [](auto& tab) { tab.RemoveAllTools(); });
        Settings().symbol = "2454.TW";
        change(document, "2317", [](auto& tab) { tab.AddTool("c"); });
        EXPECT_TRUE(other.PrepareToLeave()) << "asks nothing";
        ASSERT_TRUE(document.OnOpenDocument(address));
        // From three drawings on two stocks, a and c are left; the symbol set in between by the
        // first workspace is there too.
        EXPECT_EQ(document.GetActivePage()->GetActivePaneData()->GetToolDataCommand(), "[2330]a[2317]c");
        EXPECT_EQ(Settings().symbol, "2454.TW");
    }
}

// The file is replaced while the document has the page open. A drawing made in the document may be
// added to the new file just where its tabs still match those it was opened with and there is
// room.
TEST_F(PageFileTest, DrawingsJoinOnlyAPageWhoseTabsAreTheSame)
{
    auto otherStock = Whole;
    otherStock.Replace("2330.TW", "2317.TW");
    // Saving once puts the file into the program's own form, which the replacements of attribute
    // text below depend on.
    ASSERT_TRUE(Open(FileXml(PageXml(Whole) + PageXml(otherStock))) && document.DoFileSave());
    auto page = Stored();
    // Returns the saved page with each occurrence of the text replaced, and fails the test if
    // there was none, since an unchanged page would make the case meaningless.
    auto with = [&](const char* text, const CString& instead) {
        auto changed = page;
        EXPECT_GT(changed.Replace(text, instead), 0) << page;
        return changed;
    };
    // Swaps the two stocks by way of "*"; replacing one by the other directly would leave both the
    // same.
    auto reordered = with("2330.TW", "*");
    reordered.Replace("2317.TW", "2330.TW");
    reordered.Replace("*", "2317.TW");
    struct {
        const char* change;
        CString stored;
        // The second case holds "0" and MostTools - 1 times "|b", which is MostTools drawings, so
        // the document's own would be one too many.
        BOOL isJoined;
    } cases[] = {
        { "a drawing", with("SyncID=", "ToolDataCommand=\"[2330]b\" SyncID="), TRUE },
        { "as many as there may be",
            with("SyncID=", "ToolDataCommand=\"[2330]0" + Repeat("|b", CPaneData::MostTools - 1) + "\" SyncID="),
            FALSE },
        { "pages in another order", reordered, FALSE },
        { "another page in its place", FileXml(PageXml(Left + Right)), FALSE },
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.change);
        // Open both writes the file and loads it, so the case's version has to be written
        // afterwards.
        ASSERT_TRUE(Open(page) && WriteWholeFile(m_file, c.stored.Std()));
        auto& tab = *document.GetActivePage()->GetActivePaneData();
        tab.LoadToolData("2330");
        tab.AddTool("a");
        document.SetChangeLevel(ContentChange);
        EXPECT_EQ(document.DoFileSave(), c.isJoined); // else asks for a name, which this frame never gives
        // A refused save leaves the file byte for byte as the case wrote it. A joined one has the
        // stored drawing first and the document's own after it, "[2330]b|a".
        EXPECT_EQ(Stored() == c.stored, !c.isJoined);
        EXPECT_EQ(Stored().Find("[2330]b|a") >= 0, c.isJoined);
    }
}

// First the document's file is deleted, then another page is moved to the same path. The document
// still has that path but must not take the newcomer for its own page.
TEST_F(PageFileTest, APageWhoseFileIsGoneSparesTheOneThatHasTakenItsPlace)
{
    auto moved = config.GetRootFolder() + "/moved.qop";
    CqoDoc other;
    other.m_bAutoDelete = FALSE;
    ASSERT_TRUE(Open(FileXml(PageXml(Whole))));
    ASSERT_TRUE(WriteWholeFile(moved, FileXml(PageXml(Left + Right)).Std()) && other.OnOpenDocument("page://" + moved));
    ASSERT_TRUE(DeleteFile(m_file));
    document.SetChangeLevel(ViewChange);
    EXPECT_TRUE(document.SaveModified());
    // A view change alone is no reason to bring back a file that has been deleted.
    EXPECT_FALSE(PathFileExists(m_file));

    ASSERT_TRUE(MoveFile(moved, m_file));
    // Tells open pages about the move; the other document is given its new path as well, so that
    // it can save there at the end.
    FollowMovedPages(moved, m_file);
    other.SetPathName(m_file, FALSE);
    auto inPlace = Stored();
    document.SetChangeLevel(ViewChange, false, true);
    EXPECT_TRUE(document.PrepareToLeave());
    EXPECT_EQ(Stored(), inPlace);
    document.SetChangeLevel(ContentChange);
    EXPECT_FALSE(document.DoFileSave()); // asks for a name, which this frame never gives
    EXPECT_EQ(Stored(), inPlace);
    other.SetChangeLevel(ContentChange);
    EXPECT_TRUE(other.DoFileSave());
}

// The document makes its choice first but saves last. The later choice must win by the time it was
// made, not by the order of saving, whether or not pages save by themselves.
TEST_F(PageFileTest, TheViewThatTheUserChoseLastIsTheOneThatStays)
{
    auto& parameters = *Services().GetSysParam();
    for (bool savesByItself : { false, true }) {
        parameters.AutoSavePage = savesByItself;
        CqoDoc other;
        other.m_bAutoDelete = FALSE;
        ASSERT_TRUE(Open(FileXml(PageXml(Whole))) && other.OnOpenDocument("page://" + m_file));
        Settings().symbol = "older";
        document.SetChangeLevel(ViewChange);
        static_cast<ProbeModeData*>(other.GetActivePage()->GetActivePaneData()->GetCurrentModeData())->symbol = "newer";
        other.SetChangeLevel(ViewChange);
        EXPECT_TRUE(other.SaveModified() && document.SaveModified());
        EXPECT_GE(Stored().Find("newer"), 0) << savesByItself;
    }
}

// Stocks passed in the address after "?" replace those on the page for this visit. Changing merely
// the view must not write them to the file, but a change of content does.
TEST_F(PageFileTest, APageThatWasOpenedForAStockKeepsThoseInItsFile)
{
    ASSERT_TRUE(Open(FileXml(PageXml(Whole))));
    for (bool isLeft : { false, true }) {
        for (auto [query, level, isStored] : { std::tuple("?2317.TW", ViewChange, false), { "", ViewChange, true },
                 { "?2317.TW", ContentChange, true } }) {
            // A different text for each combination, so that finding it in the file can't be due
            // to an earlier round.
            auto symbol = FormatText("%s%d%d", *query ? "for" : "without", level, isLeft);
            ASSERT_TRUE(document.OnOpenDocument("page://" + m_file + query));
            Settings().symbol = symbol;
            document.SetChangeLevel(level);
            // Takes both ways of saving through the same three combinations; the results are
            // judged by the file alone.
            isLeft ? void(document.SaveModified()) : void(document.AutoSave());
            EXPECT_EQ(Stored().Find(symbol) >= 0, isStored) << symbol;
        }
    }
}

// Both files bring a list of the same name, first with two symbols and then with another one. In
// the second round the user already has that list, so saving must still write 2330.TW,2317.TW.
TEST_F(PageFileTest, APageCarriesTheUsersListsButReplacesNone)
{
    auto& lists = *GetSymbolHub()->GetSymbolListMgr();
    for (auto* symbols : { "2330.TW,2317.TW", "2888.TW" }) {
        ASSERT_TRUE(Open(FileXml(FormatText("<List ListID='1,長期|%s'/>", symbols) + PageXml(Whole))));
        Settings().list = CListID(ListUser, "長期");
        ASSERT_TRUE(document.OnSaveDocument(m_file));
        EXPECT_GE(FromBig5(Stored()).Find("1,長期|2330.TW,2317.TW"), 0) << FromBig5(Stored());
    }
    EXPECT_TRUE(lists.CheckSymbolListExist("長期"));
}

// A dialog has removed a list without saving yet when a page brings a new one. If taking in the
// new list saved the lists as they stand, the removal would become final and cancelling could not
// undo it.
TEST_F(PageFileTest, AListThatAPageBringsSavesNothingOfAnOpenDialog)
{
    auto& lists = *GetSymbolHub()->GetSymbolListMgr();
    ASSERT_TRUE(lists.AddSymbolList("mine", ListUser, "mine", "2330.TW") && lists.SaveSymbolList());
    CSingleDBChecker dialog;
    lists.RemoveSymbolList("mine");
    ASSERT_TRUE(Open(FileXml("<List ListID='1,theirs|2317.TW'/>" + PageXml(Whole))));
    EXPECT_TRUE(lists.CheckSymbolListExist("theirs"));
    lists.RevertSymbolLists(); // the dialog is cancelled
    EXPECT_TRUE(lists.CheckSymbolListExist("mine"));
    // The new list must outlast both the cancelled dialog and this update.
    lists.UpdateQOSymbolList();
    EXPECT_TRUE(lists.CheckSymbolListExist("theirs")) << "the page would be saved without its symbols";
}

// The page is opened twice. In between, the user deletes one of its lists, renames the other and
// deletes its column set, and the second opening must respect these decisions.
TEST_F(PageFileTest, AnOlderPageBringsBackNothingThatTheUserDeletedOrRenamed)
{
    auto& lists = *GetSymbolHub()->GetSymbolListMgr();
    auto& titles = *GetSymbolHub()->GetTitleMgr();
    auto delivered = titles.GetTitleList();
    auto page = FileXml("<List ListID='1,gone|2330.TW'/><List ListID='1,old|2317.TW'/>"
                        "<Title ID='USR0001' Name='mine' Value='1,2,48'/>"
        + PageXml(Whole));
    ASSERT_TRUE(Open(page));
    ASSERT_TRUE(lists.RemoveSymbolList("gone") && lists.RenameSymbolList("old", "new") && lists.SaveSymbolList());
    ASSERT_EQ(titles.GetCount(), std::ssize(delivered) + 1);
    // Saving the sets as they were before the page was opened amounts to deleting the one that it
    // brought.
    ASSERT_TRUE(titles.SaveTitleList(delivered));
    auto count = lists.GetSymbolListCount();

    // As after a restart.
    auto folder = config.GetUserDataFolder();
    // Goes through another folder first, so that the next call really changes the folder and the
    // decisions have to come from disk.
    lists.Init(folder + "/other", {});
    lists.Init(folder, {});
    titles.Init(folder);
    ASSERT_TRUE(Open(page));
    EXPECT_EQ(lists.GetSymbolListCount(), count);
    // The old name leads to the new one, which is how a page that still says "old" can find the
    // renamed list.
    EXPECT_EQ(lists.GetNewName("old"), "new");
    EXPECT_EQ(titles.GetCount(), std::ssize(delivered));

    // The same ID with another name and other columns is a different set, so the earlier deletion
    // doesn't apply to it.
    ASSERT_TRUE(Open(FileXml("<Title ID='USR0001' Name='of a friend' Value='1,48'/>" + PageXml(Whole))));
    EXPECT_EQ(titles.GetCount(), std::ssize(delivered) + 1);
}

// A page refers to its column set by ID, and the user may have a set of his own under the same ID.
// The friend's set then gets the next ID, USR0002, and the page is pointed to that.
TEST_F(PageFileTest, AFriendsPageShowsItsOwnColumns)
{
    auto& titles = *GetSymbolHub()->GetTitleMgr();
    auto sets = titles.GetTitleList();
    sets.emplace_back("USR0001", "mine", "1,2");
    ASSERT_TRUE(titles.SaveTitleList(sets));
    // Opens and saves a page that brings the given set as USR0001, and returns the ID that the
    // saved page refers to. It writes the original reference anew each time, so a changed ID from
    // an earlier call has no influence.
    auto getShownSet = [&](const char* name, const char* fields) {
        auto cell = CellXml("1,1,99,99", "4");
        cell.Replace("SymbolID=", "TitleListID='USR0001' SymbolID=");
        auto title = FormatText("<Title ID='USR0001' Name='%s' Value='%s'/>", name, fields);
        EXPECT_TRUE(Open(FileXml(title + PageXml(cell))) && document.OnSaveDocument(m_file));
        XmlDocument stored;
        stored.LoadText(Stored());
        return stored.SelectNode("//@TitleListID").GetText();
    };
    for (int time = 0; time < 2; ++time) // the second opening adds nothing
        EXPECT_EQ(getShownSet("of a friend", "1,48"), "USR0002");
    EXPECT_EQ(titles.GetCount(), std::ssize(sets) + 1);
    EXPECT_EQ(titles.GetTitle(titles.GetCount() - 1)->GetFieldList(), "1,48");

    sets = titles.GetTitleList();
    *std::ranges::find(sets, "USR0001", &CQOTitle::GetID) = { "USR0001", "renamed", "1,2,50" };
    // The user's set has a new name and one more column, while the page still brings "1,2". It
    // must be recognised as his under the old name as well as the new one.
    ASSERT_TRUE(titles.SaveTitleList(sets));
    for (auto* name : { "mine", "renamed" })
        EXPECT_EQ(getShownSet(name, "1,2"), "USR0001") << "his own page follows his changes";
    EXPECT_EQ(titles.GetCount(), std::ssize(sets));

    // So does the friend's, whose file still has the columns of its own.
    std::ranges::find(sets, "USR0002", &CQOTitle::GetID)->ChangeTitleField("1,51");
    // The columns of USR0002 now differ from those in the friend's file. Recognising the set by
    // its columns alone would add a third one here.
    ASSERT_TRUE(titles.SaveTitleList(sets));
    EXPECT_EQ(getShownSet("of a friend", "1,48"), "USR0002");
    EXPECT_EQ(titles.GetCount(), std::ssize(sets));
    std::erase_if(sets, [](auto& set) { return set.GetID() == "USR0002"; });
    ASSERT_TRUE(titles.SaveTitleList(sets));
    getShownSet("of a friend", "1,48");
    EXPECT_EQ(titles.GetCount(), std::ssize(sets)) << "what he deleted stays away";
}

// Follows the user's copy of a delivered page through its life: made by a change, removed by
// restoring, replaced by a newer delivery, damaged, and finally impossible to write.
TEST_F(PageFileTest, ADeliveredPageKeepsTheUsersChoicesUntilItIsRestored)
{
    const CString address = "page://[ZOLT.RCFILE]\\Own.qop";
    auto folder = GetProgramFolder() + "/System/Rc";
    ASSERT_TRUE(CreateFolder(folder) && WriteWholeFile(folder + "/Own.qop", FileXml(PageXml(Left + Right)).Std()));
    ASSERT_TRUE(document.OnOpenDocument(address));
    EXPECT_EQ(Settings().symbol, ""); // the page doesn't prescribe its symbol
    Settings().symbol = "2317.TW";
    document.GetActivePage()->Zoom = 1;
    document.SetChangeLevel(ViewChange);
    ASSERT_TRUE(document.PrepareToLeave() && document.OnOpenDocument(address));
    EXPECT_EQ(Settings().symbol, "2317.TW");
    // The symbol is remembered but the zoom isn't, although both were changed before leaving.
    EXPECT_FALSE(document.GetActivePage()->Zoom);

    document.RestoreSystemPage();
    EXPECT_EQ(Settings().symbol, "");
    EXPECT_FALSE(qoRcLoadOwnFile("Own.qop")) << "an update would keep it as a page of his own";

    CString error;
    // Builds a page with the given FileDate, by which a delivered page and the user's copy of it
    // are compared.
    auto ofDate = [](int date, const CString& cells) {
        return CString(FormatText("<Page Version='116' FileDate='%d'>%s</Page>", date, PageXml(cells)));
    };
    auto older = ofDate(20260101, Whole);
    ASSERT_TRUE(qoRcSaveSysFile("Own.qop", older, older.GetLength(), error));
    // The user's copy has one cell and the date 20260101. A delivered page of the same date leaves
    // it in use, so one cell is seen; one dated 20260102 takes over, which shows two.
    for (auto [deliveredDate, cells] : { std::pair(20260101, 1), { 20260102, 2 } }) {
        ASSERT_TRUE(WriteWholeFile(folder + "/Own.qop", ofDate(deliveredDate, Left + Right).Std()));
        ASSERT_TRUE(document.OnOpenDocument(address));
        EXPECT_EQ(document.GetActivePage()->GetCellCount(), cells);
    }

    // What an update or damage takes from its place is kept.
    auto kept = CollectUserFiles(config.GetUserPageFolder(), PageExtension);
    ASSERT_EQ(kept.size(), 1u);
    // The replaced copy has become an ordinary page file of the user, with its one cell, and can
    // be saved like one.
    ASSERT_TRUE(document.OnOpenDocument("page://" + kept[0]));
    EXPECT_EQ(document.GetActivePage()->GetCellCount(), 1);
    EXPECT_TRUE(document.CanSavePage());
    // A copy that can't be read doesn't block the page: the address opens all the same, and the
    // damaged bytes are put aside under a name that begins with Own.qop.
    ASSERT_TRUE(qoRcSaveSysFile("Own.qop", "<Page", 5, error));
    EXPECT_TRUE(document.OnOpenDocument(address));
    CFileFind damaged;
    EXPECT_TRUE(damaged.FindFile(config.GetUserDataFolder() + "\\Own.qop.*"));
    // The name of a delivered page can't lead out of its folder through parent folders, even to a
    // file that exists.
    EXPECT_FALSE(document.OnOpenDocument("page://[ZOLT.RCFILE]\\..\\..\\page.qop"));

    // Where nothing can be written, the user hears of it once before his changes go.
    ASSERT_TRUE(DeleteFolder(config.GetUserDataFolder()) && WriteWholeFile(config.GetUserDataFolder(), ""));
    document.SetChangeLevel(ContentChange);
    int told = 0;
    frame.Then([&] {
        ++told;
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    // The first call returns false, so the second one runs too. Both fail, but the message appears
    // once.
    EXPECT_FALSE(document.AutoSave() || document.AutoSave());
    EXPECT_EQ(told, 1);
}

// Indices.qop names Stocks.qop as its Former. When the user has a copy of Stocks but none of
// Indices, Indices must open with that copy's content, here one cell instead of two.
TEST_F(PageFileTest, APageThatWasPartOfAnotherBeginsAsTheUsersCopyOfThat)
{
    auto folder = GetProgramFolder() + "/System/Rc";
    auto delivered = [](const char* attributes) {
        return FormatText("<Page Version='116' %s>%s</Page>", attributes, PageXml(Left + Right));
    };
    ASSERT_TRUE(CreateFolder(folder) && WriteWholeFile(folder + "/Stocks.qop", delivered("FileDate='20260101'"))
        && WriteWholeFile(folder + "/Indices.qop", delivered("FileDate='20260102' Former='Stocks.qop'")));
    // Opens the delivered page and counts the cells of its active page: 1 means the user's copy, 2
    // the delivered one. It also leaves that page open for the steps that follow.
    auto countCells = [&](const char* name) {
        EXPECT_TRUE(document.OnOpenDocument(CString("page://[ZOLT.RCFILE]\\") + name));
        return document.GetActivePage()->GetCellCount();
    };
    CString error, own = FormatText("<Page Version='116' FileDate='20260101'>%s</Page>", PageXml(Whole));
    ASSERT_TRUE(qoRcSaveSysFile("Stocks.qop", own, own.GetLength(), error));
    // The copy is dated before the delivered Indices.qop, yet it is used, as it comes from the
    // former page.
    EXPECT_EQ(countCells("Indices.qop"), 1);
    ASSERT_TRUE(qoRcDoResetSysFileByName("Stocks.qop"));
    EXPECT_EQ(countCells("Stocks.qop"), 2);
    EXPECT_EQ(countCells("Indices.qop"), 1) << "from now on it is a page of its own";

    ASSERT_TRUE(qoRcSaveSysFile("Stocks.qop", own, own.GetLength(), error));
    // Indices.qop was opened last, so this restores that page and not Stocks.qop. It must stay
    // restored even though a copy of Stocks.qop exists again.
    document.RestoreSystemPage();
    EXPECT_EQ(countCells("Stocks.qop"), 1);
    EXPECT_EQ(countCells("Indices.qop"), 2);
}

// Both names have a copy in the store, but only Stays.qop is still delivered. The other copy must
// leave the store and become a page file of the user.
TEST_F(PageFileTest, WhatTheUserHasMadeOnAWithdrawnPageBecomesHisOwn)
{
    auto folder = GetProgramFolder() + "/System/Rc";
    ASSERT_TRUE(CreateFolder(folder) && WriteWholeFile(folder + "/Stays.qop", FileXml(PageXml(Left + Right)).Std()));
    // Cut at 400 characters, within the last cell, so the pages can be read in part and something
    // is lost when they are written anew.
    CString error, damaged = FileXml(PageXml(Whole) + PageXml(Left + Right)).Left(400);
    for (auto* name : { "Stays.qop", "Withdrawn.qop" })
        ASSERT_TRUE(qoRcSaveSysFile(name, damaged, damaged.GetLength(), error));
    KeepWithdrawnPages();
    EXPECT_EQ(qoRcListOwnFiles(), std::vector<CString> { "Stays.qop" });
    auto kept = CollectUserFiles(config.GetUserPageFolder(), PageExtension);
    ASSERT_EQ(kept.size(), 1u);
    ASSERT_TRUE(document.OnOpenDocument("page://" + kept[0]));
    // The new file holds what could be read as a complete page, so it isn't protected. The cut
    // original is put aside as well, for what the new file lacks.
    EXPECT_TRUE(document.CanSavePage());
    CFileFind unreadable;
    EXPECT_TRUE(unreadable.FindFile(config.GetUserDataFolder() + "\\Withdrawn.qop.*"));
}

// The store holds entries whose names aren't those of pages: one is also the name of a settings
// file in the same folder, the other leads to the folder above. Moving withdrawn pages out must
// touch neither place.
TEST_F(PageFileTest, AStrangersStoreOfPagesReachesNoOtherFile)
{
    auto data = config.GetUserDataFolder();
    CString error, damaged = FileXml(PageXml(Whole) + PageXml(Left + Right)).Left(400);
    ASSERT_TRUE(WriteWholeFile(data + "/TradeSetting.xml", "limits"));
    for (auto* name : { "TradeSetting.xml", "Other.qop" })
        ASSERT_TRUE(qoRcSaveSysFile(name, damaged, damaged.GetLength(), error));
    // Changes the name in the database table itself, after the entry has been saved under an
    // ordinary one.
    ASSERT_TRUE(RunSql(OpenSqlFile(data + "/QoSysFileSQLiteTW.db", BlobTable).get(),
        "UPDATE tn_string_data SET id = '..\\autostart.desktop' WHERE id = 'Other.qop'"));
    KeepWithdrawnPages();
    EXPECT_EQ(ReadWholeFile(data + "/TradeSetting.xml"), "limits");
    CFileFind outside;
    EXPECT_FALSE(outside.FindFile(config.GetUserFolder() + "\\autostart.*"));
}

// The file offers 4000 lists for a single pane. Taking them in stops at the number of panes that a
// page set can have at most, which keeps one file from flooding the user's lists.
TEST_F(PageFileTest, APageBringsNoMoreListsThanItHasPanes)
{
    auto& lists = *GetSymbolHub()->GetSymbolListMgr();
    CString offered;
    for (int i = 0; i < 4000; ++i)
        offered += FormatText("<List ListID='1,offered %d|2330.TW'/>", i).c_str();
    auto count = lists.GetSymbolListCount();
    ASSERT_TRUE(Open(FileXml(offered + PageXml(Whole))));
    EXPECT_EQ(lists.GetSymbolListCount(), count + CMultiPageData::MaximumPanes);
}

// Two documents have the same delivered page open. What one has stored must survive a view change,
// a change of content and an unasked save by the other, which started from the older state.
TEST_F(PageFileTest, WorkspacesOfOneDeliveredPageSpareWhatTheOtherHasSaved)
{
    const CString address = "page://[ZOLT.RCFILE]\\Shared.qop";
    auto folder = GetProgramFolder() + "/System/Rc";
    ASSERT_TRUE(CreateFolder(folder) && WriteWholeFile(folder + "/Shared.qop", FileXml(PageXml(Whole)).Std()));
    CqoDoc other;
    other.m_bAutoDelete = FALSE;
    ASSERT_TRUE(document.OnOpenDocument(address) && other.OnOpenDocument(address));
    // Opens the page anew and returns its symbol, which shows whose version is stored.
    auto reopen = [&] {
        EXPECT_TRUE(document.OnOpenDocument(address));
        return Settings().symbol;
    };
    Settings().symbol = "2317.TW";
    document.SetChangeLevel(ContentChange);
    document.KeepChanges();
    other.SetChangeLevel(ViewChange); // a click is worth less
    EXPECT_TRUE(other.PrepareToLeave());
    EXPECT_EQ(reopen(), "2317.TW");

    other.GetActivePage()->GetActivePaneData()->SetModeNo(ModeKChart);
    other.SetChangeLevel(ContentChange);
    // With a change of content on both sides the user is asked, and Cancel keeps him on the page.
    Answer(IDCANCEL);
    EXPECT_FALSE(other.PrepareToLeave());
    // Here nobody can be asked, so the change goes to a separate file among the user's pages, and
    // the stored version stays.
    other.SaveUnasked();
    EXPECT_EQ(reopen(), "2317.TW");
    EXPECT_EQ(CollectUserFiles(config.GetUserPageFolder(), PageExtension).size(), 1u);

    // Restored in both, they are the same page again.
    ASSERT_TRUE(other.OnOpenDocument(address));
    document.RestoreSystemPage();
    other.RestoreSystemPage();
    document.SetChangeLevel(ContentChange);
    EXPECT_TRUE(document.AutoSave());
    other.GetActivePage()->GetActivePaneData()->SetModeNo(ModeKChart);
    other.SetChangeLevel(ContentChange);
    // Both began from the restored page, but the first has saved since, so this save must be
    // refused again.
    EXPECT_FALSE(other.AutoSave());
}

// The page is marked System='1' and its file isn't written. Changes go to a copy in the Unsaved
// folder instead, and leaving still asks.
TEST_F(PageFileTest, ChangesToASystemPageThatKeepsNoneAreNotLostUnasked)
{
    ASSERT_TRUE(Open("<Page Version='116' System='1'>" + PageXml(Whole) + "</Page>"));
    auto file = Stored();
    document.SetChangeLevel(ContentChange);
    auto folder = config.GetUserFolder() + "\\Unsaved";
    // A plain file with the folder's name makes the first attempt to keep the changes fail. The
    // second, after its removal, must try again rather than take the changes for kept.
    ASSERT_TRUE(WriteWholeFile(folder, "")); // nothing can be written there
    document.KeepChanges();
    DeleteFile(folder);
    document.KeepChanges();
    auto copies = CollectUserFiles(folder, PageExtension);
    ASSERT_EQ(copies.size(), 1u);
    EXPECT_EQ(ReadWholeFile(copies[0])->find("System="), std::string::npos); // the user may go on with it
    Answer(IDCANCEL);
    EXPECT_FALSE(document.PrepareToLeave());
    EXPECT_EQ(Stored(), file);
}

// Two copies with the same title fail to be written at first. When there is room again, each needs
// a file name of its own, or the second would overwrite the first.
TEST_F(PageFileTest, CopiesThatFoundNoRoomOnTheDiskDontReplaceEachOtherLater)
{
    CUnsavedCopy first, second;
    auto write = [&] { return std::pair(first.Write("Desk", "first"), second.Write("Desk", "second")); };
    {
        // The disk counts as full until the end of this block.
        FullDisk disk;
        EXPECT_EQ(write(), std::pair(false, false));
    }
    EXPECT_EQ(write(), std::pair(true, true));
    EXPECT_EQ(CollectUserFiles(config.GetUserFolder() + "\\Unsaved", PageExtension).size(), 2u);
}

// Opens each start page that the configuration names and requires that reading it leaves nothing
// out. An address must also count as available before it is opened.
TEST_F(PageFileTest, EveryWorkspaceStartsWithAPageThatIsDeliveredWhole)
{
    CXmlConfigMgr configuration;
    ASSERT_TRUE(configuration.Reload());
    auto startPages = configuration.GetModuleMapArray(1700);
    ASSERT_EQ(startPages.size(), 4u);
    for (auto& node : startPages) {
        EXPECT_TRUE(IsAddressAvailable(node.address)) << node.address;
        ASSERT_TRUE(document.OnOpenDocument(node.address)) << node.address;
        EXPECT_EQ(document.GetPageSet()->Omissions, PageOmissions()) << node.address;
    }
    // A query after the file name doesn't make a page that doesn't exist available, and a module
    // address doesn't count as a page, though modules can be opened.
    EXPECT_FALSE(IsAddressAvailable("page://[ZOLT.RCFILE]\\NoSuch.qop?2330.TW"));
    EXPECT_FALSE(IsAddressAvailable("module://8"));
}

// Reads a small configuration in which the same kind of entry occurs in a general and a special
// form. The special one must win where it fits, the general one answers otherwise, and entries
// within Sales stay hidden.
TEST_F(PageFileTest, TheConfigurationAnswersByClassAndHidesOtherUsersVariants)
{
    ASSERT_TRUE(WriteWholeFile(config.GetRootFolder() + "/qo.xml", R"(<Configuration>
        <Sales><Urls><Item Type="8" Url="for sales"/></Urls></Sales>
        <Urls><Item Type="8" Url="for all"/></Urls>
        <TickModes><TickMode Type="1" Modes="1,2"/><TickMode Type="1" SubType="2" Modes="3"/></TickModes>
        <SymbolPages>
          <Class Type="1" SubType="" Trend="1" Chart="2"/>
          <Page Key="1,0,0" Url="any"/><Page Key="1,1,2" Url="warrant"/>
          <Page Key="2,0,0" Url="page://[ZOLT.RCFILE]\Chart.qop?x"/>
        </SymbolPages></Configuration>)"));
    CXmlConfigMgr configuration;
    ASSERT_TRUE(configuration.Reload());
    EXPECT_EQ(configuration.GetConfigUrl(8), "for all");
    CString modes;
    // Type 1 with subtype 2 has an entry of its own; subtype 7 has none and falls back to the one
    // without a subtype. Type 2 isn't there at all, so the call fails.
    EXPECT_TRUE(configuration.GetTickModeMgr().GetModeList(1, 2, modes) && modes == "3");
    EXPECT_TRUE(configuration.GetTickModeMgr().GetModeList(1, 7, modes) && modes == "1,2");
    EXPECT_FALSE(configuration.GetTickModeMgr().GetModeList(2, 0, modes));
    // The key 1,1,2 fits exactly. For 1 and 0 there is no such key, so 1,0,0 answers.
    EXPECT_EQ(configuration.GetSymbolPageUrl(SymbolPage::Trend, 1, 2), "warrant");
    EXPECT_EQ(configuration.GetSymbolPageUrl(SymbolPage::Trend, 1, 0), "any");
    // The file is found by its name alone: the folder in front, the query "?x" behind and the
    // difference in case don't matter.
    EXPECT_EQ(configuration.FindSymbolPageKind("chart.qop"), SymbolPage::Chart);
    EXPECT_FALSE(configuration.FindSymbolPageKind("Watch.qop"));
}

// Parameters such as PageTab=2 are taken out and the rest stays as text for the panes. A name
// counts only as a whole, so MyPageTab=3 remains text. After PG the symbol is taken without its
// list, and the & and ; in the list name "R&D;a" must not be read as separators.
TEST(PageParameters, AreTakenOutOfTheTextForThePanes)
{
    struct {
        CString query;
        PageParameters expected;
    } cases[] = {
        { "2330.TW|1,list;_Rank", { .paneText = "2330.TW|1,list;_Rank" } },
        { ";PG,2330.TW|1,list", { .carriedSymbol = "2330.TW" } },
        { ";PG," + CListID::Join("2330.TW", "1,R&D;a"), { .carriedSymbol = "2330.TW" } },
        { "|2,G1,G2;PG,2330.TW|1,list", { .paneText = "|2,G1,G2", .carriedSymbol = "2330.TW" } },
        { "TSE.TW;PageTab=2&PaneTab=1&SyncType=0;FitMonitor",
            { .paneText = "TSE.TW", .page = 2, .tab = 1, .syncsPages = false } },
        { "SyncType=1&PageTab=3", { .page = 3, .syncsPages = true } },
        { "|1,MyPageTab=3", { .paneText = "|1,MyPageTab=3" } },
    };
    for (auto& c : cases)
        EXPECT_EQ(PageParameters::Parse(c.query), c.expected) << c.query;
}
