#pragma once

#include "platform/toolkit/docking/PaneManager.h"
#include "trade/strategy/StrategyAnalysis.h"
#include "trade/strategy/StrategyKChart.h"
#include "trade/strategy/StrategySummary.h"

// The analysis below the rows of a strategy page: its figures, its curves and the bars of the index, with splitters
// between them.
class StrategyPanels {
public:
    BOOL Create(CWnd& page);
    void Destroy();

    CStrategyAnalysis& GetAnalysis() { return m_analysis; }
    // Beside the rows, as wide as they are.
    void AddBesideRows(CWnd& window) { m_besideRows = &window; }
    CRect Place(const CRect& area); // what is left for the rows

    // For WM_XTP_DOCKINGPANE. True: the user has moved a splitter, and the page has to be laid out.
    static bool OnDockingNotice(WPARAM code, LPARAM payload);

private:
    void CreatePanes(const CRect& area);
    CXTPDockingPane* AddPane(
        CWnd& content, CSize size, XTPDockingPaneDirection direction, CXTPDockingPaneBase* neighbour);

    CStrategySummary m_summary;
    CStrategyAnalysis m_analysis;
    CStrategyKChart m_chart;
    CWnd* m_besideRows = nullptr;
    std::unique_ptr<CXTPDockingPaneManager> m_panes;
    CWnd* m_page = nullptr;
};
