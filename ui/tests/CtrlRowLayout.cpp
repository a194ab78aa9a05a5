/*
 * Lays out four buttons in a left, a centered and a right group on a hidden parent and reads back
 * where they ended up. The cases share the same buttons and run in order, since the last one
 * expects the places of the one before.
 */
#include "ui/CtrlRowLayout.h"

#include "platform/ctl/button.h"
#include "platform/testing/app.h"

#include <gtest/gtest.h>

TEST(CtrlRowLayout, FitsThreeGroupsOrMovesNothing)
{
    TestApp app;
    CWnd parent;
    parent.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(0, 0, 600, 100), nullptr, 0);
    std::array<CButton, 4> buttons;
    CCtrlRowLayout row;
    for (int id = 1;
        int alignment : { CCtrlRowItem::Left, CCtrlRowItem::Centre, CCtrlRowItem::Right, CCtrlRowItem::Right }) {
        buttons[id - 1].Create("", WS_CHILD, CRect(0, 0, 50, 20), &parent, static_cast<UINT>(id));
        row.items.emplace_back(&parent, id++, true, true, alignment);
    }
    row.items[0].SetWidth(30);
    row.items[0].SetMaxWidth(100);

    // At 500 the first button grows to its maximum of 100, the second is centered on 250, and the
    // right group runs inward from the edge: 445, then 390. At 190 the margins and gaps are gone
    // and the first gets 40, as 40 + 3 * 50 = 190. At 100 not even its minimum of 30 fits beside
    // the others, so nothing moves.
    struct {
        int width;
        std::vector<int> edges; // left and right of the first, then left of each other
    } cases[]
        = { { 500, { 5, 105, 225, 445, 390 } }, { 190, { 0, 40, 40, 140, 90 } }, { 100, { 0, 40, 40, 140, 90 } } };
    for (auto& [width, expected] : cases) {
        EXPECT_EQ(row.Arrange(CRect(0, 0, width, 100), &parent), 22);
        std::vector<int> edges;
        for (auto& button : buttons) {
            auto rect = CCtrlRowItem(&parent, button.GetDlgCtrlID()).GetRect();
            edges.push_back(rect.left);
            if (edges.size() == 1)
                edges.push_back(rect.right);
        }
        EXPECT_EQ(edges, expected) << width;
    }
    parent.DestroyWindow();
}
