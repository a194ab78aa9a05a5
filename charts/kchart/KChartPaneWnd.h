#pragma once

#include "charts/engine/ChartPaneWnd.h"
#include "charts/kchart/InspectWnd.h"
#include "libs/controls/FlatScrollbar.h"

#include <functional>

class CKChartMenu;
class CKChartModeData;
class CTABaseWnd;

// The pane of technical analysis: one symbol in a chart window of the chosen kind, with its scroll bars and the
// inspector's values at the left.
class CKChartPaneWnd : public CChartPaneWnd {
public:
    DECLARE_DYNCREATE(CKChartPaneWnd)

    CKChartPaneWnd();
    ~CKChartPaneWnd() override;

    static bool HasFunctionKeys(); // the user's keyboard scheme
    static bool HasChartType(int type); // the program has its window

    CKChartModeData* GetKChartModeData() const;
    CTABaseWnd* GetChartWnd() const { return m_chart.get(); } // null until it is first shown
    CInspectWnd* GetInspectWnd() { return &m_inspector; }
    CStockKey* GetStockKey() const { return m_key.get(); } // null for an unknown symbol
    int GetShownFrequency() const { return m_frequency; }

    void Edit(const std::function<void(CKChartModeData&)>& change); // on a copy, which is then applied
    bool OffersFrequency(int frequency) const;
    void SetFrequency(int frequency);
    void OnChartDblClick(const CStockAttr& symbol);
    void OpenTrendPage(const CStockAttr& symbol); // where the page has other cells

    // For the chart: SB_HORZ or SB_VERT, positions from 0.
    void SetScrollRange(int bar, int lastPosition, int page, int position);
    SCROLLINFO GetScrollInfo(int bar) const;

    // ---- CPaneWnd
    void Initialize() override;
    void Activate(bool isShown) override;
    void OnViewVisible(bool isVisible) override;
    void Refresh() override;
    int OnRwDataNotify(const DataNotify& notify) override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    bool HandleKeyText(const CString& text) override;
    int ExecuteKBCommand(int command) override;
    CWnd* GetToolTarget() override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handler) override;

private:
    CModeData* GetSettings() const override;
    CToolPaneBase* GetChart() override;
    Rotation GetRotation() const override;
    void RotateSymbol() override { StepSymbol(true); }
    void ShowSettings(const CModeData& before, bool hasOtherSymbol) override; // does the least that they ask for

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT, int, int) { Layout(); }
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    LRESULT OnListChanged(WPARAM list, LPARAM sortText);
    LRESULT OnShowTool(WPARAM tool, LPARAM isShown);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnPageOpened(WPARAM, LPARAM);
    LRESULT OnLayoutRequest(WPARAM, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);

    void LoadSymbol();
    void LoadChart();
    bool ProvideChartWnd(); // true: it is a new one
    void DestroyChartWnd();
    void CatchUp();
    void Layout();
    bool IsInspectorShown() const;
    bool IsOverSplitter(CPoint point) const;
    bool HandleKey(const MSG& message);

    std::unique_ptr<CStockKey> m_key;
    int m_frequency = 0;
    std::unique_ptr<CTABaseWnd> m_chart;
    std::unique_ptr<CKChartMenu> m_menu;
    CInspectWnd m_inspector;
    CFlatScrollbar m_horizontalBar;
    CFlatScrollbar m_verticalBar;
    bool m_isInspecting = false;
    bool m_isViewVisible = true;
    int m_wheelRest = 0;

    DECLARE_MESSAGE_MAP()
};
