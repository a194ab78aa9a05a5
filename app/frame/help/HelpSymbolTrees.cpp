/*
 * Supplies two trees of symbol lists with their nodes and sends what the user picks to the frame.
 * The shared base builds the roots and the lists below them; one tree goes on to the symbols of a
 * list, the other ends at the lists. A node carries its level in value and its list type and id in
 * list, and the next level is read from these alone. Nothing is cached, so each opening asks the
 * list manager again, and without that manager the trees are empty. The notify methods change
 * nothing and only tell whether the tree is out of date.
 */
#include "app/frame/help/HelpSymbolTrees.h"

#include "libs/login/QOSProxy.h"
#include "libs/market/Fields.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"

namespace {

constexpr int LoggedInState = 2;

// Those below a group, or without one the top level.
std::vector<GroupInfo> ReadGroups(const CQOSymbolListMgr& lists, int listType, const CString& parent = {})
{
    int kind = GetGroupKindOfList(listType);
    void* handle = nullptr;
    // An empty parent leaves the handle null, which stands for the top level. A parent that can't
    // be found must end here, or the top level would appear below it.
    if (!parent.IsEmpty() && !lists.GetGroupHandle(kind, parent, &handle))
        return {};
    std::vector<GroupInfo> groups(static_cast<std::size_t>(lists.GetGroupCount(kind, handle)));
    for (int index = 0; auto& group : groups)
        lists.GetGroupInfo(kind, handle, index++, &group);
    return groups;
}

std::vector<CString> ReadSymbols(CQOSymbolListMgr& lists, const CListID& list)
{
    std::vector<CString> symbols;
    // Groups are read into the vector by id. ListSpecial needs no such path, as the tree that
    // opens lists into symbols shows no rankings.
    if (list.GetType() == ListGroup) {
        lists.ReadGroupSymbols(GetGroupKindOfList(ListGroup), list.GetID(), symbols);
        return symbols;
    }
    CQOSymbolList* stored = nullptr;
    // Both the result and the pointer must be good; otherwise the still empty vector is returned.
    return lists.GetSymbolList(list.GetID(), stored, list.GetType()) && stored ? stored->GetSymbols() : symbols;
}

}

std::vector<HelpNode> CWVHelpTreeDataStockUserImpl::GetRoots() const
{
    auto* lists = GetSymbolLists();
    if (!lists)
        return {};
    std::vector<HelpNode> nodes;
    // The nodes of both loops leave value at 0, which is RootLevel; GetChildren relies on that.
    // These two have no id, since their type alone finds their lists.
    for (auto [type, text] : { std::pair(ListUser, texts::OwnLists), std::pair(ListHolding, texts::Holdings) }) {
        if (lists->GetQOSymbolListCount(type) > 0)
            nodes.push_back({ .text = GetString(text), .isFolder = true, .list = { type, {} } });
    }
    // A group without subgroups would open into nothing and is left out.
    for (int type : { ListGroup, ListSpecial }) {
        for (auto& group : ReadGroups(*lists, type)) {
            if (group.hasSub && (type == ListGroup || ShowsRankings()))
                nodes.push_back({ .text = group.name, .isFolder = true, .list = { type, group.id } });
        }
    }
    return nodes;
}

std::vector<HelpNode> CWVHelpTreeDataStockUserImpl::GetLists(const HelpNode& root, bool areFolders)
{
    auto* lists = GetSymbolLists();
    if (!lists)
        return {};
    std::vector<HelpNode> nodes;
    int type = root.list.GetType();
    auto add = [&](const CString& name, const CString& id) {
        nodes.push_back({ .text = name, .isFolder = areFolders, .value = ListLevel, .list = { type, id } });
    };
    if (type == ListUser || type == ListHolding) {
        QOSymbolListInfo info {};
        // No count is asked for: the loop ends when the manager has no list at that index.
        for (int index = 0; lists->GetQOSymbolListInfo(index, &info, type); ++index)
            add(info.name, info.id);
        return nodes;
    }
    // The id holds the whole path: group 7 below root 12 becomes "12,7", which ReadSymbols later
    // hands on as it is.
    for (auto& group : ReadGroups(*lists, type, root.list.GetID()))
        add(group.name, root.list.GetID() + "," + group.id);
    return nodes;
}

bool CWVHelpTreeDataStockUserImpl::OnQuoteNotify(const DataNotify& notify) const
{
    auto* change = notify.AsGroupChange();
    // A notification without a group kind gives an empty optional, which equals no kind and so
    // leaves the tree alone.
    auto kind = change ? std::optional<int>(change->kind) : notify.GetGroupKind();
    return kind == GetGroupKindOfList(ListGroup) || (kind == GetGroupKindOfList(ListSpecial) && ShowsRankings());
}

bool CWVHelpTreeDataStockUserImpl::OnLoginNotify(int kind, const void* payload) const
{
    // The payload is read as a QosCommand for this kind only; a command without one counts as no
    // change.
    if (kind != QOS_Command || !payload)
        return kind == QOS_TradeService || kind == QOS_Holding;
    auto& command = *static_cast<const QosCommand*>(payload);
    return command.command == QOSC_SymbolLists || command.command == QOSC_UserLists
        || (command.command == QOSC_State && std::atoi(command.text) == LoggedInState);
}

// ---- Symbols ------------------------------------------------------------------------------------------------------

std::vector<HelpNode> CWVHelpTreeDataStockUserList::GetChildren(const HelpNode& folder) const
{
    // Without a list manager this branch is taken too, and GetLists then returns nothing.
    if (folder.value == RootLevel || !GetSymbolLists())
        return GetLists(folder, true);
    std::vector<HelpNode> nodes;
    for (auto& symbol : ReadSymbols(*GetSymbolLists(), folder.list)) {
        CString name;
        GetSymbolHub()->LookUpSymbolGetString(market::FieldName, symbol, name);
        // A name "Bank" with symbol "5" reads "Bank(5)". The folder's list goes along for the
        // context menu.
        nodes.push_back({ .text = name + "(" + symbol + ")", .id = symbol, .value = SymbolLevel, .list = folder.list });
    }
    return nodes;
}

void CWVHelpTreeDataStockUserList::OnSelChanged(const HelpNode& node, CWnd& frame)
{
    // The message carries a bare pointer into the node, so it must be sent, not posted.
    if (node.value == SymbolLevel)
        frame.SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>(static_cast<const char*>(node.id)));
}

void CWVHelpTreeDataStockUserList::OnRightClick(const HelpNode& node, CWnd& frame)
{
    auto* owner = GetMainFrameOf(&frame);
    // Without an owner the menu is null as well, so the one check below covers both.
    auto menu = node.value == SymbolLevel && owner ? owner->BuildSymbolMenu(node.id) : nullptr;
    if (!menu)
        return;
    // Set before the menu opens, so that symbol and list are in place when a command is chosen.
    owner->SetMenuSymbol(CListID::Join(node.id, node.list.ToString()));
    CPoint cursor;
    GetCursorPos(&cursor);
    CXTPCommandBars::TrackPopupMenu(menu.get(), TPM_RIGHTBUTTON, cursor.x, cursor.y, &frame);
}

// ---- Lists --------------------------------------------------------------------------------------------------------

void CWVHelpTreeDataStockUserGroup::OnSelChanged(const HelpNode& node, CWnd& frame)
{
    if (node.value == ListLevel)
        frame.SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&node.list));
}
