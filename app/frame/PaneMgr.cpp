#include "app/frame/PaneMgr.h"

#include "app/frame/help/HelpDialog.h"
#include "libs/text/Texts.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "shell/LinkUrl.h"

IMPLEMENT_DYNCREATE(CWVPaneTabbedContainer, CXTPDockingPaneTabbedContainer)

namespace {

constexpr const char* HelpMark = ";WVHELP";
constexpr int ExpandedStripWidth = 22;
const std::vector<int> DocumentPages { HelpSymbols, HelpGroups, HelpIndicators, HelpFavourites };
const std::vector<int> WebPages { HelpSymbols, HelpMenu };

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
    else
        panes->CollapseHelpPane();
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
    CString tip = GetString(pane->IsHidden() ? texts::Expand : texts::Collapse);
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

CWVPaneManager::CWVPaneManager()
    : m_dialog(std::make_unique<CWVHelpDialog>())
{
}

CWVPaneManager::~CWVPaneManager() = default;

BOOL CWVPaneManager::InstallPanes(CWnd* frame, UINT titleId)
{
    if (!InstallDockingPanes(frame))
        return FALSE;
    if (!m_dialog->Create(*frame, *this))
        return TRUE;
    CRect rect;
    frame->GetWindowRect(&rect);
    constexpr int Surroundings = 96;
    auto* pane = CreatePane(
        HelpPane, CRect(0, 0, PreferredWidth, std::max(Surroundings, rect.Height() - Surroundings)), xtpPaneDockLeft);
    CString title;
    title.LoadString(titleId);
    pane->SetTitle(title);
    pane->SetOptions(xtpPaneNoFloatable);
    pane->SetMinTrackSize({ CWVHelpDialog::CollapsedWidth, pane->GetMinTrackSize().cy });
    pane->Attach(m_dialog.get());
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
    if (m_dialog->IsCollapsed()) {
        m_dialog->SetCollapsed(false);
        pane->SetDockingWidth(PreferredWidth);
    }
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
    if (m_dialog->m_hWnd && !m_isHelpCloseable)
        m_dialog->SendMessage(WM_COMMAND, CWVHelpDialog::CollapseButton);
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
        m_dialog->SelectKind(HelpMenu);
        m_dialog->SetKindList(WebPages);
        if (address.Find(HelpMark) < 0)
            HideHelpPane();
        else if (IsAway(pane))
            DockPane(pane, xtpPaneDockLeft);
        return;
    }
    if (auto page = m_pages.find(m_mode); page != m_pages.end())
        m_dialog->SelectKind(page->second);
    else
        m_pages[m_mode] = 0;
    m_dialog->SetKindList(DocumentPages);
    auto visibility = m_visibility.find(m_mode);
    if (visibility == m_visibility.end() || !visibility->second)
        HideHelpPane();
    else if (IsAway(pane))
        DockPane(pane, xtpPaneDockLeft);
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
    if (m_dialog->m_hWnd)
        m_dialog->SetTabsVisible(flag != 0);
}

void CWVPaneManager::RefreshHelpPaneFonts()
{
    if (m_dialog->m_hWnd)
        m_dialog->ApplyFonts();
}

bool CWVPaneManager::LocateInHelpPane(int kind, const CString& text)
{
    auto* pane = FindPane(HelpPane);
    if (!pane)
        return false;
    if (m_dialog->GetCurrentKind() != HelpMenu) {
        if (m_mode != WebMode)
            return false;
        m_dialog->ResetTrees();
        m_dialog->SelectKind(HelpMenu);
    }
    bool hasContent = m_dialog->SetContent(kind, text);
    if (!hasContent)
        HideHelpPane();
    else if (IsAway(pane))
        DockPane(pane, xtpPaneDockLeft);
    return hasContent;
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
