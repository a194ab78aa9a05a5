/*
 * Decides whether a quantity must be entered again. AsksAgain keeps the number that it asked
 * about, and the same number once more can raise m_known, after which such entries pass until Show
 * gets another surprise and resets it all.
 */
#include "libs/orders/forms/BlindQuantity.h"

#include "platform/base/clock.h"
#include "platform/win/hand.h"

#include <algorithm>

void BlindQuantity::Show(Surprise surprise)
{
    if (surprise != m_surprise)
        *this = {};
    m_surprise = surprise;
}

void BlindQuantity::NoteChoice(bool isForNextCode)
{
    m_isChosen = true;
    m_isForNextCode = isForNextCode;
}

void BlindQuantity::BeginOrder()
{
    m_isChosen = m_isForNextCode;
}

void BlindQuantity::BeginNumbers()
{
    m_isForNextCode = false;
    m_asked.reset();
}

bool BlindQuantity::AsksAgain(std::optional<double> units, bool isTyped, bool mayBePrice)
{
    if (m_surprise == Surprise::NoPriceField && isTyped && !mayBePrice && !m_asked) // he hasn't entered one before
        return false;
    auto needed = isTyped ? Known::Number : Known::Return;
    if (m_surprise == Surprise::None || m_isChosen || m_known >= needed || !units)
        return false;
    // Another number starts the question anew: a typed 5 asks, a 7 asks again, and a second 7
    // counts.
    if (std::exchange(m_asked, units) != units) {
        m_askedAt = GetSteadyTime();
        return true;
    }
    if (!isTyped && IsTooRecent(m_askedAt)) // without a price field one Return was for the price
        return m_surprise == Surprise::Lots;
    m_known = needed;
    return false;
}
