#pragma once

#include "libs/orders/forms/FormControls.h"
#include "libs/orders/Order.h"

#include <optional>

// What became of an order that was sent.
struct OrderNote {
    CString text;
    Tone tone = Tone::Plain;
};
// Of a new one, and that it was cancelled since. It names the order's account when that isn't the one shown.
OrderNote DescribeOutcome(const COrder& order, const CString& shownAccount);

// The line of an order form for messages: what became of its last order, or what the next one lacks.
class OrderStatus {
public:
    const OrderNote& GetNote() const { return m_note; }
    bool IsOfOrder() const { return m_told.has_value(); }
    bool IsUnclear() const { return !m_unclearId.IsEmpty(); } // also when the line has been needed for something else
    bool Follows(const COrder& order) const;

    void Set(const CString& text, Tone tone);
    void Tell(const COrder& order, const CString& shownAccount);
    void Renew(const CString& shownAccount); // the broker's lists have changed
    void TurnTo(const CString& shownAccount); // the user has chosen it
    void Drop(); // the user has changed what it was about, or has left it

private:
    OrderNote m_note;
    std::optional<COrder> m_told;
    CString m_unclearId; // of the order whose outcome is awaited
};
