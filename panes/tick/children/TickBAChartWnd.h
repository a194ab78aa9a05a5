#pragma once

#include "panes/tick/children/BuySellSeries.h"
#include "panes/tick/children/SidesChartWnd.h"

// The tab "買賣力": the day's buying and selling by the minute, of trades or of orders, as the symbol has them.
class CTickBAChartWnd : public CSidesChartWnd {
public:
    DECLARE_DYNCREATE(CTickBAChartWnd)

    void OnDraw(CDC* dc) override;
    std::span<const SidesPoint> GetPoints() const override { return m_series.GetPoints(); }
    CString FormatBarTime(const LogicPoint& point) const override { return FormatClock(point.Time); }

protected:
    bool IsSupported(int symbolType) const override { return !BuySellSeries::ChooseSets(symbolType, false).empty(); }
    void LoadPoints(CStockKey& key) override;
    void TakeTick(CStockKey& key) override;
    bool IsFedBy(const DataNotify& notify) const override;
    std::vector<Entry> GetEntries(const CStockKey& key) const override;
    BarLook GetBarLook() const override;
    bool HasBar(const SidesPoint& point) const override { return point.time <= m_firstClose; }
    int GetFrequency() const override;
    bool HasWarrants(int symbolType) const override; // their orders are counted apart for the whole market only
    int GetStoredMarket(const CTickModeData& settings) const override;
    void StoreMarket(CTickModeData& settings, int market) const override;
    void LayOut(CStockKey& key, const CRect& area) override;
    int PointToX(int point) const override;

private:
    struct Extent { // all that a tick has to leave unchanged for its strip to be enough
        double top = 0;
        double difference = 0;
        bool isRising = false;
        bool operator==(const Extent&) const = default;
    };
    Extent CalcExtent() const;

    std::vector<int> m_sets;
    BuySellSeries m_series;
    Extent m_extent;
    int m_firstClose = 0; // by the clock: a contract that begins in the evening has bars until its day ends
};
