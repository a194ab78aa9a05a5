#include "services/accounts/LoginNotices.h"

#include "libs/qoTrade/DealMgr.h"
#include "libs/qoUtil/QocUtil.h"
#include "services/LoginDialogs.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"

namespace {

constexpr UINT UserServiceText = 37093;
constexpr UINT CertificateStateText = 38235;
constexpr int KeepsOldPassword = 8; // the dialog's button
constexpr int GreetingSeconds = 5;

int Ask(const CString& text, UINT style)
{
    auto* host = GetServiceHost();
    return host ? host->ShowAppMessage(text, nullptr, style) : IDNO;
}

}

void OpenBrokerAddress(const CString& address)
{
    if (!address.IsEmpty())
        CQocUtil::IEBrowser(address, "", GetString(UserServiceText), "", 0);
}

void OpenBrokerPage(const CString& tsid, int viewId)
{
    auto* config = DealMgr()->GetConfigObject(tsid);
    if (auto* view = config ? config->FindViewSetting(viewId) : nullptr)
        OpenBrokerAddress(view->text);
}

void DoChangePswForGood(CMgrGx2& manager, int index, int kind, const CString& uid)
{
    constexpr int LastKindOfProgram = 2;
    CString password;
    int answer = GetLoginDialogs().RunChangePasswordForGood(kind, uid, password);
    if (CComPtr<ITSRequest> request; answer == KeepsOldPassword) {
        if (GxPRequest_MIXQueryData(manager.GetTSObject(index), &request, "ePwdChangAlert"))
            request->Call();
    } else if (answer == IDOK && kind > LastKindOfProgram) {
        OpenBrokerPage(manager.GetTSID(index), PasswordPage);
    } else if (answer == IDOK && !password.IsEmpty() && !manager.ChangePwd(index, password, nullptr, 0, uid)) {
        Ask(manager.GetLastErrorMsg(), MB_ICONWARNING);
    }
}

bool ShowLoginNotices(CMgrGx2& manager, int index)
{
    // Each is read anew: a logout meanwhile leaves nothing to tell.
    auto text = [&](const char* name) { return manager.GetTradeServiceText(index, name); };
    if (int kind = std::atoi(text("PwdAlert")))
        DoChangePswForGood(manager, index, kind, text(""));
    if (auto question = text("TwoStage"); !question.IsEmpty()) {
        if (Ask(question, MB_YESNO | MB_ICONQUESTION) != IDYES)
            return false;
        OpenBrokerPage(manager.GetTSID(index), CertificatePage);
    }
    if (auto state = text("CAStatus"); !state.IsEmpty())
        GetLoginDialogs().ShowAnnouncement(state, CertificateStateText);
    if (text("Birthday") == "Y")
        GetLoginDialogs().ShowPicture(text("Name"), GreetingSeconds);
    return true;
}
