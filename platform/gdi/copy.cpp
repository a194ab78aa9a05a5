#include "platform/gdi/context.h"
#include "platform/gdi/icon.h"
#include "platform/gdi/recorder.h"

// The copies and pictures of CDC.

namespace {

constexpr int SmoothStretch = 4; // what SetStretchBltMode calls halftone

const Surface& SourceOf(const DeviceContext& from, const DeviceContext& to)
{
    return from.state.bitmap ? from.state.bitmap->ForScale(to.Unit()) : from.Pixels();
}

Surface Scaled(const Surface& picture, const CRect& from, CSize size, bool smooth)
{
    CSize all { picture.DeviceWidth(), picture.DeviceHeight() };
    bool isWhole = (from & CRect { {}, all }) == from;
    if (!smooth || !isWhole || from.IsRectEmpty())
        return ScalePixels(picture, from, size);
    Surface part(from.Width(), from.Height(), 1, picture.IsOpaque());
    CRect target { 0, 0, part.Width(), part.Height() };
    for (int y = 0; y < part.Height(); ++y)
        std::copy_n(picture.Row(from.top + y) + from.left, part.Width(), part.Row(y));
    Surface result(size.cx, size.cy, 1, picture.IsOpaque());
    CRect whole { {}, size };
    GetPainterBackend().DrawScaled(result, { &whole, 1 }, whole, part, target, true);
    return result;
}

// Copies a rectangle of picture pixels to a rectangle of target pixels.
void CopyPart(DeviceContext& dc, const CRect& to, const Surface& picture, const CRect& from, CopyMode mode, bool smooth)
{
    smooth = smooth && mode.kind != CopyMode::Rule;
    if (to.IsRectEmpty() || from.IsRectEmpty() || !dc.Touch(to))
        return;
    if (to.Size() == from.Size())
        CopyPixels(dc.Pixels(), dc.Clip(), to.TopLeft(), picture, from, mode);
    else
        CopyPixels(
            dc.Pixels(), dc.Clip(), to.TopLeft(), Scaled(picture, from, to.Size(), smooth), { {}, to.Size() }, mode);
}

// The mode of SRCCOPY and its kin; pattern operations count only where the source does not matter.
CopyMode ModeOf(DWORD operation)
{
    if (operation == SRCCOPY)
        return {};
    auto table = operation >> 16;
    return { .kind = CopyMode::Rule, .rule = 1 + static_cast<int>(table & 0xF) };
}

BOOL Copy(HDC dc, const CRect& to, CDC* sourceDc, const CRect& from, CopyMode mode, bool smooth)
{
    HDC source = sourceDc ? sourceDc->GetSafeHdc() : nullptr;
    if (!dc || !source || !source->options.surface || dc->Clip().empty())
        return FALSE;
    auto& picture = SourceOf(*source, *dc);
    CRect pixels = source->ToPixels(from), target = dc->ToPixels(to);
    CopyDrawnTexts(*dc, target, *source, pixels);
    if (picture.Scale() != source->Scale()) {
        int factor = picture.Scale() / source->Scale();
        pixels = { pixels.left * factor, pixels.top * factor, pixels.right * factor, pixels.bottom * factor };
    }
    CopyPart(*dc, target, picture, pixels, mode, smooth);
    return TRUE;
}

}

BOOL CDC::BitBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY, DWORD operation)
{
    if (!source)
        return PatBlt(x, y, width, height, operation);
    return Copy(m_hDC, { x, y, x + width, y + height }, source, { sourceX, sourceY, sourceX + width, sourceY + height },
        ModeOf(operation), true);
}

BOOL CDC::StretchBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY, int sourceWidth,
    int sourceHeight, DWORD operation)
{
    bool smooth = m_hDC && m_hDC->state.stretchMode == SmoothStretch;
    return Copy(m_hDC, { x, y, x + width, y + height }, source,
        { sourceX, sourceY, sourceX + sourceWidth, sourceY + sourceHeight }, ModeOf(operation), smooth);
}

void CDC::DrawSurface(int x, int y, const Surface& picture)
{
    if (!m_hDC)
        return;
    CRect to = m_hDC->ToPixels(CRect { x, y, x + picture.Width(), y + picture.Height() });
    if (picture.IsOpaque())
        ForgetCoveredTexts(*m_hDC, to);
    CopyPart(*m_hDC, to, picture, { 0, 0, picture.DeviceWidth(), picture.DeviceHeight() }, {}, true);
}

BOOL CDC::DrawIcon(int x, int y, HICON icon)
{
    CSize size = GetIconSize(icon);
    return DrawIconEx(x, y, icon, size.cx, size.cy);
}

BOOL CDC::DrawIconEx(int x, int y, HICON icon, int width, int height)
{
    if (!m_hDC || !icon)
        return FALSE;
    CSize size = GetIconSize(icon);
    CRect to = m_hDC->ToPixels(CRect { x, y, x + (width ? width : size.cx), y + (height ? height : size.cy) });
    auto& picture = icon->ForWidth(to.Width());
    CopyPart(*m_hDC, to, picture, { 0, 0, picture.DeviceWidth(), picture.DeviceHeight() }, {}, true);
    return TRUE;
}
