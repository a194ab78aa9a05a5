#pragma once

#include "platform/text/string.h"

#include <map>

// What windows stood on, by the names of their places, so that one that is made anew goes on where the last one was
// left. It belongs to the client who signed in first: the next user of the program inherits nothing.
class PlaceMemory {
public:
    CString GetUser() const { return m_user; } // that client
    CString Get(const CString& place, const CString& what) const; // empty: nothing yet
    bool IsChosen(const CString& place, const CString& what) const; // by the user
    void Set(const CString& place, const CString& what, const CString& value);
    void Propose(const CString& place, const CString& what, const CString& value); // until he ticks other defaults

private:
    friend class CDealMgr;

    struct Value {
        CString text;
        bool isProposed = false;
    };
    const Value* Find(const CString& place, const CString& what) const;
    void BeginFor(const CString& user, const CString& defaultAccounts); // nobody was signed in

    CString m_user, m_defaultAccounts;
    std::map<std::pair<CString, CString>, Value> m_values;
};
