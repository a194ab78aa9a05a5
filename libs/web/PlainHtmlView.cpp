/*
 * Shows HTML as plain text in a read-only rich edit that fills the window. Show turns the HTML
 * into text and breaks overlong words before the field gets it. The field reports links, focus and
 * color requests to WindowProc, which passes the first two on to the owner's callbacks.
 */
#include "libs/web/PlainHtmlView.h"

#include "libs/controls/Pictures.h"
#include "libs/web/HtmlText.h"
#include "platform/text/mbcs.h"

namespace {

constexpr UINT TextId = 1;

// To wrap a word the field takes the square of its length.
std::string BreakLongWords(std::string_view text)
{
    constexpr int LongestWord = 2000;
    std::string broken;
    int length = 0;
    for (std::size_t at = 0; at < text.size();) {
        auto start = at;
        // NextCharacter moves on by a whole character, so a break can't split one. A word of 4500
        // characters gets a line break before its 2001st and 4001st, and its last piece has 500.
        length = NextCharacter(text, at) <= ' ' ? 0 : length + 1;
        if (length > LongestWord) {
            broken += '\n';
            length = 1;
        }
        broken += text.substr(start, at - start);
    }
    return broken;
}

}

PlainHtmlView::PlainHtmlView(CWnd& parent, Events events)
    : m_events(std::move(events))
{
    CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, {}, &parent, 0);
    m_text.Create(WS_CHILD | WS_VISIBLE | WS_VSCROLL | ES_MULTILINE | ES_READONLY, {}, this, TextId);
    m_text.SendMessage(EM_AUTOURLDETECT, TRUE);
}

PlainHtmlView::~PlainHtmlView()
{
    // Destroyed here, while m_text and the callbacks still exist and messages still reach this
    // class's WindowProc; in the base destructor both would be gone.
    if (m_hWnd)
        DestroyWindow();
}

void PlainHtmlView::Show(const CString& html)
{
    m_html = html;
    m_text.SetWindowText(CString(BreakLongWords(TextWithAddresses(html))));
}

CSize PlainHtmlView::GetDocumentSize() const
{
    CRect client;
    GetClientRect(client);
    CString text;
    m_text.GetWindowText(text);
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, m_text.GetFont());
    // A client narrower than 25 would leave no width to wrap at, hence the 1. At 300 the text
    // wraps at 276, and a text 160 high gives 300 by 168.
    CRect needed { 0, 0, std::max(1, client.Width() - 24), 0 };
    dc.DrawText(text, needed, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX);
    return { client.Width(), needed.Height() + 8 };
}

bool PlainHtmlView::HasSelection() const
{
    int start = 0, end = 0;
    m_text.GetSel(start, end);
    return start != end;
}

void PlainHtmlView::SetColors(int colorStyle)
{
    auto& colors = GetControlColors(colorStyle);
    m_text.SetBackgroundColor(FALSE, colors.back);
    // A CBrush must give up its old handle before it can take a new one.
    m_back.DeleteObject();
    m_back.CreateSolidBrush(colors.back);
    m_backColor = colors.back;
    m_textColor = colors.text;
    Invalidate();
}

LRESULT PlainHtmlView::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_SIZE:
        m_text.MoveWindow(0, 0, LOWORD(lParam), HIWORD(lParam));
        break;
    case WM_SETFOCUS:
        m_text.SetFocus();
        return 0;
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORSTATIC:
        // Without SetColors there is no brush, and the default colors apply.
        if (!m_back.GetSafeHandle())
            break;
        if (auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam))) {
            dc->SetTextColor(m_textColor);
            dc->SetBkColor(m_backColor);
        }
        return reinterpret_cast<LRESULT>(m_back.GetSafeHandle());
    case WM_NOTIFY:
        if (auto* header = reinterpret_cast<NMHDR*>(lParam); header->code == EN_LINK)
            m_events.onLink(reinterpret_cast<ENLINK*>(header)->link);
        break;
    case WM_COMMAND:
        if (HIWORD(wParam) == EN_SETFOCUS)
            m_events.onActivated();
        break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}
