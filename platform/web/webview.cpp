/*
 * Shows web pages in a child window, with an engine that is loaded at run time and exists from the
 * first page until the window goes or the engine crashes. Calls go down to m_browser; its reports
 * come back through Call, AllowNavigation, ShowMessage and the On methods. Reports that need no
 * answer are queued and run from the message loop, and those about a page are dropped once
 * m_navigations has moved on. While m_trouble holds a text, the window shows that instead of a
 * page, and scripts and printing are turned away.
 */
#include "platform/web/webview.h"

#include "platform/dlg/common.h"
#include "platform/dlg/msgbox.h"
#include "platform/file/path.h"
#include "platform/gdi/context.h"
#include "platform/res/texts.h"
#include "platform/sync/waitable.h"
#include "platform/text/time.h"
#include "platform/win/record.h"
#include "platform/win/thread.h"

#include <algorithm>
#include <dlfcn.h>
#include <span>

namespace {

constexpr UINT WM_WEB_LATER = WM_APP + 1;
constexpr DWORD AnswerMs = 3000;
constexpr DWORD PrintMs = 600'000; // the print server may be slow

// Turns a mostly dark picture into a light one of the same hues: paper isn't filled with ink.
void LightenForPaper(Surface& picture)
{
    constexpr int White = 255;
    std::span pixels(picture.Row(0), static_cast<std::size_t>(picture.Stride()) * picture.DeviceHeight());
    // The sum of the smallest and the largest channel, 0 to 510, so that 255 is the middle.
    auto lightness = [](std::uint32_t pixel) { // of both ends
        auto [least, most] = std::minmax({ pixel >> 16 & 0xFF, pixel >> 8 & 0xFF, pixel & 0xFF });
        return static_cast<int>(least + most);
    };
    if (std::ranges::count_if(pixels, [&](auto pixel) { return lightness(pixel) < White; }) * 2 < std::ssize(pixels))
        return;
    for (auto& pixel : pixels) {
        // Mirrors the lightness and keeps the distances between the channels. (10, 20, 60) has 70,
        // is shifted by 185 and becomes (195, 205, 245). The smallest channel ends at 255 minus
        // the largest and the other way round, so none leaves 0 to 255.
        int shift = White - lightness(pixel);
        auto color = ToColor(pixel);
        pixel = ToPixel(RGB(GetRValue(color) + shift, GetGValue(color) + shift, GetBValue(color) + shift));
    }
}

constexpr DialogText NoEngineText { 61663, "無法顯示網頁：未安裝瀏覽器元件。" };
constexpr DialogText CrashText { 61664, "網頁意外停止，請重新整理。" };
constexpr DialogText UnreachableText { 61665, "無法顯示網頁，請檢查網址與網路連線。" };
constexpr DialogText TroubleTitle { 61666, "無法顯示網頁" };
constexpr DialogText PageMessageTitle { 61662, "網頁訊息" };
constexpr DialogText SavedText { 61668, "檔案已儲存：%s" };
constexpr DialogText NotSavedText { 61669, "下載失敗，檔案沒有儲存：%s" };

// The module lies beside this library, and stays.
decltype(&CreateNativeBrowser) LoadEngine()
{
    // Runs once for the whole process: an engine that wasn't found isn't looked for again.
    static auto* create = []() -> void* {
        Dl_info self {};
        // Asks for the file that contains a function of this library, which gives the folder to
        // look in.
        dladdr(reinterpret_cast<void*>(&QuoteForScript), &self);
        auto* module = dlopen(GetFolderOf(self.dli_fname) + "/libwebengine.so", RTLD_LAZY | RTLD_GLOBAL);
        return module ? dlsym(module, "CreateNativeBrowser") : nullptr;
    }();
    return reinterpret_cast<decltype(&CreateNativeBrowser)>(create);
}

// For a function `f1` and the argument `a` the script calls window["f1"]("a",); JavaScript allows
// the last comma. The result is text, with '' for null, and undefined says that there is no such
// function. The name is quoted like the arguments, so it can't act as code.
CString MakeCall(const CString& name, const std::vector<CString>& arguments)
{
    CString list;
    for (auto& argument : arguments)
        list += QuoteForScript(argument) + ",";
    return "(f => typeof f == 'function' ? String(f(" + list + ") ?? '') : undefined)(window[" + QuoteForScript(name)
        + "])";
}

// An answer of the engine, which may come when nobody waits any more.
template <class Value> struct Awaited {
    // Set after the value, so whoever has seen the event can read the value. Without an answer
    // that stays as it was made.
    CEvent arrived;
    Value value {};
};

// Takes the handler by value: it may destroy the view, and the copy lives on until the call is
// over.
template <class Event, class... Arguments> void Raise(Event event, const Arguments&... arguments)
{
    if (event)
        event(arguments...);
}

}

CString QuoteForScript(std::string_view text)
{
    std::string quoted = "\"";
    // Unsigned, because the bytes of Chinese text would otherwise be negative and pass for control
    // characters.
    for (unsigned char byte : text) {
        if (byte < ' ' || byte == '"' || byte == '\'' || byte == '\\' || byte == '<')
            quoted += FormatText("\\u%04x", static_cast<int>(byte));
        else
            quoted += static_cast<char>(byte);
    }
    return CString(quoted + '"');
}

WebView::WebView(Events events, BrowserOptions options)
    : m_events(std::move(events))
    , m_options(options)
{
}

WebView::~WebView()
{
    // Done here, while WindowProc is still that of this class and its WM_DESTROY can end the
    // engine and the queue.
    if (m_hWnd)
        DestroyWindow();
}

BOOL WebView::Create(CWnd& parent)
{
    return CWnd::Create(AfxRegisterWndClass(CS_DBLCLKS), "", WS_CHILD | WS_VISIBLE, {}, &parent, 0);
}

bool WebView::Start()
{
    // Counted first: reports still queued for the old page are void from here on, while a title
    // that ShowTrouble queues below belongs to the new one.
    ++m_navigations;
    // Where the engine takes up again what has crashed, a later page of another window may come without its operations.
    if (std::exchange(m_hasCrashed, false))
        m_browser.reset();
    // Without a window there is no display, hence no engine, and Start returns false.
    auto* display = m_hWnd ? GetDisplayWindow(*GetRecord()) : nullptr;
    if (auto create = display && !m_browser ? LoadEngine() : nullptr) {
        m_browser.reset(create(*display, *this, m_options));
        // Passes on what was chosen before there was an engine; SetLoading below does the same for
        // the background.
        m_browser->ShowScrollBars(m_showsScrollBars);
    }
    SetLoading(true);
    ShowTrouble(m_browser ? CString() : NoEngineText);
    return m_browser != nullptr;
}

void WebView::ShowTrouble(const CString& text)
{
    m_trouble = text;
    if (!m_hWnd)
        return;
    Invalidate();
    if (!m_trouble.IsEmpty()) // no page will say what it is
        LaterOfPage([this] { Raise(m_events.onTitle, CString(TroubleTitle)); });
}

// ---- Pages --------------------------------------------------------------------------------------------------------

void WebView::Navigate(const CString& address, const std::string& postData)
{
    // Kept even if no engine starts, and needed by Reload after a crash.
    m_address = address;
    if (Start())
        m_browser->Load(m_address, postData);
}

void WebView::SetHtml(const CString& html, const CString& baseAddress)
{
    if (Start())
        m_browser->SetHtml(html, baseAddress);
}

void WebView::Stop()
{
    if (m_browser)
        m_browser->Stop();
}

void WebView::Reload()
{
    // The crashed engine has no page to reload, so the address is loaded anew. Posted data isn't
    // kept and isn't sent again.
    if (m_hasCrashed)
        Navigate(m_address);
    else if (m_browser && Start())
        m_browser->Reload();
}

void WebView::ExecScript(const CString& script)
{
    if (m_browser && m_trouble.IsEmpty())
        m_browser->Run(script, nullptr);
}

void WebView::PostFunction(const CString& name, const std::vector<CString>& arguments)
{
    ExecScript(MakeCall(name, arguments));
}

std::optional<CString> WebView::Evaluate(const CString& script)
{
    // An engine that is waiting for an answer from here can't give one, and both would stand
    // still. The script is still sent off, but without a result.
    if (!m_browser || !m_trouble.IsEmpty() || m_browser->IsWaitingForUs()) {
        ExecScript(script);
        return {};
    }
    // Shared with the callback: an answer after the time is up still finds memory to write to.
    auto answer = std::make_shared<Awaited<std::optional<CString>>>();
    m_browser->Run(script, [answer](std::optional<CString> value) {
        answer->value = std::move(value);
        answer->arrived.SetEvent();
    });
    // Dispatches no messages, so nothing else happens in this window meanwhile. When the time is
    // up the result is empty.
    WaitForSingleObject(answer->arrived, AnswerMs);
    return answer->value;
}

std::optional<CString> WebView::CallFunction(const CString& name, const std::vector<CString>& arguments)
{
    return Evaluate(MakeCall(name, arguments));
}

void WebView::Copy()
{
    if (m_browser)
        m_browser->Copy();
}

// ---- Look and paper -----------------------------------------------------------------------------------------------

void WebView::SetColors(COLORREF text, COLORREF background, COLORREF pageGround)
{
    m_textColor = text;
    m_background = background;
    m_pageGround = pageGround;
    // The state stays the same; the call hands the new color to the engine.
    SetLoading(m_isLoading);
    if (m_hWnd)
        Invalidate();
}

void WebView::SetLoading(bool isLoading)
{
    m_isLoading = isLoading;
    // Until a page is complete, the window's own background shows in place of the page's ground.
    if (m_browser)
        m_browser->SetBackground(isLoading ? m_background : m_pageGround);
}

void WebView::ShowScrollBars(bool show)
{
    m_showsScrollBars = show;
    if (m_browser)
        m_browser->ShowScrollBars(show);
}

void WebView::Paint(CDC& dc)
{
    constexpr int Margin = 12, TextHeight = 15;
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, m_background);
    if (m_trouble.IsEmpty())
        return;
    CFont font("新細明體", -TextHeight);
    CContextObjHandler selected(&dc, &font);
    dc.SetTextColor(m_textColor);
    dc.SetBkMode(TRANSPARENT);
    client.DeflateRect(Margin, Margin);
    dc.DrawText(m_trouble, client, DT_WORDBREAK | DT_NOPREFIX);
}

void WebView::SnapshotTo(CDC& dc)
{
    CRect client;
    GetClientRect(client);
    // Without a page to draw, the picture is what Paint shows: the background and perhaps the
    // trouble text.
    if (!m_browser || !m_trouble.IsEmpty() || client.IsRectEmpty())
        return Paint(dc);
    Surface picture(client.Width(), client.Height());
    m_browser->PaintTo(picture);
    if (dc.IsPrinting())
        LightenForPaper(picture);
    auto context = CreateDeviceContext({ .surface = &picture, .clip = { client } });
    dc.BitBlt(0, 0, client.Width(), client.Height(), CDC::FromHandle(context), 0, 0, SRCCOPY);
    ReleaseDeviceContext(context);
}

bool WebView::Print(const PrinterSettings& settings)
{
    if (!m_browser || !m_trouble.IsEmpty() || m_browser->IsWaitingForUs())
        return false;
    auto answer = std::make_shared<Awaited<bool>>();
    // Points at the event but shares the ownership of the whole answer. m_printed doesn't keep it
    // alive, so it is void as soon as the printing is over.
    m_printed = std::shared_ptr<CEvent>(answer, &answer->arrived);
    m_browser->Print(settings, [answer](bool isDone) {
        answer->value = isDone;
        answer->arrived.SetEvent();
    });
    // Messages run during this wait and may destroy the view, so only `answer` is used afterwards.
    WaitWithMessages(answer->arrived, PrintMs);
    return answer->value;
}

void WebView::GiveUpPrinting()
{
    // Wakes Print without setting a value, so it returns false. When nothing is being printed,
    // lock() gives null and nothing happens.
    if (auto printed = m_printed.lock())
        printed->SetEvent();
}

// ---- Messages -----------------------------------------------------------------------------------------------------

// What is typed into a field of the page is the page's, whatever the windows around it make of such keys.
BOOL WebView::PreTranslateMessage(MSG* message)
{
    auto key = message->wParam;
    bool isKey = message->message == WM_CHAR || message->message == WM_KEYDOWN;
    // Escape and F1 to F12 stay with the windows around, unless a list is open in the page; that
    // takes every key.
    bool isCommand = message->message == WM_KEYDOWN && (key == VK_ESCAPE || (key >= VK_F1 && key <= VK_F12));
    if (!isKey || !m_browser || !(m_browser->HasOpenList() || (m_browser->IsEditing() && !isCommand)))
        return CWnd::PreTranslateMessage(message);
    // Dispatched here and reported as done, so no shortcut of a parent window sees the key.
    TranslateMessage(message);
    DispatchMessage(message);
    return TRUE;
}

void WebView::HandleInput(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK || message == WM_KEYDOWN)
        m_boxesInARow = 0; // what the page says now answers the user
    if (m_browser)
        m_browser->HandleInput({ .hwnd = m_hWnd, .message = message, .wParam = wParam, .lParam = lParam });
}

LRESULT WebView::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_PAINT: {
        CPaintDC dc(this);
        Paint(dc);
        return 0;
    }
    case WM_ERASEBKGND:
        // Paint fills the whole client area, so erasing first would only flicker.
        return TRUE;
    case WM_PRINT:
    case WM_PRINTCLIENT:
        SnapshotTo(*CDC::FromHandle(reinterpret_cast<HDC>(wParam)));
        return 0;
    case WM_GETDLGCODE:
        // In a dialog the arrows and characters would otherwise go to the dialog. Tab isn't asked
        // for and still moves between its controls.
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SETCURSOR:
        ::SetCursor(LoadCursor(m_browser ? m_browser->GetCursor() : IDC_ARROW));
        return TRUE;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        // Queued, so the program hears of it only after the click has been dealt with.
        Later([this] { Raise(m_events.onActivated); });
        SetFocus();
        // The release must arrive here even if the mouse has left the window by then.
        SetCapture();
        HandleInput(message, wParam, lParam);
        return 0;
    case WM_LBUTTONUP:
        if (GetCapture() == this)
            ReleaseCapture();
        [[fallthrough]];
    case WM_MOUSEMOVE:
    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_CHAR:
        HandleInput(message, wParam, lParam);
        return 0;
    case WM_RBUTTONDOWN:
    case WM_RBUTTONUP:
        HandleInput(message, wParam, lParam);
        return 0;
    case WM_MOUSEWHEEL: {
        CPoint at(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
        // The wheel comes with screen coordinates, unlike the other mouse messages.
        ScreenToClient(&at);
        HandleInput(message, wParam, MAKELPARAM(at.x, at.y));
        return 0;
    }
    case WM_WEB_LATER: {
        // Taken out of the queue before it runs. The action may show a dialog whose message loop
        // brings the next entry, or destroy the view, which clears the queue.
        auto action = std::move(m_later.front());
        m_later.erase(m_later.begin());
        action();
        return 0;
    }
    case WM_DESTROY:
        // A waiting Print is let go first, since no engine will answer it. The queue is cleared
        // last, with whatever was added while the engine shut down.
        GiveUpPrinting();
        m_browser.reset();
        m_later.clear();
        break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

// ---- What the engine tells ----------------------------------------------------------------------------------------

// What needs no answer waits until the engine is out of its handler.
void WebView::Later(std::function<void()> action)
{
    // An entry is kept only if its message was posted, so that each message finds its own at the
    // front. Without a window the action is dropped.
    if (PostMessage(WM_WEB_LATER))
        m_later.push_back(std::move(action));
}

void WebView::LaterOfPage(std::function<void()> action)
{
    // Keeps the number of the page it was queued for: after 4, a Navigate makes it 5, and the
    // action does nothing.
    Later([this, action = std::move(action), navigations = m_navigations] {
        if (navigations == m_navigations)
            action();
    });
}

std::vector<CString> WebView::GetOperations(const CString& origin)
{
    return m_events.getOperations && !origin.IsEmpty() ? m_events.getOperations(origin) : std::vector<CString>();
}

WebAnswer WebView::Call(const WebCaller& caller, const CString& operation, const std::vector<CString>& arguments)
{
    // Any page can imitate the script that makes its calls.
    auto allowed = GetOperations(caller.origin);
    // A copy, since the handler may destroy the view. An operation that isn't in the list gets an
    // empty answer.
    auto onCall = m_events.onCall;
    return onCall && std::ranges::find(allowed, operation) != allowed.end() ? onCall(caller, operation, arguments)
                                                                            : WebAnswer();
}

HttpHeaders WebView::GetHeaders(const CString& address)
{
    return m_events.getHeaders ? m_events.getHeaders(address) : HttpHeaders();
}

bool WebView::AllowNavigation(const CString& address)
{
    auto onBeforeNavigate = m_events.onBeforeNavigate;
    // The handler may destroy the view, after which the counter must not be touched. A refused
    // address leaves the count alone, so reports of the present page stay valid.
    WindowGuard alive(this);
    if (onBeforeNavigate && !onBeforeNavigate(address))
        return false;
    if (alive)
        ++m_navigations;
    return true;
}

// A stranger could give his page, or one around a frame of the firm's, the title of the program.
CString WebView::GetCaptionFor(const CString& origin)
{
    if (origin.IsEmpty())
        return PageMessageTitle;
    // The slashes make a host match only as a whole: an origin ending in `site.a` doesn't fit an
    // address that goes on with `site.ab`.
    bool isPageItself = (GetAddress() + "/").Find(origin + "/") == 0;
    if (isPageItself && !GetOperations(origin).empty())
        return GetTitle();
    constexpr int LongestShown = 50; // the end tells whose it is
    return origin.GetLength() > LongestShown ? "…" + origin.Right(LongestShown) : origin;
}

bool WebView::ShowMessage(const CString& origin, const CString& text, bool isQuestion)
{
    if (!IsWindowVisible())
        return false;
    auto title = GetCaptionFor(origin);
    // With the focus here, the user gets a box at once. Otherwise a plain message becomes a notice
    // and counts as answered, and a question goes to onQuestion; the box remains for when the
    // program has no such handler.
    bool isAsked = GetFocus() == this;
    if (!isAsked && !isQuestion && m_events.onNotice) {
        Later([=, this] { m_events.onNotice(text, title); });
        return true;
    }
    if (auto onQuestion = isAsked || !isQuestion ? nullptr : m_events.onQuestion)
        return onQuestion(text, title);
    return AskUser([&] { return ::MessageBox(m_hWnd, text, title, isQuestion ? MB_OKCANCEL : MB_OK); }) == IDOK;
}

// A page that speaks again as soon as it is answered would leave the user no moment to go elsewhere.
int WebView::AskUser(const std::function<INT_PTR()>& showDialog)
{
    constexpr int MostInARow = 10;
    constexpr DWORD PauseMs = 2000;
    // Unsigned subtraction stays right when the tick count wraps around.
    if (GetTickCount() - m_lastAnswer > PauseMs)
        m_boxesInARow = 0;
    WindowGuard alive(this);
    // The eleventh box in a row is canceled unseen. That counts as an answer too, so a page that
    // keeps asking stays silent until it pauses for over two seconds or the user clicks or types.
    int button = ++m_boxesInARow > MostInARow ? IDCANCEL : static_cast<int>(showDialog());
    // Messages ran while the dialog was open, and the view may be gone.
    if (alive)
        m_lastAnswer = GetTickCount();
    return button;
}

void WebView::OnNewWindow(const CString& address)
{
    // Not tied to the page: the new window is still wanted when this one has moved on.
    Later([this, address] { Raise(m_events.onNewWindow, address); });
}

void WebView::OnLoaded(const CString& address)
{
    LaterOfPage([this, address] {
        // The engine's address replaces the one asked for. All state is set before onComplete,
        // which may start another page or destroy the view.
        m_address = address;
        SetLoading(false);
        Raise(m_events.onComplete, address);
    });
}

void WebView::OnStayed()
{
    // Ends the loading state but leaves m_address alone, as no other page has come.
    LaterOfPage([this] {
        SetLoading(false);
        Raise(m_events.onStay);
    });
}

void WebView::OnTitle(const CString& title)
{
    LaterOfPage([this, title] { Raise(m_events.onTitle, title); });
}

void WebView::OnStatus(const CString& text)
{
    LaterOfPage([this, text] { Raise(m_events.onStatus, text); });
}

void WebView::OnCloseWanted()
{
    LaterOfPage([this] { Raise(m_events.onQuit); });
}

void WebView::OnFile(const CString& name, std::function<void(const CString& path)> save)
{
    if (!IsWindowVisible())
        return;
    Later([=, this] {
        // The dialog takes the extension without its dot.
        CFileDialog dialog(
            FALSE, GetFileExtension(name).Mid(1), name, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, nullptr, this);
        // `save` is called only with a path the user has confirmed; otherwise the file is dropped
        // without a word.
        if (AskUser([&] { return dialog.DoModal(); }) == IDOK)
            save(dialog.GetPathName());
    });
}

void WebView::OnFileSaved(const CString& path, bool isThere)
{
    Later([=, this] {
        CString text = FormatText(isThere ? SavedText : NotSavedText, path), title = PageMessageTitle;
        // A box would interrupt a user who is busy elsewhere, so a notice is preferred then.
        if (GetFocus() != this && m_events.onNotice)
            m_events.onNotice(text, title);
        else
            AskUser([&] { return ::MessageBox(m_hWnd, text, title); });
    });
}

void WebView::OnFailed(WebFailure failure, const CString& proxyFailure)
{
    // A failed engine may never report the end of a print, so the waiting Print is let go.
    GiveUpPrinting();
    // Makes Start replace the engine, and Reload load the address anew.
    m_hasCrashed = failure == WebFailure::Crashed;
    if (m_hasCrashed)
        return ShowTrouble(CrashText);
    ShowTrouble(proxyFailure.IsEmpty() ? CString(UnreachableText) : CString(TroubleTitle) + "：" + proxyFailure);
}
