/*
 * Shows a popup with a bold title above its text and hides it by timers. ShowTipWindow stores
 * where and how long, then calls Place at once or through the delay timer. Place measures the
 * texts, finds room in the work area, shows the window without activating it and starts the timers
 * that end it. OnPaint uses the same margins and line space as Place, so the two must change
 * together.
 */
#include "platform/toolkit/dialogs/TipWindow.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CXTTipWindow, CWnd)

BEGIN_MESSAGE_MAP(CXTTipWindow, CWnd)
ON_WM_PAINT()
ON_WM_TIMER()
END_MESSAGE_MAP()

namespace {

// DelayTimer puts off showing, ElapseTimer limits the time shown, and WatchTimer looks at
// intervals whether the pointer has left the rectangle.
enum : UINT_PTR { DelayTimer = 1, ElapseTimer, WatchTimer };
constexpr UINT WatchMs = 200;
constexpr int PointerHeight = 20;

CFont& TitleFont()
{
    static CFont font;
    // Made on first use from the default font and then kept.
    if (!font.GetSafeHandle()) {
        LOGFONT description;
        theme::GetDefaultFont().GetLogFont(&description);
        description.lfWeight = FW_BOLD;
        font.CreateFontIndirect(description);
    }
    return font;
}

CSize Measure(CDC& dc, CFont& font, const CString& text)
{
    if (text.IsEmpty())
        return {};
    CContextObjHandler selected(&dc, &font);
    CRect rect;
    dc.DrawText(text, rect, DT_CALCRECT | DT_NOPREFIX);
    return rect.Size();
}

}

CXTTipWindow::~CXTTipWindow()
{
    if (m_hWnd)
        DestroyWindow();
}

BOOL CXTTipWindow::Create(CWnd* owner)
{
    return CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, AfxRegisterWndClass(0), "", WS_POPUP, 0, 0, 0,
        0, HandleOf(owner), nullptr);
}

void CXTTipWindow::SetTipText(const CString& title, const CString& text)
{
    m_title = title;
    m_text = text;
    // New texts need another size. Placing the tip again also restarts its timers.
    if (m_hWnd && IsWindowVisible())
        Place();
}

void CXTTipWindow::ShowTipWindow(const CRect& over, CPoint at, UINT delayMs, UINT elapseMs, bool isCentred)
{
    m_over = over;
    m_at = at;
    m_elapseMs = elapseMs;
    m_isCentred = isCentred;
    if (delayMs)
        SetTimer(DelayTimer, delayMs);
    else
        Place();
}

void CXTTipWindow::HideTipWindow()
{
    // Includes the delay timer, so a tip still waiting doesn't appear after all.
    for (auto timer : { DelayTimer, ElapseTimer, WatchTimer })
        KillTimer(timer);
    ShowWindow(SW_HIDE);
}

void CXTTipWindow::Place()
{
    CClientDC dc(nullptr);
    CSize title = Measure(dc, TitleFont(), m_title), text = Measure(dc, theme::GetDefaultFont(), m_text);
    // The last 2 are the border. A title of 80 x 16 above a text of 120 x 32, with margins of 4
    // and a line space of 2, gives 130 x 60.
    CSize size { std::max(title.cx, text.cx) + 2 * m_margins.cx + 2,
        title.cy + text.cy + (title.cy && text.cy ? m_lineSpace : 0) + 2 * m_margins.cy + 2 };
    CPoint corner { m_isCentred ? m_over.CenterPoint().x - size.cx / 2 : m_at.x,
        m_isCentred ? m_over.bottom : m_at.y + PointerHeight };
    CRect room = CXTPDrawHelpers::GetWorkArea(m_at);
    // The upper limit must not fall below the lower one for std::clamp; a tip wider than the work
    // area starts at its left edge.
    corner.x = std::clamp(corner.x, room.left, std::max(room.left, room.right - size.cx));
    // Without room below, the tip goes above the rectangle, so as not to cover it.
    if (corner.y + size.cy > room.bottom)
        corner.y = m_over.top - size.cy;
    SetWindowPos(nullptr, corner.x, corner.y, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
    ShowWindow(SW_SHOWNA);
    Invalidate(FALSE);
    if (m_elapseMs)
        SetTimer(ElapseTimer, m_elapseMs);
    SetTimer(WatchTimer, WatchMs);
}

void CXTTipWindow::OnTimer(UINT_PTR id)
{
    POINT pointer;
    if (id == DelayTimer) {
        KillTimer(DelayTimer);
        // WatchTimer runs with an elapse time too, so leaving the rectangle hides the tip in
        // either case.
        Place();
    } else if (id == ElapseTimer || (::GetCursorPos(&pointer) && !m_over.PtInRect(pointer)))
        HideTipWindow();
}

void CXTTipWindow::OnPaint()
{
    CPaintDC dc(this);
    CXTPClientRect client(this);
    dc.FillSolidRect(client, theme::Adapt(theme::Tip));
    dc.Draw3dRect(client, theme::Adapt(theme::TipBorder), theme::Adapt(theme::TipBorder));
    dc.SetBkMode(TRANSPARENT);
    CColorText color(&dc, theme::Adapt(theme::Text));
    CRect rect = client;
    // One more than the margins, for the border.
    rect.DeflateRect(m_margins.cx + 1, m_margins.cy + 1);
    if (!m_title.IsEmpty()) {
        CContextObjHandler font(&dc, &TitleFont());
        dc.DrawText(m_title, rect, DT_NOPREFIX);
        rect.top += Measure(dc, TitleFont(), m_title).cy + m_lineSpace;
    }
    CContextObjHandler font(&dc, &theme::GetDefaultFont());
    dc.DrawText(m_text, rect, DT_NOPREFIX);
}
