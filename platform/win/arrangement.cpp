/*
 * Remembers for each set of monitors where the top-level windows stood, and puts them back when
 * that set returns. ArrangeWindows files the present places under the set that has gone, then
 * gives each window its place on the new set or, if none is known, brings it into sight. Windows
 * are held by handle and looked up again before each move, since moving one may end another.
 */
#include "platform/win/arrangement.h"

#include "platform/backend/wayland.h"
#include "platform/win/dispatch.h"

#include <array>
#include <map>
#include <numeric>
#include <set>

namespace {

struct Place {
    CRect bounds;
    bool isMaximised = false;
    bool operator==(const Place&) const = default;
};
using Monitors = std::set<std::array<LONG, 4>>;

Monitors ListMonitors()
{
    // Sorted and compared by bounds alone, so neither the order of the monitors nor a change of
    // scale or work area counts as another set.
    Monitors monitors;
    for (auto& [bounds, workArea, name, scale, isPrimary] : FindDisplay()->GetMonitors())
        monitors.insert({ bounds.left, bounds.top, bounds.right, bounds.bottom });
    return monitors;
}

Place FindPlace(const WindowRecord& record)
{
    bool isMaximised = record.style & WS_MAXIMIZE;
    // Normal bounds count only if their center lies within the maximised window. With a center at
    // x = 300 and the window at 1920 to 3840 they belong elsewhere, and would take the window off
    // its monitor.
    bool isNormalHere = isMaximised && record.rect.PtInRect(record.normalBounds.CenterPoint());
    return { isNormalHere ? record.normalBounds : BoundsOf(record), isMaximised };
}

bool IsInSight(const CRect& rect)
{
    auto addShown = [&](int area, const Display::Monitor& monitor) {
        auto shown = monitor.bounds & rect;
        return area + shown.Width() * shown.Height();
    };
    auto monitors = FindDisplay()->GetMonitors();
    // Shares are added up, so a window across two monitors is in sight: 120 and 80 of its 200
    // columns cover it all.
    return std::accumulate(monitors.begin(), monitors.end(), 0, addShown) >= rect.Width() * rect.Height();
}

// What is maximised the window manager keeps in sight.
void BringIntoSight(WindowRecord& record)
{
    if (record.style & WS_MAXIMIZE || IsInSight(record.rect))
        return;
    auto area = GetWorkArea(record);
    CSize size(std::min(record.rect.Width(), area.Width()), std::min(record.rect.Height(), area.Height()));
    // The size is cut first, so the far limit can't fall before the near one. In an area from 0 to
    // 1920, a window 800 wide at 2500 goes to 1120.
    CPoint corner(std::max(area.left, std::min(record.rect.left, area.right - size.cx)),
        std::max(area.top, std::min(record.rect.top, area.bottom - size.cy)));
    PlaceWindow(record, nullptr, { corner, size }, SWP_NOZORDER | SWP_NOACTIVATE);
}

// The window manager moves nothing that is maximised.
void MoveTo(WindowRecord& record, const Place& place)
{
    if (place == FindPlace(record))
        return;
    if (record.display)
        record.display->SetMaximised(false);
    // Copied beforehand, because the record may be gone with its window once it has been placed.
    auto window = record.handle;
    PlaceBounds(record, place.bounds);
    if (IsWindow(window) && record.display)
        record.display->SetMaximised(place.isMaximised);
}

}

// It has moved them before it tells of the monitors.
static bool IsKeptByDesktop(const WindowRecord& record)
{
    return IsWaylandDesktop() && record.IsVisible() && !(record.exStyle & WS_EX_NOACTIVATE);
}

void ArrangeWindows()
{
    static Monitors monitors;
    static std::map<Monitors, std::map<HWND, Place>> placesOn;

    if (!FindDisplay())
        return;
    auto now = ListMonitors();
    if (now == monitors)
        return;
    std::vector<HWND> windows;
    auto& former = placesOn[std::exchange(monitors, now)];
    std::erase_if(former, [](auto& place) { return !FindRecord(place.first); });
    for (auto* top : GetTopLevels()) {
        windows.push_back(top->handle);
        // A minimised window keeps the place filed earlier for that set, if there is one.
        if (!(top->style & WS_MINIMIZE))
            former[top->handle] = FindPlace(*top);
    }
    // A copy, which stays as it is even if moving a window leads back into this function.
    const auto places = placesOn[now];
    for (auto window : windows) {
        auto* record = FindRecord(window);
        if (!record || IsKeptByDesktop(*record))
            continue;
        auto known = places.find(window);
        known == places.end() ? BringIntoSight(*record) : MoveTo(*record, known->second);
    }
}
