#include "alerts/signal/SignalUIDataManager.h"

#include "alerts/signal/pane/SignalCells.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "services/tests/World.h"
#include "util/NumberTexts.h"

namespace {

constexpr int AboveLastHigh = 3, UpLimitOpened = 5, LargeTrade = 134;

CString AlertID(int number)
{
    return FormatText("AL%06d.TW", number);
}

class SignalDataTest : public testing::Test, protected ISignalUI {
protected:
    SignalDataTest()
    {
        EXPECT_TRUE(world.Start());
        RwConnect(RwRealTime);
        // It is a member of the pane, which outlives it.
        signals.SetSignalUI(std::shared_ptr<ISignalUI>(static_cast<ISignalUI*>(this), [](auto*) { }));
    }
    void TearDown() override { signals.Shutdown(); } // while it can still be called

    void DoSunrise() override { }
    void OnHistoryLoaded(const CString&) override { }
    void OnNewSignals() override { }
    void OnReload() override { ++reloads; }

    static market::DemoMarket& Market() { return TestMarket(); }
    // Those that the market has had by now.
    static int CountHits(int alert, const std::function<bool(const market::Signal&)>& test = {})
    {
        auto number = Market().Symbols()->Find(AlertID(alert).GetString());
        auto hits = Market().Signals(number, Market().TheWorld().options.date, Market().Now());
        return static_cast<int>(test ? std::ranges::count_if(hits, test) : std::ssize(hits));
    }
    testing::AssertionResult Shows(int count)
    {
        if (world.app.PumpUntil([&] { return signals.GetShownCount() == count; }, 20000))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << signals.GetShownCount() << " in place of " << count;
    }

    World world;
    std::atomic<int> reloads = 0;
    CSignalUIDataManager signals;
};

}

TEST_F(SignalDataTest, ATabForEachAlertAndOneForAllGrowWithTheDay)
{
    signals.SetModeData({ .AlertID = { AlertID(AboveLastHigh), AlertID(UpLimitOpened) } });
    EXPECT_EQ(signals.GetTabTitle(0), "全部條件");
    EXPECT_EQ(signals.GetTabTitle(2), "漲停打開(台灣)");
    EXPECT_EQ(signals.GetTabTitle(3), "");
    EXPECT_TRUE(Shows(CountHits(AboveLastHigh) + CountHits(UpLimitOpened)));
    Market().Advance(7'200'000);
    EXPECT_TRUE(Shows(CountHits(AboveLastHigh) + CountHits(UpLimitOpened)));
    signals.SelectTab(2);
    EXPECT_TRUE(Shows(CountHits(UpLimitOpened)));

    // The ticker goes round the newest ones.
    auto newest = signals.NextMarqueeItem();
    ASSERT_TRUE(newest);
    for (int i = 1; i < 50; ++i)
        EXPECT_LE(signals.NextMarqueeItem()->time, newest->time);
    EXPECT_EQ(signals.NextMarqueeItem(), newest);

    signals.Reload();
    EXPECT_TRUE(world.app.PumpUntil([&] { return reloads == 1; }, 20000));
    EXPECT_TRUE(Shows(CountHits(UpLimitOpened)));
    Market().NextDay();
    EXPECT_TRUE(Shows(0));
}

TEST_F(SignalDataTest, ADayThatEndedBehindAnotherPageIsGone)
{
    SignalSettings settings { .AlertID = { AlertID(AboveLastHigh) } };
    CSignalUIDataManager other; // for which the service goes on
    other.SetSignalUI(nullptr);
    other.SetModeData(settings);
    signals.SetModeData(settings);
    EXPECT_TRUE(Shows(CountHits(AboveLastHigh)));
    signals.SetActive(false);
    Market().NextDay();
    EXPECT_TRUE(world.app.PumpUntil([&] { return other.GetShownCount() == 0; }, 20000));
    signals.SetActive(true);
    EXPECT_TRUE(Shows(0));
}

TEST_F(SignalDataTest, FiltersKeepWhatTheUserWants)
{
    auto isListed = [](auto& signal) { return Market().Symbols()->At(signal.symbol).board == 'T'; };
    SignalSettings settings { .AlertID = { AlertID(AboveLastHigh) } };
    settings.FilterByExch = 1;
    settings.ExchID = { 1 };
    settings.OTC = 0;
    signals.SetModeData(settings);
    EXPECT_TRUE(Shows(CountHits(AboveLastHigh, isListed)));

    constexpr int HundredDollars = 10000;
    settings.price[SignalSettings::Taiwan] = { 1, HundredDollars };
    signals.SetModeData(settings);
    EXPECT_TRUE(Shows(CountHits(
        AboveLastHigh, [&](auto& signal) { return isListed(signal) && signal.values[0] >= HundredDollars; })));

    constexpr int ManyLots = 5000, AverageVolume = 178;
    settings = { .AlertID = { AlertID(AboveLastHigh) } };
    settings.averageVolume[SignalSettings::Taiwan] = { 1, ManyLots };
    signals.SetModeData(settings);
    auto isTraded = [&](auto& signal) {
        CString lots;
        CStaticKey().GetExtAttrField(Market().Symbols()->At(signal.symbol).id.c_str(), AverageVolume, "V1", lots);
        return std::atoi(lots) >= ManyLots;
    };
    EXPECT_GT(CountHits(AboveLastHigh, isTraded), 0);
    EXPECT_TRUE(Shows(CountHits(AboveLastHigh, isTraded)));

    settings = { .AlertID = { AlertID(LargeTrade) }, .Condition = { { 1, 0, 1, { 120 } } } };
    signals.SetModeData(settings);
    EXPECT_EQ(signals.GetTabTitle(1), "單量大於120張(台灣)");
    EXPECT_TRUE(Shows(CountHits(LargeTrade, [](auto& signal) { return signal.values[1] > 120; })));

    ASSERT_TRUE(signals.GetShownItem(0));
    auto stock = signals.GetShownItem(0)->symbol;
    settings.SymbolList = 1;
    settings.WatchListID = CListID(ListExplicit, stock);
    signals.SetModeData(settings);
    EXPECT_TRUE(Shows(CountHits(LargeTrade, [&](auto& signal) {
        return signal.values[1] > 120 && stock == Market().Symbols()->At(signal.symbol).id.c_str();
    })));
}

TEST_F(SignalDataTest, ChineseStocksHaveThePricesAndVolumesOfTheirQuotes)
{
    constexpr int TwentyYuan = 2000;
    SignalSettings settings { .AlertID = { "AL000003.SH" } };
    settings.price[SignalSettings::ShanghaiA] = { 1, TwentyYuan };
    Market().Advance(7'200'000);
    signals.SetModeData(settings);
    auto symbols = Market().Symbols();
    auto hits = Market().Signals(symbols->Find("AL000003.SH"), Market().TheWorld().options.date, Market().Now());
    EXPECT_TRUE(Shows(static_cast<int>(std::ranges::count_if(
        hits, [&](auto& hit) { return hit.values[0] >= TwentyYuan || symbols->At(hit.symbol).board != 'A'; }))));

    auto item = signals.GetShownItem(0);
    ASSERT_TRUE(item);
    CStockKey key;
    CString volume;
    ASSERT_TRUE(key.Setup(item->symbol));
    FormatFieldVolumeText(&key, volume, item->totalVolume, market::FieldVolume);
    EXPECT_EQ(FormatSignalCell(*item, SignalTotalVolume).text, volume);
}

TEST_F(SignalDataTest, SharesOfHongKongPassWithoutItsWarrants)
{
    SignalSettings settings { .AlertID = { "AL000003.HK" } };
    settings.FilterByExch = 1;
    settings.ExchID = { market::ExchangeHongKong };
    settings.HKSTOCK = 1;
    Market().Advance(7'200'000);
    signals.SetModeData(settings);
    auto symbols = Market().Symbols();
    auto hits = Market().Signals(symbols->Find("AL000003.HK"), Market().TheWorld().options.date, Market().Now());
    auto shares = std::ranges::count_if(
        hits, [&](auto& hit) { return symbols->At(hit.symbol).subType == market::SubTypeHongKongShare; });
    EXPECT_GT(shares, 0);
    EXPECT_TRUE(Shows(static_cast<int>(shares)));
}
