#include "trade/frame/HtmlPaneWnd.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeMessages.h"
#include "libs/orders/TradeUtility.h"
#include "libs/program/Unasked.h"
#include "libs/text/StrUtil.h"
#include "libs/text/Texts.h"
#include "services/accounts/TradeSvcAccount.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT PageId = 11051;
constexpr UINT OrderDoesNotFitText = 45199;

CString GetConfiguredPage(IActReportConfig::Action action)
{
    CString address;
    if (auto* config = GetActReportConfig(DealMgr()->GetActServiceTSID()))
        config->GetExtraConfigValue(action, address);
    return address;
}

// Two decimals, or as many as it has.
CString FormatPrice(double price)
{
    CString text = FormatText("%.6f", price);
    return text.Left(std::max(text.Find('.') + 3, CString(text).TrimRight("0").GetLength()));
}

}

CString MakeWebTradeAddress(const CString& page, const WebTradeCredentials& credentials, const COrder* order)
{
    auto address = page + (page.Find('?') < 0 ? "?a=" : "&a=") + CUrlEncoder::Encode(credentials.userId)
        + "&b=" + CUrlEncoder::Encode(credentials.launchValue) + "&c=" + credentials.stamp
        + "&d=" + credentials.sealedUser + "&e=" + credentials.sealedLaunch;
    if (!order)
        return address;
    return address + "&f=" + CUrlEncoder::Encode(order->symbol.SpanExcluding(".")) + (order->IsBuy() ? "&g=B" : "&g=S")
        + "&h=0&i=" + FormatPrice(order->price);
}

bool FitsWebTrade(const COrder& order, const CString& client)
{
    bool isOfAnother = !order.userId.IsEmpty() && order.userId != client;
    bool isCash = order.orderType == GX_OT_CASH || order.orderType == GX_OT_NONE;
    return order.market != GX_DEAL_OVERSEAS && !order.HasTwoLegs() && !order.IsInShares() && isCash && !isOfAnother;
}

BEGIN_MESSAGE_MAP(CHtmlPaneWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_MESSAGE(WM_TRADE_REQUERY, OnRequery)
END_MESSAGE_MAP()

int CHtmlPaneWnd::OnCreate(const CREATESTRUCT*)
{
    if (!m_page.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), this, PageId))
        return -1;
    m_page.SetScroll(0);
    m_page.SetHtmlText(GetString(texts::NotLoggedIn));
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    return 0;
}

void CHtmlPaneWnd::OnDestroy()
{
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    CWnd::OnDestroy();
}

// Only a renewed login needs the page anew. Other queries must leave a form that is being filled in.
LRESULT CHtmlPaneWnd::OnRequery(WPARAM asker, LPARAM)
{
    if (!asker && m_isTrading && GetLoginSetting()->LaunchedBy.token != m_launchToken)
        LoadTradePage();
    return 1;
}

bool CHtmlPaneWnd::PutOrder(const COrder* order)
{
    auto page = GetConfiguredPage(IActReportConfig::TradeBar);
    auto* login = GetLoginSetting();
    if (page.IsEmpty() || !login)
        return false;
    if (auto* users = GetActiveSvcAccount(); order && !FitsWebTrade(*order, users ? users->UID() : CString())) {
        ShowUnasked(this, GetString(OrderDoesNotFitText), MB_OK | MB_ICONWARNING);
        return false;
    }
    WebTradeCredentials credentials { login->UserID(), login->LaunchedBy.value };
    if (order)
        WriteProgramLog(LogInformation, "WebTrade: %s", MakeWebTradeAddress(page, { login->UserID() }, order));
    CTradeUtility::EncryptWebMessage(credentials.userId, credentials.launchValue, login->LaunchedBy.token,
        credentials.sealedUser, credentials.sealedLaunch, credentials.stamp);
    m_launchToken = login->LaunchedBy.token;
    m_page.SetHtmlUrl(MakeWebTradeAddress(page, credentials, order));
    return m_isTrading = true;
}

void CHtmlPaneWnd::ShowLoggedOut()
{
    m_isTrading = false;
    if (auto page = GetConfiguredPage(IActReportConfig::Logout); !page.IsEmpty())
        m_page.SetHtmlUrl(page);
    else
        m_page.SetHtmlText(GetString(texts::NotLoggedIn));
}
