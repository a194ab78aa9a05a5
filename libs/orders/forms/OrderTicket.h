#pragma once

#include "libs/orders/AccountChoice.h"
#include "libs/orders/forms/FormControls.h"
#include "libs/orders/forms/OrderQuotes.h"
#include "libs/orders/TradeSymbols.h"

#include <array>

// The order that a form is filling in, and what may be chosen for it. It never holds a term that isn't offered. What
// the user has chosen stays; what it has chosen itself follows the symbol, the clock and his settings.
//
// It stands in the form until the next one begins. What happens in each phase:
//
//                            Entering              OnItsWay               Answered, Refused
// a code, contract or click  is for this order     begins the next one    begins the next one
// any other term             is for this order     is for both            is for both
// Return in the code         leads on              nothing                nothing
// a press on the button      Refused, and as soon as it has left: OnItsWay
// the answer                 nothing               clears what is taken,  nothing
//                                                  where nothing was entered since
class OrderTicket {
public:
    enum Term { Session, OrderType, Offset, Settlement, Method, Side, PriceType, Condition, TermCount };
    // Whence a term or the quantity comes, which says for what it holds.
    enum class Origin : char {
        Usual = '0', // by the user's settings or the market, which it follows
        Held, // with an order of an account, such as a holding: for that symbol and side
        Clicked, // with a price: until the next click
        Left, // by the user for an order before, and not cleared
        Chosen, // by the user
        Ahead, // by the user, since the button was pressed or before the code: for the order that comes next
    };
    enum class Phase {
        Entering,
        OnItsWay,
        Answered,
        Refused, // by the broker, or by whatever has kept it here: it may be corrected
    };
    using Origins = std::array<Origin, TermCount + 2>; // the last are those of quantity and price

    // The terms of any order, such as that of a row.
    static std::vector<FormChoice> GetChoices(const COrder& order, int barType, Term term);
    static int GetDefaultUnits(const COrder& order); // lots, shares or contracts, by the user's settings
    // A number of contracts is for those of one size. True: this one has another than the last, which is 0 at first.
    static bool NoteContractSize(const COrder& order, double& last);
    static int Get(const COrder& order, Term term);
    static void Store(COrder& order, Term term, int value); // whatever is offered
    static bool KeepOffered(COrder& order, int barType, Term term); // true: it had to change
    static void EnterPrice(COrder& order, GX_PT type, double price); // and what goes with its type

    explicit OrderTicket(const TradePlace& place);

    Phase GetPhase() const { return m_phase; }
    void Press(); // the button that sends: its window turns to the client of the order
    void Leave(const COrder& sent);
    bool IsLast(const COrder& sent) const { return sent.CID == m_sentId; } // that has left
    bool IsOvertaken(const COrder& sent) const { return sent.CID < m_sentId; } // by a later one, whose CID is greater
    bool Answer(const COrder& sent, OrderOutcome outcome); // true: something else stands there now
    bool IsBegun() const // and waits for a press; a refused one for its correction
    {
        return !m_order.symbol.IsEmpty() && (m_phase == Phase::Refused || !IsAsPressed());
    }
    // To one that is only looked at; an order with a price or quantity of the user's is for its own symbol.
    bool FollowsSymbol() const { return m_order.symbol.IsEmpty() || !HasEntries(Quantity); }
    void BeginNext(); // unless this one is still being entered

    void Reset(int barType, const CString& tsid); // to the user's defaults
    bool IsOfLastUser() const; // of the program
    // What was entered waits for the next ticket of this place, window and page, which takes it after its Reset. A
    // begun order has its own account then, any other that of the window. The price is that of then, unless the user
    // has entered one. False: nothing was kept.
    void Keep(const CString& window = {}) const;
    bool TakeKept(const CString& window = {});
    bool FollowDefaults(); // what the user has entered stays. True: something is other now
    int GetBarType() const { return m_barType; }
    const COrder& GetOrder() const { return m_order; }
    CStockKey* GetKey() const { return m_quotes.GetKey(); }
    bool Fits(const COrder& order) const { return order.market == m_order.market; }

    std::vector<FormChoice> GetChoices(Term term) const // fewer than two: nothing to show
    {
        return GetChoices(m_order, m_barType, term);
    }
    bool HasTerm(Term term) const; // on its page, for some symbol, side or session
    int Get(Term term) const { return Get(m_order, term); }
    void Set(Term term, int value); // by the user
    // Of another page, and perhaps this one. Where a code has led there, who orders in shares goes on so.
    void TurnFrom(int barType, OrderTicket& from, bool isForCode);
    // Though he has switched that off: he counted in shares in this place, and has neither chosen a session nor ordered
    // in lots since, or it is the first for that account, or his window showed another.
    bool AsksUser() const;
    void ConfirmClient(const COrder& sent); // and his account
    // To the session that is open, or that of the day for an order that is only prepared, unless that would undo a
    // choice. True: it is another now.
    bool FollowClock(bool isPrepared);

    std::vector<const AccInfo*> GetAccounts() const; // of all clients
    // "Log in to futures", where its client has none of their accounts: some brokers hand them out only after a login
    // of their own. Else empty.
    CString GetLoginOffer() const;
    CString FindClient() const { return GetChoice().FindClient(); } // for whom it is
    CString FindClientMark() const { return GetChoice().FindClientMark(); } // also while he is signed out
    void ShowAccounts(CChoiceBox& box);
    bool ChooseAccount(int choice); // of that box; false: it has logged out since
    // That for which its window works. True: it is another now. The rest stays as it was entered.
    bool TakeAccountOfWindow();
    // Unless an order is begun or on its way: one of which more than the code is entered stays with its client, also
    // while he is away.
    bool FollowWindow() { return !KeepsAccount() && TakeAccountOfWindow(); }
    bool OnWindowTurned(const TradeAccountChange& change);
    // The price becomes the symbol's current one. False, and no symbol, when it isn't traded on this page.
    bool SetSymbol(const CString& id)
    {
        NoteEntry();
        return PutSymbol(id);
    }
    void SetLegs(const COrder& legs); // and the side of the whole
    // An order of an account, such as a holding, also says of which kind it is and how much there is left. With
    // GX_OT_NONE it is a symbol or price that was clicked: what the user has chosen beside it stays.
    void Take(const COrder& order, bool fillsPrice);

    bool HasPriceField() const;
    std::optional<double> GetPrice() const { return m_price; }
    void SetPrice(std::optional<double> price) { PutPrice(price, NoteEntry()); }
    std::optional<double> GetCurrentPrice() const;
    bool FollowDay(); // a price that nobody entered is of today. True: it is another now
    void StepPrice(int ticks);
    CString FormatPrice(double price) const;
    std::optional<double> GetQuote(int field) const { return m_quotes.Get(m_order, field); }

    std::optional<double> GetUnits() const { return m_units; } // as shown: lots, shares or contracts
    void SetUnits(std::optional<double> units); // by the user
    void EmptyUnits() { IsAhead(Quantity) ? void() : PutUnits({}, Origin::Chosen); } // until the user enters them
    void StepUnits(int steps);
    CString GetUnitName() const;

    // An ORDER_CHECK_ERROR. The order has its own side and price.
    int Check(const COrder& order) const;
    int FindFault() const; // of what stands here
    bool WillWait() const; // for the next opening, as a reservation

private:
    enum { Quantity = TermCount, Price }; // among the origins

    struct Entry {
        COrder order;
        std::optional<double> price, units;
        Origins origins {};
        bool sellsFirst = false;
    };
    Entry GetEntry() const { return { m_order, m_price, m_units, m_origins, m_sellsFirst }; }
    AccountChoice GetChoice() const;
    PlaceMemory& GetPlaces() const;
    bool KeepsAccount() const { return (m_phase == Phase::OnItsWay || HasEntries()) && !m_order.account.IsEmpty(); }
    void TakeAccountOf(const COrder& order);
    bool IsOther(const CString& lastSymbol, const Origins& origins) const;
    bool IsUsual(int term) const { return m_origins[term] == Origin::Usual; }
    bool IsHeld(int term) const { return m_origins[term] == Origin::Held; }
    bool IsClicked(int term) const { return m_origins[term] == Origin::Clicked; }
    bool IsAhead(int term) const { return m_origins[term] == Origin::Ahead; }
    // Nothing was entered since.
    bool IsAsPressed() const { return m_phase != Phase::Entering && !std::ranges::count(m_origins, Origin::Ahead); }
    bool HasEntries(int first = 0) const; // more than its code, from this origin on
    bool StaysInShares() const // with another code, too: not those of a holding
    {
        return m_order.IsInShares() && (m_barType == BarOddLot || m_origins[Session] > Origin::Clicked);
    }
    Origin NoteEntry() const; // of the user
    void NoteUnit(const COrder& order) const; // in which he counts from now on
    auto GetShown() const
    {
        return std::tuple(m_order.side, m_order.offsetType, m_order.costCurrency, m_order.priceType, m_units, m_price);
    }
    void ClearAfterSend(); // what the user wants cleared, but nothing that was entered since
    void NoteSymbol(); // what was entered ahead is for the one that stands there
    void AdoptSide() { m_origins[Side] = IsHeld(Side) || IsClicked(Side) ? Origin::Chosen : m_origins[Side]; }
    void Put(Term term, int value, Origin origin);
    void Change(Term term, int value, Origin origin); // and what depends on it
    int GetDefault(Term term) const;
    void SetDefault(Term term) { Put(term, GetDefault(term), Origin::Usual); }
    void KeepTermsOffered();
    void DropHeld();
    bool PutSymbol(const CString& id);
    void SetProduct(const COrder& product);
    void TakeProduct(const COrder& order);
    void TakeUnits(const COrder& order, const Entry& last);
    void TakeTerms(const COrder& order, const Entry& last);
    bool IsForSame(const COrder& last) const; // symbol and side
    void PutPrice(std::optional<double> price, Origin origin);
    void ShowPrice(std::optional<double> price);
    void FillCurrentPrice() { PutPrice(GetCurrentPrice(), Origin::Usual); }
    void PutUnits(std::optional<double> units, Origin origin);
    void SetDefaultUnits();

    TradePlace m_place;
    CString m_user; // of the program, who began it
    int m_barType = BarDefault; // until the first Reset
    COrder m_order;
    Phase m_phase = Phase::Entering;
    CString m_sentId; // COrder::CID of the last one that has left
    CString m_unseen; // the account of a press while its window showed another, until an order leaves
    std::optional<double> m_price, m_units;
    Origins m_origins {};
    double m_contractSize = 0; // of the last one; 0: none yet
    int m_priceDay = 0; // of the quotes when the price was put there
    bool m_sellsFirst = false; // chosen by the user, for all that he sells where it is offered
    std::optional<CString> m_heldSymbol; // a holding that is being sold, and so not sold first
    int m_sessionDay = 0; // the trading day for which the session was chosen
    std::vector<CString> m_offered; // accounts, at the numbers that they keep in the list
    OrderQuotes m_quotes;
};
