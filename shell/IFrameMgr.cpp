#include "shell/IFrameMgr.h"

#include "services/ServiceHost.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"

long long IFrameMgr::GetServerTime()
{
    auto* clock = FindFrameMgrFeature<IClockHost>(this);
    return clock ? clock->GetServerTime() : 0;
}

void IFrameMgr::AddServerTimeNotify(IServerTimeNotify* listener)
{
    if (auto* clock = FindFrameMgrFeature<IClockFeature>(this))
        clock->AddServerTimeNotify(listener);
}

void IFrameMgr::RemoveServerTimeNotify(IServerTimeNotify* listener)
{
    if (auto* clock = FindFrameMgrFeature<IClockFeature>(this))
        clock->RemoveServerTimeNotify(listener);
}

bool IFrameMgr::IsMiniMode()
{
    auto* mini = FindFrameMgrFeature<IMiniModeFeature>(this);
    return mini && mini->IsMiniMode();
}

ICompanionBridge* IFrameMgr::GetCompanionBridge()
{
    auto* companion = FindFrameMgrFeature<ICompanionFeature>(this);
    return companion ? companion->GetCompanionBridge() : nullptr;
}

bool IFrameMgr::ShowMiniTradeWithOrder(const COrder* order, int priceRule, IMainFrame* frame)
{
    auto* windows = FindFrameMgrFeature<IMiniTradeFeature>(this);
    return windows && order && frame && windows->ShowMiniTradeWithOrder(*order, priceRule, *frame);
}
