/*
 * Turns the quote fields of one industry into texts and numbers, and compares two such readings.
 * ReadSectorFigures starts from figures that read "--" or are empty and fills in what passes its
 * checks, so a missing field needs no handling of its own. The other functions work on that
 * result: the share difference is computed on demand, and column comparison and bar values both go
 * through it.
 */
#include "panes/sector/SectorFigures.h"

#include "libs/market/Quote.h"
#include "libs/quotes/PriceAge.h"
#include "panes/sector/SectorColumns.h"
#include "panes/sector/SectorModeData.h"

#include <cmath>

namespace {

// Damaged quotes show as missing ones.
constexpr int LowestChange = -100000, LargestRatio = 100000;

// INT_MIN stands for a field without a value, so a real 0 stays distinct from a missing one.
std::optional<int> ReadField(CStockKey& key, int field)
{
    int value = key.GetField(field);
    return value == INT_MIN ? std::nullopt : std::optional(value);
}

std::optional<double> ReadNumber(CStockKey& key, int field)
{
    CString text;
    auto value = key.GetDoubleFieldString(field, text);
    return value == market::NoNumber ? std::nullopt : std::optional(value);
}

}

SectorFigures ReadSectorFigures(CStockKey& key, bool hasMarketQuote, bool hasShortTime)
{
    constexpr int Unsigned = 1, WithoutPercent = 2, HoursAndMinutes = 5;
    SectorFigures figures;
    key.GetFieldString(market::FieldTime, figures.time);
    if (hasShortTime)
        figures.time = figures.time.Left(HoursAndMinutes);
    // The time is read before this check, so an industry without a valid quote still shows it
    // beside the "--" of the other columns.
    if (!key.IsQuoteValid())
        return figures;
    if (key.GetField(market::FieldPrice) > 0) {
        key.GetFieldString(market::FieldPrice, figures.index);
        figures.index += GetPriceAgeMark(key);
    }
    if (auto change = ReadField(key, market::FieldChange); change && *change >= LowestChange) {
        figures.change = change;
        key.GetFieldString(market::FieldChange, figures.changeText, Unsigned);
    }
    if (auto ratio = ReadField(key, market::FieldChangeRatio); ratio && std::abs(*ratio) <= LargestRatio) {
        figures.changeRatio = ratio;
        key.GetFieldString(market::FieldChangeRatio, figures.changeRatioText, WithoutPercent);
    }
    figures.turnover = ReadField(key, market::FieldVolume);
    if (hasMarketQuote)
        figures.share = ReadNumber(key, market::FieldTurnoverShare);
    // The average is scaled by 100 to match the share, which is in percent: 0.0525 becomes 5.25.
    if (auto average = ReadNumber(key, market::FieldAverageTurnoverShare))
        figures.averageShare = *average * 100;
    return figures;
}

double SubtractShares(double share, double usual)
{
    return static_cast<double>(std::lround((share - usual) * 100)) / 100;
}

std::optional<double> SectorFigures::GetShareDifference() const
{
    return share && averageShare ? std::optional(SubtractShares(*share, *averageShare)) : std::nullopt;
}

bool SectorFigures::IsSameIn(int column, const SectorFigures& other) const
{
    switch (column) {
    case SectorTime:
        return time == other.time;
    case SectorIndex:
        return index == other.index;
    case SectorChange:
        return change == other.change;
    case SectorChangeRatio:
        return changeRatio == other.changeRatio;
    case SectorTurnover:
        return turnover == other.turnover;
    case SectorShare:
        return share == other.share;
    case SectorAverageShare:
        return averageShare == other.averageShare;
    case SectorShareDifference:
        return GetShareDifference() == other.GetShareDifference();
    default:
        // A column without a figure of its own, such as the bar, counts as changed when anything
        // in the figures has.
        return *this == other;
    }
}

std::optional<double> SectorFigures::GetCompared(int kind) const
{
    switch (kind) {
    case CSectorModeData::KindChange:
        // The ratio is in hundredths of a percent, so 125 is compared as 1.25.
        return changeRatio ? std::optional(*changeRatio / 100.) : std::nullopt;
    case CSectorModeData::KindShare:
        return share;
    case CSectorModeData::KindShareDifference:
        return GetShareDifference();
    default:
        return {};
    }
}
