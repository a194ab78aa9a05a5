/*
 * Holds the quotes that the trade windows share and passes messages on to those windows. Notify
 * hands a quote notice to the hidden window, where the pool takes it in before the registered
 * windows hear of it, so that they read the new prices. A symbol stays in the pool while a
 * PooledKey or another counted AddPoolStockKey holds it. Create makes the window that Notify
 * needs, Init fills the pool and the chains, and Fini undoes both.
 */
#include "libs/orders/StockMgr2.h"

#include "libs/broker/GxObj.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/Calendar.h"
#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeMessages.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockSource.h"
#include "libs/symbols/SymbolListMgr.h"

#include <cmath>

namespace {

constexpr double ChainRisklessRate = 0.016;

}

CStockMgr2* GetTradeHub()
{
    static auto* manager = new CStockMgr2; // outlives every window that holds a symbol
    return manager;
}

BOOL CStockMgr2::Create()
{
    return m_hWnd || CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
}

BOOL CStockMgr2::Init(const char* appId, CQOSymbolListMgr* lists)
{
    m_pool.Init(appId);
    m_lists = lists;
    FillChains();
    return TRUE;
}

void CStockMgr2::Notify(const DataNotify& notify)
{
    // SendMessage returns when the window's thread has handled the notice, so a caller on another
    // thread waits for it.
    if (GetSafeHwnd())
        SendMessage(WM_RW_NOTIFY, notify.GetWParam(), notify.GetLParam());
}

void CStockMgr2::Fini()
{
    arrFutures.Clean();
    arrOption.Clean();
    // The kept keys give their numbers back to the pool as they go, so they go before it is
    // cleared.
    m_kept.clear();
    m_pool.ClearPoolStockKey();
    m_lists = nullptr;
    DestroyWindow();
}

void CStockMgr2::FillChains()
{
    arrFutures.Fill(CSymbolInfoFutOpt::Futures);
    arrOption.Fill(CSymbolInfoFutOpt::Option);
}

LRESULT CStockMgr2::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_RW_NOTIFY:
        OnQuoteNotice(wParam, lParam);
        return 1;
    case WM_TRADESESSION:
    case WM_TRADE_ACTION:
    case WM_TRADE_REQUERY:
    case WM_QOS_NOTIFY: // what an account holds
        m_windows.Send(message, wParam, lParam);
        return 1;
    default:
        return CWnd::WindowProc(message, wParam, lParam);
    }
}

void CStockMgr2::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    auto notice = DataNotify::FromMessage(kind, payload);
    m_pool.DoRwSDataNotify(notice);
    // Chains that were still empty after Init get another try with each system status.
    if (!arrFutures.GetSize() && notice.GetKind() == RWS_SystemStatus)
        FillChains();
    m_windows.Send(WM_RW_NOTIFY, kind, payload);
    // Filled anew though not empty, so whoever holds on to a contract of the chains needs a copy,
    // as StrategyLeg has.
    if (notice.GetKind() == RWS_ExchChangeEnd)
        FillChains();
}

market::SymbolNo CStockMgr2::AddPoolStockKey(const CString& symbol)
{
    // The caller must release by this number and not by the symbol, which may lead to another
    // number later.
    auto number = stock_source::Find(symbol.GetString());
    return m_pool.AddPoolStockKey(symbol) ? number : market::NoSymbol;
}

CStockKey* CStockMgr2::GetPoolStockKey(const CString& symbol) const
{
    return symbol.IsEmpty() ? nullptr : m_pool.GetPoolStockKey(symbol);
}

void CStockMgr2::SetStcokkeykeep(const CString& symbol, bool keep)
{
    if (!keep)
        m_kept.erase(symbol);
    else if (PooledKey key(symbol); key.Get())
        m_kept.try_emplace(symbol, std::move(key));
}

double CStockMgr2::GetPriceNow(CStockKey* key, CString* text)
{
    auto price = COrderUtil::GetFieldPrice(key, market::FieldPrice);
    if (!price)
        price = COrderUtil::GetFieldPrice(key, market::FieldReference);
    // GetPriceString takes a whole number in units of the last decimal: 12.35 with two decimals
    // goes as 1235.
    if (text && price)
        key->GetPriceString(COrderUtil::Double2Long(*price * GetDecimalBase(key)), *text);
    else if (text)
        *text = "--";
    return price.value_or(0);
}

double CStockMgr2::GetPriceNow(const CString& symbol, CString* text)
{
    // The temporary key holds the symbol until the price has been read.
    return GetPriceNow(PooledKey(symbol).Get(), text);
}

CString CStockMgr2::FormatPriceNow(CStockKey* key)
{
    CString text;
    return GetPriceNow(key, &text) != 0 ? text + GetPriceAgeMark(*key) : text;
}

double CStockMgr2::GetDecimalBase(CStockKey* key)
{
    return key ? std::pow(10, key->GetDecimalPt()) : 1;
}

double CStockMgr2::Str2Dbl(const CString& text)
{
    // "1,234.5" gives 1234.5. Text that doesn't begin with a number gives 0, as atof does.
    CString plain = text;
    plain.Remove(',');
    return atof(plain);
}

int CStockMgr2::RemainDay(CStockKey* key)
{
    CString id;
    if (key)
        key->GetID(id);
    auto symbol = FindSymbol(id);
    int today = static_cast<int>(RwGetServerDate());
    if (!symbol || !symbol->expiry || today <= 0)
        return 0;
    // Both ends count: 2 on the day before the last, 1 on the last day, 0 after it. An unknown
    // expiry or server date gives 0 above.
    return std::max(0, market::DaysSince1970(symbol->expiry) - market::DaysSince1970(today) + 1);
}

BOOL CStockMgr2::GetRelationIDs(CStockKey* key, int kind, CStringArray& ids)
{
    ids.RemoveAll();
    auto* feed = stock_source::GetFeed();
    if (!key || !feed)
        return FALSE;
    auto table = feed->Symbols();
    for (auto& relation : feed->Relations(key->GetSymbolNo(), kind))
        ids.Add(table->At(relation.symbol).id);
    return !ids.IsEmpty();
}

double CStockMgr2::GetRisklessRData()
{
    return ChainRisklessRate;
}

CSymbolTableMgr* CStockMgr2::GetSymbolTableMgr() const
{
    return m_lists ? m_lists->GetSymbolTableMgr() : nullptr;
}

PooledKey::PooledKey(const CString& symbol)
    : m_taken(GetTradeHub()->AddPoolStockKey(symbol))
{
    if (m_taken != market::NoSymbol)
        m_symbol = symbol;
}

PooledKey::~PooledKey()
{
    // A default or moved-from key passes NoSymbol, so the pool has to put up with that number.
    GetTradeHub()->DelPoolStockKey(m_taken);
}

CStockKey* PooledKey::Get() const
{
    return GetTradeHub()->GetPoolStockKey(m_taken);
}
