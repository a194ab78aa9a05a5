#include "pages/pane/InspectorCommand.h"

#include "pages/pane/PaneWnd.h"
#include "pages/pane/ToolMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"

void ToggleInspectorTool(CPaneWnd& pane)
{
    auto* tools = pane.GetToolMgr();
    auto* target = pane.GetToolTarget();
    if (!tools || !target)
        return;
    int tool = tools->GetCurrentToolId() == ToolInspector ? ToolPointer : ToolInspector;
    tools->CancelTool(target);
    tools->SelectToolType(tool);
    pane.GetMainFrame()->GetWnd()->SendMessage(WM_PANE_SHOWTOOL, static_cast<WPARAM>(tool), TRUE);
}
