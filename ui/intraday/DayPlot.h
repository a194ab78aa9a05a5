#pragma once

#include "ui/intraday/ChartAreas.h"
#include "ui/intraday/DaySeries.h"
#include "ui/intraday/VolumeScale.h"

#include <algorithm>

class CFontRef;

enum PlotColorId {
    ColorPlotBack = 41,
    ColorPlotLegend = 22,
    ColorPlotBorder = 70,
    ColorPlotGrid = 73,
    ColorPlotTime = 74,
    ColorPlotVolume = 75,
    ColorPlotUp = 76,
    ColorPlotDown = 77,
    ColorPlotEven = 78,
    ColorPlotReference = 90,
    ColorPlotHighest = 443,
    ColorPlotLowest = 444,
    ColorPlotLargest = 445,
};

struct PlotLabel {
    CString text; // empty: only the line
    int y = 0;
    int color = 0;
    int back = -1; // of a box around it
    bool hasLine = true;
};

struct AxisTime {
    CString text; // empty where it found no room
    int x = 0; // of its line
    int left = 0;
};

// A text that points at an extreme.
struct ChartMark {
    CString text;
    CRect rect;
    bool operator==(const ChartMark&) const = default;
};

// All that decides how a chart is laid out. While it stays equal, new data change only their own strip.
struct PlotRequest {
    CRect bounds;
    CFontRef* font = nullptr;
    ChartFamily family = ChartFamily::Main;
    TimeAxis time;
    bool hasTickAxis = false;
    int rightStrip = 0;

    std::optional<DayBasis> basis; // none: no price scale
    PriceRange range; // as labelled
    PriceRange exactRange; // as scaled
    bool labelsPercents = false;
    bool leavesRoomForMarks = false;

    VolumeLayout volume = VolumeLayout::None;
    bool isVolumeLogarithmic = false;
    std::int64_t largestVolume = 0;

    bool hasIndicator = false;
    int indicatorLabelWidth = 0;

    bool operator==(const PlotRequest&) const = default;

    // Both ranges, by the setting "YScale". With `onlyWidens`, they keep what they spanned before.
    void FitPrices(const CStockAttr& symbol, int mode, int percent, PriceRange data, const PlotRequest* onlyWidens);
    ChartAreas CalcAreas(int labelWidth) const;
    int GetRowHeight() const;
};

// The geometry of an intraday chart: areas, scales and labels, ready to be drawn and asked.
class DayPlot {
public:
    DayPlot() = default;
    DayPlot(const PlotRequest& request, CStockKey& key);
    // For a chart that divides its room in its own way. Its scales are left to it.
    DayPlot(const PlotRequest& request, const ChartAreas& ownAreas);

    const PlotRequest& GetRequest() const { return m_request; }
    bool IsEmpty() const { return areas.chart.IsRectEmpty(); }

    // Where data lie: the lines of the main chart begin with a short level stretch.
    CRect GetDataRect() const;
    int PositionToX(int position) const; // of a DaySlot
    // The indexes [first, end) of the items whose position lies there.
    template <class Item>
    std::pair<std::size_t, std::size_t> FindBetween(std::span<const Item> items, int left, int right) const
    {
        auto xOf = [this](const Item& item) { return PositionToX(item.position); };
        return { std::ranges::lower_bound(items, left, {}, xOf) - items.begin(),
            std::ranges::upper_bound(items, right, {}, xOf) - items.begin() };
    }
    // What has to be painted again when the slots have changed from that position on.
    CRect GetChangedStrip(DaySlots slots, int position, int lineWidth) const;
    // What has to be painted again after `before`: early in a day the newest minute often is the largest so far, which
    // moves nothing but the volumes.
    CRect GetChangedBand(const DayPlot& before) const;

    CString FormatPriceLabel(const CStockAttr& symbol, double value, bool isDetailed = false) const;

    // Empty ones where they don't fit.
    ChartMark PlaceHighMark(const CStockAttr& symbol, const DaySlot& slot) const;
    ChartMark PlaceLowMark(const CStockAttr& symbol, const DaySlot& slot) const;
    ChartMark PlaceVolumeMark(CStockKey& key, const DaySlot& slot, const CRect& highMark, const CRect& lowMark) const;

    ChartAreas areas;
    TickAxis ticks; // for the owner to move
    std::optional<PriceScale> price;
    VolumeScale volume;
    std::vector<PlotLabel> priceLabels;
    std::vector<PlotLabel> volumeLabels;
    std::vector<AxisTime> timeLabels; // none on a tick axis

private:
    void LayOutPrices(const CStockAttr& symbol);
    void LayOutVolumes(CStockKey& key);
    void LayOutTimes();
    int MeasureLabels() const;
    ChartMark PlaceMark(const CString& text, CPoint point, bool isLeft) const;
    ChartMark PlacePriceMark(const CStockAttr& symbol, int position, int value, bool isAbove) const;

    PlotRequest m_request;
    int m_leadIn = 0;
};

// A traded volume as the symbol's market counts it.
CString FormatChartVolume(CStockKey& key, double volume, int field = market::FieldLastVolume);
CString FormatChartVolumeWithUnit(CStockKey& key, double volume, int field = market::FieldLastVolume);
