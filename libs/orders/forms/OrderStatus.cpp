/*
 * Words what became of a sent order and keeps that as the message line of a form. DescribeOutcome
 * joins the order's own result with its state in the broker's lists, and gives an empty note when
 * there is nothing to tell. OrderStatus holds the note, a copy of the order it tells of, and the
 * id of an order whose outcome is unclear. Set replaces the note and forgets the copy but not that
 * id, so a form can still know that an answer is awaited. Renew and TurnTo word the note anew from
 * the copy.
 */
#include "libs/orders/forms/OrderStatus.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradingHours.h"

namespace text = trade_text;
using text::Text;

namespace {

bool IsSignedIn(const COrder& order) // its client
{
    return DealMgr()->IsConnected(order.TSID) && DealMgr()->FindAccountOf(order);
}

// As it stands, not as it was sent.
CString DescribeResult(const COrder& order, const SentState& now, bool hasEnded)
{
    using Format = CTradeFormatUtil;
    // A prepared order that is listed and no longer reserved has reached the market, so it reads
    // as accepted instead of by the result it got when it was handed in.
    bool hasBegun = (order.state & ORDER_PREORDER) && now.isListed && !now.isReserved && !order.result.HasTrouble();
    auto result = hasBegun ? Text(text::Accepted) : order.result.GetText();
    auto quantity = Format::FormatQty(order, order.GetQty());
    if (now.cancelled > 0 && order.amountMode) { // the lists count shares
        result = hasEnded ? now.text : result;
    } else if (hasEnded && now.filled > 0) {
        // With 10 lots of which 3 filled and 7 were cancelled, the result names both numbers, so
        // the quantity is emptied to keep the 10 from standing beside them.
        result = Text(
            text::FilledAndCancelled, Format::FormatQty(order, now.filled), Format::FormatQty(order, now.cancelled));
        quantity.Empty();
    } else if (now.cancelled > 0) {
        result = hasEnded ? now.text : result;
        // An order that was only reduced shows what is still in force, an ended one what was
        // cancelled.
        quantity = Format::FormatQty(order, hasEnded ? now.cancelled : now.inForce);
    }
    return result + " " + (now.isListed ? now.orderNo : order.orderNo) + "  "
        + Format::FormatOrder(order, quantity, now.isListed ? now.price : Format::FormatPrice(order));
}

}

OrderNote DescribeOutcome(const COrder& order, const CString& shownAccount)
{
    if (!IsSignedIn(order))
        return {};
    auto outcome = order.GetOutcome();
    auto account = order.account == shownAccount ? CString() : DescribeAccount(order) + "  ";
    if (outcome == OrderOutcome::Unsent || outcome == OrderOutcome::Refused) {
        // Only a refused order is described after its result; for an unsent one the result stands
        // alone.
        auto named = outcome == OrderOutcome::Refused ? "  " + CTradeFormatUtil::FormatOrder(order) : CString();
        return HasDayPassed(order) ? OrderNote()
                                   : OrderNote { account + order.result.GetText() + named, Tone::Warning };
    }
    bool isAccepted = outcome == OrderOutcome::Accepted;
    auto* center = DealMgr()->GetTradeCenter();
    // Without a trade center the state stays a default one, so the note falls back on the order's
    // own number and price.
    auto now = center && isAccepted ? center->GetStateOf(order) : SentState();
    if (isAccepted && !now.isListed && HasDayPassed(order)) // nothing tells any more what became of it
        return {};
    // A cancelled quantity alone is no end, for the rest of a reduced order may still be open.
    bool hasEnded = now.cancelled > 0 && !now.isOpen;
    return { account + DescribeResult(order, now, hasEnded),
        hasEnded || order.result.HasTrouble() ? Tone::Warning : Tone::Accent };
}

bool OrderStatus::Follows(const COrder& order) const
{
    // The order being told of comes first; the unclear id counts only while the line is used for
    // something else.
    return m_told ? m_told->CID == order.CID : IsUnclear() && m_unclearId == order.CID;
}

void OrderStatus::Set(const CString& text, Tone tone)
{
    m_note = { text, text.IsEmpty() ? Tone::Plain : tone };
    m_told.reset();
}

void OrderStatus::Tell(const COrder& order, const CString& shownAccount)
{
    m_note = DescribeOutcome(order, shownAccount);
    bool isTold = !m_note.text.IsEmpty();
    // An order that yields no note also ends the wait for its outcome, since the id is emptied
    // with it.
    m_unclearId = isTold && order.GetOutcome() == OrderOutcome::Unclear ? order.CID : "";
    m_told = isTold ? std::optional(order) : std::nullopt;
}

void OrderStatus::Renew(const CString& shownAccount)
{
    // Tell gets a reference into m_told itself; that works because it assigns m_told last, from a
    // copy made before.
    if (m_told)
        Tell(*m_told, shownAccount);
}

// A result doesn't stand beside another account, unless it is still unclear: then it names its own.
void OrderStatus::TurnTo(const CString& shownAccount)
{
    if (m_told && (IsUnclear() || m_told->account == shownAccount))
        Tell(*m_told, shownAccount);
    else
        Drop();
}

void OrderStatus::Drop()
{
    // Dim notes and the note of an unclear order outlast this, so a change in the form can't hide
    // that an answer is awaited.
    if (m_note.tone != Tone::Dim && !IsUnclear())
        Set({}, Tone::Plain);
}
