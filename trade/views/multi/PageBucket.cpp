/*
 * Gives a page and its dialogs access to the orders that a store keeps in buckets. PageBucket
 * looks its bucket up again for each call and makes one when something must be stored. HeldBucket
 * keeps only a weak reference to the store, the bucket's key and window handles, so it can still
 * act after the page is gone. Both go through the store for every change.
 */
#include "trade/views/multi/PageBucket.h"

#include "libs/orders/forms/ViewBase.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/program/Common.h"
#include "platform/toolkit/core/XtDefs.h"
#include "trade/views/TradeHost.h"

namespace {

// The handle may be older than its window; for one that was destroyed this gives null.
CWnd* WindowOf(HWND window)
{
    return ::IsWindow(window) ? CWnd::FromHandle(window) : nullptr;
}

}

HeldBucket::HeldBucket(CBucketOrderMgr* store, const CBucketTabItem* bucket, CViewBase& page)
    : m_store(store ? store->GetWeak() : std::weak_ptr<CBucketOrderMgr>())
    , m_key(bucket ? bucket->Key : CString())
    , m_page(page.m_hWnd)
    , m_owner(HandleOf(page.GetOwner()))
{
}

// Looks the order up again by its key, so that the change applies to what the bucket holds now and
// not to an older copy. If store, bucket or order has gone, change is never called.
void HeldBucket::Change(const CString& orderKey, const std::function<void(COrder&)>& change) const
{
    auto* store = m_store.lock().get();
    COrderArray orders;
    if (auto* bucket = store ? store->FindTab(m_key) : nullptr)
        bucket->GetOrders(&orders);
    auto found = std::ranges::find(orders, orderKey, &COrder::bucketKey);
    if (found == orders.end())
        return;
    auto changed = **found;
    change(changed);
    store->UpdateOrder(m_page, m_key, changed);
}

void HeldBucket::Remove(const std::vector<COrder>& orders) const
{
    auto* store = m_store.lock().get();
    bool isDone = true;
    // A refusal doesn't stop the loop: the others are still removed, and one message at the end
    // covers all that were refused. A store that has gone counts as done.
    for (auto& order : orders)
        isDone &= !store || store->RemoveOrder(m_page, m_key, order);
    if (!isDone)
        qoShowMessage(WindowOf(m_page), BeingSentText, MB_OK | MB_ICONWARNING);
}

bool HeldBucket::Send(std::vector<COrder>& orders, int& opensReport) const
{
    auto* store = m_store.lock().get();
    COrderArray list;
    ListOrders(orders, list);
    return store && store->SendOrders(m_key, list, &opensReport, WindowOf(m_owner), WindowOf(m_page));
}

CBucketOrderMgr* PageBucket::GetStore() const
{
    return m_page.GetQotViewFace() ? m_page.GetQotViewFace()->GetBucketOrderMgr() : nullptr;
}

// Needs a host: the callers ask GetStore() first, which is null without one. Group 3 gives
// "View-3".
CString PageBucket::GetOwner() const
{
    return CString(FormatText("View-%d", m_page.GetQotViewFace()->GetGroupIndex()));
}

int PageBucket::GetType() const
{
    return m_market == GX_DEAL_EMERGING                ? BucketEmerging
        : m_market == GX_DEAL_OVERSEAS                 ? BucketOverseas
        : AccountKindOf(m_market) == GX_ACCOUNT_FUTOPT ? BucketFutOpt
                                                       : BucketStock;
}

// Each time anew: buckets go when the store is loaded again.
CBucketTabItem* PageBucket::Find() const
{
    auto* store = GetStore();
    // A given key is binding: if its bucket has gone the result is null, not the group's own
    // bucket.
    if (!store || !m_tabKey.IsEmpty())
        return store ? store->FindTab(m_tabKey) : nullptr;
    auto own = store->GetGroupTabs(GetOwner(), GetType());
    return own.empty() ? nullptr : own.front();
}

CBucketTabItem* PageBucket::FindOrMake()
{
    auto* bucket = Find();
    // Only the group's own bucket is ever made, never one for a key that the host has given.
    bool isMade = !bucket && GetStore() && m_tabKey.IsEmpty();
    return isMade ? GetStore()->AddTab(m_page.m_hWnd, GetOwner(), GetType(), 0, GetOwner()) : bucket;
}

void PageBucket::Follow(bool isOn)
{
    if (auto* store = GetStore())
        isOn ? store->AddListener(m_page.m_hWnd) : store->RemoveListener(m_page.m_hWnd);
}

std::vector<COrder> PageBucket::GetOrders() const
{
    COrderArray orders;
    if (auto* bucket = Find())
        bucket->GetOrders(&orders);
    return CopyOrders(orders);
}

std::optional<bool> PageBucket::KeepsOrders() const
{
    auto* bucket = Find();
    return bucket ? std::optional(bucket->KeepOrder != 0) : std::nullopt;
}

void PageBucket::SetKeepsOrders(bool keeps)
{
    if (auto* bucket = FindOrMake())
        GetStore()->SetKeepOrder(bucket->Key, keeps);
}

bool PageBucket::Add(std::vector<COrder>& orders)
{
    auto* bucket = FindOrMake();
    CString key = bucket ? bucket->Key : "";
    // Stops at the first order that the store refuses; those before it stay in the bucket and have
    // their keys.
    return bucket && std::ranges::all_of(orders, [&](auto& order) {
        return GetStore()->AddOrder(m_page.m_hWnd, key, order, &order.bucketKey);
    });
}

void PageBucket::Tick(const COrder& order, bool isTicked)
{
    if (auto* bucket = Find())
        GetStore()->TickOrder(bucket->Key, order.bucketKey, isTicked);
}

bool PageBucket::Update(const COrder& order)
{
    auto* bucket = Find();
    return bucket && GetStore()->UpdateOrder(m_page.m_hWnd, bucket->Key, order);
}
