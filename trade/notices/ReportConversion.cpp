/*
 * Reads a broker's report, given as tagged text or as a record with fixed positions, into one
 * COrder. Either reader finds the record type, hands over to the method for that market, and
 * returns nothing if the type is unknown or the method refuses the report. The helpers at the top
 * give both forms the same rules for sides, sessions, contracts and quantities. Order matters: the
 * market comes before the symbol, the kind before the quantities, and the leg prices and sides
 * before SetQuantities, which combines them. BuildReportActionText goes the other way and writes
 * key fields of a report into a text.
 */
#include "trade/notices/ReportConversion.h"

#include "libs/broker/TaggedText.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/ctl/datetime.h"
#include "platform/text/mbcs.h"

#include <charconv>

namespace {

constexpr int StockDecimals = 2, ContractDecimals = 4;

// ---- What both forms share ----------------------------------------------------------------------------------------

bool IsHidden(char mark)
{
    // The readers for stocks and contracts refuse a report with such a mark, so the caller gets
    // nothing for it.
    return mark == '1' || mark == '3';
}

GX_BS ToSide(char letter)
{
    // The enumerators are themselves letters, so a letter is taken as it stands; a blank or
    // missing one becomes GX_BS_NONE.
    return letter && letter != ' ' ? static_cast<GX_BS>(letter) : GX_BS_NONE;
}

GX_BS ToEmergingSide(char digit)
{
    // Emerging stocks tell the side by digit and not by letter, which is why ToSide doesn't serve
    // them.
    return digit == '1' || digit == '3' ? GX_BS_BUY : digit == '2' || digit == '4' ? GX_BS_SELL : GX_BS_NONE;
}

GX_PT ToPriceType(char letter)
{
    return letter == 'M' ? GX_PT_MARKET : letter == 'O' ? GX_PT_RANGEMARKET : GX_PT_LIMIT;
}

GX_COND ToCondition(char letter)
{
    return letter ? static_cast<GX_COND>(letter) : GX_COND_NONE;
}

GX_OFFSET ToOffset(char digit)
{
    return digit == '0' ? GX_OFFSET_NEW
        : digit == '1'  ? GX_OFFSET_CLOSE
        : digit == '2'  ? GX_OFFSET_DAYTRADE
                        : GX_OFFSET_AUTO;
}

// Nothing else in the conversion sets m_dwOFT, and the quantity functions branch on it, so this
// has to run before them. Without a config the flags keep their default and only the code is
// stored.
void SetKind(COrder& order, int code, const CActReportConfig* config)
{
    order.reportCode = code;
    if (config)
        config->ApplyActReportInfo(&order);
}

void SetSymbol(COrder& order, const CString& code)
{
    // Reads order.market, which must be set by then, and fills in the name along with the symbol.
    COrderUtil::ConvertSymbol(code, order.market, order.symbol, order.symbolName);
}

void SetStockSession(COrder& order, char digit)
{
    // A blank or unknown digit counts as the board session. Digit 4 changes the market too, so
    // this runs before SetSymbol.
    order.tradeType = digit == '2' ? GX_TT_ODD
        : digit == '3'             ? GX_TT_FIXED
        : digit == '4'             ? GX_TT_EMERGING
        : digit == '7'             ? GX_TT_INTRADAYODD
                                   : GX_TT_BOARD;
    order.market = order.tradeType == GX_TT_EMERGING ? GX_DEAL_EMERGING : GX_DEAL_STOCK;
    order.priceDecimals = StockDecimals;
}

bool IsInLots(const COrder& order)
{
    return order.tradeType == GX_TT_BOARD || order.tradeType == GX_TT_FIXED;
}

int GetLotSize(const COrder& order)
{
    // Fixed-price orders are counted in board lots as well, so the board's unit is asked for
    // whatever the session. Needs the symbol.
    return COrderUtil::GetVolUnit(GX_DEAL_STOCK, GX_TT_BOARD, order.symbol);
}

bool SetContracts(COrder& order, char product, const CString& first, const CString& second)
{
    if (product != 'F' && product != 'O')
        return false;
    // A second symbol is what makes an order one of two legs. The market is chosen first because
    // both symbols are converted by it.
    if (second.IsEmpty()) {
        order.market = product == 'F' ? GX_DEAL_FUTURES : GX_DEAL_OPTION;
        order.tradeType = product == 'F' ? GX_TT_FUTURES : GX_TT_OPTION;
    } else {
        order.market = product == 'F' ? GX_DEAL_FUTURES2 : GX_DEAL_OPTION2;
        order.tradeType = product == 'F' ? GX_TT_FUTURES2 : GX_TT_OPTION2;
        COrderUtil::ConvertSymbol(second, order.market, order.leg2.symbol, order.leg2.name);
    }
    SetSymbol(order, first);
    order.priceDecimals = ContractDecimals;
    return true;
}

// The kind decides what the numbers mean. For a change, first is what remains and second what was
// there before: 3 and 5 with a unit of 1000 give origQty 3000 and orderQty 2000, the part taken
// off. The other kinds use first alone, and a report with none of the flags keeps its default
// quantities.
void SetQuantities(COrder& order, double first, double second, int unit = 1)
{
    int quantity = COrderUtil::Double2Long(first * unit);
    if (order.m_dwOFT & OFT_CHANGEQTY) {
        order.origQty = quantity;
        order.orderQty = COrderUtil::Double2Long((second - first) * unit);
    } else if (order.m_dwOFT & OFT_CANCEL) {
        order.cancelQty = quantity;
    } else if (order.m_dwOFT & OFT_FILL) {
        order.filledQty = quantity;
        // Until now price is that of the first leg. For two futures legs on the same side the
        // prices add up; on opposite sides the first is subtracted, so 100 and 130 give 30.
        if (order.market == GX_DEAL_OPTION2)
            order.price = COrderUtil::GetTwoLegPrice(order, order.price, order.leg2.price);
        else if (order.HasTwoLegs())
            order.price = order.leg2.price + (order.leg1Side == order.leg2.side ? order.price : -order.price);
    } else if (order.m_dwOFT & (OFT_ORDER | OFT_FAILED | OFT_CHANGEPRICE)) {
        order.origQty = quantity;
    }
}

void SetOverseasQuantities(COrder& order, double ordered, double before, double filled, double after)
{
    // Failed, but neither a cancel nor a change: the order itself was refused, so no part of it
    // may count as cancelled.
    bool isRefusedAtOnce = (order.m_dwOFT & (OFT_FAILED | OFT_CANCEL | OFT_CHANGEQTY)) == OFT_FAILED;
    // The quantity after the event includes what is filled. With ordered 100, before 100, filled
    // 30 and after 60, lessThan gives 40, which is the cancelled quantity and, for a change, also
    // the part taken off. If before is 0, or after is below filled, the rest isn't known and 0 is
    // used.
    bool tellsRest = before > 0 && after >= filled && !isRefusedAtOnce;
    auto lessThan = [&](double quantity) { return tellsRest ? std::max(quantity - after, 0.0) : 0; };
    order.SetQty(ordered);
    order.cancelQty = COrderUtil::Double2Long(order.cancelQtyF = lessThan(ordered));
    order.filledQty = COrderUtil::Double2Long(order.filledQtyF = filled);
    // In a fill, before carries the quantity of this fill: with filled 50, a before of 20 gives
    // 20. A before of 0 or 70 can't be a part of it, so the total of 50 is used.
    bool isOfFill = order.m_dwOFT & OFT_FILL && (before <= 0 || before > filled); // it isn't told apart
    order.orderQtyF = order.m_dwOFT & OFT_CHANGEQTY ? lessThan(before) : isOfFill ? filled : before;
    order.newQty = after;
}

void NameOverseasMarket(COrder& order, const CActReportConfig* config)
{
    // Without a config the currency name stays empty, and the wording falls back on the currency
    // code.
    if (config) {
        config->FillMarketInfo(&order, true);
        config->FillCurrencyName(&order);
    }
}

bool IsValidMoment(int date, int time)
{
    // The numbers are cut by decimal places: 20240229 gives 2024, 2 and 29, and 93005 gives
    // 9:30:05. The lower bound also turns away 0, which is what a blank field reads as.
    return date >= 19000000 && CalendarDay { date / 10000, date / 100 % 100, date % 100 }.IsValid() && time >= 0
        && time / 10000 < 24 && time / 100 % 100 < 60 && time % 100 < 60;
}

// ---- The tagged form ----------------------------------------------------------------------------------------------

class TaggedReport : public CTaggedText {
public:
    TaggedReport(std::string_view text, const CActReportConfig* config)
        : CTaggedText(text)
        , m_config(config)
    {
    }

    std::optional<COrder> Convert();

private:
    enum MoreTags { CountsShares = 33, HiddenMark = 35 };
    static constexpr int OldOverseas = 1;

    // An empty field gives the terminating zero, which the functions above turn into their
    // defaults, such as GX_BS_NONE or GX_PT_LIMIT.
    char GetLetter(int tag) const { return *Get(tag).GetString(); }
    bool ReadOverseas();
    bool ReadStock();
    bool ReadContracts();
    bool ReadEmerging();

    const CActReportConfig* m_config;
    COrder m_order;
};

std::optional<COrder> TaggedReport::Convert()
{
    int type = GetType();
    if (!IsPossible())
        return {};
    // First values for every type. The method for the type may replace them, as ReadStock does
    // with priceType and ReadEmerging with side.
    m_order.side = ToSide(GetLetter(Side));
    m_order.price = GetDouble(Price);
    m_order.priceType = static_cast<GX_PT>(GetInt(PriceType));
    // Only the old overseas type must prove its date and time before it is read.
    bool isRead = type == OldOverseas ? IsValidMoment(GetInt(Date), GetInt(Time)) && ReadOverseas()
        : type == Overseas            ? ReadOverseas()
        : type == Securities          ? ReadStock()
        : type == FuturesOptions      ? ReadContracts()
                                      : type == Emerging && ReadEmerging();
    if (!isRead)
        return {};
    m_order.orderNo = Get(OrderNo);
    m_order.referenceCode = Get(OID);
    m_order.orderTime = COrderUtil::ConvertTime(Get(Date), Get(Time));
    // The time of a fill comes without a date of its own and takes that of the order.
    if (!Get(FillTime).IsEmpty())
        m_order.matchTime = COrderUtil::ConvertTime(Get(Date), Get(FillTime));
    return m_order;
}

bool TaggedReport::ReadOverseas()
{
    m_order.market = GX_DEAL_OVERSEAS;
    SetKind(m_order, GetInt(ReportCode), m_config);
    SetSymbol(m_order, Get(Symbol));
    m_order.secondPrice = GetDouble(SecondPrice);
    m_order.currencyCode = Get(Currency);
    SetOverseasQuantities(m_order, GetDouble(Quantity), GetDouble(Before), GetDouble(Filled), GetDouble(After));
    NameOverseasMarket(m_order, m_config);
    return true;
}

bool TaggedReport::ReadStock()
{
    SetStockSession(m_order, GetLetter(TradeTypeDigit));
    SetKind(m_order, GetInt(ReportCode), m_config);
    SetSymbol(m_order, Get(Symbol));
    m_order.priceType = ToPriceType(GetLetter(PriceType));
    m_order.orderType = COrderUtil::ConvertGXP_OT_ForActRep(GetInt(OrderType));
    m_order.timeInForce = ToCondition(GetLetter(Condition));
    // Board and fixed-price sessions count lots, except for a fill marked as counting shares. The
    // other sessions count shares already and must not be multiplied.
    bool isInShares = !IsInLots(m_order) || (m_order.m_dwOFT & OFT_FILL && Get(CountsShares) == "1");
    SetQuantities(m_order, GetDouble(Quantity), GetDouble(FilledQuantity), isInShares ? 1 : GetLotSize(m_order));
    // May come last, because Convert drops the half-filled order when this is false.
    return !IsHidden(GetLetter(HiddenMark));
}

bool TaggedReport::ReadContracts()
{
    if (IsHidden(GetLetter(HiddenMark)) || !SetContracts(m_order, GetLetter(ProductLetter), Get(Leg1), Get(Leg2)))
        return false;
    SetKind(m_order, GetInt(ReportCode), m_config);
    m_order.leg1Side = ToSide(GetLetter(Leg1Side));
    m_order.leg2.side = ToSide(GetLetter(Leg2Side));
    // If no side is told for the whole, that of the first leg stands for it.
    if (m_order.side == GX_BS_NONE)
        m_order.side = m_order.leg1Side;
    // Replaces the price that Convert took from the common tag, so that SetQuantities starts from
    // the first leg's price when it works out a fill of two legs.
    m_order.price = GetDouble(LegPrice);
    m_order.leg2.price = GetDouble(Leg2Price);
    m_order.priceType = ToPriceType(GetLetter(PriceType));
    m_order.timeInForce = ToCondition(GetLetter(Condition));
    m_order.offsetType = ToOffset(GetLetter(Offset));
    SetQuantities(m_order, GetDouble(Quantity), GetDouble(FilledQuantity));
    return true;
}

bool TaggedReport::ReadEmerging()
{
    // The record type already tells the session, so its digit is given here and not read.
    // Quantities then count shares, with the unit 1.
    SetStockSession(m_order, '4');
    SetKind(m_order, GetInt(ReportCode), m_config);
    SetSymbol(m_order, Get(Symbol));
    m_order.side = ToEmergingSide(GetLetter(Side));
    m_order.orderType = COrderUtil::ConvertGXP_OT_ForActRep(GetInt(OrderType));
    SetQuantities(m_order, GetDouble(Quantity), GetDouble(FilledQuantity));
    return true;
}

// ---- The form with fixed positions --------------------------------------------------------------------------------

struct Span {
    // Both ends belong to the span and counting starts at 0: { 30, 37 } is eight bytes.
    std::size_t first, last;
};

// The three overseas records differ in their positions only. The side and the symbol follow the price type.
struct OverseasLayout {
    Span orderNo, date, time, ordered, price;
    std::size_t priceType;
    // Empty for a record without this field; ReadOverseas then passes 0 for it.
    std::optional<Span> before;
    Span filled, after, secondPrice, currency;
};

constexpr OverseasLayout FirstOverseas { { 30, 37 }, { 38, 45 }, { 46, 51 }, { 52, 62 }, { 63, 75 }, 76,
    Span { 100, 110 }, { 111, 121 }, { 122, 132 }, { 133, 145 }, { 146, 148 } };
// Both prices are 14 bytes wide here against 13 in the first layout, so the fields after the one
// move by one byte, and the currency after the other by two.
constexpr OverseasLayout SecondOverseas { { 30, 37 }, { 38, 45 }, { 46, 51 }, { 52, 62 }, { 63, 76 }, 77,
    Span { 101, 111 }, { 112, 122 }, { 123, 133 }, { 134, 147 }, { 148, 150 } };
constexpr OverseasLayout ThirdOverseas { { 38, 52 }, { 53, 60 }, { 61, 66 }, { 67, 77 }, { 78, 91 }, 92, std::nullopt,
    { 127, 137 }, { 138, 148 }, { 149, 162 }, { 163, 165 } };

// What a short record lacks reads as spaces. The positions are those of Big5.
class FixedReport {
public:
    FixedReport(std::string_view text, const CActReportConfig* config)
        : m_text(ToBig5(text))
        , m_config(config)
    {
    }

    std::optional<COrder> Convert();

private:
    char At(std::size_t position) const { return position < m_text.size() ? m_text[position] : ' '; }
    CString Text(Span span) const;
    double Number(Span span) const;
    // The clamp keeps the value within int, since casting a larger double would be undefined.
    int Whole(Span span) const { return static_cast<int>(std::clamp<double>(Number(span), -INT_MAX, INT_MAX)); }
    // The wide field wins unless it is 0 or blank. 1234500 there and 123450 in the old field both
    // give 123.45.
    double LegPrice(Span wide, Span old) const { return Number(wide) ? Number(wide) / 1e4 : Number(old) / 1e3; }

    bool ReadMoment(Span date, Span time);
    bool ReadOverseas(const OverseasLayout& layout);
    bool ReadSecurities();
    bool ReadStock();
    bool ReadEmerging();
    bool ReadContracts();

    std::string m_text;
    const CActReportConfig* m_config;
    COrder m_order;
};

CString FixedReport::Text(Span span) const
{
    // substr throws if it starts beyond the end, so the start is held to the size and a short
    // record gives an empty text.
    return CString(FromBig5(m_text.substr(std::min(span.first, m_text.size()), span.last - span.first + 1))).Trim(" ");
}

double FixedReport::Number(Span span) const
{
    auto text = Text(span);
    long long number = 0;
    auto [end, error] = std::from_chars(text.GetString(), text.GetString() + text.GetLength(), number);
    // The field must be a number to its very end: 00120 gives 120, but 12A gives 0. Blank text
    // gives 0, and so does a number too large for long long, because from_chars then leaves the 0
    // in place.
    return *end ? 0 : static_cast<double>(number);
}

std::optional<COrder> FixedReport::Convert()
{
    constexpr std::size_t Longest = 510;
    // A record longer than this gets type 0, which no method takes.
    int type = m_text.size() <= Longest ? Whole({ 0, 1 }) : 0;
    bool isRead = type == 1 ? ReadOverseas(FirstOverseas)
        : type == 2         ? ReadOverseas(SecondOverseas)
        : type == 3         ? ReadStock()
        : type == 4         ? ReadContracts()
        : type == 5         ? ReadOverseas(ThirdOverseas)
                            : type == 6 && ReadEmerging();
    // A price below 0 is possible only for two legs, where it can be a difference. A negative
    // quantity refuses the report.
    bool isPossible = std::min({ m_order.origQty, m_order.filledQty, m_order.cancelQty }) >= 0
        && (m_order.price >= 0 || m_order.HasTwoLegs());
    return isRead && isPossible ? std::optional(m_order) : std::nullopt;
}

bool FixedReport::ReadMoment(Span date, Span time)
{
    // Unlike in the tagged form, no record type is accepted here without a valid date and time:
    // the method that reads it returns this false.
    if (!IsValidMoment(Whole(date), Whole(time)))
        return false;
    m_order.orderTime = COrderUtil::ConvertTime(Whole(date), Whole(time));
    return true;
}

bool FixedReport::ReadOverseas(const OverseasLayout& layout)
{
    constexpr double Millionths = 1e6;
    auto at = layout.priceType;
    m_order.market = GX_DEAL_OVERSEAS;
    SetKind(m_order, Whole({ 16, 17 }), m_config);
    // Placed by the price type: if that is at 76, the side is at 77 and the symbol at 78 to 93.
    SetSymbol(m_order, Text({ at + 2, at + 17 }));
    m_order.orderNo = Text(layout.orderNo);
    m_order.priceType = static_cast<GX_PT>(Whole({ at, at }));
    m_order.side = ToSide(At(at + 1));
    // 12500000 gives 12.5.
    m_order.price = Number(layout.price) / Millionths;
    m_order.secondPrice = Number(layout.secondPrice) / Millionths;
    m_order.currencyCode = Text(layout.currency);
    SetOverseasQuantities(m_order, Whole(layout.ordered), layout.before ? Whole(*layout.before) : 0,
        Whole(layout.filled), Whole(layout.after));
    // With 0 passed for before, nothing was counted as cancelled. Only this layout tells an order
    // type.
    if (!layout.before) {
        m_order.tradeType = GX_TT_OVERSEASREPORT;
        m_order.orderType = COrderUtil::ConvertGXP_OT_ForActRep(Whole({ 203, 203 }));
    }
    NameOverseasMarket(m_order, m_config);
    return ReadMoment(layout.date, layout.time);
}

// Reads what stock and emerging records have in common. The caller sets the session first, as the
// symbol needs the market, and adds the side and the quantities afterwards. The price is in
// hundredths: 12345 gives 123.45.
bool FixedReport::ReadSecurities()
{
    SetKind(m_order, Whole({ 2, 3 }), m_config);
    SetSymbol(m_order, Text({ 22, 27 }));
    m_order.orderNo = Text({ 15, 19 });
    // The letter is tested first because Whole would read it as 0.
    m_order.orderType = At(21) == 'G' ? GX_OT_SELLFIRST : COrderUtil::ConvertGXP_OT_ForActRep(Whole({ 21, 21 }));
    m_order.price = Number({ 28, 35 }) / 100;
    m_order.priceType = static_cast<GX_PT>(Whole({ 36, 36 }));
    m_order.referenceCode = Text({ 89, 92 });
    return ReadMoment({ 54, 61 }, { 62, 67 });
}

bool FixedReport::ReadStock()
{
    SetStockSession(m_order, At(20));
    if (IsHidden(At(93)) || !ReadSecurities())
        return false;
    m_order.side = ToSide(At(37));
    // The record's own name, in two pieces, serves only if the conversion of the symbol found
    // none.
    if (m_order.symbolName.IsEmpty())
        m_order.symbolName = Text({ 80, 87 }) + Text({ 113, 124 });
    // Sessions outside board and fixed price count shares when position 112 is 0 or blank, and
    // lots otherwise: 3 then becomes 3000 with a lot size of 1000.
    bool isInShares = !IsInLots(m_order) && Whole({ 112, 112 }) == 0;
    SetQuantities(m_order, Number({ 38, 45 }), Number({ 46, 53 }), isInShares ? 1 : GetLotSize(m_order));
    return true;
}

bool FixedReport::ReadEmerging()
{
    SetStockSession(m_order, '4');
    if (!ReadSecurities())
        return false;
    m_order.side = ToEmergingSide(At(37));
    SetQuantities(m_order, Number({ 38, 45 }), Number({ 46, 53 }));
    return true;
}

bool FixedReport::ReadContracts()
{
    // The product letter stands at 2, so the report code starts one place later than in the stock
    // records.
    if (IsHidden(At(112)) || !SetContracts(m_order, At(2), Text({ 28, 37 }), Text({ 49, 58 })))
        return false;
    SetKind(m_order, Whole({ 3, 4 }), m_config);
    m_order.orderNo = Text({ 19, 23 });
    m_order.side = ToSide(At(24));
    m_order.priceType = ToPriceType(At(25));
    m_order.timeInForce = ToCondition(At(26));
    m_order.offsetType = ToOffset(At(27));
    m_order.leg1Side = ToSide(At(38));
    m_order.leg2.side = ToSide(At(59));
    m_order.price = LegPrice({ 180, 191 }, { 39, 48 });
    m_order.leg2.price = LegPrice({ 192, 203 }, { 60, 69 });
    // Comes after the kind, the leg sides and the leg prices, since for a fill of two legs it
    // replaces the first leg's price with that of the pair.
    SetQuantities(m_order, Number({ 70, 73 }), Number({ 74, 77 }));
    if (m_config)
        m_config->FillMarketInfo(&m_order, false);
    return ReadMoment({ 78, 85 }, { 86, 91 });
}

}

std::optional<COrder> ConvertTaggedReport(std::string_view text, const CActReportConfig* config)
{
    // The reader is made for this one text, so that no field of an earlier report can remain. The
    // config may be null here and below.
    return TaggedReport(text, config).Convert();
}

std::optional<COrder> ConvertFixedReport(std::string_view text, const CActReportConfig* config)
{
    return FixedReport(text, config).Convert();
}

CString BuildReportActionText(const COrder& report)
{
    int market = report.market, tradeType = report.tradeType;
    auto text = report.actionTemplate;
    // The fixed form also tells the flags, for which a template has no mark.
    if (text.IsEmpty())
        return FormatText("Q:%s:%d:%d:%s:%d", report.TSID, market, tradeType, report.account, report.m_dwOFT);
    text.Replace("[TSID]", report.TSID);
    text.Replace("[TYPE]", std::to_string(market).c_str());
    text.Replace("[TT]", std::to_string(tradeType).c_str());
    text.Replace("[UID]", report.account);
    return text;
}
