/*
 * Covers the warrant analysis of the quote pane, from the check of typed conditions to the layout
 * of table and chart. The first tests call the calculations directly. The fixture opens a real
 * pane on the demo market, types into its boxes and compares the boxes, the settings and the
 * painted cells. Throughout, "--" in a condition means that the user has set nothing, so the pane
 * goes on using its own value.
 */
#include "panes/quote/warrants/WarrantAnalysis.h"

#include "panes/quote/tests/QuoteWorld.h"
#include "ui/chart/BarChart.h"

TEST(WarrantConditions, RefusesWhatIsOutOfRange)
{
    using enum WarrantInput;
    struct {
        WarrantConditions conditions;
        std::optional<WarrantInput> wrong;
    } cases[] = {
        { { "2330.TW" }, {} },
        { { "2330.TW", "12.5", "--", "720" }, {} },
        { { "2330.TW", "100000" }, Price },
        { { "2330.TW", "12.345678901" }, Price }, // too long
        { { "2330.TW", "" }, Price },
        { { "2330.TW", "50,5" }, Price },
        { { "2330.TW", "--", "0.5" }, Volatility },
        { { "2330.TW", "--", "1000", "721" }, Volatility }, // the first of two
        { { "2330.TW", "--", "--", "721" }, HoldingDays },
        { { "2330.TW", "--", "--", "3.5" }, HoldingDays },
    };
    for (auto& each : cases) {
        auto error = CheckConditions(each.conditions);
        EXPECT_EQ(error ? error->input : std::nullopt, each.wrong) << each.conditions.price;
        // An error need not name a box, and then it would look like no error in the comparison
        // above. This line tells the two apart.
        EXPECT_EQ(error.has_value(), each.wrong.has_value());
    }
    auto missing = CheckConditions({});
    ASSERT_TRUE(missing);
    // Without an underlying symbol there is an error, but none of the three boxes is to blame.
    EXPECT_FALSE(missing->input);
}

TEST(WarrantAssumptions, HoldingDaysShortenTheLife)
{
    auto assumptions = WarrantAssumptions::Of({ "2330.TW", "--", "35.5", "10" });
    EXPECT_EQ(assumptions.price, NoNumber);
    EXPECT_DOUBLE_EQ(assumptions.volatility, 0.355);
    // The 10 holding days come off first: 375 less 10 are 365 days, exactly one year.
    EXPECT_DOUBLE_EQ(assumptions.GetYears(375), 1);
    EXPECT_GT(assumptions.GetYears(10), 0);
    // When fewer days are left than the holding takes, the result does not turn negative. It stays
    // a tiny value, and at exactly 10 days it is still above zero.
    EXPECT_LT(assumptions.GetYears(3), 1e-9);
    EXPECT_EQ(assumptions.GetYears({}), NoNumber);
}

namespace {

struct WarrantPane : testing::Test, QuoteWorld {
    void OpenAnalysis(const CString& underlying)
    {
        // The columns must be set before the pane opens. Field 321 becomes the column with index
        // 3, which a test below reads.
        SetColumns("1,2,48,321");
        Open({ { "ShowType", "2" }, { "BaseSymbol", underlying }, { "ListID", "5," } });
    }
    CWnd& Box(int id) { return *Quotes().GetDescendantWindow(id); }
    void Type(int id, const char* text)
    {
        Box(id).SetWindowText(text);
        Box(id).SetFocus();
        // Enter hands the typed text to the pane, and the box needs the focus first to receive the
        // key.
        user.Key(VK_RETURN);
    }
};

constexpr int PriceBox = 1121, DaysBox = 1123;

}

TEST_F(WarrantPane, ListsTheWarrantsAndFollowsTheConditions)
{
    auto stock = MostTraded(1).front();
    OpenAnalysis(stock);
    auto rows = ScreenRows();
    ASSERT_GT(rows.size(), 10u);
    CString price;
    Box(PriceBox).GetWindowText(price);
    EXPECT_GT(std::atof(price), 0); // the live one
    Type(DaysBox, "5");
    // The price box shows a live price, but entering the days must not store it as if the user had
    // typed it.
    EXPECT_EQ(Settings().GetBasePrice(), "--"); // another day begins with its own

    auto assumed = [&] { return std::atof(CellText(Grid(), 0, 3)); };
    auto before = assumed();
    // A price 30 percent higher is far enough away to change the computed value in the first row.
    auto wanted = FormatText("%.2f", std::atof(price) * 1.3);
    Type(PriceBox, wanted.c_str());
    EXPECT_NE(assumed(), before);
    EXPECT_EQ(Settings().GetBasePrice(), wanted);

    // 800 days is over the limit and brings up a message that blocks Type, so the answer must be
    // queued before it.
    frame.Then([&] { Dialog().SendMessage(WM_COMMAND, IDOK); });
    ReleaseClock();
    Type(DaysBox, "800");
    // After the refusal the cursor is back in the wrong box, while the settings keep the last
    // valid number.
    EXPECT_EQ(CWnd::GetFocus(), &Box(DaysBox));
    EXPECT_EQ(Settings().GetHoldDays(), "5");
}

TEST_F(WarrantPane, AnAddressNamesTheStockOrOneOfItsWarrants)
{
    const CString first = "2330.TW", second = "2317.TW", withoutWarrants = "1218.TW";
    OpenAnalysis(first);
    auto warrant = ScreenRows().front();
    auto& settings = Settings();
    settings.SetBasePrice("600");
    // An address may carry more after a bar, and the part before it decides.
    EXPECT_TRUE(settings.CanShow(warrant + "|1,Mine"));
    EXPECT_FALSE(settings.CanShow("FITX*1.TF"));
    // The same stock, one of its own warrants, a future and an unknown code all leave the
    // underlying alone, and the typed price with it.
    for (auto& sameOrNoStock : { first, warrant, CString("FITX*1.TF"), CString("NOSUCH.TW") }) {
        settings.ApplyParam(sameOrNoStock, FALSE);
        EXPECT_EQ(settings.GetBaseSymbol(), first) << sameOrNoStock;
        EXPECT_EQ(settings.GetBasePrice(), "600") << sameOrNoStock;
    }
    settings.ApplyParam(second, FALSE);
    EXPECT_EQ(settings.GetBaseSymbol(), second);
    // A price typed for one stock means nothing for another, so a new underlying clears it.
    EXPECT_EQ(settings.GetBasePrice(), "--");
    // The warrant belongs to the first stock, and naming it leads back from the second.
    settings.ApplyParam(warrant, FALSE);
    EXPECT_EQ(settings.GetBaseSymbol(), first);
    EXPECT_TRUE(settings.CanShow(withoutWarrants));
    settings.ApplyParam(withoutWarrants, FALSE);
    EXPECT_EQ(settings.GetBaseSymbol(), withoutWarrants);
}

TEST_F(WarrantPane, FollowsTheNextDayOnlyWhereTheUserHasTypedNothing)
{
    auto stock = MostTraded(1).front();
    OpenAnalysis(stock);
    auto read = [&](int id) {
        CString text;
        Box(id).GetWindowText(text);
        return text;
    };
    auto before = read(PriceBox);
    Type(DaysBox, "5");
    // The new day has no trades yet, so the box changes to another price, and later to a live one
    // once trading has moved on. The typed days stay through both.
    Market().NextDay();
    app.Pump();
    auto reference = read(PriceBox);
    EXPECT_NE(reference, before);
    Market().Seek(Market().TradingDate(stock_source::Find(stock), Market().Now()), 93000);
    Advance(5000);
    EXPECT_NE(read(PriceBox), reference);
    EXPECT_EQ(read(DaysBox), "5");

    // Now the price is the user's own, and the next day must not replace it.
    Type(PriceBox, "1234");
    Market().NextDay();
    app.Pump();
    EXPECT_EQ(read(PriceBox), "1234");
}

TEST_F(WarrantPane, ShowsAllConditionsInANarrowCellWithTheLargestFont)
{
    constexpr int Labels[] = { 650, 651, 652, 653 }, Calculate = 1101;
    OpenAnalysis(MostTraded(1).front());
    // The runs pair the largest and a small font with a wide and a narrow cell, and go from one to
    // the next in the same pane, so each layout must also undo the one before.
    for (auto [font, width] : { std::pair(96, 900), { 96, 420 }, { 15, 420 }, { 15, 900 } }) {
        Settings().SetFontSize(font);
        Quotes().MoveWindow(0, 0, width, 600);
        Quotes().Refresh();
        CRect strip;
        Box(PriceBox).GetParent()->GetClientRect(strip);
        std::vector<CRect> places;
        for (int id : { Labels[0], Labels[1], PriceBox, Labels[2], PriceBox + 1, Labels[3], DaysBox, Calculate }) {
            CRect place;
            Box(id).GetWindowRect(place);
            Box(id).GetParent()->ScreenToClient(place);
            // The intersection equals the control only if the control lies wholly inside the
            // strip.
            EXPECT_EQ(place & strip, place) << id << " with font " << font << " in " << width;
            // Comparing with the controls already placed covers each pair once.
            for (auto& other : places)
                EXPECT_TRUE((place & other).IsRectEmpty()) << id << " with font " << font << " in " << width;
            places.push_back(place);
        }
    }
}

TEST(ArrangeWarrantAnalysis, GivesTheTableTwelveRowsAtMost)
{
    const CRect area(0, 20, 400, 1020);
    auto places = ArrangeWarrantAnalysis(area, 50, 260, 20);
    // The strip of 50 ends at 70. Of the 950 pixels below it the table takes its limit of 260, and
    // the chart gets the other 690.
    EXPECT_EQ(places.table, CRect(0, 70, 400, 330));
    EXPECT_EQ(places.chart, CRect(0, 330, 400, 1020));
    // Here only 250 pixels are left, and the table is content with 100 so that the chart keeps
    // 150.
    EXPECT_EQ(ArrangeWarrantAnalysis({ 0, 0, 400, 300 }, 50, 260, 20).table, CRect(0, 50, 400, 150));
    // An area lower than the strip leaves an empty chart, not one with a negative height.
    EXPECT_TRUE(ArrangeWarrantAnalysis({ 0, 0, 400, 30 }, 50, 260, 20).chart.IsRectEmpty());
}
