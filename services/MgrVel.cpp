#include "services/MgrVel.h"

#include "libs/VelProxy/VelProxy.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/VelInfo.h"

namespace {

constexpr int ConfigurationItem = 24;

CString GetConfiguration(const char* key)
{
    char text[1024];
    return QOSGetUserInfo(ConfigurationItem, text, sizeof text - 1, key) ? CString(text) : CString();
}

}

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
    if (auto* host = GetServiceHost())
        host->SetFeeSpecs(GetConfiguration("FeeRate"), GetConfiguration("TaxRate"));
    VelInfo info;
    return info.Read() && *info->bid ? VelConnect() : 1;
}

LRESULT CMgrVel::OnNotify(WPARAM kind, LPARAM request) { return ForwardValue(WM_VEL_NOTIFY, kind, request); }
