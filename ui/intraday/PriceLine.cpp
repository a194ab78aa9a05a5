/*
 * Walks a series slot by slot and hands the stretches of its price line to a visitor, with one
 * running point carried from each slot to the next. TraceSlot chooses the prices to pass at a slot
 * according to the shape. The hit test runs the same walk over a few pixels and checks each
 * stretch with Crosses.
 */
#include "ui/intraday/PriceLine.h"

#include <array>

namespace {

// The nearest slot with a price before that one; null: none.
const DaySlot* FindPricedBefore(DaySlots slots, const DaySlot* slot)
{
    while (slot && slot != slots.data()) {
        if ((--slot)->HasPrice())
            return slot;
    }
    return nullptr;
}

// The prices that the line passes at a slot, in turn.
std::array<int, 4> TraceSlot(const DaySlot& slot, const DaySlot* before, PriceLine::Shape shape)
{
    auto only = [](int price) { return std::array { price, price, price, price }; };
    // The first slot counts as both above and below, so a Band opens with all four prices. After a
    // slot of 105 to 100, one of 107 to 102 gives only 107.
    bool isAbove = !before || slot.high > before->high, isBelow = !before || slot.low < before->low;
    if (shape == PriceLine::Strokes || (shape == PriceLine::Band && isAbove && isBelow))
        return { slot.open, slot.high, slot.low, slot.close };
    if (shape == PriceLine::Band && isAbove != isBelow)
        return only(isAbove ? slot.high : slot.low);
    return only(slot.close);
}

bool Crosses(CPoint from, CPoint to, CPoint point)
{
    if (point.x + 1 < std::min(from.x, to.x) || point.x - 1 > std::max(from.x, to.x)
        || point.y + 1 < std::min(from.y, to.y) || point.y - 1 > std::max(from.y, to.y))
        return false;
    // The corners of the square around the point don't all lie on one side.
    std::int64_t across = to.x - from.x, down = to.y - from.y;
    // From (0,0) to (10,10), the point (6,4) gives 20 <= 20 and hits; (7,4) gives 30 and misses.
    return std::abs((point.x - from.x) * down - (point.y - from.y) * across) <= std::abs(across) + std::abs(down);
}

}

void PriceLine::Trace(
    const DayPlot& plot, int left, int right, const std::function<void(CPoint, CPoint, int)>& visit) const
{
    if (!plot.price)
        return;
    auto pointOf = [&](const DaySlot& slot, int price) {
        return CPoint(plot.PositionToX(slot.position), plot.price->PriceToY(price * factor));
    };
    int stub = (width + 1) / 2 + 2, change = 0;
    // Wider on the left, because the stub of a slot outside the range may reach into it.
    auto [first, end] = plot.FindBetween(slots, left - stub - width, right + width);
    auto* before = FindPricedBefore(slots, slots.data() + first);
    CPoint point;
    if (before)
        point = pointOf(*before, TraceSlot(*before, FindPricedBefore(slots, before), shape).back());
    // Equal points are dropped, so the repeated prices of TraceSlot add no stretches.
    auto lineTo = [&](CPoint next) {
        if (next != point)
            visit(std::exchange(point, next), next, change);
    };

    for (auto index = first; index < slots.size(); ++index) {
        auto& slot = slots[index];
        if (!slot.HasPrice())
            continue;
        if (!before && plot.GetRequest().hasTickAxis)
            point = pointOf(slot, slot.close);
        else if (!before) {
            point = { plot.areas.chart.left + 1, pointOf(slot, reference).y };
            lineTo(pointOf(slot, reference));
        }
        change = slot.close - (before ? before->close : reference);
        for (int price : TraceSlot(slot, before, shape))
            lineTo(pointOf(slot, price));
        before = &slot;
        // The first priced slot past the range is still traced, since the stretch to it may cross
        // the right edge.
        if (index >= end)
            return;
    }
    if (!before || !endsInStub)
        return;
    lineTo(pointOf(*before, before->close));
    lineTo({ std::max<int>(point.x, std::min<int>(point.x + stub, plot.areas.chart.right - width)), point.y });
}

bool PriceLine::PassesThrough(const DayPlot& plot, CPoint point) const
{
    bool isHit = false;
    Trace(plot, point.x - 1, point.x + 1, [&](CPoint from, CPoint to, int) { isHit |= Crosses(from, to, point); });
    return isHit;
}
