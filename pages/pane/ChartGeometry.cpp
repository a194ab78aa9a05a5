#include "pages/pane/ChartGeometry.h"

#include <algorithm>

int IChartGeometry::ParseToolKey(const CString& key) const
{
    for (int area = 0; area < GetAreaCount() && !key.IsEmpty(); ++area) {
        if (GetToolKey(area).CompareNoCase(key) == 0)
            return area;
    }
    return -1;
}

std::optional<double> IChartGeometry::GetLineValue(int area, int bar) const
{
    auto point = area == 0 ? GetBar(bar) : std::nullopt;
    return point ? std::optional(point->Close) : std::nullopt;
}

CRect IChartGeometry::GetChartRect() const
{
    CRect whole;
    for (int area = 0; area < GetAreaCount(); ++area) {
        if (auto info = GetAreaInfo(area))
            whole.UnionRect(CRect(whole), info->Rect);
    }
    return whole;
}

int IChartGeometry::HitTestArea(CPoint point, bool isByRowOnly) const
{
    for (int area = 0; area < GetAreaCount(); ++area) {
        auto info = GetAreaInfo(area);
        if (info && info->Rect.PtInRect({ isByRowOnly ? info->Rect.left : point.x, point.y }))
            return area;
    }
    return -1;
}

std::optional<LogicPoint> IChartGeometry::PixelToLogic(int area, CPoint point) const
{
    auto info = GetAreaInfo(area);
    auto shown = GetShownBars();
    if (!info || info->Rect.IsRectEmpty() || shown.IsEmpty())
        return {};
    auto logic = GetBar(std::clamp(XToBar(point.x), shown.first, shown.last));
    if (!logic)
        return {};
    int y = std::clamp<int>(point.y, info->Rect.top, info->Rect.bottom - 1);
    bool isAtClose = area == 0 && std::abs(ValueToY(area, logic->Close) - y) <= 1;
    logic->Value = isAtClose ? logic->Close : YToValue(area, y);
    return logic;
}

CPoint IChartGeometry::LogicToPixel(int area, const LogicPoint& point) const
{
    return { BarToX(point.BarIndex), ValueToY(area, point.Value) };
}

std::optional<LogicPoint> IChartGeometry::FindBarOfTime(int date, int time, double value) const
{
    auto bar = FindBar(date, time);
    auto point = bar ? GetBar(*bar) : std::nullopt;
    if (point)
        point->Value = value;
    return point;
}

std::optional<LogicPoint> IChartGeometry::SnapPoint(int area, const LogicPoint& from, int bars, int rows)
{
    auto info = GetAreaInfo(area);
    if (!info || info->Rect.IsRectEmpty())
        return {};
    int bar = from.BarIndex + bars;
    if (!GetShownBars().Contains(bar))
        ScrollToBar(bar);
    auto shown = GetShownBars();
    auto point = shown.IsEmpty() ? std::nullopt : GetBar(std::clamp(bar, shown.first, shown.last));
    if (!point)
        return {};
    int y = std::clamp<int>(ValueToY(area, from.Value) + rows, info->Rect.top, info->Rect.bottom - 1);
    point->Value = rows != 0 ? YToValue(area, y) : GetLineValue(area, point->BarIndex).value_or(from.Value);
    return point;
}

std::vector<LogicPoint> IChartGeometry::GetBarRange(int firstBar, int lastBar) const
{
    std::vector<LogicPoint> bars;
    for (int bar = std::max(0, std::min(firstBar, lastBar)); bar <= std::max(firstBar, lastBar); ++bar) {
        if (auto point = GetBar(bar))
            bars.push_back(*point);
    }
    return bars;
}
