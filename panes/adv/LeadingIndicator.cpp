/*
 * Holds the table of indicators and turns the raw fields of a stock key into numbers and texts. An
 * entry names the data sets, fields, units and colors of its values. Get picks the entry,
 * CountRecords tells how many records its sets have in common, and Read or ReadSample collects one
 * record through LeadingValue::Read, with NoNumber where a reading is missing.
 */
#include "panes/adv/LeadingIndicator.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "platform/res/module.h"

#include <algorithm>
#include <cmath>

using namespace market;

namespace {

constexpr UINT NamesBefore = 44004, MarketVolumeName = 47261;
constexpr UINT IssuesRatio = 40550, MoneyRatio = 40551, LotsRatio = 40552;
constexpr UINT IssuesText = 47361;
constexpr int FirstLineColor = 78, SecondLineColor = 75, CloseColor = 75, LeadColor = 78;
constexpr double TenThousand = 10000;

// Two lines of percents: issues or lots, and money.
constexpr LeadingIndicator Ratios(int id, UINT firstCaption, std::array<int, 4> sets, std::array<int, 4> fields)
{
    // Both arrays go in pairs, one pair for each line: sets holds the set since the open and that
    // of the newest sample, fields the part and what stands beside it. The third value keeps its
    // default shape None.
    auto ratio = [](int set, int latestSet, int field, int other, int color, UINT caption) {
        return LeadingValue { LeadingValue::Line, LeadingValue::Percent, set, latestSet, field, other, color, caption };
    };
    return { id, "TSE.TW",
        { ratio(sets[0], sets[1], fields[0], fields[1], FirstLineColor, firstCaption),
            ratio(sets[2], sets[3], fields[2], fields[3], SecondLineColor, MoneyRatio) } };
}

constexpr LeadingIndicator DepthRatios(int id, int set, int latestSet)
{
    // Both lines read the same set, so GetSets lists it twice.
    return Ratios(id, LotsRatio, { set, latestSet, set, latestSet },
        { FieldDepthBidVolume, FieldDepthAskVolume, FieldDepthBidValue, FieldDepthAskValue });
}

constexpr LeadingIndicator OneLine(int id, LeadingValue::Unit unit, int set, int latestSet, int field)
{
    // The 0 for the other field makes this a plain number, not a ratio.
    return { id, "TSE.TW", { LeadingValue { LeadingValue::Line, unit, set, latestSet, field, 0, FirstLineColor } } };
}

// The index, what it trades, and the indicator that runs ahead of it.
constexpr LeadingIndicator ChineseIndex(int id, const char* index, UINT indexName, UINT volumeName)
{
    // The order matters: HasVolume looks for bars in second place, and HitTest pairs the first
    // with the third. The first element has to name its type, or its braces would be taken for
    // those of the whole array.
    return { id, index,
        { LeadingValue {
              LeadingValue::Line, LeadingValue::Points, SetMinutes, 0, FieldBarClose, 0, CloseColor, 0, indexName },
            { LeadingValue::Bars, LeadingValue::Money, SetMinutes, 0, FieldBarVolume, 0, LeadColor, 0, volumeName },
            { LeadingValue::Line, LeadingValue::Points, SetLeadingIndex, 0, FieldBarClose, 0, LeadColor } } };
}

// Get finds an entry by its place, so ids must run from 1 without gaps. Those up to OfferedCount
// count as having samples and need a sample set for each value shown.
constexpr LeadingIndicator Indicators[] = {
    { 1, "TSE.TW",
        { LeadingValue {
              LeadingValue::Line, LeadingValue::Points, SetTrades, SetLeadingIndex, FieldPrice, 0, FirstLineColor },
            { LeadingValue::Bars, LeadingValue::Money, SetTrades, SetLeadingIndex, FieldLastVolume, 0, SecondLineColor,
                0, MarketVolumeName } } },
    Ratios(2, IssuesRatio, { SetSideIssues, SetLeadingSideIssues, SetSideValues, SetLeadingSideValues },
        { FieldOuterIssues, FieldInnerIssues, FieldOuterVolume, FieldInnerVolume }),
    DepthRatios(3, SetDepth, SetLeadingDepth),
    DepthRatios(4, SetEffectiveDepth, SetLeadingEffectiveDepth),
    DepthRatios(5, SetHeavyweightDepth, SetLeadingHeavyweightDepth),
    Ratios(6, IssuesRatio, { SetUpDownIssues, SetLeadingUpDownIssues, SetUpDownValues, SetLeadingUpDownValues },
        { FieldUpIssues, FieldDownIssues, FieldUpVolume, FieldDownVolume }),
    OneLine(7, LeadingValue::Money, SetDepth, SetLeadingDepth, FieldDepthBidValue),
    OneLine(8, LeadingValue::Money, SetDepth, SetLeadingDepth, FieldDepthAskValue),
    OneLine(9, LeadingValue::Issues, SetNewHighsLows, SetLeadingNewHighsLows, FieldNewHighIssues),
    OneLine(10, LeadingValue::Issues, SetNewHighsLows, SetLeadingNewHighsLows, FieldNewLowIssues),
    ChineseIndex(11, "000001.SH", 44017, 44019),
    ChineseIndex(12, "399001.SZ", 44018, 44020),
};
// Only the count is checked here, not the order of the ids.
static_assert(std::size(Indicators) == LeadingIndicator::Count);

}

double LeadingValue::Read(CStockKey& key, int fromSet, int index) const
{
    // INT_MIN marks a missing field and must be caught before scaling makes it look like an
    // ordinary number.
    auto value = key.GetTickField(fromSet, index, field);
    if (value == INT_MIN)
        return ::NoNumber;
    if (IsRatio()) {
        auto other = key.GetTickField(fromSet, index, otherField);
        // Added as double, since two large ints could overflow. Nothing on both sides gives no
        // ratio; 300 beside 100 gives 75.
        auto sum = static_cast<double>(value) + other;
        return other == INT_MIN || sum <= 0 ? ::NoNumber : 100.0 * value / sum;
    }
    // The key tells how many decimals its whole numbers carry: 1712345 with two becomes 17123.45.
    if (unit == Points)
        return value / std::pow(10.0, key.GetDecimalPt());
    return unit == Money ? value / TenThousand : value; // in hundreds of millions
}

CString LeadingValue::Format(double value, bool isSample) const
{
    if (value == ::NoNumber)
        return "--";
    switch (unit) {
    case Percent:
        return CString(FormatText("%.2f%%", value));
    case Money: // little is traded within a sample's seconds
        // A raw 123 is 0.0123 here and would show as 0.01 with two decimals.
        return CString(FormatText(isSample && shape == Bars ? "%.4f" : "%.2f", value))
            + GetString(texts::HundredMillion);
    case Issues:
        return CString(FormatText("%.0f", value)) + GetString(IssuesText);
    default:
        return CString(FormatText("%.2f", value));
    }
}

const LeadingIndicator& LeadingIndicator::Get(int id)
{
    // The table is static, so the reference stays valid and a LeadingChart can keep it.
    return Indicators[id >= 1 && id <= Count ? id - 1 : 0];
}

CString LeadingIndicator::GetName() const
{
    // Ids start at 1, so id 3 takes string 44007.
    return GetString(NamesBefore + static_cast<UINT>(id));
}

std::vector<int> LeadingIndicator::GetSets(bool ofSamples) const
{
    std::vector<int> sets;
    for (auto& value : values) {
        if (value.shape != LeadingValue::None)
            sets.push_back(ofSamples ? value.latestSet : value.set);
    }
    return sets;
}

int LeadingIndicator::CountRecords(CStockKey& key) const
{
    // The set furthest behind decides, so that no record is read before all its sets have it: 120
    // and 118 give 118.
    int count = INT_MAX;
    for (auto set : GetSets(false))
        count = std::min(count, key.GetTickCurrentIndex(set));
    return std::max(count, 0);
}

LeadingRecord LeadingIndicator::Read(CStockKey& key, int index) const
{
    // The time comes from the first value's set alone, so an index has to mean the same moment in
    // the other sets.
    LeadingRecord record { key.GetTickField(values[0].set, index, FieldTime) };
    for (std::size_t value = 0; value < values.size(); ++value) {
        // What the opening auction trades would dwarf the rest of the day.
        auto isOpening = index == 0 && values[value].shape == LeadingValue::Bars && values[value].set == SetTrades;
        // A value left out stays NoNumber, so neither the scales nor the curves take it up.
        if (values[value].shape != LeadingValue::None && !isOpening)
            record.values[value] = values[value].Read(key, values[value].set, index);
    }
    return record;
}

LeadingRecord LeadingIndicator::ReadSample(CStockKey& key) const
{
    // The newest sample is read at index 0 of its own set, where bars are not left out as in Read.
    // This is for indicators with samples; the others have 0 as their sample set.
    LeadingRecord record { key.GetTickField(values[0].latestSet, 0, FieldTime) };
    for (std::size_t value = 0; value < values.size(); ++value) {
        if (values[value].shape != LeadingValue::None)
            record.values[value] = values[value].Read(key, values[value].latestSet, 0);
    }
    return record;
}
