#include "trade/login/KycWebDlg.h"

#include "libs/program/Common.h"
#include "libs/text/QoJSON.h"
#include "platform/net/cookies.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/adapt.h"
#include "shell/AppValues.h"
#include "shell/IFrameMgr.h"
#include "trade/login/LoginForm.h"
#include "util/DialogParts.h"
#include "util/ProgramLog.h"
#include "web/HtmlDataStore.h"

namespace {

constexpr UINT KycTemplate = 29448, SignedText = 65152, ChildId = 1;
constexpr UINT WM_KYC_ALERT = WM_USER + 0x233;

void PrepareCookies(const CString& address)
{
    CString unused;
    AppValues().BuildWebRequestHeaders(address, unused);
}

CString GetFirstParameter(const Json::Value& call)
{
    auto& list = call.isObject() ? call["Params"] : Json::Value::nullSingleton();
    return list.isArray() && list[0].isString() ? CString(list[0].asString()) : CString();
}

}

IMPLEMENT_DYNCREATE(CKycWebWnd, CWnd)

BEGIN_MESSAGE_MAP(CKycWebWnd, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_DESTROY()
ON_MESSAGE(WM_KYC_ALERT, OnAlert)
END_MESSAGE_MAP()

int CKycWebWnd::OnCreate(CREATESTRUCT* creation)
{
    constexpr int Options = 3;
    if (CWnd::OnCreate(creation) < 0
        || !m_browser.Create(
            CRect(), this, ChildId, Options, static_cast<int>(GetWindowScheme(m_hWnd)), WS_CHILD | WS_VISIBLE))
        return -1;
    m_browser.SetHtmlExternal(this);
    m_browser.Remove3DBorder();
    return 0;
}

void CKycWebWnd::Init(KycRequest request)
{
    m_request = std::move(request);
    if (m_request.address.IsEmpty())
        return;
    m_site.emplace(m_request.address);
    PrepareCookies(m_request.address);
    Load();
    m_browser.SetFocusToDocument();
}

void CKycWebWnd::Load()
{
    m_browser.Navigate(m_request.address, 0, nullptr, m_request.headers, m_request.body);
}

void CKycWebWnd::OnSize(UINT, int width, int height)
{
    if (m_browser.GetSafeHwnd())
        m_browser.MoveWindow(0, 0, width, height);
}

void CKycWebWnd::OnDestroy()
{
    m_browser.SetHtmlExternal(nullptr);
    m_browser.Stop();
    ForgetSite();
    CWnd::OnDestroy();
}

void CKycWebWnd::ForgetSite()
{
    m_site.reset();
    if (m_request.address.IsEmpty() || IsSessionHost(m_request.address))
        return;
    RemoveCookies(m_request.address); // they tell the user's key
    UpdateCookieCopies();
}

void CKycWebWnd::SaveHtmlData(const CString& name, const CString& value)
{
    CHtmlDataStore::OfUser().Write(name, value);
}

void CKycWebWnd::LoadHtmlData(const CString& name, CString& value)
{
    CHtmlDataStore::OfUser().Read(name, value);
}

int CKycWebWnd::OnActionSubmit(const CString&, const CString&)
{
    WriteProgramLog(LogInformation, "CKycWebWnd::OnAction KYCSubmit");
    GetParent()->PostMessage(WM_KYC_ACTION, KycSubmitted);
    return 1;
}

// Whatever address the page names, the user's key goes only to the declaration.
int CKycWebWnd::OnActionNavigate(const CString& json, const CString&)
{
    WriteProgramLog(LogInformation, "CKycWebWnd::OnAction KYCNavigate");
    auto call = ParseJson(json);
    if (!call)
        return 0;
    auto address = GetFirstParameter(*call);
    if (address.IsEmpty()) {
        WriteProgramLog(LogError, "CKycWebWnd::OnAction - KYCNavigate sUrl empty");
        return 1;
    }
    PrepareCookies(address);
    Load();
    return 1;
}

// Posted, so that the page's call doesn't wait for the user.
int CKycWebWnd::OnActionAlert(const CString& text, const CString&)
{
    WriteProgramLog(LogInformation, "CKycWebWnd::OnAction Alert");
    if (!m_alert) {
        m_alert = text;
        PostMessage(WM_KYC_ALERT);
    }
    return 1;
}

LRESULT CKycWebWnd::OnAlert(WPARAM, LPARAM)
{
    qoShowMessageStr(GetParent(), m_alert.value_or(""), MB_OK | MB_ICONWARNING);
    m_alert.reset();
    return 0;
}

int CKycWebWnd::OnActionNotify(const CString&, const CString&)
{
    return GetParent()->PostMessage(WM_KYC_TO_FRONT);
}

// ---- The dialog ----

IMPLEMENT_DYNAMIC(CKycWebDlg, CDialog)

BEGIN_MESSAGE_MAP(CKycWebDlg, CDialog)
ON_WM_SIZE()
ON_MESSAGE(WM_KYC_ACTION, OnWebAction)
ON_MESSAGE(WM_KYC_TO_FRONT, OnBringToFront)
END_MESSAGE_MAP()

CKycWebDlg::CKycWebDlg(KycRequest request, CWnd* parent)
    : CDialog(KycTemplate, parent)
    , m_request(std::move(request))
{
}

BOOL CKycWebDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    if (!m_page.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, {}, this, ChildId)) {
        EndDialog(IDCANCEL);
        return FALSE;
    }
    SetProgramIcon(*this);
    SetWindowText(GetString(ProgramTitleText));
    TakeTwoThirdsOfScreen();
    m_page.Init(m_request);
    return FALSE;
}

void CKycWebDlg::TakeTwoThirdsOfScreen()
{
    CRect place = CXTPDrawHelpers::GetWorkArea(this);
    place.DeflateRect(place.Width() / 6, place.Height() / 6);
    MoveWindow(place);
}

void CKycWebDlg::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    if (m_page.GetSafeHwnd() && type != SIZE_MINIMIZED && width && height)
        m_page.MoveWindow(0, 0, width, height);
}

LRESULT CKycWebDlg::OnWebAction(WPARAM action, LPARAM)
{
    if (action != KycSubmitted || std::exchange(m_isSigned, true))
        return 1;
    WriteProgramLog(LogInformation, "KycWebDlg::OnWebAction() --> PostMessage LoginDlg(WEBACTION)");
    qoShowMessageStr(this, GetString(SignedText), MB_OK | MB_ICONWARNING);
    EndDialog(IDOK);
    return 1;
}

LRESULT CKycWebDlg::OnBringToFront(WPARAM, LPARAM)
{
    TakeTwoThirdsOfScreen();
    SetForegroundWindow();
    BringWindowToTop();
    return 1;
}
