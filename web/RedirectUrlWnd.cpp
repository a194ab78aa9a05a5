#include "web/RedirectUrlWnd.h"

#include "platform/text/time.h"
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
    constexpr DWORD RetryMs = 10'000; // long after whoever asked has given up
    bool mayRetry = m_browser.HasFailed() && GetTickCount() - m_start > RetryMs;
    if (address.IsEmpty() || (address == m_address && !mayRetry))
        return;
    m_isLoaded = false;
    if (!m_browser.Navigate(address))
        return;
    m_address = address;
    m_start = GetTickCount();
}

bool CRedirectUrlWnd::IsOnItsWay() const
{
    constexpr DWORD LongestMs = 3000;
    return !m_isLoaded && !m_browser.HasFailed() && GetTickCount() - m_start < LongestMs;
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
