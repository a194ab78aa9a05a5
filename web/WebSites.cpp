/*
 * Names the firm's servers as session hosts and provides the window that holds the page map. Trust
 * runs at the start and at each change of the login state, and reads the hub and the settings anew
 * each time. Servers without a name are skipped.
 */
#include "web/WebSites.h"

#include "libs/web/WebRequest.h"
#include "platform/file/ini.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "web/WebAddress.h"

REGISTER_FEATURE(CWebSites)
REGISTER_FEATURE(CPageValues)

namespace {

constexpr const char* PageMapAddress
    = "http://[ZOLT.HTMLSERVER]/z/xz/pagemapjsonwv.xfqhtm?App=%s&sFilter=%s&sFeatures=%s";

}

bool CWebSites::Init()
{
    Trust();
    return true;
}

void CWebSites::Trust()
{
    auto* hub = GetSymbolHub();
    for (auto& server : { hub ? hub->GetHtmlServer() : CString(), GetSiteSetting("HtmlServer"), GetPartnerServer() }) {
        if (!server.IsEmpty())
            AddSessionHost(GetSiteAddress(server));
    }
    if (auto broker = GetSiteSetting("TradeServer"); !broker.IsEmpty())
        AddSessionHost(broker);
}

CString CWebSites::GetPartnerServer()
{
    return GetSiteSetting("PartnerServer");
}

CRedirectUrlWnd& CWebSites::GetPageMap()
{
    auto& values = AppValues();
    if (m_pageMap.GetSafeHwnd() || m_pageMap.Create(*ManagerWnd())) {
        // Macros are replaced before the values go in, so the values are escaped but not searched
        // for macros.
        m_pageMap.Navigate(FillAddressTemplate(values.ReplaceUrlMacros(PageMapAddress),
            { values.Identity().id, values.GetUserMacroValue("DATASET"), values.GetFeatures() }));
    }
    return m_pageMap;
}
