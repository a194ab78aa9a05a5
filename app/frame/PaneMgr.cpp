#include "app/frame/PaneMgr.h"

#include "platform/toolkit/core/ToolTipContext.h"
#include "shell/LinkUrl.h"

IMPLEMENT_DYNCREATE(CWVPaneTabbedContainer, CXTPDockingPaneTabbedContainer)

namespace {

constexpr const char* HelpMark = ";WVHELP";
constexpr UINT CollapseText = 62918;
constexpr UINT ExpandText = 62919;
constexpr int WebPage = 4;
constexpr int ExpandedStripWidth = 22;
const std::vector<int> DocumentPages { 0, 1, 2, 3 };
const std::vector<int> WebPages { 0, WebPage };

}

// ---- Containers ---------------------------------------------------------------------------------------------------

void CWVPaneTabbedContainer::SelectPane(CXTPDockingPane* pane, BOOL setFocus)
{
    auto* panes = dynamic_cast<CWVPaneManager*>(GetDockingPaneManager());
    CXTPDockingPaneTabbedContainer::SelectPane(pane, panes ? panes->TakesFocus() : setFocus);
}

void CWVPaneTabbedContainer::OnSizeParent(CWnd* parent, CRect rect, void* layout)
{
    if (auto* panes = dynamic_cast<CWVPaneManager*>(GetDockingPaneManager()))
        ShowTitle(rect.Width() > panes->GetCollapsedWidth());
    CXTPDockingPaneTabbedContainer::OnSizeParent(parent, rect, layout);
}

BOOL CWVPaneTabbedContainer::IsCaptionButtonVisible(CXTPDockingPaneCaptionButton* button)
{
    auto* pane = GetSelectedPane();
    auto* panes = dynamic_cast<CWVPaneManager*>(GetDockingPaneManager());
    if (!pane)
        return FALSE;
    if (button->GetID() == XTP_IDS_DOCKINGPANE_AUTOHIDE && panes && !panes->IsCloseable(pane))
        return FALSE;
    return CXTPDockingPaneTabbedContainer::IsCaptionButtonVisible(button);
}

void CWVPaneTabbedContainer::OnCaptionButtonClick(CXTPDockingPaneCaptionButton* button)
{
    auto* pane = GetSelectedPane();
    auto* panes = dynamic_cast<CWVPaneManager*>(GetDockingPaneManager());
    if (button->GetID() != XTP_IDS_DOCKINGPANE_CLOSE || !pane || !panes) {
        CXTPDockingPaneTabbedContainer::OnCaptionButtonClick(button);
        return;
    }
    auto* site = panes->GetSite();
    if (panes->IsCloseable(pane))
        pane->Hide();
    XTPDOCKINGPANEACTION action { .action = xtpPaneActionClosing, .pane = pane };
    constexpr WPARAM Action = 4;
    if (site)
        site->SendMessage(WM_XTP_DOCKINGPANE, Action, reinterpret_cast<LPARAM>(&action));
}

INT_PTR CWVPaneTabbedContainer::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto* button = HitTestButton(point);
    auto* pane = GetSelectedPane();
    if (!button || !pane || button->GetID() != XTP_IDS_DOCKINGPANE_CLOSE)
        return CXTPDockingPaneTabbedContainer::OnToolHitTest(point, info);
    CString tip = GetString(pane->IsHidden() ? ExpandText : CollapseText);
    CXTPToolTipContext::FillInToolInfo(info, this, button->GetRect(), button->GetID(), tip);
    return button->GetID();
}

void CWVPaneMiniWnd::OnCaptionButtonClick(CXTPDockingPaneCaptionButton* button)
{
    if (button->GetID() != XTP_IDS_DOCKINGPANE_CLOSE)
        CXTPDockingPaneMiniWnd::OnCaptionButtonClick(button);
    else if (IsWindowVisible())
        ShowWindow(SW_HIDE);
    else
        Expand();
}

void CWVPaneMiniWnd::OnChildContainerChanged()
{
    CXTPDockingPaneMiniWnd::OnChildContainerChanged();
    if (m_hWnd)
        ModifyStyle(WS_THICKFRAME, 0);
}

// ---- The panes ----------------------------------------------------------------------------------------------------

CXTPDockingPaneBase* CWVPaneManager::OnCreatePane(XTPDockingPaneType type)
{
    if (type == xtpPaneTypeTabbedContainer)
        return new CWVPaneTabbedContainer;
    if (type == xtpPaneTypeMiniWnd)
        return new CWVPaneMiniWnd;
    return CXTPDockingPaneManager::OnCreatePane(type);
}

BOOL CWVPaneManager::InstallPanes(CWnd* frame, UINT titleId)
{
    if (!InstallDockingPanes(frame))
        return FALSE;
    auto* dialogClass = CRuntimeClass::FromName("CWVHelpDialog");
    m_dialogObject.reset(dialogClass ? dialogClass->CreateObject() : nullptr);
    m_dialog = dynamic_cast<IWVHelpDialog*>(m_dialogObject.get());
    if (!m_dialog || !m_dialog->CreateIn(frame, this)) {
        m_dialog = nullptr;
        return TRUE;
    }
    CRect rect;
    frame->GetWindowRect(&rect);
    constexpr int Surroundings = 96;
    auto* pane = CreatePane(
        HelpPane, CRect(0, 0, PreferredWidth, std::max(Surroundings, rect.Height() - Surroundings)), xtpPaneDockLeft);
    CString title;
    title.LoadString(titleId);
    pane->SetTitle(title);
    pane->SetOptions(xtpPaneNoFloatable);
    pane->Attach(m_dialog->GetWnd());
    pane->Hide();
    return TRUE;
}

bool CWVPaneManager::IsHelpPaneOpen() const
{
    auto* pane = FindPane(HelpPane);
    return pane && !IsAway(pane);
}

void CWVPaneManager::ShowHelpPane(bool isFloating)
{
    auto* pane = FindPane(HelpPane);
    if (!pane)
        return;
    if (isFloating)
        FloatPane(pane);
    else
        DockPane(pane, xtpPaneDockLeft);
}

void CWVPaneManager::HideHelpPane()
{
    if (IsHelpPaneOpen())
        FindPane(HelpPane)->Hide();
}

void CWVPaneManager::CollapseHelpPane()
{
    if (m_dialog && !m_isHelpCloseable)
        m_dialog->GetWnd()->SendMessage(WM_COMMAND, IWVHelpDialog::CollapseButton);
}

void CWVPaneManager::UpdateHelpPane(const CString& address)
{
    CLinkUrl link;
    m_mode = link.Parse(address) && link.GetKind() == LinkHttp ? WebMode : PageMode;
    auto* pane = FindPane(HelpPane);
    if (!pane)
        return;
    m_takesFocus = false;
    if (m_mode == WebMode) {
        m_dialog->SelectPage(WebPage);
        m_dialog->SetPages(WebPages);
        m_dialog->GetWnd()->ShowWindow(SW_SHOWNA);
        if (address.Find(HelpMark) < 0)
            HideHelpPane();
        else if (IsAway(pane))
            DockPane(pane, xtpPaneDockLeft);
        return;
    }
    if (auto page = m_pages.find(m_mode); page != m_pages.end())
        m_dialog->SelectPage(page->second);
    else
        m_pages[m_mode] = 0;
    m_dialog->SetPages(DocumentPages);
    auto visibility = m_visibility.find(m_mode);
    if (visibility == m_visibility.end() || !visibility->second)
        HideHelpPane();
    else if (IsAway(pane)) {
        m_dialog->GetWnd()->ShowWindow(SW_SHOWNA);
        DockPane(pane, xtpPaneDockLeft);
    }
}

void CWVPaneManager::SetHelpPaneVisible(bool isVisible)
{
    m_visibility[m_mode] = isVisible;
    for (auto& [mode, remembered] : m_visibility) {
        if (m_mode != WebMode && mode != WebMode)
            remembered = isVisible;
    }
}

void CWVPaneManager::SetHelpPaneDisplayFlag(int flag)
{
    if (m_dialog)
        m_dialog->SetDisplayFlag(flag);
}

void CWVPaneManager::RefreshHelpPaneFonts()
{
    if (m_dialog)
        m_dialog->ApplyFonts();
}

bool CWVPaneManager::LocateInHelpPane(int kind, const CString& text)
{
    auto* pane = FindPane(HelpPane);
    if (!pane)
        return false;
    if (m_dialog->GetPage() != WebPage) {
        if (m_mode != WebMode)
            return false;
        m_dialog->SelectPage(WebPage);
        m_dialog->RefreshPages();
    }
    bool isFound = m_dialog->LocateItem(kind, text);
    if (!isFound)
        HideHelpPane();
    else if (IsAway(pane))
        DockPane(pane, xtpPaneDockLeft);
    return isFound;
}

void CWVPaneManager::ResizeHelpPaneColumn(int id, int mode, int width)
{
    enum { Collapse, Expand };
    auto* pane = id == HelpPane ? FindPane(id) : nullptr;
    auto* column = pane ? dynamic_cast<CWVPaneTabbedContainer*>(pane->GetContainer()) : nullptr;
    if (!column || pane->IsFloating())
        return;
    CRect current;
    column->GetWindowRect(&current);
    if (mode == Expand) {
        m_collapsedWidth = ExpandedStripWidth;
        width = column->m_columnBefore.IsRectEmpty() ? PreferredWidth : column->m_columnBefore.Width();
    } else if (mode == Collapse) {
        if (width < 0)
            width = m_collapsedWidth;
        if (width >= current.Width())
            return;
        column->m_columnBefore = current;
        m_collapsedWidth = width;
    } else
        return;
    bool isUpright = pane->GetDirection() == xtpPaneDockLeft || pane->GetDirection() == xtpPaneDockRight;
    for (auto* part : { static_cast<CXTPDockingPaneBase*>(pane), static_cast<CXTPDockingPaneBase*>(column) })
        isUpright ? part->SetDockingWidth(width) : part->SetDockingHeight(width);
    RecalcLayout();
}

void CWVPaneManager::RestoreHelpPaneWidth(int id)
{
    auto* pane = id == HelpPane ? FindPane(id) : nullptr;
    auto* column = pane ? pane->GetContainer() : nullptr;
    if (!column || column->GetDockingWidth() > PreferredWidth)
        return;
    column->SetDockingWidth(PreferredWidth);
    pane->SetDockingWidth(PreferredWidth);
}
