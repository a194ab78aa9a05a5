/*
 * Asks for a name and accepts it only when it is neither empty nor too long and, if wanted, valid
 * as a file name.
 */
#include "trade/views/BucketDialogs.h"

#include "libs/files/CheckFileName.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "platform/ctl/edit.h"
#include "platform/text/mbcs.h"

namespace {

constexpr UINT NameDialog = 25191;
constexpr int LongestName = 32; // bytes
constexpr UINT NameTooLongText = 38872;

enum Control : UINT { NameEdit = 1121, PromptText = 1151 };

}

// ---- A name -------------------------------------------------------------------------------------------------------

CCaptionDlg::CCaptionDlg(CWnd* parent, const CString& title, const CString& prompt)
    : CDialog(NameDialog, parent)
    , m_title(title)
    , m_prompt(prompt)
{
}

BOOL CCaptionDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    // An empty title or prompt leaves the text of the dialog template.
    if (!m_title.IsEmpty())
        SetWindowText(m_title);
    if (!m_prompt.IsEmpty())
        SetDlgItemText(PromptText, m_prompt);
    SetDlgItemText(NameEdit, m_name);
    // The limit only holds for what the user types. A longer initial name stays in the field, so
    // OnOK measures it again.
    GetDlgItem(NameEdit)->SendMessage(EM_LIMITTEXT, LongestName);
    return TRUE;
}

void CCaptionDlg::OnOK()
{
    CString name;
    GetDlgItemText(NameEdit, name);
    name.Trim();
    // After a message the dialog stays open and m_name keeps its old value, as CDialog::OnOK isn't
    // reached.
    if (name.IsEmpty() || MbLen(name) > LongestName)
        qoShowMessage(this, name.IsEmpty() ? texts::NameMissing : NameTooLongText, MB_OK);
    else if (!m_isFileName || CCheckFileName::IsValidName(this, name)) {
        m_name = name;
        CDialog::OnOK();
    }
}
