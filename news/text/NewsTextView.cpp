/*
 * Lays out and paints a news, with the links to its stocks in lines at the top and an HTML control
 * with the text below. New content, a new look and a new size all lead to Arrange, which works out
 * one rectangle for each stock. Painting and the mouse go by these rectangles, so the index of a
 * rectangle must stay that of its stock in m_news. Clicks go to the owner through the events.
 */
#include "news/text/NewsTextView.h"

#include "libs/controls/FontRef.h"
#include "libs/text/Texts.h"
#include "platform/gdi/guards.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT TextViewId = 9081;
constexpr int ColorLink = 23, Margin = 4, Gap = 8;
constexpr UINT LineFormat = DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX;

}

BEGIN_MESSAGE_MAP(CNewsTextView, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_LBUTTONDOWN()
ON_WM_RBUTTONUP()
ON_WM_SETFOCUS()
ON_WM_SETCURSOR()
ON_MESSAGE(WM_HTML_ACTIVATED, OnTextActivated)
END_MESSAGE_MAP()

BOOL CNewsTextView::Create(CWnd* parent, UINT id)
{
    constexpr int Options = 3;
    if (!CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, id)
        || !m_text.Create(CRect(), this, TextViewId, Options, 0, WS_VISIBLE))
        return FALSE;
    m_text.SetNoticeParent(TRUE);
    return TRUE;
}

void CNewsTextView::SetLook(const CColorSet& colors, CFontRef* font)
{
    // Only the pointer is kept and later layouts and paints use it, so the font must outlive the
    // view or be replaced by another call.
    m_font = font;
    m_back = colors.GetColor(ColorPaneBack);
    m_plain = colors.GetColor(ColorPlain);
    m_link = colors.GetColor(ColorLink);
    m_text.SetScrollBarColor(colors.GetStyleColumn());
    if (font && font->GetFont())
        m_text.SendMessageToDescendants(
            WM_SETFONT, reinterpret_cast<WPARAM>(font->GetFont()->GetSafeHandle()), TRUE, TRUE);
    Arrange();
}

void CNewsTextView::Show(NewsArticle news)
{
    m_news = std::move(news);
    // A news without a title counts as none, which is how Clear empties the text.
    m_text.SetHTML(m_news.title.IsEmpty() ? CString() : m_news.GetBody());
    m_text.MoveScrollBar();
    Arrange();
}

// The links stand in as many lines as they need, and leave the text at least half of the height.
void CNewsTextView::Arrange()
{
    CRect client;
    GetClientRect(client);
    // Stocks that find no room keep an empty rectangle, which no point hits.
    m_stockRects.assign(m_news.stocks.size(), {});
    int bottom = 0;
    if (m_font && !m_news.stocks.empty()) {
        CClientDC dc(this);
        int line = m_font->GetHeight() + Margin, x = Margin, y = 0;
        x += m_font->CalcTextSize(&dc, GetString(texts::RelatedSymbols)).cx;
        for (std::size_t i = 0; i < m_stockRects.size(); ++i) {
            int width = m_font->CalcTextSize(&dc, m_news.stocks[i].title).cx;
            // A link that already starts at the margin would gain nothing from a new line, so it
            // stays and is cut at the right edge.
            if (x + width > client.right && x > Margin) {
                x = Margin;
                y += line;
            }
            // The first line is placed however low the window is. With lines of 20 and a height of
            // 100 the limit is 50: the lines at 0 and 20 fit, the one at 40 would end at 60, so
            // its links and all later ones are dropped.
            if (y > 0 && y + line > client.bottom / 2)
                break;
            m_stockRects[i] = { x, y, std::min<int>(x + width, client.right), y + line };
            x += width + Gap;
            bottom = y + line;
        }
    }
    m_text.MoveWindow(0, bottom, client.right, std::max<int>(client.bottom - bottom, 0));
    Invalidate(FALSE);
}

void CNewsTextView::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // A size message can come before the text control exists.
    if (m_text.GetSafeHwnd())
        Arrange();
}

void CNewsTextView::DrawStocks(CDC& dc) const
{
    CRect client;
    GetClientRect(client);
    // Erasing is switched off, so this fill is what clears the old links.
    dc.FillSolidRect(client, m_back);
    if (!m_font || m_stockRects.empty())
        return;
    CContextObjHandler<CFont> font(&dc, m_font->GetFont());
    dc.SetBkMode(TRANSPARENT);
    CRect heading(Margin, 0, client.right, m_font->GetHeight() + Margin);
    dc.SetTextColor(m_plain);
    dc.DrawText(GetString(texts::RelatedSymbols), heading, LineFormat);
    dc.SetTextColor(m_link);
    for (std::size_t i = 0; i < m_stockRects.size(); ++i)
        dc.DrawText(m_news.stocks[i].title, CRect(m_stockRects[i]), LineFormat);
}

void CNewsTextView::OnPaint()
{
    CPaintDC dc(this);
    DrawStocks(dc);
}

void CNewsTextView::Draw(CDC& dc)
{
    DrawStocks(dc);
    CRect place;
    m_text.GetWindowRect(place);
    ScreenToClient(&place);
    // The origin stands at the corner of the text control while that draws, and goes back so that
    // the caller finds the context as it was.
    dc.OffsetViewportOrg(place.left, place.top);
    m_text.Printing(&dc);
    dc.OffsetViewportOrg(-place.left, -place.top);
}

// ---- Input --------------------------------------------------------------------------------------------------------

int CNewsTextView::HitTest(CPoint point) const
{
    auto found = std::ranges::find_if(m_stockRects, [&](auto& rect) { return rect.PtInRect(point); });
    return found == m_stockRects.end() ? -1 : static_cast<int>(found - m_stockRects.begin());
}

// The receivers get copies: what they open may bring another news here.
void CNewsTextView::OnLButtonDown(UINT, CPoint point)
{
    int stock = HitTest(point);
    auto id = stock < 0 ? CString() : m_news.stocks[stock].id;
    // The first event may destroy this window, and m_events with it.
    WindowGuard alive(this);
    m_events.onActivated();
    if (alive && stock >= 0)
        m_events.onStock(id);
}

void CNewsTextView::OnRButtonUp(UINT flags, CPoint point)
{
    int stock = HitTest(point);
    if (stock < 0)
        return CWnd::OnRButtonUp(flags, point);
    m_events.onStockMenu(CString(m_news.stocks[stock].id));
}

BOOL CNewsTextView::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    ::GetCursorPos(&point);
    ScreenToClient(&point);
    // The message also comes for the child window with the text, which sets its own cursor.
    if (window != this || HitTest(point) < 0)
        return CWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(LoadCursor(IDC_HAND));
    return TRUE;
}

LRESULT CNewsTextView::OnTextActivated(WPARAM, LPARAM)
{
    m_events.onActivated();
    return 1;
}
