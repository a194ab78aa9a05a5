#pragma once

#include "libs/web/HtmlCtrl.h"

// Hidden. Holds the site's page map, whose scripts turn the keys of an address into the address of its page.
class CRedirectUrlWnd : public CWnd, private CHtmlExternal {
public:
    using CWnd::Create;
    BOOL Create(CWnd& parent);

    void Navigate(const CString& address); // unless it is there already
    bool IsOnItsWay() const; // it may still answer, soon
    // The text as it is given while the page isn't loaded, or lacks the function.
    CString GetPageJSON(const CString& text, const std::vector<CString>& keys)
    {
        return Ask("getPageJSON", text, keys);
    }
    CString GetPageUrl(const CString& text, const std::vector<CString>& keys) { return Ask("getPageUrl", text, keys); }
    CString CheckModule(const CString& name) { return Ask("CheckModule", {}, { name }); }

private:
    CString Ask(const char* function, CString text, const std::vector<CString>& arguments);
    void GetAppValue(const CString& name, const CString&, const CString&, CString& value) override;
    void OnDocumentComplete(const CString&) override { m_isLoaded = true; }

    CQOHtmlCtrl m_browser;
    CString m_address;
    DWORD m_start = 0; // of its load
    bool m_isLoaded = false;
};
