#include "trade/login/LoginAlertDlg.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "platform/xml/dom.h"
#include "services/accounts/TradeSvcAccount.h"
#include "util/DialogParts.h"

namespace {

constexpr UINT LoginAlertTemplateId = 25533;
constexpr int ReminderBox = 711;
constexpr UINT_PTR PatienceTimer = 1;
constexpr UINT LoginAlertPatienceMs = 60'000;

enum : UINT {
    NoData = 35087,
    Dollars = 59255,
    TimedOut = 60080,
    SettlementLabel = 63009,
    Receivable = 63012,
    Payable = 63013,
    NothingDue = 63014,
    Fetching = 63015,
    AccountLabel = 63016,
    ListedLabel = 63028,
    EmergingLabel = 63029,
};

CString FormatSettlementRow(const XmlNode& row)
{
    constexpr int Listed = 1, DateDigits = 8;
    auto date = row.GetAttribute("PayDate");
    if (date.GetLength() == DateDigits)
        date = date.Left(4) + "/" + date.Mid(4, 2) + "/" + date.Mid(6);
    auto line = GetString(row.GetAttributeInt("Type") == Listed ? ListedLabel : EmergingLabel) + date + " ";
    auto due = std::atoll(row.GetAttribute("Net")) - std::atoll(row.GetAttribute("Net2"));
    if (due == 0)
        return line + GetString(NothingDue) + "\r\n";
    return line + GetString(SettlementLabel) + GetString(due > 0 ? Receivable : Payable) + " "
        + COrderUtil::ConvertNumber(std::to_string(std::abs(due))) + " " + GetString(Dollars) + "\r\n";
}

}

CString FormatAccountBlock(const CString& account, const CString& infoXml)
{
    XmlDocument document;
    document.LoadText(infoXml);
    auto data = document.SelectNode("/Info/Data");
    if (!data)
        return {};
    CString rows;
    for (auto& row : data.GetChildren())
        rows += FormatSettlementRow(row);
    return GetString(AccountLabel) + account + "\r\n" + (rows.IsEmpty() ? GetString(NoData) + "\r\n" : rows);
}

IMPLEMENT_DYNAMIC(LoginAlertDlg, CDialog)

BEGIN_MESSAGE_MAP(LoginAlertDlg, CDialog)
ON_MESSAGE(WM_TRADEREQUEST, OnAnswer)
ON_WM_TIMER()
ON_WM_DESTROY()
END_MESSAGE_MAP()

LoginAlertDlg::LoginAlertDlg(CWnd* parent)
    : CLoginForm(LoginAlertTemplateId, parent)
{
    // Also the hidden ones: their money is due all the same.
    if (auto* service = GetActiveSvcAccount())
        std::ranges::copy_if(service->ListAccounts(), std::back_inserter(m_accounts),
            [](auto& account) { return account.kind == GX_ACCOUNT_STOCK; });
}

BOOL LoginAlertDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(GetString(ProgramTitleText));
    SetDlgItemText(ReminderBox, GetString(Fetching));
    QueryNext();
    GetDlgItem(IDOK)->SetFocus();
    return FALSE;
}

void LoginAlertDlg::QueryNext()
{
    while (!m_accounts.empty() && !SendQuery(m_accounts.front()))
        m_accounts.pop_front();
    if (!m_accounts.empty())
        return void(SetTimer(PatienceTimer, LoginAlertPatienceMs));
    m_request.Release();
    SetDlgItemText(ReminderBox, m_text);
}

bool LoginAlertDlg::SendQuery(const AccInfo& account)
{
    m_request.Release();
    return GxPRequest_MIXQueryData(DealMgr()->GetTSObject(), &m_request, "eTransMoney")
        && m_request->SetAccountInfo(account) >= 0 && m_request->Call({ m_hWnd, WM_TRADEREQUEST }) >= 0;
}

LRESULT LoginAlertDlg::OnAnswer(WPARAM, LPARAM)
{
    if (!m_request)
        return 0;
    KillTimer(PatienceTimer);
    CComPtr<ITSResult> result;
    if (!m_request->GetResult(&result))
        return Fail(texts::NoResult), 0;
    CString account = m_accounts.front().dispId;
    // An account that is left out would read as one with nothing to pay.
    auto block = result->GetResultCode() == GXP_OK
        ? FormatAccountBlock(account, result->GetInfoXML())
        : GetString(AccountLabel) + account + "\r\n" + GetString(texts::NoResult) + " " + result->GetMsgText() + "\r\n";
    if (!block.IsEmpty())
        m_text += block + "\r\n";
    m_accounts.pop_front();
    QueryNext();
    return 0;
}

void LoginAlertDlg::OnTimer(UINT_PTR id)
{
    KillTimer(id);
    Fail(TimedOut);
}

void LoginAlertDlg::Fail(UINT textId)
{
    m_request->Cancel();
    m_request.Release();
    qoShowMessage(this, textId, MB_OK | MB_ICONERROR);
    EndDialog(IDCANCEL);
}

void LoginAlertDlg::OnDestroy()
{
    if (m_request)
        m_request->Cancel();
    CDialog::OnDestroy();
}
