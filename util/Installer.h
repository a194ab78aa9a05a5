#pragma once

#include "platform/sync/waitable.h"
#include "platform/text/string.h"

#include <vector>

// Runs an installer whose signature the caller has checked. A handle to wait for its end; null when it can't be
// started.
HANDLE StartInstaller(const CString& path, std::vector<CString> arguments);
