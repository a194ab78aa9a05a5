#pragma once

#include "libs/orders/Order.h"
#include "platform/afx.h"

struct AccInfo;
class IExtUIWindow;

// What the quick-trade windows of a plug-in and the host tell each other, on the user-interface thread.

enum QTQueryType : int { QTOrders = 0, QTHoldings = 2, QTQuota = 3, QTDayTrade = 4, QTAmount = 5 };
enum QTMarket : int { QTStock = 0, QTFutOpt = 1 };
enum QTErrorKind : int { QTTimeout = 0, QTFailure = 1 }; // the argument: int* type, or CString* text
enum QTQuoteCode : int { QTSymbolsChanged = 0, QTSunrise = 1, QTSymbolChanged = 2, QTTick = 3, QTTickListChanged = 4 };

// A quick-trade window. The orders that it is given are its own from then on.
class IWVQTWnd {
public:
    virtual void Reserved0() { }
    // Of a tick: the number of ticks in list 1, or -1.
    virtual void OnQuoteNotice(const CString& symbol, int code, int a, int b) = 0;
    virtual IExtUIWindow* GetPluginObject() = 0;
    virtual int GetAccount(AccInfo* account) = 0;
    virtual CString GetSymbol() = 0;
    virtual int OnQueryResult(int market, int type, CPtrArray* orders) = 0; // 0: ask again
    virtual int UpdateOneStock(COrder* order, int hasFill) = 0;
    virtual int UpdateOneFutopt(COrder* order, int* hasPositionChanged, int hasFill) = 0;
    virtual void OnPositionRefreshFailed() = 0;
    virtual void OnQueryError(int kind, void* argument) = 0;
    virtual void OnCommand(int command) = 0;

protected:
    ~IWVQTWnd() = default;
};

class IWVQTHelper {
public:
    virtual int RegisterWnd(IWVQTWnd* window) = 0; // its place; -1 when it has one, or ten others are there
    virtual int UnregisterWnd(IWVQTWnd* window, int* isLast) = 0;
    virtual int CanRegister() = 0;
    virtual void SetQuoteListener(IWVQTWnd* listener) = 0;
    virtual int IsAccountSigned(AccInfo* account) = 0;
    virtual int HasSignedAccount() = 0;
    virtual int GetSharedValue() = 0;
    virtual void SetSharedValue(int value) = 0;
    virtual int CanHedge(const CString& symbol, AccInfo* account) = 0;
    virtual CString GetOrderSource() = 0;
    virtual CString GetTradeID(const CString& symbol) = 0;
    virtual int Broadcast(int command) = 0; // opens a window when there is none
    virtual int Query(
        IWVQTWnd* window, int market, int type, AccInfo* account, const CString& symbol, int isAutomatic, CWnd* parent)
        = 0;
    virtual CString GetDefAccount(const CString& kindKey) = 0; // "S", "F" or "H"
    virtual void SetLastTradeID(int kind, const CString& account) = 0;
    virtual CString GetTradeIDOfSymbol(const CString& symbol) = 0;

protected:
    ~IWVQTHelper() = default;
};
