/*
 * Gathers the colors and fonts of a chart and divides its window into title, plot, axes and
 * stacked areas. The fonts come first, because their heights and widths are what the layout is
 * then given as line height and axis width.
 */
#include "charts/engine/ChartFrame.h"

#include "libs/controls/FontRef.h"
#include "pages/settings/ModeData.h"
#include "shell/AppValues.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr int Inset = 2;

}

ChartLook ChartLook::Of(const CWnd& window, const CModeData& settings)
{
    return { GetColorSetOf(&window), settings.GetSmallerFontRef(FontText), settings.GetSmallerFontRef(FontDigit),
        settings.GetSmallerFontRef(FontBoldDigit) };
}

int ChartLook::GetLineHeight() const
{
    return std::max(text->GetHeight(), digits->GetHeight());
}

int ChartLook::GetValueAxisWidth() const
{
    CClientDC dc(nullptr);
    return digits->CalcTextSizeCached(&dc, "99999.99").cx + 2 * Inset;
}

ChartFrame ChartFrame::LayOut(
    CRect client, int titleHeight, int axisWidth, int lineHeight, std::span<const double> weights)
{
    ChartFrame frame;
    client.DeflateRect(Inset, Inset);
    frame.title = { client.left, client.top, client.right, client.top + titleHeight };
    frame.plot = { client.left, frame.title.bottom, client.right - (axisWidth > 0 ? axisWidth + Inset : 0),
        client.bottom - lineHeight * 3 / 2 - Inset };
    frame.areas.resize(weights.size());
    // No room is left. The areas keep their number, all empty, so that indexes into them stay
    // valid.
    if (frame.plot.IsRectEmpty()) {
        frame.plot.SetRectEmpty();
        return frame;
    }
    frame.valueAxis = { client.right - axisWidth, frame.plot.top, client.right, frame.plot.bottom };
    frame.timeAxis = { client.left, frame.plot.bottom, client.right, client.bottom };

    int left = static_cast<int>(std::ranges::count_if(weights, [](double weight) { return weight > 0; }));
    // Never more than an equal share of the plot, or the limits of the clamp below would cross.
    // The max avoids a division by zero when all areas are hidden.
    int least = std::min(lineHeight + Inset, frame.plot.Height() / std::max(left, 1));
    double whole = std::accumulate(weights.begin(), weights.end(), 0.0), passed = 0;
    for (int top = frame.plot.top, area = 0; area < std::ssize(weights); ++area) {
        if (weights[area] <= 0)
            continue;
        passed += weights[area];
        // Rounds the sum of the weights so far, not each height, so that errors don't add up and
        // the last area ends at the plot's bottom.
        int bottom = frame.plot.top + static_cast<int>(std::lround(frame.plot.Height() * passed / whole));
        // Keeps the least height for this area and for those still to come. With a height of 100,
        // weights 9 and 1 and a least of 20, the first ends at 80 instead of 90.
        bottom = std::clamp<int>(bottom, top + least, frame.plot.bottom - --left * least);
        frame.areas[area] = { frame.plot.left, std::exchange(top, bottom), frame.plot.right, bottom };
    }
    return frame;
}
