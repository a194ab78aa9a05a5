/*
 * Tests the tabs that list products related to a symbol: which rows are kept live, how sorting by
 * header works and is remembered, and how columns share the width. The fixture runs the tabs in a
 * simulated market that starts at a fixed time, and clicks headers as a user would. Expected
 * prices are read through separate keys or from the market itself, so the grid is compared with
 * the quotes and not with its own state.
 */
#include "libs/market/Exchanges.h"
#include "panes/tick/children/ProductLists.h"
#include "panes/tick/tests/TickWorld.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/TextLists.h"

using namespace market;

TEST(GetLiveRows, CoversThePagesAroundTheView)
{
    // The expected range starts one page above the view and covers three pages, but at least 20
    // rows: 8 rows per page at row 50 give 42 to 66, and 5 rows give 45 to 65. Near the end it
    // moves back as a whole, to 20 to 50 instead of 30 to 50, and a short list limits it to its
    // own rows.
    struct {
        int count, pageRows, topRow;
        RowRange rows;
    } cases[] = {
        { 50, 5, 0, { 0, 20 } },
        { 50, 10, 0, { 0, 30 } },
        { 50, 10, 20, { 10, 40 } },
        { 50, 10, 40, { 20, 50 } },
        { 100, 5, 50, { 45, 65 } },
        { 100, 8, 50, { 42, 66 } },
        { 3, 10, 0, { 0, 3 } },
        { 0, 10, 0, { 0, 0 } },
    };
    for (auto& each : cases)
        EXPECT_EQ(GetLiveRows(each.count, each.pageRows, each.topRow), each.rows)
            << each.pageRows << ", " << each.topRow;
}

namespace {

struct Products : testing::Test, TickWorld {
    Products() { Seek(100000); }

    // Every call builds a new tab, so a second call shows what the page has remembered, not what
    // the earlier grid held.
    CTickGrid& ShowRelated()
    {
        auto list = std::make_unique<CTickDerivedWnd>();
        list->SetChildType(ChildRelated);
        return static_cast<CTickDerivedWnd&>(ShowChild(std::move(list), "2330.TW", { 700, 200 })).GetGrid();
    }

    static bool IsColumnShown(CTickGrid& grid, int column)
    {
        GridColumn info;
        return grid.GetColumnInfo(column, info) && info.width > 0;
    }
    static std::vector<double> GetPrices(CTickGrid& grid)
    {
        std::vector<double> prices;
        // Prices come back in the grid's row order, so a check for sortedness of the result is a
        // check of the rows.
        for (auto& symbol : SplitText(grid.GetRowOrder(), ',')) {
            CStockKey key;
            CString text;
            key.Setup(symbol);
            key.UpdateQuote();
            key.GetFieldString(FieldPrice, text);
            prices.push_back(std::atof(text));
        }
        return prices;
    }
    void ClickHeader(CTickGrid& grid, int column)
    {
        user.Click(grid, grid.GetColumnRect(column).CenterPoint());
        app.Pump();
    }

    TestUser user { app };
};

}

TEST_F(Products, AListFollowsSymbolMarketAndHeader)
{
    auto& list = ShowChild<CTickDerivedWnd>("2330.TW", { 700, 200 });
    auto& grid = list.GetGrid();
    // Without more rows than fit, the page-down key below could not move the top row.
    ASSERT_GT(grid.GetRowCount(), grid.GetVisibleRowCount());
    auto listed = grid.GetRowOrder();
    Advance(5000);
    ExpectUpToDate("live quotes");
    SavePictureOf(list, "related");

    constexpr int PriceColumn = 2;
    ClickHeader(grid, PriceColumn);
    // The first click on a header sorts descending, the second ascending.
    auto prices = GetPrices(grid);
    EXPECT_TRUE(std::ranges::is_sorted(prices, std::greater()));
    EXPECT_EQ(host.changeLevel, 1);
    ClickHeader(grid, PriceColumn);
    EXPECT_TRUE(std::ranges::is_sorted(GetPrices(grid)));

    list.SendMessage(WM_KEYDOWN, VK_NEXT);
    Advance(500);
    EXPECT_GT(grid.GetTopRow(), 0);
    EXPECT_EQ(host.asked.back(), "link " + grid.GetSelectedSymbol());
    ExpectUpToDate("after scrolling");
    int topRow = grid.GetTopRow();
    // A group change may not throw the user back to the top of the list.
    RwGroupChange regrouped {};
    host.SendMessage(WM_RW_NOTIFY, RWS_GroupChange, reinterpret_cast<LPARAM>(&regrouped));
    EXPECT_EQ(grid.GetTopRow(), topRow);

    // Another symbol starts over, with the first row on top and no sort mark, whereas a new tab
    // for the same symbol keeps its order.
    SetSymbol("2317.TW");
    EXPECT_EQ(grid.GetTopRow(), 0);
    EXPECT_NE(grid.GetRowOrder(), listed);
    EXPECT_EQ(grid.GetSort().mark, SortMarkNone);
}

TEST_F(Products, ASortedListShowsThePricesOfWhatHasComeIntoIt)
{
    // Replaces the search for products by a single one that the test can exchange while the list
    // is open.
    struct Related : CTickDerivedWnd {
        std::vector<CString> FindProducts(CStockKey&) const override { return { product }; }
        CString product = "2330.TW";
    };
    auto& list = ShowChild<Related>("2330.TW", { 700, 200 });
    ClickHeader(list.GetGrid(), 1);
    // Exchanged after the click, so the new product enters a list that is already sorted; the
    // exchange notification is what prompts the list to look again.
    list.product = "2317.TW";
    std::int16_t exchange = ExchangeTaiwan;
    host.SendMessage(WM_RW_NOTIFY, RWS_ExchChange, reinterpret_cast<LPARAM>(&exchange));
    CStockKey key;
    CString price;
    ASSERT_TRUE(key.Setup(list.product));
    key.UpdateQuote();
    key.GetFieldString(FieldPrice, price);
    EXPECT_TRUE(ShowsText(list.GetGrid(), price)) << price;
}

TEST_F(Products, ThePageKeepsTheOrder)
{
    constexpr int PriceColumn = 2;
    ClickHeader(ShowRelated(), PriceColumn);
    // This is a second tab, so its order can only come from what the page has stored.
    auto& grid = ShowRelated();
    Advance(1000);
    EXPECT_EQ(grid.GetSort().column, PriceColumn);
    EXPECT_TRUE(std::ranges::is_sorted(GetPrices(grid), std::greater()));
    SavePictureOf(grid, "related-sorted");

    host.settings.SetGridSortState(99, SortMarkDescending, ChildRelated); // of a damaged file
    // An unusable column has to mean no sorting at all, not sorting by some other column.
    EXPECT_EQ(ShowRelated().GetSort().mark, SortMarkNone);
}

TEST_F(Products, TheServerGoesOnSortingWhenTheTabComesBack)
{
    constexpr int RatioColumn = 4, VolumeColumn = 6;
    Services().GetSysParam()->SetRealTimeSort(1);
    for (auto [column, field] : { std::pair(RatioColumn, FieldChangeRatio), { VolumeColumn, FieldVolume } }) {
        ClickHeader(ShowRelated(), column);
        auto& grid = ShowRelated();
        Advance(1000); // the quotes have loaded
        auto order = SplitText(grid.GetRowOrder(), ',');
        // Turning the rows upside down makes sure that isSorted holds again only after they have
        // been sorted anew, not because of the order left by the click.
        std::ranges::reverse(order);
        grid.ApplyRowOrder(JoinText(order));
        auto isSorted = [&] {
            return std::ranges::is_sorted(SplitText(grid.GetRowOrder(), ','), std::greater(), [&](auto& id) {
                Quote quote;
                // Values are read at the market's current time on each poll, since they go on
                // changing while the test waits.
                Market().Read(Market().Symbols()->Find(id.Std()), Market().Now(), quote);
                return quote.Get(field);
            });
        };
        Advance(Services().GetSysParam()->FieldAutoSortSecs * 1000);
        EXPECT_TRUE(app.PumpUntil(isSorted, 30'000)) << field;
    }
}

TEST_F(Products, NarrowListsGiveUpColumnsAndFillTheirRoom)
{
    auto& list = ShowChild<CTickDerivedWnd>("2330.TW", { 250, 200 });
    auto& grid = list.GetGrid();
    // At this width the first column is given up so that the name and the price keep their room.
    EXPECT_FALSE(IsColumnShown(grid, 0));
    EXPECT_TRUE(IsColumnShown(grid, 1) && IsColumnShown(grid, 2));
    CRect client;
    grid.GetClientRect(client);
    int right = 0;
    for (int column = 0; column < grid.GetColumnCount(); ++column)
        right = std::max<int>(right, grid.GetColumnRect(column).right);
    // The remaining columns must end exactly at the client's edge, with no gap and nothing cut
    // off.
    EXPECT_EQ(right, client.right);
    SavePictureOf(list, "related-narrow");

    Resize({ 500, 200 });
    SetSymbol("TWD.FX"); // without a row, all columns have room
    SetSymbol("2330.TW");
    int nameWidth = grid.GetColumnRect(1).Width();
    // The font change makes the list work out its widths again; an unchanged width shows that the
    // columns had already been fitted when the rows came back.
    list.OnFontChange();
    EXPECT_EQ(grid.GetColumnRect(1).Width(), nameWidth);
}

TEST_F(Products, TheFirstPricesOfADayFindRoom)
{
    // The tab opens at 08:55:00, so its columns are first measured before the move to 09:01:00
    // brings prices, which must then still fit.
    Seek(85500);
    auto& references = ShowChild<CTickCompareWnd>("2330.TW", { 400, 200 }).GetGrid();
    Seek(90100);
    Advance(1000);
    CStockKey index;
    CString price;
    index.Setup(SplitText(references.GetRowOrder(), ',').front());
    index.UpdateQuote();
    index.GetFieldString(FieldPrice, price);
    references.Invalidate();
    EXPECT_TRUE(ShowsText(references, price)) << price;
}

TEST_F(Products, ReferencesAndFuturesHaveListsOfTheirOwn)
{
    auto& references = ShowChild<CTickCompareWnd>("2330.TW").GetGrid();
    ASSERT_GT(references.GetRowCount(), 0);
    EXPECT_TRUE(ShowsText(references, SplitText(references.GetRowOrder(), ',').front()));
    SavePictureOf(references, "references");
    auto& futures = ShowChild<CTickRelatedFuture>("2330.TW", { 900, 200 });
    EXPECT_GT(futures.GetGrid().GetRowCount(), 0);
    EXPECT_TRUE(futures.IsSymbolSupported());
    SavePictureOf(futures, "futures");

    // A symbol without futures must be reported as unsupported and get a message in place of rows.
    auto& none = ShowChild<CTickRelatedFuture>("TWD.FX");
    EXPECT_FALSE(none.IsSymbolSupported());
    EXPECT_TRUE(ShowsText(none, GetString(40379)));
}
