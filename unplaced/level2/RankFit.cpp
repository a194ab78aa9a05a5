/*
 * Works out how two lists share a window and which scroll bars they need, and cuts prices down to
 * fewer decimals.
 */
#include "unplaced/level2/RankFit.h"

#include "libs/controls/FlatScrollbar.h"
#include "libs/text/StrUtil.h"

#include <cmath>

RankFit RankFit::Of(CSize area, CSize line, int firstLines, int secondLines)
{
    constexpr int Bar = CFlatScrollbar::Thickness;
    RankFit fit;
    int heightBeside = std::max(firstLines, secondLines) * line.cy;
    fit.isStacked = secondLines == 0 || 2 * line.cx > area.cx - (heightBeside > area.cy ? Bar : 0);
    int width = fit.isStacked ? line.cx : 2 * line.cx;
    int height = fit.isStacked ? (firstLines + secondLines) * line.cy : heightBeside;
    fit.hasVerticalBar = height > area.cy;
    fit.hasHorizontalBar = width > area.cx - (fit.hasVerticalBar ? Bar : 0);
    // The horizontal bar takes height too, so rows that just fitted may now need the vertical one.
    if (fit.hasHorizontalBar)
        fit.hasVerticalBar = height > area.cy - Bar;
    return fit;
}

CString FormatScaledPrice(int price, int decimals, int shownDecimals)
{
    // Whole-number division cuts instead of rounding: 12399 with 4 decimals, shown with 2, becomes
    // 1.23.
    for (; decimals > shownDecimals; --decimals)
        price /= 10;
    return CNumberUtil::ConvertNumber(FormatText("%.*f", shownDecimals, price / std::pow(10, decimals)));
}
