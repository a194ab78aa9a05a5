#pragma once

#include "libs/files/UnsavedChanges.h"
#include "libs/orders/DealMgr.h"

#include <functional>
#include <optional>
#include <set>

class XmlNode;

constexpr UINT BeingSentText = 38880; // for whoever removes an order, or a bucket with one, meanwhile

// To the listeners of the store; wParam is a BucketChangeNotice*, valid only meanwhile.
constexpr UINT WM_BUCKET_CHANGED = WM_USER + 0x1fe;

enum BucketType : int {
    BucketStock = 0,
    BucketFutOpt = 1,
    BucketEmerging = 2,
    BucketOverseas = 3,
    BucketOddLot = 4,
    BucketNone = 5,
};

// A named collection of prepared orders. It belongs to the group (Inst, Type): one window's buckets of a market.
class CBucketTabItem {
public:
    BOOL GetOrders(COrderArray* orders) const; // appends them; they stay the bucket's
    int CountOrders() const { return static_cast<int>(m_orders.size()); }
    int CountAway() const; // of clients who aren't signed in
    bool IsTicked(const COrder& order) const { return m_ticked.contains(order.bucketKey); }

    CString Inst;
    int Type = BucketNone;
    CString Name;
    CString Key; // unique in the store
    int ActiveTab = 0; // 1: it was the selected one of its group
    int KeepOrder = 0; // 1: orders stay when they have been sent

    bool IsInGroup(const CString& inst, int type) const { return Inst == inst && Type == type; }

private:
    friend class CBucketOrderMgr;

    COrder& Append(const COrder& order); // under a new key
    COrder* FindOrder(const CString& orderKey) const;
    COrder* FindSent(const CString& cid) const;
    void Remove(const COrder* order);
    std::vector<COrder*> RecallOrders(); // whose clients are there again
    std::vector<COrder> PutAwayOrders(const std::set<CString>& sending); // whose clients have left
    void Read(const XmlNode& node);
    void Write(XmlNode node) const;

    std::vector<std::unique_ptr<COrder>> m_orders;
    std::set<CString> m_ticked; // by COrder::bucketKey: what leaves with the next press
    std::vector<CString> m_absent; // stored orders whose account or symbol isn't there now
};

enum class BucketChange : int {
    TabAdded,
    TabRenamed,
    TabRemoved, // it still lives
    TabsReordered,
    OrderAdded,
    OrderUpdated,
    OrderRemoved,
    Reloaded, // all of them; it names none
    KeepingChanged, // whether orders stay when they have been sent
    None = 9,
};

struct BucketChangeNotice {
    BucketChange kind = BucketChange::None;
    HWND sender = nullptr; // who ignores it. Null: the store itself, after a send
    CString inst;
    int type = BucketNone;
    int index = 0; // of an added bucket in its group
    CBucketTabItem* tab = nullptr;
    const COrder* order = nullptr; // the caller's, with its bucketKey
};

// Every order bucket of the user, in memory and in OrderBucket.xml. Pointers to buckets hold until the next Load. UI
// thread.
//
// An order that is being sent can't be changed or removed, nor sent a second time. It is unclear, also in the file,
// from just before it leaves until its outcome is known. An unclear order can only be removed until the broker's lists
// settle it.
class CBucketOrderMgr {
public:
    // `saveLater` is asked as UnsavedChanges says.
    explicit CBucketOrderMgr(std::function<void()> saveLater = {});

    static constexpr auto FileName = "OrderBucket.xml";
    BOOL Load(const char* folder); // FALSE: there is none yet, or it was damaged and has been put aside
    // The content of such a file for another user. None: it can't be read.
    static std::optional<std::string> RemoveAccounts(std::string_view file);
    static int CountOrders(std::string_view file); // that it still has, of whichever client
    void FollowAccounts(); // orders come and go with their clients; the others stay as they are
    BOOL Save(const char* path = ""); // empty: where it was loaded from
    void SaveChanges(); // before they would be lost: lets the user try again when it fails

    CBucketTabItem* AddTab(HWND sender, const CString& inst, int type, int position, const CString& name);
    BOOL RemoveTab(HWND sender, const CString& tabKey); // FALSE: one of its orders is being sent
    BOOL RenameTab(HWND sender, const CString& tabKey, const CString& name);
    BOOL ReorderTabs(HWND sender, const CString& inst, int type, const std::vector<CBucketTabItem*>& order);
    BOOL IsNameUsed(const CString& name, int type, const CString& inst) const;
    BOOL SetActiveTab(const CString& inst, int type, int index);
    BOOL SetKeepOrder(const CString& tabKey, int keeps);
    std::vector<CBucketTabItem*> GetGroupTabs(const CString& inst, int type) const;
    CBucketTabItem* FindTab(const CString& tabKey) const;

    BOOL AddOrder(HWND sender, const CString& tabKey, const COrder& order, CString* orderKey);
    BOOL UpdateOrder(HWND sender, const CString& tabKey, const COrder& order);
    void TickOrder(const CString& tabKey, const CString& orderKey, bool isTicked); // an added one is ticked
    BOOL RemoveOrder(HWND sender, const CString& tabKey, const COrder& order); // FALSE: it is being sent

    // CDealMgr::SendOrder for orders of a bucket, as the caller shows them. What was accepted leaves the bucket, unless
    // it keeps its orders; of one taken in part the rest stays. What was refused stays ticked, unless another one of
    // `orders` is unclear. Listeners hear of each. Messages run meanwhile.
    int SendOrders(const CString& tabKey, const COrderArray& orders, int* openReport, CWnd* owner, CWnd* view);
    void OnOrdersAnswered(const COrderArray& orders); // also the ones that were unclear

    void AddListener(HWND window) { m_listeners.Add(window); }
    void RemoveListener(HWND window) { m_listeners.Remove(window); }
    std::weak_ptr<CBucketOrderMgr> GetWeak() { return std::shared_ptr<CBucketOrderMgr>(m_life, this); }

private:
    bool Read();
    void SettleIfUnclear(const COrder& order) const;
    UINT FindObstacle(const CString& tabKey, const COrderArray& orders) const; // a text, or 0
    Verdict StoreLeaving(const std::vector<CString>& cids); // whether they may leave
    bool IsBeingSent(const COrder& stored) const;
    void Conclude(const COrder& answered, bool areSettled); // with those that left with it
    void OnChanged() { m_changes.Add(); }
    void Tell(BucketChange kind, HWND sender, CBucketTabItem& tab, const COrder* order = nullptr, int index = 0) const;

    CString m_path;
    std::vector<std::unique_ptr<CBucketTabItem>> m_tabs;
    NotifyWindows m_listeners;
    std::set<CString> m_sending; // by COrder::CID, from before the question about it
    UnsavedChanges m_changes;
    std::shared_ptr<int> m_life = std::make_shared<int>(); // a send may outlast the store
};

CString FormatGuidText(const GUID& guid);
