/*
 * Drives a trade grid with a simulated mouse in a visible host window and checks sorting, buttons,
 * links, colors, column widths and grouped captions. The fixture sets up three columns, for a
 * name, a number and buttons, and the tests fill in the rows. Clicks come back as notices to the
 * host, which notes the action and the key of the row's order, so a test can tell which row was
 * meant.
 */
#include "libs/tradegrid/QotReportCtrl.h"

#include "libs/tradegrid/ActionCells.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "platform/base/clock.h"
#include "platform/gdi/shade.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/win/hand.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

class Host : public CWnd {
public:
    std::vector<UINT> actions;
    // Keys are appended in the order of the clicks: "bc" means that b was hit first and then c.
    CString orders, links;

    BOOL OnNotify(WPARAM, LPARAM lParam, LRESULT*) override
    {
        auto* notice = reinterpret_cast<QOT_NM_REPORTBUTTON*>(lParam);
        if (notice->hdr.code == XTP_NM_REPORT_HYPERLINK)
            links += CStockTradeRec::OrderOf(notice->row->GetRecord())->bucketKey;
        if (notice->hdr.code != QOT_NM_REPORT_BUTTON)
            return TRUE;
        actions.push_back(notice->action);
        // Rows made by Add carry no order, so just their action is noted.
        if (auto* order = CStockTradeRec::OrderOf(notice->row->GetRecord()))
            orders += order->bucketKey;
        return TRUE;
    }
};

struct TradeGrid : testing::Test {
    TradeGrid()
    {
        host.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 600, 200), nullptr, 0);
        grid.Create(&host, CQotReportCtrl::UsualId, { 0, 0, 600, 200 });
        CCustomReportHeader::InitHeader(&grid, table);
    }

    // Appends a row with a cancel button that works and a reduce button that is turned off.
    void Add(const char* name, double value)
    {
        auto* record = grid.AddRecord2(new CStockTradeRec);
        record->AddItem(new CReportRecordItemProdID(name));
        record->AddItem(new CReportRecordItemNumber(value));
        record->AddItem(new CQotRecItemButton({ { RowCancel, PictureCancel }, { RowReduce, PictureReduce, false } }));
        grid.Populate();
    }

    // Joins the numbers as shown, from the top row down, so that one string comparison checks the
    // order of the rows.
    CString Values()
    {
        CString values;
        for (int i = 0; i < grid.GetRows()->GetCount(); ++i)
            values += grid.GetRows()->GetAt(i)->GetRecord()->GetItem(1)->GetCaption() + " ";
        return values;
    }

    CXTPReportColumn* Column(int item) { return grid.GetColumns()->Find(item); }

    // The user is built from the application, so this member has to come first.
    TestApp app;
    TestUser user { app };
    Host host;
    CQotReportCtrl grid;
    const ZoltFieldReport table[3] = { { RUNTIME_CLASS(CQotReportCol), 0 }, { RUNTIME_CLASS(CQotReportCol), 1 },
        { RUNTIME_CLASS(CQotReportCol), 2 } };
};

}

TEST_F(TradeGrid, AThirdClickOnACaptionEndsTheSorting)
{
    Add("a", 1200.5);
    Add("b", NAN);
    Add("c", 30);
    // Ascending, descending, then the order of adding. NAN is shown as "--" and sorts below 30.
    for (auto* expected : { "-- 30 1,200.5 ", "1,200.5 30 -- ", "1,200.5 -- 30 " }) {
        user.Click(grid, Column(1)->GetRect().CenterPoint());
        EXPECT_EQ(Values(), expected);
    }
}

TEST_F(TradeGrid, AButtonActsOnceAndOnlyWhenEnabled)
{
    Add("a", 1);
    CRect cell = grid.GetRows()->GetAt(0)->GetItemRect(Column(2));
    // Five pixels inside the left edge is the cancel button, and inside the right edge the
    // disabled one. The double click counts once and the last click not at all, which leaves a
    // single RowCancel.
    user.DoubleClick(grid, { cell.left + 5, cell.CenterPoint().y });
    user.Click(grid, { cell.right - 5, cell.CenterPoint().y });
    EXPECT_EQ(host.actions, std::vector<UINT> { RowCancel });
}

TEST_F(TradeGrid, AButtonOrLinkIsOfTheOrderThatTheUserHasAimedAt)
{
    // Rebuilds the grid with a row for each letter, whose order has that letter as its key.
    // Painting at once matters, as the rectangle of a link is read right afterwards.
    auto show = [&](const std::string& keys) {
        grid.Clear();
        for (char key : keys) {
            auto order = std::make_unique<COrder>();
            order->bucketKey = std::string(1, key);
            auto* record = new CStockTradeRec;
            record->SetOrder(std::move(order));
            grid.AddRecord2(record);
            for (int i = 0; i < 2; ++i)
                record->AddItem(new CXTPReportRecordItemText("2330"))->AddHyperlink(new CXTPReportHyperlink(0, 4));
            record->AddItem(new CQotRecItemButton({ { RowSend, PictureSend } }));
        }
        grid.Populate();
        grid.UpdateWindow();
    };
    show("abc");
    // Both points lie on the second row, whatever order it holds: b in "abc", a in "xabc" and c in
    // "bc".
    CRect cell = grid.GetRows()->GetAt(1)->GetItemRect(Column(2));
    CPoint place(cell.left + 5, cell.CenterPoint().y);
    auto link = grid.GetRows()->GetAt(1)->GetRecord()->GetItem(0)->GetHyperlinkAt(0)->m_rect.CenterPoint();
    // Between press and release a new first row moves a under the mouse. The order that was
    // pressed on counts, so b is noted.
    user.Press(grid, place);
    show("xabc");
    user.Release(grid, place);
    EXPECT_EQ(host.orders, "b");

    show("abc");
    user.Move(grid, place);
    show("bc"); // a has been sent
    user.isHurried = true;
    NoteLook();
    user.Click(grid, place);
    EXPECT_EQ(host.orders, "b") << "c has come under the resting mouse";
    user.isHurried = false;
    // Without hurry the same click is meant for c. The button adds c to the orders and the link
    // adds it to the links, which makes "bc" and "c".
    user.Click(grid, place);
    user.Click(grid, link);
    EXPECT_EQ(host.orders + host.links, "bcc");
}

TEST_F(TradeGrid, ButtonsAreAsDarkAsTheGrid)
{
    Add("a", 1);
    CRect cell = grid.GetRows()->GetAt(0)->GetItemRect(Column(2));
    for (bool isDark : { false, true }) {
        if (isDark)
            grid.SetColorSet({ RGB(20, 22, 28), RGB(230, 230, 230), RGB(200, 210, 230) });
        // The new colors must be painted before a pixel is read.
        app.Pump();
        if (auto* folder = std::getenv("PICTURES")) // for a look
            SavePicture(grid, CString(folder) + (isDark ? "/buttons-dark.png" : "/buttons-light.png"));
        CClientDC dc(&grid);
        EXPECT_EQ(IsDark(dc.GetPixel(cell.left + 4, cell.top + 4)), isDark);
    }
}

TEST_F(TradeGrid, FitsColumnsExceptThoseThatTheUserHasSized)
{
    Add("a product with a long name", 1);
    // A width set by hand survives the fitting, while the column beside it follows its text.
    Column(1)->SetWidth(200);
    grid.AdjustColWidth();
    EXPECT_GT(Column(0)->GetWidth(), 120);
    EXPECT_EQ(Column(1)->GetWidth(), 200);

    int width = Column(0)->GetWidth();
    grid.GetRecords()->GetAt(0)->GetItem(0)->SetBold(TRUE); // as sums are
    grid.AdjustColWidth();
    EXPECT_GT(Column(0)->GetWidth(), width);

    width = Column(0)->GetWidth();
    grid.GetRecords()->GetAt(0)->GetItem(0)->SetCaption("a product with a long name."); // which the margin would cut
    grid.GrowColumns();
    EXPECT_GT(Column(0)->GetWidth(), width);
    width = Column(0)->GetWidth();
    grid.GetRecords()->GetAt(0)->GetItem(0)->SetCaption("a product");
    // GrowColumns widens for a longer text but doesn't narrow again for a shorter one.
    grid.GrowColumns();
    EXPECT_EQ(Column(0)->GetWidth(), width);
}

TEST_F(TradeGrid, GroupsStandAboveTheirColumns)
{
    // Node 0 is the top group over nodes 1 and 2, and node 2 is a group over 3 and 4. The leaves
    // 1, 3 and 4 stand for columns 0, 1 and 2.
    TreeReportHeaderField tree[5];
    tree[1].Parent = tree[2].Parent = &tree[0];
    tree[3].Parent = tree[4].Parent = &tree[2];
    ASSERT_TRUE(CTreeReportHeader::InitTreeReportHeader(&grid, tree, table));
    // Setting up the plain header again must keep the groups. Column 0 hangs one level higher than
    // the other two, so its caption is twice as high and all of them end at the same bottom.
    ASSERT_TRUE(CCustomReportHeader::InitHeader(&grid, table));
    EXPECT_EQ(Column(0)->GetRect().Height(), 2 * Column(2)->GetRect().Height());
    EXPECT_EQ(Column(1)->GetRect().bottom, Column(0)->GetRect().bottom);
}
