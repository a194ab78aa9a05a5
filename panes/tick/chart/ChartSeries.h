#pragma once

#include "panes/tick/chart/TickChartOptions.h"

// Another symbol that a chart draws over its own.
class CTickChartBenchmark {
public:
    CTickChartBenchmark(std::unique_ptr<CStockKey> key, int number, const TimeAxis& axis);
    CTickChartBenchmark(CTickChartBenchmark&&) noexcept;
    ~CTickChartBenchmark();

    // On a tick axis it follows `tickSlots`. The first position that has changed, if any.
    std::optional<int> Update(CStockKey& main, const TickChartOptions& options, DaySlots tickSlots);

    CStockKey& GetKey() const { return *m_key; }
    int GetNumber() const { return m_number; } // chooses its color
    bool IsDrawn() const { return m_isDrawn; } // it trades on the same day, at the same hours
    DaySlots GetSlots() const;
    // In the prices of a symbol with that reference; none while it isn't drawn.
    std::optional<PriceLine> GetLine(const CStockAttr& main, int mainReference, const TickChartOptions& options) const;

private:
    std::unique_ptr<CStockKey> m_key;
    int m_number;
    TimeAxis m_axis;
    DaySeries m_minutes;
    std::vector<DaySlot> m_samples;
    std::optional<bool> m_sharesHours;
    bool m_isDrawn = false;
};

// The series of one intraday chart, on handles of their own: what they subscribe ends with them. They only grow; for a
// new day or corrected records make new ones.
class ChartSeries {
public:
    struct Change {
        DaySlots slots;
        int position = 0; // the first that has changed
    };

    // `onLoaded` is called on a worker's thread; Update then has more to tell.
    ChartSeries(std::unique_ptr<CStockKey> key, const TickChartOptions& options, std::function<void()> onLoaded);
    ~ChartSeries();

    std::vector<Change> Update(int firstTick); // of a tick axis
    bool IsOutdated() const;
    bool IsLoading() const { return m_seconds && m_seconds->IsLoading(); }

    CStockKey& GetKey() const { return *m_key; }
    const TimeAxis& GetAxis() const { return m_axis; }
    const std::vector<CTickChartBenchmark>& GetBenchmarks() const { return m_benchmarks; }

    // Empty where the options don't ask for them.
    DaySlots GetTicks() const { return m_ticks; } // those in view
    DaySlots GetMinutes() const { return m_minutes.GetSlots(); }
    DaySlots GetAverages() const;
    DaySlots GetOtherPrices() const { return SlotsOf(m_otherPrices); }
    DaySlots GetDifferences() const { return SlotsOf(m_differences); } // to the spot, or to the odd lots
    DaySlots GetVolumes() const { return m_options.hasTickAxis ? GetTicks() : GetMinutes(); }
    std::int64_t GetLargestVolume() const;
    PriceLine GetPriceLine(int reference) const;

private:
    static DaySlots SlotsOf(const std::optional<DaySeries>& series) { return series ? series->GetSlots() : DaySlots(); }
    void LoadBenchKeys();
    void AddSeries(std::optional<DaySeries>& series, const SeriesSource& source);
    void StartSeconds();
    std::optional<int> UpdateSeconds();
    std::optional<int> UpdateTicks(int firstTick);
    std::optional<int> UpdateAverages();

    std::unique_ptr<CStockKey> m_key;
    const TickChartOptions& m_options;
    std::function<void()> m_onLoaded;
    int m_tradingDay;
    std::vector<CTickChartBenchmark> m_benchmarks;
    TimeAxis m_axis;
    MarkedTrades m_marked;
    DaySeries m_minutes;
    std::optional<TradeSeries> m_seconds;
    std::optional<DaySeries> m_averages; // of the service
    std::vector<DaySlot> m_ownAverages; // where that has none
    std::optional<DaySeries> m_otherPrices;
    std::optional<DaySeries> m_differences;
    std::vector<DaySlot> m_ticks;
    int m_measuredTicks = 0;
    int m_largestTick = 0;
};
