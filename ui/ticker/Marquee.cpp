/*
 * Runs the ticker window. On a tick the offset in m_line advances, the pixels scroll by the same
 * distance, and the paint fills the strip this uncovers. m_items holds the items and m_line only
 * their widths, so a change to one must reach the other through UpdateWidths or RemoveFirst.
 * Painting, hit tests and tips place an item by m_line and GetBand and therefore agree. m_hot and
 * m_pressed are indexes into m_items; no tick removes items while either is set.
 */
#include "ui/ticker/Marquee.h"

#include "libs/controls/FontRef.h"
#include "platform/ctl/tooltip.h"
#include "platform/win/painted.h"
#include "shell/AppValues.h"

namespace {

constexpr UINT_PTR StepTimer = 3;
constexpr UINT StepMs = 20;
constexpr UINT BackgroundCursor = 995;
constexpr int TallestMargin = 10; // above the text

}

IMPLEMENT_DYNAMIC(CMarquee, CWnd)

BEGIN_MESSAGE_MAP(CMarquee, CWnd)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_TIMER()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_LBUTTONUP()
ON_WM_RBUTTONDOWN()
ON_WM_CANCELMODE()
ON_WM_SETCURSOR()
ON_WM_CONTEXTMENU()
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, OnToolTipText)
END_MESSAGE_MAP()

BOOL CMarquee::Create(CWnd* parent, UINT id)
{
    if (!CWnd::Create(AfxRegisterWndClass(CS_DBLCLKS), "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(0, 0, 1, 1),
            parent, id))
        return FALSE;
    return EnableToolTips(TRUE);
}

void CMarquee::OnDestroy()
{
    EnableToolTips(FALSE);
    CWnd::OnDestroy();
}

// ---- Moving

bool CMarquee::CanRun() const
{
    return m_isOn && !m_isSuspended && IsOnScreen(m_hWnd);
}

// Brings the timer in line with CanRun and does nothing when they already agree. Hiding the window
// doesn't lead here by itself: the next tick notices it and stops the timer, and the paint on
// reappearing starts it again.
void CMarquee::UpdateTimer()
{
    if (!m_hWnd || CanRun() == m_isTicking)
        return;
    m_isTicking = !m_isTicking;
    if (m_isTicking)
        SetTimer(StepTimer, StepMs);
    else
        KillTimer(StepTimer);
}

void CMarquee::SetScrollState(bool isOn)
{
    m_isOn = isOn;
    UpdateTimer();
}

void CMarquee::Suspend(bool isSuspended)
{
    m_isSuspended = isSuspended;
    UpdateTimer();
}

void CMarquee::SetStoredSpeed(int speed)
{
    if (auto level = CMarqueeData::LevelOfStored(speed))
        SetSpeed(*level);
}

void CMarquee::OnTimer(UINT_PTR id)
{
    if (id != StepTimer)
        return CWnd::OnTimer(id);
    UpdateTimer();
    if (m_isTicking)
        Step();
}

void CMarquee::Step()
{
    // This tick only takes an item and places the line behind the right edge. If there is none,
    // the next tick asks again.
    if (m_line.IsEmpty()) {
        AppendItem();
        m_line.Restart();
        return;
    }
    if (m_dragX || m_isHeld || m_pressed || m_hot)
        return;
    if (m_pointer)
        SetHot(HitTest(*m_pointer)); // the text came to it
    if (m_hot)
        return;
    auto step = m_data.GetStepPixels();
    // Refresh must come before Advance, so that a new item is in place when the step uncovers its
    // first pixels.
    if (m_line.IsRepeating(step))
        Refresh();
    m_line.Advance(step);
    MoveContent(-step);
}

// m_line must already have moved by this distance, because UpdateWindow paints the uncovered strip
// at once from the new offset.
void CMarquee::MoveContent(int distance)
{
    auto band = GetBand();
    ScrollWindow(distance, 0, band, band);
    UpdateWindow();
}

bool CMarquee::AppendItem()
{
    auto item = TakeNextItem();
    if (!item)
        return false;
    CClientDC dc(this);
    item->Measure(dc, GetFonts());
    m_items.push_back(std::move(item));
    UpdateWidths();
    return true;
}

// Drops the items that have passed and adds one at the end. RemoveFirst shortens the offset too,
// so the remaining items keep their place on the screen. Whether a repetition shows is asked
// before AppendItem, which lengthens the line and can change the answer.
void CMarquee::Refresh()
{
    auto passed = m_line.CountPassed();
    m_items.erase(m_items.begin(), m_items.begin() + passed);
    m_line.RemoveFirst(passed);
    auto repeated = m_line.ShowsRepetition();
    if (AppendItem() && repeated)
        Invalidate(); // the new item stands between what repeats
}

void CMarquee::UpdateWidths()
{
    std::vector<int> widths;
    for (auto& item : m_items)
        widths.push_back(item->GetWidth());
    m_line.SetWidths(std::move(widths));
}

void CMarquee::ResetItems()
{
    m_items.clear();
    m_hot = m_pressed = {};
    UpdateWidths();
    m_line.Restart();
    if (m_hWnd)
        Invalidate();
}

void CMarquee::RemeasureAll()
{
    if (!m_hWnd)
        return;
    CClientDC dc(this);
    for (auto& item : m_items)
        item->Measure(dc, GetFonts());
    UpdateWidths();
}

void CMarquee::RemeasureAndRedraw()
{
    RemeasureAll();
    if (m_hWnd)
        Invalidate();
}

void CMarquee::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    m_line.SetViewWidth(width);
    RemeasureAndRedraw();
}

// Shrinks its own copy of the size until both fonts are lower than the window or Shrink gives up.
// The result depends on the window's height, so OnSize has to measure the items again.
MarqueeFonts CMarquee::FitFonts(CFontSize wanted) const
{
    CRect client;
    GetClientRect(client);
    auto isTooTall = [&](int kind) {
        auto* font = wanted.GetFontRef(kind);
        return font && font->GetHeight() >= client.Height();
    };
    while ((isTooTall(FontText) || isTooTall(FontDigit)) && wanted.Shrink()) { }
    return { wanted.GetFontRef(FontText), wanted.GetFontRef(FontDigit) };
}

// ---- Painting

CRect CMarquee::GetBand() const
{
    CRect band;
    GetClientRect(band);
    int tallest = 0;
    for (auto& item : m_items)
        tallest = std::max(tallest, item->GetHeight());
    // Centred within limits: with items 16 high, a window of 30 gives 7, one of 40 gives 10
    // instead of 12, and one of 16 gives 1 instead of 0.
    band.top = std::clamp((band.Height() - tallest) / 2, 1, TallestMargin);
    band.bottom = band.top + tallest;
    return band;
}

void CMarquee::OnPaint()
{
    CPaintDC dc(this);
    PaintTo(dc);
    UpdateTimer(); // whoever is painted can be seen again
}

void CMarquee::PaintTo(CDC& dc)
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    CRect client, clip;
    GetClientRect(client);
    dc.GetClipBox(clip);
    clip = clip & client;
    dc.FillSolidRect(clip, colors->GetColor(ColorPaneBack));
    MarqueeCanvas canvas { dc, *colors, GetFonts() };
    for (auto& place : m_line.FindAll(clip.left, clip.right)) {
        // The hot part is kept by item and not by place, so it is marked in each repetition in
        // view; SetHot redraws the whole band for that.
        auto hotPart = m_hot.item == place.item ? m_hot.part : 0;
        m_items[place.item]->Draw(canvas, { place.left, GetBand().top }, hotPart);
    }
}

// ---- The pointer

CMarquee::Hit CMarquee::HitTest(CPoint point) const
{
    auto place = m_line.Find(point.x);
    if (!place)
        return {};
    auto part = m_items[place->item]->HitTest(point - CSize(place->left, GetBand().top));
    return part ? Hit { place->item, part } : Hit();
}

void CMarquee::SetHot(Hit hit)
{
    if (hit == m_hot)
        return;
    m_hot = hit;
    InvalidateRect(GetBand());
}

void CMarquee::TrackPointer(std::optional<CPoint> point)
{
    m_pointer = point;
    auto hit = point ? HitTest(*point) : Hit();
    // During a press only the pressed part can be hot. Elsewhere nothing is, though the line still
    // waits for the release.
    SetHot(m_pressed && hit != m_pressed ? Hit() : hit);
}

void CMarquee::OnMouseMove(UINT flags, CPoint point)
{
    CWnd::OnMouseMove(flags, point);
    // Windows drops this request once it has sent WM_MOUSELEAVE, so each move renews it.
    TRACKMOUSEEVENT leave { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    ::TrackMouseEvent(&leave);
    if (!m_dragX)
        return TrackPointer(point);
    m_pointer = point;
    if (auto distance = point.x - std::exchange(*m_dragX, static_cast<int>(point.x)))
        MoveContent(m_line.Drag(distance));
}

void CMarquee::OnMouseLeave()
{
    TrackPointer({});
}

void CMarquee::Press(CPoint point, bool isDoubleClick)
{
    auto hit = HitTest(point);
    if (hit && OnItemPressed(*m_items[hit.item], hit.part, isDoubleClick))
        return;
    m_pressed = hit;
    if (!hit)
        m_dragX = point.x;
    // With the capture, the release arrives even when the pointer has left the window.
    SetCapture();
}

// Also runs for the right button and WM_CANCELMODE; if nothing was pressed, the capture isn't
// touched. The last line finds the hot part anew, because a drag doesn't update it.
void CMarquee::EndPress()
{
    bool wasDown = m_pressed || m_dragX;
    m_pressed = {};
    m_dragX.reset();
    if (wasDown && GetCapture() == this)
        ::ReleaseCapture();
    TrackPointer(m_pointer);
}

void CMarquee::OnLButtonUp(UINT flags, CPoint point)
{
    EndPress();
    if (auto hit = HitTest(point))
        OnItemReleased(*m_items[hit.item], hit.part);
}

BOOL CMarquee::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    auto* colors = GetColorSetOf(this);
    if (window != this || !colors)
        return CWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(LoadCursor(m_hot ? static_cast<UINT>(colors->GetStyleBitmapId()) : BackgroundCursor));
    return TRUE;
}

void CMarquee::OnContextMenu(CWnd*, CPoint screen)
{
    auto point = screen;
    ScreenToClient(&point);
    auto hit = HitTest(point);
    if (!hit || !OnItemMenu(*m_items[hit.item], hit.part, screen))
        OnBackgroundMenu(screen);
}

// ---- Tips

INT_PTR CMarquee::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    constexpr int PartsAnItem = 10;
    auto hit = HitTest(point);
    if (!hit || m_items[hit.item]->GetToolTipText(hit.part).IsEmpty())
        return -1;
    // One number for item and part: item 3, part 2 gives 32. Parts must stay below 10, or two
    // tools could share a number.
    auto tool = hit.item * PartsAnItem + hit.part;
    if (info) {
        auto place = *m_line.Find(point.x);
        auto rect = m_items[hit.item]->GetPartRect(hit.part) + CPoint(place.left, GetBand().top);
        *info = { .hwnd = m_hWnd, .uId = static_cast<UINT_PTR>(tool), .rect = rect, .lpszText = LPSTR_TEXTCALLBACK };
    }
    return tool;
}

BOOL CMarquee::OnToolTipText(UINT, NMHDR* header, LRESULT*)
{
    if (!m_hot)
        return FALSE;
    // Kept in a member because the tooltip reads the text after this handler has returned.
    m_tipText = m_items[m_hot.item]->GetToolTipText(m_hot.part);
    reinterpret_cast<TOOLTIPTEXT*>(header)->lpszText = m_tipText;
    return TRUE;
}
