/*
 * Puts a display without a screen and a held clock under the window code. FakeDisplay hands out
 * FakeWindow objects that store part of what they are told; OnFakeScreen installs it, opens one
 * window and turns test input into DisplayEvents calls followed by PumpWaitingMessages. A test
 * sends input or moves the clock, then reads the fakes or the text that a CListener has gathered.
 * Reported events wait until messages are pumped, so results are read after that.
 */
#pragma once

#include "platform/afx.h"
#include "platform/backend/display.h"
#include "platform/base/clock.h"
#include "platform/win/hand.h"
#include "platform/win/loop.h"

#include <gtest/gtest.h>

// A screen that only remembers: what windows showed on it, and input as a user would make it.

struct FakeWindow : DisplayWindow {
    CRect bounds;
    CRect frame;
    CSize minimum;
    bool isVisible = false;
    bool isDragged = false;
    int state = 0; // the last that was asked for
    Surface* surface = nullptr;
    std::vector<CRect> changed;

    void SetBounds(const CRect& rect) override { bounds = rect; }
    CRect GetBounds() const override { return bounds; }
    void SetSizeLimits(CSize smallest, CSize) override { minimum = smallest; }
    void SetVisible(bool visible, bool) override { isVisible = visible; }
    void SetEnabled(bool) override { }
    void SetParent(DisplayWindow*) override { }
    void StackAbove(DisplayWindow*) override { }
    void Raise() override { }
    void Activate(bool) override { }
    void SetState(int command) override { state = command; }
    void SetMaximised(bool) override { }
    void SetOptions(const DisplayWindowOptions&) override { }
    void SetOwner(DisplayWindow*) override { }
    void SetTitle(const CString&) override { }
    void SetIcon(const Surface*) override { }
    void SetOpacity(int) override { }
    void SetShape(const std::vector<CRect>&) override { }
    CRect GetFrameMargins() const override { return frame; }
    // The flag is not cleared again, so a test that expects no drag has to check before it causes
    // one.
    bool BeginSystemDrag(int) override { return isDragged = true; }
    void SetSurface(Surface* pixels) override { surface = pixels; }
    void MarkChanged(const CRect& rect) override { changed.push_back(rect); }
    std::unique_ptr<Surface> TakePicture() override { return nullptr; }
};

struct FakeDisplay : Display {
    std::map<HWND, FakeWindow*> windows;
    int cursor = 0;
    CPoint pointer;
    std::set<int> keys;

    std::unique_ptr<DisplayWindow> CreateWindow(HWND handle, DisplayWindow*, const DisplayWindowOptions&) override
    {
        auto window = std::make_unique<FakeWindow>();
        // The caller owns the window. The map keeps a plain pointer, so look up a handle only
        // while its window exists.
        windows[handle] = window.get();
        return window;
    }
    void SetCursor(const Surface*, CPoint, int systemCursor) override { cursor = systemCursor; }
    CPoint GetCursorPosition() override { return pointer; }
    void SetCursorPosition(CPoint at) override { pointer = at; }
    bool IsKeyDown(int key) override { return keys.contains(key); }
    void SetFocus(HWND) override { }
    int GetScale(DisplayWindow*) override { return 1; }
    void Beep() override { }
    CString GetClipboardText() override { return {}; }
    void SetClipboard(const std::vector<std::pair<CString, std::string>>& data) override { clipboard = data; }
    std::string GetClipboardData(const CString& type) override
    {
        // The first entry of that type wins, and an absent type gives an empty string.
        for (auto& [name, bytes] : clipboard) {
            if (name == type)
                return bytes;
        }
        return {};
    }
    std::vector<Monitor> GetMonitors() override { return monitors; }

    std::vector<Monitor> monitors { { { 0, 0, 1000, 800 }, { 0, 0, 1000, 770 }, "one", 1, true } };
    std::vector<std::pair<CString, std::string>> clipboard;
};

// A top-level window at (100, 100), 400 x 300, on a fake screen with a held clock.
class OnFakeScreen : public testing::Test {
protected:
    // The display has to be in place before the first window is created, since that window gets
    // its DisplayWindow from it. Clock values are microseconds, and time stands still until
    // MoveClock.
    OnFakeScreen()
    {
        ReplaceDisplay(&m_display);
        HoldClock(1'700'000'000'000'000);
        m_top.CreateEx(0, nullptr, "top", WS_POPUP | WS_VISIBLE, CRect(100, 100, 500, 400), nullptr, 0);
        PumpWaitingMessages();
        NoteLook();
    }
    // Undoes the constructor in reverse order. The members of a derived fixture are gone by now,
    // so their windows have closed while the fake display was still installed.
    ~OnFakeScreen() override
    {
        m_top.DestroyWindow();
        PumpWaitingMessages();
        ReleaseClock();
        ReplaceDisplay(nullptr);
    }

    using Kind = DisplayEvents::MouseKind;

    // Points are measured in the top window's client area.
    void Mouse(Kind kind, CPoint at, int button = 0)
    {
        // Tests about hurried presses call DisplayEvents themselves to leave this step out.
        NoteLook();
        // The top window starts at (100, 100), so (10, 10) in it is (110, 110) on the screen. The
        // pointer stays there for a later Wheel.
        m_display.pointer = at + POINT { 100, 100 };
        DisplayEvents::Mouse(m_top, kind, button, 0, m_display.pointer);
        PumpWaitingMessages();
    }
    void Wheel(int delta)
    {
        DisplayEvents::Mouse(m_top, Kind::Wheel, 0, delta, m_display.pointer);
        PumpWaitingMessages();
    }
    void Key(int key, const char* text = "")
    {
        NoteLook();
        DisplayEvents::Key(m_top, true, key, 0, false, text);
        DisplayEvents::Key(m_top, false, key, 0, false, "");
        PumpWaitingMessages();
    }
    void NextFrame()
    {
        // 17 ms is a little more than one frame at 60 Hz.
        MoveClock(17'000);
        PumpWaitingMessages();
    }

    FakeDisplay m_display;
    CWnd m_top;
};

// Writes down the messages in a range that it gets, as "name:message".
class CListener : public CWnd {
public:
    explicit CListener(std::string name, std::string& log, UINT first = WM_MOUSEFIRST, UINT last = WM_MOUSELEAVE)
        : m_name(std::move(name))
        , m_log(log)
        , m_first(first)
        , m_last(last)
    {
    }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // Logged before the base class handles it, so messages sent meanwhile come later in the
        // text. The default range, 200 to 2a3 in hex, takes in capture changes, hovering and
        // leaving as well as moves and buttons.
        if (message >= m_first && message <= m_last && message != WM_SETCURSOR) {
            char text[64];
            std::snprintf(text, sizeof text, "%s%s:%x", m_log.empty() ? "" : " ", m_name.c_str(), message);
            m_log += text;
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }

private:
    std::string m_name;
    // Listeners may share one string, which then shows the order across windows. It must outlive
    // them.
    std::string& m_log;
    UINT m_first, m_last;
};
