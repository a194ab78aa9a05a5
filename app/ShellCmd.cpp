#include "app/ShellCmd.h"

#include "app/frame/MainFrame.h"
#include "app/frame/transfer/TransferFeature.h"
#include "libs/market/Fields.h"
#include "pages/View.h"
#include "pages/XmlConfig.h"
#include "platform/file/path.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/win/modal.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IFrameMgr.h"

#include <vector>

namespace {

struct Entry {
    const char* word;
    int kind;
    ShellAction action;
};

constexpr Entry Keywords[] = {
    { "tick", 1, ShellAction::OpenTrend },
    { "k", 1, ShellAction::OpenChart },
    { "baseinfo", 1, ShellAction::OpenBasicInfo },
    { "industry", 1, ShellAction::OpenIndustry },
};
// Longer ones first.
constexpr Entry Suffixes[] = {
    { ".btreport", 2, {} },
    { ".qoox", 1, ShellAction::OpenPackage },
    { ".dsrx", 2, {} },
    { ".dstx", 2, {} },
    { ".qoo", 1, ShellAction::OpenPackage },
    { ".qop", 1, ShellAction::OpenPage },
    { ".dsl", 1, ShellAction::ImportSymbolList },
    { ".xsb", 2, {} },
    { ".dsr", 2, {} },
    { ".dst", 2, {} },
};

constexpr int BasicInfoAddress = 4;
constexpr int IndustryAddress = 10;

std::optional<CShellCmdData> pending;

bool IsPageInUse(CMainFrame& frame)
{
    auto* view = frame.GetActiveDocView();
    return !GetModalWindows().empty() || menu_tracker::IsAnyOpen() || (view && view->IsPrintPreview());
}

}

bool CShellCmdAction::OpenBasicInfoPage(const CString& symbol, CMainFrame& frame)
{
    CString area;
    auto address = GetConfigUrl(BasicInfoAddress);
    if (address.IsEmpty() || !GetSymbolHub() || !GetSymbolHub()->LookUpSymbolGetString(market::FieldArea, symbol, area))
        return false;
    address.Replace("&c=%s", "");
    address.Replace("&amp;c=%s", "");
    return frame.OpenUrl(AppValues().ReplaceUrlMacros(FillAddress(address, { area, symbol })));
}

bool CShellCmdAction::OpenIndustryPage(const CString& symbol, CMainFrame& frame)
{
    auto address = FillConfigUrl(IndustryAddress, { symbol });
    return !address.IsEmpty() && frame.OpenUrl(address);
}

std::optional<CShellCmdData> ParseShellCmd(const CString& arguments)
{
    std::vector<CString> items;
    int at = 0;
    if (auto file = CString(arguments).TrimRight(","); PathFileExists(file))
        items = { file }; // its name may have a comma itself
    else
        for (auto item = arguments.Tokenize(",", at); at != -1; item = arguments.Tokenize(",", at))
            items.push_back(item);
    if (items.empty())
        return {};
    if (items.size() >= 3) {
        for (auto& [word, kind, action] : Keywords) {
            if (items[1].CompareNoCase(word) == 0)
                return CShellCmdData { kind, action, items[2] };
        }
    }
    for (auto& [suffix, kind, action] : Suffixes) {
        if (items[0].Right(static_cast<int>(std::string_view(suffix).size())).CompareNoCase(suffix) == 0)
            return CShellCmdData { kind, action, items[0] };
    }
    return {};
}

bool CShellCmdAction::Dispatch(const CShellCmdData& command, CMainFrame* frame)
{
    constexpr int TrendPage = 1, ChartPage = 0;
    if (!frame || command.text.IsEmpty() || command.kind != 1)
        return false;
    switch (command.action) {
    case ShellAction::OpenPackage:
        return frame->GetFeatures().Find<CTransferFeature>()->ImportPackageFile(command.text);
    case ShellAction::OpenPage:
        if (frame->GetWorkspaceKind(frame->GetCurrentWorkspace()) == WorkReports)
            frame->SwitchWorkspace(0);
        return frame->OpenUrl(command.text);
    case ShellAction::ImportSymbolList:
        return frame->GetFeatures().Find<CTransferFeature>()->ImportSymbolListFile(command.text);
    case ShellAction::OpenTrend:
        return frame->OpenSymbolChartPage(command.text, TrendPage), true;
    case ShellAction::OpenChart:
        return frame->OpenSymbolChartPage(command.text, ChartPage), true;
    case ShellAction::OpenBasicInfo:
        return OpenBasicInfoPage(command.text, *frame);
    case ShellAction::OpenIndustry:
        return OpenIndustryPage(command.text, *frame);
    }
    return false;
}

void SetPendingShellCmd(const CShellCmdData& command)
{
    pending = command;
}
const CShellCmdData* GetPendingShellCmd()
{
    return pending ? &*pending : nullptr;
}
void ClearPendingShellCmd()
{
    pending.reset();
}

void RunPendingShellCmd(CMainFrame& frame)
{
    if (!pending)
        return;
    if (pending->action != ShellAction::OpenPackage && IsPageInUse(frame))
        return;
    if (frame.IsWindowEnabled())
        BringWindowToFront(&frame);
    CShellCmdAction::Dispatch(*std::exchange(pending, {}), &frame);
}
