#pragma once

#include "charts/special/performance/EffectCompareWnd.h"
#include "charts/special/performance/EffectHeader.h"
#include "pages/pane/PaneWnd.h"
#include "ui/PFTimeWnd.h"

#include <functional>

class CEffectMenu;

// The pane that compares how symbols have done: the main symbol's quote, the chart, and the range of dates below.
class CEffectPaneWnd : public CPaneWnd {
public:
    DECLARE_DYNCREATE(CEffectPaneWnd)

    CEffectPaneWnd();
    ~CEffectPaneWnd() override;

    CEffectModeData* GetEffectModeData() const;
    CStockKey* GetStockKey() const { return m_data.GetMainKey(); } // null for an unknown symbol
    const Comparison& GetComparison() const { return m_data; }
    CEffectCompareWnd& GetCompareWnd() { return m_chart; }

    void Edit(const std::function<void(CEffectModeData&)>& change); // on a copy, which is then applied
    void StepSymbol(bool isForward, bool follows); // through its list; `follows`: the page goes along

    // ---- CPaneWnd
    void Initialize() override;
    void Activate(bool isShown) override;
    void Refresh() override;
    int OnRwDataNotify(const DataNotify& notify) override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    void OnModeDataChanged(CModeData* edited) override;
    CString GetDefaultTitle(bool withSymbol) override;
    bool GetSymbolID(CString& symbol) override;
    CStockList* GetListHolder() override;
    CWnd* GetToolTarget() override { return &m_chart; }
    int CancelTool(int key) override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handler) override;

private:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT, int, int) { Layout(); }
    void OnTimer(UINT_PTR id);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave() { m_header.OnMouseLeave(); }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);
    void OnKillFocus(CWnd* next);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnForceSymbol(WPARAM parameter, LPARAM);
    LRESULT OnListChanged(WPARAM list, LPARAM sortText);
    LRESULT OnShowTool(WPARAM tool, LPARAM isShown);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnDoublesRemoved(WPARAM, LPARAM);

    void TakeSettings(const CEffectModeData& edited);
    void LoadData(bool isWhole = false);
    void ReleaseList();
    void ShowRange();
    void StartRotation();
    void Layout();

    Comparison m_data;
    CEffectCompareWnd m_chart { m_data };
    CEffectHeader m_header { *this };
    CPFTimeWnd m_rangeBar;
    std::unique_ptr<CEffectMenu> m_menu;
    CStockList* m_list = nullptr; // made when it is first needed

    DECLARE_MESSAGE_MAP()
};
