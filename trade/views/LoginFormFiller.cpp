#include "trade/views/LoginFormFiller.h"

#include "libs/qoTrade/DealMgr.h"
#include "libs/qoUtil/WebRequest.h"
#include "platform/web/webview.h"
#include "services/accounts/TradeSvcAccount.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "shell/MenuHandler.h"

CString MakeFillScript(
    const LoginFormNames& names, const CString& origin, const CString& userId, const CString& password)
{
    constexpr auto script = R"js((() => {
    const port = location.port || (location.protocol == 'https:' ? 443 : 80);
    if (location.protocol + '//' + location.hostname + ':' + port != %s)
        return;
    const values = { %s: %s, %s: %s };
    for (const form of document.forms) {
        const fields = [...form.elements].filter(field => field.tagName == 'INPUT' && Object.hasOwn(values, field.name));
        for (const field of fields)
            field.value = values[field.name];
        if (fields.length == 2)
            %s;
    }
})())js";
    return FormatText(script, QuoteForScript(origin), QuoteForScript(names.id), QuoteForScript(userId),
        QuoteForScript(names.password), QuoteForScript(password), names.submit);
}

bool LoginFormFiller::Open(const CString& address, const LoginFormNames& names)
{
    auto* users = DealMgr()->IsConnected() ? GetActiveSvcAccount() : nullptr;
    if (!users || !IsSessionHost(address) || !IsSafeAddress(address))
        return false;
    auto password
        = GetMgrGx2()->GetPassword(GetMgrGx2()->FindTradeServiceIndex(DealMgr()->GetActServiceTSID()), users->UID());
    auto* filler = new LoginFormFiller(MakeFillScript(names, GetOrigin(address), users->UID(), password));
    filler->m_browser.SetNotify(filler);
    if (filler->m_browser.Open(address))
        return true;
    delete filler;
    return false;
}

void LoginFormFiller::OnDocumentComplete(IWebBrowser2* browser)
{
    browser->ExecScript(m_script);
    delete this;
}

class CMenuDayReportHandler : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CMenuDayReportHandler)
    bool CanRun(const CString&) const override { return DealMgr()->IsConnected(); }
    bool Run(const CString& address, const CString&, int) override
    {
        return LoginFormFiller::Open(
            CString(address).TrimLeft('?'), { "CustId", "CustPwd", "document.form1.submit()" });
    }
};
IMPLEMENT_DYNCREATE(CMenuDayReportHandler, CMenuCustomHandler)

class CMenuJNPFormFiller : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CMenuJNPFormFiller)
    bool CanRun(const CString&) const override { return DealMgr()->IsConnected(); }
    bool Run(const CString& address, const CString&, int) override
    {
        return LoginFormFiller::Open(
            CString(address).TrimLeft('?'), { "_idno", "_passwd", "document.insert.submit()" });
    }
};
IMPLEMENT_DYNCREATE(CMenuJNPFormFiller, CMenuCustomHandler)
