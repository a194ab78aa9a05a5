/*
 * Joins a table, a ticker and one subscription in a page pane. Both views are given the pane as
 * their IFillReportOwner, which is how the table gets its settings and passes on the customer to
 * look up. The accounts wanted are in the settings and those last asked for in m_followed; Follow
 * compares the two and renews the subscription when they differ.
 */
#pragma once

#include "pages/pane/DrawnPaneWnd.h"
#include "trade/customers/FillSubscription.h"
#include "trade/customers/MarqMatchReport.h"
#include "trade/customers/MatchReportModeData.h"
#include "trade/customers/ReportGrid.h"

// Orders and fills of the customers whom the salesperson follows, as a table or a ticker. It goes on listening while it
// is hidden.
class CMatchReportPaneWnd : public CDrawnPaneWnd, private IFillReportOwner {
public:
    DECLARE_DYNCREATE(CMatchReportPaneWnd)

    void Initialize() override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    void Refresh() override;
    void OnOptionChanged(int isLive) override;
    void OnSplitterTracking(bool isTracking) override;
    void OnModeDataChanged(CModeData* edited) override;

protected:
    UINT GetMenuId() const override;
    std::unique_ptr<CModePropertySheet> CreateSettingsSheet() override;
    int GetShowTitle() const override;
    void SetShowTitle(int isShown) override;
    void LoadData() override;
    void ReleaseData() override;
    void ReloadData() override;
    // The new exchange isn't looked at: both views are emptied and the reports asked for again.
    void OnExchangeChanged(int) override { ReloadData(); }

private:
    CMatchReportModeData* GetSettings() const;
    // May be null; the grid then has no fonts and skips its layout and its cells.
    const CModeData* GetFillSettings() const override { return GetSettings(); }
    void QueryAccount(const CMatchReportShowItem& item) override;
    bool IsTicker() const;
    void Follow(); // when other accounts are wanted than before
    // For a logout: ends the subscription and empties both views, until a login makes Follow start
    // again.
    void Forget();
    bool IsOnSystemPage() const;
    void ReadSharedAccounts();
    void SaveSharedAccounts() const;
    int GetTitleHeight() const;
    // Places both controls and also decides whether the ticker runs, so it has to follow each
    // change of view.
    void Layout();
    // The member pointer lets the view and the speed share one path that acts only on a real
    // change.
    void ChangeLook(int CMatchReportModeData::* setting, int value);

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnTradeMessage(WPARAM kind, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    void OnSettings();
    void OnToggleTitle();
    void OnUpdateToggleTitle(CCmdUI* command);
    void OnShowType(UINT command);
    void OnUpdateShowType(CCmdUI* command);
    void OnSpeed(UINT command);
    void OnUpdateSpeed(CCmdUI* command);
    DECLARE_MESSAGE_MAP()

    CMatchReportGrid m_grid { *this };
    CMarqMatchReport m_ticker { *this };
    FillSubscription m_subscription;
    // Empty until the first Follow and after a login change, which is different from following an
    // empty list.
    std::optional<FollowedAccounts> m_followed; // for which the reports were asked
};
