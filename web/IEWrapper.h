#pragma once

#include "libs/web/BrowserWnd.h"

class IIENotify {
public:
    virtual ~IIENotify() = default;
    virtual void OnDocumentComplete(IWebBrowser2* browser) = 0; // the top-level one
    virtual void OnQuit() = 0; // the user or the page has closed the window
};

// A page of the broker in a window of its own, for a client that fills in its form. The window may outlive it.
class CIEWrapper {
public:
    CIEWrapper() = default;
    ~CIEWrapper() { Close(false); }
    CIEWrapper(const CIEWrapper&) = delete;
    CIEWrapper& operator=(const CIEWrapper&) = delete;

    void SetNotify(IIENotify* client) { m_client = client; }
    bool Open(const CString& address);
    void Close(bool quits); // the client hears nothing more

private:
    CBrowserWnd* m_window = nullptr;
    IIENotify* m_client = nullptr;
};
