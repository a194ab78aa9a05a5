#include "services/accounts/TradeCertificates.h"

#include "libs/broker/caplugin.h"
#include "libs/broker/GxProxy2.h"
#include "platform/text/mbcs.h"
#include "services/accounts/TradeSvcAccount.h"
#include "services/LoginDialogs.h"
#include "services/QocMgr.h"

#include <set>

namespace {

constexpr int WarningDays = 30;
constexpr int EndsSoon = -1, Expired = -2; // what the plug-in answers
constexpr UINT EndsSoonText = 37961;
constexpr UINT ExpiredText = 37962;

}

std::vector<GXP_CAINFO> ListTradeCertificates(const CString& uid)
{
    std::vector<GXP_CAINFO> certificates;
    auto* service = GetActiveSvcAccount();
    for (int i = 0; service && i < service->GetUserCount(); ++i) {
        auto* user = service->GetUserAt(i);
        for (int k = 0; k < user->GetCAInfoCount(); ++k) {
            if (uid.IsEmpty() || uid.CompareNoCase(user->GetUID()) == 0)
                certificates.push_back(*user->GetCAInfo(k));
        }
    }
    return certificates;
}

bool IsCheckRequired(const GXP_CAINFO& certificate)
{
    return certificate.required && !certificate.plugin.IsEmpty() && !certificate.signer.IsEmpty()
        && (certificate.checkMode == 0 || certificate.checkMode == 1);
}

void NotifyCertificateExpiry(const CString& uid)
{
    std::set<CString> signers;
    for (auto& certificate : ListTradeCertificates(uid)) {
        CComPtr<ICAPlugin> plugin;
        if (!signers.insert(certificate.signer).second || !GxPGetCAObject(&plugin))
            continue;
        CAPluginCommand command { .Type = CACommandExpiry, .Value = WarningDays };
        CopyFixed(command.Text1, certificate.signer);
        if (plugin->Command(&command) && (command.Value == EndsSoon || command.Value == Expired))
            GetLoginDialogs().ShowCertificateMessage(
                certificate.type, certificate.uid, GetString(command.Value == Expired ? ExpiredText : EndsSoonText));
    }
}
