#pragma once

#include "libs/broker/gxtypes.h"
#include "libs/orders/PlaceMemory.h"
#include "platform/afx.h"

#include <vector>

struct TradeAccountChange;

// Where a part of a trade window stands, such as "frame 1/reports" in "frame 1/order bar": a main window is named by
// its order bar. No other part has that name, and the next one there has it again.
struct TradePlace {
    enum Part {
        Form,
        OneClickForm, // always of a window of its own, and for none of several clients whom nobody has named
        List, // reports and holdings
        Filter, // of prepared orders
    };
    TradePlace(const CString& name = {}, const CString& window = {}, const CString& opener = {})
        : name(name)
        , window(window.IsEmpty() ? name : window)
        , opener(opener)
    {
    }
    TradePlace As(Part other) const
    {
        auto place = *this;
        place.part = other;
        return place;
    }
    TradePlace GetNeighbour(const CString& other) const // in the same window
    {
        return { other, window, opener };
    }
    // Of what the user has left there: a window of its own goes on with it the next morning.
    PlaceMemory::Life GetLife() const { return name == window ? PlaceMemory::EveryRun : PlaceMemory::ThisRun; }

    CString name, window;
    CString opener; // the main window to which that one belongs; empty: it is one
    Part part = Form;
};

// For whom a trade window works: the client to whom its user turned last, with one account in each market. All that
// stands in it asks here, and no part of it has a client of its own.
class AccountChoice {
public:
    enum Turn {
        Choice,
        Look, // at his list or by an order for him: the next start finds who was chosen
    };
    // For accounts of these kinds (GX_ACCOUNT), which are of one market, in the trade service of that id.
    AccountChoice(const CString& tsid, const TradePlace& place, std::vector<int> kinds);

    struct Chosen {
        enum What { None, One, All } what = None;
        const AccInfo* account = nullptr; // of One, until the service has others
    };
    // None: the window shows nothing of any account and sends nothing, until the user chooses or the client is back.
    Chosen Get() const;
    CString FindClient() const; // in whatever market; empty: he is signed out
    CString FindClientMark() const { return FindClientMark(FindWindow()); } // also while he is signed out
    std::vector<const AccInfo*> ListAccounts(const CString& client = {}) const; // by his mark; empty: of all

    // By the user; lists and filters are only looked at. False: the account has gone since.
    bool Choose(const CString& id, Turn turn = Choice);
    void ChooseClient(const CString& id, Turn turn = Choice); // and all that he has
    void ChooseAll(); // in a filter
    // The window is new, and nobody was ordered for there. One of its own is for the client of its main window, unless
    // another was chosen in it.
    void Open();
    bool IsIn(const TradeAccountChange& change) const; // the window that has turned
    static void TellAll(); // the user may have set anew what belongs to one window
    // Whether an order that is entered there asks, whatever is switched off: its user has neither chosen that account
    // nor ordered for it since he did so for another, or while several clients are signed in.
    bool AsksFor(const CString& account) const;
    void Confirm(const CString& client, const CString& account); // such an order leaves
    // The user has ticked another of that client's accounts of a kind. Where no client was chosen it is he from now on.
    static void TakeDefault(const CString& tsid, const CString& client, int kind);

private:
    // Clients and accounts are remembered by their marks.
    struct Standing {
        bool isChosen = false; // or only shown
        CString mark; // empty: nothing yet
    };
    struct Window {
        CString name;
        CString model; // it begins with the client of that one
        PlaceMemory::Life life;
    };
    Window FindWindow() const;
    PlaceMemory& GetPlaces() const;
    bool IsOwn(const CString& window) const { return window == m_place.window && !m_place.opener.IsEmpty(); }
    Standing Recall(const CString& window, const CString& what) const;
    void KeepFirst(const Window& window, const CString& what, const CString& mark) const; // nothing was chosen there
    bool Shows(const CString& account) const;
    CString FindClientMark(const Window& window) const;
    const AccInfo* FindAccount(const Window& window, const CString& client) const;
    CString FindLoneClient() const; // the mark of the only one who is signed in
    // The mark of the account that needs no question. Until one is chosen or ordered for, what stands there first, but
    // only of a lone client.
    CString FindUnasked(const Window& window) const;
    void NoteUnasked(const CString& client, const CString& account);
    CString NameOfAccount(const CString& client) const;

    CString m_tsid;
    TradePlace m_place;
    std::vector<int> m_kinds;
};
