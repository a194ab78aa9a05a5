/*
 * Runs the news manager, its stored choice of providers and its settings dialog against a broker
 * that lives inside the test. Each test first writes a choice to a temporary user folder, then
 * logs in with that same folder, so the order of Choose and Init matters. Windows registered with
 * the manager turn its calls into lines of text under a lock, because the calls come on other
 * threads. The tests then wait for a line, or count lines where something must have happened
 * already or must not happen. The dialog is driven from a timer while it is modal.
 */
#include "demo/broker/TestBroker.h"
#include "modules/NewsDepot/RSSNewsSvcImp.h"
#include "modules/qoRSS/RSSNewsDataMgr.h"
#include "modules/qoRSS/RssNewsMgr.h"
#include "modules/qoRSS/RSSNewsSettingDlg.h"
#include "platform/file/file.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"

#include <gtest/gtest.h>

extern "C" const ResourceTable* qoRSSResources();

namespace {

// Keeps the whole history of calls as text. Tests compare complete lines, so the formats below and
// the strings in the tests must change together.
class Window : public IRSSNewsObjEvent {
public:
    void OnProviderNewsChange(const CString& providers, int date) override
    {
        Add(FormatText("news %s %d", providers, date));
    }
    void OnSymbolNewsChange(const CString& providers, const CString& symbol, int date) override
    {
        Add(FormatText("symbol %s %s %d", providers, symbol, date));
    }
    void OnProviderContentReady(const CString& provider, int date, int number, const CString& text) override
    {
        Add(text.IsEmpty() ? "no text" : "text");
    }
    void OnSymbolContentReady(const CString&, const CString&, int, int, const CString&) override { Add("symbol text"); }
    // The empty provider, which stands for everything, leaves "clear " with its trailing blank.
    // That line doesn't match "clear DMFLSH", so the two cases can be told apart.
    void OnNewsClear(const CString& provider) override { Add("clear " + provider.Std()); }
    void OnTotalHeadline(const NewsHeadlines& headlines) override { Add("total"); }
    void OnCategoryUpdate() override { Add("categories"); }

    int Count(const std::string& event)
    {
        std::lock_guard guard(m_lock);
        return static_cast<int>(std::ranges::count(m_events, event));
    }
    // Separates the phases of a test: without it, WaitFor would be satisfied by a line from an
    // earlier phase.
    void Forget()
    {
        std::lock_guard guard(m_lock);
        m_events.clear();
    }
    // Looks through all lines since the last Forget, so an event that came before the call counts
    // too. Nothing is consumed; false means that 30 seconds have passed.
    bool WaitFor(const std::string& event)
    {
        std::unique_lock guard(m_lock);
        return m_changed.wait_for(
            guard, std::chrono::seconds(30), [&] { return std::ranges::find(m_events, event) != m_events.end(); });
    }

private:
    void Add(const std::string& event)
    {
        std::lock_guard guard(m_lock);
        m_events.push_back(event);
        m_changed.notify_all();
    }

    std::mutex m_lock;
    std::condition_variable m_changed;
    std::vector<std::string> m_events;
};

class NewsManager : public testing::Test {
protected:
    // Removes what an aborted run may have left, and sets the clock to the day that the expected
    // lines name, at 09:15:00.
    NewsManager()
    {
        DeleteFolder(m_folder);
        CreateFolder(m_folder + "\\User\\Data");
        SetServerClock(20260105, 91500);
    }
    ~NewsManager() override { DeleteFolder(m_folder); }

    NewsLogin Login(const broker::TestBroker& server) const
    {
        return { .applicationId = "",
            .language = "TW",
            .programFolder = m_folder,
            .user = "user",
            .cookie = "cookie",
            .server = server.NewsHost(),
            .userFolder = m_folder + "\\User" };
    }
    // Saves through the shared store into the folder that Login passes on as the user's. A failed
    // assertion here leaves only this function; the test itself goes on.
    void Choose(std::vector<CString> ids) const
    {
        auto& store = CRSSNewsDataMgr::Instance();
        store.InitFolderPath(m_folder + "\\User\\Data");
        store.SetRSSNewsSels(std::move(ids));
        ASSERT_TRUE(store.Save());
    }

    // The process number keeps test programs that run side by side apart. Tests within one process
    // share the path, hence the cleaning before and after each.
    CString m_folder = GetTempFolder() + FormatText("\\qoRSS_tests%d", ::getpid());
};

}

TEST_F(NewsManager, AsksNoEndlessListOfProviders)
{
    Choose(std::vector<CString>(100'000, "CNA"));
    // Reads the file back, so that the limit is checked on what was loaded and not on the list
    // just set.
    ASSERT_TRUE(CRSSNewsDataMgr::Instance().Load());
    EXPECT_LE(CRSSNewsDataMgr::Instance().GetRSSNewsSels().size(), 1000u);
}

TEST_F(NewsManager, TellsEveryWindowOfChanges)
{
    broker::TestBroker server;
    Choose({ "DMFLSH", "DMCORP" });
    CRssNewsMgr manager;
    auto first = std::make_shared<Window>(), second = std::make_shared<Window>(), ofSymbol = std::make_shared<Window>();
    EXPECT_TRUE(manager.AddNotify(first)) << "served as soon as there is a service";
    ASSERT_TRUE(manager.Init(Login(server)));
    EXPECT_EQ(manager.GetProviderIDs(), "DMFLSH,DMCORP");
    EXPECT_FALSE(manager.AddNotify(first));
    EXPECT_TRUE(manager.AddNotify(second));
    EXPECT_TRUE(manager.AddNotify(ofSymbol, "2330.TW"));
    EXPECT_FALSE(manager.AddNotify(std::make_shared<Window>(), "../x"));
    // Asked only after all windows are registered: if the name is still unknown here, the
    // categories come later and both windows must hear of them.
    bool serverWasFirst = !manager.GetNewsProviderName("DMFLSH").IsEmpty(); // then no change is left to tell

    for (auto& window : { first, second }) {
        EXPECT_TRUE(serverWasFirst || window->WaitFor("categories"));
        EXPECT_TRUE(window->WaitFor("news DMFLSH 20260105"));
        EXPECT_TRUE(window->WaitFor("news DMCORP 20260105"));
        EXPECT_TRUE(window->WaitFor("total"));
        // Exactly one line: headlines of the same provider and day must not be told one by one.
        EXPECT_EQ(window->Count("news DMFLSH 20260105"), 1);
    }
    // Provider IDs are found regardless of case.
    EXPECT_FALSE(manager.GetNewsProviderName("dmflsh").IsEmpty());
    NewsHeadlines headlines, more;
    ASSERT_TRUE(manager.PullProviderNewsHeadline_Date("DMFLSH", 20260105, headlines));
    ASSERT_TRUE(manager.PullProviderNewsHeadline_Date("DMFLSH,DMCORP", 20260105, more));
    EXPECT_GT(more.size(), headlines.size());
    CString text;
    EXPECT_EQ(manager.GetNewsContent("OTHER", 20260105, 1, text), NewsText::Failed) << "not chosen";
    // The text isn't stored yet, so the call only requests it, and the text itself arrives through
    // the callback awaited next.
    EXPECT_EQ(manager.GetNewsContent("DMFLSH", 20260105, headlines[0]->Seqno, text), NewsText::Requested);
    EXPECT_TRUE(first->WaitFor("text"));

    manager.RemoveNotify(second);
    manager.RefreshProviderIDs("DMCORP");
    // Count instead of WaitFor: the line must be there when RefreshProviderIDs returns. The date 0
    // stands for all days.
    EXPECT_GT(first->Count("news DMCORP 0"), 0) << "told at once, without waiting for the server";
    EXPECT_GT(ofSymbol->Count("symbol DMCORP 2330.TW 0"), 0);
    EXPECT_EQ(first->Count("clear "), 1);
    EXPECT_EQ(second->Count("clear "), 0);
    EXPECT_FALSE(manager.IsInProviderIDs("DMFLSH"));
}

TEST_F(NewsManager, WindowsKeepWhatIsStored)
{
    broker::TestBroker server;
    Choose({ "DMFLSH" });
    CRssNewsMgr manager;
    auto window = std::make_shared<Window>();
    ASSERT_TRUE(manager.Init(Login(server)));
    manager.AddNotify(window);
    ASSERT_TRUE(window->WaitFor("news DMFLSH 20260105"));
    ASSERT_TRUE(window->WaitFor("total"));

    window->Forget();
    // Requests under /rws/ fail from here until ClearFaults, so the totals below have to come
    // without fresh answers.
    server.SetFault({ .kind = broker::FaultKind::Status, .value = "500", .page = "/rws/*", .hits = -1 });
    manager.UIRefresh(window);
    EXPECT_TRUE(window->WaitFor("total")) << "a refresh without an answer";

    window->Forget();
    manager.UIRefresh(window);
    EXPECT_TRUE(window->WaitFor("total")) << "and another meanwhile";

    server.ClearFaults();
    // The broker's clock and the manager's both move to the next day, so that they agree on which
    // day is the oldest.
    server.SetTime(broker::Time::FromText("20260106 091500"));
    manager.SetServerTime(20260106, 91500);
    manager.AddNotify(std::make_shared<Window>());
    EXPECT_TRUE(window->WaitFor("news DMFLSH 0")) << "its oldest day is gone";
    EXPECT_TRUE(window->WaitFor("news DMFLSH 20260106"));
    EXPECT_EQ(window->Count("clear DMFLSH"), 0) << "the others are not";
}

TEST_F(NewsManager, NewsGoOnAfterANewLogin)
{
    broker::TestBroker server;
    Choose({ "DMFLSH" });
    CRssNewsMgr manager;
    auto ofAll = std::make_shared<Window>(), ofSymbol = std::make_shared<Window>(), gone = std::make_shared<Window>();
    ASSERT_TRUE(manager.Init(Login(server)));
    manager.AddNotify(ofAll);
    manager.AddNotify(ofSymbol, "2330.TW");
    manager.AddNotify(gone);
    ASSERT_TRUE(ofAll->WaitFor("total"));
    manager.Finit();
    // Removed while there is no service; the second Init must not bring this window back.
    manager.RemoveNotify(gone);
    ofAll->Forget();
    ofSymbol->Forget();
    gone->Forget();

    Choose({ "DMCORP" });
    ASSERT_TRUE(manager.Init(Login(server)));
    EXPECT_TRUE(ofAll->WaitFor("clear ")) << "another user's choice";
    EXPECT_TRUE(ofAll->WaitFor("total"));
    EXPECT_TRUE(ofAll->WaitFor("news DMCORP 20260105"));
    EXPECT_TRUE(ofSymbol->WaitFor("symbol DMCORP 2330.TW 0"));
    // Counted after the remaining windows have been served, so the new login has had its effect by
    // then.
    EXPECT_EQ(gone->Count("total"), 0);
}

TEST_F(NewsManager, TheUserChoosesInATree)
{
    TestApp app;
    AFX_MANAGE_STATE(qoRSSResources());
    Choose({ "2" });
    CRSSNewsDataMgr::Instance().SetAuthorizedExch(true);
    std::vector<CNewsCategoryInfo> categories { { "經濟日報", { { "1", "要聞" }, { "2", "證券" }, { "3", "國際" } } },
        { "中時電子報", { { "4", "財經" }, { "5", "財經" } } }, { "空的", {} } };
    // The categories come in another order than given, and so do the providers within one; the
    // empty category adds nothing.
    EXPECT_EQ(DefaultSelection(categories), (std::vector<CString> { "4", "5", "3", "1", "2" }));

    CRSSNewsSettingDlg dialog(categories, nullptr);
    bool isSeen = false;
    // Runs inside DoModal. Provider 2 is checked at the start; toggling 1 and 3 completes its
    // category, the click adds the other category, and the space bar takes 1 away again. That
    // leaves 4, 2 and 3, with 4 standing for both entries of the same name.
    auto check = [&] {
        auto* tree = static_cast<CMutiTreeCtrl*>(dialog.GetDlgItem(1315));
        auto other = tree->GetRootItem(), daily = tree->GetNextSiblingItem(other);
        auto item = tree->GetChildItem(daily);
        EXPECT_EQ(tree->GetBox(other), CMutiTreeCtrl::Unchecked);
        EXPECT_EQ(tree->GetBox(daily), CMutiTreeCtrl::PartlyChecked);
        EXPECT_FALSE(tree->GetNextSiblingItem(tree->GetChildItem(other))) << "the same name comes once";
        tree->Toggle(item);
        tree->Toggle(tree->GetNextSiblingItem(tree->GetNextSiblingItem(item)));
        EXPECT_EQ(tree->GetBox(daily), CMutiTreeCtrl::Checked);
        TestUser user(app);
        CRect place;
        tree->GetItemRect(other, &place, TRUE);
        // The rectangle covers only the label, so 8 pixels to its left is the check box.
        user.Click(*tree, CPoint(place.left - 8, place.CenterPoint().y));
        EXPECT_EQ(tree->GetBox(tree->GetChildItem(other)), CMutiTreeCtrl::Checked);
        tree->SelectItem(item);
        tree->SetFocus();
        user.Type(" ");
        EXPECT_EQ(tree->GetBox(daily), CMutiTreeCtrl::PartlyChecked);
        if (auto* picture = std::getenv("NEWS_PICTURE"))
            SavePicture(dialog, picture);
        isSeen = true;
        // Ends the modal loop; without it DoModal would not return.
        dialog.SendMessage(WM_COMMAND, IDOK);
    };
    // A timer procedure can't capture anything, so it reaches the check through a static variable.
    // It kills its timer first, as the check handles messages itself and could otherwise be
    // entered again.
    static std::function<void()> onTimer;
    onTimer = check;
    ::SetTimer(nullptr, 0, 50, [](HWND, UINT, UINT_PTR id, DWORD) {
        ::KillTimer(nullptr, id);
        onTimer();
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_TRUE(isSeen);
    // Loads from the file, which proves that OK has saved the choice.
    ASSERT_TRUE(CRSSNewsDataMgr::Instance().Load());
    EXPECT_EQ(CRSSNewsDataMgr::Instance().GetRSSNewsSels(), (std::vector<CString> { "4", "2", "3" }));
}
