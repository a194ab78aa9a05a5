/*
 * Declares the window that owns the live chart and what the user adds to it: alert prices, order
 * marks and the balloon. Derived kinds change the options and the bounds, while reloading,
 * throttling of order changes and painting stay private or shared here.
 */
#pragma once

#include "panes/tick/chart/ChartChild.h"
#include "panes/tick/chart/LiveChart.h"
#include "panes/tick/chart/UserPrices.h"

class CBalloonHelp;

// The intraday chart of the tick page. Hidden, it holds no data at all. Other kinds override what it shows and where.
class CTickChartWnd : public CChartChild {
public:
    DECLARE_DYNCREATE(CTickChartWnd)

    CTickChartWnd();
    // Defined in the .cpp, where CBalloonHelp is complete; the unique_ptr below can't delete a
    // type that is only declared.
    ~CTickChartWnd() override;

    void OnShowChild(bool isShown) override;
    // Reloads without comparing options, unlike a change of font or settings.
    void OnSymbolChange() override { ReloadChartData(); }
    void OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol) override;
    void OnReload() override;
    void OnFontChange() override { RecalcChart(); }
    void OnModeDataChanged() override { RecalcChart(); }
    void OnDraw(CDC* dc) override;
    void Print(CDC* dc, int scale) override;

    bool CanUseTool(int tool = CurrentTool) const override;
    int ValueToY(int area, double value) const override;
    double YToValue(int area, int y) const override;
    std::optional<double> GetLineValue(int area, int bar) const override;
    CString FormatAxisValue(int area, double value) const override;
    std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

    const DayChart* GetChart() const { return m_chart.Get(); } // null while hidden, or without a symbol

protected:
    // Read again at each RecalcChart. The same settings must give equal options, or each call
    // would load the whole chart anew.
    virtual TickChartOptions GetChartOptions(CTickModeData& settings, CStockKey& key) const;
    virtual CRect GetChartBounds() const;

    const DayPlot* GetPlot() const override;
    std::optional<TickList> GetTickList() const override;

    void ReloadChartData(); // from nothing
    void RecalcChart(); // after any change of the settings

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnMouseMove(UINT flags, CPoint point);
    LRESULT OnCalcJobDone(WPARAM, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM record);
    LRESULT OnOrdersChanged(WPARAM, LPARAM);
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    std::optional<TickChartOptions> ReadOptions() const;
    bool DrawNoticeOrBackground(CDC* dc);
    void LoadUserPrices();
    void ShowCdpBalloon(CPoint point);

    LiveChart m_chart { *this };
    bool m_isActive = false;
    // In whole units of the symbol's last decimal: with two decimals 12.5 is 1250.
    std::vector<int> m_alertPrices;
    std::vector<OrderMark> m_orderMarks;
    bool m_areMarksResting = false; // they were made a moment ago
    // Orders changed during the rest, so OnTimer makes the marks once more.
    bool m_areMarksDue = false;
    std::unique_ptr<CBalloonHelp> m_balloonTip;
    // Index of the CDP line whose label is under the cursor, -1 for none.
    int m_hoverCdpIndex = -1;
};
