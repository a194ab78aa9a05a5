#include "libs/web/WebRequest.h"
#include "platform/web/webview.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "shell/MenuHandler.h"
#include "web/IEWrapper.h"

// Pages of the broker that ask for the login which the program knows already.

namespace {

struct LoginForm {
    const char* idField;
    const char* passwordField;
    const char* submit;
};

// As scripts read it: without the port that the scheme has anyway.
CString GetScriptOrigin(const CString& address)
{
    auto origin = GetOrigin(address);
    auto* usualPort = origin.Left(6) == "https:" ? ":443" : ":80";
    return origin.Std().ends_with(usualPort) ? origin.Left(origin.ReverseFind(':')) : origin;
}

// Another page may have come by the time it runs. No page can redefine what the first line reads.
CString MakeFillScript(const LoginForm& form, const CString& address, CLoginSetting& login)
{
    return "if (location.origin === " + QuoteForScript(GetScriptOrigin(address))
        + ") for (const form of [...document.forms]) {"
          "const fill = (name, value) => [...form.getElementsByTagName('input')].filter(input => input.name === name)"
          ".map(input => input.value = value).length;"
          "if (fill("
        + QuoteForScript(form.idField) + "," + QuoteForScript(login.UserID()) + ") + fill("
        + QuoteForScript(form.passwordField) + "," + QuoteForScript(login.Password()) + ") === 2) " + form.submit
        + "; }";
}

// Lives until the first page is there, or its window is closed.
class CFormFiller : public IIENotify {
public:
    static bool Start(const LoginForm& form, const CString& address)
    {
        auto* filler = new CFormFiller(form);
        filler->m_window.SetNotify(filler);
        if (filler->m_window.Open(address))
            return true;
        delete filler;
        return false;
    }

private:
    explicit CFormFiller(const LoginForm& form)
        : m_form(form)
    {
    }

    void OnDocumentComplete(IWebBrowser2* browser) override
    {
        auto address = browser->GetAddress(); // the one that was asked for may have led elsewhere
        if (auto* login = GetLoginSetting(); login && MayKnowLogin(address))
            browser->ExecScript(MakeFillScript(m_form, address, *login));
        delete this;
    }
    void OnQuit() override { delete this; }

    LoginForm m_form;
    CIEWrapper m_window;
};

bool FillForm(const LoginForm& form, CString address)
{
    return MayKnowLogin(address.TrimLeft('?')) && CFormFiller::Start(form, address);
}

}

class CMenuDayReportHandler : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CMenuDayReportHandler)
    bool Run(const CString& address, const CString&, int) override
    {
        return FillForm({ "CustId", "CustPwd", "document.form1.submit()" }, address);
    }
};
IMPLEMENT_DYNCREATE(CMenuDayReportHandler, CMenuCustomHandler)

class CMenuJNPFormFiller : public CMenuCustomHandler {
public:
    DECLARE_DYNCREATE(CMenuJNPFormFiller)
    bool Run(const CString& address, const CString&, int) override
    {
        return FillForm({ "_idno", "_passwd", "document.insert.submit()" }, address);
    }
};
IMPLEMENT_DYNCREATE(CMenuJNPFormFiller, CMenuCustomHandler)
