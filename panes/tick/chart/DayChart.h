#pragma once

#include "panes/tick/chart/CdpLines.h"
#include "panes/tick/chart/ChartSeries.h"
#include "panes/tick/chart/IndicatorLayer.h"
#include "panes/tick/chart/MarketStatus.h"
#include "ui/intraday/TickList.h"

class DataNotify;

// An intraday chart without its window, for one symbol, day and set of options: it keeps up with the data, tells what
// has to be painted again, and paints it.
class DayChart {
public:
    struct View {
        CRect bounds;
        CFontRef* labelFont = nullptr;
        CFontRef* legendFont = nullptr;
        CFontRef* statusFont = nullptr;
        bool operator==(const View&) const = default;
    };
    enum class Need { Nothing, Update, NewChart };

    // Null for an unknown symbol. After `onLoaded`, which comes on a worker's thread, call Update.
    static std::unique_ptr<DayChart> Create(const TickChartOptions& options, std::function<void()> onLoaded);

    Need TakeNotify(const DataNotify& notify);
    std::vector<CRect> Update(const View& view); // what looks different now
    // `drawOverPrices` adds layers of the window's own.
    void Draw(CDC& dc, const CColorSet& colors, const std::function<void(ChartLayers&)>& drawOverPrices = {}) const;

    const TickChartOptions& GetOptions() const { return m_options; }
    const View& GetView() const { return m_view; }
    CStockKey& GetKey() const { return m_series.GetKey(); }
    const ChartSeries& GetSeries() const { return m_series; }
    TickList GetTicks() const { return { GetKey(), m_series.GetAxis(), m_options.tradeSet }; }
    const DayPlot& GetPlot() const { return m_plot; }
    const IndicatorLayer* GetIndicator() const { return m_indicator ? &*m_indicator : nullptr; }
    const CdpLines& GetCdpLines() const { return m_cdp; }
    bool HidesTicks() const; // the user may not see them
    std::vector<CString> GetSymbolNamesAt(CPoint point) const; // of the lines that pass there

private:
    struct Marks {
        ChartMark high, low, volume;
    };

    DayChart(std::unique_ptr<CStockKey> key, const TickChartOptions& options, std::function<void()> onLoaded);

    TickAxis FollowTicks() const;
    bool UpdatePlot(std::vector<CRect>& dirty);
    PlotRequest MakeRequest() const;
    PriceRange FindDataRange(const DayBasis& basis) const;
    void UpdateMarks(std::vector<CRect>& dirty);
    void DrawPriceLines(ChartLayers& layers, const CColorSet& colors) const;
    bool IsOfOddLots() const { return m_options.tradeSet == market::SetOddLotTrades; }

    TickChartOptions m_options;
    ChartSeries m_series;
    std::optional<IndicatorLayer> m_indicator;
    CdpLines m_cdp;
    View m_view;
    DayPlot m_plot;
    std::optional<PriceRange> m_differenceRange;
    int m_state = 0;
    MarketStatus m_status;
    Marks m_marks;
};
