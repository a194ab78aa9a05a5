#pragma once

#include "app/CmdParser.h"

#include <optional>

// Commands of installers and deployment tools, which change settings and files without a window. Null: there was none,
// the program starts. Else the exit code: 0, or 1 when a command could not be done; the terminal says why.
std::optional<int> RunInstallerCommands(CCmdParser& parameters);

// "/SetMultiQos a,b,c?d:2", as the settings that it writes.
std::vector<std::pair<CString, CString>> ParseServerList(const CString& value);
