#pragma once

#include "charts/engine/Axes.h"
#include "charts/engine/BarSeries.h"
#include "charts/engine/ChartFrame.h"
#include "charts/special/linebreak/TLBBoxes.h"

class CToolPaneBase;
class DataNotify;
struct Plot;

struct TLBOptions {
    int linesToBreak = 3;
    int barWidth = 8;
    int blankSlots = 3;
    int lineWidth = 1;
    bool isLogarithmic = false;
    bool showsGrid = true;
};

// One symbol's line-break chart, without a window. A slot is a box, whatever time it took; a box has the date, prices
// and volume of the bar that made it.
class CTATLBObj final : public IChartGeometry {
public:
    enum class Change { None, Prices, Boxes };

    // ---- Set-up, in any order. The key must outlive the chart, or the next LoadBars.
    bool LoadBars(CStockKey* key, int frequency); // shows the newest; false: there are no boxes
    void ReloadKeepView();
    void Arrange(const ChartLook& look, const TLBOptions& options, const ChartFrame& frame);

    // ---- Changes
    Change OnDataNotify(const DataNotify& notify); // of any symbol
    bool ScrollTo(int first); // loads older bars as the view comes near them
    void LoadBackTo(int date); // the view stays on its time
    bool ScrollBy(int boxes) { return ScrollTo(m_view.GetFirst() + boxes); }
    bool SetInspectedBox(std::optional<int> box); // true: another than before

    void Draw(CDC& dc, const CRect& clip, CToolPaneBase& figures) const;

    // ---- What it is now
    const BarSeries& GetSeries() const { return m_series; }
    const TLBBoxes& GetBoxes() const { return m_boxes; }
    const Viewport& GetView() const { return m_view; }
    const ChartFrame& GetFrame() const { return m_frame; }
    const ValueScale& GetScale() const { return m_axis.scale; }
    int GetCurrentBox() const; // the inspected one, else the last shown; -1: none
    int GetCurrentBar() const; // the inspected box's, else the newest when it is shown; -1: none
    int GetReferenceBar() const; // that the current one is compared with: the box before, or the bar before the newest
    CRect GetTitleRect() const { return { m_body.left, m_frame.plot.top, m_body.right, m_body.top }; }
    CString GetBoxStateText(int box) const;
    std::vector<CInspectItem> GetBarItems(int box) const; // time, open, high, low, close, change, volume
    std::vector<CInspectItem> GetBoxItems(int box) const; // trend, first and last day, highest and lowest price

    // ---- IChartGeometry
    UINT GetToolPaneKind() const override { return PaneKindKChart; }
    int GetAreaCount() const override { return 1; }
    std::optional<AreaInfo> GetAreaInfo(int area) const override;
    CString GetToolKey(int area) const override { return area == 0 ? "5" : ""; }
    BarSpan GetShownBars() const override { return m_view.GetShownBars(); }
    std::optional<LogicPoint> GetBar(int box) const override;
    std::optional<int> FindBar(int date, int time) const override;
    std::optional<double> GetRestoration(int date) const override { return m_series.GetRestoration(date); }
    int BarToX(int box) const override { return m_view.BarToX(box); }
    int XToBar(int x) const override { return m_view.XToBar(x); }
    int GetBarWidth() const override { return m_view.GetBarWidth(); }
    bool ScrollToBar(int box) override;
    int ValueToY(int area, double value) const override { return area == 0 ? m_axis.scale.ToY(value) : 0; }
    double YToValue(int area, int y) const override { return area == 0 ? m_axis.scale.ToValue(y) : 0; }
    CString FormatAxisValue(int area, double value) const override;
    CString FormatBarTime(const LogicPoint& point) const override;
    CString GetSymbolInfoText(int area, const LogicPoint& point) const override;
    std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const override;

private:
    bool HasBox(int box) const { return box >= 0 && box < m_boxes.GetCount(); }
    const TABar& GetBarOf(int box) const { return m_series[m_boxes[box].lastBar]; }
    COLORREF GetBoxColor(int box) const;
    void LoadEnough();
    int LoadOlder(); // how far the shown boxes have moved
    int RebuildKeepView(int addedBefore = 0); // the same
    Change AppendNewBars();
    void FitView(bool keepsScale = false); // while what is shown fits it
    ValueRange FindRange() const;
    void DrawBoxes(const Plot& plot) const;
    void DrawTitle(CDC& dc) const;

    BarSeries m_series;
    TLBBoxes m_boxes;
    Viewport m_view;
    ChartLook m_look;
    TLBOptions m_options;
    ChartFrame m_frame;
    CRect m_body;
    PriceAxis m_axis;
    std::vector<TimeLabel> m_timeLabels;
    std::optional<int> m_inspectedBar;
};
