#pragma once

#include "libs/controls/VerticalTab.h"
#include "pages/settings/ModePropertyPage.h"

// A page of the wizard behind its picker, with the list of steps at its left.
class CWizardStepPage : public CModePropertyPage {
public:
    DECLARE_DYNAMIC(CWizardStepPage)

    // Resource ids; title and description are its entry among the steps.
    struct Step {
        UINT dialog, title, description;
    };
    CWizardStepPage(int mode, Step step);

    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;
    BOOL OnWizardFinish() override { return StoreShownPages(*GetParentSheet()); }

private:
    void CreateStepList();
    void OnLButtonDown(UINT flags, CPoint point);

    Step m_step;
    CVerticalTab m_steps;

    DECLARE_MESSAGE_MAP()
};
