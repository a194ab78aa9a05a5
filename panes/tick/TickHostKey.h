#pragma once

#include "libs/quotes/StockKeyPool.h"

// The symbol that a tick host shows, used like a CStockKey* (null without one), and the pool for others that its
// children take. It is a member before the children, for they point into it.
class TickHostKey {
public:
    struct Release {
        CStockkeyPoolMgr* pool;
        void operator()(const CStockKey* key) const { pool->DelPoolStockKey(key); }
    };
    using Previous = std::unique_ptr<CStockKey, Release>;

    operator CStockKey*() const { return m_key; }
    CStockKey* operator->() const { return m_key; }
    CStockkeyPoolMgr& GetPool() { return m_pool; }

    // With its quote and the day's trades; to none when it is unknown. Keep what comes back, the symbol before, until
    // every child has heard of the change: they still point to it.
    [[nodiscard]] Previous Change(const CString& symbol);
    void Reload(); // only with a symbol
    void Clear(); // once no child points to any

private:
    CStockkeyPoolMgr m_pool;
    CStockKey* m_key = nullptr;
};
