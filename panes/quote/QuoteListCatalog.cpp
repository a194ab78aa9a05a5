/*
 * Sorts symbol lists into categories and answers which lists a category holds, what it is called
 * and whether a pane may take an offered list. Ids of the form "group,list" tie this together: the
 * functions that list a category write them, and QuoteCategory::Of takes the group back out.
 * Nothing is kept between calls; names and lists are read from the manager that the caller passes
 * in.
 */
#include "panes/quote/QuoteListCatalog.h"

#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "pages/settings/ListHelpers.h"
#include "services/StockList.h"
#include "services/StockMgr.h"

namespace {

// A type without a kind of its own is looked up as ListGroup, so GetCategoryName can still ask for
// its group's name.
int GetGroupKind(int listType)
{
    auto kind = GetGroupKindOfList(listType);
    return kind < 0 ? GetGroupKindOfList(ListGroup) : kind;
}

// `group` goes before each id.
std::vector<QuoteListChoice> GetStoredLists(const CQOSymbolListMgr& lists, int type, const CString& group = {})
{
    std::vector<QuoteListChoice> choices;
    QOSymbolListInfo info;
    for (int i = 0; i < lists.GetQOSymbolListCount(type); ++i) {
        if (lists.GetQOSymbolListInfo(i, &info, type))
            choices.push_back({ { type, group + info.id }, info.name });
    }
    return choices;
}

std::vector<QuoteListChoice> GetGroupLists(const CQOSymbolListMgr& lists, const QuoteCategory& category)
{
    std::vector<QuoteListChoice> choices;
    auto kind = GetGroupKind(category.type);
    void* handle = nullptr;
    if (!lists.GetGroupHandle(kind, category.group, &handle))
        return choices;
    GroupInfo info;
    for (int i = 0; i < lists.GetGroupCount(kind, handle); ++i) {
        // Group "12" and list "5" give the id "12,5". An entry whose info cannot be read is left
        // out.
        if (lists.GetGroupInfo(kind, handle, i, &info))
            choices.push_back({ { category.type, category.group + "," + info.id }, info.name });
    }
    return choices;
}

}

// The id "12,5" has the group "12". A cloud id without a comma names just the list, so its group
// stays empty rather than taking the list's name.
QuoteCategory QuoteCategory::Of(const CListID& list)
{
    auto lacksGroup = list.GetType() == ListCloud && list.GetID().Find(',') < 0; // as the list chooser gives it
    return { list.GetType(), lacksGroup ? CString() : list.GetID().SpanExcluding(",") };
}

bool QuoteCategory::Holds(const CListID& list) const
{
    if (type != list.GetType())
        return false;
    auto other = Of(list).group;
    // With the group missing on either side, two cloud lists count as the same category.
    return IsWholeType() || group.CompareNoCase(other) == 0
        || (type == ListCloud && (group.IsEmpty() || other.IsEmpty()));
}

std::optional<CString> GetCategoryName(const CQOSymbolListMgr& lists, const QuoteCategory& category)
{
    if (category.IsWholeType()) {
        if (lists.GetQOSymbolListCount(category.type) == 0)
            return {};
        return GetString(category.type == ListUser ? texts::OwnLists : texts::Holdings);
    }
    CString name;
    if (!lists.GetGroupName(GetGroupKind(category.type), category.group, name))
        return {};
    return name;
}

std::vector<QuoteListChoice> GetListsOfCategory(const CQOSymbolListMgr& lists, const QuoteCategory& category)
{
    if (category.IsWholeType())
        return GetStoredLists(lists, category.type);
    // The category's group goes back into the ids, so that Of finds it again in the list that is
    // chosen.
    if (category.type == ListCloud && lists.GetQOSymbolListCount(ListCloud) > 0)
        return GetStoredLists(lists, ListCloud, category.group.IsEmpty() ? CString() : category.group + ",");
    return GetGroupKindOfList(category.type) < 0 ? std::vector<QuoteListChoice>() : GetGroupLists(lists, category);
}

// An explicit list is taken even if it equals the current one. A cloud list is compared by id
// alone, whatever the lock; a locked group takes other types only from the current list's
// category.
bool IsListChange(const CListID& current, const CListID& offered, bool isGroupLocked)
{
    if (offered.GetType() == ListCloud)
        return offered.GetID() != current.GetID();
    if (offered.GetType() == ListExplicit)
        return true;
    return isGroupLocked ? QuoteCategory::Of(current).Holds(offered) : !(offered == current);
}
