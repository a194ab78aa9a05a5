#include "trade/rows/GridColors.h"

#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/win/adapt.h"
#include "shell/AppValues.h"
#include "util/ColorScheme.h"
#include "util/ColorSet.h"

namespace {

constexpr int TitleColor = 22;

}

void FollowColorSet(CQotReportCtrl& grid)
{
    auto* colors = grid.m_hWnd && grid.m_followsColors ? GetColorSetOf(&grid) : nullptr;
    if (!colors)
        return;
    grid.SetColorSet({ colors->GetColor(ColorPaneBack), colors->GetColor(ColorPlain), colors->GetColor(TitleColor) });
    // Its tick boxes and scroll bars too, where the window around it is light.
    grid.ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    SetWindowScheme(grid, GetSchemeOf(*colors));
}
