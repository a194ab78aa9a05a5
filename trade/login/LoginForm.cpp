/*
 * Gives the smaller login dialogs their shared checks and layout, and runs the login of a further
 * account. Input checks go through Refuse, whose false result lets a check warn, set the focus and
 * fail in one return. CFurtherLoginForm::LogIn waits for the answer while messages still run, so
 * OnCancel can arrive meanwhile; the two share m_isWaiting and m_isCancelled.
 */
#include "trade/login/LoginForm.h"

#include "libs/controls/IconButton.h"
#include "libs/program/Common.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"

namespace {

CRect GetPlace(CWnd& control)
{
    CRect place;
    control.GetWindowRect(place);
    control.GetParent()->ScreenToClient(place);
    return place;
}

}

CString CLoginForm::GetTrimmedText(int id) const
{
    CString text;
    GetDlgItemText(id, text);
    return text.Trim();
}

void CLoginForm::Warn(const CString& text)
{
    qoShowMessageStr(this, text, MB_OK | MB_ICONWARNING);
}

bool CLoginForm::Refuse(const CString& text, int field)
{
    Warn(text);
    // The dialog may have been closed while the warning was open.
    if (GetSafeHwnd())
        GotoDlgCtrl(GetDlgItem(field));
    return false;
}

bool CLoginForm::HasCredentials(UINT noAccountText)
{
    if (GetTrimmedText(AccountBox).IsEmpty())
        return Refuse(GetString(noAccountText), AccountBox);
    return !GetTrimmedText(PasswordBox).IsEmpty() || Refuse(GetString(EnterPasswordText), PasswordBox);
}

void CLoginForm::Enable(int id, bool isOn)
{
    if (auto* control = GetDlgItem(id))
        control->EnableWindow(isOn);
}

void CLoginForm::Show(int id, bool isOn)
{
    if (auto* control = GetDlgItem(id))
        control->ShowWindow(isOn ? SW_SHOW : SW_HIDE);
}

void CLoginForm::SetRowHeight(int id, int height)
{
    // Measured before anything moves. Setting a row from 40 to 60 to height 0 gives a growth of
    // -20: a control at 60 moves up to 40 and the dialog gets 20 shorter.
    auto row = GetPlace(*GetDlgItem(id));
    int growth = height - row.Height();
    for (auto* child = GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT)) {
        if (auto place = GetPlace(*child); place.top >= row.bottom)
            child->MoveWindow(place.left, place.top + growth, place.Width(), place.Height());
    }
    GetDlgItem(id)->MoveWindow(row.left, row.top, row.Width(), height);
    Show(id, height > 0);
    CRect frame;
    GetWindowRect(frame);
    SetWindowPos(nullptr, 0, 0, frame.Width(), frame.Height() + growth, SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
}

bool CFurtherLoginForm::LogIn(const CString& tsid, const GXP_LOGIN_INFO& login)
{
    m_isWaiting = true;
    Enable(IDOK, false);
    bool isLoggedIn = GetMgrGx2()->LoginTradeService(tsid, login);
    m_isWaiting = false;
    // Closed during the wait: only the result can still be returned, no control touched.
    if (!GetSafeHwnd())
        return isLoggedIn;
    if (isLoggedIn) {
        EndDialog(IDOK);
        return true;
    }
    Enable(IDOK, true);
    Refuse(GetTradeFailure(LoginFailedText), PasswordBox);
    // OnCancel merely aborted the request during the wait; the dialog is closed here, once LogIn
    // no longer needs it.
    if (m_isCancelled)
        EndDialog(IDCANCEL);
    return false;
}

void CFurtherLoginForm::OnCancel()
{
    m_isCancelled = true;
    if (m_isWaiting)
        AbortTradeRequest();
    else
        CLoginForm::OnCancel();
}

void AbortTradeRequest()
{
    GetMgrGx2()->GetRequestTracker().Abort(CRequestTracker::Cancelled);
}

CString GetTradeFailure(UINT textWithoutReason)
{
    auto& reason = GetMgrGx2()->GetLastErrorMsg();
    return reason.IsEmpty() ? GetString(textWithoutReason) : reason;
}

void SetUpListButton(CQOIconButton& button, CWnd& dialog, int id, ListButtonPicture picture)
{
    constexpr UINT Strip = 55;
    constexpr int Cell = 16;
    button.SubclassDlgItem(id, &dialog);
    button.SetBitmap(Strip, Cell, Cell, picture);
}
