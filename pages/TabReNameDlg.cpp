#include "pages/TabReNameDlg.h"

#include "platform/ctl/edit.h"
#include "shell/AppValues.h"

namespace {

constexpr UINT TemplateId = 526;
constexpr int NameEdit = 1121;
constexpr int LongestName = 32;
constexpr UINT EmptyNameText = 35113;
constexpr UINT CaptionText = 35114;
constexpr UINT UsedNameText = 59325;

}

CTabReNameDlg::CTabReNameDlg(const CString& name, CWnd* parent, std::function<bool(const CString&)> isUsed)
    : CDialog(TemplateId, parent)
    , m_name(name)
    , m_isUsed(std::move(isUsed))
{
}

BOOL CTabReNameDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    CString caption;
    caption.LoadString(CaptionText);
    SetWindowText(caption);
    SetDlgItemText(NameEdit, m_name);
    SendDlgItemMessage(NameEdit, EM_LIMITTEXT, LongestName);
    GotoDlgCtrl(GetDlgItem(NameEdit));
    return FALSE;
}

void CTabReNameDlg::OnOK()
{
    CString name;
    GetDlgItemText(NameEdit, name);
    name.Trim();
    if (name.IsEmpty() || (name != m_name && m_isUsed && m_isUsed(name))) {
        ShowMessageBoxById(this, name.IsEmpty() ? EmptyNameText : UsedNameText);
        GotoDlgCtrl(GetDlgItem(NameEdit));
        return;
    }
    m_name = name;
    CDialog::OnOK();
}
