/*
 * Opens an address in a browser window, with the trade service filled in first because the request
 * headers are built from the finished address.
 */
#include "shell/ServicePage.h"

#include "libs/text/Texts.h"
#include "libs/web/QocUtil.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"

void OpenServicePage(CString address)
{
    auto* trade = GetMgrGx2();
    // Without a trade service the mark is just removed.
    address.Replace("@TSID", trade && trade->GetTradeServiceCount() > 0 ? trade->GetTSID(0) : CString());
    CString headers;
    AppValues().BuildWebRequestHeaders(address, headers); // none for other sites
    CQocUtil::IEBrowser(address, headers, GetString(texts::UserService));
}
