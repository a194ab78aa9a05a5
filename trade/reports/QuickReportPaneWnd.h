/*
 * Declares a pane window that owns a single child window through m_view and can be created at run
 * time through its runtime class. Control enters in two ways: the pane framework calls the public
 * overrides, while window messages and commands reach the private handlers through the message
 * map. The child is held as a plain CWnd, so whatever is particular to a view needs a message or a
 * cast.
 */
#pragma once

#include "pages/pane/PaneWnd.h"
#include "trade/reports/QuickReportModeData.h"

// The trade query pane. It shows the one view that its layout names, and hands messages between that and the page.
class CQuickReportPaneWnd : public CPaneWnd {
public:
    DECLARE_DYNCREATE(CQuickReportPaneWnd)

    CQuickReportModeData* GetSettings() const;
    // Null until a view has been made. The pane keeps ownership, so callers mustn't delete the
    // window or hold the pointer beyond its life in m_view.
    CWnd* GetActiveViewWnd() const { return m_view.get(); }

    void Initialize() override;
    void Activate(bool isShown) override;
    void OnOptionChanged(int option) override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    CString GetDefaultTitle(bool withSymbol) override;
    bool IsPaneHotKey(const MSG*) override { return false; }

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL PreTranslateMessage(MSG* message) override;

private:
    TradePlace GetPlace() const;
    void RebuildView();
    LRESULT TellView(UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
    LRESULT TellFrame(int action, LPARAM payload);
    void AddOrderEntryItems(CMenu& menu);

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnContextMenu(CWnd* window, CPoint point);
    void OnSettings();
    void OnSyncType(UINT id);
    void OnUpdateSyncType(CCmdUI* command);
    void OnSafetySettings();
    LRESULT OnColorsChanged(WPARAM wParam, LPARAM lParam);
    LRESULT OnReload(WPARAM, LPARAM);
    LRESULT OnSetSymbol(WPARAM wParam, LPARAM lParam);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnDealTypeChanged(WPARAM type, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    DECLARE_MESSAGE_MAP()

    std::unique_ptr<CWnd> m_view;
};

// From order entry to its pane; wParam is a TradeBarType.
constexpr UINT WM_MINITRADE_DEALTYPE = WM_USER + 0x1e2;
