/*
 * Keeps one chart running in a tick child and repaints the parts that change. New bounds and
 * notifications that call for it end in Update, which picks the fonts, lets the chart refresh
 * itself and repaints the rectangles it returns. While there is no chart, SetBounds still stores
 * the bounds, and the other calls do nothing.
 */
#include "panes/tick/chart/LiveChart.h"

#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/TickChildWnd.h"
#include "panes/tick/TickModeData.h"

namespace {

// Labels that would leave a small chart no room get a smaller font.
CFontRef* FindLabelFont(const CTickChildWnd& window, const CRect& bounds)
{
    constexpr int LeastSteps = -6, LinesInHeight = 4, LinesInWidth = 8;
    // Bounds of 400 by 60 allow a height of min(15, 50) = 15. A taller font is replaced by steps
    // from -2 down to -6, and the last one is used even if it is still too tall.
    int highest = std::min(bounds.Height() / LinesInHeight, bounds.Width() / LinesInWidth);
    auto* font = window.GetFontRef(FontDigit, true);
    for (int steps = -2; font && font->GetHeight() > highest && steps >= LeastSteps; --steps)
        font = window.GetModeData()->GetShownFont().GetFontRef(steps, FontDigit);
    return font;
}

}

void LiveChart::Start(const TickChartOptions& options, const CRect& bounds)
{
    // The old one goes only afterwards, so that what both subscribe isn't read again.
    m_chart = DayChart::Create(
        options, [window = m_window.GetSafeHwnd()] { ::PostMessage(window, WM_CHART_LOADED, 0, 0); });
    // This is also the new chart's first Update.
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
    auto* labels = FindLabelFont(m_window, m_bounds);
    DayChart::View view { m_bounds, labels, m_window.GetFontRef(FontText, true), m_window.GetFontRef(FontText) };
    for (auto& rect : m_chart->Update(view))
        m_window.Repaint(&rect);
}
