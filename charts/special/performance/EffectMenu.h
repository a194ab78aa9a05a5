/*
 * Declares a command target tied to one pane, through which it reads and edits the settings; it
 * keeps no state of its own.
 */
#pragma once

#include "charts/special/performance/EffectModeData.h"
#include "pages/pane/PaneCommands.h"

class CEffectPaneWnd;

// The menus of a performance pane, and the commands that they and the keys send.
class CEffectMenu : public CCmdTarget {
public:
    enum Command : UINT {
        CmdAddCompared = 6123,
        CmdRemoveCompared = 6134,
        // Ids from here to CmdLastFrequency are stored as their offset, 0 for 8596 up to 5 for
        // 8601, so their order can't change without changing what saved settings mean.
        CmdFirstFrequency = 8596,
        CmdLastFrequency = 8601,
        CmdHidePrices = 60074,
        CmdShowHeader = 60075,
    };

    explicit CEffectMenu(CEffectPaneWnd& pane)
        : m_pane(pane)
    {
    }

    void Show(CPoint screen, bool isForSymbol);

private:
    CEffectModeData& Settings() const;
    std::unique_ptr<CMenu> BuildSymbolMenu() const;
    CString ReadTypedSymbol() const; // from the frame's symbol box

    void OnFrequency(UINT id);
    void OnUpdateFrequency(CCmdUI* command);
    void OnPeriod(UINT id);
    void OnUpdatePeriod(CCmdUI* command);
    void OnSwitch(UINT id);
    void OnUpdateSwitch(CCmdUI* command);
    void OnStepSymbol(UINT id);
    void OnUpdateStepSymbol(CCmdUI* command);
    void OnFontSize(UINT id);
    void OnUpdateFontSize(CCmdUI* command);
    void OnSettings();
    void OnAddToList();
    void OnAddCompared();
    void OnRemoveCompared();

    // A reference, so the pane must outlive its menu object.
    CEffectPaneWnd& m_pane;

    DECLARE_MESSAGE_MAP()
};
