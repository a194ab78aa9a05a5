/*
 * Checks the order of tasks, exceptions, stopping and restarting, with promises instead of sleeps.
 */
#include "libs/program/TaskQueue.h"

#include <atomic>
#include <future>
#include <gtest/gtest.h>

TEST(CTaskQueue, RunsInOrderAndSurvivesExceptions)
{
    CTaskQueue queue("test");
    std::vector<int> done;
    std::promise<void> last;
    queue.Push([&] { done.push_back(1); });
    queue.Push([] { throw std::runtime_error("broken"); });
    queue.Push([&] { done.push_back(2), last.set_value(); });
    queue.Start();
    // A second Start must not add a worker, which could run the tasks out of order.
    queue.Start();
    last.get_future().wait();
    EXPECT_EQ(done, (std::vector { 1, 2 }));
}

TEST(CTaskQueue, StopFinishesTheRunningTaskAndDropsTheRest)
{
    CTaskQueue queue("test");
    std::promise<void> begun, dropped;
    std::atomic<int> done = 0;
    queue.Push([&] { begun.set_value(), dropped.get_future().wait(), ++done; });
    // The deleter runs when the dropped task is destroyed, and lets the first one end. So
    // Stop(true) returns only if it clears the list before it joins.
    queue.Push([&, tellsItsEnd = std::shared_ptr<void>(nullptr, [&](void*) { dropped.set_value(); })] { done += 10; });
    queue.Start();
    begun.get_future().wait();
    queue.Stop(true);
    EXPECT_EQ(done, 1);
    std::promise<void> again;
    queue.Push([&] { again.set_value(); });
    queue.Start();
    again.get_future().wait();
    EXPECT_EQ(done, 1);
}
