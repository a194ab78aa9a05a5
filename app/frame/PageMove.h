#pragma once

#include "pages/AutoPlay.h"

// The user has renamed a page or a folder of pages, or moved it. What leads there goes on doing so.
class PageMove {
public:
    PageMove(CString from, CString to)
        : m_from(std::move(from))
        , m_to(std::move(to))
    {
    }

    // True: the address led there, and was changed.
    bool Follow(CString& address) const;
    // The name, too, unless the user has given it another.
    bool Follow(CString& address, CString& name) const;
    bool Follow(PageEntry& page) const { return Follow(page.address, page.name); }
    void FollowInLinkFiles(const CString& folder) const;

private:
    CString m_from;
    CString m_to;
};

// In what main frames keep.
void FollowInCommonPages(const PageMove& move);
