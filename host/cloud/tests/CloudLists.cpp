/*
 * Runs cloud list services against a test broker and checks that a user's lists survive merging,
 * faults, logouts and changes of client. A test edits the lists of a Program, starts a request and
 * pumps messages until the service is no longer busy, since the answer reaches the service's
 * window as a message. The programs of one test share the broker and the login but start with
 * separate folders and list managers, so an edit gets from one to the other through the broker.
 * The last test stands apart: it brings a lists file in through the cloud sync.
 */
#include "host/cloud/CloudSync.h"
#include "libs/cloud/SymbolListFile.h"
#include "libs/orders/BrokerCalls.h"
#include "libs/orders/tests/Desk.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "services/tests/World.h"
#include "shell/tests/PlainFrames.h"

namespace {

// The broker's lists in one program.
struct Program {
    // The service gets a function instead of the path, so a test can still change the folder after
    // construction.
    explicit Program(CWnd& parent)
        : service([this] { return folder; })
    {
        service.Create(&parent, 1);
        service.SetSymbolListMgr(&lists);
    }
    ~Program() { DeleteFolder(folder); }
    // Goes up the index until GetSymbolListInfo returns false. The order of the lists is kept, so
    // comparing two results compares the order too.
    NamedLists Read()
    {
        NamedLists found;
        CString id, name, symbols;
        for (int i = 0; lists.GetSymbolListInfo(i, id, name, symbols, ListCloud); ++i) {
            CQOSymbolList* list = nullptr;
            lists.GetSymbolList(id, list, ListCloud);
            found.push_back({ id, list->entries });
        }
        return found;
    }

    // The process id keeps test runs side by side apart, the counter the programs within one run.
    // The lists stand before the service because members are destroyed in reverse: the service
    // holds a pointer to them and must go first.
    CString folder = FormatText("%s/broker-lists%d-%d", GetTempFolder(), getpid(), ++s_count); // of its user
    CQOSymbolListMgr lists;
    CCloudeSvc service;

private:
    static inline int s_count = 0;
};

// A window that is not shown and notes how requests ended. One entry comes per WM_CLOUD_LISTS_END:
// true for a failure, false for success.
struct Listener : CWnd {
    Listener() { CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0); }
    ~Listener() override { DestroyWindow(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_CLOUD_LISTS_END)
            failures.push_back(wParam != 0);
        return CWnd::WindowProc(message, wParam, lParam);
    }
    std::vector<bool> failures;
};

// Has the steps that the tests share. Upload and Settle drive a program's service, while Ask and
// Store go to the broker directly, so that a test can prepare or inspect what is stored there
// without a service in between.
class CloudLists : public Desk {
protected:
    void Upload(Program& program)
    {
        // The count is taken when the lambda is made, so this line must stay before the upload
        // starts. With 3 arrivals before, the wait ends at 5. IsBusy alone would only tell that no
        // request runs, not that both were sent. Settle then waits for the answer to the second.
        auto isStored = [&, before = Count()] { return Count() >= before + 2; }; // read, then written
        ASSERT_TRUE(program.service.UpLoadSymbolList());
        app.PumpUntil(isStored, 60'000);
        Settle(program);
    }
    void Settle(Program& program)
    {
        app.PumpUntil([&] { return !program.service.IsBusy(); }, 60'000);
    }

    // As the user's phone does.
    CString Ask(const std::vector<CString>& parameters)
    {
        // The callback writes into this local variable, so the function must not return before the
        // phone is idle. Without an answer the text stays empty.
        CString answer;
        CComPtr<ITSParam> values;
        CComPtr<ITSRequest> request;
        auto* account = DealMgr()->GetTradeService()->GetMainAccount();
        GxPCreateTSParam(&values);
        values->SetCount(static_cast<int>(parameters.size()));
        for (int i = 0; i < values->GetCount(); ++i)
            values->SetParam(i, parameters[i]);
        GxPRequest_MIXQueryData(trading.service, &request, "eSymbolList", values);
        BrokerCalls phone;
        phone.Start(*trading.service, request, account->id, account->kind,
            [&](ITSResult& result) { answer = result.GetInfoXML(); });
        app.PumpUntil([&] { return !phone.IsBusy(); }, 60'000);
        return answer;
    }
    // The same "U" request with which a program would write. Store("") sends a Data element
    // without a group, which leaves the broker with no lists.
    void Store(const CString& groups) { Ask({ "U", "<Result><Data>" + groups + "</Data></Result>" }); }

private:
    std::ptrdiff_t Count() const
    {
        // Counts the requests of all programs and of Ask since the broker started noting them, so
        // callers compare two counts. The page is in lower case here, unlike in the request
        // itself.
        auto arrivals = trading.broker.Arrivals();
        return std::ranges::count(arrivals, "esymbollist", &broker::Arrival::page);
    }
};

}

TEST_F(CloudLists, SymbolsKeepTheirMeaningOnTheWay)
{
    // Each pair is checked in both directions. In TXO22300J4 the strike 22300 gets two more digits
    // and becomes 2230000; in FITX10-11 the months 10 and 11 become V24 and X24. The N of FITXN10
    // turns into a star in front, but that of FITXN*1 into @N1.
    struct {
        const char* id;
        CloudRow row;
    } cases[] = {
        { "2330.TW", { "2330", "TW", "TSE", "TSE" } },
        { "FITXN*1.TF", { "FITX@N1", "TW", "TFE", "TFE" } },
        { "FITX10.TF", { "FITXV24", "TW", "TFE", "TFE" } },
        { "FITXN10.TF", { "*FITXV24", "TW", "TFE", "TFE" } },
        { "FITX10-11.TF", { "FITXV24/X24", "TW", "TFE", "TFE" } },
        { "TXO22300J4.TF", { "TXO2230000J4", "TW", "TFE", "OPT" } },
        { "TXO22300V4.TF", { "TXO2230000V4", "TW", "TFE", "OPT" } },
        { "0005.HK", { "0005", "HK", "HK", "HK" } },
        { "AAPL.US", { "AAPL", "US", "US", "US" } },
    };
    CloudSymbols symbols;
    for (auto& c : cases) {
        auto row = symbols.ToServerRow(c.id);
        ASSERT_TRUE(row) << c.id;
        EXPECT_TRUE(*row == c.row) << c.id << " became " << row->sno;
        EXPECT_EQ(symbols.ToTerminalSymbol(c.row), CString(c.id));
    }
    // Beyond the chosen cases, the symbols of the feed's table must come back unchanged. A new
    // CloudSymbols does the way back, so it can't rely on what the first one has remembered.
    // Symbols with a star are left out here.
    auto table = stock_source::GetFeed()->Symbols();
    for (int number = 0; number < table->Size(); ++number) {
        CString id(table->At(number).id);
        auto row = symbols.ToServerRow(id);
        if (row && id.Find('*') < 0)
            EXPECT_EQ(CloudSymbols().ToTerminalSymbol(*row), id);
    }
    // A heading is no symbol and has no row of its own.
    EXPECT_FALSE(symbols.ToServerRow("#heading"));
    // The id X1.ZZ doesn't contain the area XX, so the way back works only if the same object
    // remembers the row. The two calls must therefore stay in this order.
    CloudRow foreign { "X1", "XX", "ZZ", "ZZ" };
    EXPECT_EQ(symbols.ToTerminalSymbol(foreign), "X1.ZZ");
    EXPECT_EQ(symbols.ToServerRow("X1.ZZ"), foreign);
    CloudRow gone { "9998", "TW", "OTC", "OTC" }; // the other programs still show it
    EXPECT_EQ(symbols.ToTerminalSymbol(gone), "9998.TW");
    EXPECT_EQ(symbols.ToServerRow("9998.TW"), gone);
    CloudRow delisted { "2317", "HK", "HK", "HK" }; // a code that is another company's here
    EXPECT_EQ(symbols.ToTerminalSymbol(delisted), "2317.HK");
    // A new object again: here the id alone must be enough to find the row.
    EXPECT_EQ(CloudSymbols().ToServerRow("2317.HK"), delisted);
}

TEST_F(CloudLists, OfTwoProgramsAreMerged)
{
    Program first(window), second(window);
    // The name has an ampersand, which XML must escape, and one entry is a heading in Chinese.
    // Both have to arrive intact.
    first.lists.SetCloudeList("", "A & B", "2330.TW,#水泥,1101.TW");
    Upload(first);
    ASSERT_TRUE(second.service.DnLoadSymbolList());
    Settle(second);
    EXPECT_EQ(second.Read(), first.Read());

    // Both programs now edit from the same state without knowing of each other. The second still
    // has the short "A & B", but it hasn't changed that list itself, so its upload must take over
    // 2317.TW from the broker and not remove it.
    first.lists.SetCloudeList("", "A & B", "2330.TW,#水泥,1101.TW,2317.TW");
    second.lists.SetCloudeList("", "C", "0005.HK");
    Upload(first);
    Upload(second);
    NamedLists merged { { "A & B", { "2330.TW", "#水泥", "1101.TW", "2317.TW" } }, { "C", { "0005.HK" } } };
    EXPECT_EQ(second.Read(), merged);
    // The first uploaded before C was there and learns of it only by reading again.
    first.service.DnLoadSymbolList();
    Settle(first);
    EXPECT_EQ(first.Read(), merged);

    Listener listener;
    // Nothing is on its way, so the listener isn't registered and gets no message. That is why
    // just two entries are expected below.
    EXPECT_FALSE(first.service.TellWhenEnded(listener));
    first.service.DnLoadSymbolList();
    EXPECT_TRUE(first.service.TellWhenEnded(listener));
    Settle(first);
    trading.broker.SetFault({ .kind = broker::FaultKind::Status, .value = "500", .page = "eSymbolList" });
    first.service.DnLoadSymbolList();
    first.service.TellWhenEnded(listener);
    Settle(first);
    EXPECT_EQ(listener.failures, (std::vector { false, true }));
    // A failed download leaves the lists as they were.
    EXPECT_EQ(first.Read(), merged);
}

TEST_F(CloudLists, AnEditOutlastsTheBrokersFaultAndGoesToItsOwner)
{
    trading.StartTwoServices();
    // Makes a service the active one with a user logged in to it. What the programs ask for
    // afterwards without naming an owner goes there.
    auto signIn = [&](const char* service, const char* user) {
        trading.service = DealMgr()->GetTSObject(service);
        ASSERT_TRUE(trading.SignIn(user));
        DealMgr()->UpdateAccount(service);
        DealMgr()->SetActService(service);
    };
    signIn(TestTrading::FirstService, TestTrading::User);
    Program program(window);
    // The heading #a stands here twice on purpose: a merge that treats the entries as a set would
    // lose one of them.
    program.lists.SetCloudeList("", "A", "#a,FITX*1.TF,FITXN*1.TF,#a,HSI.HK");
    Upload(program);
    trading.broker.SetFault({ .kind = broker::FaultKind::Status, .value = "500", .page = "eSymbolList" });
    program.lists.SetCloudeList("", "A", "#a,FITXN*1.TF,#a,HSI.HK,2317.TW");
    ASSERT_TRUE(program.service.UpLoadSymbolList());
    Settle(program);
    NamedLists edited = program.Read();
    // The broker still has the state before the edit. If the download simply replaced the lists,
    // FITX*1.TF would be back and 2317.TW gone.
    ASSERT_TRUE(program.service.DnLoadSymbolList()); // as after a new login
    Settle(program);
    EXPECT_EQ(program.Read(), edited);

    signIn(TestTrading::SecondService, TestTrading::SigningUser);
    // The second service is active now, but the lists on the screen are still those of the first,
    // as nothing has been read since. The edit must go to the first: the other program finds
    // nothing at the second service and the edit after switching back.
    program.lists.SetCloudeList("", "A", "2317.TW");
    edited = program.Read();
    Upload(program);
    Program other(window);
    ASSERT_TRUE(other.service.DnLoadSymbolList());
    Settle(other);
    EXPECT_TRUE(other.Read().empty());
    DealMgr()->SetActService(TestTrading::FirstService);
    ASSERT_TRUE(other.service.DnLoadSymbolList());
    Settle(other);
    EXPECT_EQ(other.Read(), edited);

    // The last chance is the end of the program.
    trading.broker.SetFault({ .kind = broker::FaultKind::Status, .value = "500", .page = "eSymbolList" });
    other.lists.SetCloudeList("", "A", "2330.TW");
    ASSERT_TRUE(other.service.UpLoadSymbolList());
    Settle(other);
    // The failed upload is tried once more, hence true. The next call has nothing left to try and
    // returns false, so a program that is closing doesn't wait forever.
    EXPECT_TRUE(other.service.StoreLastChanges());
    Settle(other);
    EXPECT_FALSE(other.service.StoreLastChanges());
    // This program has a new folder, so it can see the edit only if the second try reached the
    // broker.
    Program next(window);
    ASSERT_TRUE(next.service.DnLoadSymbolList());
    Settle(next);
    EXPECT_EQ(next.Read(), other.Read());
}

TEST_F(CloudLists, AnEditOutlastsALogoutThatComesBeforeItIsStored)
{
    Program program(window);
    program.lists.SetCloudeList("", "A", "2330.TW");
    Upload(program);
    // The second round starts from what the first left behind, so an edit kept from the first
    // round must give way to the longer list.
    for (auto* symbols : { "2330.TW,2317.TW", "2330.TW,2317.TW,1101.TW" }) {
        program.lists.SetCloudeList("", "A", symbols);
        auto edited = program.Read();
        ASSERT_TRUE(program.service.UpLoadSymbolList());
        // Clear comes while the upload is still under way. It must empty the lists on the screen
        // and still keep the edit for the next login.
        program.service.Clear();
        EXPECT_TRUE(program.Read().empty());
        ASSERT_TRUE(program.service.DnLoadSymbolList());
        Settle(program);
        EXPECT_EQ(program.Read(), edited);
    }
}

// After the logout from trading the lists stay on the screen. The program may end before he comes back.
TEST_F(CloudLists, AnEditAfterTheLogoutGoesToTheBrokerAtTheNextLogin)
{
    Program first(window), other(window);
    first.lists.SetCloudeList("", "A", "2330.TW");
    first.lists.SetCloudeList("", "B", "0005.HK");
    Upload(first);
    ASSERT_TRUE(other.service.DnLoadSymbolList());
    Settle(other);

    trading.SignOut();
    DealMgr()->UpdateAccount(TestTrading::FirstService);
    first.lists.SetCloudeList("", "A", "2330.TW,#水泥,1101.TW");
    // Nobody is logged in, so the edit can't be sent and has to be kept in the program's folder.
    first.service.OnListsChanged();
    ASSERT_TRUE(trading.SignIn(TestTrading::User));
    DealMgr()->UpdateAccount(TestTrading::FirstService);
    // Meanwhile another program changes the broker's lists, so the kept edit can't just overwrite
    // them later.
    other.lists.SetCloudeList("", "C", "2317.TW");
    Upload(other);

    Program next(window);
    // The new program takes over the folder, as after a restart. The two folders are swapped and
    // not copied, so that each destructor deletes a different one.
    next.folder = std::exchange(first.folder, next.folder);
    ASSERT_TRUE(next.service.DnLoadSymbolList());
    Settle(next);
    NamedLists merged { { "A", { "2330.TW", "#水泥", "1101.TW" } }, { "B", { "0005.HK" } }, { "C", { "2317.TW" } } };
    EXPECT_EQ(next.Read(), merged);
    // That the other program sees the edit of A proves that the login also sent it, and didn't
    // just show it in the new program.
    ASSERT_TRUE(other.service.DnLoadSymbolList());
    Settle(other);
    EXPECT_EQ(other.Read(), merged);
}

TEST_F(CloudLists, OfTheLastClientAreNeitherShownToTheNextOneNorChangedByHim)
{
    // Signs the current client out first. The account data is updated after both steps, so the
    // service sees the change of client.
    auto signIn = [&](const char* client) {
        trading.SignOut();
        DealMgr()->UpdateAccount();
        ASSERT_TRUE(trading.SignIn(client));
        DealMgr()->UpdateAccount();
    };
    Program program(window);
    program.lists.SetCloudeList("", "A", "2330.TW");
    Upload(program);
    auto first = program.Read();

    signIn(TestTrading::SigningUser);
    // The second client's lists can't be read. Even then those of the first must not stay, or his
    // next edit would be made in them.
    trading.broker.SetFault({ .kind = broker::FaultKind::Status, .value = "500", .page = "eSymbolList" });
    ASSERT_TRUE(program.service.DnLoadSymbolList());
    EXPECT_TRUE(program.Read().empty()) << "at once, for he may go on before the answer";
    Settle(program);
    EXPECT_TRUE(program.Read().empty());
    program.lists.SetCloudeList("", "B", "2317.TW");
    program.service.OnListsChanged();
    Settle(program);
    auto second = program.Read();

    // Goes back to the first client, then to the second. The first must find A without B, and the
    // second the B that he made after his failed download.
    for (auto& [client, lists] : { std::pair(TestTrading::User, first), { TestTrading::SigningUser, second } }) {
        signIn(client);
        ASSERT_TRUE(program.service.DnLoadSymbolList());
        Settle(program);
        EXPECT_EQ(program.Read(), lists) << client;
    }
}

TEST_F(CloudLists, GoBackUnderTheNamesThatTheBrokerHas)
{
    Store("<Group grp='1' gname='' src='APP'><Row sno='2330' area='TW' mkt='TSE' type='TSE'/></Group>"
          "<Group grp='2' gname='A,B' src='APP'/><Group grp='3' gname='A,B' src='APP'/>");
    Program program(window);
    ASSERT_TRUE(program.service.DnLoadSymbolList());
    Settle(program);
    // Three names can't be shown as they are: the empty one gets a default, the comma becomes a
    // full-width one, and the second of two equal names gets a number.
    NamedLists lists { { "自選股", { "2330.TW" } }, { "A，B", {} }, { "A，B (2)", {} } };
    EXPECT_EQ(program.Read(), lists);
    // Names that were changed just for the screen don't count as edits, so there is nothing to
    // store.
    EXPECT_FALSE(program.service.StoreLastChanges());

    program.lists.SetCloudeList("", "A，B (2)", "2317.TW");
    Upload(program);
    auto stored = Ask({ "Q" });
    // The groups go back with their own numbers and names, though the edit was made under the name
    // with (2).
    for (auto* group : { "grp=\"1\" gname=\"\"", "grp=\"2\" gname=\"A,B\"", "grp=\"3\" gname=\"A,B\"", "2317" })
        EXPECT_GE(stored.Find(group), 0) << group << " in " << stored;
}

TEST_F(CloudLists, AnAnswerWithoutAnyDeletesNone)
{
    Store("<Group grp='7' gname='A' src='APP'/><Group grp='8' gname='B' src='APP'/>");
    Program program(window);
    ASSERT_TRUE(program.service.DnLoadSymbolList());
    Settle(program);
    program.lists.SetCloudeList("", "A", "2330.TW");
    // The broker loses its lists between the download and the upload. By the usual merge B, which
    // the user hasn't touched, would count as deleted elsewhere; an answer without a single group
    // must not have that effect.
    Store("");
    Upload(program);
    EXPECT_EQ(program.Read(), (NamedLists { { "A", { "2330.TW" } }, { "B", {} } }));
    EXPECT_GE(Ask({ "Q" }).Find("grp=\"8\" gname=\"B\""), 0);
}

TEST_F(CloudLists, AListThatIsDeletedAfterAnUploadWithoutAnAnswerStaysAway)
{
    Program program(window);
    program.lists.SetCloudeList("", "A", "2330.TW");
    Upload(program);
    program.lists.SetCloudeList("", "B", "2317.TW");
    // The first request, which reads, is let through; the second, which writes, gets no answer.
    // The program can't know whether the broker has stored B.
    trading.broker.SetFault({ .kind = broker::FaultKind::Lost, .page = "eSymbolList", .skip = 1 });
    ASSERT_TRUE(program.service.UpLoadSymbolList());
    Settle(program);
    // The user deletes B. If the broker has it, a merge with the last confirmed state, which has A
    // alone, would take B for a new list of another program and bring it back. The lists sent
    // without an answer must be considered too.
    program.lists.ClearCloudLists();
    program.lists.SetCloudeList("", "A", "2330.TW");
    Upload(program);
    EXPECT_EQ(program.Read(), (NamedLists { { "A", { "2330.TW" } } }));
}

// A key changes one list and saves all: those that have just come mustn't be missing then.
TEST(CloudSync, ListsAreHereAsSoonAsTheirFileHasCome)
{
    struct NoFrames : PlainManager<IFeatureFrameMgr> {
        const CFeatureList& GetFeatures() const override { return features; }
        bool IsExiting() const override { return false; }
        void ExitApplication() override { }
        void AnnounceSystemParameters() override { }
        CFeatureList features;
    } manager;
    World world;
    world.Start();
    auto folder = world.config.GetUserDataFolder();
    GetSymbolLists()->Init(folder, {});
    CCloudSyncEventImp sync(manager);
    sync.InitCloud();
    // Written after Init, so the lists in memory don't have it yet. They can learn of it only
    // through OnSyncResult below.
    WriteWholeFile(folder + "/SymbolList.xml", ReplaceSymbolLists("", { { "雲端", { "2330.TW" } } }));
    sync.OnSyncResult(CloudSymbolLists, CloudChanged);
    EXPECT_TRUE(GetSymbolLists()->CheckSymbolListExist("雲端"));
}
