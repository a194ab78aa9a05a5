#include "util/Installer.h"

#include "libs/web/QocUtil.h"
#include "platform/file/path.h"
#include "platform/sys/process.h"

#include <sys/stat.h>

HANDLE StartInstaller(const CString& path, std::vector<CString> arguments)
{
    CString file = ToNativePath(path);
    if (CQocUtil::IsInstallExe(path)) {
        arguments.insert(arguments.begin(), file);
        return StartProcess("sh", arguments);
    }
    chmod(file, S_IRWXU);
    return StartProcess(file, arguments);
}
