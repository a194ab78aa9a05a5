/*
 * Opens things the way the desktop would and reads facts about the machine. ShellExecute first
 * follows a shortcut, then sorts the target: addresses and plain files go to xdg-open, programs
 * are started directly, or through pkexec for "runas". Memory figures come from /proc/meminfo,
 * adapters from getifaddrs.
 */
#include "platform/sys/shell.h"

#include "platform/file/file.h"
#include "platform/sys/process.h"

#include <algorithm>
#include <arpa/inet.h>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <ifaddrs.h>
#include <netpacket/packet.h>
#include <unistd.h>

namespace {

bool IsAddress(std::string_view target)
{
    for (std::string_view scheme : { "http://", "https://", "mailto:" }) {
        if (CString(target.substr(0, scheme.size())).CompareNoCase(scheme) == 0)
            return true;
    }
    return false;
}

bool Start(std::string_view program, const std::vector<CString>& arguments, std::string_view folder = {})
{
    // Nobody waits for the program, so its handle is closed at once. The result of closing serves
    // as the answer, which relies on FALSE for the null of a failed start.
    return CloseHandle(StartProcess(program, arguments, folder));
}

std::string GetFullPath(std::string_view path)
{
    char full[PATH_MAX];
    auto native = ToNativePath(path);
    // realpath fails for what doesn't exist; the path then stays as given, and the checks in
    // ShellExecute find no file there.
    return realpath(native.c_str(), full) ? full : native;
}

long ReadKilobytes(const std::string& text, const char* name)
{
    auto at = text.find(name);
    // strtol skips the blanks after the name and stops at the unit: "MemTotal:   16000000 kB"
    // gives 16000000.
    return at == std::string::npos ? 0 : std::strtol(text.c_str() + at + std::strlen(name), nullptr, 10);
}

}

bool ShellExecute(
    std::string_view verb, std::string_view given, const std::vector<CString>& arguments, std::string_view folder)
{
    auto resolved = ResolveShortcut(given);
    std::string_view target = resolved;
    bool asOwner = CString(verb).CompareNoCase("runas") == 0;
    if (IsAddress(target))
        return !asOwner && Start("xdg-open", { target });

    // A program of that name next to ours or where programs lie
    auto path = GetFullPath(target);
    // Folders carry the execute permission too, so they have to be ruled out first.
    bool isProgram = !PathIsDirectory(path) && access(path.c_str(), X_OK) == 0;
    // A name that begins with a dash could be read as an option by pkexec.
    bool isName
        = !PathFileExists(path) && target.find_first_of("/\\:") == std::string_view::npos && !target.starts_with('-');
    // pkexec runs programs only, so "runas" fails for a document. xdg-open gets the path alone,
    // without `arguments`.
    if (!isProgram && !isName)
        return !asOwner && PathFileExists(path) && Start("xdg-open", { path });
    auto program = isProgram ? CString(path) : CString(target);
    if (!asOwner)
        return Start(program, arguments, folder);
    std::vector<CString> all { program };
    all.insert(all.end(), arguments.begin(), arguments.end());
    return Start("pkexec", all, folder);
}

CString ResolveShortcut(std::string_view path)
{
    // As a path, "http://host/name.desktop" would lie below the working directory.
    if (IsAddress(path) || GetFileExtension(path).CompareNoCase(".desktop") != 0)
        return path;
    // An unreadable shortcut counts as empty, and the path itself is returned.
    auto content = ReadWholeFile(path).value_or("");
    // The line break in front keeps "TryExec=" from passing for "Exec=". An address wins over a
    // program.
    for (std::string_view key : { "\nURL=", "\nExec=" }) {
        auto at = content.find(key);
        if (at == std::string::npos)
            continue;
        auto value = CString(std::string_view(content).substr(at + key.size())).SpanExcluding("\r\n");
        if (key == "\nURL=")
            return value.Left(7) == "file://" ? value.Mid(7) : value;
        // Only the program is kept: "app --new %U" gives "app".
        auto parts = SplitArguments(value);
        return parts.empty() ? CString(path) : parts.front();
    }
    return path;
}

MemoryStatus GetMemoryStatus()
{
    auto text = ReadWholeFile("/proc/meminfo").value_or("");
    auto total = ReadKilobytes(text, "MemTotal:");
    auto available = ReadKilobytes(text, "MemAvailable:");
    // Also keeps the percentage from dividing by zero.
    if (total == 0)
        return {};
    // From kilobytes to megabytes, and the share in use: 16000000 in total with 4000000 available
    // gives 15625, 3906 and 75.
    return { static_cast<int>(total / 1024), static_cast<int>(available / 1024),
        static_cast<int>((total - available) * 100 / total) };
}

std::vector<NetworkAdapter> GetNetworkAdapters()
{
    std::vector<NetworkAdapter> adapters;
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0)
        return adapters;
    // getifaddrs has an entry per address, so one adapter turns up several times and is merged by
    // name. The reference holds only until the next new adapter, which may move the vector's
    // contents.
    auto adapter = [&](const char* name) -> NetworkAdapter& {
        auto found = std::find_if(adapters.begin(), adapters.end(), [&](auto& known) { return known.name == name; });
        return found == adapters.end() ? adapters.emplace_back(NetworkAdapter { name, {}, {} }) : *found;
    };
    for (auto* address = first; address; address = address->ifa_next) {
        // An adapter without an address has a null ifa_addr.
        if (!address->ifa_addr || CString(address->ifa_name) == "lo")
            continue;
        if (address->ifa_addr->sa_family == AF_PACKET) {
            auto& link = *reinterpret_cast<sockaddr_ll*>(address->ifa_addr);
            auto& text = adapter(address->ifa_name).macAddress;
            // sll_addr has room for 8 bytes, while sll_halen may name a longer address.
            for (int i = 0; i < std::min<int>(link.sll_halen, 8); ++i)
                text.AppendFormat(i ? "-%02X" : "%02X", link.sll_addr[i]);
        } else if (address->ifa_addr->sa_family == AF_INET && adapter(address->ifa_name).ipAddress.IsEmpty()) {
            char text[INET_ADDRSTRLEN] = "";
            inet_ntop(AF_INET, &reinterpret_cast<sockaddr_in*>(address->ifa_addr)->sin_addr, text, sizeof text);
            adapter(address->ifa_name).ipAddress = text;
        }
    }
    freeifaddrs(first);
    return adapters;
}
