#pragma once

#include "platform/afx.h"

#include <map>

// Numbers that the user types to open a page: up to 499 those of the menus, from 500 on his own, which are stored.
class CPageNoFile {
public:
    struct Entry {
        CString address;
        CString caption;
    };
    static constexpr int FirstUserNumber = 500;
    static constexpr int LastNumber = 999;

    bool LoadPageNoFile(const CString& dataFolder); // false: there are none yet

    void SetEntry(int number, const CString& address, const CString& caption); // of a menu
    // In place of all the user's; saved at once. False: they stay as they were.
    bool SetUserEntries(const std::map<int, Entry>& entries);
    const Entry* Find(int number) const;
    const std::map<int, Entry>& GetEntries() const { return m_entries; }
    void ClearSystemEntries();

    // The numbers that the companion program has for pages of the menus.
    void SetWVUSKey(const CString& key, const CString& tag) { m_companionPages[key] = tag; }
    bool FindWVUSKey(const CString& key, CString& tag) const;

    static bool IsUserNumber(int number) { return number >= FirstUserNumber && number <= LastNumber; }
    static bool IsReportNumber(int number); // they run commands instead

private:
    bool Save() const;

    CString m_folder;
    std::map<int, Entry> m_entries;
    std::map<CString, CString> m_companionPages;
};
