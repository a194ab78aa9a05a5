#pragma once

#include "services/LoginDialogs.h"

class CDialog;

// The dialogs of a login, over the active main frame. One object, handed to the service managers at the start.
class CLoginDialogs : public ILoginDialogs {
public:
    bool IsLoginDialogOpen(bool toFront) override;
    int RunServerLogin(const CString& userId, const CString& password) override;
    int RunTradeLogin(int index, ITSConfig* config) override;
    int RunChangePassword(const CString& account, bool isFirstLogin, CString& password) override;

private:
    int RunLogin(CDialog& dialog);

    CDialog* m_login = nullptr; // while it runs
};

// The first refresh of the system files has ended: the quotes connect. The line that tells the user.
CString TakeRefreshResult(bool isDone);
