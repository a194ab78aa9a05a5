/*
 * Paints what lies beneath chart titles, from a kept picture where the clip is exactly one title
 * strip. Any other clip, and printing, draws directly and drops the pictures it touches, as their
 * contents may be out of date.
 */
#include "charts/engine/TitleGround.h"

#include "platform/gdi/guards.h"

#include <algorithm>

void TitleGround::Draw(CDC& dc, const CRect& clip, std::span<const CRect> strips, const std::function<void()>& draw)
{
    // A chart repaints more than its titles when bars, scales, figures or colors are others.
    if (std::ranges::find(strips, clip) == strips.end() || dc.IsPrinting()) {
        std::erase_if(m_pictures, [&](auto& picture) { return !(picture.strip & clip).IsRectEmpty(); });
        return draw();
    }
    CDC memory;
    memory.CreateCompatibleDC(&dc);
    auto found = std::ranges::find(m_pictures, clip, &Picture::strip);
    if (found != m_pictures.end()) {
        CContextObjHandler selected(&memory, &found->pixels);
        dc.BitBlt(clip.left, clip.top, clip.Width(), clip.Height(), &memory, 0, 0, SRCCOPY);
        return;
    }
    // The picture is copied from the dc itself, so titles may be drawn only after this returns.
    draw();
    auto& picture = m_pictures.emplace_back(clip);
    picture.pixels.CreateCompatibleBitmap(&dc, clip.Width(), clip.Height());
    CContextObjHandler selected(&memory, &picture.pixels);
    memory.BitBlt(0, 0, clip.Width(), clip.Height(), &dc, clip.left, clip.top, SRCCOPY);
}
