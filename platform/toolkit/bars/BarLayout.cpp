/*
 * Arranges toolbars along the sides of a site, in floating frames and while they are dragged. Each
 * bar carries its row and its order in the row; GetBars sorts by them, LayOut turns them into
 * rectangles and rows, and PlaceBars moves the windows there, so LayOut has to come first. BarDrag
 * changes row and order as the mouse moves and asks the command bars to dock or float the bar. It
 * finds the row under the mouse in what the last LayOut left behind.
 */
#include "platform/toolkit/bars/BarLayout.h"

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"

// ---- Rows along a side ------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CXTPDockBar, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_RBUTTONDOWN()
END_MESSAGE_MAP()

namespace {

constexpr int Unlimited = 32000;
constexpr int ShortestBar = 56; // gripper, a button and the chevron
constexpr int FrameWidth = 3;
constexpr int CaptionHeight = 16;
constexpr int DockReach = 24; // how near to a side a bar must be dragged

}

BOOL CXTPDockBar::Create(CWnd* site)
{
    auto* name = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    // Indexed by m_side, so the order must follow the values of the four docked positions.
    constexpr UINT ids[] = { 0xE81B, 0xE81E, 0xE81C, 0xE81D }; // of a frame's sides
    return CreateEx(0, name, "", WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS, CRect(), site, ids[m_side]);
}

std::vector<CXTPToolBar*> CXTPDockBar::GetBars() const
{
    std::vector<CXTPToolBar*> bars;
    for (int i = 0; i < m_bars->GetCount(); ++i) {
        auto* bar = m_bars->GetAt(i);
        if (bar->IsDocked() && bar->IsVisible() && bar->GetPosition() == m_side)
            bars.push_back(bar);
    }
    // Stable, so bars with equal row and order keep their order in the list of bars and do not
    // change places between layouts.
    std::ranges::stable_sort(bars, {}, [](auto* bar) { return std::pair(bar->m_row, bar->m_order); });
    return bars;
}

int CXTPDockBar::LayOut(int length)
{
    m_places.clear();
    m_rows.clear();
    auto bars = GetBars();
    auto along = [this](SIZE size) -> int { return IsVertical() ? size.cy : size.cx; };
    auto across = [this](SIZE size) -> int { return IsVertical() ? size.cx : size.cy; };
    auto isStretched = [](CXTPToolBar* bar) { return (bar->GetDockingFlags() & xtpDockStretched) != 0; };

    int top = 0;
    for (std::size_t first = 0; first < bars.size();) {
        // As many of the row as fit; the last one may give way a little, the rest go to a row below.
        std::vector<int> lengths;
        int used = 0;
        std::size_t end = first;
        // A row ends at a bar with another row number or before a stretched bar, which has to come
        // first in a row. The first bar is taken whatever its length, so the outer loop moves on
        // even when nothing fits.
        while (
            end < bars.size() && bars[end]->m_row == bars[first]->m_row && (end == first || !isStretched(bars[end]))) {
            int wanted = along(bars[end]->CalcSize(Unlimited, IsVertical()));
            int room = length - used;
            // In a length of 500 with 300 used, a bar that wants 250 stays and gets the remaining
            // 200, as that is more than three fifths of it, 150. One that wants 400 would need 240
            // and goes to the next row.
            if (end > first && wanted > room && room < std::max(ShortestBar, wanted * 3 / 5))
                break;
            lengths.push_back(std::min(wanted, std::max(room, 0)));
            used += lengths.back();
            if (isStretched(bars[end++]))
                break;
        }
        if (isStretched(bars[first]))
            lengths.front() = length;
        int thickness = 0;
        // Asked again with the final lengths, since a bar that was cut short may need another
        // thickness. The thickest bar decides for the row.
        for (std::size_t i = first; i < end; ++i)
            thickness = std::max(thickness, across(bars[i]->CalcSize(lengths[i - first], IsVertical())));
        int at = 0;
        for (std::size_t i = first; i < end; ++i) {
            CRect place = IsVertical() ? CRect(top, at, top + thickness, at + lengths[i - first])
                                       : CRect(at, top, at + lengths[i - first], top + thickness);
            m_places.push_back({ bars[i], place });
            at += lengths[i - first] + 1;
        }
        // Keeps the bars' own row number, not an index: when a row overflows, several entries
        // carry the same number. DockAt gives this number to a bar dropped there.
        m_rows.push_back({ top, top + thickness, bars[first]->m_row });
        top += thickness;
        first = end;
    }
    return top;
}

void CXTPDockBar::PlaceBars()
{
    for (auto& [bar, rect] : m_places) {
        if (bar->GetSafeHwnd()) {
            bar->MoveWindow(rect, FALSE);
            bar->PlaceControls();
        }
    }
}

void CXTPDockBar::OnPaint()
{
    CPaintDC dc(this);
    XTPPaintManager()->FillDockBar(&dc, CXTPClientRect(this), IsVertical());
}

void CXTPDockBar::OnRButtonDown(UINT, CPoint point)
{
    auto bars = GetBars();
    // The click hit no bar, so the first one that has a context menu shows it; without one nothing
    // happens.
    auto found = std::ranges::find_if(bars, [](auto* bar) { return bar->HasContextMenu(); });
    if (found == bars.end())
        return;
    ClientToScreen(&point);
    m_bars->ShowContextMenu(*found, point);
}

// ---- Floating bars ----------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CXTPFloatingFrame, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_CLOSE()
END_MESSAGE_MAP()

BOOL CXTPFloatingFrame::Create(CWnd* site)
{
    auto* name = AfxRegisterWndClass(CS_DBLCLKS | CS_DROPSHADOW, LoadCursor(IDC_ARROW));
    // The top-level window becomes the owner: Windows keeps the frame above it and destroys the
    // frame along with it.
    return CreateEx(WS_EX_TOOLWINDOW, name, "", WS_POPUP | WS_CLIPCHILDREN, 0, 0, 0, 0,
        HandleOf(site->GetTopLevelParent()), nullptr);
}

CXTPToolBar* CXTPFloatingFrame::GetBar() const
{
    // Finds only a window object that already exists, so a bar that is gone gives null; callers
    // have to test for that.
    return DYNAMIC_DOWNCAST(CXTPToolBar, CWnd::FromHandlePermanent(m_bar));
}

void CXTPFloatingFrame::FitBar(CPoint at)
{
    auto* bar = GetBar();
    if (!bar)
        return;
    auto size = bar->CalcSize(std::max(200, CXTPDrawHelpers::GetWorkArea(at).Width() / 2), FALSE);
    // A bar of 200 by 26 gets a frame of 206 by 48: 3 on each side, and 16 for the caption.
    CRect rect { at, CSize(size.cx + 2 * FrameWidth, size.cy + CaptionHeight + 2 * FrameWidth) };
    // Its caption stays where the mouse can reach it.
    auto area = CXTPDrawHelpers::GetWorkArea(rect);
    // The inner max keeps the upper limit from falling below the lower one, which std::clamp does
    // not allow. A frame larger than the work area is put at its left or top edge.
    rect.MoveToXY(std::clamp<int>(rect.left, area.left, std::max<int>(area.left, area.right - rect.Width())),
        std::clamp<int>(rect.top, area.top, std::max<int>(area.top, area.bottom - rect.Height())));
    SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(), SWP_NOZORDER | SWP_NOACTIVATE);
    bar->MoveWindow(FrameWidth, FrameWidth + CaptionHeight, size.cx, size.cy);
    bar->PlaceControls();
    bar->m_floatingRect = rect;
    Invalidate(FALSE);
}

CRect CXTPFloatingFrame::GetCaptionRect() const
{
    CXTPClientRect client(this);
    return { FrameWidth, FrameWidth, client.right - FrameWidth, FrameWidth + CaptionHeight - 1 };
}

CRect CXTPFloatingFrame::GetCloseRect() const
{
    auto* bar = GetBar();
    CRect rect = GetCaptionRect();
    rect.left = rect.right - rect.Height();
    // No point lies in an empty rectangle, so a bar that cannot be closed needs no test of its own
    // in the mouse handlers.
    return bar && bar->IsCloseable() ? rect : CRect();
}

void CXTPFloatingFrame::OnPaint()
{
    CPaintDC dc(this);
    auto* bar = GetBar();
    if (!bar)
        return;
    auto* painter = bar->GetPaintManager();
    CRect close = GetCloseRect(), caption = GetCaptionRect();
    painter->DrawFloatingFrame(&dc, CXTPClientRect(this), caption, bar->GetTitle());
    if (close.IsRectEmpty())
        return;
    if (m_isCloseHot)
        painter->DrawRectangle(&dc, close, 1, 0, TRUE, 0, FALSE, xtpBarTypeNormal, xtpBarFloating);
    CFont marks("Marlett", 12);
    CContextObjHandler font(&dc, &marks);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(painter->GetColor(xtpColorBarText));
    dc.DrawText("r", &close, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
}

void CXTPFloatingFrame::OnLButtonDown(UINT, CPoint point)
{
    auto* bar = GetBar();
    if (!bar)
        return;
    if (GetCloseRect().PtInRect(point)) {
        bar->SetVisible(FALSE);
        return;
    }
    // BeginDrag gets the point in the bar's coordinates. The bar starts at 3,19 in the frame, so a
    // press at 50,10 on the caption becomes 47,-9.
    ClientToScreen(&point);
    bar->ScreenToClient(&point);
    bar->GetCommandBars()->BeginDrag(bar, point);
}

// Back to where it was docked last.
void CXTPFloatingFrame::OnLButtonDblClk(UINT, CPoint point)
{
    auto* bar = GetBar();
    if (bar && bar->GetCommandBars()->IsDockingEnabled() && GetCaptionRect().PtInRect(point))
        bar->GetCommandBars()->DockCommandBar(bar, xtpBarTop);
}

void CXTPFloatingFrame::OnMouseMove(UINT, CPoint point)
{
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    // Windows reports leaving only once per request, so it is asked for again with each move.
    TrackMouseEvent(&track);
    if (bool isHot = GetCloseRect().PtInRect(point); std::exchange(m_isCloseHot, isHot) != isHot)
        Invalidate(FALSE);
}

void CXTPFloatingFrame::OnMouseLeave()
{
    if (std::exchange(m_isCloseHot, false))
        Invalidate(FALSE);
}

void CXTPFloatingFrame::OnClose()
{
    // The base class is not called, as its default would destroy the window; the bar is only
    // hidden and can be shown again.
    if (auto* bar = GetBar(); bar && bar->IsCloseable())
        bar->SetVisible(FALSE);
}

// ---- Dragging ---------------------------------------------------------------------------------------------------

BarDrag::BarDrag(CXTPToolBar* bar, CPoint grip)
    : m_bar(bar)
    , m_bars(bar->GetCommandBars())
    , m_grip(grip)
    , m_position(bar->GetPosition())
    , m_row(bar->m_row)
    , m_order(bar->m_order)
    , m_floatingRect(bar->m_floatingRect)
{
    // The same point twice: m_grip stays in the bar's coordinates for placing it, m_start is on
    // the screen for measuring the way. The other members keep the state that Cancel brings back.
    m_start = grip;
    bar->ClientToScreen(&m_start);
}

void BarDrag::Move(CPoint screen)
{
    // Stays set once the mouse has been more than 4 pixels away, even if it comes back. Until then
    // a press moves nothing and Cancel has nothing to undo.
    m_isMoving |= std::abs(screen.x - m_start.x) > 4 || std::abs(screen.y - m_start.y) > 4;
    if (!m_isMoving)
        return;
    // The first side that accepts wins, so in a corner where two reaches overlap, top and bottom
    // go before left and right. The bar floats only when all four decline.
    for (auto side : { xtpBarTop, xtpBarBottom, xtpBarLeft, xtpBarRight }) {
        if (DockAt(side, screen))
            return;
    }
    // Puts the middle of the caption under the mouse. The grip counts for at most 100, so a long
    // bar held at 400 does not end up far to the left once it floats in a shorter shape.
    CPoint corner { screen.x - std::clamp<int>(m_grip.x, 0, 100) - FrameWidth,
        screen.y - CaptionHeight / 2 - FrameWidth };
    m_bars->FloatCommandBar(m_bar, { corner, CSize(1, 1) });
}

void BarDrag::Cancel()
{
    if (!m_isMoving)
        return;
    if (m_position == xtpBarFloating) {
        m_bars->FloatCommandBar(m_bar, m_floatingRect);
        return;
    }
    m_bars->DockCommandBar(m_bar, m_position);
    // Set after docking, so that the saved values replace whatever the bar has by then, and before
    // the layout that reads them.
    m_bar->m_row = m_row;
    m_bar->m_order = m_order;
    m_bars->RecalcFrameLayout();
}

bool BarDrag::DockAt(XTPBarPosition side, CPoint screen)
{
    auto* dock = m_bars->GetDockBar(side);
    auto* site = m_bars->GetSite();
    if (!dock || !site)
        return false;
    // The dock bar with a margin; an empty one lies at the edge of the site.
    CXTPWindowRect zone(dock);
    if (zone.IsRectEmpty() || !dock->IsWindowVisible()) {
        CRect client = CXTPClientRect(site);
        site->ClientToScreen(&client);
        zone = CXTPWindowRect();
        zone.SetRect(side == xtpBarRight ? client.right : client.left,
            side == xtpBarBottom ? client.bottom : client.top, side == xtpBarLeft ? client.left : client.right,
            side == xtpBarTop ? client.top : client.bottom);
    }
    bool isVertical = dock->IsVertical();
    CRect reach = zone;
    // Grows only across the side. An empty top dock bar at 100 has no height and is reached from
    // 76 up to, but not including, 124.
    reach.InflateRect(isVertical ? DockReach : 0, isVertical ? 0 : DockReach);
    if (!reach.PtInRect(screen))
        return false;
    int across = isVertical ? screen.x - zone.left : screen.y - zone.top;
    int along = isVertical ? screen.y - zone.top : screen.x - zone.left;

    // Into the row under the mouse, before the first bar whose middle lies behind it; beyond the rows: a new one.
    auto& rows = dock->GetRows();
    auto row = std::ranges::find_if(rows, [&](auto& r) { return across >= r.top && across < r.bottom; });
    // Numbers only need to rise, not to start at 0: with rows 0 and 1, a bar dropped above gets -1
    // and one dropped below gets 2, without renumbering the others.
    int number = row != rows.end() ? row->number
        : across < 0               ? (rows.empty() ? 0 : rows.front().number - 1)
        : rows.empty()             ? 0
                                   : rows.back().number + 1;
    std::vector<CXTPToolBar*> others;
    for (auto* bar : dock->GetBars()) {
        if (bar->m_row == number && bar != m_bar)
            others.push_back(bar);
    }
    bool isTaken
        = std::ranges::any_of(others, [](auto* bar) { return (bar->GetDockingFlags() & xtpDockStretched) != 0; });
    // A bar already docked on this side stays put and the move counts as handled; for another one
    // false lets Move try the next side or float it.
    if (isTaken) // the menu bar stays alone in its row
        return m_bar->IsDocked() && m_bar->GetPosition() == side;
    int own = static_cast<int>(std::ranges::count_if(others, [&](auto* bar) {
        CXTPWindowRect rect(bar);
        return (isVertical ? rect.CenterPoint().y - zone.top : rect.CenterPoint().x - zone.left) < along;
    }));
    // Leaves a gap for the dragged bar. With middles at 50 and 150 and the mouse at 100, own is 1,
    // and the others get 0 and 2.
    for (int i = 0; i < std::ssize(others); ++i)
        others[i]->m_order = i < own ? i : i + 1;
    // Compared before the new values are written, so that mouse moves within the same place do not
    // dock the bar again each time.
    bool isSame = m_bar->IsDocked() && m_bar->GetPosition() == side && m_bar->m_row == number && m_bar->m_order == own;
    m_bar->m_row = number;
    m_bar->m_order = own;
    if (!isSame)
        m_bars->DockInPlace(m_bar, side);
    return true;
}
