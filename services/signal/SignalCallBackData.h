#pragma once

#include "services/signal/SignalItem.h"

#include <unordered_set>

// Signals in the order of their times, each once: the newest 10,000, or all of the day. It has no lock.
class CSignalCallBackData {
public:
    static constexpr std::size_t Capacity = 10'000;

    const SignalItems& GetItems() const { return m_items; } // oldest first
    void SetKeepAll(bool keepsAll);
    void Clear();

    // Takes those that it hasn't yet, and gives them back. A later trade date ends the one before; items of an earlier
    // one are refused.
    SignalItems Add(const SignalItems& items);

private:
    static constexpr std::size_t Slack = 100; // so that not every item moves all others

    struct Hash {
        std::size_t operator()(const CSignalItem* item) const;
    };
    struct IsSame {
        bool operator()(const CSignalItem* a, const CSignalItem* b) const;
    };

    bool IsTooOld(const CSignalItem& item) const;
    void Trim();

    SignalItems m_items;
    std::unordered_set<const CSignalItem*, Hash, IsSame> m_known;
    bool m_keepsAll = false;
};
