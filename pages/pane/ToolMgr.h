#pragma once

#include "platform/afx.h"

#include <optional>

class CToolPaneBase;
struct LogicPoint;
struct ToolData;

enum ToolType {
    ToolPointer = 0,
    ToolRegression = 11,
    ToolInspector = 13,
    ToolEraser = 14,
    ToolUpArrow = 15,
    ToolDownArrow = 16,
    ToolRectangle = 17,
    ToolEllipse = 18,
    ToolComment = 19,
};

// A tool's answer to the mouse or a key.
enum class ToolResult { Ignored, Handled, Capture, Release };

// What a pane's GetToolTarget is beside being a window.
class IToolTarget {
public:
    virtual bool AcceptsTool(int tool) const = 0;
    virtual void OnToolChanged() = 0;
    virtual void ReleaseTool() = 0; // drops a figure in progress

protected:
    ~IToolTarget() = default;
};

// The drawing tools of a main frame, as cells, panes and charts use them. A frame may have none.
class CToolMgr {
public:
    virtual ~CToolMgr() = default;

    virtual int GetCurrentToolId() const = 0;
    virtual void SelectToolType(int tool) = 0;
    virtual void SetToolHost(CWnd* window, bool isHost) = 0;
    virtual void EndToolOn(CWnd* window) = 0; // also aborts what it is doing there
    virtual void CancelTool(CWnd* window) = 0;
    // The kinds of chart that the tool works on; none for a type without a tool.
    virtual std::optional<UINT> GetToolMask(int tool) const = 0;

    // ---- To the current tool
    virtual void AttachHost(CToolPaneBase& host) = 0; // before a press or a key
    virtual bool IsToolActiveOn(const CToolPaneBase& host) const = 0;
    virtual int GetCurrentArea() const = 0; // -1: none
    virtual ToolResult OnMouse(CToolPaneBase& host, UINT message, UINT flags, CPoint point) = 0;
    virtual ToolResult OnKey(CToolPaneBase& host, UINT message, UINT key, UINT repeats, UINT flags) = 0;
    virtual bool OnSetCursor(CToolPaneBase& host, UINT hitTest, UINT message) = 0;
    virtual void DrawTracking(CToolPaneBase& host, CDC& dc) = 0; // over what the host has just painted
    // The host has moved the inspected point itself; null: the point stays on its pixel while the chart moves.
    virtual void SetInspectValue(CToolPaneBase& host, const LogicPoint* point) = 0;
    virtual void EndOperation(CToolPaneBase& host, bool wasRecomputed) = 0;
    virtual void UpdateInspector(CToolPaneBase& host) = 0;

    // ---- To the tool of a figure's type
    virtual bool FillDefaultStyle(CToolPaneBase& host, ToolData& record) = 0; // false: the type has none
    virtual void DrawRecord(CToolPaneBase& host, CDC& dc, const ToolData& record, const CRect& clip) = 0;
    virtual CRect GetAxisLabelRect(const CToolPaneBase& host, const ToolData& record) const = 0; // empty: it has none
    virtual void DrawSelection(CToolPaneBase& host, CDC& dc, const CRect& clip) = 0;
    virtual bool HitTestRecord(CToolPaneBase& host, CPoint point, const ToolData& record) = 0;
    virtual void OnRecordRemoved(CToolPaneBase& host, const ToolData& record) = 0;
};
