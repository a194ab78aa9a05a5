#pragma once

#include "platform/backend/display.h"
#include "platform/backend/printer.h"
#include "platform/net/http.h"

#include <functional>
#include <optional>

// The engine that shows web pages. It is a module of its own (qt/webengine), loaded for the first page.

// What a page gets back from the program.
struct WebAnswer {
    CString text;
    bool isNumber = false;
};

// A document that calls the program.
struct WebCaller {
    CString origin;
    bool isBeingLeft = false; // the window waits for another one
    bool isUserActive = false; // the user has just clicked or typed in it
};

enum class WebFailure { Unreachable, Crashed };

// Called on the UI thread from inside the engine; the view may be destroyed in any of them. An origin is
// "scheme://host[:port]" of the frame that asks, as the engine knows it, and empty for a document without one. Of a
// document that is being left come only its calls and messages.
class BrowserClient {
public:
    virtual std::vector<CString> GetOperations(const CString& origin) = 0; // of window.external
    virtual WebAnswer Call(const WebCaller& caller, const CString& operation, const std::vector<CString>& arguments)
        = 0;
    virtual HttpHeaders GetHeaders(const CString& address) = 0; // for a top-level document
    virtual bool AllowNavigation(const CString& address) = 0; // that the page begins, at the top level
    virtual void OnNewWindow(const CString& address) = 0; // by the user's click
    virtual bool ShowMessage(const CString& origin, const CString& text, bool isQuestion) = 0;
    virtual void OnLoaded(const CString& address) = 0;
    virtual void OnStayed() = 0; // what it was left for was no document but a file, or was stopped
    virtual void OnTitle(const CString& title) = 0;
    virtual void OnStatus(const CString& text) = 0;
    virtual void OnCloseWanted() = 0;
    // The page offers a file for download. It is dropped unless somebody calls `save`, now or later, with its place.
    virtual void OnFile(const CString& name, std::function<void(const CString& path)> save) = 0;
    virtual void OnFileSaved(const CString& path, bool isThere) = 0;
    virtual void OnFailed(WebFailure failure, const CString& proxyFailure) = 0; // the latter for the user, or empty

protected:
    ~BrowserClient() = default;
};

class NativeBrowser {
public:
    virtual ~NativeBrowser() = default;

    virtual void Load(const CString& address, const std::string& postData) = 0;
    virtual void SetHtml(const CString& html, const CString& baseAddress) = 0;
    virtual void Stop() = 0;
    virtual void Reload() = 0;
    // The value as text; none for undefined. `done` may never be called.
    virtual void Run(const CString& script, std::function<void(std::optional<CString>)> done) = 0;
    // Inside a call of a page the engine stands still, so that nothing can be waited for.
    virtual bool IsWaitingForUs() const = 0;
    virtual bool IsBeingLeft() const = 0; // what it shows: another document was asked for

    virtual CString GetAddress() const = 0;
    virtual CString GetTitle() const = 0;
    virtual CSize GetDocumentSize() const = 0;
    virtual bool HasSelection() const = 0;
    virtual bool IsEditing() const = 0; // a text field has the focus
    virtual bool HasOpenList() const = 0; // of a selection field
    virtual int GetCursor() const = 0; // IDC_*
    virtual void Copy() = 0;

    virtual void SetBackground(COLORREF color) = 0;
    virtual void ShowScrollBars(bool show) = 0;
    // A mouse message in client coordinates, or a key that the program did not take.
    virtual void HandleInput(const struct MSG& message) = 0;
    virtual void PaintTo(Surface& target) = 0;
    // Serves messages while it asks the printer. `done` may be called on another thread, or never.
    virtual void Print(const PrinterSettings& settings, std::function<void(bool)> done) = 0;
};

struct BrowserOptions {
    bool sharesCookies = true; // with the program's requests and its other pages
    // Cookies know hosts only. This tells, on any thread, the addresses that must do without those of their host.
    bool (*withholdsCookies)(const CString& address) = nullptr;
    bool wantsSimplified = false; // of sites that have their pages in both scripts
    bool prefersDark = false; // of sites that have a dark form; the engine asks its first browser alone
};

// The module's only export. The browser fills the window.
extern "C" NativeBrowser* CreateNativeBrowser(
    DisplayWindow& window, BrowserClient& client, const BrowserOptions& options);
