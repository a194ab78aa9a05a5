#pragma once

#include "libs/program/CloseKey.h"
#include "libs/web/HtmlCtrl.h"

// A browser in a window of its own. It deletes itself when it is closed.
class CBrowserWnd : public CWnd, private CHtmlExternal {
public:
    // An empty caption is the program's title until the page has one.
    static CBrowserWnd* Open(
        const char* address, const char* headers, const char* caption, const char* postData, bool isFresh);
    static CBrowserWnd* Show(const char* caption, bool isFresh); // without a page yet; both: null when it fails

    CQOHtmlCtrl& GetBrowser() { return m_browser; }

    std::function<void()> onLoaded;
    std::function<void()> onClosed;

protected:
    BOOL PreTranslateMessage(MSG* message) override
    {
        return CWnd::PreTranslateMessage(message) || CloseByEscape(*this, *message);
    }
    void PostNcDestroy() override;
    LRESULT OnQuit(WPARAM, LPARAM) { return PostMessage(WM_CLOSE); }
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    CBrowserWnd() = default;
    void OnDocumentComplete(const CString& address) override;

    CQOHtmlCtrl m_browser;
    bool m_hasCaption = false;
};
