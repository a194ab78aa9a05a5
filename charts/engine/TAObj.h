#pragma once

#include "charts/engine/Axes.h"
#include "charts/engine/BarSeries.h"
#include "charts/engine/ChartFrame.h"
#include "charts/engine/ChartSettings.h"

#include <memory>

class CTASubBase;
class DataNotify;

struct ChartOptions {
    int mainType = ChartCandles;
    int barWidth = 8;
    int blankSlots = 3;
    int lineWidth = 1;
    bool isLogarithmic = false;
    bool showsGrid = true;
    bool showsHighLow = false;
    bool showsTitles = true;
    bool showsAverageTitles = true;
    bool showsBackMarks = true;
};

// One symbol's bars with their indicators, laid out in areas: all that a chart knows, without a window. Area 0 is the
// main chart, area n the n-th sub chart. Indicators are computed when bars or parameters change, never for a scroll.
// ChartPainter draws it.
class CTAObj final : public IChartGeometry {
public:
    struct Area {
        CRect rect; // empty: hidden
        CRect body; // below the titles
        ValueScale scale;
        std::vector<ScaleLabel> labels;
    };
    struct Extremes { // of the shown bars
        int highBar = -1;
        int lowBar = -1;
        ValueRange prices;
        bool operator==(const Extremes&) const = default;
    };
    struct Repaint {
        bool isAll = false; // the view has moved, or the bars are others
        std::vector<CRect> rects;
        bool IsNeeded() const { return isAll || !rects.empty(); }
    };

    CTAObj();
    ~CTAObj();

    // ---- Set-up, in any order. The key must outlive the chart, or the next LoadBars.
    bool LoadBars(CStockKey* key, int frequency); // shows the newest; false: there are none
    void ReloadKeepView();
    void BuildIndicators(std::span<const CTAIndexArgument> overlays, std::span<const CTAIndexArgument> subCharts);
    void Arrange(const ChartLook& look, const ChartOptions& options, const ChartFrame& frame);

    // ---- Changes
    Repaint AppendNewBars();
    Repaint OnDataNotify(const DataNotify& notify); // of any symbol
    bool ScrollTo(int first); // loads older bars as the view comes near them
    bool ScrollBy(int bars);
    void LoadBackTo(int date); // the view stays
    bool SetInspectedBar(std::optional<int> bar); // whose values the titles show; true: another than before

    // ---- What it is now
    const BarSeries& GetSeries() const { return m_series; }
    const Viewport& GetView() const { return m_view; }
    const ChartLook& GetLook() const { return m_look; }
    const ChartOptions& GetOptions() const { return m_options; }
    const ChartFrame& GetFrame() const { return m_frame; }
    const Area& GetArea(int area) const { return m_areas[area]; }
    const Extremes& GetExtremes() const { return m_extremes; }
    const std::vector<TimeLabel>& GetTimeLabels() const { return m_timeLabels; }
    std::span<const std::unique_ptr<CTASubBase>> GetOverlays() const { return m_overlays; }
    const CTASubBase* GetSubChart(int area) const; // null also for an id that isn't assigned
    int GetMaxHistoryBars() const;
    int GetCurrentBar() const; // the inspected one, else the last shown; -1: none
    std::vector<CRect> GetTitleRects() const;

    CString FormatPrice(double price) const;
    CString FormatVolume(double volume) const; // with its unit
    std::vector<CInspectItem> GetBarItems(int bar) const; // time, open, high, low, close, change, volume
    std::vector<CInspectItem> GetIndicatorItems(int area, int bar) const;

    // ---- IChartGeometry
    UINT GetToolPaneKind() const override { return PaneKindKChart; }
    int GetAreaCount() const override { return static_cast<int>(m_areas.size()); }
    std::optional<AreaInfo> GetAreaInfo(int area) const override;
    CString GetToolKey(int area) const override;
    int ParseToolKey(const CString& key) const override;
    CString NormalizeToolKey(const CString& key) const override;
    BarSpan GetShownBars() const override { return m_view.GetShownBars(); }
    std::optional<LogicPoint> GetBar(int bar) const override;
    std::optional<int> FindBar(int date, int time) const override { return m_series.Find(date, time); }
    std::optional<double> GetRestoration(int date) const override { return m_series.GetRestoration(date); }
    int BarToX(int bar) const override { return m_view.BarToX(bar); }
    int XToBar(int x) const override { return m_view.XToBar(x); }
    int GetBarWidth() const override { return m_view.GetBarWidth(); }
    bool ScrollToBar(int bar) override;
    int ValueToY(int area, double value) const override;
    double YToValue(int area, int y) const override;
    std::optional<double> GetLineValue(int area, int bar) const override;
    CString FormatAxisValue(int area, double value) const override;
    CString FormatBarTime(const LogicPoint& point) const override;
    CString GetSymbolInfoText(int area, const LogicPoint& point) const override;
    std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const override;

private:
    template <class Visitor> void ForEachIndicator(Visitor visit) const;
    void Calculate(int firstChanged = 0);
    int LoadOlder(int leastCount);
    void LayOutAreas();
    int CountTitleLines(int area) const;
    void FitView();
    bool FitMainScale(bool keepsRange);
    bool FitSubScale(int area);
    Extremes FindExtremes() const;
    Repaint FitLastBar();

    BarSeries m_series;
    Viewport m_view;
    ChartLook m_look;
    ChartOptions m_options;
    ChartFrame m_frame;
    std::vector<std::unique_ptr<CTASubBase>> m_overlays;
    std::vector<std::unique_ptr<CTASubBase>> m_subCharts;
    std::vector<Area> m_areas { 1 };
    Extremes m_extremes;
    std::vector<TimeLabel> m_timeLabels;
    std::optional<int> m_inspected;
};
