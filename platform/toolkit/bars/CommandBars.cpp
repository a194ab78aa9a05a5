/*
 * Runs the bars of one site window: a static table leads from a window to its manager, which
 * observes the site's messages and turns them into layouts, idle updates and drags. A change to a
 * bar sets its position fields, then Settle brings its window under the right parent, and
 * DelayLayout gathers several changes into one posted message. That message leads to LayOutSite,
 * where one rectangle is handed on and shrinks until the client window gets the rest. SetSite has
 * to come before Add, because it makes the dock bars that serve as parents. Pop-up menus are run
 * here too, through menu_tracker.
 */
#include "platform/toolkit/bars/CommandBars.h"

#include "platform/doc/bars.h"
#include "platform/toolkit/barcontrols/Gallery.h"
#include "platform/toolkit/bars/BarLayout.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/win/hand.h"
#include "platform/win/menu.h"
#include "platform/win/record.h"

IMPLEMENT_DYNCREATE(CXTPCommandBars, CCmdTarget)

namespace {

// SetSite enters a manager here and Detach takes it out again. The table does not own the
// managers.
std::map<HWND, CXTPCommandBars*>& Sites()
{
    static std::map<HWND, CXTPCommandBars*> sites;
    return sites;
}

}

CXTPCommandBars::CXTPCommandBars()
    : m_images(XTPImageManager())
{
    m_images->AddRef();
}

CXTPCommandBars::~CXTPCommandBars()
{
    // The list is emptied first, so that whatever a dying bar calls back finds no half-deleted
    // bars in it. The loop runs over the old content, which lives until the loop ends.
    for (auto* bar : std::exchange(m_toolBars, {}))
        bar->Free();
    // After the bars, whose windows are children of these when docked. Places are null if SetSite
    // never ran, and deleting null does nothing.
    for (auto* dock : m_dockBars)
        delete dock;
    Detach();
    m_images->Release();
}

void CXTPCommandBars::Release()
{
    // The count starts at 1 for the creator, so a Release without an earlier AddRef ends the
    // object.
    if (--m_references == 0)
        delete this;
}

// ---- Context menus ----------------------------------------------------------------------------------------------

CXTPCommandBars* CXTPCommandBars::FromWindow(const CWnd* window)
{
    // The window itself is tried first. GetParent gives the owner of an owned pop-up window, so
    // the search also gets from a dialog to the frame behind it.
    for (auto handle = HandleOf(window); handle; handle = ::GetParent(handle)) {
        if (auto found = Sites().find(handle); found != Sites().end())
            return found->second;
    }
    return nullptr;
}

UINT CXTPCommandBars::TrackPopupMenu(
    CMenu* menu, UINT flags, int x, int y, CWnd* target, const RECT* exclude, CWnd* owner, CXTPCommandBars* bars)
{
    if (!menu || !menu->GetSafeHmenu())
        return 0;
    auto* popup = new CXTPPopupBar;
    // Given bars win over those of `owner`, and these over those of `target`. The manager is set
    // before controls come in, because CXTPControls::Add asks it for the site that may supply a
    // control of its own.
    popup->SetCommandBars(bars ? bars : owner ? FromWindow(owner) : FromWindow(target));
    popup->SetOwnerSite(target);
    popup->LoadMenu(menu);
    UINT id = TrackPopupMenu(popup, flags, x, y, target, exclude, owner, bars);
    popup->Free();
    return id;
}

UINT CXTPCommandBars::TrackPopupMenu(CXTPPopupBar* popup, UINT flags, int x, int y, CWnd* target, const RECT* exclude,
    CWnd* owner, CXTPCommandBars* bars)
{
    if (!popup)
        return 0;
    // A pop-up that has a manager already keeps it, even if `bars` names another.
    if (!popup->GetCommandBars())
        popup->SetCommandBars(bars ? bars : owner ? FromWindow(owner) : FromWindow(target));
    popup->SetOwnerSite(target);
    // The caller takes the returned number itself, so the target need not handle the command.
    if (flags & TPM_RETURNCMD)
        popup->SetDisablesUnhandled(FALSE);
    // The handle is fetched before the menu runs. Messages flow on meanwhile and may destroy the
    // target, and a handle can still be tested afterwards, which a CWnd pointer cannot.
    auto window = HandleOf(target);
    auto result = menu_tracker::Run(*popup, { x, y }, flags, exclude ? CRect(*exclude) : CRect(), window);
    // Nothing is sent when nothing was chosen, when the caller asked for the number alone, or when
    // the target died while the menu was open.
    if (!result.id || flags & TPM_RETURNCMD || !::IsWindow(window))
        return result.id;
    // A chosen control is reported as one, without a bar handle. A choice without a control goes
    // out as a plain WM_COMMAND, whose high word of 0 marks a menu command.
    if (result.control)
        CXTPCommandBar::NotifyExecute(window, nullptr, result.control);
    else
        ::SendMessage(window, WM_COMMAND, MAKEWPARAM(static_cast<int>(result.id), 0));
    return result.id;
}

// ---- The site ---------------------------------------------------------------------------------------------------

BOOL CXTPCommandBars::SetSite(CWnd* site)
{
    // While one site is attached, another is refused. The window must exist already, since the
    // dock bars are created in it.
    if (m_site || !site || !site->GetSafeHwnd())
        return FALSE;
    m_site = site->GetSafeHwnd();
    // Entered before the dock bars are created, so that FromWindow finds this manager from inside
    // them during their creation.
    Sites()[m_site] = this;
    AddMessageObserver(m_site, this);
    // The sides double as indexes into m_dockBars, which has four places. A floating position has
    // none, so code that indexes with a position must rule out xtpBarFloating first.
    for (auto side : { xtpBarTop, xtpBarBottom, xtpBarLeft, xtpBarRight }) {
        m_dockBars[side] = new CXTPDockBar(this, side);
        if (!m_dockBars[side]->Create(site))
            return FALSE;
    }
    DelayLayout();
    return TRUE;
}

void CXTPCommandBars::SetClientWindow(CWnd* client)
{
    m_client = HandleOf(client);
    DelayLayout();
}

// Runs from WM_NCDESTROY and from the destructor; whichever comes second finds m_site null and has
// nothing to do.
void CXTPCommandBars::Detach()
{
    if (!m_site)
        return;
    Sites().erase(m_site);
    // The observer can be taken off a living window only; the site may have been destroyed before.
    if (::IsWindow(m_site))
        RemoveMessageObserver(m_site, this);
    m_site = nullptr;
}

// True means that the message ends here with `result`; false lets the site handle it as usual. A
// running drag sees messages first.
bool CXTPCommandBars::OnObserved(HWND, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result)
{
    if (m_drag && ObserveDrag(message, lParam)) {
        result = 0;
        return true;
    }
    switch (message) {
    case WM_SIZE:
        if (wParam == SIZE_MINIMIZED)
            return false;
        // For a frame only a mark is left, which the next LayOutSite picks up; any other site is
        // laid out at once.
        if (DYNAMIC_DOWNCAST(CFrameWnd, GetSite()))
            m_isLayoutOfUser = true; // it lays itself out next
        else
            LayOutSite();
        return false;
    case WM_IDLEUPDATECMDUI:
        // Docked bars hear of it as windows of the site.
        for (auto* bar : std::vector<CXTPToolBar*>(m_toolBars)) {
            // The loop runs over a copy, because an update handler may add or remove bars. The
            // search compares pointers without following them, so a bar deleted meanwhile is
            // skipped unharmed.
            if (std::ranges::find(m_toolBars, bar) != m_toolBars.end() && bar->IsFloating())
                bar->SendMessage(WM_IDLEUPDATECMDUI, wParam);
        }
        return false;
    case WM_XTP_DELAYEDLAYOUT:
        // LayOutSite clears the flag too. If a layout has run since the message was posted, there
        // is nothing left to do.
        if (std::exchange(m_isLayoutDue, false))
            RecalcFrameLayout();
        result = 0;
        return true;
    // The last message of a window. Its handle may be given to a new window later, so the table
    // must not keep it.
    case WM_NCDESTROY:
        Detach();
        return false;
    default:
        return false;
    }
}

void CXTPCommandBars::AddSiteLayout(CXTPSiteLayout* layout, BOOL isOuter)
{
    // Adding a layout again moves it to the end of the chosen list instead of having it asked
    // twice. The lists do not own layouts: one that dies has to be removed first.
    RemoveSiteLayout(layout);
    (isOuter ? m_outerLayouts : m_layouts).push_back(layout);
    DelayLayout();
}

void CXTPCommandBars::RemoveSiteLayout(CXTPSiteLayout* layout)
{
    std::erase(m_outerLayouts, layout);
    std::erase(m_layouts, layout);
}

BOOL CXTPCommandBars::PreTranslateMessage(MSG* message)
{
    bool isKey = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
    auto* site = GetSite();
    // Keys are left alone while a menu is open.
    if (!isKey || !site || menu_tracker::IsAnyOpen())
        return FALSE;
    if (m_drag && message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE) {
        // Cancel has to come first: ReleaseCapture brings WM_CAPTURECHANGED, on which ObserveDrag
        // deletes m_drag.
        m_drag->Cancel();
        ReleaseCapture();
        return TRUE;
    }
    // The menu bar is asked before the shortcuts, so a key that it takes does not also run a
    // command.
    if (auto* menu = GetMenuBar(); menu && menu->TranslateMenuKey(message))
        return TRUE;
    // Frames translate their keys themselves.
    return !DYNAMIC_DOWNCAST(CFrameWnd, site) && m_shortcuts.TranslateKey(site, message);
}

// ---- Bars -------------------------------------------------------------------------------------------------------

CXTPToolBar* CXTPCommandBars::Add(const char* title, XTPBarPosition position, CRuntimeClass* barClass, UINT barId)
{
    auto* site = GetSite();
    auto* bar = barClass->IsDerivedFrom(RUNTIME_CLASS(CXTPToolBar))
        ? static_cast<CXTPToolBar*>(barClass->CreateObject())
        : nullptr;
    if (!bar || !site)
        return nullptr;
    bar->SetTitle(title);
    bar->SetBarID(barId);
    bar->SetCommandBars(this);
    bar->m_isManaged = TRUE;
    bar->m_position = position;
    // Without CS_DBLCLKS Windows would send the bar no double-clicks.
    auto* name = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    // A child window needs a parent from the start, so a floating bar begins in the top dock bar
    // until Settle gives it a frame.
    CWnd* parent = position < xtpBarFloating ? m_dockBars[position] : m_dockBars[xtpBarTop];
    if (!bar->CreateEx(
            0, name, title, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_CLIPSIBLINGS, CRect(), parent, barId)) {
        bar->Free();
        return nullptr;
    }
    bar->EnableToolTips();
    // Behind the last one; rows that get too long are divided.
    for (auto* other : m_toolBars) {
        if (other->m_position != position || !other->m_isManaged)
            continue;
        // A stretched bar fills its row, so the new bar goes one row further. With rows 0 and 1
        // taken and a stretched bar in row 1, it gets row 2. The order is one above the highest on
        // that side, whatever the row.
        bool isAlone = other->m_dockingFlags & xtpDockStretched;
        bar->m_row = std::max(bar->m_row, other->m_row + isAlone);
        bar->m_order = std::max(bar->m_order, other->m_order + 1);
    }
    m_toolBars.push_back(bar);
    // A floating bar needs its frame now; the docked ones are placed by the coming layout.
    if (position == xtpBarFloating)
        Settle(bar);
    DelayLayout();
    return bar;
}

CXTPMenuBar* CXTPCommandBars::GetMenuBar() const
{
    for (auto* bar : m_toolBars) {
        if (auto* menu = DYNAMIC_DOWNCAST(CXTPMenuBar, bar))
            return menu;
    }
    return nullptr;
}

CXTPMenuBar* CXTPCommandBars::SetMenu(const char* title, UINT menuId)
{
    CMenu menu;
    // If the resource cannot be loaded, the present menu bar stays as it was.
    return menu.LoadMenu(menuId) ? SetMenu(title, &menu) : nullptr;
}

CXTPMenuBar* CXTPCommandBars::SetMenu(const char* title, CMenu* menu)
{
    auto* bar = GetMenuBar();
    if (!bar) {
        bar = static_cast<CXTPMenuBar*>(Add(title, xtpBarTop, RUNTIME_CLASS(CXTPMenuBar)));
        if (!bar)
            return nullptr;
        // Add has put the bar behind the others; -1 brings it before the rows that count from 0.
        // This is done for a new bar only, so one that was moved keeps its place when its menu is
        // replaced.
        bar->m_row = -1;
    }
    bar->SetTrackingMode(FALSE);
    bar->SetTitle(title);
    bar->LoadMenu(menu);
    return bar;
}

void CXTPCommandBars::Remove(CXTPToolBar* bar)
{
    // Removing a bar that is not in the list does nothing, so a second call does no harm.
    if (!std::erase(m_toolBars, bar))
        return;
    // The drag points at the bar and must not outlive it.
    if (m_drag && m_drag->GetBar() == bar)
        m_drag.reset();
    // The frame is looked up while the bar still exists, since Free may delete the bar. A docked
    // bar has no such frame.
    auto* frame = dynamic_cast<CXTPFloatingFrame*>(bar->GetSafeHwnd() ? bar->GetParent() : nullptr);
    bar->Free();
    if (frame)
        frame->DestroyWindow();
    DelayLayout();
}

CXTPToolBar* CXTPCommandBars::GetToolBar(UINT barId) const
{
    // Bars added without a number share 0, for which the first of them is returned.
    auto found = std::ranges::find_if(m_toolBars, [barId](auto* bar) { return bar->GetBarID() == barId; });
    return found == m_toolBars.end() ? nullptr : *found;
}

// ---- Places -----------------------------------------------------------------------------------------------------

void CXTPCommandBars::EnableDocking(BOOL enable)
{
    m_canDock = enable;
    DelayLayout();
}

// Expects m_position, and m_floatingRect for a floating bar, to be set already. It can be called
// again at any time: a bar that already has the right parent keeps it, and only its place and
// visibility are brought up to date.
void CXTPCommandBars::Settle(CXTPToolBar* bar)
{
    auto* site = GetSite();
    if (!site || !bar->GetSafeHwnd())
        return;
    auto* parent = bar->GetParent();
    auto* frame = dynamic_cast<CXTPFloatingFrame*>(parent);
    if (bar->IsFloating()) {
        if (!frame) {
            frame = new CXTPFloatingFrame(bar);
            frame->Create(site);
            bar->SetParent(frame);
        }
        // Only the corner of m_floatingRect is passed on, not its size.
        frame->FitBar(bar->m_floatingRect.TopLeft());
        // Inside a frame the bar itself stays shown, and its visibility is put on the frame.
        // SW_SHOWNA shows without activating, so the keyboard stays where it is.
        bar->ShowWindow(SW_SHOWNA);
        frame->ShowWindow(bar->IsVisible() ? SW_SHOWNA : SW_HIDE);
        return;
    }
    auto floating = frame ? frame->m_hWnd : nullptr;
    // The bar moves out before its old frame is destroyed, because a window takes its children
    // with it. Only the frame's handle is kept, as the object may be gone after SetParent.
    if (auto* dock = m_dockBars[bar->GetPosition()]; parent != dock)
        bar->SetParent(dock);
    if (::IsWindow(floating)) // a bar that hides as it loses the keyboard has been here meanwhile
        ::DestroyWindow(floating);
    bar->ShowWindow(bar->IsVisible() ? SW_SHOWNA : SW_HIDE);
}

void CXTPCommandBars::DockInPlace(CXTPToolBar* bar, XTPBarPosition position)
{
    bar->m_position = position;
    Settle(bar);
    RecalcFrameLayout();
}

void CXTPCommandBars::DockCommandBar(CXTPToolBar* bar, XTPBarPosition position, const CXTPToolBar* beside)
{
    if (position >= xtpBarFloating)
        return;
    int row = 0, order = 0;
    for (auto* other : m_toolBars) {
        if (other == bar || !other->IsDocked() || other->GetPosition() != position)
            continue;
        // Makes room behind `beside`. In a row with orders 0, 1 and 2, docking beside 1 moves 2 to
        // 3, and the bar takes 2.
        if (beside && other->m_row == beside->m_row && other->m_order > beside->m_order)
            ++other->m_order;
        // Without `beside` the bar gets a row past the last one: with rows -1 and 0 in use it is
        // 1, on an empty side 0.
        row = std::max(row, other->m_row + 1);
    }
    if (beside)
        row = beside->m_row, order = beside->m_order + 1;
    bar->m_row = row;
    bar->m_order = order;
    bar->m_position = position;
    Settle(bar);
    DelayLayout();
}

void CXTPCommandBars::FloatCommandBar(CXTPToolBar* bar, const CRect& onScreen)
{
    // Asked before the position is overwritten. A bar that was floating already leaves no gap
    // among the docked ones, so no layout is needed.
    bool wasDocked = bar->IsDocked();
    bar->m_position = xtpBarFloating;
    bar->m_floatingRect = onScreen;
    Settle(bar);
    if (wasDocked)
        RecalcFrameLayout();
}

void CXTPCommandBars::BeginDrag(CXTPToolBar* bar, CPoint grip)
{
    auto* site = GetSite();
    if (!site || !m_canDock)
        return;
    // The site keeps the mouse, because the bar changes its parent on the way.
    site->SetCapture();
    // Made after SetCapture, so that a WM_CAPTURECHANGED which that call sends to the site cannot
    // end the new drag.
    m_drag = std::make_unique<BarDrag>(bar, grip);
}

bool CXTPCommandBars::ObserveDrag(UINT message, LPARAM lParam)
{
    // Losing the mouse for whatever reason ends the drag. False lets the site see the message as
    // well.
    if (message == WM_CAPTURECHANGED || message == WM_CANCELMODE) {
        m_drag.reset();
        return false;
    }
    if (message != WM_MOUSEMOVE && message != WM_LBUTTONUP)
        return false;
    // The point is relative to the site, which holds the capture. It is read as signed, so it may
    // be negative to the left of the site or above it.
    CPoint at(lParam);
    GetSite()->ClientToScreen(&at);
    m_drag->Move(at);
    // The last move is done by now, and it has to be: the release sends WM_CAPTURECHANGED, which
    // deletes m_drag.
    if (message == WM_LBUTTONUP)
        ReleaseCapture();
    return true;
}

void CXTPCommandBars::OnBarVisibilityChanged(CXTPToolBar* bar)
{
    Settle(bar);
    DelayLayout();
}

void CXTPCommandBars::DelayLayout()
{
    // Noted now, because when the posted message arrives it can no longer be seen that the user
    // caused the change.
    m_isLayoutOfUser |= IsLedByUser();
    // Of several requests only the first posts. Without a site the flag stays unset, so that a
    // later request is not taken for one already posted.
    if (m_site && !std::exchange(m_isLayoutDue, true))
        ::PostMessage(m_site, WM_XTP_DELAYEDLAYOUT);
}

void CXTPCommandBars::LayOutBars(CRect& rest)
{
    for (auto side : { xtpBarTop, xtpBarBottom, xtpBarLeft, xtpBarRight }) {
        auto* dock = m_dockBars[side];
        if (!dock || !dock->GetSafeHwnd())
            continue;
        // Top and bottom come first and get the full width; left and right share the height
        // between them. The thickness is cut to what is left, so `rest` does not turn inside out.
        int thickness = std::min(dock->LayOut(dock->IsVertical() ? rest.Height() : rest.Width()),
            dock->IsVertical() ? rest.Width() : rest.Height());
        // `place` starts as the whole rest, and one edge of each is then moved to the same line.
        // With a rest from 0 to 600 and a bottom bar of 20, the bar gets 580 to 600 and the rest
        // ends at 580.
        CRect place = rest;
        if (side == xtpBarTop)
            rest.top = place.bottom = rest.top + thickness;
        else if (side == xtpBarBottom)
            rest.bottom = place.top = rest.bottom - thickness;
        else if (side == xtpBarLeft)
            rest.left = place.right = rest.left + thickness;
        else
            rest.right = place.left = rest.right - thickness;
        if (place != CRect(dock->GetRecord()->rect))
            dock->MoveWindow(place);
        dock->PlaceBars();
        // True when the two disagree: hidden although it has a thickness, or visible although it
        // has none.
        if (!dock->IsWindowVisible() == (thickness > 0))
            dock->ShowWindow(thickness > 0 ? SW_SHOWNA : SW_HIDE);
    }
}

void CXTPCommandBars::RecalcFrameLayout()
{
    if (auto* frame = DYNAMIC_DOWNCAST(CFrameWnd, GetSite()))
        frame->RecalcLayout();
    else
        LayOutSite();
}

void CXTPCommandBars::LayOutSite()
{
    auto* site = GetSite();
    // Moving windows below sends messages that can lead back here; the flag stops such a nested
    // layout.
    if (!site || m_isLayingOut || site->IsIconic())
        return;
    m_isLayingOut = true;
    // Cleared at the start, so that a change made during this layout posts a new request.
    m_isLayoutDue = false;
    // The exchange stands first, because `||` would skip it after a true IsLedByUser, and the mark
    // would stay for a later layout.
    bool isOfUser = std::exchange(m_isLayoutOfUser, false) || IsLedByUser();
    CRect rest = CXTPClientRect(site);
    // A copy, as a layout may remove itself or others while it is asked.
    for (auto* layout : std::vector<CXTPSiteLayout*>(m_outerLayouts))
        layout->OnSiteLayout(rest);
    LayOutBars(rest);
    if (auto* frame = DYNAMIC_DOWNCAST(CFrameWnd, site)) {
        // The control bars cut their strips off freeArea one after another. SendMessage returns
        // after the handling, so a local request will do.
        SizeParentRequest request { .freeArea = rest };
        for (auto* bar : std::vector<CControlBar*>(frame->GetControlBars()))
            bar->SendMessage(WM_SIZEPARENT, 0, reinterpret_cast<LPARAM>(&request));
        rest = request.freeArea;
    }
    for (auto* layout : std::vector<CXTPSiteLayout*>(m_layouts))
        layout->OnSiteLayout(rest);
    // A client window that has died gives way to the frame's middle pane; with neither, the rest
    // stays empty.
    if (auto* client = CWnd::FromHandle(::IsWindow(m_client) ? m_client : ::GetDlgItem(m_site, AFX_IDW_PANE_FIRST))) {
        if (rest != CRect(client->GetRecord()->rect) && !isOfUser) // a bar comes or goes, as with a login
            NoteReplaced(*client);
        client->MoveWindow(rest);
    }
    m_isLayingOut = false;
}

void CXTPCommandBars::RedrawCommandBars()
{
    for (auto* dock : m_dockBars) {
        if (dock && dock->GetSafeHwnd())
            dock->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    }
    for (auto* bar : m_toolBars)
        bar->DelayRedraw();
}

void CXTPCommandBars::UpdateCommandBars()
{
    for (auto* bar : std::vector<CXTPToolBar*>(m_toolBars)) {
        // TRUE asks, as in MFC's own idle updates, to disable commands that have no handler.
        if (std::ranges::find(m_toolBars, bar) != m_toolBars.end())
            bar->SendMessage(WM_IDLEUPDATECMDUI, TRUE);
    }
}

// ---- What bars share --------------------------------------------------------------------------------------------

void CXTPCommandBars::SetImageManager(CXTPImageManager* images)
{
    if (!images)
        return;
    // AddRef comes before Release, so that setting the present manager again cannot drop its last
    // reference in between.
    images->AddRef();
    m_images->Release();
    m_images = images;
    RedrawCommandBars();
}

CXTPControlGalleryItems* CXTPCommandBars::CreateItems(UINT id)
{
    // The first request for a number creates the entry. The map owns the collection, so callers
    // must not delete it.
    auto& items = m_galleryItems[id];
    if (!items)
        items = std::make_unique<CXTPControlGalleryItems>();
    return items.get();
}

void CXTPCommandBars::ShowContextMenu(CXTPToolBar*, CPoint screen)
{
    // Which bars are shown.
    CMenu menu;
    menu.CreatePopupMenu();
    for (std::size_t i = 0; i < m_toolBars.size(); ++i) {
        auto* bar = m_toolBars[i];
        // The command is the index plus 1, because 0 means that nothing was chosen: the third bar
        // gets 3 and is found again at m_toolBars[2].
        if (bar->IsCloseable() && !bar->GetTitle().IsEmpty())
            menu.AppendMenu(bar->IsVisible() ? MF_CHECKED : 0, i + 1, bar->GetTitle());
    }
    auto id
        = TrackPopupMenu(&menu, TPM_RETURNCMD | TPM_RIGHTBUTTON, screen.x, screen.y, GetSite(), nullptr, nullptr, this);
    // Bars may have gone while the menu was open, so the number is checked against the present
    // count.
    if (id && id <= m_toolBars.size())
        m_toolBars[id - 1]->SetVisible(!m_toolBars[id - 1]->IsVisible());
}

void AddOverflowControls(CXTPToolBar& bar, CXTPPopupBar& popup)
{
    popup.ShowTextBelowIcons(bar.IsTextBelowIcons());
    for (auto* control : std::vector<CXTPControl*>(bar.GetControls()->begin(), bar.GetControls()->end())) {
        // Compared as a whole, not as a bit: a control that the user or the program has hidden as
        // well stays out of the pop-up.
        if (control->GetHideFlags() != xtpHideNoRoom)
            continue;
        auto* copy = popup.GetControls()->AddClone(control, -1, TRUE);
        // The clone takes over the hide flags and would be invisible in the pop-up as well.
        copy->SetHideFlags(0);
        copy->SetBeginGroup(FALSE);
    }
}

void CXTPCommandBars::FillOverflowPopup(CXTPToolBar* bar, CXTPPopupBar* popup)
{
    AddOverflowControls(*bar, *popup);
}

// ---- Sites ------------------------------------------------------------------------------------------------------

CXTPCommandBarsSiteBase::~CXTPCommandBarsSiteBase()
{
    // Released, not deleted: others that hold a reference may keep the manager longer than the
    // site.
    if (m_pCommandBars)
        m_pCommandBars->Release();
}

BOOL CXTPCommandBarsSiteBase::InitCommandBars(CWnd* site, CRuntimeClass* barsClass)
{
    if (m_pCommandBars || !barsClass->IsDerivedFrom(RUNTIME_CLASS(CXTPCommandBars)))
        return FALSE;
    m_pCommandBars = static_cast<CXTPCommandBars*>(barsClass->CreateObject());
    // The manager stays stored even if SetSite fails, so the destructor still releases it and
    // another call is refused.
    return m_pCommandBars && m_pCommandBars->SetSite(site);
}
