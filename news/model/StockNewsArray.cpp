#include "news/model/StockNewsArray.h"

#include "libs/RwProxy/RwProxy.h"
#include "news/model/NewsArray.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"
#include "services/QocMgr.h"

#include <tuple>

namespace {

auto Identify(const RwStockNews& record)
{
    using Text = std::string_view;
    return std::tuple(Text(record.symbol), Text(record.provider), Text(record.date), Text(record.time), record.seq,
        Text(record.title));
}

auto GetPlace(const RwStockNews& record)
{
    return std::tuple(ParseNewsTime(record.date, record.time), std::string_view(record.provider), record.seq);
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
    RwStockNews* records = nullptr;
    int count = 0;
    if (!m_handle || !RwGetStockNewsHeadline(m_handle, GetApplicationId(), &records, &count)) {
        Release();
        return false;
    }
    std::unique_ptr<RwStockNews[]> owner(records);
    for (auto& record : std::span(records, static_cast<std::size_t>(count)))
        m_items.push_back({ record });
    return true;
}

bool CStockNewsArray::IsInWindow(const CString& date) const
{
    auto end = ParseNewsTime(FormatText("%08d", m_endDate), "");
    if (!end)
        return true;
    auto start = CTime(end) - CTimeSpan(m_days, 0, 0, 0);
    return start.Format("%Y%m%d") <= date && std::atoi(date) <= m_endDate;
}

bool CStockNewsArray::MergeGeneral(const CNewsArray& news)
{
    auto before = m_items.size();
    for (int i = 0; i < news.GetCount(); ++i) {
        auto& headline = news.GetItem(i)->record;
        if (!IsInWindow(headline.Date))
            continue;
        Item item { {}, news.GetItem(i)->isFromManager };
        CopyFixed(item.record.symbol, m_symbol);
        CopyFixed(item.record.provider, headline.ProviderID);
        CopyFixed(item.record.date, headline.Date);
        CopyFixed(item.record.time, headline.Time);
        CopyFixed(item.record.title, headline.Headline);
        item.record.seq = headline.Seqno;
        if (std::ranges::none_of(m_items, [&](auto& own) { return GetPlace(own.record) == GetPlace(item.record); }))
            m_items.push_back(item);
    }
    if (m_items.size() == before)
        return false;
    std::ranges::stable_sort(m_items, std::greater(), [](auto& item) { return GetPlace(item.record); });
    return true;
}

void CStockNewsArray::ClearHeadlines()
{
    RwClearStockNewsHeadline(m_handle);
    Release();
}

void CStockNewsArray::Release()
{
    m_items.clear();
    RwReleaseStockNewsSymbol(std::exchange(m_handle, nullptr));
    m_days = 0;
}

const CStockNewsArray::Item* CStockNewsArray::GetItem(int index) const
{
    return index >= 0 && index < GetCount() ? &m_items[static_cast<std::size_t>(index)] : nullptr;
}

int CStockNewsArray::FindItem(const RwStockNews& record) const
{
    auto found = std::ranges::find(m_items, Item { record });
    return found == m_items.end() ? -1 : static_cast<int>(found - m_items.begin());
}
