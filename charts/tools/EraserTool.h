#pragma once

#include "charts/tools/Tool.h"

// Takes away all figures under the pointer.
class CEraserTool : public CTool {
public:
    ToolResult OnMouse(CToolPaneBase& host, UINT message, UINT flags, CPoint point) override;
    ToolResult OnKey(CToolPaneBase& host, UINT message, UINT key) override;
};
