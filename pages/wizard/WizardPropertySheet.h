#pragma once

#include "pages/settings/ModeData.h"
#include "pages/wizard/WizardPage.h"
#include "pages/wizard/WizardStepPage.h"

#include <map>

class CPaneData;

// Asks what a cell is to show, and for the settings of that kind. It edits objects of its own, which start from the
// user's defaults.
class CWizardPropertySheet : public CPropertySheet, public IModeDataHost {
public:
    explicit CWizardPropertySheet(CWnd* parent);
    ~CWizardPropertySheet() override { RemoveSteps(); }

    // Before it runs: on the picker with the kind and settings of a tab, or on the first page of a kind.
    void StartFrom(const CPaneData& record);
    void StartWith(int mode);
    bool Run(); // true: finished, with a kind

    int GetMode() const { return m_mode; }
    CModeData* GetModeData(int mode) override;
    void ApplyTo(CPaneData& record); // the settings of the chosen kind; the tab's kind stays

    // For its pages
    void SetMode(int mode) { m_mode = mode; }
    bool StoreSteps(int mode); // when they are those of the kind; false: one has a value that can't be
    void ShowPagesOf(int mode); // new ones, in place of those behind the picker
    void GoToStep(int step);
    void UpdateButtons(bool hasKind);

    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;

private:
    void RemoveSteps();

    int m_mode = ModeUnassigned;
    std::map<int, std::unique_ptr<CModeData>> m_settings;
    CWizardPage m_picker { *this };
    std::vector<std::unique_ptr<CWizardStepPage>> m_steps;
    CRect m_backPlace, m_nextPlace;
    DWORD m_swapTick = 0; // when Back came to the place of Next
};
