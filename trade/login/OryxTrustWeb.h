#pragma once

#include "libs/program/TaskQueue.h"
#include "services/ServiceHost.h"
#include "shell/FrameMgrFeature.h"

#include <atomic>

// Signs the user in at the broker's trust web site, so that its pages know who comes: the site's cookies land in the
// store that all browser windows share. Nothing here waits for the site, but for a moment at the program's end.
class COryxTrustWeb : public CFrameMgrFeature, public ITradeHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override;
    void OnLoginState(int state) override;
    void OnTradeLogout() override;
    void Term() override;

    bool QueryTrustToken(const CString& loginId, const CString& password); // false: the service has no such site

private:
    void Logout(const CString& cookies);

    CString m_askedServer; // with its scheme; empty after a logout
    CString m_cookieAddress;
    std::atomic<int> m_logouts = 0; // a sign-in from before the last one is void
    CString m_server; // where somebody is signed in; the worker's
    CTaskQueue m_worker { "trust web" };
};
