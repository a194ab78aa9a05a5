/*
 * Shares the extent of a splitter among its children and runs the bars between them. A layout goes
 * down through OnSizeParent: it makes the bars, turns the children into extents, lets ShareExtent
 * divide the room and hands each child its part. A drag goes the other way: the bar asks GetLimits
 * how far it may go, MoveBar stores the new sizes as the wanted ones and the manager lays out
 * again. Both use m_sizes, the result of the last layout, so a bar can only move after one.
 */
#include "platform/toolkit/docking/Splitter.h"

#include "platform/toolkit/docking/PaneManager.h"

#include <numeric>

// ---- Sharing ----------------------------------------------------------------------------------------------------

namespace {

// Takes away from all, each as far as its minimum allows; the amount that was asked too much.
int Shrink(std::vector<int>& sizes, std::span<const XTPPaneExtent> parts, std::size_t except, int amount)
{
    // Each gives in proportion to what it has above its minimum. Sizes 100 and 60 with minimums of
    // 20 have 80 and 40 to spare; for an amount of 31 the first gives 21 and the second the
    // remaining 10. As spare and amount are counted down together, rounding never adds up. The
    // part named by except keeps its size.
    int spare = 0;
    for (std::size_t i = 0; i < sizes.size(); ++i)
        spare += i == except ? 0 : std::max(0, sizes[i] - parts[i].minimum);
    for (std::size_t i = 0; i < sizes.size() && amount > 0 && spare > 0; ++i) {
        int own = i == except ? 0 : std::max(0, sizes[i] - parts[i].minimum);
        int taken = std::min(own, (own * amount + spare - 1) / spare);
        spare -= own;
        amount -= taken;
        sizes[i] -= taken;
    }
    return amount;
}

int Clamp(int size, const XTPPaneExtent& part)
{
    // The minimum wins if a part has a maximum below it; std::clamp is not defined for that.
    return std::max(part.minimum, std::min(size, part.maximum));
}

// By their wanted sizes; who meets a limit leaves the rest to the others.
std::vector<int> ShareInProportion(std::span<const XTPPaneExtent> parts, int total)
{
    // -1 marks a part that is still open. Each round fixes at least one part or ends the loop.
    // Three parts that want 100 each of 300, the last with a minimum of 150: the shares are 100,
    // the last is fixed at 150, and the next round gives the others 75 each.
    std::vector<int> sizes(parts.size(), -1);
    for (bool isSettled = false; !isSettled;) {
        std::int64_t weight = 0;
        int room = total;
        for (std::size_t i = 0; i < parts.size(); ++i)
            sizes[i] < 0 ? weight += std::max(1, parts[i].wanted) : room -= sizes[i];
        // Every part is fixed, and the division by weight below would fail.
        if (weight == 0)
            break;
        // Computed in 64 bits, since room times wanted size can outgrow an int. A wanted size of 0
        // counts as 1, so such a part still gets a share.
        auto shareOf = [&](std::size_t i) {
            return static_cast<int>(std::max(0, room) * std::int64_t(std::max(1, parts[i].wanted)) / weight);
        };
        int excess = 0; // more than there is: the minimums decide, else the maximums
        for (std::size_t i = 0; i < parts.size(); ++i)
            excess += sizes[i] < 0 ? Clamp(shareOf(i), parts[i]) - shareOf(i) : 0;
        isSettled = true;
        auto next = sizes;
        for (std::size_t i = 0; i < parts.size(); ++i) {
            int share = shareOf(i), fixed = Clamp(share, parts[i]);
            // Only one kind of limit is fixed in a round, because fixing those changes the shares
            // of the others, which may then no longer meet theirs.
            if (sizes[i] < 0 && (excess > 0 ? fixed > share : excess < 0 && fixed < share)) {
                next[i] = fixed;
                isSettled = false;
            }
        }
        // An excess of 0 may hide a part raised by 10 and another lowered by 10, so the shares
        // still go through Clamp.
        if (isSettled) {
            for (std::size_t i = 0; i < parts.size(); ++i)
                next[i] = next[i] < 0 ? Clamp(shareOf(i), parts[i]) : next[i];
        }
        sizes = next;
    }
    return sizes;
}

}

std::vector<int> ShareExtent(std::span<const XTPPaneExtent> parts, int total)
{
    if (parts.empty())
        return {};
    // Only the first such part gets the rest. Without one the parts share in proportion, and the
    // last takes what rounding left: 100 among three equals gives 33, 33, 34.
    auto found = std::find_if(parts.begin(), parts.end(), [](auto& part) { return part.takesRest; });
    auto rest = static_cast<std::size_t>(found - parts.begin());
    std::vector<int> sizes;
    if (found == parts.end()) {
        sizes = ShareInProportion(parts, total);
        rest = parts.size() - 1;
    } else {
        for (auto& part : parts)
            sizes.push_back(part.takesRest ? part.minimum : Clamp(part.wanted, part));
    }
    // Negative when there is room left, which then goes to the rest. Wanted 200 and 120 beside a
    // rest with minimum 50 make 370: in 500 the rest grows to 180. In 300 the 70 too many come
    // from the two, with minimums of 20, and the result is 155, 95 and 50.
    int over = std::accumulate(sizes.begin(), sizes.end(), 0) - total;
    if (over > 0)
        over = Shrink(sizes, parts, rest, over);
    sizes[rest] -= over;
    // Too little room for all: what stands last is cut off.
    int room = total;
    // Also turns a size that became negative above into 0. With 100 and 80 in a room of 150 the
    // second gets 50, so the sum never exceeds the total.
    for (auto& size : sizes) {
        size = std::clamp(size, 0, std::max(0, room));
        room -= size;
    }
    return sizes;
}

// ---- The container ----------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CXTPDockingPaneSplitterContainer, CObject)

CXTPDockingPaneSplitterContainer::CXTPDockingPaneSplitterContainer() = default;

CXTPDockingPaneSplitterContainer::~CXTPDockingPaneSplitterContainer()
{
    DropBars();
}

void CXTPDockingPaneSplitterContainer::DropBars()
{
    // The list is emptied and the link cut before a window ends, since PostNcDestroy would
    // otherwise erase the bar from the list that is being walked. A bar whose window was never
    // made has to be deleted by hand.
    for (auto* bar : std::exchange(m_bars, {})) {
        bar->m_container = nullptr;
        if (bar->m_hWnd)
            bar->DestroyWindow();
        else
            delete bar;
    }
}

bool CXTPDockingPaneSplitterContainer::HoldsClient() const
{
    // Looks down through nested splitters. As the manager has a single client, at most one child
    // answers true, and the rest of the room finds its way to the client level by level.
    return std::any_of(m_children.begin(), m_children.end(), [](auto* child) {
        auto* splitter = dynamic_cast<CXTPDockingPaneSplitterContainer*>(child);
        return child->GetType() == xtpPaneTypeClient || (splitter && splitter->HoldsClient());
    });
}

int CXTPDockingPaneSplitterContainer::GetBarSize() const
{
    return m_manager->GetPaintManager()->m_splitterSize;
}

CSize CXTPDockingPaneSplitterContainer::GetMinSize() const
{
    CSize size;
    // Along the direction minimums and bars add up, across it the largest minimum counts. Three
    // children of 20 by 20 with bars of 4 need 68 by 20 side by side.
    int bars = GetBarSize() * (static_cast<int>(m_children.size()) - 1);
    for (auto* child : m_children) {
        CSize part = child->GetMinSize();
        size = m_isHorizontal ? CSize(size.cx + part.cx, std::max(size.cy, part.cy))
                              : CSize(std::max(size.cx, part.cx), size.cy + part.cy);
    }
    return m_isHorizontal ? CSize(size.cx + bars, size.cy) : CSize(size.cx, size.cy + bars);
}

CSize CXTPDockingPaneSplitterContainer::GetMaxSize() const
{
    constexpr int Unlimited = 32000;
    CSize size = m_isHorizontal ? CSize(0, Unlimited) : CSize(Unlimited, 0);
    for (auto* child : m_children) {
        CSize part = child->GetMaxSize();
        size = m_isHorizontal ? CSize(size.cx + part.cx, std::min(size.cy, part.cy))
                              : CSize(std::min(size.cx, part.cx), size.cy + part.cy);
    }
    // Children may disagree across the direction: if one allows at most 50 and another needs 80,
    // the minimum of 80 wins.
    CSize least = GetMinSize();
    return { std::clamp<int>(size.cx, least.cx, Unlimited), std::clamp<int>(size.cy, least.cy, Unlimited) };
}

std::vector<XTPPaneExtent> CXTPDockingPaneSplitterContainer::GetExtents() const
{
    auto isMaximized = [](CXTPDockingPaneBase* child) {
        auto* container = dynamic_cast<CXTPDockingPaneTabbedContainer*>(child);
        return container && container->IsMaximized();
    };
    // A maximized child takes the rest in place of the client, and its siblings shrink to their
    // minimums. Only direct children are looked at, so it grows within its own splitter.
    bool hasMaximized = std::any_of(m_children.begin(), m_children.end(), isMaximized);
    std::vector<XTPPaneExtent> extents;
    for (auto* child : m_children) {
        CSize wanted = child->GetDockingSize(), least = child->GetMinSize(), most = child->GetMaxSize();
        auto* splitter = dynamic_cast<CXTPDockingPaneSplitterContainer*>(child);
        XTPPaneExtent extent = m_isHorizontal ? XTPPaneExtent { wanted.cx, least.cx, most.cx }
                                              : XTPPaneExtent { wanted.cy, least.cy, most.cy };
        extent.takesRest = child->GetType() == xtpPaneTypeClient || (splitter && splitter->HoldsClient());
        if (hasMaximized) {
            extent.takesRest = isMaximized(child);
            extent.wanted = extent.minimum;
        }
        extents.push_back(extent);
    }
    return extents;
}

void CXTPDockingPaneSplitterContainer::MakeBars(CWnd* parent)
{
    // Bars know just their index, so they stay while their number fits the children and the parent
    // window is the same. Children changing places need no new ones.
    if (m_bars.size() + 1 == m_children.size() && (m_bars.empty() || m_bars.front()->GetParent() == parent))
        return;
    DropBars();
    for (std::size_t i = 0; i + 1 < m_children.size(); ++i) {
        auto* bar = new CXTPDockingPaneSplitterWnd(this, i);
        bar->CWnd::Create(AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)), "", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS,
            CRect(), parent, 0);
        // Listed even if its window could not be made, so that the number stays right; the users
        // of m_hWnd test it for that reason.
        m_bars.push_back(bar);
    }
}

void CXTPDockingPaneSplitterContainer::OnSizeParent(CWnd* parent, CRect rect, void* layout)
{
    if (m_children.empty())
        return;
    MakeBars(parent);
    int barSize = GetBarSize();
    int total = (m_isHorizontal ? rect.Width() : rect.Height()) - barSize * static_cast<int>(m_bars.size());
    // Kept for GetLimits and MoveBar until the next layout.
    m_sizes = ShareExtent(GetExtents(), std::max(0, total));
    int at = m_isHorizontal ? rect.left : rect.top;
    // Each call moves the position on, so child and bar must ask in turn. In a width of 500 with
    // sizes 180 and 316 and a bar of 4, the parts are 0 to 180, 180 to 184 and 184 to 500.
    auto take = [&](int size) {
        CRect part = m_isHorizontal ? CRect(at, rect.top, at + size, rect.bottom)
                                    : CRect(rect.left, at, rect.right, at + size);
        at += size;
        return part;
    };
    // The layout of a child may change the children.
    auto children = m_children;
    for (std::size_t i = 0; i < children.size(); ++i) {
        children[i]->OnSizeParent(parent, take(m_sizes[i]), layout);
        if (i < m_bars.size() && m_bars[i]->m_hWnd)
            m_bars[i]->MoveWindow(take(barSize));
    }
}

std::pair<int, int> CXTPDockingPaneSplitterContainer::GetLimits(std::size_t index) const
{
    auto extents = GetExtents();
    if (index + 1 >= extents.size() || index + 1 >= m_sizes.size())
        return {};
    auto& before = extents[index];
    auto& behind = extents[index + 1];
    int first = m_sizes[index], second = m_sizes[index + 1];
    // Distances from the present place, negative towards the left or top. With 200 before the bar
    // and 300 behind it, minimums of 20 and 50 and maximums of 32000, the bar may go from -180 to
    // 250.
    int least = std::max(before.minimum - first, second - behind.maximum);
    int most = std::min(before.maximum - first, second - behind.minimum);
    // Staying put is allowed even where a size is already outside its limits, which also keeps
    // least below or equal to most for the callers. Two zeros mean that the bar is fixed.
    return { std::min(0, least), std::max(0, most) };
}

void CXTPDockingPaneSplitterContainer::MoveBar(std::size_t index, int distance)
{
    if (!distance || index + 1 >= m_sizes.size())
        return;
    // The distance has to be within GetLimits, as it is not tested here. Just the two neighbours
    // change and their sum stays.
    m_sizes[index] += distance;
    m_sizes[index + 1] -= distance;
    // The sizes of all children become their wanted ones, not just those of the two. Otherwise the
    // next layout would start from older wishes and shift the others too.
    for (std::size_t i = 0; i < m_children.size(); ++i) {
        auto set = [&](CXTPDockingPaneBase* part) {
            m_isHorizontal ? part->SetDockingWidth(m_sizes[i]) : part->SetDockingHeight(m_sizes[i]);
        };
        set(m_children[i]);
        if (auto* container = dynamic_cast<CXTPDockingPaneTabbedContainer*>(m_children[i])) {
            // The panes remember it as well, because a container made for one of them later starts
            // with the size of the pane.
            for (auto* pane : container->GetPanes())
                set(pane);
        }
    }
    m_manager->RecalcLayout();
}

// ---- A bar ------------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CXTPDockingPaneSplitterWnd, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_CANCELMODE()
END_MESSAGE_MAP()

void CXTPDockingPaneSplitterWnd::PostNcDestroy()
{
    // Still set only if somebody other than DropBars ended the window. The list then gets shorter,
    // and the next layout makes new bars.
    if (m_container)
        std::erase(m_container->m_bars, this);
    DeleteSelf();
}

void CXTPDockingPaneSplitterWnd::OnPaint()
{
    // Made even without a container: it validates the window, which would otherwise be asked to
    // paint again and again.
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    if (m_container)
        m_container->m_manager->GetPaintManager()->DrawSplitter(&dc, client, m_container->IsHorizontal());
}

BOOL CXTPDockingPaneSplitterWnd::OnSetCursor(CWnd* window, UINT hit, UINT message)
{
    // A bar that cannot move keeps the arrow of its window class.
    if (!m_container || m_container->GetLimits(m_index) == std::pair(0, 0))
        return CWnd::OnSetCursor(window, hit, message);
    ::SetCursor(LoadCursor(m_container->IsHorizontal() ? IDC_SIZEWE : IDC_SIZENS));
    return TRUE;
}

int CXTPDockingPaneSplitterWnd::GetPointerPosition(CPoint point) const
{
    // The bar moves under the pointer, so positions in its own coordinates would shift with it;
    // those of the screen do not.
    ClientToScreen(&point);
    return m_container->IsHorizontal() ? point.x : point.y;
}

void CXTPDockingPaneSplitterWnd::OnLButtonDown(UINT, CPoint point)
{
    if (!m_container || m_container->GetLimits(m_index) == std::pair(0, 0))
        return;
    m_isDragging = true;
    m_moved = 0;
    m_start = GetPointerPosition(point);
    // Where the bar stood, in coordinates of the parent: the tracker moves from here and returns
    // here when the drag is cancelled.
    GetWindowRect(m_place);
    GetParent()->ScreenToClient(m_place);
    SetCapture();
}

void CXTPDockingPaneSplitterWnd::OnMouseMove(UINT, CPoint point)
{
    if (!m_isDragging || !m_container)
        return;
    // Asked at each move. With live contents every step changes the sizes and so the limits; with
    // the tracker the sizes stay, and the limits count from the start.
    auto [least, most] = m_container->GetLimits(m_index);
    auto* manager = m_container->m_manager;
    if (manager->m_usesSplitterTracker || !manager->m_showsContentsWhileDragging) {
        // The bar alone goes with the pointer.
        m_moved = std::clamp(GetPointerPosition(point) - m_start, least, most);
        CRect place = m_place;
        m_container->IsHorizontal() ? place.OffsetRect(m_moved, 0) : place.OffsetRect(0, m_moved);
        BringWindowToTop();
        MoveWindow(place);
        return;
    }
    int step = std::clamp(GetPointerPosition(point) - m_start, least, most);
    // Moves on by the step, not to the pointer. With a start of 100, a limit of 50 and the pointer
    // at 180, the start becomes 150, and the bar follows again only when the pointer comes back
    // past 150.
    m_start += step;
    m_moved += step;
    m_container->MoveBar(m_index, step);
}

void CXTPDockingPaneSplitterWnd::Finish(bool isDropped)
{
    // Ends a drag once; a later call finds the flag cleared.
    if (!std::exchange(m_isDragging, false) || !m_container)
        return;
    auto* manager = m_container->m_manager;
    bool isTracker = manager->m_usesSplitterTracker || !manager->m_showsContentsWhileDragging;
    // The tracker has changed no sizes so far and does it here, or puts the bar back. With live
    // contents the steps have already taken effect and stay, even on cancelling.
    if (isTracker && isDropped && m_moved)
        m_container->MoveBar(m_index, m_moved);
    else if (isTracker)
        MoveWindow(m_place);
    // With live contents this is the sum of the steps, so a bar that is back at its start reports
    // nothing.
    if (!m_moved)
        return;
    // The site may close or dock panes when told, which can end this bar; therefore both
    // conditions are tested again for the second side.
    WindowGuard alive(this);
    for (std::size_t i : { m_index, m_index + 1 }) {
        auto* part = alive && m_container ? m_container->m_children[i] : nullptr;
        // Goes down to the first leaf. Between L and a nested [B, client] the site hears of L and
        // B; a leaf that is the client reports nothing.
        while (auto* nested = dynamic_cast<CXTPDockingPaneSplitterContainer*>(part))
            part = nested->m_children.front(); // one speaks for all
        if (auto* container = dynamic_cast<CXTPDockingPaneTabbedContainer*>(part);
            container && container->GetSelectedPane())
            manager->NotifyAction(xtpPaneActionMoved, container->GetSelectedPane());
    }
}

void CXTPDockingPaneSplitterWnd::OnLButtonUp(UINT, CPoint)
{
    // Let go before Finish, so that whatever the site does in answer does not run with the mouse
    // still captured.
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    Finish(true);
}

void CXTPDockingPaneSplitterWnd::OnCancelMode()
{
    // Comes when a dialog opens during the drag, for example. The base class then lets Windows
    // release the capture.
    Finish(false);
    CWnd::OnCancelMode();
}
