/*
 * Answers the frame's commands for the broker's web pages and for the trade windows. GetSettingOf
 * turns a page command into the number of a setting, which gives the address; OnPage opens it, and
 * OnUpdatePage uses the same way to enable the command. Commands for windows are posted on, to the
 * frame manager or back to the frame under another id. Answers of the broker about a page arrive
 * in OnOrderNotice.
 */
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeUtility.h"
#include "libs/program/Common.h"
#include "libs/web/QocUtil.h"
#include "platform/xml/dom.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/IFrameMgr.h"
#include "trade/frame/TradeCommands.h"
#include "trade/frame/TradeDock.h"
#include "trade/views/MenuActions.h"
#include "ui/ToolBar.h"

using namespace trade_command;

namespace {

constexpr int FirstBrokerPageSetting = 10019, PluginSetting = 6000, ServicePageSetting = 11017,
              VerificationSetting = 20004;
constexpr UINT NoOverseasAccountText = 47910;
constexpr int ShowsMessageList = 2; // of the report style

// The broker's web pages, and the trade windows that the program has once.
class CBrokerCommands : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    void OnInitialLayout() override { ShowOverseasButton(); }
    void OnMenusRebuilt() override { ShowOverseasButton(); } // also at each trade login

private:
    // Needs a CTradeDock among the features of the same frame.
    CTradeDock& Dock() const { return *FindFrameFeature<CTradeDock>(&Frame()); }

    void OnPage(UINT id);
    void OnUpdatePage(CCmdUI* command);
    void OnOverseasQuotes();
    bool HasOverseasAccount() const { return Dock().GetUsableTrade() & GX_SUPPORT_OVERSEAS; }
    void ShowOverseasButton();
    void OnTradeBook() { ShowOnce(WM_FRAMEMGR_TRADEBOOK); }
    void OnOrderFolder() { ShowOnce(WM_FRAMEMGR_ORDERFOLDER); }
    void ShowOnce(UINT message); // a window of the frame manager, for who is signed in to trade
    void OnTradeMessages() { GetFrameMgr()->GetWnd()->PostMessage(WM_FRAMEMGR_TRADEMESSAGES); }
    void OnUpdateTradeMessages(CCmdUI* command);
    void OnForwarded(UINT id);
    void OnUpdateForwarded(CCmdUI* command);
    LRESULT OnOrderNotice(WPARAM kind, LPARAM payload);

    DECLARE_MESSAGE_MAP()
};

// Broker pages are numbered in a row: the first has setting 10019, the next 10020. Three commands
// have a fixed setting. Any other id is itself the number of its setting, as with the broker
// items.
int GetSettingOf(UINT id)
{
    if (id >= FirstBrokerPage && id <= LastBrokerPage)
        return FirstBrokerPageSetting + static_cast<int>(id - FirstBrokerPage);
    return id == BrokerPlugin  ? PluginSetting
        : id == ServicePage    ? ServicePageSetting
        : id == OverseasQuotes ? VerificationSetting
                               : static_cast<int>(id);
}

// Anything but MenuQuickTrade counts as mini trade, so this is for ids of the menu range in the
// message map.
UINT GetForwardedCommand(UINT id)
{
    return id == MenuQuickTrade ? UINT { QuickTrade } : UINT { MiniTrade };
}

void OpenResearch(const CString& address)
{
    CString headers;
    auto& values = AppValues();
    // The macros have to be filled in before the text is encrypted. EncryptData gets the headers
    // as well, which go out with the body, so it has to run before the page is opened.
    auto body = CTradeUtility::EncryptData(
        values.ReplaceUrlMacros(values.FillUserMacros("Broker=[QO.BID]&User=[QO.UID]&Key=[QO.KEY]")), headers);
    CQocUtil::IEBrowser(address, headers, "", body.c_str());
}

}

// The map below uses ranges even for single commands, because ON_COMMAND_RANGE passes the id to
// the handler and ON_COMMAND doesn't. OnPage needs the id to find the setting.
REGISTER_FEATURE(CBrokerCommands)

BEGIN_MESSAGE_MAP(CBrokerCommands, CFrameFeature)
ON_COMMAND_RANGE(FirstBrokerPage, LastBrokerPage, OnPage)
ON_COMMAND_RANGE(FirstBrokerItem, LastBrokerItem, OnPage)
ON_COMMAND_RANGE(BrokerPlugin, BrokerPlugin, OnPage)
ON_COMMAND_RANGE(Research, Research, OnPage)
ON_COMMAND_RANGE(ServicePage, ServicePage, OnPage)
ON_UPDATE_COMMAND_UI_RANGE(FirstBrokerPage, LastBrokerPage, OnUpdatePage)
ON_UPDATE_COMMAND_UI_RANGE(FirstBrokerItem, LastBrokerItem, OnUpdatePage)
ON_UPDATE_COMMAND_UI(BrokerPlugin, OnUpdatePage)
ON_UPDATE_COMMAND_UI(Research, OnUpdatePage)
ON_UPDATE_COMMAND_UI(ServicePage, OnUpdatePage)
ON_COMMAND(OverseasQuotes, OnOverseasQuotes)
ON_UPDATE_COMMAND_UI(OverseasQuotes, OnUpdatePage)
ON_COMMAND(TradeBook, OnTradeBook)
ON_COMMAND(OrderFolder, OnOrderFolder)
ON_COMMAND(TradeMessages, OnTradeMessages)
ON_UPDATE_COMMAND_UI(TradeMessages, OnUpdateTradeMessages)
ON_COMMAND_RANGE(MenuQuickTrade, MenuMiniTrade, OnForwarded)
ON_UPDATE_COMMAND_UI_RANGE(MenuQuickTrade, MenuMiniTrade, OnUpdateForwarded)
ON_MESSAGE(WM_ORDER_NOTICE, OnOrderNotice)
END_MESSAGE_MAP()

void CBrokerCommands::OnPage(UINT id)
{
    // The order of the cases below matters. A plugin address that is a menu action has to be
    // caught before the case that opens any plugin address as a page. A broker item with a handler
    // gets its address with the macros still in it; an item without one falls through to the last
    // case, which fills them in.
    int setting = GetSettingOf(id);
    auto address = GetServiceAddress(setting);
    if (id == Research)
        OpenResearch(address);
    else if (id == BrokerPlugin && IsMenuAction(address))
        HandleMenuAction(ExpandAccountMacros(address)); // the broker's own
    else if (id == BrokerPlugin)
        Frame().OpenUrl(ExpandAccountMacros(address));
    else if (id >= FirstBrokerItem && id <= LastBrokerItem && !GetServiceHandler(setting).IsEmpty())
        RunMenuHandler(address, GetServiceHandler(setting), setting);
    else
        RunMenuHandler(ExpandAccountMacros(address), PlainHandler, setting);
}

void CBrokerCommands::OnUpdatePage(CCmdUI* command)
{
    // Without an address in the settings a page stays disabled, even while the trade connection is
    // up.
    command->Enable(Dock().IsConnected() && !GetServiceAddress(GetSettingOf(command->m_nID)).IsEmpty());
}

void CBrokerCommands::OnOverseasQuotes()
{
    // Asked here because OnUpdatePage enables the command without looking at the kinds of account.
    // A user who lacks an overseas account gets a message instead.
    if (HasOverseasAccount())
        RunMenuHandler(GetServiceAddress(VerificationSetting), TrustHandler, VerificationSetting);
    else
        qoShowMessage(FrameWnd(), NoOverseasAccountText, MB_ICONEXCLAMATION);
}

void CBrokerCommands::ShowOverseasButton()
{
    auto* bar = Frame().GetFrameBar(SimpleBar);
    // A frame without this bar, or a bar without the button, is passed over.
    if (auto* button = bar ? bar->GetControls()->FindControl(OverseasQuotes) : nullptr)
        button->SetVisible(HasOverseasAccount() && !GetServiceAddress(VerificationSetting).IsEmpty());
}

void CBrokerCommands::ShowOnce(UINT message)
{
    // If AskForLogin returns true, the window isn't asked for. The message is posted, so the
    // command is over before the window opens.
    if (!Dock().AskForLogin())
        GetFrameMgr()->GetWnd()->PostMessage(message);
}

void CBrokerCommands::OnUpdateTradeMessages(CCmdUI* command)
{
    // Tests the bit with the value 2, so a style of 3 enables the command and a style of 1
    // doesn't.
    command->Enable(Dock().IsConnected() && (GetLoginSetting()->GetActReportStyle() & ShowsMessageList));
}

void CBrokerCommands::OnForwarded(UINT id)
{
    // Posted as a command of its own, so the menu item does the same as the command it stands for.
    FrameWnd()->PostMessage(WM_COMMAND, GetForwardedCommand(id));
}

void CBrokerCommands::OnUpdateForwarded(CCmdUI* command)
{
    // The menu item follows the state of the command it stands for, so the two can't differ.
    command->Enable(IsCommandEnabled(*FrameWnd(), GetForwardedCommand(command->m_nID)));
}

// The broker has answered where a page of the user's is.
LRESULT CBrokerCommands::OnOrderNotice(WPARAM kind, LPARAM payload)
{
    // Notices of other kinds are left to others, and their payload isn't freed here.
    if (kind != NoticeGenApi || !payload)
        return 0;
    // From here on the result belongs to this method and is freed on return, so the sender must
    // not use it afterwards.
    std::unique_ptr<CGenAPIResult> result(reinterpret_cast<CGenAPIResult*>(payload));
    XmlDocument reply;
    // The reply is parsed just if the code is 0. After an error, or with a reply that can't be
    // read, the address stays empty.
    auto address
        = result->code == 0 && reply.LoadText(result->data) ? reply.SelectNode("//Data/*").GetText() : CString();
    // The address has to begin with one of the two schemes, so an empty one or any other text
    // opens nothing. The last argument is true for the two names compared here.
    if (address.Find("http://") == 0 || address.Find("https://") == 0)
        CQocUtil::IEBrowser(address, "", "", "", result->name == "eChangPwdTrust" || result->name == "eCACenterTrust");
    // Counts as handled even if no page was opened, since the payload has been used up.
    return 1;
}
