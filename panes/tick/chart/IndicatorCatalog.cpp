/*
 * Holds the fixed table of intraday indicators and answers which of them fit a symbol. MakeCatalog
 * expands Originals and Shares into one vector indexed by id, which FindIntradayIndicator builds
 * on its first call and hands out pointers into. The methods of IntradayIndicator then adapt a row
 * to the symbol type, from its source and data sets to its legend and unit. A new indicator needs
 * its row, a name id, a legend text and a LastId that covers it, and it is offered once
 * GetOfferedIndicators lists it.
 */
#include "panes/tick/chart/IndicatorCatalog.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/text/Texts.h"
#include "util/TextLists.h"

#include <algorithm>

using namespace market;

namespace {

using Source = IntradayIndicator::Source;
using enum IntradayIndicator::LineStyle;
using enum IntradayIndicator::Step;
using enum IntradayIndicator::Needs;
using enum IntradayIndicator::Kind;
using enum IntradayIndicator::Unit;

constexpr UINT FirstNameId = 43300, FirstLegendId = 43900;
constexpr UINT LateNameIds[] = { 43399, 43725, 43726, 43369, 43727, 43730, 43731, 43732, 43733, 43734 };
// LateNameIds is indexed by the id less this one, so it needs an entry for each id from 69 up to
// LastId, in order.
constexpr int FirstLateName = 69;
constexpr UINT TenThousandTradesId = 43980;

// The order of the fields matters: an indicator in Shares shows the share of the first value, so
// swapping the two would turn its percentage round. Sources below reuse this field list, so a
// change here reaches them too.
constexpr Source Sides { SetRunningTotals, { FieldOuterVolume, FieldInnerVolume } };
constexpr Source SideSizes { SetRunningTotals, Sides.fields, { FieldOuterTrades, FieldInnerTrades } };
constexpr Source UpDownVolumes { SetRunningTotals, { FieldUpVolume, FieldDownVolume } };
constexpr Source OrderVolumes { SetOrderStatistics, { FieldTotalBidVolume, FieldTotalAskVolume, FieldTradedLots } };
constexpr Source OrderCounts { SetOrderStatistics, { FieldTotalBidOrders, FieldTotalAskOrders, FieldTradeCount } };
constexpr Source OrderSizes { SetOrderStatistics, { FieldAverageBidSize, FieldAverageAskSize, FieldAverageTradeSize },
    {}, 100 };
constexpr Source MarketOrderSizes { SetMarketOrders, OrderVolumes.fields, OrderCounts.fields };
constexpr Source SideIssues { SetSideIssues, { FieldOuterIssues, FieldInnerIssues } };
constexpr Source SideValues { SetSideValues, Sides.fields };
constexpr Source UpDownIssues { SetUpDownIssues, { FieldUpIssues, FieldDownIssues } };
constexpr Source LimitIssues { SetUpDownIssues, { FieldUpLimitIssues, FieldDownLimitIssues } };
constexpr Source UpDownValues { SetUpDownValues, UpDownVolumes.fields };

constexpr Source In(int set, Source source)
{
    source.set = set;
    return source;
}
constexpr Source DepthVolumes(int set)
{
    return { set, { FieldDepthBidVolume, FieldDepthAskVolume } };
}
constexpr Source DepthValues(int set)
{
    return { set, { FieldDepthBidValue, FieldDepthAskValue } };
}
// The field goes into the third place, just as FindIndicatorRange looks at the third value for a
// style without two or three lines. Indicators 37 and 63 read the same field and differ in the
// divisor, 1 and -1.
constexpr Source Single(int set, int field, double divisor = 1)
{
    return { set, { 0, 0, field }, {}, divisor };
}

// Those that aren't the share of another.
constexpr IntradayIndicator Originals[] = {
    { 1, Sides, {}, TwoLines, Volume, Lots },
    { 3, SideSizes, {}, TwoLines, Average, PlainLots },
    { 5, DepthVolumes(SetDepth), {}, TwoLines, Orders, Lots },
    { 7, UpDownVolumes, {}, TwoLines, Volume, Lots },
    { 9, SideIssues, In(SetSideIssuesNoWarrants, SideIssues), TwoLines, Count, Issues },
    { 11, SideValues, In(SetSideValuesNoWarrants, SideValues), TwoLines, Amount },
    { 13, OrderVolumes, In(SetMarketOrders, OrderVolumes), ThreeLines, Orders, Lots },
    { 15, OrderVolumes, In(SetMarketOrders, OrderVolumes), OneLine, Orders, Lots, Difference, NeedsSecond },
    { 16, OrderCounts, {}, OneLine, Orders, Trades, Difference, NeedsSecond },
    { 17, OrderSizes, MarketOrderSizes, TwoLines, Average, PlainLots },
    { 19, DepthValues(SetDepth), {}, TwoLines, Amount },
    { 21, { SetDepth, { FieldDepthBidVolume } }, {}, OneLine, Percent, PercentSign, Quotient, NeedsSecond, 21 },
    { 22, { SetDepth, { FieldDepthAskVolume } }, {}, OneLine, Percent, PercentSign, Quotient, NeedsSecond, 22 },
    { 23, DepthVolumes(SetEffectiveDepth), {}, TwoLines, Orders, Lots },
    { 25, DepthValues(SetEffectiveDepth), {}, TwoLines, Amount },
    { 27, DepthVolumes(SetHeavyweightDepth), {}, TwoLines, Orders, Lots },
    { 29, DepthValues(SetHeavyweightDepth), {}, TwoLines, Amount },
    { 31, UpDownIssues, In(SetUpDownIssuesNoWarrants, UpDownIssues), TwoLines, Count, Issues },
    { 33, LimitIssues, In(SetUpDownIssuesNoWarrants, LimitIssues), TwoLines, Count, Issues },
    { 34, UpDownValues, In(SetUpDownValuesNoWarrants, UpDownValues), TwoLines, Amount },
    { 36, { SetChartMinutes, { FieldBarTotalVolume } }, {}, OneLine, Percent, PercentSign, Quotient, NeedsSecond, 36 },
    { 37, Single(SetRunningTotals, FieldMinuteBasis), {}, OneLine, Price },
    { 38, OrderVolumes, {}, TwoLines, Orders, Lots },
    { 40, OrderVolumes, {}, OneLine, Orders, Lots, Difference, NeedsFirst },
    { 41, OrderCounts, {}, TwoLines, Orders, Trades },
    { 42, OrderSizes, {}, TwoLines, Average, Contracts },
    { 44, { SetMinutes }, {}, OneLine, Price },
    { 45, OrderCounts, In(SetMarketOrders, OrderCounts), ThreeLines, Orders, Trades },
    { 47, SideSizes, {}, TwoLines, Average, Contracts },
    { 49, DepthVolumes(SetDepth), {}, TwoLines, Orders, Lots },
    { 51, Single(SetOptionValues, FieldDelta), {}, OneLine, Greek },
    { 52, Single(SetOptionValues, FieldGamma), {}, OneLine, Greek },
    { 53, Single(SetOptionValues, FieldTheta), {}, OneLine, Greek },
    { 54, Single(SetOptionValues, FieldVega), {}, OneLine, Greek },
    { 55, Single(SetOptionVolatility, FieldVolatility), {}, OneLine, Volatility, PercentSign },
    { 56, Single(SetOptionValues, FieldImpliedVolatility), {}, OneLine, Volatility, PercentSign },
    { 57, Single(SetOptionValues, FieldTheoryPrice), {}, OneLine, Price },
    { 58, Single(SetOptionValues, FieldRho), {}, OneLine, Greek },
    { 59, Single(SetOptionVolatility, FieldPutCallVolume), {}, OneLine, Ratio },
    { 60, Single(SetOptionValues, FieldExerciseProbability), {}, OneLine, Volatility, PercentSign },
    { 61, Single(SetOptionValues, FieldImpliedExerciseProbability), {}, OneLine, Volatility, PercentSign },
    { 62, Single(SetOptionValues, FieldTimeValue), {}, OneLine, Price },
    { 63, Single(SetRunningTotals, FieldMinuteBasis, -1), {}, OneLine, Price },
    { 64, Single(SetVolatilityIndex, FieldVolatilityIndex), {}, OneLine, Average },
    { 65, { SetMarketOrders, { FieldTotalBidVolume, FieldTradedLots } }, {}, OneLine, Orders, Lots, Difference },
    { 66, { SetMarketOrders, { FieldTotalAskVolume, FieldTradedLots } }, {}, OneLine, Orders, Lots, Difference },
    { 67, { SetRunningTotals, { FieldTotalAskVolume, FieldTotalBidVolume, FieldTotalBidVolume } }, {}, OneLine, Orders,
        Lots },
    { 68, { SetRunningTotals, { FieldTotalBidVolume, FieldTotalAskVolume, FieldTotalAskVolume } }, {}, OneLine, Orders,
        Lots },
    { 69, DepthVolumes(SetDepth), {}, NoLine, Orders, NoUnit, Difference },
    { 70, DepthVolumes(SetEffectiveDepth), {}, NoLine, Orders, NoUnit, Difference },
    { 71, DepthVolumes(SetHeavyweightDepth), {}, NoLine, Orders, NoUnit, Difference },
    { 72, { SetRunningTotals, { FieldTotalBidVolume, FieldTotalAskVolume, FieldTotalAskVolume } }, {}, NoLine, Orders },
    { 73, { SetRunningTotals, { FieldFilledBidOrders, FieldFilledAskOrders } }, {}, NoLine, Orders, NoUnit,
        Difference },
    { 74, { SetRunningTotals }, {}, Bars, Count, PlainLots },
    { 75, { SetRunningTotals }, {}, Bars, Count, PlainLots },
    { 76, { SetRunningTotals }, {}, Bars, Count, PlainLots },
    { 77, { SetRunningTotals }, {}, Bars, Count, PlainLots },
    { 78, Single(SetRunningTotals, FieldBorrowableVolume), {}, Bars, Count, PlainLots },
};

// Each is the share that the first value of the indicator before it has of both.
constexpr int Shares[] = { 2, 4, 6, 8, 10, 12, 14, 18, 20, 24, 26, 28, 30, 32, 35, 39, 43, 46, 48, 50 };
// MakeCatalog sizes the catalog by LastId and fills it by id without a check, so LastId must not
// be lower than the highest id in Originals or Shares.
constexpr int LastId = 78, OrderCountShare = 46;

std::vector<IntradayIndicator> MakeCatalog()
{
    std::vector<IntradayIndicator> all(LastId + 1);
    for (auto& each : Originals)
        all[each.id] = each;
    // Has to follow the originals, because each share copies from the slot before it: 2 takes the
    // source of 1, and 35 that of 34. The vector already has its full size, so the reference stays
    // valid during the assignment.
    for (int id : Shares) {
        auto& companion = all[id - 1];
        // Indicator 46 gets an empty market source instead of that of 45, so GetSource gives it
        // the order statistics for every symbol type. The last member keeps the id of the
        // indicator that it is the share of.
        all[id] = { id, companion.source, id == OrderCountShare ? Source() : companion.marketSource, OneLine, Percent,
            PercentSign, Share, IsTypeAmong(id, 39, 43, OrderCountShare) ? NeedsBoth : NeedsNothing, id - 1 };
    }
    return all;
}

bool IsContract(int type)
{
    return IsTypeAmong(type, TypeFutures, TypeOption);
}

}

// A set of 0 means that there is no separate market source. Indicator 9 reads
// SetSideIssuesNoWarrants for the market index and SetSideIssues for a sector index, while 5 reads
// SetDepth for both. The result refers into the indicator and lives no longer than it.
const Source& IntradayIndicator::GetSource(int symbolType) const
{
    return symbolType == TypeMarketIndex && marketSource.set != 0 ? marketSource : source;
}

IntradayIndicator::LineStyle IntradayIndicator::GetLineStyle(int symbolType) const
{
    constexpr int AverageOrders = 17;
    // Both sources of indicator 17 carry a third field, but just these two index types draw it.
    // With ThreeLines, FindIndicatorRange counts that value in as well, so the scale depends on
    // this choice too.
    return id == AverageOrders && IsTypeAmong(symbolType, TypeMarketIndex, TypeEmergingIndex) ? ThreeLines : lineStyle;
}

std::vector<int> IntradayIndicator::GetDataSets(int symbolType) const
{
    int set = GetSource(symbolType).set;
    // The first case that matches wins. At the market index, indicator 13 gets its own set and
    // those of the call and put warrants; an indicator on market orders that also matches a case
    // below doesn't get the extra set named there.
    if (set == SetMarketOrders && symbolType == TypeMarketIndex)
        return { set, SetCallWarrantOrders, SetPutWarrantOrders };
    if (id == IndicatorBidEagerness || id == IndicatorAskEagerness)
        return { set, SetOrderStatistics };
    if (id == IndicatorBidsLessTrades || id == IndicatorAsksLessTrades || id == IndicatorOrdersLessTrades)
        return { set, SetChartMinutes };
    return { set };
}

CString IntradayIndicator::GetName() const
{
    // Indicator 2 has the name 43302, while 69 takes the first entry of the separate table, 43399.
    return GetString(id < FirstLateName ? FirstNameId + static_cast<UINT>(id) : LateNameIds[id - FirstLateName]);
}

// The text holds the three names for stocks and then those for contracts.
std::array<CString, 3> IntradayIndicator::GetLegendNames(int symbolType) const
{
    std::array<CString, 3> names;
    CStringArray parts;
    SplitToArray(GetString(FirstLegendId + static_cast<UINT>(id)), &parts, ';', FALSE);
    // The part number runs on from name to name, starting at 3 for futures and options. A text
    // that ends early leaves the rest empty: with four parts, a contract gets one name and two
    // empty ones.
    for (int part = IsContract(symbolType) ? 3 : 0; auto& name : names)
        name = part < parts.GetSize() ? parts[part++] : CString();
    if (id == IndicatorBidEagerness || id == IndicatorAskEagerness)
        names[0] = names[1] = CString();
    return names;
}

CString IntradayIndicator::GetUnitText(int symbolType) const
{
    switch (unit) {
    case Lots:
        // Goes with ChooseFormat, which divides orders by 10000 for exchange indexes: 1234567 lots
        // are labelled 123.46 and need this unit. Changing one without the other would put the
        // texts off by that factor.
        return GetString(IsExchangeIndex(symbolType) ? texts::TenThousandLots
                : IsContract(symbolType)             ? texts::Contracts
                                                     : texts::Lots);
    case Contracts:
        return GetString(texts::Contracts);
    case Issues:
        return GetString(texts::Companies);
    case Trades:
        return GetString(IsExchangeIndex(symbolType) ? TenThousandTradesId : texts::OrderCount);
    case PlainLots:
        return GetString(texts::Lots);
    case PercentSign:
        return "%";
    case NoUnit:
        break;
    }
    return {};
}

// Aliases are translated first, so the indicator returned carries its catalog id: 501 leads to 60,
// 701 to 5 and 712 to 30. An id without a row, such as 0, 79 or 503, gives null.
const IntradayIndicator* FindIntradayIndicator(int id)
{
    constexpr int FirstOptionAlias = 501, OptionAliases[] = { 60, 61 };
    constexpr int FirstDepthAlias = 701, DepthAliases[] = { 5, 6, 19, 20, 23, 24, 25, 26, 27, 28, 29, 30 };
    // Built once and not changed afterwards, so the pointers handed out stay valid from call to
    // call.
    static const auto catalog = MakeCatalog();
    if (id >= FirstOptionAlias && id < FirstOptionAlias + std::ssize(OptionAliases))
        id = OptionAliases[id - FirstOptionAlias];
    else if (id >= FirstDepthAlias && id < FirstDepthAlias + std::ssize(DepthAliases))
        id = DepthAliases[id - FirstDepthAlias];
    return id >= 1 && id <= LastId ? &catalog[id] : nullptr;
}

// The order of each list matters, as GetDefaultIndicator takes the first entry. The lists hold
// catalog ids and no aliases.
std::vector<int> GetOfferedIndicators(int symbolType, int subType)
{
    constexpr int FirstHongKongFutures = 301, LastHongKongFutures = 304;
    switch (symbolType) {
    case TypeStock:
        return { 1, 2, 3, 4, 5, 6, 7, 8, 78 };
    case TypeMarketIndex:
        return { 9, 10, 11, 12, 13, 14, 15, 45, 17, 18, 5, 6, 19, 20, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33, 34,
            35, 7, 8, 65, 66 };
    case TypeSectorIndex:
        return { 9, 10, 11, 12, 5, 6, 19, 20, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33, 34, 35, 36, 7, 8 };
    case TypeSubIndustryIndex:
        return { 9, 10, 11, 12, 31, 32, 33, 34, 35, 7, 8 };
    case TypeFutures:
        // These futures go without the depth pair 49 and 50, the order indicators 38 to 43, and
        // 64, 67 and 68.
        if (subType >= FirstHongKongFutures && subType <= LastHongKongFutures)
            return { 1, 2, 47, 48, 7, 8, 37, 63 };
        return { 1, 2, 47, 48, 49, 50, 7, 8, 37, 63, 38, 39, 40, 41, 42, 43, 64, 67, 68 };
    case TypeOtherIndex:
        return { 1, 2, 3, 4, 5, 6, 7, 8, 37, 63, 38, 39, 40, 41, 42, 43 };
    case TypeOption:
        return { 1, 2, 47, 48, 49, 50, 7, 8, 38, 39, 40, 41, 42, 43, 44, 62, 55, 60, 57, 51, 52, 53, 54, 58, 56, 61, 59,
            64, 67, 68 };
    case TypeOptionSpot:
        return { 64 };
    case TypeEmergingIndex:
        return { 13, 14, 15, 45, 17, 18, 31, 32, 34, 35, 7, 8 };
    case TypeEmergingStock:
        return { 7, 8, 78 };
    case TypeForeignIndexFutures:
        return { 37, 63, 7, 8 };
    default:
        return {};
    }
}

bool IsIndicatorOffered(int symbolType, int subType, int id)
{
    // An alias such as 701 isn't found here even where 5 is offered, so the id to pass is that of
    // the indicator which FindIntradayIndicator returns.
    return std::ranges::count(GetOfferedIndicators(symbolType, subType), id) > 0;
}

int GetDefaultIndicator(int symbolType, int subType)
{
    if (symbolType < TypeStock || symbolType > TypeBond)
        return UnknownTypeIndicator;
    auto offered = GetOfferedIndicators(symbolType, subType);
    // A type within the bounds above but without a list gives 0, for which FindIntradayIndicator
    // returns null. A stock gives 1.
    return offered.empty() ? 0 : offered.front();
}
