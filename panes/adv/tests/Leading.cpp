/*
 * Tests the leading indicators from the arithmetic up to the whole pane. Scales and samples are
 * checked as plain values, the chart by what it finds under a point, and the pane by its texts
 * inside a PageWorld, with its settings sheet and a market clock that the test moves. At and
 * Seconds build samples and shorten them, so that an expected minute reads as a list of seconds.
 */
#include "libs/market/Calendar.h"
#include "libs/quotes/RwObj.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/adv/AdvModeData.h"
#include "panes/adv/LeadingChart.h"
#include "panes/adv/LeadingSamples.h"
#include "platform/dlg/sheet.h"
#include "platform/testing/drawn.h"

TEST(LeadingScale, HasRoundNumbersAtItsRows)
{
    // The second case has no range, so four of the smallest steps of 0.01 make up its 0.04. In the
    // last one 202 over two steps gives 101, which is rounded up to 200 and so reaches 400.
    struct {
        double lowest, highest;
        int rows;
        double minimum, maximum;
    } cases[] = {
        { 21034.2, 21178.9, 5, 21000, 21200 },
        { 21034.2, 21034.2, 5, 21034.2, 21034.24 },
        { 0, 37, 3, 0, 40 },
        { 48.2, 51.7, 5, 48, 52 },
        { 99, 301, 3, 0, 400 },
    };
    for (auto& c : cases) {
        auto scale = LeadingScale::Fit(c.lowest, c.highest, c.rows);
        EXPECT_NEAR(scale.minimum, c.minimum, 0.001) << c.lowest;
        EXPECT_NEAR(scale.maximum, c.maximum, 0.001) << c.lowest;
    }
    // The farther value is 40 away, or 1.33 percent, which is rounded up to 2 and gives 60 on
    // either side.
    auto percents = LeadingScale::FitPercents(2990, 3040, 3000, 5);
    EXPECT_DOUBLE_EQ(percents.minimum, 2940);
    EXPECT_DOUBLE_EQ(percents.maximum, 3060);
    EXPECT_EQ(percents.ToY(3000, 10, 11), 10); // no room for a chart
    EXPECT_EQ(LeadingScale::CountRows(30, 14), 0);
    // There is room for eight rows of 14 with 2 between them, and the next lower choice is 5.
    EXPECT_EQ(LeadingScale::CountRows(8 * 16, 14), 5);
}

namespace {

LeadingSamples::Sample At(int hour, int minute, int second, double value = 1)
{
    LeadingSamples::Sample sample { hour * 3600 + minute * 60 + second };
    for (auto& record : sample.records)
        record = { sample.time, { value } };
    return sample;
}

std::string Seconds(const LeadingSamples& samples, int indicator = 3)
{
    std::string text;
    for (auto& record : samples.Get(indicator))
        text += (text.empty() ? "" : " ") + std::to_string(record.time % 60);
    return text;
}

}

TEST(LeadingSamples, KeepTheRunningMinute)
{
    LeadingSamples samples;
    samples.Add(At(9, 0, 56));
    samples.Add(At(9, 0, 58));
    samples.Add(At(9, 0, 58, 2)); // another pane reads the same one
    EXPECT_EQ(Seconds(samples), "56 58");
    EXPECT_EQ(samples.Get(3).back().values[0], 2);
    // The list is not empty here, so the empty text shows that 11 lies beyond the offered
    // indicators.
    EXPECT_EQ(Seconds(samples, 11), "");
    // Just 2 seconds have passed, so it is the new minute and not a gap that drops 56 and 58.
    samples.Add(At(9, 1, 0));
    samples.Add(At(9, 1, 2));
    EXPECT_EQ(Seconds(samples), "0 2");
    // The minute is still the same, but 31 seconds are one more than the longest gap.
    samples.Add(At(9, 1, 33)); // after a gap
    EXPECT_EQ(Seconds(samples), "33");
    // A time that runs backwards is taken for another day.
    samples.Add(At(8, 59, 0)); // of the next day
    EXPECT_EQ(Seconds(samples), "0");
}

TEST(LeadingChart, TellsWhatLiesUnderTheMouse)
{
    TimeAxis axis(std::vector<TradeSection> { { 9 * 3600, 10 * 3600 } }, 0);
    std::vector<LeadingRecord> records;
    for (int minute = 0; minute <= 60; minute += 10)
        records.push_back({ 9 * 3600 + minute * 60, { 20, 80 } });
    LeadingChart chart({ .indicator = LeadingIndicator::Get(3), .records = records, .rowHeight = 14 }, 0, 100);
    chart.Place(0, 602, axis);
    // Record 2 is that of 9:20, a third of the way along the hour and so of the 602 pixels. Its
    // value of 20 lies low, at 80, while the 80 of the other line lies high, near 21.
    auto hits = chart.HitTest({ 202, 80 });
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].value, LeadingRecord::First);
    EXPECT_EQ(hits[0].record, 2);
    ASSERT_EQ(chart.HitTest({ 150, 21 }).size(), 1u); // between two records
    EXPECT_EQ(chart.HitTest({ 150, 21 })[0].value, LeadingRecord::Second);
    EXPECT_TRUE(chart.HitTest({ 202, 50 }).empty());
}

TEST(LeadingPane, TakesAnotherIndicatorFromItsSheet)
{
    PageWorld world;
    ASSERT_TRUE(world.Show({ { { PageWorld::Tab(ModeAdv, "ShowTitle='1' AdvID='6'") } } }));
    auto& pane = *world.Pane();
    EXPECT_EQ(pane.GetTitle(true), "台股上漲下跌比 領先指標");
    EXPECT_TRUE(ShowsText(pane, "家數比"));

    constexpr int Indicators = 1275, Overlap = 1200;
    // These steps are handed over first, because they work on the sheet that the command below
    // opens.
    world.frame.Then([&] {
        auto& sheet = dynamic_cast<CPropertySheet&>(PageWorld::Dialog());
        auto& page = *sheet.GetActivePage();
        EXPECT_FALSE(page.GetDlgItem(Overlap)->IsWindowEnabled());
        // Places count from 0, so this is the ninth item. The message brings no CBN_SELCHANGE, so
        // OnControl does not run, and Write finds the new selection in the list itself.
        page.GetDlgItem(Indicators)->SendMessage(CB_SETCURSEL, 8);
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    EXPECT_TRUE(ShowsText(pane, "台股新高家數"));
    EXPECT_EQ(pane.GetTitle(true), "台股新高家數 領先指標");
    EXPECT_EQ(world.document.GetChangeLevel(), ContentChange);
}

TEST(LeadingPane, ShowsADayUntilTheNextOneOfItsMarket)
{
    PageWorld world;
    RwConnect(RwRealTime);
    auto& market = TestMarket();
    int day = market::TradingDayNumber(market::DateOf(market.Now()));
    auto seek = [&](int number, int time) {
        market.Seek(market::TradingDate(number), time);
        world.app.Pump();
    };
    seek(day, 144900);
    ASSERT_TRUE(world.Show({ { { PageWorld::Tab(ModeAdv, "ShowTitle='1' AdvID='1'") } } }));
    auto& pane = *world.Pane();
    auto getTexts = [&] {
        pane.Invalidate();
        world.app.Pump();
        std::string texts;
        for (auto& drawn : DrawnTexts(pane))
            texts += drawn.text.Std() + " ";
        return texts;
    };
    auto texts = getTexts();
    EXPECT_NE(texts.find("13:30:00"), std::string::npos) << texts;
    // The start of a session for a symbol other than that of the samples must leave the day's
    // texts as they are.
    RwSunrise evening { "FITX*1.TF" };
    pane.SendMessage(WM_RW_NOTIFY, RWS_Sunrise, reinterpret_cast<LPARAM>(&evening));
    EXPECT_EQ(getTexts(), texts);

    seek(day + 1, 80100);
    EXPECT_TRUE(world.app.PumpUntil([&] { return getTexts().find("13:30:00") == std::string::npos; }));
}
