#pragma once

#include "platform/afx.h"

class CPaneFrame;
class CTabCommands;
class CWizardPropertySheet;

// The commands that choose what the shown tab of a cell has, and change its settings.
class CContentCommands : public CCmdTarget {
public:
    CContentCommands(CPaneFrame& cell, const CTabCommands& tabs)
        : m_cell(cell)
        , m_tabs(tabs)
    {
    }

private:
    bool RunWizard(CWizardPropertySheet& wizard); // true: finished, and the cell is still there
    void OnWizard();
    void OnNewPane(UINT id);
    void OnSwitchMode(UINT id);
    void OnModeBox(NMHDR* header, LRESULT* result);
    BOOL OnFontSize(UINT id);
    BOOL OnPaneSettings(UINT id);
    void OnReferenceSettings();
    void OnSettingsCommand(UINT id);
    void OnRestoreSystemPage();
    void OnUpdateWizard(CCmdUI* command);
    void OnUpdateSwitchMode(CCmdUI* command);
    void OnUpdateModeBox(CCmdUI* command);
    void OnUpdateFontSize(CCmdUI* command);
    void OnUpdatePaneSettings(CCmdUI* command);
    void OnUpdateKindCommand(CCmdUI* command);
    void OnUpdateSettingsCommand(CCmdUI* command);
    void OnUpdateRestoreSystemPage(CCmdUI* command);
    void OnUpdateListSelector(CCmdUI* command);

    CPaneFrame& m_cell;
    const CTabCommands& m_tabs;

    DECLARE_MESSAGE_MAP()
};
