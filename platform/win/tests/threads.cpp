/*
 * Checks that windows of two threads live side by side: the second thread opens one and pumps its
 * own messages, while the main thread sends to it and then posts its end. The counts are copied
 * out as the thread ends and read after the join, so they need no lock.
 */
#include "platform/win/tests/fake.h"

#include <semaphore>
#include <thread>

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
        // Hands `window` over: the main thread may read it only after its acquire.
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
    // The sent WM_PAINT is one; the thread's loop may add paints of its own.
    EXPECT_GE(paints, 1);
    EXPECT_EQ(CWnd::GetActiveWindow(), &main);
}
