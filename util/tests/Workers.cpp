#include "util/ThreadPool.h"

#include "platform/sync/waitable.h"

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
