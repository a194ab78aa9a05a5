#include "panes/tick/TabContainerWnd.h"

#include "libs/controls/FontRef.h"
#include "pages/pane/PrintChild.h"
#include "panes/tick/TickCommands.h"
#include "panes/tick/TickModeData.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CTabContainerWnd, CTickNoToolChildWnd)

BEGIN_MESSAGE_MAP(CTabContainerWnd, CTickNoToolChildWnd)
ON_WM_SIZE()
ON_WM_DESTROY()
ON_CONTROL(QOTCN_SELCHANGE, TickTabsId, OnTabChanged)
END_MESSAGE_MAP()

namespace {

constexpr int TabsHeight = 20, TabFontSize = 12, LeastHeight = TabsHeight + 1;

}

// ---- Its children -------------------------------------------------------------------------------------------------

bool CTabContainerWnd::HasChild(int index) const
{
    return index >= 0 && index < std::ssize(m_classes) && m_classes[index] && !m_isWithheld[index];
}

void CTabContainerWnd::SetActiveChild(int index)
{
    int nearest = std::clamp(index, 0, static_cast<int>(MostChildren) - 1);
    while (nearest > 0 && !HasChild(nearest))
        --nearest;
    while (nearest < std::ssize(m_classes) - 1 && !HasChild(nearest))
        ++nearest;
    m_current = nearest;
}

CTickChildWnd* CTabContainerWnd::GetChartChild() const
{
    auto* child = GetShownChild();
    return child && child->GetSafeHwnd() && child->IsToolEnabled() ? child : nullptr;
}

void CTabContainerWnd::OfferChild(int index, bool isOffered)
{
    if (std::exchange(m_isWithheld[index], !isOffered) == !isOffered)
        return;
    if (index == m_current && !isOffered) {
        WithShownChild([](CTickChildWnd& child) { child.ShowChild(false); });
        SetActiveChild(index + 1);
    }
    if (!m_tabStrip.GetSafeHwnd())
        return;
    FillTabStrip();
    LayoutChildren();
}

void CTabContainerWnd::MakeShownChild()
{
    auto& child = m_children[m_current];
    if (!child && m_classes[m_current]) {
        child.reset(static_cast<CTickChildWnd*>(m_classes[m_current]->CreateObject()));
        child->SetParentPane(this);
    }
    if (child && child->CreateChild(this, m_current) && child->IsChildShown() != IsChildShown())
        child->ShowChild(IsChildShown());
}

void CTabContainerWnd::DestroyChildren()
{
    if (m_tabStrip.GetSafeHwnd())
        m_tabStrip.DestroyWindow();
    for (auto& child : m_children) {
        if (child && child->GetSafeHwnd())
            child->DestroyWindow();
        child.reset();
    }
}

void CTabContainerWnd::OnDestroy()
{
    DestroyChildren();
    CTickNoToolChildWnd::OnDestroy();
}

// ---- The tabs -----------------------------------------------------------------------------------------------------

void CTabContainerWnd::MakeTabStrip()
{
    if (m_tabStrip.GetSafeHwnd() || !m_tabStrip.Create(WS_CHILD | WS_CLIPCHILDREN, CRect(), this, TickTabsId))
        return;
    m_tabStrip.SetShowRotationBtn(FALSE);
    FillTabStrip();
    ApplyTabLooks();
}

void CTabContainerWnd::FillTabStrip()
{
    m_tabStrip.RemoveAllTabs();
    m_tabs.clear();
    for (int index = 0; index < std::ssize(m_titles); ++index) {
        if (!HasChild(index) || !m_titles[index])
            continue;
        m_tabStrip.InsertTab(m_tabStrip.GetTabCount(), GetString(m_titles[index]));
        m_tabs.push_back(index);
    }
    if (auto found = std::ranges::find(m_tabs, m_current); found != m_tabs.end())
        m_tabStrip.SetCurSel(static_cast<int>(found - m_tabs.begin()));
}

void CTabContainerWnd::ApplyTabLooks()
{
    if (!m_tabStrip.GetSafeHwnd())
        return;
    if (auto* colors = GetColorSet())
        m_tabStrip.SetBKColor(colors->GetStyleColumn(), colors->GetColor(ColorPaneBack));
    if (auto* font = GetFontRef(FontText))
        m_tabStrip.SetTabFont(font->GetFont(), FALSE);
    m_tabStrip.SetTabFontSize(TabFontSize, TRUE);
}

void CTabContainerWnd::OnTabChanged()
{
    auto tab = static_cast<std::size_t>(m_tabStrip.GetCurSel());
    if (tab >= m_tabs.size() || m_tabs[tab] == m_current)
        return;
    if (auto* host = GetTickHost())
        host->EndToolModeOfTarget();
    if (auto* chart = GetChartChild())
        chart->OnToolStateChanged(false);
    WithShownChild([](CTickChildWnd& child) { child.ShowChild(false); });
    m_current = m_tabs[tab];
    LayoutChildren();
    if (auto* chart = GetChartChild(); chart && GetTickHost())
        GetTickHost()->SetActiveToolChild(chart);
    NotifyPageChanged();
}

void CTabContainerWnd::OnSize(UINT, int, int)
{
    LayoutChildren();
}

void CTabContainerWnd::LayoutChildren()
{
    CRect client;
    GetClientRect(&client);
    if (client.Height() < LeastHeight)
        return DestroyChildren();
    MakeTabStrip();
    MakeShownChild();
    client.DeflateRect(1, 1);
    int bottom = std::max<int>(client.top, client.bottom - TabsHeight);
    WithShownChild(
        [&](CTickChildWnd& child) { child.MoveWindow(client.left, client.top, client.Width(), bottom - client.top); });
    m_tabStrip.MoveWindow(client.left, bottom, client.Width(), TabsHeight);
    m_tabStrip.ShowWindow(SW_SHOWNA);
    Invalidate(FALSE);
}

// ---- What the page tells ------------------------------------------------------------------------------------------

void CTabContainerWnd::OnShowChild(bool isShown)
{
    if (isShown)
        LayoutChildren();
    else
        WithShownChild([](CTickChildWnd& child) { child.ShowChild(false); });
}

void CTabContainerWnd::OnPaneActivate(bool isActive)
{
    WithShownChild([&](CTickChildWnd& child) { child.ActivateChild(isActive); });
}

void CTabContainerWnd::OnSymbolChange()
{
    WithShownChild([](CTickChildWnd& child) { child.ChangeSymbol(); });
}

void CTabContainerWnd::OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol)
{
    WithShownChild([&](CTickChildWnd& child) { child.OnRwDataNotify(notify, isForPaneSymbol); });
}

void CTabContainerWnd::OnReload()
{
    WithShownChild([](CTickChildWnd& child) { child.OnReload(); });
}

void CTabContainerWnd::OnFontChange()
{
    ApplyTabLooks();
    WithShownChild([](CTickChildWnd& child) { child.OnFontChange(); });
}

void CTabContainerWnd::OnColorChange()
{
    ApplyTabLooks();
    for (auto& child : m_children) {
        if (child && child->GetSafeHwnd())
            child->OnColorChange();
    }
    Repaint();
}

void CTabContainerWnd::OnModeDataChanged()
{
    WithShownChild([](CTickChildWnd& child) { child.OnModeDataChanged(); });
}

void CTabContainerWnd::OnScroll(int tickIndex)
{
    WithShownChild([&](CTickChildWnd& child) { child.OnScroll(tickIndex); });
}

void CTabContainerWnd::OnCycleTimer()
{
    if (auto* child = dynamic_cast<CTickNoToolChildWnd*>(GetShownChild()))
        child->OnCycleTimer();
}

void CTabContainerWnd::OnRepaintTimer()
{
    if (auto* child = dynamic_cast<CTickNoToolChildWnd*>(GetShownChild()))
        child->OnRepaintTimer();
}

void CTabContainerWnd::OnToolStateChanged(bool isToolTarget)
{
    if (auto* chart = GetChartChild())
        chart->OnToolStateChanged(isToolTarget);
}

// ---- Painting -----------------------------------------------------------------------------------------------------

void CTabContainerWnd::OnDraw(CDC* dc)
{
    CRect client;
    GetClientRect(&client);
    DrawBackground(dc);
    DrawOpenFrame(dc, client);
}

void CTabContainerWnd::Print(CDC* dc, int scale)
{
    OnDraw(dc);
    WithShownChild([&](CTickChildWnd& child) { PrintChild(*dc, child, scale, [&] { child.Print(dc, scale); }); });
    if (m_tabStrip.GetSafeHwnd())
        PrintChild(*dc, m_tabStrip, scale, [&] { m_tabStrip.PrintToDC(dc); });
}
