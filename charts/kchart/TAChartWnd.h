#pragma once

#include "charts/engine/DRMarkSet.h"
#include "charts/engine/ForwardedGeometry.h"
#include "charts/engine/TAObj.h"
#include "charts/engine/TitleGround.h"
#include "charts/kchart/TABaseWnd.h"

// What the window "CTANewsGrid", made by that name, is beside being a window: it fills the chart's area for news.
class IChartNews {
public:
    static CRuntimeClass* FindClass(); // null in a program without news

    virtual void ShowPeriod(const CString& symbol, int endDate, int days) = 0; // often with what it shows already
    virtual void DrawTo(CDC& dc) = 0; // for paper and pictures

protected:
    ~IChartNews() = default;
};

// The chart of candles, bars or closes, with its overlays and sub charts.
class CTAChartWnd : public ForwardedGeometry<CTABaseWnd> {
public:
    DECLARE_DYNCREATE(CTAChartWnd)

    const CTAObj& GetChart() const { return m_chart; }

    void RefreshAll() override;
    void ReleaseData() override;
    void OnDataNotify(const DataNotify& notify) override;
    void ReloadKeepView() override;
    void OnModeDataChanged(const CKChartModeData& old) override;
    void OnZoomCommand(UINT command) override;
    void ToggleMagnify() override;
    void SwitchFocusArea(bool isForward) override;
    void HideTips() override;
    void DrawTo(CDC& dc) override;

    int GetTitlesBottom() const override { return m_chart.GetArea(0).body.top; }
    void OnPointInspected(int area, const LogicPoint* point) override;

private:
    const IChartGeometry& GetGeometry() const override { return m_chart; }
    void DrawChart(CDC& dc, const CRect& clip) override;
    void FillInfoHeader(TAInfoLine::Content& content) const override;
    int GetPageBars() const override { return m_chart.GetView().GetCapacity(); }
    void Arrange() override;
    void OnViewChanged() override;
    bool MoveView(int bars) override { return m_chart.ScrollBy(bars); }
    void LoadBackTo(int date) override { m_chart.LoadBackTo(date); }
    std::optional<int> PlaceOlderBar(int date, int time) const override
    {
        return m_chart.GetSeries().PlaceOlder(date, time);
    }
    bool MoveViewTo(int bar) override { return m_chart.ScrollToBar(bar); }

    void BuildIndicators();
    void DrawMarks(CDC& dc); // of ex-dates, the news and the selected area
    void LoadMarks();
    void Arrange(std::span<const double> weights);
    void PlaceNews();
    void OnCurrentBarChanged();
    void ShowValues();
    void SelectArea(int area);
    std::vector<int> GetShownAreas() const;
    int HitTestAnyArea(CPoint point) const; // the news too
    int HitTestDivider(CPoint point) const; // the area below it; -1: none
    void DragDivider(int y);
    void EndDividerDrag(bool keepsHeights);

    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnRButtonDown(UINT flags, CPoint point);
    void OnCaptureChanged(CWnd* window);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);

    CTAObj m_chart;
    CDRMarkSet m_marks { *this };
    TitleGround m_ground;
    std::unique_ptr<CWnd> m_news;
    int m_draggedDivider = -1;

    DECLARE_MESSAGE_MAP()
};
