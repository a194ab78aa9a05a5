/*
 * Links the Vel connection to the manager's phases: InitPos names this manager's window as the
 * receiver of its notices, OnNotify hands them to ForwardValue, and TermPre disconnects and
 * withdraws the window.
 */
#include "services/MgrVel.h"

#include "libs/login/QOSProxy.h"
#include "libs/login/VelProxy.h"
#include "libs/orders/OrderUtil.h"
#include "services/LoginItems.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"

BEGIN_MESSAGE_MAP(CMgrVel, CMgrObj)
ON_MESSAGE(WM_VEL_NOTIFY, OnNotify)
END_MESSAGE_MAP()

int CMgrVel::InitPos(CWnd* parent)
{
    if (!CMgrObj::InitPos(parent))
        return 0;
    VelSetNotifyWnd(m_hWnd);
    return 1;
}

int CMgrVel::TermPre()
{
    VelDisconnect();
    VelSetNotifyWnd(nullptr);
    return CMgrObj::TermPre();
}

int CMgrVel::Connect(int on, int)
{
    if (!on) {
        VelDisconnect();
        return 1;
    }
    COrderUtil::SetFeeSpec(GetUserItem(UserItem::Configuration, "FeeRate"));
    COrderUtil::SetTaxSpec(GetUserItem(UserItem::Configuration, "TaxRate"));
    // A user without a branch has nothing to connect: the result is 1 and VelConnect isn't called.
    return QOSGetVelInfo().branch.empty() || VelConnect();
}

LRESULT CMgrVel::OnNotify(WPARAM kind, LPARAM request)
{
    return ForwardValue(WM_VEL_NOTIFY, kind, request);
}
