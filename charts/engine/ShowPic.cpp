/*
 * Centres a marker just above a point and draws one frame of an image strip that is loaded at
 * first use and shared by all markers.
 */
#include "charts/engine/ShowPic.h"

#include "platform/gdi/imagelist.h"

#include <algorithm>

namespace {

constexpr UINT Strip = 25750;
constexpr int FrameWidth = 11, Gap = 2;

CImageList& GetFrames()
{
    static CImageList frames;
    // Tested at each call, so a load that failed is tried again.
    if (frames.GetImageCount() == 0)
        frames.Create(Strip, FrameWidth, 1, RGB(192, 192, 192));
    return frames;
}

}

bool CShowPic::Draw(CDC* dc, const CRect& clip, int x, int y, int frame)
{
    m_rect.SetRectEmpty();
    if (!dc)
        return false;
    auto size = GetFrames().GetImageSize();
    // Nothing is drawn and the rectangle stays empty, yet the result is true: false means that
    // there was no context. The size test also keeps the bounds of std::clamp below in order.
    if (!clip.PtInRect({ x, y }) || size.cx <= 0 || clip.Width() < size.cx || clip.Height() < size.cy)
        return true;
    CPoint corner(std::max<int>(x - size.cx / 2, 0), std::max<int>(y - Gap - size.cy, 0));
    CPoint inside(
        std::clamp(corner.x, clip.left, clip.right - size.cx), std::clamp(corner.y, clip.top, clip.bottom - size.cy));
    m_rect = { m_clamps ? inside : corner, size };
    // An unclamped marker is drawn only if it fits where it is; its rectangle is set either way.
    if (m_rect.TopLeft() == inside)
        GetFrames().Draw(dc, frame, inside, ILD_NORMAL);
    return true;
}
