/*
 * Declares the frame's tool manager, which holds the id of the tool in hand and the window handle
 * of its host, and answers the panes through the CToolMgr interface. The pointer and the inspector
 * are members, since some calls go to them directly; further tools are made on demand. Selection
 * and tracking are drawn only for the pane that is the host, so a caller need not ask first.
 */
#pragma once

#include "charts/tools/InspectorTool.h"
#include "charts/tools/ModifyTool.h"

#include <map>

class IMainFrame;

// The tool in hand, the chart that it works in, and what it shows there.
class CFrameToolMgr : public CToolMgr {
public:
    explicit CFrameToolMgr(IMainFrame& frame)
        : m_frame(frame)
    {
    }

    int GetCurrentToolId() const override { return m_toolId; }
    void SelectToolType(int tool) override;
    bool PutToolAway(); // false: the pointer was in hand
    void SetToolHost(CWnd* window, bool isHost) override;
    void EndToolOn(CWnd* window) override { SetToolHost(window, false); }
    void CancelTool(CWnd* window) override;
    std::optional<UINT> GetToolMask(int tool) const override;

    void AttachHost(CToolPaneBase& host) override;
    bool IsToolActiveOn(const CToolPaneBase& host) const override { return m_host && host.GetSafeHwnd() == m_host; }
    // Comes from the inspector whichever tool is in hand; -1 until something is inspected.
    int GetCurrentArea() const override { return m_inspector.GetArea(); }
    ToolResult OnMouse(CToolPaneBase& host, UINT message, UINT flags, CPoint point) override;
    ToolResult OnKey(CToolPaneBase& host, UINT message, UINT key, UINT repeats, UINT flags) override;
    bool OnSetCursor(CToolPaneBase& host, UINT hitTest, UINT message) override;
    void DrawTracking(CToolPaneBase& host, CDC& dc) override;
    void SetInspectValue(CToolPaneBase& host, const LogicPoint* point) override;
    void EndOperation(CToolPaneBase& host, bool wasRecomputed) override;
    void UpdateInspector(CToolPaneBase& host) override;

    bool FillDefaultStyle(CToolPaneBase& host, ToolData& record) override;
    void DrawRecord(CToolPaneBase& host, CDC& dc, const ToolData& record, const CRect& clip) override;
    CRect GetAxisLabelRect(const CToolPaneBase& host, const ToolData& record) const override;
    void DrawSelection(CToolPaneBase& host, CDC& dc, const CRect& clip) override;
    bool HitTestRecord(CToolPaneBase& host, CPoint point, const ToolData& record) override;
    void OnRecordRemoved(CToolPaneBase& host, const ToolData&) override { host.Invalidate(FALSE); }

private:
    CTool& GetCurrentTool();
    CToolPaneBase* GetHost() const;
    bool IsInspecting(const CToolPaneBase& host) const { return m_toolId == ToolInspector && IsToolActiveOn(host); }
    void Cancel();
    void ShowTracking();
    void ShowStatus(const CString& text);

    IMainFrame& m_frame;
    // Changed only by SelectToolType, which takes none but the ids that GetToolMask knows.
    int m_toolId = ToolPointer;
    // A handle instead of a pointer, as IsWindow can tell whether the window still exists.
    HWND m_host = nullptr;
    CModifyTool m_pointer;
    CInspectorTool m_inspector;
    std::map<int, std::unique_ptr<CTool>> m_otherTools; // made when first chosen
    TrackingLayer m_layer;
    // What the status bar was last given; ShowStatus compares with it.
    CString m_status;
};
