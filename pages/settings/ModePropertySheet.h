#pragma once

#include "libs/controls/IconButton.h"
#include "libs/program/NamedMessage.h"
#include "pages/settings/ModePropertyPage.h"

class CPaneWnd;

// Edits a copy of a pane's settings; nothing reaches the pane before OK. A derived sheet owns that copy and its pages.
class CModePropertySheet : public CPropertySheet, public IModeDataHost {
public:
    DECLARE_DYNAMIC(CModePropertySheet)

    // A sheet that opens cancels an open one of the same name.
    CModePropertySheet(const CString& name, CWnd* parent, int mode);

    virtual CModeData& GetWorkingCopy() = 0;
    CModeData* GetModeData(int mode) override { return mode == m_mode ? &GetWorkingCopy() : nullptr; }
    void ShowDefaultButtons(BOOL show) { m_showsDefaultButtons = show; } // before it runs
    void OpenFor(CWnd* parent, int page); // for a sheet that was made by its class name

    BOOL OnInitDialog() override;
    virtual void OnRestoreDefault();
    virtual void OnSaveAsDefault(); // written at once, even when the sheet is cancelled afterwards
    BOOL ValidateAllPages(); // shows the first that refuses
    BOOL ConfirmSetAsDefault();

protected:
    // What must not travel between a pane and the user's defaults.
    virtual void TidyTemplate(CModeData& defaults) { }
    virtual void TidyRestored(CModeData& workingCopy) { }

private:
    bool Confirm(UINT actionTextId);
    CModeData* GetDefaults() const;
    void CreateDefaultButtons();
    void CreatePageKeys();
    void OnPageKey(UINT id);
    void OnDestroy();

    int m_mode;
    CNamedMessage m_namesakes;
    BOOL m_showsDefaultButtons = TRUE;
    CQOIconButton m_restoreButton;
    CQOIconButton m_saveButton;
    std::vector<std::unique_ptr<CButton>> m_pageKeys;

    DECLARE_MESSAGE_MAP()
};

// Runs the sheet on a copy of `own`, unless the page is locked or another dialog runs. TRUE: the pane still exists and
// the sheet's working copy holds what the user wants.
BOOL RunModeSheet(CPaneWnd* pane, CModePropertySheet& sheet, const CModeData& own);
