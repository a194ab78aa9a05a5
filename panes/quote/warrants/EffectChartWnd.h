#pragma once

#include "panes/quote/warrants/EffectChart.h"
#include "ui/ZuvaroTabCtrl.h"

class CColorSet;

// What happens to the warrant whose name below its bar the user points at.
class IEffectChartOwner {
public:
    virtual void OnChartTabChanged(int tab) = 0;
    virtual void OnWarrantClicked(const CString& symbol) = 0;
    virtual void OnWarrantDoubleClicked(const CString& symbol) = 0;
    virtual void OnWarrantMenu(const CString& symbol, CPoint onScreen) = 0;

protected:
    ~IEffectChartOwner() = default;
};

// The chart below the warrants of a stock: what each gains over the prices of the stock, or at the assumed one.
class CEffectChartWnd : public CWnd {
public:
    enum Tab { RelativeGain, GainAtBase };

    explicit CEffectChartWnd(IEffectChartOwner& owner);
    ~CEffectChartWnd() override;

    BOOL Create(CWnd* parent, UINT id);
    void SetTab(int tab);
    void ApplyLooks(const CColorSet& colors, CFont& font);

    void SetCurves(std::vector<EffectCurve> curves);
    void UpdateCurve(const EffectCurve& curve); // of the same symbol
    void SetHighlight(const CString& symbol);

protected:
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave() { SetHotName(-1); }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);
    void OnTabSelected();
    DECLARE_MESSAGE_MAP()

private:
    void Draw(CDC& dc);
    int FindName(CPoint point) const; // -1 none
    void SetHotName(int name);
    CString GetSymbolAt(CPoint point) const;
    CString GetTip(const CEffectChartModel::Mark& mark) const;

    IEffectChartOwner& m_owner;
    CZuvaroTabCtrl m_tabs;
    CEffectChartModel m_chart;
    std::vector<EffectCurve> m_curves;
    CString m_highlighted;
    int m_hotName = -1;
    CFont m_font;
};
