#pragma once

#include "platform/afx.h"

// How one chart of the grid divides its room. Where that is too low, all is empty.
struct MChartAreas {
    struct Request {
        CRect bounds;
        int titleHeight = 0;
        CSize timeText; // of "00:00" in the font of the labels
        bool hasBadge = false;
        bool hasVolume = false;
    };

    static MChartAreas Calc(const Request& request);

    CRect badge; // for a halt or an auction
    CRect title;
    CRect quote; // over the top of the plot, for what the title has no room for
    CRect plot;
    CRect volume; // the lower half of the plot, below the lines
    CRect timeAxis;
};

// Which values of the quote stand in the title; the others lie over the plot. All charts of a grid do the same, so the
// narrowest one decides.
enum class TitleRoom { All, Price, NameOnly };
TitleRoom ChooseTitleRoom(int width, int name, int price, int change, int ratio);

// The charts side by side, a pixel apart, and the column for the labels of each row.
struct MChartGrid {
    CRect area; // right of the labels
    int columns = 0;
    int rows = 0;

    CRect GetCellRect(int cell) const;
};

// Up to where the percentages of all charts reach, in both directions: the next whole percent, in hundredths. 0 without
// data; a symbol that hasn't moved has the change 1.
int CalcScaleTop(double largestChange);
// Leaves some room above the largest volume of a minute.
std::int64_t CalcVolumeTop(std::int64_t largest);
