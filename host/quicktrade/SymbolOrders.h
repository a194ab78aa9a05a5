#pragma once

#include "libs/orders/Order.h"

// The day's orders of one account and symbol, as the broker lists them. Odd lots and combinations aren't among them: a
// ladder counts in lots at prices of the symbol alone, and would cancel unseen what it can't show.
class SymbolOrders {
public:
    void Set(std::vector<COrder> orders);
    void Update(const COrder& order); // a changed or a new one
    void NoteCancelled(const std::vector<COrder>& sent); // of which the broker has taken some
    const std::vector<COrder>& GetAll() const { return m_orders; }
    bool Lacks(const COrder& sent) const; // or a piece of it, which may be open
    // Without a side both, without a price all.
    std::vector<COrder> GetOpen(GX_BS side, std::optional<double> price = {}) const;
    bool IsCancelled(const COrder& open) const; // which the lists don't show yet

private:
    std::vector<COrder> m_orders;
    std::vector<COrder> m_cancelled; // until a list shows what has become of them
};

// What the account holds of a stock, in lots.
struct StockBalances {
    int cash = 0, margin = 0, shortSale = 0;

    static StockBalances Of(const std::vector<COrder>& holdings);
};
