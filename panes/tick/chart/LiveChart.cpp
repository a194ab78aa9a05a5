#include "panes/tick/chart/LiveChart.h"

#include "libs/quotes/StockKey.h"
#include "panes/tick/TickChildWnd.h"
#include "util/FontMgr2.h"

void LiveChart::Start(const TickChartOptions& options, const CRect& bounds)
{
    // The old one goes only afterwards, so that what both subscribe isn't read again.
    m_chart = DayChart::Create(
        options, [window = m_window.GetSafeHwnd()] { ::PostMessage(window, WM_CHART_LOADED, 0, 0); });
    SetBounds(bounds);
}

void LiveChart::Reload()
{
    constexpr int QuoteAndSets = 1;
    if (!m_chart)
        return;
    auto reload = [](CStockKey& key) {
        key.ClearBuffer(QuoteAndSets);
        key.UpdateQuote();
        key.UpdateData(QuoteAndSets);
    };
    reload(m_chart->GetKey());
    for (auto& benchmark : m_chart->GetSeries().GetBenchmarks())
        reload(benchmark.GetKey());
}

DayChart::Need LiveChart::TakeNotify(const DataNotify& notify)
{
    auto need = m_chart ? m_chart->TakeNotify(notify) : DayChart::Need::Nothing;
    if (need == DayChart::Need::Update)
        Update();
    return need;
}

void LiveChart::SetBounds(const CRect& bounds)
{
    m_bounds = bounds;
    Update();
}

void LiveChart::Update()
{
    if (!m_chart)
        return;
    DayChart::View view { m_bounds, m_window.GetFontRef(FontDigit, true), m_window.GetFontRef(FontText, true),
        m_window.GetFontRef(FontText) };
    for (auto& rect : m_chart->Update(view))
        m_window.Repaint(&rect);
}
