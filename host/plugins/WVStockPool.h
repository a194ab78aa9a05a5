/*
 * Gives plug-ins the symbol pool by name: they pass a symbol with each call and get values back,
 * not keys. The one state of the class is the set of holds that AddSymbol has taken.
 */
#pragma once

#include "libs/addons/WVHelper.h"
#include "libs/orders/StockMgr2.h"

class CWVStockPool final : public IWVStockPool {
public:
    int AddSymbol(const CString& symbol) override;
    int RemoveSymbol(const CString& symbol) override;
    bool KeepSymbol(const CString& symbol) override;
    int GetFieldString(const CString& symbol, int field, CString& out) override;
    int FindUpperPrice(const CString& symbol, int price) override;
    int FindUpperPrice1(const CString& symbol, int price) override;
    int FindLowerPrice(const CString& symbol, int price) override;
    int FindLowerPrice1(const CString& symbol, int price) override;
    int FindSpread(const CString& symbol, int price) override;
    int GetField(const CString& symbol, int field) override;
    int CheckUpperPrice(const CString& symbol, int price) override;
    bool GetPriceString(const CString& symbol, int price, CString& out, int mode) override;
    bool EnsureSymbol(const CString& symbol) override;
    int GetTickField(const CString& symbol, int set, int index, int field) override;
    /* `number` starts at 1, unlike the `index` of GetTickField, which goes to the key as it is. */
    int GetTickFieldString(const CString& symbol, int set, int number, int field, CString& out, int mode) override;
    int GetTickCount(const CString& symbol, int set) override;
    int GetDecimalPt(const CString& symbol) override;

private:
    /* One entry for each successful AddSymbol, duplicates included, so every one needs its own
       removal. Those left over are destroyed with the object. */
    std::multimap<CString, PooledKey> m_added;
};
