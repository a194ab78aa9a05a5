/*
 * Tests the toolkit's dialogs, buttons, lists, headers and color picker through real windows and
 * simulated input. Each test creates its controls, drives them through the program's calls or the
 * simulated user, and checks places, drawn texts, order or notifications. CommandHost is the
 * parent where a control needs one; the fixture supplies the application and the user.
 */
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/dialogs/ColorPicker.h"
#include "platform/toolkit/dialogs/HeaderCtrl.h"
#include "platform/toolkit/dialogs/ListCtrl.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"

#include <gtest/gtest.h>

namespace {

// A visible top-level window that notes the notification code of the last WM_COMMAND it got.
class CommandHost : public CWnd {
public:
    CommandHost()
    {
        CreateEx(
            0, AfxRegisterWndClass(0), "Host", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 100, 400, 300, nullptr, nullptr);
    }
    ~CommandHost() override { DestroyWindow(); }
    // Resets the code to -1, so a later check can't take an old notification for a new one.
    int TakeCode() { return std::exchange(code, -1); }
    int code = -1;

protected:
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override
    {
        code = HIWORD(wParam);
        return CWnd::OnCommand(wParam, lParam);
    }
};

class ToolkitDialogs : public testing::Test {
protected:
    TestApp app;
    // Needs the application, so it is declared after it.
    TestUser user { app };
};

// Button 10, upper left, gets the anchors in the test; button 11 has none and shows that such
// controls stay put.
DialogTemplate MakeTemplate(DWORD style)
{
    DialogTemplate dialog { .title = "大小", .fontFace = "新細明體", .rect = { 0, 0, 100, 100 }, .style = style };
    dialog.controls.push_back({ .id = 10,
        .windowClass = "BUTTON",
        .text = "甲",
        .rect = { 10, 10, 20, 10 },
        .style = WS_CHILD | WS_VISIBLE });
    dialog.controls.push_back({ .id = 11,
        .windowClass = "BUTTON",
        .text = "乙",
        .rect = { 60, 60, 20, 10 },
        .style = WS_CHILD | WS_VISIBLE });
    return dialog;
}

}

TEST_F(ToolkitDialogs, ControlsFollowTheSizeOfTheirDialog)
{
    CXTResizeDialog dialog;
    ASSERT_TRUE(dialog.CreateIndirect(MakeTemplate(WS_POPUP | WS_CAPTION | WS_THICKFRAME | WS_VISIBLE)));
    CRect old;
    dialog.GetClientRect(old);
    // In client coordinates, so that the dialog's position on the screen doesn't matter.
    auto placeOf = [&](int id) {
        CRect place = CXTPWindowRect(dialog.GetDlgItem(id));
        dialog.ScreenToClient(place);
        return place;
    };
    // The upper left corner stays; only the size changes.
    auto grow = [&](int width, int height) {
        CXTPWindowRect window(&dialog);
        dialog.MoveWindow(window.left, window.top, window.Width() + width, window.Height() + height);
    };
    // `growth` is what each edge should move by when the dialog grows by 40 x 20. In the last case
    // half of 40 moves left and right by 20, and half of 20 moves the bottom by 10.
    struct {
        CXTResizePoint topLeft, bottomRight;
        CRect growth;
    } cases[] = {
        { { 0, 0 }, { 1, 0 }, { 0, 0, 40, 0 } },
        { { 1, 1 }, { 1, 1 }, { 40, 20, 40, 20 } },
        { { 0, 0 }, { 1, 1 }, { 0, 0, 40, 20 } },
        { { 0.5, 0 }, { 0.5, 0.5 }, { 20, 0, 20, 10 } },
    };
    for (auto& c : cases) {
        // Each case starts without rules, so button 10 is recorded anew at the present size.
        dialog.RemoveAllControls();
        dialog.SetResize(10, c.topLeft, c.bottomRight);
        CRect before = placeOf(10), beside = placeOf(11);
        grow(40, 20);
        EXPECT_EQ(placeOf(10),
            CRect(before.left + c.growth.left, before.top + c.growth.top, before.right + c.growth.right,
                before.bottom + c.growth.bottom));
        EXPECT_EQ(placeOf(11), beside);
        grow(-40, -20);
        // Back at the old size the place must match exactly, without a rest from rounding.
        EXPECT_EQ(placeOf(10), before);
    }

    // A second start does no harm, and a control that takes the place of another keeps its anchor.
    dialog.Init();
    CRect before = placeOf(10);
    dialog.GetDlgItem(10)->DestroyWindow();
    CButton other;
    // The new button has the same id, and the rule of the last case was made by id: its right edge
    // moves by half of 40.
    other.Create("丙", WS_CHILD | WS_VISIBLE, before, &dialog, 10);
    grow(40, 20);
    EXPECT_EQ(placeOf(10).right, before.right + 20);
    // Smaller than the template: cut off, not squeezed.
    grow(-100, -50);
    // The window is now 60 x 30 smaller than at the start, but the layout stops at the smallest
    // size, where the growth is 0.
    EXPECT_EQ(placeOf(10), before);
    dialog.DestroyWindow();
}

TEST_F(ToolkitDialogs, ThemedButtonsDrawTheirStates)
{
    CommandHost host;
    CXTButton button;
    button.Create("下單", WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(10, 10, 110, 40), &host, 5);
    // Notes the state passed with each drawing, then draws as usual.
    struct Theme : CXTButtonTheme {
        void DrawFace(CDC* dc, const CRect& rect, const CXTButtonState& state) override
        {
            // One operand must be a CString, since two character pointers can't be added.
            last = (state.isHot ? "hot " : "") + CString(state.isPushed ? "pushed " : "")
                + (state.isChecked ? "checked " : "") + (state.isDisabled ? "disabled" : "");
            CXTButtonTheme::DrawFace(dc, rect, state);
        }
        CString last;
    };
    auto owned = std::make_unique<Theme>();
    // The button takes the theme over; this pointer serves to read `last` while the button keeps
    // it.
    auto* theme = owned.get();
    button.SetTheme(std::move(owned));
    button.SetXButtonStyle(0x1001);
    app.Pump();
    EXPECT_EQ(theme->last, "");
    user.Move(button, { 50, 15 });
    EXPECT_EQ(theme->last, "hot ");
    user.Press(button, { 50, 15 });
    EXPECT_EQ(theme->last, "hot pushed ");
    user.Release(button, { 50, 15 });
    EXPECT_EQ(host.TakeCode(), BN_CLICKED);
    button.SetChecked(TRUE);
    // The point lies outside the button, so "hot" goes and "checked" remains.
    user.Move(host, { 300, 200 });
    EXPECT_EQ(theme->last, "checked ");
    button.EnableWindow(FALSE);
    app.Pump();
    EXPECT_EQ(theme->last, "checked disabled");

    // Centred unless somebody says where.
    auto text = FindText(button, "下單");
    ASSERT_TRUE(text);
    // The button is 100 wide, so its middle is at 50; 2 pixels are allowed for rounding.
    EXPECT_NEAR(text->rect.CenterPoint().x, 50, 2);
    button.SetTextAndImagePos({ 3, 3 }, { 30, 8 });
    // The text goes to the second point of the call above.
    EXPECT_EQ(FindText(button, "下單")->rect.TopLeft(), CPoint(30, 8));
}

TEST_F(ToolkitDialogs, ListsSortAsTextAndAsNumbers)
{
    CommandHost host;
    CXTListCtrl list;
    list.Create(WS_CHILD | WS_VISIBLE | LVS_REPORT, CRect(0, 0, 300, 200), &host, 5);
    list.InsertColumn(0, "價格", LVCFMT_LEFT, 100);
    const char* texts[] = { "1,200", "90", "-3", "90" };
    for (int i = 0; i < 4; ++i) {
        list.InsertItem(i, texts[i]);
        // The data hold the order of insertion, so the sorted list can be read as a string of
        // digits, and the test sees too that sorting gives the data back.
        list.SetItemData(i, static_cast<DWORD_PTR>(i));
    }
    auto order = [&] {
        CString text;
        for (int i = 0; i < 4; ++i)
            text += CString(FormatText("%d", static_cast<int>(list.GetItemData(i))));
        return text;
    };
    list.SortColumn(0, TRUE, TRUE);
    // -3, 90, 90, 1,200: the two rows with 90 are 1 and 3 and stay in that order.
    EXPECT_EQ(order(), "2130");
    list.SortColumn(0, FALSE, TRUE);
    // Descending turns the values round but not the equal rows: 1 still comes before 3.
    EXPECT_EQ(order(), "0132");
    list.SortColumn(0, TRUE);
    // As text "-3" comes before "1,200" and that before "90".
    EXPECT_EQ(order(), "2013");
}

TEST_F(ToolkitDialogs, HeadersKeepNarrowColumns)
{
    CommandHost host;
    CXTListCtrl list;
    list.Create(WS_CHILD | WS_VISIBLE | LVS_REPORT, CRect(0, 0, 300, 200), &host, 5);
    list.InsertColumn(0, "甲", LVCFMT_LEFT, 60);
    list.InsertColumn(1, "乙", LVCFMT_LEFT, 60);
    CXTFlatHeaderCtrl header;
    // Replaces the header the list made for itself, so it must come after the list's creation.
    ASSERT_TRUE(header.SubclassWindow(list.GetHeaderCtrl()->m_hWnd));
    header.SetMinSize(30);
    header.SetSortImage(1, FALSE);
    app.Pump();
    EXPECT_TRUE(ShowsText(header, "甲"));
    // The second column spans 60 to 120. Dragging its right edge 54 to the left would leave 6,
    // which the minimum raises to 30.
    user.Drag(header, { 119, 5 }, { 65, 5 });
    EXPECT_EQ(list.GetColumnWidth(1), 30);
}

TEST_F(ToolkitDialogs, ChoosesColorsFromThePopup)
{
    CommandHost host;
    CXTColorPicker picker;
    picker.Create("", WS_CHILD | WS_VISIBLE, CRect(10, 10, 80, 34), &host, 5);
    picker.SetDefaultColor(RGB(1, 2, 3));
    EXPECT_EQ(picker.GetColor(), RGB(1, 2, 3));
    user.Click(picker);
    // The open popup holds the mouse capture. With no capture, or one held by a window of another
    // class, this gives null.
    auto findPopup = [] { return DYNAMIC_DOWNCAST(CXTColorPopup, CWnd::GetCapture()); };
    ASSERT_TRUE(findPopup());
    user.Key(VK_ESCAPE);
    EXPECT_FALSE(findPopup());
    // Escape closes the popup and keeps the color.
    EXPECT_EQ(picker.GetColor(), RGB(1, 2, 3));

    user.Click(picker);
    ASSERT_TRUE(findPopup());
    // Drops what earlier clicks may have sent, so the code checked below comes from the choice.
    host.TakeCode();
    // Two steps right and one down reach red, and Return chooses it.
    for (int key : { VK_RIGHT, VK_RIGHT, VK_DOWN, VK_RETURN })
        user.Key(key);
    EXPECT_EQ(picker.GetColor(), RGB(255, 0, 0));
    EXPECT_EQ(host.TakeCode(), XTN_COLORCHOSEN);
    EXPECT_FALSE(findPopup());
}
