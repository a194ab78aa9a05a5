#include "platform/win/thread.h"
#include "platform/win/aside.h"

#include "platform/base/log.h"
#include "platform/win/tests/fake.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <semaphore>
#include <thread>
#include <vector>

namespace {

UINT AddOne(LPVOID param)
{
    ++*static_cast<std::atomic<int>*>(param);
    return 7;
}

struct Worker : CWinThread {
    DECLARE_DYNCREATE(Worker)

    BOOL InitInstance() override { return TRUE; }
    int ExitInstance() override { return CWinThread::ExitInstance() + 100; }
    BOOL PreTranslateMessage(MSG* message) override
    {
        sum += static_cast<int>(message->wParam);
        return CWinThread::PreTranslateMessage(message);
    }
    static inline std::atomic<int> sum = 0;
};

IMPLEMENT_DYNCREATE(Worker, CWinThread)

}

TEST(Thread, StartsSuspendedAndAnswersThroughItsHandle)
{
    std::atomic<int> runs = 0;
    auto* thread = AfxBeginThread(AddOne, &runs, THREAD_PRIORITY_BELOW_NORMAL, 0, CREATE_SUSPENDED);
    auto handle = DuplicateHandle(thread->m_hThread);
    DWORD exitCode = 0;
    EXPECT_EQ(WaitForSingleObject(handle, 1), WAIT_TIMEOUT);
    EXPECT_TRUE(GetExitCodeThread(handle, &exitCode));
    EXPECT_EQ(exitCode, STILL_ACTIVE);
    EXPECT_EQ(runs, 0);

    thread->ResumeThread(); // the object deletes itself
    EXPECT_EQ(WaitForSingleObject(handle, INFINITE), WAIT_OBJECT_0);
    GetExitCodeThread(handle, &exitCode);
    EXPECT_EQ(exitCode, 7U);
    EXPECT_EQ(runs, 1);
    CloseHandle(handle);

    // One that never ran may be deleted.
    delete AfxBeginThread(AddOne, &runs, THREAD_PRIORITY_NORMAL, 0, CREATE_SUSPENDED);
    EXPECT_EQ(runs, 1);
}

TEST(Thread, OneThatDoesNotStopIsGivenUp)
{
    static std::vector<std::string> log;
    log.clear();
    SetLogSink([](std::string_view line) { log.emplace_back(line); });
    struct Context {
        CEvent mayEnd;
        CEvent hasEnded;
    } context;
    auto* thread = AfxBeginThread(
        [](LPVOID param) -> UINT {
            auto* shared = static_cast<Context*>(param);
            shared->mayEnd.Lock();
            shared->hasEnded.SetEvent();
            return 1;
        },
        &context);
    auto handle = DuplicateHandle(thread->m_hThread);
    EXPECT_EQ(WaitForSingleObject(handle, 1), WAIT_TIMEOUT);
    EXPECT_TRUE(TerminateThread(handle, 42));
    EXPECT_EQ(WaitForSingleObject(handle, 0), WAIT_OBJECT_0);
    DWORD exitCode = 0;
    GetExitCodeThread(handle, &exitCode);
    EXPECT_EQ(exitCode, 42U);
    EXPECT_EQ(log.size(), 1U);
    SetLogSink(nullptr);

    context.mayEnd.SetEvent();
    EXPECT_TRUE(context.hasEnded.Lock());
    CloseHandle(handle);
}

// What libraries keep for a thread is cleared after its last statement, and they must still be there then.
TEST(ThreadDeathTest, TheProgramEndsAfterTheThreadsThatEndedAndWithoutThoseGivenUp)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    struct Rest {
        const char* text;
        int delayMs;
        ~Rest()
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(delayMs));
            std::fputs(text, stderr);
        }
    };
    auto endProgram = [] {
        static Rest library { "library", 0 };
        static_cast<void>(library);
        static CEvent never;
        SetLogSink([](std::string_view) { });
        auto* stuck = AfxBeginThread([](LPVOID) -> UINT { return never.Lock(); }, nullptr);
        TerminateThread(stuck->m_hThread, 1);

        auto clear = [](LPVOID) -> UINT {
            static thread_local Rest rest { "thread ", 100 };
            return rest.delayMs == 0;
        };
        auto* thread = AfxBeginThread(clear, nullptr, THREAD_PRIORITY_NORMAL, 0, CREATE_SUSPENDED);
        auto handle = DuplicateHandle(thread->m_hThread);
        thread->ResumeThread();
        WaitForSingleObject(handle, INFINITE);
        std::exit(0);
    };
    EXPECT_EXIT(endProgram(), testing::ExitedWithCode(0), "thread library");
}

TEST(Thread, AMessageLoopServesPostsFromTheFirstMomentOn)
{
    Worker::sum = 0;
    auto* thread = AfxBeginThread(RUNTIME_CLASS(Worker), THREAD_PRIORITY_NORMAL, 0, CREATE_SUSPENDED);
    auto handle = DuplicateHandle(thread->m_hThread);
    EXPECT_TRUE(thread->PostThreadMessage(1225, 1));
    EXPECT_TRUE(thread->PostThreadMessage(1225, 2));
    EXPECT_TRUE(thread->PostThreadMessage(WM_QUIT, 5));
    thread->ResumeThread();
    EXPECT_EQ(WaitForSingleObject(handle, INFINITE), WAIT_OBJECT_0);
    DWORD exitCode = 0;
    GetExitCodeThread(handle, &exitCode);
    EXPECT_EQ(exitCode, 105U);
    EXPECT_EQ(Worker::sum, 3);
    CloseHandle(handle);
    EXPECT_EQ(AfxBeginThread(RUNTIME_CLASS(CObject)), nullptr);
}

TEST(Thread, WaitingServesMessagesUntilTheObjectIsReady)
{
    static CEvent ready;
    auto main = GetCurrentThreadId();
    MSG message;
    PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE);
    SetTimer(nullptr, 0, 1, [](HWND, UINT, UINT_PTR id, DWORD) {
        KillTimer(nullptr, id);
        ready.SetEvent();
    });
    EXPECT_EQ(WaitWithMessages(ready, 10000), WAIT_OBJECT_0);

    // From another thread, while nothing happens here
    AfxBeginThread([](LPVOID) -> UINT { return ready.SetEvent(); }, nullptr);
    EXPECT_EQ(WaitWithMessages(ready, 10000), WAIT_OBJECT_0);

    PostThreadMessage(main, WM_QUIT, 3);
    EXPECT_EQ(WaitWithMessages(ready, 10000), WAIT_FAILED);
    EXPECT_FALSE(GetMessage(&message));
    EXPECT_EQ(message.wParam, 3U);
}

TEST(Thread, WhatBlocksIsAskedAside)
{
    CEvent isServed;
    MSG message;
    PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE);
    static HANDLE served = isServed;
    SetTimer(nullptr, 0, 1, [](HWND, UINT, UINT_PTR id, DWORD) {
        KillTimer(nullptr, id);
        SetEvent(served);
    });
    EXPECT_EQ(AskAside([] { return WaitForSingleObject(served, 10000); }), WAIT_OBJECT_0);
    EXPECT_EQ(AskAside([] { return WaitForSingleObject(served, 100); }, 1), std::nullopt);

    // Who prints and leaves still gets his page.
    PostQuitMessage(0);
    EXPECT_EQ(AskAside([] { return true; }, INFINITE, 10000), true);
    EXPECT_FALSE(GetMessage(&message));
}

// The splash: a painted top-level on a thread of its own, while the main thread makes its windows and sends to it.
TEST_F(OnFakeScreen, ASecondThreadShowsAWindowOfItsOwn)
{
    struct CSplash : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_SETTEXT)
                ++texts;
            if (message == WM_PAINT)
                ++paints;
            return CWnd::WindowProc(message, wParam, lParam);
        }
        int texts = 0, paints = 0;
    };
    std::binary_semaphore isShown { 0 };
    HWND window = nullptr;
    int texts = 0, paints = 0;
    std::thread thread([&] {
        CSplash splash;
        splash.CreateEx(WS_EX_TOPMOST, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
        window = splash;
        isShown.release();
        while (IsWindow(splash))
            PumpMessage();
        texts = splash.texts;
        paints = splash.paints;
    });
    isShown.acquire();
    CWnd main;
    main.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
    EXPECT_EQ(CWnd::GetActiveWindow(), &main);
    ::SendMessage(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>("loading"));
    ::SendMessage(window, WM_PAINT);
    ::PostMessage(window, WM_CLOSE);
    thread.join();
    EXPECT_EQ(texts, 1);
    EXPECT_GE(paints, 1);
    EXPECT_EQ(CWnd::GetActiveWindow(), &main);
}
