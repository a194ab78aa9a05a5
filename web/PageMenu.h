#pragma once

#include "platform/text/string.h"

#include <optional>

// The menu that a page owns in the navigation pane. What answers a text wants the page asked for the menu of that id.
struct CHtmlMenuData {
    static constexpr const char* None = "-1";

    CString id = None;
    CString group = None;
    CString xml;
    CString parameters; // "key$value,key$value" for its addresses
    CString code; // of the item of the page that is shown

    bool Holds(const CString& wantedGroup, const CString& wantedId) const
    {
        return wantedId != None && wantedGroup != None && wantedGroup == group && wantedId == id;
    }
    std::optional<CString> Announce(const CString& newGroup, const CString& newId, const CString& symbol);
    // {"param": [code, id, group]}; the id is empty when it is the one held.
    std::optional<CString> ApplyMenuType(const CString& json);
};
