#include "services/accounts/LoginNotices.h"

#include "libs/market/Exchanges.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeUtility.h"
#include "libs/text/Texts.h"
#include "libs/web/QocUtil.h"
#include "platform/text/mbcs.h"
#include "services/LoginDialogs.h"
#include "services/LoginItems.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "util/Services.h"

namespace {

constexpr UINT TwoStageMissingText = 37969, CertificateStateText = 38235;

int ShowBox(const CString& text, UINT style)
{
    auto* host = GetServiceHost();
    return host ? host->ShowAppMessage(text, nullptr, style) : IDNO;
}

bool EntitlementAsksForDeclaration()
{
    return std::ranges::any_of(GetEntitlements(EntitlementKind::Exchange), [](auto& right) {
        return std::atoi(right.id) == market::ExchangeUnitedStates && CString(right.remark) == "KYC";
    });
}

// The login service names the page, or else the broker's configuration does.
CString GetDeclarationAddress(ITSConfig& config)
{
    constexpr int DeclarationPage = 8802;
    auto address = GetExtraValue("Kyc_TrustLoginSign");
    auto* view = config.FindViewSetting(DeclarationPage);
    return address.IsEmpty() && view ? CString(view->text) : address;
}

// True: the user has signed it.
bool AskForDeclaration(CMgrGx2& manager, int index)
{
    auto* users = Services().GetTradeSvcAccounts()->FindByTSID(manager.GetTSID(index));
    auto address = GetDeclarationAddress(*manager.GetTSObject(index)->GetConfig());
    auto headers = users->BuildWebHeaders(users->UID(), "", "");
    if (address.IsEmpty() || headers.IsEmpty())
        return false;
    CString body(CTradeUtility::EncryptData(FormatText("UID=%s&Market=US,CN&Purpose=SUES", users->UID()), headers));
    return GetLoginDialogs().RunTrustPage(address, headers, body) == IDOK;
}

}

void OpenBrokerAddress(const CString& address)
{
    if (!address.IsEmpty())
        CQocUtil::IEBrowser(address, "", GetString(texts::UserService), "", 0);
}

void OpenBrokerPage(const CString& tsid, int viewId)
{
    if (auto* view = DealMgr()->GetConfigObject(tsid).FindViewSetting(viewId))
        OpenBrokerAddress(view->text);
}

void OpenFailedLoginPage(const CString& tsid, const CString& uid)
{
    auto* view = DealMgr()->GetConfigObject(tsid).FindViewSetting(FailedLoginPage);
    AccInfo user;
    CopyFixed(user.uid, uid);
    if (CString address; view && CUrlReplace::UrlReplace(user, view->text, address))
        OpenBrokerAddress(address);
}

void DoChangePswForGood(CMgrGx2& manager, int index, int kind, const CString& uid)
{
    int answer = GetLoginDialogs().RunChangePasswordForGood(kind);
    if (CComPtr<ITSRequest> request; answer == KeepsOldPassword) {
        auto* service = manager.GetTSObject(index);
        if (!GxPRequest_MIXQueryData(service, &request, "ePwdChangAlert"))
            return;
        if (AccInfo account; service->GetAccount(0, account))
            request->SetAccountInfo(account);
        request->Call();
    } else if (answer == IDOK && kind >= MustChangeOnSite) {
        OpenBrokerPage(manager.GetTSID(index), PasswordPage);
        manager.AskForPasswordInForce(index, uid, manager.GetPassword(index, uid));
    } else if (answer == IDOK) {
        manager.AskForNewPassword(index, uid, false);
    }
}

bool ShowLoginNotices(CMgrGx2& manager, int index)
{
    // Each is read anew: a logout meanwhile leaves nothing to tell.
    auto text = [&](const char* name) { return manager.GetTradeServiceText(index, name); };
    if (int kind = std::atoi(text("PwdAlert")))
        DoChangePswForGood(manager, index, kind, text(""));
    if (auto question = text("TwoStage"); !question.IsEmpty()) {
        auto uid = text("");
        if (ShowBox(question, MB_YESNO | MB_ICONQUESTION) != IDYES) {
            ShowBox(FormatText(GetString(TwoStageMissingText), uid), MB_ICONWARNING);
            return false;
        }
        OpenBrokerPage(manager.GetTSID(index), CertificatePage);
    }
    if (auto state = text("CAStatus"); !state.IsEmpty())
        GetLoginDialogs().ShowAnnouncement(state, CertificateStateText);
    if ((text("KYC") == "Y" || EntitlementAsksForDeclaration()) && AskForDeclaration(manager, index))
        return false; // it takes effect with the next login
    if (text("Birthday") == "Y")
        GetLoginDialogs().ShowPicture(text("Name"), GreetingSeconds);
    return true;
}
