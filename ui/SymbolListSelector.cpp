/*
 * Fills two combo boxes, the first with groups of symbol lists and the second with the lists of
 * the chosen group, and translates between that choice and a CListID. LoadGroups builds the offer
 * for a mode, ShowGroups keeps it in m_groups, and ShowLists fills the second box from there. Rows
 * of the boxes are used as indexes into m_groups and its lists, so both boxes have to be refilled
 * whenever m_groups changes. Reload works with the mode that was given last.
 */
#include "ui/SymbolListSelector.h"

#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/PaneKinds.h"

namespace {

// The two tables together name the modes that get any groups; for other modes LoadGroups returns
// an empty vector.
constexpr int ModesWithRankings[] = { ModeTick, ModeQuote, ModeKChart };
constexpr int ModesWithoutRankings[] = { ModeMonitor, ModeSignal, ModeNews, ModeMultiChart, ModePerformance };

}

SymbolListSelector::SymbolListSelector(CXTPControlComboBox& groupCombo, CXTPControlComboBox& listCombo)
    : m_groupCombo(groupCombo)
    , m_listCombo(listCombo)
{
}

std::vector<SymbolListSelector::Group> SymbolListSelector::LoadGroups(int mode)
{
    std::vector<Group> groups;
    auto* lists = GetSymbolLists();
    bool hasRankings = std::ranges::count(ModesWithRankings, mode) > 0;
    if (!lists || !(hasRankings || std::ranges::count(ModesWithoutRankings, mode) > 0))
        return groups;
    for (auto [type, name] : { std::pair(ListUser, texts::OwnLists), { ListHolding, texts::Holdings } }) {
        auto& group = groups.emplace_back(Group { type, GetString(name) });
        QOSymbolListInfo info;
        for (int i = 0; lists->GetQOSymbolListInfo(i, &info, type); ++i)
            group.lists.push_back({ info.id, info.name });
    }
    for (int type : { ListGroup, ListSpecial, ListCloud }) {
        int kind = GetGroupKindOfList(type);
        GroupInfo top, sub;
        // The test on ListSpecial doesn't depend on i: without rankings the loop ends before it
        // asks for a first group.
        for (int i = 0; (hasRankings || type != ListSpecial) && lists->GetGroupInfo(kind, nullptr, i, &top); ++i) {
            auto& group = groups.emplace_back(Group { type, top.name });
            void* handle = nullptr;
            QOSymbolListInfo own; // those that the broker keeps come in place of the service's
            for (int j = 0; type == ListCloud && lists->GetQOSymbolListInfo(j, &own, type); ++j)
                group.lists.push_back({ FormatText("%s,%s", top.id, own.id), own.name });
            // The handle stays null when the broker's lists were found, so the loop below adds
            // nothing to them. Ids join both levels: top "A" and sub "12" give "A,12".
            if (group.lists.empty())
                lists->GetGroupHandle(kind, top.id, &handle);
            for (int j = 0; handle && lists->GetGroupInfo(kind, handle, j, &sub); ++j)
                group.lists.push_back({ FormatText("%s,%s", top.id, sub.id), sub.name });
        }
    }
    // The user's own group stays even without lists; other empty groups would only lead to an
    // empty second box.
    std::erase_if(groups, [](auto& group) { return group.lists.empty() && group.listType != ListUser; });
    return groups;
}

void SymbolListSelector::FillGroupCombo(int mode)
{
    m_fillMode = mode;
    ShowGroups(LoadGroups(mode));
}

void SymbolListSelector::ShowGroups(std::vector<Group> groups)
{
    m_groups = std::move(groups);
    m_groupCombo.ResetContent();
    for (auto& group : m_groups)
        m_groupCombo.AddString(group.name);
    ShowLists(-1);
}

void SymbolListSelector::ShowLists(int group)
{
    // Takes -1 for no group or a valid index of m_groups; there is no range check here.
    m_shownGroup = group;
    m_groupCombo.SetCurSel(group);
    m_listCombo.ResetContent();
    if (group >= 0) {
        for (auto& list : m_groups[group].lists)
            m_listCombo.AddString(list.name);
    }
    m_listCombo.SetCurSel(m_listCombo.GetCount() > 0 ? 0 : -1);
}

void SymbolListSelector::Reload()
{
    auto groups = LoadGroups(m_fillMode);
    if (groups == m_groups)
        return;
    // The flag matters because GetSelectedListID returns a default CListID when nothing is chosen,
    // and Select could turn that into a real list.
    auto chosen = m_shownGroup >= 0 ? std::optional(GetSelectedListID()) : std::nullopt;
    ShowGroups(std::move(groups));
    if (chosen)
        Select(*chosen);
}

bool SymbolListSelector::SelectGroup(int index)
{
    if (index < 0 || index >= std::ssize(m_groups))
        return false;
    // Choosing the shown group again must not throw the user back to its first list.
    if (index != m_shownGroup)
        ShowLists(index);
    return true;
}

bool SymbolListSelector::SelectList(int index)
{
    if (index < 0 || index >= m_listCombo.GetCount())
        return false;
    m_listCombo.SetCurSel(index);
    return true;
}

CListID SymbolListSelector::GetSelectedListID() const
{
    int index = m_listCombo.GetCurSel();
    if (m_shownGroup < 0 || index < 0)
        return {};
    auto& group = m_groups[m_shownGroup];
    return { group.listType, group.lists[index].id };
}

void SymbolListSelector::SelectByListID(int mode, const CListID* list)
{
    m_fillMode = mode;
    // Equal groups leave the boxes as they are, and only the selection moves.
    if (auto groups = LoadGroups(mode); groups != m_groups)
        ShowGroups(std::move(groups));
    list ? Select(*list) : ShowLists(-1);
}

void SymbolListSelector::Select(const CListID& named)
{
    // ListAll has no group of its own here, so its id is looked for among the user's lists.
    auto wanted = named.GetType() == ListAll ? CListID(ListUser, named.GetID()) : named;
    if (wanted.GetType() <= ListUser && wanted.GetID().IsEmpty() && GetSymbolLists())
        GetSymbolHub()->SetDefaultListID(GetSymbolLists(), &wanted);
    // Several groups can share a type, so the search goes on until type and list id both match.
    // Ids are compared without regard to case.
    for (int index = 0; auto& group : m_groups) {
        auto found
            = std::ranges::find_if(group.lists, [&](auto& list) { return list.id.CompareNoCase(wanted.GetID()) == 0; });
        if (group.listType == wanted.GetType() && found != group.lists.end()) {
            // The group comes first: SelectGroup may refill the second box and choose row 0, which
            // would undo SelectList.
            SelectGroup(index);
            SelectList(static_cast<int>(found - group.lists.begin()));
            return;
        }
        ++index;
    }
    ShowLists(-1);
}
