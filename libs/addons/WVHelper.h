#pragma once

#include "libs/orders/Order.h"
#include "platform/afx.h"

using IWVOrder = COrder; // which plug-ins share with the program

// Quotes, prices and small services for plug-ins. User-interface thread.

constexpr int WVNoValue = INT_MIN;

// Names, ids and limits of symbols.
class IWVSymbleHelper {
public:
    virtual int GetFieldString(int field, int mode, const CString& symbol, CString& out) = 0;
    virtual CString GetSymbolFullID(const char* code, const char* suffix, int symbolType) = 0;
    virtual CString GetTradeSymbolName(CString symbol, int symbolType) = 0;
    virtual int LookUpSymbolGetString(int field, CString symbol, CString exchange, CString& out) = 0;
    virtual int GetVolUnit(int dealKind, int tradeType, CString symbol) = 0;
    virtual int GetMaxVol(int kind, int tradeType, CString symbol, CString month) = 0;
    // 4: the exchange watches its trading, and the message says so; 0 otherwise.
    virtual int CheckDisposalStock(BOOL skip, const CString& symbol, int, CString& message, int option) = 0;
    virtual CString GetVolUnitTypeString(int dealKind, int tradeType, CString symbol, int unitType) = 0;
    virtual CString GetReadID(const char* symbol) = 0; // of a continuous contract the one that it shows
    virtual ~IWVSymbleHelper() = default;
};

// The symbols that trade windows hold. Prices are integers with the symbol's decimals; a symbol that nobody has added
// answers WVNoValue, false or 0.
class IWVStockPool {
public:
    virtual int AddSymbol(const CString& symbol) = 0;
    virtual int RemoveSymbol(const CString& symbol) = 0;
    virtual bool KeepSymbol(const CString& symbol) = 0;
    virtual int GetFieldString(const CString& symbol, int field, CString& out) = 0;
    virtual int FindUpperPrice(const CString& symbol, int price) = 0;
    virtual int FindUpperPrice1(const CString& symbol, int price) = 0;
    virtual int FindLowerPrice(const CString& symbol, int price) = 0;
    virtual int FindLowerPrice1(const CString& symbol, int price) = 0;
    virtual int FindSpread(const CString& symbol, int price) = 0;
    virtual int GetField(const CString& symbol, int field) = 0;
    virtual int CheckUpperPrice(const CString& symbol, int price) = 0;
    virtual bool GetPriceString(const CString& symbol, int price, CString& out, int mode) = 0;
    virtual bool EnsureSymbol(const CString& symbol) = 0;
    virtual int GetTickField(const CString& symbol, int set, int index, int field) = 0;
    virtual int GetTickFieldString(const CString& symbol, int set, int number, int field, CString& out, int mode)
        = 0; // the first tick is number 1
    virtual int GetTickCount(const CString& symbol, int set) = 0;
    virtual int GetDecimalPt(const CString& symbol) = 0;

protected:
    ~IWVStockPool() = default;
};

// Type 1 information, 2 a warning, 3 an error; any other is for debugging.
class IWVSagelotLogHelper {
public:
    virtual int Write(int type, const CString& text) = 0;
    virtual ~IWVSagelotLogHelper() = default;
};

// ---- Values of the caller's own quote objects --------------------------------------------------------------------

struct WVQuoteAttributes {
    int kind = 0;
    int flag = 0;
    int decimals = 0;
};

class IWVFieldReader {
public:
    virtual void Refresh(int flag) = 0;
    virtual int GetValue(int field) = 0;
    virtual int GetValue2(int a, int b) = 0;
    virtual void Release() = 0;

protected:
    ~IWVFieldReader() = default;
};

class IWVQuoteObject {
public:
    virtual IWVFieldReader* CreateReader() = 0;
    virtual const WVQuoteAttributes* GetAttributes(int flag) = 0;

protected:
    ~IWVQuoteObject() = default;
};

class IWVQuoteFormatter {
public:
    virtual void Prepare(const WVQuoteAttributes& attributes, int value, int& extra) = 0;
    virtual void Format(int value, int base, int decimals, int extra, CString& out) = 0;

protected:
    ~IWVQuoteFormatter() = default;
};

// For GetSymbolList with a mode other than 0.
struct WVAccountLists {
    int accountKind = 0;
    const char* account = "";
};

class IWVHelper {
public:
    virtual IWVSymbleHelper* GetSymbolHelper() = 0;
    virtual IWVSagelotLogHelper* GetSagelotLog() = 0;
    virtual IWVStockPool* GetStockPool() = 0;
    virtual CWnd* GetMainWnd() = 0;
    virtual CString GetQuoteText(IWVQuoteFormatter* formatter, int field, IWVQuoteObject* quote, IWVFieldReader* reader)
        = 0; // "--" without a value
    virtual CString GetQuoteText2(
        IWVQuoteFormatter* formatter, int a, int b, IWVQuoteObject* quote, IWVFieldReader* reader)
        = 0;
    virtual CString GetSpotID(IWVOrder* order) = 0;
    virtual bool MakeFutureMProdID(const CString& leg1, const CString& leg2, CString& out) = 0;
    virtual bool FutureMID2TwoID(const CString& id, CString& leg1, CString& leg2) = 0;
    // What an order form fills in, by the user's settings of that deal kind; an integer.
    virtual int GetBarPriceValue(IWVOrder* order, int side, int* decimals, int dealKind) = 0;
    virtual double StepPrice(CString symbol, CString mode, BOOL up, double price) = 0; // within the day's limits
    virtual CString GetFieldText(CString symbol, int field) = 0;
    virtual double GetPriceNow(const char* symbol, CString* text) = 0;
    virtual double GetSpreadPrice(
        const char* symbol1, const char* symbol2, int side1, int side2, int dealKind, CString* text)
        = 0;
    virtual double GetSymbolMultiplier(const CString& symbol) = 0; // money for a point
    virtual CString FormatNumber(double value) = 0;
    virtual CString GetActiveUserID() = 0;
    virtual bool IsNumeric(CString text) = 0;
    virtual int ShowHtmlDialog(CString url, CString html, HWND parent, int width, int height) = 0;
    virtual bool ShowHtmlConfirm(CString url, CString html, HWND parent) = 0;
    virtual int ShowQuickTradeHelp(unsigned kind, HWND parent, int, int) = 0;
    virtual int Reserved21(int, int) = 0;
    virtual CString GetTradeID(CString symbol) = 0;
    virtual bool PickSymbol(CWnd* owner, CString text, CString* code, CString* name) = 0;
    virtual int GetDecimalBase(const CString& symbol) = 0;
    virtual void Reserved25(int, int, int) = 0;
    // Mode 0: of the user's list that the argument (a CString*) names; else of the account in a WVAccountLists.
    virtual int GetSymbolList(int mode, void* argument, CString* out) = 0;
    virtual bool DblEqual(double a, double b) = 0;
    virtual bool DblGreaterEqual(double a, double b) = 0;
    virtual bool DblLessEqual(double a, double b) = 0;
    virtual bool IsValidFieldValue(int value, int kind, int flag) = 0;
    virtual void SetFilterHwnd(HWND window, int flag) = 0; // stays alive behind dialogs
    virtual void RemoveFilterHwnd(HWND window) = 0;
    virtual long GetServerTime() = 0; // hhmmss
    virtual int ShowMessage(CWnd* parent, const char* text, unsigned style) = 0;
    virtual void ShowOrderSettings() = 0;
    virtual void OpenTradeSettings(CWnd* parent) = 0;
    virtual int NoConfirmLogUseCASignCheck(CString text) = 0;
    virtual int IsTradeSimType(int type) = 0;
    virtual CString GetOffsetString(int offset) = 0;
    virtual CString GetCondString(int condition) = 0;
    virtual int ScaleByDpi(int size) = 0;
    virtual int IsTibPsbProd(CString symbol) = 0;
    virtual ~IWVHelper() = default;
};
