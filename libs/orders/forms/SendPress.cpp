/*
 * Tells a fresh press on a send button from a repeated one or one meant for former orders, by
 * comparing steady-clock times of the last send, turn and fill.
 */
#include "libs/orders/forms/SendPress.h"

#include "libs/orders/forms/OrderDialogs.h"
#include "platform/base/clock.h"
#include "platform/win/hand.h"

void SendPress::NoteSent()
{
    m_sentAt = GetSteadyTime();
}

void SendPress::NoteTurned()
{
    m_turnedAt = GetSteadyTime();
}

void SendPress::NoteFilledIn()
{
    m_filledInAt = GetSteadyTime();
}

bool SendPress::IsSecond() const
{
    return IsTooRecent(m_sentAt, RepeatDelay);
}

bool SendPress::IsForFormer(const CWnd& form) const
{
    // A turn counts only if it came after the last fill: turned at 100, filled in at 200,
    // HasJustCome alone decides.
    return HasJustCome(form, m_filledInAt) || (m_turnedAt > m_filledInAt && IsTooRecent(m_turnedAt));
}

bool SendPress::ClosesOutcome(const CWnd& window)
{
    return IsFirstAnswerSince(m_sentAt) && PutOutcomeAway(window);
}

bool SendPress::PutOutcomeAway(const CWnd& window)
{
    bool isClosed = COutcomeDialog::PutOneAway(window);
    if (isClosed)
        NoteSent(); // a press that follows at once sends nothing
    return isClosed;
}
