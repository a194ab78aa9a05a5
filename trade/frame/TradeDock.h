#pragma once

#include "shell/FrameFeature.h"
#include "trade/frame/TradePaneMgr.h"
#include "trade/frame/TradeStatusPane.h"
#include "trade/views/TradeLayoutOwner.h"

// The order bar and the reports around a main frame's pages. They are seen while the user wants them and is logged in
// to the trade service, and the order bar only where the frame shows no other.
class CTradeDock : public CFrameFeature, public ITradeLayoutOwner {
public:
    using CFrameFeature::CFrameFeature;

    bool IsConnected() const;
    DWORD GetUsableTrade(); // the kinds that both the layout and the user's accounts have
    class CHtmlPaneWnd* GetShownWebBar();
    CTradeBar* RevealOrderBar(); // null when it can't be shown
    CTradeBar* GetShownOrderBar();
    void HidePane(int id); // as the user does
    bool ActivateService(const CString& serviceId);
    // Has the user log in to the trade service; false when he is already.
    bool AskForLogin();
    // The same at once, for a command that goes on afterwards. The frame may have gone meanwhile.
    bool LogIn();

    CString GetActiveServiceId() const override;
    CQotAppProp* GetAppProp() override;

    void LoadSettings() override;
    bool CreateWindows() override;
    void SaveSettings() override;
    void DestroyWindows() override;
    void OnLogin() override;
    void OnBarsRestored() override;
    void OnBarsHidden() override;
    void OnWorkspaceChanged(int before, int now) override;
    void OnActivePaneChanged() override;

private:
    struct BarProp {
        std::optional<bool> isVisible = {}; // nothing: the user hasn't chosen yet
        XTPDockingPaneDirection direction = xtpPaneDockBottom;
    };
    void LoadBarProp(const char* section, BarProp& bar);
    void SaveBarProp(const char* section, const BarProp& bar);

    void CreatePanes();
    UINT GetLoginCommand() const;
    void Arrange();
    void LeaveRoomForPages();
    bool IsInTradeWorkspace() const;
    bool HasOtherOrderBar() const;
    bool IsOrderBarSpare() const; // beside another one, or beside the order entry of a nine-grid page
    std::optional<bool>& WantsReports()
    {
        return IsInTradeWorkspace() ? m_reportsWhileTrading.isVisible : m_reports.isVisible;
    }
    bool IsOrderBarShown() const; // the broker's own page, too
    bool AreReportsFloating() const;
    bool AreReportsShown();

    void ToggleOrderBar();
    void ToggleReportPane();
    void OnChooseBroker();
    void ChoosePane(CPoint screen, UINT alignment = 0);
    void OnPosition(UINT id);
    void UpdateTradeCommand(CCmdUI* command);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnPaneNotify(WPARAM kind, LPARAM payload);
    LRESULT OnLeaveByTab(WPARAM isBackwards, LPARAM part);

    std::unique_ptr<CTradePaneManager> m_panes;
    CQOTradePane m_buttons;
    BarProp m_orderBar, m_reports, m_reportsWhileTrading { .isVisible = false };
    bool m_areBarsHidden = false;
    bool m_wasOrderBarSpare = false;
    HWND m_leftForm = nullptr; // to which Tab leads back from the lists

    DECLARE_MESSAGE_MAP()
};
