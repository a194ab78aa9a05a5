#include "trade/login/PswDlg.h"

#include "libs/qoCommon/Common.h"
#include "services/LoginControl.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "util/ProgramLog.h"

IMPLEMENT_DYNAMIC(CPswDlg, CDialog)

namespace {

constexpr UINT TemplateId = 370;
constexpr int LongestOld = 16;
constexpr int LongestNew = 12;
constexpr COLORREF TitleColour = RGB(255, 0, 0);

enum Control : int {
    Account = 651,
    OldEdit = 6511,
    NewEdit = 6512,
    ConfirmEdit = 6513,
    OldLabel = 6961,
    NewLabel = 6962,
    ConfirmLabel = 6963,
    FirstLoginTitle = 6964,
};

enum Text : UINT {
    FirstLoginText = 37064,
    NotConfirmed = 37072,
    Failed = 37196,
    Changed = 37197,
    IsEmpty = 37220,
    NeedsLetterAndDigit = 47484,
    CapitalsText = 47486,
    CapitalsTitle = 47487,
    IsUnchanged = 47489,
    NotLoggedIn = 57602,
    WrongPassword = 60109,
    HasRun = 64625,
    HasRepetition = 64626,
    HasOtherCharacters = 64627,
};

bool IsLetter(char character)
{
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
}
bool IsDigit(char character)
{
    return character >= '0' && character <= '9';
}

CString GetTrimmedText(const CWnd& window)
{
    CString text;
    window.GetWindowText(text);
    return text.Trim();
}

}

std::optional<UINT> FindPasswordFault(const CString& password, const CString& current)
{
    std::string_view text = password;
    if (password == current)
        return IsUnchanged;
    if (std::ranges::none_of(text, IsLetter) || std::ranges::none_of(text, IsDigit))
        return NeedsLetterAndDigit;
    for (std::size_t i = 2; i < text.size(); ++i) {
        if (int step = text[i] - text[i - 1]; std::abs(step) <= 1 && text[i - 1] - text[i - 2] == step)
            return step == 0 ? HasRepetition : HasRun;
    }
    if (!std::ranges::all_of(text, [](char character) { return IsLetter(character) || IsDigit(character); }))
        return HasOtherCharacters;
    return {};
}

BEGIN_MESSAGE_MAP(CPswDlg, CDialog)
ON_WM_MOVE()
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

CPswDlg::CPswDlg(CString account, bool isFirstLogin, CWnd* parent)
    : CDialog(TemplateId, parent)
    , m_account(std::move(account))
    , m_isFirstLogin(isFirstLogin)
{
}

BOOL CPswDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    for (auto [edit, id] :
        { std::pair(&m_oldEdit, OldEdit), std::pair(&m_newEdit, NewEdit), std::pair(&m_confirmEdit, ConfirmEdit) }) {
        edit->SubclassDlgItem(id, this);
        edit->LimitText(id == OldEdit ? LongestOld : LongestNew);
        edit->SetBalloonText(GetString(CapitalsTitle), GetString(CapitalsText));
    }
    SetDlgItemText(FirstLoginTitle, m_isFirstLogin ? GetString(FirstLoginText) : CString());
    SetDlgItemText(Account, m_account);
    m_oldEdit.SetFocus();
    return FALSE;
}

bool CPswDlg::Refuse(const CString& text, CEdit& field)
{
    qoShowMessageStr(this, text, MB_OK | MB_ICONWARNING);
    GotoDlgCtrl(&field);
    return false;
}

bool CPswDlg::Validate()
{
    if (!IsLoggedIn())
        return Refuse(GetString(NotLoggedIn), m_oldEdit);
    for (auto [edit, label] :
        { std::pair(&m_oldEdit, OldLabel), std::pair(&m_newEdit, NewLabel), std::pair(&m_confirmEdit, ConfirmLabel) }) {
        if (GetTrimmedText(*edit).IsEmpty())
            return Refuse(GetTrimmedText(*GetDlgItem(label)) + " " + GetString(IsEmpty), *edit);
    }
    if (GetTrimmedText(m_oldEdit) != m_current)
        return Refuse(GetString(WrongPassword), m_oldEdit);
    m_new = GetTrimmedText(m_newEdit);
    if (m_new != GetTrimmedText(m_confirmEdit))
        return Refuse(GetString(NotConfirmed), m_newEdit);
    auto fault = FindPasswordFault(m_new, m_current);
    return !fault || Refuse(GetString(*fault), m_newEdit);
}

void CPswDlg::OnOK()
{
    if (!Validate())
        return;
    if (!GetMgrQos()->ChangePassword(m_new)) {
        auto reason = GetMgrQos()->GetLastError();
        Refuse(reason.IsEmpty() ? GetString(Failed) : reason, m_newEdit);
        return;
    }
    WriteProgramLog(LogInformation, "ERRID = %d, strErr = %s", static_cast<int>(Changed), GetString(Changed));
    qoShowMessage(this, Changed, MB_OK | MB_ICONINFORMATION);
    EndDialog(IDOK);
}

void CPswDlg::OnMove(int x, int y)
{
    CDialog::OnMove(x, y);
    for (auto* edit : { &m_oldEdit, &m_newEdit, &m_confirmEdit })
        edit->HideBalloon();
}

HBRUSH CPswDlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind)
{
    auto brush = CDialog::OnCtlColor(dc, control, kind);
    if (control && control->GetDlgCtrlID() == FirstLoginTitle)
        dc->SetTextColor(TitleColour);
    return brush;
}
