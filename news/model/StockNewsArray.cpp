/*
 * Loads the news of one symbol for a number of days and offers it by index or by search. Each Load
 * drops the earlier result first, and the service's handle is kept beside the items because
 * ClearHeadlines needs it.
 */
#include "news/model/StockNewsArray.h"

#include "news/model/NewsArray.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"
#include "services/QocMgr.h"

#include <tuple>

namespace {

// The tuple views the record's texts without copying them, so the record must outlive it.
// isGeneral is no part of it: FindItem finds an item whatever its flag.
auto Identify(const RwStockNews& record)
{
    using Text = std::string_view;
    return std::tuple(Text(record.symbol), Text(record.provider), Text(record.date), Text(record.time), record.seq,
        Text(record.title));
}

}

bool CStockNewsArray::Item::operator==(const Item& other) const
{
    return Identify(record) == Identify(other.record);
}

bool CStockNewsArray::Load(const CString& symbol, int endDate, int days)
{
    Release();
    if (symbol.IsEmpty() || endDate <= 0 || days <= 0)
        return false;
    m_symbol = symbol;
    m_endDate = endDate;
    m_days = days;
    m_handle = RwGetStockNewsSymbol(symbol, endDate, days);
    if (!m_handle) {
        Release();
        return false;
    }
    for (auto& record : RwGetStockNewsHeadline(m_handle.get(), GetApplicationId()))
        m_items.push_back({ record });
    return true;
}

void CStockNewsArray::ClearHeadlines()
{
    // Must come before Release, which gives up the handle.
    RwClearStockNewsHeadline(m_handle.get());
    Release();
}

void CStockNewsArray::Release()
{
    m_items.clear();
    m_handle.reset();
    m_days = 0;
}

const CStockNewsArray::Item* CStockNewsArray::GetItem(int index) const
{
    // The pointer holds until the next Load or Release.
    return index >= 0 && index < GetCount() ? &m_items[index] : nullptr;
}

int CStockNewsArray::FindItem(const RwStockNews& record) const
{
    auto found = std::ranges::find(m_items, Item { record });
    return found == m_items.end() ? -1 : static_cast<int>(found - m_items.begin());
}
