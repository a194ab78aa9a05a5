#pragma once

#include "shell/FrameFeature.h"
#include "shell/FrameMgrFeature.h"
#include "web/RedirectUrlWnd.h"

#include <map>

// Knows the sites that the terminal trusts, and the page map of the firm's own.
class CWebSites : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override;
    void OnLoginState(int) override { Trust(); }
    void DestroyWindows() override { m_pageMap.DestroyWindow(); }

    // Fetched at the first need, since it starts the engine.
    CRedirectUrlWnd& GetPageMap();
    static CString GetPartnerServer(); // empty: the installation names none

private:
    void Trust();

    CRedirectUrlWnd m_pageMap;
};

// What pages leave in a main frame for each other, apart for each of its modes.
class CPageValues : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    void OnLogout() override { values.clear(); } // they may be his

    std::map<CString, CString> values;
};
