/*
 * Checks the account rows and their grids through what a user would see: captions, colours, cell
 * counts and text positions. Rows are mostly built directly and read cell by cell, without a grid.
 * The last two tests put rows into real grids inside a host window, because fitting and painting
 * need one. The fixture supplies the order, the host and one set of colours shared by the rows.
 */
#include "demo/testing/TestDealing.h"
#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "platform/testing/drawn.h"
#include "unplaced/rows/AuthMatchRecs.h"
#include "unplaced/rows/AuthMatchReportCtrl.h"
#include "unplaced/rows/GainLossRecs.h"
#include "unplaced/rows/LegRows.h"
#include "unplaced/rows/StockRecs.h"
#include "unplaced/rows/VariantReportCtrl.h"

#include <gtest/gtest.h>

namespace {

struct AccountRows : testing::Test, TestQuotes {
    AccountRows() { host.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, area, nullptr, 0); }
    ~AccountRows() override { host.DestroyWindow(); }

    static std::string TextOf(const CXTPReportRecord& row)
    {
        std::string text;
        // Stops at the first null cell; each caption is closed by a bar, so empty cells still
        // count in the comparison.
        for (int i = 0; auto* cell = row.GetItem(i); ++i)
            text += cell->GetCaption().Std() + "|";
        return text;
    }

    TestDealing trading;
    CRect area { 0, 0, 900, 200 };
    CWnd host;
    COrder stock = TestDealing::MakeOrder("2330.TW", GX_BS_BUY, 3);
    std::shared_ptr<CReportColor> colors = std::make_shared<CReportColor>();
};

}

TEST_F(AccountRows, StockRowsShowUnitsPriceWordsAndRates)
{
    stock.price = 0, stock.priceType = GX_PT_LIMITDOWN, stock.filledQty = 1000;
    // The 1000 filled shares appear as 1 unit, and the missing price as the name of the lower
    // limit.
    EXPECT_EQ(TextOf(CStockQueryRec(false, {}, stock, true)), "||||現股|晶圓代工(2330)|3|跌停|0|1||");
    // Loans are passed first but appear second.
    EXPECT_EQ(TextOf(CStockRateRec(1000, 2000, { 3, 4, 5 })), "||||||小計|2,000|1,000|3|4|5||");

    stock.gain = 4;
    // The gain of 4 on a cost of 10000 is 0.04 percent and rounds to 0.0%. The percentage is then
    // coloured as zero, while the gain cell keeps the colour of a gain.
    CViewStockUnrealizedGLOT0Rec tiny({}, stock, 10000, 0);
    EXPECT_EQ(tiny.GetItem(8)->GetCaption(), "0.0%");
    EXPECT_NE(tiny.GetItem(8)->GetTextColor(), tiny.GetItem(3)->GetTextColor());
    // With a cost of 0 the percentage is 0.00 instead of a failed division.
    EXPECT_TRUE(TextOf(CViewStockRealizedGLRec(stock, 0)).ends_with("|4|0.00|"));
}

TEST_F(AccountRows, ASecondLegFillsTheColumnsOfItsList)
{
    using enum CFutOptLegsRec::List;
    // An order with one leg adds no child row.
    EXPECT_FALSE(CFutOptLegsRec(stock).AddLegRow(Orders));
    COrder pair;
    pair.market = GX_DEAL_OPTION2, pair.leg2.symbol = "X2", pair.leg2.side = GX_BS_SELL;
    pair.leg2.qty = pair.filledQty = 3, pair.leg2.price = 12.5, pair.reportCode = 5;
    CFutOptLegsRec row(pair);
    // The lists run in the sequence of the enum, because each list's value is then used as the
    // index of its child row.
    for (auto [list, cells] : { std::pair(OrderDetail, 11), { Orders, 18 }, { OldFills, 9 }, { OldOrders, 12 },
             { Fills, 10 }, { Positions, 13 } }) {
        row.AddLegRow(list);
        EXPECT_EQ(row.GetChilds()->GetAt(int(list))->GetItemCount(), cells);
    }
    // Report code 5 is about a fill, so ordered and cancelled show dashes and only the filled 3
    // appears.
    EXPECT_EQ(TextOf(*row.GetChilds()->GetAt(0)), "|賣出|X2|3|||--|--|3|12.50||");
}

TEST_F(AccountRows, OrderRowsCountWhatRemainsAndMarkLimitPrices)
{
    PooledKey quote("2330.TW");
    MatchEntry entry { .symbol = "2330.TW", .side = GX_BS_BUY, .volume = 10'000, .status = MatchEntry::PartlyFilled };
    // Priced exactly at the upper limit, which the red background below depends on.
    entry.price = *COrderUtil::GetFieldPrice(quote.Get(), market::FieldUpLimit);
    entry.filled.volume = 4000;
    entry.fills = { { .volume = 4000 } };
    CMatchSortRec row(entry, quote.Get(), colors);
    EXPECT_EQ(row.GetItem(10)->GetCaption(), "2");
    // The row for a fill must have as many cells as its parent to line up with the columns.
    EXPECT_EQ(row.GetChilds()->GetAt(0)->GetItemCount(), row.GetItemCount());
    EXPECT_EQ(row.GetCellBackColor(5, 0), RGB(255, 0, 0));
    // The row holds the same colour object, so a change of theme reaches it without building it
    // anew.
    colors->SetTheme(CReportColor::Dark);
    EXPECT_EQ(row.GetCellTextColor(5), RGB(255, 255, 255));

    entry.market = GX_DEAL_FUTURES2;
    // Of 10,000 ordered 4,000 are filled, which leaves 6,000.
    EXPECT_EQ(CMatchFutOptQueryRec(entry, nullptr, nullptr, colors).GetItem(11)->GetCaption(), "6,000");
    EXPECT_EQ(
        CFinanceQueryPreRec({ .symbol = "2330.TW", .volume = 1000 }, quote.Get(), colors).GetItem(7)->GetCaption(), "");
}

TEST_F(AccountRows, TheQueryGridFitsItsWindowAndKeepsItsSortColumn)
{
    CAuthMatchReportCtrl grid;
    grid.Create(&host, 1, area);
    const CString keys[] = { "ID", "PRICERT" };
    for (int item = 0; auto& key : keys)
        grid.AddColumn(new CXTPReportColumn(item++, key, 20, FALSE));
    grid.Query([&] { return grid.AddRecord(new CStoreQueryBaseRec({ "2330" }, nullptr, colors)); }, true);
    app.Pump();
    EXPECT_TRUE(ShowsText(grid, "晶圓代工(2330)"));
    // The columns start at 20 each, so the last one reaches the right edge only if the query has
    // widened them.
    EXPECT_EQ(grid.GetColumns()->GetAt(1)->GetRect().right, grid.GetReportRectangle().right);

    grid.ApplySort(1, -1);
    auto layout = grid.SaveColumnLayout("A", "/A", keys);
    // The sort column is stored by key with its direction in front, and must read back as index 1,
    // descending.
    EXPECT_EQ(layout, "A,ID,1,PRICERT,1,SORTCOLUMN,-1_PRICERT,/A;");
    EXPECT_EQ(ReadSortColumn(layout, keys), std::pair(1, -1));
    // A layout that breaks off after the key gives no column: -1 and 0.
    EXPECT_EQ(ReadSortColumn("A,SORTCOLUMN,1_ID", keys), std::pair(-1, 0));
    // The name "A" must not match the end of "BA", whose part stays as it was.
    EXPECT_EQ(ReplaceLayoutPart("BA,x,/BA;" + layout, "A", "/A", "new;"), "BA,x,/BA;new;");
}

TEST_F(AccountRows, StackedCellsMakeTheirRowHigher)
{
    CZoltVariantReportCtrl grid;
    grid.Create(&host, 1, area);
    grid.AddColumn(new CXTPReportColumn(0, "", 100));
    auto* stack = new CZoltReportRecordItemVariant;
    // No heights are given, so the three texts share the cell equally.
    for (auto* text : { "A", "B", "C" })
        stack->AddSubItem(new CXTPReportRecordItemText(text));
    grid.AddRecord(new CXTPReportRecord)->AddItem(stack);
    grid.Populate();
    app.Pump();
    // The first text must end before the second begins.
    EXPECT_LE(FindText(grid, "A").value().rect.bottom, FindText(grid, "B").value().rect.top);
}
