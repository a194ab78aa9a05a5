/*
 * Declares a chart window built around one full chart, m_main, and a second series, m_compared,
 * that is fitted to its bars. Questions of geometry, scrolling and older bars are passed to
 * m_main, while conversions between value and height use m_mainLine.scale, because the scale is
 * fitted here to both symbols together. The two Line members hold what painting and hit tests
 * read; FitScales refills them whenever bars or view change. Drawing the compared title also
 * places the switch button, so that part of painting changes state.
 */
#pragma once

#include "charts/engine/DRMarkSet.h"
#include "charts/engine/ForwardedGeometry.h"
#include "charts/engine/Plot.h"
#include "charts/engine/TAObj.h"
#include "charts/kchart/TABaseWnd.h"
#include "charts/special/twosymbols/ComparedSymbol.h"
#include "libs/controls/IconButton.h"

// The closes of the pane's symbol and of another one, each as a line with its own price axis. Both scales cover the
// same change in percent. The time axis and the drawing tools are those of the pane's symbol.
class CDuelChartWnd : public ForwardedGeometry<CTABaseWnd> {
public:
    DECLARE_DYNCREATE(CDuelChartWnd)

    static constexpr UINT SwitchButtonId = 5015;

    const CTAObj& GetChart() const { return m_main; }
    const ComparedSymbol& GetCompared() const { return m_compared; }

    void RefreshAll() override;
    void ReleaseData() override;
    void ReloadKeepView() override;
    void OnDataNotify(const DataNotify& notify) override;
    void OnModeDataChanged(const CKChartModeData& old) override;
    void OnZoomCommand(UINT command) override;
    void HideTips() override;
    void DrawTo(CDC& dc) override;
    CStockKey* FindNamedSymbol(CPoint point) const override;

    // ---- In place of the chart's answers
    CString GetToolKey(int area) const override { return area == 0 ? "4" : ""; }
    // The reverse of GetToolKey: "4" gives area 0 and everything else -1, so figures kept under
    // the key of another chart type are not taken in here.
    int ParseToolKey(const CString& key) const override { return key == GetToolKey(0) ? 0 : -1; }
    // Asks the scale that the main line is drawn with. Figures therefore follow the main symbol's
    // prices and not those of the compared one.
    int ValueToY(int, double value) const override { return m_mainLine.scale.ToY(value); }
    double YToValue(int, int y) const override { return m_mainLine.scale.ToValue(y); }
    std::vector<CInspectItem> GetInspectItems(int area, const LogicPoint& point) const override;
    void OnPointInspected(int area, const LogicPoint* point) override;

private:
    // One symbol's line, ready to draw. FitScales renews all of it but the color.
    struct Line {
        int colorId = 0;
        // Indexed by the bars of the main series, for the compared line too. TANoValue stands
        // before the first shown bar and where the symbol has no bar for that period.
        std::vector<double> closes;
        // Of the shown bars only, so scrolling can change them without new data.
        CloseExtremes extremes;
        // Left at its default, with no labels, if the symbol, its range or the room for it is
        // missing.
        ValueScale scale;
        std::vector<ScaleLabel> labels;
    };

    const IChartGeometry& GetGeometry() const override { return m_main; }
    void DrawChart(CDC& dc, const CRect& clip) override;
    void FillInfoHeader(TAInfoLine::Content& content) const override;
    int GetPageBars() const override { return m_main.GetView().GetCapacity(); }
    void Arrange() override;
    void OnViewChanged() override;
    bool MoveView(int bars) override { return m_main.ScrollBy(bars); }
    void LoadBackTo(int date) override { m_main.LoadBackTo(date); }
    std::optional<int> PlaceOlderBar(int date, int time) const override
    {
        return m_main.GetSeries().PlaceOlder(date, time);
    }
    bool MoveViewTo(int bar) override { return m_main.ScrollToBar(bar); }
    Tip FindTip(CPoint point) const override;

    int OnCreate(const CREATESTRUCT* create);
    void OnMouseMove(UINT flags, CPoint point);
    void OnSwitchSymbol();

    bool HasCompared() const; // another symbol than the main one
    void LoadMarks();
    void InvalidateNewestBar();
    void FitScales();
    void LayOutAxis(Line& line, const CStockKey* key, ValueRange range) const;
    void ShowValues();
    // Not const, as it also moves the button to the end of the drawn name.
    void DrawComparedTitle(CDC& dc);
    int GetSwitchIcon() const;
    void PlaceSwitchButton(const CRect& place);
    void DrawLines(const Plot& plot);
    void DrawPriceMarks(const Plot& main, const Plot& compared) const;
    bool IsNearLine(const Line& line, CPoint point) const;
    int FindComparedBar(int mainBar) const; // -1: it has none of that period
    std::vector<CInspectItem> DescribeComparedBar(int mainBar) const;

    CTAObj m_main;
    ComparedSymbol m_compared;
    // Only colorId is given here; the other members stay empty until the first FitScales.
    Line m_mainLine { ColorChartCloseLine };
    Line m_comparedLine { ColorChartFirstLine };
    CRect m_comparedAxis; // at the left
    TitleLine m_comparedTitle { .place = 1 };
    // The last known hover state, kept so that OnMouseMove can tell a change from mere movement.
    bool m_isComparedHot = false;
    CQOIconButton m_switchButton; // behind the compared name
    CQOToolTip m_buttonTip;
    // In window coordinates; empty while there is no second title.
    CRect m_switchPlace;
    CDRMarkSet m_mainMarks { *this };
    CDRMarkSet m_comparedMarks { *this };

    DECLARE_MESSAGE_MAP()
};
