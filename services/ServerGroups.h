#pragma once

#include "platform/text/string.h"

#include <vector>

// The data centres that a session can move between.
class IServerGroupChangeSvc {
public:
    virtual ~IServerGroupChangeSvc() = default;

    virtual CString CurrentServerGroupID() = 0;
    virtual CString CurrentServerGroupName() = 0;
    virtual std::vector<CString> OtherServerGroupIDs() = 0;
    virtual std::vector<CString> OtherServerGroupNames() = 0;
    // The quote connection is made anew; its state tells when that is done.
    virtual bool HandleChangeServerGroup(const CString& groupId) = 0;
};

class CServerGroupChangeSvcImpl : public IServerGroupChangeSvc {
public:
    CString CurrentServerGroupID() override;
    CString CurrentServerGroupName() override;
    std::vector<CString> OtherServerGroupIDs() override;
    std::vector<CString> OtherServerGroupNames() override;
    bool HandleChangeServerGroup(const CString& groupId) override;
};
