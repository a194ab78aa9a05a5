/*
 * Works out round scales for a price and volume chart: the end of the volume axis, the number of
 * its labels and the prices of the grid lines.
 */
#include "panes/tick/tables/PriceVolumeAxes.h"

#include "libs/quotes/StockAttr.h"

#include <cmath>

double CalcVolumeAxisMax(double largestVolume)
{
    if (largestVolume <= 0)
        return 12;
    double wanted = largestVolume * 12 / 10, power = 1;
    while (wanted / power > 10)
        power *= 10;
    // Below 200 the axis ends at the next multiple of 20: a largest volume of 100 wants 120 and
    // gets 140.
    double whole = std::floor(wanted);
    if (wanted < 200)
        return (std::floor(whole / 20) + 1) * 20;
    double step = wanted <= 400 ? 40 : wanted <= 600 ? 80 : power;
    if (std::fmod(whole, step) == 0)
        return whole;
    // Keeps the steps few: 4500 wants 5400, the step grows from 1000 to 2000 and the axis ends at
    // 6000.
    if (wanted > 600 && whole / step >= 5)
        step *= 2;
    return std::floor(wanted / step + 1) * step;
}

int CalcVolumeLabelCount(double axisMax, int plotWidth, int gapWidth, int labelWidth)
{
    constexpr int WidePlot = 500;
    int label = std::max({ gapWidth, labelWidth, 1 }), fitting = plotWidth / (gapWidth + label);
    auto divides = [&](int parts) { return std::fmod(axisMax, parts) == 0; };
    if (fitting < 2)
        return plotWidth >= 3 * label / 2 + 2 * gapWidth ? 2 : plotWidth >= gapWidth + label / 2 ? 1 : 0;
    if (fitting >= 9 && plotWidth > WidePlot)
        return divides(8) ? 8 : divides(6) ? 6 : divides(5) ? 5 : 4;
    // Three uneven parts are avoided: with a gap of 10 and labels of 40, a width of 180 takes 4
    // and 165 takes 2.
    if (fitting == 3 && !divides(3))
        return plotWidth - label / 2 < 3 * (gapWidth + label) ? 2 : 4;
    return std::min(fitting, 4);
}

std::vector<int> CalcGridPrices(const CStockAttr& symbol, int bottom, int top, int room)
{
    constexpr int MostIntervals = 9;
    int step = symbol.FindSpread(top), range = top - bottom;
    if (room <= 0 || step <= 0 || range < step)
        return {};
    int steps = range / step;
    // The larger of two needs wins: 100 steps with room for 50 would need 2, but at most 9
    // intervals need 11.
    int interval = std::max((steps + room - 1) / room, steps / (MostIntervals + 1) + 1) * step;
    std::vector<int> prices;
    for (int line = 1; line < range / interval; ++line) {
        if (int price = symbol.CheckUpperPrice(bottom + line * interval); top - price >= interval)
            prices.push_back(price);
    }
    return prices;
}
