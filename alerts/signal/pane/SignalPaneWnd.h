#pragma once

#include "alerts/signal/pane/MarqSignal.h"
#include "alerts/signal/pane/SignalModeData.h"
#include "alerts/signal/pane/SignalScrollGrid.h"
#include "alerts/signal/pane/SignalSideStrip.h"
#include "alerts/signal/pane/SignalTab.h"
#include "alerts/signal/SignalUIDataManager.h"
#include "pages/pane/HeldPaneWnd.h"

#include <atomic>
#include <map>

// Brings the news of the signals to the pane's own thread: one message, however many have come until it is read. It may
// outlive the pane.
class CSigalUIEventAdapter : public ISignalUI {
public:
    explicit CSigalUIEventAdapter(HWND pane)
        : m_pane(pane)
    {
    }

    void DoSunrise() override { Notify(); }
    void OnHistoryLoaded(const CString&) override { Notify(); }
    void OnNewSignals() override { Notify(); }
    void OnReload() override { Notify(); }
    void OnRead() { m_isPending = false; } // before the pane reads the lists

private:
    void Notify();

    HWND m_pane;
    std::atomic<bool> m_isPending = false;
};

// Stocks that have just met one of the conditions that the user chose, as a table or a ticker.
class CSignalPaneWnd : public CHeldPaneWnd {
public:
    DECLARE_DYNCREATE(CSignalPaneWnd)

    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    void Refresh() override;
    void OnOptionChanged(int isLive) override;
    void OnSplitterTracking(bool isTracking) override;
    bool CanEditSettings(bool hasModeData) override;
    bool IsPaneHotKey(const MSG* message) override;

    // ---- For its table and its ticker
    CSignalModeData* GetSettings() const; // null outside of a page
    std::size_t GetTab() const; // of the settings' columns
    bool IsCombinedTab() const; // it shows the signals of several alerts
    int GetColorOfAlert(const CString& alertId);
    void FollowSymbol(const CString& symbol, bool opens); // the panes that follow this one, or a page of its own
    void ShowSignalSymbolMenu(const CString& symbol, CPoint screen);

protected:
    UINT GetMenuId() const override;
    std::unique_ptr<CModePropertySheet> CreateSettingsSheet() override;
    // The title names the shown alert, so it has no switch.
    int GetShowTitle() const override { return TRUE; }
    void SetShowTitle(int) override { }
    void HoldView(bool isHeld) override;
    void LoadData() override;
    void ReleaseData() override;
    void ReloadData() override { m_data.Reload(); }
    void OnExchangeChanged(int exchange) override;

private:
    bool IsTable() const;
    bool CreateControls();
    void ApplyColors();
    void StartRotation();

    int GetTitleHeight() const;
    void Layout();
    void UpdateSideStrip();
    void ScrollTable(UINT code, int position);
    void StoreFirstColumn();

    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnTimer(UINT_PTR id);
    void OnKeyDown(UINT key, UINT, UINT);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    LRESULT OnSignalsChanged(WPARAM, LPARAM);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnListChanged(WPARAM list, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    void OnTabSelected();
    void OnRotateButton();
    void OnShiftColumns(UINT command);
    void OnAutoWidth();
    void OnUpdateAutoWidth(CCmdUI* command);
    void OnNewest();
    void OnSpeed(UINT command);
    void OnUpdateSpeed(CCmdUI* command);
    void OnUpdateShowTitle(CCmdUI* command);
    void OnAddSymbol();

    CSignalUIDataManager m_data;
    std::shared_ptr<CSigalUIEventAdapter> m_adapter;
    std::optional<SignalSettings> m_loaded; // what the lists were read for
    std::map<CString, int> m_alertColors;

    CSignalScrollGrid m_grid { *this, m_data };
    CMarqSignal m_marquee { *this, m_data };
    CSignalTab m_tabs { m_data };
    SignalSideStrip m_sideStrip;
    CString m_menuSymbol;
    bool m_wasHeld = false; // before the menu

    DECLARE_MESSAGE_MAP()
};
