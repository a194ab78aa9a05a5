#pragma once

#include "libs/orders/DealMgr.h"
#include "libs/orders/FutOptChains.h"

// Accounts, settings and orders for plug-ins. User-interface thread.

// An order of the smart-order plug-in, and what has become of it.
struct SagelotOrderRec {
    int tradeKind = GX_DEAL_STOCK;
    int tradeType = GX_TT_BOARD;
    int side = GX_BS_NONE;
    int orderType = GX_OT_CASH; // of securities
    int priceType = GX_PT_LIMIT;
    int offset = GX_OFFSET_AUTO; // of contracts
    int condition = GX_COND_ROD;
    CString userId, account, account2;
    CString symbol, symbolName;
    CString legSymbol; // of two legs
    int quantity = 0; // lots or contracts
    double price = 0;
    OrderOutcome outcome = OrderOutcome::Unsent;
};

enum class BatchResult : int { NothingSent = 0, AllAccepted = 1, LookAtEach = 2 };

// A line of an order form's price table.
struct WVTableValue {
    CString symbol, legSymbol;
    int tradeType = GX_TT_BOARD;
    int side = GX_BS_NONE;
    int priceType = GX_PT_LIMIT;
    int offset = GX_OFFSET_AUTO;
    int line = 0; // ticks above the price, negative below
    double price = 0;
};

class IWVTradeHelper {
public:
    virtual int IsLoggedIn() = 0;
    virtual DWORD GetSupportTrade() = 0; // bits of GX_SUPPORT
    virtual int HasAccountKind(int tradeKind) = 0;
    // AccInfo*, the caller's when they are copies. A sign kind takes only accounts that are signed for it.
    virtual int GetAccounts(CPtrArray& accounts, int signKind, BOOL copies) = 0;
    virtual CString& GetOrderSource(CString& out, int tradeKind) = 0;
    virtual COLORREF GetColor(int index) = 0; // a ColorIndexQot
    // Choosers; non-zero when the user has chosen.
    virtual int SearchStockDlg(CWnd* parent, CPtrArray* accounts, CString& symbol, CString& name) = 0;
    virtual int SearchFutureDlg(CWnd* parent, CPtrArray* accounts, CString& symbol, CString& name) = 0;
    virtual int SearchFutureMDlg(
        CWnd* parent, CSymbolInfoFutOpt& first, int& buysFirst, CSymbolInfoFutOpt& second, int& buysSecond)
        = 0;
    virtual int SearchOptionDlg(CWnd* parent, CPtrArray* accounts, CString& symbol, CString& name, int& isCall) = 0;
    virtual int SearchOptionMDlg(CWnd* parent, CSymbolInfoFutOpt& first, int& buysFirst, CSymbolInfoFutOpt& second,
        int& buysSecond, CString& name, GX_BS& side, COrder* order)
        = 0;
    // What the broker holds back for it; 0 when that is unknown.
    virtual double CalcFuturesMargin(const CString& symbol, int quantity, double price) = 0;
    virtual double CalcFuturesMarginM(
        const CString& symbol, const CString& leg1, const CString& leg2, int quantity, double price)
        = 0;
    virtual double CalcOptionMargin(
        const CString& symbol, GX_OFFSET offset, GX_BS side, GX_PT priceType, double price, double quantity)
        = 0;
    virtual double CalcOptionMarginM(COrder* order, const CString& symbol1, GX_BS side1, const CString& symbol2,
        GX_BS side2, double price, int quantity, GX_PT priceType)
        = 0;
    virtual CString& ConvertNumber(CString& out, const CString& number, int decimals) = 0;
    // COrder*, which stay the caller's and get their outcome. `confirmation`: an OrderConfirmation. `isSpecial`: nobody
    // clicked for them, so they are neither confirmed nor split. Non-zero when any was accepted or is unclear.
    virtual int SendOrder(CPtrArray* orders, AUTH_OPTION option, CWnd* notify, int confirmation, BOOL isSpecial) = 0;
    // SagelotOrderRec*, as one batch of special orders. A BatchResult; only what NothingSent answers may be sent again.
    virtual int ISendOrder(CPtrArray* records) = 0;
    virtual BOOL GetTradeBarSetting(const char* serviceId, int tradeKind, TradeBarSetting* setting) = 0;
    virtual BOOL GetTradeDefaultSetting(const char* serviceId, TradeDefaultSetting* setting) = 0;
    virtual double GetTableValue(int tradeKind, WVTableValue* record) = 0;
    virtual COrder* NewOrder(int flag) = 0; // the caller's
    virtual BOOL CheckVolValid(COrderBase* order) = 0;
    virtual CString GetOrderCheckError(COrderBase* order, ORDER_CHECK_ERROR error, const CString& text, GX_TT tradeType)
        = 0;
    virtual int GetOrderTDate(COrderBase* order) = 0; // 0: it can't be sent now
    virtual CString Reserved25(int, int) = 0;
    virtual int GetIntProperty(int tradeKind, const char* name, int* out) = 0; // "GX_OFFSET"
    virtual int GetDefaultSymbol(int kind, CString& out) = 0; // 0 stocks, 1 futures, 2 options
    virtual int GetSymbolTradeKind(const CString& symbol, int* out) = 0;
    virtual void GetFuturesGroups(CStringArray& out) = 0;
    virtual BOOL IsTradeSettingOn(int tradeKind) = 0; // orders of that kind aren't confirmed
    virtual int CheckAccountSign(CString userId, CString keyPrefix, CString account, int accountKind, int signKind) = 0;
    virtual void OpenSagelotSign() = 0;

protected:
    ~IWVTradeHelper() = default;
};
