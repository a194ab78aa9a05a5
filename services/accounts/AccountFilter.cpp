/*
 * Holds one optional set of account ids: without a set all accounts pass, with an empty one none,
 * otherwise just its members.
 */
#include "services/accounts/AccountFilter.h"

#include <optional>
#include <set>

namespace {

std::optional<std::set<CString>> theFilter;

}

void BeginAccountFilter()
{
    theFilter.emplace();
}

void AddAccountFilter(const CString& accountId)
{
    if (theFilter)
        theFilter->insert(accountId);
}

void ClearAccountFilter()
{
    theFilter.reset();
}

bool PassesAccountFilter(const CString& accountId)
{
    return !theFilter || theFilter->contains(accountId);
}
