#pragma once

#include "charts/engine/ValueScale.h"
#include "libs/controls/IconButton.h"
#include "panes/tick/chart/ToolChild.h"
#include "panes/tick/children/SidesPoint.h"
#include "ui/intraday/ChartLayers.h"

#include <array>

// A chart of two sides against each other: their lines above, their difference as bars below. Of an index the user
// chooses whether warrants count.
class CSidesChartWnd : public CToolChild {
public:
    DECLARE_DYNAMIC(CSidesChartWnd)

    enum Area { SidesArea, DifferenceArea, AreaCount };
    enum Market { WholeMarket = 1, WithoutWarrants = 2 }; // as stored

    void OnShowChild(bool isShown) override { Restart(); }
    void OnSymbolChange() override { Restart(); }
    void OnReload() override;
    void OnFontChange() override { Arrange(); }
    void OnModeDataChanged() override { Arrange(); }
    void OnColorChange() override;
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnDraw(CDC* dc) override;
    void Print(CDC* dc, int scale) override;

    int GetAreaCount() const override { return m_plot.IsEmpty() ? 0 : AreaCount; }
    std::optional<AreaInfo> GetAreaInfo(int area) const override;
    CString GetToolKey(int area) const override;
    int GetDefaultArea() const override { return SidesArea; }
    BarSpan GetShownBars() const override;
    std::optional<LogicPoint> GetBar(int bar) const override;
    std::optional<int> FindBar(int date, int time) const override;
    int BarToX(int bar) const override { return PointToX(bar); }
    int XToBar(int x) const override;
    int ValueToY(int area, double value) const override { return m_scales[IsDifference(area)].ToY(value); }
    double YToValue(int area, int y) const override { return m_scales[IsDifference(area)].ToValue(y); }
    std::optional<double> GetLineValue(int area, int bar) const override;
    CString FormatAxisValue(int area, double value) const override { return FormatVolume(value, 1); }
    CString GetSymbolInfoText(int area, const LogicPoint& point) const override;
    std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const override;

    virtual std::span<const SidesPoint> GetPoints() const = 0;

protected:
    struct Entry { // of the legend and the inspector
        UINT nameId;
        int color;
        double SidesPoint::* value;
        int lineColor = -1; // -1: bars
    };
    struct BarLook {
        int width, risingColor, fallingColor;
    };

    virtual bool IsSupported(int symbolType) const = 0;
    virtual void LoadPoints(CStockKey& key) = 0; // subscribes, and begins anew
    virtual void TakeTick(CStockKey& key) = 0; // it repaints what has changed
    virtual bool IsFedBy(const DataNotify& notify) const = 0; // a correction of its data
    virtual std::vector<Entry> GetEntries(const CStockKey& key) const = 0;
    virtual CString GetUnitLegend() const { return {}; }
    virtual BarLook GetBarLook() const = 0;
    virtual bool HasBar(const SidesPoint&) const { return true; }
    virtual int GetFrequency() const = 0;
    virtual bool HasWarrants(int symbolType) const; // that the user may leave out
    virtual int GetStoredMarket(const CTickModeData& settings) const = 0;
    virtual void StoreMarket(CTickModeData& settings, int market) const = 0;
    // Fills the members below for that room.
    virtual void LayOut(CStockKey& key, const CRect& area) = 0;
    virtual int PointToX(int point) const = 0;
    virtual int GetFirstShownPoint() const { return 0; }

    void Restart();
    void Arrange(); // and repaint
    CStockKey* GetShownKey() const; // null when there is nothing to show
    bool ExcludesWarrants(const CStockKey& key) const;
    CString FormatVolume(double value, int decimals = 0) const;
    CString FormatLabel(double value, double step) const; // with a decimal where the steps need it
    CString GetUnit() const;

    DayPlot m_plot;
    std::array<CRect, AreaCount> m_rects;
    std::array<ValueScale, AreaCount> m_scales; // that of the differences may reach above its rectangle
    std::vector<PlotLabel> m_valueLabels;
    std::vector<AxisTime> m_timeLabels;
    CRect m_legend;

    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT, int, int) { Arrange(); }
    void OnKeyDown(UINT, UINT, UINT) { }
    void OnMarketButton(UINT id);
    DECLARE_MESSAGE_MAP()

private:
    static std::size_t IsDifference(int area) { return area == DifferenceArea ? 1 : 0; }
    void LoadButtonPictures();
    void PlaceButtons(const CRect& row);
    void DrawContent(CDC& dc); // all but the tools
    void DrawChart(CDC& dc, CStockKey& key);
    void DrawLegend(CDC& dc, const CStockKey& key) const;
    void DrawBars(ChartLayers& layers) const;
    void DrawLine(ChartLayers& layers, const Entry& entry, int width) const;
    CString FormatEntry(const Entry& entry, const SidesPoint& point) const;

    CQOTwoStateBtn m_wholeButton, m_noWarrantButton;
};
