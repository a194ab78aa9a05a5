#include "platform/sys/monitor.h"

void CMonitor::Refresh()
{
    m_monitors = GetDisplay().GetMonitors();
    if (m_monitors.empty())
        m_monitors.push_back({ { 0, 0, 1024, 768 }, { 0, 0, 1024, 768 }, {}, 1, true });
    std::ranges::stable_sort(m_monitors, std::greater {}, &Display::Monitor::isPrimary);
}

int CMonitor::FindNearest(const CRect& rect) const
{
    auto area = [&](int index) {
        auto common = GetAt(index).bounds & rect;
        return static_cast<std::int64_t>(common.Width()) * common.Height();
    };
    auto distance = [&](int index) {
        auto centre = rect.CenterPoint(), other = GetAt(index).bounds.CenterPoint();
        return std::abs(centre.x - other.x) + std::abs(centre.y - other.y);
    };
    int best = 0;
    for (int i = 1; i < GetCount(); ++i) {
        if (area(i) > area(best) || (area(i) == 0 && area(best) == 0 && distance(i) < distance(best)))
            best = i;
    }
    return best;
}
