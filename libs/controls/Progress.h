#pragma once

#include "platform/afx.h"
#include "platform/gdi/themecolors.h"

// A bar that moves while something goes on.
class CProgressCtrlEx : public CWnd {
public:
    DECLARE_DYNCREATE(CProgressCtrlEx)

    // Blocks of that width.
    explicit CProgressCtrlEx(int blockWidth = 16)
        : m_blockWidth(std::max(4, blockWidth))
    {
    }

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
    // Takes the place of a control, which it hides.
    BOOL AttachTo(CWnd* parent, UINT id);

    void SetSpeed(int pixelsPerSecond) { m_speed = std::max(1, pixelsPerSecond); }
    void SetColors(COLORREF block, COLORREF back, COLORREF border, COLORREF shade);
    void Start();
    void End();
    void Recalc() { Invalidate(FALSE); }
    BOOL IsRunning() const { return m_isRunning; }

protected:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    int m_blockWidth;
    int m_speed = 80;
    bool m_isRunning = false;
    std::int64_t m_startedAt = 0;
    COLORREF m_block = RGB(47, 102, 178);
    COLORREF m_back = RGB(255, 255, 255);
    COLORREF m_border = theme::Border;
    COLORREF m_shade = RGB(150, 184, 230);
};
