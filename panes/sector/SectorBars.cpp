/*
 * Lays out a bar chart that compares industries: the value axis, the slots of the bars and the
 * names below them. MakeSectorScale chooses limits and ticks, and ValueToY maps values onto them.
 * The slots from MakeSectorSlots go into FitSectorLabels, which tries ever shorter names until
 * Place finds room for all of them. Names and slots belong together by index, so there must be a
 * slot for every name.
 */
#include "panes/sector/SectorBars.h"

#include "platform/text/mbcs.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int SlotGap = 6;

int FindTickCount(int lines)
{
    // Odd counts put a tick in the middle, which is zero on an axis that runs as far down as up.
    for (int count : { 11, 5, 3 }) {
        if (lines >= count)
            return count;
    }
    return 0;
}

// No labels when they would touch.
SectorLabels Place(std::span<const CString> names, std::span<const SectorSlot> slots, int rowCount, int width,
    const std::function<int(const CString&)>& measure)
{
    SectorLabels placed { rowCount, {} };
    int ends[2] = { INT_MIN, INT_MIN }, widths[2] = {};
    for (std::size_t i = 0; i < names.size(); ++i) {
        int row = rowCount == 2 ? static_cast<int>(i % 2) : 0;
        int needed = measure(names[i]), center = (slots[i].left + slots[i].right) / 2;
        // The label is as wide as its text or its slot, whichever is wider, but only the texts are
        // tested for overlap.
        int half = std::max(needed, slots[i].right - slots[i].left) / 2;
        SectorLabels::Label label { names[i], center - half, center + half, row };
        int textLeft = center - needed / 2;
        if (textLeft < ends[row])
            return { rowCount, {} };
        ends[row] = textLeft + needed;
        widths[row] += needed + SlotGap;
        placed.labels.push_back(label);
    }
    // The texts of the fuller row must also fit with gaps between them: 40 and 50 need 96. The gap
    // after the last one is taken off.
    return std::max(widths[0], widths[1]) - SlotGap < width ? placed : SectorLabels { rowCount, {} };
}

// The market's name before every industry tells none from another.
std::size_t FindSharedLength(std::span<const CString> names)
{
    std::string_view first = names.front().GetString();
    std::size_t shared = 0;
    for (std::size_t end = 0; end < first.size(); shared = end) {
        NextCharacter(first, end);
        auto beginsSo
            = [&](std::string_view name) { return name.size() > end && name.starts_with(first.substr(0, end)); };
        // Each name must be longer than the shared part, so something is left of it: "AB" and
        // "ABC" share just "A". The length is in bytes and grows by whole characters.
        if (!std::ranges::all_of(names, beginsSo, [](auto& name) { return name.GetString(); }))
            break;
    }
    return shared;
}

}

int SectorScale::ValueToY(double value, const CRect& plot) const
{
    // The minimum lands on the last pixel row, as the bottom of a rectangle lies outside it.
    return plot.bottom - 1 - static_cast<int>(plot.Height() * (value - minimum) / (maximum - minimum));
}

SectorScale MakeSectorScale(std::span<const double> values, bool isShare, int height, int lineHeight)
{
    int count = lineHeight > 0 ? FindTickCount(height / (2 * lineHeight)) : 0;
    if (isShare)
        return { 0, 100, count };
    double largest = 0;
    for (auto value : values)
        largest = std::max(largest, std::ceil(std::abs(value)));
    // Without values, or with zeros alone, the limits would coincide and ValueToY would divide by
    // 0. Eleven ticks give -5 to 5, one apart.
    if (largest == 0)
        largest = std::max(1, (count - 1) / 2);
    return { -largest, largest, count };
}

std::vector<SectorSlot> MakeSectorSlots(int count, int left, int right)
{
    std::vector<SectorSlot> slots;
    // Five slots from 0 to 200 are (200 - 30) / 5 = 34 wide and start 40 apart. The minimum of 1
    // holds even if the slots then run past the right end.
    int width = count > 0 ? std::max(1, (right - left - SlotGap * count) / count) : 0;
    for (int i = 0; i < count; ++i)
        slots.push_back({ left + i * (width + SlotGap), left + i * (width + SlotGap) + width });
    return slots;
}

SectorLabels FitSectorLabels(std::span<const CString> names, std::span<const SectorSlot> slots, int width,
    const std::function<int(const CString&)>& measure)
{
    constexpr int Whole = INT_MAX, BytesOfTwo = 4, BytesOfOne = 2;
    // No labels means no room, except when there were no names to place.
    if (auto row = Place(names, slots, 1, width, measure); !row.labels.empty() || names.empty())
        return row;
    // A single name would share nearly all of itself with itself, so nothing is cut from it.
    auto shared = names.size() > 1 ? static_cast<int>(FindSharedLength(names)) : 0;
    for (int bytes : { Whole, BytesOfTwo, BytesOfOne }) {
        std::vector<CString> cut;
        // Whole names keep the shared beginning; it goes when they are shortened.
        for (auto& name : names)
            cut.push_back(bytes == Whole ? name : MbLeft(name.Mid(shared), bytes));
        if (auto rows = Place(cut, slots, 2, width, measure); !rows.labels.empty())
            return rows;
    }
    return {};
}
