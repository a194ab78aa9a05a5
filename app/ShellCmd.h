#pragma once

#include "platform/text/string.h"

#include <optional>

class CMainFrame;

enum class ShellAction {
    OpenPackage = 1,
    OpenPage = 2,
    ImportSymbolList = 3,
    OpenTrend = 9,
    OpenChart = 10,
    OpenBasicInfo = 11,
    OpenIndustry = 12,
};

// What a command line asks a main frame to show: a file or a symbol.
struct ShellCmd {
    int kind = 0; // 1 is run; 2 is a file of ours that isn't opened this way
    ShellAction action {};
    CString text;
};

// The arguments, each followed by a comma.
std::optional<ShellCmd> ParseShellCmd(const CString& arguments);
bool RunShellCmd(const ShellCmd& command, CMainFrame* frame);

// Waits for the next login; a newer one takes its place.
void SetPendingShellCmd(const ShellCmd& command);
const ShellCmd* GetPendingShellCmd(); // null: none
void ClearPendingShellCmd();
// One that opens a page goes on waiting while a dialog, a menu or a preview works on the page that is shown.
void RunPendingShellCmd(CMainFrame& frame);
