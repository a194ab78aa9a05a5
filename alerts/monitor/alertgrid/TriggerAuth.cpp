/*
 * Names the sources of alerts and decides which of them the user has.
 */
#include "alerts/monitor/alertgrid/TriggerAuth.h"

#include "libs/alerts/SymbolAlertData.h"
#include "services/LoginControl.h"
#include "shell/AppValues.h"

CString CWVTriggerAuth::GetKindName(int kind)
{
    // Indexed by Kind, so the order must follow the enum.
    constexpr UINT Names[] = { 64119, 64126 };
    return kind >= 0 && kind < KindCount ? GetString(Names[kind]) : CString();
}

// Those who sell have no strategy centre, nor has an installation without a store.
bool CWVTriggerAuth::IsAllowed(int kind)
{
    // Own alerts need no condition. Any other number, such as an unknown one from stored settings,
    // is refused.
    if (kind != StrategyCentre)
        return kind == OwnAlerts;
    auto* data = GetIWVSymbolAlertData();
    return !IsVelServiceOn() && data && !data->GetStoreAddress().IsEmpty();
}

std::vector<int> CWVTriggerAuth::GetAllowedKinds()
{
    std::vector<int> kinds;
    for (int kind = 0; kind < KindCount; ++kind) {
        if (IsAllowed(kind))
            kinds.push_back(kind);
    }
    return kinds;
}
