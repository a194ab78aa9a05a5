/*
 * Decides which fields and which extra parts a quote panel shows for a symbol. PlanQuotePanel
 * takes the symbol type and the wanted form; the full form goes on to PlanFullPanel, which has
 * helpers for indexes and general stocks. Most upper lists grow from GetUsualFields, to which a
 * middle pair and closing rows are added. Every list is flat, the left half first and the right
 * half after it, so code that adds a row must put one field into each half. No state is kept here
 * between calls.
 */
#include "panes/tick/quotes/QuotePlan.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/quotes/QuoteCells.h"
#include "panes/tick/TickChildWnd.h"

using namespace market;

namespace {

using Fields = std::vector<int>;

constexpr int NoInOutAttribute = 7;

// The rows that most kinds have, with one more under the change and any number at the end.
Fields GetUsualFields(std::pair<int, int> middle = {}, std::initializer_list<std::pair<int, int>> last = {})
{
    std::vector<std::pair<int, int>> rows { { FieldPrice, FieldTime }, { FieldChange, FieldLastVolume },
        { FieldChangeRatio, FieldVolume }, { FieldHigh, FieldPreviousVolume }, { FieldLow, FieldReference },
        { FieldAverage, FieldOpen } };
    rows.insert(rows.end(), last);
    Fields left, right;
    for (auto [first, second] : rows) {
        left.push_back(first);
        right.push_back(second);
    }
    // A first field of 0 means no middle pair. The two go in at different depths: the left one
    // becomes the fourth on its side, the right one the fifth. Six rows thus become seven, with
    // the left one beside the previous volume and the right one beside the high.
    if (middle.first) {
        left.insert(left.begin() + 3, middle.first);
        right.insert(right.begin() + 4, middle.second);
    }
    left.insert(left.end(), right.begin(), right.end());
    return left;
}

// Needs halves of equal length. With 12 fields, the left one goes in at index 6 and so ends the
// left half, and the right one goes to the end: together they form the seventh row of 14 fields.
void AddRow(Fields& fields, int left, int right)
{
    fields.insert(fields.begin() + std::ssize(fields) / 2, left);
    fields.push_back(right);
}

Fields GetContractFields(int type)
{
    return GetUsualFields({ type == TypeOption ? FieldIntrinsicValue : FieldSpread, FieldOpenInterest });
}

Fields GetShortStockFields()
{
    return GetUsualFields({}, { { FieldAmplitude, FieldValue }, { FieldInnerVolume, FieldOuterVolume } });
}

Fields GetUpperFields(int type)
{
    Fields fields;
    switch (type) {
    case TypeStock:
        fields = GetShortStockFields();
        AddRow(fields, FieldEstimatedVolume, FieldPriceEarnings);
        return fields;
    case TypeMarketIndex:
        return GetUsualFields({}, { { FieldEstimatedVolume, FieldSpread } });
    case TypeSectorIndex:
    case TypeSubIndustryIndex:
    case TypeEmergingIndex:
    case TypeEmergingStock:
    case TypeGeneralIndex:
    case TypeBondMarket:
    case TypeBond:
        return GetUsualFields();
    case TypeFutures:
    case TypeOption:
        // Seven contract rows and three of totals make 20 fields. The full form takes the contract
        // list without the totals.
        fields = GetContractFields(type);
        AddRow(fields, FieldTotalBidVolume, FieldTotalAskVolume);
        AddRow(fields, FieldTotalBidOrders, FieldTotalAskOrders);
        AddRow(fields, FieldAverageBidSize, FieldAverageAskSize);
        return fields;
    case TypeOtherIndex:
        return GetContractFields(type);
    case TypeFuturesSpot:
    case TypeOptionSpot:
    case TypeForeignIndexSpot:
        return { FieldPrice, FieldChange, FieldChangeRatio, FieldHigh, FieldTime, FieldReference, FieldOpen, FieldLow };
    case TypeGeneralFuturesSpot:
        return { FieldPrice, FieldChange, FieldChangeRatio, FieldHigh, FieldLow, FieldTime, FieldReference, FieldOpen };
    case TypeForeignIndexFutures:
    case TypeGeneralFutures:
        fields = GetContractFields(type);
        // The ask must go in before the bid. Of 14 fields the right half starts at index 7, so
        // index 8 is just under the time; the bid then goes under the price, and the two share the
        // second row. With the bid in first, the same sum would put the ask above the time.
        fields.insert(fields.begin() + std::ssize(fields) / 2 + 1, FieldAsk);
        fields.insert(fields.begin() + 1, FieldBid);
        if (type == TypeGeneralFutures)
            AddRow(fields, FieldBidVolumes, FieldAskVolumes);
        return fields;
    case TypeGeneralStock:
        return GetUsualFields({}, { { FieldBidVolumes, FieldAskVolumes } });
    case TypeCurrency:
        return { FieldPrice, FieldBid, FieldChange, FieldChangeRatio, FieldPreviousRate, FieldHigh, FieldLow,
            FieldAverage, FieldTime, FieldAsk, FieldBank, FieldLastVolume, FieldVolume, FieldPreviousVolume,
            FieldReference, FieldOpen };
    default:
        return {};
    }
}

Fields GetLowerFields(int type)
{
    switch (type) {
    case TypeMarketIndex:
        return { FieldUpIssues, FieldDownIssues, FieldUnchangedIssues, FieldTotalBidVolume, FieldTotalAskVolume,
            FieldBidAskDifference, FieldTradedLots, FieldInnerVolume, FieldOuterVolume, FieldAverageBidSize,
            FieldAverageAskSize, FieldBidAskRatio };
    case TypeSectorIndex:
    case TypeSubIndustryIndex:
    case TypeEmergingIndex:
        // Counts of issues stand on the left beside volumes on the right. The last row differs:
        // the emerging index has total bid and ask volumes where the others have the issues at
        // their limits.
        return { FieldInnerIssues, FieldOuterIssues, FieldUnchangedIssues, FieldUpIssues, FieldDownIssues,
            type == TypeEmergingIndex ? FieldTotalBidVolume : FieldUpLimitIssues, FieldInnerVolume, FieldOuterVolume,
            FieldUnchangedVolume, FieldUpVolume, FieldDownVolume,
            type == TypeEmergingIndex ? FieldTotalAskVolume : FieldDownLimitIssues };
    case TypeGeneralStock:
        // Reached through the stacked form, since the full form plans a general stock without a
        // lower list.
        return { FieldBidPrices, FieldBidVolumes, FieldAskPrices, FieldAskVolumes };
    default:
        return {};
    }
}

QuotePlan PlanIndex(int type)
{
    return { GetUpperFields(type), true, type == TypeMarketIndex, GetLowerFields(type) };
}

QuotePlan PlanGeneralStock(const CStockKey& key)
{
    constexpr int HongKongBond = 201;
    QuotePlan plan { .upper = GetUsualFields(),
        .hasInOutRow = GetSymbolAttrV1(NoInOutAttribute, &key) != 1,
        .followsTextWidths = true };
    // More than one level gives the rows of a stock and a ladder. A single level gives rows for
    // the best bid and ask instead, and depthLevels stays 0 so that no ladder is placed. With no
    // level the usual rows stand alone.
    if (int levels = GetDepthLevels(key), subType = key.GetSubType(); levels > 1) {
        plan.upper = GetUpperFields(TypeStock);
        plan.depthLevels = levels;
        if (subType == SubTypeHongKongShare || (subType >= HongKongBond && subType <= SubTypeHongKongWarrant))
            AddRow(plan.upper, FieldEarningsPerShare, FieldTradingUnit);
    } else if (levels == 1) {
        AddRow(plan.upper, FieldBidPrices, FieldAskPrices);
        if (!key.IsMyID(GetString(texts::RateWithoutVolumes)))
            AddRow(plan.upper, FieldBidVolumes, FieldAskVolumes);
    }
    return plan;
}

QuotePlan PlanFullPanel(const CStockKey& key)
{
    switch (int type = key.GetSymbolType()) {
    case TypeStock:
    case TypeEmergingStock:
        return { .upper = GetUpperFields(type), .hasInOutRow = true, .depthLevels = DepthLevels };
    case TypeFutures:
    case TypeOption:
        // The number of levels comes from the key here, while the stocks above have a fixed one.
        return { .upper = GetContractFields(type), .hasInOutRow = true, .depthLevels = GetDepthLevels(key) };
    case TypeMarketIndex:
    case TypeSectorIndex:
    case TypeSubIndustryIndex:
    case TypeEmergingIndex:
        return PlanIndex(type);
    case TypeGeneralIndex:
        // A Chinese index is planned as a sub-industry index and so gets the lower list too; other
        // general indexes have the upper rows alone.
        return key.GetSubType() == SubTypeChineseIndex ? PlanIndex(TypeSubIndustryIndex)
                                                       : QuotePlan { GetUpperFields(type) };
    case TypeGeneralStock:
        return PlanGeneralStock(key);
    case TypeBond:
        return { .upper = GetUpperFields(type), .hasDealers = true, .followsTextWidths = true };
    default:
        return { GetUpperFields(type) };
    }
}

}

QuotePlan PlanQuotePanel(const CStockKey& key, QuoteForm form)
{
    int type = key.GetSymbolType();
    QuotePlan plan { GetUpperFields(type), form != QuoteForm::Rows };
    // Returns before followsTextWidths is set below, so the full form keeps the choice that
    // PlanFullPanel made for the type.
    if (form == QuoteForm::Full)
        return PlanFullPanel(key);
    if (form == QuoteForm::Compact) {
        // Types other than these three get an empty plan. A stock keeps its ladder but loses the
        // row of estimated volume and price-earnings, which leaves eight rows of nine.
        plan = IsTypeAmong(type, TypeStock, TypeFutures, TypeOption) ? PlanFullPanel(key) : QuotePlan();
        if (type == TypeStock)
            plan.upper = GetShortStockFields();
    } else if (form == QuoteForm::Stacked) {
        bool hasBreadth
            = type == TypeGeneralIndex && IsTypeAmong(key.GetSubType(), SubTypeChineseIndex, SubTypeHongKongIndex);
        plan = PlanIndex(hasBreadth ? TypeSubIndustryIndex : type);
    } else if (form == QuoteForm::WithDepth)
        plan.depthLevels = DepthLevels;
    plan.followsTextWidths = true;
    return plan;
}
