#pragma once

#include "panes/tick/chart/DayChart.h"

class CTickChildWnd;

// To the window of a LiveChart, which answers with Update: a worker has gathered the day's trades.
constexpr UINT WM_CHART_LOADED = WM_USER + 0x17c;

// A DayChart in a tick child: it has the window repaint what changes.
class LiveChart {
public:
    explicit LiveChart(CTickChildWnd& window)
        : m_window(window)
    {
    }

    void Start(const TickChartOptions& options, const CRect& bounds);
    void Stop() { m_chart.reset(); }
    void Reload(); // asks the service for the data again
    DayChart::Need TakeNotify(const DataNotify& notify); // updates it; a new chart is for the window to start
    void SetBounds(const CRect& bounds);
    void Update();

    const DayChart* Get() const { return m_chart.get(); }

private:
    CTickChildWnd& m_window;
    CRect m_bounds;
    std::unique_ptr<DayChart> m_chart;
};
