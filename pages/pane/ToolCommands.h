#pragma once

class CCmdUI;
class CPaneWnd;
class IMainFrame;

// The commands CmdSelectTool + tool, for the chart of a pane.
bool DropTool(IMainFrame* frame, int tool); // chosen again, a tool gives way to the pointer; false: it isn't in use
bool SelectTool(CPaneWnd* pane, int tool); // false: the pane has no chart for it
void UpdateToolCommand(CCmdUI* command, IMainFrame* frame, CPaneWnd* pane, int tool);
