/*
 * Tests the controls that are not tied to one table: the grid of links with its keys and
 * parameters, and a table of cells that leaves out what does not fit. Key movement and parameters
 * are checked as plain functions. The grid is then opened through a real document and view, and
 * the cell table through a small child made here.
 */
#include "panes/tick/LinkViewWnd.h"
#include "panes/tick/tests/TickWorld.h"
#include "ui/DataTable.h"

namespace {

struct TickControls : testing::Test, TickWorld { };

TEST(LinkGridShape, KeysGoRoundRowsAndColumns)
{
    constexpr auto Across = LinkGridShape::Across, Down = LinkGridShape::Down;
    // Ten items in four columns. Across, 7 goes down past the short last row to 3, and 2 goes up
    // to 6 because 10 does not exist. Down has three rows to a column, so 8 goes right past the
    // missing 11 to 2. Paging by two rows stops at the edge: 3 becomes 7 across.
    struct {
        LinkGridShape::Order order;
        int hot;
        UINT key;
        int next;
    } cases[]
        = { { Across, 0, VK_LEFT, 9 }, { Across, 9, VK_SPACE, 0 }, { Across, 7, VK_DOWN, 3 }, { Across, 2, VK_UP, 6 },
              { Across, 3, VK_NEXT, 7 }, { Across, 5, VK_PRIOR, 1 }, { Across, -1, VK_UP, -1 }, { Down, 9, VK_DOWN, 0 },
              { Down, 1, VK_LEFT, 7 }, { Down, 0, VK_LEFT, 9 }, { Down, 8, VK_RIGHT, 2 }, { Down, 3, VK_NEXT, 5 } };
    for (int row = 0; auto& c : cases)
        EXPECT_EQ((LinkGridShape { c.order, 10, 4 }.Move(c.hot, c.key, 2)), c.next) << "row " << row++;
    // An empty grid has nowhere to go and stays at -1.
    EXPECT_EQ(LinkGridShape().Move(-1, VK_RIGHT, 2), -1);
}

TEST(LinkViewParameters, MakeTheRequestOfAMember)
{
    // The number after the question mark is left out of the request, while what follows the
    // semicolon is carried over.
    EXPECT_EQ(LinkViewParameters::Parse("3,ABC?50")->MakeRequest("X"), "3,ABC,X");
    EXPECT_EQ(LinkViewParameters::Parse("1,ABC?50,3;x=1")->MakeRequest("X"), "2,ABC,X;x=1");
    EXPECT_EQ(LinkViewParameters::Parse("1,ABC?50,3;x=1")->columns, 3);
    // Each of these lacks a part that a request needs, and parsing gives nothing rather than a
    // partial result.
    for (auto* text : { "", "1,ABC", "ABC?50", "1,ABC?;x" })
        EXPECT_FALSE(LinkViewParameters::Parse(text)) << text;
}

TEST_F(TickControls, TheGroupModuleOpensAChosenMember)
{
    ASSERT_TRUE(document.OnOpenDocument("module://4?1,G00020?2"));
    CCreateContext context { .m_pCurrentDoc = &document };
    auto* view = new CqoView;
    view->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 1000, 700), &frame, AFX_IDW_PANE_FIRST, &context);
    view->OnInitialUpdate();
    auto* grid = dynamic_cast<CQOLinkGridWnd*>(document.GetContentWnd()->GetWindow(GW_CHILD));
    ASSERT_TRUE(grid && ShowsText(*grid, "上市產業"));
    SavePictureOf(*grid, "links");
    user.Click(*grid, grid->GetItemRect(5).CenterPoint());
    EXPECT_EQ(frame.opened, std::vector { "2:2,G00020," + grid->GetItems()[5].link });

    // Now the items no longer all fit. Left from the first goes round to the last, which has to be
    // scrolled into sight.
    grid->MoveWindow(0, 0, 500, 200);
    grid->SetHotItem(0);
    grid->HandleKey(VK_LEFT);
    EXPECT_TRUE(ShowsText(*grid, grid->GetItems().back().name));
    EXPECT_FALSE(ShowsText(*grid, grid->GetItems().front().name));
}

TEST_F(TickControls, ADataTableDrawsWhatFits)
{
    struct TableChild : CTickChildWnd {
        void OnDraw(CDC* dc) override
        {
            DrawBackground(dc);
            table.Draw(dc, place);
        }
        CDataTable table;
        CRect place;
    };
    auto& child = ShowChild<TableChild>("2330.TW");
    child.table.SetSize(2, 3);
    // The cells fill column by column in two rows, so 22000 is the top of the third column. The
    // sixth text is not given and stays empty.
    child.table.SetCellTexts({ "履約價", "成交", "", "", "22000" });
    auto draw = [&](int width, int height) {
        child.place = { 0, 0, width, height };
        child.Invalidate();
        CString texts;
        for (auto& drawn : DrawnTexts(child))
            texts += drawn.text.IsEmpty() ? CString() : drawn.text + " ";
        return texts;
    };
    EXPECT_EQ(draw(400, 100), "履約價 成交 22000 ");
    // Only the upper row fits a height of 30, which drops the second text but keeps 22000.
    EXPECT_EQ(draw(400, 30), "履約價 22000 ");
    EXPECT_EQ(draw(30, 100).Find("22000"), -1);
}

}
