/*
 * Takes one bar through its life: created hidden, shown, filled with its book, resized, closed,
 * destroyed and created again on the same object.
 */
#include "unplaced/TradeBookBar.h"
#include "demo/testing/TestDealing.h"

#include <gtest/gtest.h>

TEST(TradeBookBar, FillsItsWindowAndComesBackAfterClosing)
{
    constexpr UINT AccountsText = 44303;
    TestQuotes quotes;
    TestDealing dealing;
    CWnd window;
    window.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1100, 500), nullptr, 0);
    CTradeBookBar bar;
    ASSERT_TRUE(bar.Create(window, AccountsText));
    EXPECT_FALSE(bar.IsWindowVisible());
    bar.ShowWindow(SW_SHOW);
    bar.LoadBook();
    EXPECT_TRUE(bar.GetBook().GetShownLeafPage());
    bar.MoveWindow(0, 0, 600, 300);
    CRect client, book;
    bar.GetClientRect(client);
    bar.GetBook().GetClientRect(book);
    EXPECT_EQ(book, client);
    // Closing has to hide the bar and keep its window, so the handle must still be set afterwards.
    bar.SendMessage(WM_CLOSE);
    EXPECT_TRUE(bar.m_hWnd && !bar.IsWindowVisible());

    bar.DestroyWindow(); // as a logout does
    // The object must accept a second Create once its window is gone, and LoadBook has to bring up
    // a leaf page again.
    ASSERT_TRUE(bar.Create(window, AccountsText));
    bar.LoadBook();
    EXPECT_TRUE(bar.GetBook().GetShownLeafPage());
    bar.DestroyWindow();
    window.DestroyWindow();
}
