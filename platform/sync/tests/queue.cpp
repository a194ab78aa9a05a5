/*
 * Drives the message queue of the test's own thread with a clock that is held still, so that
 * timers and waiting times depend only on MoveClock. The fixture plugs in a client that turns each
 * delivered message into a call of Receiver::handle, whose default version writes a log. The tests
 * fill the queue first and then let Serve run the usual translate and dispatch loop. Two tests add
 * real threads, for sending and for posting.
 */
#include "platform/sync/queue.h"

#include "platform/base/clock.h"
#include "platform/base/constants.h"

#include <gtest/gtest.h>

#include <atomic>
#include <semaphore>
#include <thread>

namespace {

constexpr UINT Tick = WM_USER + 1;

// Windows of the test are plain records; what reaches them is written down.
struct Receiver {
    std::function<LRESULT(UINT, WPARAM, LPARAM)> handle;
};

class Queue : public testing::Test {
protected:
    Queue()
    {
        HoldClock(1'700'000'000'000'000);
        // The client takes plain function pointers, so these lambdas capture nothing; the window
        // for input therefore comes from the static theWindow.
        SetQueueClient({ [](void* object, HWND, UINT message, WPARAM wParam, LPARAM lParam) {
                            return static_cast<Receiver*>(object)->handle(message, wParam, lParam);
                        },
            [](MSG& message) {
                message.hwnd = theWindow;
                return true;
            } });
        m_window = theWindow = AllocateHandle(&m_receiver);
        m_receiver.handle = [this](UINT message, WPARAM wParam, LPARAM) {
            // A wParam of 0 is left out: a paint is logged as "paint", key 7 as "key7".
            m_log += (m_log.empty() ? "" : " ") + Name(message) + (wParam ? std::to_string(wParam) : "");
            return 0;
        };
    }
    ~Queue() override
    {
        if (IsWindow(m_window))
            ReleaseHandle(m_window);
        MSG rest;
        // The queue belongs to the thread and outlives the test, so leftovers would turn up in the
        // next one.
        while (PeekMessage(&rest, nullptr, 0, 0, PM_REMOVE)) { }
        ReleaseClock();
    }

    static std::string Name(UINT message)
    {
        switch (message) {
        case WM_PAINT:
            return "paint";
        case WM_TIMER:
            return "timer";
        case WM_KEYDOWN:
            return "key";
        case WM_CHAR:
            return "char";
        default:
            return "post";
        }
    }

    // The limit ends tests whose handler makes a new message for each one it gets.
    static void Serve(int count = 1000)
    {
        MSG message;
        while (count-- > 0 && PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }

    static void QueueKey(WPARAM key, char32_t typed = 0)
    {
        // Has no window yet; the client's second function fills it in when the key is served.
        MSG message { nullptr, WM_KEYDOWN, key };
        message.typed = typed;
        QueueInput(message);
    }

    inline static HWND theWindow = nullptr;
    Receiver m_receiver;
    HWND m_window;
    std::string m_log;
};

}

TEST_F(Queue, ServesPostedThenInputThenPaintsThenTimers)
{
    // Everything is queued in the reverse of the expected order, so the log shows the ranking and
    // not the order of arrival. The clock moves 10'000 microseconds, which makes the 10 ms timer
    // due, and the two paint requests merge into one.
    SetTimer(m_window, 9, 10);
    MoveClock(10'000);
    SetPaintPending(m_window, true);
    SetPaintPending(m_window, true);
    QueueKey(7);
    PostMessage(m_window, Tick, 1);
    PostMessage(m_window, Tick, 2);
    Serve();
    EXPECT_EQ(m_log, "post1 post2 key7 paint timer9");
}

// A storm of messages, each of which takes a millisecond and posts the next.
TEST_F(Queue, LetsNoStreamStarveTheRest)
{
    int posted = 0, keyAfter = 0, paintAfter = 0, timerAfter = 0;
    m_receiver.handle = [&](UINT message, WPARAM, LPARAM) {
        if (message == Tick) {
            ++posted;
            MoveClock(1'000);
            PostMessage(m_window, Tick);
        } else
            (message == WM_KEYDOWN ? keyAfter : message == WM_PAINT ? paintAfter : timerAfter) = posted;
        return 0;
    };
    SetTimer(m_window, 1, 5);
    QueueKey('A');
    SetPaintPending(m_window, true);
    PostMessage(m_window, Tick);
    Serve(60);
    // At one millisecond per post the counts are also waiting times: the key gets its turn after
    // 10 ms, the paint after 33 ms. The timer, though due after 5 ms, comes behind both.
    EXPECT_EQ(keyAfter, 10);
    EXPECT_EQ(paintAfter, 33);
    EXPECT_GE(timerAfter, 33);
}

TEST_F(Queue, LetsATimerTickUnderEndlessPainting)
{
    int ticks = 0;
    m_receiver.handle = [&](UINT message, WPARAM, LPARAM) {
        if (message == WM_PAINT) {
            MoveClock(5'000);
            // Asks for the next paint while handling this one, so without some fairness the timer
            // would never have its turn.
            SetPaintPending(m_window, true);
        } else
            ++ticks;
        return 0;
    };
    SetTimer(m_window, 1, 20);
    SetPaintPending(m_window, true);
    Serve(40);
    // Three ticks of 20 ms need 60 ms, which is 12 paints of 5 ms; 40 messages leave ample room.
    EXPECT_GE(ticks, 3);
}

TEST_F(Queue, KeepsOneTickForEachTimerAndDropsItWhenKilled)
{
    SetTimer(m_window, 1, 10);
    SetTimer(m_window, 2, 15);
    // Ten periods of the first timer and six of the second go by, but each is reported once.
    MoveClock(100'000);
    Serve();
    EXPECT_EQ(m_log, "timer1 timer2");

    MoveClock(100'000);
    // Timer 1 is already due here, so killing it must also take back the tick that was not served
    // yet.
    KillTimer(m_window, 1);
    Serve();
    EXPECT_EQ(m_log, "timer1 timer2 timer2");
}

TEST_F(Queue, PutsTheTypedCharacterBeforeTheNextKey)
{
    QueueKey('A', U'a');
    // Types nothing, so no character follows it. It is in the queue before the first key is
    // served, and 'a' (97) must still get in front of it.
    QueueKey(VK_RETURN);
    Serve();
    EXPECT_EQ(m_log, "key65 char97 key13");
}

TEST_F(Queue, FreesPayloadsThatAreNeverDelivered)
{
    // The deleter is a plain function pointer and can't capture, hence a static, which is reset
    // because it outlives a run.
    static int freed;
    freed = 0;
    auto free = [](LPARAM payload) {
        delete reinterpret_cast<int*>(payload);
        ++freed;
    };
    auto post = [&] { return PostMessageOwned(m_window, Tick, 0, reinterpret_cast<LPARAM>(new int), free); };
    EXPECT_TRUE(post());
    EXPECT_TRUE(post());
    ReleaseHandle(m_window);
    EXPECT_EQ(freed, 2);
    // A refused post frees its payload too, so the caller has nothing to clean up.
    EXPECT_FALSE(post());
    EXPECT_EQ(freed, 3);
}

TEST_F(Queue, HasRoomForEndlessWindowsAndNeverReusesAHandle)
{
    constexpr int MoreThanFitAtOnce = 1'100'000;
    Receiver other;
    auto first = AllocateHandle(&other);
    ReleaseHandle(first);
    // Only one of these handles is alive at a time. The old one must stay dead and must not come
    // back, however often its place is used again.
    for (int i = 0; i < MoreThanFitAtOnce; ++i) {
        auto next = AllocateHandle(&other);
        ASSERT_NE(first, next);
        ASSERT_FALSE(IsWindow(first));
        ReleaseHandle(next);
    }
}

TEST_F(Queue, FindsMessagesByWindowAndRange)
{
    PostMessage(m_window, Tick, 1);
    PostMessage(m_window, Tick + 5, 2);
    PostMessage(m_window, Tick, 3);
    MSG message;
    // Looks without taking, so the next call finds the same message; the third then finds none.
    // The two outside the range keep their order.
    ASSERT_TRUE(PeekMessage(&message, m_window, Tick + 5, Tick + 5, PM_NOREMOVE));
    ASSERT_TRUE(PeekMessage(&message, m_window, Tick + 5, Tick + 5, PM_REMOVE));
    EXPECT_EQ(message.wParam, 2u);
    EXPECT_FALSE(PeekMessage(&message, m_window, Tick + 5, Tick + 5, PM_REMOVE));
    Serve();
    EXPECT_EQ(m_log, "post1 post3");
}

// Two threads that own windows and send to each other at the same time both get their answers.
TEST_F(Queue, AnswersAcrossThreadsWhileItWaits)
{
    Receiver workerReceiver;
    std::binary_semaphore ready { 0 };
    HWND workerWindow = nullptr;
    LRESULT fromMain = 0;
    m_receiver.handle = [](UINT, WPARAM wParam, LPARAM) { return static_cast<LRESULT>(wParam) + 1; };
    std::thread worker([&] {
        workerReceiver.handle = [&](UINT message, WPARAM wParam, LPARAM) -> LRESULT {
            if (message == WM_CLOSE)
                PostQuitMessage(0);
            else
                fromMain = SendMessage(m_window, Tick, wParam * 2);
            return fromMain * 10;
        };
        workerWindow = AllocateHandle(&workerReceiver);
        ready.release();
        MSG message;
        while (GetMessage(&message))
            DispatchMessage(&message);
        ReleaseHandle(workerWindow);
    });
    ready.acquire();
    // The worker gets 20 and sends 40 back; this thread answers 41 from inside its wait, and the
    // worker returns 41 * 10.
    EXPECT_EQ(SendMessage(workerWindow, Tick, 20), 410);
    // The handler answers this with PostQuitMessage, which ends the worker's GetMessage loop.
    // After the join its window is dead: sending gives 0, posting FALSE.
    PostMessage(workerWindow, WM_CLOSE);
    worker.join();
    EXPECT_EQ(fromMain, 41);
    EXPECT_EQ(SendMessage(workerWindow, Tick), 0);
    EXPECT_FALSE(PostMessage(workerWindow, Tick));
}

TEST_F(Queue, KeepsTheOrderOfEachPostingThread)
{
    constexpr int Count = 2000;
    std::vector<WPARAM> seen[3];
    // Runs on this thread only, so the vectors need no lock.
    m_receiver.handle = [&](UINT, WPARAM wParam, LPARAM thread) {
        seen[thread].push_back(wParam);
        return 0;
    };
    std::vector<std::thread> threads;
    for (LPARAM thread = 0; thread < 3; ++thread) {
        threads.emplace_back([&, thread] {
            for (WPARAM i = 0; i < Count; ++i)
                PostMessage(m_window, Tick, i, thread);
        });
    }
    MSG message;
    for (int i = 0; i < 3 * Count; ++i) {
        // Waits for messages still to be posted, so the loop must ask for exactly as many as the
        // threads send. The three streams may mix; only the order within each is checked.
        ASSERT_TRUE(GetMessage(&message));
        DispatchMessage(&message);
    }
    for (auto& thread : threads)
        thread.join();
    for (auto& numbers : seen) {
        EXPECT_EQ(numbers.size(), static_cast<std::size_t>(Count));
        EXPECT_TRUE(std::is_sorted(numbers.begin(), numbers.end()));
    }
}
