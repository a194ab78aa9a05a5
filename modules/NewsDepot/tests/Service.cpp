/*
 * Tests the news service against a local test server, and its caches and store directly. The
 * fixture starts services on a folder of its own with the clock set to a fixed day, and a Receiver
 * collects their events as text, which the tests wait for before they look at results. Starting a
 * second service on the same folder, often with an address where nobody answers, shows what was
 * really stored. Faults of the test server slow down or spoil replies to reach the less common
 * paths.
 */
#include "modules/NewsDepot/RSSNewsSvcImp.h"

#include "demo/broker/TestBroker.h"
#include "platform/file/file.h"

#include <gtest/gtest.h>
#include <set>

namespace {

// The tests set the server's clock to this day, so expiry doesn't depend on when they run.
constexpr int Today = 20260105;
const std::string OldestDay = "20251207"; // that the server has; it is fetched last

// Turns each event into a line such as "DMFLSH 20260105" for a day or "DMFLSH 20260105 12" for an
// article. The lock is needed because events are added while the test's own thread waits.
class Receiver : public IWVRSSNewsSvcEvent {
public:
    void OnCategoryChange() override { Add("categories"); }
    void OnProviderHeadLineChange_Date(const CString& provider, int date) override
    {
        Add(FormatText("%s %d", provider, date));
    }
    void OnNewsContentChange(const CString& provider, int date, int number) override
    {
        Add(FormatText("%s %d %d", provider, date, number));
    }
    void OnSymbolNewsHeadLineChange_Date(const CString& provider, const CString& symbol, int date) override
    {
        Add(FormatText("%s %s %d", provider, symbol, date));
    }
    void OnSymbolNewsContentChange(const CString& provider, const CString& symbol, int date, int number) override
    {
        Add(FormatText("%s %s %d %d", provider, symbol, date, number));
    }
    void OnGetTotalHeadLineReq(const CString& provider, int request) override
    {
        Add(FormatText("total %s %d", provider, request));
    }

    // Events are never removed, so one that came before the call counts as well, and a repeated
    // one can't be told from the first. False after 30 seconds.
    bool WaitFor(const std::string& event)
    {
        std::unique_lock guard(m_lock);
        return m_changed.wait_for(guard, std::chrono::seconds(30), [&] { return m_events.contains(event); });
    }
    // For events whose day isn't known beforehand: "DMFLSH 2330.TW" fits any day of that symbol.
    bool WaitForStart(std::string_view start)
    {
        std::unique_lock guard(m_lock);
        return m_changed.wait_for(guard, std::chrono::seconds(30), [&] {
            return std::ranges::any_of(m_events, [&](const std::string& event) { return event.starts_with(start); });
        });
    }

private:
    void Add(const std::string& event)
    {
        std::lock_guard guard(m_lock);
        m_events.insert(event);
        m_changed.notify_all();
    }

    std::mutex m_lock;
    std::condition_variable m_changed;
    std::set<std::string> m_events;
};

class NewsService : public testing::Test {
protected:
    // Also clears what a run that broke off may have left under the same process number.
    NewsService() { DeleteFolder(m_folder); }
    ~NewsService() override { DeleteFolder(m_folder); }

    std::unique_ptr<CRSSNewsSvcImp> Start(const std::string& host, Receiver* receiver = nullptr)
    {
        // Set before the service exists, so that its first look at expiry already uses the test's
        // day.
        SetServerClock(Today, 91500);
        auto service = std::make_unique<CRSSNewsSvcImp>("", "TW", m_folder + "\\Config");
        // Instead of a minute, so that what is left for the next refresh comes within the test's
        // patience.
        service->SetRefreshPeriod(std::chrono::milliseconds(50));
        // Added before Start, or the first events could be missed.
        if (receiver)
            service->AddEvent(receiver);
        service->SetConnectInfo(host, "user", "cookie");
        service->Start();
        return service;
    }
    static void WaitForFaults(const broker::TestBroker& server, int hits)
    {
        // 3000 waits of 10 ms make 30 seconds. It returns without failing when time is up, so a
        // test that depends on the hits has to check them itself.
        for (int i = 0; i < 3000 && server.FaultHits() < hits; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    // Headlines are shared pointers, which compare by address; their texts can be compared between
    // two reads.
    static std::vector<CString> Titles(const NewsHeadlines& headlines)
    {
        std::vector<CString> titles;
        for (auto& headline : headlines)
            titles.emplace_back(headline->Headline);
        return titles;
    }

    // The process number keeps test programs that run at the same time apart.
    CString m_folder = GetTempFolder() + FormatText("\\NewsDepot_tests%d", ::getpid());
};

}

TEST_F(NewsService, FetchesOnScheduleAndAnswersWithoutANetwork)
{
    broker::TestBroker server;
    // Stands before the service, so it is destroyed after it; the service holds only a pointer to
    // it.
    Receiver receiver;
    std::vector<CString> titles;
    CNewsCategoryInfo category;
    CString text;
    int number = 0;
    {
        auto service = Start("http://" + server.NewsHost() + "/", &receiver); // or without the scheme
        ASSERT_TRUE(receiver.WaitFor("categories"));
        EXPECT_EQ(service->GetCategoryCount(), 3);
        category = service->GetCategory(0);
        // Valid indexes are 0 to 2; one past the end gives an empty category.
        EXPECT_TRUE(service->GetCategory(3).name.IsEmpty());

        // An unknown provider in the list must not keep the others from being fetched.
        service->RequestProvider("DMFLSH,DMCORP,none");
        // As the oldest day comes last, its event means that the newer ones are in.
        ASSERT_TRUE(receiver.WaitFor("DMFLSH " + OldestDay));
        NewsHeadlines headlines;
        ASSERT_TRUE(service->GetHeadLine_Date("DMFLSH", Today, headlines));
        ASSERT_FALSE(headlines.empty());
        // Compares the number the server listed for the day with the headlines that were stored.
        EXPECT_EQ(std::ssize(headlines), service->GetProviderCount("DMFLSH", Today));
        titles = Titles(headlines);
        auto& first = *headlines.front();
        number = first.Seqno;
        EXPECT_STREQ(first.ProviderID, "DMFLSH");
        EXPECT_STREQ(first.Date, "20260105");
        EXPECT_FALSE(first.RelatedList.empty());

        // The first question only starts the fetch; the text is there once the event has come.
        EXPECT_EQ(service->GetNewsContent("DMFLSH", Today, number, text), NewsText::Requested);
        ASSERT_TRUE(receiver.WaitFor(FormatText("DMFLSH 20260105 %d", number)));
        EXPECT_EQ(service->GetNewsContent("DMFLSH", Today, number, text), NewsText::Found);
        EXPECT_GE(text.Find(first.Headline), 0);

        service->GetTotalHeadLine_async("DMFLSH", 7);
        EXPECT_TRUE(receiver.WaitFor("total DMFLSH 7"));
    }
    // The first service has ended with the block above, so whatever the next one knows comes from
    // the files.
    Receiver offline;
    // Nothing answers at this address, which stands for a missing network.
    auto service = Start("127.0.0.1:1", &offline);
    EXPECT_EQ(service->GetCategory(0), category);
    NewsHeadlines headlines;
    ASSERT_TRUE(service->GetHeadLine_Date("DMFLSH", Today, headlines));
    EXPECT_EQ(Titles(headlines), titles);
    headlines.clear();
    ASSERT_TRUE(service->GetTotalHeadLine("DMFLSH", headlines));
    EXPECT_EQ(std::ssize(headlines), service->GetProviderTotal("DMFLSH"));
    // The oldest headline, whose article nobody has asked for yet. The copy of the pointer keeps
    // it alive when the list is cleared below.
    auto unread = *std::ranges::min_element(headlines, {}, [](auto& headline) { return std::atoi(headline->Date); });
    int date = std::atoi(unread->Date);
    headlines.clear();
    EXPECT_TRUE(service->GetHeadLine_DateSeq("DMFLSH", Today, number, headlines));
    EXPECT_EQ(headlines.size(), 1u);
    CString stored;
    EXPECT_EQ(service->GetNewsContent("DMFLSH", Today, number, stored), NewsText::Found);
    EXPECT_EQ(stored, text);
    EXPECT_EQ(service->GetNewsContent("DMFLSH", date, unread->Seqno, stored), NewsText::Requested);
    // The event comes after a failed fetch too: it says that the attempt is over, not that there
    // is a text.
    ASSERT_TRUE(offline.WaitFor(FormatText("DMFLSH %d %d", date, unread->Seqno)));
    EXPECT_EQ(service->GetNewsContent("DMFLSH", date, unread->Seqno, stored), NewsText::Failed);
    service->UpdateProviderCache();
    headlines.clear();
    EXPECT_TRUE(service->GetHeadLine_Date("DMFLSH", Today, headlines));
    EXPECT_EQ(Titles(headlines), titles) << "asking for new ones without a network costs no old ones";
}

TEST_F(NewsService, AnArticleThatWasCorrectedSinceIsShownAnew)
{
    broker::TestBroker server;
    Receiver first;
    auto service = Start(server.NewsHost(), &first);
    ASSERT_TRUE(first.WaitFor("categories"));
    service->RequestProvider("DMFLSH");
    ASSERT_TRUE(first.WaitFor("DMFLSH " + OldestDay));
    NewsHeadlines headlines;
    ASSERT_TRUE(service->GetHeadLine_Date("DMFLSH", Today, headlines));
    int number = headlines.front()->Seqno;
    // Opens the same store as the service, which keeps it in a folder beside Config.
    DBCache store(m_folder + "\\SvrData\\CacheRSSNews\\DMFLSH");
    // Puts an outdated text in place before the service has fetched the article.
    ASSERT_EQ(store.InsertContent("DMFLSH", Today, number, "as it was"), StoreResult::Done);

    CString text;
    EXPECT_EQ(service->GetNewsContent("DMFLSH", Today, number, text), NewsText::Found);
    EXPECT_EQ(text, "as it was") << "until the other has come";
    // The stored text was given at once, yet a fetch went on behind it and has now replaced the
    // text.
    ASSERT_TRUE(first.WaitFor(FormatText("DMFLSH 20260105 %d", number)));
    EXPECT_EQ(service->GetNewsContent("DMFLSH", Today, number, text), NewsText::Found);
    EXPECT_GE(text.Find(headlines.front()->Headline), 0);
}

TEST_F(NewsService, SymbolsHaveNewsOfTheirOwn)
{
    broker::TestBroker server;
    Receiver receiver;
    auto service = Start(server.NewsHost(), &receiver);
    ASSERT_TRUE(receiver.WaitFor("categories"));
    // An empty name, the parent folder, a path, a drive and a reserved character: none of them can
    // name a symbol's folder.
    for (auto* symbol : { "", "..", "../x", "C:", "a|b" })
        EXPECT_FALSE(service->RefSymbol(symbol, "DMFLSH")) << symbol;
    ASSERT_TRUE(service->RefSymbol("2330.TW", "DMFLSH,DMCORP"));
    // The asterisk is allowed, because it is replaced by "_" before it reaches the file system.
    ASSERT_TRUE(service->RefSymbol("A*B", "DMFLSH"));

    ASSERT_TRUE(receiver.WaitForStart("DMFLSH 2330.TW"));
    NewsHeadlines headlines;
    ASSERT_TRUE(service->GetSymbolNewsTotalHeadLine("DMFLSH", "2330.TW", headlines));
    ASSERT_FALSE(headlines.empty());
    for (auto& headline : headlines) {
        // Headlines fetched for a symbol name only that symbol as related.
        EXPECT_EQ(headline->RelatedList, std::vector<std::string> { "2330.TW" });
    }
    int date = std::atoi(headlines.front()->Date), number = headlines.front()->Seqno;
    NewsHeadlines ofDay, lastDays;
    EXPECT_TRUE(service->GetSymbolNewsHeadLine_DateSESeq("DMFLSH", "2330.TW", date, number, number, ofDay));
    EXPECT_EQ(ofDay.size(), 1u);
    // Date 0 and 0 days set no limit, so this must equal the total.
    EXPECT_TRUE(service->GetSymbolNewsHeadLine_Dates("DMFLSH", "2330.TW", 0, 0, lastDays));
    EXPECT_EQ(Titles(lastDays), Titles(headlines));
    CString text;
    EXPECT_EQ(service->GetSymbolNewsContent("DMFLSH", "2330.TW", date, number, text), NewsText::Requested);
    EXPECT_TRUE(receiver.WaitFor(FormatText("DMFLSH 2330.TW %d %d", date, number)));
    EXPECT_EQ(service->GetSymbolNewsContent("DMFLSH", "2330.TW", date, number, text), NewsText::Found);
}

TEST_F(NewsService, ASymbolThatWasLeftAtOnceIsNotFetched)
{
    broker::TestBroker server;
    Receiver receiver;
    auto service = Start(server.NewsHost(), &receiver);
    ASSERT_TRUE(receiver.WaitFor("categories"));
    // Holds up the replies, so that the requests below pile up in the queue in a known order.
    server.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "/rws/*" });
    service->RequestProvider("DMFLSH"); // keeps the first thread busy,
    service->RequestProvider("DMFLSH"); // and the second waiting for it
    EXPECT_TRUE(service->RefSymbol("2330.TW", "DMFLSH"));
    EXPECT_TRUE(service->RefSymbolEx("2330.TW", "DMFLSH"));
    service->RequestProvider("DMFLSH"); // the second's
    EXPECT_TRUE(service->RefSymbol("2317.TW", "DMFLSH")); // behind the one that was left
    server.ClearFaults();
    // Tasks run in their order, so news for 2317.TW means that the turn of 2330.TW has passed. An
    // empty list then shows that it was dropped, not that it is late.
    ASSERT_TRUE(receiver.WaitForStart("DMFLSH 2317.TW"));
    NewsHeadlines headlines;
    service->GetSymbolNewsTotalHeadLine("DMFLSH", "2330.TW", headlines);
    EXPECT_TRUE(headlines.empty());
}

TEST_F(NewsService, AServerThatLiesCostsNothing)
{
    broker::TestBroker server;
    Receiver receiver;
    auto service = Start(server.NewsHost(), &receiver);
    ASSERT_TRUE(receiver.WaitFor("categories"));
    service->RequestProvider("DMFLSH");
    ASSERT_TRUE(receiver.WaitFor("DMFLSH " + OldestDay));
    NewsHeadlines before;
    ASSERT_TRUE(service->GetTotalHeadLine("DMFLSH", before));

    using broker::FaultKind;
    // Each kind of bad reply is tried in turn; the number or text beside it picks the variant.
    const broker::Fault faults[] = { { FaultKind::Lie }, { FaultKind::BadXml, "0" }, { FaultKind::BadXml, "2" },
        { FaultKind::WrongSize, "-100" }, { FaultKind::WrongText, "1" }, { FaultKind::Endless, "20000000" },
        { FaultKind::Hostile, "0" }, { FaultKind::Hostile, "1" }, { FaultKind::Hostile, "2" },
        { FaultKind::Hostile, "3" }, { FaultKind::Status, "500" } };
    // A copy, because the page and the hits are filled in for each one.
    for (auto fault : faults) {
        fault.page = "/rws/*";
        fault.hits = -1;
        server.SetFault(fault);
        // Read after the fault is set, so that only hits from here on are counted.
        auto hits = server.FaultHits();
        // Without a forced update nothing might be asked for, as the lists have not expired.
        service->UpdateProviderCache();
        WaitForFaults(server, hits + 2);
        // Makes sure that the fault did strike; otherwise the comparison below would pass without
        // having tested anything.
        ASSERT_GE(server.FaultHits(), hits + 2)
            << "never fired: " << static_cast<int>(fault.kind) << " " << fault.value;
        NewsHeadlines after;
        EXPECT_TRUE(service->GetTotalHeadLine("DMFLSH", after));
        EXPECT_EQ(Titles(after), Titles(before)) << static_cast<int>(fault.kind) << " " << fault.value;
        server.ClearFaults();
    }
}

TEST_F(NewsService, DaysThatWereStillToBeFetchedComeInTheNextRun)
{
    broker::TestBroker server;
    // The first two headline pages pass and the next one hangs, so the service ends with some days
    // stored and others still marked.
    server.SetFault({ .kind = broker::FaultKind::Slow, .value = "60000", .page = "/rws/*headline*", .skip = 2 });
    {
        Receiver receiver;
        auto service = Start(server.NewsHost(), &receiver);
        ASSERT_TRUE(receiver.WaitFor("categories"));
        service->RequestProvider("DMFLSH");
        WaitForFaults(server, 1);
    }
    server.ClearFaults();
    Receiver receiver;
    auto service = Start(server.NewsHost(), &receiver);
    // The new service has to be asked again before it takes up the days left over.
    service->RequestProvider("DMFLSH");
    ASSERT_TRUE(receiver.WaitFor("DMFLSH " + OldestDay));
    NewsHeadlines headlines;
    ASSERT_TRUE(service->GetTotalHeadLine("DMFLSH", headlines));
    // The sum of the listed days equals the stored headlines only if no day was forgotten.
    EXPECT_EQ(std::ssize(headlines), service->GetProviderTotal("DMFLSH"));
}

TEST_F(NewsService, HeadlinesThatCouldNotBeStoredAreFetchedAgain)
{
    auto blocked = m_folder + "\\SvrData\\CacheRSSNews\\DMFLSH_001.sqlite";
    // A folder in the place of the database file keeps the store from being opened.
    CreateFolder(blocked);
    broker::TestBroker server;
    server.SetFault({ .kind = broker::FaultKind::Slow, .value = "1", .page = "/rws/*headline*", .hits = -1 }); // counts
    Receiver receiver;
    auto service = Start(server.NewsHost(), &receiver);
    ASSERT_TRUE(receiver.WaitFor("categories"));
    service->RequestProvider("DMFLSH");
    // Gives the service several headline requests whose results it can't store. Once the folder is
    // gone, the day has to be fetched anew and reported.
    WaitForFaults(server, 5);
    DeleteFolder(blocked);
    EXPECT_TRUE(receiver.WaitFor("DMFLSH 20260105"));
}

TEST(NewsCache, AForcedUpdateTakesTheWholeList)
{
    CCategoryNewsDBCache cache;
    cache.SetFolder(GetTempFolder() + "\\");
    // An expiry in 2099 never passes, so changes found below come from the lists alone.
    cache.SetCategories({ "20991231-000000", { { "news", { { "P", "name" } } } } });
    cache.SetRequestMark("P");
    int dropped = 0;
    // Feeds the cache a list of days as if the server had sent it, and returns how many are then
    // to be fetched.
    auto insert = [&](const NewsDays& days) {
        EXPECT_TRUE(cache.InsertDates("20991231-000000", {}, "P", days, dropped));
        return cache.GetChangedDays({}, "P").size();
    };
    // A day that the cache has not seen is to be fetched.
    EXPECT_EQ(insert({ { Today, 5 } }), 1u);
    EXPECT_EQ(insert({ { Today, 5 }, { Today - 1, 3 } }), 0u) << "only the newest day is compared";
    // The newest day went from 5 to 6 headlines, so it alone is to be fetched again.
    EXPECT_EQ(insert({ { Today, 6 }, { Today - 1, 3 } }), 1u);
    cache.Update();
    // The same list as before, but after Update both days count as changed.
    EXPECT_EQ(insert({ { Today, 6 }, { Today - 1, 3 } }), 2u);
}

TEST(NewsCache, ForgetsCompaniesThatNobodyLooksAt)
{
    SetServerClock(Today, 91500);
    CString folder = GetTempFolder() + FormatText("\\NewsCache_tests%d\\", ::getpid());
    for (auto* symbol : { "2330.TW", "2317.TW", "0050.TW" })
        CreateFolder(folder + symbol);
    CSymbolNewsDBCache cache;
    cache.SetFolder(folder);
    for (auto* symbol : { "2330.TW", "2317.TW", "0050.TW" })
        cache.AddSymbolProvider(symbol, "P");
    // Against a clock of 20260105, two of them expired 16 days ago and one only yesterday.
    cache.SetProviderExpire("20251220-090000", "2330.TW", "P");
    cache.SetProviderExpire("20251220-090000", "2317.TW", "P");
    cache.SetProviderExpire("20260104-090000", "0050.TW", "P");
    // The mark of 2330.TW stays: its age alone must not remove it.
    cache.ClearRequestMark("2317.TW", "P");
    cache.ClearRequestMark("0050.TW", "P");
    // Saving is also the moment when old symbols and their folders are removed. Only 2317.TW is
    // both unwanted and long expired.
    cache.SaveInfoFile();
    EXPECT_EQ(cache.GetSymbols(), (std::vector<CString> { "2330.TW", "0050.TW" }));
    EXPECT_TRUE(PathIsDirectory(folder + "0050.TW"));
    EXPECT_FALSE(PathIsDirectory(folder + "2317.TW"));
    DeleteFolder(folder);
}

TEST(NewsCache, AnEntryWithoutANameTakesNoOthersAlong)
{
    SetServerClock(Today, 91500);
    CString folder = GetTempFolder() + FormatText("\\NewsCache_tests%d\\", ::getpid());
    CreateFolder(folder + "2330.TW");
    // The entry is old and unwanted, so it is due for removal. With an empty ID its folder would
    // be the cache folder itself, and every other symbol would go with it.
    ASSERT_TRUE(WriteWholeFile(folder + "RSSNewsSymbolInfo.xml",
        "<Result Expire=''><Symbol ID=''><Provider ID='P' Expire='20251220-090000'/></Symbol></Result>"));
    CSymbolNewsDBCache cache;
    cache.SetFolder(folder);
    cache.LoadInfoFile();
    cache.SaveInfoFile();
    EXPECT_TRUE(PathIsDirectory(folder + "2330.TW"));
    DeleteFolder(folder);
}

TEST_F(NewsService, TwoProgramsShareTheCache)
{
    broker::TestBroker server;
    Receiver first, second;
    {
        // Two services on one folder stand for two programs that write to the same files.
        auto one = Start(server.NewsHost(), &first);
        auto two = Start(server.NewsHost(), &second);
        ASSERT_TRUE(first.WaitFor("categories"));
        ASSERT_TRUE(second.WaitFor("categories"));
        one->RequestProvider("DMFLSH");
        two->RequestProvider("DMFLSH,DMCORP");
        ASSERT_TRUE(first.WaitFor("DMFLSH " + OldestDay));
        ASSERT_TRUE(second.WaitFor("DMFLSH " + OldestDay));
        ASSERT_TRUE(second.WaitFor("DMCORP " + OldestDay));
        // Ends the second service while the first is still running on the shared files.
        two = nullptr;
    }
    auto service = Start("127.0.0.1:1");
    for (auto* provider : { "DMFLSH", "DMCORP" }) {
        NewsHeadlines headlines;
        ASSERT_TRUE(service->GetTotalHeadLine(provider, headlines));
        // Needed beside the next check, which would also hold for 0 and 0.
        EXPECT_GT(headlines.size(), 0u);
        EXPECT_EQ(std::ssize(headlines), service->GetProviderTotal(provider)) << "none twice, none lost";
    }
}

TEST(NewsStore, KeepsEveryByteAndSurvivesDamage)
{
    std::string all;
    // Every byte value occurs four times.
    for (int i = 0; i < 1024; ++i)
        all += static_cast<char>(i);
    // The length 5 is given because the text has a zero byte inside, where a plain literal would
    // end.
    for (auto& bytes : { std::string(), std::string(1900, '\0'), std::string("'\1\2\0x", 5), all }) {
        auto text = EncodeBinary(bytes);
        // The encoded text must be free of zero bytes and quotes, so that it can stand inside an
        // SQL string.
        EXPECT_EQ(text.find_first_of(std::string_view("\0'", 2)), std::string::npos);
        std::string decoded;
        EXPECT_TRUE(DecodeBinary(text, decoded));
        EXPECT_EQ(decoded, bytes);
    }
    // Even empty data gives a text that isn't empty.
    EXPECT_EQ(EncodeBinary(""), "x");

    auto folder = GetTempFolder() + FormatText("\\NewsStore_tests%d", ::getpid());
    CreateFolder(folder);
    // The quote in the name tests that table names are escaped too.
    DBCache cache(folder + "\\P\"1");
    const int dates[] = { Today };
    NewsHeadlines headlines { std::make_shared<NewsHeadline>() }, read;
    CopyFixed(headlines[0]->ProviderID, "P\"1");
    CopyFixed(headlines[0]->Date, "20260105");
    CopyFixed(headlines[0]->Time, "000901");
    // Pasted into a statement as it is, this would end the string and start a new command. It has
    // to come back unchanged, with the character outside Big5 and the entity.
    CopyFixed(headlines[0]->Headline, "'); DROP TABLE \"RSS 台甲電 📈 &#12;");
    // A store without a file yet is merely empty, not lost.
    EXPECT_EQ(cache.SelectHeadlines("P\"1", dates, {}, read), StoreResult::Done);
    EXPECT_EQ(cache.ReplaceDay("P\"1", Today, headlines), StoreResult::Done);
    // Times are compared as numbers, so 901 finds "000901", which is read back with its zeros.
    EXPECT_EQ(cache.SelectHeadlines("P\"1", dates, { "Time", 901, 901 }, read), StoreResult::Done);
    ASSERT_EQ(read.size(), 1u);
    EXPECT_STREQ(read[0]->Headline, headlines[0]->Headline);
    EXPECT_STREQ(read[0]->Time, "000901");
    EXPECT_TRUE(read[0]->RelatedList.empty());

    // Replaces the database with bytes that are none. Reading reports the loss, and the next write
    // starts a usable store again.
    EXPECT_TRUE(WriteWholeFile(folder + "\\P\"1_001.sqlite", std::string(5000, 'x')));
    EXPECT_EQ(cache.SelectHeadlines("P\"1", dates, {}, read), StoreResult::Lost);
    EXPECT_EQ(cache.ReplaceDay("P\"1", Today, headlines), StoreResult::Done);
    DeleteFolder(folder);
}
