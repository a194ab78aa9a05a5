/*
 * Checks who gets in first at a read-write lock, and that a critical section counts nested locks
 * of its own thread.
 */
#include "platform/sync/lock.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

TEST(ReadWriteLock, AWaitingWriterGoesBeforeLaterReaders)
{
    CReadWriteLock lock;
    std::atomic<int> step = 0;
    int writerStep = 0;
    int readerStep = 0;

    lock.LockShared();
    std::thread writer([&] {
        CReadWriteLockGuard guard(&lock, FALSE);
        writerStep = ++step;
    });
    while (lock.TryLock()) { // until the writer stands at the door
        lock.Unlock();
        std::this_thread::yield();
    }
    // Starts only once the writer waits. If later readers could pass it, this one would share the
    // lock at once and take step 1.
    std::thread reader([&] {
        CReadWriteLockGuard guard(&lock, TRUE);
        readerStep = ++step;
    });
    EXPECT_EQ(step, 0);
    lock.UnlockShared();
    writer.join();
    reader.join();
    EXPECT_EQ(writerStep, 1);
    EXPECT_EQ(readerStep, 2);
}

TEST(CriticalSection, ItsOwnThreadMayTakeItAgainAndOthersWait)
{
    CCriticalSection section;
    CSingleLock outer(&section, TRUE);
    CSingleLock inner(&section);
    EXPECT_TRUE(inner.Lock(0));
    EXPECT_TRUE(inner.Unlock());
    // The inner unlock undid one level only, so the outer lock still keeps this thread out.
    std::thread([&] { EXPECT_FALSE(section.Lock(5)); }).join();
    EXPECT_TRUE(outer.Unlock());
    std::thread([&] { EXPECT_TRUE(section.TryLock() && section.Unlock()); }).join();
}
