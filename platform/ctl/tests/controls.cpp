/*
 * Drives the controls as a user would, with injected mouse and keyboard input, and checks the
 * state they report, the notifications their parent got and what was drawn. Most tests stand on
 * ControlTest, whose host window writes notifications down as "id:code"; Take() hands them over
 * and empties the record, so an expectation covers what came since the last Take(). Text,
 * selection and focus carry over from step to step within a test, so the order of the lines
 * matters.
 */
#include "platform/backend/display.h"
#include "platform/backend/inject.h"
#include "platform/ctl/button.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/datetime.h"
#include "platform/ctl/edit.h"
#include "platform/ctl/listbox.h"
#include "platform/ctl/spin.h"
#include "platform/ctl/static.h"
#include "platform/ctl/tab.h"
#include "platform/ctl/tests/host.h"
#include "platform/ctl/tooltip.h"
#include "platform/testing/clock.h"
#include "platform/win/hand.h"
#include "platform/win/scrollpart.h"

TEST(ScrollBarPart, KeepsThePositionInRangeAndMapsTheThumb)
{
    // 1000 rows, 100 of them seen: the thumb takes a tenth of the room between the arrows.
    ScrollBarPart bar(true);
    // The last position is the one that shows the final page: 999 - 100 + 1 = 900, so 5000 comes
    // back as 900.
    EXPECT_EQ(bar.SetInfo({ .fMask = SIF_ALL, .nMin = 0, .nMax = 999, .nPage = 100, .nPos = 5000 }), 900);
    // The arrows take one Thickness each, which leaves 1000 pixels; a page of 100 in 1000 rows
    // gets 100 of them.
    CRect rect(0, 0, ScrollBarPart::Thickness, 1000 + 2 * ScrollBarPart::Thickness);
    EXPECT_EQ(bar.GetThumb(rect).Height(), 100);
    EXPECT_EQ(bar.GetThumb(rect).bottom, rect.bottom - ScrollBarPart::Thickness);

    std::vector<std::pair<int, int>> sent;
    auto send = [&](int code, int position) { sent.emplace_back(code, position); };
    auto thumb = bar.GetThumb(rect);
    bar.Press(rect, { 5, thumb.top + 10 }, send);
    // The thumb can travel 1000 - 100 = 900 pixels over 900 positions, so 450 pixels up from 900
    // lands on 450. The press itself sends nothing.
    bar.Move(rect, { 5, thumb.top + 10 - 450 }, send);
    bar.Release(send);
    EXPECT_EQ(sent,
        (std::vector<std::pair<int, int>> { { SB_THUMBTRACK, 450 }, { SB_THUMBPOSITION, 450 }, { SB_ENDSCROLL, 0 } }));

    // Positions beyond 16 bits, and a bar with nothing to scroll.
    EXPECT_EQ(bar.SetInfo({ .fMask = SIF_ALL, .nMin = 0, .nMax = 2'000'000'000, .nPage = 10, .nPos = 1'999'999'999 }),
        1'999'999'991);
    // Ten rows and a page of ten leave 0 as the greatest position, so no part can be hit, not even
    // where an arrow would be.
    bar.SetInfo({ .fMask = SIF_ALL, .nMin = 0, .nMax = 9, .nPage = 10 });
    EXPECT_FALSE(bar.IsNeeded());
    EXPECT_EQ(bar.HitTest(rect, { 5, 5 }), ScrollBarPart::Part::None);
}

TEST(CalendarDay, MovesOverMonthsAndKnowsTheWeek)
{
    // Months are added before days. A day that the new month lacks falls back to its last one: 31
    // January 2024 plus a month is 29 February.
    struct {
        CalendarDay from;
        int months;
        int days;
        CalendarDay to;
    } cases[] = {
        { { 2024, 1, 31 }, 1, 0, { 2024, 2, 29 } },
        { { 2023, 12, 31 }, 2, 0, { 2024, 2, 29 } },
        { { 2024, 3, 1 }, 0, -1, { 2024, 2, 29 } },
        { { 2024, 12, 31 }, 0, 1, { 2025, 1, 1 } },
    };
    for (auto& c : cases)
        EXPECT_EQ(c.from.AddMonths(c.months).AddDays(c.days), c.to);
    // 9 June 2024 was a Sunday, which counts as 0. The extra parentheses keep the commas in the
    // braces from splitting the macro's arguments.
    EXPECT_EQ((CalendarDay { 2024, 6, 9 }.DayOfWeek()), 0);
    EXPECT_FALSE((CalendarDay { 2023, 2, 29 }.IsValid()));
    EXPECT_FALSE((CalendarDay { 2023, 13, 1 }.IsValid()));
}

TEST_F(ControlTest, ButtonClicksByMouseAndKeyButNotWhenLetGoOutside)
{
    CButton button;
    ASSERT_TRUE(button.Create("下單", Shown, CRect(10, 10, 110, 40), &host, 7));
    user.Click(button);
    EXPECT_EQ(host.Take(), "7:0");
    user.Press(button, { 5, 5 });
    EXPECT_TRUE(button.GetState() & BST_PUSHED);
    // x 500 lies beyond the button, which is 100 wide: the press is called off and no click is
    // told.
    user.Release(button, { 500, 5 });
    EXPECT_FALSE(button.GetState() & BST_PUSHED);
    EXPECT_EQ(host.Take(), "");
    user.Key(VK_SPACE);
    EXPECT_EQ(host.Take(), "7:0");
    EXPECT_TRUE(ShowsText(button, "下單"));
    button.EnableWindow(FALSE);
    user.Click(button);
    EXPECT_EQ(host.Take(), "");
}

TEST_F(ControlTest, RadioButtonsShareTheirGroupOnly)
{
    CButton buttons[5];
    for (int i = 0; i < 5; ++i) {
        // The second group begins with the fourth button; a check box stands among them.
        DWORD style = i == 2 ? BS_AUTOCHECKBOX : BS_AUTORADIOBUTTON;
        buttons[i].Create("x", Shown | style | (i == 0 || i == 3 ? WS_GROUP : 0),
            CRect(10, 10 + i * 20, 100, 28 + i * 20), &host, static_cast<UINT>(i + 1));
    }
    buttons[3].SetCheck(1);
    user.Click(buttons[0]);
    user.Click(buttons[2]);
    user.Click(buttons[1]);
    std::string checks;
    for (auto& button : buttons)
        checks += std::to_string(button.GetCheck());
    // Button 1 has cleared button 0; the check box (2) and the other group's button (3) keep their
    // marks.
    EXPECT_EQ(checks, "01110");
}

TEST_F(ControlTest, EditTellsItsChangesAndCountsBytesAndUnits)
{
    CEdit edit;
    ASSERT_TRUE(edit.Create(Shown | WS_BORDER | ES_AUTOHSCROLL, CRect(10, 10, 210, 32), &host, 5));
    edit.SetWindowText("台甲電");
    // EN_UPDATE (1024) comes before EN_CHANGE (768), and text set by code is told just like
    // typing.
    EXPECT_EQ(host.Take(), "5:1024 5:768");
    user.Click(edit);
    host.Take();
    // Positions count UTF-8 bytes: these characters take three each, so 3 to 6 is the middle one.
    // After "A" replaces it the caret stands at 3 + 1 = 4.
    edit.SetSel(3, 6);
    user.Type("A");
    EXPECT_EQ(host.Take(), "5:1024 5:768");
    CString text;
    edit.GetWindowText(text);
    EXPECT_EQ(text, "台A電");
    int start = 0, end = 0;
    edit.GetSel(start, end);
    EXPECT_EQ(start, 4);

    // Eight units: wide characters take two.
    edit.LimitText(8);
    edit.SetSel(0, -1);
    // Five such characters would need ten units, so the fifth is cut. The four that stay are 12
    // bytes, which shows that the limit does not count bytes.
    user.Type("晶片科技股");
    edit.GetWindowText(text);
    EXPECT_EQ(text, "晶片科技");
    edit.SetReadOnly();
    user.Type("x");
    edit.GetWindowText(text);
    EXPECT_EQ(text, "晶片科技");
    host.Take();
    host.SetFocus();
    EXPECT_EQ(host.Take(), "5:512");
}

TEST_F(ControlTest, HiddenEditDoesNotAppearWithItsParent)
{
    CWnd pane;
    pane.Create(nullptr, "", WS_CHILD, CRect(0, 0, 200, 100), &host, 1);
    CEdit edit;
    edit.Create(WS_CHILD, CRect(10, 10, 110, 30), &pane, 2);
    pane.ShowWindow(SW_SHOW);
    app.Pump();
    auto picture = TakePicture(pane);
    ASSERT_TRUE(picture);
    // Column 50 of row 20 crosses the field's place and row 90 the bare pane: equal pixels mean
    // that the field was not drawn.
    EXPECT_EQ(picture->Row(20)[50], picture->Row(90)[50]);
    edit.ShowWindow(SW_SHOW);
    app.Pump();
    EXPECT_EQ(TakePicture(pane)->Row(20)[50], 0xFFFFFFFF);
}

TEST_F(ControlTest, EditForWholeNumbersTakesThemAsTheyArePastedAndComposesNone)
{
    CEdit edit;
    edit.Create(Shown | ES_AUTOHSCROLL | ES_NUMBER, CRect(10, 10, 210, 32), &host, 5);
    user.Click(edit);
    // Selects the whole text first, so accepted input replaces it, while refused input leaves the
    // text of the step before. The results below therefore hang together in order.
    auto textAfter = [&](auto input) {
        edit.SetSel(0, -1);
        input();
        CString text;
        edit.GetWindowText(text);
        return text;
    };
    auto paste = [&](const char* text) {
        return textAfter([&] {
            GetDisplay().SetClipboard({ { "text/plain", text } });
            user.Key('V', { VK_CONTROL });
        });
    };
    EXPECT_EQ(textAfter([&] { user.Type("1a2"); }), "12");
    // Text committed by an input method is refused even though these are full-width digits; the 12
    // stays.
    EXPECT_EQ(textAfter([&] { user.Commit("３４"); }), "12");
    EXPECT_EQ(textAfter([&] { user.Type("1,000"); }), "1,000");
    EXPECT_EQ(host.GetDlgItemInt(5), 1000u);
    // The keypad's decimal key arrives with a comma as its text but must enter a point, since a
    // comma stands between thousands here.
    auto typeWithKeypad = [&] {
        user.Type("2");
        InjectKey(true, VK_DECIMAL, ","); // as on a German keyboard
        InjectKey(false, VK_DECIMAL, "");
        app.Pump();
        user.Type("5");
    };
    EXPECT_EQ(textAfter(typeWithKeypad), "2.5") << "not 25";
    EXPECT_EQ(host.GetDlgItemInt(5), 0u);
    // A pasted number loses its separators and line end, whereas a typed comma stays.
    EXPECT_EQ(paste("1,000\n"), "1000");
    // A paste that does not fit is refused whole instead of being stripped or cut, which would
    // give a different number.
    EXPECT_EQ(paste("12.5"), "1000") << "not 125";
    edit.LimitText(4);
    EXPECT_EQ(paste("20000"), "1000") << "not 2000";
}

TEST_F(ControlTest, ADoubleClickMarksAWholeNumber)
{
    CEdit edit;
    edit.Create(Shown | ES_AUTOHSCROLL, CRect(10, 10, 210, 32), &host, 5);
    auto marked = [&](const char* text) {
        edit.SetWindowText(text);
        user.DoubleClick(edit, { 8, 10 });
        user.Move(edit, { 12, 10 }); // the hand trembles
        int start = 0, end = 0;
        edit.GetSel(start, end);
        return end - start;
    };
    EXPECT_EQ(marked("183.5"), 5);
    // Separator and decimal point belong to the number, 7 characters in all; a space ends it, as
    // the 4 of 2330 below show.
    EXPECT_EQ(marked("1,234.5"), 7);
    EXPECT_EQ(marked("2330 2317"), 4);
}

// A program may drop characters before the field sees them.
TEST_F(ControlTest, EditSubclassDropsCharacters)
{
    class DigitsOnly : public CEdit {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            // Control characters lie below the space and pass on, so that keys such as Backspace
            // still work; other characters outside 0 to 9 end here and the base class does not see
            // them.
            if (message == WM_CHAR && wParam >= ' ' && (wParam < '0' || wParam > '9'))
                return 0;
            return CEdit::WindowProc(message, wParam, lParam);
        }
    } edit;
    edit.Create(Shown, CRect(10, 10, 210, 32), &host, 5);
    user.Click(edit);
    user.Type("1a2b3");
    CString text;
    edit.GetWindowText(text);
    EXPECT_EQ(text, "123");
}

TEST_F(ControlTest, AHandThatTremblesSelectsNoPartOfACode)
{
    CEdit edit;
    edit.Create(Shown | ES_AUTOHSCROLL, CRect(10, 10, 210, 32), &host, 5);
    edit.SetWindowText("00631L");
    // A press with a tremble marks nothing, a double click marks the whole code of 6 characters.
    for (auto [press, selected] : { std::pair(WM_LBUTTONDOWN, 0), { WM_LBUTTONDBLCLK, 6 } }) {
        for (int x = 5; x < 30; ++x) {
            edit.SendMessage(press, MK_LBUTTON, MAKELPARAM(x, 8));
            edit.SendMessage(WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(x + 2, 8));
            edit.SendMessage(WM_LBUTTONUP, 0, MAKELPARAM(x + 2, 8));
            int start = 0, end = 0;
            edit.GetSel(start, end);
            EXPECT_EQ(end - start, selected) << x;
        }
    }
}

// A combo box with the id 9 and six rows: three Chinese ones at 0 to 2, then Market, Limit and Lot
// at 3 to 5. Make must run first, since the box has no window until then.
class ComboTest : public ControlTest {
protected:
    void Make(DWORD style)
    {
        combo.Create(Shown | WS_VSCROLL | style, CRect(10, 10, 160, 200), &host, 9);
        for (auto* text : { "現股", "融資", "融券", "Market", "Limit", "Lot" })
            combo.AddString(text);
        app.Pump();
        host.Take();
    }
    CComboBox combo;
};

TEST_F(ComboTest, ClosedListMovesByKeysAndLetters)
{
    Make(CBS_DROPDOWNLIST);
    combo.SetCurSel(0);
    EXPECT_EQ(host.Take(), "");
    CRect rect;
    combo.GetWindowRect(&rect);
    EXPECT_LT(rect.Height(), 30) << "the height given is that of the dropped list";

    combo.SetFocus();
    host.Take();
    user.Key(VK_DOWN);
    EXPECT_EQ(combo.GetCurSel(), 1);
    EXPECT_EQ(host.Take(), "9:9 9:1");
    // "L" again goes on to the next; letters in quick succession make a prefix.
    user.Type("l");
    // The search starts behind the current row: from 1 it finds Limit at 4, and the next "l" leads
    // to Lot at 5.
    EXPECT_EQ(combo.GetCurSel(), 4);
    user.Type("l");
    EXPECT_EQ(combo.GetCurSel(), 5);
    user.Key(VK_HOME);
    TestClock clock;
    // Lets the earlier letters lapse, so that "lo" starts a new prefix. It leads to Lot, past
    // Limit, which "l" alone would have found first.
    clock.Advance(app, 2000);
    user.Type("lo");
    EXPECT_EQ(combo.GetCurSel(), 5);
}

TEST_F(ComboTest, DroppedListTakesTheMouseButNotTheFocus)
{
    Make(CBS_DROPDOWNLIST);
    combo.SetCurSel(0);
    user.Click(combo);
    EXPECT_TRUE(combo.GetDroppedState());
    EXPECT_EQ(CWnd::GetFocus(), &combo);
    EXPECT_EQ(host.Take(), "9:3 9:7");

    // The dropped list holds the mouse capture while it is open, which is how the tests get at it.
    CWnd* list = CWnd::GetCapture();
    ASSERT_TRUE(list);
    CRect row;
    list->SendMessage(LB_GETITEMRECT, 2, reinterpret_cast<LPARAM>(&row));
    user.Move(*list, row.CenterPoint());
    EXPECT_EQ(combo.GetCurSel(), 0) << "looking at a row does not choose it";
    user.Click(*list, row.CenterPoint());
    EXPECT_EQ(combo.GetCurSel(), 2);
    EXPECT_FALSE(combo.GetDroppedState());
    // CBN_SELENDOK (9), CBN_CLOSEUP (8), CBN_SELCHANGE (1): the list is already closed when the
    // change is told.
    EXPECT_EQ(host.Take(), "9:9 9:8 9:1");
    EXPECT_TRUE(ShowsText(combo, "融券"));

    // What the keys choose counts when it is taken.
    user.Click(combo);
    user.Key(VK_DOWN);
    EXPECT_EQ(host.Take(), "9:7");
    user.Key(VK_ESCAPE);
    EXPECT_EQ(combo.GetCurSel(), 2);
    EXPECT_FALSE(combo.GetDroppedState());
    // CBN_SELENDCANCEL (10) replaces 9 and no change is told, since the choice goes back to 2.
    EXPECT_EQ(host.Take(), "9:10 9:8");
    user.Click(combo);
    // One row height above row 2 is row 1. The mouse marks it, Up goes on from there to 0, and
    // Return takes that.
    user.Move(*list, row.CenterPoint() - CSize(0, row.Height()));
    user.Key(VK_UP);
    user.Key(VK_RETURN);
    EXPECT_EQ(combo.GetCurSel(), 0) << "from the row that is marked";
    EXPECT_EQ(host.Take(), "9:7 9:9 9:8 9:1");
    user.Key(VK_F4);
    user.Click(host, { 500, 400 });
    EXPECT_FALSE(combo.GetDroppedState());
}

TEST_F(ComboTest, AClickMeansTheRowThatWasSeenInTheDroppedList)
{
    Make(CBS_DROPDOWNLIST);
    HoldClock(GetWallTime());
    user.Click(combo);
    CWnd* list = CWnd::GetCapture();
    ASSERT_TRUE(list);
    user.isHurried = true;
    // Refills the open list, lets the given time pass and clicks on the second row. A click sooner
    // than HandDelay after the change counts for the row that stood there before, as the hand had
    // already set out.
    auto clickAfter = [&](std::initializer_list<const char*> rows, int microseconds) {
        // Makes the rows of the round before old enough to count as seen.
        MoveClock(HandDelay);
        for (combo.ResetContent(); auto* text : rows)
            combo.AddString(text);
        app.Pump();
        MoveClock(microseconds);
        CRect place;
        list->SendMessage(LB_GETITEMRECT, 1, reinterpret_cast<LPARAM>(&place));
        user.Click(*list, place.CenterPoint());
        return combo.GetCurSel();
    };
    // Row 1 showed 融資 until now and shows 融券 at the click. With 融資 gone there is nothing to
    // choose, and the list stays open.
    EXPECT_EQ(clickAfter({ "現股", "融券" }, HandDelay / 2), CB_ERR) << "融資 has gone";
    EXPECT_TRUE(combo.GetDroppedState());
    // 融券 stood at row 1 in the round before; it is now at 2, so 2 is chosen although 當沖 lies under
    // the mouse.
    EXPECT_EQ(clickAfter({ "現股", "當沖", "融券" }, HandDelay / 2), 2) << "融券 has moved down";
    user.Click(combo);
    EXPECT_EQ(clickAfter({ "現股", "當沖", "融資", "融券" }, HandDelay), 1);
    ReleaseClock();
}

TEST_F(ComboTest, ADoubleClickOnARowIsNotForWhatLiesBelowTheList)
{
    Make(CBS_DROPDOWNLIST);
    // Lies where the list drops down, so the second press of a double click would reach it once
    // the first has closed the list.
    CButton send;
    send.Create("送出", Shown, CRect(10, 40, 160, 200), &host, 5);
    user.Click(combo);
    CWnd* list = CWnd::GetCapture();
    ASSERT_TRUE(list);
    host.Take();
    user.DoubleClick(*list, { 20, 40 });
    EXPECT_EQ(combo.GetCurSel(), 2);
    EXPECT_EQ(host.Take(), "9:9 9:8 9:1");
    user.Click(send);
    EXPECT_EQ(host.Take(), "9:4 5:0");
}

TEST_F(ComboTest, DroppedListStaysOpenWhileItScrolls)
{
    Make(CBS_DROPDOWNLIST);
    for (int i = 0; i < 60; ++i)
        combo.AddString(std::to_string(i).c_str());
    combo.ShowDropDown();
    app.Pump();
    CWnd* list = CWnd::GetCapture();
    ASSERT_TRUE(list);
    CRect rect;
    list->GetWindowRect(&rect);
    // Press and release at once: the bar keeps the mouse in between.
    CPoint arrow(rect.right - 8, rect.bottom - 8);
    for (auto kind : { DisplayEvents::MouseKind::Press, DisplayEvents::MouseKind::Release })
        InjectMouse(*list, kind, VK_LBUTTON, 0, arrow);
    app.Pump();
    EXPECT_EQ(list->SendMessage(LB_GETTOPINDEX), 1);
    EXPECT_TRUE(combo.GetDroppedState());
    user.Click(*list, { 20, 5 });
    EXPECT_EQ(combo.GetCurSel(), 1);
}

TEST_F(ComboTest, EditableOneTellsTypingAndShowsTheChoice)
{
    Make(CBS_DROPDOWN);
    combo.SetFocus();
    host.Take();
    user.Type("2330");
    CString text;
    combo.GetWindowText(text);
    EXPECT_EQ(text, "2330");
    // One pair of CBN_EDITUPDATE (6) and CBN_EDITCHANGE (5) for each of the four characters.
    EXPECT_EQ(host.Take(), "9:6 9:5 9:6 9:5 9:6 9:5 9:6 9:5");
    user.Key(VK_DOWN);
    combo.GetWindowText(text);
    EXPECT_EQ(text, "現股");
    // The search ignores case and takes a prefix: "LO" passes Limit and finds Lot.
    EXPECT_EQ(combo.FindString(-1, "LO"), 5);
    host.DestroyWindow();
    EXPECT_FALSE(combo.GetSafeHwnd());
}

TEST_F(ControlTest, ListBoxKeepsAHundredThousandRowsQuick)
{
    CListBox list;
    list.Create(Shown | WS_VSCROLL | LBS_NOTIFY | LBS_EXTENDEDSEL, CRect(10, 10, 210, 210), &host, 3);
    list.SetRedraw(FALSE);
    for (int i = 0; i < 100'000; ++i)
        list.AddString(std::to_string(i).c_str());
    list.SetRedraw(TRUE);
    app.Pump();
    user.Click(list, { 20, 8 });
    user.Key(VK_END, { VK_SHIFT });
    EXPECT_EQ(list.GetSelCount(), 100'000);
    EXPECT_TRUE(list.GetStyle() & WS_VSCROLL) << "the bar comes when there are rows";
    EXPECT_TRUE(ShowsText(list, "99999"));
    // The list is 200 pixels high; drawing must touch the rows in view and not the whole stock.
    EXPECT_LT(DrawnTexts(list).size(), 20u);
    user.Key(VK_HOME);
    EXPECT_EQ(list.GetSelCount(), 1);
}

TEST_F(ControlTest, CheckListTogglesByBoxAndSpaceUnlessDisabled)
{
    CCheckListBox list;
    list.Create(Shown | LBS_NOTIFY | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS, CRect(10, 10, 210, 210), &host, 3);
    for (auto* text : { "成交", "委買", "委賣" })
        list.AddString(text);
    list.Enable(1, FALSE);
    user.Click(list, { 8, 8 });
    EXPECT_EQ(list.GetCheck(0), 1);
    // 40 is CLBN_CHKCHANGE. The click may tell other things as well, hence the search.
    EXPECT_NE(host.Take().find("3:40"), std::string::npos);
    int height = list.GetItemHeight(0);
    user.Click(list, { 8, height + 5 });
    EXPECT_EQ(list.GetCheck(1), 0);
    user.Key(VK_DOWN);
    user.Key(VK_SPACE);
    EXPECT_EQ(list.GetCurSel(), 2);
    EXPECT_EQ(list.GetCheck(2), 1);
    EXPECT_TRUE(ShowsText(list, "委賣"));
}

TEST_F(ControlTest, TabTellsTheUsersChoiceAndCanRefuse)
{
    CTabCtrl tabs;
    tabs.Create(Shown, CRect(10, 10, 310, 110), &host, 4);
    for (int i = 0; i < 3; ++i)
        tabs.InsertItem(i, ("分頁" + std::to_string(i)).c_str());
    tabs.SetCurSel(2);
    EXPECT_EQ(host.Take(), "");
    CRect rect;
    tabs.GetItemRect(1, &rect);
    user.Click(tabs, rect.CenterPoint());
    EXPECT_EQ(tabs.GetCurSel(), 1);
    // TCN_SELCHANGING (-552), TCN_SELCHANGE (-551), then NM_CLICK (-2).
    EXPECT_EQ(host.Take(), "4:-552 4:-551 4:-2");
    // A nonzero answer refuses the change, so tab 1 stays.
    host.answers[TCN_SELCHANGING] = [](NMHDR*) { return 1; };
    tabs.GetItemRect(0, &rect);
    user.Click(tabs, rect.CenterPoint());
    EXPECT_EQ(tabs.GetCurSel(), 1);
}

TEST_F(ControlTest, SpinChangesItsBuddyWithinTheRange)
{
    CEdit edit;
    edit.Create(Shown | WS_BORDER, CRect(10, 10, 100, 32), &host, 5);
    CSpinButtonCtrl spin;
    // UDS_AUTOBUDDY takes the window created just before, the edit field, as buddy; UDS_ARROWKEYS
    // makes Up and Down in that field turn the spin.
    spin.Create(WS_CHILD | WS_VISIBLE | UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_AUTOBUDDY | UDS_ARROWKEYS,
        CRect(0, 0, 10, 20), &host, 6);
    spin.SetRange(1, 1000);
    edit.SetWindowText("999");
    user.Click(edit);
    user.Key(VK_UP);
    CString text;
    edit.GetWindowText(text);
    EXPECT_EQ(text, "1,000");
    user.Key(VK_UP);
    EXPECT_EQ(spin.GetPos(), 1000);
    user.Click(spin, { 5, 18 });
    EXPECT_EQ(spin.GetPos(), 999);
    // The program may choose another step.
    host.answers[UDN_DELTAPOS] = [](NMHDR* header) {
        // Ten times the step: 999 - 10 = 989. The answer 0 lets the change go ahead.
        reinterpret_cast<NMUPDOWN*>(header)->iDelta *= 10;
        return 0;
    };
    user.Click(spin, { 5, 18 });
    EXPECT_EQ(spin.GetPos(), 989);
    // The number written by the spin is left selected, so the 5 replaces it.
    user.Type("5");
    EXPECT_EQ(spin.GetPos(), 5) << "not 5989";
}

TEST_F(ControlTest, ADateIsTypedWithZerosOrSeparators)
{
    CDateTimeCtrl date;
    date.Create(Shown, CRect(10, 10, 130, 34), &host, 5);
    for (auto* typed : { "20260115", "2026/01/15", "2026/1/15" }) {
        // Starts from a leap day: once 2026 is typed and the rest is unchanged, 29 February does
        // not exist, and the field must get over that.
        date.SetDate({ 2024, 2, 29 });
        user.Click(date, { 8, 10 });
        // Without separators full fields lead on by themselves; a separator after a full field
        // must not skip the next one, and after the single 1 it ends the month early.
        user.Type(typed);
        EXPECT_EQ(date.GetDate(), (CalendarDay { 2026, 1, 15 })) << typed;
    }
}

TEST_F(ControlTest, ParentGivesColorsAndPrintsWhatItDoesNotShow)
{
    class Pane : public CWnd {
    public:
        HBRUSH brush = nullptr;

    private:
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_ERASEBKGND) {
                CDC::FromHandle(reinterpret_cast<HDC>(wParam))->FillSolidRect(0, 0, 300, 100, RGB(0, 0, 200));
                return TRUE;
            }
            if (message != WM_CTLCOLORSTATIC)
                return CWnd::WindowProc(message, wParam, lParam);
            CDC::FromHandle(reinterpret_cast<HDC>(wParam))->SetTextColor(RGB(255, 0, 0));
            return reinterpret_cast<LRESULT>(brush);
        }
    } pane;
    pane.Create(nullptr, "", Shown, CRect(0, 0, 300, 100), &host, 1);
    CStatic label;
    label.Create("漲停", Shown, CRect(10, 10, 110, 30), &pane);
    // Reads one pixel of the pane; (105, 25) lies near the label's lower right corner, clear of
    // its text.
    auto backAt = [&](CPoint at) { return ToColor(TakePicture(pane)->Row(at.y)[at.x]); };
    CBrush green(RGB(0, 128, 0));
    pane.brush = green;
    label.Invalidate();
    app.Pump();
    EXPECT_EQ(FindText(label, "漲停")->color, RGB(255, 0, 0));
    EXPECT_EQ(backAt({ 105, 25 }), RGB(0, 128, 0));
    // NULL_BRUSH paints nothing, so the pane's blue has to show through the label, and the red
    // asked for must be adapted to it.
    pane.brush = GetStockObject(NULL_BRUSH);
    label.Invalidate();
    app.Pump();
    EXPECT_EQ(backAt({ 105, 25 }), RGB(0, 0, 200)) << "transparent: the parent's own ground";
    EXPECT_NE(FindText(label, "漲停")->color, RGB(255, 0, 0)) << "in a shade that can be read there";

    class Drawn : public CButton {
    public:
        UINT state = 0;
        void DrawItem(DRAWITEMSTRUCT* draw) override
        {
            state = draw->itemState;
            CDC::FromHandle(draw->hDC)->FillSolidRect(&draw->rcItem, RGB(1, 2, 3));
        }
    } button;
    button.Create("", Shown | BS_OWNERDRAW, CRect(150, 10, 250, 40), &pane, 5);
    button.SetState(TRUE);
    app.Pump();
    EXPECT_EQ(button.state, ODS_SELECTED);
    EXPECT_EQ(backAt({ 200, 20 }), RGB(1, 2, 3));
}

TEST_F(ControlTest, ThreadTipAsksTheWindowUnderTheMouse)
{
    class Pane : public CWnd {
        // The left part is one tool with a fixed id and rectangle, so moves inside it keep the
        // same tip; from x 101 on there is none.
        INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override
        {
            if (point.x > 100)
                return -1;
            info->uId = 5;
            info->rect = CRect(0, 0, 100, 100);
            info->lpszText = LPSTR_TEXTCALLBACK;
            return 5;
        }
        BOOL OnNotify(WPARAM, LPARAM lParam, LRESULT*) override
        {
            auto* request = reinterpret_cast<TOOLTIPTEXT*>(lParam);
            if (request->hdr.code != TTN_NEEDTEXT)
                return FALSE;
            request->lpszText = "加權指數\r\n22,597";
            return TRUE;
        }
    } pane;
    // With -1 the text would be drawn in a single line. The first move over the pane must set a
    // width again, which the height check below depends on.
    GetThreadToolTip()->SetMaxTipWidth(-1); // for the tips of another window
    pane.Create(nullptr, "", Shown, CRect(0, 0, 300, 200), &host, 1);
    pane.EnableToolTips();
    app.Pump();
    TestClock clock;
    user.Move(pane, { 20, 20 });
    auto* tip = GetThreadToolTip();
    EXPECT_FALSE(tip->IsWindowVisible());
    clock.Advance(app, 700);
    ASSERT_TRUE(tip->IsWindowVisible());
    EXPECT_TRUE(ShowsText(*tip, "加權指數"));
    CRect shown;
    tip->GetWindowRect(shown);
    EXPECT_GT(shown.Height(), 2 * CClientDC(tip).GetTextExtent("國").cy) << "two lines";
    user.Move(pane, { 200, 20 });
    EXPECT_FALSE(tip->IsWindowVisible());

    user.Move(pane, { 20, 20 });
    // The press calls off the tip that the move has just made due; otherwise it would be up after
    // the 700 ms.
    user.RightClick(pane, { 20, 20 });
    clock.Advance(app, 700);
    EXPECT_FALSE(tip->IsWindowVisible()) << "it would cover the menu";
}
