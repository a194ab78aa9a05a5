/*
 * Formats the cells of an existing row anew and replaces those that differ. UpdateRow and
 * UpdateRowForTick each describe their call in an Update, and UpdateCells applies it to one cell
 * or to the row. Apply then sorts the result into three cases with the help of IsNews: news, which
 * may be highlighted, a mere change of color, and no change.
 */
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "platform/text/time.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/quote/QuoteFormatter.h"
#include "ui/quote/QuoteSortState.h"

// One call's work on a row.
struct CQuoteDataBuf::Update {
    enum class Market { BoardLots, ByField };

    bool Apply(CQuoteDataItem& cell) const;
    bool IsNews(const CQuoteDataItem& before, const CQuoteDataItem& now) const;

    QuoteFormatter formatter;
    CQuoteSortState* textState = nullptr;
    Market market = Market::BoardLots;
    bool isTrade = false;
    bool isOddLotTrade = false;
    int onlyField = 0;
    std::vector<int>* changedFields = nullptr;
    // Taken once per Update, so the cells changed by one call share a stamp and their marks can
    // end together.
    std::int64_t stamp = CTime::GetCurrentTime().GetTime() + 1;
};

// Is there more to show than another color?
bool CQuoteDataBuf::Update::IsNews(const CQuoteDataItem& before, const CQuoteDataItem& now) const
{
    auto field = now.fieldId;
    if (!now.IsSameCell(before))
        return true;
    // With the same text, only the odd-lot price can be news, by an odd-lot trade or a new market
    // state. A board-lot trade doesn't count.
    if (market == Market::ByField && IsOddLotField(field))
        return field == market::FieldOddLotPrice && (isOddLotTrade || now.quoteField872 != before.quoteField872);
    // A trade at the same price is news too, though the text stays.
    if (field == market::FieldPrice)
        return isTrade || now.statusCode != before.statusCode;
    if (field == market::FieldBid || field == market::FieldAsk)
        return now.quoteField12 != before.quoteField12;
    if (field == market::FieldRate)
        return isTrade && formatter.GetSymbolType() == market::TypeCurrency;
    return IsIdentityField(field) && now.statusCode != before.statusCode;
}

bool CQuoteDataBuf::Update::Apply(CQuoteDataItem& cell) const
{
    auto now = formatter.Format(cell.fieldId, stamp, &cell);
    if (IsNews(cell, now)) {
        now.highlight = IsHighlightField(now.fieldId) && !now.text.IsEmpty() && now.text != "--";
        if (textState && now.text != cell.text)
            textState->OfferText(now.fieldId, now.text);
    } else if (!cell.SameAttributes(now)) {
        // Painted anew, but not marked: the day's open hasn't changed because the last price has.
        now.highlight = cell.highlight && cell.changed;
        // With the old stamp, a running mark ends when it would have ended anyway.
        now.changeStamp = cell.changeStamp;
    } else {
        // Nothing to paint, but the next update has to compare with the latest source.
        cell.source = now.source;
        return false;
    }
    now.changed = 1;
    cell = std::move(now);
    if (changedFields)
        changedFields->push_back(cell.fieldId);
    return true;
}

int CQuoteDataBuf::UpdateCells(CQuoteDataArray& row, const Update& update) const
{
    if (update.onlyField > 0) {
        auto index = GetFieldIndex(update.onlyField);
        return index >= 0 && index < row.GetItemCount() && update.Apply(row.items[index]);
    }
    auto hasChanged = false;
    // Apply must run for each cell with a field, so its result is collected without stopping at
    // the first change.
    for (auto& cell : row.items)
        hasChanged |= cell.fieldId != 0 && update.Apply(cell);
    return hasChanged;
}

int CQuoteDataBuf::UpdateRow(CStockKey* key, CStockKey* relatedKey, const CQuoteCell* context, int rowKey,
    CQuoteSortState* textState, int force, int onlyField)
{
    auto* row = FindRow(rowKey);
    if (!key || !row)
        return 0;
    // Cleared first, so that a flag from an earlier call isn't taken for this one's.
    if (textState)
        textState->SetChanged(0);
    auto hasChanged = UpdateCells(*row,
        { .formatter { key, relatedKey, context },
            .textState = textState,
            .isTrade = force != 0,
            .onlyField = onlyField });
    TrackField79(key);
    // INT_MIN, for no value, leaves the maximum as it is.
    if (auto* ratio = FindCell(rowKey, market::FieldVolumeRatio))
        range160Max = std::max(range160Max, ratio->value);
    return hasChanged;
}

int CQuoteDataBuf::UpdateRowForTick(CStockKey* key, CStockKey* relatedKey, const CQuoteCell* context, int rowKey,
    CQuoteSortState* textState, bool isTrade, bool isOddLotTrade, std::vector<int>* changedFields)
{
    auto* row = FindRow(rowKey);
    if (!key || !row)
        return 0;
    return UpdateCells(*row,
        { .formatter { key, relatedKey, context },
            .textState = textState,
            .market = Update::Market::ByField,
            .isTrade = isTrade,
            .isOddLotTrade = isOddLotTrade,
            .changedFields = changedFields });
}
