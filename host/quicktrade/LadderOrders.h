#pragma once

#include "libs/orders/Order.h"

#include <functional>

// The orders of a ladder: the day's orders of its account and symbol, as the broker lists them, and those that he may
// have and that no list shows yet. Odd lots and combinations, which a ladder can't show, aren't among them.
class LadderOrders {
public:
    using Condition = std::function<bool(const COrder&)>;

    void TurnTo(const CString& account, const CString& symbol); // nothing is known of its orders yet
    bool IsAbout(const COrder& order) const;

    void Set(std::vector<COrder> orders); // all of them
    void Update(const COrder& order); // a changed or a new one
    void NoteFault() { m_isWhole = false; } // the broker was asked for them, and didn't tell
    const std::vector<COrder>& GetAll() const { return m_orders; }
    bool IsWhole() const { return m_isWhole; }

    void NoteLeaving(const COrder& order) { m_leaving.push_back(order); } // a new one, from whatever window
    void NoteAnswered(const COrder& order);
    void NoteCancelled(const std::vector<COrder>& sent); // of which the broker has taken some

    // Those that a cancellation takes: without a side both, without a price all.
    std::vector<COrder> TakeOpen(GX_BS side, std::optional<double> price = {});
    std::vector<COrder> GetOpen(const Condition& isMeant = IsAny) const;
    void NoteMissed() { m_hasMissed |= LacksAny(); }
    bool HasMissed() const; // the last cancellation: some weren't known yet, and may still be open

private:
    static bool IsAny(const COrder&) { return true; }
    bool Lacks(const COrder& sent) const;
    bool LacksAny(const Condition& isMeant = IsAny) const;

    CString m_account, m_symbol;
    std::vector<COrder> m_orders;
    bool m_isWhole = false;
    std::vector<COrder> m_leaving; // new ones without an answer, of any symbol
    std::vector<COrder> m_cancelled; // until a list shows what has become of them
    bool m_hasMissed = false;
};
