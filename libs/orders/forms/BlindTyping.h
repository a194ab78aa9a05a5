#pragma once

#include "libs/orders/forms/BlindQuantity.h"
#include "libs/orders/forms/OrderTicket.h"

// What the keys of an order form mean, and which field takes the next ones. Its user may look at the quotes instead:
// he types on, whatever became of the last order. The fields show that one until he begins the next one with its code.
class BlindTyping {
public:
    enum class Field { None, Code, Legs, Side, Price, Quantity, Send, Other };
    struct Form { // when a key is pressed
        const COrder& order;
        Field field = Field::None; // that has the keyboard
        Field textField = Field::None; // that is meant by text, where the former takes none
        bool hasCode = true; // as a field
        bool isPriceEntered = false; // or clicked; else it stands there as it was filled in
        bool isForKeyboard = true; // a Return sends from the quantity
        bool isLastSilent = false; // the last order awaits its answer, and the next one isn't begun
        bool hasWarning = false; // such as that the last order was refused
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
        RefuseCode, // that was typed as a quantity; takes back its letters, too
        TakePrice, // that was typed as a quantity
        GiveBackPrice, // for it was one: it is entered again
    };

    Step Read(const Key& key, const Form& form);
    Field GoToGap(const COrder& order, bool hasPrice); // never the button: a key for another window must not order
    Field BeginNumbers(bool hasPrice); // of an order
    bool IsCode(const Form& form) const; // of the next order, that is being typed as a number

    // What the user does beside typing, and what becomes of his order.
    void NoteNumber() { m_hasNumber = true; }
    void NoteChoice(OrderTicket::Term term, bool hasSymbol);
    void NotePage(bool countsLots); // in place of the shares that he has counted, since a code has led him there
    void NoteLots() { m_quantity.NoteLots(); }
    void BeginOrder(); // another code, or another order in its place
    void NoteNumbers(bool hasPrice); // as they are shown now
    void AwaitCode(); // of the next order: the last one has left or failed
    void NoteAnswer(); // to that

    bool ShowsLast() const { return ShowsLastNumbers() && !m_hasChoice; } // all of it
    bool ShowsLastNumbers() const { return m_awaitsCodeSince && !m_hasNumber; }
    bool BeginsWithCode() const { return m_awaitsCodeSince && !m_hasChoice; } // the next order

    struct SideLetters { // pressed last
        CString text;
        OrderTicket::Entry before = {};
        bool hadChoice = false;
    };
    void NoteBeforeSide(const OrderTicket::Entry& entry); // is chosen
    SideLetters TakeBackLetters(); // they were no side, but belong to a code such as SAL

private:
    // What a Return has made of the price. Passed: he may not know that it has led to the quantity. Taken: from there.
    enum class Price { Entered, Passed, Taken };

    Step ReadReturn(const Form& form, bool hasSideLetters);
    Step ReadQuantity(const Form& form);

    std::int64_t m_awaitsCodeSince = 0; // or since the last order was answered; 0: it was typed
    bool m_hasChoice = false, m_hasNumber = false; // for the next one, before its code
    Price m_price = Price::Entered;
    SideLetters m_letters;
    BlindQuantity m_quantity;
    CString m_refusedCode;
    bool m_countsLots = false;
};
