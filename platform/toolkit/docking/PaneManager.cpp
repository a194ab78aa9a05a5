/*
 * Keeps the places of a site as a tree: m_root is the client pane, a tabbed container or a
 * splitter whose children are such nodes again. Floating containers hang on a mini window outside
 * the tree, hidden panes wait in the panel of their side, and closed ones are only in m_panes. An
 * operation on a pane takes it out of where it is, puts it into a new or another container and
 * calls RecalcLayout. The room comes from the bars, from SetArea or from the client area of the
 * site, and LayOut hands it down from m_root. What the user does is sent to the site, which may
 * change the panes during the call, so several steps here depend on their order.
 */
#include "platform/toolkit/docking/PaneManager.h"

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"

IMPLEMENT_DYNCREATE(CXTPDockingPaneManager, CCmdTarget)

CXTPDockingPaneManager::CXTPDockingPaneManager()
    : m_paintManager(std::make_unique<CXTPDockingPanePaintManager>())
    , m_context(std::make_unique<CXTPDockingPaneContext>())
{
    // The client is a member and does not come from Make, which sets this pointer for the other
    // parts.
    m_client.m_manager = this;
}

CXTPDockingPaneManager::~CXTPDockingPaneManager()
{
    // The panes go while the site is still known, so that the last layout can give the whole room
    // back to the client.
    DestroyAll();
    Uninstall();
    if (m_images)
        m_images->Release();
}

// ---- The site ---------------------------------------------------------------------------------------------------

BOOL CXTPDockingPaneManager::InstallDockingPanes(CWnd* site)
{
    // One site at a time: a second call is refused until Uninstall has cleared m_site.
    if (m_site || !site || !site->m_hWnd)
        return FALSE;
    m_site = site->m_hWnd;
    AddMessageObserver(m_site, this);
    auto* bars = CXTPCommandBars::FromWindow(site);
    // Bars count only when this very window is their site. Layouts then arrive through
    // OnSiteLayout, and WM_SIZE is ignored.
    if (bars && bars->GetSite() == site) {
        m_bars = bars;
        m_bars->AddSiteLayout(this);
    }
    RecalcLayout();
    return TRUE;
}

void CXTPDockingPaneManager::Uninstall()
{
    if (m_bars)
        m_bars->RemoveSiteLayout(this);
    // At WM_NCDESTROY or later the handle may no longer name a window, hence the test. Clearing
    // m_isEnding lets the manager be installed at another site.
    if (::IsWindow(m_site))
        RemoveMessageObserver(m_site, this);
    m_bars = nullptr;
    m_site = nullptr;
    m_isEnding = false;
}

bool CXTPDockingPaneManager::OnObserved(HWND, UINT message, WPARAM wParam, LPARAM lParam, LRESULT&)
{
    switch (message) {
    case WM_SIZE:
        // Only without bars and without SetArea does the client area count. A minimized site would
        // report 0 by 0, which LayOut would store in m_area before it gives up.
        if (!m_bars && !m_hasOwnArea && wParam != SIZE_MINIMIZED)
            LayOut({ 0, 0, GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam) });
        break;
    // Frames get the first of these at idle, dialogs the second. The active pane is found by
    // asking for the focus then, not by following each change of it.
    case WM_IDLEUPDATECMDUI:
    case WM_KICKIDLE:
        UpdatePanes();
        break;
    // The child windows end between this message and WM_NCDESTROY. With m_isEnding set, no layout
    // runs meanwhile and NotifyShow stays silent.
    case WM_DESTROY:
        // The site may still want to know which panes show.
        m_isEnding = true;
        break;
    case WM_NCDESTROY:
        DestroyAll();
        Uninstall();
        break;
    }
    return false;
}

void CXTPDockingPaneManager::SetArea(const CRect& area)
{
    // Has to happen before m_bars is cleared, or the bars would go on calling OnSiteLayout.
    if (m_bars)
        m_bars->RemoveSiteLayout(this);
    m_bars = nullptr;
    m_hasOwnArea = true;
    LayOut(area);
}

void CXTPDockingPaneManager::OnSiteLayout(CRect& rest)
{
    // On entry rest is what the bars and earlier managers left; on return it is the client
    // rectangle, from which the next one takes its part.
    LayOut(rest);
    rest = m_client.m_rect;
}

void CXTPDockingPaneManager::LayOut(const CRect& area)
{
    // Stored even when nothing can be laid out now, so that GetLayoutRect and a later RecalcLayout
    // know it.
    m_area = area;
    auto* site = GetSite();
    if (m_isLayingOut || m_isEnding || !site || area.IsRectEmpty())
        return;
    // The site may dock and hide panes while it is told of those that show.
    constexpr int MaximumRounds = 4;
    // While this is set, a RecalcLayout from the site only marks m_isLayoutDue. If the site hides
    // a pane during round 1, the mark is set again and round 2 lays out the changed tree; if
    // nothing changes, the loop ends after round 1. The limit stops a site that changes something
    // each time.
    m_isLayingOut = true;
    m_isLayoutDue = true;
    for (int round = 0; round < MaximumRounds && std::exchange(m_isLayoutDue, false); ++round) {
        for (auto& panel : m_panels) {
            if (panel)
                panel->OnSizeParent(site, area, nullptr);
        }
        if (m_root)
            m_root->OnSizeParent(site, area, nullptr);
        auto windows = m_miniWindows;
        for (auto* window : windows)
            window->OnSizeParent(site, {}, nullptr);
    }
    m_isLayingOut = false;
}

void CXTPDockingPaneManager::RecalcLayout()
{
    auto* site = GetSite();
    // Marked before the tests, since a layout that is already running picks it up for another
    // round.
    m_isLayoutDue = true;
    if (!site || m_isLayingOut || m_isEnding)
        return;
    // The bars have to share out the room first; they come back through OnSiteLayout with what is
    // left.
    if (m_bars)
        m_bars->RecalcFrameLayout();
    else if (m_hasOwnArea)
        LayOut(m_area);
    else
        LayOut(CXTPClientRect(site));
}

void CXTPDockingPaneManager::RedrawPanes()
{
    for (auto* container : m_containers)
        container->InvalidatePane();
}

// ---- The tree of places -----------------------------------------------------------------------------------------

template <class Part> Part* CXTPDockingPaneManager::Make(XTPDockingPaneType type)
{
    // An override of OnCreatePane has to return an object, never null, whose class is Part or
    // derives from it: it is used at once, and the callers rely on the result of the cast.
    auto* made = OnCreatePane(type);
    made->m_manager = this;
    return dynamic_cast<Part*>(made);
}

CXTPDockingPaneBase* CXTPDockingPaneManager::OnCreatePane(XTPDockingPaneType type)
{
    // The client type ends in the default, as m_client is never made here. Panes, splitters and
    // panels pass into a unique_ptr of the manager, while containers and mini windows delete
    // themselves with their window.
    switch (type) {
    case xtpPaneTypeDockingPane:
        return new CXTPDockingPane;
    case xtpPaneTypeTabbedContainer:
        return new CXTPDockingPaneTabbedContainer;
    case xtpPaneTypeSplitterContainer:
        return new CXTPDockingPaneSplitterContainer;
    case xtpPaneTypeMiniWnd:
        return new CXTPDockingPaneMiniWnd;
    case xtpPaneTypeAutoHidePanel:
        return new CXTPDockingPaneAutoHidePanel;
    default:
        return nullptr;
    }
}

// Puts node into the slot that old has in its splitter, or makes it the root where there is none.
// Old has to be in the tree; afterwards it has no parent, and the caller gives it a new place or
// frees it.
void CXTPDockingPaneManager::Replace(CXTPDockingPaneBase* old, CXTPDockingPaneBase* node)
{
    auto* parent = dynamic_cast<CXTPDockingPaneSplitterContainer*>(old->m_parentContainer);
    node->m_parentContainer = parent;
    if (parent)
        std::replace(parent->m_children.begin(), parent->m_children.end(), old, node);
    else
        m_root = node;
    old->m_parentContainer = nullptr;
}

void CXTPDockingPaneManager::Insert(
    CXTPDockingPaneBase* node, XTPDockingPaneDirection direction, CXTPDockingPaneBase* neighbour)
{
    if (!m_root) {
        m_root = node;
        node->m_parentContainer = nullptr;
        return;
    }
    bool isHorizontal = direction == xtpPaneDockLeft || direction == xtpPaneDockRight;
    bool isBefore = direction == xtpPaneDockLeft || direction == xtpPaneDockTop;
    // Without a neighbour the whole tree is the place, so the new node gets an outer edge. A
    // neighbour that is itself the root has no splitter around it and gets one below.
    auto* place = neighbour ? neighbour : m_root;
    auto* splitter = dynamic_cast<CXTPDockingPaneSplitterContainer*>(neighbour ? neighbour->m_parentContainer : m_root);
    // A splitter of the right direction just takes one more child. In a horizontal [A, client],
    // docking to the right of A finds position 0, adds 1 and gives [A, node, client].
    if (splitter && splitter->m_isHorizontal == isHorizontal) {
        // One more among its children.
        auto at = neighbour ? std::find(splitter->m_children.begin(), splitter->m_children.end(), neighbour) + !isBefore
            : isBefore      ? splitter->m_children.begin()
                            : splitter->m_children.end();
        splitter->m_children.insert(at, node);
        node->m_parentContainer = splitter;
        return;
    }
    // The direction differs or there is no splitter yet, so place shares its slot with the node.
    // In a horizontal [A, client], docking above A gives [[node, A], client] with a vertical
    // splitter inside.
    splitter = Make<CXTPDockingPaneSplitterContainer>(xtpPaneTypeSplitterContainer);
    m_splitters.emplace_back(splitter);
    splitter->m_isHorizontal = isHorizontal;
    // It takes the room of what stood there.
    splitter->m_dockingSize = place->m_dockingSize;
    // Must run before the parents are set below: it looks for the slot through
    // place->m_parentContainer and then clears it.
    Replace(place, splitter);
    splitter->m_children = isBefore ? std::vector { node, place } : std::vector { place, node };
    node->m_parentContainer = place->m_parentContainer = splitter;
}

// The reverse of Insert: the node leaves the tree but is not destroyed. A splitter keeps at least
// two children, so one that is left with a single child gives its slot to that child and goes.
void CXTPDockingPaneManager::TakeOut(CXTPDockingPaneBase* node)
{
    auto* splitter = dynamic_cast<CXTPDockingPaneSplitterContainer*>(node->m_parentContainer);
    node->m_parentContainer = nullptr;
    if (!splitter) {
        if (m_root == node)
            m_root = nullptr;
        return;
    }
    std::erase(splitter->m_children, node);
    if (splitter->m_children.size() > 1)
        return;
    // What is left stands there alone.
    auto* last = splitter->m_children.front();
    splitter->m_children.clear();
    Replace(splitter, last);
    last->m_dockingSize = splitter->m_isHorizontal ? CSize(splitter->m_dockingSize.cx, last->m_dockingSize.cy)
                                                   : CSize(last->m_dockingSize.cx, splitter->m_dockingSize.cy);
    // Frees the splitter together with its bars, so it has to follow the last use of its size and
    // direction.
    std::erase_if(m_splitters, [splitter](auto& other) { return other.get() == splitter; });
}

// ---- Panes ------------------------------------------------------------------------------------------------------

CXTPDockingPane* CXTPDockingPaneManager::FindPane(int id) const
{
    // The first in order of creation counts if several have this number, as CreatePane does not
    // compare them. Null: none has it.
    auto found = std::find_if(m_panes.begin(), m_panes.end(), [id](auto& pane) { return pane->GetID() == id; });
    return found == m_panes.end() ? nullptr : found->get();
}

CXTPDockingPaneTabbedContainer* CXTPDockingPaneManager::MakeContainer(CXTPDockingPane* pane)
{
    // The container is listed but has no place yet; the caller has to pass it to Insert or
    // FloatContainer. It starts with the size that its pane remembers.
    auto* container = Make<CXTPDockingPaneTabbedContainer>(xtpPaneTypeTabbedContainer);
    m_containers.push_back(container);
    container->m_dockingSize = pane->m_dockingSize;
    container->AddPane(pane);
    return container;
}

CXTPDockingPane* CXTPDockingPaneManager::CreatePane(
    int id, const CRect& rect, XTPDockingPaneDirection direction, CXTPDockingPaneBase* neighbour)
{
    auto* pane = Make<CXTPDockingPane>(xtpPaneTypeDockingPane);
    // From here on the manager owns the pane, and the caller only borrows the pointer. Of the
    // rectangle only the size is used.
    m_panes.emplace_back(pane);
    pane->m_id = id;
    pane->m_dockingSize = rect.Size();
    DockPane(pane, direction, neighbour);
    return pane;
}

bool CXTPDockingPaneManager::IsDocked(const CXTPDockingPaneBase* node) const
{
    // In the tree means being the root or the child of a splitter. A container in a mini window is
    // neither, and null is not docked.
    return node
        && (node == m_root
            || (node->m_parentContainer && node->m_parentContainer->GetType() == xtpPaneTypeSplitterContainer));
}

void CXTPDockingPaneManager::DockPane(
    CXTPDockingPane* pane, XTPDockingPaneDirection direction, CXTPDockingPaneBase* neighbour)
{
    // Only containers, splitters and the client are nodes of the tree, so a pane stands for its
    // container.
    if (auto* other = dynamic_cast<CXTPDockingPane*>(neighbour))
        neighbour = other->m_container;
    // The pane's own container may vanish in the next step, and a floating neighbour has no slot
    // in the tree. Both count as no neighbour, so the pane goes along the outer edge.
    if (neighbour == pane->m_container || !IsDocked(neighbour))
        neighbour = nullptr;
    TakeFromContainer(pane);
    pane->m_direction = direction;
    pane->m_state = CXTPDockingPane::State::Shown;
    Insert(MakeContainer(pane), direction, neighbour);
    RecalcLayout();
}

// Leaves the pane nowhere: out of the panels and out of its container, which ends with its last
// pane. The state is not touched, so each caller sets the new one or frees the pane.
void CXTPDockingPaneManager::TakeFromContainer(CXTPDockingPane* pane)
{
    for (auto& panel : m_panels) {
        if (panel)
            std::erase(panel->m_panes, pane);
    }
    auto* container = pane->m_container;
    if (!container)
        return;
    // Remembers how it stood before the container can vanish: the place on the screen for the next
    // FloatPane, or the docked size for the next MakeContainer.
    if (auto* mini = dynamic_cast<CXTPDockingPaneMiniWnd*>(container->m_parentContainer); mini && mini->m_hWnd)
        pane->m_floatingRect = CXTPWindowRect(mini);
    else
        pane->m_dockingSize = container->m_dockingSize;
    container->RemovePane(pane);
    if (container->GetPanes().empty())
        DestroyContainer(container);
}

void CXTPDockingPaneManager::DestroyContainer(CXTPDockingPaneTabbedContainer* container)
{
    // Read first, since the container may be gone by the time its mini window is destroyed.
    auto* mini = dynamic_cast<CXTPDockingPaneMiniWnd*>(container->m_parentContainer);
    if (!mini)
        TakeOut(container);
    // Lists, tree and m_manager are cut before the window ends, so that nothing here still points
    // to the container while its destruction runs.
    Forget(container);
    container->m_manager = nullptr;
    // A window deletes its object when it ends. Without one that would never happen, hence the
    // delete; the same holds in DestroyMiniWnd.
    if (container->m_hWnd)
        container->DestroyWindow();
    else
        delete container;
    if (mini)
        DestroyMiniWnd(mini);
}

void CXTPDockingPaneManager::DestroyMiniWnd(CXTPDockingPaneMiniWnd* window)
{
    Forget(window);
    window->m_manager = nullptr;
    window->m_container = nullptr;
    if (window->m_hWnd)
        window->DestroyWindow();
    else
        delete window;
}

void CXTPDockingPaneManager::Forget(const CXTPDockingPaneBase* part)
{
    // Drops the plain pointers to the part; one that is not listed is simply not found. The tree
    // is not touched, that is the work of TakeOut.
    std::erase(m_containers, part);
    std::erase(m_miniWindows, part);
    if (m_active == part)
        m_active = nullptr;
    m_context->Forget(part);
}

void CXTPDockingPaneManager::PutAway(CXTPDockingPane* pane, bool isClosed)
{
    auto state = isClosed ? CXTPDockingPane::State::Closed : CXTPDockingPane::State::Hidden;
    // A second call for the same state must not list the pane twice in its panel. Going from
    // hidden to closed is a change and passes.
    if (!pane || pane->m_state == state)
        return;
    TakeFromContainer(pane);
    pane->m_state = state;
    if (!isClosed) {
        // Panels are made at first need, one for each side. A floating pane still has the
        // direction of its last docking and is hidden there.
        auto& panel = m_panels[pane->m_direction];
        if (!panel) {
            panel.reset(Make<CXTPDockingPaneAutoHidePanel>(xtpPaneTypeAutoHidePanel));
            panel->m_direction = pane->m_direction;
        }
        panel->m_panes.push_back(pane);
    }
    RecalcLayout();
}

void CXTPDockingPaneManager::HidePane(CXTPDockingPane* pane)
{
    PutAway(pane, false);
}

void CXTPDockingPaneManager::ClosePane(CXTPDockingPane* pane)
{
    PutAway(pane, true);
}

void CXTPDockingPaneManager::ShowPane(CXTPDockingPane* pane, BOOL setFocus)
{
    if (!pane)
        return;
    // A hidden or closed pane has no container, so it is docked at its last side first; the lines
    // below need m_container.
    if (pane->m_state != CXTPDockingPane::State::Shown)
        DockPane(pane, pane->m_direction);
    if (auto* mini = dynamic_cast<CXTPDockingPaneMiniWnd*>(pane->m_container->m_parentContainer))
        mini->Expand();
    pane->m_container->SelectPane(pane, setFocus);
}

void CXTPDockingPaneManager::AttachPane(CXTPDockingPane* pane, CXTPDockingPane* to)
{
    auto* container = to ? to->m_container : nullptr;
    // A target that is not shown has no container, and a pane already beside it stays as it is.
    // The container cannot empty in the next step, as it holds the target.
    if (!pane || !container || pane->m_container == container)
        return;
    TakeFromContainer(pane);
    pane->m_direction = to->m_direction;
    pane->m_state = CXTPDockingPane::State::Shown;
    container->AddPane(pane);
    container->SelectPane(pane, FALSE);
    RecalcLayout();
}

void CXTPDockingPaneManager::FloatPane(CXTPDockingPane* pane, const CRect& onScreen)
{
    if (!pane || !m_site)
        return;
    // The given place comes first, then the last floating one, then the middle of the site. With a
    // site centre of (500, 400) and a size of 200 by 120 the window starts at (400, 340).
    CRect place = onScreen.IsRectEmpty() ? pane->m_floatingRect : onScreen;
    if (place.IsRectEmpty()) {
        CRect site = CXTPWindowRect(m_site);
        CSize size = pane->m_container && pane->m_container->m_hWnd ? CXTPWindowRect(pane->m_container).Size()
                                                                    : pane->m_dockingSize;
        place = { CPoint(site.CenterPoint().x - size.cx / 2, site.CenterPoint().y - size.cy / 2), size };
    }
    // Only now, as this can destroy the container that was just measured.
    TakeFromContainer(pane);
    pane->m_state = CXTPDockingPane::State::Shown;
    FloatContainer(MakeContainer(pane), place);
}

void CXTPDockingPaneManager::FloatContainer(CXTPDockingPaneTabbedContainer* container, const CRect& onScreen)
{
    auto* mini = dynamic_cast<CXTPDockingPaneMiniWnd*>(container->m_parentContainer);
    if (mini) {
        mini->MoveWindow(onScreen);
        return;
    }
    // A container fresh from MakeContainer has no parent and is not the root. One that was dragged
    // out of the tree has to leave it first; as the root it has no parent either, hence the second
    // test.
    if (container->m_parentContainer || m_root == container)
        TakeOut(container);
    mini = Make<CXTPDockingPaneMiniWnd>(xtpPaneTypeMiniWnd);
    m_miniWindows.push_back(mini);
    container->m_parentContainer = mini;
    mini->m_container = container;
    CSize least = mini->GetMinSize(), most = mini->GetMaxSize();
    CSize size { std::clamp<int>(onScreen.Width(), least.cx, most.cx),
        std::clamp<int>(onScreen.Height(), least.cy, most.cy) };
    if (!mini->CreateFor(container, { onScreen.TopLeft(), size }))
        return;
    mini->OnSizeParent(nullptr, {}, nullptr);
    mini->OnChildContainerChanged();
    mini->Expand();
    RecalcLayout();
}

void CXTPDockingPaneManager::DockContainer(CXTPDockingPaneTabbedContainer* container, const XTPDOCKTARGET& target)
{
    // A copy, since the container loses its panes one by one and ends with the last. It must not
    // be used after the moves.
    auto panes = container->GetPanes();
    auto* selected = container->GetSelectedPane();
    if (target.direction == xtpPaneDockInto) {
        auto* into = dynamic_cast<CXTPDockingPaneTabbedContainer*>(target.neighbour);
        for (auto* pane : panes) {
            if (into && into != container)
                AttachPane(pane, into->GetPanes().front());
        }
    } else if (!panes.empty()) {
        // The first pane makes the new container and the others follow into it, which keeps their
        // order.
        DockPane(panes.front(), static_cast<XTPDockingPaneDirection>(target.direction), target.neighbour);
        for (std::size_t i = 1; i < panes.size(); ++i)
            AttachPane(panes[i], panes.front());
    }
    // Each AttachPane brings its own pane to the front. If A of A, B, C was selected, C would be
    // in front now without this.
    if (selected && selected->m_container)
        selected->m_container->SelectPane(selected, TRUE);
}

void CXTPDockingPaneManager::DestroyPane(CXTPDockingPane* pane)
{
    if (!pane)
        return;
    // Container and panels have to let go of the pane before the next line frees it.
    TakeFromContainer(pane);
    std::erase_if(m_panes, [pane](auto& other) { return other.get() == pane; });
    RecalcLayout();
}

void CXTPDockingPaneManager::DestroyAll()
{
    m_context->Cancel();
    // Keeps each single removal from starting a layout. The old value comes back below, so a site
    // that lives on gets one layout with the client alone.
    bool wasEnding = std::exchange(m_isEnding, true); // nothing shows or moves any more
    for (auto& pane : m_panes)
        TakeFromContainer(pane.get());
    m_panes.clear();
    m_isEnding = wasEnding;
    RecalcLayout();
}

void CXTPDockingPaneManager::OnContainerDestroyed(CXTPDockingPaneTabbedContainer* container)
{
    // The container deletes itself, so only the links are cut here. The panes live on in m_panes.
    for (auto* pane : container->GetPanes()) {
        pane->m_container = nullptr;
        pane->m_parentContainer = nullptr;
    }
    if (auto* mini = dynamic_cast<CXTPDockingPaneMiniWnd*>(container->m_parentContainer))
        mini->m_container = nullptr;
    else
        TakeOut(container);
    Forget(container);
    container->m_manager = nullptr;
}

// ---- Asking and telling the site --------------------------------------------------------------------------------

void CXTPDockingPaneManager::NotifyShow(CXTPDockingPane* pane)
{
    // The call returns only when the site has answered, and the site may dock or hide panes in it;
    // the rounds of LayOut are there for that.
    if (auto* site = GetSite(); site && !m_isEnding)
        site->SendMessage(WM_XTP_DOCKINGPANE, 1, reinterpret_cast<LPARAM>(pane));
}

bool CXTPDockingPaneManager::NotifyAction(int action, CXTPDockingPane* pane)
{
    auto* site = GetSite();
    // With nobody to ask, nothing is refused.
    if (!site || !pane)
        return true;
    XTPDOCKINGPANEACTION record { .action = action, .pane = pane };
    site->SendMessage(WM_XTP_DOCKINGPANE, 4, reinterpret_cast<LPARAM>(&record));
    return !record.isCancelled;
}

void CXTPDockingPaneManager::HandleCaptionButton(CXTPDockingPaneTabbedContainer* container, UINT button)
{
    auto* pane = container->GetSelectedPane();
    if (!pane)
        return;
    // Kept because the site may destroy the pane when asked. FindPane then gives another result,
    // and the old pointer is compared without being used.
    int id = pane->GetID();
    switch (button) {
    case XTP_IDS_DOCKINGPANE_CLOSE:
    case XTP_IDS_DOCKINGPANE_AUTOHIDE:
        if (!NotifyAction(xtpPaneActionClosing, pane) || FindPane(id) != pane)
            return;
        PutAway(pane, button == XTP_IDS_DOCKINGPANE_CLOSE);
        NotifyAction(xtpPaneActionClosed, pane);
        break;
    case XTP_IDS_DOCKINGPANE_MAXIMIZE:
    case XTP_IDS_DOCKINGPANE_RESTORE:
        container->SetMaximized(button == XTP_IDS_DOCKINGPANE_MAXIMIZE);
        break;
    default:
        // Posted, not sent, so the command runs after this click has been dealt with.
        if (auto* site = GetSite())
            site->PostMessage(WM_COMMAND, button);
    }
}

BOOL CXTPDockingPaneManager::HasFocus(const CXTPDockingPane* pane) const
{
    auto* focus = CWnd::GetFocus();
    return pane && pane->IsSelected() && focus && pane->m_container->m_hWnd
        && (focus == pane->m_container || pane->m_container->IsChild(focus));
}

void CXTPDockingPaneManager::UpdatePanes()
{
    CXTPDockingPaneTabbedContainer* active = nullptr;
    for (auto* container : m_containers) {
        if (HasFocus(container->GetSelectedPane()))
            active = container;
    }
    // Containers are compared, not panes: another tab of the same container is not reported.
    if (active == m_active)
        return;
    if (m_active)
        m_active->SetActiveLook(FALSE);
    // Set before the site is told, so that a nested call finds no change. Focus outside the panes
    // only takes the active look away.
    m_active = active;
    if (!active)
        return;
    active->SetActiveLook(TRUE);
    NotifyAction(xtpPaneActionActivated, active->GetSelectedPane());
}

CXTPDockingPaneTabbedContainer* CXTPDockingPaneManager::FindContainerAt(
    CPoint screen, const CXTPDockingPaneBase* except) const
{
    // Both rectangles and point are in screen coordinates. Floating containers are left out, and
    // so is the exception, such as the one being dragged.
    for (auto* container : m_containers) {
        if (container != except && !container->IsFloating() && container->m_hWnd
            && CXTPWindowRect(container).PtInRect(screen))
            return container;
    }
    return nullptr;
}

// ---- Look -------------------------------------------------------------------------------------------------------

void CXTPDockingPaneManager::SetCustomTheme(CXTPDockingPanePaintManager* theme)
{
    // Takes ownership and frees the old theme at once; null brings the default back. The layout
    // follows because the width of the splitter bars comes from the theme.
    m_paintManager.reset(theme ? theme : new CXTPDockingPanePaintManager);
    for (auto* container : m_containers) {
        if (container->m_hWnd)
            container->TakeLook();
    }
    RecalcLayout();
    RedrawPanes();
}

void CXTPDockingPaneManager::SetTheme(int)
{
    // Also drops a theme set by SetCustomTheme, whatever the number.
    SetCustomTheme(nullptr);
}

CXTPImageManager* CXTPDockingPaneManager::GetImageManager() const
{
    return m_images ? m_images : XTPImageManager();
}

void CXTPDockingPaneManager::SetImageManager(CXTPImageManager* images)
{
    // Before the release: setting the same manager again with a count of 1 goes to 2 and back to
    // 1, while the other order would end it at 0.
    if (images)
        images->AddRef();
    if (auto* old = std::exchange(m_images, images))
        old->Release();
    RedrawPanes();
}

void CXTPDockingPaneManager::SetDockingContext(CXTPDockingPaneContext* context)
{
    // The old context is freed here, and null puts the default one back.
    m_context.reset(context ? context : new CXTPDockingPaneContext);
}
