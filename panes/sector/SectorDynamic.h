#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "panes/sector/ScatterPlot.h"
#include "panes/sector/SectorSidePart.h"
#include "ui/ZuvaroTabCtrl.h"

class CColorSet;
class CSectorModeData;
class CSectorPaneWnd;

// The scatter chart of a sector pane: a bubble for each part of the selected industry, or for each industry of the
// market, by share of the turnover and change. The one that the user clicks shows its way through the day.
class CSectorDynamic : public CWnd, public SectorSidePart {
public:
    DECLARE_DYNCREATE(CSectorDynamic)

    CSectorDynamic() = default;
    ~CSectorDynamic() override;

    CWnd& GetWindow() override { return *this; }
    BOOL CreatePart(CWnd* pane, UINT id) override;
    void Start() override;
    void OnPaneActivate(bool isShown) override;
    void OnSettingsChanged() override { }
    void OnFontChange() override;
    void OnColorChange() override;
    void OnMarketChanged() override { ReloadItems(); }
    void OnSourceChanged() override;
    void ReloadData() override;
    void OnDataNotify(const DataNotify& notify) override;
    void SelectSymbol(const CString&) override { }
    CStockKey* GetSelectedKey() override { return m_pool.GetPoolStockKey(m_selected); }
    void PaintTo(CDC& dc, int scale) override;

protected:
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnTimer(UINT_PTR id);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnTabSelected();
    void OnTabRotation();
    DECLARE_MESSAGE_MAP()

private:
    enum View { MemberShare, MemberDifference, MarketShare, MarketDifference, ViewCount };

    struct Drawn {
        const SectorBubble* bubble;
        CRect rect;
    };

    CSectorModeData& Settings() const;
    int GetView() const;
    bool IsDifference() const;
    bool ShowsMembers() const;
    void FillTabs();

    // Data
    std::vector<CString> FindItems() const;
    void ReloadItems();
    void ClearSelection();
    std::vector<CStockKey*> GetMarketsOf(CStockKey& key) const;
    double GetMarketTurnover(CStockKey& key) const; // 0 while a market has none
    std::optional<SectorBubble> ReadBubble(CStockKey& key) const;
    void ReadBubbles();
    std::vector<TurnoverMinute> ReadMinutes(CStockKey& key, CStockKey& market) const;
    void ReadTrail();
    void InvalidateData();

    // Drawing
    void Draw(CDC& dc);
    void DrawGrid(CDC& dc, const ScatterPlot& plot, const CColorSet& colors) const;
    void DrawBubbles(CDC& dc, const ScatterPlot& plot, const CColorSet& colors);
    void DrawAxisLabels(CDC& dc, const ScatterPlot& plot, const CColorSet& colors) const;
    void DrawTrail(CDC& dc, const ScatterPlot& plot) const;
    const Drawn* FindBubble(CPoint point) const; // null for none
    CString GetValueName() const;

    CSectorPaneWnd* m_pane = nullptr;
    CZuvaroTabCtrl m_tabs;
    CStockkeyPoolMgr m_pool;
    unsigned long m_quoteList = 0;
    std::vector<CString> m_items;
    std::vector<SectorBubble> m_bubbles; // the largest first
    bool m_isStale = true; // quotes have changed since m_bubbles were read
    std::vector<Drawn> m_drawn;
    CString m_selected;
    std::vector<TrailPoint> m_trail;
    int m_trailMinute = -1; // of the market, when it was read
};
