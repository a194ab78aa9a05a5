/*
 * Gives plug-ins one object for trading: it looks up accounts and settings, lets the user pick a
 * symbol, works out margins and sends orders. The class has no data members, so nothing is carried
 * from one call to the next within it. Many methods write their answer through a reference or
 * pointer that the caller provides. Orders go out through SendOrder or, as plain records, through
 * ISendOrder, for which MakeOrder turns a record into an order.
 */
#pragma once

#include "libs/addons/WVTradeHelper.h"

#include <optional>

class CWVTradeHelperImp final : public IWVTradeHelper {
public:
    int IsLoggedIn() override;
    DWORD GetSupportTrade() override;
    int HasAccountKind(int tradeKind) override;
    int GetAccounts(CPtrArray& accounts, int signKind, BOOL copies) override;
    CString& GetOrderSource(CString& out, int tradeKind) override;
    COLORREF GetColor(int index) override;

    int SearchStockDlg(CWnd* parent, CPtrArray* accounts, CString& symbol, CString& name) override;
    int SearchFutureDlg(CWnd* parent, CPtrArray* accounts, CString& symbol, CString& name) override;
    int SearchFutureMDlg(
        CWnd* parent, CSymbolInfoFutOpt& first, int& buysFirst, CSymbolInfoFutOpt& second, int& buysSecond) override;
    int SearchOptionDlg(CWnd* parent, CPtrArray* accounts, CString& symbol, CString& name, int& isCall) override;
    int SearchOptionMDlg(CWnd* parent, CSymbolInfoFutOpt& first, int& buysFirst, CSymbolInfoFutOpt& second,
        int& buysSecond, CString& name, GX_BS& side, COrder* order) override;

    double CalcFuturesMargin(const CString& symbol, int quantity, double price) override;
    double CalcFuturesMarginM(
        const CString& symbol, const CString& leg1, const CString& leg2, int quantity, double price) override;
    // A purchase ties up its premium: 2 lots at 10 make 20 times the factor of the chain. A sale
    // needs a deposit instead.
    double CalcOptionMargin(
        const CString& symbol, GX_OFFSET offset, GX_BS side, GX_PT priceType, double price, double quantity) override;
    double CalcOptionMarginM(COrder* order, const CString& symbol1, GX_BS side1, const CString& symbol2, GX_BS side2,
        double price, int quantity, GX_PT priceType) override;

    CString& ConvertNumber(CString& out, const CString& number, int decimals) override;
    // The array holds untyped pointers, so an order must be added as a COrderBase pointer.
    int SendOrder(CPtrArray* orders, AUTH_OPTION option, CWnd* notify, int confirmation, BOOL isSpecial) override;
    // Returns a BatchResult as a number. After a mixed batch the outcome in each record tells what
    // became of it.
    int ISendOrder(CPtrArray* records) override;
    BOOL GetTradeBarSetting(const char* serviceId, int tradeKind, TradeBarSetting* setting) override;
    BOOL GetTradeDefaultSetting(const char* serviceId, TradeDefaultSetting* setting) override;
    double GetTableValue(int tradeKind, WVTableValue* record) override;
    // The caller owns the new order. A flag other than 0 yields null, so check the result.
    COrder* NewOrder(int flag) override { return flag == 0 ? new COrder : nullptr; }
    BOOL CheckVolValid(COrderBase* order) override;
    CString GetOrderCheckError(
        COrderBase* order, ORDER_CHECK_ERROR error, const CString& text, GX_TT tradeType) override;
    int GetOrderTDate(COrderBase* order) override;
    CString Reserved25(int, int) override { return {}; }
    int GetIntProperty(int tradeKind, const char* name, int* out) override;
    int GetDefaultSymbol(int kind, CString& out) override;
    int GetSymbolTradeKind(const CString& symbol, int* out) override;
    void GetFuturesGroups(CStringArray& out) override;
    BOOL IsTradeSettingOn(int tradeKind) override;
    int CheckAccountSign(CString userId, CString keyPrefix, CString account, int accountKind, int signKind) override;
    void OpenSagelotSign() override;
};

// The order that the record describes; none for a kind that the plug-in can't trade.
std::optional<COrder> MakeOrder(const SagelotOrderRec& record);
