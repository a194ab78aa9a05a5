#include "libs/cloud/ListMerge.h"

#include <algorithm>
#include <optional>

namespace {

using Entries = std::vector<CString>;

const NamedList* Find(const NamedLists& lists, const CString& name)
{
    auto found = std::ranges::find(lists, name, &NamedList::name);
    return found == lists.end() ? nullptr : &*found;
}

bool Has(const Entries& entries, const CString& entry)
{
    return std::ranges::find(entries, entry) != entries.end();
}

Entries MergeEntries(const Entries& base, const Entries& mine, const Entries& theirs)
{
    if (mine == base)
        return theirs;
    if (theirs == base)
        return mine;
    Entries merged;
    for (auto& entry : mine) {
        if (Has(theirs, entry) || !Has(base, entry))
            merged.push_back(entry);
    }
    for (auto& entry : theirs) {
        if (!Has(mine, entry) && !Has(base, entry))
            merged.push_back(entry);
    }
    return merged;
}

std::vector<CString> GetNames(const NamedLists& lists)
{
    std::vector<CString> names;
    for (auto& list : lists)
        names.push_back(list.name);
    return names;
}

// None: deleted by one side, and untouched by the other.
std::optional<NamedList> MergeList(const NamedList* before, const NamedList* mine, const NamedList* theirs)
{
    if (mine && theirs)
        return NamedList { mine->name,
            MergeEntries(before ? before->entries : Entries(), mine->entries, theirs->entries) };
    auto& left = mine ? *mine : *theirs;
    return before && *before == left ? std::nullopt : std::optional(left);
}

}

NamedLists MergeLists(const NamedLists& base, const NamedLists& mine, const NamedLists& theirs)
{
    // The order of who has changed it; the others find their new lists at the end.
    bool leadsTheirs = GetNames(mine) == GetNames(base);
    auto names = GetNames(leadsTheirs ? theirs : mine);
    for (auto& name : GetNames(leadsTheirs ? mine : theirs)) {
        if (!Has(names, name))
            names.push_back(name);
    }
    NamedLists merged;
    for (auto& name : names) {
        if (auto list = MergeList(Find(base, name), Find(mine, name), Find(theirs, name)))
            merged.push_back(*list);
    }
    return merged.empty() ? mine : merged;
}
