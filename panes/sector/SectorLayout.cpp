/*
 * Computes the rectangles of a sector pane from its size, its text heights and its dividers,
 * without touching a window. ArrangeSectorPane places the side first, because the table ends where
 * the left divider begins, then takes the tabs off the bottom and splits the rest between table
 * and chart. FromPairs turns stored divider positions into the fractions that this needs.
 */
#include "panes/sector/SectorLayout.h"

#include <algorithm>
#include <utility>

namespace {

// The side: both panels above the scatter chart, or that alone at full height.
void ArrangeSide(const SectorWishes& wishes, SectorPlaces& places)
{
    auto [width, height] = wishes.client;
    int top = wishes.captionHeight;
    constexpr int Half = SectorPlaces::HalfDivider;
    // With a width of 1000 and a fraction of 0.5 the divider covers 498 to 502, and the side
    // starts at 502.
    int middle = static_cast<int>(width * wishes.dividers.left), left = middle + Half;
    // Without panels the scatter chart uses the full height, so its divider starts at 0 and not
    // below the caption.
    places.dividers[SectorPlaces::LeftDivider] = { middle - Half, wishes.showsPanels ? top : 0, left, height };
    if (!wishes.showsPanels) {
        places.scatter = { left, 0, width, height };
        return;
    }
    // The fraction counts from below the caption: with a caption of 20, a height of 620 and a part
    // of 0.5, y is 320 and the divider covers 318 to 322.
    auto across = [&](double part) {
        int y = top + static_cast<int>(part * (height - top));
        return CRect(left, y - Half, width, y + Half);
    };
    auto upper = places.dividers[SectorPlaces::UpperDivider] = across(wishes.dividers.upper);
    places.fundFlow = { left, top, width, upper.top };
    places.indexInfo = { left, upper.bottom, width, height };
    if (wishes.showsScatter) {
        auto lower = places.dividers[SectorPlaces::LowerDivider] = across(wishes.dividers.lower);
        places.indexInfo.bottom = lower.top;
        places.scatter = { left, lower.bottom, width, height };
    }
}

// The chart keeps a readable height, then the table its header and two rows.
int FindChartTop(const SectorWishes& wishes, int bottom)
{
    constexpr int LinesOfChart = 12;
    int top = wishes.captionHeight;
    // With a caption of 20, a header of 24 and ten rows of 20 the table wants to end at 24 + 200 +
    // 40 = 264.
    int split = wishes.headerHeight + wishes.rowCount * wishes.rowHeight + 2 * top;
    if (split <= 0)
        split = bottom / 6 * 4;
    // With a bottom of 600 and lines of 15 the chart needs 180, so a split at 500 moves up to 420.
    // The table's minimum wins over the chart, which can still end up with fewer than 12 lines.
    if (bottom - split < LinesOfChart * wishes.lineHeight) {
        split = std::max(bottom - LinesOfChart * wishes.lineHeight, top + wishes.headerHeight + 2 * wishes.rowHeight);
    }
    return split;
}

}

SectorDividers SectorDividers::FromPairs(const std::vector<UINT>& pairs, bool hasPanels, bool hasScatter)
{
    constexpr double AboveScatter = 0.66;
    SectorDividers dividers;
    // A pair of 400 and 800 gives 0.5. An extent of 0 would divide by zero and gives the standard
    // part; a position beyond its extent is held at 1.
    auto part = [&](std::size_t index, double otherwise) {
        return pairs[index + 1] > 0 ? std::clamp(double(pairs[index]) / pairs[index + 1], 0., 1.) : otherwise;
    };
    if (hasPanels && hasScatter)
        dividers.upper = AboveScatter / 2;
    // This has to come before the calls of part, which doesn't check the length of the list.
    if (pairs.size() < (hasPanels ? 4u : 2u))
        return dividers;
    dividers.left = part(0, dividers.left);
    // Beside a scatter chart the second pair measures the two panels alone, which fill the upper
    // 0.66 of the height. So 200 of 400 becomes 0.5 * 0.66 = 0.33.
    if (hasPanels)
        dividers.upper = hasScatter ? part(2, 0.5) * AboveScatter : part(2, 0.33);
    return dividers;
}

SectorPlaces ArrangeSectorPane(const SectorWishes& wishes)
{
    constexpr int FewestLinesOfChart = 6;
    SectorPlaces places;
    CRect area(0, wishes.captionHeight, wishes.client.cx, wishes.client.cy);
    if (wishes.showsPanels || wishes.showsScatter) {
        ArrangeSide(wishes, places);
        area.right = places.dividers[SectorPlaces::LeftDivider].left;
    }
    bool hasTabs = wishes.showsChart && wishes.tabsHeight > 0;
    auto body = area;
    body.bottom -= hasTabs ? wishes.tabsHeight : 0;
    if (hasTabs)
        places.tabs = { area.left, body.bottom, area.right, area.bottom };

    places.table = body;
    if (!wishes.showsChart || !wishes.isChartBelow)
        return places;
    if (!wishes.showsTable) {
        // The chart takes the whole body, and the table becomes empty, which means that it doesn't
        // show.
        places.chart = std::exchange(places.table, {});
        return places;
    }
    int split = FindChartTop(wishes, body.bottom);
    // With lines of 15 a chart of 90 pixels or less is dropped, and the table also gets the strip
    // that was set aside for the tabs.
    if (body.bottom - split <= FewestLinesOfChart * wishes.lineHeight) {
        places.table = area;
        places.tabs = {};
        return places;
    }
    places.table.bottom = split;
    places.chart = { body.left, split, body.right, body.bottom };
    return places;
}
