/*
 * Puts a browser control into a top-level window and lets the window follow its page. Show creates
 * the window, then the control, and then connects the two; Open navigates after that. Once shown,
 * the window owns itself: its end, by the user or by the page's quit message, runs through
 * PostNcDestroy, which calls onClosed and deletes the object.
 */
#include "libs/web/BrowserWnd.h"

#include "libs/text/StrUtil.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/adapt.h"
#include "platform/win/scheme.h"

BEGIN_MESSAGE_MAP(CBrowserWnd, CWnd)
ON_WM_SIZE()
ON_MESSAGE(WM_HTML_QUIT, OnQuit)
END_MESSAGE_MAP()

CBrowserWnd* CBrowserWnd::Open(
    const char* address, const char* headers, const char* caption, const char* postData, bool isFresh)
{
    auto* window = Show(caption, isFresh);
    return window && window->m_browser.Navigate(address, 0, nullptr, headers, postData) ? window : nullptr;
}

CBrowserWnd* CBrowserWnd::Show(const char* caption, bool isFresh)
{
    constexpr CSize Usual { 1000, 720 };
    // The usual size shrinks to the work area: a room of 1920 by 680 gives a window of 1000 by
    // 680.
    auto room = CXTPDrawHelpers::GetWorkArea(CRect({}, Usual)).Size();
    CRect place({}, CSize(std::min(Usual.cx, room.cx), std::min(Usual.cy, room.cy)));
    auto* window = new CBrowserWnd;
    window->m_hasCaption = caption && *caption;
    CString title = window->m_hasCaption ? CString(caption) : CStrUtil::LoadResourceString(AFX_IDS_APP_TITLE);
    if (!window->CreateEx(0, nullptr, title, WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, place, nullptr, 0)) {
        delete window;
        return nullptr;
    }
    if (!window->m_browser.Create(
            {}, window, 1, 3, static_cast<int>(GetWindowScheme(*window)), WS_CHILD | WS_VISIBLE)) {
        // The window exists by now, so destroying it also deletes the object through
        // PostNcDestroy.
        window->DestroyWindow();
        return nullptr;
    }
    CRect client;
    window->GetClientRect(&client);
    window->m_browser.MoveWindow(client);
    window->m_browser.SetUseCookies(!isFresh);
    window->m_browser.SetHtmlExternal(window);
    window->CenterWindow();
    window->ShowWindow(SW_SHOW);
    return window;
}

void CBrowserWnd::PostNcDestroy()
{
    // The callback is moved out first, so it runs once, and while the object still exists.
    if (auto tell = std::exchange(onClosed, nullptr))
        tell();
    DeleteSelf();
}

void CBrowserWnd::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // The first size message comes while the window is being created, before it has a browser.
    if (m_browser.GetSafeHwnd())
        m_browser.MoveWindow(0, 0, width, height);
}

void CBrowserWnd::OnDocumentComplete(const CString&)
{
    // The page doesn't ask for the terminal's colors, as those in cells do.
    m_browser.SetScrollBarColor(static_cast<int>(ColorScheme::Light));
    CString title;
    if (!m_hasCaption && m_browser.GetHtmltagContent("title", title))
        SetWindowText(title);
    // Called last and through a copy, since the callback may replace onLoaded or close the window.
    if (auto tell = onLoaded)
        tell();
}
