#pragma once

#include "services/LoginDialogs.h"

#include <map>
#include <memory>

class CDialog;
class CMsgCADlg;
class CPictureDlg;

// The dialogs of a login, over the active main frame. One object, handed to the service managers at the start.
class CLoginDialogs : public ILoginDialogs {
public:
    CLoginDialogs();
    ~CLoginDialogs() override;

    bool IsLoginDialogOpen(bool toFront) override;
    int RunServerLogin(const CString& userId, const CString& password) override;
    int RunChangeTradePassword(int index, const CString& userId, bool isFirstLogin, CString& password) override;
    int RunChangePasswordForGood(int kind) override;
    int RunPassword(const CString& userId, CString& password) override;
    void RunLoginIDUpdate(const CString& onlyUserId) override;
    int RunSignCheck(int index, const CString& onlyUserId) override;
    void ShowLoginAlert() override;
    void ShowCertificateMessage(int kind, const CString& userId, const CString& html) override;
    void ShowAnnouncement(const CString& html, UINT captionId) override;
    int RunTrustPage(const CString& address, const CString& headers, const CString& body) override;
    void ShowPicture(const CString& name, int seconds) override;
    void OnTradeLogout() override;
    int RunTradeLogin(int index, ITSConfig* config) override;
    int RunChangePassword(const CString& account, bool isFirstLogin) override;

private:
    int RunLogin(CDialog& dialog);

    CDialog* m_login = nullptr; // while it runs
    std::map<std::pair<int, CString>, std::unique_ptr<CMsgCADlg>> m_certificateMessages;
    std::unique_ptr<CPictureDlg> m_greeting;
};

// The first refresh of the system files has ended: the quotes connect. The line that tells the user.
CString TakeRefreshResult(bool isDone);
