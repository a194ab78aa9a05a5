#pragma once

#include "platform/text/string.h"

#include <functional>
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
    enum Life { ThisLogin, ThisRun, EveryRun, LifeCount };

    CString GetUser() const { return m_user; } // the client who signed in first
    CString Get(const CString& place, const CString& what, Life shortest = ThisLogin) const; // empty: nothing yet
    // What lives longer comes back afterwards.
    void Set(const CString& place, const CString& what, const CString& value, Life life = ThisRun);
    void Forget(const std::function<bool(const CString& what)>& isMeant); // in all places
    void ForgetAfterLogout(const CString& client); // by then no window turns to somebody else by itself
    void Forget(const CString& place, Life life); // its next window finds only what lives longer

private:
    friend class CDealMgr;

    struct Store {
        CRegConfig* settings = nullptr; // null: nothing lasts
        CString section;
    };
    void BeginFor(const CString& user, const Store& store); // nobody was signed in
    void NoteClient(const CString& client); // he is signed in
    void Load();
    void Save() const;

    CString m_user;
    std::set<CString> m_clients; // who have signed in since nobody was
    std::map<std::pair<CString, CString>, CString> m_values[LifeCount];
    Store m_store;
};
