#pragma once

#include "libs/orders/forms/BlindQuantity.h"
#include "libs/orders/forms/OrderTicket.h"

// What the keys of an order form mean, and which field takes the next ones. Its user may look at the quotes instead:
// he types on, whatever became of the last order.
class BlindTyping {
public:
    enum class Field { None, Code, Legs, Side, Price, Quantity, Send, Other };
    struct Form { // when a key is pressed
        const COrder& order;
        Field field = Field::None; // that has the keyboard
        Field textField = Field::None; // that is meant by text, where the former takes none
        bool hasCode = true, hasPrice = true; // as fields
        bool isPriceEntered = false; // or clicked; else it stands there as it was filled in
        bool isForKeyboard = true; // a Return sends from the quantity
        bool isLastSilent = false; // the last order awaits its answer, and the next one isn't begun
        bool isTyped = false; // the number in the field; else it stands there as it was found
        CString number = {}; // its text
        std::optional<double> units = {};
    };
    struct Key {
        UINT code;
        char32_t typed = 0;
        bool isRepeated = false; // since it is held
    };
    enum class Step {
        OfField, // whatever the field makes of it; a Return that it doesn't take leads to the next field
        Stay, // a Return too many
        Buy,
        Sell,
        ToCode, // which begins with TakeBackLetters, and gets this key
        ToNumber, // by BeginNumbers, which gets this key
        ToGap,
        ToSide,
        ToSend,
        Search,
        Send,
        TellSide, // which is all that was entered
        AskReturn, // again
        AskQuantity, // again
        TakeCode, // that was typed as a price; takes back its letters, too
        RefuseCode, // that was typed as a quantity; so does this
        TakePrice, // that was typed as a quantity
        GiveBackPrice, // for it was one: it is entered again
    };

    Step Read(const Key& key, const Form& form);
    Field GoToGap(const COrder& order, bool hasPrice); // never the button: a key for another window must not order
    Field BeginNumbers(bool hasPrice); // of an order
    bool IsNextCode(const Form& form) const; // that is being typed as a number

    // What the user does beside typing, and what becomes of his order.
    void NoteEntry(); // of a number, or of all
    void NoteChoice(OrderTicket::Term term, bool hasSymbol);
    void NotePage(bool countsLots); // in place of the shares that he has counted, since a code has led him there
    void NoteLots() { m_quantity.NoteLots(); }
    void BeginOrder(); // another code, or another order in its place
    void NoteNumbers(bool hasPrice); // as they are shown now
    void NoteLeaving(); // of the order
    void LeadOn(bool showsLast = false); // to the code of the next one
    void NoteAnswer();
    void ForgetLast() { m_last = Last::Gone; }
    void NoteLast() { m_last = Last::Shown; } // it stands there still
    // Its first digits have overwritten a number of the last order, unless the user had begun the next one before.
    void NoteNextCode() { m_last = m_last == Last::Overwritten ? Last::Shown : m_last; }

    bool IsLedOn() const { return m_ledOnAt != 0; }
    bool ShowsLast() const { return m_last == Last::Shown; } // all of the last order, until the next one begins
    bool HoldsSentNumbers() const { return m_numbers == Numbers::Sent; }
    bool AwaitsNumbers() const { return m_numbers == Numbers::Awaited; }

    struct SideLetters { // pressed last
        CString text;
        OrderTicket::Entry before = {};
    };
    void NoteBeforeSide(const OrderTicket::Entry& entry); // is chosen
    SideLetters TakeBackLetters(); // they were no side, but belong to a code such as SAL

private:
    // Whose price and quantity are shown. Awaited: those of the last order, though the next one was begun.
    enum class Numbers { Entered, Sent, Awaited };
    // What a Return has made of the price. Passed: he may not know that it has led to the quantity. Taken: from there.
    enum class Price { Entered, Passed, Taken };

    enum class Last { Gone, Shown, Overwritten }; // by a number, which may prove to be the next code

    Step ReadReturn(const Form& form, bool hasSideLetters);
    bool IsCodeForPrice(const Form& form) const;
    Step ReadQuantity(const Form& form);

    std::int64_t m_ledOnAt = 0; // to the code, or when its order was answered since; 0: another code was typed
    Last m_last = Last::Gone;
    Numbers m_numbers = Numbers::Entered, m_numbersBefore = Numbers::Entered; // the letters of a side
    Price m_price = Price::Entered;
    SideLetters m_letters;
    BlindQuantity m_quantity;
    CString m_refusedCode;
    bool m_staysOnSent = false; // its user was led nowhere after his order, and hasn't begun the next one
    bool m_countsLots = false;
};
