/*
 * Keeps what became of an order or a change to it, and puts that into words. Outcomes are written
 * by Set, which replaces the texts and the leaving mark as well, so nothing of an earlier outcome
 * shows through.
 */
#include "libs/orders/OrderResult.h"

#include "libs/orders/TradeTexts.h"

namespace text = trade_text;
using text::Text;

CString GetChangeName(AUTH_OPTION action)
{
    switch (action) {
    case AUTH_CHANGEQTY:
        return Text(text::ChangeQty);
    case AUTH_CHANGEPRICE:
        return Text(text::ChangePrice);
    case AUTH_SUBSCRIBE:
        return Text(text::Subscribe);
    default:
        return Text(text::CancelOrder);
    }
}

void OrderResult::Begin(AUTH_OPTION action)
{
    m_action = action;
    Withhold("", false);
}

void OrderResult::Withhold(const CString& reason, bool isAtFault)
{
    // An order that may have reached the broker must not turn into an unsent one. Refuse and
    // Accept have no such guard, as they bring the answer.
    if (m_outcome != Unclear)
        Set(isAtFault ? Refused : Unsent, reason);
}

void OrderResult::Set(OrderOutcome outcome, const CString& error, const CString& code, const CString& status)
{
    m_outcome = outcome;
    m_isLeaving = false;
    m_errorText = error;
    m_errorCode = code;
    m_statusText = status;
}

void OrderResult::SetLeaving()
{
    Set(Unclear, "", "", (m_action == AUTH_NEWORDER ? CString() : GetChangeName(m_action)) + Text(text::Sending));
    // Set clears this mark, so it can only be made afterwards.
    m_isLeaving = true;
}

CString OrderResult::GetText() const
{
    if (m_errorText.IsEmpty())
        return GetStatusText();
    // A reason alone would hide that the outcome is still unclear.
    return m_outcome == Unclear ? GetStatusText() + "：" + m_errorText : m_errorText;
}

CString OrderResult::GetStatusText() const
{
    // Unsent has no word of its own, so its status may be empty.
    if (!m_statusText.IsEmpty() || m_outcome == Unsent)
        return m_statusText;
    auto name = [&](text::Id ofOrder, text::Id ofChange) {
        return m_action == AUTH_NEWORDER ? Text(ofOrder) : Text(ofChange, GetChangeName(m_action));
    };
    return m_outcome == Accepted ? name(text::Accepted, text::ChangeAccepted)
        : m_outcome == Refused   ? name(text::Refused, text::ChangeRefused)
                                 : name(text::Unclear, text::ChangeUnclear);
}
