#pragma once

#include "platform/afx.h"

class ITSConfig;

// The dialogs of a login, run on top of the program. Each returns the dialog's result; without dialogs that is
// "cancelled".
class ILoginDialogs {
public:
    virtual ~ILoginDialogs() = default;

    virtual bool IsLoginDialogOpen(bool toFront) { return false; }
    // The last result code of the login service (QOSResult); 0 after a login.
    virtual int RunServerLogin(const CString& userId, const CString& password) { return -1; }
    virtual int RunTradeLogin(int index, ITSConfig* config) { return IDCANCEL; }
    virtual void RunLoginIDUpdate(const CString& onlyUserId) { }
    virtual void ShowLoginAlert() { }
    virtual int RunPassword(const CString& userId, CString& password) { return IDCANCEL; }
    // IDOK: the service has taken the new password.
    virtual int RunChangePassword(const CString& account, bool isFirstLogin) { return IDCANCEL; }
    // It begins with the current password.
    virtual int RunChangeTradePassword(int index, const CString& userId, bool isFirstLogin, CString& password)
    {
        return IDCANCEL;
    }
    virtual int RunChangePasswordForGood(int kind) { return IDCANCEL; } // a PasswordAlert
    virtual int RunSignCheck(int index, const CString& onlyUserId) { return IDCANCEL; }
    virtual void ShowCertificateMessage(int kind, const CString& userId, const CString& html) { }
    virtual int RunTrustPage(const CString& address, const CString& headers, const CString& body) { return IDCANCEL; }
    virtual void ShowPicture(const CString& name, int seconds) { }
    virtual void ShowAnnouncement(const CString& html, UINT captionId) { }
    virtual void OnTradeLogout() { } // what the dialogs still tell of its accounts goes
};
