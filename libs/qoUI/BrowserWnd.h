#pragma once

#include "libs/qoUI/HtmlCtrl.h"

// A browser in a window of its own. It deletes itself when it is closed.
class CBrowserWnd : public CWnd, private CHtmlExternal {
public:
    // An empty caption is the program's title until the page has one.
    static BOOL Open(const char* address, const char* headers, const char* caption, const char* postData, bool isFresh);

protected:
    void PostNcDestroy() override { DeleteSelf(); }
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    CBrowserWnd() = default;
    void OnDocumentComplete(const CString& address) override;

    CQOHtmlCtrl m_browser;
    bool m_hasCaption = false;
};
