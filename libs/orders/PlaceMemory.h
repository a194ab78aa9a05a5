#pragma once

#include "platform/text/string.h"

#include <map>

class CRegConfig;

// Of a client or an account, for what is stored: it tells whether another is the same, and names nobody.
CString GetMarkOf(const CString& id);

// What windows stood on, by the names of their places, so that one that is made anew goes on where the last one was
// left. It belongs to the client who signed in first: the next user of the program inherits nothing.
class PlaceMemory {
public:
    enum Life { ThisRun, EveryRun }; // of the program

    CString GetUser() const { return m_user; } // that client
    CString Get(const CString& place, const CString& what) const; // empty: nothing yet
    bool IsChosen(const CString& place, const CString& what) const; // by the user
    void Set(const CString& place, const CString& what, const CString& value, Life life = ThisRun);
    // Until he ticks other defaults.
    void Propose(const CString& place, const CString& what, const CString& value, Life life = ThisRun);

private:
    friend class CDealMgr;

    struct Value {
        CString text;
        bool isProposed = false, isLasting = false;

        bool operator==(const Value&) const = default;
    };
    struct Store {
        CRegConfig* settings = nullptr; // null: nothing lasts
        CString section;
    };
    const Value* Find(const CString& place, const CString& what) const;
    void Put(const CString& place, const CString& what, const Value& value);
    void BeginFor(const CString& user, const CString& defaultAccounts, const Store& store); // nobody was signed in
    void Load();
    void Save() const;

    CString m_user, m_defaultAccounts;
    std::map<std::pair<CString, CString>, Value> m_values;
    Store m_store;
};
