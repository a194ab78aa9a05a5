#pragma once

#include "platform/afx.h"
#include "platform/backend/browser.h"

// A web page in a window. The engine is loaded when the first one is asked for; without it, and after its crash, the
// window says so. Input takes the way of all messages, so accelerators, menus and modal dialogs come before the page.
class WebView : public CWnd, private BrowserClient {
public:
    // Any of these may destroy the view, and any may be left empty.
    struct Events {
        // What a frame of that origin finds in window.external. No other call is passed on.
        std::function<std::vector<CString>(const CString& origin)> getOperations;
        std::function<WebAnswer(
            const WebCaller& caller, const CString& operation, const std::vector<CString>& arguments)>
            onCall;
        std::function<HttpHeaders(const CString& address)> getHeaders; // of a top-level document
        std::function<bool(const CString& address)> onBeforeNavigate; // that the page begins; false refuses
        std::function<void(const CString& address)> onComplete; // the top-level document
        std::function<void()> onStay; // the page that was being left, since no other has come
        std::function<void(const CString& address)> onNewWindow;
        std::function<void(const CString& title)> onTitle;
        std::function<void(const CString& text)> onStatus;
        std::function<void()> onActivated;
        std::function<void()> onQuit;
        // Of a page in which the user doesn't work just now. Without these a modal box tells it. `title` is that of a
        // page that has operations, else the origin of whoever speaks.
        std::function<void(const CString& text, const CString& title)> onNotice; // the page goes on
        std::function<bool(const CString& text, const CString& title)> onQuestion; // the page waits for the answer
    };

    WebView(Events events, BrowserOptions options = {});
    ~WebView() override;

    using CWnd::Create;
    BOOL Create(CWnd& parent);

    void Navigate(const CString& address, const std::string& postData = {});
    void SetHtml(const CString& html, const CString& baseAddress); // has the origin of that address
    void Stop();
    void Reload();

    // These don't wait. Arguments arrive as the texts that they are.
    void ExecScript(const CString& script);
    void PostFunction(const CString& name, const std::vector<CString>& arguments);
    // These wait three seconds at most, and serve only the display and pages meanwhile. None: no such function, no
    // page, no answer, or asked from inside a page's own call.
    std::optional<CString> Evaluate(const CString& script);
    std::optional<CString> CallFunction(const CString& name, const std::vector<CString>& arguments);

    CString GetAddress() const { return m_browser ? m_browser->GetAddress() : CString(); }
    CString GetTitle() const { return m_browser ? m_browser->GetTitle() : CString(); }
    bool IsBeingLeft() const { return m_browser && m_browser->IsBeingLeft(); }
    bool HasFailed() const { return !m_trouble.IsEmpty(); } // and says so in place of the page
    CSize GetDocumentSize() const { return m_browser ? m_browser->GetDocumentSize() : CSize(); }
    bool HasSelection() const { return m_browser && m_browser->HasSelection(); }
    void Copy();

    // While a page loads, and when none comes; then those of the page, which may take this ground for granted.
    void SetColors(COLORREF text, COLORREF background, COLORREF pageGround);
    void ShowScrollBars(bool show);
    void SnapshotTo(CDC& dc); // what is seen
    bool Print(const PrinterSettings& settings); // the whole document

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool Start();
    void Paint(CDC& dc);
    void SetLoading(bool isLoading);
    void GiveUpPrinting();
    void HandleInput(UINT message, WPARAM wParam, LPARAM lParam);
    void ShowTrouble(const CString& text);

    CString GetCaptionFor(const CString& origin);
    int AskUser(const std::function<INT_PTR()>& showDialog);
    std::vector<CString> GetOperations(const CString& origin) override;
    WebAnswer Call(const WebCaller& caller, const CString& operation, const std::vector<CString>& arguments) override;
    HttpHeaders GetHeaders(const CString& address) override;
    bool AllowNavigation(const CString& address) override;
    void OnNewWindow(const CString& address) override;
    bool ShowMessage(const CString& origin, const CString& text, bool isQuestion) override;
    void OnLoaded(const CString& address) override;
    void OnStayed() override;
    void OnTitle(const CString& title) override;
    void OnStatus(const CString& text) override;
    void OnCloseWanted() override;
    void OnFile(const CString& name, std::function<void(const CString& path)> save) override;
    void OnFileSaved(const CString& path, bool isThere) override;
    void OnFailed(WebFailure failure, const CString& proxyFailure) override;
    void Later(std::function<void()> action);
    void LaterOfPage(std::function<void()> action); // unless the page is left by then

    Events m_events;
    BrowserOptions m_options;
    std::unique_ptr<NativeBrowser> m_browser;
    std::vector<std::function<void()>> m_later;
    std::weak_ptr<class CEvent> m_printed; // while somebody waits for it
    CString m_address; // last asked for or shown
    CString m_trouble;
    COLORREF m_textColor = RGB(0, 0, 0);
    COLORREF m_background = RGB(255, 255, 255);
    COLORREF m_pageGround = RGB(255, 255, 255);
    int m_navigations = 0;
    int m_boxesInARow = 0;
    DWORD m_lastAnswer = 0;
    bool m_hasCrashed = false;
    bool m_isLoading = true;
    bool m_showsScrollBars = true;
};

// A text as a literal of a script, with its quotes; safe inside a <script> element too.
CString QuoteForScript(std::string_view text);
