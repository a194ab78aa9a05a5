/*
 * Shows a short tip at a point on the screen and takes it away once the user presses something or
 * five seconds have passed. Both functions lead to one object a thread, so a new remark replaces
 * the one before. The object outlasts its window, which Show creates and Hide destroys.
 */
#include "platform/ctl/remark.h"

#include "platform/base/clock.h"
#include "platform/ctl/tooltip.h"
#include "platform/win/hand.h"

namespace {

constexpr UINT_PTR ToolId = 0xFFFFFF; // none that the window has itself
constexpr UINT_PTR LookTimer = 9;
constexpr UINT LookMs = 200;
constexpr std::int64_t ReadingTime = 5'000'000; // microseconds

class Remark : public CToolTipCtrl {
public:
    void Show(HWND window, CPoint at, const CString& text)
    {
        Hide();
        // Presses are counted from here, so the one that led to the remark does not close it.
        m_shownAt = GetSteadyTime();
        if (!Create(nullptr, TTS_ALWAYSTIP | TTS_NOPREFIX))
            return;
        TOOLINFO tool {
            .uFlags = TTF_TRACK, .hwnd = window, .uId = ToolId, .lpszText = const_cast<char*>(text.GetString())
        };
        SendMessage(TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
        SendMessage(TTM_TRACKPOSITION, 0, MAKELPARAM(at.x, at.y));
        SendMessage(TTM_TRACKACTIVATE, TRUE, reinterpret_cast<LPARAM>(&tool));
        SetTimer(LookTimer, LookMs);
    }
    void Hide()
    {
        if (m_hWnd)
            DestroyWindow();
    }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_TIMER || wParam != LookTimer)
            return CToolTipCtrl::WindowProc(message, wParam, lParam);
        // Looked at every 200 ms, so the tip may outlast a press by about that long.
        if (HasPressedSince(m_shownAt) || GetSteadyTime() > m_shownAt + ReadingTime)
            Hide();
        // The window may just have been destroyed, so the base class does not see this timer.
        return 0;
    }

    std::int64_t m_shownAt = 0;
};

Remark& TheRemark()
{
    // Never destroyed: its window goes with the others.
    thread_local auto* remark = new Remark;
    return *remark;
}

}

void ShowRemark(const CWnd& window, CPoint onScreen, const CString& text)
{
    TheRemark().Show(window.m_hWnd, onScreen, text);
}

void HideRemark()
{
    TheRemark().Hide();
}
