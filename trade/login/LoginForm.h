#pragma once

#include "libs/text/Texts.h"
#include "platform/dlg/dialog.h"

struct GXP_LOGIN_INFO;

// What the dialogs of the trade login have in common.
class CLoginForm : public CDialog {
public:
    using CDialog::CDialog;

protected:
    enum FormControl : int { AccountBox = 1121, PasswordBox = 1122 };
    enum FormText : UINT {
        LoginFailedText = texts::LoginFailed,
        EnterIDText = texts::EnterId,
        EnterPasswordText = texts::EnterPassword,
        EnterAccountText = 59394
    };

    CString GetTrimmedText(int id) const;
    void Warn(const CString& text);
    bool Refuse(const CString& text, int field); // false
    bool HasCredentials(UINT noAccountText);
    void Enable(int id, bool isOn);
    void Show(int id, bool isOn);
    // Gives a control's row another height; what stands below follows, and the dialog with it. 0 hides the control.
    void SetRowHeight(int id, int height);
};

// Logs a further account in while the main login stays. IDOK: it is in.
class CFurtherLoginForm : public CLoginForm {
public:
    using CLoginForm::CLoginForm;

    void OnCancel() override;

protected:
    bool LogIn(const CString& tsid, const GXP_LOGIN_INFO& login); // true: it is in
    bool IsWaiting() const { return m_isWaiting; }

private:
    bool m_isWaiting = false;
    bool m_isCancelled = false;
};

// Ends the wait for the broker's answer to a login, a new password or a signature.
void AbortTradeRequest();
// Why the last of these failed.
CString GetTradeFailure(UINT textWithoutReason);
// Pictures of the buttons that arrange a list.
enum ListButtonPicture : int { PictureUp = 3, PictureDown = 4, PictureRemove = 7 };
void SetUpListButton(class CQOIconButton& button, CWnd& dialog, int id, ListButtonPicture picture);
