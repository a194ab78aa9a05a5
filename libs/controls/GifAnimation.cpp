/*
 * Plays decoded frames in a window, driven by a timer. Loading, dropping and creating all end in
 * ShowFrame, which picks the frame, sets the timer for its delay and asks for a repaint. Frames
 * may be loaded before the window exists; Create then starts them.
 */
#include "libs/controls/GifAnimation.h"

#include "platform/res/module.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CGifAnimation, CWnd)

BEGIN_MESSAGE_MAP(CGifAnimation, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR FrameTimer = 1;

}

BOOL CGifAnimation::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    if (!CWnd::Create(nullptr, "", style | WS_CHILD, rect, parent, id))
        return FALSE;
    ShowFrame(0);
    return TRUE;
}

BOOL CGifAnimation::LoadGIF(UINT id, ResourceKind kind)
{
    auto* table = AfxFindResourceHandle(kind, id);
    // A missing resource becomes an empty file, so the load returns FALSE and the old frames are
    // gone.
    auto bytes = table ? table->FindResource(kind, id) : ResourceBytes {};
    return LoadGIF(bytes.data(), static_cast<int>(bytes.size()));
}

BOOL CGifAnimation::LoadGIF(const void* data, int size)
{
    m_frames = DecodeGif({ static_cast<const std::byte*>(data), static_cast<std::size_t>(std::max(0, size)) });
    // Back to the first frame, as the old index may lie beyond the new list.
    ShowFrame(0);
    return !m_frames.empty();
}

void CGifAnimation::DropFrames()
{
    m_frames.clear();
    ShowFrame(0);
}

void CGifAnimation::SetBkColor(COLORREF color)
{
    m_back = color;
    if (m_hWnd)
        Invalidate(FALSE);
}

void CGifAnimation::ShowFrame(std::size_t frame)
{
    m_frame = frame;
    if (!m_hWnd)
        return;
    // Needed when a still picture follows a moving one, since a single frame sets no timer.
    KillTimer(FrameTimer);
    if (m_frames.size() > 1)
        SetTimer(FrameTimer, static_cast<UINT>(m_frames[m_frame].delayMs));
    Invalidate(FALSE);
}

void CGifAnimation::OnTimer(UINT_PTR)
{
    if (!m_frames.empty())
        ShowFrame((m_frame + 1) % m_frames.size());
}

void CGifAnimation::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, theme::AdaptGround(m_back));
    if (m_frames.empty())
        return;
    auto& picture = *m_frames[m_frame].picture;
    // A picture larger than the window gets a negative offset and loses both edges equally: 140 in
    // 100 starts at -20.
    dc.DrawSurface((client.Width() - picture.Width()) / 2, (client.Height() - picture.Height()) / 2, picture);
}
