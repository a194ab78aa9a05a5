#pragma once

#include "charts/special/performance/EffectModeData.h"
#include "libs/controls/ToolTip.h"
#include "ui/AlertMarks.h"

class BarSeries;
class CColorSet;
class CFontRef;
class CStockKey;

// What the header tells of the main symbol's newest bar. Prices are in the symbol's integers; 0 is none.
struct BarSummary {
    int date = 0;
    int close = 0;
    int reference = 0; // what its change is counted from

    static BarSummary Of(const BarSeries& bars);
    std::optional<int> GetChange() const;
    std::optional<double> GetChangeRatio() const; // percent
};

// The line above a comparison: its main symbol with the newest prices and volumes. What finds no room is left out with
// all that follows.
class CEffectHeader {
public:
    explicit CEffectHeader(CWnd& pane)
        : m_pane(pane)
    {
    }

    bool Create() { return m_toolTip.Create(&m_pane, 0); }
    void OnDestroy() { m_alerts.Remove(); }

    static int GetHeight(const CEffectModeData& settings);
    void SetPlace(const CRect& place); // empty: it isn't shown
    void Draw(CDC& dc, const CEffectModeData& settings, CStockKey* key, const BarSeries& bars);

    bool IsOverSymbol(CPoint point) const { return m_titleRect.PtInRect(point); }
    CPoint GetMenuPlace() const { return { m_titleRect.left, m_titleRect.bottom }; }
    void OnMouseMove(CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(CPoint point) const { m_alerts.OnMouse(point, true); }

private:
    void SetHover(bool isOverSymbol);
    int DrawTitle(CDC& dc, const CEffectModeData& settings, const CColorSet& colors, CStockKey& key);

    CWnd& m_pane;
    CQOToolTip m_toolTip;
    AlertMarks m_alerts { m_pane, m_toolTip };
    CRect m_place;
    CRect m_titleRect;
    CRect m_badgeRect;
    CString m_badgeTip;
    bool m_isHovered = false;
};
