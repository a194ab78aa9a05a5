#pragma once

#include "platform/text/string.h"

#include <vector>

// What the user's desktop and machine offer.

// Opens an address (http, https, mailto) or a document with the user's program for it, or starts a program with
// arguments. The verb "runas" starts a program with the rights of the system's owner, whom the desktop asks first.
// False when it can't be done.
bool ShellExecute(std::string_view verb, std::string_view target, const std::vector<CString>& arguments = {},
    std::string_view folder = {});
// What a shortcut file or a link leads to; other paths, and addresses, come back as they are.
CString ResolveShortcut(std::string_view path);

struct MemoryStatus {
    int totalMB = 0;
    int availableMB = 0;
    int loadPercent = 0;
};
MemoryStatus GetMemoryStatus();

struct NetworkAdapter {
    CString name;
    CString macAddress; // "00-1A-2B-3C-4D-5E"
    CString ipAddress; // the first; empty without one
};
std::vector<NetworkAdapter> GetNetworkAdapters(); // without the loopback
