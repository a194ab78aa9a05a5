/*
 * Reads the two views of a light out of its records and turns a view into shares for drawing.
 * ReadLightValues settles on the record for now and on an earlier one, then has ReadParts read
 * each view by the rule of the kind. A `since` of -1 asks for the whole day, and an index asks for
 * what came after that record. CalcLightShares works on the resulting parts alone.
 */
#include "panes/bar/LightValues.h"

#include "libs/market/Fields.h"

#include <cmath>
#include <numeric>

using namespace market;

namespace {

constexpr int ComparedMinutes = 15;

// The record that `minutes` lie before that one; the first when there is none so old.
int FindBefore(const LightRecords& records, int from, int minutes)
{
    // Whole minutes are compared, so seconds don't matter: 9:30:05 is 34205 / 60 = 570 and 9:15:50
    // is 33350 / 60 = 555, which counts as 15 minutes.
    auto minuteOf = [&](int index) { return records.get(index, FieldTime) / 60; };
    for (int index = from; index > 0; --index) {
        if (records.get(index, FieldTime) > 0 && minuteOf(from) - minuteOf(index) >= minutes)
            return index;
    }
    return 0;
}

// Sums of the day at one record, or of the records between two.
class Sums {
public:
    Sums(const LightRecords& records, int at, int since = -1)
        : m_records(records)
        , m_at(at)
        , m_since(since)
    {
    }

    std::int64_t operator()(int field) const
    {
        // The fields are running totals, so a window is a difference: 62 at the newest record less
        // 32 at the earlier one leaves 30. At the first record there is nothing to subtract, and
        // its whole total counts.
        std::int64_t before = m_since < 0 || m_at == 0 ? 0 : m_records.Count(m_since, field);
        // A total that drops between the two records gives 0, not a negative part.
        return std::max<std::int64_t>(m_records.Count(m_at, field) - before, 0);
    }

private:
    const LightRecords& m_records;
    int m_at;
    int m_since;
};

LightParts ReadStates(const LightKind& kind, const Sums& sum)
{
    // The counts of falling and rising issues include those at the limit, which are taken out here
    // so that no issue counts twice: 203 down with 3 at the limit become 3 and 200.
    auto split = [&](int lower, int down, int unchanged, int up, int upper) -> LightParts {
        return { sum(lower), std::max<std::int64_t>(sum(down) - sum(lower), 0), sum(unchanged),
            std::max<std::int64_t>(sum(up) - sum(upper), 0), sum(upper) };
    };
    return kind.rule == LightKind::IssueStates
        ? split(FieldDownLimitIssues, FieldDownIssues, FieldUnchangedIssues, FieldUpIssues, FieldUpLimitIssues)
        : split(FieldDownLimitVolume, FieldDownVolume, FieldUnchangedVolume, FieldUpVolume, FieldUpLimitVolume);
}

// In hundredths of a lot. Without new orders the average is that of the day.
std::int64_t ReadAverage(const LightRecords& records, int at, int since, int average, int volume, int orders)
{
    Sums window(records, at, since);
    auto count = window(orders);
    // Multiplying first keeps two decimals in the integer division: 90 lots in 30 orders give 9000
    // / 30 = 300, that is 3.00 lots.
    return since < 0 || count == 0 ? records.Count(at, average) : window(volume) * 100 / count;
}

LightParts ReadAverages(const LightRecords& records, int at, int since)
{
    return { ReadAverage(records, at, since, FieldAverageAskSize, FieldTotalAskVolume, FieldTotalAskOrders),
        ReadAverage(records, at, since, FieldAverageBidSize, FieldTotalBidVolume, FieldTotalBidOrders) };
}

// What was traded while the price fell, and while it rose.
LightParts ReadTickVolumes(const LightRecords& records, int from, int to)
{
    LightParts parts {};
    // Each step needs the record before it, so the loop starts at 1 at the earliest.
    for (int index = std::max(from, 1); index <= to; ++index) {
        // Widened to 64 bits, because a missing price is INT_MIN and the difference could overflow
        // an int.
        auto step = records.get(index, FieldPrice) - std::int64_t(records.get(index - 1, FieldPrice));
        if (step != 0)
            parts[step < 0 ? 0 : 1] += records.Count(index, FieldLastVolume);
    }
    return parts;
}

LightParts ReadParts(const LightKind& kind, const LightRecords& records, int at, int since)
{
    Sums sum(records, at, since);
    switch (kind.rule) {
    case LightKind::AverageSizes:
        return ReadAverages(records, at, since);
    case LightKind::IssueStates:
    case LightKind::IssueValues:
        return ReadStates(kind, sum);
    case LightKind::TickVolumes:
        return ReadTickVolumes(records, std::max(since, 0), at);
    default:
        return { sum(kind.left), sum(kind.right) };
    }
}

}

LightValues ReadLightValues(const LightKind& kind, const LightRecords& records)
{
    if (records.count <= 0)
        return {};
    auto now = FindBefore(records, records.count - 1, 0);
    auto before = FindBefore(records, now, ComparedMinutes);
    constexpr int WholeDay = -1;
    LightValues values { .main = ReadParts(kind, records, now, WholeDay), .time = records.get(now, FieldTime) };
    // For these kinds the second view is the window that ends now. The others read the totals as
    // they stood at the earlier record, and move on towards now while that view is all zero.
    if (kind.comparison == LightKind::WithDay) {
        values.other = ReadParts(kind, records, now, before);
        return values;
    }
    // A young day is compared with its first record that says anything.
    do
        values.other = ReadParts(kind, records, before, WholeDay);
    while (values.other == LightParts {} && ++before < now);
    return values;
}

std::array<int, 5> CalcLightShares(const LightParts& parts, bool hasFiveParts)
{
    constexpr int Whole = 10000;
    auto sum = std::accumulate(parts.begin(), parts.end(), std::int64_t(0));
    // Without anything to share, all shares are 0 and don't add up to 10000.
    if (sum <= 0)
        return {};
    auto shareOf = [&](std::int64_t part) { return static_cast<double>(part) * Whole / static_cast<double>(sum); };
    if (!hasFiveParts) {
        // Only the left share is rounded, downwards, and the right one takes the rest: parts of 1
        // and 2 give 3333 and 6667.
        auto left = static_cast<int>(shareOf(parts[0]));
        return { left, Whole - left };
    }
    const double exact[] = { shareOf(parts[0] + parts[1]), shareOf(parts[2]), shareOf(parts[3] + parts[4]) };
    int rounded[3];
    int worst = 0;
    for (int index = 0; index < 3; ++index) {
        rounded[index] = static_cast<int>(std::lround(exact[index]));
        if (std::abs(rounded[index] - exact[index]) > std::abs(rounded[worst] - exact[worst]))
            worst = index;
    }
    // The rounded shares can miss 10000 by a little, and the one with the largest rounding error
    // absorbs it. Three equal parts give 3333 each, 9999 together, so the first becomes 3334.
    rounded[worst] += Whole - rounded[0] - rounded[1] - rounded[2];
    // The share of a limit is rounded on its own, so it is capped by the share that contains it.
    return { std::min(static_cast<int>(std::lround(shareOf(parts[0]))), rounded[0]), rounded[0], rounded[1], rounded[2],
        std::min(static_cast<int>(std::lround(shareOf(parts[4]))), rounded[2]) };
}
