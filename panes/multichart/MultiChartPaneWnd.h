/*
 * Declares a pane that leaves most of its work to one embedded grid of charts. List access, symbol
 * lookup, the tool target and the put-off showing are plain forwards to that grid, while keys,
 * wheel, symbol and list messages come in through private handlers of the message map. What the
 * pane shows is governed by its CMultiChartModeData, and changed settings arrive through
 * OnModeDataChanged.
 */
#pragma once

#include "pages/pane/PaneWnd.h"
#include "panes/multichart/MultiChartBase.h"

class CMultiChartModeData;

// The pane that compares the symbols of a list by small charts side by side.
class CMultiChartPaneWnd : public CPaneWnd {
public:
    DECLARE_DYNCREATE(CMultiChartPaneWnd)

    CMultiChartModeData* GetMultiChartModeData() const;
    CMultiChartBase& GetGrid() { return m_grid; }

    // ---- CPaneWnd
    void Initialize() override;
    void Activate(bool isShown) override;
    void Refresh() override;
    int OnRwDataNotify(const DataNotify& notify) override;
    void ShowPutOff() override { m_grid.ShowCharts(); }
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    void OnModeDataChanged(CModeData* edited) override;
    CString GetDefaultTitle(bool withSymbol) override;
    CStockList* GetListHolder() override { return m_grid.GetList(); }
    bool MatchesSymbol(const CString& symbol) override { return m_grid.Contains(symbol); }
    // The address of a member, so it is never null and lives exactly as long as the pane.
    CWnd* GetToolTarget() override { return &m_grid; }

private:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnContextMenu(CWnd* window, CPoint screen);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnForceSymbol(WPARAM parameter, LPARAM);
    LRESULT OnListChanged(WPARAM list, LPARAM sortText);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    void OnFontSize(UINT id);
    void OnUpdateFontSize(CCmdUI* command);
    void OnSettings();
    void OnAddToList();

    // The caller owns the menu. The key is passed by reference, so the call may change it.
    std::unique_ptr<CMenu> BuildSymbolMenu(CStockKey& symbol);
    void TakeSettings(const CMultiChartModeData& edited);

    CMultiChartBase m_grid;
    CString m_menuSymbol; // the one whose menu was opened last

    DECLARE_MESSAGE_MAP()
};
