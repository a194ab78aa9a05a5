#pragma once

#include "platform/base/rect.h"

#include <array>
#include <vector>

using UINT = unsigned;

// Where the dividers of a sector pane stand, as parts of its width or of the height below the caption.
struct SectorDividers {
    double left = 0.5; // between table and side
    double upper = 0.5; // below the fund-flow panel
    double lower = 0.66; // above the scatter chart

    // As the settings store them: pairs of position and extent. Others than these parts need give the standard places.
    static SectorDividers FromPairs(const std::vector<UINT>& pairs, bool hasPanels, bool hasScatter);
};

struct SectorWishes {
    CSize client;
    int captionHeight = 0; // 0: none
    int lineHeight = 0;
    int headerHeight = 0; // of the table
    int rowHeight = 0;
    int rowCount = 0;
    int tabsHeight = 0; // 0: none
    bool showsTable = true;
    bool showsChart = true;
    bool isChartBelow = true; // false: the table draws the bars
    bool showsPanels = false;
    bool showsScatter = false;
    SectorDividers dividers;
};

// What doesn't show is empty.
struct SectorPlaces {
    enum Divider { LeftDivider, UpperDivider, LowerDivider };
    static constexpr int HalfDivider = 2; // wide enough for the mouse

    CRect table, chart, tabs;
    CRect fundFlow, indexInfo, scatter;
    std::array<CRect, 3> dividers;
};

SectorPlaces ArrangeSectorPane(const SectorWishes& wishes);
