/*
 * Drives the symbol dialogs as a user would and checks what the list manager holds afterwards. A
 * test hands its steps to the owner window and then opens a dialog with a call that blocks until
 * it closes, so the steps run inside that call, in their order. They type keys or send messages to
 * the controls of the topmost modal window. The fixture gives each test a new folder with two
 * lists, the default one at index 0 and \"金融\" at index 1, and the tests count on these positions.
 */
#include "libs/symbols/SymbolDialogs.h"
#include "demo/testing/TestMarket.h"
#include "libs/symbols/SymbolSearch.h"
#include "platform/ctl/edit.h"
#include "platform/file/path.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/testing/owner.h"
#include "platform/win/clipboard.h"
#include "platform/win/modal.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

class SymbolDialogTest : public testing::Test {
protected:
    // The resources are set first, since the dialogs are built from them. The folder is emptied in
    // case an earlier run left one of that name, and the lists are saved so that a cancelled edit
    // has a stored state to return to.
    SymbolDialogTest()
    {
        AfxSetResourceHandle(LoadLibrary("qoVersion"));
        DeleteFolder(m_folder);
        CStringArray defaults;
        defaults.Add("2330.TW");
        lists.Init(m_folder, defaults);
        lists.AddSymbolList("金融", ListUser, "金融", "2881.TW,2882.TW");
        lists.SaveSymbolList();
    }
    ~SymbolDialogTest() override { DeleteFolder(m_folder); }

    // googletest calls this once, before the first fixture is built, so the market is there when
    // the constructor runs.
    static void SetUpTestSuite() { HoldTestMarket(); }

    // The last handle belongs to the innermost dialog, so a step that runs while a message or a
    // second dialog is open reaches that one. Without a modal window it gives null.
    static CDialog* Top()
    {
        return GetModalWindows().empty() ? nullptr : static_cast<CDialog*>(CWnd::FromHandle(GetModalWindows().back()));
    }
    // Pictures are written only if GALLERY names a folder; otherwise this does nothing.
    void Save(const char* name)
    {
        if (auto* folder = getenv("GALLERY"))
            SavePicture(*Top(), (std::string(folder) + "/" + name + ".png").c_str());
    }
    // The result of the lookup is dropped, so a list that doesn't exist reads as empty, just like
    // one without symbols.
    CString SymbolsOf(const char* list)
    {
        CString symbols;
        lists.GetSymoblIDList(list, symbols);
        return symbols;
    }

    // The order of the members matters: user is built from app, and table is taken from lists, so
    // each has to stand behind what it needs.
    TestApp app;
    TestUser user { app };
    Owner owner;
    // The process number keeps test processes that run at the same time out of each other's
    // folder.
    CString m_folder = GetTempFolder() + FormatText("/symbol-dialogs%d", ::getpid());
    CQOSymbolListMgr lists;
    CSymbolTableMgr* table = lists.GetSymbolTableMgr();
};

}

TEST_F(SymbolDialogTest, FindsSymbolsBestFirst)
{
    auto& feed = DataService::Get().Market();
    auto symbols = feed.Symbols();
    // Gives the IDs in the order of FindSymbols, at most 50 of them, so that the cases can look at
    // the first.
    auto ids = [&](std::string_view text, std::vector<int> exchanges = { 1, 2, 3, 7, 8, 9 }) {
        std::vector<std::string> found;
        for (auto number : FindSymbols(feed, text, exchanges, 50))
            found.push_back(symbols->At(number).id);
        return found;
    };
    // The name is read from the table, so the cases hold whatever the test market calls this
    // stock.
    auto name = symbols->At(symbols->Find("2330.TW")).name;
    struct {
        std::string text, best;
    } cases[] = {
        { "2330", "2330.TW" },
        { "2330.tw", "2330.TW" },
        { name, "2330.TW" },
        { "2330 " + name, "2330.TW" },
        { "23 " + name, "2330.TW" },
        { "玻璃", "TSE08A.TW" }, // after a longer name in the table
        { "台灣50ETF", "0050.TW" },
        { "00700", "0700.HK" }, // 600700.SH holds it
        { "5", "0005.HK" },
        { "00005.HK", "0005.HK" }, // 000050.SZ begins so
        { "00679", "00679B.TW" },
    };
    for (auto& c : cases) {
        // front() on an empty vector is undefined, so a search without result is compared as an
        // empty text and fails with its case.
        auto found = ids(c.text);
        EXPECT_EQ(found.empty() ? "" : found.front(), c.best) << c.text;
    }
    EXPECT_EQ(ids("no such symbol"), std::vector<std::string>());
    EXPECT_EQ(ids("單量大於"), std::vector<std::string>()) << "that is an alert";
    // An empty text matches everything, and only the limit of 50 ends the result.
    EXPECT_EQ(ids("").size(), 50u);
    EXPECT_EQ(ids("00700", { 7 }), std::vector<std::string> { "0700.HK" });
}

TEST_F(SymbolDialogTest, ReadsOneSymbolOrMany)
{
    using Ids = std::vector<CString>;
    // A symbol is taken once, however it is written: 00700 and 700.HK both give 0700.HK, and 2330
    // and 2330.te both give 2330.TW. In the mixed row 5 and 1000 are reported as unknown, while
    // the word between the codes is in neither result. A single unknown word leaves both empty.
    struct {
        const char* typed;
        Ids ids;
        const char* unknown;
    } cases[] = {
        { "2330", { "2330.TW" }, "" },
        { "２３３０，2317", { "2330.TW", "2317.TW" }, "" },
        { "00700 0005.HK 700.HK 2330 2330.te", { "0700.HK", "0005.HK", "2330.TW" }, "" },
        { "2330 晶圓代工 5 1101 1000 600700", { "2330.TW", "1101.TW", "600700.SH" }, "5 1000" }, // with quantities
        { "台灣50ETF", { "0050.TW" }, "" },
        { "0050 台灣50ETF", { "0050.TW" }, "" },
        { "nosuch", {}, "" },
        { "", {}, "" },
    };
    for (auto& c : cases) {
        auto read = EnteredSymbols::Read(*table, c.typed);
        EXPECT_EQ(read.ids, c.ids) << c.typed;
        EXPECT_EQ(read.unknown, c.unknown) << c.typed;
    }
}

// The arrow keys move through the list while the typing goes on in the field: after 233, down and
// up, the 0 still completes 2330. Escape makes the call return false even though it began with a
// text.
TEST_F(SymbolDialogTest, SearchFollowsTheTypingAndItsKeysTheList)
{
    RwSymbolInfo found {};
    owner.Run({
        [&] { user.Type("233"); },
        [&] {
            Save("search");
            user.Key(VK_DOWN);
            user.Key(VK_UP);
            user.Type("0");
        },
        [&] { user.Key(VK_RETURN); },
    });
    EXPECT_TRUE(CQOSymbolListMgr::DoSearchUI(&lists, table, &owner, "", &found));
    EXPECT_STREQ(found.id, "2330.TW");
    owner.Run({ [&] { user.Key(VK_ESCAPE); } });
    EXPECT_FALSE(CQOSymbolListMgr::DoSearchUI(&lists, table, &owner, "台", &found));
}

// Adding goes behind the selected row, so 1101.TW lands between the two banks, and the second
// Enter adds no duplicate. OK then stores the new name and the new symbols together.
TEST_F(SymbolDialogTest, EditsAListAndStoresIt)
{
    CQOSymbolList* list = nullptr;
    ASSERT_TRUE(lists.GetSymbolList("金融", list));
    owner.Run({
        [&] { user.Type("1101"); },
        [&] {
            user.Key(VK_RETURN); // adds behind the first
            user.Key(VK_RETURN); // is there already
            Save("edit");
            Top()->SetDlgItemText(1122, "金融與水泥");
            Top()->SendDlgItemMessage(static_cast<int>(IDOK), 0xF5);
        },
    });
    EXPECT_TRUE(CQOSymbolListMgr::DoGroupListUI(&lists, table, list, &owner));
    EXPECT_EQ(SymbolsOf("金融與水泥"), "2881.TW,1101.TW,2882.TW");
    EXPECT_EQ(SymbolsOf("金融"), "");

    // The list is looked up again because it now goes by its new name.
    ASSERT_TRUE(lists.GetSymbolList("金融與水泥", list));
    owner.Run({ [&] { Top()->SendDlgItemMessage(static_cast<int>(IDOK), 0xF5); } });
    EXPECT_FALSE(CQOSymbolListMgr::DoGroupListUI(&lists, table, list, &owner)) << "nothing changed";
    // A second manager reads the same folder, which shows what was stored. The count of 2 means
    // that the renamed list replaced the old one instead of joining it.
    CQOSymbolListMgr again;
    again.Init(m_folder, {});
    EXPECT_EQ(again.GetQOSymbolListCount(), 2);
}

TEST_F(SymbolDialogTest, ACodeThatIsTypedComesIntoTheListWithOk)
{
    constexpr int Delete = 1105;
    auto ok = [] { Top()->SendDlgItemMessage(static_cast<int>(IDOK), 0xF5); };
    // The cases share one list, so their order matters: the first two leave it as it was, and the
    // third starts from the same two symbols. In the second, Enter adds 1101 and Delete takes it
    // out, and OK must not bring it back.
    struct {
        const char* typed;
        bool isRemoved;
        const char* symbols;
    } cases[] = {
        { "110", false, "2881.TW,2882.TW" }, // only searched
        { "1101", true, "2881.TW,2882.TW" },
        { "1101", false, "2881.TW,1101.TW,2882.TW" },
    };
    for (auto& c : cases) {
        owner.Run({ [&] {
            user.Type(c.typed);
            if (c.isRemoved) {
                user.Key(VK_RETURN);
                Top()->SendDlgItemMessage(Delete, 0xF5);
            }
            ok();
        } });
        CListEditDlg(lists, "金融", ListUser, &owner).DoModal();
        EXPECT_EQ(SymbolsOf("金融"), c.symbols) << c.typed;
    }
}

TEST_F(SymbolDialogTest, APastedColumnOfCodesBecomesAWholeList)
{
    constexpr int Search = 1121, Name = 1122;
    // Posted, not sent: this OK opens a message, and SendMessage would not return until that is
    // closed, which is the next step's work.
    auto ok = [] { Top()->PostMessage(WM_COMMAND, IDOK); };
    CString column, symbols, typed;
    auto table = DataService::Get().Market().Symbols();
    // The codes are pasted without their suffix, 2330.TW as 2330, and must come back with it in
    // the same order. symbols ends with a comma, which is why the comparison below adds one.
    for (std::size_t row = 0; row < 250; ++row) {
        CString id = table->At(table->OfExchange(1)[row]).id;
        column += id.Left(id.ReverseFind('.')) + "\r\n";
        symbols += id + ",";
    }
    EmptyClipboard();
    SetClipboardData(CF_TEXT, (column + "nosuch\r\n").Std());
    owner.Run({
        [&] {
            Top()->SetDlgItemText(Name, "貼上");
            Top()->GetDlgItem(Search)->SendMessage(WM_PASTE);
            ok();
        },
        [&] { user.Key(VK_RETURN); }, // names the unknown one
        [&] {
            // After the message only the unknown code is left in the field, and the second OK
            // closes the dialog in spite of it.
            Top()->GetDlgItemText(Search, typed);
            ok();
        },
    });
    CListEditDlg(lists, "", ListUser, &owner).DoModal();
    EXPECT_EQ(typed, "nosuch");
    EXPECT_EQ(SymbolsOf("貼上") + ",", symbols);
}

TEST_F(SymbolDialogTest, AHeldDeleteRemovesOneSymbol)
{
    constexpr int Rows = 1226;
    owner.Run({ [&] {
        // KF_REPEAT shifted by 16 is bit 30 of lParam, which Windows sets when the key was already
        // down. The first message deletes 2881.TW; the repeated one must leave 2882.TW.
        for (auto flags : { 0u, KF_REPEAT << 16 })
            Top()->GetDlgItem(Rows)->SendMessage(WM_KEYDOWN, VK_DELETE, flags);
        Top()->SendDlgItemMessage(static_cast<int>(IDOK), 0xF5);
    } });
    CListEditDlg(lists, "金融", ListUser, &owner).DoModal();
    EXPECT_EQ(SymbolsOf("金融"), "2882.TW");
}

TEST_F(SymbolDialogTest, CancelTakesBackWhatWasEditedInACloudList)
{
    constexpr int Edit = 1102, Delete = 1105;
    constexpr auto Name = "手機自選 "; // which is the service's, also with its blank
    lists.SetCloudeList("", Name, "2330.TW,2317.TW");
    // The cancel comes first because it must leave the list as it was for the pass with OK.
    for (int answer : { IDCANCEL, IDOK }) {
        // Edit is posted because it opens a second dialog. The next step works in that one and
        // confirms it, and the last answers the outer dialog, whose cancel must undo even the
        // confirmed edit.
        owner.Run({
            [&] { Top()->PostMessage(WM_COMMAND, Edit); },
            [&] {
                Top()->SendDlgItemMessage(Delete, 0xF5);
                Top()->SendDlgItemMessage(static_cast<int>(IDOK), 0xF5);
            },
            [&] { Top()->SendMessage(WM_COMMAND, static_cast<WPARAM>(answer)); },
        });
        EXPECT_EQ(CQOSymbolListMgr::DoCloudSymbolListUI(&lists, table, &owner), answer == IDOK);
        CString symbols;
        lists.GetSymoblIDList(Name, symbols, ListCloud);
        EXPECT_EQ(symbols, answer == IDOK ? "2317.TW" : "2330.TW,2317.TW");
    }
}

TEST_F(SymbolDialogTest, WhatTheBrokerBringsWhileACloudListIsEditedStays)
{
    constexpr int Edit = 1102, Delete = 1105;
    // Puts another group in front, so the list moves from the first place to the second. An edit
    // that went by position would then open the wrong list.
    auto bring = [&](const char* symbols) {
        lists.ClearCloudLists();
        lists.SetCloudeList("", "新群組", "0050.TW");
        lists.SetCloudeList("", "手機自選", symbols);
    };
    for (int answer : { IDCANCEL, IDOK }) {
        lists.ClearCloudLists();
        lists.SetCloudeList("", "手機自選", "2330.TW,2317.TW,2881.TW");
        owner.Run({
            [&] {
                bring("2330.TW,2317.TW,2881.TW");
                Top()->PostMessage(WM_COMMAND, Edit); // the row that the user sees
            },
            [&] {
                // The broker exchanges 2881.TW for 1101.TW while the user deletes 2330.TW. OK has
                // to apply just the deletion to the new contents, which gives 2317.TW,1101.TW; a
                // cancel leaves all that the broker brought.
                bring("2330.TW,2317.TW,1101.TW");
                Top()->SendDlgItemMessage(Delete, 0xF5);
                Top()->SendDlgItemMessage(static_cast<int>(IDOK), 0xF5);
            },
            [&] { Top()->SendMessage(WM_COMMAND, static_cast<WPARAM>(answer)); },
        });
        EXPECT_EQ(CQOSymbolListMgr::DoCloudSymbolListUI(&lists, table, &owner), answer == IDOK);
        CString symbols;
        lists.GetSymoblIDList("手機自選", symbols, ListCloud);
        EXPECT_EQ(symbols, answer == IDOK ? "2317.TW,1101.TW" : "2330.TW,2317.TW,1101.TW");
    }
}

// The first OK meets an empty name and opens a message, hence the post and the Enter that closes
// it. The long name then shows that the shortened one in the record still finds the list.
TEST_F(SymbolDialogTest, ANewListBeginsEmpty)
{
    owner.Run({
        [&] { Top()->PostMessage(WM_COMMAND, IDOK); },
        [&] { user.Key(VK_RETURN); }, // it needs a name
        [&] {
            for (int i = 0; i < 30; ++i)
                user.Type("新");
            Top()->SendDlgItemMessage(static_cast<int>(IDOK), 0xF5);
        },
    });
    CListEditDlg(lists, "", ListUser, &owner).DoModal();
    QOSymbolListInfo info;
    ASSERT_TRUE(lists.GetQOSymbolListInfo(lists.GetQOSymbolListCount() - 1, &info));
    // Left counts bytes, and this character takes three in UTF-8.
    EXPECT_EQ(CString(info.id).Left(3), "新");
    EXPECT_TRUE(lists.CheckValidSymbolList(info.id)) << "its name is longer than what finds it";
    EXPECT_EQ(SymbolsOf(info.id), "");
}

TEST_F(SymbolDialogTest, TicksTheListsThatHoldASymbol)
{
    owner.Run({ [&] {
        Save("add");
        auto* boxes = static_cast<CCheckListBox*>(Top()->GetDlgItem(1225));
        // Box 0 is the default list and box 1 is \"金融\", the only one that holds 2881.TW at the
        // start. Changing both ticks shows that OK adds to one list and removes from the other.
        EXPECT_FALSE(boxes->GetCheck(0));
        EXPECT_TRUE(boxes->GetCheck(1));
        boxes->SetCheck(0, 1);
        boxes->SetCheck(1, 0);
        Top()->SetDlgItemText(1121, "新的");
        Top()->SendDlgItemMessage(1101, 0xF5);
        Top()->SetDlgItemText(1121, "另一個");
        user.Key(VK_RETURN);
    } });
    EXPECT_TRUE(CQOSymbolListMgr::DoSymbolAddUI(&lists, table, &owner, "2881.TW", ""));
    EXPECT_EQ(SymbolsOf("WVSYSLIST1"), "2330.TW,2881.TW");
    EXPECT_EQ(SymbolsOf("金融"), "2882.TW");
    EXPECT_EQ(SymbolsOf("新的"), "2881.TW");
    EXPECT_EQ(SymbolsOf("另一個"), "2881.TW") << "typed, but not added by its button";
}

TEST_F(SymbolDialogTest, KnowsAStockThatWentToAnotherBoard)
{
    auto symbols = DataService::Get().Market().Symbols();
    CString present = symbols->At(symbols->OfExchange(2).back()).id, stored = present;
    // The list gets the stock with the suffix .TW while the table has it as .TE. The assertion
    // makes sure that the two differ, or the test would prove nothing.
    ASSERT_EQ(stored.Replace(".TE", ".TW"), 1);
    lists.AddSymbolList("金融", ListUser, "金融", "2881.TW," + stored);
    owner.Run({ [&] {
        auto* boxes = static_cast<CCheckListBox*>(Top()->GetDlgItem(1225));
        EXPECT_TRUE(boxes->GetCheck(1));
        boxes->SetCheck(1, 0);
        user.Key(VK_RETURN);
    } });
    EXPECT_TRUE(CQOSymbolListMgr::DoSymbolAddUI(&lists, table, &owner, present, ""));
    EXPECT_EQ(SymbolsOf("金融"), "2881.TW");
}

TEST_F(SymbolDialogTest, ChoosesAListOfAnyKind)
{
    // type and id go both ways: they name the list chosen at the start and receive the user's
    // choice. Enter alone must hand them back unchanged.
    int type = ListUser;
    CString id = "金融";
    owner.Run({ [&] {
        Save("choose");
        user.Key(VK_RETURN);
    } });
    EXPECT_TRUE(CQOSymbolListMgr::DoSelectUI(&lists, table, &owner, type, id));
    EXPECT_EQ(id, "金融");

    GroupInfo group, below;
    void* handle = nullptr;
    // The first group is read from the top level, its handle opens the level below, and the ID
    // expected at the end joins both with a comma.
    lists.GetGroupInfo(1, nullptr, 0, &group);
    lists.GetGroupHandle(1, group.id, &handle);
    lists.GetGroupInfo(1, handle, 0, &below);
    owner.Run({ [&] { Top()->SetDlgItemText(1121, below.name); },
        [&] {
            Save("choose2");
            user.Key(VK_RETURN);
        } });
    EXPECT_TRUE(CQOSymbolListMgr::DoSelectUI(&lists, table, &owner, type, id));
    EXPECT_EQ(type, ListGroup);
    EXPECT_EQ(id, CString(group.id) + "," + below.id);
}

TEST_F(SymbolDialogTest, CancelledChangesOfAllListsAreUndone)
{
    enum End { ByUser, ByTheProgramsEnd, Agreed };
    // Agreed stands last because it stores the new order, while the other two need \"金融\" to be
    // second again.
    for (auto end : { ByUser, ByTheProgramsEnd, Agreed }) {
        bool isCancelled = end != Agreed;
        owner.Run({ [&] {
            Save("lists");
            Top()->SendDlgItemMessage(1107, 0xF5); // down
            // Ends the dialog from outside, without a key, and the moved list must go back all the
            // same.
            if (end == ByTheProgramsEnd)
                return EndModal(*Top(), IDCANCEL);
            user.Key(isCancelled ? VK_ESCAPE : VK_RETURN);
        } });
        EXPECT_EQ(CQOSymbolListMgr::DoSymbolListUI(&lists, table, &owner) != 0, !isCancelled);
        QOSymbolListInfo info;
        lists.GetQOSymbolListInfo(0, &info);
        EXPECT_EQ(CString(info.id) == "金融", !isCancelled);
        EXPECT_FALSE(lists.HasUnsavedLists());
    }
}

// Name and code have to come from the same row of the table, the one that the typed text finds.
TEST_F(SymbolDialogTest, PicksARowOfAServiceTable)
{
    CString name, code;
    owner.Run({ [&] { user.Type("銅"); },
        [&] {
            Save("row");
            user.Key(VK_RETURN);
        } });
    EXPECT_TRUE(
        CQOSymbolListMgr::DoSearchCommIndi(&lists, table, &owner, "", name, code, "原物料商品查詢", "指標名稱", 10));
    EXPECT_EQ(code, "CM003");
    EXPECT_EQ(name, "銅");
}
