#pragma once

#include "charts/kchart/InspectWnd.h"
#include "libs/qoUI/FlatScrollbar.h"
#include "pages/pane/PaneWnd.h"

#include <functional>

class CKChartMenu;
class CKChartModeData;
class CTABaseWnd;

// The pane of technical analysis: one symbol in a chart window of the chosen kind, with its scroll bars and the
// inspector's values at the left.
class CKChartPaneWnd : public CPaneWnd {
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

    // Does the least that the difference asks for. `edited` is never the pane's own object.
    void ApplyKChartSettings(const CKChartModeData& edited);
    void Edit(const std::function<void(CKChartModeData&)>& change); // on a copy, which is then applied
    bool OffersFrequency(int frequency) const;
    void SetFrequency(int frequency);
    void StepSymbol(bool isForward); // through its list
    void OnChartDblClick();
    void OpenTrendPage(const CStockKey& symbol); // where the page has other cells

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
    void OnModeDataChanged(CModeData* edited) override;
    CString GetDefaultTitle(bool withSymbol) override;
    bool GetSymbolID(CString& symbol) override;
    CStockList* GetListHolder() override;
    bool HandleKeyText(const CString& text) override;
    int ExecuteKBCommand(int command) override;
    CWnd* GetToolTarget() override;
    int CancelTool(int key) override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handler) override;

private:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT, int, int) { Layout(); }
    void OnTimer(UINT_PTR id);
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnForceSymbol(WPARAM parameter, LPARAM);
    LRESULT OnListChanged(WPARAM list, LPARAM sortText);
    LRESULT OnShowTool(WPARAM tool, LPARAM isShown);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnPageOpened(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnLayoutRequest(WPARAM, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);

    void TakeSettings(const CKChartModeData& edited);
    void LoadSymbol();
    void LoadChart();
    bool ProvideChartWnd(); // true: it is a new one
    void DestroyChartWnd();
    void ReleaseList();
    void CatchUp();
    void StartRotation();
    void Layout();
    bool IsInspectorShown() const;
    bool IsOverSplitter(CPoint point) const;
    bool HandleKey(const MSG& message);

    std::unique_ptr<CStockKey> m_key;
    CStockList* m_list = nullptr; // made when it is first needed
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
