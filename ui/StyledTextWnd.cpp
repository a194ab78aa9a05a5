#include "ui/StyledTextWnd.h"

#include "libs/web/HtmlCtrl.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT StyledTextScrollBarId = 1;
constexpr int LineHeight = 20;

}

BEGIN_MESSAGE_MAP(CStyledTextWnd, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

BOOL CStyledTextWnd::Create(CWnd& parent, UINT id)
{
    return CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), &parent, id)
        && m_scrollBar.Create(nullptr, "", WS_CHILD, CRect(), this, StyledTextScrollBarId, FALSE, 0);
}

void CStyledTextWnd::SetHtml(const CString& html)
{
    m_document = std::make_unique<CHtmlDocument>(html);
    Arrange();
}

void CStyledTextWnd::SetColors(const CColorSet& colors)
{
    m_back = colors.GetColor(ColorPaneBack);
    m_scrollBar.ColorSetChange(colors.GetStyleColumn());
    Invalidate(FALSE);
}

int CStyledTextWnd::GetPageHeight() const
{
    CRect client;
    GetClientRect(&client);
    return client.Height();
}

void CStyledTextWnd::Arrange()
{
    CRect client;
    GetClientRect(&client);
    if (!m_document || client.IsRectEmpty())
        return;
    m_width = client.Width();
    m_height = m_document->SetWidth(m_width);
    if (m_height > client.Height()) {
        m_width -= CFlatScrollbar::Thickness;
        m_height = m_document->SetWidth(m_width);
    }
    m_scrollBar.MoveWindow(CRect(m_width, 0, client.right, client.bottom));
    m_scrollBar.ShowWindow(m_width < client.right ? SW_SHOWNA : SW_HIDE);
    ScrollTo(m_top);
}

void CStyledTextWnd::ScrollTo(int top)
{
    int page = GetPageHeight();
    m_top = std::clamp(top, 0, std::max(0, m_height - page));
    m_scrollBar.SetScrollInfo({ .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
        .nMax = m_height - 1,
        .nPage = static_cast<UINT>(page),
        .nPos = m_top });
    Invalidate(FALSE);
}

void CStyledTextWnd::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    int page = std::max(LineHeight, GetPageHeight() - LineHeight);
    if (code == SB_THUMBPOSITION || code == SB_THUMBTRACK)
        ScrollTo(static_cast<int>(position));
    else if (code == SB_PAGEUP || code == SB_PAGEDOWN)
        ScrollTo(m_top + (code == SB_PAGEUP ? -page : page));
    else if (code == SB_LINEUP || code == SB_LINEDOWN)
        ScrollTo(m_top + (code == SB_LINEUP ? -LineHeight : LineHeight));
}

void CStyledTextWnd::ScrollByKey(UINT key)
{
    constexpr std::pair<UINT, UINT> Codes[]
        = { { VK_PRIOR, SB_PAGEUP }, { VK_NEXT, SB_PAGEDOWN }, { VK_UP, SB_LINEUP }, { VK_DOWN, SB_LINEDOWN } };
    auto* code = std::ranges::find(Codes, key, &std::pair<UINT, UINT>::first);
    if (code != std::end(Codes))
        SendMessage(WM_VSCROLL, code->second);
}

BOOL CStyledTextWnd::OnMouseWheel(UINT, short delta, CPoint)
{
    constexpr int LinesOfNotch = 3;
    ScrollTo(m_top - delta * LinesOfNotch * LineHeight / WHEEL_DELTA);
    return TRUE;
}

void CStyledTextWnd::OnMouseMove(UINT, CPoint point)
{
    bool isOnLink = m_document && !m_document->GetLinkAt(point + CPoint(0, m_top)).IsEmpty();
    ::SetCursor(LoadCursor(isOnLink ? IDC_HAND : IDC_ARROW));
}

void CStyledTextWnd::OnLButtonUp(UINT, CPoint point)
{
    auto address = m_document ? m_document->GetLinkAt(point + CPoint(0, m_top)) : CString();
    if (!address.IsEmpty())
        GetParent()->SendMessage(WM_HTML_OPENOUTSIDE, reinterpret_cast<WPARAM>(address.GetString()));
}

void CStyledTextWnd::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    PrintTo(dc, client);
}

void CStyledTextWnd::PrintTo(CDC& dc, const CRect& place) const
{
    dc.FillSolidRect(place, m_back);
    if (m_document)
        m_document->Draw(dc, { place.left, place.top, place.left + m_width, place.bottom }, m_top);
}
