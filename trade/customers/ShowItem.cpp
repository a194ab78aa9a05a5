/*
 * Turns one fixed-column line into the rows of a fill report. ReadReportLine checks the record
 * number and the length, then passes the line to the stock or the futures reader, which share the
 * small Read functions for kind, time, account and side. Their order matters: the side depends on
 * the kind, and the daily limits depend on the trade date. Columns remembers whether a number
 * could not be read, and one such field discards the whole line. The channel and line number of an
 * item are left at their defaults here.
 */
#include "trade/customers/ShowItem.h"

#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeTexts.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockAttr.h"
#include "libs/text/StrUtil.h"
#include "platform/text/number.h"
#include "services/StockMgr.h"
#include "util/Values.h"

#include <algorithm>
#include <cmath>

namespace {

using Item = CMatchReportShowItem;

constexpr UINT FillBuyText = 47471, FillSellText = 47472, OrderBuyText = 47473, OrderSellText = 47474;
constexpr UINT LegBuyText = 47481, LegSellText = 47482;

constexpr int StockRecord = 10, FuturesRecord = 11;
// The first and last of these are where ReadWhen stops, as it takes 8 + 6 + 8 = 22 columns: 55 +
// 22 = 77 and 72 + 22 = 94. A shorter line would be indexed past its end by At.
constexpr int StockLength = 77, PrivateStockLength = 128, FuturesLength = 94;
// Prices come as whole numbers with these decimals implied: 12345 is 123.45 in a stock line and
// 12.345 in a futures line.
constexpr int StockDecimals = 2, FuturesDecimals = 3;

// Links the report number in a line to the item's kind and its text. Several numbers may share a
// kind, as 3 and 6 do, and then differ only in the text.
struct ReportKind {
    int number;
    Item::Kind kind;
    UINT text;
    bool isOfFuturesOnly = false;
};
constexpr ReportKind ReportKinds[] = {
    { 1, Item::Order, 47456 },
    { 2, Item::Order, 47456 },
    { 3, Item::Change, 47459 },
    { 4, Item::Cancel, 47458 },
    { 6, Item::Change, 47460, true }, // of the price
    { 88, Item::Fill, 47457 },
};

struct Letter {
    char letter;
    UINT text;
};
constexpr Letter CreditKinds[] = { { '0', 47475 }, { '3', 47476 }, { '4', 47477 } };
constexpr Letter PositionEffects[] = { { '0', 47462 }, { '1', 47463 }, { '2', 47464 } };
constexpr Letter Durations[] = { { 'F', 47478 }, { 'I', 47479 }, { 'R', 47480 } };

// Gives an empty text for a letter that isn't in the table, so callers can append the result
// without a check.
template <std::size_t Count> CString TextOf(const Letter (&letters)[Count], char letter)
{
    auto* found = std::ranges::find(letters, letter, &Letter::letter);
    return found == std::end(letters) ? CString() : GetString(found->text);
}

// Maps the market letter to the numbers used in Item::market. The digits are not the numbers
// themselves: '0' gives 3 and '2' gives 1.
int MarketOf(char letter)
{
    constexpr std::pair<char, int> Markets[]
        = { { '0', 3 }, { '1', 2 }, { '2', 1 }, { '3', 9 }, { 'F', 5 }, { 'O', 6 } };
    constexpr int Other = 999;
    auto* found = std::ranges::find(Markets, letter, &std::pair<char, int>::first);
    return found == std::end(Markets) ? Other : found->second;
}

// The columns of a line.
class Columns {
public:
    // Keeps only a reference, so the line must outlive this object.
    explicit Columns(const CString& line)
        : m_line(line)
    {
    }
    // Has no range check of its own; the length tests in ReadReportLine must come first.
    char At(int column) const { return m_line[column]; }
    CString Text(int column, int width) const { return m_line.Mid(column, width).Trim(); }
    // 0 when it is blank.
    int Number(int column, int width) const
    {
        auto text = Text(column, width);
        auto number = ReadNumber(text);
        // Text that is no number, or a negative one, marks the line for good, while reading goes
        // on with 0 or the number itself. The flag is mutable so that the readers can take a const
        // Columns.
        m_isReadable &= text.IsEmpty() || number >= 0;
        return COrderUtil::Double2Long(number.value_or(0));
    }
    bool IsReadable() const { return m_isReadable; } // so far

private:
    const CString& m_line;
    mutable bool m_isReadable = true;
};

// False means that the line is dropped: the number is unknown, or it is 6 in a stock line.
bool ReadKind(Item& item, int number, bool isFutures)
{
    auto* found = std::ranges::find(ReportKinds, number, &ReportKind::number);
    if (found == std::end(ReportKinds) || (found->isOfFuturesOnly && !isFutures))
        return false;
    item.kind = found->kind;
    item.kindText = GetString(found->text);
    return true;
}

// Needs item.kind, since a fill has other sides and texts than an order. Any letter but B and S
// leaves the item without a side.
void ReadSide(Item& item, char letter)
{
    if (letter != 'B' && letter != 'S')
        return;
    bool isBuy = letter == 'B', isFill = item.kind == Item::Fill;
    item.side = isFill ? isBuy ? Item::FillBuy : Item::FillSell : isBuy ? Item::OrderBuy : Item::OrderSell;
    item.sideText = GetString(isFill ? isBuy ? FillBuyText : FillSellText : isBuy ? OrderBuyText : OrderSellText);
}

// Date, time and sequence number lie side by side from the given column on.
void ReadWhen(Item& item, const Columns& line, int column)
{
    constexpr int DateWidth = 8, TimeWidth = 6, SequenceWidth = 8;
    item.tradeDate = line.Number(column, DateWidth);
    item.time = line.Number(column + DateWidth, TimeWidth);
    // The time was read as a number and has lost its leading zero: 93015 gives 93015 / 10000 = 9,
    // 930 % 100 = 30 and 15, so "09:30:15".
    item.timeText = FormatText("%.2d:%.2d:%.2d", item.time / 10000, item.time / 100 % 100, item.time % 100);
    item.sequence = line.Number(column + DateWidth + TimeWidth, SequenceWidth);
}

void ReadWhose(Item& item, const Columns& line, int column)
{
    constexpr int AccountWidth = 7, OrderWidth = 5;
    item.account = line.Number(column, AccountWidth);
    // A blank account reads as 0 and gets no text; 12345 becomes "0012345".
    if (item.account > 0)
        item.accountText = FormatText("%.7d", item.account);
    item.orderNumber = line.Text(column + AccountWidth, OrderWidth);
}

// The mark goes into the text alone; item.quantity stays a plain number that GetKey can use.
void SetQuantity(Item& item, int quantity, const char* mark = "")
{
    item.quantity = quantity;
    item.quantityText = mark + CNumberUtil::ConvertNumber(FormatText("%d", quantity));
}

// Moves a price from one count of decimals to another, rounding where digits are lost: 12345 from
// 2 to 4 becomes 1234500, and 12348 from 3 to 2 becomes 1235.
int Rescale(int price, int from, int to)
{
    return static_cast<int>(std::llround(price * std::pow(10, to - from)));
}

// A product as its exchange calls it.
class Product {
public:
    // Looks the code up in whatever market has it. If that fails, the exchange's own code remains
    // as the symbol, and GetTitle can still show it.
    explicit Product(const CString& code)
        : m_symbol(code)
    {
        constexpr int AnyMarket = -1;
        char id[20];
        if (!RwGetWVID(AnyMarket, code, id))
            return;
        m_symbol = id;
        m_attributes = CStockAttr(id);
    }

    bool IsKnown() const { return m_attributes.GetSymbolNo() != market::NoSymbol; }
    CString GetTitle() const { return IsKnown() ? FormatSymbolTitle(m_symbol) : m_symbol; }
    int ToPrice(int number, int decimals) const { return Rescale(number, decimals, m_attributes.GetDecimalPt()); }
    CString Format(int price) const
    {
        CString text;
        m_attributes.GetPriceString(price, text);
        return text;
    }

    // Needs item.tradeDate, so ReadWhen has to run earlier. The limits are taken only if they are
    // of that very day and both can be had; otherwise both stay NoPrice and the row never counts
    // as being at a limit.
    void Put(Item& item) const
    {
        item.symbol = m_symbol;
        item.symbolName = GetTitle();
        long date = 0, up = 0, down = 0;
        auto* hub = GetSymbolHub();
        if (IsKnown() && hub && hub->LookUpSymbolGetValue(market::FieldTableLimitDate, m_symbol, date)
            && date == item.tradeDate && hub->LookUpSymbolGetValue(market::FieldTableUpLimit, m_symbol, up)
            && hub->LookUpSymbolGetValue(market::FieldTableDownLimit, m_symbol, down)) {
            item.upLimit = static_cast<int>(up);
            item.downLimit = static_cast<int>(down);
        }
    }

private:
    CString m_symbol;
    CStockAttr m_attributes;
};

std::vector<Item> ReadStockLine(const Columns& line)
{
    constexpr char PrivateTrade = '3';
    Item item;
    auto tradeKind = line.At(16);
    // After this test the trade kind is '0' to '3', so MarketOf finds a market for it.
    if (tradeKind < '0' || tradeKind > PrivateTrade || !ReadKind(item, line.Number(2, 2), false))
        return {};
    // Only a private trade has this flag, in the column right after the common part; the others
    // get '1' to pass. ReadReportLine has already asked for the greater length that makes the
    // column readable.
    if (auto flag = tradeKind == PrivateTrade ? line.At(StockLength) : '1'; flag != '1' && flag != '2')
        return {};
    ReadWhen(item, line, 55);
    ReadWhose(item, line, 4);
    item.market = MarketOf(tradeKind);
    ReadSide(item, line.At(18));
    if (item.side != Item::NoSide)
        item.sideText += TextOf(CreditKinds, line.At(17));

    Product product(line.Text(19, 6));
    product.Put(item);
    // A price of 0 means an order at the market: the text says so, and item.price stays NoPrice.
    if (int price = line.Number(25, 8); price == 0)
        item.priceText = GetString(trade_text::Market);
    else if (product.IsKnown()) {
        item.price = product.ToPrice(price, StockDecimals);
        item.priceText = product.Format(item.price);
    }
    bool countsShares = tradeKind >= '2';
    SetQuantity(item, line.Number(33, 8), countsShares ? "@" : "");
    return { item };
}

// ---- Futures and options

constexpr int FirstLeg = 21, SecondLeg = 42;
// A leg is a code of 10 columns, a side letter and a price of 10, 21 in all. The first runs from
// 21 to 41, the second from 42 to 62, and the quantity follows at 63.
constexpr int LegCodeWidth = 10, LegPriceWidth = 10;

int LegPrice(const Columns& line, int leg)
{
    return line.Number(leg + LegCodeWidth + 1, LegPriceWidth);
}

// Without a known duration there is nothing to show, not even the position effect. Otherwise both
// stand in parentheses, the effect first.
CString GetConditions(const Columns& line)
{
    auto duration = TextOf(Durations, line.At(19));
    return duration.IsEmpty() ? duration : "(" + TextOf(PositionEffects, line.At(20)) + " " + duration + ")";
}

void ReadLegPrice(Item& item, const Columns& line, int leg, const Product& product)
{
    int number = LegPrice(line, leg);
    // A 0 has two meanings: with column 18 blank there is no price at all and the text stays
    // empty, else it is a market order.
    bool hasNone = line.At(18) == ' ' && number == 0;
    if (hasNone)
        return;
    if (number == 0)
        item.priceText = GetString(trade_text::Market);
    else if (product.IsKnown()) {
        item.price = product.ToPrice(number, FuturesDecimals);
        item.priceText = product.Format(item.price);
    } else
        item.priceText = FormatText("%.10g", number / 1000.0);
}

// Starts from a copy of what both legs share and adds side, product, price and quantity. The order
// passed in must have no side yet, because ReadSide leaves the old one on an unknown letter.
Item ReadLeg(const Item& order, const Columns& line, int leg)
{
    auto item = order;
    item.isSecondLeg = leg == SecondLeg;
    ReadSide(item, line.At(leg + LegCodeWidth));
    item.sideText += GetConditions(line);
    Product product(line.Text(leg, LegCodeWidth));
    product.Put(item);
    if (item.isSecondLeg && item.kind != Item::Fill)
        return item; // price and quantity are those of the whole order
    ReadLegPrice(item, line, leg, product);
    SetQuantity(item, line.Number(63, 4));
    return item;
}

// What the strategy has cost: legs of one side add up, a bought and a sold one are set against each other.
CString GetStrategyPrice(const Item& item, const Columns& line)
{
    int first = LegPrice(line, FirstLeg), second = LegPrice(line, SecondLeg);
    if (first == 0)
        return GetString(trade_text::Market);
    bool isOneSide = line.At(FirstLeg + LegCodeWidth) == line.At(SecondLeg + LegCodeWidth);
    // An order carries its single price in the first leg. For fills of 12000 and 15500, two bought
    // legs give 27500 and "27.5"; a bought and a sold one give 3500 and "3.5". The difference is
    // negative when the first leg is the dearer.
    int price = item.kind != Item::Fill ? first : isOneSide ? first + second : second - first;
    return FormatText("%.10g", price / 1000.0);
}

// Makes one row with both names joined by a slash, each known product followed by the side of its
// leg. Only the price text is set; item.price stays NoPrice, as the sum or difference belongs to
// neither product.
Item ReadStrategy(const Item& order, const Columns& line)
{
    auto item = order;
    ReadSide(item, line.At(17));
    item.sideText += GetConditions(line);
    for (int leg : { FirstLeg, SecondLeg }) {
        Product product(line.Text(leg, LegCodeWidth));
        if (leg == SecondLeg)
            item.symbolName += "/";
        item.symbolName += product.GetTitle();
        if (product.IsKnown())
            item.symbolName += GetString(line.At(leg + LegCodeWidth) == 'B' ? LegBuyText : LegSellText);
    }
    item.priceText = GetStrategyPrice(item, line);
    SetQuantity(item, line.Number(63, 4));
    return item;
}

std::vector<Item> ReadFuturesLine(const Columns& line, ReportLegs legs)
{
    Item order;
    if (!ReadKind(order, line.Number(3, 2), true))
        return {};
    ReadWhen(order, line, 72);
    ReadWhose(order, line, 5);
    order.market = MarketOf(line.At(2));
    // A blank where the second code would begin means a single leg, and then the choice of legs
    // plays no part.
    if (line.At(SecondLeg) == ' ')
        return { ReadLeg(order, line, FirstLeg) };
    if (legs == ReportLegs::Together)
        return { ReadStrategy(order, line) };
    // The first leg must come first: for anything but a fill, the second row shows no price or
    // quantity and relies on the row above.
    return { ReadLeg(order, line, FirstLeg), ReadLeg(order, line, SecondLeg) };
}

}

// One order may be filled several times in equal quantities, so fills are told apart by their
// sequence number. Other reports go by kind and quantity, so a repeat with another time still has
// the same key. The channel must be filled in before this is called.
CString CMatchReportShowItem::GetKey() const
{
    auto head = CString(FormatText("%s %d %s %s ", channel, account, orderNumber, symbol));
    return head + (kind == Fill ? FormatText("%d", sequence) : FormatText("%d %d", kind, quantity));
}

std::vector<CMatchReportShowItem> ReadReportLine(const CString& line, ReportLegs legs)
{
    constexpr int TradeKindColumn = 16;
    Columns columns(line);
    int record = columns.Number(0, 2), length = line.GetLength();
    std::vector<CMatchReportShowItem> items;
    // The length is tested before column 16 is touched, and a private trade, '3' there, must be
    // 128 long instead of 77.
    if (record == StockRecord && length >= StockLength
        && (line[TradeKindColumn] != '3' || length >= PrivateStockLength))
        items = ReadStockLine(columns);
    else if (record == FuturesRecord && length >= FuturesLength)
        items = ReadFuturesLine(columns, legs);
    // Asked only now, because the flag gathers while the readers run. A single bad number drops
    // both legs, not just one.
    return columns.IsReadable() ? items : std::vector<CMatchReportShowItem>();
}
