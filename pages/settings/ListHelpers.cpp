/*
 * Completes and names lists with the help of the list manager, stores user lists that came with a
 * page, and tells which notifications touch a type of list. SetListIDFromKey starts a fresh
 * CListID and has LoadListIDSymbols complete it, which gets a missing name from
 * GetListDisplayName. Without a list manager, names and symbols stay as they are and nothing is
 * stored.
 */
#include "pages/settings/ListHelpers.h"

#include "libs/login/QOSProxy.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "services/StockList.h"
#include "services/StockMgr.h"

void SetListIDFromKey(CListID* list, int type, const CString& id)
{
    if (!list)
        return;
    *list = CListID(type, id);
    LoadListIDSymbols(*list);
}

void LoadListIDSymbols(CListID& list)
{
    auto* lists = GetSymbolLists();
    if (!lists)
        return;
    auto name = list.GetName();
    if (name.IsEmpty())
        GetListDisplayName(list.GetType(), list.GetID(), name);
    CString symbols;
    // Only a user list gets its symbols here; for the other types an empty string replaces what
    // the list had.
    if (list.GetType() == ListUser)
        lists->GetSymoblIDList(list.GetID(), symbols);
    list.SetNameAndList(name, symbols);
}

int SaveUserSymbolList(CListID& list)
{
    std::vector lists { list };
    return SaveUserSymbolLists(lists);
}

int SaveUserSymbolLists(std::vector<CListID>& added)
{
    auto* lists = GetSymbolLists();
    if (!lists)
        return 0;
    // A dialog that has changed some keeps all of them at its OK, and takes its own back when it is cancelled.
    bool isBeingEdited = CSingleDBChecker::RefCount() > 0 && lists->HasUnsavedLists();
    bool isNew = false;
    for (auto& list : added) {
        // The order matters: AddUserSymbolList comes last because it adds the list, so the tests
        // before it must all have passed. A list that fails is skipped and the others go on.
        if (list.GetName() != list.GetID() || list.GetSymbols().IsEmpty() || lists->CheckSymbolListExist(list.GetName())
            || lists->IsFormerName(list.GetName()) || !GetSymbolHub()->AddUserSymbolList(&list))
            continue;
        isNew = true;
        if (isBeingEdited)
            lists->SaveWithChanges(list.GetName());
    }
    // Nothing is written when no list was added. During an edit the result is 1 without a write.
    return isNew && (isBeingEdited || lists->SaveSymbolList());
}

BOOL GetListDisplayName(int type, const CString& id, CString& name)
{
    auto* lists = GetSymbolLists();
    if (!lists)
        return FALSE;
    if (type == ListCloud && lists->GetQOSymbolListName(GetCloudListName(id), name, ListCloud))
        return TRUE;
    if (auto groupKind = GetGroupKindOfList(type); groupKind >= 0)
        return lists->GetGroupName(groupKind, id, name);
    if ((type == ListUser || type == ListHolding)
        && lists->GetQOSymbolListName(lists->GetShownList({ type, id }).GetID(), name, type))
        return TRUE;
    if (type == ListHolding) // they come with the trade login
        return name.LoadString(texts::Holdings);
    return lists->GetQOSymbolListName({}, name, ListUser);
}

CString GetCloudListName(const CString& id)
{
    // Without a comma Find gives -1, so Mid starts at 0 and returns the whole id. For "a,b" it
    // finds 1 and returns "b".
    return id.Mid(id.Find(',') + 1);
}

bool ChangesLists(int listType, WPARAM kind, LPARAM payload)
{
    // What the payload points to depends on the kind, so the kind is tested before each cast.
    auto isClientNews = kind == QOS_TradeService && payload && reinterpret_cast<const QosTSState*>(payload)->on;
    if (kind == QOS_Holding || isClientNews)
        return listType == ListHolding;
    int command = kind == QOS_Command && payload ? reinterpret_cast<const QosCommand*>(payload)->command : 0;
    return command == QOSC_SymbolLists || command == QOSC_UserLists || command == QOSC_CloudLists;
}
