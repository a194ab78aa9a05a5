#pragma once

#include "platform/text/string.h"

#include <array>

// The user's pages that a button offers, at most twenty; kept in a file of his own.
struct CommonPage {
    CString address;
    CString name;
};

class CCommonPages {
public:
    static constexpr int Count = 20;

    // A missing or broken file changes nothing.
    void Load(const CString& path);
    // Half an entry is dropped. False: nothing was written.
    bool Save(const CString& path);

    CommonPage& At(int index) { return m_pages.at(static_cast<std::size_t>(index)); }
    void Clear() { m_pages.fill({}); }

private:
    std::array<CommonPage, Count> m_pages;
};
