#pragma once

#include "libs/orders/forms/TradeBar.h"
#include "trade/views/TradeGroups.h"
#include "trade/views/TradePageTabs.h"

// Lets the trade dialogs use the symbol search.
class CTradeServiceMgr : public CTradeServiceInterface {
public:
    int ResolveSymbolInput(CWnd* edit, CWnd* owner, CString text, CString* symbolId, CString* displayText) override;
};

// What the windows that hold trade pages have in common: an order bar, perhaps, above the tabs of a group. A second
// base of such a window, which tells it of its creation, its size and its end.
class TradeHost : public CQotViewInterface {
public:
    ~TradeHost() override;

    CTradePageTabs& GetTabs() { return m_tabs; }
    CViewBase* GetShownLeafPage() const; // inside a tab container, its page
    CString GetActiveTabCaption() const;
    bool SelectPage(int tab, int subTab = -1);
    void SetActiveService(const char* tsid, BOOL enable);
    void SetPlaceName(const CString& name) { m_placeName = name; } // where one frame has several such windows
    bool FillOrderBar(const COrder& order, int priceRule);

    CTradeBar* GetTradeBar() override { return m_bar.get(); }
    ViewLocation GetViewLocation(int kind) override;
    CString GetTabCaption(int index) override { return m_tabs.GetCaption(index); }
    int GetGroupIndex() override { return m_group ? m_group->ID - FirstGroupId : GroupNone; }
    BOOL PostToMainFrame(WPARAM wParam, LPARAM lParam) override;
    int IsTradePageActive() override;
    void ShowOwnReport(int kind, const COrder& order) override;
    int IsOpeningFromFrame() override { return 0; }
    IMainFrame* GetMainFrame(CWnd* window) override;
    CBucketOrderMgr* GetBucketOrderMgr() override;
    CXTPPropExchangeXMLNode* GetFrameTradeNode(CWnd* window) override;
    CString GetFrameTradeServiceId(CWnd* window) override;
    int ResolveSymbolInput(CWnd* edit, CWnd* owner, CString text, CString* symbolId, CString* displayText) override;
    int ShowOrderBucketPage(int kind, LPARAM orders) override;

    // TradeHostUncalled.cpp: what no page of the program calls
    CQotMainTab* GetTabControl() override { return &m_tabs; }
    HWND GetActivePageWnd() override;
    bool AddCacheItem(std::unique_ptr<CQotCacheItem> item) override; // false: its key is there
    std::vector<CQotCacheItem*> FindCacheItems(const char* text) override;
    CQotCacheItem* FindCacheItem(const char* text, int first, int second) override;
    CViewBase* GetPage(int index) override { return m_tabs.GetPage(index); }
    int ShowQueryView(int market) override;
    void SetPendingOrders(std::vector<COrder> orders) override;
    CString GetUserDataFolder() override;
    IFrameMgr* GetFrameMgr() override;
    CString LookupSourceText(const CString& tsid, int list, const CString& key) override;
    void RunMenuHandler(void* context, const CString& command, const CString& handlerClass) override;
    BOOL BuildWebAuthQuery(CString* out, const CString& key) override;
    void NotifyTradeService(const CString& tsid, int code) override;
    void ShowView(int tradeKind, int tab, int subTab, const COrder* order) override;

protected:
    explicit TradeHost(CWnd& window, std::unique_ptr<CTradePageTabs> tabs = std::make_unique<CTradePageTabs>());

    bool CreateTabs();
    void DestroyChildren();
    void LayOut();
    // Nothing is selected yet.
    void ShowGroup(const CTradeGroupItem* group, bool comesBack = false); // as the user left it
    int GetRememberedTab() const; // or else the group's own first one
    void SetGroup(const CTradeGroupItem* group); // without pages yet
    bool CreateOrderBar(const CString& layoutClass, int barType, int placement = CTradeBar::InView);
    void DestroyOrderBar();
    bool TranslateTabKey(const MSG& message);
    // WM_TRADE_ACTION from the bar or a page: to the bucket page, else to the main frame.
    LRESULT RouteAction(WPARAM action, LPARAM payload);
    virtual TradePlace GetFormPlace(); // of the order form with which the pages go
    // The group or set for that kind of order bar.
    virtual void TurnTo(int tradeKind) { }
    // Places what stands between the bar and the tabs; the rest is theirs.
    virtual CRect PlaceOwnRow(CRect area) { return area; }

private:
    CString GetPlaceName() const;
    CViewBase* ShowOwnPage(int kind); // null: this group has none
    void HandOverPendingOrders(); // to the page that is shown now

    CWnd& m_window;
    std::unique_ptr<CTradePageTabs> m_ownedTabs;
    CTradePageTabs& m_tabs;
    std::unique_ptr<CTradeBar> m_bar;
    std::optional<CTradeGroupItem> m_group;
    CString m_placeName;
    std::vector<COrder> m_pendingOrders;
    std::vector<std::unique_ptr<CQotCacheItem>> m_cache;
};

// The feature of the frame manager that keeps the order buckets.
class IOrderBucketsFeature {
public:
    virtual CBucketOrderMgr* GetBucketOrderMgr() = 0; // null before Init and after Term

protected:
    ~IOrderBucketsFeature() = default;
};

// The feature of the frame manager that has the floating order folder.
class IOrderFolderFeature {
public:
    // ActionAddToBucket or ActionAddListToBucket, from a host without a bucket page.
    virtual LRESULT SendToOrderFolder(WPARAM action, LPARAM payload, IMainFrame* frame) = 0;

protected:
    ~IOrderFolderFeature() = default;
};

std::vector<COrder> CopyOrders(const COrderArray& orders); // which stay the caller's
void ListOrders(std::vector<COrder>& orders, COrderArray& list);
