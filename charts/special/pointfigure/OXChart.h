#pragma once

#include "charts/engine/Axes.h"
#include "charts/engine/ChartFrame.h"
#include "charts/special/pointfigure/OXSeries.h"

// A point-and-figure chart without a window: columns instead of time, and rows of one box each, which scroll too. For
// the tools a bar is a column, its time is the column's number within the date, and a value lies on its row's top.
class COXChart final : public IChartGeometry {
public:
    static constexpr char ToolKey[] = "3";
    static constexpr int DefaultZoom = 3, ZoomCount = 5;

    bool Load(CStockKey* key, int frequency, const COXSeries::Parameters& parameters); // shows the newest
    void ReloadKeepView(CStockKey* key, int frequency, const COXSeries::Parameters& parameters);
    void Arrange(const ChartLook& look, const ChartFrame& frame, bool hasWholePrices);
    bool SetZoom(int zoom); // false: it is as before, or there is no such zoom. The caller arranges it anew
    int GetZoom() const { return m_zoom; }
    COXSeries::Change Update(bool& hasMoved); // with the trades since; whether more than the last bar's values is new

    bool ScrollTo(int first); // loads older columns as the view comes near them
    void LoadBackTo(int date); // the view stays
    bool ScrollRows(std::int64_t firstRow);
    bool ShowValue(double value); // scrolls its row into view
    bool SetInspectedColumn(std::optional<int> column); // true: another is current than before

    // ---- What it is now
    const COXSeries& GetSeries() const { return m_series; }
    const Viewport& GetView() const { return m_view; }
    const ChartLook& GetLook() const { return m_look; }
    const ChartFrame& GetFrame() const { return m_frame; }
    const ValueScale& GetScale() const { return m_scale; }
    const std::vector<ScaleLabel>& GetLabels() const { return m_labels; }
    const CRect& GetGrid() const { return m_grid; }
    int GetRowCount() const { return m_rowCount; }
    int GetCurrentColumn() const; // the inspected one, else the last shown; -1: none
    bool IsUsable() const { return m_rowCount >= LeastCells && m_view.GetCapacity() >= LeastCells; }
    // Rows count from the highest price, or from the view where that lies above it.
    std::int64_t GetFirstRow() const { return (GetTopPrice() - m_viewTop) / m_series.GetBoxSize(); }
    std::int64_t GetLastFirstRow() const;

    std::vector<CInspectItem> GetColumnItems(int column) const;

    // ---- IChartGeometry
    UINT GetToolPaneKind() const override { return PaneKindPointAndFigure; }
    int GetAreaCount() const override { return 1; }
    std::optional<AreaInfo> GetAreaInfo(int area) const override;
    CString GetToolKey(int area) const override { return area == 0 ? ToolKey : ""; }
    BarSpan GetShownBars() const override { return m_view.GetShownBars(); }
    std::optional<LogicPoint> GetBar(int column) const override;
    std::optional<int> FindBar(int date, int sequence) const override { return m_series.Find(date, sequence); }
    std::optional<double> GetRestoration(int date) const override { return m_series.GetBars().GetRestoration(date); }
    int BarToX(int column) const override { return m_view.BarToX(column); }
    int XToBar(int x) const override { return m_view.XToBar(x); }
    int GetBarWidth() const override { return m_view.GetBarWidth(); }
    int ValueToY(int, double value) const override { return m_scale.ToY(value); }
    double YToValue(int area, int y) const override; // on the nearest row
    std::optional<double> GetLineValue(int area, int column) const override; // where it grows
    CString FormatAxisValue(int area, double value) const override;
    CString FormatBarTime(const LogicPoint& point) const override;
    CString GetSymbolInfoText(int area, const LogicPoint& point) const override;
    std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const override;
    std::optional<LogicPoint> PixelToLogic(int area, CPoint point) const override; // the box that holds the pixel

private:
    static constexpr int LeastCells = 3;

    BoxPrice GetTopPrice() const { return std::max(m_series.GetBuilder().GetMaxBox(), m_viewTop); }
    void PlaceRows(); // from the highest shown box, or further down so that the last column is seen whole
    void KeepEndInView();
    int LoadOlder(int columns); // at least so many, if there are; how many came
    void LayOutRows();
    const OXColumn* FindColumn(const LogicPoint& point) const;
    CString FormatColumnDate(const OXColumn& column) const;
    CString FormatSymbolPrice(BoxPrice price) const;

    COXSeries m_series;
    Viewport m_view;
    ChartLook m_look;
    ChartFrame m_frame;
    int m_zoom = DefaultZoom;
    CRect m_grid; // whole rows
    int m_rowCount = 0;
    BoxPrice m_viewTop = 0; // the price of the first row
    bool m_hasWholePrices = false; // on the axis
    ValueScale m_scale;
    std::vector<ScaleLabel> m_labels;
    std::optional<int> m_inspected;
};
