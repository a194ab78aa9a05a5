/*
 * Checks what a wait takes and what it leaves, how handles share an object, and what becomes of a
 * mutex whose holder ends, be it a thread or a process.
 */
#include "platform/sync/waitable.h"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <thread>
#include <unistd.h>

TEST(Wait, TakesTheFirstReadyObjectAndOnlyThat)
{
    CEvent automatic(TRUE);
    CEvent manual(TRUE, TRUE);
    const HANDLE both[] = { automatic, manual };
    EXPECT_EQ(WaitForMultipleObjects(both, FALSE, 0), WAIT_OBJECT_0);
    // The first wait reset the automatic event, so the second object is now the first ready one.
    EXPECT_EQ(WaitForMultipleObjects(both, FALSE, 0), WAIT_OBJECT_0 + 1);
    EXPECT_EQ(WaitForMultipleObjects(both, TRUE, 0), WAIT_TIMEOUT);
    EXPECT_EQ(WaitForSingleObject(manual, 0), WAIT_OBJECT_0); // the failed wait took nothing

    std::thread setter([&] { automatic.SetEvent(); });
    EXPECT_EQ(WaitForMultipleObjects(both, TRUE, INFINITE), WAIT_OBJECT_0);
    setter.join();
    // The wait for both took the automatic event again.
    EXPECT_EQ(WaitForSingleObject(automatic, 1), WAIT_TIMEOUT);
}

TEST(Wait, AClosedHandleFailsAndADuplicateGoesOn)
{
    auto first = CreateEvent(FALSE, FALSE);
    auto second = DuplicateHandle(first);
    EXPECT_TRUE(SetEvent(first));
    EXPECT_TRUE(CloseHandle(first));
    EXPECT_FALSE(CloseHandle(first));
    EXPECT_EQ(WaitForSingleObject(first, INFINITE), WAIT_FAILED);
    // Both handles lead to one event, so the set made through the closed one is still there.
    EXPECT_EQ(WaitForSingleObject(second, INFINITE), WAIT_OBJECT_0);
    CloseHandle(second);
}

TEST(Mutex, AThreadThatEndsGivesItBack)
{
    CMutex mutex;
    std::thread([&] { EXPECT_TRUE(mutex.Lock() && mutex.Lock()); }).join();
    // The thread held it twice; its end gives back both levels at once, and the next owner is
    // told.
    EXPECT_EQ(WaitForSingleObject(mutex, INFINITE), WAIT_ABANDONED_0);
    EXPECT_TRUE(mutex.Unlock());
    std::thread([&] { EXPECT_FALSE(mutex.Unlock()); }).join();
}

TEST(Mutex, ItsNameIsKnownToOtherProcessesAndFreeWhenTheyEnd)
{
    auto name = "sync test " + std::to_string(getpid());
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    auto child = fork();
    if (child == 0) {
        CMutex mutex(TRUE, name.c_str());
        char answer = mutex.AlreadyExisted() ? 'y' : 'n';
        _exit(write(ready[1], &answer, 1) == 1 && read(ready[0], &answer, 0) == 0 && pause() == 0);
    }
    char answer = 0;
    // Waits until the child has the mutex; pause() then keeps it alive and holding.
    ASSERT_EQ(read(ready[0], &answer, 1), 1);
    EXPECT_EQ(answer, 'n');
    {
        CMutex mutex(FALSE, name.c_str());
        EXPECT_TRUE(mutex.AlreadyExisted());
        EXPECT_FALSE(mutex.Lock(1));
        kill(child, SIGKILL); // without giving it back
        // The child must be gone before the lock is tried.
        waitpid(child, nullptr, 0);
        EXPECT_TRUE(mutex.Lock());
        EXPECT_TRUE(mutex.Unlock());
    }
    EXPECT_FALSE(CMutex(FALSE, name.c_str()).AlreadyExisted());
}
