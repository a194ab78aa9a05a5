/*
 * Declares the pane window for one leading indicator, which keeps between paints what its methods
 * share: a pool of stock keys, the records of the day and of the running minute, and two charts.
 * The charts are optional, so whatever asks them for hits has to check first that they exist.
 * Loading, painting and tooltips enter through overrides of the base class.
 */
#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "pages/pane/DrawnPaneWnd.h"
#include "panes/adv/LeadingChart.h"

class CAdvModeData;

// One leading indicator of a market: the running minute beside the day since the open, with the newest values above.
class CAdvPaneWnd : public CDrawnPaneWnd {
public:
    DECLARE_DYNCREATE(CAdvPaneWnd)

    void Draw(CDC* dc) override;
    CString GetDefaultTitle(bool withSymbol) override;

protected:
    UINT GetMenuId() const override;
    std::unique_ptr<CModePropertySheet> CreateSettingsSheet() override;
    int GetShowTitle() const override;
    void SetShowTitle(int isShown) override;
    void LoadData() override;
    void ReleaseData() override;
    void ReloadData() override;
    int OnRwDataNotify(const DataNotify& notify) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

private:
    CAdvModeData* GetSettings() const;
    const LeadingIndicator& GetIndicator() const;
    CStockKey* GetIndexKey() const { return m_pool.GetPoolStockKey(GetIndicator().index); }
    CStockKey* GetSampleKey() const;
    bool IsClosed() const;
    void ReadDay();
    void ReadMinute();
    LeadingRecord GetNewest() const;

    void PlaceCharts(const CRect& area, const CAdvModeData& settings);
    void DrawTitle(CDC& dc, const CColorSet& colors, const CRect& row);
    std::optional<std::pair<const LeadingChart*, std::vector<LeadingChart::Hit>>> FindHits(CPoint point) const;
    CString GetTip(CPoint point) const;
    BOOL OnToolTipText(UINT id, NMHDR* header, LRESULT* result);

    CStockkeyPoolMgr m_pool;
    std::vector<LeadingRecord> m_day; // since the open
    std::vector<LeadingRecord> m_minute;
    // A LeadingChart views its records through a span and copies nothing, so the vector a chart
    // was built on must stay unchanged until that chart is drawn.
    std::optional<LeadingChart> m_dayChart, m_minuteChart; // as last painted
    CString m_tipText;

    DECLARE_MESSAGE_MAP()
};
