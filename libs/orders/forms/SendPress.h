#pragma once

#include <cstdint>

class CWnd;

// What a press on a button that sends orders means: the hand comes later than the eye.
class SendPress {
public:
    void NoteSent(); // the last orders have left
    // A page, somebody else or what an order clears has made them others, or they wait for the next session from now
    // on, or go to or from a list.
    void NoteTurned();
    void NoteFilledIn(); // by a click of the user, who knows what that has put in place of all before

    bool IsSecond() const; // of two that mean one, unless the user has entered something in between
    bool IsForFormer(const CWnd& form) const; // which has just come into view, or shows others since
    // It is the Return or Space that closes a result, where one stands beside the orders of that window: no second one.
    bool ClosesOutcome(const CWnd& window);
    bool PutOutcomeAway(const CWnd& window); // by a press that is known to be for it

    std::int64_t GetSentTime() const { return m_sentAt; }

private:
    std::int64_t m_sentAt = 0, m_turnedAt = 0, m_filledInAt = 0;
};
