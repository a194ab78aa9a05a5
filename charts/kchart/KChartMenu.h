#pragma once

#include "platform/afx.h"

class CKChartModeData;
class CKChartPaneWnd;
class CMenu;
class CStockKey;

// The menus of a K-line pane, and its commands wherever they come from. The pane has its chart and settings by then.
class CKChartMenu : public CCmdTarget {
public:
    explicit CKChartMenu(CKChartPaneWnd& pane)
        : m_pane(pane)
    {
    }

    void Show(CPoint screen); // the pane, and this with it, may have ended afterwards

private:
    CKChartModeData& Settings() const;
    std::unique_ptr<CMenu> BuildSymbolMenu(CStockKey& symbol);
    void FillChartMenu(CMenu& menu) const;
    void ApplyStyleSet(const CKChartModeData& set);

    void OnFrequency(UINT id);
    void OnUpdateFrequency(CCmdUI* command);
    void OnChartType(UINT id);
    void OnUpdateChartType(CCmdUI* command);
    void OnSwitch(UINT id);
    void OnUpdateSwitch(CCmdUI* command);
    void OnLogScale();
    void OnUpdateLogScale(CCmdUI* command);
    void OnExDates();
    void OnUpdateExDates(CCmdUI* command);
    void OnIndicator(UINT id);
    void OnUpdateIndicator(CCmdUI* command);
    void OnAreaCommand(UINT id);
    void OnUpdateAreaCommand(CCmdUI* command);
    void OnZoom(UINT id);
    void OnFontSize(UINT id);
    void OnStepSymbol(UINT id);
    void OnUpdateStepSymbol(CCmdUI* command);
    void OnPickSymbol(UINT id);
    void OnAddToList();
    void OnSettings();
    void OnUpdateSettings(CCmdUI* command);
    void OnMarkedStyleSet(UINT id);
    void OnChooseStyleSet();
    void OnSaveStyleSet();
    void OnManageStyleSets();

    CKChartPaneWnd& m_pane;
    CString m_menuSymbol; // that the open menu is about

    DECLARE_MESSAGE_MAP()
};
