#pragma once

#include "panes/sector/SectorBars.h"

class CColorSet;
class CSectorModeData;
class CSectorPaneWnd;

// One bar for each industry of a sector pane, with the value axis on the left and the names below.
class CSectorChart : public CWnd {
public:
    DECLARE_DYNAMIC(CSectorChart)

    explicit CSectorChart(CSectorPaneWnd& pane);
    ~CSectorChart() override;

    BOOL Create(CWnd* parent, UINT id);
    void InvalidateBar(int position); // everything, when the value axis has to follow
    void PaintTo(CDC& dc);

    CRect GetLabelRect(int position) const; // as last drawn; empty for a name that wasn't
    std::optional<int> FindBar(CPoint point) const; // over its whole height
    std::optional<int> FindLabel(CPoint point) const;

protected:
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
    void OnPaint();
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    struct Item {
        CRect slot; // the height of the plot
        CRect label;
    };

    SectorScale MakeScale() const;
    std::vector<double> GetValues() const;
    bool IsShare() const;
    void Draw(CDC& dc);
    void DrawTitle(CDC& dc, const CRect& plot, int width) const;
    void DrawAxis(CDC& dc, const CRect& plot) const;
    void DrawBar(CDC& dc, const CRect& plot, const CRect& slot, double value) const;
    void DrawLabel(CDC& dc, int position, const CString& text) const;
    CString FormatTick(double value) const;
    CString GetTipText(int position) const;
    void SetHotLabel(int position);

    CSectorPaneWnd& m_pane;
    SectorScale m_scale;
    std::vector<Item> m_items; // by position
    int m_hotLabel = -1;
};
