#pragma once

#include "trade/strategy/AnaList.h"
#include "trade/strategy/AnalysisGraphicTipWindow.h"
#include "trade/strategy/CurvePlot.h"

// The curves of an analysis over the prices of the index, with a cross-hair that follows the mouse.
class CAnalysisGraphic : public CWnd {
public:
    static constexpr int AllCurves = 0, OnlyWhole = 1, FirstLeg = 2; // a choice of curves

    explicit CAnalysisGraphic(const CAnaList& data)
        : m_data(data)
    {
    }

    BOOL CreateGraph(CWnd* parent);
    void Show(CurveValue kind, int curves); // what the data says now

private:
    CurvePlot MakePlot(CDC& dc) const;
    std::vector<int> GetShownCurves() const; // in the order in which they are drawn
    void Paint(CDC& dc, const CRect& client);
    void DrawValueAxis(CDC& dc, const CurvePlot& plot) const;
    void DrawPriceAxis(CDC& dc, const CurvePlot& plot) const;
    void DrawCurve(CDC& dc, const CurvePlot& plot, int curve) const;
    void DrawCross(CDC& dc, const CurvePlot& plot) const;
    CString FormatValue(double value) const;
    void TrackCursor(CPoint point);
    void ShowTip(const CurvePlot& plot);

    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSize(UINT, int, int) { Invalidate(); }
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonDown(UINT, CPoint) { SetFocus(); }
    void OnMouseLeave();
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    UINT OnGetDlgCode() { return DLGC_WANTARROWS; }

    const CAnaList& m_data;
    CAnalysisGraphicTipWindow m_tip;
    CurveValue m_kind = CurveProfit;
    int m_curves = AllCurves;
    CurvePlot m_plot; // as painted last
    CPoint m_cursor;
    bool m_hasCursor = false;

    DECLARE_MESSAGE_MAP()
};
