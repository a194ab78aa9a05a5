#include "trade/views/MenuActions.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeUtility.h"
#include "libs/web/BrowserWnd.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "trade/views/ClientPages.h"

namespace {

constexpr int PurchaseItem = 7001, FirstCertificateItem = 7005, LastCertificateItem = 7006;

// Of the frame in which the user is; empty while nobody is signed in to trade.
CString FindClient()
{
    auto* frame = GetFrameMgr() ? GetFrameMgr()->GetActiveMainFrame() : nullptr;
    return DealMgr()->IsConnected() ? FindClientOf(frame) : CString();
}

CString GetViewSetting(int id, int kind)
{
    auto* config = GetActReportConfig(DealMgr()->GetActServiceTSID());
    return config ? config->GetViewSettingText(id, kind) : CString();
}

CString Bare(CString parameter)
{
    return parameter.TrimLeft('?');
}

// The broker's sites know the client, by this login or an earlier one.
bool Browse(const CString& address, const WebLogin& login = {})
{
    bool isFresh = !login.body.IsEmpty();
    auto* window = address.IsEmpty() ? nullptr : CBrowserWnd::Open(address, login.headers, "", login.body, isFresh);
    auto* pages = FindFrameMgrFeature<CClientPages>();
    if (auto client = FindClient(); window && pages && !client.IsEmpty())
        pages->Add(*window, client);
    return window != nullptr;
}

bool BrowseAsUser(const CString& address, WebProof proof)
{
    auto login = MayKnowLogin(address) ? MakeWebLogin(proof) : std::nullopt;
    return login && Browse(address, *login);
}

// The check numbers are those that the broker's site computes.
CString MakePurchaseData(const CString& account, CTime now)
{
    int sum = now.GetMonth() + now.GetDay() + now.GetMinute() + now.GetSecond(), weight = 1;
    for (auto last = account.Right(4); char digit : last.Std())
        sum += (digit - '0') * weight++;
    return CString(FormatText("%s%d", account, sum));
}

CString MakeCertificateData(const CString& account, CTime now)
{
    constexpr unsigned long long Modulus = 1'000'003;
    return std::to_string(
        (strtoull(now.Format("%Y%m%d"), nullptr, 10) + strtoull(account.Mid(1), nullptr, 10)) % Modulus);
}

}

CString GetServiceAddress(int id)
{
    return GetViewSetting(id, IActReportConfig::ViewText);
}

CString GetServiceHandler(int id)
{
    return GetViewSetting(id, IActReportConfig::ViewParam);
}

std::optional<WebLogin> MakeWebLogin(WebProof proof, const CString& symbol)
{
    CString headers;
    auto body
        = DealMgr()->IsConnected() ? BuildEncryptedPwdParam(headers, FindClient(), {}, symbol, proof) : std::nullopt;
    if (!body)
        return {};
    return WebLogin { headers, *body };
}

CString ExpandAccountMacros(const CString& address)
{
    auto& accounts = DealMgr()->GetLogins().GetAccounts();
    auto account = std::ranges::find_if(accounts, [client = FindClient()](auto& one) { return client == one.uid; });
    CString expanded;
    return account != accounts.end() && CUrlReplace::UrlReplace(*account, address, expanded) ? expanded : address;
}

std::optional<CString> BuildSignedUrl(const CString& format, int item, const CString& account, CTime now)
{
    if (account.IsEmpty() || (item != PurchaseItem && item != FirstCertificateItem && item != LastCertificateItem))
        return {};
    auto data = item == PurchaseItem ? MakePurchaseData(account, now) : MakeCertificateData(account, now);
    // The format comes from outside, and has escapes of its own: it is never given to a formatter.
    CString address, rest = format;
    for (auto& value : { account, now.Format("%Y%m%d"), now.Format("%H%M%S"), CUrlReplace::EncryptMD5(data) }) {
        if (int at = rest.Find("%s"); at >= 0) {
            address += rest.Left(at) + value;
            rest = rest.Mid(at + 2);
        }
    }
    return address + rest;
}

// ---- The handlers -------------------------------------------------------------------------------------------------

class CHideMenuOpenIE : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CHideMenuOpenIE)
    bool Run(const CString& address, const CString&, int) override { return Browse(Bare(address)); }
};
IMPLEMENT_DYNCREATE(CHideMenuOpenIE, CMenuCustomHandler)

class CMenuQRVCustomHandler : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CMenuQRVCustomHandler)
    bool Run(const CString& address, const CString&, int) override
    {
        return Browse(ExpandAccountMacros(Bare(address)));
    }
};
IMPLEMENT_DYNCREATE(CMenuQRVCustomHandler, CMenuCustomHandler)

class CMenuCAHandler : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CMenuCAHandler)
    bool Run(const CString& format, const CString&, int item) override
    {
        auto now = CTradeUtility::GetBrokerTime();
        auto address = BuildSignedUrl(Bare(format), item, FindClient(), now);
        return Browse(address.value_or(Bare(format)));
    }
};
IMPLEMENT_DYNCREATE(CMenuCAHandler, CMenuCustomHandler)

class CMenuPurchaseHandler : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CMenuPurchaseHandler)
    bool CanRun(const CString&) const override { return DealMgr()->IsConnected(); }
    bool Run(const CString& address, const CString&, int) override
    {
        return BrowseAsUser(Bare(address), WebProof::Password);
    }
};
IMPLEMENT_DYNCREATE(CMenuPurchaseHandler, CMenuCustomHandler)

class CTrustIE : public CMenuPurchaseHandler {
public:
    DECLARE_DYNCREATE(CTrustIE)
    bool Run(const CString& address, const CString&, int) override
    {
        return BrowseAsUser(Bare(address), WebProof::UserId);
    }
};
IMPLEMENT_DYNCREATE(CTrustIE, CMenuPurchaseHandler)

// A trust page by its address, or by the number under which the service has it. The site knows the user since his
// login.
class CMenuOryxTrustCustomHandler : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CMenuOryxTrustCustomHandler)
    bool CanRun(const CString&) const override { return DealMgr()->IsConnected(); }
    bool Run(const CString& page, const CString&, int) override
    {
        int number = atoi(Bare(page));
        return Browse(number ? GetServiceAddress(number) : Bare(page));
    }
};
IMPLEMENT_DYNCREATE(CMenuOryxTrustCustomHandler, CMenuCustomHandler)

// "Main=<command>" for the main frame, "Frame=<command>" for the frame manager.
class CMenuPostCmdToCustomHandler : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CMenuPostCmdToCustomHandler)

    bool CanRun(const CString& parameter) const override
    {
        auto [window, command] = FindTarget(parameter);
        return window && IsCommandEnabled(*window, command);
    }

    bool Run(const CString& parameter, const CString&, int) override
    {
        auto [window, command] = FindTarget(parameter);
        return window && window->PostMessage(WM_COMMAND, command);
    }

private:
    static std::pair<CWnd*, UINT> FindTarget(const CString& parameter)
    {
        auto text = Bare(parameter);
        int mark = text.Find('=');
        auto command = static_cast<UINT>(atoi(text.Mid(mark + 1)));
        auto* manager = GetFrameMgr();
        if (mark <= 0 || !command || !manager)
            return {};
        if (auto* frame = manager->GetActiveMainFrame(); frame && text.Left(mark).CompareNoCase("Main") == 0)
            return { frame->GetWnd(), command };
        return { text.Left(mark).CompareNoCase("Frame") == 0 ? manager->GetWnd() : nullptr, command };
    }
};
IMPLEMENT_DYNCREATE(CMenuPostCmdToCustomHandler, CMenuCustomHandler)
