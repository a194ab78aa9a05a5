/*
 * Follows the top-level windows through changes of the monitors. The first change of a burst
 * records where the windows are, and later ones only restart the timer. When it fires, OnSettled
 * sends home what can go, pulls into sight what lies on no monitor, and only then compares the
 * record with the monitors, so that the refuge it notes is where a window ended up. Maximising is
 * left to a second timer, which looks several times.
 */
#include "platform/win/displaced.h"

#include "platform/win/dispatch.h"
#include "platform/win/record.h"

#include <algorithm>

namespace {

// A plug makes several changes, and the window manager rearranges what it manages.
constexpr UINT SettlingMs = 1000;
constexpr UINT MovingMs = 300;
constexpr int MostLooks = 6; // at what is to be maximised: on a busy machine the manager may still be arranging it
constexpr int WidestBorder = 16; // which the manager may give, or take

// The centre decides: a window that hangs over an edge still counts as being there.
bool IsOnAMonitor(const CRect& rect)
{
    return std::ranges::any_of(
        FindDisplay()->GetMonitors(), [&](auto& monitor) { return monitor.bounds.PtInRect(rect.CenterPoint()); });
}

// Compares edge by edge: a window shifted by 10 and also widened by 10 has its right edge off by
// 20, and is no longer alike.
bool IsAlike(const CRect& a, const CRect& b)
{
    return std::max({ std::abs(a.left - b.left), std::abs(a.top - b.top), std::abs(a.right - b.right),
               std::abs(a.bottom - b.bottom) })
        <= WidestBorder;
}

}

// Without a known refuge nothing can be said, so the window counts as unmoved and may still go
// home.
bool DisplacedWindows::Place::WasMovedTo(const CRect& rect) const
{
    return !refuge.IsRectNull() && !IsAlike(rect, refuge);
}

DisplacedWindows& DisplacedWindows::Get()
{
    static DisplacedWindows windows;
    return windows;
}

std::vector<DisplacedWindows::Place> DisplacedWindows::ListPlaces()
{
    std::vector<Place> places;
    for (auto* top : GetTopLevels()) {
        if (!top->IsVisible() || top->style & WS_MINIMIZE)
            continue;
        places.push_back({ .window = top->handle, .rect = top->rect });
        CWnd::FromHandle(top->handle)->GetWindowPlacement(&places.back().placement);
    }
    return places;
}

void DisplacedWindows::OnScreensChanged()
{
    // A running timer means that this burst has its record; a new one would hold places that are
    // already rearranged.
    if (m_settling)
        ::KillTimer(nullptr, m_settling);
    else
        m_before = ListPlaces();
    // This also ends a running maximise timer: at its next tick Maximise finds nothing and returns
    // false.
    m_toMaximise.clear();
    m_settling = ::SetTimer(nullptr, 0, SettlingMs, [](HWND, UINT, UINT_PTR, DWORD) { Get().OnSettled(); });
}

void DisplacedWindows::OnSettled()
{
    ::KillTimer(nullptr, std::exchange(m_settling, 0));
    ReturnHome();
    BringIntoSight();
    for (auto& place : std::exchange(m_before, {})) {
        auto* record = FindRecord(place.window);
        if (!record)
            continue;
        auto known = std::ranges::find(m_displaced, place.window, &Place::window);
        // It lay in its refuge when the change came, so its first home is kept: driven from
        // monitor 3 to 2 and then to 1, it still belongs to 3.
        bool isRefugee = known != m_displaced.end() && !known->WasMovedTo(place.rect);
        if (!isRefugee && IsOnAMonitor(place.rect))
            continue;
        auto home = isRefugee ? *known : place; // its first one, also when its refuge goes, too
        home.refuge = IsOnAMonitor(record->rect) ? record->rect : CRect();
        if (known != m_displaced.end())
            *known = home;
        else
            m_displaced.push_back(home);
    }
}

void DisplacedWindows::ReturnHome()
{
    // Entries of dead windows leave the list too; Return drops them.
    auto stays = [](auto& place) { return FindRecord(place.window) && !IsOnAMonitor(place.rect); };
    auto leaving = std::ranges::stable_partition(m_displaced, stays);
    std::vector<Place> returning(leaving.begin(), leaving.end());
    m_displaced.erase(leaving.begin(), leaving.end());
    for (auto& place : returning)
        Return(place);
    m_looks = 0;
    if (!m_toMaximise.empty())
        ::SetTimer(nullptr, 0, MovingMs, [](HWND, UINT, UINT_PTR id, DWORD) {
            if (!Get().Maximise())
                ::KillTimer(nullptr, id);
        });
}

void DisplacedWindows::Return(const Place& place)
{
    auto* record = FindRecord(place.window);
    // Whoever was moved, hidden or minimised meanwhile stays as it is, and its entry is already
    // gone.
    if (!record || place.WasMovedTo(record->rect) || !record->IsVisible() || record->style & WS_MINIMIZE)
        return;
    if (place.WasMaximised())
        m_toMaximise.push_back(place);
    SendHome(place);
}

void DisplacedWindows::SendHome(const Place& place)
{
    CRect home = place.placement.rcNormalPosition;
    if (place.WasMaximised()) { // it is maximised on the monitor where it lies
        ::ShowWindow(place.window, SW_SHOWNOACTIVATE);
        // The normal rectangle may lie on another monitor than the maximised one did; then the
        // maximised rectangle leads to the right one.
        if (!place.rect.PtInRect(home.CenterPoint()))
            home = place.rect;
    }
    // Looked up again, as restoring sends messages that may destroy the window.
    if (auto* record = FindRecord(place.window))
        PlaceWindow(*record, nullptr, home, SWP_NOZORDER | SWP_NOACTIVATE);
}

// False: nothing is left to look at.
bool DisplacedWindows::Maximise()
{
    auto* active = CWnd::GetActiveWindow();
    HWND last = active ? active->m_hWnd : nullptr;
    for (auto& place : std::vector(m_toMaximise)) {
        auto* record = FindRecord(place.window);
        if (!record || !record->IsVisible() || record->style & WS_MINIMIZE)
            continue;
        // One step for each look: what is maximised on the wrong monitor is restored and moved
        // now, and maximised again at the next look.
        if (!(record->style & WS_MAXIMIZE))
            ::ShowWindow(place.window, SW_SHOWMAXIMIZED);
        else if (!place.rect.PtInRect(record->rect.CenterPoint()))
            SendHome(place);
    }
    // Maximising activates, so the window that was active before gets that back.
    if (IsWindow(last) && CWnd::GetActiveWindow() != CWnd::FromHandle(last))
        CWnd::FromHandle(last)->SetActiveWindow();
    if (++m_looks >= MostLooks)
        m_toMaximise.clear();
    return !m_toMaximise.empty();
}

void DisplacedWindows::BringIntoSight()
{
    for (auto& place : ListPlaces()) {
        auto* record = FindRecord(place.window);
        if (!record || record->style & WS_MAXIMIZE || IsOnAMonitor(record->rect)) // the manager keeps what is maximised
            continue;
        auto area = GetWorkArea(*record);
        // With a work area from 0 to 1920, a window 800 wide at 3000 goes to 1120. One wider than
        // the area starts at its left edge, so its top left corner is in sight.
        CPoint corner(std::max(area.left, std::min(record->rect.left, area.right - record->rect.Width())),
            std::max(area.top, std::min(record->rect.top, area.bottom - record->rect.Height())));
        PlaceWindow(*record, nullptr, CRect(corner, record->rect.Size()), SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
}
