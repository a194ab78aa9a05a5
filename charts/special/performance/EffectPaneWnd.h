/*
 * Joins the data of a comparison with the windows that show it. The pane owns the one Comparison,
 * which the chart reads by reference, and the header and the menu reach it through the pane. The
 * overrides answer the page and the base class, while the message handlers serve the window
 * itself. Both end in the same few private methods that load, show the range and lay out.
 */
#pragma once

#include "charts/engine/ChartPaneWnd.h"
#include "charts/special/performance/EffectCompareWnd.h"
#include "charts/special/performance/EffectHeader.h"
#include "ui/PFTimeWnd.h"

#include <functional>

class CEffectMenu;

// The pane that compares how symbols have done: the main symbol's quote, the chart, and the range of dates below.
class CEffectPaneWnd : public CChartPaneWnd {
public:
    // Lets MFC create the pane from its class name, for which the constructor must take no
    // arguments.
    DECLARE_DYNCREATE(CEffectPaneWnd)

    CEffectPaneWnd();
    ~CEffectPaneWnd() override;

    CEffectModeData* GetEffectModeData() const;
    CStockKey* GetStockKey() const { return m_data.GetMainKey(); } // null for an unknown symbol
    const Comparison& GetComparison() const { return m_data; }
    // Not const, so callers can work the chart's tools directly.
    CEffectCompareWnd& GetCompareWnd() { return m_chart; }

    void Edit(const std::function<void(CEffectModeData&)>& change); // on a copy, which is then applied

    // ---- CPaneWnd
    void Initialize() override;
    void Activate(bool isShown) override;
    void Refresh() override;
    int OnRwDataNotify(const DataNotify& notify) override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    CWnd* GetToolTarget() override { return &m_chart; }
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handler) override;

private:
    // Gives the base class the same settings, or null, without its knowing their type.
    CModeData* GetSettings() const override { return GetEffectModeData(); }
    CToolPaneBase* GetChart() override { return &m_chart; }
    Rotation GetRotation() const override;
    void RotateSymbol() override { StepSymbol(true, false); }
    void ShowSettings(const CModeData& before, bool hasOtherSymbol) override;

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    // Layout returns at once while the settings or the chart's window are missing, so an early
    // size message does no harm.
    void OnSize(UINT, int, int) { Layout(); }
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave() { m_header.OnMouseLeave(); }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);
    void OnKillFocus(CWnd* next);
    LRESULT OnListChanged(WPARAM list, LPARAM sortText);
    LRESULT OnShowTool(WPARAM tool, LPARAM isShown);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnDoublesRemoved(WPARAM, LPARAM);

    // The whole way uses Reload in place of Load, for data that may have been missed while the
    // pane was hidden.
    void LoadData(bool isWhole = false);
    void ShowRange();
    void Layout();

    // Must stay before m_chart: members are built in this order and destroyed in reverse, so the
    // chart's reference is valid for its whole life.
    Comparison m_data;
    CEffectCompareWnd m_chart { m_data };
    CEffectHeader m_header { *this };
    CPFTimeWnd m_rangeBar;
    std::unique_ptr<CEffectMenu> m_menu;

    DECLARE_MESSAGE_MAP()
};
