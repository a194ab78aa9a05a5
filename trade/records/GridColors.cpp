/*
 * Gives a report grid the pane, text and title colors of its color set, provided that its window
 * exists and it follows them.
 */
#include "trade/records/GridColors.h"

#include "libs/qoReport/QotReportCtrl.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

namespace {

constexpr int TitleColor = 22;

}

void FollowColorSet(CQotReportCtrl& grid)
{
    auto* colors = grid.m_hWnd && grid.m_followsColors ? GetColorSetOf(&grid) : nullptr;
    if (colors)
        grid.SetColorSet(
            { colors->GetColor(ColorPaneBack), colors->GetColor(ColorPlain), colors->GetColor(TitleColor) });
}
