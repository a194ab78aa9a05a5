/*
 * Joins a tick child window to the frame's tools and inspector. A click makes the child the active
 * one, the host then tells it through OnToolStateChanged, and from then on mouse moves and new
 * ticks move the inspector. A flag held during such moves tells OnPointInspected whether the user
 * chose the bar or the inspector merely passed over it.
 */
#include "panes/tick/chart/ToolChild.h"

#include "pages/PageData.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/InspectorCommand.h"
#include "pages/pane/PaneWnd.h"
#include "panes/tick/TickModeData.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"

IMPLEMENT_DYNAMIC(CToolChild, CTickChildWnd)

BEGIN_MESSAGE_MAP(CToolChild, CTickChildWnd)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_SHOWWINDOW()
END_MESSAGE_MAP()

bool IsCursorOver(const CWnd& window)
{
    // Compares screen coordinates only, so a window covered by another still counts.
    CPoint cursor;
    CRect rect;
    GetCursorPos(&cursor);
    window.GetWindowRect(&rect);
    return rect.PtInRect(cursor);
}

void TakeFrameTools(CTickChildWnd& chart, CToolMgr& tools)
{
    tools.SetToolHost(&chart, true);
    bool keepsInspector = tools.GetCurrentToolId() == ToolInspector && chart.CanUseTool(ToolInspector);
    tools.SelectToolType(keepsInspector ? ToolInspector : ToolPointer);
    // The id is read back from the manager, so the frame shows what was really selected.
    if (auto* frame = GetMainFrameOf(&chart))
        frame->GetWnd()->SendMessage(WM_PANE_SHOWTOOL, static_cast<WPARAM>(tools.GetCurrentToolId()), TRUE);
}

bool CToolChild::IsMouseOver() const
{
    return IsCursorOver(*this);
}

bool CToolChild::IsToolTarget() const
{
    return GetHostWnd() && GetHostWnd()->GetToolTarget() == this;
}

bool CToolChild::ShowsCrossLine() const
{
    auto* view = GetHostWnd() ? GetHostWnd()->GetPageView() : nullptr;
    return view && view->GetPageData() && view->GetPageData()->ShowCrossLine;
}

bool CToolChild::CanUseTool(int tool) const
{
    // CurrentTool stands for the tool in hand. The pointer needs no available child type, but the
    // entitlement limit holds for it too.
    bool isPointer = (tool == CurrentTool ? GetCurrentToolId() : tool) == ToolPointer;
    return (isPointer || IsChildTypeAvailable()) && !IsEntitlementLimited() && CTickChildWnd::CanUseTool(tool);
}

CFontSize CToolChild::GetToolFontSize() const
{
    return GetModeData() ? GetModeData()->m_font : CTickChildWnd::GetToolFontSize();
}

void CToolChild::OnToolStateChanged(bool isToolTarget)
{
    if (isToolTarget) {
        ActivateToolOn();
        AttachTool(true);
        AnchorToolToNewest();
    } else
        AttachTool(false);
    Repaint();
}

void CToolChild::OnPointInspected(int, const LogicPoint* point)
{
    // Standing on the last bar means following it; moving to an older bar, or off the chart, ends
    // that.
    SetToolTracking(point && point->BarIndex == GetShownBars().last);
    if (point && !m_leavesTablesAlone)
        OnBarChosen(point->BarIndex);
}

void CToolChild::FollowNewestTick(bool isRestart)
{
    if (GetCurrentToolId() != ToolInspector || !IsToolTarget())
        return;
    m_leavesTablesAlone = true;
    // An inspector the user has left on an older bar is not moved; it is only notified that the
    // data has changed.
    if (isRestart || IsToolTracking())
        AnchorToolToNewest();
    else
        NotifyTool(false);
    m_leavesTablesAlone = false;
}

void CToolChild::DrawTools(CDC& dc)
{
    if (!GetToolMgr())
        return;
    for (int area = 0; area < GetAreaCount(); ++area)
        DrawLineTools(dc, area);
    DrawCrossHair(dc);
}

void CToolChild::DrawCrossHair(CDC& dc)
{
    if (IsToolTarget())
        DrawToolTracking(dc);
}

void CToolChild::OnLButtonDown(UINT flags, CPoint point)
{
    // Done before the base sees the click, so that this child is already active when its tool gets
    // it.
    if (IsToolEnabled() && GetTickHost())
        GetTickHost()->SetActiveToolChild(this);
    CTickChildWnd::OnLButtonDown(flags, point);
}

void CToolChild::OnLButtonDblClk(UINT, CPoint point)
{
    if (IsToolEnabled() && GetChartRect().PtInRect(point) && CanUseTool(ToolInspector))
        ToggleInspectorTool(*GetHostWnd());
}

void CToolChild::OnMouseMove(UINT flags, CPoint point)
{
    if (!IsToolTarget())
        return;
    // Hovering moves the inspector but chooses no bar, unless the cross line is on; a drag with
    // the left button does choose.
    m_leavesTablesAlone = flags != MK_LBUTTON && !ShowsCrossLine();
    DispatchMouseMove(flags, point);
    m_leavesTablesAlone = false;
}

void CToolChild::OnShowWindow(BOOL isShown, UINT)
{
    if (auto* host = GetTickHost())
        host->OnChildShowWindow(this, isShown != 0);
    Default();
}
