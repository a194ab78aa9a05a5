#include "util/ThreadPool.h"
#include "util/TimerThread.h"

#include "platform/sync/waitable.h"
#include "platform/win/wnd.h"

#include <atomic>
#include <gtest/gtest.h>

TEST(CThreadPool, RunsEveryTaskOnce)
{
    struct Sum {
        std::atomic<int> value = 0;
        std::atomic<int> count = 0;
        CEvent done { FALSE, TRUE };
    } sum;
    CThreadPool pool;
    Task task { 0,
        [](int value, void* context) {
            auto& total = *static_cast<Sum*>(context);
            total.value += value;
            if (++total.count == 100)
                total.done.SetEvent();
        },
        &sum };
    EXPECT_FALSE(pool.AddTask(&task));
    EXPECT_FALSE(pool.Start(0, 4, 8));
    ASSERT_TRUE(pool.Start(1, 4, 8));
    for (task.value = 1; task.value <= 100; ++task.value)
        ASSERT_TRUE(pool.AddTask(&task));
    EXPECT_EQ(WaitForSingleObject(sum.done, 5000), WAIT_OBJECT_0);
    EXPECT_EQ(sum.value, 5050);
    pool.Stop();
    EXPECT_FALSE(pool.AddTask(&task));
}

TEST(CTimerThread, PostsUntilStopped)
{
    class Receiver : public CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            count += message == WM_USER + 1;
            return CWnd::WindowProc(message, wParam, lParam);
        }

    public:
        int count = 0;
    } window;
    CTimerThread timer;
    EXPECT_FALSE(timer.Start(&window, WM_USER + 1, 1));
    ASSERT_TRUE(window.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0));
    ASSERT_TRUE(timer.Start(&window, WM_USER + 1, 1));
    MSG message;
    while (window.count < 3 && GetMessage(&message))
        DispatchMessage(&message);
    EXPECT_EQ(timer.Suspend(), 0);
    EXPECT_EQ(timer.Suspend(), 1);
    EXPECT_EQ(timer.Resume(), 2);
    timer.Stop();
    window.DestroyWindow();
}
