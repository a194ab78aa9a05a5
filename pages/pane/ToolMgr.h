#pragma once

class CWnd;

enum ToolType { ToolPointer = 0, ToolInspector = 13 };

// What a pane's GetToolTarget is beside being a window.
class IToolTarget {
public:
    virtual bool AcceptsTool(int tool) const = 0;
    virtual void OnToolChanged() = 0;
    virtual void ReleaseTool() = 0; // drops a figure in progress

protected:
    ~IToolTarget() = default;
};

// The drawing tools of a main frame, as cells and panes use them. A frame may have none.
class CToolMgr {
public:
    virtual ~CToolMgr() = default;

    virtual int GetCurrentToolId() const = 0;
    virtual void SelectToolType(int tool) = 0;
    virtual void SetToolHost(CWnd* window, bool isHost) = 0;
    virtual void EndToolOn(CWnd* window) = 0; // also aborts what it is doing there
    virtual void CancelTool(CWnd* window) = 0;
};
