#pragma once

#include "platform/win/menu.h"
#include "trade/views/BucketTabs.h"
#include "trade/views/QotViewWnd.h"

#include <array>

// The order buckets of one owner, a market at a time: an order bar that adds to the bucket on the screen, a button for
// each market, and a tab with the orders of each bucket. It follows what other windows change in the same buckets.
class CQotBucketWnd : public CTradeHostWnd {
public:
    DECLARE_DYNCREATE(CQotBucketWnd)

    enum Set : int { NoSet = -1, StockSet = 21, FutOptSet, EmergingSet, OverseasSet, OddLotSet };

    CQotBucketWnd();
    ~CQotBucketWnd() override { DestroyWindow(); }

    void SetInstance(const CString& inst) { m_inst = inst; } // whose buckets
    // For the next set: the buckets alone, filled from the order bar of the window around the folder page.
    void SetHostedInFolder(CQotViewInterface* host) { m_host = host; }

    void SelectTradeViewSet(int setId);
    int GetTradeViewSet() const { return m_setId; }
    void SaveGroup(); // which bucket is on the screen

    static int GetSetOfGroup(int group); // a TradeGroup
    static int GetSetOfOrder(const COrder& order, int current);

    CTradeBar* GetTradeBar() override { return m_host ? m_host->GetTradeBar() : CTradeHostWnd::GetTradeBar(); }
    TradePlace GetFormPlace() override;
    void SetPendingOrders(std::vector<COrder>) override { }
    int ShowOrderBucketPage(int, LPARAM) override { return 0; }

private:
    static constexpr UINT FirstMarketButton = 6711, BarButton = 6717;

    CBuketTabControl& GetBuckets() { return static_cast<CBuketTabControl&>(GetTabs()); }
    CString GetShownKey() { return GetBuckets().GetBucketKey(GetTabs().GetCurSel()); }
    int GetBucketType() const { return m_setId - StockSet; }

    void OnTradeLogin() override
    {
        if (m_setId != NoSet)
            SelectTradeViewSet(m_setId);
    }
    bool FitsAccounts() const override;
    CRect PlaceOwnRow(CRect area) override;
    void ShowBarOfSet(const CTradeViewSetItem& set, int before); // the one shown until now
    void FillBuckets(const CTradeViewSetItem& set);
    void SwitchTo(int setId);
    void InsertBucket(int index, const CBucketTabItem& bucket);

    bool AddOrders(const COrderArray& orders);
    bool HandToPage(int set, COrderArray& orders);
    bool AskToDelete(const CBucketTabItem& bucket);
    CString AskForName(UINT titleId, UINT promptId, const CString& initial = {}); // a new one; empty: none

    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    BOOL OnEraseBkgnd(CDC* dc);
    void OnContextMenu(CWnd* window, CPoint screen);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    void FollowReload();
    LRESULT OnBucketChanged(WPARAM notice, LPARAM);
    void OnMarket(UINT id) { SwitchTo(StockSet + static_cast<int>(id - FirstMarketButton)); }
    void OnToggleBar();
    void OnAdd();
    void OnDelete();
    void OnRename();
    void OnReorder();
    void OnUpdateReorder(CCmdUI* command) { command->Enable(GetTabs().GetItemCount() != 1); }
    void OnSwitchEmerging() { SwitchTo(m_setId == StockSet ? EmergingSet : StockSet); }
    void OnUpdateSwitchEmerging(CCmdUI* command);

    CString m_inst;
    int m_setId = NoSet;
    CQotViewInterface* m_host = nullptr;
    bool m_showsBar = true;
    std::array<CXTButton, 5> m_markets;
    CXTButton m_barButton;
    CMenu m_menus;

    DECLARE_MESSAGE_MAP()
};
