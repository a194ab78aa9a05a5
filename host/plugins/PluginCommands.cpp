/*
 * Turns addresses and menu commands into the opening of add-on windows. An address is cut down to
 * its query, the query is looked up in a small table, and the registry of CPluginHost loads the
 * library and shows the window. The quick-trade menu command takes a longer way through the host,
 * which checks the number of windows before it comes back to RunPluginCommand.
 */
#include "host/plugins/PluginCommands.h"

#include "host/plugins/PluginHost.h"
#include "libs/orders/DealMgr.h"
#include "libs/program/Common.h"
#include "shell/FrameCommands.h"
#include "trade/frame/TradeCommands.h"
#include "util/DialogParts.h"
#include "web/AnnounceDlg.h"

namespace {

constexpr const char* CommandMark = "command://";
constexpr const char* StoreCommand = "sz_StrategyStore";

struct AddOn {
    const char* key;
    const char* library;
    bool hasManyWindows;
};
// With false the window that is open is shown again, with true each command opens a further one.
constexpr AddOn AddOns[] = { { "SAGELOT", SmartOrderPlugin, false }, { "QUICKTRADE", QuickTradePlugin, true } };

}

REGISTER_FEATURE(CPluginCommands)

BEGIN_MESSAGE_MAP(CPluginCommands, CFrameFeature)
ON_COMMAND(QuickTrade, OnQuickTrade)
ON_COMMAND(trade_command::MenuSmartOrders, OnSmartOrders)
END_MESSAGE_MAP()

bool CPluginCommands::TakesAddress(const CString& address) const
{
    int at = address.Find(CommandMark);
    return at >= 0 && address.Find('?') > at && address.Find(StoreCommand) < 0;
}

bool CPluginCommands::OpenAddress(const CString& address, int)
{
    return RunPluginCommand(address.Mid(address.Find('?')));
}

bool CPluginCommands::RunPluginCommand(CString query)
{
    if (query.IsEmpty())
        return false;
    query.TrimLeft('?');
    auto* host = FindFrameMgrFeature<CPluginHost>();
    auto* addOn = std::ranges::find_if(AddOns, [&](auto& known) { return query == known.key; });
    // The libraries are compared as pointers, which works because the table holds SmartOrderPlugin
    // itself, an inline variable with one value for the whole program. A failed quick-trade
    // library shows no notice.
    if (host && addOn != std::end(AddOns) && !host->Registry().Activate(addOn->library, addOn->hasManyWindows)
        && addOn->library == SmartOrderPlugin)
        ShowPluginInstallNotice();
    return true;
}

void CPluginCommands::ShowPluginInstallNotice()
{
    constexpr int Notice = 10022, Width = 400, Height = 100;
    auto notice = DealMgr()->GetConfigObject().GetHtmlTextMessage(Notice, "SagelotIntall");
    if (!notice)
        return;
    CAnnounceDlg dialog(FrameWnd(), Width, Height);
    dialog.SetCaption(GetString(ProgramTitleText));
    dialog.SetButtonMode(CAnnounceDlg::OneButton);
    // The text of the notice goes before its address, which is used when there is no text.
    if (!notice->html.IsEmpty())
        dialog.SetHtmlText(notice->html);
    else if (!notice->url.IsEmpty())
        dialog.SetUrl(notice->url);
    Frame().RunModal(dialog);
}

void CPluginCommands::OnQuickTrade()
{
    if (auto* host = FindFrameMgrFeature<CPluginHost>())
        host->OpenQuickTrade();
}
