/*
 * Shows the login library's last error as a warning, or a general text when that is empty.
 */
#include "services/ServiceHost.h"

#include "libs/QOSProxy/QOSProxy.h"

void IServiceHost::ShowForceVersionPrompt()
{
    constexpr UINT VersionErrorText = 37068;
    CString text = QOSLastError();
    if (text.IsEmpty())
        text.LoadString(VersionErrorText);
    ShowAppMessage(text, nullptr, MB_OK | MB_ICONWARNING);
}
