#include "trade/login/ChangeServerGroupDlg.h"

#include "libs/program/Common.h"
#include "services/LoginState.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT ChoiceTemplate = 26137;
constexpr UINT NoticeTemplate = 26138;
constexpr int Label = 1151;
constexpr int GroupList = 1275;

enum : UINT {
    MovingText = 64925,
    MovedText = 64926,
    Question = 64927,
    NetworkDownText = 64928,
};

constexpr UINT_PTR EndTimer = 1;
constexpr UINT DoneShownMs = 1000;

}

CChangeServerGroupDlg::CChangeServerGroupDlg(std::shared_ptr<IServerGroupChangeSvc> service, CWnd* parent)
    : CDialog(ChoiceTemplate, parent)
    , m_service(std::move(service))
{
}

BOOL CChangeServerGroupDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.SubclassDlgItem(GroupList, this);
    auto ids = m_service->OtherServerGroupIDs();
    auto names = m_service->OtherServerGroupNames();
    std::multimap<CString, CString> byName;
    for (std::size_t i = 0; ids.size() == names.size() && i < ids.size(); ++i)
        byName.emplace(names[i], ids[i]);
    for (auto& [name, id] : byName) {
        m_list.AddString(name);
        m_ids.push_back(id);
    }
    m_list.SetCurSel(0);
    SetDlgItemText(Label, m_service->CurrentServerGroupName());
    m_list.SetFocus();
    return FALSE;
}

void CChangeServerGroupDlg::OnOK()
{
    auto* host = GetHost<IConnectionHost>();
    if (!host || m_list.GetCurSel() < 0)
        return CDialog::OnOK();
    auto id = m_ids[m_list.GetCurSel()];
    WriteProgramLog(LogInformation, "CChangeServerGroupDlg::HandleChangeServerGroup() - NextServerGroupID: %s", id);
    if (IsNetworkDownCode(host->GetConnStatus()))
        qoShowMessage(this, NetworkDownText, MB_OK | MB_ICONWARNING);
    else if (qoShowMessage(this, Question, MB_OKCANCEL | MB_ICONQUESTION, m_service->CurrentServerGroupID(), id)
        != IDOK)
        return CDialog::OnCancel();
    else if (m_service->HandleChangeServerGroup(id))
        m_chosenId = id;
    CDialog::OnOK();
}

BEGIN_MESSAGE_MAP(CChangeServerGroupMsgDlg, CDialog)
ON_WM_TIMER()
END_MESSAGE_MAP()

CChangeServerGroupMsgDlg::CChangeServerGroupMsgDlg(CString groupId)
    : CDialog(NoticeTemplate)
    , m_groupId(std::move(groupId))
{
}

bool CChangeServerGroupMsgDlg::Show(CWnd* parent)
{
    if (!Create(NoticeTemplate, parent))
        return false;
    ShowText(MovingText);
    CenterWindow();
    ShowWindow(SW_SHOW);
    return true;
}

void CChangeServerGroupMsgDlg::ShowDone()
{
    if (!GetSafeHwnd())
        return;
    ShowText(MovedText);
    SetTimer(EndTimer, DoneShownMs);
}

void CChangeServerGroupMsgDlg::ShowText(UINT textId)
{
    CString text;
    text.Format(textId, m_groupId);
    SetDlgItemText(Label, text);
}
