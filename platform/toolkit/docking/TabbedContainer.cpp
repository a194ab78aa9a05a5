#include "platform/toolkit/docking/TabbedContainer.h"

#include "platform/res/texts.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "platform/toolkit/docking/PaneManager.h"

IMPLEMENT_DYNCREATE(CXTPDockingPaneTabbedContainer, CWnd)

BEGIN_MESSAGE_MAP(CXTPDockingPaneTabbedContainer, CWnd)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_CANCELMODE()
END_MESSAGE_MAP()

namespace {

constexpr int DragStart = 4;
constexpr int ContainerButtonGap = 2;
constexpr DialogText CloseText { 61656, "關閉" }, AutoHideText { 61657, "自動隱藏" }, MaximizeText { 61658, "最大化" },
    RestoreText { 61659, "還原" };

}

CXTPDockingPaneTabbedContainer::CXTPDockingPaneTabbedContainer()
{
    // From the right.
    m_buttons.push_back(std::make_unique<CXTPDockingPaneCaptionButton>(XTP_IDS_DOCKINGPANE_CLOSE, CString(CloseText)));
    m_buttons.push_back(
        std::make_unique<CXTPDockingPaneCaptionButton>(XTP_IDS_DOCKINGPANE_AUTOHIDE, CString(AutoHideText)));
    m_buttons.push_back(
        std::make_unique<CXTPDockingPaneCaptionButton>(XTP_IDS_DOCKINGPANE_MAXIMIZE, CString(MaximizeText)));
    m_buttons.push_back(
        std::make_unique<CXTPDockingPaneCaptionButton>(XTP_IDS_DOCKINGPANE_RESTORE, CString(RestoreText)));
    m_buttons.push_back(std::make_unique<CXTPDockingPaneCaptionButton>(XTP_IDS_DOCKINGPANE_MENU));
    CXTPTabManager::GetPaintManager()->SetPosition(xtpTabBottom);
    SetNavigateButtons(0);
}

CXTPDockingPaneTabbedContainer::~CXTPDockingPaneTabbedContainer()
{
    if (m_manager)
        m_manager->Forget(this);
}

void CXTPDockingPaneTabbedContainer::OnDestroy()
{
    CWnd::OnDestroy();
    if (m_manager)
        m_manager->OnContainerDestroyed(this);
}

// ---- Panes ------------------------------------------------------------------------------------------------------

void CXTPDockingPaneTabbedContainer::AddPane(CXTPDockingPane* pane)
{
    m_panes.push_back(pane);
    pane->m_container = this;
    pane->m_parentContainer = this;
    auto* item = AddItem(GetItemCount(), pane->GetTitle(), nullptr, pane->GetIconID());
    item->SetData(reinterpret_cast<DWORD_PTR>(pane));
    item->SetTooltip(pane->GetTitle());
    if (!m_selectedPane)
        m_selectedPane = pane;
}

void CXTPDockingPaneTabbedContainer::RemovePane(CXTPDockingPane* pane)
{
    auto found = std::find(m_panes.begin(), m_panes.end(), pane);
    if (found == m_panes.end())
        return;
    int index = static_cast<int>(found - m_panes.begin());
    m_panes.erase(found);
    DeleteItem(index);
    pane->m_container = nullptr;
    pane->m_parentContainer = nullptr;
    // The program's window goes back to the site; it must not end with this one.
    if (auto* window = ::IsWindow(pane->m_window) ? CWnd::FromHandle(pane->m_window) : nullptr) {
        window->ShowWindow(SW_HIDE);
        if (auto* site = m_manager->GetSite(); site && window->GetParent() == this)
            window->SetParent(site);
    }
    if (m_selectedPane != pane)
        return;
    m_selectedPane = m_panes.empty() ? nullptr : m_panes[std::min(index, static_cast<int>(m_panes.size()) - 1)];
    if (m_selectedPane)
        SelectPane(m_selectedPane, FALSE);
}

void CXTPDockingPaneTabbedContainer::SelectPane(CXTPDockingPane* pane, BOOL setFocus)
{
    auto found = std::find(m_panes.begin(), m_panes.end(), pane);
    if (found == m_panes.end())
        return;
    WindowGuard alive(this);
    m_selectedPane = pane;
    SetCurSel(static_cast<int>(found - m_panes.begin()));
    if (m_hWnd)
        m_manager->NotifyShow(pane);
    if (m_hWnd && !alive)
        return;
    PlaceContent();
    if (auto* mini = dynamic_cast<CXTPDockingPaneMiniWnd*>(m_parentContainer))
        mini->OnChildContainerChanged();
    if (setFocus && pane->GetChild())
        pane->GetChild()->SetFocus();
}

void CXTPDockingPaneTabbedContainer::OnItemClick(CXTPTabManagerItem* item)
{
    if (auto* pane = reinterpret_cast<CXTPDockingPane*>(item->GetData()))
        SelectPane(pane, TRUE);
}

BOOL CXTPDockingPaneTabbedContainer::IsFloating() const
{
    return m_parentContainer && m_parentContainer->GetType() == xtpPaneTypeMiniWnd;
}

// ---- Layout -----------------------------------------------------------------------------------------------------

void CXTPDockingPaneTabbedContainer::ShowTitle(BOOL show)
{
    if (std::exchange(m_showsTitle, show) != show && m_hWnd)
        PlaceContent();
}

BOOL CXTPDockingPaneTabbedContainer::IsTitleVisible() const
{
    return m_showsTitle && m_selectedPane && !(m_selectedPane->GetOptions() & xtpPaneNoCaption);
}

int CXTPDockingPaneTabbedContainer::GetFrameHeight() const
{
    int caption = IsTitleVisible() ? m_manager->GetPaintManager()->GetCaptionHeight() : 0;
    return caption + (m_panes.size() > 1 && !CXTPTabManager::GetPaintManager()->IsVertical() ? GetStripThickness() : 0);
}

CSize CXTPDockingPaneTabbedContainer::GetMinSize() const
{
    CSize size;
    for (auto* pane : m_panes)
        size = { std::max(size.cx, pane->GetMinTrackSize().cx), std::max(size.cy, pane->GetMinTrackSize().cy) };
    return { size.cx, size.cy + GetFrameHeight() };
}

CSize CXTPDockingPaneTabbedContainer::GetMaxSize() const
{
    CSize size { 32000, 32000 };
    for (auto* pane : m_panes)
        size = { std::min(size.cx, pane->GetMaxTrackSize().cx), std::min(size.cy, pane->GetMaxTrackSize().cy) };
    CSize least = GetMinSize();
    return { std::max(least.cx, size.cx), std::max(least.cy, size.cy + GetFrameHeight()) };
}

void CXTPDockingPaneTabbedContainer::TakeLook()
{
    auto* pattern = m_manager->GetPaintManager()->GetTabPaintManager();
    auto* made = DYNAMIC_DOWNCAST(CXTPTabPaintManager, pattern->GetRuntimeClass()->CreateObject());
    auto* look = made ? made : new CXTPTabPaintManager;
    look->SetAppearance(pattern->GetAppearance());
    look->SetLayout(pattern->GetLayout());
    look->SetColor(pattern->GetColor());
    look->GetColorSet() = pattern->GetColorSet();
    look->SetPosition(CXTPTabManager::GetPaintManager()->GetPosition());
    SetPaintManager(look);
}

BOOL CXTPDockingPaneTabbedContainer::MoveInto(CWnd* parent)
{
    if (!m_hWnd) {
        TakeLook();
        if (!CWnd::Create(AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW)), "",
                WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS, CRect(), parent, 0))
            return FALSE;
        EnableToolTips();
    } else if (GetParent() != parent)
        SetParent(parent);
    return TRUE;
}

void CXTPDockingPaneTabbedContainer::OnSizeParent(CWnd* parent, CRect rect, void*)
{
    bool isNew = !m_hWnd;
    if (!MoveInto(parent))
        return;
    WindowGuard alive(this);
    if (isNew && m_selectedPane)
        SelectPane(m_selectedPane, FALSE);
    if (!alive)
        return;
    CRect old;
    GetWindowRect(old);
    parent->ScreenToClient(old);
    if (old != rect)
        MoveWindow(rect);
    ShowWindow(SW_SHOWNA);
    if (old.Size() == rect.Size())
        PlaceContent();
}

void CXTPDockingPaneTabbedContainer::PlaceContent()
{
    if (!m_hWnd || m_isPlacing || !m_manager)
        return;
    m_isPlacing = true;
    CRect client;
    GetClientRect(client);
    m_captionRect = client;
    m_captionRect.bottom = std::min<int>(
        client.bottom, client.top + (IsTitleVisible() ? m_manager->GetPaintManager()->GetCaptionHeight() : 0));
    PlaceButtons();
    CRect content { client.left, m_captionRect.bottom, client.right, client.bottom };
    if (m_panes.size() > 1)
        content = LayOut(content);
    else
        LayOut({});
    for (auto* pane : m_panes) {
        if (pane != m_selectedPane && ::IsWindow(pane->m_window))
            ::ShowWindow(pane->m_window, SW_HIDE);
    }
    if (m_selectedPane)
        m_selectedPane->OnSizeParent(this, content, nullptr);
    m_isPlacing = false;
    if (m_hWnd)
        Invalidate(FALSE);
}

void CXTPDockingPaneTabbedContainer::InvalidatePane()
{
    for (std::size_t i = 0; i < m_panes.size(); ++i) {
        if (auto* item = GetItem(static_cast<int>(i)); item && item->GetCaption() != m_panes[i]->GetTitle())
            item->SetCaption(m_panes[i]->GetTitle());
    }
    PlaceContent();
}

void CXTPDockingPaneTabbedContainer::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    PlaceContent();
}

// ---- Captions ---------------------------------------------------------------------------------------------------

BOOL CXTPDockingPaneTabbedContainer::CanMaximize() const
{
    auto* splitter = dynamic_cast<CXTPDockingPaneSplitterContainer*>(m_parentContainer);
    return m_manager->m_canMaximize && splitter && !splitter->HoldsClient();
}

void CXTPDockingPaneTabbedContainer::SetMaximized(BOOL on)
{
    if (auto* splitter = dynamic_cast<CXTPDockingPaneSplitterContainer*>(m_parentContainer); splitter && on) {
        for (auto* child : splitter->GetChildren()) {
            if (auto* other = dynamic_cast<CXTPDockingPaneTabbedContainer*>(child))
                other->m_isMaximized = FALSE;
        }
    }
    m_isMaximized = on;
    m_manager->RecalcLayout();
}

BOOL CXTPDockingPaneTabbedContainer::IsCaptionButtonVisible(CXTPDockingPaneCaptionButton* button)
{
    if (!m_selectedPane)
        return FALSE;
    switch (button->GetID()) {
    case XTP_IDS_DOCKINGPANE_CLOSE:
        return !(m_selectedPane->GetOptions() & xtpPaneNoCloseable);
    case XTP_IDS_DOCKINGPANE_AUTOHIDE:
        return FALSE; // hidden panes leave no tab by which the user could bring them back
    case XTP_IDS_DOCKINGPANE_MAXIMIZE:
        return CanMaximize() && !m_isMaximized;
    case XTP_IDS_DOCKINGPANE_RESTORE:
        return CanMaximize() && m_isMaximized;
    case XTP_IDS_DOCKINGPANE_MENU:
        return (m_selectedPane->GetOptions() & xtpPaneHasMenuButton) != 0;
    default:
        return TRUE;
    }
}

void CXTPDockingPaneTabbedContainer::OnCaptionButtonClick(CXTPDockingPaneCaptionButton* button)
{
    m_manager->HandleCaptionButton(this, button->GetID());
}

void CXTPDockingPaneTabbedContainer::PlaceButtons()
{
    int size = m_manager->GetPaintManager()->m_captionButtonSize;
    int right = m_captionRect.right - ContainerButtonGap;
    for (auto& button : m_buttons) {
        button->m_rect.SetRectEmpty();
        if (m_captionRect.IsRectEmpty() || right - size < m_captionRect.left || !IsCaptionButtonVisible(button.get()))
            continue;
        int top = m_captionRect.top + (m_captionRect.Height() - size) / 2;
        button->m_rect = { right - size, top, right, top + size };
        right -= size + 1;
    }
}

CXTPDockingPaneCaptionButton* CXTPDockingPaneTabbedContainer::HitTestButton(CPoint point) const
{
    auto found = std::find_if(
        m_buttons.begin(), m_buttons.end(), [point](auto& button) { return button->m_rect.PtInRect(point); });
    return found == m_buttons.end() ? nullptr : found->get();
}

void CXTPDockingPaneTabbedContainer::SetHotButton(CXTPDockingPaneCaptionButton* hot)
{
    for (auto& button : m_buttons) {
        bool isHot = button.get() == hot;
        if (std::exchange(button->m_isHot, isHot) != isHot)
            InvalidateRect(button->m_rect, FALSE);
    }
}

void CXTPDockingPaneTabbedContainer::SetActiveLook(BOOL isActive)
{
    if (std::exchange(m_isActive, isActive) != isActive && m_hWnd)
        InvalidateRect(m_captionRect, FALSE);
}

// ---- The mouse --------------------------------------------------------------------------------------------------

void CXTPDockingPaneTabbedContainer::OnLButtonDown(UINT, CPoint point)
{
    if ((m_pressedButton = HitTestButton(point))) {
        m_pressedButton->m_isPressed = TRUE;
        InvalidateRect(m_pressedButton->m_rect, FALSE);
        SetCapture();
        return;
    }
    if (PerformMouseDown(point))
        return;
    if (!m_captionRect.PtInRect(point) || !m_selectedPane)
        return;
    WindowGuard alive(this);
    SelectPane(m_selectedPane, TRUE);
    if (!alive)
        return;
    m_pressedAt = point;
    SetCapture();
}

void CXTPDockingPaneTabbedContainer::OnMouseMove(UINT, CPoint point)
{
    if (m_pressedButton)
        return;
    CPoint screen = point;
    ClientToScreen(&screen);
    auto* context = m_manager->GetDockingContext();
    if (context->IsDragging()) {
        if (::GetAsyncKeyState(VK_ESCAPE) < 0)
            context->Cancel();
        else
            context->Drag(screen);
        return;
    }
    if (m_pressedAt) {
        if (std::abs(point.x - m_pressedAt->x) + std::abs(point.y - m_pressedAt->y) > DragStart) {
            m_pressedAt.reset();
            WindowGuard alive(this);
            if (m_manager->NotifyAction(xtpPaneActionDocking, m_selectedPane) && alive)
                context->Start(this, screen);
        }
        return;
    }
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    ::TrackMouseEvent(&track);
    SetHotButton(HitTestButton(point));
    PerformMouseMove(point);
}

void CXTPDockingPaneTabbedContainer::OnLButtonUp(UINT, CPoint point)
{
    m_pressedAt.reset();
    if (m_manager->GetDockingContext()->IsDragging()) {
        m_manager->GetDockingContext()->Drop();
        return;
    }
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    if (auto* button = std::exchange(m_pressedButton, nullptr)) {
        button->m_isPressed = FALSE;
        InvalidateRect(button->m_rect, FALSE);
        if (HitTestButton(point) != button)
            return;
        if (auto* mini = dynamic_cast<CXTPDockingPaneMiniWnd*>(m_parentContainer))
            mini->OnCaptionButtonClick(button);
        else
            OnCaptionButtonClick(button);
        return;
    }
    PerformMouseUp(point);
}

void CXTPDockingPaneTabbedContainer::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (!m_captionRect.PtInRect(point) || HitTestButton(point) || !m_selectedPane) {
        OnLButtonDown(flags, point);
        return;
    }
    if (m_selectedPane->GetOptions() & xtpPaneNoFloatable)
        return;
    auto* manager = m_manager;
    auto* pane = m_selectedPane;
    if (!manager->NotifyAction(xtpPaneActionDocking, pane))
        return;
    if (pane->IsFloating())
        manager->DockPane(pane, pane->GetDirection());
    else
        manager->FloatPane(pane);
    manager->NotifyAction(xtpPaneActionDocked, pane);
}

void CXTPDockingPaneTabbedContainer::OnMouseLeave()
{
    SetHotButton(nullptr);
    PerformMouseLeave();
}

void CXTPDockingPaneTabbedContainer::OnCancelMode()
{
    m_pressedAt.reset();
    if (auto* button = std::exchange(m_pressedButton, nullptr)) {
        button->m_isPressed = FALSE;
        InvalidateRect(button->m_rect, FALSE);
    }
    if (m_manager && m_manager->GetDockingContext()->IsDragging())
        m_manager->GetDockingContext()->Cancel();
    CWnd::OnCancelMode();
}

INT_PTR CXTPDockingPaneTabbedContainer::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto* button = HitTestButton(point);
    if (!button)
        return PerformToolHitTest(this, point, info);
    if (button->GetTooltip().IsEmpty())
        return -1;
    CXTPToolTipContext::FillInToolInfo(info, this, button->GetRect(), button->GetID(), button->GetTooltip());
    return button->GetID();
}

// What the content tells its parent is meant for the site.
BOOL CXTPDockingPaneTabbedContainer::OnCommand(WPARAM wParam, LPARAM lParam)
{
    auto* site = m_manager ? m_manager->GetSite() : nullptr;
    return site ? static_cast<BOOL>(site->SendMessage(WM_COMMAND, wParam, lParam)) : FALSE;
}

BOOL CXTPDockingPaneTabbedContainer::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto* site = m_manager ? m_manager->GetSite() : nullptr;
    *result = site ? site->SendMessage(WM_NOTIFY, wParam, lParam) : 0;
    return TRUE;
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void CXTPDockingPaneTabbedContainer::OnPaint()
{
    CPaintDC dc(this);
    if (!m_manager)
        return;
    auto* look = m_manager->GetPaintManager();
    CRect client;
    GetClientRect(client);
    if (!m_captionRect.IsRectEmpty())
        look->DrawCaption(&dc, this, m_captionRect);
    CRect content { client.left, m_captionRect.bottom, client.right, client.bottom };
    if (!m_selectedPane || !::IsWindow(m_selectedPane->m_window))
        look->FillPane(&dc, content);
    if (m_panes.size() > 1)
        DrawTabs(&dc);
}
