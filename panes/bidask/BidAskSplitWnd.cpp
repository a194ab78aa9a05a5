/*
 * Holds a chart above a table, creating and destroying either one as the settings ask. SwitchPanes
 * first brings the set of panes in line through Provide, then lays them out and shows them. News
 * of reloaded data, changed rows or changed looks is passed to whichever panes exist. When the
 * user moves the bar, the two heights go back to the owning pane.
 */
#include "panes/bidask/BidAskSplitWnd.h"

#include "panes/bidask/BidAskPaneWnd.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CBidAskSplitWnd, CPaneSplitWnd)

namespace {

constexpr int LeastPaneHeight = 40, ColorBar = 70;

// With a bar that can be taken hold of.
class BidAskLayout : public CPaneLayout {
public:
    explicit BidAskLayout(CSize size)
    {
        m_gap = 2;
        SetSize(size.cx, size.cy);
        SetBar(2 * m_gap);
        SetBorder(m_gap);
    }
};

}

template <class Pane> bool CBidAskSplitWnd::Provide(bool isWanted, int place)
{
    // Does nothing when the pane is already as wanted, so an existing one keeps its window and
    // state. False means that a pane could not be created.
    auto* pane = Find<Pane>();
    if (isWanted == (pane != nullptr))
        return true;
    if (isWanted) {
        SetPaneClass(RUNTIME_CLASS(Pane));
        return CreatePaneWindow(place, CRect(), GetNextPaneID(), nullptr);
    }
    // The handle has to leave the list first, because m_hWnd no longer holds it once the window is
    // destroyed.
    std::erase(m_paneWindows, pane->m_hWnd);
    pane->DestroyWindow();
    return true;
}

bool CBidAskSplitWnd::SwitchPanes(const CBidAskModeData& settings)
{
    // A failure here returns before the layout is touched.
    if (!Provide<CBidAskChart>(settings.ShowChart, 0) || !Provide<CBidAskQuoteTable>(settings.ShowTable, 1))
        return false;
    CRect client;
    GetClientRect(client);
    BidAskLayout layout(client.Size());
    layout.SplitVertical(settings.ShowChart, settings.ShowTable, settings.TopSize, settings.DownSize);
    SetArea(layout);
    SaveLastArea();
    PlacePanes();
    // Shown after they are placed, and without taking the activation.
    for (int index = 0; index < GetPaneWndCount(); ++index)
        GetPaneWnd(index)->ShowWindow(SW_SHOWNA);
    return true;
}

void CBidAskSplitWnd::OnReloaded()
{
    if (auto* chart = GetChart())
        chart->OnReloaded();
    if (auto* table = GetTable())
        table->OnReloaded();
}

void CBidAskSplitWnd::OnRowsChanged()
{
    if (auto* chart = GetChart())
        chart->OnRowsChanged();
    if (auto* table = GetTable())
        table->OnRowsChanged();
}

void CBidAskSplitWnd::OnLooksChanged()
{
    if (auto* colors = GetColorSetOf(this))
        SetBarColor(colors->GetColor(ColorBar));
    if (auto* chart = GetChart())
        chart->OnLooksChanged();
    if (auto* table = GetTable())
        table->OnLooksChanged();
}

int CBidAskSplitWnd::GetDragLimit() const
{
    // An area 90 high allows 30; from 120 on the limit stays at 40.
    return std::min<int>(LeastPaneHeight, m_area.GetAreaSize().cy / 3);
}

void CBidAskSplitWnd::OnAction(int action)
{
    // A lone pane has no second rectangle to read, and its height says nothing about how the two
    // share the area.
    if (auto* pane = GetBidAskPane(*this); pane && action == SplitActionBarMoved && m_area.GetPaneCount() == 2)
        pane->StoreHeights(m_area.GetPaneRect(0).Height(), m_area.GetPaneRect(1).Height());
}
