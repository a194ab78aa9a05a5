#include "trade/views/BucketDialogs.h"

#include "libs/files/CheckFileName.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "platform/ctl/edit.h"
#include "platform/text/mbcs.h"

namespace {

constexpr UINT NameDialog = 25191, OrderDialog = 217;
constexpr int LongestName = 32; // bytes
constexpr UINT NameTooLongText = 38872;

enum Control : UINT {
    UpButton = 1101,
    DownButton = 1102,
    RenameButton = 1103,
    NameEdit = 1121,
    PromptText = 1151,
    List = 1225
};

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
    if (!m_title.IsEmpty())
        SetWindowText(m_title);
    if (!m_prompt.IsEmpty())
        SetDlgItemText(PromptText, m_prompt);
    SetDlgItemText(NameEdit, m_name);
    GetDlgItem(NameEdit)->SendMessage(EM_LIMITTEXT, LongestName);
    return TRUE;
}

void CCaptionDlg::OnOK()
{
    CString name;
    GetDlgItemText(NameEdit, name);
    name.Trim();
    if (name.IsEmpty() || MbLen(name) > LongestName)
        qoShowMessage(this, name.IsEmpty() ? texts::NameMissing : NameTooLongText, MB_OK);
    else if (!m_isFileName || CCheckFileName::IsValidName(this, name)) {
        m_name = name;
        CDialog::OnOK();
    }
}

// ---- The order ----------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CChangeTabOrderDlg, CDialog)
ON_BN_CLICKED(UpButton, OnUp)
ON_BN_CLICKED(DownButton, OnDown)
ON_CONTROL(LBN_SELCHANGE, List, OnSelected)
END_MESSAGE_MAP()

CChangeTabOrderDlg::CChangeTabOrderDlg(std::vector<Bucket>& buckets, CWnd* owner)
    : CDialog(OrderDialog, owner)
    , m_buckets(buckets)
    , m_shown(buckets)
{
}

BOOL CChangeTabOrderDlg::OnInitDialog()
{
    constexpr UINT Pictures = 55;
    constexpr int Side = 16, UpPicture = 3, DownPicture = 4;
    CDialog::OnInitDialog();
    m_up.SubclassDlgItem(UpButton, this);
    m_up.SetBitmap(Pictures, Side, Side, UpPicture);
    m_down.SubclassDlgItem(DownButton, this);
    m_down.SetBitmap(Pictures, Side, Side, DownPicture);
    GetDlgItem(RenameButton)->ShowWindow(SW_HIDE);
    m_list.SubclassDlgItem(List, this);
    for (auto& bucket : m_shown)
        m_list.AddString(bucket.name);
    m_list.SetCurSel(0);
    OnSelected();
    return TRUE;
}

void CChangeTabOrderDlg::OnSelected()
{
    int selected = m_list.GetCurSel();
    m_up.EnableWindow(selected > 0);
    m_down.EnableWindow(selected >= 0 && selected + 1 < m_list.GetCount());
}

void CChangeTabOrderDlg::Move(int by)
{
    int from = m_list.GetCurSel(), to = from + by;
    if (from < 0 || to < 0 || to >= m_list.GetCount())
        return;
    auto moved = m_shown.begin() + from;
    std::iter_swap(moved, moved + by);
    m_list.DeleteString(static_cast<UINT>(from));
    m_list.InsertString(to, m_shown[to].name);
    m_list.SetCurSel(to);
    m_list.SetFocus();
    OnSelected();
}

void CChangeTabOrderDlg::OnOK()
{
    m_buckets = m_shown;
    CDialog::OnOK();
}
