#pragma once

#include "platform/afx.h"

class TestApp;

// What a user does, by events that enter where the platform's own do. Points are client coordinates of the window. Each
// call serves messages until the program rests.

class TestUser {
public:
    explicit TestUser(TestApp& app)
        : m_app(app)
    {
    }

    void Move(HWND window, CPoint at);
    void Press(HWND window, CPoint at, int button = VK_LBUTTON);
    void Release(HWND window, CPoint at, int button = VK_LBUTTON);
    void Click(HWND window, CPoint at, int button = VK_LBUTTON);
    void Click(HWND window) { Click(window, CenterOf(window)); }
    void RightClick(HWND window, CPoint at) { Click(window, at, VK_RBUTTON); }
    void DoubleClick(HWND window, CPoint at);
    void Drag(HWND window, CPoint from, CPoint to);
    // Steps away from the user are positive, as of a wheel pushed forwards.
    void Wheel(HWND window, CPoint at, int steps);

    // Latin letters, digits and signs as single keys; other characters come from an input method.
    void Type(std::string_view text);
    // VK_*, with the modifiers held meanwhile: Key(VK_F5), Key('C', { VK_CONTROL }).
    void Key(int virtualKey, std::initializer_list<int> modifiers = {});
    void Compose(const CString& preedit);
    void Commit(const CString& text);

    static CPoint CenterOf(HWND window);

    bool isHurried = false; // he presses on without a look at what has changed

private:
    void Look();
    void Aim(HWND window, CPoint at);
    void Send(HWND window, CPoint at, int kind, int button, int wheelDelta = 0);

    TestApp& m_app;
};
