/*
 * Merges two sides' lists against the base that both last had. MergeLists settles which side's
 * order of names leads, then looks each name up on the three sides. MergeList decides whether the
 * list stays, and MergeEntries joins the symbols of one that both sides have. Names and symbols go
 * through the same test of order, so a moved list is treated like a moved symbol.
 */
#include "libs/cloud/ListMerge.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

namespace {

using Entries = std::vector<CString>;

class ByName {
public:
    // Holds pointers into `lists`, which must outlive this object unchanged. Of two lists with the
    // same name, emplace keeps the first.
    explicit ByName(const NamedLists& lists)
    {
        for (auto& list : lists)
            m_lists.emplace(list.name, &list);
    }
    const NamedList* Find(const CString& name) const
    {
        auto found = m_lists.find(name);
        return found == m_lists.end() ? nullptr : found->second;
    }

private:
    std::map<CString, const NamedList*> m_lists;
};

bool KeepsOrder(const Entries& base, const Entries& now)
{
    // Compares just what both have, so additions and deletions don't count as sorting: base 1,2,3
    // and now 3,1 give 1,3 against 3,1, which is a new order.
    auto sharedOf = [](const Entries& entries, const Entries& others) {
        const std::set known(others.begin(), others.end());
        Entries shared;
        std::ranges::copy_if(entries, std::back_inserter(shared), [&](auto& entry) { return known.contains(entry); });
        return shared;
    };
    return sharedOf(base, now) == sharedOf(now, base);
}

bool IsSortedOnlyThere(const Entries& base, const Entries& mine, const Entries& theirs)
{
    return KeepsOrder(base, mine) && !KeepsOrder(base, theirs);
}

Entries MergeEntries(const Entries& base, const Entries& mine, const Entries& theirs)
{
    if (mine == base)
        return theirs;
    if (theirs == base)
        return mine;
    // Once swapped, `mine` is the side that breaks the base's order, so this test fails in the
    // inner call and the recursion ends there.
    if (IsSortedOnlyThere(base, mine, theirs))
        return MergeEntries(base, theirs, mine);
    const std::set known(base.begin(), base.end()), here(mine.begin(), mine.end()), there(theirs.begin(), theirs.end());
    Entries merged;
    // With base 1,2, mine 1,2,7 and theirs 2,8, the 1 goes as deleted there, 2 and 7 stay, and 8
    // joins at the end.
    for (auto& entry : mine) {
        if (there.contains(entry) || !known.contains(entry))
            merged.push_back(entry);
    }
    for (auto& entry : theirs) {
        if (!here.contains(entry) && !known.contains(entry))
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
    // One of the two exists, as MergeLists asks for the names of these sides alone, not for those
    // of the base.
    auto& left = mine ? *mine : *theirs;
    return before && *before == left ? std::nullopt : std::optional(left);
}

}

NamedLists MergeLists(const NamedLists& base, const NamedLists& mine, const NamedLists& theirs)
{
    if (mine.empty() || theirs.empty())
        return mine.empty() ? theirs : mine;
    // The order of who has changed it; the others find their new lists at the end.
    auto names = GetNames(mine), others = GetNames(theirs), last = GetNames(base);
    // Theirs leads when mine has the names as they were, or when theirs alone was sorted: base
    // a,b, mine a,b,c and theirs b,a give b,a,c.
    if (names == last || IsSortedOnlyThere(last, names, others))
        std::swap(names, others);
    std::set taken(names.begin(), names.end());
    for (auto& name : others) {
        if (taken.insert(name).second)
            names.push_back(name);
    }
    const ByName before(base), here(mine), there(theirs);
    NamedLists merged;
    for (auto& name : names) {
        if (auto list = MergeList(before.Find(name), here.Find(name), there.Find(name)))
            merged.push_back(*list);
    }
    // Empty when each side has deleted what the other kept, as with base a,b, mine a and theirs b.
    return merged.empty() ? mine : merged;
}
