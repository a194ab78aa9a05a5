#pragma once

#include "platform/afx.h"

class CPaneFrame;

// The commands for the tabs of a cell, and for what all of them share.
class CTabCommands : public CCmdTarget {
public:
    explicit CTabCommands(CPaneFrame& cell)
        : m_cell(cell)
    {
    }

    bool CanChangeTabs() const;
    bool CanDelete() const;
    LRESULT ShowMenu(CPoint point); // of the strip; answers WM_DOCTAB_MENU

private:
    bool CanChangeCell() const;
    void OnAdd();
    void OnDelete();
    void OnRename();
    void OnOrder();
    void OnSync();
    void OnShowStrip();
    void OnRotation();
    void OnZoomButton();
    void OnShowCrossLine();
    void OnUpdateAdd(CCmdUI* command);
    void OnUpdateDelete(CCmdUI* command) { command->Enable(CanDelete()); }
    void OnUpdateRename(CCmdUI* command) { command->Enable(CanChangeTabs()); }
    void OnUpdateOrder(CCmdUI* command);
    void OnUpdateSync(CCmdUI* command);
    void OnUpdateShowStrip(CCmdUI* command);
    void OnUpdateRotation(CCmdUI* command);
    void OnUpdateShowCrossLine(CCmdUI* command);

    CPaneFrame& m_cell;

    DECLARE_MESSAGE_MAP()
};
