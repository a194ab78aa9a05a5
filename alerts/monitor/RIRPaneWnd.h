#pragma once

#include "alerts/monitor/AlertPanel.h"
#include "alerts/monitor/MonitorColumns.h"
#include "alerts/monitor/MonitorSymbolMenu.h"
#include "alerts/monitor/MonitorView.h"
#include "pages/pane/HeldPaneWnd.h"
#include "services/SharedSymbolList.h"

#include <map>

class RIRModeData;

// The real-time monitor: the trades of a symbol list, or the user's alerts.
class RIRPaneWnd : public CHeldPaneWnd {
public:
    DECLARE_DYNCREATE(RIRPaneWnd)

    RIRPaneWnd();
    ~RIRPaneWnd() override;

    void Activate(bool isShown) override;
    void Refresh() override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    CString GetDefaultTitle(bool withSymbol) override;

    // ---- For its views
    RIRModeData* GetSettings() const; // null outside of a page
    const std::vector<MonitorColumn>& GetColumns() const { return m_columns; }
    int GetColumnParam(int column) const; // its code; INT_MIN: there is no such column
    int GetColumnField(int column) const;
    CSharedSymbolList* GetSymbolList() const { return m_symbols.get(); } // null where none limits the alerts
    void RecalcLayout(); // rows, columns or the size have changed
    void ResetRowScroll(); // the first row is the newest again
    void MarkChanged(); // settings that a view has written
    CString GetListName() const;
    void ShowSymbolMenu(const CString& symbol, CPoint screen);
    void FollowSymbol(const CString& symbol, bool opens); // the panes that follow this one, or a page of its own

protected:
    UINT GetMenuId() const override;
    void ExtendMenu(CMenu& menu) override;
    std::unique_ptr<CModePropertySheet> CreateSettingsSheet() override;
    int GetShowTitle() const override;
    void SetShowTitle(int isShown) override;
    void HoldView(bool isHeld) override;
    void LoadData() override;
    void ReleaseData() override;
    void ReloadData() override { LoadData(); }

    int OnRwDataNotify(const DataNotify& notify) override;
    void OnExchangeChanged(int exchange) override;

private:
    bool CanShowTrades() const;
    bool FitFont(); // true: another is shown now
    void SetColumns(std::vector<MonitorColumn> columns); // each keeps its width
    std::unique_ptr<IWVRTMonitortUI> CreateView() const;
    void LoadSymbols();
    void KeepTrades(std::vector<MatchGridItem> trades);
    void Subscribe(bool isOn); // to the trades of the list
    void ReloadWhenShown();
    bool EndsChangeOfSymbols(const DataNotify& notify); // of the list
    CRect GetTitleRect() const; // empty without a title

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    LRESULT OnListChanged(WPARAM list, LPARAM);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnTradeAction(WPARAM action, LPARAM);
    LRESULT OnAlertsReset(WPARAM, LPARAM);
    void OnTableCount(UINT id);
    void OnUpdateTableCount(CCmdUI* command);
    void OnSpeed(UINT id);
    void OnUpdateSpeed(CCmdUI* command);
    void OnUpdateShowTitle(CCmdUI* command);
    void OnAddSymbol();
    void OnAddShownSymbols();
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnShiftColumns(UINT command);
    void OnOrder(UINT command);
    void OnTabChange();
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);

    std::vector<MonitorColumn> m_columns;
    // The view reads the symbols on the service's thread, so it ends before them.
    std::unique_ptr<CSharedSymbolList> m_symbols;
    std::unique_ptr<IWVRTMonitortUI> m_view;
    AlertPanel m_alertPanel { *this };

    CString m_subscribedSymbols;
    std::map<int, CString> m_changedSymbols; // by exchange, while it changes
    MonitorSymbolMenu m_symbolMenu { *this };

    DECLARE_MESSAGE_MAP()
};
