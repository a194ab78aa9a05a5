#include "web/RedirectUrlWnd.h"

#include "shell/AppValues.h"

BOOL CRedirectUrlWnd::Create(CWnd& parent)
{
    constexpr UINT WindowId = 9470, BrowserId = 9471;
    m_browser.SetHtmlExternal(this);
    return CWnd::Create(nullptr, "", WS_CHILD, {}, &parent, WindowId)
        && m_browser.Create({}, this, BrowserId, 3, 0, WS_CHILD);
}

void CRedirectUrlWnd::Navigate(const CString& address)
{
    if (address.IsEmpty() || address == m_address)
        return;
    m_isLoaded = false;
    if (m_browser.Navigate(address))
        m_address = address;
}

CString CRedirectUrlWnd::Ask(const char* function, CString text, const std::vector<CString>& arguments)
{
    if (m_isLoaded)
        m_browser.FireEvent(function, arguments, text);
    return text;
}

void CRedirectUrlWnd::GetAppValue(const CString& name, const CString&, const CString&, CString& value)
{
    value = name == "APPVERSION" ? AppValues().GetAppInfo(name)
        : name == "FEATURES"     ? AppValues().GetFeatures(true)
                                 : AppValues().GetUserMacroValue(name);
}
