/*
 * Shows web pages in a child window and prints their text. An HtmlView made in Create does the
 * displaying, so Create must come before a page is loaded; the methods that need the view test for
 * it first. Navigate asks the external handler, which may cancel, and then hands the request to
 * the view. The view reports back through OnComplete, OnLink and OnActivated, which pass the news
 * to the external handler, the default browser or the parent window. Printing does not use the
 * view's picture: it takes the text of the document, breaks it into lines and draws these page by
 * page.
 */
#include "libs/qoUI/HtmlCtrl.h"

#include "libs/qoUI/HtmlText.h"
#include "libs/qoUI/Pictures.h"
#include "libs/qoUtil/DefaultBrowser.h"
#include "libs/qoUtil/WebRequest.h"
#include "platform/backend/painter.h"
#include "platform/file/path.h"
#include "platform/sys/shell.h"
#include "platform/text/time.h"

#include <fstream>

int CHtmlExternal::OpenDefaultBrowser(const CString& address, const CString&)
{
    return CDefaultBrowserUtil::OpenDefaultBrowser(address);
}

IMPLEMENT_DYNCREATE(CQOHtmlCtrl, CWnd)

BEGIN_MESSAGE_MAP(CQOHtmlCtrl, CWnd)
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_HTML_RELAYOUT, OnRelayout)
END_MESSAGE_MAP()

CQOHtmlCtrl::~CQOHtmlCtrl()
{
    // Cleared before the window goes, so that no event during the teardown reaches a handler that
    // may already be gone.
    m_external = nullptr;
    if (m_hWnd)
        DestroyWindow();
}

BOOL CQOHtmlCtrl::Create(
    const RECT& rect, CWnd* parent, UINT id, int options, int colourStyle, DWORD style, CCreateContext*)
{
    m_options = options;
    m_colourStyle = colourStyle;
    if (!CWnd::Create(nullptr, "", style | WS_CHILD | WS_CLIPCHILDREN, rect, parent, id))
        return FALSE;
    // The view becomes a child of this window, so the window must exist first. The callbacks may
    // hold a bare `this`, because the control owns the view and drops it in PostNcDestroy.
    m_view = HtmlView::Make(*this,
        { [this](const CString& address) { OnComplete(address); }, [this](const CString& address) { OnLink(address); },
            [this] { OnActivated(); } });
    m_view->SetColours(colourStyle);
    CRect client;
    GetClientRect(client);
    // A WM_SIZE sent while the window was being created found no view yet, so the view gets its
    // first size here.
    OnSize(SIZE_RESTORED, client.Width(), client.Height());
    return TRUE;
}

// ---- Pages ------------------------------------------------------------------------------------------------------

BOOL CQOHtmlCtrl::Navigate(
    const char* address, int flags, const char* target, const char* headers, const char* postData, int)
{
    if (!m_view)
        return FALSE;
    m_request = { .address = address,
        .headers = headers ? headers : "",
        .postData = postData ? postData : "",
        .usesCookies = m_usesCookies };
    if (m_external) {
        CByteArray data;
        for (char byte : m_request.postData)
            data.Add(static_cast<BYTE>(byte));
        int isCancelled = 0;
        // The handler may destroy this window. The guard is tested before the cancel flag, and
        // after a failed test no member may be touched.
        WindowGuard guard(this);
        m_external->OnBeforeNavigate(m_request.address, static_cast<unsigned long>(flags), target ? target : "", data,
            m_request.headers, &isCancelled);
        if (!guard || isCancelled)
            return FALSE;
    }
    // The headers from SetHeader go on a copy, so m_request keeps just what the caller gave. They
    // are added when the caller passed headers, for which even an empty string counts, or when the
    // address is a session host. The caller's headers must end with a line break, or the first
    // added one would run into their last line.
    auto request = m_request;
    if (!m_headers.IsEmpty() && (headers || IsSessionHost(request.address)))
        request.headers += m_headers;
    m_view->Load(request);
    return TRUE;
}

void CQOHtmlCtrl::SetHTML(const char* text, int, const char* baseAddress)
{
    if (m_view)
        m_view->SetHtml(text, baseAddress ? baseAddress : "");
}

void CQOHtmlCtrl::FireEvent(const char* name, const std::vector<CString>& arguments, CString& result)
{
    // The view writes to a local text, so `result` stays as it was even if a failed Run has
    // already written something.
    CString answer;
    if (m_view && name && *name && m_view->Run(name, arguments, answer))
        result = answer;
}

void CQOHtmlCtrl::Stop()
{
    if (m_view)
        m_view->Stop();
}

void CQOHtmlCtrl::Refresh()
{
    if (m_view && !m_request.address.IsEmpty())
        m_view->Load(m_request);
}

void CQOHtmlCtrl::OnComplete(const CString& address)
{
    if (m_external)
        m_external->OnDocumentComplete(address);
}

void CQOHtmlCtrl::OnLink(const CString& address)
{
    if (m_opensLinks)
        CDefaultBrowserUtil::OpenDefaultBrowser(address);
    else if (auto* parent = GetParent())
        parent->SendMessage(WM_HTML_OPENOUTSIDE, reinterpret_cast<WPARAM>(address.GetString()));
}

void CQOHtmlCtrl::OnActivated()
{
    if (auto* parent = m_tellsParent ? GetParent() : nullptr)
        parent->SendMessage(WM_HTML_ACTIVATED);
}

CString CQOHtmlCtrl::GetHtmlDocContent()
{
    return m_view ? TextOfHtml(m_view->GetHtml()) : CString();
}

// FALSE means that no text was found: a missing tag and an empty one look the same to the caller.
BOOL CQOHtmlCtrl::GetHtmltagContent(const char* tag, CString& text)
{
    text = m_view ? TextOfTag(m_view->GetHtml(), tag) : CString();
    return !text.IsEmpty();
}

// ---- Look and input ---------------------------------------------------------------------------------------------

void CQOHtmlCtrl::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    if (m_view)
        m_view->GetWindow()->MoveWindow(0, 0, width, height);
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
    dc->FillSolidRect(client, GetControlColours(m_colourStyle).back);
    return TRUE;
}

// Runs the size handling again with the present size, which makes the view lay itself out anew.
LRESULT CQOHtmlCtrl::OnRelayout(WPARAM, LPARAM)
{
    CRect client;
    GetClientRect(client);
    OnSize(SIZE_RESTORED, client.Width(), client.Height());
    return 0;
}

void CQOHtmlCtrl::Copy()
{
    if (m_view)
        m_view->Copy();
}

BOOL CQOHtmlCtrl::IsSelectedNow() const
{
    return m_view && m_view->HasSelection();
}

void CQOHtmlCtrl::SetFocusToDocument()
{
    if (m_view)
        m_view->GetWindow()->SetFocus();
}

BOOL CQOHtmlCtrl::DoMouseWheel(UINT flags, short delta, CPoint point)
{
    // The wheel message goes to the topmost child of the view's window, where the scrolling
    // happens. An answer of 0 means by Windows custom that it was handled, and becomes TRUE here.
    auto* inner = m_view ? m_view->GetWindow()->GetTopWindow() : nullptr;
    return inner
        && inner->SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(static_cast<int>(flags), delta), MAKELPARAM(point.x, point.y))
        == 0;
}

void CQOHtmlCtrl::MoveScrollBar(int, int)
{
    if (m_view)
        m_view->ScrollToTop();
}

void CQOHtmlCtrl::SetScrollBarColor(int colourStyle)
{
    m_colourStyle = colourStyle;
    if (m_view)
        m_view->SetColours(colourStyle);
}

void CQOHtmlCtrl::ResizeControl(int width, int height)
{
    if (m_hWnd)
        SetWindowPos(nullptr, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CQOHtmlCtrl::Set3DBorder(BOOL border)
{
    // SWP_FRAMECHANGED is needed because Windows works out the frame again only when told to;
    // without it the new style would not show.
    if (m_hWnd)
        ModifyStyle(border ? 0 : WS_BORDER, border ? WS_BORDER : 0,
            SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

// ---- Picture and paper ------------------------------------------------------------------------------------------

BOOL CQOHtmlCtrl::SaveViewToImage(const char* path)
{
    CRect client;
    GetClientRect(client);
    if (!m_hWnd || client.IsRectEmpty())
        return FALSE;
    // The window paints itself into a surface in memory through the same path as Printing, child
    // windows included.
    auto surface = std::make_shared<Surface>(client.Width(), client.Height());
    CDC dc;
    dc.Attach(CreateDeviceContext({ .surface = surface.get(), .clip = { client } }));
    Printing(&dc);
    auto bytes = GetPainterBackend().EncodeImage(*surface, "PNG");
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    return !bytes.empty() && file.good();
}

void CQOHtmlCtrl::Printing(CDC* dc, int)
{
    if (dc && m_hWnd)
        Print(dc, PRF_CLIENT | PRF_CHILDREN | PRF_ERASEBKGND);
}

namespace {

// The codes are case-sensitive: "&p/&P" on page 2 of 5 becomes "2/5". "&b" is left in place, as
// DrawMargin splits the text there afterwards.
CString FillIn(const CString& text, int page, int pages)
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    CString result = text, date, time;
    date.Format("%04d/%02d/%02d", now.wYear, now.wMonth, now.wDay);
    time.Format("%02d:%02d", now.wHour, now.wMinute);
    result.Replace("&p", std::to_string(page));
    result.Replace("&P", std::to_string(pages));
    result.Replace("&d", date);
    result.Replace("&t", time);
    return result;
}

// Gives at least one line, even for an empty text, and a final line break adds an empty line:
// "a\n" becomes "a" and "".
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
    // Moves a length forward past UTF-8 continuation bytes (binary 10xxxxxx), so that a cut never
    // falls inside a character.
    auto wholeCharacters = [&](std::size_t length) {
        while (length < text.size() && (static_cast<unsigned char>(text[length]) & 0xC0) == 0x80)
            ++length;
        return length;
    };
    // The first character counts as fitting without being measured, so the loop in PrintPages
    // moves on even on a very narrow page. `tooLong` starts one past the end so that the whole
    // text can win. With five one-byte letters of which three fit, the pair goes from 1 and 6 to 3
    // and 6, then to 3 and 4, and the result is 3.
    std::size_t fits = wholeCharacters(std::min<std::size_t>(1, text.size())), tooLong = text.size() + 1;
    while (fits + 1 < tooLong) {
        auto middle = wholeCharacters((fits + tooLong) / 2);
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
        // Part 0 is tested first, so a text without "&b" stands at the left. Two parts go left and
        // right; only from three on is anything centred.
        UINT place = part == 0 ? DT_LEFT : part + 1 == parts.size() ? DT_RIGHT : DT_CENTER;
        dc.DrawText(parts[part].Trim(), CRect(line), place | DT_SINGLELINE | DT_NOPREFIX);
    }
}

}

BOOL CQOHtmlCtrl::IEDefaultPrintPreview(const char* header, const char* footer)
{
    PrinterSettings settings { .file = GetTempFolder() + "/" + std::to_string(GetTickCount()) + ".pdf" };
    // The file is opened only when all pages were written.
    return PrintPages(settings, header, footer) && ShellExecute("open", settings.file);
}

BOOL CQOHtmlCtrl::PrintPages(const PrinterSettings& printer, const char* header, const char* footer)
{
    constexpr int PointSize = 10;
    CDC dc;
    if (!m_view || !dc.CreatePrinterDC(printer))
        return FALSE;
    // Points become printer dots: at 600 dots per inch, 10 * 600 / 72 gives 83. The minus sign
    // asks for the height of the characters rather than of the line cell.
    CFont font("新細明體", -MulDiv(PointSize, dc.GetDeviceCaps(LOGPIXELSY), 72));
    CContextObjHandler selected(&dc, &font);
    CRect page { 0, 0, dc.GetDeviceCaps(HORZRES), dc.GetDeviceCaps(VERTRES) };
    int line = dc.GetTextExtent("國").cy * 5 / 4;
    // Four lines are kept free: the header, the footer and a blank line next to each. A page 7000
    // high with lines of 100 has room for 66 rows. At least 1, because the page count below
    // divides by it.
    int room = std::max(1, (page.Height() - 4 * line) / line);

    std::vector<CString> lines;
    for (auto& paragraph : SplitLines(GetHtmlDocContent())) {
        std::string_view rest = paragraph;
        // The test stands at the end so that an empty paragraph still gives a blank line. Lines
        // break where the width runs out, not between words.
        do {
            auto length = FitText(dc, rest, page.Width());
            lines.emplace_back(rest.substr(0, length));
            rest.remove_prefix(length);
        } while (!rest.empty());
    }

    // Rounds up: 133 lines at 66 a page give (133 + 65) / 66 = 3 pages.
    int pages = std::max(1, (static_cast<int>(lines.size()) + room - 1) / room);
    if (dc.StartDoc(TextOfTag(m_view->GetHtml(), "title")) <= 0)
        return FALSE;
    for (int number = 1; number <= pages; ++number) {
        if (dc.StartPage() <= 0)
            return FALSE;
        DrawMargin(dc, { 0, 0, page.right, line }, FillIn(header, number, pages));
        for (int row = 0; row < room; ++row) {
            // The last page may have fewer lines than rows, so the index is tested before use. Row
            // 0 is drawn at two lines down, below the header and its blank line.
            auto index = static_cast<std::size_t>((number - 1) * room + row);
            if (index < lines.size())
                dc.TextOut(0, (row + 2) * line, lines[index]);
        }
        DrawMargin(dc, { 0, page.bottom - line, page.right, page.bottom }, FillIn(footer, number, pages));
        dc.EndPage();
    }
    return dc.EndDoc() > 0;
}
