#pragma once

#include "libs/orders/OrderResult.h"
#include "libs/orders/TradeTexts.h"
#include "platform/coll/arrays.h"
#include "platform/text/time.h"

class CStockKey;
class CXTPPropExchange;
struct GXP_HOLDING;
struct GXP_MATCH_RECORD;
struct GXP_ORDER_RECORD;
struct GXP_TFX_QUERYOI_REC;

// Bits of COrder::state.
enum ORDER_STATE : DWORD {
    ORDER_PREORDER = 0x02, // a reservation; of an order to send: the user has seen that it will be one
    ORDER_SUSPENDED = 0x08, // its market takes no orders now
    ORDER_READY = 0x10, // for checking
    ORDER_STRATEGYLEG = 0x400,
    ORDER_HELD = 0x800, // a position that stands among the orders; sending it would open as much again
    ORDER_ENDSSTRATEGY = 0x2000, // closes what the strategy named by its tag holds
    ORDER_CLOSESHELD = 0x4000, // such a position that was turned round: closes it
    ORDER_TURNEDROUND = 0x8000, // was to end a strategy, and would add to it now
};
constexpr DWORD PositionStates = ORDER_HELD | ORDER_CLOSESHELD;

// Bits of COrder::actions.
enum ORDER_ACTION : DWORD {
    ORDER_MAY_CANCEL = 0x1,
    ORDER_MAY_REDUCE = 0x2,
    ORDER_MAY_REPRICE = 0x4,
    ORDER_MAY_CANCEL2 = 0x8, // overseas
};

// Bits of COrder::m_dwOFT.
enum ORDER_REPORT : DWORD {
    OFT_ORDER = 0x01,
    OFT_PREORDER = 0x02,
    OFT_FILL = 0x04,
    OFT_CANCEL = 0x20,
    OFT_CHANGEQTY = 0x40,
    OFT_FAILED = 0x80,
    OFT_ONLYIFFAILED = 0x800,
    OFT_CHANGEPRICE = 0x1000,
};

template <class Number> struct HoldingFigures {
    Number prev = 0, today = 0, buyOrdered = 0, buyFilled = 0, sellOrdered = 0, sellFilled = 0;
};

// In shares. What was ordered today counts with its fills.
struct OrderHolding {
    HoldingFigures<int> depository, margin, shortSale, odd;
    HoldingFigures<double> overseas;
};

// The second of two legs that are dealt as one order.
struct OrderLeg {
    CString symbol, name;
    GX_BS side = GX_BS_NONE;
    int qty = 0;
    double price = 0, RTPrice = 0, gain = 0;
};

constexpr GX_BS Opposite(GX_BS side)
{
    return side == GX_BS_BUY ? GX_BS_SELL : side == GX_BS_SELL ? GX_BS_BUY : side;
}

class COrderBase {
public:
    COrderBase() = default;
    COrderBase(const COrderBase&) = default;
    COrderBase& operator=(const COrderBase&) = default;
    virtual ~COrderBase() = default;
    virtual int GetOrderType() const = 0; // 0: a COrder
};

// One of five things, as a plain value. Account, market and symbol count for each, and beside these for
// | an order   | what was entered, `result`, numbers, times, `actions`; what is in force, filled, cancelled; `avgPrice`
// | a fill     | `side`, `price`, `filledQty`, `matchTime`, `orderNo`, `fillNo`, `amount`, `fee`, `tax`
// | a holding  | `holding`, `avgPrice`, `RTPrice`, `gain`; `amount` is what it has cost
// | a position | `side`, `origQty`, `avgPrice`, `RTPrice`, `gain`; `amount` is its deposit
// | a leg      | of a tracked strategy: `side`, `origQty`, `RTPrice`; `price` is what was paid
class COrder : public COrderBase {
public:
    int GetOrderType() const override { return 0; }

    GX_DEAL market = GX_DEAL_STOCK;
    GX_TT tradeType = GX_TT_BOARD;
    GX_BS side = GX_BS_NONE; // of two legs: a buy pays the price
    GX_OT orderType = GX_OT_CASH;
    GX_PT priceType = GX_PT_LIMIT;
    GX_OFFSET offsetType = GX_OFFSET_AUTO;
    GX_COND timeInForce = GX_COND_ROD;
    int priceMode = 0; // 2 with GX_PT_RANGEMARKET
    int tradingPeriod = 0; // 0 regular, 1 after hours, 999 unknown
    DWORD state = 0, actions = 0, m_dwOFT = 0;

    double price = 0; // 0 is none, except of a difference
    double avgPrice = 0, RTPrice = 0, secondPrice = 0;
    int priceDecimals = -1, avgPriceDecimals = -1, qtyDecimals = -1; // -1: as many as it has

    // Shares of securities, else contracts: as ordered (of a fill: filled), in force with its fills, filled, cancelled.
    int origQty = 0, orderQty = 0, filledQty = 0, cancelQty = 0;
    double qtyF = 0, orderQtyF = 0, filledQtyF = 0, cancelQtyF = 0; // the same overseas, where there are fractions
    double newQty = 0; // for AUTH_CHANGEQTY: what shall be in force, fills included
    int amountMode = 0; // 1: the quantity is an amount of money when buying, a fraction of shares when selling
    int oddFlag = 0; // of an emerging stock: in shares, not lots

    CString TSID; // empty: the active service
    CString account, accountText, account2, userId;
    CString source = "5";
    CString symbol, symbolName; // "2330.TW"; of a futures spread the near leg
    GX_BS leg1Side = GX_BS_NONE; // of two legs: the first one's own
    OrderLeg leg2;

    int lastDay = 0; // FindLastDay() when the user chose its contracts; yyyymmdd
    CTime tradeDate; // of one that is prepared: on which its price was entered
    CTime orderTime, updateTime, matchTime;
    int orderTimeMs = 0, updateTimeMs = 0, matchTimeMs = 0;
    LONGLONG orderKey = 0; // grows with every new report

    CString orderNo, brokerOrderNo, OID, fillNo;
    CString CID; // ours, unique; the broker's lists repeat it
    OrderResult result;

    // Of a report to the user, with m_dwOFT and secondPrice.
    int reportCode = 0;
    CString reportName, actionTemplate, referenceCode;

    CString sourceText, sourceCode, brokerId;
    CString currencyCode, currency, marketCode, marketText;
    int costCurrency = 0; // 0 foreign, 1 New Taiwan dollars, -1 not told by the broker
    double amount = 0, fee = 0, gain = 0;
    int tax = 0;
    OrderHolding holding;
    CString bucketKey, tag; // the names by which its bucket and its strategy know it

    bool IsBuy() const { return side == GX_BS_BUY || side == GX_BS_OPENBUY; }
    bool IsSell() const { return side == GX_BS_SELL || side == GX_BS_LONGSELL; }
    bool IsOddLot() const { return tradeType == GX_TT_ODD || tradeType == GX_TT_INTRADAYODD; }
    bool IsInShares() const { return IsOddLot() || (market == GX_DEAL_EMERGING && oddFlag); }
    bool HasTwoLegs() const { return market == GX_DEAL_OPTION2 || market == GX_DEAL_FUTURES2; }
    bool HasLimitPrice() const { return priceType == GX_PT_LIMIT || priceType == GX_PT_LONGVALID; }
    // The difference of two legs may be 0 or less.
    bool IsDifference() const
    {
        return market == GX_DEAL_FUTURES2 || (market == GX_DEAL_OPTION2 && leg1Side != leg2.side);
    }
    OrderOutcome GetOutcome() const { return result.GetOutcome(); }
    bool ClosesStrategy() const; // the one that its tag names

    // Whichever of the two forms the market uses.
    double GetQty() const;
    double GetFilledQty() const;
    double GetOpenQty() const; // neither filled nor cancelled
    void SetQty(double quantity);
    void SetOddFlag(); // from the quantity: emerging stocks have one trade type for lots and odd shares
    void SetAccount(const AccInfo& info);
    void SetSide(GX_BS newSide); // the legs turn with it, and a position becomes what closes it

    CString FormatSymbolString(int form) const; // 0 the name, 1 with its code
    CString FormatOTString(int withCash = 1, int isShort = 0) const;
    CString MergeOptFutID() const;
    bool IsValidSymbol() const;
    int FindLastDay() const; // of its contract, or of two the one that ends first; 0: none
    bool HasNamePassedOn() const; // another contract has the name of one that was meant
    bool IsListed() const; // all that it names, and still as it was meant
    int GetVolUnit() const; // shares in a shown unit
    int GetVolUnitType() const; // 1: the unit is the share
    int GetMaxVol() const; // in shown units
    BOOL CheckVolValid() const;
    BOOL CheckHKUSStatus() const; // fractions of the symbol are traded
    // The price that a market order takes where there are only limit orders; `price` without a quote.
    double CalcPricePT4HK(CStockKey* key, double price, BOOL isBuy) const;
    // Symbol, side, price and quantity are there: what nobody may overrule.
    ORDER_CHECK_ERROR CheckComplete() const;
    // That and the rules of its market; the limits of the day's price when there is a key.
    ORDER_CHECK_ERROR IsValid(CStockKey* key1) const;

    // Forgets what a send has written, also that it was unclear: only at the user's word then.
    void ResetNewOrderResData();

    // What the user entered, and whether it is unclear.
    void DoPropExchange(CXTPPropExchange* exchange);
    CString GetXML() const;
    BOOL ReadXML(const CString& text);

    // From the broker's lists, of any market. They keep the other account members that the caller has set.
    BOOL ImportQueryResData(const GXP_ORDER_RECORD& record);
    BOOL ImportMatchResData(const GXP_MATCH_RECORD& record);
    BOOL ImportStockHoldingRec(const GXP_HOLDING& record);
    BOOL ImportFutOptQueryOIData(const GXP_TFX_QUERYOI_REC& record);
};

using COrderArray = CTypedPtrArray<CPtrArray, COrder*>;
