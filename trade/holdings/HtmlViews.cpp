/*
 * Shows pages that the broker supplies: the equity of a futures account, whose markup comes in the
 * answer to a command, and a page of orders or fills, which is opened by its address. The first
 * view leaves the account and the course of a query to CAccountView, and adds only the request and
 * the display. The second does without that base: it registers its window for notices, and loads
 * its page anew when the connection has changed or a requery arrives.
 */
#include "trade/holdings/HtmlViews.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeUtility.h"
#include "libs/program/Script.h"
#include "libs/text/StrUtil.h"
#include "libs/text/Texts.h"
#include "platform/xml/dom.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "shell/Messages.h"

// CDialog is named as the base because CAccountView declares no runtime class of its own.
IMPLEMENT_DYNCREATE(CModeViewFutOptPrivilege, CDialog)
IMPLEMENT_DYNCREATE(CModeViewHtmlDlg, CDialog)

BEGIN_MESSAGE_MAP(CModeViewHtmlDlg, CDialog)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_TRADE_REQUERY, OnRequery)
ON_MESSAGE(WM_PANE_RELOAD, OnRequery)
END_MESSAGE_MAP()

namespace {

enum : UINT { RegularText = 51453, AfterHoursText = 51454 };

constexpr UINT EquityTemplate = 396, WebTemplate = 11053;
constexpr UINT EquityPageId = 6934, WebPageId = 6938;
constexpr DWORD PageStyle = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN;

// Continues a query that the address already has, or else starts one. The encrypted values don't
// go out in the order in which they are returned: the third is c, the first d and the second e.
CString AddIdentity(const CString& address, CLoginSetting& login, bool isOfFills)
{
    CString first, second, third;
    auto& launch = login.LaunchedBy;
    CTradeUtility::EncryptWebMessage(login.UserID(), launch.value, launch.token, first, second, third);
    auto encode = [](const CString& value) { return CUrlEncoder::Encode(value); };
    return FormatText("%s%sa=%s&b=%s&c=%s&d=%s&e=%s&item=%d", address, address.Find('?') < 0 ? "?" : "&",
        encode(login.UserID()), encode(launch.value), encode(third), encode(first), encode(second), isOfFills ? 2 : 1);
}

}

CModeViewFutOptPrivilege::CModeViewFutOptPrivilege()
    : CAccountView(EquityTemplate)
{
}

CWnd& CModeViewFutOptPrivilege::CreateContent()
{
    m_periodBox.SubclassDlgItem(PeriodBox, this);
    // The order counts: MakeRequest takes index 0 for the regular period and any other for after
    // hours.
    for (auto text : { RegularText, AfterHoursText })
        m_periodBox.InsertString(-1, GetString(text));
    m_periodBox.SetCurSel(0);
    m_page.Create(nullptr, "", PageStyle, CRect(), this, EquityPageId);
    return m_page;
}

CComPtr<ITSRequest> CModeViewFutOptPrivilege::MakeRequest(ITSObject& service, bool)
{
    constexpr int EquityCommand = 8;
    CComPtr<ITSParam> parameters;
    GxPCreateTSParam(&parameters);
    parameters->values = { m_periodBox.GetCurSel() == 0 ? "8" : "H", "" };
    CComPtr<ITSRequest> request;
    GxPRequest_Command(&service, &request, oryx::Market::Futures, EquityCommand, parameters);
    return request;
}

void CModeViewFutOptPrivilege::ShowAnswer(ITSResult& result)
{
    XmlDocument answer;
    answer.LoadText(result.GetInfoXML());
    auto html = InUsersWords(answer.GetRoot().GetFirstChild("Data").GetText());
    if (html.Left(1) == "?")
        html = html.Mid(1);
    // The same statement isn't loaded again, so a repeated query leaves the page alone. After a
    // failure m_html has no value and differs from any text, even an empty one.
    if (std::exchange(m_html, html) != html)
        m_page.GetBrowser().ShowPage(html);
}

void CModeViewFutOptPrivilege::ShowFailure(const CString& text)
{
    // Without this, an answer equal to the one before the failure would not replace the failure
    // text.
    m_html.reset();
    m_page.SetHtmlText(text);
}

BOOL CModeViewHtmlDlg::CreateView(CWnd* parent, const Setup& setup)
{
    m_showsFills = setup.layout == LayoutWebFills;
    if (!Create(WebTemplate, parent) || !m_page.Create(nullptr, "", PageStyle, CRect(), this, WebPageId))
        return FALSE;
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    return TRUE;
}

void CModeViewHtmlDlg::OnDestroy()
{
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Remove(m_hWnd);
    CDialog::OnDestroy();
}

void CModeViewHtmlDlg::RefreshAfterTradeLogin()
{
    // Before the first ShowPage m_wasConnected has no value, which differs from both states, so
    // the first call loads the page.
    if (m_wasConnected != DealMgr()->IsConnected())
        ShowPage();
}

// The orders of a user who has left don't stay, even where the broker has no page for that.
void CModeViewHtmlDlg::ShowPage()
{
    using Config = CActReportConfig;
    m_wasConnected = DealMgr()->IsConnected();
    // Includes the test for a login setting, because AddIdentity dereferences it below.
    bool isSignedIn = *m_wasConnected && GetLoginSetting();
    CString address;
    if (auto* config = GetActReportConfig(DealMgr()->GetActServiceTSID()))
        config->GetExtraConfigValue(!isSignedIn ? Config::Logout
                : m_showsFills                  ? Config::MatchOrder
                                                : Config::QueryOrder,
            address);
    // With no address configured, a signed-in user gets an empty page and anyone else the text
    // that there is no login.
    if (address.IsEmpty())
        m_page.SetHtmlText(isSignedIn ? CString() : GetString(texts::NotLoggedIn));
    else
        m_page.SetHtmlUrl(isSignedIn ? AddIdentity(address, *GetLoginSetting(), m_showsFills) : address);
}

void CModeViewHtmlDlg::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    // A size message can arrive while the dialog is being created, before the page has a window.
    // An empty size is ignored, and the page keeps its last one.
    if (m_page.m_hWnd && width && height)
        m_page.MoveWindow(0, 0, width, height);
}

LRESULT CModeViewHtmlDlg::OnTradeAction(WPARAM action, LPARAM)
{
    if (static_cast<int>(action) == ActionConnectionChanged)
        RefreshAfterTradeLogin();
    return 1;
}

LRESULT CModeViewHtmlDlg::OnRequery(WPARAM sender, LPARAM)
{
    // Unlike RefreshAfterTradeLogin, this loads the page even if the connection is unchanged.
    // Larger sender values are ignored.
    if (sender <= 1)
        ShowPage();
    return 1;
}
