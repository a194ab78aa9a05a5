#include "trade/login/BusyDialogs.h"

#include "libs/orders/DealMgr.h"
#include "libs/text/Texts.h"
#include "platform/win/keyboardstays.h"
#include "services/accounts/AccountFilter.h"
#include "services/accounts/TradeCertificates.h"
#include "services/CloudListHost.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "trade/login/OryxTrustWeb.h"
#include "util/DialogParts.h"

#include <set>

namespace {

enum : UINT { UpdateTemplate = 227, ConfigurationTemplate = 231, SignCheckTemplate = 237 };
enum : int { Status = 1151, Bar = 1152 };

constexpr COLORREF StatusColor = RGB(0, 0, 255);

}

BEGIN_MESSAGE_MAP(CBusyDlg, CDialog)
ON_WM_TIMER()
END_MESSAGE_MAP()

BOOL CBusyDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetProgramIcon(*this);
    SetWindowText(GetString(ProgramTitleText));
    m_bar.AttachTo(this, Bar);
    m_status.SubclassDlgItem(Status, this);
    m_status.SetTextColor(StatusColor);
    BeginWork();
    return TRUE;
}

void CBusyDlg::BeginWork()
{
    m_bar.Start();
    SetTimer(WorkTimer, 1);
}

void CBusyDlg::OnTimer(UINT_PTR id)
{
    KillTimer(id);
    Work();
}

void CBusyDlg::ShowStatus(const CString& text)
{
    CRect place;
    m_status.GetClientRect(place);
    int height = place.Height();
    CClientDC dc(&m_status);
    auto* before = dc.SelectObject(m_status.GetFont());
    dc.DrawText(text, place, DT_CALCRECT | DT_WORDBREAK | DT_EXTERNALLEADING);
    dc.SelectObject(before);
    if (place.Height() > height)
        SetRowHeight(Status, place.Height());
    SetLabelText(m_status, text);
}

void CBusyDlg::ShowFailures(const CString& lines)
{
    m_bar.End();
    ShowStatus(lines);
}

// ---- Trade data ----

namespace {

constexpr UINT PatienceMs = 120'000;
constexpr UINT ClosingMs = 300;
constexpr UINT ReadingMs = 3000; // for a refusal

}

IMPLEMENT_DYNAMIC(CLoginIDUpdateDlg, CDialog)

BEGIN_MESSAGE_MAP(CLoginIDUpdateDlg, CBusyDlg)
ON_MESSAGE(WM_TRADEREQUEST, OnAnswer)
ON_MESSAGE(WM_CLOUD_LISTS_END, OnCloudListsEnd)
ON_WM_TIMER()
ON_WM_DESTROY()
END_MESSAGE_MAP()

CLoginIDUpdateDlg::CLoginIDUpdateDlg(CWnd* parent)
    : CBusyDlg(UpdateTemplate, parent)
{
}

void CLoginIDUpdateDlg::Work()
{
    auto* users = GetActiveSvcAccount();
    for (auto& account : users ? users->ListAccounts() : std::vector<AccInfo>()) {
        if (!m_uidFilter.IsEmpty() && m_uidFilter.CompareNoCase(account.uid) != 0)
            continue;
        if (std::ranges::count(m_kinds, account.kind) == 0)
            m_kinds.push_back(account.kind);
        if ((account.kind == GX_ACCOUNT_STOCK || account.kind == GX_ACCOUNT_FUTOPT) && PassesAccountFilter(account.id))
            m_accounts.push_back(account);
    }
    ClearAccountFilter();
    QueryNext();
}

void CLoginIDUpdateDlg::SetWaiting(bool isWaiting)
{
    if (std::exchange(m_isWaiting, isWaiting) != isWaiting && GetOwner())
        GetOwner()->SendMessage(WM_TRADE_DATA_WAIT, isWaiting);
}

void CLoginIDUpdateDlg::QueryNext()
{
    SetWaiting(false);
    auto service = DealMgr()->GetTSObject();
    while (!m_accounts.empty()) {
        auto account = m_accounts.front();
        m_accounts.pop_front();
        m_request.Release();
        if (service && service->FindAccount(account.id) && GxPRequest_QueryTrade(service, &m_request)
            && m_request->SetAccountInfo(account) >= 0 && m_request->Call({ m_hWnd, WM_TRADEREQUEST }) >= 0) {
            SetTimer(FirstOwnTimer, PatienceMs);
            return SetWaiting(true);
        }
    }
    m_request.Release();
    EndQueries();
    if (auto* lists = GetHost<ICloudListHost>(); lists && lists->TellWhenListsEnd(m_hWnd))
        SetTimer(FirstOwnTimer, PatienceMs);
    else
        CloseSoon();
}

// Also when the user didn't wait for them: the rest of the session relies on it.
void CLoginIDUpdateDlg::EndQueries()
{
    if (std::exchange(m_hasEnded, true) || !DealMgr()->IsConnected())
        return;
    for (int kind : m_kinds)
        GetMgrGx2()->NotifyTradeService(DealMgr()->GetActServiceTSID(), kind);
    SignInAtTrustWeb();
    TellHost(&ICloudHost::OnTradeLogin);
}

void CLoginIDUpdateDlg::CloseSoon()
{
    SetTimer(FirstOwnTimer, m_hasFailed ? ReadingMs : ClosingMs);
}

LRESULT CLoginIDUpdateDlg::OnCloudListsEnd(WPARAM hasFailed, LPARAM reason)
{
    constexpr std::string_view HasNoLists = "[311003]";
    auto& text = *reinterpret_cast<const CString*>(reason);
    int code = text.Find('[');
    if (hasFailed && !text.IsEmpty() && (code < 0 || !text.Std().substr(code).starts_with(HasNoLists))) {
        ShowStatus(text);
        m_hasFailed = true;
    }
    CloseSoon();
    return 0;
}

void CLoginIDUpdateDlg::SignInAtTrustWeb()
{
    auto* trust = FindFrameMgrFeature<COryxTrustWeb>();
    if (auto* users = trust ? GetActiveSvcAccount() : nullptr) {
        int index = GetMgrGx2()->FindTradeServiceIndex(DealMgr()->GetActServiceTSID());
        if (auto password = GetMgrGx2()->GetPassword(index, users->UID()); !password.IsEmpty())
            trust->QueryTrustToken(users->UID(), password);
    }
}

LRESULT CLoginIDUpdateDlg::OnAnswer(WPARAM, LPARAM)
{
    CComPtr<ITSResult> result;
    if (!m_request || !m_request->GetResult(&result))
        return 0;
    if (int code = result->GetResultCode()) {
        CString text;
        if (!DealMgr()->GetConfigObject().XferErrorCode(code, &text))
            text = result->GetCodeText() + " " + result->GetMsgText();
        ShowStatus(text);
        m_hasFailed = true;
    }
    QueryNext();
    return 0;
}

void CLoginIDUpdateDlg::OnTimer(UINT_PTR id)
{
    if (id == WorkTimer)
        return CBusyDlg::OnTimer(id);
    KillTimer(id);
    if (!m_request)
        return EndDialog(IDOK);
    m_request->Cancel();
    QueryNext();
}

void CLoginIDUpdateDlg::OnDestroy()
{
    if (m_request)
        m_request->Cancel();
    SetWaiting(false);
    EndQueries();
    CBusyDlg::OnDestroy();
}

// ---- Certificates ----

IMPLEMENT_DYNAMIC(CCASignCheck, CDialog)

CCASignCheck::CCASignCheck(CWnd* parent)
    : CBusyDlg(SignCheckTemplate, parent)
{
}

void CCASignCheck::Work()
{
    auto service = DealMgr()->GetTSObject(m_tsid);
    std::set<CString> seen;
    CString failures;
    m_isChecking = true;
    for (auto& certificate : ListTradeCertificates(m_uidFilter)) {
        if (m_isCancelled || !IsCheckRequired(certificate))
            continue;
        bool isNew = seen.insert(certificate.signer + "-" + certificate.signerKey + "-" + certificate.plugin).second;
        if (isNew && !GetMgrGx2()->SignCheck(service, certificate))
            failures += GetMgrGx2()->GetLastErrorMsg() + "\n";
    }
    m_isChecking = false;
    if (!GetSafeHwnd())
        return;
    if (m_isCancelled || failures.IsEmpty())
        return EndDialog(m_isCancelled ? IDCANCEL : IDOK);
    ShowFailures(failures.Trim());
    SetDlgItemText(IDCANCEL, GetString(texts::Leave));
    KeyboardStays elsewhere(*this);
    GetDlgItem(IDCANCEL)->SetFocus();
}

void CCASignCheck::OnCancel()
{
    m_isCancelled = true;
    if (m_isChecking)
        AbortTradeRequest();
    else
        EndDialog(IDCANCEL);
}

// ---- Trade services ----

IMPLEMENT_DYNAMIC(CTradeConfigUpdateDlg, CDialog)

BEGIN_MESSAGE_MAP(CTradeConfigUpdateDlg, CBusyDlg)
ON_BN_CLICKED(IDRETRY, OnRetry)
END_MESSAGE_MAP()

CTradeConfigUpdateDlg::CTradeConfigUpdateDlg()
    : CBusyDlg(ConfigurationTemplate, nullptr)
{
}

void CTradeConfigUpdateDlg::Work()
{
    if (!DescribeServiceFailures().IsEmpty())
        GetMgrGx2()->RestartServices();
    auto failure = DescribeServiceFailures();
    if (failure.IsEmpty())
        return EndDialog(Ready);
    ShowFailures(failure);
    ShowButtons(true);
    GetDlgItem(IDOK)->SetFocus();
}

void CTradeConfigUpdateDlg::OnRetry()
{
    ShowButtons(false);
    BeginWork();
}

void CTradeConfigUpdateDlg::ShowButtons(bool isOn)
{
    for (int id : { IDRETRY, IDOK }) {
        Enable(id, isOn);
        Show(id, isOn);
    }
}

void CTradeConfigUpdateDlg::Close(int result)
{
    EndDialog(GetMgrGx2()->GetTradeServiceCount() > 0 ? Ready : result);
}
