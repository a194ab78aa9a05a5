#pragma once

#include "platform/text/string.h"

#include <map>

// Commands of menus that are built at run time: each id stands for an address.
class CCmdMgr {
public:
    struct Command {
        CString address;
        CString text;
        CString description;
    };

    // `first` itself and ids that became free are given out again when all others are taken, `end` never.
    void Reset(UINT first, UINT end);
    UINT AddCommand(const CString& address, const CString& text, const CString& description); // 0: none is free
    const Command* GetCommand(UINT id) const; // null when unknown
    bool RemoveCommand(UINT id) { return m_commands.erase(id) > 0; }
    void Clear();

private:
    UINT FindFreeId() const;

    std::map<UINT, Command> m_commands;
    UINT m_first = 0;
    UINT m_end = 0;
    UINT m_last = 0; // given out
};
