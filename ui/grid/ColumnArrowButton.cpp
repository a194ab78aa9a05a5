/*
 * Paints the arrow buttons from a picture strip in the header's colours and moves the focus to the
 * parent after a click. Without a colour set nothing is painted.
 */
#include "ui/grid/ColumnArrowButton.h"

#include "libs/qoUI/Pictures.h"
#include "shell/AppValues.h"
#include "ui/grid/GridColors.h"

namespace {

constexpr UINT ArrowStrip = 90; // left and right for each of three styles; the second row is disabled
constexpr CSize ArrowSize { 16, 9 };
constexpr int StripStyles = 3;

}

BEGIN_MESSAGE_MAP(CColumnArrowButton, CButton)
ON_WM_ERASEBKGND()
ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

void CColumnArrowButton::PaintArrow(CDC* dc, const CRect& rect, UINT id, bool isPressed) const
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    // Two columns per style, left before right; a negative style counts as 0. Style 4 on the right
    // button gives 1 + 2 * (4 % 3) = 3.
    auto column
        = static_cast<int>(id - ID_COLUMNS_LEFT) + 2 * (std::max(colors->GetStyleColumn(), 0) % StripStyles);
    dc->FillSolidRect(rect, colors->GetColor(ColorHeader));
    CPoint at { rect.left + (rect.Width() - ArrowSize.cx) / 2, rect.top + (rect.Height() - ArrowSize.cy) / 2 };
    PaintPicture(*dc, at, CutStrip(ArrowStrip, ArrowSize, column, IsWindowEnabled() ? 0 : 1));
    if (!IsWindowEnabled())
        return;
    auto light = colors->GetColor(ColorHeaderLight), shadow = colors->GetColor(ColorHeaderShadow);
    dc->Draw3dRect(rect, isPressed ? shadow : light, isPressed ? light : shadow);
}

void CColumnArrowButton::DrawItem(DRAWITEMSTRUCT* draw)
{
    PaintArrow(CDC::FromHandle(draw->hDC), draw->rcItem, draw->CtlID, draw->itemState & ODS_SELECTED);
}

void CColumnArrowButton::OnLButtonUp(UINT, CPoint)
{
    // The default handling sends the command, whose handler may destroy the button, so the parent
    // is fetched first and no member is used afterwards.
    auto pane = GetParent()->GetSafeHwnd();
    Default();
    ::SetFocus(pane);
}
