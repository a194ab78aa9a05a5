#pragma once

#include "libs/program/TaskQueue.h"
#include "shell/FrameMgrFeature.h"

// Signs the user in at the broker's trust web site, so that its pages know who comes: the site's cookies land in the
// store that all browser windows share. Nothing here waits for the site, but for a moment at the program's end.
class COryxTrustWeb : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override;
    void OnLoginState(int state) override;
    void Term() override;

    bool QueryTrustToken(const CString& loginId, const CString& password); // false: the service has no such site

private:
    void Logout(const CString& cookies);

    CString m_askedServer;
    CString m_server; // where somebody is signed in; the worker's
    CTaskQueue m_worker { "trust web" };
};
