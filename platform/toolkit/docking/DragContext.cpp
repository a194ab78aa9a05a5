/*
 * Runs one drag of a docking container, from Start through repeated Drag calls to Drop or Cancel.
 * Each Drag moves the outline, lets FindTarget look for a docking place and has the Hint window
 * show that place, or the outline if there is none. Drop then hands the last target or the outline
 * to the pane manager, which changes the layout. A non-null m_container means that a drag is
 * running, and the Hint and Markers windows are gone once it ends. Directions 0 to 4 serve both as
 * table indexes and as bits of the accepted mask.
 */
#include "platform/toolkit/docking/DragContext.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/docking/PaneManager.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CXTPDockingPaneContext, CObject)

namespace {

constexpr int MarkerSize = 30;
constexpr int EdgeReach = 18; // to the edge of the whole layout
constexpr COLORREF HintColor = theme::Accent;
constexpr BYTE HintAlpha = 90;

// Left, right, above, below and into, in a cross.
CRect GetMarkerRect(CPoint centre, int direction)
{
    // Indexed by direction, so the order must match the direction constants. With the centre at
    // (100, 100), direction 0 gives the square from (55, 85) to (85, 115).
    constexpr CPoint Steps[] = { { -1, 0 }, { 1, 0 }, { 0, -1 }, { 0, 1 }, { 0, 0 } };
    CPoint at = Steps[direction];
    CPoint corner { centre.x + at.x * MarkerSize - MarkerSize / 2, centre.y + at.y * MarkerSize - MarkerSize / 2 };
    return { corner, CSize(MarkerSize, MarkerSize) };
}

CRect TakeEdge(CRect rect, int direction, CSize size)
{
    // The strip takes at most half of the rectangle, so the neighbour keeps the rest: a wish for
    // 200 in a pane 300 wide gives 150. A direction that is not a side returns the rectangle
    // whole.
    int width = std::min<int>(size.cx, rect.Width() / 2), height = std::min<int>(size.cy, rect.Height() / 2);
    switch (direction) {
    case xtpPaneDockLeft:
        rect.right = rect.left + width;
        break;
    case xtpPaneDockRight:
        rect.left = rect.right - width;
        break;
    case xtpPaneDockTop:
        rect.bottom = rect.top + height;
        break;
    case xtpPaneDockBottom:
        rect.top = rect.bottom - height;
        break;
    }
    return rect;
}

}

// The place where the pane will stand.
class CXTPDockingPaneContext::Hint : public CWnd {
public:
    Hint(CWnd* owner, bool isTranslucent)
        : m_isTranslucent(isTranslucent)
    {
        // It never activates, so the focus stays where it was during the drag. It has no size
        // until Show places it.
        CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, AfxRegisterWndClass(0), "", WS_POPUP, 0, 0, 0, 0,
            owner->m_hWnd, nullptr);
        if (isTranslucent)
            SetLayeredWindowAttributes(0, HintAlpha, LWA_ALPHA);
    }
    // Destroyed here, while the object is still a Hint and its own WindowProc can take the last
    // messages.
    ~Hint() override { DestroyWindow(); }

    void Show(const CRect& onScreen)
    {
        // Many steps of the pointer keep the same docking place, and these need no new region or
        // repaint.
        if (onScreen == m_shown)
            return;
        m_shown = onScreen;
        if (!m_isTranslucent) {
            // A frame only, so that one sees what lies below.
            constexpr int Thickness = 3;
            CRgn outer, inner;
            outer.CreateRectRgn(0, 0, onScreen.Width(), onScreen.Height());
            inner.CreateRectRgn(Thickness, Thickness, onScreen.Width() - Thickness, onScreen.Height() - Thickness);
            // The ring between both rectangles remains: at 200 by 100 the hole goes from (3, 3) to
            // (197, 97).
            outer.CombineRgn(&outer, &inner, RGN_DIFF);
            SetWindowRgn(outer, FALSE);
        }
        SetWindowPos(
            nullptr, onScreen.left, onScreen.top, onScreen.Width(), onScreen.Height(), SWP_NOZORDER | SWP_NOACTIVATE);
        ShowWindow(SW_SHOWNA);
        Invalidate(FALSE);
    }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_PAINT)
            return CWnd::WindowProc(message, wParam, lParam);
        // Constructing the paint DC also validates the window; without it WM_PAINT would come
        // again and again.
        CPaintDC dc(this);
        CXTPClientRect client(this);
        dc.FillSolidRect(client, HintColor);
        dc.Draw3dRect(client, theme::StrongBorder, theme::StrongBorder);
        return 0;
    }

private:
    bool m_isTranslucent;
    CRect m_shown;
};

// The cross of arrows in the middle of the pane below the pointer.
class CXTPDockingPaneContext::Markers : public CWnd {
public:
    explicit Markers(CWnd* owner)
    {
        CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, AfxRegisterWndClass(0), "", WS_POPUP, 0, 0,
            3 * MarkerSize, 3 * MarkerSize, owner->m_hWnd, nullptr);
        CRgn cross, bar;
        // The window is a grid of 3 by 3 squares, 90 by 90 pixels. The region joins the middle
        // column and the middle row, so the four corners do not cover the pane below.
        cross.CreateRectRgn(MarkerSize, 0, 2 * MarkerSize, 3 * MarkerSize);
        bar.CreateRectRgn(0, MarkerSize, 3 * MarkerSize, 2 * MarkerSize);
        cross.CombineRgn(&cross, &bar, RGN_OR);
        SetWindowRgn(cross, FALSE);
    }
    ~Markers() override { DestroyWindow(); }

    void Show(CPoint centre, int accepted, int hot)
    {
        // The size is fixed at creation, so the window just moves, with its middle on the given
        // centre.
        SetWindowPos(nullptr, centre.x - 3 * MarkerSize / 2, centre.y - 3 * MarkerSize / 2, 0, 0,
            SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        ShowWindow(SW_SHOWNA);
        if (std::exchange(m_accepted, accepted) != accepted || std::exchange(m_hot, hot) != hot)
            Invalidate(FALSE);
    }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_PAINT)
            return CWnd::WindowProc(message, wParam, lParam);
        CPaintDC dc(this);
        for (int direction = 0; direction <= xtpPaneDockInto; ++direction)
            Draw(dc, direction);
        return 0;
    }

private:
    void Draw(CDC& dc, int direction)
    {
        // The same function serves the hit test in FindTarget, there with the centre on the
        // screen. Both must use it, or the squares drawn would differ from those that react.
        CRect rect = GetMarkerRect({ 3 * MarkerSize / 2, 3 * MarkerSize / 2 }, direction);
        // An accepted mask of 17, bits 0 and 4, offers left and into. A direction that is not
        // accepted is never shown as hot.
        bool isAccepted = m_accepted & (1 << direction), isHot = isAccepted && m_hot == direction;
        COLORREF fill = isHot ? theme::HotFill : theme::Face;
        theme::FillRoundRect(dc, rect, 0, fill, fill, isHot ? theme::HotBorder : theme::Border);
        COLORREF color = isAccepted ? theme::Accent : theme::LightBorder;
        // A picture of 16 by 16 remains of the 30 by 30 square. A side shows a strip 6 thick at
        // that edge, and into shows a nearly full box.
        rect.DeflateRect(7, 7);
        dc.Draw3dRect(rect, color, color);
        if (direction == xtpPaneDockInto) {
            rect.DeflateRect(2, 3, 2, 2);
            dc.FillSolidRect(rect, color);
        } else
            dc.FillSolidRect(TakeEdge(rect, direction, { 6, 6 }), color);
    }

    int m_accepted = 0;
    int m_hot = -1;
};

// Constructor and destructor stand here because the unique_ptr members need the complete Hint and
// Markers classes, which the header merely declares.
CXTPDockingPaneContext::CXTPDockingPaneContext() = default;
CXTPDockingPaneContext::~CXTPDockingPaneContext() = default;

void CXTPDockingPaneContext::Start(CXTPDockingPaneTabbedContainer* container, CPoint screen)
{
    m_container = container;
    auto* manager = container->GetDockingPaneManager();
    auto* mini = dynamic_cast<CXTPDockingPaneMiniWnd*>(container->GetParentContainer());
    // A container that already floats drags its whole window at its present size; a docked one
    // gets a size computed below.
    m_outline = mini ? CXTPWindowRect(mini) : CXTPWindowRect(container);
    // A wide bar becomes a window that one can look past.
    if (!mini) {
        CSize most = container->GetMaxSize(), least = container->GetMinSize();
        CRect area = manager->GetLayoutRect();
        // With a minimum of 100, a maximum of 32000 and a layout 900 wide, the limit is 600. The
        // outer max keeps the upper bound from falling below the lower one, which std::clamp
        // requires.
        int width = std::clamp<int>(
            m_outline.Width(), least.cx, std::max<int>(least.cx, std::min<int>(most.cx, area.Width() * 2 / 3)));
        int height = std::clamp<int>(
            m_outline.Height(), least.cy, std::max<int>(least.cy, std::min<int>(most.cy, area.Height() * 2 / 3)));
        int hold = std::min(20, width / 2); // the pointer stays within it
        // For width 300 and the pointer at x 500, left stays between 220 and 480, so the pointer
        // is at least 20 from either side.
        int left = std::clamp<int>(m_outline.left, screen.x - width + hold, screen.x - hold);
        m_outline = { CPoint(left, m_outline.top), CSize(width, height) };
    }
    // Must follow the resizing above, since Drag places the outline by this offset.
    m_grip = screen - CSize(m_outline.left, m_outline.top);
    m_target = {};
    m_hint = std::make_unique<Hint>(manager->GetSite()->GetTopLevelParent(), manager->m_hasAlphaContext);
    // The first step shows the hint at once, so grip, target and m_hint must be ready before it.
    Drag(screen);
}

void CXTPDockingPaneContext::ShowMarkers(CXTPDockingPaneBase* over, const CRect& onScreen)
{
    auto* manager = m_container->GetDockingPaneManager();
    if (!over || !manager->m_hasStickers) {
        m_markers.reset();
        return;
    }
    int accepted = 0;
    for (int direction = 0; direction <= xtpPaneDockInto; ++direction) {
        // Into adds a tab, which needs a tabbed container; the client pane offers just its four
        // sides.
        bool isPossible = direction != xtpPaneDockInto || over->GetType() == xtpPaneTypeTabbedContainer;
        // AcceptsTarget gets the whole pane's rectangle here but the cut strip in FindTarget, so
        // an override should decide by direction and neighbour to give the same answer in both.
        if (isPossible && AcceptsTarget({ direction, over, onScreen }))
            accepted |= 1 << direction;
    }
    if (!m_markers)
        m_markers = std::make_unique<Markers>(manager->GetSite()->GetTopLevelParent());
    m_markers->Show(onScreen.CenterPoint(), accepted, m_target.neighbour == over ? m_target.direction : -1);
}

XTPDOCKTARGET CXTPDockingPaneContext::FindTarget(CPoint screen)
{
    auto* manager = m_container->GetDockingPaneManager();
    auto* site = manager->GetSite();
    CRect whole = manager->GetLayoutRect();
    site->ClientToScreen(whole);
    // GetAsyncKeyState sets the top bit while the key is down, which makes the result negative.
    if (::GetAsyncKeyState(VK_CONTROL) < 0 || !whole.PtInRect(screen)) {
        m_markers.reset();
        return {};
    }
    CSize size = m_container->GetDockingSize();
    auto accept = [this](XTPDOCKTARGET target) { return AcceptsTarget(target) ? target : XTPDOCKTARGET(); };

    // In the order of the directions, so the index of the smallest is the direction. Right and
    // bottom are exclusive, hence the 1: with the right edge at 1000 and the pointer at 990 the
    // distance is 9, within reach. On a tie the earlier direction wins.
    int distances[]
        = { screen.x - whole.left, whole.right - 1 - screen.x, screen.y - whole.top, whole.bottom - 1 - screen.y };
    auto nearest = std::min_element(std::begin(distances), std::end(distances));
    if (*nearest < EdgeReach) {
        int direction = static_cast<int>(nearest - std::begin(distances));
        // The edge of the layout goes before the panes. If it is refused, the search goes on with
        // the pane below the pointer.
        if (auto target = accept({ direction, nullptr, TakeEdge(whole, direction, size) }); target.direction >= 0)
            return target;
    }

    CXTPDockingPaneBase* over = manager->FindContainerAt(screen, m_container);
    CRect place;
    if (over)
        place = CXTPWindowRect(static_cast<CXTPDockingPaneTabbedContainer*>(over));
    else if (CRect client = manager->GetClientRect(); !client.IsRectEmpty()) {
        site->ClientToScreen(client);
        if (client.PtInRect(screen))
            over = manager->GetClientPane(), place = client;
    }
    XTPDOCKTARGET target;
    // Without a pane below, the loop does not run, and off the markers nothing matches; both leave
    // direction at -1, so the container would float.
    for (int direction = 0; over && direction <= xtpPaneDockInto; ++direction) {
        bool isPossible = direction != xtpPaneDockInto || over->GetType() == xtpPaneTypeTabbedContainer;
        if (isPossible && GetMarkerRect(place.CenterPoint(), direction).PtInRect(screen))
            target
                = accept({ direction, over, direction == xtpPaneDockInto ? place : TakeEdge(place, direction, size) });
    }
    // Stored before ShowMarkers, which reads m_target to find the hot marker.
    m_target = target;
    ShowMarkers(over, place);
    return target;
}

void CXTPDockingPaneContext::Drag(CPoint screen)
{
    if (!m_container)
        return;
    // The outline follows even while a docking place is shown, so it is right as soon as the
    // target is lost.
    m_outline.MoveToXY(screen - CSize(m_grip.x, m_grip.y));
    m_target = FindTarget(screen);
    m_hint->Show(m_target.direction >= 0 ? m_target.rect : m_outline);
}

void CXTPDockingPaneContext::Drop()
{
    // Cleared first, so that a call to Cancel or Drag caused by the steps below finds no drag
    // running.
    auto* container = std::exchange(m_container, nullptr);
    m_hint.reset();
    m_markers.reset();
    if (!container)
        return;
    if (::GetCapture() == container->m_hWnd)
        ::ReleaseCapture();
    auto* manager = container->GetDockingPaneManager();
    // Read before the container is handed over, so the notice does not depend on what docking
    // leaves of it.
    auto* pane = container->GetSelectedPane();
    if (m_target.direction >= 0)
        manager->DockContainer(container, m_target);
    else
        manager->FloatContainer(container, m_outline);
    if (pane)
        manager->NotifyAction(xtpPaneActionDocked, pane);
}

void CXTPDockingPaneContext::Cancel()
{
    // The layout stays untouched until Drop, so there is nothing to restore. Without a drag this
    // does nothing.
    auto* container = std::exchange(m_container, nullptr);
    m_hint.reset();
    m_markers.reset();
    if (container && ::GetCapture() == container->m_hWnd)
        ::ReleaseCapture();
}

void CXTPDockingPaneContext::Forget(const CXTPDockingPaneBase* part)
{
    if (m_container == part)
        Cancel();
}
