/*
 * Derives the report's secondary colours from a background and a text colour, and adapts single
 * colours to a dark background. SetColorSet comes first, since the other methods read the colours
 * it stores.
 */
#include "libs/qoReportBase/RepPaintMgr.h"

IMPLEMENT_DYNCREATE(CQotRepPaintMgr, CXTPReportPaintManager)

namespace {

constexpr int MiddleGrey = 128;

COLORREF Mix(COLORREF from, COLORREF to, int percent)
{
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
    // Must be stored before the mixes below, because IsDark() reads it.
    m_backColour = colors.background;
    m_textColour = colors.text;
    m_captionTextColour = colors.title;
    m_gridLineColour = Mix(colors.background, colors.text, IsDark() ? 20 : 12);
    m_greyColour = Mix(colors.background, colors.text, 55);
    m_headerColour = Mix(colors.background, colors.text, IsDark() ? 14 : 6);
}

bool CQotRepPaintMgr::IsDark() const
{
    return Brightness(m_backColour) < MiddleGrey;
}

COLORREF CQotRepPaintMgr::MakeReadable(COLORREF color) const
{
    if (!IsDark() || Brightness(color) >= MiddleGrey)
        return color;
    // The strongest channel scales the colour up with its hue kept. Below 64 there is too little
    // hue to keep, and black would divide by zero, so the text colour stands in.
    int strongest = std::max({ GetRValue(color), GetGValue(color), GetBValue(color) });
    if (strongest < MiddleGrey / 2)
        return m_textColour;
    auto full = RGB(
        GetRValue(color) * 255 / strongest, GetGValue(color) * 255 / strongest, GetBValue(color) * 255 / strongest);
    // (100, 0, 0) scales to (255, 0, 0), still dark at 76, and is whitened to (255, 76, 76). (0,
    // 100, 0) scales to a bright enough green and goes three quarters of the way, to (0, 216, 0).
    return Brightness(full) < MiddleGrey ? Mix(full, RGB(255, 255, 255), 30) : Mix(color, full, 75);
}

COLORREF CQotRepPaintMgr::GetStripeColor() const
{
    return Mix(m_backColour, m_textColour, IsDark() ? 8 : 3);
}
