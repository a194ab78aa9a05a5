/*
 * Runs a modal dialog around one edit field and keeps its result in the object. The constructor's
 * name fills the field and stays the current one until OnOK accepts another, so cancelling changes
 * nothing.
 */
#include "pages/TabReNameDlg.h"

#include "platform/ctl/edit.h"
#include "shell/AppValues.h"

namespace {

constexpr UINT TemplateId = 526;
constexpr int TabNameEdit = 1121;
constexpr int TabLongestName = 32;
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
    SetDlgItemText(TabNameEdit, m_name);
    SendDlgItemMessage(TabNameEdit, EM_LIMITTEXT, TabLongestName);
    GotoDlgCtrl(GetDlgItem(TabNameEdit));
    // FALSE keeps the focus that was just set; TRUE would let the dialog manager choose the
    // control.
    return FALSE;
}

void CTabReNameDlg::OnOK()
{
    CString name;
    GetDlgItemText(TabNameEdit, name);
    name.Trim();
    // The unchanged name skips the used test, as the caller's list may well contain it. Without a
    // predicate no name counts as used.
    if (name.IsEmpty() || (name != m_name && m_isUsed && m_isUsed(name))) {
        ShowMessageBoxById(this, name.IsEmpty() ? EmptyNameText : UsedNameText);
        GotoDlgCtrl(GetDlgItem(TabNameEdit));
        return;
    }
    m_name = name;
    CDialog::OnOK();
}
