#pragma once

#include "platform/text/string.h"

#include <vector>

// The company's programs on this machine, as commands.
struct CAppMenuItem {
    CString name;
    CString executable;
    UINT command = 0;
};

class CAppMenuMap {
public:
    static constexpr UINT FirstCommand = 1900;
    static constexpr UINT LastCommand = 1909;

    void Load(); // without this program
    const CAppMenuItem* Find(UINT command) const;
    const std::vector<CAppMenuItem>& GetItems() const { return m_items; }

private:
    std::vector<CAppMenuItem> m_items;
};
