#pragma once

#include "charts/engine/Plot.h"

enum class Trend { Unknown, Up, Down, Even };

// One line of an indicator at one bar.
struct TitleItem {
    CString title;
    CString shortTitle;
    CString value;
    CString unit;
    Trend trend = Trend::Unknown;
    int color = 0; // its id
};

// Gives the x behind the last item that had room.
int DrawTitleStrip(const Plot& plot, std::span<const TitleItem> items, CPoint at, int right, bool isUnderlined);
