#pragma once

#include "libs/web/HtmlExternal.h"
#include "libs/web/PageNotices.h"
#include "platform/afx.h"
#include "platform/backend/printer.h"

#include <span>

struct CCreateContext;

// Sent to the control: measure document and scroll bars again.
constexpr UINT WM_HTML_RELAYOUT = WM_USER + 0x12d;
// Sent to the parent. Texts are valid during the call.
constexpr UINT WM_HTML_ACTIVATED = WM_USER + 0x12e; // clicked or focused
constexpr UINT WM_HTML_OPENOUTSIDE = WM_USER + 0x131; // wParam: address
constexpr UINT WM_HTML_TITLE = WM_USER + 0x132; // wParam: const char*
constexpr UINT WM_HTML_STATUS = WM_USER + 0x133; // wParam: const char*, the link under the pointer
constexpr UINT WM_HTML_QUIT = WM_USER + 0x134; // the page wants its window closed

class PlainHtmlView;
class WebView;

class IWebBrowser2 {
public:
    virtual ~IWebBrowser2() = default;
    virtual BOOL Navigate2(const char* address) = 0;
    virtual void Stop() = 0;
    virtual void Refresh() = 0;
    virtual void Quit() = 0;
    virtual void ExecScript(const CString& script) = 0;
    virtual CString GetHtmlDocContent() = 0;
    virtual CString GetAddress() const = 0; // of the page that is shown now; empty for a text
};

// The embedded browser. Addresses are shown by the web engine; texts, which mostly come from feeds, by a plain view
// without scripts. Only frames of session hosts (libs/web/WebRequest.h) can call the program.
class CQOHtmlCtrl : public CWnd, public IWebBrowser2 {
public:
    DECLARE_DYNCREATE(CQOHtmlCtrl)

    CQOHtmlCtrl();
    ~CQOHtmlCtrl() override;

    using CWnd::Create;
    BOOL Create(
        const RECT& rect, CWnd* parent, UINT id, int options, int colorStyle, DWORD style, CCreateContext* = nullptr);

    // Gets events and the page's calls; null: nobody.
    void SetHtmlExternal(CHtmlExternal* external) { m_external = external; }

    BOOL Navigate(const char* address, int flags = 0, const char* target = nullptr, const char* headers = nullptr,
        const char* postData = nullptr);
    BOOL Navigate2(const char* address) override { return Navigate(address); }
    // With the address of a session host as its base, the text is a page of that host in the engine.
    void SetHTML(const char* text, const char* baseAddress = nullptr);
    // As the engine lays it out, but of no site: it can call nothing.
    void ShowPage(const char* html);
    // For all later pages of session hosts. Those given to Navigate reach the site of its address, and no other.
    void SetHeader(const char* headers) { m_headers = headers; }
    void SetUseCookies(BOOL use) { m_usesCookies = use; }
    // The page's global function of that name. `result` stays untouched when there is none.
    void FireEvent(const char* name, const std::vector<CString>& arguments, CString& result);
    // The same without waiting for the page.
    void PostEvent(const char* name, const std::vector<CString>& arguments = {});
    void ExecScript(const CString& script) override;
    void Stop() override;
    void Refresh() override;
    void Quit() override { TellParent(WM_HTML_QUIT); }

    void Copy();
    BOOL IsSelectedNow() const;
    void SetFocusToDocument();
    void SetNoFocus(BOOL noFocus) { m_takesFocus = !noFocus; }

    void MoveScrollBar(); // to the top
    void SetScroll(int showsBars);
    bool IsScrollShown() const { return m_showsScrollBars; }
    void SetScrollBarColor(int colorStyle);
    void ResizeControl(int width, int height);

    CString GetHtmlDocContent() override; // its text
    CString GetAddress() const override;
    bool IsBeingLeft() const; // the page that is shown: another one is on its way
    bool HasFailed() const; // it says so in place of the page
    BOOL GetHtmltagContent(const char* tag, CString& text);
    int GetHtmlDocHeight() const { return GetDocumentSize().cy; }

    void Printing(CDC* dc, int scale = 1);
    // "&b", "&p", "&P", "&d" and "&t" stand for a gap, the page, the pages, date and time.
    BOOL IEDefaultPrint(const char* header, const char* footer) { return PrintPages({}, header, footer); }
    BOOL IEDefaultPrintPreview(const char* header, const char* footer); // as the pages of a PDF file
    BOOL PrintPages(const PrinterSettings& printer, const char* header = "", const char* footer = "");

    void Set3DBorder(BOOL border);
    void Remove3DBorder() { Set3DBorder(FALSE); }
    void SetNoticeParent(BOOL notice) { m_tellsParent = notice; }
    void SetbHandleLink(BOOL handle) { m_opensLinks = !handle; }
    int m_options = 0;

protected:
    void PostNcDestroy() override;
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* old);
    BOOL OnEraseBkgnd(CDC* dc);
    LRESULT OnRelayout(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    void OnComplete(const CString& address);
    void OnLink(const CString& address);
    void OnActivated();
    bool AllowNavigation(
        const CString& address, int flags, const char* target, const char* headers, const char* postData);
    void TellParent(UINT message, const CString& text = {});
    CString GetHeadersFor(const CString& address) const;
    WebView& UseEngine();
    void ShowText(const CString& html, const CString& address);
    CWnd* GetView() const;
    CSize GetDocumentSize() const;

    std::unique_ptr<PlainHtmlView> m_text;
    std::unique_ptr<WebView> m_page; // while a page is shown
    PageNotices m_notices { *this };
    CHtmlExternal* m_external = nullptr;
    CString m_requestOrigin;
    CString m_requestHeaders; // lines of "Name: value\r\n"
    CString m_headers;
    CString m_shownAddress;
    int m_colorStyle = 0;
    bool m_usesCookies = true;
    bool m_showsScrollBars = true;
    bool m_takesFocus = true;
    bool m_tellsParent = false;
    bool m_opensLinks = true;
};
