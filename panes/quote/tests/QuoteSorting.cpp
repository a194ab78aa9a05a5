/*
 * Checks how quote rows are sorted, how a saved or shared order is applied, which number a field
 * is sorted by and how wide a column must be. The row tests work on six symbols in three sections
 * with keys set by hand. The sort numbers come from the demo market through a key pool, and the
 * widths from invented fonts, so that expected values can be worked out on paper.
 */
#include "services/tests/World.h"

#include "libs/quotes/StockKeyPool.h"
#include "panes/quote/QuoteColumnMeter.h"
#include "panes/quote/QuoteRowTable.h"
#include "panes/quote/QuoteSorting.h"
#include "platform/text/mbcs.h"
#include "ui/quote/QuoteFields.h"

namespace {

constexpr int Name = 2, Price = 48;

// a b | c d e | f, with keys for both kinds of fields.
CQuoteRowTable MakeRows()
{
    CQuoteRowTable table;
    table.Build({ "a", "b", "c", "d", "e", "f" }, { { 2, "|" }, { 6, "|" } });
    std::pair<double, const char*> keys[]
        = { { 1, "b" }, { 2, "A" }, { 5, "一" }, { NoNumber, "--" }, { 5, "C" }, { -3, "臺" } };
    for (auto& row : table.GetEntries()) {
        // Headings have a listIndex of 100000 and more, far beyond the six keys, so they must be
        // skipped.
        if (row.IsSymbol())
            std::tie(row.sortKey, row.text) = keys[row.listIndex];
    }
    return table;
}

CString OrderOf(const CQuoteRowTable& table)
{
    CString order;
    for (auto& row : table.GetEntries())
        order += row.IsSymbol() ? row.code : row.text;
    return order;
}

}

// c and e both have 5 and keep their list order in either direction. d has no number and counts as
// the lowest: last when descending, first when ascending. By name, case does not matter, so A, b
// and C follow each other.
TEST(SortSections, KeepsHeadingsAndTheOrderOfEquals)
{
    struct {
        QuoteSort sort;
        bool bySection;
        const char* order;
    } cases[] = {
        { { Price, QuoteSort::Descending }, true, "ba|ced|f" },
        { { Price, QuoteSort::Ascending }, true, "ab|dce|f" },
        { { Price, QuoteSort::Descending }, false, "cebafd||" },
        { { Name, QuoteSort::Ascending }, false, "dbaecf||" },
    };
    for (auto& c : cases) {
        auto table = MakeRows();
        // Without sections the headings move behind all symbols, which leaves a single run of six
        // to sort.
        table.RestoreListOrder(c.bySection);
        SortSections(table.GetEntries(), c.sort);
        EXPECT_EQ(OrderOf(table), c.order);
    }
}

TEST(ApplySavedOrder, RefusesWhatWouldLoseOrDoubleARow)
{
    auto table = MakeRows();
    // An empty order, one that is too short, one that names row 0 twice and one with a number far
    // outside the table. The last would be negative if it were taken as an int.
    std::vector<UINT> damaged[] = { {}, { 1, 0, 2 }, { 0, 0, 2, 3, 4, 5, 6, 7 }, { 0, 1, 2, 3, 4, 5, 6, 4000000000 } };
    for (auto& positions : damaged)
        EXPECT_FALSE(ApplySavedOrder(table.GetEntries(), positions));
    // A refused order must leave the rows untouched, not half moved.
    EXPECT_EQ(OrderOf(table), "ab|cde|f");
    for (int time = 0; time < 2; ++time) { // whatever the order was before
        // Each number names the row of the list that comes to this place: 5 in fourth place brings
        // e there. The numbers refer to the list and not to the present order. Otherwise the
        // second round would give ab|dec|f.
        EXPECT_TRUE(ApplySavedOrder(table.GetEntries(), { 1, 0, 2, 5, 3, 4, 6, 7 }));
        EXPECT_EQ(OrderOf(table), "ba|ecd|f");
    }
}

TEST(SharedQuoteOrder, IsReadAsThePageHandsItOn)
{
    SharedQuoteOrder order { "030000.TW", 20, { Price, QuoteSort::Ascending }, { 1, 0 } };
    // The symbols are not part of the order but are given when it is written. Reading takes only
    // the middle part, without the SortColumn prefix and the IDs.
    EXPECT_EQ(order.Write("b,a"), "SortColumn:sort:030000.TW,20,48,2;Idxs:1,0-IDs:b,a");
    auto read = SharedQuoteOrder::Read("sort:030000.TW,20,48,2;Idxs:1,0");
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Write("b,a"), order.Write("b,a"));
    // Refused are an empty text, one without indexes, one with the unknown direction 7 and one
    // without its numbers.
    for (auto* text : { "", "sort:a,0,48,1", "sort:a,0,48,7;Idxs:0", "sort:a;Idxs:0" })
        EXPECT_FALSE(SharedQuoteOrder::Read(text)) << text;
}

TEST(GetSortNumber, ComparesAcrossMarkets)
{
    World world;
    ASSERT_TRUE(world.Start());
    CStockkeyPoolMgr pool;
    // The key is added to the pool before it is fetched, so a symbol can be asked for at its first
    // use.
    auto find = [&](const CString& id) { return pool.AddPoolStockKey(id), pool.GetPoolStockKey(id); };
    struct {
        const char* id;
        int field;
        double number;
    } cases[] = {
        { "2330.TW", 48, 966 },
        { "0700.HK", 48, 411.6 }, // two decimals and three
        { "2330.TW", 78, -2 },
        { "2330.TW", 161, -0.21 },
        { "2330.TW", 47, 35998 },
        { "2330.TW", 52, 7'021'000 },
        { "0700.HK", 163, 7'600'000 },
        { "HSI.HK", 52, 24'692'200'000 }, // money, in units of 10,000
        { "6700.TE", 101, 1900 }, // shares
        { "FITX*1.TF", 66, 23.27 },
        { "030000.TW", 269, -200 },
        { "030000.TW", 213, -11.38 },
        { "030000.TW", 151, 1.31 },
        { "1819.TW", 52, NoNumber },
        { "1819.TW", 158, NoNumber },
        { "1819.TW", 253, NoNumber },
        { "HSI.HK", 80, NoNumber },
        { "TSE01.TW", 159, 8900 },
    };
    for (auto& c : cases)
        EXPECT_NEAR(GetSortNumber(*find(c.id), c.field, find("2330.TW"), {}, find), c.number, 1e-6)
            << c.id << " " << c.field;

    auto share = GetComponentVolumeRatio(*find("2330.TW"), find);
    EXPECT_TRUE(share > 0 && share < 1'000'000) << share;
    // When the component stocks cannot be found there is no ratio, and INT_MIN says so.
    EXPECT_EQ(GetComponentVolumeRatio(*find("2330.TW"), [](auto&) { return nullptr; }), INT_MIN);
}

TEST(QuoteColumnMeter, LeavesRoomForWhatIsDrawnBesideTheText)
{
    // Every byte counts 10 pixels in the text font and 8 in the digit font, so results do not
    // depend on installed fonts.
    auto inTextFont = [](const CString& text) { return 10 * MbLen(text); };
    auto inDigitFont = [](const CString& text) { return 8 * MbLen(text); };
    // The second meter has both kinds of marks switched off. For fields 48, 78 and 863 that saves
    // 12 pixels, as in 44 against 32.
    QuoteColumnMeter meter(inTextFont, inDigitFont, {}), plain(inTextFont, inDigitFont, { false, false });
    struct {
        int field;
        const char* text;
        int width, withoutMarks;
    } cases[] = {
        { 13, "1234", 44, 44 },
        { 38, "12", 36, 36 },
        { 38, "-2", 28, 28 },
        { 47, "--", 80, 80 },
        { 48, "966", 44, 32 },
        { 78, "2.00", 60, 48 },
        { 79, "1.25", 42, 42 },
        { 863, "2.00", 60, 48 }, // odd lots have the same marks
        { 864, "1.25", 42, 42 },
        { 2, "名字很長很長的商品", 168, 168 },
        { 2, "臺指01買權22400", 198, 198 }, // the strike is all that it has of its own
        { 155, "全名", 52, 52 },
    };
    for (auto& c : cases) {
        EXPECT_EQ(meter.MeasureCell(c.field, c.text), c.width) << c.field;
        EXPECT_EQ(plain.MeasureCell(c.field, c.text), c.withoutMarks) << c.field;
    }
    // The difference of the two widths cancels the text and its margins and leaves the 20 pixels
    // that the flag adds.
    EXPECT_EQ(meter.MeasureTitle(48, "成交", true) - meter.MeasureTitle(48, "成交", false), 20);
}
