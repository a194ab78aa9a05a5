/*
 * Keeps the one tool in hand and the one pane it works in, and routes the pane's mouse, key,
 * cursor and paint calls to that tool. Mouse input first attaches the calling pane, which cancels
 * what the tool was doing elsewhere; after the tool has handled it, its tracking is fetched and
 * shown anew. Cancel is the common way out of an operation and runs while the old tool and host
 * are still set, so changes to either come after it. Records are resolved into figures each time
 * they are drawn or hit-tested, so no figure is kept here.
 */
#include "charts/tools/FrameToolMgr.h"

#include "charts/tools/BrokersPage.h"
#include "charts/tools/EraserTool.h"
#include "charts/tools/FigurePainter.h"
#include "charts/tools/PlacementTool.h"
#include "charts/tools/ToolRecords.h"
#include "pages/pane/PaneWnd.h"
#include "shell/AppValues.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameFeature.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT PointerMask = 0x3417, InspectorMask = 0x3007, DrawingMask = 0x3006;
constexpr UINT IdleMessageId = 57345;

// Ties the manager to the life of its feature. Escape counts as used only when the active pane has
// a tool target and a tool other than the pointer was put away.
class CToolsFeature : public CFrameFeature, public IToolsFeature {
public:
    using CFrameFeature::CFrameFeature;

    void OnLogout() override { m_tools.SelectToolType(ToolPointer); }
    bool OnEscape() override
    {
        auto* pane = Frame().GetActivePane();
        return pane && pane->GetToolTarget() && m_tools.PutToolAway();
    }
    CToolMgr* GetToolMgr() override { return &m_tools; }

private:
    CFrameToolMgr m_tools { Frame() };
};

}

REGISTER_FEATURE(CToolsFeature)

// ---- The tool and its host ----------------------------------------------------------------------------------------

std::optional<UINT> CFrameToolMgr::GetToolMask(int tool) const
{
    // No mask means that the tool cannot be chosen, and SelectToolType refuses it. The period
    // brokers need the brokers page feature in this frame.
    if (tool == ToolPointer || tool == ToolInspector)
        return tool == ToolPointer ? PointerMask : InspectorMask;
    if (tool == ToolPeriodBrokers && !FindFrameFeature<IBrokersPageFeature>(&m_frame))
        return {};
    return tool == ToolEraser || FigureKind::Find(tool) ? std::optional(DrawingMask) : std::nullopt;
}

CTool& CFrameToolMgr::GetCurrentTool()
{
    if (m_toolId == ToolPointer)
        return m_pointer;
    if (m_toolId == ToolInspector)
        return m_inspector;
    // Makes an empty entry on first use, which is filled below through the reference. An id
    // without a figure kind is the eraser here, as SelectToolType lets no unknown id in.
    auto& tool = m_otherTools[m_toolId];
    if (tool)
        return *tool;
    if (auto* kind = FigureKind::Find(m_toolId))
        tool = std::make_unique<CPlacementTool>(*kind, FindFrameFeature<IBrokersPageFeature>(&m_frame));
    else
        tool = std::make_unique<CEraserTool>();
    return *tool;
}

CToolPaneBase* CFrameToolMgr::GetHost() const
{
    // The handle may outlive its window, so it is checked before use; callers have to cope with
    // null.
    return m_host && ::IsWindow(m_host) ? dynamic_cast<CToolPaneBase*>(CWnd::FromHandle(m_host)) : nullptr;
}

void CFrameToolMgr::Cancel()
{
    auto* host = GetHost();
    GetCurrentTool().CancelOperation(host);
    m_layer.Clear(host);
    ShowStatus({});
    if (!host || !host->IsToolMode())
        return;
    // Tool mode ends before the capture is released, because ReleaseCapture sends
    // WM_CAPTURECHANGED at once and the host should no longer look busy then.
    host->SetToolMode(false);
    if (CWnd::GetCapture() == host)
        ReleaseCapture();
}

void CFrameToolMgr::SelectToolType(int tool)
{
    if (tool == m_toolId || !GetToolMask(tool))
        return;
    // Must come before the exchange: it reaches the tool to cancel through m_toolId.
    Cancel();
    if (std::exchange(m_toolId, tool) == ToolInspector)
        m_frame.HideInspector();
}

bool CFrameToolMgr::PutToolAway()
{
    if (m_toolId == ToolPointer)
        return false;
    SelectToolType(ToolPointer);
    m_frame.HideInspector(1);
    ::SetCursor(LoadCursor(IDC_ARROW));
    return true;
}

void CFrameToolMgr::AttachHost(CToolPaneBase& host)
{
    if (IsToolActiveOn(host))
        return;
    // Still works on the former host, as m_host changes only afterwards.
    Cancel();
    m_host = host.GetSafeHwnd();
}

void CFrameToolMgr::SetToolHost(CWnd* window, bool isHost)
{
    auto* host = dynamic_cast<CToolPaneBase*>(window);
    if (host && isHost) {
        AttachHost(*host);
    } else if (host && IsToolActiveOn(*host)) {
        Cancel();
        m_host = nullptr;
    }
}

void CFrameToolMgr::CancelTool(CWnd* window)
{
    if (window && window->GetSafeHwnd() == m_host)
        Cancel();
}

// ---- Mouse and keys -----------------------------------------------------------------------------------------------

void CFrameToolMgr::ShowTracking()
{
    if (auto* host = GetHost())
        m_layer.Show(*host, GetCurrentTool().GetTracking(*host));
}

void CFrameToolMgr::ShowStatus(const CString& text)
{
    // The mouse brings a text at every move, so only a changed one goes to the frame. An empty one
    // brings back the idle message.
    if (std::exchange(m_status, text) == text)
        return;
    if (!text.IsEmpty())
        m_frame.SetStatusText(text);
    else if (auto* window = m_frame.GetWnd(); window->GetSafeHwnd())
        window->SendMessage(WM_SETMESSAGESTRING, IdleMessageId);
}

ToolResult CFrameToolMgr::OnMouse(CToolPaneBase& host, UINT message, UINT flags, CPoint point)
{
    AttachHost(host);
    if (message == WM_MOUSEMOVE) {
        int area = host.HitTestArea(point);
        auto logic = host.PixelToLogic(area, point);
        ShowStatus(logic ? host.GetSymbolInfoText(area, *logic) : CString());
    }
    // A tool may open a menu or dialog, during which the host can be destroyed; then it must not
    // be touched any more.
    WindowGuard alive(&host);
    auto result = GetCurrentTool().OnMouse(host, message, flags, point);
    if (!alive)
        return ToolResult::Handled;
    ShowTracking();
    return result;
}

ToolResult CFrameToolMgr::OnKey(CToolPaneBase& host, UINT message, UINT key, UINT, UINT)
{
    // Escape in tool mode asks the host to cancel, at key-up, and the key-down is swallowed so
    // that it does not put the tool away as well. Outside tool mode the key-down puts the tool
    // away. With the pointer in hand the key goes on to the tool.
    if (key == VK_ESCAPE && host.IsToolMode() && m_toolId != ToolPointer) {
        if (message == WM_KEYUP)
            host.SendMessage(WM_CANCELMODE);
        return ToolResult::Handled;
    }
    if (key == VK_ESCAPE && message == WM_KEYDOWN && PutToolAway())
        return ToolResult::Handled;
    WindowGuard alive(&host);
    auto result = GetCurrentTool().OnKey(host, message, key);
    if (!alive)
        return ToolResult::Handled;
    ShowTracking();
    return result;
}

bool CFrameToolMgr::OnSetCursor(CToolPaneBase& host, UINT, UINT)
{
    auto* colors = GetColorSetOf(&host);
    if (!colors)
        return false;
    auto point = GetPointerIn(host);
    UINT cursor = IDC_ARROW;
    if (m_toolId == ToolPointer && IsToolActiveOn(host))
        cursor = m_pointer.GetCursor(host, point);
    else if (m_toolId != ToolPointer && host.HitTestArea(point) >= 0)
        cursor = static_cast<UINT>(colors->GetStyleIconBase() + m_toolId - 1);
    ::SetCursor(LoadCursor(cursor));
    return true;
}

void CFrameToolMgr::DrawTracking(CToolPaneBase& host, CDC& dc)
{
    if (IsToolActiveOn(host) && !dc.IsPrinting())
        m_layer.Paint(host, dc, GetCurrentTool().GetTracking(host));
}

// ---- The inspector, moved by its host -----------------------------------------------------------------------------

void CFrameToolMgr::SetInspectValue(CToolPaneBase& host, const LogicPoint* point)
{
    // The inspector may have been taken in hand before the chart was ever clicked.
    if (point && m_toolId == ToolInspector && host.CanUseTool() && host.GetHostWnd()->GetToolTarget() == &host)
        AttachHost(host);
    if (IsInspecting(host))
        m_inspector.SetInspectValue(host, point);
}

void CFrameToolMgr::EndOperation(CToolPaneBase& host, bool)
{
    if (IsInspecting(host))
        m_inspector.EndOperation(host);
    // The chart may have moved under any tool, so the tracking is fetched again even when the
    // inspector is not in hand.
    if (IsToolActiveOn(host))
        ShowTracking();
}

void CFrameToolMgr::UpdateInspector(CToolPaneBase& host)
{
    if (IsInspecting(host))
        m_inspector.ShowInspectorValues(host);
}

// ---- Figures ------------------------------------------------------------------------------------------------------

bool CFrameToolMgr::FillDefaultStyle(CToolPaneBase& host, ToolData& record)
{
    return record.Points[0].Date > 0 && FillDefaultColors(host, record); // a damaged one stays as it is
}

void CFrameToolMgr::DrawRecord(CToolPaneBase& host, CDC& dc, const ToolData& record, const CRect&)
{
    // The tags of a moving cross-hair lay bare nothing but the axes.
    auto* kind = FigureKind::Find(record.Type);
    if (!kind || (!kind->Has(FigureKind::LabelsAxis) && !dc.RectVisible(host.GetChartRect())))
        return;
    auto* colors = m_frame.GetColorSet();
    if (auto figure = Figure::Resolve(host, record); figure && colors)
        DrawFigure(dc, *figure, record, *colors);
}

CRect CFrameToolMgr::GetAxisLabelRect(const CToolPaneBase& host, const ToolData& record) const
{
    auto* kind = FigureKind::Find(record.Type);
    auto figure = kind && kind->Has(FigureKind::LabelsAxis) ? Figure::Resolve(host, record) : std::nullopt;
    return figure ? ::GetAxisLabelRect(*figure) : CRect();
}

void CFrameToolMgr::DrawSelection(CToolPaneBase& host, CDC& dc, const CRect& clip)
{
    if (IsToolActiveOn(host))
        m_pointer.DrawSelection(host, dc, clip);
}

bool CFrameToolMgr::HitTestRecord(CToolPaneBase& host, CPoint point, const ToolData& record)
{
    auto figure = Figure::Resolve(host, record);
    // Asks the shape alone, without the handles that HitTestHandles tries first.
    return figure && figure->GetShape().IsHitBy(point);
}
