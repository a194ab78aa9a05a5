/*
 * Declares a window that holds the decoded frames of a GIF and the index of the one on show, which
 * the timer advances and painting reads.
 */
#pragma once

#include "libs/controls/Gif.h"
#include "platform/afx.h"

// Plays a moving picture, centred, as long as it is seen.
class CGifAnimation : public CWnd {
public:
    DECLARE_DYNCREATE(CGifAnimation)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    BOOL LoadGIF(UINT id, ResourceKind kind = ResourceKind::AniGif);
    BOOL LoadGIF(const void* data, int size);
    void DropFrames();
    void SetBkColor(COLORREF color);
    int GetFrameCount() const { return static_cast<int>(m_frames.size()); }

protected:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    // Restarts the timer too, so the index should change here alone.
    void ShowFrame(std::size_t frame);

    std::vector<GifFrame> m_frames;
    // Also 0 without frames, so check m_frames before using it.
    std::size_t m_frame = 0;
    COLORREF m_back = RGB(255, 255, 255);
};
