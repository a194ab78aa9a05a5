/*
 * Checks the list and the tree by injected input and by the notifications that reach the host
 * window. ListTest leaves creation to Make, as the style differs between tests, while TreeTest
 * builds one tree in SetUp. An answer stored in host.answers works on until it is replaced or
 * cleared, so it also shapes the later steps of its test.
 */
#include "platform/ctl/edit.h"
#include "platform/ctl/listctrl.h"
#include "platform/ctl/tests/host.h"
#include "platform/ctl/treectrl.h"

class ListTest : public ControlTest {
protected:
    void Make(DWORD style)
    {
        list.Create(Shown | LVS_REPORT | LVS_SHOWSELALWAYS | style, CRect(10, 10, 410, 210), &host, 8);
        list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
        list.InsertColumn(0, "商品", LVCFMT_LEFT, 120);
        list.InsertColumn(1, "價格", LVCFMT_RIGHT, 80);
    }
    CPoint At(int row, int column = 0)
    {
        CRect rect;
        list.GetSubItemRect(row, column, LVIR_LABEL, rect);
        return rect.CenterPoint();
    }
    CListCtrl list;
};

TEST_F(ListTest, SelectionNotifiesAndCanBeRefused)
{
    Make(LVS_SINGLESEL);
    for (int i = 0; i < 5; ++i)
        list.InsertItem(i, std::to_string(2330 + i).c_str());
    list.SetItemText(1, 1, "1,085");
    EXPECT_EQ(list.GetItemText(1, 1), "1,085");
    host.Take();
    user.Click(list, At(1, 1));
    EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), 1);
    EXPECT_EQ(host.Take(), "8:-100 8:-101 8:-2");

    // True refuses the change, so row 3 cannot be selected while others can.
    host.answers[LVN_ITEMCHANGING] = [](NMHDR* header) { return reinterpret_cast<NMLISTVIEW*>(header)->iItem == 3; };
    user.Click(list, At(3));
    EXPECT_NE(list.GetNextItem(-1, LVNI_SELECTED), 3);
    user.Click(list, At(2));
    EXPECT_EQ(list.GetSelectedCount(), 1);

    // The chosen row stays chosen when others move.
    list.DeleteItem(0);
    // Row 2 was chosen and has moved up to 1; deleting it there takes the selection with it.
    EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), 1);
    list.DeleteItem(1);
    EXPECT_EQ(list.GetSelectedCount(), 0);
}

TEST_F(ListTest, AsksOnlyForTheRowsThatAreSeen)
{
    Make(LVS_OWNERDATA);
    std::set<int> asked;
    // With LVS_OWNERDATA the list stores no texts and asks the parent; the set shows which rows it
    // asked for.
    host.answers[LVN_GETDISPINFO] = [&](NMHDR* header) {
        auto& item = reinterpret_cast<NMLVDISPINFO*>(header)->item;
        asked.insert(item.iItem);
        if (item.mask & LVIF_TEXT)
            std::snprintf(item.pszText, static_cast<std::size_t>(item.cchTextMax), "row %d", item.iItem);
        return 0;
    };
    list.SetItemCount(100'000);
    app.Pump();
    list.EnsureVisible(70'000, FALSE);
    // Forgets what was asked before the jump, so that the checks below belong to the drawing
    // around row 70000.
    asked.clear();
    app.Pump();
    EXPECT_TRUE(ShowsText(list, "row 70000"));
    EXPECT_LT(asked.size(), 20u);
    EXPECT_GT(*asked.begin(), 69'000);
}

TEST_F(ListTest, ChoosesRangesAndSortsWithItsData)
{
    Make(0);
    for (int i = 0; i < 6; ++i) {
        list.InsertItem(i, std::to_string(i).c_str());
        list.SetItemData(i, static_cast<DWORD_PTR>(i));
    }
    user.Click(list, At(1));
    user.Key(VK_DOWN, { VK_SHIFT });
    user.Key(VK_DOWN, { VK_SHIFT });
    EXPECT_EQ(list.GetSelectedCount(), 3);
    // Compares the item data, here the old row numbers, and puts the greatest first. The selection
    // goes with the items: 1, 2 and 3 keep their stars.
    list.SortItems([](LPARAM a, LPARAM b, LPARAM) { return static_cast<int>(b - a); }, 0);
    std::string order;
    for (int i = 0; i < 6; ++i)
        order += std::string(list.GetItemText(i, 0)) + (list.GetItemState(i, LVIS_SELECTED) ? "*" : "");
    EXPECT_EQ(order, "543*2*1*0");
    user.Click(list, { 350, 180 });
    EXPECT_EQ(list.GetSelectedCount(), 0) << "a press on nothing";
}

TEST_F(ListTest, HeaderSortsByClickAndSizesByDrag)
{
    Make(0);
    app.Pump();
    auto* header = list.GetHeaderCtrl();
    // x 150 falls in the second column, 120 to 200; the click tells LVN_COLUMNCLICK (-108).
    user.Click(*header, { 150, 8 });
    EXPECT_EQ(host.Take(), "8:-108");
    // Grips the border at 120 one pixel early and pulls it 30 to the right: 120 + 30 = 150. It
    // must not count as a click.
    user.Drag(*header, { 119, 8 }, { 149, 8 });
    EXPECT_EQ(list.GetColumnWidth(0), 150);
    EXPECT_EQ(host.Take(), "");
}

class TreeTest : public ControlTest {
protected:
    void SetUp() override
    {
        // The base clears the host's record first; then come two roots and three children, with
        // the parent left closed.
        ControlTest::SetUp();
        tree.Create(Shown | TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_EDITLABELS | TVS_CHECKBOXES,
            CRect(10, 10, 310, 210), &host, 2);
        parent = tree.InsertItem("自選股");
        for (int i = 0; i < 3; ++i)
            children[i] = tree.InsertItem(("組合" + std::to_string(i)).c_str(), parent);
        last = tree.InsertItem("期貨");
        app.Pump();
        host.Take();
    }
    CTreeCtrl tree;
    HTREEITEM parent = nullptr, last = nullptr, children[3] = {};
};

TEST_F(TreeTest, ExpandsAsksAndSelectsByCodeLikeByClick)
{
    tree.SelectItem(children[1]);
    // TVN_SELCHANGING (-401), TVN_ITEMEXPANDING (-405), TVN_ITEMEXPANDED (-406), TVN_SELCHANGED
    // (-402): the parent opens between asking and telling.
    EXPECT_EQ(host.Take(), "2:-401 2:-405 2:-406 2:-402") << "the way to the item opens";
    tree.Expand(parent, TVE_COLLAPSE);
    // The selected child is out of sight now, so the selection moves to the parent.
    EXPECT_EQ(tree.GetSelectedItem(), parent);
    host.Take();
    host.answers[TVN_ITEMEXPANDING] = [](NMHDR*) { return 1; };
    EXPECT_FALSE(tree.Expand(parent, TVE_EXPAND));
    EXPECT_EQ(tree.GetItemState(parent, TVIS_EXPANDED), 0u);
    host.answers.clear();

    tree.SetFocus();
    user.Key(VK_RIGHT);
    user.Key(VK_RIGHT);
    EXPECT_EQ(tree.GetSelectedItem(), children[0]);
    user.Key(VK_END);
    EXPECT_EQ(tree.GetSelectedItem(), last);
    tree.DeleteItem(last);
    // The selection falls to the sibling above, not to the last child in view.
    EXPECT_EQ(tree.GetSelectedItem(), parent);
    EXPECT_EQ(tree.GetCount(), 4u);
    tree.DeleteItem(parent);
    EXPECT_EQ(tree.GetCount(), 0u);
    EXPECT_EQ(tree.GetSelectedItem(), nullptr);
}

TEST_F(TreeTest, BoxesAndTextsAreHitApart)
{
    CRect text;
    ASSERT_TRUE(tree.GetItemRect(last, &text, TRUE));
    UINT flags = 0;
    // The box stands just left of the text, so 6 pixels before it hits the state icon.
    EXPECT_EQ(tree.HitTest({ text.left - 6, text.top + 5 }, &flags), last);
    EXPECT_EQ(flags, TVHT_ONITEMSTATEICON);
    user.Click(tree, { text.left - 6, text.top + 5 });
    EXPECT_TRUE(tree.GetCheck(last));
    EXPECT_EQ(tree.GetSelectedItem(), nullptr);
    tree.GetItemRect(parent, &text, TRUE);
    user.Click(tree, { 10, text.top + 8 });
    EXPECT_TRUE(tree.GetItemState(parent, TVIS_EXPANDED));
}

TEST_F(TreeTest, RenamesInPlaceWhenTheProgramAgrees)
{
    // Agrees to a new text; after Escape pszText is null and there is nothing to accept.
    host.answers[TVN_ENDLABELEDIT]
        = [](NMHDR* header) { return reinterpret_cast<NMTVDISPINFO*>(header)->item.pszText != nullptr; };
    tree.SelectItem(last);
    tree.SetFocus();
    user.Key(VK_F2);
    ASSERT_TRUE(tree.GetEditControl());
    // The old text is selected when the field opens, so the typing replaces it.
    user.Type("ABC");
    user.Key(VK_ESCAPE);
    EXPECT_EQ(tree.GetItemText(last), "期貨");
    user.Key(VK_F2);
    user.Type("ABC");
    user.Key(VK_RETURN);
    EXPECT_EQ(tree.GetItemText(last), "ABC");
    EXPECT_EQ(CWnd::GetFocus(), &tree);
}
