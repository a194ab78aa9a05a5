#include "trade/views/ClientPages.h"

#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "services/accounts/TradeSvcAccount.h"
#include "util/Services.h"

REGISTER_FEATURE(CClientPages)

BEGIN_MESSAGE_MAP(CClientPages, CFrameMgrFeature)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

void CClientPages::Add(const CWnd& window, const CString& client)
{
    m_windows[{ DealMgr()->GetActServiceTSID(), client }].Add(window);
}

LRESULT CClientPages::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind != QOS_TradeService || m_windows.empty())
        return 0;
    auto* state = reinterpret_cast<const QosTSState*>(payload);
    auto* users = Services().GetTradeSvcAccounts()->FindByTSID(state->tsid);
    std::erase_if(m_windows, [=](auto& entry) {
        auto& [login, windows] = entry;
        bool hasLeft = users && login.first == state->tsid && !users->IsLoggedIn(login.second);
        if (hasLeft)
            windows.Post(WM_CLOSE);
        return hasLeft;
    });
    return 0;
}
