/*
 * Runs the alerts against a simulated market, from the dialog or the alert map through the trades
 * to the hits, the sound, the window that shows them and the files. A typical test logs in with
 * Begin, arms alerts with Watch, lets market time pass with Trade or MoveTo, and checks what the
 * listener gathered in `hits`. The map of the alert manager is the state that dialog, file and
 * market all change, and many tests are about two of them doing so at once. Where hits depend on
 * the simulated prices, the test works out the expected ones itself from the list of trades.
 */
#include "services/tests/LoginWorld.h"

#include "libs/alerts/AlertMgr.h"
#include "libs/alerts/SymbolAlertData.h"
#include "libs/alerts/SymbolAlertMgr.h"
#include "libs/controls/ListTools.h"
#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/file/file.h"
#include "platform/res/module.h"
#include "platform/sys/sound.h"
#include "platform/testing/clock.h"
#include "platform/testing/fulldisk.h"
#include "platform/testing/inject.h"
#include "platform/testing/modal.h"
#include "platform/testing/sound.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "services/MgrRw.h"
#include "util/SymbolSearch.h"

namespace {

constexpr const char* Symbol = "2330.TW";
constexpr UINT AlertSound = 825;
// Controls of the alert dialog. The window that shows hits unasked has its list under the number
// of Rows too.
constexpr int SymbolEdit = 1121, ValueEdit = 1122, NoteEdit = 1123, AddButton = 1101, RemoveButton = 1103, Rows = 1225;

// Holds the alert manager and the hits it told. Tests that need another start than Begin gives set
// up the world and the listener themselves.
class AlertsTest : public LoginTest {
protected:
    void Begin(const char* user = "demo")
    {
        ASSERT_TRUE(world.Start());
        alerts = GetMgrAlert();
        LogInWithRights(user);
        // Set after the login, so `hits` begins empty and takes only what is told from here on.
        alerts->getAlertMgr()->SetHitListener([this](AlertHit hit) { hits.push_back(std::move(hit)); });
    }
    // Also serves to change the user within a test, after ToggleLogin(1) has ended the session
    // before.
    void LogInWithRights(const char* user)
    {
        GetLoginSetting()->UserID(user);
        ToggleLogin(0);
        QOSCall("", -1, QOSC_State, "2 "); // as the frame manager does
        world.app.Pump();
    }
    static market::DemoMarket& Market() { return TestMarket(); }
    // Hits arise while the message loop runs, so the market's notifications must be used up before
    // a test looks at `hits`.
    void TakeAll()
    {
        world.app.PumpUntil([] { return RwGetNotifyCount() == 0; });
    }
    void Trade(int minutes)
    {
        // Advance counts milliseconds: 5 minutes are 300,000.
        Market().Advance(minutes * 60'000);
        TakeAll();
    }
    // The time is written as digits: 80500 is 08:05:00.
    void MoveTo(int date, int hhmmss)
    {
        Market().Seek(date, hhmmss);
        TakeAll();
    }
    void Watch(const char* symbol, AlertCondition condition)
    {
        alerts->AlertMap()[symbol].conditions.push_back(std::move(condition));
        // A change of the map is followed by this call, so that the manager takes up the symbols
        // and conditions now in it.
        alerts->GetNewStockKey();
    }
    // Prices that wait to be reached, a step apart.
    void WatchPricesAround(const char* symbol, double middle, double step)
    {
        // Gives 121 prices: around 1000 with a step of 0.5 they reach from 970 to 1030. The
        // manager is told once, after the last.
        for (int place = -60; place <= 60; ++place)
            alerts->AlertMap()[symbol].conditions.push_back({ .priceText = FormatText("%g", middle + place * step) });
        alerts->GetNewStockKey();
    }
    // Takes the number behind the last space of each message, so "成交 ≥ 500" gives 500. Being a
    // set, it does not show whether a value was told twice.
    std::set<double> GetReached() const
    {
        std::set<double> reached;
        for (auto& hit : hits)
            reached.insert(std::atof(hit->message.Mid(hit->message.ReverseFind(' ') + 1)));
        return reached;
    }
    // As when the program ends, and starts again later.
    void Close() { alerts->ResetFolder(world.config.GetUserRootFolder() + "\\Nobody", ""); }
    // Gives the manager the user's folder back after Close, and lets it work through what the
    // market then sends.
    void Reopen()
    {
        world.owner->ResetAlertFolders();
        TakeAll();
    }
    // The prices of the day's trades that the user can see, oldest first. It is empty before the
    // first trade, so back() needs a day that has begun.
    static std::vector<double> GetPrices(const char* symbol)
    {
        CStockKey key;
        std::vector<double> prices;
        key.Setup(symbol);
        for (int trade = 0, count = key.UpdateTick(market::SetTrades); trade < count; ++trade)
            prices.push_back(key.GetDoubleTickField(market::SetTrades, trade, market::FieldPrice));
        return prices;
    }
    // The day of the quote as this user sees it, which for late rights can be an earlier one than
    // the market's.
    static int GetTradingDate(const char* symbol)
    {
        CStockKey key;
        key.Setup(symbol);
        key.UpdateQuote();
        return key.GetTradingDate();
    }
    static double GetValue(const char* symbol, int field)
    {
        CStockKey key;
        CString text;
        key.Setup(symbol);
        key.UpdateQuote();
        // The commas must go before the conversion, because atof stops at the first: "12,345"
        // would become 12.
        return std::atof((key.GetFieldString(field, text), text.Remove(','), text));
    }
    // Counts the samples alone, without the header of the wave, to be compared with the bytes that
    // the sink heard.
    static std::size_t GetBuiltInSoundBytes()
    {
        auto wave = AfxFindResourceHandle(ResourceKind::Wave, AlertSound)->FindResource(ResourceKind::Wave, AlertSound);
        return ReadWave({ reinterpret_cast<const std::uint8_t*>(wave.data()), wave.size() }).data.size();
    }

    // Null until a test fetches it; the fixture does not own it.
    CQoAlertMgr* alerts = nullptr;
    // In the order they were told. Tests clear it between their stages.
    std::vector<AlertHit> hits;
};

}

// Arms 500, below the present price, and 5000, far above it. The first must be told once, though
// the dialog is open with an older copy when it is met, and the second must go on waiting.
TEST_F(AlertsTest, AnAlertSetInItsDialogSoundsOnce)
{
    SoundSink sink;
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    auto* alerts = GetMgrAlert();
    auto trade = [&] {
        TestMarket().Advance(60'000);
        world.app.PumpUntil([] { return RwGetNotifyCount() == 0; });
    };
    ModalUser user;
    user.OnNext([&](CWnd& dialog) {
        dialog.SetDlgItemText(SymbolEdit, "2330");
        dialog.SetDlgItemText(ValueEdit, "500");
        // The second click repeats the same alert and must add nothing, as the count of three at
        // the end shows.
        for (int click = 0; click < 2; ++click)
            dialog.SendMessage(WM_COMMAND, AddButton);
        // A full-width digit and a comma must still be read as 5000.
        dialog.SetDlgItemText(ValueEdit, "５,000"); // OK asks about it
        user.AnswerNext(IDYES);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    ASSERT_TRUE(CQoAlertMgr::SetupAlert(alerts, {}, world.host.GetWnd()));
    // It is met while the dialog is open again, whose copy must not arm it anew.
    user.OnNext([&](CWnd& dialog) {
        // The alert of 500 is met here, while the dialog still holds it as waiting. Its OK must
        // not bring that state back.
        trade();
        dialog.SetDlgItemText(SymbolEdit, "2330");
        dialog.SetDlgItemText(ValueEdit, "5000");
        dialog.SetDlgItemText(NoteEdit, "another"); // beside the one without a note
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    ASSERT_TRUE(CQoAlertMgr::SetupAlert(alerts, {}, world.host.GetWnd()));
    // Would tell 500 a second time if the dialog had armed it again.
    trade();

    auto hits = alerts->getAlertMgr()->GetTodaysHits();
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0]->message, "成交 ≥ 500");
    EXPECT_GT(hits[0]->price, 500);
    EXPECT_LT(hits[0]->price, 5000);
    EXPECT_TRUE(world.app.PumpUntil([&] { return sink.GetHeardBytes() == GetBuiltInSoundBytes(); }));
    // Reads the alerts from the file again, so the checks below see what was stored and not what
    // was in memory.
    alerts->AlertParamUpdate();
    auto& stored = alerts->AlertMap().at("2330.TW").conditions;
    ASSERT_EQ(stored.size(), 3u);
    EXPECT_TRUE(!stored[0].active && stored[1].active && stored[2].active);
    // Added up, the notes match in whichever order the two alerts of 5000 were stored.
    EXPECT_EQ(stored[1].note + stored[2].note, "another");
}

// One notification stands for ten minutes of trades. The line breaks at noon, and a night goes by.
TEST_F(AlertsTest, AlertsHitWhatTheTradesOfTwoDaysTouched)
{
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    auto& market = TestMarket();
    auto* alerts = GetMgrAlert();
    std::vector<AlertHit> hits;
    alerts->getAlertMgr()->SetHitListener([&](AlertHit hit) { hits.push_back(std::move(hit)); });

    constexpr const char* Symbol = "2330.TW";
    auto& conditions = alerts->AlertMap()[Symbol].conditions;
    CStockKey key;
    ASSERT_TRUE(key.Setup(Symbol) && key.UpdateQuote());
    CString text;
    // The last price before the alerts are set, from which the first passing is judged.
    auto price = key.GetDoubleTickField(market::SetTrades, key.UpdateTick(market::SetTrades) - 1, market::FieldPrice);
    // 81 prices, one apart, on both sides of the present one.
    for (int step = -40; step <= 40; ++step)
        conditions.push_back({ .priceText = FormatText("%g", price + step) });
    // Grows by half in whole numbers: 10, 15, 22, 33 and so on up to 5000.
    for (int volume = 10; volume <= 5000; volume = volume * 3 / 2)
        conditions.push_back(
            { .field = market::FieldLastVolume, .kind = AlertAtLeast, .priceText = FormatText("%d", volume) });
    // Copied before the first trade, because an alert in the map changes when it is met.
    auto watched = conditions;
    alerts->GetNewStockKey();

    struct Trade {
        int time; // as a hit tells it
        double price, volume;
    };
    std::vector<Trade> trades;
    auto readTrades = [&](int first) {
        for (int trade = first; trade < key.UpdateTick(market::SetTrades); ++trade) {
            auto seconds = key.GetTickField(market::SetTrades, trade, market::FieldTime);
            // Turns seconds since midnight into the digits of a hit: 32,405 gives 9 * 10000 + 0 *
            // 100 + 5, which is 90005.
            trades.push_back({ seconds / 3600 * 10000 + seconds / 60 % 60 * 100 + seconds % 60,
                key.GetDoubleTickField(market::SetTrades, trade, market::FieldPrice),
                static_cast<double>(key.GetTickField(market::SetTrades, trade, market::FieldLastVolume)) });
        }
    };
    auto trade = [&](int steps) {
        for (int step = 0; step < steps; ++step) {
            market.Advance(10 * 60'000);
            world.app.PumpUntil([] { return RwGetNotifyCount() == 0; });
        }
    };
    // The number of trades so far is the index of the first one that may cause a hit.
    auto firstTrade = key.UpdateTick(market::SetTrades);
    trade(12);
    market.Reconnect();
    trade(10);
    // Must come before the next day, after which the key counts the trades of the new day from 0.
    readTrades(firstTrade);
    market.NextDay();
    trade(12);
    readTrades(0);

    // Multisets, so that a hit told twice is left over in the comparison.
    std::multiset<std::string> expected, found;
    for (auto& condition : watched) {
        auto limit = std::atof(condition.priceText);
        double last = price;
        for (auto [time, tradePrice, volume] : trades) {
            // Passed means touched exactly, or the trade before lay on the other side: for 1000,
            // from 998 to 1001 gives -2 * 1, below 0. A move away from the limit itself gives 0
            // and does not count.
            auto hasPassed = tradePrice == limit || (last - limit) * (tradePrice - limit) < 0;
            auto isMet = condition.kind == AlertAtLeast ? volume >= limit : hasPassed;
            last = tradePrice;
            if (isMet) {
                expected.insert(FormatText("%s at %g, %06d", condition.Describe(), tradePrice, time));
                // Only the first trade that meets an alert may be told, since it is disarmed then.
                break;
            }
        }
    }
    for (auto& hit : hits)
        found.insert(FormatText("%s at %g, %06d", hit->message, hit->price, hit->time));
    // With hardly any alert met, or with all of them, the comparison below would prove little.
    EXPECT_GT(expected.size(), 10u);
    EXPECT_LT(expected.size(), watched.size());
    std::vector<std::string> missed, unfounded;
    // Needs sorted input, which multisets give, and respects how often a text occurs.
    std::ranges::set_difference(expected, found, std::back_inserter(missed));
    std::ranges::set_difference(found, expected, std::back_inserter(unfounded)); // or told twice
    EXPECT_EQ(missed, std::vector<std::string>());
    EXPECT_EQ(unfounded, std::vector<std::string>());
}

// A code without its exchange must be found abroad as well, while a negative, a zero and an
// absurdly large value are each refused with a message and leave no alert.
TEST_F(AlertsTest, TheDialogFindsForeignCodesAndRefusesWhatCanNeverBe)
{
    Begin();
    ModalUser user;
    user.OnNext([&](CWnd& dialog) {
        auto add = [&](const char* symbol, const char* value) {
            dialog.SetDlgItemText(SymbolEdit, symbol);
            dialog.SetDlgItemText(ValueEdit, value);
            dialog.SendMessage(WM_COMMAND, AddButton);
        };
        add("AAPL", "900");
        add("0700", "900.5");
        for (auto* value : { "-5", "0", "100000000000000000000000" }) {
            // The message is modal, so its answer must be arranged before the click that brings it
            // up.
            user.AnswerNext(IDOK);
            add("2330", value);
        }
        // Emptied, else OK would deal with the refused value that still stands there.
        dialog.SetDlgItemText(ValueEdit, "");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    ASSERT_TRUE(CQoAlertMgr::SetupAlert(alerts, {}, world.host.GetWnd()));
    EXPECT_TRUE(user.IsDone());
    std::string set;
    for (auto& [symbol, entry] : alerts->AlertMap()) {
        for (auto& condition : entry.conditions)
            set += symbol.Std() + " " + condition.priceText.Std() + "; ";
    }
    EXPECT_EQ(set, "0700.HK 900.5; AAPL.US 900; ");

    user.OnNext([&](CWnd& dialog) {
        dialog.SetDlgItemText(SymbolEdit, "23");
        // The code "23" is incomplete, so the click on Add opens a search. The dialog is destroyed
        // under it, and once the search returns, the dialog's code must cope with its window being
        // gone and report false.
        user.OnNext([&](CWnd& search) { // its frame is closed meanwhile
            dialog.DestroyWindow();
            search.SendMessage(WM_COMMAND, IDCANCEL);
        });
        dialog.SendMessage(WM_COMMAND, AddButton);
    });
    EXPECT_FALSE(CQoAlertMgr::SetupAlert(alerts, {}, world.host.GetWnd()));
}

// OK must apply the user's own changes to the present map, not write back the list from the
// opening: 5000 was removed meanwhile and must not return, while 5003 and 5004 came in and must
// stay.
TEST_F(AlertsTest, TheDialogKeepsWhatOthersChangeWhileItIsOpen)
{
    Begin();
    for (auto* price : { "5000", "5001", "5002" })
        Watch(Symbol, { .priceText = price });
    ModalUser user;
    user.OnNext([&](CWnd& dialog) {
        auto& conditions = alerts->AlertMap()[Symbol].conditions;
        conditions.erase(conditions.begin());
        conditions.push_back({ .priceText = "5003" });
        Watch("2317.TW", { .priceText = "5004" });
        dialog.SetDlgItemText(SymbolEdit, Symbol);
        dialog.SetDlgItemText(ValueEdit, "5005");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    ASSERT_TRUE(CQoAlertMgr::SetupAlert(alerts, {}, world.host.GetWnd()));
    std::set<CString> kept;
    for (auto& [symbol, entry] : alerts->AlertMap()) {
        for (auto& condition : entry.conditions)
            kept.insert(condition.priceText);
    }
    EXPECT_EQ(kept, (std::set<CString> { "5001", "5002", "5003", "5004", "5005" }));
}

// Removes 5000 and adds 5002, then presses OK while nothing can be written. The dialog must stay
// open; a Cancel then gives back 5000 and 5001, a second OK stores 5001 and 5002.
TEST_F(AlertsTest, WhatTheDialogCouldNotStoreGoesWithItsCancel)
{
    Begin();
    for (auto* price : { "5000", "5001" })
        Watch(Symbol, { .priceText = price });
    alerts->Save();
    auto editOnAFullDisk = [&](int lastButton) {
        ModalUser user;
        user.OnNext([&](CWnd& dialog) {
            SelectRow(dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(Rows)), 0);
            dialog.SendMessage(WM_COMMAND, RemoveButton);
            dialog.SetDlgItemText(SymbolEdit, "2330");
            dialog.SetDlgItemText(ValueEdit, "5002");
            dialog.SendMessage(WM_COMMAND, AddButton);
            // For the message about the failed storing.
            user.AnswerNext(IDOK);
            {
                // The disk is full for this block only, so the last button finds room again.
                FullDisk disk;
                dialog.SendMessage(WM_COMMAND, IDOK);
            }
            dialog.SendMessage(WM_COMMAND, lastButton);
        });
        CQoAlertMgr::SetupAlert(alerts, {}, world.host.GetWnd());
        std::vector<CString> watched;
        for (auto& condition : alerts->AlertMap()[Symbol].conditions)
            watched.push_back(condition.priceText);
        return watched;
    };
    // Cancel goes first, because it must leave the two alerts on which the second run builds.
    EXPECT_EQ(editOnAFullDisk(IDCANCEL), (std::vector<CString> { "5000", "5001" }));
    EXPECT_EQ(editOnAFullDisk(IDOK), (std::vector<CString> { "5001", "5002" }));
}

// Hong Kong is made the default exchange, so looking the bare code up again after a value would
// lead to the wrong stock. Each of the three values must go to the fund, whether it is entered by
// the Return key, by Add or by OK.
TEST_F(AlertsTest, TheDialogKeepsTheSymbolThatItWasOpenedFromForSeveralValues)
{
    constexpr auto Fund = "0056.TW"; // Hong Kong has a stock of that code
    Begin();
    GetSearchedLists()->GetSymbolTableMgr()->SetDefaultExchanges({ market::ExchangeHongKong });
    ModalUser user;
    user.OnNext([&](CWnd& dialog) {
        // Types on the keyboard instead of setting a field's text, so it also proves that the
        // value has the focus at the opening and again after each alert.
        TestUser hand(world.app);
        hand.Type("20");
        hand.Key(VK_RETURN);
        hand.Type("21");
        dialog.SendMessage(WM_COMMAND, AddButton);
        hand.Type("22");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    user.AnswerNext(IDYES); // to the question about the last one
    ASSERT_TRUE(CQoAlertMgr::SetupAlert(alerts, Fund, world.host.GetWnd()));
    std::string values;
    for (auto& condition : alerts->AlertMap()[Fund].conditions)
        values += condition.priceText.Std() + " ";
    EXPECT_EQ(values, "20 21 22 ");
}

// Goes the whole way from a trade to a window: the alert data hears of the hit, and the manager of
// the marks repaints the windows registered for that symbol and no others.
TEST_F(AlertsTest, AHitPaintsTheWindowsThatMarkItsSymbol)
{
    struct Marked : CWnd {
        explicit Marked(const char* symbol)
        {
            CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
            GetIWVSymbolAlertMgr()->Register(*this, SymbolAlertMark { symbol }, 0, nullptr);
        }
        ~Marked() override
        {
            // Taken off the manager while the window still exists, so that no later hit reaches a
            // destroyed one.
            GetIWVSymbolAlertMgr()->Remove(*this, {});
            DestroyWindow();
        }
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            // Only ever set here; the test resets it before the part it wants to watch.
            isPainted |= message == WM_PAINT;
            return CWnd::WindowProc(message, wParam, lParam);
        }
        bool isPainted = false;
    };
    struct Caller : IWVSymbolAlertDataEvent {
        int OnHistoryHits(int, const AlertHits&) override { return isAnswered = true; }
        // Atomic, so the answer may come on another thread than the one that waits for it.
        std::atomic<bool> isAnswered = false;
    };
    Begin();
    ASSERT_TRUE(InitWVSymbolAlertData(alerts->getAlertMgr(), {}));
    auto& data = *GetIWVSymbolAlertData();
    Caller caller;
    data.AddListener(&caller);
    data.RequestHits(&caller);
    // Waits until the data has answered for its history, so that nothing from the start can be
    // taken for the new hit.
    ASSERT_TRUE(world.app.PumpUntil([&] { return caller.isAnswered.load(); })) << "what it had to tell at its start";
    data.RemoveListener(&caller);
    InitWVSymbolAlertMgr(&data);
    {
        Marked marked("2330.TW"), other("2317.TW");
        ASSERT_TRUE(world.app.PumpUntil([&] { return marked.isPainted && other.isPainted; }));
        // The first painting of both windows must be over before the flags are cleared, else it
        // would pass for one caused by the hit.
        marked.isPainted = other.isPainted = false;
        Watch("2330.TW", { .kind = AlertAtLeast, .priceText = "1" });
        Trade(5);
        EXPECT_TRUE(world.app.PumpUntil([&] { return marked.isPainted; }));
        EXPECT_FALSE(other.isPainted);
    }
    // Stands behind the block, because the destructors of the two windows still use the manager.
    // The data goes last, as the manager was built on it.
    FiniWVSymbolAlertMgr();
    FinitWVSymbolAlertData();
}

// At an opening hundreds are met at once: the file is written a moment later, for all of them. Whatever brings another
// file or ends the program meanwhile must not arm them again.
TEST_F(AlertsTest, WhatWasMetIsStoredOnceAndNeverToldAgain)
{
    Begin();
    auto file = world.config.GetUserDataFolder() + "\\AlertList.xml";
    auto meetAlerts = [&] {
        hits.clear();
        alerts->AlertMap().clear();
        for (auto* symbol : { "2330.TW", "2317.TW", "2454.TW" })
            Watch(symbol, { .kind = AlertAtLeast, .priceText = "1" });
        alerts->Save();
        auto armed = ReadWholeFile(file);
        // Holds the time until the end of this lambda, so the delayed writing stays out and the
        // file must still equal what was saved. Afterwards the clock runs on and the writing can
        // follow.
        TestClock clock(CTime::GetCurrentTime().GetTime()); // no timer ticks meanwhile
        Trade(5);
        EXPECT_EQ(hits.size(), 3u);
        EXPECT_EQ(ReadWholeFile(file), armed);
    };
    auto expectSilence = [&] {
        // Trades that would meet the three alerts again if any had been armed: the count must stay
        // 3.
        Trade(5);
        EXPECT_EQ(hits.size(), 3u);
    };
    meetAlerts();
    // The file still calls all three armed at this moment, and reading it must not undo what is
    // known to be met.
    alerts->AlertParamUpdate(); // another program has changed the file
    expectSilence();
    EXPECT_TRUE(world.app.PumpUntil([&] { return ReadWholeFile(file)->find("Active=\"1\"") == std::string::npos; }));
    meetAlerts();
    // Closes before the delayed writing had its time, so what was met must survive the way through
    // Close and Reopen.
    Close();
    Reopen();
    expectSilence();
    // Three alerts met in two rounds; those of the first round are still known after the
    // reopening.
    EXPECT_EQ(alerts->getAlertMgr()->GetTodaysHits().size(), 6u);
}

// The program may end at any moment, and the disk be full for a while.
TEST_F(AlertsTest, NoAlertIsDisarmedBeforeItsHitIsStored)
{
    // Checks one rule after each step: the files never show more disarmed alerts than stored hits.
    // In the other order an end of the program in between would lose a hit for good.
    Begin();
    auto folder = world.config.GetUserDataFolder(), list = folder + "\\AlertList.xml";
    auto countIn = [](const CString& file, std::string_view part) {
        // A file that does not exist yet counts as one without any.
        auto text = ReadWholeFile(file).value_or("");
        int count = 0;
        for (auto place = text.find(part); place != text.npos; place = text.find(part, place + 1))
            ++count;
        return count;
    };
    auto countStored = [&] { return countIn(FormatText("%s\\AlertHist%d.xml", folder, GetAlertDay()), "<Hit "); };
    auto countDisarmed = [&] { return countIn(list, "Active=\"0\""); };
    auto meetOne = [&] {
        // The value follows the number of hits, 1, 2, 3 and so on, so each alert is a new one and
        // yet far below the price.
        Watch(Symbol, { .kind = AlertAtLeast, .priceText = FormatText("%d", std::ssize(hits) + 1) });
        Trade(5);
    };
    constexpr UINT_PTR IdleTimer = 10;
    for (int step = 0; step < 12; ++step) {
        meetOne();
        // Sent by hand, so that the files are looked at right after the manager has handled it,
        // whenever its own timer would come.
        dynamic_cast<CWnd&>(*alerts).SendMessage(WM_TIMER, IdleTimer);
        // Read before the hits are counted: a hit stored between the two readings can only raise
        // the second number and causes no false alarm.
        auto disarmed = countDisarmed();
        ASSERT_LE(disarmed, countStored());
    }
    ASSERT_EQ(hits.size(), 12u);
    EXPECT_TRUE(world.app.PumpUntil([&] { return countDisarmed() == 12; }));

    DeleteFile(list);
    CreateFolder(list); // nothing can be written there
    meetOne();
    EXPECT_FALSE(alerts->Save());
    DeleteFolder(list);
    // The thirteenth could not be written. Once the place is free it must follow by itself,
    // together with the other twelve.
    EXPECT_TRUE(world.app.PumpUntil([&] { return countDisarmed() == 13; }));
}

// The market may open on the other side of a price, or pass it while the program is closed.
TEST_F(AlertsTest, APriceIsReachedByAJumpThatNobodySaw)
{
    // Tests a gap twice: from the reference price to the opening while the program runs, and from
    // one day's last price to the next day while it is closed.
    Begin();
    auto expectJump = [&](double before) {
        auto prices = GetPrices(Symbol);
        ASSERT_FALSE(prices.empty());
        auto [low, high] = std::ranges::minmax(prices);
        std::set<double> expected;
        for (auto& condition : alerts->AlertMap().at(Symbol).conditions) {
            auto limit = std::atof(condition.priceText);
            // Expects each limit between the day's low and high, and those in the gap before it.
            // Coming from 1000 into a range of 1005 to 1010, that is 1000.5 up to 1010; 1000
            // itself was where the price stood and is left out.
            if ((low <= limit && limit <= high) || (before < limit && limit <= low)
                || (high <= limit && limit < before))
                expected.insert(limit);
        }
        // The gap must span at least two steps of the watched prices, or the test would pass
        // without having tried one.
        EXPECT_GE(std::abs(prices.front() - before), 1) << "no jump";
        EXPECT_EQ(GetReached(), expected);
    };
    MoveTo(20260106, 80500); // before the opening there is no price
    // Before the opening the reference price stands in for a last trade.
    auto close = GetValue(Symbol, market::FieldReference);
    WatchPricesAround(Symbol, close, 0.5);
    EXPECT_TRUE(hits.empty());
    Trade(60);
    expectJump(close);

    MoveTo(20260106, 140000);
    hits.clear();
    alerts->AlertMap().clear();
    // Taken at 14:00, so it is the price from which the next day's jump is measured.
    auto last = GetPrices(Symbol).back();
    WatchPricesAround(Symbol, last, 0.5);
    alerts->Save();
    Close();
    MoveTo(20260107, 93000);
    Reopen();
    Trade(1);
    expectJump(last);
}

// Of days that are over only the prices are known, of the first and the present one each trade.
TEST_F(AlertsTest, WhatWasReachedWithoutTheProgramIsToldWithItsDay)
{
    constexpr int First = 20260105, Last = 20260109;
    Begin();
    MoveTo(First, 103000);
    // Also tells by its length how many trades of the first day the user had already seen.
    auto before = GetPrices(Symbol);
    WatchPricesAround(Symbol, before.back(), 5);
    // A copy, since those in the map change once they are met.
    auto conditions = alerts->AlertMap()[Symbol].conditions;
    alerts->Save();
    Close();
    MoveTo(Last, 113000);
    Reopen();
    Trade(1);

    std::set<std::string> expected, told;
    auto& world = Market().TheWorld();
    for (auto& condition : conditions) {
        auto limit = std::atof(condition.priceText), last = before.back();
        bool isMet = false;
        for (int day = market::TradingDayNumber(First); !isMet && day <= market::TradingDayNumber(Last); ++day) {
            auto trading = world.TradingOn(world.universe.Find(Symbol), day);
            // The simulated world knows the whole present day in advance, so that day is cut off
            // at the trades that have been sent.
            auto count = day == market::TradingDayNumber(Last) ? GetPrices(Symbol).size() : trading->trades.size();
            // On the first day it starts behind the trades that came before the alerts were set.
            for (auto trade = day == market::TradingDayNumber(First) ? before.size() : 0; !isMet && trade < count;
                ++trade) {
                auto price = trading->trades[trade].price / 100.0;
                // `last` is carried from day to day, so a limit jumped over at night counts for
                // the first trade of the next morning.
                isMet = price == limit || (last - limit) * (price - limit) < 0;
                last = price;
                if (!isMet)
                    continue;
                int date = market::TradingDate(day), second = trading->trades[trade].millis / 1000;
                // The first day shows date and time, as "01/05 10:31:07", a day between only
                // "01/07", the present day only the time.
                CString shown = date == Last ? "" : FormatText("%02d/%02d", date / 100 % 100, date % 100);
                if (date == First || date == Last)
                    shown += CString(FormatText(
                        "%s%02d:%02d:%02d", date == First ? " " : "", second / 3600, second / 60 % 60, second % 60));
                expected.insert(FormatText("%s %s", condition.Describe(), shown));
            }
        }
    }
    ASSERT_TRUE(FindUnasked());
    auto& rows = dynamic_cast<CListCtrl&>(*FindUnasked()->GetDlgItem(Rows));
    // Rows arrive bit by bit. Waiting for at least the expected number lets surplus ones appear in
    // the comparison too.
    ASSERT_TRUE(this->world.app.PumpUntil([&] { return rows.GetItemCount() >= std::ssize(expected); }));
    for (int row = 0; row < rows.GetItemCount(); ++row)
        told.insert(FormatText("%s %s", rows.GetItemText(row, 2), rows.GetItemText(row, 0)));
    EXPECT_GT(expected.size(), 5u);
    EXPECT_EQ(told, expected);
    EXPECT_LT(hits.size(), told.size()) << "the monitor shows the present day";
}

// Shortly before the opening the exchange shows trial prices. They must neither meet an alert nor
// serve as the price from which a later passing is judged.
TEST_F(AlertsTest, ATrialBeforeTheOpeningIsNoTrade)
{
    constexpr auto Contract = "FITX*1.TF";
    Begin();
    MoveTo(20260106, 82000);
    for (int field : { market::FieldPrice, market::FieldBid, market::FieldVolume })
        Watch(Contract, { .field = field, .kind = AlertAtLeast, .priceText = "1" });
    MoveTo(20260106, 84300);
    // Proves that a trial price is there which would meet the alerts, so that the absence of hits
    // means something.
    ASSERT_GT(GetValue(Contract, market::FieldPrice), 1);
    Watch(Contract, { .priceText = "1" });
    EXPECT_EQ(alerts->AlertMap()[Contract].conditions.back().start.value, market::NoNumber) << "it comes from there";
    Trade(1);
    EXPECT_EQ(hits.size(), 0u);
}

// He sees old prices meanwhile, and may have heard of the new ones.
TEST_F(AlertsTest, AnAlertThatIsSetWhileTheLineIsLostWaitsForLaterTrades)
{
    // Trades that happened while the line was down are delivered after the reconnection. An alert
    // set in between must ignore them and react only to what comes later.
    Begin();
    CStockKey shown;
    ASSERT_TRUE(shown.Setup(Symbol) && shown.UpdateQuote());
    auto seen = shown.UpdateTick(market::SetTrades);
    DataService::Get().Disconnect();
    SetQuotesLive(false);
    Market().Advance(120 * 60'000);
    // Built around the old price that is still shown, so the missed trades run through many of
    // these limits.
    WatchPricesAround(Symbol, GetPrices(Symbol).back(), 0.5);
    EXPECT_EQ(shown.UpdateTick(market::SetTrades), seen);
    DataService::Get().Connect();
    SetQuotesLive(true);
    TakeAll();
    EXPECT_EQ(GetReached(), std::set<double>());

    auto missed = GetPrices(Symbol);
    Trade(60);
    auto prices = GetPrices(Symbol);
    // Begins with the last of the missed trades, because the first new one may pass a limit that
    // lies between the two.
    auto [low, high] = std::ranges::minmax(std::span(prices).subspan(missed.size() - 1));
    auto reached = GetReached();
    ASSERT_GT(reached.size(), 1u);
    EXPECT_GE(*reached.begin(), low);
    EXPECT_LE(*reached.rbegin(), high);
}

// The market's notices may come before the connection, and the clock only with it.
TEST_F(AlertsTest, WhatIsMetWhileTheProgramConnectsIsToldWithItsTime)
{
    // Does not use Begin, because here the alerts must be loaded and armed before there is a
    // connection.
    ASSERT_TRUE(world.Start());
    alerts = GetMgrAlert();
    alerts->getAlertMgr()->SetHitListener([this](AlertHit hit) { hits.push_back(std::move(hit)); });
    Reopen();
    Watch(Symbol, { .kind = AlertAtLeast, .priceText = "1" });
    Trade(1);
    EXPECT_TRUE(hits.empty());
    ASSERT_TRUE(GetMgrRw()->Connect(1, RwBothServers));
    TakeAll();
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0]->triggerDate, GetTradingDate(Symbol));
    // A time of 0 or one from before the opening would mean that the hit was told before the clock
    // was known.
    EXPECT_GT(hits[0]->triggerTime, 90000);
    EXPECT_EQ(alerts->getAlertMgr()->GetTodaysHits().size(), 1u);
}

// Else each program of the user would take those of the others for new ones, and he had them twice.
TEST_F(AlertsTest, WhatTheMarketDoesChangesNoAlertInTheFile)
{
    // Compares the stored text of the alerts that still wait: after two days of trading each
    // attribute must be as it was, also in an entry that holds fewer of them.
    Begin();
    auto file = world.config.GetUserDataFolder() + "\\AlertList.xml";
    auto readWaiting = [&] {
        XmlDocument document;
        EXPECT_TRUE(document.LoadFile(file));
        std::vector<CString> waiting;
        for (auto& alert : document.GetRoot().GetChildren("Alert")) {
            if (alert.GetAttributeInt("Active"))
                waiting.push_back(alert.GetXml());
        }
        return waiting;
    };
    const CString ofEarlierVersion = R"(<Alert Symbol="2317.TW" Field="48" Kind="2" Active="1" Value="5000" Note=""/>)";
    ASSERT_TRUE(WriteWholeFile(file, "<AlertList>" + ofEarlierVersion.Std() + "</AlertList>"));
    alerts->AlertParamUpdate();
    // Neither this price nor the volume below is reached, so both still wait at the end.
    Watch(Symbol, { .priceText = "5000" });
    Watch(Symbol, { .field = market::FieldVolume, .priceText = "99999999" });
    alerts->Save();
    auto before = readWaiting();
    EXPECT_EQ(before.size(), 3u);
    for (int date : { 20260105, 20260106 }) {
        hits.clear();
        MoveTo(date, 110000);
        Watch(Symbol, { .kind = AlertAtLeast, .priceText = "1" });
        Trade(5);
        EXPECT_EQ(hits.size(), 1u);
        // The alert of this day is first stored as waiting. The lists are equal again once it is
        // disarmed in the file.
        EXPECT_TRUE(world.app.PumpUntil([&] { return readWaiting() == before; }));
    }
}

// At the opening volume and change fall back to almost nothing. That drop passes the limits of 90
// and 50 percent of yesterday's volume and must not count as reaching them.
TEST_F(AlertsTest, ADayBeginsWithoutTheVolumeAndChangeOfTheLast)
{
    Begin();
    MoveTo(20260105, 140000);
    auto volume = GetValue(Symbol, market::FieldVolume);
    for (auto part : { 0.9, 0.5 })
        Watch(Symbol, { .field = market::FieldVolume, .priceText = FormatText("%.0f", volume * part) });
    Watch(Symbol, { .field = market::FieldChange, .priceText = "0" });
    MoveTo(20260106, 90100);
    EXPECT_LT(GetValue(Symbol, market::FieldVolume), volume / 2);
    // Lists each unfounded hit with its values instead of only their number.
    for (auto& hit : hits)
        ADD_FAILURE() << hit->message << " at " << hit->totalVol << ", " << hit->price - hit->preClose;
    MoveTo(20260106, 140000);
    // During the day the volume climbs again, and the lower limit must be told exactly if the day
    // came that far.
    EXPECT_EQ(GetReached().contains(std::round(volume / 2)), GetValue(Symbol, market::FieldVolume) >= volume / 2);
}

// Shares abroad, and of an index hundreds of millions: the market counts lots and units of 10,000.
TEST_F(AlertsTest, AVolumeIsComparedAsWindowsShowIt)
{
    Begin();
    CStockKey share;
    ASSERT_TRUE(share.Setup("0700.HK"));
    double lot = share.GetField(market::FieldVolumeUnit);
    ASSERT_GT(lot, 1);
    for (auto [symbol, unit] : { std::pair("0700.HK", lot), { "TSE.TW", 1e-4 } }) {
        // A fifth more than windows show now. With a lot of 100 and 1,000 lots traded, the limit
        // is 120,000 shares; compared with the bare 1,000 it would not be met for a long time.
        auto slightlyMore = GetValue(symbol, market::FieldVolume) * unit * 1.2;
        Watch(symbol,
            { .field = market::FieldVolume, .kind = AlertAtLeast, .priceText = FormatText("%.4f", slightlyMore) });
    }
    Trade(1);
    EXPECT_EQ(hits.size(), 0u);
    Trade(90);
    EXPECT_EQ(hits.size(), 2u);
}

// He sees yesterday's prices until the day has closed.
TEST_F(AlertsTest, AUserWithLateRightsIsToldNothingOfYesterday)
{
    // Changes from late rights to full ones and back. The present prices seen in between must not
    // make the older ones, shown again afterwards, look like a passing.
    constexpr const char* Late = "0700.HK";
    Begin("delayed");
    // Makes sure that this user really sees an earlier day.
    ASSERT_LT(GetTradingDate(Late), 20260105);
    WatchPricesAround(Late, GetPrices(Late).back(), 0.2);
    alerts->Save();
    for (auto* user : { "demo", "delayed" }) {
        ToggleLogin(1);
        world.app.Pump();
        hits.clear();
        LogInWithRights(user);
        Trade(5);
        // Only the late user must hear nothing; the other one may well have reached some of these
        // prices.
        if (user == CString("delayed"))
            EXPECT_EQ(GetReached(), std::set<double>());
    }
}

TEST_F(AlertsTest, ASymbolThatIsListedLaterIsWatched)
{
    Begin();
    auto& world = Market().TheWorld();
    // Looks for an option that is not yet listed when the simulated world begins.
    auto contract = std::ranges::find_if(world.universe.symbols,
        [&](auto& symbol) { return symbol.strike > 0 && world.InstrumentAt(symbol.number).firstDate > 0; });
    contract += 40; // from the lowest strike to one that is traded
    Watch(contract->id.c_str(), { .kind = AlertAtLeast, .priceText = "0.1" });
    int firstDate = world.InstrumentAt(contract->number).firstDate;
    // The day before its listing: the alert is kept for a symbol without quotes, and nothing is
    // told.
    MoveTo(market::TradingDate(market::TradingDayNumber(firstDate) - 1), 140000);
    EXPECT_TRUE(hits.empty());
    Trade(60); // until the evening session has its contracts
    Trade(60);
    EXPECT_EQ(hits.size(), 1u);
}

TEST_F(AlertsTest, AnEmergingStockIsWatchedOnOnceItIsListed)
{
    Begin();
    // At most 0.1 is not met, so the alert is still waiting when the stock gets its new symbol.
    Watch(market::ScriptSymbols::EmergingBefore, { .kind = AlertAtMost, .priceText = "0.1" });
    Trade(60);
    ASSERT_TRUE(alerts->AlertMap().contains(market::ScriptSymbols::ListedLate));
    // The entry must have moved, not been copied: the old symbol is gone from the map.
    EXPECT_EQ(alerts->AlertMap().size(), 1u);
    Watch(market::ScriptSymbols::ListedLate, { .kind = AlertAtLeast, .priceText = "0.1" });
    Trade(5);
    EXPECT_EQ(hits.size(), 1u);

    // Also when that happens under the dialog with his alerts.
    alerts->AlertMap().clear();
    // Put into the map without telling the manager, so the dialog opens with the old symbol and
    // the change falls into the time it is open.
    alerts->AlertMap()[market::ScriptSymbols::EmergingBefore].conditions.push_back(
        { .kind = AlertAtLeast, .priceText = "0.1" });
    ModalUser user;
    user.OnNext([&](CWnd& dialog) {
        alerts->GetNewStockKey();
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    ASSERT_TRUE(CQoAlertMgr::SetupAlert(alerts, {}, world.host.GetWnd()));
    Trade(5);
    EXPECT_EQ(hits.size(), 2u);
}

TEST_F(AlertsTest, AStockThatWentToAnotherBoardIsStillWatched)
{
    Begin();
    auto symbols = Market().Symbols();
    CString present = symbols->At(symbols->OfExchange(market::ExchangeEmerging).back()).id, stored = present;
    // Builds the symbol under which the stock was stored before it moved: the same code with the
    // ending of the other board.
    ASSERT_EQ(stored.Replace(".TE", ".TW"), 1);
    MoveTo(20260105, 93000);
    Watch(stored, { .kind = AlertAtLeast, .priceText = "0.1" });
    MoveTo(20260105, 133000);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0]->symbol, present);
}

TEST_F(AlertsTest, ForAContractThatHasEndedNothingIsToldOfTheNextOneOfItsName)
{
    Begin();
    auto symbols = Market().Symbols();
    CString contract = symbols->At(symbols->Find("FITX*1.TF")).readId;
    Watch(contract, { .kind = AlertAtLeast, .priceText = "0.1" });
    // Looked up anew each time, since reading the file replaces the conditions and a kept
    // reference would dangle.
    auto find = [&]() -> AlertCondition& { return alerts->AlertMap()[contract].conditions.at(0); };
    EXPECT_TRUE(find().active);
    // The date is a number of the form 20260121, so taking off 10000 leads to the same day one
    // year earlier.
    find().start.lastDay -= 10000; // it was set a year ago
    alerts->Save();
    alerts->AlertParamUpdate();
    EXPECT_FALSE(find().active);
    Trade(5);
    EXPECT_TRUE(hits.empty());
}

TEST_F(AlertsTest, TheDialogTellsAnEndedContractFromAWatchedAndAMetOne)
{
    Begin();
    auto symbols = Market().Symbols();
    auto find = [&](const char* month) { return CString(symbols->At(symbols->Find(month)).readId); };
    auto contract = find("FITX*1.TF"), next = find("FITX*2.TF");
    // Of the three alerts the first cannot be met, the second is met at once, and the third waits
    // on the following contract.
    Watch(contract, { .kind = AlertAtMost, .priceText = "1" });
    Watch(contract, { .kind = AlertAtLeast, .priceText = "1" });
    Watch(next, { .kind = AlertAtMost, .priceText = "1" });
    Trade(5);
    auto readStates = [&] {
        std::string states;
        ModalUser user;
        user.OnNext([&](CWnd& dialog) {
            auto& list = dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(Rows));
            for (int row = 0; row < list.GetItemCount(); ++row)
                states += list.GetItemText(row, 2).Std() + " ";
            dialog.SendMessage(WM_COMMAND, IDCANCEL);
        });
        CQoAlertMgr::SetupAlert(alerts, {}, world.host.GetWnd());
        return states;
    };
    EXPECT_EQ(readStates(), "監控中 已觸發 監控中 ");
    // In the afternoon of its last day the contract is over: the waiting alert becomes an ended
    // one, while the met one keeps its state.
    MoveTo(alerts->AlertMap()[contract].conditions[0].start.lastDay, 145500);
    EXPECT_EQ(readStates(), "已到期 已觸發 監控中 ");
    alerts->AlertMap()[next].conditions[0].start.lastDay -= 10000; // it was set a year ago
    // The date was changed behind the manager's back, so it must be told before the dialog shows
    // the new state.
    alerts->GetNewStockKey();
    EXPECT_EQ(readStates(), "已到期 已觸發 已到期 ");
}

TEST_F(AlertsTest, TheOpenWindowOfHitsStaysWhereItStands)
{
    Begin();
    auto isTold = [&](const char* symbol) {
        Watch(symbol, { .kind = AlertAtLeast, .priceText = "1" });
        Trade(5);
        auto countRows = [] {
            auto* rows = FindUnasked() ? FindUnasked()->GetDlgItem(Rows) : nullptr;
            return rows ? dynamic_cast<CListCtrl&>(*rows).GetItemCount() : 0;
        };
        // Equal numbers mean that the window has caught up with everything told so far.
        return world.app.PumpUntil([&] { return countRows() == std::ssize(hits); });
    };
    ASSERT_TRUE(isTold("2330.TW"));
    CXTPWindowRect place(FindUnasked());
    CWnd form;
    // Covers the window of hits exactly, so the point in its middle tells which of the two lies in
    // front after the next hit.
    form.CreateEx(WS_EX_KEEPSCLEAR | WS_EX_TOPMOST, nullptr, "", WS_POPUP | WS_VISIBLE, place, nullptr, 0);
    ASSERT_TRUE(isTold("2317.TW"));
    EXPECT_EQ(CXTPWindowRect(FindUnasked()), place);
    EXPECT_EQ(CWnd::WindowFromPoint(place.CenterPoint()), &form) << "it came in front";
    form.DestroyWindow();
}

// While messages are switched off a hit is still recorded, but without sound or window. Switching
// them on must make up for both, once.
TEST_F(AlertsTest, WhatHappenedInTheSmallModeIsToldOnTheWayBack)
{
    SoundSink sink;
    Begin();
    auto sounds = GetSettingsFolder() + "\\Sound";
    CreateFolder(sounds);
    ASSERT_TRUE(WriteWholeFile(sounds + "\\Alert.wav", "no sound")); // the usual one plays instead
    alerts->SetShowAletMsg(0);
    Watch(Symbol, { .kind = AlertAtLeast, .priceText = "1" });
    Trade(5);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(sink.GetHeardBytes(), 0u);
    EXPECT_EQ(FindUnasked(), nullptr);
    // The second time there is nothing left to tell, so the bytes heard must still be those of one
    // sound.
    for (int time = 0; time < 2; ++time) {
        alerts->SetShowAletMsg(1);
        EXPECT_TRUE(world.app.PumpUntil([&] { return sink.GetHeardBytes() == GetBuiltInSoundBytes(); }));
    }
    EXPECT_NE(FindUnasked(), nullptr);
}
