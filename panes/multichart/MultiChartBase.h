#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "pages/pane/ToolPaneBase.h"
#include "panes/multichart/MChartData.h"
#include "platform/win/seen.h"
#include "services/StockList.h"
#include "ui/AlertMarks.h"
#include "ui/table/RowScrollBar.h"
#include "ui/table/RowView.h"

class CMultiChartModeData;

// The grid of charts that fills a multi-chart pane, one for each symbol of its list. It pages through the list, and
// holds only the symbols that it shows.
class CMultiChartBase : public CToolPaneBase {
public:
    DECLARE_DYNAMIC(CMultiChartBase)

    enum class From { Start, SameSymbol };
    void ShowList(From place); // reads it anew
    void ShowCharts(); // after a change of their settings
    void Clear(); // hidden: it holds nothing
    void ReloadData(); // from the service
    bool OnDataNotify(const DataNotify& notify); // whether it concerned a chart
    void OnColorsChanged();
    void UpdateCycleTimer();

    CStockList* GetList() const { return m_list.get(); }
    bool Contains(const CString& symbol) const;
    void ShowSymbol(const CString& symbol); // turns to its page
    // The symbol whose title is under the mouse, and where its menu opens; null for none.
    CStockKey* GetHoveredSymbol(CPoint& menuPlace) const;

    bool ScrollByKey(UINT key);
    void ToggleCycling();
    void DrawTo(CDC& dc); // all of it, for paper and pictures

    // ---- IChartGeometry: an area is a chart, a bar one of its trades
    UINT GetToolPaneKind() const override { return PaneKindMultiChart; }
    int GetAreaCount() const override { return static_cast<int>(m_charts.size()); }
    std::optional<AreaInfo> GetAreaInfo(int area) const override;
    std::optional<LogicPoint> PixelToLogic(int area, CPoint point) const override;
    CString GetSymbolInfoText(int area, const LogicPoint& point) const override;

private:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void OnTimer(UINT_PTR id);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

    CMultiChartModeData* GetModeData() const;
    MChartLook GetLook() const;
    bool Scroll(int code, int thumb, bool wraps);
    void ScrollByUser(int code, int thumb, bool wraps);
    bool IsHorizontal() const;
    CRect LayOutScrollBar();
    void FitFont(CMultiChartModeData& settings) const;
    void RecalcLayout();
    void LayOutCharts(const MChartLook& look);
    void ShowChanges(const std::vector<CRect>& dirty, bool needsLayout);
    int CalcScale() const;
    TitleRoom CalcTitleRoom(const MChartLook& look) const;
    void Draw(CDC& dc, const CRect& clip);
    int HitTestName(CPoint point) const;
    int FindMeant(int chart) const; // the one that the user had seen there; -1: it has gone
    void SetHovered(int chart);
    CPoint GetOrigin(const CWnd& child) const;

    std::unique_ptr<CStockList> m_list;
    RowView m_view;
    std::vector<CMChartData> m_charts; // of the page in sight
    std::unique_ptr<CStockKey> m_mark;
    MChartGrid m_grid;
    int m_scaleTop = 0;
    TitleRoom m_titleRoom = TitleRoom::All;
    int m_hovered = -1;
    SeenValue<std::vector<CString>> m_symbols; // of the charts, which a ranking moves
    CString m_pressedSymbol; // a double click is for it alone

    CRowScrollBar m_verticalBar, m_horizontalBar;
    CQOTwoStateBtn m_cycleButton;
    CQOToolTip m_toolTip;
    AlertMarks m_alerts { *this, m_toolTip };

    DECLARE_MESSAGE_MAP()
};
