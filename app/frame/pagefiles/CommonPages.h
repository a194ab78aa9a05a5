#pragma once

#include "pages/AutoPlay.h"

#include <array>

// The user's pages that a button offers, at most twenty; kept in a file of his own.
class CCommonPages {
public:
    static constexpr int Count = 20;

    // A missing or broken file changes nothing.
    void Load(const CString& path);
    // Half an entry is dropped. False: nothing was written.
    bool Save(const CString& path);

    PageEntry& At(int index) { return m_pages.at(index); }
    std::vector<PageEntry> GetPages() const; // without the gaps
    void SetPages(const std::vector<PageEntry>& pages);
    void DropMissingFiles();

private:
    std::array<PageEntry, Count> m_pages;
};
