/*
 * A control that measures and positions a window but leaves drawing and clicks empty, since the
 * hosted window does both itself. It holds a bare handle and does not destroy the window, so the
 * handle is tested before the window is moved or given another parent.
 */
#pragma once

#include "platform/toolkit/bars/Control.h"

// Hosts a child window on a bar. The window stays its owner's.
class CXTPControlCustom : public CXTPControl {
public:
    DECLARE_DYNCREATE(CXTPControlCustom)

    CXTPControlCustom() = default;
    explicit CXTPControlCustom(CWnd* window) { SetControl(window); }
    ~CXTPControlCustom() override;

    XTPControlType GetType() const override { return xtpControlCustom; }

    void SetControl(CWnd* window);
    HWND GetHostedWindow() const { return m_window; } // null when it has died
    // Counts from the next measuring on; unlike SetSize it asks for no layout.
    void SetBorders(const CRect& borders) { m_borders = borders; }
    void SetBorders(int left, int top, int right, int bottom) { m_borders.SetRect(left, top, right, bottom); }
    void SetSize(CSize size);

    CSize GetSize(CDC* dc) override;
    void SetRect(CRect rect) override;
    void Draw(CDC*) override { }
    void OnClick(BOOL, CPoint) override { }
    void SetHideFlags(DWORD flags) override;
    void SetEnabled(BOOL enabled) override;
    void OnAdded() override;
    void OnRemoved() override;
    void Copy(const CXTPControl* source, BOOL isRecursive) override;

private:
    void Place();

    HWND m_window = nullptr;
    CSize m_size;
    CRect m_borders;
};
