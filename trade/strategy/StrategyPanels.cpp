/*
 * Creates the three analysis windows of a page and arranges them in docking panes around its rows.
 * Create makes the windows only; the panes follow at the first Place with an area that isn't
 * empty, because their first sizes are shares of it. Later calls of Place just pass the new area
 * on and return what the panes leave for the rows.
 */
#include "trade/strategy/StrategyPanels.h"

#include "platform/toolkit/core/DrawHelpers.h"

BOOL StrategyPanels::Create(CWnd& page)
{
    m_page = &page;
    return m_summary.CreatePanel(&page) && m_analysis.CreatePanel(&page, m_summary) && m_chart.Create(&page);
}

void StrategyPanels::Destroy()
{
    // The pane manager goes before the windows that are attached to its panes.
    m_panes.reset();
    m_analysis.DestroyWindow();
    m_summary.DestroyWindow();
    m_chart.DestroyWindow();
}

CRect StrategyPanels::Place(const CRect& area)
{
    if (area.IsRectEmpty())
        return area;
    if (!m_panes)
        CreatePanes(area);
    m_panes->SetArea(area);
    return m_panes->GetClientRect();
}

void StrategyPanels::CreatePanes(const CRect& area)
{
    constexpr CSize LeastRows { 310, 210 }; // with all of their buttons, and four legs
    // An area of 1000 by 800 gives the analysis a height of 480 and each half a width of 500.
    int half = area.Width() / 2, height = area.Height() * 3 / 5;
    int summaryWidth = CXTPWindowRect(&m_summary).Width(), summaryHeight = CXTPWindowRect(&m_summary).Height();
    m_panes = std::make_unique<CXTPDockingPaneManager>();
    m_panes->InstallDockingPanes(m_page);
    m_panes->SetArea(area);
    m_panes->SetClientMinSize(LeastRows);
    m_panes->m_usesSplitterTracker = TRUE;
    // The order matters, as each pane is docked against an earlier one: the analysis below the
    // rows, the summary to its left, the chart below the summary.
    auto* analysis = AddPane(m_analysis, { half, height }, xtpPaneDockBottom, nullptr);
    auto* summary = AddPane(m_summary, { half, summaryHeight }, xtpPaneDockLeft, analysis);
    summary->SetMinTrackSize({ summaryWidth, 0 });
    summary->SetMaxTrackSize({ area.Width(), summaryHeight });
    // The chart gets what the summary leaves, but at least a third: of 480 with a summary of 400
    // it asks for 160, not 80.
    AddPane(m_chart, { half, std::max(height - summaryHeight, height / 3) }, xtpPaneDockBottom, summary);
    // Looked at only here, so AddBesideRows has to be called before the panes are made.
    if (m_besideRows)
        AddPane(*m_besideRows, { half, area.Height() - height }, xtpPaneDockRight, m_panes->GetClientPane());
}

CXTPDockingPane* StrategyPanels::AddPane(
    CWnd& content, CSize size, XTPDockingPaneDirection direction, CXTPDockingPaneBase* neighbour)
{
    auto* pane = m_panes->CreatePane(content.GetDlgCtrlID(), { {}, size }, direction, neighbour);
    pane->SetOptions(xtpPaneNoCloseable | xtpPaneNoHideable | xtpPaneNoFloatable | xtpPaneNoCaption);
    pane->Attach(&content);
    return pane;
}

bool StrategyPanels::OnDockingNotice(WPARAM code, LPARAM payload)
{
    constexpr WPARAM Action = 4;
    if (code != Action)
        return false;
    auto& action = *reinterpret_cast<XTPDOCKINGPANEACTION*>(payload);
    // Closing and docking are refused, which keeps the arrangement fixed; moving a splitter
    // passes.
    action.isCancelled = action.action == xtpPaneActionClosing || action.action == xtpPaneActionDocking;
    return action.action == xtpPaneActionMoved;
}
