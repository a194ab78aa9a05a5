/*
 * Shows a page in one of two views: a light one for plain HTML, made with the window, and a
 * browser engine, made when first needed. Navigate, SetHTML and ShowPage choose between them;
 * UseEngine hides the plain view behind the engine, and ShowText drops the engine again. Events
 * from both views end up at the external object or the parent window. Methods look for the engine
 * first and fall back on the plain view; before Create and after the window's end there is
 * neither, and then they have to do without.
 */
#include "libs/web/HtmlCtrl.h"

#include "libs/controls/Pictures.h"
#include "libs/program/Common.h"
#include "libs/program/DefaultBrowser.h"
#include "libs/program/Unasked.h"
#include "libs/web/HtmlBridge.h"
#include "libs/web/HtmlText.h"
#include "libs/web/PlainHtmlView.h"
#include "libs/web/WebRequest.h"
#include "platform/backend/painter.h"
#include "platform/file/path.h"
#include "platform/sys/shell.h"
#include "platform/text/time.h"
#include "platform/web/webview.h"
#include "platform/win/adapt.h"

#include <fstream>

int CHtmlExternal::OpenDefaultBrowser(const CString& address, const CString&)
{
    return CDefaultBrowserUtil::OpenDefaultBrowser(address);
}

namespace {

HttpHeaders ReadHeaders(const CString& lines)
{
    HttpHeaders headers;
    CString line;
    // Tokenize skips empty lines, so a leading or doubled line break does no harm.
    for (int start = 0; !(line = lines.Tokenize("\r\n", start)).IsEmpty();) {
        // The first colon parts name and value, so a value may contain more of them. Lines without
        // a name are dropped.
        if (int colon = line.Find(":"); colon > 0)
            headers.push_back({ line.Left(colon), line.Mid(colon + 1).Trim() });
    }
    return headers;
}

// As people type them: a path, or a host without a scheme.
CString CompleteAddress(const CString& address)
{
    if (address.Find("://") > 0)
        return address;
    return (address[0] == '/' ? "file://" : "http://") + address;
}

}

IMPLEMENT_DYNCREATE(CQOHtmlCtrl, CWnd)

BEGIN_MESSAGE_MAP(CQOHtmlCtrl, CWnd)
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_HTML_RELAYOUT, OnRelayout)
END_MESSAGE_MAP()

CQOHtmlCtrl::CQOHtmlCtrl() = default;

CQOHtmlCtrl::~CQOHtmlCtrl()
{
    // Cleared first, so that nothing set off by destroying the window reaches the external object,
    // which may be gone already.
    m_external = nullptr;
    if (m_hWnd)
        DestroyWindow();
}

BOOL CQOHtmlCtrl::Create(
    const RECT& rect, CWnd* parent, UINT id, int options, int colorStyle, DWORD style, CCreateContext*)
{
    m_options = options;
    m_colorStyle = colorStyle;
    if (!CWnd::Create(nullptr, "", style | WS_CHILD | WS_CLIPCHILDREN, rect, parent, id))
        return FALSE;
    // From here on the plain view exists as long as the window does, so other methods test m_text
    // to learn whether the control is usable.
    m_text = std::make_unique<PlainHtmlView>(*this,
        PlainHtmlView::Events { [this](const CString& address) { OnLink(address); }, [this] { OnActivated(); } });
    m_text->SetColors(colorStyle);
    // The size message of the creation came before there was a view to fit.
    OnRelayout(0, 0);
    return TRUE;
}

void CQOHtmlCtrl::PostNcDestroy()
{
    m_page.reset();
    m_text.reset();
}

CWnd* CQOHtmlCtrl::GetView() const
{
    return m_page ? static_cast<CWnd*>(m_page.get()) : m_text.get();
}

// Switches to the engine and returns it, reusing one that is there. The plain view must exist, as
// it is hidden here.
WebView& CQOHtmlCtrl::UseEngine()
{
    if (m_page)
        return *m_page;
    // Pages of a session host are offered the operations by name; other origins get an empty list.
    WebView::Events events {
        .getOperations
        = [](auto& origin) { return IsSessionHost(origin) ? GetPageOperations() : std::vector<CString>(); },
        .onCall =
            [this](auto& caller, auto& name, auto& arguments) {
                // Looked up at each call, since the external object may be set or cleared while
                // the page lives.
                return m_external ? CallPageOperation(*m_external, caller, name, arguments) : WebAnswer();
            },
        .getHeaders = [this](auto& address) { return ReadHeaders(GetHeadersFor(address)); },
        .onBeforeNavigate = [this](auto& address) { return AllowNavigation(address, 0, "", "", ""); },
        .onComplete =
            [this](auto& address) {
                m_shownAddress = address; // where links and the site itself have led
                SetScrollBarColor(m_colorStyle);
                OnComplete(address);
            },
        .onStay =
            [this] {
                // Navigate has already noted the address it was heading for. The old page stays
                // after all, so its own address is put back.
                m_shownAddress = GetAddress();
                SetScrollBarColor(m_colorStyle);
                if (m_external)
                    m_external->OnPageStayed();
            },
        .onNewWindow = [this](auto& address) { OnLink(address); },
        .onTitle = [this](auto& title) { TellParent(WM_HTML_TITLE, title); },
        .onStatus = [this](auto& text) { TellParent(WM_HTML_STATUS, text); },
        .onActivated = [this] { OnActivated(); },
        .onQuit = [this] { TellParent(WM_HTML_QUIT); },
        .onNotice = [this](auto& text, auto& title) { m_notices.Add(text, title); },
        .onQuestion = [this](auto& text, auto& title) { return AskUnasked(this, text, MB_OKCANCEL, title) == IDOK; },
    };
    // The options are read once, here: a later change of m_usesCookies shows only when the next
    // engine is made.
    m_page = std::make_unique<WebView>(std::move(events),
        BrowserOptions { m_usesCookies, IsBesideSessionHost, !IsTraditionChinese(), theme::HasDarkScheme(m_hWnd) });
    m_page->Create(*this);
    m_page->ShowScrollBars(m_showsScrollBars);
    SetScrollBarColor(m_colorStyle);
    OnRelayout(0, 0);
    // The focus moves on before the plain view is hidden; otherwise it would be left with a window
    // that can't be seen.
    if (m_text->IsChild(GetFocus()))
        m_page->SetFocus();
    m_text->ShowWindow(SW_HIDE);
    return *m_page;
}

// Goes back to the plain view and reports completion at once, as nothing has to be loaded.
void CQOHtmlCtrl::ShowText(const CString& html, const CString& address)
{
    // Has to be asked before the engine is dropped, which takes its focus along.
    bool hadFocus = m_page && GetFocus() == m_page.get();
    m_text->Show(html);
    m_text->ShowWindow(SW_SHOWNA);
    m_page.reset();
    OnRelayout(0, 0);
    if (hadFocus)
        m_text->SetFocus();
    // Comes last, because the external object may do anything with the control in reply.
    OnComplete(address);
}

// ---- Pages ------------------------------------------------------------------------------------------------------

BOOL CQOHtmlCtrl::Navigate(
    const char* address, int flags, const char* target, const char* headers, const char* postData)
{
    auto text = CString(address).Trim();
    // Null becomes empty text here, as the post data is later read as a string, which must not be
    // null.
    headers = headers ? headers : "";
    postData = postData ? postData : "";
    // The external object is asked about the address as it was given, before a scheme is added.
    if (!m_text || !AllowNavigation(text, flags, target ? target : "", headers, postData))
        return FALSE;
    if (text.IsEmpty() || text.CompareNoCase("about:blank") == 0) {
        ShowText("", text);
        return TRUE;
    }
    text = CompleteAddress(text);
    // Origin and headers must be stored before the engine starts, since it asks for the headers of
    // an address through GetHeadersFor.
    m_requestOrigin = GetOrigin(text);
    m_requestHeaders = headers;
    m_shownAddress = text;
    auto& page = UseEngine();
    // An engine that is being reused still has the ground chosen for the site before.
    SetScrollBarColor(m_colorStyle);
    page.Navigate(text, postData);
    return TRUE;
}

// Asks the external object, if there is one, whether to go on. Navigations reported by the engine
// come through here too, without target, headers or data.
bool CQOHtmlCtrl::AllowNavigation(
    const CString& address, int flags, const char* target, const char* headers, const char* postData)
{
    if (!m_external)
        return true;
    CByteArray data;
    for (char byte : std::string_view(postData))
        data.Add(static_cast<BYTE>(byte));
    int isCancelled = 0;
    // The object may destroy this window while it answers. That counts as a refusal, so after
    // false a caller must not touch the members.
    WindowGuard guard(this);
    m_external->OnBeforeNavigate(address, static_cast<unsigned long>(flags), target, data, headers, &isCancelled);
    return guard && !isCancelled;
}

// The control's own headers go only to session hosts, and those of a request only to the origin it
// was made for, so a redirect elsewhere doesn't carry them along.
CString CQOHtmlCtrl::GetHeadersFor(const CString& address) const
{
    auto headers = IsSessionHost(address) ? m_headers : CString();
    return GetOrigin(address) == m_requestOrigin ? headers + "\r\n" + m_requestHeaders : headers;
}

// The base address decides on the view: with that of a session host the text becomes a page of the
// engine, with others it is shown plainly.
void CQOHtmlCtrl::SetHTML(const char* text, const char* baseAddress)
{
    CString base = baseAddress ? baseAddress : "";
    if (m_text && IsSessionHost(base))
        UseEngine().SetHtml(text, base);
    else if (m_text)
        ShowText(text, base);
}

void CQOHtmlCtrl::ShowPage(const char* html)
{
    if (!m_text)
        return;
    // Forgets the last request, so that its headers don't go out with what this page loads.
    m_shownAddress = m_requestOrigin = m_requestHeaders = "";
    UseEngine().SetHtml(html, "");
}

// Calls a function of the page for its answer. The result keeps its old value when there is no
// engine, no name or no answer.
void CQOHtmlCtrl::FireEvent(const char* name, const std::vector<CString>& arguments, CString& result)
{
    if (auto answer = m_page && name && *name ? m_page->CallFunction(name, arguments) : std::nullopt)
        result = *answer;
}

void CQOHtmlCtrl::PostEvent(const char* name, const std::vector<CString>& arguments)
{
    if (m_page && name && *name)
        m_page->PostFunction(name, arguments);
}

void CQOHtmlCtrl::ExecScript(const CString& script)
{
    if (m_page)
        m_page->ExecScript(script);
}

void CQOHtmlCtrl::Stop()
{
    if (m_page)
        m_page->Stop();
}

void CQOHtmlCtrl::Refresh()
{
    if (m_page)
        m_page->Reload(m_shownAddress);
}

void CQOHtmlCtrl::TellParent(UINT message, const CString& text)
{
    // The text is lent for the time of this call only; a parent that needs it longer must copy it.
    if (auto* parent = GetParent())
        parent->SendMessage(message, reinterpret_cast<WPARAM>(text.GetString()));
}

void CQOHtmlCtrl::OnComplete(const CString& address)
{
    if (m_external)
        m_external->OnDocumentComplete(address);
}

void CQOHtmlCtrl::OnLink(const CString& address)
{
    if (m_opensLinks)
        CDefaultBrowserUtil::OpenOrTell(this, address);
    else
        TellParent(WM_HTML_OPENOUTSIDE, address);
}

void CQOHtmlCtrl::OnActivated()
{
    // Without m_tellsParent the parent hears nothing of the activation.
    if (auto* parent = m_tellsParent ? GetParent() : nullptr)
        parent->SendMessage(WM_HTML_ACTIVATED);
}

CString CQOHtmlCtrl::GetHtmlDocContent()
{
    if (m_page)
        return m_page->Evaluate("document.body.innerText").value_or("");
    return m_text ? TextOfHtml(m_text->GetHtml()) : CString();
}

CString CQOHtmlCtrl::GetAddress() const
{
    return m_page ? m_page->GetAddress() : CString();
}

bool CQOHtmlCtrl::IsBeingLeft() const
{
    return m_page && m_page->IsBeingLeft();
}

bool CQOHtmlCtrl::HasFailed() const
{
    return m_page && m_page->HasFailed();
}

CSize CQOHtmlCtrl::GetDocumentSize() const
{
    return m_page ? m_page->GetDocumentSize() : m_text ? m_text->GetDocumentSize() : CSize();
}

// Gives the text of the first element with this tag, and true only if it isn't empty. The engine
// knows the title itself; for other tags a script looks, and its "?." turns a missing element into
// no value, hence empty text.
BOOL CQOHtmlCtrl::GetHtmltagContent(const char* tag, CString& text)
{
    if (!m_page)
        text = m_text ? TextOfTag(m_text->GetHtml(), tag) : CString();
    else if (CString(tag).CompareNoCase("title") == 0)
        text = m_page->GetTitle();
    else
        text
            = m_page->Evaluate("document.getElementsByTagName(" + QuoteForScript(tag) + ")[0]?.innerText").value_or("");
    return !text.IsEmpty();
}

// ---- Look and input ---------------------------------------------------------------------------------------------

void CQOHtmlCtrl::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // There is no view yet while the window is being created.
    if (auto* view = GetView())
        view->MoveWindow(0, 0, width, height);
}

void CQOHtmlCtrl::OnSetFocus(CWnd*)
{
    if (m_takesFocus)
        SetFocusToDocument();
}

BOOL CQOHtmlCtrl::OnEraseBkgnd(CDC* dc)
{
    CRect client;
    GetClientRect(client);
    // Fills what the view doesn't cover in the ground of the control's own colors.
    dc->FillSolidRect(client, GetControlColors(m_colorStyle).back);
    return TRUE;
}

LRESULT CQOHtmlCtrl::OnRelayout(WPARAM, LPARAM)
{
    CRect client;
    GetClientRect(client);
    // Fits the view to the present size by the same path as a real size message.
    OnSize(SIZE_RESTORED, client.Width(), client.Height());
    return 0;
}

void CQOHtmlCtrl::Copy()
{
    if (m_page)
        m_page->Copy();
    else if (m_text)
        m_text->Copy();
}

BOOL CQOHtmlCtrl::IsSelectedNow() const
{
    return m_page ? m_page->HasSelection() : m_text && m_text->HasSelection();
}

void CQOHtmlCtrl::SetFocusToDocument()
{
    if (auto* view = GetView())
        view->SetFocus();
}

void CQOHtmlCtrl::MoveScrollBar()
{
    if (m_page)
        m_page->ExecScript("scrollTo(0, 0)");
    else if (m_text)
        m_text->ScrollToTop();
}

void CQOHtmlCtrl::SetScroll(int showsBars)
{
    // Kept for an engine that is made later; the plain view isn't told.
    m_showsScrollBars = showsBars != 0;
    if (m_page)
        m_page->ShowScrollBars(m_showsScrollBars);
}

// Stores the style for views to come and applies it to those that exist. The ground of a page
// depends on m_shownAddress, so a caller that changes the address must do so first.
void CQOHtmlCtrl::SetScrollBarColor(int colorStyle)
{
    m_colorStyle = colorStyle;
    if (m_text)
        m_text->SetColors(colorStyle);
    // Pages of other sites take a white ground for granted.
    auto& colors = GetControlColors(colorStyle);
    if (m_page)
        m_page->SetColors(colors.text, colors.back, IsSessionHost(m_shownAddress) ? colors.back : RGB(255, 255, 255));
}

void CQOHtmlCtrl::ResizeControl(int width, int height)
{
    if (m_hWnd)
        SetWindowPos(nullptr, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CQOHtmlCtrl::Set3DBorder(BOOL border)
{
    // Windows keeps its old frame after a change of style until SWP_FRAMECHANGED has it worked out
    // anew.
    if (m_hWnd)
        ModifyStyle(border ? 0 : WS_BORDER, border ? WS_BORDER : 0,
            SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

// ---- Picture and paper ------------------------------------------------------------------------------------------

void CQOHtmlCtrl::Printing(CDC* dc, int)
{
    if (dc && m_page)
        m_page->SnapshotTo(*dc);
    else if (dc && m_hWnd)
        Print(dc, PRF_CLIENT | PRF_CHILDREN | PRF_ERASEBKGND);
}

namespace {

CString FillIn(const CString& text, int page, int pages)
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    CString result = text, date, time;
    date.Format("%04d/%02d/%02d", now.wYear, now.wMonth, now.wDay);
    time.Format("%02d:%02d", now.wHour, now.wMinute);
    // Case matters here: on page 2 of 5, "&p/&P" becomes "2/5". The "&b" is left for DrawMargin.
    result.Replace("&p", std::to_string(page));
    result.Replace("&P", std::to_string(pages));
    result.Replace("&d", date);
    result.Replace("&t", time);
    return result;
}

// Keeps empty lines: "a", two breaks and "b" give three lines, the second one empty. Empty text
// gives one empty line.
std::vector<CString> SplitLines(const CString& text)
{
    std::vector<CString> lines;
    std::string_view rest = text;
    while (true) {
        auto end = rest.find('\n');
        lines.emplace_back(rest.substr(0, end));
        if (end == rest.npos)
            return lines;
        rest.remove_prefix(end + 1);
    }
}

// The bytes of the longest start that is not wider; at least one character.
std::size_t FitText(CDC& dc, std::string_view text, int width)
{
    // Moves a length forward past the following bytes of a UTF-8 character, so that none is cut in
    // two.
    auto wholeCharacters = [&](std::size_t length) {
        while (length < text.size() && (static_cast<unsigned char>(text[length]) & 0xC0) == 0x80)
            ++length;
        return length;
    };
    // A binary search between a length that may be used and one that is too long. The first
    // character is accepted unmeasured, so a caller that removes the returned length always gets
    // ahead, however narrow the paper.
    std::size_t fits = wholeCharacters(std::min<std::size_t>(1, text.size())), tooLong = text.size() + 1;
    while (fits + 1 < tooLong) {
        auto middle = wholeCharacters((fits + tooLong) / 2);
        // No whole character is left between the bounds, and without this the loop wouldn't end.
        // For two characters of 3 bytes, of which one fits, the bounds become 3 and 6; the middle
        // of 4 moves up to 6, and 3 is returned.
        if (middle >= tooLong)
            break;
        (dc.GetTextExtent(CString(text.substr(0, middle))).cx <= width ? fits : tooLong) = middle;
    }
    return fits;
}

// Left, middle and right, parted by "&b"; the last part always stands at the right.
void DrawMargin(CDC& dc, const CRect& line, CString text)
{
    std::vector<CString> parts;
    for (int gap; (gap = text.Find("&b")) >= 0; text = text.Mid(gap + 2))
        parts.push_back(text.Left(gap));
    parts.push_back(text);
    for (std::size_t part = 0; part < parts.size(); ++part) {
        // The first part is tested before the last, so text without "&b" stands at the left, and
        // "A&bB" puts A at the left and B at the right.
        UINT place = part == 0 ? DT_LEFT : part + 1 == parts.size() ? DT_RIGHT : DT_CENTER;
        dc.DrawText(parts[part].Trim(), CRect(line), place | DT_SINGLELINE | DT_NOPREFIX);
    }
}

}

// Prints into a PDF file in the runtime folder and opens it with the system's viewer. Without such
// a folder nothing is printed.
BOOL CQOHtmlCtrl::IEDefaultPrintPreview(const char* header, const char* footer)
{
    auto folder = GetRuntimeFolder(); // a page may show accounts
    PrinterSettings settings { .file = folder + "/" + std::to_string(GetTickCount()) + ".pdf" };
    return !folder.IsEmpty() && PrintPages(settings, header, footer) && ShellExecute("open", settings.file);
}

// The engine prints its page itself, without header and footer. Plain HTML is reduced to its text,
// broken into lines that fit the paper and drawn page by page.
BOOL CQOHtmlCtrl::PrintPages(const PrinterSettings& printer, const char* header, const char* footer)
{
    constexpr int PointSize = 10;
    CDC dc;
    if (m_page)
        return m_page->Print(printer);
    // Notices when the window is destroyed while the printer is being opened; its views would be
    // gone by then.
    WindowGuard alive(this);
    if (!m_text || !dc.CreatePrinterDC(printer) || !alive)
        return FALSE;
    // Points become dots: at 300 dots per inch, 10 points are 42. The minus sign asks for that
    // height of the characters, not of their cells.
    CFont font("新細明體", -MulDiv(PointSize, dc.GetDeviceCaps(LOGPIXELSY), 72));
    CContextObjHandler selected(&dc, &font);
    CRect page { 0, 0, dc.GetDeviceCaps(HORZRES), dc.GetDeviceCaps(VERTRES) };
    int line = dc.GetTextExtent("國").cy * 5 / 4;
    // Four lines are kept free: header, footer and a gap beside each. A page of 3300 dots with
    // lines of 50 has room for 62, and a tiny one still for 1.
    int room = std::max(1, (page.Height() - 4 * line) / line);

    std::vector<CString> lines;
    auto text = GetHtmlDocContent();
    text.Replace("\t", "  "); // between the cells of a table
    for (auto& paragraph : SplitLines(text)) {
        std::string_view rest = paragraph;
        // Runs at least once, so an empty paragraph still takes up a line.
        do {
            auto length = FitText(dc, rest, page.Width());
            lines.emplace_back(rest.substr(0, length));
            rest.remove_prefix(length);
        } while (!rest.empty());
    }

    // Rounds up: 125 lines with room for 62 make 3 pages.
    int pages = std::max(1, (static_cast<int>(lines.size()) + room - 1) / room);
    if (dc.StartDoc(TextOfTag(m_text->GetHtml(), "title")) <= 0)
        return FALSE;
    for (int number = 1; number <= pages; ++number) {
        if (dc.StartPage() <= 0)
            return FALSE;
        DrawMargin(dc, { 0, 0, page.right, line }, FillIn(header, number, pages));
        for (int row = 0; row < room; ++row) {
            auto index = static_cast<std::size_t>((number - 1) * room + row);
            if (index < lines.size())
                dc.TextOut(0, (row + 2) * line, lines[index]);
        }
        DrawMargin(dc, { 0, page.bottom - line, page.right, page.bottom }, FillIn(footer, number, pages));
        dc.EndPage();
    }
    return dc.EndDoc() > 0;
}
