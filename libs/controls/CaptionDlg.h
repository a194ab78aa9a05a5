#pragma once

#include "libs/controls/ToolTip.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"

// The caption strip in coordinates of the window, without its close button.
struct CCaptionRect : CRect {
    using CRect::CRect;
    CCaptionRect(const CRect& rect)
        : CRect(rect)
    {
    }
};

// A dialog without a frame of the system: it draws its caption, and moves and sizes by it.
class COwnerDrawCaptionDlg : public CXTResizeDialog {
public:
    DECLARE_DYNCREATE(COwnerDrawCaptionDlg)

    COwnerDrawCaptionDlg() = default;
    explicit COwnerDrawCaptionDlg(UINT templateId, CWnd* parent = nullptr)
        : CXTResizeDialog(templateId, parent)
    {
    }

    BOOL OnInitDialog() override;
    CCaptionRect GetCaptionRect() const;
    void RedrawCaption();

protected:
    // Over the finished caption; pictures stand at the right end.
    virtual void DrawTitleBarDetail(CDC* dc, const CCaptionRect& caption) { }
    virtual void SetupToolTip() { }

    void PreInitDialog(DialogTemplate& dialog) override;
    void OnNcCalcSize(BOOL valid, RECT* rect);
    void OnNcPaint();
    UINT OnNcHitTest(CPoint screen);
    void OnNcLButtonDown(UINT hitTest, CPoint screen);
    void OnNcMouseMove(UINT hitTest, CPoint screen);
    void OnActivate(UINT state, CWnd* other, BOOL minimized);
    LRESULT OnSetText(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

    CQOToolTip m_toolTip;

private:
    CRect GetCloseRect() const;
    void DrawTitleBar(CDC& dc);

    bool m_canSize = false;
    bool m_isActive = true;
    bool m_isCloseHot = false;
};
