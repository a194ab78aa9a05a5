#pragma once

#include "libs/cloud/ListMerge.h"

#include <optional>

// What the user has changed in the broker's lists, until the broker has stored it. A file in the user's folder, for it
// may take until his next login, and the program may end before.
struct CloudEdit {
    NamedLists base; // as both had them last
    NamedLists lists;
    std::optional<NamedLists> sent; // and may have arrived: there was no answer

    static std::optional<CloudEdit> Read(const CString& file);
    bool Write(const CString& file) const;
};
