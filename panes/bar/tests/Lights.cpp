/*
 * Tests the lights from the catalogue up to the pane. The first tests feed made-up minute records
 * through ReadLightValues and check both views; others check shares, the cells of a bar and the
 * stored settings. The last one drives a whole pane by its commands. The fixture sets the resource
 * handle before the body of a test runs, which the names in the catalogue depend on.
 */
#include "libs/market/Fields.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/bar/BarModeData.h"
#include "panes/bar/LightBar.h"
#include "platform/dlg/sheet.h"
#include "platform/testing/drawn.h"

#include <climits>
#include <map>
#include <numeric>

using namespace market;

namespace {

// The texts live in this library, and AfxSetResourceHandle makes it the place where MFC looks for
// resources.
HINSTANCE UseResources()
{
    auto* library = LoadLibrary("qoVersion");
    AfxSetResourceHandle(library);
    return library;
}

class Lights : public testing::Test {
protected:
    // A record for each minute from nine o'clock; `fields` gives the value at the minute.
    static LightRecords Minutes(int count, std::map<int, std::function<int(int)>> fields)
    {
        // The time is made from the index, 9:00 being 32400 seconds; a field that isn't given
        // reads as INT_MIN, like a missing value.
        return { count, [fields = std::move(fields)](int index, int field) {
                    if (field == FieldTime)
                        return 9 * 3600 + index * 60;
                    auto found = fields.find(field);
                    return found == fields.end() ? INT_MIN : found->second(index);
                } };
    }
    // The code has to be a known one, as the result of FindLight is dereferenced unchecked.
    static LightValues Read(int code, const LightRecords& records)
    {
        return ReadLightValues(*FindLight(code)->kind, records);
    }

    HINSTANCE resources = UseResources();
};

}

TEST_F(Lights, HaveNamesAndMarketsByTheirCodes)
{
    struct {
        int code;
        const char *symbol, *name;
    } cases[] = {
        { 1, "TSE.TW", "上市內外盤家數比" },
        { 13, "TSE.TW", "上市漲跌成交比" },
        { 113, "OTC.TW", "上櫃漲跌成交比" },
        { 209, "TSE23.TW", "電子上漲下跌家數比" },
        { 309, "TSE28.TW", "金融漲跌成交比" },
        { 401, "TW50.TW", "台指50內外盤家數比" },
        { 601, "FqEI.TE", "興櫃委買委賣張數比" },
        { 605, "FqEI.TE", "興櫃漲跌成交比" },
    };
    for (auto& c : cases) {
        auto* light = FindLight(c.code);
        ASSERT_TRUE(light) << c.code;
        EXPECT_STREQ(light->symbol, c.symbol);
        EXPECT_EQ(light->name, c.name);
    }
    // Apart from 0 and 500 these lie just behind the last code of each market: the third has 11
    // lights, 201 to 211, so 212 means nothing.
    for (int code : { 0, 14, 114, 212, 310, 410, 500, 606 })
        EXPECT_FALSE(FindLight(code)) << code;
}

TEST_F(Lights, CompareWithAQuarterOfAnHourAgo)
{
    auto rising = [](int index) { return 100 + index; };
    auto falling = [](int index) { return 300 - index; };
    // The newest index is 30 and the one a quarter of an hour before is 15: 300 - 30 = 270 and 100
    // + 30 = 130 now, 285 and 115 then.
    auto now = Read(1, Minutes(31, { { FieldInnerIssues, falling }, { FieldOuterIssues, rising } }));
    EXPECT_EQ(now.main, (LightParts { 270, 130 }));
    EXPECT_EQ(now.other, (LightParts { 285, 115 }));
    EXPECT_EQ(now.time, 9 * 3600 + 30 * 60);

    // A young day is compared with its first record that says anything.
    auto late = [](int index) { return index < 3 ? INT_MIN : index; };
    // Nine minutes hold no record old enough, so the search starts at index 0 and passes three
    // records without values before it stops at index 3.
    auto young = Read(1, Minutes(10, { { FieldInnerIssues, late }, { FieldOuterIssues, late } }));
    EXPECT_EQ(young.other, (LightParts { 3, 3 }));
    EXPECT_EQ(Read(1, Minutes(0, {})).main, LightParts {});
}

TEST_F(Lights, ShowTheLastQuarterOfAnHourBesideTheDay)
{
    auto sum = [](int each) { return [each](int index) { return (index + 1) * each; }; };
    // The totals grow by 2 and 5 a minute: 31 * 2 = 62 and 31 * 5 = 155 for the day, less 16 * 2
    // and 16 * 5 at index 15, which leaves 30 and 75.
    auto lots = Read(3, Minutes(31, { { FieldTotalAskVolume, sum(2) }, { FieldTotalBidVolume, sum(5) } }));
    EXPECT_EQ(lots.main, (LightParts { 62, 155 }));
    EXPECT_EQ(lots.other, (LightParts { 30, 75 }));

    // The average of the new orders; without any, that of the day.
    auto averages = Read(4,
        Minutes(31,
            { { FieldAverageAskSize, [](int) { return 777; } }, { FieldAverageBidSize, [](int) { return 888; } },
                { FieldTotalAskVolume, sum(6) }, { FieldTotalAskOrders, sum(2) },
                { FieldTotalBidVolume, [](int) { return 9; } }, { FieldTotalBidOrders, [](int) { return 3; } } }));
    EXPECT_EQ(averages.main, (LightParts { 777, 888 }));
    // Asks had 6 * 15 = 90 lots in 2 * 15 = 30 new orders, so 300 hundredths. The bid totals stand
    // still, so their window has no orders and the day's 888 is used.
    EXPECT_EQ(averages.other, (LightParts { 300, 888 }));

    // Up by one, down by one, unchanged, and so on.
    auto ticks = Read(13,
        Minutes(31, { { FieldPrice, [](int index) { return index % 3 == 1 ? 101 : 100; } }, { FieldLastVolume, [](int) {
                                                                                                 return 4;
                                                                                             } } }));
    // The price rises at 1, 4, up to 28 and falls at 2, 5, up to 29: ten steps each way with 4
    // lots each. From index 15 on there are five each way.
    EXPECT_EQ(ticks.main, (LightParts { 40, 40 }));
    EXPECT_EQ(ticks.other, (LightParts { 20, 20 }));
}

TEST_F(Lights, SplitUpAndDownFromTheirLimits)
{
    auto constant = [](int value) { return [value](int) { return value; }; };
    auto states = Read(11,
        Minutes(1,
            { { FieldDownLimitIssues, constant(3) }, { FieldDownIssues, constant(203) },
                { FieldUnchangedIssues, constant(100) }, { FieldUpIssues, constant(700) },
                { FieldUpLimitIssues, constant(10) } }));
    // The limits are taken out of their totals: 203 - 3 = 200 and 700 - 10 = 690.
    EXPECT_EQ(states.main, (LightParts { 3, 200, 100, 690, 10 }));
    auto tip = GetLightTip(*FindLight(11), states);
    // The tip adds the limits back in, so it says 203 down and 700 up again.
    EXPECT_GE(tip.Find("跌停:3　下跌:203　平盤:100　上漲:700　漲停:10"), 0) << tip;
}

TEST(LightShares, AddUpWhateverIsRounded)
{
    // The last pair is so uneven that the left share, 0.01, is cut to 0 and the right one gets all
    // 10000.
    for (LightParts parts : std::initializer_list<LightParts> { { 1, 2 }, { 7, 0 }, { 1, 999999 } }) {
        auto shares = CalcLightShares(parts, false);
        EXPECT_EQ(shares[0] + shares[1], 10000);
    }
    // The first case rounds to 9999 and needs the correction; the last has nothing but issues at
    // their limits, so each outer share equals the one that contains it.
    for (LightParts parts :
        std::initializer_list<LightParts> { { 0, 1, 1, 1, 0 }, { 3, 200, 100, 690, 10 }, { 1, 0, 0, 0, 6 } }) {
        auto shares = CalcLightShares(parts, true);
        EXPECT_EQ(shares[1] + shares[2] + shares[3], 10000);
        EXPECT_LE(shares[0], shares[1]);
        EXPECT_LE(shares[4], shares[3]);
    }
    EXPECT_EQ(CalcLightShares({}, true), (std::array<int, 5> {}));
}

TEST_F(Lights, FillTheirBarWithoutGaps)
{
    CRect bar(10, 10, 212, 30);
    auto& kind = *FindLight(11)->kind;
    auto cells = PlaceLightCells(kind, { .main { 3, 200, 100, 690, 10 }, .other { 0, 1, 0, 1, 0 } }, bar);
    // 3 of 1003 issues are 30 hundredths of a percent, about 0.6 of a pixel on a bar some 200
    // wide.
    ASSERT_EQ(cells.size(), 2u + 5u - 1u); // the lower limit is too thin to be seen
    // The loop starts at the fourth cell because the first two belong to the other view; from the
    // third on, each cell must begin where the one before ends.
    for (std::size_t index = 3; index < cells.size(); ++index)
        EXPECT_EQ(cells[index].rect.left, cells[index - 1].rect.right);
    EXPECT_EQ(cells.back().rect.right, 211);
}

TEST_F(Lights, KeepOneShown)
{
    CBarModeData settings;
    // 500 is no light, and 7 is one but isn't among the chosen; neither may survive in what is
    // shown.
    settings.BarID = { 1, 500, 3, 101 };
    settings.Select = { 101, 7 };
    settings.Normalize();
    EXPECT_EQ(settings.BarID, (std::vector { 1, 3, 101 }));
    EXPECT_EQ(settings.GetShownLights(), std::vector { 101 });
    settings.ToggleLight(101);
    // Switching off the only light that is shown has no effect.
    EXPECT_EQ(settings.GetShownLights(), std::vector { 101 });
    settings.ToggleLight(1);
    // The order is that of BarID, not that in which the lights were switched on.
    EXPECT_EQ(settings.GetShownLights(), (std::vector { 1, 101 }));
}

TEST(LightsPane, ShowsWhatItsMenuTicksAndMarksThePage)
{
    PageWorld world;
    // Three lights are chosen but only the first two ticked, so 101 must be missing until the menu
    // command shows it.
    ASSERT_TRUE(world.Show({ { { PageWorld::Tab(ModeBar, "ShowTitle='1' BarID='1,3,101' Select='1,3'") } } }));
    auto& pane = *world.Pane();
    EXPECT_TRUE(ShowsText(pane, "上市內外盤家數比"));
    EXPECT_TRUE(ShowsText(pane, "外"));
    EXPECT_FALSE(ShowsText(pane, "上櫃內外盤家數比"));

    constexpr UINT ToggleThirdLight = 8214;
    pane.SendMessage(WM_COMMAND, ToggleThirdLight);
    EXPECT_TRUE(ShowsText(pane, "上櫃內外盤家數比"));
    EXPECT_EQ(world.document.GetChangeLevel(), ContentChange);
    pane.SendMessage(WM_COMMAND, CmdShowTitle);
    EXPECT_FALSE(ShowsText(pane, "上市內外盤家數比"));

    constexpr int AddButton = 1101;
    // Queued before the command is sent, because SendMessage returns only when the command has
    // been handled.
    world.frame.Then([&] {
        auto& sheet = dynamic_cast<CPropertySheet&>(PageWorld::Dialog());
        sheet.GetActivePage()->GetDlgItem(AddButton)->SendMessage(BM_CLICK); // chooses the next one that is offered
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    // Light 1 is already chosen, so the next one offered in the first market is 2; it goes to the
    // end of the list.
    EXPECT_EQ(dynamic_cast<CBarModeData*>(pane.GetModeData(ModeBar))->BarID, (std::vector { 1, 3, 101, 2 }));
}
