#pragma once

#include "panes/tick/TickChildWnd.h"

// A tick child that takes the frame's drawing tools and its inspector. A kind of chart answers IChartGeometry.
class CToolChild : public CTickChildWnd {
public:
    DECLARE_DYNAMIC(CToolChild)

    bool IsToolEnabled() const override { return true; }
    bool IsMouseOver() const override;
    void OnToolStateChanged(bool isToolTarget) override;

    UINT GetToolPaneKind() const override { return PaneKindTickChart; }
    bool CanUseTool(int tool = CurrentTool) const override;
    bool SupportsInspector() const override { return true; }
    CFontSize GetToolFontSize() const override;
    void OnPointInspected(int area, const LogicPoint* point) override;

protected:
    virtual void OnBarChosen(int bar) { } // the user has moved the inspector there

    void DrawTools(CDC& dc); // last of a paint
    void DrawCrossHair(CDC& dc); // alone, for a chart that draws the figures itself
    void FollowNewestTick(bool isRestart); // after new data: an inspector that stands on the newest tick moves on

    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnShowWindow(BOOL isShown, UINT status);
    DECLARE_MESSAGE_MAP()

private:
    bool IsToolTarget() const;
    bool ShowsCrossLine() const;

    bool m_leavesTablesAlone = false; // the inspector moves without the user's asking for that tick
};

bool IsCursorOver(const CWnd& window);

// For a chart that has come into view: it keeps the inspector in hand, other tools are put away.
void TakeFrameTools(CTickChildWnd& chart, CToolMgr& tools);
