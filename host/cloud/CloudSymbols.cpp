/*
 * Translates symbol ids between the terminal's form, code and suffix as in 0700.HK, and the
 * server's rows of code, area, market and type. ToTerminalSymbol chooses a lookup by the row's
 * type, and ToServerRow goes the other way by the id's suffix; futures and options are taken apart
 * and rebuilt on the way. Rows that a lookup misses are remembered in m_unknown, where ToServerRow
 * looks last, so one object must serve both directions.
 */
#include "host/cloud/CloudSymbols.h"

#include "libs/market/DataSets.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "platform/afx.h"

using enum market::SymbolType;
using enum market::ExchangeId;

namespace {

constexpr std::string_view MonthLetters = "FGHJKMNQUVXZ"; // of the server; ours are A to L
constexpr int MonthAttribute = 2, OptionAttribute = 3, LegsAttribute = 22;
constexpr int StrikeDigits = 5;

struct Market {
    const char* suffix;
    CloudRow row; // without a symbol
    int codeKind; // of RwGetWVID
};
// The type is the key and occurs once, while a suffix may repeat. Outside Taiwan both are equal,
// which ToServerRow relies on when it passes the suffix to RowOf.
const Market Markets[] = {
    { "TW", { "", "TW", "TSE", "TSE" }, 1 },
    { "TW", { "", "TW", "OTC", "OTC" }, 1 },
    { "TE", { "", "TW", "OTC", "OCS" }, 2 },
    { "TF", { "", "TW", "TFE", "TFE" }, 3 },
    { "TF", { "", "TW", "TFE", "OPT" }, 3 },
    { "US", { "", "US", "US", "US" }, 12 },
    { "HK", { "", "HK", "HK", "HK" }, 7 },
    { "JT", { "", "JT", "JT", "JT" }, 11 },
    { "SH", { "", "CN", "SH", "SH" }, 8 },
    { "SZ", { "", "CN", "SZ", "SZ" }, 9 },
};

// The type must be in the table, since the result of the search is used unchecked.
CloudRow RowOf(const char* type, const CString& sno)
{
    auto row = std::ranges::find(Markets, CString(type), [](auto& market) { return market.row.type; })->row;
    row.sno = sno;
    return row;
}

CString FindByCode(int kind, const CString& code)
{
    char id[20];
    return RwGetWVID(kind, code, id) ? CString(id) : CString();
}

CString ProductOf(const CString& id) // none: an underlying
{
    auto symbol = FindSymbol(id);
    return symbol ? CString(symbol->product) : CString();
}

// Indices and the like have no code to trade with.
CString FindForeign(int kind, const CString& id)
{
    auto symbol = FindSymbol(id);
    return symbol ? CString(symbol->id) : FindByCode(kind, id);
}

CString WithoutSuffix(const CString& id)
{
    return id.Left(std::max(0, id.ReverseFind('.')));
}

CString PadLeft(const CString& digits, int width)
{
    return CString(std::string(static_cast<std::size_t>(std::max(0, width - digits.GetLength())), '0')) + digits;
}

int MonthOfLetter(char letter) // 1 to 12; 0: none
{
    auto at = MonthLetters.find(letter);
    return at == MonthLetters.npos ? 0 : static_cast<int>(at) + 1;
}

// "K26"; empty without a date.
CString ReadContractMonth(const CString& id)
{
    CStockKey key;
    CString year;
    int month = 0;
    if (!key.Setup(id) || !key.GetExtAttrField(MonthAttribute, "V1", year)
        || !key.GetExtAttrIntField(MonthAttribute, "V2", month) || month < 1 || month > 12)
        return {};
    // May 2026 takes the fifth letter, K, and the last two digits of the year. The range check
    // above keeps the index valid.
    return CString(std::string(1, MonthLetters[month - 1])) + year.Right(2);
}

// ---- To the server ------------------------------------------------------------------------------------------------

CString ToSpread(CStockKey& key, const CString& product)
{
    CString first, second;
    if (!key.GetExtAttrField(LegsAttribute, "V1", first) || !key.GetExtAttrField(LegsAttribute, "V2", second))
        return {};
    // Legs of May and June 2026 give TXFK26/M26 for the product TXF. ReadContractMonth wants a
    // whole id, hence the suffix.
    return product + ReadContractMonth(first + ".TF") + "/" + ReadContractMonth(second + ".TF");
}

// An all-day contract takes the product of its daytime twin and a leading asterisk. The nearest
// months and the codes ending in 00 go out without that mark, so both sessions share one row.
CString ToFuturesRow(CStockKey& key, const CString& id)
{
    CString dayTwin, code = WithoutSuffix(id), product = ProductOf(id);
    if (product.IsEmpty())
        return code.Right(2) == "00" ? code : product;
    CString mark;
    if (DealMgr()->IsAllDayTradeSymbol(ExchangeTaiwanFutures, id, dayTwin)) {
        product = ProductOf(dayTwin);
        mark = "*";
    }
    if (code.Right(2) == "*1" || code.Right(2) == "*2")
        return product + "@N" + code.Right(1); // which trades at night, too, if it can
    if (code.Right(2) == "00")
        return product + "00";
    return mark
        + (key.GetSubType() == market::SubTypeSpread ? ToSpread(key, product) : product + ReadContractMonth(id));
}

// Builds the form that FindOption takes apart: a TXO call at 18000 for May 2026 is TXO, 18000, 00,
// E and 6, together TXO1800000E6. The put of that month has Q, for its letters start at M.
CString ToOptionRow(CStockKey& key, const CString& id)
{
    CString year, strike, right, product = ProductOf(id);
    int month = 0;
    if (product.IsEmpty() || !key.GetExtAttrField(OptionAttribute, "V1", year)
        || !key.GetExtAttrIntField(OptionAttribute, "V2", month) || !key.GetExtAttrField(OptionAttribute, "V3", strike)
        || !key.GetExtAttrField(OptionAttribute, "V4", right) || month < 1 || month > 12)
        return {};
    int point = strike.Find('.');
    CString fraction = point < 0 ? CString() : strike.Mid(point + 1);
    char letter = static_cast<char>((right.CompareNoCase("P") == 0 ? 'M' : 'A') + month - 1);
    return product + PadLeft(point < 0 ? strike : strike.Left(point), StrikeDigits) + (fraction + "00").Left(2)
        + CString(std::string(1, letter)) + year.Right(1);
}

// ---- From the server ----------------------------------------------------------------------------------------------

// Product, strike in seven digits, letter of the month, digit of the year.
CString FindOption(const CString& sno)
{
    constexpr int ProductLength = 3, StrikeLength = 7, TailLength = 2;
    if (sno.GetLength() != ProductLength + StrikeLength + TailLength)
        return {};
    auto product = sno.Left(ProductLength), digits = sno.Mid(ProductLength, StrikeLength), tail = sno.Right(TailLength);
    CString strike = digits.Left(StrikeDigits) + "." + digits.Mid(StrikeDigits);
    // The point protects the zeros before it while those at the end go: 0005000 has become
    // 00050.00, then turns into 50.00 and at last 50.
    strike.TrimLeft("0");
    strike.TrimRight("0");
    strike.TrimRight(".");
    auto plain = PadLeft(strike, StrikeDigits);
    bool isOnIndex = product == "TXO" || product == "TFO" || product == "XIO" || product == "TGO";
    // Replace also removes the point, and its count tells whether there was a fraction: 52.5
    // becomes 525, already in tenths, while 50 has none and gets a zero to make 500. On an index
    // the strike stays as it is.
    if (!isOnIndex && strike.Replace(".", "") == 0 && strike.GetLength() < StrikeDigits)
        strike += "0"; // options on shares are listed in tenths
    auto id = FindByCode(ExchangeTaiwanFutures, product + PadLeft(strike, StrikeDigits) + tail);
    return id.IsEmpty() ? FindByCode(ExchangeTaiwanFutures, product + plain + tail) : id;
}

}

CString CloudSymbols::ToProduct(const CString& serverProduct) const
{
    auto* rows = CStockKey::GetInfoData(market::InfoProductCodes);
    for (int i = 0; rows && i < rows->GetSize(); ++i) {
        auto& row = *rows->GetAt(i);
        if (row.GetSize() >= 2 && row[0] == serverProduct)
            return row[1];
    }
    return serverProduct;
}

// Takes a code that isn't empty, in one of four forms: ending in 00, with @ for a nearest month,
// with a slash for a spread, or a single month. An asterisk in front asks for the all-day
// contract. An empty result means that nothing was found.
CString CloudSymbols::ToFutures(const CString& sno) const
{
    if (sno.Right(2) == "00")
        return sno + ".TF";
    if (int at = sno.Find('@'); at >= 0) { // "@N1": the nearest month
        auto product = sno.Left(at).TrimLeft("*"), month = "*" + sno.Right(1) + ".TF";
        // TXF@N1 is tried as TXFN*1.TF first, and gives TXF*1.TF when there is no such symbol.
        auto allDay = product + "N" + month;
        return FindSymbol(allDay) ? allDay : product + month;
    }
    bool isAllDay = sno[0] == '*';
    CString first = sno.SpanExcluding("/");
    constexpr int MonthLength = 3; // "K26"
    if (first.GetLength() <= MonthLength)
        return {};
    int month = MonthOfLetter(first[first.GetLength() - MonthLength]);
    auto product = ToProduct(first.Left(first.GetLength() - MonthLength).TrimLeft("*"));
    // With an unchanged product, *TXFK26/M26 gives TXFN05-06.TF: N for all-day, then both months
    // as numbers.
    if (int slash = sno.Find('/'); slash >= 0 && slash + 1 < sno.GetLength())
        return FormatText("%s%s%.2d-%.2d.TF", product, isAllDay ? "N" : "", month, MonthOfLetter(sno[slash + 1]));
    if (month == 0)
        return {};
    // The lookup wants a month letter from A on and one digit of the year, so K26 becomes E6.
    auto id = FindByCode(
        ExchangeTaiwanFutures, product + CString(std::string(1, static_cast<char>('A' + month - 1))) + sno.Right(1));
    CString day, twin;
    // The lookup may give the contract of the other session, so it is compared with the mark and
    // exchanged: for an all-day contract, day holds the daytime twin, and GetNID gives the twin
    // for the opposite case. Without a twin the contract found stands.
    bool isFoundAllDay = DealMgr()->IsAllDayTradeSymbol(ExchangeTaiwanFutures, id, day);
    if (isFoundAllDay == isAllDay || id.IsEmpty())
        return id;
    if (isFoundAllDay)
        return day;
    CStockKey key;
    if (key.Setup(id))
        key.GetNID(twin);
    return twin.IsEmpty() ? id : twin;
}

CString CloudSymbols::ToTerminalSymbol(const CloudRow& row)
{
    // A row without a type is judged by its area, which finds a market for US, HK and JT, where
    // both are equal.
    auto& type = row.type.IsEmpty() ? row.area : row.type;
    auto market = std::ranges::find(Markets, type, [](auto& one) { return one.row.type; });
    CString id;
    if (market != std::end(Markets) && !row.sno.IsEmpty()) {
        bool isTaiwan = market->row.area == "TW";
        id = type == "TFE"  ? ToFutures(row.sno)
            : type == "OPT" ? FindOption(row.sno)
            : isTaiwan      ? FindByCode(market->codeKind, row.sno)
                            : FindForeign(market->codeKind, row.sno + "." + type);
        if (id.IsEmpty() && !isTaiwan)
            id = FindByCode(market->codeKind, row.sno);
        if (id.IsEmpty() && isTaiwan) {
            // An OTC row 1234 that the lookup misses becomes 1234.TW, and its full row is kept
            // under that id, since the suffix alone couldn't tell OTC from TSE.
            id = row.sno + "." + market->suffix;
            m_unknown[id] = RowOf(type, row.sno);
        }
    }
    if (!id.IsEmpty())
        return id;
    // Without its market the code could be read as a symbol of ours.
    id = row.sno.IsEmpty() || type.IsEmpty() ? row.sno : row.sno + "." + type;
    m_unknown[id] = { row.sno, row.area, type, type };
    return id;
}

CString CloudSymbols::ToSharedId(const CString& id)
{
    auto row = ToServerRow(id);
    return row ? ToTerminalSymbol(*row) : id;
}

// Several cases fall through to m_unknown at the end: a TW or TF id that Setup rejects, a TW board
// other than T or O, an empty futures or option code, and a suffix outside the table.
std::optional<CloudRow> CloudSymbols::ToServerRow(const CString& id) const
{
    auto code = WithoutSuffix(id), suffix = id.Mid(id.ReverseFind('.') + 1);
    CStockKey key;
    bool isKnown = key.Setup(id);
    suffix.MakeUpper();
    if (suffix == "TW" && isKnown) {
        CString board;
        key.GetSubExchange(board);
        if (board == "T" || board == "O")
            return RowOf(board == "T" ? "TSE" : "OTC", code);
    } else if (suffix == "TF" && isKnown) {
        int type = key.GetSymbolType();
        bool isOption = market::IsTypeAmong(type, TypeOption, TypeOptionSpot);
        auto sno = isOption                                           ? ToOptionRow(key, id)
            : market::IsTypeAmong(type, TypeFutures, TypeFuturesSpot) ? ToFuturesRow(key, id)
                                                                      : CString();
        if (!sno.IsEmpty())
            return RowOf(isOption ? "OPT" : "TFE", sno);
    } else if (suffix == "TE") {
        return RowOf("OCS", code);
    } else if (suffix != "TW" && suffix != "TF") {
        for (auto& market : Markets) {
            if (suffix == market.suffix)
                return RowOf(market.suffix, code);
        }
    }
    auto unknown = m_unknown.find(id);
    return unknown == m_unknown.end() ? std::nullopt : std::optional(unknown->second);
}
