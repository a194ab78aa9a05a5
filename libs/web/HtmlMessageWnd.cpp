/*
 * Fills a child window with one browser control, created along with the window and resized with
 * it, and turns plain text into HTML before showing it.
 */
#include "libs/web/HtmlMessageWnd.h"

#include "libs/web/HtmlText.h"

IMPLEMENT_DYNCREATE(CHtmlMessageWnd, CWnd)

BEGIN_MESSAGE_MAP(CHtmlMessageWnd, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
END_MESSAGE_MAP()

int CHtmlMessageWnd::OnCreate(const CREATESTRUCT* create)
{
    constexpr int White = 2;
    return CWnd::OnCreate(create) == -1 || !m_browser.Create({}, this, 1, 3, White, WS_CHILD | WS_VISIBLE) ? -1 : 0;
}

void CHtmlMessageWnd::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // WM_SIZE can arrive while the browser has no window yet.
    if (m_browser.GetSafeHwnd())
        m_browser.MoveWindow(0, 0, width, height);
}

void CHtmlMessageWnd::SetHtmlText(const char* text)
{
    CString html = text;
    if (!HasTags(html)) {
        // The ampersand goes first: later it would turn "&lt;" into "&amp;lt;".
        html.Replace("&", "&amp;");
        html.Replace("<", "&lt;");
        html.Replace("\r\n", "<br>");
        html.Replace("\n", "<br>");
    }
    m_browser.SetHTML(html);
}

void CHtmlMessageWnd::SetHtmlUrl(const char* address, const char* headers)
{
    m_browser.Navigate(address, 0, nullptr, headers);
}
