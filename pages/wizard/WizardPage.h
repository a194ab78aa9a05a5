#pragma once

#include "libs/controls/GifAnimation.h"
#include "libs/controls/IconButton.h"
#include "platform/dlg/sheet.h"
#include "shell/PaneKinds.h"

class CWizardPropertySheet;

// The wizard's first page: a button for each kind of pane that is offered, and a preview of the chosen one.
class CWizardPage : public CPropertyPage {
public:
    explicit CWizardPage(CWizardPropertySheet& wizard);

    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;
    LRESULT OnWizardNext() override;
    BOOL OnWizardFinish() override;

private:
    void ArrangeKindButtons();
    void Select(int mode);
    void OnKindButton(UINT id);
    void OnPaint();

    CWizardPropertySheet& m_wizard;
    int m_selected = ModeUnassigned;
    std::array<CQOIconButton, PaneModeCount> m_buttons; // by mode
    CRect m_buttonColumn;
    CGifAnimation m_preview;

    DECLARE_MESSAGE_MAP()
};
