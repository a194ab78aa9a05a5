#pragma once

#include "host/cloud/CloudeSvc.h"
#include "libs/cloud/QOCloud.h"
#include "services/CloudListHost.h"
#include "shell/FrameMgrFeature.h"

#include <chrono>

// The user's identity for the cloud, as of his login.
class CCloudUserInfoImp : public ICloudUserInfo {
public:
    CString GetAppID() override;
    CString GetUserID() override;
    CString GetLangCode() override;
    CString GetUserPath() override;
    CString GetHistoryName() override { return "CloudHistory"; }
};

class CWVCloudAuthImp : public IWVCloudAuth {
public:
    int IsAuthorized() override { return isAuthorized; }
    int isAuthorized = 0;
};

// Keeps the user's lists in step with the cloud while he is logged in to his broker, and tells him when that fails.
class CCloudSyncEventImp : public CFrameMgrFeature, public ICloudHost, public ICloudListHost, public IQOCloudSyncEvent {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    void Term() override { FiniCloud(); }

    bool InitCloud();
    void FiniCloud();
    bool SyncFile(int type, int flag); // false: the user doesn't want it, or there is no cloud

    // ICloudHost
    std::unique_ptr<ICloudListService> CreateCloudListService() override;
    void OnTradeLogin() override;
    void OnCloudLogout() override;
    CString GetCloudListUpdate() override;
    bool SyncCloudFile(int type, int flag) override { return SyncFile(type, flag); }
    void OnUserListsChanged(const CString&) override { SyncFile(CloudSymbolLists, 1); }

    bool TellWhenListsEnd(HWND window) override;
    bool MustWaitForLists() override;
    bool StoreLists() override;
    void OnSyncResult(int type, int result) override;

private:
    void FollowUser(); // where his settings have moved, or another client trades
    void OnSyncLists(); // both ways, with the broker
    void OnCommand(UINT id);
    void OnUpdateCommand(CCmdUI* command) { command->Enable(m_cloud != nullptr); }
    DECLARE_MESSAGE_MAP()

    std::unique_ptr<CQOCloud> m_cloud;
    CCloudUserInfoImp m_user;
    CWVCloudAuthImp m_authorization;
    std::optional<std::chrono::steady_clock::time_point> m_endOfPatience;
};
