#pragma once

#include "platform/base/rect.h"

#include <algorithm>
#include <vector>

// Where the samples of curves are drawn: side by side over the whole width, with 0 at half the height.
struct CurvePlot {
    CRect area;
    int points = 0;
    double range = 0; // the value at the upper edge

    int GetZeroY() const { return area.bottom - area.Height() / 2; }
    int XOf(int point) const
    {
        return area.left + static_cast<int>(point * static_cast<double>(area.Width()) / points);
    }
    int YOf(double value) const
    {
        return range > 0 ? GetZeroY() - static_cast<int>(area.Height() / 2. * value / range) : GetZeroY();
    }
    int PointAt(int x) const // the nearest
    {
        double point = (x - area.left) * static_cast<double>(points) / std::max(area.Width(), 1);
        return std::clamp(static_cast<int>(point + 0.5), 0, std::max(points - 1, 0));
    }
    double ValueAt(int y) const { return range * 2 / std::max(area.Height(), 1) * (GetZeroY() - y); }

    // Above 0, from the lowest; as many as have room for labels of that height.
    std::vector<double> GetValueLines(int labelHeight) const
    {
        constexpr int MostLines = 21, Gap = 4;
        std::vector<double> values;
        int lines = std::min(area.Height() / (labelHeight + Gap), MostLines);
        for (int line = 1; line <= lines / 2 && range > 0; ++line)
            values.push_back(range * 2 / lines * line);
        return values;
    }

    // Whole hundreds, so far apart that labels of that width fit.
    std::vector<int> GetPriceLines(int lowestPrice, int labelWidth) const
    {
        constexpr int Hundred = 100, WidestStep = 5000;
        int step = Hundred;
        for (int more = Hundred; step * static_cast<double>(area.Width()) / points < labelWidth && more <= WidestStep;
            more += Hundred)
            step += more;
        std::vector<int> prices;
        for (int price = (lowestPrice + Hundred - 1) / Hundred * Hundred; price < lowestPrice + points; price += step)
            prices.push_back(price);
        return prices;
    }
};
