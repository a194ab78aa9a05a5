/*
 * Swaps the pooled key of a host and requests its data. The key before goes back to the pool when
 * the caller drops the result of Change.
 */
#include "panes/tick/TickHostKey.h"

#include "libs/market/DataSets.h"

TickHostKey::Previous TickHostKey::Change(const CString& symbol)
{
    auto* previous = std::exchange(m_key, m_pool.AddPoolStockKey(symbol) ? m_pool.GetPoolStockKey(symbol) : nullptr);
    if (m_key) {
        m_key->UpdateQuote();
        m_key->UpdateTick(market::SetTrades);
        m_key->UpdateTick(market::SetMinutes);
    }
    return Previous(previous, { &m_pool });
}

void TickHostKey::Reload()
{
    constexpr int Quote = 1, Everything = 15;
    m_key->ClearBuffer(Quote);
    m_key->UpdateQuote();
    m_key->UpdateData(Everything);
}

void TickHostKey::Clear()
{
    // Forgotten first, so it can't point into an emptied pool.
    m_key = nullptr;
    m_pool.ClearPoolStockKey();
}
