/*
 * Lets several programs of a user exchange lists and alerts through the test broker, each with a
 * folder of its own. Program plays the user, the authorization and the listener at once: Sync
 * starts an exchange and pumps messages until OnSyncResult has set `result`. The tests edit the
 * files between exchanges and make the broker slow, failing or silent. They then check the result
 * as well as the files, since CloudUnchanged speaks of the program's own file and not of the
 * cloud's.
 */
#include "libs/cloud/QOCloud.h"
#include "libs/cloud/AlertListFile.h"
#include "libs/orders/tests/Desk.h"
#include "libs/symbols/FirstLists.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/file/file.h"
#include "platform/testing/clock.h"
#include "platform/testing/fulldisk.h"

namespace {

// The program on one of the user's machines.
class Program : public ICloudUserInfo, public IWVCloudAuth, public IQOCloudSyncEvent {
public:
    // The folder's name holds the process and the given name, so two Programs that live at the
    // same time need different names.
    Program(TestApp& app, const char* name, const NamedLists& lists)
        : m_app(app)
        , m_machine(GetTempFolder() + FormatText("/cloud%d-%s", getpid(), name))
        , m_folder(m_machine + "/user")
    {
        // Leftovers of a run that broke off would otherwise count as records of an earlier
        // exchange.
        DeleteFolder(m_machine);
        CreateFolder(m_folder + "/Data");
        Write(lists);
        // Comes last, as InitQOCloud looks for settings in the folder that was just made.
        Restart();
    }
    ~Program() override { DeleteFolder(m_machine); }

    void Restart()
    {
        // A second InitQOCloud builds new FileSyncs and asks for the owner again, so this serves
        // as a new start of the program as well as a login of another client.
        cloud.InitQOCloud(this, this);
        cloud.AddCloudSyncEvent(this);
    }
    void Write(const NamedLists& lists) { WriteWholeFile(GetFile().Std(), ReplaceSymbolLists("", lists)); }
    NamedLists Read() const
    {
        return ReadSymbolListFile(ReadWholeFile(GetFile().Std()).value_or("")).value_or(NamedLists());
    }
    int Sync(int type = CloudSymbolLists)
    {
        // Cleared before the start, so that the wait can't end on an earlier result. If none comes
        // in time, -1 is returned, which equals no CloudResult.
        result = -1;
        EXPECT_TRUE(cloud.DoSync(type));
        return WaitForResult();
    }
    int WaitForResult()
    {
        m_app.PumpUntil([&] { return result >= 0; }, 60'000);
        return result;
    }
    CString GetDataFolder() const { return m_folder + "/Data"; }
    CString GetFile() const { return m_folder + "/Data/SymbolList.xml"; }
    CString GetAlertFile() const { return m_folder + "/Data/AlertList.xml"; }
    void WriteAlerts(const std::string& alerts)
    {
        WriteWholeFile(GetAlertFile(), "<AlertList>" + alerts + "</AlertList>");
    }
    std::size_t CountAlerts() const
    {
        // A file without alerts still reads as one list with no entries, so front() has something
        // to return. An unreadable file makes value() throw.
        return ReadAlertListFile(ReadWholeFile(GetAlertFile()).value_or("")).value().front().entries.size();
    }

    CQOCloud cloud;
    int result = -1;
    // By default there is nothing unsaved. Tests with a list manager put its saving here.
    std::function<bool()> storeLists = [] { return true; };

private:
    CString GetAppID() override { return "qo"; }
    CString GetUserID() override { return "user"; }
    CString GetLangCode() override { return "TW"; }
    CString GetUserPath() override { return m_folder; }
    CString GetHistoryName() override { return "History"; }
    int IsAuthorized() override { return 1; }
    bool StoreLists() override { return storeLists(); }
    void OnSyncResult(int, int told) override { result = told; }

    TestApp& m_app;
    CString m_machine, m_folder;
};

// The name holds characters that XML must escape, and one entry isn't a plain code.
const NamedList Tech { "科技 & <電子>", { "2330.TW", "#晶圓", "2454.TW" } };
const NamedList Banks { "金融", { "2881.TW" } };
const NamedList Steel { "鋼鐵", { "2002.TW" } };
const NamedList Ships { "航運", { "2603.TW" } };

struct Cloud : Desk {
    std::ptrdiff_t CountRequests() const
    {
        // Questions and uploads both count; an exchange that uploads makes two requests.
        return std::ranges::count(trading.broker.Arrivals(), "euserfile", &broker::Arrival::page);
    }
    // The program still holds the list, and stores it with its next edit or at its end.
    static void AddSteelOnAFullDisk(Program& program, CQOSymbolListMgr& lists)
    {
        lists.Init(program.GetDataFolder(), {});
        // Holds `lists` by reference, so the manager must live as long as the program still syncs.
        program.storeLists = [&] { return !lists.HasUnsavedLists() || lists.SaveSymbolList(); };
        lists.AddSymbolList(Steel.name, ListUser, Steel.name, "2002.TW");
        // The disk is full until the end of this function. The sync must fail here, because
        // StoreLists can't write the edit.
        FullDisk disk;
        EXPECT_FALSE(lists.SaveSymbolList());
        EXPECT_EQ(program.Sync(), CloudFailed);
    }
};

}

TEST_F(Cloud, BringsTheListsToASecondProgram)
{
    Program first(app, "first", { Tech, Banks }), second(app, "second", { Steel });
    // The cloud has nothing yet, so the lists go up and the program's own file stays.
    EXPECT_EQ(first.Sync(), CloudUnchanged);
    EXPECT_EQ(second.Sync(), CloudChanged);
    // Without a common base nothing counts as deleted: the second keeps its own list in front and
    // gets the others behind it.
    EXPECT_EQ(second.Read(), (NamedLists { Steel, Tech, Banks }));
    // The first hasn't changed its names since, so it takes over the other's order too.
    EXPECT_EQ(first.Sync(), CloudChanged);
    EXPECT_EQ(first.Read(), second.Read());

    // What was replaced can be had again, and the cloud follows.
    ASSERT_EQ(first.cloud.ListHistory().size(), 1U);
    EXPECT_TRUE(first.cloud.Restore(first.cloud.ListHistory().front()));
    // Restore has already put the former lists into the file. The sync merely brings them to the
    // cloud, hence CloudUnchanged.
    EXPECT_EQ(first.Sync(), CloudUnchanged);
    EXPECT_EQ(second.Sync(), CloudChanged);
    // Steel was in the common base and is missing in the restored lists, so it counts as deleted.
    EXPECT_EQ(second.Read(), (NamedLists { Tech, Banks }));
}

TEST_F(Cloud, ADeletedSymbolStaysAwayThoughAnotherProgramHasUntouchedLists)
{
    const NamedList first { "自選一", { "2330.TW", "2317.TW", "2888.TW" } }, kept { "自選一", { "2330.TW" } };
    Program one(app, "first", { first }), two(app, "second", { first });
    // The second has never synced, but its lists equal the first ones, which count as known. So
    // the shorter list is a deletion to follow; without this file both would be joined and the two
    // symbols would return.
    WriteWholeFile(GetFirstListsFile(two.GetDataFolder()), ReplaceSymbolLists("", { first }));
    one.Write({ kept });
    one.Sync();
    EXPECT_EQ(two.Sync(), CloudChanged);
    EXPECT_EQ(two.Read(), NamedLists { kept });
    EXPECT_EQ(one.Sync(), CloudUnchanged);
}

TEST_F(Cloud, PagesElsewhereFollowARenamedListAndBringNoDeletedOneBack)
{
    Program one(app, "first", { Tech, Banks, Steel }), two(app, "second", { Tech, Banks, Steel });
    one.Sync();
    two.Sync();
    CQOSymbolListMgr lists;
    lists.Init(one.GetDataFolder(), {});
    // One list is renamed and one deleted, so that the other program has to learn of both kinds of
    // former name.
    ASSERT_TRUE(
        lists.RenameSymbolList(Tech.name, "電子") && lists.RemoveSymbolList(Steel.name) && lists.SaveSymbolList());
    one.Sync();
    EXPECT_EQ(two.Sync(), CloudChanged);
    CQOSymbolListMgr others;
    others.Init(two.GetDataFolder(), {});
    EXPECT_EQ(others.GetQOSymbolListCount(), 2);
    EXPECT_EQ(others.GetNewName(Tech.name), "電子");
    // A former name that leads to an empty one means deleted.
    EXPECT_TRUE(others.IsFormerName(Steel.name) && others.GetNewName(Steel.name).IsEmpty());

    // After the second rename, the oldest name must lead past the one in between straight to the
    // newest.
    ASSERT_TRUE(lists.RenameSymbolList("電子", "半導體") && lists.SaveSymbolList());
    one.Sync();
    two.Sync();
    others.UpdateQOSymbolList();
    EXPECT_EQ(others.GetNewName(Tech.name), "半導體");
}

TEST_F(Cloud, AnImportedBackupStaysAndTakesNothingAway)
{
    Program here(app, "here", { Tech, Banks }), elsewhere(app, "elsewhere", {});
    // Makes Tech one of the first lists, which count as known even without a record of an
    // exchange.
    WriteWholeFile(GetFirstListsFile(here.GetDataFolder()), ReplaceSymbolLists("", { Tech }));
    here.Sync();
    elsewhere.Sync();
    elsewhere.Write({ Steel });
    elsewhere.Sync();
    here.Sync();
    // Tech and Banks were deleted elsewhere, and this program follows.
    EXPECT_EQ(here.Read(), NamedLists { Steel });

    here.Write({ Tech, Banks }); // as they were before
    // The record now says Steel alone. Kept, it would make Steel look deleted here, as the backup
    // lacks it. The path climbs from Data back to the user's folder.
    CQOCloud::ForgetLastSync(here.GetDataFolder() + "/..");
    here.Sync();
    EXPECT_EQ(here.Read(), (NamedLists { Tech, Banks, Steel }));
    EXPECT_EQ(elsewhere.Sync(), CloudChanged);
    EXPECT_EQ(elsewhere.Read().size(), 3U);

    // Also when it comes while an upload awaits its answer.
    here.Write({ Tech, Banks, Steel, Ships });
    // `skip` lets the question through, so that the upload is what waits.
    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "600000", .page = "eUserFile", .skip = 1 });
    here.result = -1;
    here.cloud.DoSync(CloudSymbolLists);
    // The capture is worked out once, so this waits for two more requests: the question and the
    // upload.
    EXPECT_TRUE(app.PumpUntil([&, sent = CountRequests() + 2] { return CountRequests() == sent; }, 60'000));
    here.Write({ Tech });
    // The import falls between the upload and its answer. That answer must not make the lists just
    // sent pass for deleted in the imported file.
    CQOCloud::ForgetLastSync(here.GetDataFolder() + "/..");
    trading.broker.ClearFaults();
    EXPECT_EQ(here.WaitForResult(), CloudChanged);
    // The file held Tech alone, and the other three come back from the cloud.
    EXPECT_EQ(here.Read(), (NamedLists { Tech, Banks, Steel, Ships }));
}

TEST_F(Cloud, LosesNoListWhenTwoProgramsChangeThemAtOnce)
{
    Program first(app, "first", { Tech }), second(app, "second", { Tech });
    first.Sync();
    second.Sync();
    first.Write({ Tech, Banks });
    second.Write({ Tech, Steel });
    // Both exchanges begin before any message is pumped, so neither program knows of the other's
    // change.
    first.result = second.result = -1;
    first.cloud.DoSync(CloudSymbolLists);
    second.cloud.DoSync(CloudSymbolLists);
    // Which program is first isn't fixed, so just a failure is ruled out.
    EXPECT_NE(first.WaitForResult(), CloudFailed);
    EXPECT_NE(second.WaitForResult(), CloudFailed);
    // One more round reaches the program that finished before the other's list was in the cloud.
    first.Sync();
    second.Sync();
    EXPECT_EQ(first.Read(), second.Read());
    EXPECT_EQ(first.Read().size(), 3U);
}

TEST_F(Cloud, AnEditThatFoundNoRoomOnTheDiskTakesNothingAway)
{
    Program here(app, "here", { Tech }), elsewhere(app, "elsewhere", { Tech });
    here.Sync();
    elsewhere.Sync();
    CQOSymbolListMgr lists;
    // The edit now lives in `lists` alone, and the file still lacks Steel.
    AddSteelOnAFullDisk(here, lists);
    elsewhere.Write({ Tech, Banks });
    elsewhere.Sync();

    // The disk has room again: StoreLists writes Steel first, and the merge then finds it as an
    // addition beside Banks.
    here.Sync();
    // The manager rereads the merged file before it saves; its former state would lack Banks and
    // pass for a deletion.
    lists.UpdateQOSymbolList();
    lists.SaveSymbolList();
    here.Sync();
    elsewhere.Sync();
    EXPECT_EQ(here.Read(), (NamedLists { Tech, Steel, Banks }));
    EXPECT_EQ(elsewhere.Read().size(), 3U);
}

TEST_F(Cloud, AFormerStateReplacesAnEditThatFoundNoRoomOnTheDisk)
{
    Program here(app, "here", { Tech }), elsewhere(app, "elsewhere", { Banks });
    elsewhere.Sync();
    ASSERT_EQ(here.Sync(), CloudChanged);
    CQOSymbolListMgr lists;
    AddSteelOnAFullDisk(here, lists);
    // The oldest state here is Tech alone. Restore has the pending Steel stored first, so that it
    // goes to the history and not back into the restored file.
    ASSERT_TRUE(here.cloud.Restore(here.cloud.ListHistory().front()));
    lists.UpdateQOSymbolList();
    lists.SaveSymbolList();
    // Had the manager still held the edit as unsaved, this saving would have brought Steel back.
    EXPECT_EQ(here.Read(), NamedLists { Tech });
    // The newest copy is the state just before Restore, with the edit that had found no room.
    EXPECT_EQ(here.cloud.ReadHistory(here.cloud.ListHistory().front()), (NamedLists { Tech, Banks, Steel }));
}

TEST_F(Cloud, TheNewestFormerStatesAreKept)
{
    Program program(app, "history", { Tech });
    program.Sync();
    auto folder = program.GetDataFolder() + "/../Cloud/History";
    ASSERT_TRUE(CreateFolder(folder));
    // Makes 24 copies, two a month. With that of 2021 and the one that Restore adds there are 26,
    // so the six of January to March go.
    for (int month = 1; month <= 12; ++month) {
        for (auto* day : { "01", "15" })
            WriteWholeFile(folder + FormatText("/2020%02d%s-090000-00.xml", month, day), "<SymbolList/>");
    }
    ASSERT_TRUE(WriteWholeFile(folder + "/20210101-090000-00.xml", *ReadWholeFile(program.GetFile().Std())));
    ASSERT_TRUE(program.cloud.Restore("20210101-090000-00.xml"));
    auto names = program.cloud.ListHistory();
    ASSERT_EQ(names.size(), 20U);
    // The copy that Restore has just made stands first, under the present date.
    EXPECT_EQ(names[1], "20210101-090000-00.xml");
    EXPECT_EQ(names.back(), "20200401-090000-00.xml");
}

TEST_F(Cloud, TellsOfAFailureAndLeavesTheFileAlone)
{
    Program program(app, "failure", { Tech });
    // Broken XML can't be merged, and the file must stay byte for byte, as it may be all that the
    // user has.
    WriteWholeFile(program.GetFile().Std(), "<SymbolList><List");
    EXPECT_EQ(program.Sync(), CloudFailed);
    EXPECT_EQ(ReadWholeFile(program.GetFile().Std()), "<SymbolList><List");
    program.Write({ Tech });
    // This time the file is sound and the broker's answer fails; both kinds must end in
    // CloudFailed.
    trading.broker.SetFault({ .kind = broker::FaultKind::Status, .value = "500", .page = "eUserFile" });
    EXPECT_EQ(program.Sync(), CloudFailed);
    EXPECT_EQ(program.Read(), NamedLists { Tech });
    EXPECT_TRUE(program.cloud.GetISyncSetting().hasLastSyncFailed);

    Answer(IDOK, "cloud-settings"); // with the sync off: the next login leaves it so
    program.cloud.DoSyncDlg(&window);
    EXPECT_FALSE(program.cloud.GetFirstLogin());
}

TEST_F(Cloud, ABrokerWithoutFilesFailsAtNothing)
{
    Program program(app, "nothing", { Tech });
    // The answer says that there is no such page, which mustn't be reported as a failure.
    trading.broker.SetFault({ .kind = broker::FaultKind::Status, .value = "404", .page = "eUserFile" });
    // Started without waiting for a result, because the missing page is not told to the listener.
    ASSERT_TRUE(program.cloud.DoSync(CloudSymbolLists));
    app.PumpUntil([&] { return CountRequests() == 1; }, 60'000);
    EXPECT_EQ(program.Sync(), CloudUnchanged); // the first to be told
    // The 404 has left no mark of failure in the settings.
    EXPECT_FALSE(program.cloud.GetISyncSetting().hasLastSyncFailed);
}

TEST_F(Cloud, MergesAlertsAndForgetsDeletedOnes)
{
    Program first(app, "first", { Tech }), second(app, "second", { Tech });
    EXPECT_EQ(first.Sync(CloudAlerts), CloudUnchanged); // there are none anywhere
    // The note holds escaped characters, which must survive the way through the cloud.
    first.WriteAlerts(R"(<Alert Symbol="2330.TW" Value="600" Note="&lt;高點&gt;"/>)");
    second.WriteAlerts(R"(<Alert Symbol="2317.TW" Value="100"/>)");
    first.Sync(CloudAlerts);
    EXPECT_EQ(second.Sync(CloudAlerts), CloudChanged);
    EXPECT_EQ(first.Sync(CloudAlerts), CloudChanged);
    EXPECT_EQ(first.CountAlerts(), 2U);
    // Even the bytes agree, so neither program finds a difference the next time.
    EXPECT_EQ(ReadWholeFile(first.GetAlertFile()), ReadWholeFile(second.GetAlertFile()));

    // Alerts are the entries of one list, so deleting the last one still counts. An empty set of
    // lists would be taken for a side that has none yet.
    first.WriteAlerts("");
    EXPECT_EQ(first.Sync(CloudAlerts), CloudUnchanged);
    EXPECT_EQ(second.Sync(CloudAlerts), CloudChanged);
    EXPECT_EQ(second.CountAlerts(), 0U);
}

TEST_F(Cloud, AnAlertIsOneHoweverFarEachProgramHasWatchedIt)
{
    Program first(app, "first", { Tech }), second(app, "second", { Tech });
    // `Last` is how far a program has watched the price. The two programs differ in it, yet it
    // must not make two alerts out of one.
    auto watched = [](const char* symbol, int last) {
        return FormatText("<Alert Symbol=\"%s\" Value=\"600\" Date=\"20260105\" Last=\"%d\"/>", symbol, last);
    };
    first.WriteAlerts(watched("2330.TW", 580) + watched("2317.TW", 101));
    first.Sync(CloudAlerts);
    second.Sync(CloudAlerts);
    ASSERT_EQ(second.CountAlerts(), 2U);

    // The first goes on watching and adds an alert, while the second has deleted 2317.TW, whose
    // `Last` has moved from 101 to 102 in the first. That move must not count as a change that
    // saves the alert.
    first.WriteAlerts(watched("2330.TW", 585) + watched("2317.TW", 102) + watched("2454.TW", 900));
    second.WriteAlerts(watched("2330.TW", 590)); // the other one was deleted
    first.Sync(CloudAlerts);
    second.Sync(CloudAlerts);
    first.Sync(CloudAlerts);
    // Left are 2330.TW, which both had, and the new 2454.TW.
    EXPECT_EQ(first.CountAlerts(), 2U);
    EXPECT_EQ(second.CountAlerts(), 2U);
    // The second keeps its own 590 for the shared alert and takes 900 along with the new one.
    EXPECT_NE(ReadWholeFile(second.GetAlertFile()).value_or("").find("590"), std::string::npos);
    EXPECT_NE(ReadWholeFile(second.GetAlertFile()).value_or("").find("900"), std::string::npos);
}

// The cloud has it, but no program knows that it was ever there. Also after the next start.
TEST_F(Cloud, WhatIsDeletedAfterAnUploadWithoutAnAnswerStaysAway)
{
    // With a restart, the memory of what was sent can't come from the running object and must be
    // in the folder.
    for (bool isRestarted : { false, true }) {
        Program program(app, "unanswered", { Tech });
        program.Sync();
        auto syncUnanswered = [&](int type) {
            // The question passes and the upload arrives, but its answer is lost: the cloud has
            // the new lists while the program sees a failure.
            trading.broker.SetFault({ .kind = broker::FaultKind::Lost, .page = "eUserFile", .skip = 1 });
            EXPECT_EQ(program.Sync(type), CloudFailed);
        };
        program.Write({ Tech, Banks });
        syncUnanswered(CloudSymbolLists);
        program.WriteAlerts(R"(<Alert Symbol="2330.TW" Value="600"/>)");
        syncUnanswered(CloudAlerts);
        if (isRestarted)
            program.Restart();
        // Banks is deleted again. By the last confirmed base, which is Tech alone, the Banks in
        // the cloud would look like an addition from elsewhere and return.
        program.Write({ Tech });
        program.WriteAlerts("");
        // The program's files already are as they should be; the deletion only has to reach the
        // cloud.
        EXPECT_EQ(program.Sync(CloudAlerts), CloudUnchanged);
        EXPECT_EQ(program.CountAlerts(), 0U);
        EXPECT_EQ(program.Sync(), CloudUnchanged);
        EXPECT_EQ(program.Read(), NamedLists { Tech });
    }
}

TEST_F(Cloud, AnUploadWithoutAnAnswerDeletesNothingThatAnotherProgramHasAdded)
{
    Program here(app, "here", { Tech }), elsewhere(app, "elsewhere", { Tech });
    here.Sync();
    elsewhere.Sync();
    elsewhere.Write({ Tech, Banks });
    elsewhere.Sync();
    here.Write({ Tech, Steel });
    // What is sent holds Tech, Steel and Banks, but this program's file still lacks Banks when the
    // answer is lost.
    trading.broker.SetFault({ .kind = broker::FaultKind::Lost, .page = "eUserFile", .skip = 1 });
    EXPECT_EQ(here.Sync(), CloudFailed);
    // Were the sent lists alone the base now, Banks would seem deleted here. That the program
    // didn't have it when it sent them tells the difference.
    EXPECT_EQ(here.Sync(), CloudChanged);
    EXPECT_EQ(here.Read(), (NamedLists { Tech, Steel, Banks }));
}

TEST_F(Cloud, AlertsThatGoOnFiringOnlyPutTheSyncOff)
{
    constexpr int Fired = 7;
    Program program(app, "busy", { Tech });
    TestClock clock;
    // Each request is slow, so there is time to change the alerts while an exchange runs.
    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "100", .page = "eUserFile", .hits = -1 });
    program.cloud.DoSync(CloudAlerts);
    for (int i = 0; i < Fired; ++i) {
        // The value runs from 600 to 606, so the file is another one in each round.
        program.WriteAlerts(FormatText("<Alert Symbol=\"2330.TW\" Value=\"%d\"/>", 600 + i));
        auto stored = CountRequests() + 2; // after a question
        // The clock is moved on within the condition, as the test doesn't wait in real time for
        // the next attempt.
        EXPECT_TRUE(app.PumpUntil([&] { return clock.Advance(app, 200, 200), CountRequests() == stored; }));
        // The exchange has met a changed file again and must go on without telling a result.
        EXPECT_EQ(program.result, -1);
    }
    // The alerts rest now, so the exchange that was put off can end.
    EXPECT_TRUE(app.PumpUntil([&] { return clock.Advance(app, 200, 200), program.result >= 0; }));
    EXPECT_EQ(program.result, CloudUnchanged);
    EXPECT_EQ(program.CountAlerts(), 1U); // as it is now
}

// He has never had the lists that the last one left here.
TEST(CloudOfAnotherUser, TakesNoListForDeleted)
{
    TestQuotes quotes;
    Program program(quotes.app, "shared", { Tech, Banks });
    // Banks counts as known through the first lists. For a client who has never synced here, this
    // must not turn it into a list deleted in his cloud.
    WriteWholeFile(GetFirstListsFile(program.GetDataFolder()), ReplaceSymbolLists("", { Banks }));
    {
        // The first client's login ends with this block, and his record stays in the folder.
        TestDealing first;
        program.Restart();
        program.Sync();
    }
    TestDealing second("K200000002");
    Program elsewhere(quotes.app, "elsewhere", { Steel });
    // Fills the second client's cloud with Steel before he comes to the shared machine.
    elsewhere.Sync();
    program.Restart();
    // Somebody else's record lies here and none of his own, so he counts as a further client.
    EXPECT_FALSE(program.cloud.GetFirstLogin()) << "nothing is joined unless he says so";
    EXPECT_FALSE(program.cloud.GetISyncSetting().areListsSynced);
    // The setting is off, but DoSync doesn't look at it: a sync that is asked for still runs, and
    // it joins the lists without deletions.
    EXPECT_EQ(program.Sync(), CloudChanged);
    EXPECT_EQ(program.Read(), (NamedLists { Tech, Banks, Steel }));
    program.cloud.SetIsSyncUserList(true);
    program.cloud.Save();
    // His own setting file exists now and is read before any question of a further client arises.
    program.Restart();
    EXPECT_TRUE(program.cloud.GetISyncSetting().areListsSynced);
}

// One setting was for all of them.
TEST(CloudOfAnotherUser, GoesOnWhenItWasJoinedByAnEarlierVersion)
{
    TestQuotes quotes;
    Program program(quotes.app, "shared", { Tech });
    auto folder = program.GetDataFolder() + "/../Cloud/";
    for (auto* user : { TestTrading::User, "K200000002" }) {
        TestDealing dealing(user);
        program.Restart();
        program.Sync();
        // Both clients keep the record of their lists, and only their own settings are gone, as if
        // these had never been written.
        DeleteFile(folder + "cloud-" + CloudFiles::GetOwner() + ".xml");
    }
    WriteWholeFile((folder + "cloud.xml").Std(), "<Cloud FirstLogin='0' SyncLists='1'/>");
    // The first two have records here and take over the shared setting. The third has none among
    // those of others, so the shared consent isn't his.
    for (auto [user, isJoined] :
        { std::pair("K200000002", true), { TestTrading::User, true }, { "K200000009", false } }) {
        TestDealing dealing(user);
        program.Restart();
        EXPECT_EQ(program.cloud.GetISyncSetting().areListsSynced, isJoined) << user;
    }
}

// The next one has signed in before the slow answer to the last one has come.
TEST_F(Cloud, AnAnswerForTheLastClientTouchesNothingOfTheNext)
{
    auto turnTo = [&](const char* user) {
        trading.SignOut();
        // DealMgr is told after the leaving and again after the new login, so that it passes
        // through the state without a client.
        DealMgr()->UpdateAccount();
        ASSERT_TRUE(trading.SignIn(user));
        DealMgr()->UpdateAccount();
    };
    Program program(app, "shared", { Tech }), ofNext(app, "own", { Steel });
    program.Sync();
    turnTo("K200000002");
    ofNext.Restart();
    // Gives the next client a cloud with Steel, in which Banks or Tech would show up if they got
    // there.
    ofNext.Sync();
    turnTo(TestTrading::User);

    program.Write({ Tech, Banks });
    auto asked = CountRequests() + 1;
    trading.broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "2000", .page = "eUserFile" });
    program.result = -1;
    program.cloud.DoSync(CloudSymbolLists);
    // The question has reached the broker, and its slow answer is still to come when the client
    // changes.
    ASSERT_TRUE(app.PumpUntil([&] { return CountRequests() == asked; }));
    turnTo("K200000002");
    EXPECT_EQ(program.result, -1);
    // The exchange belongs to the first client, so it ends as a failure and isn't carried on under
    // the second.
    EXPECT_EQ(program.WaitForResult(), CloudFailed);
    ofNext.Sync();
    EXPECT_EQ(ofNext.Read(), NamedLists { Steel });
}

// The same man, but the lists at the second broker are older than those that the first one has.
TEST(CloudOfAnotherBroker, TakesNoListForDeleted)
{
    TestQuotes quotes;
    Program program(quotes.app, "client", { Tech, Steel });
    {
        TestDealing first;
        program.Restart();
        program.Sync();
    }
    TestDealing second;
    Program elsewhere(quotes.app, "elsewhere", { Tech });
    // Fills the cloud with Tech alone, which is less than the program and the first broker have.
    elsewhere.Sync();
    second.StartTwoServices();
    second.service = DealMgr()->GetTSObject(TestTrading::SecondService);
    ASSERT_TRUE(second.SignIn(TestTrading::User));
    DealMgr()->UpdateAccount(TestTrading::SecondService);
    // The same user is now at another service. Were the first broker's record used here, Steel
    // would be known, untouched and missing in the cloud, and so be deleted.
    DealMgr()->SetActService(TestTrading::SecondService);
    program.Restart();
    EXPECT_EQ(program.Sync(), CloudUnchanged);
    EXPECT_EQ(program.Read(), (NamedLists { Tech, Steel }));
}

TEST_F(Cloud, BelongsToTheClientWhoSignedInFirstInWhateverOrderTheAccountsStand)
{
    struct Order : IAccountMgr {
        CString GetDefAccount(const CString&) override { return {}; }
        void GetUIDList(CStringArray*) override { }
        // Puts an account of the client who signs in second at the front.
        void GetAccountSort(CStringArray* accountIds) override { accountIds->Add("9800-0000058"); }
    } order;
    DealMgr()->SetAccMgrIF(&order);
    auto owner = CloudFiles::GetOwner();
    ASSERT_TRUE(trading.SignIn("K200000002"));
    DealMgr()->UpdateAccount();
    // Shows that the sorting has taken effect; otherwise the check of the owner would prove
    // nothing.
    EXPECT_STREQ(DealMgr()->GetTradeService()->GetAccounts().front().uid, "K200000002");
    EXPECT_EQ(CloudFiles::GetOwner(), owner);
}

TEST_F(Cloud, ItsDialogsEndWithIt)
{
    Program program(app, "dialogs", { Tech });
    for (auto show : { &CQOCloud::DoSyncDlg, &CQOCloud::DoSyncHistDlg }) {
        // On the heap, so that it can be destroyed while its own dialog is open.
        auto cloud = std::make_unique<CQOCloud>();
        cloud->InitQOCloud(&program, &program);
        modal.OnNext([&](CWnd& dialog) {
            // The destructor ends the dialog from within its modal loop. A window still visible
            // then gets an OK as well, which must do no harm with the object gone.
            cloud.reset(); // as when the quotes sign in anew
            if (dialog.IsWindowVisible())
                dialog.SendMessage(WM_COMMAND, IDOK);
        });
        // Comes back into a member function of an object that no longer exists, so Run may touch
        // no member after DoModal.
        std::invoke(show, *cloud, &window);
    }
}
