/*
 * Opens web addresses in the desktop's browser, directly or by way of a small local page.
 * ShowInDesktopBrowser sends session-host addresses with a query through the page, so that they
 * don't appear in the browser's start arguments. The page belongs to a hidden child window, whose
 * end removes the file.
 */
#include "shell/DesktopBrowser.h"

#include "libs/program/DefaultBrowser.h"
#include "libs/web/WebRequest.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/sys/shell.h"
#include "platform/web/webview.h"

namespace {

// Goes when the browser has had its time to read it, or with its parent.
class LeadingPage : public CWnd {
public:
    static bool Show(CWnd* parent, const CString& address)
    {
        auto* page = new LeadingPage;
        if (!page->Create(nullptr, "", WS_CHILD, CRect(), parent, 0)) {
            delete page;
            return false;
        }
        constexpr UINT ReadingMs = 60'000;
        page->SetTimer(1, ReadingMs);
        auto file = page->m_folder + "/open.html";
        // An empty folder name means that none could be created. On a failure here the window
        // isn't deleted at once; its timer or its parent ends it.
        return !page->m_folder.IsEmpty()
            && WriteWholeFile(file,
                "<!DOCTYPE html><meta charset=utf-8><meta name=referrer content=no-referrer><script>location.replace("
                    + QuoteForScript(address) + ")</script>")
            && ShellExecute("open", file);
    }

private:
    ~LeadingPage() override
    {
        if (!m_folder.IsEmpty())
            DeleteFolder(m_folder);
    }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // DestroyWindow leads to PostNcDestroy, which deletes the object, and the destructor then
        // removes the folder.
        return message == WM_TIMER ? DestroyWindow() : CWnd::WindowProc(message, wParam, lParam);
    }

    void PostNcDestroy() override { delete this; }

    CString m_folder = CreatePrivateFolder();
};

}

void ShowInDesktopBrowser(CWnd* parent, const CString& address)
{
    // An address of the firm's may hold the user's key.
    if (IsSessionHost(address) && address.Find('?') >= 0)
        ShowTokenInDesktopBrowser(parent, address);
    else
        CDefaultBrowserUtil::OpenOrTell(parent, address);
}

void ShowTokenInDesktopBrowser(CWnd* parent, const CString& address)
{
    if (GetOrigin(address).IsEmpty() || !LeadingPage::Show(parent, address))
        CDefaultBrowserUtil::TellNoBrowser(parent);
}
