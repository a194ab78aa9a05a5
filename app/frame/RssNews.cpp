#include "libs/login/QOSProxy.h"
#include "modules/qoRSS/RssNewsMgr.h"
#include "platform/file/ini.h"
#include "platform/file/path.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "shell/AppValues.h"
#include "shell/FrameMgrFeature.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

// Brings the news module to the services.
class CRssNews : public CFrameMgrFeature, public IRssHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    std::shared_ptr<CRssNewsMgr> CreateRssNewsMgr() override { return std::make_shared<CRssNewsMgr>(); }
    void ConnectNews(bool isOn) override;
};

}

REGISTER_FEATURE(CRssNews)

void CRssNews::ConnectNews(bool isOn)
{
    auto* news = Services().GetQocMgr() ? Services().GetQocMgr()->GetRssNewsMgr() : nullptr;
    if (!news)
        return;
    if (!isOn)
        return news->Finit();
    auto* setting = GetLoginSetting();
    RwSInfo servers;
    if (!QOSGetRwSInfo(&servers))
        return;
    news->Init({ .applicationId = GetApplicationId(),
        .language = AppValues().Identity().language,
        .programFolder = GetProgramFolder(),
        .user = setting->UserIDFull(),
        .cookie = setting->RwKey(),
        .server = GetSiteSetting("NewsServer", servers.db),
        .userFolder = GetSettingsFolder() });
}
