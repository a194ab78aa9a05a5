/*
 * Confines the calling thread and its future children for good: writing, changing folders,
 * executing and TCP connecting are refused unless a rule allows them, while reading stays free.
 * The handled rights are declared first, then the exceptions are added, and the last call enforces
 * both.
 */
#include "tools/shake/Jail.h"

#include <cstdint>
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

// The kernel's interface (landlock), which older headers know in part.
struct Rules {
    std::uint64_t files;
    std::uint64_t network;
};
struct [[gnu::packed]] FolderRule {
    std::uint64_t allowed;
    std::int32_t folder;
};
struct PortRule {
    std::uint64_t allowed;
    std::uint64_t port;
};
constexpr int CreateRules = 444, AddRule = 445, Restrict = 446;
constexpr int FolderRuleType = 1, PortRuleType = 2;
constexpr int FirstVersionWithNetwork = 4;
constexpr std::uint64_t Execute = 1, WriteFile = 1 << 1;
constexpr std::uint64_t ChangeFolders = 0x7ff << 4; // remove, make, rename, truncate
constexpr std::uint64_t Connect = 1 << 1;

void Allow(int rules, const std::string& folder, std::uint64_t access)
{
    // A path that cannot be opened gets no rule and so stays forbidden.
    FolderRule rule { access, open(folder.c_str(), O_PATH | O_CLOEXEC) };
    if (rule.folder >= 0)
        syscall(AddRule, rules, FolderRuleType, &rule, 0);
    close(rule.folder);
}

}

bool StayInside(const std::vector<std::string>& folders, const std::string& programs, int port)
{
    // Flag 1 asks for the interface version; an error gives -1, which fails here too.
    if (syscall(CreateRules, nullptr, 0, 1) < FirstVersionWithNetwork)
        return false;
    Rules handled { Execute | WriteFile | ChangeFolders, Connect };
    int rules = static_cast<int>(syscall(CreateRules, &handled, sizeof handled, 0));
    for (auto& folder : folders)
        Allow(rules, folder, WriteFile | ChangeFolders);
    // Not a folder, so the kernel would reject folder rights here.
    Allow(rules, "/dev/null", WriteFile);
    for (auto& folder : { std::string("/usr/lib"), std::string("/lib64"), programs })
        Allow(rules, folder, Execute);
    PortRule rule { Connect, static_cast<std::uint64_t>(port) };
    syscall(AddRule, rules, PortRuleType, &rule, 0);
    // An unprivileged process must renounce new privileges before the kernel lets it restrict
    // itself.
    bool isInside = prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && syscall(Restrict, rules, 0) == 0;
    close(rules);
    return isInside;
}
