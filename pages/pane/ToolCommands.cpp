/*
 * Selects, drops and clears the drawing tools for a cell's active pane. The free functions work on
 * any frame and pane, while CToolCommands maps the menu and toolbar commands of a cell to them. A
 * tool command is CmdSelectTool plus the tool's number, and a group button is first translated
 * into such a command. Clearing asks the user and then tells the other windows of the frame to
 * reload their figures.
 */
#include "pages/pane/ToolCommands.h"

#include "libs/program/SingleDBChecker.h"
#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/pane/ToolMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/Values.h"

namespace {

IToolTarget* GetTargetOf(CPaneWnd* pane)
{
    // The target is known as a window, so the cast finds out whether it takes tools as well. Null
    // covers a missing pane, a missing target and a window that takes none.
    return pane ? dynamic_cast<IToolTarget*>(pane->GetToolTarget()) : nullptr;
}

HCURSOR LoadToolCursor(int tool, const CColorSet* colors)
{
    bool isArrow = tool == ToolPointer || !colors;
    // The pictures follow each other from the style's base: with a base of 500, tool 11 has cursor
    // 510. Without colors the arrow is used.
    return LoadCursor(isArrow ? IDC_ARROW : static_cast<UINT>(colors->GetStyleIconBase() + tool - 1));
}

// It removes the figures of all frequencies, most of them unseen.
bool AskToClear(CWnd& window, const CString& symbol, int count)
{
    constexpr UINT Question = 59006;
    CSingleDBChecker checker;
    auto text = FormatText(GetString(Question), FormatSymbolTitle(symbol), count);
    // The question appears only after the checker has agreed.
    return checker.Check(&window) && ShowMessageBox(&window, text, MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
}

}

bool SelectTool(CPaneWnd* pane, int tool)
{
    auto* target = GetTargetOf(pane);
    auto* tools = target ? pane->GetToolMgr() : nullptr;
    // The pointer is accepted by any target, since it has to be possible to put a tool down.
    if (!tools || (tool != ToolPointer && !target->AcceptsTool(tool)))
        return false;
    tools->SelectToolType(tool);
    ::SetCursor(LoadToolCursor(tool, GetColorSetOf(pane)));
    // Told after the manager has changed, so that the target can ask for the new tool.
    target->OnToolChanged();
    if (tool == ToolInspector)
        pane->SendMessage(WM_PANE_SHOWTOOL, ToolInspector, TRUE);
    return true;
}

bool DropTool(IMainFrame* frame, int tool)
{
    auto* tools = frame ? frame->GetToolMgr() : nullptr;
    // False for the pointer as well, so that OnSelect goes on to SelectTool with it.
    if (!tools || tool == ToolPointer || tool != tools->GetCurrentToolId())
        return false;
    frame->HideInspector();
    tools->SelectToolType(ToolPointer);
    ::SetCursor(LoadCursor(IDC_ARROW));
    return true;
}

void UpdateToolCommand(CCmdUI* command, IMainFrame* frame, CPaneWnd* pane, int tool)
{
    auto* tools = frame ? frame->GetToolMgr() : nullptr;
    auto* target = GetTargetOf(pane);
    // A negative tool comes from a group button without a picture command: -1 less CmdSelectTool.
    // It disables the command before the target is asked.
    command->Enable(tools && target && tool >= 0 && target->AcceptsTool(tool));
    command->SetCheck(tools && tools->GetCurrentToolId() == tool);
}

BEGIN_MESSAGE_MAP(CToolCommands, CCmdTarget)
ON_COMMAND_RANGE(CmdSelectTool, CmdLastTool, OnSelect)
ON_UPDATE_COMMAND_UI_RANGE(CmdSelectTool, CmdLastTool, OnUpdateSelect)
ON_COMMAND_RANGE(CmdFirstToolGroup, CmdLastToolGroup, OnGroup)
ON_UPDATE_COMMAND_UI_RANGE(CmdFirstToolGroup, CmdLastToolGroup, OnUpdateGroup)
ON_COMMAND(CmdClearTools, OnClear)
ON_UPDATE_COMMAND_UI(CmdClearTools, OnUpdateClear)
END_MESSAGE_MAP()

void CToolCommands::OnSelect(UINT id)
{
    int tool = static_cast<int>(id - CmdSelectTool);
    // DropTool comes first: if the tool is already in use, the command puts it down, and
    // SelectTool isn't reached. Only a tool that was really selected is noted in the tab's record.
    if (!DropTool(m_cell.GetMainFrame(), tool) && SelectTool(m_cell.GetActivePane(), tool))
        m_cell.GetActivePaneData()->ToolID = tool;
}

void CToolCommands::Update(CCmdUI* command, int toolCommand) const
{
    ::UpdateToolCommand(
        command, m_cell.GetMainFrame(), m_cell.GetActivePane(), toolCommand - static_cast<int>(CmdSelectTool));
}

void CToolCommands::OnUpdateSelect(CCmdUI* command)
{
    Update(command, static_cast<int>(command->m_nID));
}

// The button of a group of tools stands for the one whose picture it shows.
void CToolCommands::OnGroup(UINT id)
{
    auto* frame = m_cell.GetMainFrame();
    // Posted, so the command runs after this handler as if the user had chosen the tool itself.
    if (int shown = frame ? frame->GetToolBarIconCommand(id) : -1; shown > 0)
        m_cell.PostMessage(WM_COMMAND, static_cast<WPARAM>(shown));
}

void CToolCommands::OnUpdateGroup(CCmdUI* command)
{
    auto* frame = m_cell.GetMainFrame();
    Update(command, frame ? frame->GetToolBarIconCommand(command->m_nID) : -1);
}

void CToolCommands::OnClear()
{
    auto* record = m_cell.GetActivePaneData();
    if (!record || record->GetToolCount() == 0)
        return;
    // The question runs its own message loop, in which the cell can be closed.
    WindowGuard alive(&m_cell);
    auto symbol = record->GetToolSymbol();
    if (!AskToClear(m_cell, symbol, record->GetToolCount()) || !alive)
        return;
    // Another tab or symbol may have come up behind the question.
    if (record != m_cell.GetActivePaneData() || record->GetToolSymbol() != symbol || !record->RemoveAllTools())
        return;
    // Reached only when something was removed. The document is marked before the windows learn of
    // it.
    m_cell.MarkDocModified(ContentChange, true);
    if (auto* target = m_cell.GetActivePane()->GetToolTarget())
        target->Invalidate();
    // The receivers get a pointer to the local string, which is valid because the sending waits
    // for them. No sender is given, so the active chart reloads along with the others.
    if (auto* frame = m_cell.GetMainFrame())
        frame->GetWnd()->SendMessageToDescendants(WM_PANE_TOOLSCHANGED, reinterpret_cast<WPARAM>(symbol.GetString()));
}

void CToolCommands::OnUpdateClear(CCmdUI* command)
{
    auto* pane = m_cell.GetActivePane();
    // The pane is tested first; without one the record isn't asked.
    command->Enable(pane && pane->GetToolTarget() && m_cell.GetActivePaneData()->GetToolCount() > 0);
}
