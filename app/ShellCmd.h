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
struct CShellCmdData {
    int kind = 0; // 1 is run; 2 is a file of ours that isn't opened this way
    ShellAction action {};
    CString text;
};

// The arguments, each followed by a comma.
std::optional<CShellCmdData> ParseShellCmd(const CString& arguments);

// What a main frame does for a command. False: it couldn't, or there is nothing to do.
class CShellCmdAction {
public:
    static bool Dispatch(const CShellCmdData& command, CMainFrame* frame);

private:
    static bool OpenBasicInfoPage(const CString& symbol, CMainFrame& frame);
    static bool OpenIndustryPage(const CString& symbol, CMainFrame& frame);
};

// Waits for the next login; a newer one takes its place.
void SetPendingShellCmd(const CShellCmdData& command);
const CShellCmdData* GetPendingShellCmd(); // null: none
void ClearPendingShellCmd();
// One that opens a page goes on waiting while a dialog, a menu or a preview works on the page that is shown.
void RunPendingShellCmd(CMainFrame& frame);
