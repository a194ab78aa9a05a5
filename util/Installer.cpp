#include "util/Installer.h"

#include "libs/files/RegConfig.h"
#include "libs/web/QocUtil.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/file/registry.h"
#include "platform/sec/trust.h"
#include "platform/sys/process.h"
#include "util/ProgramLog.h"
#include "util/Services.h"

#include <sys/stat.h>

namespace {

constexpr std::string_view ReleaseMark = "#!qo-release ";
constexpr const char* VersionName = "DisplayVersion";

CString GetComponentSection(const CString& name)
{
    return "Components\\" + name;
}

std::vector<long> ReadVersion(const char* text)
{
    std::vector<long> numbers;
    for (char* end = nullptr; *text; text = *end ? end + 1 : end)
        numbers.push_back(std::strtol(text, &end, 10));
    while (!numbers.empty() && numbers.back() == 0)
        numbers.pop_back();
    return numbers;
}

CString ReadLastLine(const CString& path)
{
    CString content = ReadWholeFile(path).value_or("");
    content.TrimRight();
    return content.Mid(content.ReverseFind('\n') + 1);
}

}

std::optional<InstallerRelease> ReadTrustedInstaller(const CString& path, const CString& name)
{
    auto refuse = [&](const char* reason) {
        WriteProgramLog(LogError, "%s isn't installed: %s", path, reason);
        return std::nullopt;
    };
    if (!IsSignedByPublisher(path))
        return refuse("it isn't signed with the key of Publisher.pem");
    auto line = ReadLastLine(path);
    auto words = std::string_view(line).starts_with(ReleaseMark)
        ? SplitArguments(line.Mid(static_cast<int>(ReleaseMark.size())))
        : std::vector<CString>();
    if (words.size() < 2 || (!name.IsEmpty() && words[0] != name))
        return refuse("its last line names no release, or another program's");
    if (IsOlderVersion(words[1], GetInstalledVersion(words[0])))
        return refuse("a newer version is installed");
    return InstallerRelease { words[0], words[1], { words.begin() + 2, words.end() } };
}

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

CString GetInstalledVersion(const CString& name)
{
    auto& names = GetProductNames();
    for (auto& product : { names.product, name }) { // a program of this product, or one with a product of its own
        CRegKey key;
        if (key.Open(HKEY_CURRENT_USER, "Software\\" + names.company + "\\" + product + "\\AppList\\" + name))
            return key.GetString("Version");
    }
    auto* store = Services().GetRegConfig();
    return store ? store->Load(GetComponentSection(name), VersionName, "") : CString();
}

void RememberComponent(const InstallerRelease& release)
{
    if (auto* store = Services().GetRegConfig())
        store->Save(GetComponentSection(release.name), VersionName, release.version);
}

bool IsOlderVersion(const CString& version, const CString& than)
{
    return ReadVersion(version) < ReadVersion(than);
}
