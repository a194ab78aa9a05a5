#pragma once

#include "libs/orders/Order.h"
#include "platform/win/wnd.h"

class CBucketOrderMgr;
class CQotCacheItem;
class CQotMainTab;
class CTradeBar;
class CViewBase;
class CXTPPropExchangeXMLNode;
class IFrameMgr;
class IMainFrame;

// Lets the trade dialogs use the program's symbol search.
class CTradeServiceInterface {
public:
    virtual ~CTradeServiceInterface() = default;
    // Searches for the text, or for the edit's when it is empty; 1 when a symbol was chosen, which the edit then shows.
    virtual int ResolveSymbolInput(CWnd* edit, CWnd* owner, CString text, CString* symbolId, CString* displayText) = 0;
};

enum ViewLocationKind : int {
    LocationQuery,
    LocationMatch,
    LocationOrderBucket,
    LocationOrder,
    LocationTrack,
    LocationPreOrder,
    LocationCount,
};

struct ViewLocation {
    int groupId = -1;
    int viewIndex = -1;
};

// What a trade page may ask of the window that holds it.
class CQotViewInterface : public CTradeServiceInterface {
public:
    virtual CTradeBar* GetTradeBar() = 0;
    virtual ViewLocation GetViewLocation(int kind) = 0;
    virtual CString GetTabCaption(int index) = 0;
    virtual int GetGroupIndex() = 0;
    virtual BOOL PostToMainFrame(WPARAM wParam, LPARAM lParam) = 0;
    virtual int IsTradePageActive() = 0;
    virtual void ShowOwnReport(int kind, const COrder& order) = 0; // where its window has one
    virtual int IsOpeningFromFrame() = 0;
    virtual IMainFrame* GetMainFrame(CWnd* window) = 0;
    virtual CBucketOrderMgr* GetBucketOrderMgr() = 0;
    virtual CXTPPropExchangeXMLNode* GetFrameTradeNode(CWnd* window) = 0;
    virtual CString GetFrameTradeServiceId(CWnd* window) = 0;
    virtual int ShowOrderBucketPage(int kind, LPARAM orders) = 0;

    // No page of the program calls these.
    virtual CQotMainTab* GetTabControl() = 0;
    virtual HWND GetActivePageWnd() = 0;
    virtual bool AddCacheItem(std::unique_ptr<CQotCacheItem> item) = 0;
    virtual std::vector<CQotCacheItem*> FindCacheItems(const char* text) = 0;
    virtual CQotCacheItem* FindCacheItem(const char* text, int first, int second) = 0;
    virtual CViewBase* GetPage(int index) = 0;
    virtual int ShowQueryView(int market) = 0;
    virtual void SetPendingOrders(std::vector<COrder> orders) = 0;
    virtual CString GetUserDataFolder() = 0;
    virtual IFrameMgr* GetFrameMgr() = 0;
    virtual CString LookupSourceText(const CString& tsid, int list, const CString& key) = 0;
    virtual void RunMenuHandler(void* context, const CString& command, const CString& handlerClass) = 0;
    virtual BOOL BuildWebAuthQuery(CString* out, const CString& key) = 0;
    virtual void NotifyTradeService(const CString& tsid, int code) = 0;
    virtual void ShowView(int tradeKind, int tab, int subTab, const COrder* order) = 0;
};
