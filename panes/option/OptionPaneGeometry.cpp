/*
 * Divides the client area of the pane into its places. Arrange goes from top to bottom: title and
 * band first, then the single contracts cut off the lower part of the table, then the sides share
 * what is left. The order matters, because each step shrinks the table that the next one divides.
 */
#include "panes/option/OptionPaneGeometry.h"

namespace {

constexpr int SmallestRows = 3;
constexpr int Frame = 1; // neighbours share a line

}

int OptionPaneGeometry::LimitSplitter(int y) const
{
    // With a title of 20, a band of 24 and a client height of 400, the splitter stays between 20 +
    // 24 + 60 = 104 and 400 - 60 = 340.
    int first = title.bottom + bandHeight + SmallestRows * titleHeight;
    int last = client.bottom - SmallestRows * titleHeight;
    // The lower bound is applied last, so in a pane too small for both the rows above the splitter
    // win.
    return std::max(std::min(y, last), first);
}

void OptionPaneGeometry::Arrange()
{
    title = band = table = client;
    title.bottom = std::min<int>(client.top + titleHeight, client.bottom);
    band.top = title.bottom;
    // Spreads have no band here; the table then begins right below the title.
    band.bottom = band.top + (layout == COptionModeData::LayoutSpreads ? 0 : bandHeight);
    table.top = band.bottom;
    ArrangeContracts();
    ArrangeSides();
}

void OptionPaneGeometry::ArrangeContracts()
{
    splitterBar = {};
    for (auto& place : contracts)
        place = {};
    if (!showsContracts || layout == COptionModeData::LayoutSpreads)
        return;
    // The limited place isn't written back to splitter, so a wish that doesn't fit now holds again
    // once the pane grows.
    int top = LimitSplitter(splitter < 0 ? (client.top + client.bottom) / 2 : splitter);
    splitterBar = { client.left, top, client.right, top + SplitterHeight };
    CRect area(client.left, splitterBar.bottom, client.right, client.bottom);
    if (area.IsRectEmpty() || top <= table.top)
        return;
    table.bottom = top;
    area.DeflateRect(Frame, Frame);
    // For an area from 0 to 300 the places are 0 to 100, 101 to 199 and 200 to 300, each a line
    // apart.
    int third = area.Width() / 3;
    if (layout == COptionModeData::LayoutBoth) {
        contracts[0] = { area.left, area.top, area.left + third, area.bottom };
        contracts[1] = { contracts[0].right + Frame, area.top, area.right - third - Frame, area.bottom };
        contracts[2] = { area.right - third, area.top, area.right, area.bottom };
        return;
    }
    // With one side shown, its pane takes the left two thirds, be it call or put, and the contract
    // window the rest.
    auto& pane = contracts[layout == COptionModeData::LayoutCalls ? 0 : 2];
    pane = { area.left, area.top, area.right - third, area.bottom };
    contracts[1] = { pane.right + Frame, area.top, area.right, area.bottom };
}

void OptionPaneGeometry::ArrangeSides()
{
    strip = strikes = calls = puts = callBand = strikeBand = putBand = {};
    if (hasScrollBar) {
        // In the compact form the strip begins where the table ends and takes nothing from it.
        // Otherwise it covers the table's last 16 pixels.
        int left = isCompact ? table.right : std::max(table.right - StripWidth, table.left);
        strip = { left, table.top, left + StripWidth, table.bottom };
        table.right = left;
    }
    if (layout == COptionModeData::LayoutSpreads)
        return;
    int width = std::min(strikeWidth, table.Width());
    auto cut = [&](int left, int right) { return CRect(left, table.top, right, table.bottom); };
    auto bandOver = [&](const CRect& rect) {
        return rect.IsRectEmpty() ? CRect() : CRect(rect.left, band.top, rect.right, band.bottom);
    };
    if (layout == COptionModeData::LayoutBoth) {
        // For a table of 400 and strikes of 70, each side gets 165 and the strikes lie from 165 to
        // 235. With computed columns the calls get 110 and the puts 220. A pixel left over by the
        // division goes to the strikes in the first case, to the puts in the second.
        int side = (table.Width() - width) / (hasComputedColumns ? 3 : 2);
        int right = hasComputedColumns ? table.left + side + width : table.right - side;
        calls = cut(table.left, table.left + side);
        strikes = cut(calls.right, right);
        puts = cut(right, table.right);
    } else {
        strikes = cut(table.left, table.left + width);
        (layout == COptionModeData::LayoutCalls ? calls : puts) = cut(strikes.right, table.right);
    }
    callBand = bandOver(calls);
    strikeBand = bandOver(strikes);
    putBand = bandOver(puts);
}
