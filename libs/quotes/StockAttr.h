#pragma once

#include "libs/market/Types.h"
#include "platform/text/string.h"

#include <memory>

// The static attributes of a symbol. Prices are integers of GetDecimalPt decimals; INT_MIN is no value.
class CStockAttr {
public:
    CStockAttr() = default;
    explicit CStockAttr(const char* id) { BindSymbol(id); }
    virtual ~CStockAttr() = default;

    void GetID(CString& id, int flag = 0) const;
    // The contract that a continuous symbol shows and trades; empty when it is the symbol itself.
    void GetReadID(CString& id) const;
    BOOL IsMyID(const char* id) const;
    void GetSpotID(CString& id) const;
    void GetNID(CString& id) const; // the all-day twin and the other way round
    int GetSymbolType() const { return Info().type; }
    int GetSubType() const { return Info().subType; }
    int GetExchID() const { return Info().exchange; }
    void GetSubExchange(CString& board) const;
    int GetDecimalPt() const { return Info().decimals; }
    void GetName(CString& name) const;
    void GetCurrency(CString& currency) const;
    int GetTradeTime(int session) const; // HHMMhhmm, at most 0 after the last
    int GetOddTradeTime(int session) const; // -1 none

    // Tick ladder
    int FindSpread(int price, int* decimals = nullptr) const;
    int FindUpperPrice(int price) const; // strictly above
    int FindLowerPrice(int price) const; // strictly below
    int FindUpperPrice1(int price) const; // at or above
    int FindLowerPrice1(int price) const;
    int CheckUpperPrice(int price) const { return FindUpperPrice1(price); }
    int CheckLowerPrice(int price) const { return FindLowerPrice1(price); }

    // Texts. Modes 0 and 1: the decimals of the tick at that price; 2: all decimals.
    int GetPriceString(int price, CString& text, int mode = 0) const;
    // Mode 0 "+1.23%", 1 "1.23%", 2 "+1.23".
    int GetPriceChangeRatioString(int price, int reference, CString& text, int mode = 0) const;
    int GetPriceChangeString(int price, int reference, CString& text, int mode = 0) const;
    int GetPriceChangeString(int change, CString& text, int mode = 0) const;
    void GetEMGStockFormat(int field, double value, CString& format) const;
    int GetStockInfoString(int field, CString& text) const;
    static int GetStockInfoString(const market::Symbol& symbol, int field, CString& text);
    // Formats a statistics value by its field; works on an empty object.
    int GetFieldString(int field, int value, CString& text) const;

    static int CalcPriceDiff(int price, int reference);
    static double CalcPriceRatio(int difference, int reference); // hundredths of a percent
    static int CalcVolumeAverage(int volume, int count); // times 100

    market::SymbolNo GetSymbolNo() const { return m_symbol; }
    bool HasPrice(int price) const; // present for this kind of symbol

    static void DebugStart() { }
    static void SetSpreadInfo() { }
    static void FreeSpreadInfo() { }

protected:
    BOOL BindSymbol(const char* id);
    const market::Symbol& Info() const;
    int DecimalsAt(int price) const;
    CString FormatPrice(int price, int decimals) const;

    market::SymbolNo m_symbol = market::NoSymbol;
};

// Attributes of symbols that nobody holds. `GetFieldString` works on any thread.
class CStaticKey : public CStockAttr {
public:
    // Binds the object to the symbol; INT_MIN when the symbol or the field is unknown.
    int GetFieldString(const char* id, int field, CString& text);
    BOOL GetExtAttrField(const char* id, int kind, const char* key, CString& value);
};
