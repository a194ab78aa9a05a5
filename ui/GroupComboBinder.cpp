/*
 * Keeps two combo boxes and two vectors in step: row i of a box is entry i of m_categories or
 * m_members. Bind has to come first, as the loading methods use the boxes unchecked.
 * LoadCategories fills the first box, SelectCategory loads the members of one category into the
 * second, and GetListID joins both choices into one id. SetListID goes the other way, from an id
 * to the two rows.
 */
#include "ui/GroupComboBinder.h"

#include "libs/qoSymbol/SymbolListMgr.h"
#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "services/StockMgr.h"

namespace {

constexpr UINT OwnListsText = 46001;
constexpr UINT HoldingsText = 46004;
// Groups of the service: markets, specials, features. The list type that holds them.
struct GroupKind {
    int kind;
    int listType;
};
constexpr GroupKind GroupKinds[] = { { 1, ListGroup }, { 3, ListSpecial }, { 201, ListCloud } };

}

CQOSymbolListMgr* CGroupComboBinder::GetLists() const
{
    auto* hub = GetStockMgr();
    return hub ? hub->GetSymbolListMgr() : nullptr;
}

void CGroupComboBinder::Bind(CXTPControlComboBox* categories, CXTPControlComboBox* members)
{
    m_categoryBox = categories;
    m_memberBox = members;
    LoadCategories();
    SelectCategory(0);
}

void CGroupComboBinder::LoadCategories()
{
    // The user's own lists come first and are entered even without a list manager, so row 0
    // exists.
    m_categories = { { ListUser, 0, {}, GetString(OwnListsText) } };
    auto* lists = GetLists();
    if (lists && lists->GetSymbolListCount(ListHolding) > 0)
        m_categories.push_back({ ListHolding, 0, {}, GetString(HoldingsText) });
    for (auto& kind : GroupKinds) {
        GroupInfo info {};
        for (int i = 0; lists && i < lists->GetGroupCount(kind.kind); ++i) {
            // Groups without a name are passed over, so positions in m_categories can differ from
            // the service's.
            if (lists->GetGroupInfo(kind.kind, nullptr, i, &info) && *info.name)
                m_categories.push_back({ kind.listType, kind.kind, info.id, info.name });
        }
    }
    m_categoryBox->ResetContent();
    for (auto& category : m_categories)
        m_categoryBox->AddString(category.name);
}

std::vector<CGroupComboBinder::Member> CGroupComboBinder::LoadMembers(const Category& category) const
{
    std::vector<Member> members;
    auto* lists = GetLists();
    if (!lists)
        return members;
    // A groupKind of 0 means lists addressed by type and position; the others need a group handle.
    if (!category.groupKind) {
        CString id, name, symbols;
        for (int i = 0; i < lists->GetSymbolListCount(category.kind); ++i) {
            if (lists->GetSymbolListInfo(i, id, name, symbols, category.kind))
                members.push_back({ id, name });
        }
        return members;
    }
    void* handle = nullptr;
    if (!lists->GetGroupHandle(category.groupKind, category.id, &handle))
        return members;
    GroupInfo info {};
    for (int i = 0; i < lists->GetGroupCount(category.groupKind, handle); ++i) {
        // The id joins both levels: group 3 of category 12 becomes 12,3, and SetListID compares
        // the part before the comma.
        if (lists->GetGroupInfo(category.groupKind, handle, i, &info) && *info.id)
            members.push_back({ category.id + "," + info.id, info.name });
    }
    // A group without parts stands as its own sole member, under its id without a comma.
    if (members.empty())
        members.push_back({ category.id, category.name });
    return members;
}

void CGroupComboBinder::SelectCategory(int index)
{
    if (index < 0 || index >= std::ssize(m_categories))
        return;
    m_categoryBox->SetCurSel(index);
    m_members = LoadMembers(m_categories[static_cast<std::size_t>(index)]);
    m_memberBox->ResetContent();
    for (auto& member : m_members)
        m_memberBox->AddString(member.name);
    m_memberBox->SetCurSel(m_members.empty() ? -1 : 0);
}

void CGroupComboBinder::SelectMember(int index)
{
    if (index >= 0 && index < std::ssize(m_members))
        m_memberBox->SetCurSel(index);
}

void CGroupComboBinder::Reload()
{
    // Read before LoadCategories empties the box and the choice with it.
    auto current = GetListID();
    LoadCategories();
    if (!SetListID(current))
        SelectCategory(0);
}

CListID CGroupComboBinder::GetListID() const
{
    int category = m_categoryBox ? m_categoryBox->GetCurSel() : -1,
        member = m_memberBox ? m_memberBox->GetCurSel() : -1;
    if (category < 0 || member < 0 || category >= std::ssize(m_categories) || member >= std::ssize(m_members))
        return {};
    return { m_categories[static_cast<std::size_t>(category)].kind, m_members[static_cast<std::size_t>(member)].id };
}

bool CGroupComboBinder::SetListID(const CListID& named)
{
    auto list = named;
    // An id that names no list is first handed to SetDefaultListID, as a copy, so that the
    // caller's stays unchanged.
    if (list.GetType() <= ListUser && list.GetID().IsEmpty() && GetLists())
        GetStockMgr()->SetDefaultListID(GetLists(), &list);
    for (int i = 0; i < std::ssize(m_categories); ++i) {
        auto& category = m_categories[static_cast<std::size_t>(i)];
        if (category.kind != list.GetType() || (category.groupKind && list.GetID().SpanExcluding(",") != category.id))
            continue;
        // A trial load: the boxes are touched only after the list is found, so on false they stay
        // as they were.
        auto members = LoadMembers(category);
        auto found = std::ranges::find(members, list.GetID(), &Member::id);
        if (found == members.end())
            continue;
        auto position = static_cast<int>(found - members.begin());
        // SelectCategory picks member 0, so the member has to be chosen after it.
        SelectCategory(i);
        SelectMember(position);
        return true;
    }
    return false;
}
