#pragma once

#include "shell/FrameFeature.h"
#include "trade/views/TradeGroups.h"

class COrder;
class CQotView;
class CTradeDock;
class CXTPToolBar;
class XmlNode;
struct TradeMarketPage;

// The trade workspace of a main frame: the bar of its groups, and all ways to one of their pages.
class CTradeWorkspace : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    CQotView* GetView() const;
    bool HasGroup(int group) const; // with something that this user and this program can show
    bool HasPage(int group, int page) const;

    // Each enters the workspace. False: there is no such page.
    bool SelectGroupView(int group, int page, const CString& subPage = {});
    bool OpenGroupPage(int group, ViewLocationKind kind);
    void OpenMarketPage(const TradeMarketPage& page);
    void RunTradeCommand(const CString& text);
    void ShowReportOf(const COrder& sent); // unless the user has something else in hand
    bool QuoteToTrade(const CString& symbol, char side, double price); // into the overseas order bar

    void ShowGroupOfBar(int barType); // unless the shown one has that bar
    LRESULT AddToBucket(WPARAM action, LPARAM payload);
    void OnServiceChanged();

    bool TakesAddress(const CString& address) const override; // the trade command of a report
    bool OpenAddress(const CString& address, int flags) override;
    void OnLogin() override;
    void OnLogout() override;
    void OnWorkspaceChanged(int before, int now) override;

private:
    CTradeDock& Dock() const;
    XmlNode FindGroupNode(int group) const;
    CXTPToolBar* GetGroupBar() const;
    void BuildGroupViewToolBar();
    void ApplyTradeServiceToGroupBar();
    void ShowInitialGroup();
    bool Enter();
    bool ChangeGroup(int group);

    void OnGroup(UINT id) { SelectGroupView(static_cast<int>(id) - FirstGroupId, -1); }
    void OnUpdateGroup(CCmdUI* command);
    void OnShowWorkspace(UINT id);
    void OnMenuPage(UINT id);
    void OnUpdateMenuPage(CCmdUI* command);
    LRESULT OnOpenView(WPARAM address, LPARAM order);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);

    DECLARE_MESSAGE_MAP()
};
