/*
 * Keeps fills grouped by order and by their own keys, and puts them into the report either one by
 * one or as one summed line for each group. A whole answer replaces the groups and the lines; a
 * partial one puts just the groups it touched. Switching the summary rebuilds the lines from the
 * stored fills, with no new query.
 */
#include "trade/reports/FillReport.h"

#include "libs/orders/TradeSymbols.h"

#include <set>

namespace {

CString SummaryKeyOf(const GXP_MATCH_RECORD& fill)
{
    return FormatText("%s_%d_%d_%d_%d_%d_%s_%d_%s_%d", fill.oid, fill.tradeType, fill.orderType, fill.offset, fill.side,
        fill.cond, fill.symbol, fill.side2, fill.symbol2, fill.session);
}

void AddToMean(double& mean, double& quantity, double price, double more)
{
    // The quantity grows first, so that the step is weighted by the new total: 2 at 100 and 3 more
    // at 110 make 100 + 10 * 3 / 5 = 106. At a total of zero the mean stays as it was.
    quantity += more;
    if (quantity != 0)
        mean += (price - mean) * more / quantity;
}

void AddToSum(GXP_MATCH_RECORD& sum, const GXP_MATCH_RECORD& fill)
{
    AddToMean(sum.price, sum.qty, fill.price, fill.qty);
    AddToMean(sum.price2, sum.qty2, fill.price2, fill.qty2);
    sum.amount += fill.amount;
    sum.fee += fill.fee;
    sum.tax += fill.tax;
    sum.matched = std::max(sum.matched, fill.matched);
}

}

bool FillReport::Take(ITSResult& result, bool isWhole)
{
    CComPtr<ITSResultQueryMatch> fills;
    if (!GxPResult_Matches(&result, &fills))
        return false;
    Take(std::move(fills->records), isWhole);
    return true;
}

void FillReport::Take(std::deque<GXP_MATCH_RECORD> records, bool isWhole)
{
    if (isWhole)
        m_groups.clear();
    std::set<CString> changed;
    for (auto& record : records) {
        // Both keys must be read before the record is moved away.
        auto group = SummaryKeyOf(record), key = record.Key();
        m_groups[group][key] = std::move(record);
        changed.insert(group);
    }
    if (isWhole)
        return PutAll();
    for (auto& group : changed)
        PutGroup(group, m_groups[group]);
    Arrange();
}

void FillReport::Reset(const CString& tsid, const AccInfo& account)
{
    m_groups.clear();
    Report::Reset(tsid, account);
}

void FillReport::SetSummary(bool isSummary)
{
    if (std::exchange(m_isSummary, isSummary) != isSummary)
        PutAll();
}

void FillReport::PutGroup(const CString& key, const Group& fills)
{
    if (!m_isSummary) {
        for (auto& [fillKey, fill] : fills)
            Put(fillKey, fill, fill.matched.ToKey(), fill.matched.ToKey());
        return;
    }
    // The sum starts as a copy of the first fill, so a group must hold at least one.
    auto sum = fills.begin()->second;
    for (auto more = std::next(fills.begin()); more != fills.end(); ++more)
        AddToSum(sum, more->second);
    // Sums of securities stand by their orders and keep their places when another fill comes.
    bool isByTime = AccountKindOf(sum.deal) == GX_ACCOUNT_FUTOPT;
    auto* known = FindLine(key); // its newest fill may have been taken back
    Put(key, sum, isByTime ? sum.matched.ToKey() : 0, std::max(sum.matched.ToKey(), known ? known->stamp : 0));
}

void FillReport::PutAll()
{
    for (auto& [key, fills] : m_groups)
        PutGroup(key, fills);
    DropUntold();
    Arrange();
}
