#pragma once

#include "platform/text/string.h"

#include <vector>

// A symbol list as it is kept in several places: a name, and symbols in order.
struct NamedList {
    CString name;
    std::vector<CString> entries;
    bool operator==(const NamedList&) const = default;
};
using NamedLists = std::vector<NamedList>;

// What two sides have made of the lists that both had last (`base`; none for a first time). What only one side changed,
// added, deleted or sorted follows that side. A list that one has deleted and the other changed stays, and of a list
// that both have changed, the additions of both stay. A side without any has deleted none: it has none yet, or couldn't
// tell them.
NamedLists MergeLists(const NamedLists& base, const NamedLists& mine, const NamedLists& theirs);
