#include "platform/sys/sessionend.h"
#include "app/App.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "platform/win/modal.h"

namespace {

// When the system or the desktop ends the program, nobody is there to answer whether a page is to be saved.
class CSessionEnd : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override;

private:
    LRESULT OnQueryEndSession(WPARAM, LPARAM);
    LRESULT OnEndSession(WPARAM, LPARAM);

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(CSessionEnd)

BEGIN_MESSAGE_MAP(CSessionEnd, CFrameMgrFeature)
ON_MESSAGE(WM_QUERYENDSESSION, OnQueryEndSession)
ON_MESSAGE(WM_ENDSESSION, OnEndSession)
END_MESSAGE_MAP()

bool CSessionEnd::Init()
{
    WatchTermination(ManagerWnd()->GetSafeHwnd());
    WatchDesktopSession(ManagerWnd()->GetSafeHwnd());
    return true;
}

// The screen may be gone before the program is asked to end.
LRESULT CSessionEnd::OnQueryEndSession(WPARAM, LPARAM)
{
    for (auto* frame : GetAppFrameMgr()->GetFrames())
        frame->SaveUnasked();
    return TRUE;
}

LRESULT CSessionEnd::OnEndSession(WPARAM, LPARAM)
{
    OnQueryEndSession(0, 0);
    bool isOnItsWay = Manager().IsExiting() && GetModalWindows().empty();
    GetAppFrameMgr()->SetEndUnasked();
    GetApp().SetUpgradeInstaller({}); // it would be cut off half way
    if (!isOnItsWay)
        Manager().ExitApplication();
    return 0;
}
