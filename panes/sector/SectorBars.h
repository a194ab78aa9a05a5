#pragma once

#include "platform/afx.h"

#include <functional>
#include <span>
#include <vector>

// The value axis of the bars that compare industries.
struct SectorScale {
    double minimum = 0;
    double maximum = 0;
    int tickCount = 0; // 0: there is no room for a chart

    double GetTick(int index) const { return minimum + index * (maximum - minimum) / (tickCount - 1); }
    int ValueToY(double value, const CRect& plot) const;

    bool operator==(const SectorScale&) const = default;
};

// Shares run from 0 to 100, everything else as far down as up.
SectorScale MakeSectorScale(std::span<const double> values, bool isShare, int height, int lineHeight);

// The names below the bars.
struct SectorLabels {
    struct Label {
        CString text; // empty: there is no room for it
        int left = 0, right = 0;
        int row = 0;
    };

    int rowCount = 1;
    std::vector<Label> labels;
};

struct SectorSlot {
    int left = 0, right = 0;
};
std::vector<SectorSlot> MakeSectorSlots(int count, int left, int right);

// Crowded names take turns in two rows, then are cut to two characters, then to one, then are left out. What all of
// them begin with is cut first.
SectorLabels FitSectorLabels(std::span<const CString> names, std::span<const SectorSlot> slots, int width,
    const std::function<int(const CString&)>& measure);
