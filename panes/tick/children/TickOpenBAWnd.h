/*
 * Fills in the sides chart for daily points: it supplies the points, the legend entries, the look
 * of the bars and a layout with slots of fixed width. The series is loaded and updated through a
 * key that the window owns, apart from the page's key.
 */
#pragma once

#include "panes/tick/children/OpeningOrders.h"
#include "panes/tick/children/SidesChartWnd.h"

// The tab "開盤委買賣": the orders that stood at the opening, day by day.
class CTickOpenBAWnd : public CSidesChartWnd {
public:
    DECLARE_DYNCREATE(CTickOpenBAWnd)

    CTickOpenBAWnd();
    ~CTickOpenBAWnd() override;

    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    std::span<const SidesPoint> GetPoints() const override { return m_orders.GetPoints(); }
    CString FormatBarTime(const LogicPoint& point) const override;

protected:
    bool IsSupported(int symbolType) const override;
    void LoadPoints(CStockKey& key) override;
    void TakeTick(CStockKey& key) override;
    // False for every notification: OnRwDataNotify tests with m_key itself for the changes that
    // call for a reload.
    bool IsFedBy(const DataNotify&) const override { return false; }
    std::vector<Entry> GetEntries(const CStockKey& key) const override;
    CString GetUnitLegend() const override;
    BarLook GetBarLook() const override { return { DayWidth, ColorPlotUp, ColorPlotDown }; }
    int GetFrequency() const override;
    int GetStoredMarket(const CTickModeData& settings) const override;
    void StoreMarket(CTickModeData& settings, int market) const override;
    void LayOut(CStockKey& key, const CRect& area) override;
    int PointToX(int point) const override;
    int GetFirstShownPoint() const override;

private:
    // A bar of 7 in a slot of 12 leaves five pixels between neighbors, and the odd width gives the
    // bar a middle pixel.
    static constexpr int DayWidth = 7, DaySlotWidth = 12;

    // Counts whole slots only and reads m_plot, so the plot must have been placed before. It can
    // be 0, which callers have to allow for.
    int GetSlotCount() const { return m_plot.areas.chart.Width() / DaySlotWidth; }
    void LayOutOrders(const OpeningExtent& extent, int row);
    void LayOutDifferences(double largest, int row);
    void LayOutMonths(CFontRef& font);

    std::unique_ptr<CTAStockKey> m_key; // the page's has no history
    OpeningOrders m_orders;
};
