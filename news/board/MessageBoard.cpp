#include "news/board/MsgBoardDlg.h"
#include "platform/file/ini.h"
#include "services/LoginControl.h"
#include "services/ManagerCommands.h"
#include "services/ServiceHost.h"
#include "shell/AppValues.h"
#include "shell/FrameMgrFeature.h"

namespace {

// Keeps the messages of the quote service, and shows them on the board.
class CMessageBoard : public CFrameMgrFeature, public IMessageBoardHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override;
    void DestroyWindows() override { m_dialog.reset(); }

    void SetHistoryUrl(const CString& address) override { m_historyAddress = address; }
    void AddSystemMessage(const SystemMessage& message) override;

private:
    CString GetHistoryAddress() const;
    void OnShow();
    void OnUpdateShow(CCmdUI* command) { command->Enable(IsLoggedIn()); }
    DECLARE_MESSAGE_MAP()

    std::unique_ptr<CMsgBoardDlg> m_dialog;
    CString m_historyAddress; // of the user; empty: the one of the installation
};

}

REGISTER_FEATURE(CMessageBoard)

BEGIN_MESSAGE_MAP(CMessageBoard, CFrameMgrFeature)
ON_COMMAND(manager_command::Notices, OnShow)
ON_UPDATE_COMMAND_UI(manager_command::Notices, OnUpdateShow)
END_MESSAGE_MAP()

bool CMessageBoard::Init()
{
    EnsureMessageFolder();
    return true;
}

CString CMessageBoard::GetHistoryAddress() const
{
    constexpr const char* Standard = "http://[ZOLT.HTMLSERVER]/zoltweb/messages.html";
    if (!m_historyAddress.IsEmpty())
        return m_historyAddress;
    return AppValues().ReplaceUrlMacros(GetSiteSetting("MessageHistory", Standard));
}

void CMessageBoard::AddSystemMessage(const SystemMessage& message)
{
    auto item = MakeMsgItem(message);
    SaveMessageRecords({ item }, AppValues().GetLangCode());
    if (m_dialog)
        m_dialog->AddMessages({ item });
}

void CMessageBoard::OnShow()
{
    if (!m_dialog)
        m_dialog = std::make_unique<CMsgBoardDlg>();
    m_dialog->SetHistoryUrl(GetHistoryAddress());
    Manager().ShowModelessDialog(m_dialog.get(), m_dialog->GetTemplateId());
}
