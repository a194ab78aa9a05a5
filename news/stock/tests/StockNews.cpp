/*
 * Checks that a hidden list stays as it is when news comes in, and has grown once it is shown and
 * asked for the same period again.
 */
#include "news/model/NewsCage.h"
#include "news/stock/StockNewsView.h"
#include "services/StockMgr.h"
#include "services/tests/World.h"
#include "shell/Messages.h"

TEST(StockNews, CatchUpWithWhatCameWhileTheyWereHidden)
{
    constexpr int Today = 20240923, Days = 31;
    makeNewsCage = []() -> std::unique_ptr<INewsCage> { return std::make_unique<CNewsCage>(); };
    World world;
    ASSERT_TRUE(world.Start());
    world.hub->ReloadNewsProviders();
    {
        // The inner block ends the view and its pane before the world that they use.
        CWnd pane;
        CStockNewsView view;
        ASSERT_TRUE(pane.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0));
        ASSERT_TRUE(view.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300), &pane, 1));
        view.ShowPeriod("TSE.TW", Today, Days);
        ASSERT_TRUE(view.GetNews());
        int count = view.GetNews()->GetCount();
        ASSERT_GT(count, 0);

        pane.ShowWindow(SW_HIDE);
        TestMarket().Seek(Today, 180000);
        world.app.Pump();
        // Hiding the parent was enough to make the view count as hidden, so this notice sets its
        // flag without a query.
        view.SendMessage(WM_RW_NOTIFY, RWS_NewsTickList);
        EXPECT_EQ(view.GetNews()->GetCount(), count);

        pane.ShowWindow(SW_SHOW);
        // Stock and period are unchanged, so it is the flag alone that brings about this query.
        view.ShowPeriod("TSE.TW", Today, Days);
        EXPECT_GT(view.GetNews()->GetCount(), count);
        pane.DestroyWindow();
    }
    makeNewsCage = nullptr;
}
