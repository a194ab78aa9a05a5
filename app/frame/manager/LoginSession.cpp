#include "app/frame/manager/LoginSession.h"

#include "app/App.h"
#include "app/dialogs/CheckComponentDlg.h"
#include "app/dialogs/RefreshDlg.h"
#include "app/dialogs/RefreshSysFirstDlg.h"
#include "app/frame/LoginWindows.h"
#include "app/frame/manager/Connections.h"
#include "libs/program/SingleDBChecker.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
#include "util/DialogParts.h"

namespace {

constexpr UINT ExpiryCaption = 63756;

}

REGISTER_FEATURE(CLoginSession)

CConnections& CLoginSession::Connections() const
{
    return *Manager().GetFeatures().Find<CConnections>();
}

bool CLoginSession::RunFirstRefresh(CWnd* owner)
{
    CRefreshSysFirstDlg dialog(owner);
    if (Manager().RunModal(&dialog) != IDOK)
        return false;
    CCheckComponentDlg components(owner);
    Manager().RunModal(&components);
    return true;
}

void CLoginSession::RunRefreshDialog(CWnd* owner)
{
    CSingleDBChecker checker;
    if (!checker.Check(owner))
        return;
    auto* frame = GetMainFrameOf(owner);
    CRefreshDlg dialog(frame ? frame->GetWnd() : nullptr);
    Manager().RunModal(&dialog);
}

void CLoginSession::UpdateAppInitState()
{
    GetApp().UpdateAppInitState();
}
void CLoginSession::LoadServerSettings()
{
    AppValues().LoadServerSetting("UIFUNC");
}

void CLoginSession::LoadProductCatalogue()
{
    auto text = GetLoginSetting()->ServiceCatalog();
    m_catalogue.Load(text);
    if (text.IsEmpty())
        return;
    RemindExpiringProducts();
    CheckExpiredProducts();
}

void CLoginSession::RemindExpiringProducts()
{
    auto entitlements = GetEntitlements(EntitlementKind::Exchange);
    std::ranges::copy(GetEntitlements(EntitlementKind::News), std::back_inserter(entitlements));
    auto lines = DescribeExpiring(m_catalogue.FindExpiring(entitlements, CTime(Manager().GetServerTime())));
    if (!lines.IsEmpty() && Connections().MayShowPopup())
        Connections().GetWindows()->expiry.ShowNotice({ GetString(ExpiryCaption), lines }, ManagerWnd());
}

// The login service takes back what has run out only with a new login.
void CLoginSession::CheckExpiredProducts()
{
    CTime now(Manager().GetServerTime());
    auto exchanges = FindExpired(GetEntitlements(EntitlementKind::Exchange), now);
    if (exchanges.empty() && FindExpired(GetEntitlements(EntitlementKind::News), now).empty())
        return;
    m_hasExpiredProducts = true;
    m_expiredProducts.Empty();
    for (auto& id : exchanges)
        m_expiredProducts += (m_expiredProducts.IsEmpty() ? "" : ",") + id;
    GetMgrQos()->ReLogin();
}
