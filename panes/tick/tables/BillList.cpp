/*
 * Turns the selection text into a filter and keeps the rows of the bills that pass it. Add has to
 * see the bills in record order, because it numbers them itself, and the rows stay sorted by that
 * number so that FindRow can search by halves. Later changes are linked to their trade by serial.
 */
#include "panes/tick/tables/BillList.h"

#include "util/TextLists.h"

namespace {

std::vector<int> SplitNumbers(const CString& text)
{
    CStringArray parts;
    SplitToArray(text, &parts, ',', TRUE);
    std::vector<int> numbers;
    // Text that is no number counts as 0.
    for (auto& part : parts)
        numbers.push_back(std::atoi(part));
    return numbers;
}

}

// "0,1,30-1,5-2,1" gives tenors 1 to 30, bill types 1 and 5, and deal type 2; the last 1 keeps
// cancelled trades from being the only ones listed. With fewer than two dashes nothing changes.
void BillFilter::Parse(const CString& text)
{
    int first = text.Find('-'), second = first < 0 ? -1 : text.Find('-', first + 1);
    if (second < 0)
        return;
    auto tenors = SplitNumbers(text.Left(first));
    if (tenors.size() >= 2)
        leastTenor = tenors[1];
    if (tenors.size() < 3)
        return;
    mostTenor = tenors[2];

    billTypes.reset();
    for (int type : SplitNumbers(text.Mid(first + 1, second - first - 1))) {
        // The set throws for a position outside it, so numbers other than 1 to 5 are skipped.
        if (type >= 1 && type < std::ssize(billTypes))
            billTypes.set(static_cast<std::size_t>(type));
    }

    auto categories = SplitNumbers(text.Mid(second + 1));
    listsCancelled = categories.empty() || categories.back() == 0;
    dealType = categories.size() == 2 ? categories.front() : 0;
}

bool BillList::PassesFilter(const Bill& bill) const
{
    return bill.billType >= 0 && bill.billType < std::ssize(m_filter.billTypes) && m_filter.billTypes[bill.billType]
        && (m_filter.dealType == 0 || m_filter.dealType == bill.dealType) && bill.tenor >= m_filter.leastTenor
        && bill.tenor <= m_filter.mostTenor;
}

bool BillList::Add(const Bill& bill)
{
    // Bills that fail the filter use up a number too, so records keep matching their source.
    int record = m_records++;
    if (!PassesFilter(bill))
        return false;
    if (!m_filter.listsCancelled && bill.remark == Normal) {
        m_rows.push_back({ record, bill.serial });
        return false;
    }
    if (m_filter.listsCancelled && bill.remark != Cancellation) {
        m_uncancelled.emplace(bill.serial, record);
        return false;
    }
    m_later[bill.serial] = record;
    auto [first, last] = m_uncancelled.equal_range(bill.serial);
    // A trade cancelled late goes back to its place: record 2 lands between rows of records 0 and
    // 4.
    for (auto trade = first; trade != last; ++trade)
        m_rows.insert(
            std::ranges::upper_bound(m_rows, trade->second, {}, &Row::record), { trade->second, bill.serial });
    m_uncancelled.erase(first, last);
    return true;
}

int BillList::GetLatestRecord(int row) const
{
    // Add overwrites the entry of a serial, so the last change wins.
    auto later = m_later.find(m_rows[row].serial);
    return later == m_later.end() ? GetRecord(row) : later->second;
}

int BillList::FindRow(int record) const
{
    auto found = std::ranges::lower_bound(m_rows, record, {}, &Row::record);
    return found != m_rows.end() && found->record == record ? static_cast<int>(found - m_rows.begin()) : -1;
}
