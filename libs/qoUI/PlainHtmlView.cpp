/*
 * Shows pages as plain text in a read-only edit control, and is the view that HtmlView::Make gives
 * unless another factory is set. Load fetches the page on a thread of its own, which posts
 * WM_PAGE_ARRIVED when the reply is there; OnArrived then decodes it and passes it to Show.
 * SetHtml reaches Show directly. A new page first stops the one still loading, and a running
 * number tells late messages from the awaited one. Clicks on links and focus changes go out
 * through the events.
 */
#include "libs/qoUI/HtmlCtrl.h"
#include "libs/qoUI/HtmlText.h"
#include "libs/qoUI/Pictures.h"
#include "platform/ctl/richedit.h"
#include "platform/net/http.h"

#include <mutex>
#include <thread>

namespace {

constexpr UINT WM_PAGE_ARRIVED = WM_APP + 1;
constexpr UINT TextId = 1;

// Pages as readable text: what a reader needs of news, notices and messages.
class PlainHtmlView : public CWnd, public HtmlView {
public:
    PlainHtmlView(CWnd& parent, Events events)
        : m_events(std::move(events))
    {
        CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, {}, &parent, 0);
        m_text.Create(WS_CHILD | WS_VISIBLE | WS_VSCROLL | ES_MULTILINE | ES_READONLY, {}, this, TextId);
        m_text.SendMessage(EM_AUTOURLDETECT, TRUE);
    }
    ~PlainHtmlView() override
    {
        // Cancels a running request. Its thread may still go on for a while, but it works on its
        // own share of the Loading object and never on this view.
        PlainHtmlView::Stop();
        if (m_hWnd)
            DestroyWindow();
    }

    CWnd* GetWindow() override { return this; }

    void Load(const HtmlPageRequest& request) override
    {
        Stop();
        // A blank page needs no thread: it is shown at once, so onComplete runs before Load
        // returns.
        if (request.address.IsEmpty() || request.address.CompareNoCase("about:blank") == 0)
            return Show("", request.address);
        HttpRequest http { .address = request.address, .usesCookies = request.usesCookies };
        // The presence of post data alone decides between GET and POST.
        if (!request.postData.empty()) {
            http.method = "POST";
            http.body = request.postData;
            http.headers.push_back({ "Content-Type", "application/x-www-form-urlencoded" });
        }
        CString lines = request.headers, line;
        // Tokenize skips empty lines and gives an empty text at the end, which stops the loop.
        // Only the first colon parts name and value, so a value may hold colons; a line without a
        // name is dropped.
        for (int start = 0; !(line = lines.Tokenize("\r\n", start)).IsEmpty();) {
            if (int colon = line.Find(":"); colon > 0)
                http.headers.push_back({ line.Left(colon), line.Mid(colon + 1).Trim() });
        }
        // The thread keeps what it works on; the window takes the page only when it still waits for it.
        m_loading = std::make_shared<Loading>();
        // The number is raised and copied here, on the window's thread. The reply needs no lock,
        // because the window reads it only after the message, which is posted once Send has
        // returned.
        std::thread([loading = m_loading, http = std::move(http), window = m_hWnd, number = ++m_lastLoading] {
            loading->reply = loading->session.Send(http);
            ::PostMessage(window, WM_PAGE_ARRIVED, number);
        }).detach();
    }

    void SetHtml(const CString& html, const CString& baseAddress) override
    {
        Stop();
        Show(html, baseAddress);
    }

    void Stop() override
    {
        // Emptying m_loading also makes the window ignore a message that is already waiting in its
        // queue.
        if (auto loading = std::exchange(m_loading, nullptr))
            loading->session.Cancel();
    }

    CString GetHtml() const override { return m_html; }

    CSize GetDocumentSize() const override
    {
        CRect client;
        GetClientRect(client);
        CString text;
        m_text.GetWindowText(text);
        CClientDC dc(nullptr);
        CContextObjHandler font(&dc, m_text.GetFont());
        // DT_CALCRECT keeps this width and lets the height grow with the wrapped lines. At least
        // 1, as the client area may still be empty.
        CRect needed { 0, 0, std::max(1, client.Width() - 24), 0 };
        dc.DrawText(text, needed, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX);
        return { client.Width(), needed.Height() + 8 };
    }

    bool HasSelection() const override
    {
        int start = 0, end = 0;
        m_text.GetSel(start, end);
        return start != end;
    }
    void Copy() override { m_text.Copy(); }
    void ScrollToTop() override { m_text.SetSel(0, 0); }

    void SetColours(int colourStyle) override
    {
        auto& colours = GetControlColours(colourStyle);
        m_text.SetBackgroundColor(FALSE, colours.back);
        // The old brush must be released before the same object can hold a new one.
        m_back.DeleteObject();
        m_back.CreateSolidBrush(colours.back);
        m_backColour = colours.back;
        m_textColour = colours.text;
        Invalidate();
    }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        switch (message) {
        case WM_SIZE:
            m_text.MoveWindow(0, 0, LOWORD(lParam), HIWORD(lParam));
            break;
        case WM_SETFOCUS:
            m_text.SetFocus();
            return 0;
        case WM_CTLCOLOREDIT:
        // A read-only edit control asks for its colours with this message instead of
        // WM_CTLCOLOREDIT.
        case WM_CTLCOLORSTATIC:
            if (!m_back.GetSafeHandle())
                break;
            if (auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam))) {
                dc->SetTextColor(m_textColour);
                dc->SetBkColor(m_backColour);
            }
            // The control paints with the brush after this call, so it has to be a member and not
            // a local.
            return reinterpret_cast<LRESULT>(m_back.GetSafeHandle());
        case WM_PAGE_ARRIVED:
            // The number rules out pages that a later Load has replaced, and m_loading those that
            // were stopped.
            if (wParam == m_lastLoading && m_loading)
                OnArrived();
            return 0;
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

private:
    struct Loading {
        HttpSession session;
        HttpReply reply;
    };

    void OnArrived()
    {
        // Taken out of the member before Show, because onComplete may start the next Load. The
        // local pointer keeps `reply` alive meanwhile.
        auto loading = std::exchange(m_loading, nullptr);
        auto& reply = loading->reply;
        if (reply)
            return Show(DecodeHtml(reply.body, reply.GetHeader("Content-Type")), reply.address);
        // A failure is shown as a page too, so onComplete comes in either case.
        Show("<p>" + (reply.errorText.IsEmpty() ? CString("無法顯示網頁。") : reply.errorText) + "</p>", reply.address);
    }

    void Show(const CString& html, const CString& address)
    {
        m_html = html;
        auto text = TextOfHtml(html);
        // Addresses behind other words follow them, where they can be clicked.
        for (auto& link : LinksOfHtml(html)) {
            // Only addresses with a scheme are added, and only when the text doesn't hold them
            // yet, so a second link to the same address adds nothing.
            if (link.address.Find("://") > 0 && text.Find(link.address) < 0)
                text += "\n" + link.text + ": " + link.address;
        }
        m_text.SetWindowText(text);
        // Comes last, so that the handler already finds the new page in GetHtml and in the
        // control.
        m_events.onComplete(address);
    }

    Events m_events;
    CRichEditCtrl m_text;
    CString m_html;
    CBrush m_back;
    COLORREF m_backColour = 0;
    COLORREF m_textColour = 0;
    std::shared_ptr<Loading> m_loading; // while a page is on its way
    WPARAM m_lastLoading = 0;
};

HtmlView::Factory& TheFactory()
{
    // Made at the first call, so SetFactory works even from the start-up code of another source
    // file.
    static HtmlView::Factory factory = [](CWnd& parent, HtmlView::Events events) {
        return std::make_unique<PlainHtmlView>(parent, std::move(events));
    };
    return factory;
}

}

// Affects only views made afterwards. The factory must not be empty and must give a view, as
// CQOHtmlCtrl::Create uses the result untested.
void HtmlView::SetFactory(Factory factory)
{
    TheFactory() = std::move(factory);
}
std::unique_ptr<HtmlView> HtmlView::Make(CWnd& parent, Events events)
{
    return TheFactory()(parent, std::move(events));
}
