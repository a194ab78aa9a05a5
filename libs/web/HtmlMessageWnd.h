#pragma once

#include "libs/web/HtmlCtrl.h"

// A browser inside a dialog that shows a message or a page.
class CHtmlMessageWnd : public CWnd {
public:
    DECLARE_DYNCREATE(CHtmlMessageWnd)

    void SetHtmlText(const char* text); // HTML or plain
    void SetHtmlUrl(const char* address, const char* headers = "");
    void SetScroll(int scroll) { m_browser.SetScroll(scroll); }
    CQOHtmlCtrl& GetBrowser() { return m_browser; }

protected:
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    CQOHtmlCtrl m_browser;
};
