#pragma once

#include "services/LoginDialogs.h"

class CLoginDlg;

// The dialogs of a login, over the active main frame. One object, handed to the service managers at the start.
class CLoginDialogs : public ILoginDialogs {
public:
    bool IsLoginDialogOpen(bool toFront) override;
    int RunServerLogin(const CString& userId, const CString& password) override;
    int RunChangePassword(const CString& account, bool isFirstLogin, CString& password) override;

private:
    CLoginDlg* m_serverLogin = nullptr; // while it runs
};
