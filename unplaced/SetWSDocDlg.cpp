/*
 * Handles both buttons of the question: stores the choice if asked to, hides the dialog, then
 * calls back.
 */
#include "unplaced/SetWSDocDlg.h"

#include "util/Services.h"
#include "util/SysParam.h"

void CSetWSDocDlg::Answer(bool opensPages)
{
    constexpr int NeverAskBox = 1198;
    if (!m_answered)
        return;
    auto* parameters = Services().GetSysParam();
    if (parameters && IsDlgButtonChecked(NeverAskBox)) {
        parameters->LastPage = false;
        parameters->UseLastPage = opensPages;
        parameters->SaveAndNotify();
    }
    // Taken out first, so that a second answer finds nothing to call and the function outlives its
    // member during the call.
    auto answered = std::exchange(m_answered, nullptr);
    CDialog::OnCancel(); // a modeless dialog only hides
    answered(opensPages);
}
