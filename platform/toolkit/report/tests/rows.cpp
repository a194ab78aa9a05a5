/*
 * Checks how rows follow records, grouping, sorting and fold state, and how a page places rows of
 * unequal height. The row tests fill the fixture's records and columns, call Build and compare the
 * result as one line of text from Shown. Changes to fold state or visibility show up only after
 * ShowUnfolded or Build, so each test calls one of them before it looks again. The page test needs
 * no rows at all, just a function that gives the height of an index.
 */
#include "platform/toolkit/report/Page.h"
#include "platform/toolkit/report/ReportControl.h"

#include <gtest/gtest.h>

// The rows of a grid and the page that is seen of them; neither needs the grid's window.

namespace {

class ReportRowsTest : public testing::Test {
protected:
    ReportRowsTest()
    {
        for (int item = 0; item < 3; ++item)
            columns.Add(new CXTPReportColumn(item, "", 100));
    }
    // Texts become items in order, so the text at place 1 belongs to the column made with item 1.
    CXTPReportRecord* Add(CXTPReportRecords& list, std::initializer_list<const char*> texts)
    {
        auto* record = list.Add(new CXTPReportRecord);
        for (auto* text : texts)
            record->AddItem(new CXTPReportRecordItemText(text));
        return record;
    }
    // Top to bottom; groups in brackets.
    CString Shown()
    {
        CString shown;
        for (int i = 0; i < rows.GetCount(); ++i) {
            auto* row = rows.GetAt(i);
            // Each call of Shown also proves that IndexOf is the inverse of GetAt for the rows in
            // view.
            EXPECT_EQ(rows.IndexOf(row), i);
            shown += (i ? " " : "")
                + (row->IsGroupRow() ? "[" + static_cast<CXTPReportGroupRow*>(row)->GetCaption() + "]"
                                     : row->GetRecord()->GetItem(0)->GetCaption());
        }
        return shown;
    }
    void Fold(CXTPReportRow* row, BOOL isExpanded = FALSE)
    {
        row->SetExpanded(isExpanded);
        rows.ShowUnfolded();
    }

    CXTPReportRecords records { nullptr };
    CXTPReportColumns columns { nullptr };
    CXTPReportRows rows { nullptr };
};

TEST_F(ReportRowsTest, FoldedGroupsStayFoldedUntilAllAreOpened)
{
    Add(records, { "a", "TW", "ETF" });
    auto* spread = Add(records, { "s", "TW", "OPT" });
    auto* leg = Add(*spread->GetChilds(), { "leg2" });
    Add(*spread->GetChilds(), { "leg1" });
    Add(records, { "h", "HK", "ETF" });
    columns.AddGroupColumn(columns.GetAt(1));
    columns.AddGroupColumn(columns.GetAt(2));
    columns.SetSortColumn(columns.GetAt(0));
    rows.Build(records, columns);
    // HK comes before TW although it was added last, and the legs are absent because a record with
    // children starts folded.
    EXPECT_EQ(Shown(), "[HK] [ETF] h [TW] [ETF] a [OPT] s");

    spread->SetExpanded(TRUE);
    rows.ShowUnfolded();
    EXPECT_EQ(Shown(), "[HK] [ETF] h [TW] [ETF] a [OPT] s leg1 leg2");
    // Two groups and a record lie above the leg, yet its level is 1: groups do not count.
    EXPECT_EQ(leg->GetRow()->GetLevel(), 1);

    auto* options = rows.GetAt(6);
    auto* market = rows.GetAt(3);
    Fold(options);
    // A hidden row answers with the folded row that stands for it; once the market is folded too,
    // the outer one takes over.
    EXPECT_EQ(leg->GetRow()->GetShownRow(), options);
    Fold(market);
    EXPECT_EQ(Shown(), "[HK] [ETF] h [TW]");
    EXPECT_EQ(leg->GetRow()->GetShownRow(), market);
    EXPECT_EQ(rows.IndexOf(leg->GetRow()), -1);
    rows.Build(records, columns);
    EXPECT_EQ(Shown(), "[HK] [ETF] h [TW]");
    // Only TW is opened. OPT was folded before it, and that outlasts both being hidden and the
    // rebuild.
    Fold(rows.GetAt(3), TRUE);
    EXPECT_EQ(Shown(), "[HK] [ETF] h [TW] [ETF] a [OPT]");

    // Also those that lie in a folded one.
    Fold(rows.GetAt(3));
    rows.SetAllExpanded(TRUE);
    rows.ShowUnfolded();
    rows.Build(records, columns);
    EXPECT_EQ(Shown(), "[HK] [ETF] h [TW] [ETF] a [OPT] s leg1 leg2");
}

TEST_F(ReportRowsTest, FormerRowsHaveNoPlace)
{
    auto* kept = Add(records, { "a" });
    auto* hidden = Add(records, { "b" });
    rows.Build(records, columns);
    auto former = rows.Clear(); // a handler still holds them
    hidden->SetVisible(FALSE);
    rows.Build(records, columns);
    EXPECT_EQ(Shown(), "a");
    EXPECT_EQ(rows.IndexOf(rows.Find(kept)), 0);
    // The record is still in the list but invisible, so whatever Find gives has no place.
    EXPECT_EQ(rows.IndexOf(rows.Find(hidden)), -1);
    EXPECT_EQ(rows.IndexOf(former[0].get()), -1);
    EXPECT_EQ(former[1]->GetRecord(), hidden);
}

TEST_F(ReportRowsTest, VirtualRowsAreMadeWhenLookedAt)
{
    EXPECT_TRUE(rows.SetVirtualCount(1'000'000).empty());
    for (int index : { 0, 5, 6, 999'999 })
        EXPECT_EQ(rows.GetAt(index)->GetIndex(), index);
    EXPECT_EQ(rows.GetAt(1'000'000), nullptr);
    EXPECT_EQ(rows.GetVirtualRowsMade(), 4u);
    // Rows 6 and 999'999 no longer fit and are handed back; 0 and 5 stay.
    EXPECT_EQ(rows.SetVirtualCount(6).size(), 2u);
    rows.ForgetVirtualRows(1, 5);
    EXPECT_EQ(rows.GetVirtualRowsMade(), 1u);
}

TEST(ReportPage, PlacesRowsOfDifferentHeights)
{
    std::vector<int> heights { 20, 50, 20, 30, 20 };
    // Captures by reference, so the later change to heights[3] counts.
    auto heightOf = [&](int row) { return heights[row]; };
    CXTPReportPage page;
    page.SetArea({ 0, 10, 200, 90 }); // 80 high
    struct {
        int lastRow, topRow;
    } lastRows[] = { { 4, 2 }, { 3, 2 }, { 2, 1 }, { 1, 0 }, { 0, 0 } };
    // For last row 4, 20 + 30 + 20 = 70 fits in 80, but 50 more does not, so the top is row 2.
    for (auto [lastRow, topRow] : lastRows)
        EXPECT_EQ(page.FindTopRowFor(lastRow, heightOf), topRow) << lastRow;

    page.SetTopRow(1);
    // Row 1 takes 10 to 60, row 2 60 to 80 and row 3 starts at 80, past which only 10 remain.
    page.Fill(5, heightOf);
    EXPECT_EQ(page.GetFullRows(), 2);
    EXPECT_EQ(page.GetRect(3), CRect(0, 80, 200, 110)); // cut off by the edge
    EXPECT_TRUE(page.GetRect(0).IsRectEmpty() && page.GetRect(4).IsRectEmpty());
    EXPECT_EQ(page.HitTest(59), 1);
    EXPECT_EQ(page.HitTest(60), 2);
    // Row 2 has its middle at 70: above it the gap before the row is meant, from there on the gap
    // after it.
    EXPECT_EQ(page.FindGap(69, 5), 2);
    EXPECT_EQ(page.FindGap(70, 5), 3);

    page.SetTopRow(4);
    page.Fill(5, heightOf);
    EXPECT_EQ(page.HitTest(60), -1);
    EXPECT_EQ(page.FindGap(60, 5), 5);

    // Higher than the page: it begins with it all the same.
    heights[3] = 500;
    EXPECT_EQ(page.FindTopRowFor(3, heightOf), 3);
}

}
