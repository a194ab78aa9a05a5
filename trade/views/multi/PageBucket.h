#pragma once

#include "trade/views/BucketOrderMgr.h"

class CViewBase;

// A bucket in the hand of whoever asks the user: what he confirms is done though the page has gone meanwhile.
class HeldBucket {
public:
    HeldBucket(CBucketOrderMgr* store, const CBucketTabItem* bucket, CViewBase& page);

    void Change(const CString& orderKey, const std::function<void(COrder&)>& change) const; // unless it is being sent
    void Remove(const std::vector<COrder>& orders) const;
    bool Send(std::vector<COrder>& orders, int& opensReport) const;

private:
    std::weak_ptr<CBucketOrderMgr> m_store;
    CString m_key;
    HWND m_page, m_owner;
};

// The bucket that a page shows: the one that its host has given it, else one of its own for the host's group. The page
// hears of every change, also of its own.
class PageBucket {
public:
    PageBucket(CViewBase& page, GX_DEAL market)
        : m_page(page)
        , m_market(market)
    {
    }

    void SetKey(const CString& tabKey) { m_tabKey = tabKey; }
    void Follow(bool isOn);
    bool Is(const CBucketTabItem* tab) const { return tab && tab == Find(); }

    std::vector<COrder> GetOrders() const;
    std::optional<bool> KeepsOrders() const; // after sending. None: there is no bucket yet
    void SetKeepsOrders(bool keeps);

    bool Add(std::vector<COrder>& orders); // they get their keys
    bool Update(const COrder& order); // false: it is being sent, or has gone
    void Tick(const COrder& order, bool isTicked);
    bool IsTicked(const COrder& order) const { return Find() && Find()->IsTicked(order); }
    void Remove(const std::vector<COrder>& orders) { Hold().Remove(orders); }
    HeldBucket Hold() const { return { GetStore(), Find(), m_page }; }

private:
    CBucketOrderMgr* GetStore() const;
    CBucketTabItem* Find() const;
    CBucketTabItem* FindOrMake();
    CString GetOwner() const;
    int GetType() const;

    CViewBase& m_page;
    GX_DEAL m_market;
    CString m_tabKey;
};
