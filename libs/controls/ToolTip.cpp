/*
 * Shows tips for controls and areas by observing the messages of their windows, so that the owner
 * needn't relay them. Adding a tool also puts its window under watch through Watch, and OnObserved
 * then passes the mouse messages on to the tip control. The watch lasts until the destructor ends
 * it; clearing the areas leaves it in place.
 */
#include "libs/controls/ToolTip.h"

IMPLEMENT_DYNCREATE(CQOToolTip, CToolTipCtrl)

namespace {

constexpr int MaximumWidth = 480; // wide enough for a line of news; "\n" breaks lines

}

CQOToolTip::~CQOToolTip()
{
    for (auto window : m_watched)
        RemoveMessageObserver(window, this);
}

void CQOToolTip::Watch(HWND window)
{
    // A handle may have come back for another window since.
    RemoveMessageObserver(window, this);
    AddMessageObserver(window, this);
    // Each window is listed once, however many tools it has.
    if (std::ranges::find(m_watched, window) == m_watched.end())
        m_watched.push_back(window);
}

bool CQOToolTip::OnObserved(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT&)
{
    // The observer stays registered until the destructor, so messages can still arrive when the
    // tip window is already gone.
    if (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST && ::IsWindow(m_hWnd)) {
        MSG relayed { .hwnd = window, .message = message, .wParam = wParam, .lParam = lParam };
        ::GetCursorPos(&relayed.pt);
        RelayEvent(&relayed);
        // A request for WM_MOUSELEAVE is used up when that message comes, so each move asks again.
        TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = window };
        if (message == WM_MOUSEMOVE)
            TrackMouseEvent(&track);
    } else if (message == WM_MOUSELEAVE && ::IsWindow(m_hWnd)) {
        // WM_MOUSELEAVE lies outside the range of mouse messages above. A move without a window
        // fits no tool, which takes the tip away.
        MSG elsewhere { .message = WM_MOUSEMOVE };
        RelayEvent(&elsewhere);
    }
    return false;
}

BOOL CQOToolTip::Create(CWnd* parent, int)
{
    if (!CToolTipCtrl::Create(parent, TTS_ALWAYSTIP | TTS_NOPREFIX))
        return FALSE;
    SetMaxTipWidth(MaximumWidth);
    return TRUE;
}

BOOL CQOToolTip::AddWindowTool(CWnd* control, const char* text)
{
    if (!m_hWnd || !control || !control->GetSafeHwnd() || !AddTool(control, text))
        return FALSE;
    Watch(*control);
    return TRUE;
}

BOOL CQOToolTip::AddRectTool(CWnd* window, const char* text, const RECT* rect, UINT id)
{
    if (!m_hWnd || !window || !rect || !AddTool(window, text, rect, id))
        return FALSE;
    TOOLINFO tool { .hwnd = *window, .uId = id, .rect = *rect };
    // If the id was already in use, this moves its tool to the new rectangle.
    SendMessage(TTM_NEWTOOLRECT, 0, reinterpret_cast<LPARAM>(&tool));
    Watch(*window);
    auto isSame = [&](const Area& area) { return area.window == *window && area.id == id; };
    if (std::ranges::none_of(m_areas, isSame))
        m_areas.push_back({ *window, id });
    return TRUE;
}

void CQOToolTip::ClearAllToolTip(CWnd* window)
{
    if (!m_hWnd || !window)
        return;
    // The predicate runs once for each area, so it can delete the tool in the same pass. Tools of
    // controls aren't in this list and therefore stay.
    std::erase_if(m_areas, [&](const Area& area) {
        if (area.window != *window)
            return false;
        TOOLINFO tool { .hwnd = area.window, .uId = area.id };
        SendMessage(TTM_DELTOOL, 0, reinterpret_cast<LPARAM>(&tool));
        return true;
    });
}
