#pragma once

#include "charts/tools/TrackingLayer.h"
#include "pages/pane/ToolPaneBase.h"

// What the mouse and the keys do on a chart. It works in one host at a time, and is told when it leaves that.
class CTool {
public:
    virtual ~CTool() = default;

    virtual ToolResult OnMouse(CToolPaneBase& host, UINT message, UINT flags, CPoint point) = 0;
    virtual ToolResult OnKey(CToolPaneBase& host, UINT message, UINT key) = 0;
    virtual void CancelOperation(CToolPaneBase* host) { } // null: the host has gone
    virtual Tracking GetTracking(const CToolPaneBase& host) const { return {}; }

protected:
    // The second of two quick presses arrives as a double click.
    static bool IsPress(UINT message) { return message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK; }
    static bool IsButtonKey(UINT key) { return key == VK_RETURN || key == VK_SPACE; }
};
