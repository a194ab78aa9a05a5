/*
 * Builds the trade service's menus in the menu bar when the trade workspace is entered, removes
 * them when it is left, and runs what the user picks. The parsed items are kept in one flat list,
 * and an item's command is the first menu command plus its place there; this link has to hold from
 * AddItem to OnItem and OnUpdateItem. An item opens a view, posts a command to the frame or runs a
 * handler class.
 */
#include "libs/orders/DealMgr.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "shell/FrameCommands.h"
#include "trade/frame/TradeCommands.h"
#include "trade/frame/TradeDock.h"
#include "trade/frame/TradeMenuItems.h"
#include "trade/frame/TradeWorkspace.h"
#include "trade/views/MenuActions.h"

using namespace trade_command;

namespace {

constexpr auto CommandParameter = "CMD";
constexpr UINT BrokerButtonText = 10052;

// The menus of the trade service. They take the place of the menus of pages while the trade workspace is shown.
class CTradeMenus : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    void OnMenuBarCreated(CXTPControls& menus) override;
    void OnWorkspaceChanged(int before, int now) override;

private:
    CTradeWorkspace& Workspace() const { return *FindFrameFeature<CTradeWorkspace>(&Frame()); }
    void BuildMenuBarItems(CXTPControls& menus);
    void AddItem(CXTPControls& controls, const TradeMenuItem& item, int position = -1);
    const TradeMenuItem* FindItem(UINT id) const;

    void OnItem(UINT id);
    void OnUpdateItem(CCmdUI* command);
    void OnBrokerButton();

    std::vector<TradeMenuItem> m_items; // by their commands

    DECLARE_MESSAGE_MAP()
};

bool IsMenuOfPages(UINT id)
{
    return (id >= FirstTopMenu && id <= LastTopMenu) || id == PagesMenu || id == GeneralMenu;
}

// The class configured for the service wins if the program has it; otherwise the one named in the
// menu is taken, which callers still have to check.
CString GetHandlerOf(const TradeMenuItem& item)
{
    auto configured = GetServiceHandler(item.footer);
    return CRuntimeClass::FromName(configured) ? configured : item.handlerClass;
}

}

REGISTER_FEATURE(CTradeMenus)

BEGIN_MESSAGE_MAP(CTradeMenus, CFrameFeature)
ON_COMMAND_RANGE(FirstMenuItem, LastMenuItem, OnItem)
ON_UPDATE_COMMAND_UI_RANGE(FirstMenuItem, LastMenuItem, OnUpdateItem)
ON_COMMAND(TradeMenuButton, OnBrokerButton)
END_MESSAGE_MAP()

void CTradeMenus::OnMenuBarCreated(CXTPControls& menus)
{
    if (Frame().GetCurrentWorkspace() == TradeWorkspace)
        BuildMenuBarItems(menus);
}

void CTradeMenus::OnWorkspaceChanged(int before, int now)
{
    if (before == TradeWorkspace || now == TradeWorkspace)
        BuildMenuBarItems(*Frame().GetBars().GetMenuBar()->GetControls());
}

void CTradeMenus::BuildMenuBarItems(CXTPControls& menus)
{
    bool isTrading = Frame().GetCurrentWorkspace() == TradeWorkspace;
    // Goes through a copy, because removing a control changes the collection.
    for (auto* control : std::vector(menus.begin(), menus.end())) {
        // Other reasons for hiding are kept, so a menu hidden for one of them doesn't reappear
        // when the workspace is left.
        auto others = control->GetHideFlags() & ~xtpHideByProgram;
        if (control->GetID() >= FirstMenuItem && control->GetID() <= TradeMenuButton)
            menus.Remove(control);
        else if (IsMenuOfPages(control->GetID()))
            control->SetHideFlags(isTrading ? others | xtpHideByProgram : others);
    }
    // Cleared after the old controls are gone, as their commands are places in this list.
    m_items.clear();
    auto* dock = FindFrameFeature<CTradeDock>(&Frame());
    if (!isTrading || !dock->GetAppProp())
        return;
    int count = menus.GetCount();
    // The difference is the number of menus added so far, so they stand in order before the
    // existing ones: at 0, 1, 2. One that AddItem leaves out causes no gap.
    for (auto& item : ParseTradeMenu(CLayoutBuilder::GetMenuXML(dock->GetUsableTrade(), dock->GetActiveServiceId())))
        AddItem(menus, item, menus.GetCount() - count);
    if (auto caption = GetString(BrokerButtonText); !caption.IsEmpty())
        menus.Add(xtpControlButton, TradeMenuButton, menus.GetCount() - count, caption)->SetStyle(xtpButtonCaption);
}

// A page that this program or this user doesn't have gets no item, and a pop-up without items isn't there.
void CTradeMenus::AddItem(CXTPControls& controls, const TradeMenuItem& item, int position)
{
    // Pop-ups use up a command as well. The range 9780 to 9979 holds 200 items; what comes after
    // them is left out.
    auto id = FirstMenuItem + static_cast<UINT>(m_items.size());
    bool isPopup = !item.children.empty();
    if (id > LastMenuItem
        || (!isPopup && item.OpensView() && !Workspace().HasPage(item.groupId - FirstGroupId, item.page)))
        return;
    m_items.push_back(item);
    auto* control = controls.Add(isPopup ? xtpControlPopup : xtpControlButton, id, position, item.text);
    control->SetDescription(item.text);
    control->SetBeginGroup(item.beginsGroup);
    if (auto* popup = dynamic_cast<CXTPControlPopup*>(control)) {
        for (auto& child : item.children)
            AddItem(*popup->GetPopupBar()->GetControls(), child);
        // The entry in m_items stays, since erasing it would shift the commands of later items.
        if (popup->GetPopupBar()->GetControls()->GetCount() == 0)
            controls.Remove(control);
    }
}

const TradeMenuItem* CTradeMenus::FindItem(UINT id) const
{
    // Below the first command the unsigned difference wraps to a huge number, so one comparison
    // covers both ends.
    return id - FirstMenuItem < m_items.size() ? &m_items[id - FirstMenuItem] : nullptr;
}

void CTradeMenus::OnItem(UINT id)
{
    if (!FindItem(id))
        return;
    // A copy, because running the item may change the workspace, and that clears the list.
    auto item = *FindItem(id);
    if (item.OpensView())
        Workspace().SelectGroupView(item.groupId - FirstGroupId, item.page, item.parameter);
    else if (item.parameter == CommandParameter)
        FrameWnd()->PostMessage(WM_COMMAND, static_cast<WPARAM>(item.footer));
    else if (auto address = GetServiceAddress(item.footer); CRuntimeClass::FromName(GetHandlerOf(item)))
        RunMenuHandler(address.IsEmpty() ? item.parameter : address, GetHandlerOf(item), item.footer);
}

void CTradeMenus::OnUpdateItem(CCmdUI* command)
{
    auto* item = FindItem(command->m_nID);
    // AddItem has already checked the page of an item that opens a view, so it is enabled; a
    // command without an item is disabled.
    if (!item || item->OpensView())
        command->Enable(item != nullptr);
    else if (item->parameter == CommandParameter)
        command->Enable(IsCommandEnabled(*FrameWnd(), static_cast<UINT>(item->footer)));
    else
        command->Enable(CanRunMenuAction("Action://[" + GetHandlerOf(*item) + "]"));
}

void CTradeMenus::OnBrokerButton()
{
    RunMenuHandler(DealMgr()->GetConfigObject().homePage, PlainHandler, 0);
}
