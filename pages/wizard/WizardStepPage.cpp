/*
 * Puts a list of the steps beside a settings page and turns a press on an entry into a change of
 * page. The list is built once, with the page's dialog. That is enough because ShowPagesOf adds
 * the complete set of pages before one is shown, and replaces them with new ones for another kind.
 */
#include "pages/wizard/WizardStepPage.h"

#include "pages/wizard/WizardPropertySheet.h"
#include "shell/PaneKinds.h"

namespace {

constexpr int StepListPlace = 8499;
constexpr UINT StepListId = 8464;
constexpr UINT LastStepText = 47100;

CWizardPropertySheet& WizardOf(const CPropertyPage& page)
{
    // Casting to a reference throws if the page sits in a sheet of another class.
    return dynamic_cast<CWizardPropertySheet&>(*page.GetParentSheet());
}

}

IMPLEMENT_DYNAMIC(CWizardStepPage, CModePropertyPage)

BEGIN_MESSAGE_MAP(CWizardStepPage, CModePropertyPage)
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

CWizardStepPage::CWizardStepPage(int mode, Step step)
    : CModePropertyPage(step.dialog, mode)
    , m_step(step)
{
}

BOOL CWizardStepPage::OnInitDialog()
{
    CreateStepList();
    return CModePropertyPage::OnInitDialog();
}

// Entry n stands for page n of the sheet, the last one for Finish.
void CWizardStepPage::CreateStepList()
{
    auto& wizard = WizardOf(*this);
    CRect place;
    GetDlgItem(StepListPlace)->GetWindowRect(&place);
    ScreenToClient(&place);
    m_steps.Create(WS_VISIBLE, CRect(0, 0, place.right, wizard.GetPageRect().Height()), this, StepListId);
    m_steps.SetFont(GetFont());

    m_steps.AddHeader(GetModeName(wizard.GetMode()), "");
    // Starts behind the picker, whose place the name of the kind takes. With two steps the entries
    // are 0 for the kind, 1 and 2, then 3 for Finish, which is the page count GoToStep tests for.
    for (int index = 1; index < wizard.GetPageCount(); ++index) {
        auto step = dynamic_cast<CWizardStepPage&>(*wizard.GetPage(index)).m_step;
        m_steps.AddHeader(GetString(step.title), GetString(step.description));
    }
    m_steps.AddHeader(GetString(LastStepText), "");
    m_steps.SetActiveTab(wizard.GetPageIndex(this));
    m_steps.SetFixedTab(1);
}

BOOL CWizardStepPage::OnSetActive()
{
    WizardOf(*this).UpdateButtons(true);
    return CModePropertyPage::OnSetActive();
}

void CWizardStepPage::OnLButtonDown(UINT flags, CPoint point)
{
    // The step list tells its entry this way; a real click has the button among its flags.
    if (flags == 0)
        WizardOf(*this).GoToStep(point.x);
}
