/*
 * Three dialogs ask for credentials beyond those of the main login: another account chosen by kind
 * and branch, the user's futures account, and the bare password of a user id. The first two check
 * their boxes and hand the entries to the inherited LogIn, together with the trade service id that
 * the owner must have set before the dialog runs. The third logs nobody in and just hands the
 * typed text back through its getter.
 */
#include "trade/login/ReloginDialogs.h"

#include "libs/broker/gxlogin.h"
#include "libs/text/Texts.h"
#include "platform/ctl/button.h"
#include "services/accounts/TradeSvcAccount.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "util/DialogParts.h"
#include "util/Services.h"

namespace {

enum : UINT { PasswordTemplate = 233, FuturesTemplate = 11068, ReloginTemplate = 25161 };
enum : int {
    TypedPassword = 1121,
    ShownId = 1151,
    ReloginRememberPassword = 1198,
    ReloginKinds = 1275,
    ReloginBranches = 1276
};
enum : UINT { BadBranch = 37092, SecuritiesText = 37497, FuturesText = 37498 };

// Puts zeros in front up to seven characters, so "58" becomes "0000058"; a longer number stays as
// it is. An empty text would become seven zeros, so the entries must be checked before.
CString PadAccount(CString account)
{
    constexpr int Digits = 7;
    while (account.GetLength() < Digits)
        account = "0" + account;
    return account;
}

// The broker may have asked for another one than was typed.
CString GetFuturesPassword(const CString& tsid, const CString& uid, const CString& typed)
{
    auto* user = Services().GetTradeSvcAccounts()->FindByTSID(tsid)->FindAccount(uid);
    // A user that isn't found gives an empty list, which ends in the typed password just as a user
    // without a futures account does.
    auto accounts = user ? user->GetAccounts() : std::vector<AccInfo>();
    auto account = std::ranges::find(accounts, GX_ACCOUNT_FUTOPT, &AccInfo::kind);
    return account == accounts.end() ? typed : CString(account->password);
}

}

// ---- Another account ----

IMPLEMENT_DYNAMIC(RIRReLoginDlg, CDialog)

BEGIN_MESSAGE_MAP(RIRReLoginDlg, CDialog)
ON_CONTROL(CBN_SELCHANGE, ReloginKinds, FillBranchList)
END_MESSAGE_MAP()

RIRReLoginDlg::RIRReLoginDlg(CWnd* parent)
    : CFurtherLoginForm(ReloginTemplate, parent)
{
}

// Must come before DoModal, since OnInitDialog fills the branch list from m_config. The smart
// pointer keeps the configuration alive as long as the dialog.
void RIRReLoginDlg::SetContext(ITSConfig* config, const CString& tsid)
{
    m_config = config;
    m_tsid = tsid;
}

BOOL RIRReLoginDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_kinds.SubclassDlgItem(ReloginKinds, this);
    m_branches.SubclassDlgItem(ReloginBranches, this);
    for (auto text : { SecuritiesText, FuturesText })
        m_kinds.AddString(GetString(text));
    // The comparison gives 0 or 1, which is the row in the order of the loop above: securities
    // first, then futures. GetLoginKind counts on the same order.
    m_kinds.SetCurSel(GetLoginSetting()->GetLoginKind() == LoginByFutureAccount);
    // SetCurSel sends no CBN_SELCHANGE, so the first filling has to be asked for.
    FillBranchList();
    return TRUE;
}

int RIRReLoginDlg::GetLoginKind() const
{
    return m_kinds.GetCurSel() == 0 ? LoginByStockAccount : LoginByFutureAccount;
}

void RIRReLoginDlg::FillBranchList()
{
    m_branches.ResetContent();
    auto* letter = GetLoginKind() == LoginByStockAccount ? "S" : "F";
    for (std::size_t i = 0; i < m_config->branches.size(); ++i) {
        // Branches of the other kind are skipped, so a row and an index in m_config->branches may
        // differ. The item data carries the index, which OnOK needs to find the code.
        if (auto& branch = m_config->branches[i]; !branch.code.IsEmpty() && branch.kind == letter)
            m_branches.SetItemData(m_branches.AddString(branch.name + "-" + branch.code), i);
    }
    // With no branch of the kind this selects nothing, and OnOK then warns with BadBranch.
    m_branches.SetCurSel(0);
}

bool RIRReLoginDlg::IsAccountLoggedIn() const
{
    auto* users = GetActiveSvcAccount();
    return users && users->FindAccountRecord(m_accountId, m_accountKind);
}

void RIRReLoginDlg::OnOK()
{
    if (IsWaiting() || !HasCredentials(EnterAccountText))
        return;
    auto account = PadAccount(GetTrimmedText(AccountBox));
    SetDlgItemText(AccountBox, account);
    if (m_branches.GetCurSel() < 0)
        return Warn(GetString(BadBranch));
    auto& branch = m_config->branches[m_branches.GetItemData(m_branches.GetCurSel())].code;
    // Both members are set before the login because IsAccountLoggedIn reads them. They also keep
    // the last refused attempt, so they count only after IDOK.
    m_accountId = branch + "-" + account;
    m_accountKind = GetLoginKind() == LoginByStockAccount ? GX_ACCOUNT_STOCK : GX_ACCOUNT_FUTOPT;
    if (IsAccountLoggedIn())
        return Warn(GetString(texts::RepeatedLogin));
    LogIn(m_tsid, { static_cast<GXP_LOGINKIND>(GetLoginKind()), branch, account, GetTrimmedText(PasswordBox) });
}

// ---- The futures account ----

IMPLEMENT_DYNAMIC(CLoginfutureDlg, CDialog)

CLoginfutureDlg::CLoginfutureDlg(CWnd* parent)
    : CFurtherLoginForm(FuturesTemplate, parent)
{
}

BOOL CLoginfutureDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetProgramIcon(*this);
    SetDlgItemText(AccountBox, m_loginId);
    Enable(AccountBox, false);
    auto* setting = GetLoginSetting();
    bool isHis = m_loginId.CompareNoCase(setting->GetAccountText(LoginByFutureAccount)) == 0; // not the last client's
    if (setting->Trade.TradeKeepFutOptPass && isHis) {
        SetDlgItemText(PasswordBox, setting->FuturePassword());
        CheckDlgButton(ReloginRememberPassword, BST_CHECKED);
    }
    return TRUE;
}

void CLoginfutureDlg::OnOK()
{
    if (IsWaiting() || !HasCredentials(EnterAccountText))
        return;
    auto id = GetTrimmedText(AccountBox);
    CSecret password = GetTrimmedText(PasswordBox);
    // Everything is read from the controls before LogIn; what follows it works on these copies
    // alone.
    bool isKept = IsDlgButtonChecked(ReloginRememberPassword) != 0;
    // A refused login returns before the settings are touched, so a password kept earlier survives
    // it.
    if (!LogIn(m_tsid, { .kind = GXP_LOGIN_FUTURES, .account = id, .password = password }))
        return;
    auto& setting = *GetLoginSetting();
    setting.Trade.TradeKeepFutOptPass = isKept;
    setting.SetAccountText(LoginByFutureAccount, id);
    setting.FuturePassword(GetFuturesPassword(m_tsid, id, password));
    setting.Trade.LoadSave(false);
}

// ---- A password ----

IMPLEMENT_DYNAMIC(CPwdDlgUID, CDialog)

CPwdDlgUID::CPwdDlgUID(const CString& uid, CWnd* parent)
    : CLoginForm(PasswordTemplate, parent)
    , m_uid(uid)
{
}

BOOL CPwdDlgUID::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetDlgItemText(ShownId, m_uid);
    return TRUE;
}

void CPwdDlgUID::OnOK()
{
    // Blanks alone count as no password: the dialog then stays open without a message.
    m_password = GetTrimmedText(TypedPassword);
    if (!m_password.IsEmpty())
        EndDialog(IDOK);
}
