/*
 * Turns an order report into what the user reads and sees: a title, the account and order number,
 * a detail text, a time line, and an icon with its colours. GetDetail picks the wording by market,
 * and the describing functions branch on the event that EventOf derives from the flags, so that
 * title and detail speak of the same event. The functions keep no state and leave the report as it
 * is; they take its flags and quantities as the conversion left them.
 */
#include "trade/notices/ReportContent.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradeUtility.h"
#include "libs/text/Texts.h"

namespace {

using Format = CTradeFormatUtil;

// Ids of texts. Those that end in Line are formats, so their placeholders must fit the number,
// order and types of the arguments at each call of Line().
enum Word : UINT {
    Succeeded = 37168,
    Failed = 37169,
    FixedPrice = 37231,
    Taken = 37243,
    Added = 37244,
    OverseasCancelled = 37252,
    OverseasNotCancelled = 37253,
    PreOrder = 37254,
    NewOrder = 37255,
    WhollyFilled = 37256,
    PartlyFilled = 37257,
    TimeLabel = 37258,
    RemainingLabel = 37259,
    OverseasOrderLine = 37265,
    OverseasPreOrderLine = 37266,
    OverseasFillLine = 37267,
    OverseasReducedLine = 37268,
    StockLine = 58104,
    StockCancelledLine = 58105,
    StockChangedLine = 58106,
    ContractsLine = 58107,
    ContractsCancelledLine = 58108,
    ContractsChangedLine = 58109,
    SharesLine = 58111,
    SharesChangedLine = 58112,
    SharesFilledLine = 58113,
    SharesCancelledLine = 58114,
    RepricedLine = 58116,
};

enum class Event { PreOrder, Cancel, ChangeQty, ChangePrice, Fill, New };

// Callers often pass the currency last, and it is empty when a word stands for the price;
// TrimRight drops a blank that the format then leaves at the end.
template <class... Arguments> CString Line(Word format, const Arguments&... arguments)
{
    return CString(FormatText(GetString(format), arguments...)).TrimRight();
}

CString Number(double value)
{
    return COrderUtil::ConvertNumber(COrderUtil::FormatPrice(value));
}

// Flags can be set together, and the first match wins: a report with both OFT_CANCEL and OFT_FILL
// counts as a cancel. With none of these flags it is a new order, failed or not.
Event EventOf(const COrder& report)
{
    auto flags = report.m_dwOFT;
    return flags & OFT_PREORDER   ? Event::PreOrder
        : flags & OFT_CANCEL      ? Event::Cancel
        : flags & OFT_CHANGEQTY   ? Event::ChangeQty
        : flags & OFT_CHANGEPRICE ? Event::ChangePrice
        : flags & OFT_FILL        ? Event::Fill
                                  : Event::New;
}

CString GetResultWord(const COrder& report)
{
    return GetString(HasFailed(report) ? Failed : Succeeded);
}

CString GetTitle(const COrder& report)
{
    if (!report.reportName.IsEmpty())
        return report.reportName;
    auto event = EventOf(report);
    // What was cancelled no longer waits for a fill: of 10 ordered and 3 cancelled, 7 filled is
    // the whole and 6 only a part. A fill gets no result word.
    if (event == Event::Fill)
        return GetString(report.filledQty == report.origQty - report.cancelQty ? WhollyFilled : PartlyFilled);
    UINT word = event == Event::PreOrder ? UINT(PreOrder)
        : event == Event::Cancel         ? UINT(trade_text::CancelOrder)
        : event == Event::ChangeQty      ? UINT(trade_text::ChangeQty)
        : event == Event::ChangePrice    ? UINT(trade_text::ChangePrice)
                                         : UINT(NewOrder);
    return GetString(word) + GetResultWord(report);
}

// A word that stands in place of the number has no currency.
struct Price {
    CString text, currency;
};

// Only a price of 0 is put into words: first for the fixed-price session, then by price type if
// there is no limit price. A limit order at 0 still shows its number.
Price GetPrice(const COrder& report, const CString& currency)
{
    if (report.price == 0 && report.tradeType == GX_TT_FIXED)
        return { GetString(FixedPrice) };
    if (report.price == 0 && !report.HasLimitPrice())
        return { Format::GetPriceTypeString(report.priceType) };
    return { COrderUtil::FormatPrice(report.price), currency };
}

CString DescribeStock(const COrder& report)
{
    bool isInLots = report.tradeType == GX_TT_BOARD || report.tradeType == GX_TT_FIXED;
    auto unit = GetString(isInLots ? trade_text::Lots : trade_text::Shares);
    // The order holds shares. Dividing as double keeps a part of a lot: with a unit of 1000, 2500
    // shares read as 2.5 lots.
    auto count = [&](int shares) { return Number(shares / (isInLots ? double(report.GetVolUnit()) : 1)); };
    auto price = GetPrice(report, GetString(texts::Dollars));
    switch (EventOf(report)) {
    case Event::Cancel:
        return HasFailed(report) ? "" : Line(StockCancelledLine, count(report.cancelQty), unit);
    // orderQty is what was taken off, so a negative one was added: -2000 gives the word Added and
    // a count made from 2000 shares. A failed change tells no quantities, and the detail ends with
    // the symbol.
    case Event::ChangeQty:
        return HasFailed(report) ? ""
                                 : Line(StockChangedLine, GetString(report.orderQty < 0 ? Added : Taken),
                                       count(std::abs(report.orderQty)), unit, count(report.origQty), unit);
    case Event::Fill:
        return Line(StockLine, count(report.filledQty), unit, price.text, price.currency);
    default:
        return Line(StockLine, count(report.origQty - report.cancelQty), unit, price.text, price.currency);
    }
}

CString DescribeContracts(const COrder& report)
{
    auto price = GetPrice(report, GetString(texts::Points));
    switch (EventOf(report)) {
    case Event::Cancel:
        return HasFailed(report) || !report.cancelQty ? "" : Line(ContractsCancelledLine, report.cancelQty);
    case Event::ChangeQty:
        return HasFailed(report) ? "" : Line(ContractsChangedLine, report.orderQty, report.origQty);
    case Event::ChangePrice:
        // A refused new price is left out together with its currency, while the condition is still
        // told.
        price = HasFailed(report) ? Price() : price;
        return Line(RepricedLine, Format::GetCondString(report.timeInForce), price.text, price.currency);
    case Event::Fill:
        return Line(ContractsLine, report.filledQty, price.text, price.currency);
    default:
        return Line(ContractsLine, report.origQty - report.cancelQty, price.text, price.currency);
    }
}

// The currency's code shows only when no name was filled in.
Price GetOverseasPrice(const COrder& report)
{
    return GetPrice(report,
        report.currencyCode == "MUT"    ? GetString(trade_text::ForeignCurrency)
            : report.currency.IsEmpty() ? report.currencyCode
                                        : report.currency);
}

// A fill has a price of its own beside the order's.
Price GetOverseasOrderPrice(COrder report)
{
    if (EventOf(report) != Event::Fill)
        return GetOverseasPrice(report);
    // The report came by value, so putting the order's price in place of the fill's doesn't change
    // the caller's.
    report.price = report.secondPrice;
    // A limit order with 0 here has no price to tell and shows dashes; without a limit price,
    // GetPrice names the price type instead.
    return report.price || !report.HasLimitPrice() ? GetOverseasPrice(report) : Price { "--" };
}

// The report channel tells the whole order and the event.
CString DescribeOverseasReport(const COrder& report)
{
    auto [price, currency] = GetOverseasOrderPrice(report);
    auto ordered = Number(report.qtyF), cancelled = Number(report.cancelQtyF), filled = Number(report.filledQtyF);
    auto whole = Line(OverseasOrderLine, ordered, price, currency, cancelled, filled);
    switch (EventOf(report)) {
    case Event::PreOrder:
        return Line(OverseasPreOrderLine, ordered, price, currency);
    case Event::Cancel:
        return whole + "\n" + GetString(HasFailed(report) ? OverseasNotCancelled : OverseasCancelled);
    case Event::ChangeQty:
        return whole + "\n" + Line(OverseasReducedLine, Number(report.orderQtyF), GetResultWord(report));
    case Event::Fill: {
        // For a fill, orderQtyF is the quantity of this one fill where the report tells it, while
        // filledQtyF in the line above is the total.
        auto paid = GetOverseasPrice(report);
        return whole + "\n" + Line(OverseasFillLine, Number(report.orderQtyF), paid.text, paid.currency);
    }
    default:
        return whole;
    }
}

// The answer to a send tells only what was asked for.
CString DescribeOverseasAnswer(const COrder& report)
{
    auto [price, currency] = GetOverseasPrice(report);
    switch (EventOf(report)) {
    case Event::Cancel:
        return Line(SharesCancelledLine, Number(report.qtyF));
    case Event::ChangeQty:
        // newQty and not qtyF, because the label speaks of what remains after the change.
        return GetString(RemainingLabel) + Line(SharesChangedLine, Number(report.newQty), price, currency);
    case Event::Fill:
        return Line(SharesFilledLine, Number(report.qtyF), price, currency);
    default:
        return Line(SharesLine, Number(report.qtyF), price, currency);
    }
}

CString GetDetail(const COrder& report)
{
    if (report.market == GX_DEAL_OVERSEAS) {
        // A report from the channel carries its code, so 0 marks the answer to a send. The answer
        // stays on the symbol's line, the report begins a new one.
        bool isAnswer = !report.reportCode;
        auto side = Format::FormatBSString(report.side);
        if (report.priceType == GX_PT_LONGVALID)
            side += "(" + GetString(trade_text::LongValid) + ")";
        return side + " " + report.FormatSymbolString(1)
            + (isAnswer ? " " + DescribeOverseasAnswer(report) : "\n" + DescribeOverseasReport(report));
    }
    if (AccountKindOf(report.market) == GX_ACCOUNT_FUTOPT) {
        enum { Product = 1, Side = 2, Offset = 4 };
        // The parts add up as bits: two legs take 1 + 2 + 4 = 7, a price change takes 3 and omits
        // the offset, and the rest take 6 and omit the product.
        int parts = report.HasTwoLegs()             ? Product | Side | Offset
            : EventOf(report) == Event::ChangePrice ? Product | Side
                                                    : Side | Offset;
        return Format::FormatFutOptTypeString(report, report.side, parts) + " " + report.MergeOptFutID() + " "
            + DescribeContracts(report);
    }
    int parts = Format::Session | Format::OrderType | Format::Side;
    return Format::FormatStockTypeString(report, report.market == GX_DEAL_STOCK ? parts | Format::Condition : parts)
        + " " + report.FormatSymbolString(1) + " " + DescribeStock(report);
}

}

// An order with IOC or FOK never rests, so that only the exchange cancels what is left of it.
bool IsUnexpected(const COrder& report)
{
    bool neverRests = report.timeInForce == GX_COND_IOC || report.timeInForce == GX_COND_FOK;
    // An IOC or FOK cancel counts only with cancelQty above 0, since otherwise nothing was lost.
    return HasFailed(report) || (neverRests && report.m_dwOFT & OFT_CANCEL && report.cancelQty > 0);
}

CString GetTimeLine(const COrder& report)
{
    // The time of the fill comes first if it is known, but not while IsTradeSimType holds; the
    // milliseconds below must come from the same source.
    bool isFillTime = report.matchTime.GetTime() > 0 && !DealMgr()->IsTradeSimType();
    auto time = isFillTime ? report.matchTime : report.orderTime;
    if (time.GetTime() <= 0)
        return {};
    bool isToday = time.Format("%m/%d") == CTradeUtility::GetBrokerTime().Format("%m/%d");
    auto line = GetString(TimeLabel) + time.Format(isToday ? "%H:%M:%S" : "%m/%d %H:%M:%S");
    // Zero milliseconds add nothing; 7 is written as .007, so that it can't be read as seven
    // tenths.
    if (int ms = isFillTime ? report.matchTimeMs : report.orderTimeMs)
        line.AppendFormat(".%03d", ms);
    return line;
}

std::optional<ReportContent> GetReportContent(const COrder& report)
{
    // Relies on the enumerators of the known markets lying between these two; a market added
    // outside them gets no content.
    if (report.market < GX_DEAL_STOCK || report.market > GX_DEAL_FUTURES2)
        return {};
    auto event = EventOf(report);
    // A pre-order and a refused new order are shown by their account alone.
    bool hasNumber = event != Event::PreOrder && !(event == Event::New && HasFailed(report));
    return ReportContent { GetTitle(report), hasNumber ? report.account + " " + report.orderNo : report.account,
        GetDetail(report).TrimRight() };
}

ReportLook GetReportLook(const COrder& report)
{
    // Each value without a number is one more than the last: SellOrder is 26129, SellFill 26131,
    // NoSide 26135. A name put in between would move those after it to other icons.
    enum Icon : UINT { BuyOrder = 26128, SellOrder, BuyFill, SellFill, Failure = 26134, NoSide };
    bool isFill = report.m_dwOFT & OFT_FILL;
    auto type = isFill ? ReportType::Fill : ReportType::Order;
    // Tested before the side, so that a failure looks alike for buying and selling; a fill keeps
    // its own look whatever the failure flag says.
    if (!isFill && HasFailed(report))
        return { type, Failure, RGB(196, 96, 0), RGB(255, 243, 224) };
    // A report with none of these flags, such as a plain cancel, keeps the type Unknown and the
    // default colours.
    if (!isFill && !(report.m_dwOFT & (OFT_ORDER | OFT_PREORDER | OFT_ONLYIFFAILED)))
        return { .icon = DeleteMarkIcon };
    if (report.side == GX_BS_BUY)
        return { type, isFill ? BuyFill : BuyOrder, GetColor(QotColorBuy), GetColor(QotColorBuyBase) };
    if (report.side == GX_BS_SELL)
        return { type, isFill ? SellFill : SellOrder, GetColor(QotColorSell), GetColor(QotColorSellBase) };
    return { type, NoSide, RGB(80, 80, 80), RGB(242, 242, 242) };
}
