/*
 * Turns the broker's replies into COrder objects for quick-trade windows. Orders, holdings and
 * positions share one path: the typed records are taken from the result, and Import converts them
 * and keeps those of the symbol. Orders then lose their odd lots and get prices for limit types.
 * The two XML readers use a COrder as a mere carrier of texts or of one quantity.
 */
#include "host/plugins/QTReplies.h"

#include "libs/files/XmlDoc.h"
#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeTexts.h"
#include "platform/text/number.h"

namespace {

enum : UINT {
    MarginText = 37158,
    ShortText = 37159,
    MarginStopped = 64616,
    ShortStopped = 64617,
    MarginQuantity = 64901,
    ShortQuantity = 64902,
    NoCredit = 64903,
};
constexpr const char* DataElement = "/Result/Data/Info/Data";

// The broker has codes of its own, so they are compared after the conversion.
template <class Record>
std::vector<COrder> Import(
    const std::deque<Record>& records, BOOL (COrder::*import)(const Record&), const CString& symbol)
{
    std::vector<COrder> orders;
    for (auto& record : records) {
        COrder order;
        // A record that can't be converted is left out. An empty symbol lets every converted
        // record through.
        if ((order.*import)(record) && (symbol.IsEmpty() || COrderUtil::IsOrderOf(order, symbol)))
            orders.push_back(std::move(order));
    }
    return orders;
}

// Its quote is at hand while a trade window holds the symbol.
void SetLimitPrice(COrder& order)
{
    // Other price types give 0, which stands for no field, and the order keeps the price it came
    // with.
    int field = order.priceType == GX_PT_LIMITUP ? int(market::FieldUpLimit)
        : order.priceType == GX_PT_LIMITDOWN     ? int(market::FieldDownLimit)
                                                 : 0;
    auto* key = field ? GetTradeHub()->GetPoolStockKey(order.symbol) : nullptr;
    // Without a usable limit in the quote the imported price stays.
    if (key)
        order.price = COrderUtil::GetFieldPrice(key, field).value_or(order.price);
}

bool IsYes(const CString& text)
{
    return text.CompareNoCase("Y") == 0;
}

CString FormatRate(UINT stoppedId, UINT nameId, const CString& isStopped, const CString& rate)
{
    // A stop goes before the rate, even when there is one. Otherwise a rate of "60" gives the name
    // followed by ":60%", and an empty rate gives no text.
    if (IsYes(isStopped))
        return GetString(stoppedId);
    return rate.IsEmpty() ? CString() : GetString(nameId) + ":" + rate + "%";
}

CString FormatQuantity(UINT nameId, const CString& quantity)
{
    if (quantity.IsEmpty())
        return {};
    // The unit follows only what reads as a number. The test asks whether there is a value, not
    // whether it differs from zero, so "0" gets the unit too.
    return GetString(nameId) + quantity + (ReadNumber(quantity) ? GetString(trade_text::Lots) : CString());
}

}

std::vector<COrder> ReadOrders(ITSResult& result, const CString& symbol)
{
    CComPtr<ITSResultQueryOrder> orders;
    // A result of another kind gives an empty list, just as a reply without orders does, so the
    // caller can't tell them apart.
    return GxPResult_Orders(&result, &orders) ? ReadOrders(orders->records, symbol) : std::vector<COrder>();
}

std::vector<COrder> ReadOrders(const std::deque<GXP_ORDER_RECORD>& records, const CString& symbol)
{
    auto orders = Import(records, &COrder::ImportQueryResData, symbol);
    // The trade type is known only after the conversion. Removing odd lots now also spares them
    // the search for a price.
    std::erase_if(orders, [](auto& order) { return order.tradeType == GX_TT_ODD; });
    std::ranges::for_each(orders, SetLimitPrice);
    return orders;
}

std::vector<COrder> ReadStockHoldings(ITSResult& result, const CString& symbol)
{
    CComPtr<ITSResultHolding> records;
    // As with orders, a failure here looks like having no holdings.
    if (!GxPResult_Holdings(&result, &records))
        return {};
    return Import(records->records, &COrder::ImportStockHoldingRec, symbol);
}

std::vector<COrder> ReadPositions(ITSResult& result, const CString& symbol)
{
    CComPtr<ITSResultTFXQueryOI> records;
    if (!GxPResult_TFXQueryOI(&result, &records))
        return {};
    return Import(records->records, &COrder::ImportFutOptQueryOIData, symbol);
}

std::optional<COrder> ReadQuota(const CString& xml)
{
    XmlDocument document;
    document.LoadText(xml);
    auto row = document.SelectNode(DataElement).GetFirstChild("Row");
    if (!row)
        return {};
    auto get = [&](const char* name) { return CXmlUtil::GetValue(row, name); };
    COrder quota;
    // Set before the branch below, so the day-trade text is there in both cases.
    quota.leg2.symbol = get("DayTrade");
    // On this way out the four texts for rates and quantities stay as a new COrder has them.
    if (IsYes(get("Credit"))) {
        quota.account = GetString(NoCredit);
        return quota;
    }
    quota.symbolName = FormatRate(MarginStopped, MarginText, get("Stop1"), get("Marge1"));
    quota.symbol = FormatRate(ShortStopped, ShortText, get("Stop2"), get("Marge2"));
    quota.accountText = FormatQuantity(MarginQuantity, get("Qty1"));
    quota.account2 = FormatQuantity(ShortQuantity, get("Qty2"));
    // The note is left out only if both kinds are stopped. With Stop1 at "Y" and Stop2 at "N" it
    // is still read.
    if (!IsYes(get("Stop1")) || !IsYes(get("Stop2")))
        quota.account = get("MarkShortSell");
    return quota;
}

std::optional<COrder> ReadDayTrade(const CString& xml)
{
    XmlDocument document;
    document.LoadText(xml);
    auto data = document.SelectNode(DataElement);
    // No Data element gives none, whereas an element without rows gives an order with its initial
    // quantity.
    if (!data)
        return {};
    COrder quantity;
    // A quantity that can't be read as a number counts as 0.
    for (auto& row : data.SelectNodes("Row"))
        quantity.origQty = COrderUtil::Double2Long(ReadNumber(CXmlUtil::GetValue(row, "Qty")).value_or(0));
    return quantity;
}
