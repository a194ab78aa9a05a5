#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/pane/ToolMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"

namespace {

IToolTarget* GetTargetOf(CPaneWnd* pane)
{
    return pane ? dynamic_cast<IToolTarget*>(pane->GetToolTarget()) : nullptr;
}

HCURSOR LoadToolCursor(int tool, const CColorSet* colors)
{
    bool isArrow = tool == ToolPointer || !colors;
    return LoadCursor(isArrow ? IDC_ARROW : static_cast<UINT>(colors->GetStyleIconBase() + tool - 1));
}

}

void CPaneFrame::OnSelectTool(UINT id)
{
    int tool = static_cast<int>(id - CmdSelectTool);
    auto* tools = GetToolMgr();
    if (!tools)
        return;
    if (tool != ToolPointer && tool == tools->GetCurrentToolId()) {
        GetMainFrame()->HideInspector();
        tools->SelectToolType(ToolPointer);
        ::SetCursor(LoadCursor(IDC_ARROW));
        return;
    }
    auto* target = GetTargetOf(GetActivePane());
    if (!target || (tool != ToolPointer && !target->AcceptsTool(tool)))
        return;
    tools->SelectToolType(tool);
    GetActivePaneData()->ToolID = tool;
    ::SetCursor(LoadToolCursor(tool, GetColorSetOf(this)));
    target->OnToolChanged();
    if (tool == ToolInspector)
        GetActivePane()->SendMessage(WM_PANE_SHOWTOOL, ToolInspector, TRUE);
}

void CPaneFrame::UpdateToolCommand(CCmdUI* command, int toolCommand) const
{
    int tool = toolCommand - static_cast<int>(CmdSelectTool);
    auto* tools = GetToolMgr();
    auto* target = GetTargetOf(GetActivePane());
    command->Enable(tools && target && tool >= 0 && target->AcceptsTool(tool));
    command->SetCheck(tools && tools->GetCurrentToolId() == tool);
}

void CPaneFrame::OnUpdateSelectTool(CCmdUI* command)
{
    UpdateToolCommand(command, static_cast<int>(command->m_nID));
}

// The button of a group of tools stands for the one whose picture it shows.
void CPaneFrame::OnToolGroup(UINT id)
{
    auto* frame = GetMainFrame();
    if (int shown = frame ? frame->GetToolBarIconCommand(id) : -1; shown > 0)
        PostMessage(WM_COMMAND, static_cast<WPARAM>(shown));
}

void CPaneFrame::OnUpdateToolGroup(CCmdUI* command)
{
    auto* frame = GetMainFrame();
    UpdateToolCommand(command, frame ? frame->GetToolBarIconCommand(command->m_nID) : -1);
}

void CPaneFrame::OnClearTools()
{
    auto* record = GetActivePaneData();
    if (!record || !record->RemoveAllTools())
        return;
    MarkDocModified(ContentChange, true);
    if (auto* target = GetActivePane()->GetToolTarget())
        target->Invalidate();
    auto symbol = record->GetToolSymbol();
    if (auto* frame = GetMainFrame())
        frame->GetWnd()->SendMessageToDescendants(WM_PANE_TOOLSCHANGED, reinterpret_cast<WPARAM>(symbol.GetString()));
}

void CPaneFrame::OnUpdateClearTools(CCmdUI* command)
{
    auto* pane = GetActivePane();
    command->Enable(pane && pane->GetToolTarget() && GetActivePaneData()->GetToolCount() > 0);
}
