#pragma once

#include "platform/sync/waitable.h"
#include "platform/text/string.h"

#include <optional>
#include <vector>

// What the publisher signs with an installer, as its last line: "#!qo-release NAME VERSION ARGUMENTS".
struct InstallerRelease {
    CString name; // an application's id, or a component's key
    CString version;
    std::vector<CString> arguments;
};

// Null when the publisher hasn't signed it so, when it installs something else, or when a newer version is installed.
std::optional<InstallerRelease> ReadTrustedInstaller(const CString& path, const CString& name = {});

// Runs an installer that was found trusted. A handle to wait for its end; null when it can't be started.
HANDLE StartInstaller(const CString& path, std::vector<CString> arguments);

CString GetInstalledVersion(const CString& name); // empty: none
void RememberComponent(const InstallerRelease& release);
bool IsOlderVersion(const CString& version, const CString& than); // number by number: 1.9 comes before 1.10
