#pragma once

#include "libs/broker/gxtypes.h"
#include "platform/coll/arrays.h"
#include "platform/text/string.h"

#include <array>
#include <memory>

class CXTPPropExchange;

// Bits of the four order option words.
enum OrderOption : int {
    OptionNoConfirmOld = 0x001,
    OptionClearSide = 0x002,
    OptionClearQty = 0x100,
    OptionClearPrice = 0x200,
    OptionClearAll = OptionClearSide | OptionClearQty | OptionClearPrice,
    OptionNoConfirm = 0x400,
};

enum OrderOptionWord : int { WordStock, WordFutures, WordOption, WordOverseas, WordCount };
constexpr OrderOptionWord OrderOptionWords[] = { WordStock, WordFutures, WordOption, WordOverseas };

// What the user has set for one deal kind.
class CTPSettingType {
public:
    // 0 a bid gives a buy and an ask a sell, 1 the reverse, 2 no side.
    int GetRTBSType() const { return m_clickSide; }
    void SetRTBSType(int type) { m_clickSide = type; }
    // 0 the last price, 1 the bid to buy and the ask to sell, 2 the reverse.
    int GetBarPriceType() const { return m_barPrice; }
    void SetBarPriceType(int type) { m_barPrice = type; }
    int GetShowBarRTPrice() const { return m_showsQuote; }
    void SetShowBarRTPrice(int show) { m_showsQuote = show; }
    int GetDefPieces() const { return m_lots; }
    void SetDefPieces(int lots) { m_lots = lots; }
    int GetDefShares() const { return m_oddShares; }
    void SetDefShares(int shares) { m_oddShares = shares; }
    int GetDefBuySell() const { return m_side; }
    void SetDefBuySell(int side) { m_side = side; }
    int GetSaveOT16() const { return m_keepsSellFirst; }
    void SetSaveOT16(int keep) { m_keepsSellFirst = keep; }

    void DoPropExchange(CXTPPropExchange* exchange);

private:
    int m_clickSide = 1;
    int m_barPrice = 0;
    int m_showsQuote = 1;
    int m_lots = 1;
    int m_oddShares = 1;
    int m_side = GX_BS_NONE;
    int m_keepsSellFirst = 0;
};

// The limits that the user puts on his own orders.
class CTradeSafeSetting {
public:
    enum StockFlag {
        LimitLots = 0x1,
        LimitAmount = 0x2,
        BarPriceKinds = 0x4,
        BarCreditKinds = 0x8,
        UseNoTradeList = 0x10,
        UseOnlyTradeList = 0x20,
        BarDayTradeKinds = 0x200,
        LimitBuyPrice = 0x400,
        LimitSellPrice = 0x800,
        BarStockMarket = 0x1000,
    };
    enum StockOptionFlag {
        KindLimitUp = 0x1,
        KindLimitDown = 0x2,
        KindMargin = 0x4,
        KindShort = 0x8,
        KindNoCreditDayTrade = 0x10,
        KindNoCashDayTrade = 0x20,
    };
    enum FutOptFlag { LimitContracts = 0x1, BarFutOptMarket = 0x2, UseDefaultCondition = 0x4 };
    enum Condition { ConditionAuto = 0x1, ConditionDayTrade = 0x2 };
    enum SubBrokerageFlag { UseDefaultCurrency = 0x1 };
    enum StockWarnFlag {
        WarnMarginStopped = 0x1,
        WarnShortStopped = 0x2,
        WarnMarginQuota = 0x4,
        WarnShortQuota = 0x8,
        WarnDisposition = 0x10,
        WarnSingleRestricted = 0x20,
        WarnMultipleRestricted = 0x40,
        WarnNoShortBelowClose = 0x80,
    };
    static constexpr int MaxListedProducts = 20;

    int StockFlags = 0, StockOptionFlags = 0, StockWarnFlags = 0, FutOptFlags = 0, SubBrokerageFlags = 0;
    int StockMaxLots = 0, FutOptMaxLots = 0;
    int StockMaxAmount = 0; // in ten thousands
    int SubBrokerageCurrency = 0; // 0 foreign, 1 New Taiwan dollars
    int MarginQuotaLots = 0, ShortQuotaLots = 0;
    double BuyPriceLimitPct = 0.1, SellPriceLimitPct = 0.1;
    int FutDefaultCondition = 0;

    const std::vector<CString>& GetArNoProd() const { return m_noTrade; }
    void SetArNoProd(std::vector<CString> symbols) { m_noTrade = std::move(symbols); }
    const std::vector<CString>& GetArUseProd() const { return m_onlyTrade; }
    void SetArUseProd(std::vector<CString> symbols) { m_onlyTrade = std::move(symbols); }

    GX_OFFSET GetDefaultOffset() const; // of a new futures order
    int GetDefaultCurrency() const; // in which a new overseas order is settled
    void DoPropExchange(CXTPPropExchange* exchange);

private:
    std::vector<CString> m_noTrade, m_onlyTrade;
};

// A value: dialogs edit a copy, assign it back and call CDealMgr::SaveTradeSetting.
class CTradePriceSetting {
public:
    int QuoteToOrderTarget = 0; // 0 order bar, 1 mini window, 2 price ladder
    int OddLotInterface = 2; // 0 all to the securities page, 1 all to the odd-lot page, 2 each to its own
    int QuoteAtMarketPrice = 0;
    int HoldingQuoteKind = 0;
    int CertCheckAtLogin = 0;
    int RemindsOfSettlement = 1; // after a login
    std::array<int, WordCount> OrderOptions = { OptionClearAll, OptionClearAll, OptionClearAll, OptionClearAll };
    CTradeSafeSetting Safe;

    void Init() { *this = {}; }
    void RestoreDefaults(); // but his limits, and which other clients want no confirmation
    int GetOrderOptions(int market) const; // the word of that deal kind; 0 for none
    // By the options, which show what one client has ticked.
    bool IsConfirmed(int market) const { return !(GetOrderOptions(market) & (OptionNoConfirm | OptionNoConfirmOld)); }
    // Whether that client is asked before his orders leave: all are, but who has ticked himself that he isn't.
    bool IsConfirmed(int market, const CString& client) const;
    std::vector<CString> ListUnconfirmed(OrderOptionWord word) const; // who has, by their marks
    CTPSettingType* GetTPSettingType(int market); // null for no deal kind
    const CTPSettingType* GetTPSettingType(int market) const;

    int GetViewSyncAccView() const { return m_syncsViews; }
    void SetViewSyncAccView(int on) { m_syncsViews = on; }
    int GetViewSyncAccTrade() const { return m_syncsBars; }
    void SetViewSyncAccTrade(int on) { m_syncsBars = on; }
    int GetPriceToOrder() const { return m_syncsSymbol; }
    void SetPriceToOrder(int on) { m_syncsSymbol = on; }
    int GetSplit() const { return m_splits; }
    void SetSplit(int on) { m_splits = on; }
    int GetSplitVol() const { return m_splitLots; }
    void SetSplitVol(int lots) { m_splitLots = lots; }
    int GetSplitOdd() const { return m_splitsOdd; }
    void SetSplitOdd(int on) { m_splitsOdd = on; }
    int GetSplitOddVol() const { return m_splitShares; }
    void SetSplitOddVol(int shares) { m_splitShares = shares; }

    // The options show his ticks from now on; without a client, those of all. True: what was ticked without a name is
    // his now.
    bool FollowClient(const CString& client);
    bool Follows(const CString& client) const;

    bool Load(const CString& path); // the defaults without a file
    bool Save(const CString& path) const;

private:
    void DoPropExchange(class CXTPPropExchangeXMLNode& root);
    void NoteUnconfirmed();

    CString m_client; // the mark of the one whose ticks the options show; empty: of all who trade here
    std::array<std::vector<CString>, WordCount> m_unconfirmed; // but for him
    std::array<CTPSettingType, GX_DEAL_FUTURES2 + 1> m_kinds;
    int m_syncsViews = 1, m_syncsBars = 0, m_syncsSymbol = 1;
    int m_splits = 0, m_splitLots = 99, m_splitsOdd = 0, m_splitShares = 999;
};
