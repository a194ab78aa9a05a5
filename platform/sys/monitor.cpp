/*
 * Lists the screens with the main one first, making one up if the display reports none, and picks
 * the one that fits a rectangle best.
 */
#include "platform/sys/monitor.h"

std::vector<Display::Monitor> CMonitor::List()
{
    auto monitors = GetDisplay().GetMonitors();
    if (monitors.empty())
        monitors.push_back({ { 0, 0, 1024, 768 }, { 0, 0, 1024, 768 }, {}, 1, true });
    std::ranges::stable_sort(monitors, std::greater {}, &Display::Monitor::isPrimary);
    return monitors;
}

int CMonitor::FindNearest(const CRect& rect) const
{
    const auto monitors = List();
    auto area = [&](int index) {
        auto common = monitors[index].bounds & rect;
        return static_cast<std::int64_t>(common.Width()) * common.Height();
    };
    auto distance = [&](int index) {
        auto centre = rect.CenterPoint(), other = monitors[index].bounds.CenterPoint();
        return std::abs(centre.x - other.x) + std::abs(centre.y - other.y);
    };
    int best = 0;
    for (int i = 1; i < std::ssize(monitors); ++i) {
        // Distance counts only while neither screen overlaps the rectangle. Equal screens leave
        // the earlier one chosen, so the main screen wins a tie.
        if (area(i) > area(best) || (area(i) == 0 && area(best) == 0 && distance(i) < distance(best)))
            best = i;
    }
    return best;
}
