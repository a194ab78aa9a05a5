#pragma once

#include "libs/orders/AccountChoice.h"
#include "libs/orders/forms/FormControls.h"
#include "libs/orders/Order.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeSymbols.h"

#include <bitset>

// The order that a form is filling in, and what may be chosen for it. It never holds a term that isn't offered. What
// the user has chosen stays; what it has chosen itself follows the symbol, the clock and his settings.
class OrderTicket {
public:
    enum Term { Session, OrderType, Offset, Settlement, Method, Side, PriceType, Condition, TermCount };

    // The terms of any order, such as that of a row.
    static std::vector<FormChoice> GetChoices(const COrder& order, int barType, Term term);
    static int GetDefaultUnits(const COrder& order); // lots, shares or contracts, by the user's settings
    static int Get(const COrder& order, Term term);
    static void Store(COrder& order, Term term, int value); // whatever is offered
    static bool KeepOffered(COrder& order, int barType, Term term); // true: it had to change
    static void EnterPrice(COrder& order, GX_PT type, double price); // and what goes with its type

    OrderTicket(const TradePlace& place, AccountChoice::Use use);

    void Reset(int barType, const CString& tsid); // to the user's defaults
    bool IsOfLastUser() const; // of the program
    // What was entered waits for the next ticket of this place, window and page, which takes it after its Reset. Its
    // account and its price are those of then. False: nothing was kept, or for another client.
    void Keep(const CString& window = {}) const;
    bool TakeKept(const CString& window = {});
    // The page that shows, and for stocks where the next code belongs: lots, or odd ones. They are known as long as the
    // account, but a page that a symbol from elsewhere has brought only in this run. Who has counted stocks in shares
    // goes on so, also on the page of lots, until he chooses again.
    void KeepPage(const CString& window, bool isChosen = false) const;
    std::optional<int> FindLastPage(const CString& tsid, const CString& window) const;
    int FindStockPage(const CString& tsid, const CString& window) const;
    bool CountsShares(const CString& window) const;
    void CountAsBefore(const CString& window); // after a Reset
    bool FollowDefaults(); // which he may have changed; what he has entered stays. True: something is other now
    int GetBarType() const { return m_barType; }
    const COrder& GetOrder() const { return m_order; }
    CStockKey* GetKey() const { return m_key.Get(); }
    bool Fits(const COrder& order) const;

    std::vector<FormChoice> GetChoices(Term term) const // fewer than two: nothing to show
    {
        return GetChoices(m_order, m_barType, term);
    }
    int Get(Term term) const { return Get(m_order, term); }
    bool IsUsual(Term term) const { return m_usual[term]; }
    void Set(Term term, int value, bool isForNext = false); // next: in place of the symbol that still stands there
    bool IsSideAhead() const { return m_isSideAhead; } // of the symbol
    void NoteEntry() { m_isSideAhead = m_isSideAhead && m_order.symbol.IsEmpty(); } // of a number, for the one shown
    void KeepSide(const COrder& begun, bool wasAhead); // on another page: a sale must not become a purchase
    void RestoreSide(GX_BS side, bool wasUsual); // since the last choice was none
    // To the session that is open, or that of the day for an order that is only prepared, unless that would undo a
    // choice. True: it is another now.
    bool FollowClock(bool isPrepared);

    std::vector<const AccInfo*> GetAccounts() const;
    void ShowAccounts(CChoiceBox& box);
    bool ChooseAccount(int choice, const CWnd& form); // of that box; false: it has logged out since
    // Those two answer whether the account is another now. The rest stays as it was entered.
    bool FollowChoice(const TradeAccountChange& change, const CWnd& form);
    bool ShowChosenAccount(); // after a login or logout, and where another ticket of this place was shown
    // The price becomes the symbol's current one. False, and no symbol, when it isn't traded on this page.
    bool SetSymbol(const CString& id);
    // An order without an account names a symbol, a side and a price; one of an account also how much there is left.
    // With GX_OT_NONE it is a price that was clicked: what the user has chosen beside it stays.
    void Take(const COrder& order, bool fillsPrice);

    bool HasPriceField() const;
    std::optional<double> GetPrice() const { return m_price; }
    void SetPrice(std::optional<double> price); // by the user
    void FillCurrentPrice();
    void StepPrice(int ticks);
    CString FormatPrice(double price) const;
    std::optional<double> GetQuote(int field) const; // of the whole order, in its session

    std::optional<double> GetUnits() const { return m_units; } // as shown: lots, shares or contracts
    void SetUnits(std::optional<double> units);
    void StepUnits(int steps);
    CString GetUnitName() const;

    // An ORDER_CHECK_ERROR. The order has its own side and price.
    int Check(const COrder& order) const;
    CString FindFault() const; // empty: it can be sent
    bool WillWait() const; // for the next opening, as a reservation
    void NoteLeaving(); // of the order: all of it is the user's own
    void KeepRefusedRest(const COrder& sent); // of its quantity: it was taken in part, and what has left must not again
    void ClearAfterSend(); // what the user wants cleared

private:
    AccountChoice GetChoice() const;
    void HoldSymbols();
    bool NoteContractSize(); // true: it is another now
    void KeepTermsOffered();
    void DropTermsOfHolding();
    bool IsForSame(const COrder& before) const; // symbol and side
    void KeepTermsOf(const COrder& before, std::bitset<TermCount> chosen, bool hasPrice);
    void Store(Term term, int value);
    int GetDefault(Term term) const; // of Offset, Settlement or Side
    void SetDefault(Term term);
    void ShowPrice(std::optional<double> price);
    std::optional<double> GetDefaultUnits() const; // of an amount none
    void SetDefaultUnits();

    TradePlace m_place;
    AccountChoice::Use m_use;
    CString m_user; // of the program, who began it
    int m_barType = BarDefault; // until the first Reset
    COrder m_order;
    std::optional<double> m_price, m_units;
    bool m_areUnitsDefault = true; // nobody has entered others
    double m_contractSize = 0; // of the last one; 0: none yet
    bool m_isPriceEntered = false; // by the user
    bool m_isSideAhead = false, m_areUnitsAhead = false; // entered before the symbol, for the one that comes
    bool m_areNumbersHeld = false; // quantity and side came with an order of an account, such as a holding
    std::bitset<TermCount> m_chosen; // the terms that he has set
    bool m_sellsFirst = false; // he has chosen to, and does so again wherever it is offered
    std::optional<CString> m_heldSymbol; // but not of what he was selling of his own
    std::bitset<TermCount> m_usual; // those that stand on his defaults, and follow them
    int m_sessionDay = 0; // the trading day for which he chose the session
    std::vector<CString> m_offered; // accounts; each keeps its number, since others may go while the list is open
    PooledKey m_key, m_secondKey;
};
