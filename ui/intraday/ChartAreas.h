#pragma once

#include "platform/afx.h"

enum class VolumeLayout { None, Apart, Inside }; // Inside: in the lowest third of the price area

// How an intraday chart divides its room. What a chart doesn't have is empty; all is where there is too little room.
struct ChartAreas {
    struct Request {
        CRect bounds;
        CSize timeText; // of "00:00" in the font of the labels
        int leftMargin = 0;
        int rightStrip = 0; // beside the price area, for the marks of levels
        VolumeLayout volume = VolumeLayout::None;
        bool hasIndicator = false;
        int labelWidth = 0; // of the widest label in the left column; it changes no height
    };

    static ChartAreas Calc(const Request& request);
    bool operator==(const ChartAreas&) const = default;

    CRect chart; // around the three plotting areas
    CRect price;
    CRect volume;
    CRect indicator;
    CRect labels; // the column at their left; half a line higher at both ends
    CRect timeAxis;
    CRect rightStrip;
};
