/*
 * Derives a grid's colors from the three of its page by mixing background and text, and adapts
 * other colors to a dark background. SetColorSet must store the background first, since IsDark
 * judges by it.
 */
#include "libs/tradegrid/RepPaintMgr.h"

IMPLEMENT_DYNCREATE(CQotRepPaintMgr, CXTPReportPaintManager)

namespace {

constexpr int MiddleGrey = 128;

COLORREF Mix(COLORREF from, COLORREF to, int percent)
{
    // Integer steps: 12 percent from 255 to 0 is 255 - 30 = 225.
    auto mix = [percent](int a, int b) { return a + (b - a) * percent / 100; };
    return RGB(
        mix(GetRValue(from), GetRValue(to)), mix(GetGValue(from), GetGValue(to)), mix(GetBValue(from), GetBValue(to)));
}

int Brightness(COLORREF color)
{
    return (GetRValue(color) * 3 + GetGValue(color) * 6 + GetBValue(color)) / 10;
}

}

void CQotRepPaintMgr::SetColorSet(const ReportColors& colors)
{
    m_backColor = colors.background;
    m_textColor = colors.text;
    m_captionTextColor = colors.title;
    m_gridLineColor = Mix(colors.background, colors.text, IsDark() ? 20 : 12);
    m_greyColor = Mix(colors.background, colors.text, 55);
    m_headerColor = Mix(colors.background, colors.text, IsDark() ? 14 : 6);
}

bool CQotRepPaintMgr::IsDark() const
{
    return Brightness(m_backColor) < MiddleGrey;
}

COLORREF CQotRepPaintMgr::MakeReadable(COLORREF color) const
{
    if (!IsDark() || Brightness(color) >= MiddleGrey)
        return color;
    int strongest = std::max({ GetRValue(color), GetGValue(color), GetBValue(color) });
    if (strongest < MiddleGrey / 2)
        return m_textColor;
    // Scales the strongest channel to 255, keeping the hue. RGB(0, 100, 0) becomes RGB(0, 216, 0);
    // RGB(0, 0, 160) is still dark at full strength, so it is mixed with white to RGB(76, 76,
    // 255).
    auto full = RGB(
        GetRValue(color) * 255 / strongest, GetGValue(color) * 255 / strongest, GetBValue(color) * 255 / strongest);
    return Brightness(full) < MiddleGrey ? Mix(full, RGB(255, 255, 255), 30) : Mix(color, full, 75);
}

COLORREF CQotRepPaintMgr::GetStripeColor() const
{
    return Mix(m_backColor, m_textColor, IsDark() ? 8 : 3);
}
