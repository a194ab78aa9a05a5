/*
 * Connects the commands for drawing tools with the shown pane and the main frame's tool manager. A
 * tool command first tries to drop the tool, which works if it is the current one, and otherwise
 * selects it on the pane's tool target. The current tool lives in the manager, and the cell's
 * record notes the last one selected here. Clearing asks first and then checks that the same tab
 * and symbol are still up before it removes the figures.
 */
#include "libs/program/SingleDBChecker.h"
#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/pane/ToolCommands.h"
#include "pages/pane/ToolMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/Values.h"

namespace {

// Null for a missing pane, a pane without a tool window, and a window that does not implement
// IToolTarget, so callers need a single test.
IToolTarget* GetTargetOf(CPaneWnd* pane)
{
    return pane ? dynamic_cast<IToolTarget*>(pane->GetToolTarget()) : nullptr;
}

HCURSOR LoadToolCursor(int tool, const CColorSet* colors)
{
    // Tool pictures are numbered from 1, so tool 5 has the cursor at base + 4. The pointer, and
    // any tool without a color set, gets the arrow.
    bool isArrow = tool == ToolPointer || !colors;
    return LoadCursor(isArrow ? IDC_ARROW : static_cast<UINT>(colors->GetStyleIconBase() + tool - 1));
}

// It removes the figures of all frequencies, most of them unseen.
bool AskToClear(CWnd& window, const CString& symbol, int count)
{
    constexpr UINT Question = 59006;
    CSingleDBChecker checker;
    auto text = FormatText(GetString(Question), FormatSymbolTitle(symbol), count);
    // The question appears only after the checker has agreed, and anything but OK counts as no.
    return checker.Check(&window) && ShowMessageBox(&window, text, MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
}

}

bool SelectTool(CPaneWnd* pane, int tool)
{
    // The pointer needs no consent from the target, so there is a way back from any tool. On
    // failure the current tool stays as it was.
    auto* target = GetTargetOf(pane);
    auto* tools = target ? pane->GetToolMgr() : nullptr;
    if (!tools || (tool != ToolPointer && !target->AcceptsTool(tool)))
        return false;
    tools->SelectToolType(tool);
    ::SetCursor(LoadToolCursor(tool, GetColorSetOf(pane)));
    target->OnToolChanged();
    if (tool == ToolInspector)
        pane->SendMessage(WM_PANE_SHOWTOOL, ToolInspector, TRUE);
    return true;
}

bool DropTool(IMainFrame* frame, int tool)
{
    // True just when the given tool was the current one, which makes a second click on its button
    // switch it off. The pointer itself cannot be dropped.
    auto* tools = frame ? frame->GetToolMgr() : nullptr;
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
    // A negative number, such as the one that comes from a group button without a picture,
    // disables the command.
    command->Enable(tools && target && tool >= 0 && target->AcceptsTool(tool));
    command->SetCheck(tools && tools->GetCurrentToolId() == tool);
}

void CPaneFrame::OnSelectTool(UINT id)
{
    int tool = static_cast<int>(id - CmdSelectTool);
    // A tool that was just dropped must not be selected again, so the order of the two tests
    // matters. A successful SelectTool also means that there is a shown pane and hence a record.
    if (!DropTool(GetMainFrame(), tool) && SelectTool(GetActivePane(), tool))
        GetActivePaneData()->ToolID = tool;
}

void CPaneFrame::UpdateToolCommand(CCmdUI* command, int toolCommand) const
{
    ::UpdateToolCommand(command, GetMainFrame(), GetActivePane(), toolCommand - static_cast<int>(CmdSelectTool));
}

void CPaneFrame::OnUpdateSelectTool(CCmdUI* command)
{
    UpdateToolCommand(command, static_cast<int>(command->m_nID));
}

// The button of a group of tools stands for the one whose picture it shows.
void CPaneFrame::OnToolGroup(UINT id)
{
    auto* frame = GetMainFrame();
    // Posted as the command of the shown tool, so it takes the same way as a click on that tool's
    // own button.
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
    if (!record || record->GetToolCount() == 0)
        return;
    // The question runs its own message loop, in which this cell may be closed; no member may be
    // touched before the guard has been asked.
    WindowGuard alive(this);
    auto symbol = record->GetToolSymbol();
    if (!AskToClear(*this, symbol, record->GetToolCount()) || !alive)
        return;
    // Another tab or symbol may have come up behind the question.
    if (record != GetActivePaneData() || record->GetToolSymbol() != symbol || !record->RemoveAllTools())
        return;
    MarkDocModified(ContentChange, true);
    if (auto* target = GetActivePane()->GetToolTarget())
        target->Invalidate();
    // Sent through the whole main window, because panes in other cells may show figures of the
    // same symbol.
    if (auto* frame = GetMainFrame())
        frame->GetWnd()->SendMessageToDescendants(WM_PANE_TOOLSCHANGED, reinterpret_cast<WPARAM>(symbol.GetString()));
}

void CPaneFrame::OnUpdateClearTools(CCmdUI* command)
{
    auto* pane = GetActivePane();
    command->Enable(pane && pane->GetToolTarget() && GetActivePaneData()->GetToolCount() > 0);
}
