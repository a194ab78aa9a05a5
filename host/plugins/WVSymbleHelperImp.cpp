/*
 * Answers plug-ins' questions about a symbol, such as its ids, names, volume unit and largest
 * order, and writes their log lines. The methods keep no state: they turn plain ints into the
 * trading enums and pass the question to COrderUtil, the symbol table, the hub or the trade
 * service. What can't be found comes back as 0, an empty text or the symbol itself, depending on
 * the method.
 */
#include "host/plugins/WVSymbleHelperImp.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/symbols/SymbolTable.h"
#include "util/PluginLog.h"

int CWVSymbleHelperImp::GetFieldString(int field, int mode, const CString& symbol, CString& out)
{
    return qoStockGetFieldString(field, mode, symbol, out);
}

CString CWVSymbleHelperImp::GetSymbolFullID(const char* code, const char* suffix, int symbolType)
{
    // The exact id goes first: "2330" and "TW" are looked up as "2330.TW". If that isn't known,
    // the code is searched for among the traded symbols of its kind.
    if (auto symbol = FindSymbol(CString(code) + "." + suffix))
        return symbol->id;
    auto symbol = FindTradedSymbol(code, TradeTypeToKind(symbolType, 0));
    return symbol ? CString(symbol->id) : CString();
}

CString CWVSymbleHelperImp::GetTradeSymbolName(CString symbol, int symbolType)
{
    CString id, name;
    COrderUtil::ConvertSymbol(symbol, TradeTypeToKind(symbolType, 0), id, name);
    return name;
}

int CWVSymbleHelperImp::LookUpSymbolGetString(int field, CString symbol, CString exchange, CString& out)
{
    auto* table = GetTradeHub()->GetSymbolTableMgr();
    return table ? table->LookUpSymbolGetString(field, symbol, exchange, out) : 0;
}

int CWVSymbleHelperImp::GetVolUnit(int dealKind, int tradeType, CString symbol)
{
    return COrderUtil::GetVolUnit(dealKind, tradeType, symbol);
}

int CWVSymbleHelperImp::GetMaxVol(int kind, int tradeType, CString symbol, CString month)
{
    auto market = static_cast<GX_DEAL>(kind);
    // Relies on the futures and option kinds standing next to each other in GX_DEAL.
    bool isContract = market >= GX_DEAL_FUTURES && market <= GX_DEAL_OPTION2;
    CString quoted = isContract ? symbol : CString(), spread;
    // A futures spread is quoted under an id made of both months. If none can be made, the symbol
    // itself stays in use.
    if (market == GX_DEAL_FUTURES2 && COrderUtil::MakeFutureMProdID(symbol, month, spread))
        quoted = spread;
    // Lives until the return, so a contract is held while GetMaxVol works. Other kinds leave
    // `quoted` empty and pass the check below without a key.
    PooledKey key(quoted);
    if (!quoted.IsEmpty() && !key.Get())
        return 0;
    COrder order;
    order.market = market;
    order.tradeType = static_cast<GX_TT>(tradeType);
    order.symbol = symbol;
    return order.GetMaxVol();
}

int CWVSymbleHelperImp::CheckDisposalStock(BOOL skip, const CString& symbol, int, CString& message, int)
{
    constexpr int IsWatched = 4, Seconds = 2;
    auto service = DealMgr()->GetTSObject();
    auto* account = DealMgr()->GetDefaultAccount(GX_DEAL_STOCK);
    // 0 means that there is nothing to warn of, which includes having no service or default stock
    // account to ask with.
    if (skip || !service || !account)
        return 0;
    COrder order;
    order.symbol = symbol;
    order.SetAccount(*account);
    auto standings = StockStanding::Ask(*service, { order }, Seconds);
    // No answer is treated like a symbol without disposition, so a failed question gives no
    // warning.
    if (standings.empty() || !standings.begin()->second.isDisposition)
        return 0;
    message = trade_text::Text(trade_text::WarnDisposition);
    return IsWatched;
}

CString CWVSymbleHelperImp::GetVolUnitTypeString(int dealKind, int tradeType, CString symbol, int unitType)
{
    return COrderUtil::GetVolUnitTypeString(dealKind, tradeType, symbol);
}

CString CWVSymbleHelperImp::GetReadID(const char* symbol)
{
    // The keep flag is set before the look-up and stays on afterwards.
    GetTradeHub()->SetStcokkeykeep(symbol, true);
    CString id;
    if (auto* key = GetTradeHub()->GetPoolStockKey(symbol)) {
        key->GetReadID(id);
        // The read id is preferred, then the plain id, then the text that was passed in, so the
        // caller gets a usable name even without a key.
        if (id.IsEmpty())
            key->GetID(id);
    }
    return id.IsEmpty() ? CString(symbol) : id;
}

int CWVSagelotLogImp::Write(int type, const CString& text)
{
    constexpr int Levels[] = { LogDebug, LogPlugin, LogInformation, LogError };
    // Types outside 1 to 3 fall to the first level: type 3 logs as an error, type 7 as debug.
    PluginLog()(Levels[type >= 1 && type <= 3 ? type : 0]).Write(text);
    return 1;
}
