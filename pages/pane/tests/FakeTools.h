/*
 * Replaces the tool manager in pane tests and does no real drawing. The current tool type and the
 * single host window are plain fields: SetToolHost and AttachHost set the host, EndToolOn clears
 * it, and IsToolActiveOn compares with it. Mouse and key input return whatever the test put in
 * answer, and drawn collects the types of the painted records in painting order.
 */
#pragma once

#include "pages/pane/ToolPaneBase.h"

// Tools of the types 0 to 20 that answer what the test says and write down the figures they are asked to draw.
struct FakeTools : CToolMgr {
    int GetCurrentToolId() const override { return tool; }
    void SelectToolType(int type) override { tool = type; }
    void SetToolHost(CWnd* window, bool isHost) override { host = isHost ? window : nullptr; }
    // Clears the host only if window is the one that holds the tool; ending the tool on another
    // window leaves the host as it was.
    void EndToolOn(CWnd* window) override { host = host == window ? nullptr : host; }
    void CancelTool(CWnd*) override { }
    std::optional<UINT> GetToolMask(int type) const override
    {
        return type > 20 ? std::nullopt : std::optional<UINT>(type == ToolPointer ? 0x3417 : 0x3006);
    }

    void AttachHost(CToolPaneBase& window) override { host = &window; }
    bool IsToolActiveOn(const CToolPaneBase& window) const override { return host == &window; }
    int GetCurrentArea() const override { return -1; }
    ToolResult OnMouse(CToolPaneBase&, UINT, UINT, CPoint) override { return answer; }
    ToolResult OnKey(CToolPaneBase&, UINT, UINT, UINT, UINT) override { return answer; }
    bool OnSetCursor(CToolPaneBase&, UINT, UINT) override { return false; }
    void DrawTracking(CToolPaneBase&, CDC&) override { }
    void SetInspectValue(CToolPaneBase&, const LogicPoint*) override { }
    void EndOperation(CToolPaneBase&, bool) override { }
    void UpdateInspector(CToolPaneBase&) override { }

    bool FillDefaultStyle(CToolPaneBase&, ToolData& record) override { return record.LineColor = 7, true; }
    void DrawRecord(CToolPaneBase&, CDC&, const ToolData& record, const CRect&) override
    {
        drawn.AppendFormat("%d ", record.Type);
    }
    CRect GetAxisLabelRect(const CToolPaneBase&, const ToolData&) const override { return {}; }
    void DrawSelection(CToolPaneBase&, CDC&, const CRect&) override { }
    // The x coordinate alone picks the record: a point with x = 3 hits records of type 3, whatever
    // its y.
    bool HitTestRecord(CToolPaneBase&, CPoint point, const ToolData& record) override { return point.x == record.Type; }
    void OnRecordRemoved(CToolPaneBase&, const ToolData&) override { }

    int tool = ToolPointer;
    CWnd* host = nullptr;
    ToolResult answer = ToolResult::Ignored;
    CString drawn;
};
