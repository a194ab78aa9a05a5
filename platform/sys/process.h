#pragma once

#include "platform/sync/waitable.h"
#include "platform/text/string.h"

#include <vector>

// Other programs. Arguments go to them as they are; no command shell reads them.

// A handle to wait for the program's end; null when it can't be started. A name without a folder is looked for where
// programs lie. `secrets` ("NAME=value") join its environment, which other users can't read as they can the arguments.
HANDLE StartProcess(std::string_view program, const std::vector<CString>& arguments, std::string_view folder = {},
    const std::vector<CString>& secrets = {});
// 259 while it runs; 128 plus the signal that ended it.
BOOL GetExitCodeProcess(HANDLE process, DWORD* exitCode);
BOOL TerminateProcess(HANDLE process);
DWORD GetProcessId(HANDLE process);

constexpr DWORD IDLE_PRIORITY_CLASS = 0x40;
constexpr DWORD BELOW_NORMAL_PRIORITY_CLASS = 0x4000;
constexpr DWORD NORMAL_PRIORITY_CLASS = 0x20;
constexpr DWORD ABOVE_NORMAL_PRIORITY_CLASS = 0x8000;
constexpr DWORD HIGH_PRIORITY_CLASS = 0x80;
// Null for this program. FALSE when the user may not: only the system's owner can go above the normal.
BOOL SetPriorityClass(HANDLE process, DWORD priorityClass);

// The parts of parameters that are kept as one text, where quotes hold blanks together.
std::vector<CString> SplitArguments(std::string_view text);
