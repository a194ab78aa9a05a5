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
    auto makeTask = [&](int value) {
        return [&sum, value] {
            sum.value += value;
            if (++sum.count == 100)
                sum.done.SetEvent();
        };
    };
    EXPECT_FALSE(pool.AddTask(makeTask(0)));
    EXPECT_FALSE(pool.Start(0, 4, 8));
    ASSERT_TRUE(pool.Start(1, 4, 8));
    for (int value = 1; value <= 100; ++value)
        ASSERT_TRUE(pool.AddTask(makeTask(value)));
    EXPECT_EQ(WaitForSingleObject(sum.done, 5000), WAIT_OBJECT_0);
    EXPECT_EQ(sum.value, 5050);
    pool.Stop();
    EXPECT_FALSE(pool.AddTask(makeTask(0)));
}
