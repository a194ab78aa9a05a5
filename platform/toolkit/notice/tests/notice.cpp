/*
 * Drives notices, the search for their places and the tray icon the way a user would, with
 * injected input and a clock that the tests advance themselves. NoticeOwner writes the reports of
 * a notice into a log, and Take empties it, so each check sees only what has come since the last.
 * Expected places are counted from the work area, mostly as lower right corners, and so hold for
 * any monitor that is large enough. The last test needs no windows: it calls PlacePopup with bare
 * rectangles.
 */
#include "platform/testing/app.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupControl.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/toolkit/notice/TrayIcon.h"
#include "platform/win/control.h"
#include "platform/win/hand.h"

#include <gtest/gtest.h>

namespace {

// Hears of notices, and deletes them when they have closed.
class NoticeOwner : public CWnd {
public:
    NoticeOwner()
    {
        CreateEx(
            0, AfxRegisterWndClass(0), "Owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 50, 50, 200, 100, nullptr, nullptr);
    }
    ~NoticeOwner() override { DestroyWindow(); }
    CString Take() { return std::exchange(log, CString()); }

    CString log;
    std::unique_ptr<CXTPPopupControl> notice;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_XTP_NOTICE)
            return CWnd::WindowProc(message, wParam, lParam);
        // With 1 the lParam is the item that was clicked, otherwise the notice whose state has
        // changed.
        if (wParam == 1)
            log += CString(FormatText("click%d ", reinterpret_cast<CXTPPopupItem*>(lParam)->GetID()));
        else {
            int state = reinterpret_cast<CXTPPopupControl*>(lParam)->GetPopupState();
            log += CString(FormatText("%d ", state));
            // The state is read and logged first, as the notice is gone after this. A plain
            // pointer to it that a test has kept must not be used from then on.
            if (state == xtpPopupClosed)
                notice.reset();
        }
        return 1;
    }
};

}

TEST(PopupControl, FadesStaysAndCloses)
{
    TestApp app;
    TestClock clock;
    TestUser user(app);
    NoticeOwner owner;
    owner.SetFocus();
    owner.notice = std::make_unique<CXTPPopupControl>();
    auto* notice = owner.notice.get();
    notice->AddItem(new CXTPPopupItem(CRect(0, 0, 200, 100), RGB(255, 255, 255), RGB(0, 0, 0)));
    notice->AddItem(new CXTPPopupItem(CRect(10, 30, 150, 50), "成交 2330"));
    notice->AddItem(new CXTPPopupItem(CRect(10, 60, 150, 80), "[ 詳細 ]", 0, 6701));
    notice->SetPopupSize({ 200, 100 });
    notice->SetAnimateDelay(200);
    notice->SetShowDelay(3000);
    ASSERT_TRUE(notice->Show(&owner));
    EXPECT_EQ(CXTPWindowRect(notice).BottomRight(), CXTPDrawHelpers::GetWorkArea(&owner).BottomRight());
    EXPECT_TRUE(ShowsText(*notice, "成交 2330"));
    // Longer than the 200 of the animation and far shorter than the 3000 of the stay: it has come
    // up fully, and has not begun to go.
    clock.Advance(app, 300);
    EXPECT_EQ(owner.Take(), "1 2 ");
    EXPECT_EQ(::GetFocus(), owner.m_hWnd); // which it never takes

    // At a height of 40 this hits the text between 30 and 50, which was given no ID: no click is
    // reported. The next one, at 70, hits the item with 6701.
    user.Click(*notice, { 20, 40 });
    EXPECT_EQ(owner.Take(), "");
    user.Click(*notice, { 20, 70 });
    EXPECT_EQ(owner.Take(), "click6701 ");
    user.Move(owner, { 5, 5 });
    clock.Advance(app, 3000);
    // The stay is over after the first step; this one leaves time for the animation. The last
    // state must be xtpPopupClosed, since only that makes the owner delete the notice.
    clock.Advance(app, 1500);
    EXPECT_EQ(owner.Take(), "3 0 ");
    EXPECT_FALSE(owner.notice);
}

TEST(PopupControl, APressForOneThatHasJustGoneByItselfIsNotForWhatLiesBelow)
{
    struct Page : CWnd {
        int presses = 0;

        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            // Counts a press only when HasJustCome denies that the page has just appeared under
            // the pointer.
            presses += message == WM_LBUTTONDOWN && !HasJustCome(*this);
            return CWnd::WindowProc(message, wParam, lParam);
        }
    };
    struct Notice : CXTPPopupControl {
        void OnClick(CXTPPopupItem*) override { Close(); }
    };
    constexpr int Shown = 3000, Fading = 200;
    TestApp app;
    TestClock clock;
    TestUser user(app);
    Page page;
    page.CreateEx(
        0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CXTPDrawHelpers::GetWorkArea(&page), nullptr, 0);
    user.isHurried = true;
    // Three cases: gone by itself, closed by the user at once, and closed by the user with an
    // animation. Only in the first may the press that follows be ignored.
    for (auto [isClosedByUser, animation] :
        { std::pair(false, int { xtpPopupNoAnimation }), { true, int { xtpPopupNoAnimation } }, { true, 1 } }) {
        // Keeps the cases apart, so that the end of one notice no longer counts as recent in the
        // next.
        clock.Advance(app, 1000);
        page.presses = 0;
        Notice notice;
        notice.AddItem(new CXTPPopupItem(CRect(0, 0, 20, 20), "×", 0, 1));
        notice.SetPopupSize({ 200, 100 });
        notice.SetPopupAnimation(animation);
        notice.SetAnimateDelay(Fading);
        notice.SetShowDelay(Shown);
        notice.Show(&page);
        // Taken while the notice still has a window, then turned into the page's coordinates for
        // the clicks after it has gone.
        auto below = CXTPWindowRect(&notice).CenterPoint();
        page.ScreenToClient(&below);
        user.Move(page, { 5, 5 });
        if (isClosedByUser)
            user.Click(notice, { 10, 10 });
        // Just until the notice has gone and no longer: the press must come right after that.
        clock.Advance(app, isClosedByUser ? Fading : Shown);
        ASSERT_FALSE(notice.m_hWnd);
        user.Click(page, below);
        EXPECT_EQ(page.presses, isClosedByUser);
        clock.Advance(app, 500);
        user.Click(page, below);
        // Half a second later the press counts in each case: 0 + 1 = 1 after one that went by
        // itself, 1 + 1 = 2 after one that the user closed.
        EXPECT_EQ(page.presses, 1 + isClosedByUser);
    }
}

TEST(PopupControl, APartThatIsPaintedAloneLooksAsBefore)
{
    TestApp app;
    NoticeOwner owner;
    CXTPPopupControl notice;
    notice.AddItem(new CXTPPopupItem(CRect(0, 0, 200, 100), RGB(30, 30, 30), RGB(0, 0, 0)));
    notice.AddItem(new CXTPPopupItem(CRect(10, 30, 190, 50), "成交 2330 晶圓代工 100 張", RGB(230, 230, 230)));
    notice.SetPopupSize({ 200, 100 });
    notice.SetPopupAnimation(xtpPopupNoAnimation);
    notice.Show(&owner);
    notice.UpdateWindow();
    auto read = [&] {
        std::vector<COLORREF> pixels;
        CClientDC dc(&notice);
        // Row by row: 450 is the pixel (50, 2).
        for (int i = 0; i < 200 * 100; ++i)
            pixels.push_back(dc.GetPixel(i % 200, i / 200));
        return pixels;
    };
    auto whole = read();
    // The part begins at 60, within the text that runs from 10 to 190, so the clip cuts through
    // it. Smoothed letters drawn once more without a fresh background would come out heavier, and
    // the pixels would differ.
    notice.InvalidateRect(CRect(60, 0, 200, 100), FALSE);
    notice.UpdateWindow();
    EXPECT_TRUE(read() == whole);
}

TEST(PopupControl, GivesWayToWhatTheUserDecidesAndOrdersIn)
{
    TestApp app;
    TestClock clock;
    NoticeOwner owner;
    auto area = CXTPDrawHelpers::GetWorkArea(&owner);
    CXTPPopupControl notice;
    notice.SetPopupSize({ 200, 100 });
    notice.SetPopupAnimation(xtpPopupNoAnimation);
    notice.SetShowDelay(3000);
    notice.Show(&owner);
    CWnd form;
    // The form takes the lower right 300 by 110, where the notice stands; the first free place is
    // right above it.
    form.CreateEx(WS_EX_KEEPSCLEAR, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, area.right - 300,
        area.bottom - 110, 300, 110, nullptr, nullptr);
    // Time enough for the notice to look around again.
    clock.Advance(app, 150);
    EXPECT_EQ(CXTPWindowRect(&notice).BottomRight(), CPoint(area.right, area.bottom - 110));
    form.MoveWindow(CRect(area.TopLeft(), CSize(300, 110)));
    clock.Advance(app, 150);
    EXPECT_EQ(CXTPWindowRect(&notice).BottomRight(), area.BottomRight()) << "where notices belong";

    form.MoveWindow(area); // nothing is left
    // Longer than the 3000 it may be shown: if the time out of sight counted, it could not come
    // back below.
    clock.Advance(app, 5000);
    EXPECT_FALSE(notice.IsWindowVisible());
    form.ShowWindow(SW_HIDE);
    clock.Advance(app, 150);
    EXPECT_TRUE(notice.IsWindowVisible());
    form.DestroyWindow();
    // Now it is in sight, and its time does run out.
    clock.Advance(app, 6500);
    EXPECT_FALSE(notice.m_hWnd);
}

TEST(PopupControl, AnUrgentOneWithoutRoomStandsWhereItsUserDoesNotWork)
{
    TestApp app;
    TestClock clock;
    NoticeOwner owner;
    auto area = CXTPDrawHelpers::GetWorkArea(&owner);
    CWnd ladders[2];
    // The two halves leave no column that is 200 wide, so PlacePopup finds nothing.
    for (int left = area.left; auto& ladder : ladders) {
        ladder.CreateEx(WS_EX_KEEPSCLEAR, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, left, area.top,
            area.Width() / 2, area.Height(), nullptr, nullptr);
        left += area.Width() / 2;
    }
    CXTPPopupControl notice;
    notice.SetPopupSize({ 200, 100 });
    notice.SetPopupAnimation(xtpPopupNoAnimation);
    notice.SetShowDelay(0);
    notice.Show(&owner);
    // One that isn't urgent waits out of sight when there is no room.
    EXPECT_FALSE(notice.IsWindowVisible());
    notice.SetUrgent(true);
    // Back and forth, so that the notice has to change sides in both directions.
    for (int used : { 0, 1, 0 }) {
        ladders[used].SetActiveWindow();
        clock.Advance(app, 1000);
        EXPECT_TRUE(notice.IsWindowVisible());
        // By the count of FindFreestPlace, a place of 200 by 100 scores 800 in the idle half and
        // 1600 in the one in use, where each point counts twice.
        EXPECT_FALSE(CRect().IntersectRect(CXTPWindowRect(&notice), CXTPWindowRect(&ladders[used]))) << used;
        EXPECT_EQ(CWnd::GetActiveWindow(), &ladders[used]);
    }
    for (auto& ladder : ladders)
        ladder.DestroyWindow();
}

TEST(PopupControl, KeepsClearOnlyWhatTheUserCanSee)
{
    TestApp app;
    CWnd frame, page, form;
    frame.CreateEx(0, nullptr, "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    page.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 300, 200), &frame, 1);
    // Two levels below the frame: the search must go down through windows that lack the style, and
    // list only this one.
    form.CreateEx(WS_EX_KEEPSCLEAR, nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 100, 300, 200), &page, 1);
    EXPECT_EQ(ListKeptClear(), std::vector<CRect> { CXTPWindowRect(&form) });
    SetBehind(page, true); // another page lies over it
    EXPECT_EQ(ListKeptClear(), std::vector<CRect>());
    SetBehind(page, false);
    // The form keeps its own styles, but nothing of it is on the screen.
    frame.ShowWindow(SW_MINIMIZE);
    EXPECT_EQ(ListKeptClear(), std::vector<CRect>());

    CWnd ladder, other;
    ladder.CreateEx(WS_EX_KEEPSCLEAR, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(100, 100, 200, 200), nullptr, 0);
    EXPECT_EQ(ListKeptClear().size(), 1u);
    // Active later than the ladder and around it on all sides: (100, 100)-(200, 200) lies wholly
    // within (0, 0)-(400, 300).
    other.CreateEx(0, nullptr, "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    EXPECT_EQ(ListKeptClear().size(), 0u);
    // The order of activation stays the same; the topmost style alone makes the difference.
    ladder.SetWindowPos(&CWnd::wndTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    EXPECT_EQ(ListKeptClear().size(), 1u) << "it is pinned";
    for (auto* window : { &ladder, &other, &frame })
        window->DestroyWindow();
}

TEST(PopupControl, KeepsClearWhatStaysAboveItsFrameOnlyDialogsDo)
{
    TestApp app;
    CWnd frame;
    frame.CreateEx(0, nullptr, "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    // The same form twice, owned by the frame both times: plain, and with the style of a tool
    // window.
    for (auto [isFloatingBar, exStyle] : { std::pair(false, DWORD()), { true, WS_EX_TOOLWINDOW } }) {
        CWnd form;
        form.CreateEx(
            WS_EX_KEEPSCLEAR | exStyle, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(100, 100, 200, 200), &frame, 0);
        form.SetActiveWindow();
        EXPECT_EQ(ListKeptClear().size(), 1u);
        // The frame is now the later one and encloses the form, which would hide any window that
        // doesn't stay above it.
        frame.SetActiveWindow();
        // The bool serves as the count: 0 for the plain form, 1 for the tool window.
        EXPECT_EQ(ListKeptClear().size(), isFloatingBar);
        form.DestroyWindow();
    }
    frame.DestroyWindow();
}

TEST(PopupControl, StandsWhereItWasDraggedButNeverHidesForThat)
{
    TestApp app;
    TestClock clock;
    TestUser user(app);
    NoticeOwner owner;
    auto area = CXTPDrawHelpers::GetWorkArea(&owner);
    CXTPPopupControl notice;
    notice.SetPopupSize({ 200, 100 });
    notice.SetPopupAnimation(xtpPopupNoAnimation);
    notice.SetShowDelay(0);
    notice.SetAllowMove(TRUE);
    notice.Show(&owner);
    CWnd form;
    form.CreateEx(WS_EX_KEEPSCLEAR, AfxRegisterWndClass(0), "", WS_POPUP, 0, 0, 1, 1, nullptr, nullptr);
    // Shows the form without making it active, and gives the notice time to react.
    auto cover = [&](const CRect& place) {
        form.MoveWindow(place);
        form.ShowWindow(SW_SHOWNA);
        clock.Advance(app, 150);
    };
    auto leave = [&] {
        user.Move(owner, { 5, 5 });
        clock.Advance(app, 150);
        // A hidden notice yields (0, 0), which fails the comparisons below: they check that it is
        // visible, too.
        return notice.IsWindowVisible() ? CXTPWindowRect(&notice).BottomRight() : CPoint();
    };
    CRect bottom(area.left, area.bottom - 110, area.right, area.bottom);
    CPoint above(area.right, bottom.top);

    // A move of 2 by 1 is too small for a drag, so the notice still belongs in the corner and
    // isn't bound to a chosen place.
    user.Drag(notice, { 20, 40 }, { 22, 41 }); // a click
    cover(bottom);
    EXPECT_EQ(leave(), above);
    user.Click(notice, { 20, 40 });
    form.ShowWindow(SW_HIDE);
    EXPECT_EQ(leave(), area.BottomRight()) << "where notices belong";

    user.Press(notice, { 20, 10 });
    user.Move(notice, { 20, 80 }); // partly off the screen, below a form
    user.Release(notice, { 20, 10 });
    // The strip of 30 that stays free below the form is too low for a height of 100, so the notice
    // goes above it.
    cover({ area.left, area.bottom - 60, area.right, area.bottom - 30 });
    EXPECT_EQ(leave(), CPoint(area.right, area.bottom - 60));
    form.ShowWindow(SW_HIDE);
    leave();

    // 100 to the left and 200 up: a real drag, whose end becomes the notice's own place.
    user.Drag(notice, { 20, 40 }, { -80, -160 });
    auto chosen = CXTPWindowRect(&notice).BottomRight();
    ASSERT_NE(chosen, area.BottomRight());
    EXPECT_EQ(leave(), chosen);
    // Covers only a quarter of its width and half of its height, but any overlap is enough to
    // drive it off.
    cover({ chosen.x - 50, chosen.y - 50, chosen.x, chosen.y });
    EXPECT_EQ(leave(), area.BottomRight());
    form.ShowWindow(SW_HIDE);
    // The detour to the corner hasn't replaced the place that the user chose.
    EXPECT_EQ(leave(), chosen);

    // With its bottom still 200 above that of the area, the new height would put the top 50 above
    // the area. It comes down by those 50, to 150, and keeps its right edge.
    notice.SetPopupSize({ 200, area.Height() - 150 });
    clock.Advance(app, 1000);
    EXPECT_EQ(leave(), CPoint(chosen.x, area.bottom - 150)) << "it has grown, and is seen whole";

    // Closed with the button still down: the unfinished drag must not carry over when the same
    // object is shown again.
    user.Press(notice, { 20, 40 });
    notice.Close();
    notice.Show(&owner);
    EXPECT_TRUE(notice.IsWindowVisible()) << "the next one";
}

TEST(PopupControl, StaysOutOfSightWhileTheProgramHides)
{
    TestApp app;
    TestClock clock;
    NoticeOwner owner;
    CXTPPopupControl notice, later;
    notice.Show(&owner);
    // This sets a flag and hides nothing by itself, so the open notice is hidden by hand. The
    // other one is first shown while the flag is set.
    HideNotices(true);
    notice.ShowWindow(SW_HIDE); // as all windows
    later.Show(&owner);
    // Time that passes while they are hidden must not use up their stay, or neither would come
    // back.
    clock.Advance(app, 5000);
    EXPECT_FALSE(notice.IsWindowVisible() || later.IsWindowVisible());
    HideNotices(false);
    clock.Advance(app, 1000);
    EXPECT_TRUE(notice.IsWindowVisible() && later.IsWindowVisible()) << "nobody has read them";
}

TEST(TrayIcon, WorksWithoutANotificationArea)
{
    TestApp app;
    NoticeOwner owner;
    CXTTrayIcon tray;
    ASSERT_TRUE(tray.Create("看盤", &owner, LoadIcon(IDI_INFORMATION)));
    tray.SetAnimateIcons({ LoadIcon(IDI_INFORMATION), LoadIcon(IDI_WARNING) });
    // These report success without a backend, so a caller needs no special case. HideIcon also
    // makes sure that the balloon below becomes a notice.
    EXPECT_TRUE(tray.StartAnimation(100) && tray.StopAnimation() && tray.HideIcon());
    CRect place;
    EXPECT_FALSE(tray.GetIconRect(place));
    EXPECT_EQ(place.Size(), CSize(40, 20));
    EXPECT_TRUE(tray.ShowBalloonTip("委託已成交", "成交回報"));

    // This icon isn't hidden: its balloon becomes a notice because there is no backend.
    CXTTrayIcon other;
    ASSERT_TRUE(other.Create("回報", &owner, LoadIcon(IDI_INFORMATION)) && other.ShowBalloonTip("連線中"));
    auto places = ListPopups(owner);
    ASSERT_EQ(places.size(), 2u);
    // The second notice had to find a place beside or above the first.
    EXPECT_FALSE(CRect().IntersectRect(places[0], places[1]));
}

TEST(PlacePopup, StacksUpwardsThenInColumnsAndFillsGaps)
{
    CRect area(0, 0, 250, 120);
    std::vector<CRect> shown;
    // Two of 50 fit into a height of 120. A third would have its top at 20 - 50 = -30, so the
    // search moves on to the column at 150, the left edge of the first two.
    for (CPoint corner : { CPoint(250, 120), CPoint(250, 70), CPoint(150, 120), CPoint(150, 70) }) {
        EXPECT_EQ(PlacePopup({ 100, 50 }, area, shown), corner);
        shown.emplace_back(corner.x - 100, corner.y - 50, corner.x, corner.y);
    }
    // The next column would end at 50, and 50 - 100 lies left of the area.
    EXPECT_FALSE(PlacePopup({ 100, 50 }, area, shown));
    // Takes out the second, at (150, 20)-(250, 70). The gap is found before any column further
    // left.
    shown.erase(shown.begin() + 1);
    EXPECT_EQ(PlacePopup({ 100, 50 }, area, shown), CPoint(250, 70));
    // In the right column only 20 remain above it, too few for 110. Its left edge, 140, gives the
    // next column, which is free from the bottom up.
    shown = { { 140, 20, 250, 120 } };
    EXPECT_EQ(PlacePopup({ 100, 110 }, area, shown), CPoint(140, 120)) << "beside a wider one";
}
