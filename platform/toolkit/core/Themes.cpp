#include "platform/toolkit/core/Themes.h"

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "platform/toolkit/core/DrawHelpers.h"

IMPLEMENT_DYNCREATE(CXTPOfficeTheme, CXTPPaintManager)
IMPLEMENT_DYNCREATE(CXTPRibbonTheme, CXTPOfficeTheme)

void CXTPOfficeTheme::FillCommandBarEntry(CDC* dc, CXTPCommandBar* bar)
{
    CXTPPaintManager::FillCommandBarEntry(dc, bar);
    if (bar->GetType() == xtpBarTypePopup)
        FillIntersectRect(dc, bar);
}

void CXTPOfficeTheme::FillIntersectRect(CDC* dc, CXTPCommandBar* bar, int colourIndex)
{
    auto* control = bar->GetParentControl();
    auto* parent = control ? control->GetParent() : nullptr;
    if (!parent || parent->GetType() == xtpBarTypePopup)
        return;
    CRect rect = control->GetRect();
    parent->ClientToScreen(&rect);
    rect.InflateRect(0, 1);
    CRect common = rect & CXTPWindowRect(bar);
    if (common.IsRectEmpty())
        return;
    bar->ScreenToClient(&common);
    // Without the corners, where the frames of both meet.
    if (common.Width() > common.Height())
        common.DeflateRect(1, 0);
    else
        common.DeflateRect(0, 1);
    dc->FillSolidRect(common, GetColor(colourIndex));
}

void CXTPRibbonTheme::FillCommandBarEntry(CDC* dc, CXTPCommandBar* bar)
{
    bool isPlain = bar->GetType() == xtpBarTypePopup || bar->IsVertical() || DYNAMIC_DOWNCAST(CXTPMenuBar, bar);
    if (isPlain) {
        CXTPOfficeTheme::FillCommandBarEntry(dc, bar);
        return;
    }
    // Two bands, as on a ribbon.
    CXTPClientRect client(bar);
    auto light = GetColor(xtpColorGradientLight), dark = GetColor(xtpColorGradientDark);
    CRect upper = client, lower = client;
    upper.bottom = lower.top = client.top + client.Height() * 2 / 5;
    dc->GradientFill(upper, CXTPDrawHelpers::LightenColor(light, 0.5), light, true);
    dc->GradientFill(
        lower, CXTPDrawHelpers::BlendColors(light, dark, 0.72), CXTPDrawHelpers::BlendColors(light, dark, 0.45), true);
    if (bar->GetPosition() != xtpBarFloating) {
        dc->FillSolidRect(client.left + 1, client.top, client.Width() - 2, 1, GetColor(xtpColorLightEdge));
        dc->FillSolidRect(client.left + 1, client.bottom - 1, client.Width() - 2, 1,
            CXTPDrawHelpers::BlendColors(GetColor(xtpColorPopupBorder), dark, 0.5));
    }
}
