/*
 * Hands quote notifications to the DDE and RTD servers and loads the quote interface library on
 * demand. The DDE and RTD managers start their server only once the base class has initialised,
 * and stop it before the base class ends. NotifyDataLibraries passes a notification to DDE, alerts
 * and RTD in turn.
 */
#include "services/SmallMgrs.h"

#include "libs/login/QOSProxy.h"
#include "libs/quotes/RwProxy.h"
#include "libs/spreadsheet/DdeServer.h"
#include "libs/spreadsheet/RtdServer.h"
#include "libs/text/Texts.h"
#include "platform/file/ini.h"
#include "platform/file/path.h"
#include "services/LoginItems.h"
#include "services/MgrAlert.h"
#include "services/QocMgr.h"
#include "util/ProgramLog.h"

#include <dlfcn.h>

int CMgrDde::InitPos(CWnd* parent)
{
    return CMgrObj::InitPos(parent) && qoDDEStart(GetString(texts::SheetApplication));
}

int CMgrDde::TermPre()
{
    qoDDEStop();
    return CMgrObj::TermPre();
}

void CMgrDde::OnDataNotify(const DataNotify& notify)
{
    if (notify.IsQuote())
        qoDDENotify(notify);
}

int CMgrRTD::InitPre(int* go)
{
    return CMgrObj::InitPre(go)
        && WVRTDInit(GetProgramFolder(), "", GetString(texts::SheetServer), GetString(texts::ProgramTitle));
}

int CMgrRTD::TermPos()
{
    WVRTDFini();
    return CMgrObj::TermPos();
}

void CMgrRTD::OnDataNotify(const DataNotify& notify)
{
    if (notify.IsQuote())
        WVRTDDataChange(notify);
}

bool CMgrRwQuote::IsEnabled() const
{
    auto settings = FindInstalledFile("qo.ini");
    // QuoteAPI=0 overrules everything else. Next, a QuoteAPIEnable other than -1 decides, and only
    // without one does the RTAPI value count.
    if (GetPrivateProfileInt("RT", "QuoteAPI", 1, settings) == 0)
        return false;
    auto forced = static_cast<int>(GetPrivateProfileInt("RT", "QuoteAPIEnable", -1, settings));
    if (forced != -1)
        return forced != 0;
    return GetExtraValue("RTAPI") == "Y";
}

int CMgrRwQuote::Connect(int on, int)
{
    // Having nothing to do counts as success. Switching off doesn't unload the library; TermPre
    // does.
    if (!on || m_library || !IsEnabled())
        return 1;
    m_library = ::dlopen(ToNativePath(FindInstalledFile("libQuoteAPI.so")).c_str(), RTLD_NOW | RTLD_LOCAL);
    // The flag is set at the first failure, so repeated attempts log one warning.
    if (!m_library && !std::exchange(m_isMissingLogged, true))
        WriteProgramLog(LogWarning, "The quote interface is enabled, but its library is missing.");
    return m_library != nullptr;
}

int CMgrRwQuote::TermPre()
{
    if (auto* library = std::exchange(m_library, nullptr))
        ::dlclose(library);
    return CMgrObj::TermPre();
}

void NotifyDataLibraries(const DataNotify& notify)
{
    auto* owner = Services().GetQocMgr();
    owner->Dde()->OnDataNotify(notify);
    owner->Alert()->OnDataNotify(notify);
    owner->Rtd()->OnDataNotify(notify);
}
