/*
 * Runs the side panel: m_kind picks one of five data objects, and a single tree control shows it.
 * Tab clicks, SelectKind, SetKindList and SetContent can change the kind, whereupon ShowTree hands
 * the matching data to the tree. Quote and login messages go to the data on show, and the tree is
 * refilled if that data asks for it. Create must come first, as it makes the child windows and
 * stores the pane manager that clicks, focus, folding and saving rely on.
 */
#include "app/frame/help/HelpDialog.h"

#include "app/frame/PaneMgr.h"
#include "libs/files/RegConfig.h"
#include "libs/login/QOSProxy.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/Services.h"

namespace {

// A tab's text is FirstTabText plus its kind, so kind 2 has text 62912.
constexpr UINT PanelId = 337, FirstTabText = 62910, MenuTipText = 62908;
constexpr int ArrowHeight = 40, TabHeight = 28, FontSize = 15, RowGap = 5;
constexpr const char* HelpSection = "Setting";

CFontRef* GetPanelFont()
{
    auto* fonts = Services().GetFontMgr();
    return fonts ? fonts->GetFontOfSize(FontSize) : nullptr;
}

bool IsKind(int kind)
{
    return kind >= 0 && kind < HelpKindCount;
}

}

BEGIN_MESSAGE_MAP(CWVHelpDialog, CWnd)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_SETFOCUS()
ON_WM_LBUTTONDOWN()
ON_WM_SHOWWINDOW()
ON_NOTIFY(TVN_ITEMEXPANDING, CWVHelpTreeCtrl::ControlId, OnItemExpanding)
ON_NOTIFY(TVN_SELCHANGED, CWVHelpTreeCtrl::ControlId, OnSelChanged)
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotify)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_COMMAND(CollapseButton, ToggleCollapsed)
END_MESSAGE_MAP()

BOOL CWVHelpDialog::Create(CWnd& frame, CWVPaneManager& panes)
{
    m_panes = &panes;
    // The tree and the arrow are children, so the panel's own window has to exist first; the chain
    // stops at the first failure.
    if (!CWnd::Create(nullptr, "", WS_CHILD | WS_CLIPCHILDREN, CRect(), &frame, PanelId) || !m_tree.Create(*this, frame)
        || !m_arrow.Create("", WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, CRect(), this, CollapseButton))
        return FALSE;
    SetOwner(&frame);
    EnableToolTips(TRUE);
    ApplyFonts();
    return TRUE;
}

// It follows the services only while it can be seen, and catches up when it comes back.
void CWVHelpDialog::OnShowWindow(BOOL isShown, UINT)
{
    if (auto* hub = GetSymbolHub())
        isShown ? hub->AddNotifyWnd(m_hWnd) : hub->RemoveNotifyWnd(m_hWnd);
    if (!isShown)
        return;
    OnColorsChanged(0, 0);
    if (m_kind != HelpMenu)
        m_tree.Refill();
}

void CWVHelpDialog::OnDestroy()
{
    // The window can be destroyed while it is still shown, so it leaves the hub here too. The tree
    // lets go of its data while its own window still exists.
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    m_tree.Show(nullptr);
    CWnd::OnDestroy();
}

// ---- The trees ----------------------------------------------------------------------------------------------------

CWVHelpTreeDataBase& CWVHelpDialog::GetContent()
{
    // The kind is the index, so this order must be that of the kind numbers, and m_kind must stay
    // within 0 to 4.
    CWVHelpTreeDataBase* contents[] = { &m_symbols, &m_groups, &m_indicators, &m_favourites, &m_menu };
    return *contents[m_kind];
}

void CWVHelpDialog::ShowTree()
{
    m_tree.Show(&GetContent());
    // SetContent may have stored the code while another tree was up, so the entry is marked now.
    if (m_kind == HelpMenu)
        m_tree.MarkEntry(m_menu.GetCode());
    Invalidate();
}

void CWVHelpDialog::SetKindList(const std::vector<int>& kinds)
{
    // Ignoring an empty list means that m_kinds, once filled, stays filled, and front() below has
    // an element.
    if (kinds == m_kinds || kinds.empty())
        return;
    m_kinds = kinds;
    if (std::ranges::find(kinds, m_kind) == kinds.end())
        m_kind = kinds.front();
    ShowTree();
}

void CWVHelpDialog::SelectKind(int kind)
{
    // The exchange stores the new kind and returns the old one, so the tree is shown anew only on
    // a real change. A kind without a tab is accepted as well.
    if (IsKind(kind) && std::exchange(m_kind, kind) != kind)
        ShowTree();
}

bool CWVHelpDialog::SetContent(int type, const CString& text)
{
    if (type == IHelpPanes::MenuCode) {
        m_menu.SetCode(text);
        if (m_kind != HelpMenu)
            return true;
        m_tree.MarkEntry(text);
        return !m_menu.IsEmpty() && !text.IsEmpty();
    }
    bool isNew = m_menu.SetMenu(text);
    // The exchange stands left of the || so that the kind is switched even when isNew is already
    // true.
    if (std::exchange(m_kind, HelpMenu) != HelpMenu || isNew)
        ShowTree();
    return !m_menu.IsEmpty();
}

void CWVHelpDialog::OnItemExpanding(NMHDR* header, LRESULT* result)
{
    auto& change = *reinterpret_cast<NMTREEVIEW*>(header);
    m_tree.OnItemExpanding(change.itemNew.hItem, change.action == TVE_EXPAND);
    *result = 0;
}

void CWVHelpDialog::OnSelChanged(NMHDR* header, LRESULT* result)
{
    *result = 0;
    m_tree.OnSelChanged(reinterpret_cast<NMTREEVIEW*>(header)->itemNew.hItem);
}

LRESULT CWVHelpDialog::OnQuoteNotify(WPARAM kind, LPARAM payload)
{
    if (GetContent().OnQuoteNotify(DataNotify::FromMessage(kind, payload)))
        m_tree.Refill();
    return 1;
}

LRESULT CWVHelpDialog::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (GetContent().OnLoginNotify(static_cast<int>(kind), reinterpret_cast<const void*>(payload)))
        m_tree.Refill();
    return 1;
}

// ---- Looks --------------------------------------------------------------------------------------------------------

void CWVHelpDialog::ApplyFonts()
{
    if (auto* font = GetPanelFont()) {
        m_tree.SetFont(font->GetFont());
        m_tree.SetItemHeight(font->GetHeight() + RowGap);
    }
    OnColorsChanged(0, 0);
}

LRESULT CWVHelpDialog::OnColorsChanged(WPARAM, LPARAM)
{
    if (auto* colors = GetColorSetOf(this)) {
        m_tree.SetBkColor(colors->GetColor(ColorPaneBack));
        m_tree.SetTextColor(colors->GetColor(ColorPlain));
    }
    Invalidate();
    return 0;
}

void CWVHelpDialog::SetTabsVisible(bool isVisible)
{
    m_showsTabs = isVisible;
    RecalcLayout();
}

void CWVHelpDialog::RecalcLayout()
{
    // WM_SIZE can arrive while Create is still at work and the arrow has no window.
    if (!m_arrow.m_hWnd)
        return;
    CRect client;
    GetClientRect(&client);
    // In a client area of 210 by 400 with tabs, right is 200: the arrow sits at 200, 180, the tab
    // row is 200 by 28, and the tree gets the 372 pixels below it.
    int right = std::max(0, client.Width() - CollapsedWidth);
    m_arrow.MoveWindow(right, std::max(0, client.Height() - ArrowHeight) / 2, CollapsedWidth, ArrowHeight);
    m_tabRow = CRect(0, 0, right, m_showsTabs ? TabHeight : 0);
    m_tree.MoveWindow(0, m_tabRow.bottom, right, std::max(0, client.Height() - m_tabRow.Height()));
    // In a panel of 20 pixels or less the tree would be no wider than the arrow strip, so it is
    // hidden.
    m_tree.ShowWindow(right > CollapsedWidth ? SW_SHOWNA : SW_HIDE);
    Invalidate();
}

CRect CWVHelpDialog::GetTabRect(int position) const
{
    int count = static_cast<int>(m_kinds.size()), width = m_tabRow.Width();
    // Multiplying before dividing lets the tabs meet without gaps: 200 pixels for 3 tabs give
    // edges at 0, 66, 133 and 200. m_kinds must not be empty, as its size is the divisor; the
    // callers take their position from that list.
    return { width * position / count, m_tabRow.top, width * (position + 1) / count, m_tabRow.bottom };
}

int CWVHelpDialog::HitTestTab(CPoint point) const
{
    // PtInRect leaves out the right and bottom edges, so a shared border belongs to one tab. While
    // the tabs are hidden their rectangles have no height, and nothing is hit.
    for (int position = 0; position < std::ssize(m_kinds); ++position) {
        if (GetTabRect(position).PtInRect(point))
            return position;
    }
    return -1;
}

void CWVHelpDialog::OnPaint()
{
    constexpr int MarkHeight = 2;
    CPaintDC dc(this);
    auto& theme = *XTPPaintManager();
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(client, theme.GetColor(xtpColorSite));
    // Empty when the tabs are hidden or the panel is folded to the arrow strip.
    if (m_tabRow.IsRectEmpty())
        return;
    if (auto* font = GetPanelFont())
        dc.SelectObject(font->GetFont());
    dc.SetBkMode(TRANSPARENT);
    for (int position = 0; int kind : m_kinds) {
        auto tab = GetTabRect(position++);
        if (kind == m_kind)
            dc.FillSolidRect(
                tab.left, tab.bottom - MarkHeight, tab.Width(), MarkHeight, theme.GetColor(xtpColorAccent));
        dc.SetTextColor(theme.GetColor(kind == m_kind ? xtpColorBarText : xtpColorDimText));
        dc.DrawText(GetString(FirstTabText + static_cast<UINT>(kind)), tab, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    }
}

INT_PTR CWVHelpDialog::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    int position = HitTestTab(point);
    if (position < 0)
        return -1;
    auto kind = static_cast<UINT>(m_kinds[position]);
    UINT text = kind == HelpMenu ? MenuTipText : FirstTabText + kind;
    CXTPToolTipContext::FillInToolInfo(info, this, GetTabRect(position), text, GetString(text));
    // The text number doubles as the tool's id. It differs from tab to tab, which makes the tip
    // change as the mouse moves along the row.
    return text;
}

// ---- The user -----------------------------------------------------------------------------------------------------

void CWVHelpDialog::OnLButtonDown(UINT, CPoint point)
{
    if (int position = HitTestTab(point); position >= 0) {
        SelectKind(m_kinds[position]);
        // SelectKind by itself leaves the page memory alone, so a kind chosen by code does not
        // replace the one the user clicked.
        m_panes->SetPageMemory(m_kind);
    }
}

void CWVHelpDialog::OnSetFocus(CWnd*)
{
    // Without a selected row, or if the manager declines, the focus stays on the panel itself.
    if (m_tree.GetSelectedItem() && m_panes->TakesFocus())
        m_tree.SetFocus();
}

void CWVHelpDialog::SetCollapsed(bool isCollapsed)
{
    // Sets just the flag and the arrow; the column gets its new width in ToggleCollapsed.
    m_isCollapsed = isCollapsed;
    m_arrow.SetDirection(isCollapsed ? CArrowButton::Right : CArrowButton::Left);
}

void CWVHelpDialog::ToggleCollapsed()
{
    SetCollapsed(!m_isCollapsed);
    m_panes->ResizeHelpPaneColumn(CWVPaneManager::HelpPane, m_isCollapsed ? 0 : 1, CollapsedWidth);
}

// ---- Between starts -----------------------------------------------------------------------------------------------

void CWVHelpDialog::SaveState(CRegConfig& store) const
{
    CString kinds;
    for (int kind : m_kinds)
        kinds += CString(FormatText(kinds.IsEmpty() ? "%d" : ",%d", kind));
    // A current kind without a tab is saved as the number of tabs, since find then stops at the
    // end.
    store.Save(HelpSection, "szWVHelpMode", static_cast<int>(std::ranges::find(m_kinds, m_kind) - m_kinds.begin()));
    // Visible tabs for kinds 0, 1 and 3 with kind 1 on show give 1:0,1,3:1.
    store.Save(HelpSection, "szWVHelpState", CString(FormatText("%d:%s:%d", m_showsTabs ? 1 : 0, kinds, m_kind)));
    store.Save(HelpSection, "szWVHelpDocType", m_panes->GetMode());
}

// Which tabs there are follows from the first document.
void CWVHelpDialog::LoadState(const CRegConfig& store)
{
    auto state = store.Load(HelpSection, "szWVHelpState", "");
    if (state.IsEmpty())
        return;
    // From 1:0,1,3:1 the first two characters give the visibility and the number behind the last
    // colon the kind. SelectKind refuses a number out of range.
    SetTabsVisible(state.Left(2) == "1:");
    // The menu gets its content from SetContent, so a saved HelpMenu is not selected here.
    if (int kind = std::atoi(state.Mid(state.ReverseFind(':') + 1)); kind != HelpMenu)
        SelectKind(kind);
}
