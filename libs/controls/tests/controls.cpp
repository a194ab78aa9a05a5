/*
 * Works the controls as a user would, with clicks, drags and keys, and checks what they show and
 * what they tell their parent. Host is that parent: it turns each notification into a short text,
 * and Take returns the texts gathered since the last call. ControlTest builds the application
 * first, then the user that needs it, then the host window, so the order of these members matters.
 * Where a place on the screen depends on the layout, a test looks up the painted text and clicks
 * there.
 */
#include "libs/controls/CaptionDlg.h"
#include "libs/controls/FlatScrollbar.h"
#include "libs/controls/IconButton.h"
#include "libs/controls/MultiDocTabCtrl.h"
#include "libs/controls/SpinBox.h"
#include "libs/controls/TabCtrl.h"
#include "libs/controls/ToolTip.h"
#include "platform/backend/display.h"
#include "platform/backend/surface.h"
#include "platform/testing/app.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/win/scheme.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

// Writes down what its controls tell it.
class Host : public CWnd {
public:
    Host()
    {
        CreateEx(0, nullptr, "host", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, CRect(100, 100, 700, 600), nullptr, 0);
    }

    // Empties the list as it reads it, so each expectation sees only what came after the one
    // before.
    std::string Take()
    {
        std::string all;
        for (auto& each : std::exchange(m_told, {}))
            all += (all.empty() ? "" : " ") + each;
        return all;
    }

private:
    // Commands become "id:code", scroll messages "v" or "h" with their code, and a chosen document
    // tab "tab" with its index. The message then goes on to the base class as usual.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_COMMAND)
            m_told.push_back(std::to_string(LOWORD(wParam)) + ":" + std::to_string(HIWORD(wParam)));
        if (message == WM_VSCROLL || message == WM_HSCROLL)
            m_told.push_back((message == WM_VSCROLL ? "v" : "h") + std::to_string(LOWORD(wParam)));
        if (message == WM_DOCTAB_SELECTED)
            m_told.push_back("tab" + std::to_string(wParam));
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::vector<std::string> m_told;
};

class ControlTest : public testing::Test {
protected:
    static constexpr DWORD Shown = WS_CHILD | WS_VISIBLE;

    TestApp app;
    TestUser user { app };
    Host host;
};

}

TEST_F(ControlTest, ScrollbarTellsEachGestureAndLeavesThePositionToItsOwner)
{
    for (bool isHorizontal : { false, true }) {
        CFlatScrollbar bar;
        ASSERT_TRUE(bar.Create(nullptr, nullptr, Shown | 0x301,
            isHorizontal ? CRect(0, 0, 216, 16) : CRect(0, 0, 16, 216), &host, 7600, isHorizontal, 0));
        SCROLLINFO info;
        // Without a range set there is nothing to report, and the mask is cleared to say so.
        EXPECT_FALSE(bar.GetScrollInfo(info));
        EXPECT_EQ(info.fMask, 0u);
        bar.SetScrollInfo({ .fMask = SIF_ALL, .nMin = 0, .nMax = 99, .nPage = 10, .nPos = 50 });
        auto at = [&](int along) { return isHorizontal ? CPoint(along, 8) : CPoint(8, along); };
        // Every entry is a letter, a digit and a blank, so the letters stand at each third place:
        // "v2 v8" becomes "h2 h8" for a horizontal bar.
        auto name = [&](std::string codes) {
            std::string text = codes;
            for (std::size_t place = 0; place < text.size(); place += 3)
                text[place] = isHorizontal ? 'h' : 'v';
            return text;
        };
        user.Click(bar, at(5));
        // The arrows of a horizontal bar send SB_LEFT (6) and SB_RIGHT (7), not the line codes 0
        // and 1 of a vertical one. SB_ENDSCROLL (8) closes each gesture.
        EXPECT_EQ(host.Take(), name(isHorizontal ? "h6 h8" : "v0 v8"));
        user.Click(bar, at(210));
        EXPECT_EQ(host.Take(), name(isHorizontal ? "h7 h8" : "v1 v8"));
        user.Click(bar, at(30));
        EXPECT_EQ(host.Take(), name("v2 v8"));
        user.Click(bar, at(190));
        EXPECT_EQ(host.Take(), name("v3 v8"));
        // The clicks only told the host, which did nothing, so the position is unchanged.
        EXPECT_EQ(bar.GetScrollPos(), 50);

        // At position 50 the thumb lies under 120. The drag goes to the very end, tells its track
        // codes (5) on the way, then the final position (4) and the end (8).
        user.Drag(bar, at(120), at(216));
        auto told = host.Take();
        EXPECT_TRUE(told.starts_with(name("v5"))) << told;
        EXPECT_TRUE(told.ends_with(name("v4 v8"))) << told;
        // The last position still shows a full page: 99 - 10 + 1.
        EXPECT_EQ(bar.GetScrollPos(), 90);

        // The mask names only the range, so the page of 10 stays and now covers all of 0 to 5. The
        // flag keeps such a bar visible; without it the bar hides until the range outgrows the
        // page again.
        bar.SetScrollInfo({ .fMask = SIF_RANGE | SIF_DISABLENOSCROLL, .nMax = 5 });
        EXPECT_TRUE(bar.IsWindowVisible());
        bar.SetScrollInfo({ .fMask = SIF_RANGE, .nMax = 5 });
        EXPECT_FALSE(bar.IsWindowVisible());
        bar.SetScrollInfo({ .fMask = SIF_RANGE, .nMax = 50 });
        EXPECT_TRUE(bar.IsWindowVisible());
        bar.DestroyWindow();
    }
}

TEST_F(ControlTest, HeldArrowOfAScrollbarRepeats)
{
    // Time moves only through Advance, which makes the count of repeats predictable.
    TestClock clock;
    CFlatScrollbar bar;
    bar.Create(nullptr, nullptr, Shown, CRect(0, 0, 16, 216), &host, 1, FALSE, 0);
    bar.SetScrollInfo({ .fMask = SIF_ALL, .nMax = 99, .nPage = 10 });
    user.Press(bar, { 8, 210 });
    clock.Advance(app, 350);
    // The press itself tells one step, and the first repeat takes longer than 350 ms to come.
    EXPECT_EQ(host.Take(), "v1");
    clock.Advance(app, 200);
    user.Release(bar, { 8, 210 });
    EXPECT_TRUE(host.Take().starts_with("v1 v1 v1"));
}

TEST_F(ControlTest, ButtonsTellAndNeitherToggleNorTakeTheFocus)
{
    CEdit field;
    field.Create(Shown | WS_TABSTOP, { 0, 100, 100, 120 }, &host, 5);
    field.SetFocus();
    CQOIconButton icon;
    icon.Create("", Shown, { 0, 0, 16, 16 }, &host, 1);
    CQOTwoStateBtn state;
    state.Create("", Shown, { 20, 0, 36, 16 }, &host, 2);
    // Drops what the edit field told when it was created and given the focus.
    host.Take();
    user.Click(icon);
    user.Click(state);
    // Letting go outside the button cancels the click, so no second "1:0" appears.
    user.Press(icon, { 5, 5 });
    user.Release(icon, { 60, 60 });
    EXPECT_EQ(host.Take(), "1:0 2:0");
    // A click leaves the state alone; changing it is up to the owner.
    EXPECT_EQ(state.GetCheck(), 0);
    EXPECT_EQ(CWnd::GetFocus(), &field);
    icon.SetNoFocus(FALSE);
    user.Click(icon);
    EXPECT_EQ(CWnd::GetFocus(), &icon);
}

TEST_F(ControlTest, TabStripKeepsTheSelectedTabInSight)
{
    CQOTabCtrl tabs;
    ASSERT_TRUE(tabs.Create(Shown, { 0, 0, 300, 20 }, &host, 9115));
    for (auto* text : { "明細", "分價", "走勢", "技術分析", "基本資料", "新聞", "法人進出", "資券變化" })
        tabs.InsertTab(tabs.GetTabCount(), text);
    EXPECT_EQ(tabs.GetCurSel(), -1);
    // The second argument decides whether the parent hears of the change: with FALSE nothing
    // arrives.
    tabs.SetCurSel(0, FALSE);
    EXPECT_EQ(host.Take(), "");
    tabs.SetCurSel(7, TRUE);
    EXPECT_EQ(host.Take(), "9115:1");
    // The eight names don't fit into 300 pixels, so the strip has to scroll to show the last one,
    // and the first goes out of sight.
    EXPECT_TRUE(ShowsText(tabs, "資券變化"));
    EXPECT_FALSE(ShowsText(tabs, "明細"));
    CRect seventh = FindText(tabs, "法人進出")->rect;
    user.Click(tabs, seventh.CenterPoint());
    EXPECT_EQ(tabs.GetCurSel(), 6);
    EXPECT_EQ(host.Take(), "9115:1");
    tabs.DeleteTab(6);
    // The tab after the deleted one moves into its index and becomes the selected one.
    EXPECT_EQ(tabs.GetCurSel(), 6);
    tabs.RemoveAllTabs();
    EXPECT_EQ(tabs.GetCurSel(), -1);
}

TEST_F(ControlTest, CellTabsAskTheirOwner)
{
    CBaseMultiDocTabCtrl tabs;
    ASSERT_TRUE(tabs.Create(Shown, { 0, 0, 400, 22 }, &host, 9300));
    tabs.InsertTab(0, "報價");
    tabs.InsertTab(1, "技術分析");
    tabs.SelectTab(0);
    user.Click(tabs, FindText(tabs, "技術分析")->rect.CenterPoint());
    EXPECT_EQ(host.Take(), "tab1");
    EXPECT_EQ(tabs.GetCurSel(), 1);
    tabs.InsertTab(0, "新聞");
    // Inserting in front moves the selected tab from index 1 to 2; the selection follows the tab,
    // not the number.
    EXPECT_EQ(tabs.GetTabText(tabs.GetCurSel()), "技術分析");
}

TEST_F(ControlTest, UprightNamesKeepTheirBlanks)
{
    CBaseMultiDocTabCtrl tabs;
    ASSERT_TRUE(tabs.Create(Shown, { 0, 0, 22, 400 }, &host, 9300, TRUE));
    // Measures a name by where the tab below it starts.
    auto heightOf = [&](const char* name) {
        tabs.DeleteAllTabs();
        tabs.InsertTab(0, name);
        tabs.InsertTab(1, "尾");
        return FindText(tabs, "尾")->rect.top;
    };
    EXPECT_GT(heightOf("我的 自選"), heightOf("我的自選"));
    // A blank takes some height, but less than a full character.
    EXPECT_LT(heightOf("我的 自選"), heightOf("我的的自選"));
}

TEST_F(ControlTest, ACaptionCanBeReadInEachSchemeAlsoWhenItIsNotInFront)
{
    // Relative luminance from 0 to 1, with a power of 2.2 standing in for the exact sRGB curve.
    auto lightnessOf = [](COLORREF color) {
        auto part = [](int value) { return std::pow(value / 255.0, 2.2); };
        return 0.2126 * part(GetRValue(color)) + 0.7152 * part(GetGValue(color)) + 0.0722 * part(GetBValue(color));
    };
    COwnerDrawCaptionDlg dialog;
    // The title is made of solid blocks, so that some pixels have the full text colour and not
    // just that of a smoothed edge.
    ASSERT_TRUE(
        dialog.CreateIndirect({ .title = "■■■■", .rect = { 0, 0, 100, 50 }, .style = WS_POPUP | WS_VISIBLE }, &host));
    for (auto state : { WA_ACTIVE, WA_INACTIVE }) {
        dialog.SendMessage(WM_ACTIVATE, static_cast<WPARAM>(state));
        for (auto scheme : { ColorScheme::Dark, ColorScheme::Blue, ColorScheme::Light }) {
            // The scheme is set on the owner, and the dialog has to follow it.
            SetWindowScheme(host, scheme);
            app.Pump();
            auto picture = TakePicture(dialog);
            auto ground = ToColor(picture->Row(3)[3]);
            EXPECT_EQ(ground, GetSchemeColor(scheme, state == WA_ACTIVE ? xtpColorSeparator : xtpColorCaption));
            double contrast = 0;
            // The pixel that differs most from the ground counts as text. The ratio runs from 1
            // for equal colours to 21 for black on white; 4.5 is the usual minimum for body text.
            for (int x = 0; x < 40; ++x) {
                auto text = lightnessOf(ToColor(picture->Row(12)[x])), behind = lightnessOf(ground);
                contrast = std::max(contrast, (std::max(text, behind) + 0.05) / (std::min(text, behind) + 0.05));
            }
            EXPECT_GE(contrast, 4.5);
        }
    }
}

TEST_F(ControlTest, SpinBoxKeepsItsDecimalsAndRange)
{
    CQOSpinBox box;
    box.Create(Shown | WS_TABSTOP | WS_BORDER | ES_NUMBER, { 0, 0, 80, 20 }, &host, 1121); // as dialogs do
    CSpinButtonCtrl spin;
    // UDS_AUTOBUDDY picks the window before it in the z-order, so the spin button must be created
    // right after the box.
    spin.Create(Shown | UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_ARROWKEYS, { 80, 0, 96, 20 }, &host, 1245);
    box.TakeArrows();
    box.SetRange(1, 999999);
    // Values are whole numbers in units of the last decimal, so with two decimals 200 reads
    // "2.00".
    box.SetDP(2);
    box.SetUseInnerMinMax(TRUE);
    CString text;
    struct {
        int value;
        const char* text;
    } cases[] = { { 200, "2.00" }, { 1, "0.01" }, { 999999, "9999.99" } };
    for (auto& c : cases) {
        box.SetValue(c.value);
        box.GetWindowText(text);
        EXPECT_EQ(text, c.text);
        EXPECT_EQ(box.GetValue(), c.value);
    }

    box.SetFocus();
    app.Pump();
    box.SetSel(0, -1);
    // The letter and the minus are refused, and so is the 5, which would be a third decimal.
    user.Type("12a.3-45");
    box.GetWindowText(text);
    EXPECT_EQ(text, "12.34");
    box.SetDelta(50);
    user.Key(VK_UP);
    EXPECT_EQ(box.GetValue(), 1284);
    box.SetSel(0, -1);
    // A fifth 9 would make 99999.00, above the maximum of 9999.99, so only "9999" gets in.
    user.Type("99999");
    EXPECT_EQ(box.GetValue(), 999900);
    user.Key(VK_UP);
    EXPECT_EQ(box.GetValue(), 999950);
    user.Key(VK_UP);
    // 999950 + 50 passes the maximum and stops at it.
    EXPECT_EQ(box.GetValue(), 999999);

    // As spreadsheets write them.
    struct {
        const char* pasted;
        int value;
    } pastes[] = { { "1,234.5 ", 123450 }, { "１２．５", 1250 }, { "一百", 1250 }, { "10000", 1250 } };
    for (auto& c : pastes) {
        box.SetSel(0, -1);
        GetDisplay().SetClipboard({ { "text/plain", c.pasted } });
        user.Key('V', { VK_CONTROL });
        EXPECT_EQ(box.GetValue(), c.value);
    }
    box.SetSel(0, -1);
    // The committed text is not taken and the selection stays, so "7.5" replaces the old text. Had
    // the 60 got in, the value would be 60750.
    user.Commit("６０"); // its keys pass no input method
    user.Type("7.5");
    EXPECT_EQ(box.GetValue(), 750);

    // Here the text stays as typed and ReadValue judges it. A comma must part off three digits,
    // only one point may occur, and none when there are no decimals; otherwise it returns no
    // value.
    for (auto [typed, decimals, value] : { std::tuple("50,5", 2, std::optional<int>()), { "1,005", 2, 100500 },
             { "1.2.3", 2, {} }, { "2.5", 0, {} }, { "25", 0, 25 } }) {
        box.SetDP(decimals);
        box.SetSel(0, -1);
        user.Type(typed);
        box.GetWindowText(text);
        EXPECT_EQ(text, typed);
        EXPECT_EQ(box.ReadValue(), value) << typed;
    }
}

TEST_F(ControlTest, ClearingTheAreasOfATipKeepsItsControls)
{
    CQOIconButton button;
    button.Create("", Shown, { 0, 0, 16, 16 }, &host, 1);
    CQOToolTip tip;
    ASSERT_TRUE(tip.Create(&host, 0));
    tip.AddWindowTool(&button, "放大");
    tip.AddWindowTool(&button, "縮小");
    CRect area { 50, 50, 80, 80 };
    tip.AddRectTool(&host, "甲", area, 0);
    tip.AddRectTool(&host, "乙", area, 1);
    // The second text for the same button replaces the first, whereas the two equal areas count
    // apart by their last argument. That makes one and two.
    EXPECT_EQ(tip.GetToolCount(), 3);
    tip.ClearAllToolTip(&host);
    EXPECT_EQ(tip.GetToolCount(), 1);
}
