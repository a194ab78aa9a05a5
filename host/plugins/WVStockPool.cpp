/*
 * Lets plug-ins hold symbols in the trade hub's pool and read prices, fields and ticks of them.
 * Reads rest on AskKey, which looks the key up anew for each call and turns a symbol without a key
 * into a fixed answer: WVNoValue, 0 or false. AddSymbol holds a symbol by storing a PooledKey and
 * RemoveSymbol lets one such hold go, while KeepSymbol sets a flag in the hub that nothing here
 * clears.
 */
#include "host/plugins/WVStockPool.h"

#include "libs/orders/StockMgr2.h"

namespace {

// Of a symbol that is held, else `missing`.
template <class Ask> auto AskKey(const CString& symbol, Ask ask, decltype(ask(std::declval<CStockKey&>())) missing)
{
    // The type of `missing` is taken from what `ask` returns, so both branches agree and a
    // caller's literal is converted to it.
    auto* key = GetTradeHub()->GetPoolStockKey(symbol);
    return key ? ask(*key) : missing;
}

}

int CWVStockPool::AddSymbol(const CString& symbol)
{
    PooledKey key(symbol);
    // Read before the move below, after which `key` no longer tells whether the symbol was found.
    bool isKnown = key.Get() != nullptr;
    if (isKnown)
        m_added.emplace(symbol, std::move(key));
    return isKnown;
}

int CWVStockPool::RemoveSymbol(const CString& symbol)
{
    // Takes out one entry, whose key is destroyed with it at the end of the statement. A symbol
    // that was added twice gives 1, 1 and then 0.
    return !m_added.extract(symbol).empty();
}

bool CWVStockPool::KeepSymbol(const CString& symbol)
{
    GetTradeHub()->SetStcokkeykeep(symbol, true);
    return GetTradeHub()->GetPoolStockKey(symbol) != nullptr;
}

bool CWVStockPool::EnsureSymbol(const CString& symbol)
{
    // If the pool has the symbol already, nothing goes into m_added, so there is no hold of this
    // call for RemoveSymbol to release.
    return GetTradeHub()->GetPoolStockKey(symbol) || AddSymbol(symbol);
}

int CWVStockPool::GetFieldString(const CString& symbol, int field, CString& out)
{
    return AskKey(symbol, [&](CStockKey& key) { return key.GetFieldString(field, out); }, WVNoValue);
}

int CWVStockPool::GetField(const CString& symbol, int field)
{
    return AskKey(symbol, [&](CStockKey& key) { return key.GetField(field); }, WVNoValue);
}

int CWVStockPool::GetDecimalPt(const CString& symbol)
{
    return AskKey(symbol, [](CStockKey& key) { return key.GetDecimalPt(); }, 0);
}

// ---- Its price ladder ---------------------------------------------------------------------------------------------

int CWVStockPool::FindUpperPrice(const CString& symbol, int price)
{
    return AskKey(symbol, [&](CStockKey& key) { return key.FindUpperPrice(price); }, WVNoValue);
}

int CWVStockPool::FindUpperPrice1(const CString& symbol, int price)
{
    return AskKey(symbol, [&](CStockKey& key) { return key.FindUpperPrice1(price); }, WVNoValue);
}

int CWVStockPool::FindLowerPrice(const CString& symbol, int price)
{
    return AskKey(symbol, [&](CStockKey& key) { return key.FindLowerPrice(price); }, WVNoValue);
}

int CWVStockPool::FindLowerPrice1(const CString& symbol, int price)
{
    return AskKey(symbol, [&](CStockKey& key) { return key.FindLowerPrice1(price); }, WVNoValue);
}

int CWVStockPool::FindSpread(const CString& symbol, int price)
{
    return AskKey(symbol, [&](CStockKey& key) { return key.FindSpread(price); }, WVNoValue);
}

int CWVStockPool::CheckUpperPrice(const CString& symbol, int price)
{
    return AskKey(symbol, [&](CStockKey& key) { return key.CheckUpperPrice(price); }, WVNoValue);
}

bool CWVStockPool::GetPriceString(const CString& symbol, int price, CString& out, int mode)
{
    // The key's own result is dropped: true tells that the symbol has a key, not that `out` has a
    // text.
    return AskKey(symbol, [&](CStockKey& key) { return key.GetPriceString(price, out, mode), true; }, false);
}

// ---- Its ticks ----------------------------------------------------------------------------------------------------

int CWVStockPool::GetTickField(const CString& symbol, int set, int index, int field)
{
    return AskKey(symbol, [&](CStockKey& key) { return key.GetTickField(set, index, field); }, WVNoValue);
}

int CWVStockPool::GetTickFieldString(const CString& symbol, int set, int number, int field, CString& out, int mode)
{
    // `number` counts from 1 and the key's index from 0, so number 3 reads index 2. A count above
    // 0 also proves that there is a key, which is why it is used without a null check.
    return GetTickCount(symbol, set) > 0
        ? GetTradeHub()->GetPoolStockKey(symbol)->GetTickFieldString(set, number - 1, field, out, mode)
        : WVNoValue;
}

int CWVStockPool::GetTickCount(const CString& symbol, int set)
{
    // The set is updated first, so that the index is read from its new state. A negative index
    // counts as no ticks: -1 gives 0.
    auto count = [&](CStockKey& key) { return key.UpdateTick(set), std::max(0, key.GetTickCurrentIndex(set)); };
    return AskKey(symbol, count, 0);
}
