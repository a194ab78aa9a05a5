/*
 * Checks the right to the order data and cuts the free band off an area.
 */
#include "unplaced/level2/Level2Pane.h"

#include "libs/quotes/StockKey.h"
#include "panes/tick/TickModeData.h"
#include "util/Values.h"

bool HasLevel2Right(const CStockKey* key)
{
    return !key || HasSpecialMarketRight(key->GetExchID());
}

CRect LeaveBottomBand(const CTickChildWnd& child, CRect area)
{
    constexpr int Frame = 3, TabStrip = 20;
    auto* settings = child.GetModeData();
    if (!settings || (settings->GetCurLayout() != LayoutChartLeft && settings->GetCurLayout() != LayoutChartLeftOfTwo))
        return area;
    // A digit height of 20 gives 3 + 30 = 33 pixels; tabs at the bottom already cover 20 of them,
    // which leaves 13.
    int band = Frame + 3 * child.GetFontHeight(nullptr, FontDigit, true) / 2;
    if (settings->GetShowTab() && settings->GetTabAlignType() == CTickModeData::TabsAtBottom)
        band -= TabStrip;
    area.bottom = std::max(area.bottom - band, area.top);
    return area;
}
