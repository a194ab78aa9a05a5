#pragma once

#include "web/IEWrapper.h"

// How a broker's login page names what it asks for.
struct LoginFormNames {
    const char* id;
    const char* password;
    const char* submit; // the script that sends the form
};

// Fills the fields of every form of a page of `origin` (as GetOrigin has it), and sends those that have both. A page of
// any other site sees nothing.
CString MakeFillScript(
    const LoginFormNames& names, const CString& origin, const CString& userId, const CString& password);

// Opens a page and signs the user in there, once. It deletes itself.
class LoginFormFiller : private IIENotify {
public:
    // False: nobody is logged in, or the site isn't one that may know him.
    static bool Open(const CString& address, const LoginFormNames& names);

private:
    explicit LoginFormFiller(CString script)
        : m_script(std::move(script))
    {
    }
    void OnDocumentComplete(IWebBrowser2* browser) override;
    void OnQuit() override { delete this; }

    CString m_script;
    CIEWrapper m_browser;
};
