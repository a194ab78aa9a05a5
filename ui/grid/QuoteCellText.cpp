#include "ui/grid/QuoteCellText.h"

#include "libs/market/Quote.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "ui/grid/FieldRoles.h"
#include "ui/quote/QuoteDataItem.h"
#include "ui/quote/QuoteFields.h"
#include "util/ColorSet.h"
#include "util/Values.h"

namespace {

// Options have no totals of orders, most general indexes no inner and outer volume.
bool IsMeaningless(CStockKey& key, int field)
{
    if (key.GetSymbolType() == market::TypeOptionSpot)
        return (field >= market::FieldTotalBidVolume && field <= market::FieldTotalAskOrders)
            || field == market::FieldTradedLots;
    auto isSideVolume = field == market::FieldInnerVolume || field == market::FieldOuterVolume;
    return isSideVolume && key.GetSymbolType() == market::TypeGeneralIndex && key.GetSubType() != 1;
}

QuoteCellText Read(const QuoteCellSource& source)
{
    if (source.item)
        return { .text = source.item->text, .value = source.item->value };
    if (!source.key || IsMeaningless(*source.key, source.field))
        return {};
    CQuoteDataItem item;
    FormatQuoteField(source.key, source.key->next.get(), source.field, item);
    return { .text = std::move(item.text), .value = item.value };
}

QuoteCellText FormatLabel(const QuoteCellSource& source, const CColorSet& colors)
{
    CString symbol(source.symbol);
    if (symbol.IsEmpty() && source.key)
        source.key->GetID(symbol);
    auto cell = Read(source);
    auto isKnown = !cell.text.IsEmpty() && cell.text != "--";
    if (source.field == market::FieldName)
        cell.text = FormatSymbolTitle(std::as_const(symbol), isKnown ? cell.text : CString());
    else if (source.field == market::FieldId && !isKnown)
        cell.text = symbol;
    cell.color = GetSymbolColor(symbol, &colors);
    return cell;
}

}

QuoteCellText FormatQuoteCellText(const QuoteCellSource& source, const CColorSet& colors)
{
    auto hasQuote = source.key && source.key->IsQuoteValid();
    if (source.field == market::FieldId || source.field == market::FieldName
        || (hasQuote && IsSymbolLabelField(source.field)))
        return FormatLabel(source, colors);

    auto cell = hasQuote ? Read(source) : QuoteCellText();
    auto isMissing = cell.text == "--" || cell.text == "--/--";
    cell.color
        = isMissing ? colors.GetColor(ColorPlain) : GetFieldValueColor(&colors, source.key, source.field, cell.value);
    return cell;
}
