#pragma once

#include "platform/afx.h"

class CModeData;
class CPaneWnd;

// The commands that change the settings of a cell's shown tab without knowing its kind of pane.
class CModeSettingsCommand {
public:
    // The pane gets the edited copy through OnModeDataChanged.
    static void Run(UINT id, CPaneWnd* pane);
    static void Update(CCmdUI* command, const CModeData* shownSettings);
};
