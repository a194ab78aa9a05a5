/*
 * Tests a warning mark, the popups that tell of failures, and the reading of log lines, each on
 * its own. The window tests run under a TestApp and give the tested object a plain popup window as
 * parent or owner, destroyed at the end. The log test needs no window: it works on strings and
 * hands one parsed line to the reading of the next.
 */
#include "app/frame/diagnosis/LogLine.h"
#include "app/frame/notices/TextPopups.h"
#include "app/frame/notices/WarningMsgStatic.h"
#include "platform/testing/app.h"

#include <gtest/gtest.h>

TEST(WarningMark, StaysUntilTheLastWarningEnds)
{
    TestApp app;
    CWnd bar;
    bar.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 100, 100), nullptr, 0);
    CWarningMsgStatic mark;
    int clicks = 0;
    mark.Create(&bar, [&] { ++clicks; });
    // Warnings 1 and 3 are kept apart: ending 1 leaves 3 on, so the mark stays and takes the first
    // click. Once 3 ends too the mark is hidden, and a click sent to it all the same is not
    // counted, which leaves one.
    mark.SetWarning(1, true);
    mark.SetWarning(3, true);
    mark.SetWarning(1, false);
    EXPECT_TRUE(mark.IsWindowVisible());
    mark.SendMessage(WM_LBUTTONDOWN);
    mark.SetWarning(3, false);
    EXPECT_FALSE(mark.IsWindowVisible());
    mark.SendMessage(WM_LBUTTONDOWN);
    EXPECT_EQ(clicks, 1);
    bar.DestroyWindow();
}

TEST(TextPopups, WhatFailsAgainAndAgainStandsThereOnce)
{
    TestApp app;
    CWnd owner;
    owner.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 100, 100), nullptr, 0);
    CTextPopups popups(owner);
    auto count = [] {
        int notices = 0;
        // EnumThreadWindows takes a plain function pointer, so the lambda captures nothing and
        // gets the counter by way of the LPARAM.
        auto add = [](HWND window, LPARAM sum) -> BOOL {
            // A popup that is collapsing still exists as a window, so its state is asked as well.
            auto* notice = DYNAMIC_DOWNCAST(CXTPPopupControl, CWnd::FromHandle(window));
            *reinterpret_cast<int*>(sum) += notice && notice->GetPopupState() != xtpPopupCollapsing;
            return TRUE;
        };
        EnumThreadWindows(GetCurrentThreadId(), add, reinterpret_cast<LPARAM>(&notices));
        return notices;
    };
    // Four calls with two different texts leave two popups, even though "alerts" comes between the
    // repeats.
    for (auto* text : { "lists", "lists", "alerts", "lists" })
        popups.ShowNotice({ .title = "not synchronised", .text = text });
    EXPECT_EQ(count(), 2);
    popups.CloseAll();
    // After CloseAll the same text must appear again, so closed notices may not count as still
    // standing.
    popups.ShowNotice({ .title = "not synchronised", .text = "lists" });
    EXPECT_EQ(count(), 1);
    owner.DestroyWindow();
}

TEST(LogLine, IsFilteredWithTheRecordThatItContinues)
{
    auto warning = LogLine::Read("2026-01-05 10:00:01.250 [16] Qo 4711 too  late \r", {});
    EXPECT_EQ(std::tuple(warning.source, warning.time, warning.content), std::tuple("Qo", "10:00:01.250", "too  late"));
    // The indented line takes source and level from the warning before it, so both pass and fail
    // alike. The source is compared without regard to case: "QO" lets "Qo" through.
    for (auto& line : { warning, LogLine::Read("    and more", warning) }) {
        EXPECT_TRUE(line.Passes("QO", LogLine::Warning));
        EXPECT_FALSE(line.Passes("", LogLine::Error) || line.Passes("PL", LogLine::Debug));
    }
    // Without the indentation the line is no continuation, and it passes even the filter for
    // errors that holds the warning back.
    EXPECT_TRUE(LogLine::Read("something else", warning).Passes("", LogLine::Error));
}
