#pragma once

#include "libs/orders/ListedOrders.h"
#include "libs/orders/NotifyWindows.h"
#include "libs/orders/Order.h"

#include <map>
#include <memory>
#include <optional>

class ITSParam;

// What has become of an order that was sent, with all its pieces.
struct SentState {
    double filled = 0, cancelled = 0;
    double inForce = 0; // with its fills
    bool isListed = false, isOpen = false;
    bool isReserved = false; // it waits for its day
    CString text; // the broker's, of what was cancelled
    CString price; // as it is now; several after a change of single pieces
    CString orderNo; // which a repricing may change
};

// The contracts or shares of a sent order that wait no more.
struct SentProgress {
    int filled = 0, cancelled = 0;
    int refused = 0; // of the cancelled ones; the lists don't show every refusal
    double amount = 0; // of the filled ones, each at its price; 0 where the broker tells none

    double GetAveragePrice() const { return filled ? amount / filled : 0; }
};

// Today's orders and fills of all accounts of the active service, as the broker last listed them. A report only makes
// it look again.
class CTradeCenter {
public:
    enum QueryKind { Orders = 0, Fills = 1 };

    CTradeCenter();
    ~CTradeCenter();

    // They get WM_TRADE_ORDERS_CHANGED.
    void AddNotifyWnd(HWND window) { m_windows.Add(window); }
    void RemoveNotifyWnd(HWND window) { m_windows.Remove(window); }

    GX_DEAL GetDealType(const CString& symbol) const;
    // An empty symbol or account takes all, GX_DEAL_NONE all markets.
    std::vector<COrder> GetQueryData(int market, int kind, const CString& symbol, const CString& account) const;
    const std::map<CString, GXP_MATCH_RECORD>& GetFills(const CString& account) const;
    ListedOrders GetListed(const CString& account) const; // until the lists change
    // Whether the lists know the order under another name than the one that we gave ours.
    bool IsOfAnother(const CString& account, const CString& oid, const CString& cid) const;
    bool TakeFills(COrder& order) const; // into its quantities. False: nothing newer is known
    void NoteReduction(const COrder& order); // that the broker has accepted; a list may show it late
    void NoteNewPrice(const COrder& order); // that the broker is asked for
    void DropNewPrice(const COrder& order); // he has refused it
    bool MayHaveNewPrice(const COrder& listed) const; // no list shows it yet
    std::optional<double> FindNewPrice(const COrder& listed) const; // until a list shows what became of it
    SentState GetStateOf(const COrder& sent) const;
    std::map<CString, SentProgress> GetProgress() const; // by the names that we gave the orders
    void SetQueryData(); // reads all accounts anew
    void Refresh(const CString& account);
    void KeepOnly(const std::vector<AccInfo>& accounts);
    bool IsBusy() const;

    // From any thread. The id of the request, 0 when there is none; the owner gets NoticeGenApi.
    int QueryGenAPI(HWND owner, const CString& page, ITSParam* parameters, int accountKind, const CString& account);

private:
    class Queries;

    NotifyWindows m_windows;
    std::unique_ptr<Queries> m_queries;
};
