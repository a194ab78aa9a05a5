#pragma once

#include "libs/broker/gxtypes.h"
#include "libs/orders/PlaceMemory.h"
#include "platform/afx.h"

#include <vector>

class COrder;
class CTradeServiceQot;
struct TradeAccountChange;

// Where a trade window stands. No other window has that name, and this one has it again when it is made anew, such as
// "frame 1/bar" or "frame 1/ladder 2". A new one begins with the client of another place, the order bar of its frame.
struct TradePlace {
    TradePlace(const CString& name, const CString& beginsAs, PlaceMemory::Life life = PlaceMemory::ThisRun)
        : name(name)
        , beginsAs(beginsAs)
        , life(life)
    {
    }
    CString name, beginsAs;
    PlaceMemory::Life life; // of what is chosen there: whoever types blind the next morning orders for the same client
};

// The top-level window of which that one is a part, also while its docking pane floats.
HWND GetTradeFrame(const CWnd& window);

// For whom one window works. Its client stays until the user chooses another in the same top-level window; another
// market never means another person. Of his accounts the latest choice counts: the one made there, or a tick of the
// default that was changed since. Where the user only looks at another account, in a list or by a holding, the next
// start finds what was chosen.
class AccountChoice {
public:
    enum class Use {
        Form,
        // Takes no client of several before one was chosen in its frame, keeps him until it closes, and asks that frame
        // anew when it opens, unless one was chosen in the form itself.
        OneClickForm,
        List, // reports and holdings, which follow orders too
        Prepared, // orders of all accounts, until the user turns to one
    };
    // For accounts of these kinds (GX_ACCOUNT), in the trade service of that id.
    AccountChoice(const CString& tsid, const TradePlace& place, std::vector<int> kinds, Use use);

    struct Chosen {
        enum What { None, One, All } what = None;
        const AccInfo* account = nullptr; // of One, until the service has others
    };
    // None: the window shows nothing of any account and sends nothing, until the user chooses or the client is back.
    Chosen Get() const;
    CString FindClient() const; // in whatever market; empty: nobody was chosen there yet, or he is signed out
    std::vector<const AccInfo*> ListAccounts() const { return ListAccountsOf({}); } // of all clients, to choose from

    // By the user, in that window; its neighbours follow. False: the account has gone since.
    bool Choose(const CString& id, const CWnd& window);
    void ChooseAll();
    void TakeFrom(const COrder& order); // which the user has brought into the window; what shares its place follows
    void Take(const AccInfo& account); // what he has opened is about that one; the neighbours stay
    void KeepClient(const CString& id) const; // whoever looks next finds him, with his usual account
    // ActionAccountChanged has come. True: Get may answer another one now.
    bool Follow(const TradeAccountChange& change, const CWnd& window);
    // The user has ticked another of that client's accounts of a kind. Where no client was chosen it is he from now on.
    static void TakeDefault(const CString& tsid, const CString& client, int kind);

private:
    // Clients and accounts are remembered by their marks.
    struct Standing {
        bool isChosen = false; // or only shown
        CString mark; // empty: nothing yet
    };
    Standing Recall(const CString& place, const CString& what) const;
    void Keep(const CString& what, const Standing& value, PlaceMemory::Life life) const;
    // Chosen in another form of the frame, also in a window of its own, while the user wants them to go together.
    bool IsInStepWith(const TradeAccountChange& change) const;
    void KeepFirst(const CString& what, const Standing& value) const; // that the user hasn't chosen there
    Standing FindFirstClient() const; // where there was none
    std::vector<const AccInfo*> ListAccountsOf(const CString& client) const; // empty: of all
    void Keep(
        const CString& clientId, const CString& accountId, const std::vector<int>& kinds, PlaceMemory::Life life) const;

    CString m_tsid;
    TradePlace m_place;
    std::vector<int> m_kinds;
    Use m_use;
};
