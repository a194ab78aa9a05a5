#pragma once

#include "platform/text/string.h"

#include <map>
#include <set>

class CRegConfig;

// Of a client or an account, for what is stored: it tells whether another is the same, and names nobody.
CString GetMarkOf(const CString& id);

// What windows stood on, by the names of their places, so that one that is made anew goes on where the last one was
// left. It belongs to those who were signed in together, whoever of them comes first the next time: another user of the
// program inherits nothing.
class PlaceMemory {
public:
    // Until nobody is signed in, until the program ends, or from start to start.
    enum Life { ThisLogin, ThisRun, EveryRun };

    CString GetUser() const { return m_user; } // the client who signed in first
    bool HasDefaults() const { return !m_defaultAccounts.IsEmpty(); } // he has ticked some, which may be away
    CString Get(const CString& place, const CString& what) const; // empty: nothing yet
    bool IsChosen(const CString& place, const CString& what) const; // by the user
    Life GetLife(const CString& place, const CString& what) const;
    void Set(const CString& place, const CString& what, const CString& value, Life life = ThisRun);
    // Until he ticks other defaults.
    void Propose(const CString& place, const CString& what, const CString& value, Life life = ThisRun);
    void ForgetAfterLogout(const CString& client); // by then no window turns to somebody else by itself

private:
    friend class CDealMgr;

    struct Value {
        CString text;
        bool isProposed = false;
        Life life = ThisRun;

        bool operator==(const Value&) const = default;
    };
    struct Store {
        CRegConfig* settings = nullptr; // null: nothing lasts
        CString section;
    };
    const Value* Find(const CString& place, const CString& what) const;
    void Put(const CString& place, const CString& what, const Value& value);
    void BeginFor(const CString& user, const CString& defaultAccounts, const Store& store); // nobody was signed in
    void NoteClient(const CString& client); // he is signed in
    void Load();
    void Save() const;

    CString m_user, m_defaultAccounts;
    std::set<CString> m_clients; // who have signed in since nobody was
    std::map<std::pair<CString, CString>, Value> m_values;
    Store m_store;
};
