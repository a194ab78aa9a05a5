/*
 * Changes a password, either of the login itself or, when m_index is not negative, of an account
 * at a trade service. Opening the dialog loads the service's length limits and explanation, which
 * shape the edits and the later checks. OK runs Validate, which leaves the old and the new
 * password in members, and then Change, which sends them. A failure leaves the dialog open for
 * another try.
 */
#include "trade/login/PswDlg.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "services/LoginControl.h"
#include "services/MgrGx2.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "util/DialogParts.h"
#include "util/ProgramLog.h"

IMPLEMENT_DYNAMIC(CPswDlg, CDialog)

namespace {

constexpr UINT PasswordTemplateId = 370;
constexpr int LongestOld = 16;
constexpr int LongestNew = 12;
constexpr COLORREF TitleColor = RGB(255, 0, 0);

enum : int {
    PasswordAccount = 651,
    Explanation = 1121,
    OldEdit = 6511,
    NewEdit = 6512,
    ConfirmEdit = 6513,
    LengthRule = 6527,
    OldLabel = 6961,
    NewLabel = 6962,
    ConfirmLabel = 6963,
    FirstLoginTitle = 6964,
};

enum : UINT {
    FirstLoginText = 37064,
    NotConfirmed = 37072,
    Failed = 37196,
    Changed = 37197,
    IsEmpty = 37220,
    LengthRuleText = 38141,
    NeedsLetterAndDigit = 47484,
    WrongLength = 47485,
    CapitalsText = 47486,
    CapitalsTitle = 47487,
    IsUnchanged = 47489,
    HasRun = 64625,
    HasRepetition = 64626,
    HasOtherCharacters = 64627,
};

// Only ASCII letters count, whatever the locale; bytes of other alphabets end up as other
// characters in the check below.
bool IsLetter(char character)
{
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
}
bool IsDigit(char character)
{
    return character >= '0' && character <= '9';
}

}

// Returns the message for the first fault found, or an empty text when the password will do. The
// order of the checks decides which message a password with several faults gets.
CString FindPasswordFault(const CString& password, const CString& current, PasswordLengths lengths)
{
    std::string_view text = password;
    if (password == current)
        return GetString(IsUnchanged);
    if (std::ranges::none_of(text, IsLetter) || std::ranges::none_of(text, IsDigit))
        return GetString(NeedsLetterAndDigit);
    // Skipped when the service has set no limits.
    if (lengths.AreSet() && (password.GetLength() < lengths.shortest || password.GetLength() > lengths.longest))
        return FormatText(GetString(WrongLength), lengths.shortest, lengths.longest);
    for (std::size_t i = 2; i < text.size(); ++i) {
        // Compares two neighbouring steps between character codes. "abc" has 1 and 1 and "321" has
        // -1 and -1, both a run; "aaa" has 0 and 0, a repetition; "aba" has 1 and -1 and passes.
        // Texts under three characters do not enter the loop.
        if (int step = text[i] - text[i - 1]; std::abs(step) <= 1 && text[i - 1] - text[i - 2] == step)
            return GetString(step == 0 ? HasRepetition : HasRun);
    }
    if (!std::ranges::all_of(text, [](char character) { return IsLetter(character) || IsDigit(character); }))
        return GetString(HasOtherCharacters);
    return {};
}

BEGIN_MESSAGE_MAP(CPswDlg, CDialog)
ON_WM_MOVE()
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

CPswDlg::CPswDlg(CString account, bool isFirstLogin, CWnd* parent)
    : CLoginForm(PasswordTemplateId, parent)
    , m_account(std::move(account))
    , m_isFirstLogin(isFirstLogin)
{
}

BOOL CPswDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetDlgItemText(PasswordAccount, GetShownAccount());
    SetDlgItemText(FirstLoginTitle, GetString(FirstLoginText));
    // A row that does not apply is folded to height 0, here and in ShowRules.
    if (!m_isFirstLogin)
        SetRowHeight(FirstLoginTitle, 0);
    // Must come before the loop, which limits the edits by the lengths loaded here.
    ShowRules(m_index < 0 ? CString() : GetMgrGx2()->GetTSID(m_index));
    for (auto [edit, id] :
        { std::pair(&m_oldEdit, OldEdit), std::pair(&m_newEdit, NewEdit), std::pair(&m_confirmEdit, ConfirmEdit) }) {
        edit->SubclassDlgItem(id, this);
        // With a longest length of 20 each edit takes 20 characters. With 8, the old password may
        // still have 16, as it can predate the rule, and the new one 8. With 0, meaning none set,
        // the limits are 16 and 12.
        edit->LimitText(id == OldEdit ? std::max(LongestOld, m_lengths.longest)
                : m_lengths.longest   ? m_lengths.longest
                                      : LongestNew);
        edit->SetBalloonText(GetString(CapitalsTitle), GetString(CapitalsText));
    }
    m_oldEdit.SetFocus();
    // FALSE keeps the dialog manager from moving the focus that was just set.
    return FALSE;
}

CString CPswDlg::GetShownAccount() const
{
    auto* users = m_index < 0 ? nullptr : GetActiveSvcAccount();
    auto* user = users ? users->FindAccount(m_account) : nullptr;
    if (!user || user->GetAccounts().empty())
        return m_account;
    CString id = user->GetAccounts().front().id;
    // "S-1234567" is shown as "1234567"; without a hyphen Find yields -1 and the whole id remains.
    return id.Mid(id.Find('-') + 1);
}

// Only a trade service has any.
void CPswDlg::ShowRules(const CString& tsid)
{
    constexpr int ExplanationNotice = 10003;
    GXP_PAGE notice;
    if (auto* config = GetActReportConfig(tsid)) {
        config->GetPwdSetting(m_lengths.shortest, m_lengths.longest);
        // Without such a message the page stays empty, and its row is folded below.
        notice = DealMgr()->GetConfigObject(tsid).GetHtmlTextMessage(ExplanationNotice, "PwdMessage").value_or(notice);
    }
    SetDlgItemText(LengthRule, CString(FormatText(GetString(LengthRuleText), m_lengths.shortest, m_lengths.longest)));
    if (!m_lengths.AreSet())
        SetRowHeight(LengthRule, 0);
    if (notice.IsEmpty())
        return SetRowHeight(Explanation, 0);
    m_explanation.Create(nullptr, "", WS_CHILD | WS_VISIBLE, TakeControlPlace(*this, Explanation), this, Explanation);
    // The text is shown as HTML, where plain line ends would vanish, so they become breaks; those
    // at the start are dropped.
    notice.html.TrimLeft("\r\n").Replace("\n", "<br/>");
    if (notice.url.IsEmpty())
        m_explanation.SetHtmlText(notice.html);
    else
        m_explanation.SetHtmlUrl(notice.url);
}

// Stops at the first fault and names the edit concerned. On success m_current and m_new hold what
// Change sends.
bool CPswDlg::Validate()
{
    // The connection that counts is the one the change will use: the login itself, or the chosen
    // trade service.
    if (m_index < 0 ? !IsLoggedIn() : !IsTradeConnected(m_index))
        return Refuse(GetString(texts::NeedsLogin), OldEdit);
    for (auto [edit, label] :
        { std::pair(OldEdit, OldLabel), std::pair(NewEdit, NewLabel), std::pair(ConfirmEdit, ConfirmLabel) }) {
        if (GetTrimmedText(edit).IsEmpty())
            return Refuse(GetTrimmedText(label) + " " + GetString(IsEmpty), edit);
    }
    auto old = GetTrimmedText(OldEdit);
    // The old password is right if it equals the known one; for a trade service it is enough that
    // the service's manager thinks it possible.
    if (old != m_current && !(m_index >= 0 && GetMgrGx2()->MayBePassword(m_index, m_account, old)))
        return Refuse(GetString(texts::WrongPassword), OldEdit);
    m_current = old;
    m_new = GetTrimmedText(NewEdit);
    if (m_new != GetTrimmedText(ConfirmEdit))
        return Refuse(GetString(NotConfirmed), NewEdit);
    auto fault = FindPasswordFault(m_new, m_current, m_lengths);
    return fault.IsEmpty() || Refuse(fault, NewEdit);
}

// An empty text means success, otherwise it is the reason to show. The change of the login's own
// password passes just the new one, so the old one is checked in Validate alone.
CString CPswDlg::Change()
{
    if (m_index >= 0)
        return GetMgrGx2()->ChangePwd(m_index, m_new, m_current, m_account) ? CString() : GetTradeFailure(Failed);
    if (GetMgrQos()->ChangePassword(m_new))
        return {};
    auto reason = GetMgrQos()->GetLastError();
    return reason.IsEmpty() ? GetString(Failed) : reason;
}

void CPswDlg::OnOK()
{
    if (m_isWaiting || !Validate())
        return;
    // Set while Change runs, so that neither a second OK nor Cancel acts if messages are handled
    // meanwhile.
    m_isWaiting = true;
    Enable(IDOK, false);
    auto failure = Change();
    m_isWaiting = false;
    // The window may be gone after the wait; the controls are not touched then.
    if (!GetSafeHwnd())
        return;
    Enable(IDOK, true);
    if (!failure.IsEmpty())
        return void(Refuse(failure, NewEdit));
    WriteProgramLog(LogInformation, "ERRID = %d, strErr = %s", static_cast<int>(Changed), GetString(Changed));
    qoShowMessage(this, Changed, MB_OK | MB_ICONINFORMATION);
    EndDialog(IDOK);
}

// Not while the change is on its way.
void CPswDlg::OnCancel()
{
    if (!m_isWaiting)
        CDialog::OnCancel();
}

void CPswDlg::OnMove(int x, int y)
{
    CDialog::OnMove(x, y);
    // A balloon is placed on the screen for the edit's old position, so it is hidden when the
    // dialog moves.
    for (auto* edit : { &m_oldEdit, &m_newEdit, &m_confirmEdit })
        edit->HideBalloon();
}

HBRUSH CPswDlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind)
{
    // The base class goes first, as it may set colours of its own; its brush is returned
    // unchanged.
    auto brush = CDialog::OnCtlColor(dc, control, kind);
    if (control && control->GetDlgCtrlID() == FirstLoginTitle)
        dc->SetTextColor(TitleColor);
    return brush;
}
