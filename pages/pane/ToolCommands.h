#pragma once

#include "platform/afx.h"

class CPaneFrame;
class CPaneWnd;
class IMainFrame;

// The commands CmdSelectTool + tool, for the chart of a pane.
bool DropTool(IMainFrame* frame, int tool); // chosen again, a tool gives way to the pointer; false: it isn't in use
bool SelectTool(CPaneWnd* pane, int tool); // false: the pane has no chart for it
void UpdateToolCommand(CCmdUI* command, IMainFrame* frame, CPaneWnd* pane, int tool);

// The drawing tools of a cell's shown tab.
class CToolCommands : public CCmdTarget {
public:
    explicit CToolCommands(CPaneFrame& cell)
        : m_cell(cell)
    {
    }

private:
    void OnSelect(UINT id);
    void OnGroup(UINT id);
    void OnClear();
    void Update(CCmdUI* command, int toolCommand) const;
    void OnUpdateSelect(CCmdUI* command);
    void OnUpdateGroup(CCmdUI* command);
    void OnUpdateClear(CCmdUI* command);

    CPaneFrame& m_cell;

    DECLARE_MESSAGE_MAP()
};
