#pragma once

#include "libs/qoUI/HtmlExternal.h"
#include "platform/afx.h"

#include <span>

struct CCreateContext;

// Sent to the control: measure document and scroll bars again.
constexpr UINT WM_HTML_RELAYOUT = WM_USER + 0x12d;
// Sent to the parent. Texts are valid during the call.
constexpr UINT WM_HTML_ACTIVATED = WM_USER + 0x12e; // clicked or focused
constexpr UINT WM_HTML_SYMBOLCLICK = WM_USER + 0x12f; // wParam: const char*, empty when no symbol was hit
constexpr UINT WM_HTML_SYMBOLMENU = WM_USER + 0x130; // wParam: the same, right click
constexpr UINT WM_HTML_OPENOUTSIDE = WM_USER + 0x131; // wParam: address

struct HtmlPageRequest {
    CString address;
    CString headers; // lines of "Name: value\r\n"
    std::string postData;
    bool usesCookies = true; // those of earlier pages
};

// What shows the pages.
class HtmlView {
public:
    struct Events {
        std::function<void(const CString& address)> onComplete;
        std::function<void(const CString& address)> onLink;
        std::function<void()> onActivated;
    };

    virtual ~HtmlView() = default;
    virtual CWnd* GetWindow() = 0;
    virtual void Load(const HtmlPageRequest& request) = 0;
    virtual void SetHtml(const CString& html, const CString& baseAddress) = 0;
    virtual void Stop() = 0;
    virtual CString GetHtml() const = 0;
    virtual CSize GetDocumentSize() const = 0;
    virtual bool HasSelection() const = 0;
    virtual void Copy() = 0;
    virtual void ScrollToTop() = 0;
    virtual void SetColours(int colourStyle) = 0;
    // Runs the page's function; false when there is none.
    virtual bool Run(const CString& function, const std::vector<CString>& arguments, CString& result) { return false; }

    using Factory = std::function<std::unique_ptr<HtmlView>(CWnd& parent, Events events)>;
    // Pages as text, without scripts, unless somebody sets a browser.
    static void SetFactory(Factory factory);
    static std::unique_ptr<HtmlView> Make(CWnd& parent, Events events);
};

// What GetIWebBrowser2 gives.
class IWebBrowser2 {
public:
    virtual ~IWebBrowser2() = default;
    virtual BOOL Navigate2(const char* address) = 0;
    virtual void Stop() = 0;
    virtual void Refresh() = 0;
    virtual void Quit() = 0;
    virtual CString GetHtmlDocContent() = 0;
};

// The embedded browser.
class CQOHtmlCtrl : public CWnd, public IWebBrowser2 {
public:
    DECLARE_DYNCREATE(CQOHtmlCtrl)

    ~CQOHtmlCtrl() override;

    using CWnd::Create;
    BOOL Create(
        const RECT& rect, CWnd* parent, UINT id, int options, int colourStyle, DWORD style, CCreateContext* = nullptr);

    // Gets events and the page's calls; null: nobody.
    void SetHtmlExternal(CHtmlExternal* external) { m_external = external; }

    BOOL Navigate(const char* address, int flags = 0, const char* target = nullptr, const char* headers = nullptr,
        const char* postData = nullptr, int = 0);
    BOOL Navigate2(const char* address) override { return Navigate(address); }
    void SetHTML(const char* text, int = 1, const char* baseAddress = nullptr);
    // For all later requests of the page. They reach the host of the page's address and session hosts, nobody else.
    void SetHeader(const char* headers) { m_headers = headers; }
    void SetDomain(const char* name) { m_domain = name; }
    void SetUseCookies(BOOL use) { m_usesCookies = use; }
    // The page's global function of that name. `result` stays untouched when there is none.
    void FireEvent(const char* name, const std::vector<CString>& arguments, CString& result);
    void Stop() override;
    void Refresh() override;
    void Quit() override { Stop(); }
    IWebBrowser2* GetIWebBrowser2() { return m_view ? this : nullptr; }

    void Copy();
    BOOL IsSelectedNow() const;
    void SetFocusToDocument();
    void SetNoFocus(BOOL noFocus) { m_takesFocus = !noFocus; }
    BOOL DoMouseWheel(UINT flags, short delta, CPoint point);

    void MoveScrollBar(int x, int y); // to the top
    void ClearScrollInfo() { }
    void SetScroll(int) { }
    void SetCustomScrollType(int) { }
    void SetScrollBarColor(int colourStyle);
    void SetMustHaveScroll(int, int) { }
    BOOL IsNeedRecalcScroll() const { return FALSE; }
    void ResizeControl(int width, int height);

    CString GetHtmlDocContent() override; // its text
    BOOL GetHtmltagContent(const char* tag, CString& text);
    int GetHtmlDocHeight() const { return m_view ? m_view->GetDocumentSize().cy : 0; }
    int GetHtmlDocWidth() const { return m_view ? m_view->GetDocumentSize().cx : 0; }

    BOOL SaveViewToImage(const char* path); // PNG
    void Printing(CDC* dc, int scale = 1);
    // "&b", "&p", "&P", "&d" and "&t" stand for a gap, the page, the pages, date and time.
    BOOL IEDefaultPrint(const char* header, const char* footer) { return PrintPages({}, header, footer); }
    BOOL IEDefaultPrintPreview(const char* header, const char* footer); // as the pages of a PDF file

    void Set3DBorder(BOOL border);
    void Remove3DBorder() { Set3DBorder(FALSE); }
    void SetNoticeParent(BOOL notice) { m_tellsParent = notice; }
    void SetbHandleLink(BOOL handle) { m_opensLinks = !handle; }
    // Not asked for by what shows the pages now.
    void SetContextMenu(BOOL) { }
    void SetSelection(BOOL) { }
    void SetNoKeyDown(BOOL) { }
    void SetbFilterKeyboard(BOOL) { }
    void SetbHandleLB(BOOL) { }
    void UseHostUIHander(BOOL) { }
    void ReturnHandler() { }
    int m_options = 0;

protected:
    void PostNcDestroy() override { m_view.reset(); }
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* old);
    BOOL OnEraseBkgnd(CDC* dc);
    LRESULT OnRelayout(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    void OnComplete(const CString& address);
    void OnLink(const CString& address);
    void OnActivated();
    BOOL PrintPages(const PrinterSettings& printer, const char* header, const char* footer);

    std::unique_ptr<HtmlView> m_view;
    CHtmlExternal* m_external = nullptr;
    HtmlPageRequest m_request;
    CString m_headers;
    CString m_domain;
    int m_colourStyle = 0;
    bool m_usesCookies = true;
    bool m_takesFocus = true;
    bool m_tellsParent = false;
    bool m_opensLinks = true;
};
