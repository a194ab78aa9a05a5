/*
 * Drives news panes by window messages in a made-up world and compares the list, the text and the
 * settings with each other. Steps for a dialog are handed to frame.Then before the command that
 * opens it. ChangingNews serves the test that must itself decide when a headline comes, changes or
 * goes. Controls are addressed by their numbers, as the code under test keeps its own names for
 * them private.
 */
#include "modules/qoRSS/RSSNewsDataMgr.h"
#include "news/model/RSSNewsCage.h"
#include "news/pane/settings/ModePS_News.h"
#include "news/pane/tests/NewsWorld.h"
#include "pages/pane/PaneCommands.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/text/mbcs.h"
#include "platform/win/loop.h"
#include "shell/Messages.h"

// Each test gets a new world, since the framework makes a new fixture object for each one.
class NewsPane : public testing::Test, public NewsWorld { };

TEST_F(NewsPane, ReadsNewsAndLeadsToTheirStocks)
{
    // Starts with the text open and a category filter set, so the list is tested while it is
    // filtered.
    auto& pane = Open({ { "Type", "2" }, { "ShowDetailWnd", "1" }, { "FilterCat", "1" }, { "arCat", "STOCK" } });
    ASSERT_GT(pane.GetNews()->GetCount(), 20);
    ASSERT_TRUE(Text());
    ASSERT_TRUE(Text()->GetItem()) << "the newest one";
    ClickRow(2);
    // Compares the records, not the rows, so the text must really have taken the item that was
    // clicked.
    EXPECT_TRUE(IsSameNews(Text()->GetItem()->record, pane.GetNews()->GetItem(2)->record));
    EXPECT_FALSE(Text()->GetText().GetNews().content.IsEmpty());

    // Keys lead the text along, until it is pinned.
    Press(VK_DOWN);
    EXPECT_TRUE(IsSameNews(Text()->GetItem()->record, pane.GetNews()->GetItem(3)->record));
    Text()->SendMessage(WM_COMMAND, 9078);
    // The selection moves on here, but the pinned text has to stay with row 3.
    Press(VK_DOWN);
    EXPECT_TRUE(IsSameNews(Text()->GetItem()->record, pane.GetNews()->GetItem(3)->record));

    auto& text = Text()->GetText();
    ASSERT_FALSE(text.GetNews().stocks.empty());
    // The click goes to the middle of the first stock's rectangle, wherever the layout has put it.
    auto stock = text.GetStockRect(0).CenterPoint();
    text.SendMessage(WM_LBUTTONDOWN, 0, MAKELPARAM(stock.x, stock.y));
    app.Pump();
    EXPECT_EQ(frame.currentSymbol, text.GetNews().stocks[0].id);

    Press(VK_ESCAPE);
    EXPECT_FALSE(Text());
    // Closing the text is also noted in the settings, not only on the screen.
    EXPECT_EQ(pane.GetSettings()->values.ShowDetailWnd, 0);
    Press(VK_RETURN);
    EXPECT_TRUE(Text());

    // The text is open here, but for another headline. So the first click on row 1 changes it and
    // the double click leaves it open. The next click finds this headline's own text, and then the
    // double click closes it.
    ClickRow(1);
    Grid().SendMessage(WM_LBUTTONDBLCLK, 0, MAKELPARAM(50, 5));
    EXPECT_TRUE(Text()) << "the first click has only opened it";
    ClickRow(1);
    Grid().SendMessage(WM_LBUTTONDBLCLK, 0, MAKELPARAM(50, 5));
    EXPECT_FALSE(Text());
}

TEST_F(NewsPane, KeepsTheReadersPlaceWhenNewsCome)
{
    auto& pane = Open();
    auto count = pane.GetNews()->GetCount();
    // Moves away from the newest headline, which the pane would otherwise follow.
    Press(VK_DOWN);
    Press(VK_DOWN);
    auto selected = pane.GetNews()->GetItem(Grid().GetCursor().GetSelected())->record;
    // Lets the market run in steps of one minute, for four hours at most, until a headline
    // arrives. The assertion below tells if none did.
    for (int minutes = 0; minutes < 240 && pane.GetNews()->GetCount() == count; ++minutes) {
        TestMarket().Advance(60'000);
        app.Pump();
    }
    ASSERT_GT(pane.GetNews()->GetCount(), count);
    // The new headlines push the selected one down, so its record is compared and not its row.
    EXPECT_TRUE(IsSameNews(pane.GetNews()->GetItem(Grid().GetCursor().GetSelected())->record, selected));
}

namespace {

class ChangingNews : public CNewsCage {
public:
    static std::unique_ptr<INewsCage> Make() { return std::make_unique<ChangingNews>(); }

    void Change(const std::function<void(HeadlineStore& store)>& change)
    {
        // The store is changed before the pane is told, as the pane reads it while it handles the
        // message. tellPane has to be set by then, since calling an empty std::function throws.
        change(m_store);
        tellPane();
    }
    void AddNewer(const char* stock)
    {
        // Copies the first headline of the store, so there must be one. The next higher Seqno puts
        // the copy before it, and the stock's code as its title lets the test tell them apart.
        auto newest = m_store.begin()->second->record;
        newest.Seqno += 1;
        newest.RelatedList = { stock };
        CopyFixed(newest.Headline, stock);
        Change([&](auto& store) { StoreHeadline(store, CNewsItem(newest)); });
    }

    std::function<void()> tellPane;
};

}

TEST(NewsPaneReader, StaysWithTheNewsThatHeReads)
{
    constexpr UINT NewestButton = 9073;
    NewsWorld world(&ChangingNews::Make);
    auto& pane = world.Open({ { "Type", "2" }, { "ShowDetailWnd", "1" } });
    auto& service = dynamic_cast<ChangingNews&>(*world.hub->GetNewsCage());
    // SendMessage returns only after the pane has handled the change, so the checks can follow at
    // once.
    service.tellPane = [&] { pane.SendMessage(WM_NEWS_HEADLINES); };
    // The row is right only if the list has selected it and the text shows the same title.
    auto isShown = [&](int row) {
        return world.Grid().GetCursor().GetSelected() == row
            && world.Text()->GetItem()->GetTitle() == pane.GetNews()->GetItem(row)->GetTitle();
    };
    auto& chosen = world.frame.currentSymbol;

    // Who has the newest one follows it, until he clicks it or its text.
    service.AddNewer("2317.TW");
    EXPECT_TRUE(isShown(0));
    // A headline that the pane follows by itself must not change the stock that the user has
    // chosen in the frame.
    EXPECT_EQ(chosen, "") << "it has come by itself";
    world.ClickRow(0);
    EXPECT_EQ(chosen, "2317.TW");
    service.AddNewer("2330.TW");
    // The click has ended the following: the newer headline takes row 0, and the one being read
    // moves to row 1.
    EXPECT_TRUE(isShown(1));
    // The list still starts at its top, so the new headline can be seen.
    EXPECT_EQ(world.Grid().GetCursor().GetTop(), 0);
    auto goToNewest = [&] { pane.GetParts().GetTitles()->SendMessage(WM_COMMAND, NewestButton); };
    goToNewest();
    EXPECT_TRUE(isShown(0));
    // The button counts as a choice by the user, so unlike a headline that just arrives it does
    // set the stock.
    EXPECT_EQ(chosen, "2330.TW");
    service.AddNewer("2454.TW");
    EXPECT_TRUE(isShown(0));
    struct {
        UINT message;
        WPARAM wParam;
    } hands[] = { { WM_MOUSEWHEEL }, { WM_KEYDOWN, VK_NEXT }, { WM_RBUTTONDOWN } };
    for (auto& hand : hands) {
        // Each round goes back to following the newest. Otherwise only the first kind of input
        // would be tested.
        goToNewest();
        // Passes the message through PreTranslate, as a message loop would before it dispatches
        // it.
        MSG message { .hwnd = world.Text()->m_hWnd, .message = hand.message, .wParam = hand.wParam };
        PreTranslate(message);
        service.AddNewer("2603.TW");
        EXPECT_TRUE(isShown(1)) << hand.message;
    }

    // A corrected one is the same, and one that is gone may come back.
    auto read = *world.Text()->GetItem();
    auto corrected = read;
    CopyFixed(corrected.record.Headline, "corrected");
    // The corrected record keeps its place in the store, so it replaces the old one and no row
    // moves.
    service.Change([&](auto& store) { StoreHeadline(store, corrected); });
    EXPECT_TRUE(isShown(1));
    EXPECT_EQ(world.Text()->GetItem()->GetTitle(), "corrected");
    service.Change([&](auto& store) { store.erase(NewsPlace(read)); });
    // With its headline gone the list has no selection, but the text goes on showing what is being
    // read.
    EXPECT_EQ(world.Grid().GetCursor().GetSelected(), -1);
    EXPECT_EQ(world.Text()->GetItem()->GetTitle(), "corrected");
    service.Change([&](auto& store) { StoreHeadline(store, read); });
    // The headline is recognized when it returns, and the list selects it again.
    EXPECT_TRUE(isShown(1));

    // A login begins anew.
    QosCommand login { .command = QOSC_State };
    CopyFixed(login.text, "2");
    pane.SendMessage(WM_QOS_NOTIFY, QOS_Command, reinterpret_cast<LPARAM>(&login));
    // The reader's place is given up, and the next headline shows that the newest one is followed
    // again.
    EXPECT_TRUE(isShown(0));
    service.AddNewer("2317.TW");
    EXPECT_TRUE(isShown(0));

    // Where there are none yet, a key chooses nothing.
    auto first = service.GetHeadlines().begin()->second->record;
    ++first.Seqno;
    service.Change([](auto& store) { store.clear(); });
    world.Press(VK_DOWN);
    service.Change([&](auto& store) { StoreHeadline(store, CNewsItem(first)); });
    // Had the key counted as a choice, the pane would not follow the first headline that arrives.
    EXPECT_TRUE(isShown(0));
}

TEST_F(NewsPane, TakesTheFiltersOfItsSettings)
{
    auto& pane = Open();
    auto all = pane.GetNews()->GetCount();
    // The test edits a copy and hands it over, so the pane can compare it with the settings it
    // has.
    CNewsModeData edited;
    edited.CopyFrom(*pane.GetSettings());
    edited.SetProvider("FEX");
    pane.OnModeDataChanged(&edited);
    auto ofOne = pane.GetNews()->GetCount();
    EXPECT_GT(ofOne, 0);
    // Fewer than all, or the filter might have done nothing.
    EXPECT_LT(ofOne, all);
    for (int i = 0; i < ofOne; ++i)
        ASSERT_STREQ(pane.GetNews()->GetItem(i)->record.ProviderID, "FEX");

    // A page's address names a source, a stock, or all.
    EXPECT_TRUE(edited.IsForShownTab("ALL;x"));
    EXPECT_FALSE(edited.IsForShownTab("2330.TW"));
    edited.values.ContentType = CNewsModeData::ChosenNews;
    edited.ApplyParam("FEX", FALSE);
    // Naming a source of the quote service also leaves the user's own choice, where such a filter
    // has no place.
    EXPECT_EQ(edited.values.ContentType, CNewsModeData::QuoteServiceNews) << "whose source it is";
    edited.ApplyParam("ALL;x", FALSE);
    EXPECT_EQ(edited.values.FilterProvider, 0);
    edited.ApplyParam("NOBODY", FALSE);
    // An unknown name must not switch the filter on, as the list would then be empty.
    EXPECT_EQ(edited.values.FilterProvider, 0);
    edited.ApplyParam("2330.TW", FALSE);
    EXPECT_EQ(edited.values.FilterSymbol, 1);
    pane.OnModeDataChanged(&edited);
    // The stock filter must leave some headlines, and fewer than the source alone had.
    EXPECT_GT(pane.GetNews()->GetCount(), 0);
    EXPECT_LT(pane.GetNews()->GetCount(), ofOne);

    // A delivered page is saved without it, unless the user has changed it since.
    edited.CopyFrom(*pane.GetSettings());
    edited.ApplyParam("2317.TW", FALSE);
    edited.Normalize();
    // The first swap takes the stock of the address out, as for saving, and the second puts it
    // back. After FilterSymbol has been changed by hand, a swap leaves the list as it is.
    edited.SwapAddressed();
    EXPECT_EQ(edited.values.FilterSymbol, 0);
    edited.SwapAddressed();
    EXPECT_EQ(edited.values.WatchListID.ToString(), "5,2317.TW");
    edited.values.FilterSymbol = 0;
    edited.SwapAddressed();
    EXPECT_EQ(edited.values.WatchListID.ToString(), "5,2317.TW");
}

TEST_F(NewsPane, ShowsItsSheetAndKeepsWhatIsTicked)
{
    auto& pane = Open();
    frame.Then([] {
        auto& sheet = *dynamic_cast<CModePS_News*>(&Dialog());
        sheet.SetActivePage(1);
        auto& page = *sheet.GetPage(1);
        // CheckDlgButton sends no notice, so the click is sent as well. A high word of zero is
        // BN_CLICKED.
        page.CheckDlgButton(1198, TRUE);
        page.SendMessage(WM_COMMAND, 1198);
        // Posted, so that this step can end before the message box of the refusal comes up and
        // waits for its answer.
        Dialog().PostMessage(WM_COMMAND, IDOK); // nothing is ticked
    });
    Answer(IDOK);
    frame.Then([] {
        auto& sheet = *dynamic_cast<CModePS_News*>(&Dialog());
        auto& sources = *static_cast<CMutiTreeCtrl*>(sheet.GetPage(1)->GetDlgItem(1225));
        // Space ticks the selected entry, and it takes the same way through the tree's WindowProc
        // as a real key.
        sources.SelectItem(sources.GetRootItem());
        sources.SendMessage(WM_KEYDOWN, VK_SPACE);
        // Going to the other page and back calls FollowContent again, which must not lose the new
        // tick.
        sheet.SetActivePage(0);
        sheet.SetActivePage(1);
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    app.Pump();
    EXPECT_EQ(pane.GetSettings()->values.FilterProvider, 1);
    EXPECT_EQ(pane.GetSettings()->values.arProvider, std::vector<CString> { "CNW" });
}

TEST(NewsPaneBeforeTheLogin, KeepsTheFiltersThatAreConfirmed)
{
    // With no entries the trees are empty, yet the codes from the settings still count as ticked.
    // That is why the box is checked below.
    NewsWorld world(nullptr); // no provider is known yet
    auto& pane = world.Open(
        { { "FilterProvider", "1" }, { "arProvider", "CNW" }, { "FilterCat", "1" }, { "arCat", "STOCK" } });
    auto& values = pane.GetSettings()->values;
    // The first round confirms the sheet untouched and must change nothing. The second switches
    // the source filter off, which has to drop its waiting code but leave the category.
    for (bool filters : { true, false }) {
        world.frame.Then([filters] {
            auto& sheet = dynamic_cast<CModePS_News&>(NewsWorld::Dialog());
            sheet.SetActivePage(1);
            auto& page = *sheet.GetPage(1);
            EXPECT_TRUE(page.IsDlgButtonChecked(1198));
            if (!filters) {
                page.CheckDlgButton(1198, FALSE);
                page.SendMessage(WM_COMMAND, 1198);
            }
            NewsWorld::Dialog().SendMessage(WM_COMMAND, IDOK);
        });
        pane.SendMessage(WM_COMMAND, CmdPaneSettings);
        world.app.Pump();
        EXPECT_EQ(values.FilterProvider, filters);
        EXPECT_EQ(values.arProvider, filters ? std::vector<CString> { "CNW" } : std::vector<CString>());
        EXPECT_EQ(values.arCat, std::vector<CString> { "STOCK" });
    }
}

TEST_F(NewsPane, TheUsersOwnSourcesDropTheFiltersOfTheQuoteService)
{
    // Without this right the box for the content has one entry only, and the own sources can't be
    // selected.
    CRSSNewsDataMgr::Instance().SetAuthorizedExch(true);
    auto& pane = Open({ { "FilterProvider", "1" }, { "arProvider", "CNW" } });
    frame.Then([] {
        auto& sheet = *dynamic_cast<CModePS_News*>(&Dialog());
        sheet.SetActivePage(1);
        sheet.SetActivePage(0);
        // CB_SETCURSEL sends no notice, so the filter page isn't told of the change. The filters
        // have to go when the settings are written.
        sheet.GetPage(0)->SendDlgItemMessage(1278, CB_SETCURSEL, CNewsModeData::ChosenNews);
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    app.Pump();
    // The manager is shared by the whole program, so the right is taken back for the tests that
    // follow.
    CRSSNewsDataMgr::Instance().SetAuthorizedExch(false);
    EXPECT_EQ(pane.GetSettings()->values.ContentType, CNewsModeData::ChosenNews);
    EXPECT_EQ(pane.GetSettings()->values.FilterProvider, 0);
    EXPECT_TRUE(pane.GetSettings()->values.arProvider.empty());
}

TEST_F(NewsPane, FiltersComeBackWithTheNewsOfTheQuoteService)
{
    CRSSNewsDataMgr::Instance().SetAuthorizedExch(true);
    auto& pane = Open({ { "FilterProvider", "1" }, { "arProvider", "CNW" } });
    frame.Then([this] {
        auto& sheet = *dynamic_cast<CModePS_News*>(&Dialog());
        auto choose = [&](int content) {
            auto& page = *sheet.GetPage(0);
            page.SendDlgItemMessage(1278, CB_SETCURSEL, content);
            // Unlike in the test before, the notice is sent too, so that the group handles the
            // change while the sheet is open.
            page.SendMessage(WM_COMMAND, MAKEWPARAM(1278, CBN_SELENDOK));
        };
        // The choice brings up a message because there are no sources yet. Its answer has to be
        // waiting before choose is called.
        frame.Then([] { Dialog().SendMessage(WM_COMMAND, IDOK); }); // no source of his own yet
        choose(CNewsModeData::ChosenNews);
        sheet.SetActivePage(1);
        // Opening the page has set the filters aside and cleared its boxes.
        EXPECT_FALSE(sheet.GetPage(1)->IsDlgButtonChecked(1198));
        sheet.SetActivePage(0);
        choose(CNewsModeData::QuoteServiceNews);
        // The filter page isn't opened again after the change back. Its CheckChoices restores the
        // filters when the sheet is confirmed.
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    app.Pump();
    CRSSNewsDataMgr::Instance().SetAuthorizedExch(false);
    EXPECT_EQ(pane.GetSettings()->values.FilterProvider, 1);
    EXPECT_EQ(pane.GetSettings()->values.arProvider, std::vector<CString> { "CNW" });
}

TEST(NewsArticle, LeavesNothingOfTheFeedToOtherPrograms)
{
    NewsArticle news { "<b>A & B</b>",
        "<P>text<script>steal()</script><img src=x onerror=steal()> [ZOLT.RWKEY]</P><a href='http://a.tw/1'>more</a>" };
    auto page = news.MakePage();
    // Markup in a title is shown as text, so its special characters have to arrive escaped.
    EXPECT_GE(page.Find("&lt;b&gt;A &amp; B&lt;/b&gt;"), 0);
    EXPECT_GE(page.Find("text"), 0);
    EXPECT_GE(page.Find("[ZOLT.RWKEY]"), 0) << "no macro is expanded";
    // Find returns -1 if there is no match, so neither the script nor the image's handler may have
    // left a trace.
    EXPECT_LT(page.Find("steal"), 0);
    EXPECT_GE(page.Find("more: http://a.tw/1"), 0);
    // A body with nothing but blanks counts as empty, and a fixed text takes its place.
    EXPECT_EQ((NewsArticle { "A", "<P>&nbsp;</P>" }.GetBody()), GetString(43697));
}

TEST_F(NewsPane, HandsTheNewsToTheMailProgram)
{
    constexpr UINT MailButton = 9085;
    // A small script takes the name of the mail program, in a folder that is put at the front of
    // PATH so that it is found first.
    CString folder = ToNativePath(config.GetRootFolder());
    auto program = folder + "/xdg-email", message = folder + "/message";
    // The loop leaves the last argument in a variable. The script then writes all arguments, one
    // to a line, and after them the content of the file that the last one names.
    ASSERT_TRUE(WriteWholeFile(
        program, "#!/bin/sh\nfor last; do :; done\n{ printf '%s\\n' \"$@\"; cat \"$last\"; } >\"" + message + "\"\n"));
    ASSERT_EQ(chmod(program, 0700), 0);
    // Copied into a string, because setenv may invalidate what getenv returned.
    std::string path = getenv("PATH");
    setenv("PATH", (folder.Std() + ":" + path).c_str(), 1);

    Open({ { "Type", "2" }, { "ShowDetailWnd", "1" } });
    ClickRow(2);
    auto title = Text()->GetText().GetNews().title;
    Text()->SendMessage(WM_COMMAND, MailButton);
    auto sent = CString(ReadWholeFile(message).value_or(""));
    // Position 0 means that these are the first arguments, in this order. The path of the attached
    // file comes next.
    EXPECT_EQ(sent.Find("--utf8\n--subject\n" + title + "\n--attach\n"), 0) << sent;
    EXPECT_GE(sent.Find("<h3>"), 0);

    // One that fails is told.
    ASSERT_TRUE(WriteWholeFile(program, "#!/bin/sh\nexit 3\n"));
    bool wasTold = false;
    // Asks again until a dialog with an OK button is up, and then closes it. The function hands
    // itself on by reference, so it has to outlive the command below.
    std::function<void()> closeMessage = [&] {
        wasTold = Dialog().GetDlgItem(IDOK) != nullptr;
        wasTold ? void(Dialog().SendMessage(WM_COMMAND, IDOK)) : frame.Then(closeMessage);
    };
    frame.Then(closeMessage);
    Text()->SendMessage(WM_COMMAND, MailButton);
    EXPECT_TRUE(wasTold);
    setenv("PATH", path.c_str(), 1);

    // The marker with its line break has 9 characters, so the path begins 9 after the place where
    // it is found and ends at the next line break.
    auto attached = sent.Mid(sent.Find("--attach\n") + 9);
    attached = attached.Left(attached.Find("\n"));
    EXPECT_TRUE(PathFileExists(attached)) << attached;
    // Runs in a child process, whose quick exit calls the handlers registered for it. They delete
    // the attached file, and the parent sees it gone because both use the same disk.
    EXPECT_EXIT(std::quick_exit(0), testing::ExitedWithCode(0), ""); // as the program ends
    EXPECT_FALSE(PathFileExists(attached));
}
