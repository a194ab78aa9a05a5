/*
 * Tells which server group the session uses and which others it could move to. Each answer is read
 * anew from the login items, so nothing is stored here, and a change is left to CMgrRw.
 */
#include "services/ServerGroups.h"

#include "services/LoginItems.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "util/ProgramLog.h"
#include "util/TextLists.h"

namespace {

std::vector<CString> ListOthers(LoginItem all, const CString& current)
{
    auto others = SplitText(GetLoginItem(all), ',');
    // With "A,B,C" and the current "B" this leaves "A" and "C". A current value that isn't listed
    // removes nothing.
    if (auto own = std::ranges::find(others, current); own != others.end())
        others.erase(own);
    return others;
}

}

CString CServerGroupChangeSvcImpl::CurrentServerGroupID()
{
    auto id = GetLoginItem(LoginItem::ServerGroupId);
    WriteProgramLog(LogInformation, "CServerGroupChangeSvcImpl::CurrentServerGroupID(): %s", id);
    return id;
}

CString CServerGroupChangeSvcImpl::CurrentServerGroupName()
{
    auto name = GetLoginItem(LoginItem::ServerGroupName);
    WriteProgramLog(LogInformation, "CServerGroupChangeSvcImpl::CurrentServerGroupName(): %s", name);
    return name;
}

std::vector<CString> CServerGroupChangeSvcImpl::OtherServerGroupIDs()
{
    return ListOthers(LoginItem::ServerGroupIds, CurrentServerGroupID());
}
// Ids and names are filtered separately, so they match by position only if both lists have the
// same order and contain their current value.
std::vector<CString> CServerGroupChangeSvcImpl::OtherServerGroupNames()
{
    return ListOthers(LoginItem::ServerGroupNames, CurrentServerGroupName());
}

bool CServerGroupChangeSvcImpl::HandleChangeServerGroup(const CString& groupId)
{
    WriteProgramLog(LogInformation, "CServerGroupChangeSvcImpl::HandleChangeServerGroup()");
    return GetMgrRw()->SwapServerGroup(groupId);
}
