#include "ui/grid/ShiftArrowButton.h"

#include "libs/controls/Pictures.h"
#include "shell/AppValues.h"
#include "ui/grid/GridColors.h"

namespace {

constexpr UINT ArrowStrip = 90; // left and right for each of three styles; the second row is disabled
constexpr CSize ArrowSize { 16, 9 };
constexpr int StripStyles = 3;

}

BEGIN_MESSAGE_MAP(CShiftArrowButton, CButton)
ON_WM_ERASEBKGND()
ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

void CShiftArrowButton::PaintArrow(CDC* dc, const CRect& rect, bool isPressed) const
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    auto column = int(m_pointsRight) + 2 * (std::max(colors->GetStyleColumn(), 0) % StripStyles);
    dc->FillSolidRect(rect, colors->GetColor(ColorHeader));
    CPoint at { rect.left + (rect.Width() - ArrowSize.cx) / 2, rect.top + (rect.Height() - ArrowSize.cy) / 2 };
    PaintPicture(*dc, at, CutStrip(ArrowStrip, ArrowSize, column, IsWindowEnabled() ? 0 : 1));
    if (!IsWindowEnabled())
        return;
    auto light = colors->GetColor(ColorHeaderLight), shadow = colors->GetColor(ColorHeaderShadow);
    dc->Draw3dRect(rect, isPressed ? shadow : light, isPressed ? light : shadow);
}

void CShiftArrowButton::DrawItem(DRAWITEMSTRUCT* draw)
{
    PaintArrow(CDC::FromHandle(draw->hDC), draw->rcItem, draw->itemState & ODS_SELECTED);
}

void CShiftArrowButton::OnLButtonUp(UINT, CPoint)
{
    auto pane = GetParent()->GetSafeHwnd();
    Default();
    ::SetFocus(pane);
}
