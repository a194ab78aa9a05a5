#include "trade/views/multi/PageBucket.h"

#include "libs/orders/forms/ViewBase.h"
#include "libs/orders/TradeSymbols.h"
#include "trade/views/TradeHost.h"

CBucketOrderMgr* PageBucket::GetStore() const
{
    return m_page.GetQotViewFace() ? m_page.GetQotViewFace()->GetBucketOrderMgr() : nullptr;
}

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
    if (!store || !m_tabKey.IsEmpty())
        return store ? store->FindTab(m_tabKey) : nullptr;
    auto own = store->GetGroupTabs(GetOwner(), GetType());
    return own.empty() ? nullptr : own.front();
}

CBucketTabItem* PageBucket::FindOrMake()
{
    auto* bucket = Find();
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

bool PageBucket::Add(const std::vector<COrder>& orders)
{
    auto* bucket = FindOrMake();
    CString key = bucket ? bucket->Key : "";
    return bucket && std::ranges::all_of(orders, [&](auto& order) {
        return GetStore()->AddOrder(m_page.m_hWnd, key, order, nullptr);
    });
}

bool PageBucket::Update(const COrder& order)
{
    auto* bucket = Find();
    return bucket && GetStore()->UpdateOrder(m_page.m_hWnd, bucket->Key, order);
}

void PageBucket::Remove(const std::vector<COrder>& orders)
{
    CString key = Find() ? Find()->Key : "";
    for (auto& order : orders)
        GetStore()->RemoveOrder(m_page.m_hWnd, key, order);
}

bool PageBucket::Send(std::vector<COrder>& orders, int& opensReport)
{
    auto* bucket = Find();
    COrderArray list;
    ListOrders(orders, list);
    return bucket && GetStore()->SendOrders(bucket->Key, list, &opensReport, m_page.GetOwner(), &m_page);
}
