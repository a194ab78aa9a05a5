/*
 * Lets the user pick and order the categories of symbol lists for a quote pane. Show builds the
 * list of categories on offer, then translates the stored ids, types and ticks into positions in
 * it; Write translates the positions back. Both rely on m_offered, so Show must have run before
 * Write.
 */
#include "panes/quote/settings/QuoteCategoryGroup.h"

#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "panes/quote/QuoteModeData.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"

namespace {

constexpr const char* FeatureOfGroups = "@QNV01@";

// Each with its name. The holdings come with the trade login; who has chosen them keeps them until then.
std::vector<CListID> GetOfferedCategories(const std::vector<UINT>& chosenTypes)
{
    std::vector<CListID> offered;
    auto* lists = GetSymbolLists();
    // Without the symbol lists nothing is offered, not even the user's own.
    if (!lists)
        return offered;
    auto offer = [&](int type, const CString& id, const CString& name) {
        offered.emplace_back(type, id).SetNameAndList(name, {});
    };

    offer(ListUser, {}, GetString(texts::OwnLists));
    if (lists->GetQOSymbolListCount(ListHolding) > 0 || std::ranges::count(chosenTypes, UINT { ListHolding }) > 0)
        offer(ListHolding, {}, GetString(texts::Holdings));
    for (auto type : { ListGroup, ListSpecial, ListFeatureGroup, ListCloud }) {
        if (type == ListFeatureGroup && AppValues().GetFeatures(true).Find(FeatureOfGroups) < 0)
            continue;
        auto kind = GetGroupKindOfList(type);
        GroupInfo group;
        // The index runs until GetGroupInfo reports no further group. One whose handle cannot be
        // had, or whose count is 0, is left out without ending the loop.
        for (int index = 0; lists->GetGroupInfo(kind, nullptr, index, &group); ++index) {
            void* handle = nullptr;
            if (lists->GetGroupHandle(kind, group.id, &handle) && lists->GetGroupCount(kind, handle) > 0)
                offer(type, group.id, group.name);
        }
    }
    return offered;
}

}

CQuoteCategoryGroup::CQuoteCategoryGroup(CModePropertyPage& page)
    : CChosenListGroup(page, { .offered = 1225, .chosen = 1226, .add = 1103, .remove = 1104, .up = 1101, .down = 1102 })
{
}

void CQuoteCategoryGroup::Show(CModeData& settings)
{
    auto& quote = dynamic_cast<CQuoteModeData&>(settings);
    auto& ids = quote.GetGroupIDs();
    auto& types = quote.GetGroupTypes();
    m_offered = GetOfferedCategories(types);

    std::vector<Choice> choices;
    // Ids and types are parallel, and the shorter one sets the limit: 3 ids with 2 types yield 2
    // choices at most.
    for (UINT index = 0; index < std::min(ids.size(), types.size()); ++index) {
        auto found = std::ranges::find(m_offered, CListID(static_cast<int>(types[index]), ids[index]));
        if (found != m_offered.end()) {
            // Ticks refer to positions in the stored arrays, not in m_offered, hence index and not
            // found.
            choices.push_back({ static_cast<std::size_t>(found - m_offered.begin()),
                std::ranges::count(quote.GetSelectedGroups(), index) > 0 });
        }
    }
    std::vector<CString> names;
    for (auto& category : m_offered)
        names.push_back(category.GetName());
    SetItems(std::move(names), choices);
}

void CQuoteCategoryGroup::Write(CModeData& settings)
{
    std::vector<CString> ids;
    std::vector<UINT> types, ticked;
    for (auto [item, isTicked] : GetChoices()) {
        // Must precede the push, as the size is then this item's own position: with the first and
        // third of three ticked, ticked becomes 0, 2.
        if (isTicked)
            ticked.push_back(static_cast<UINT>(ids.size()));
        ids.push_back(m_offered[item].GetID());
        types.push_back(static_cast<UINT>(m_offered[item].GetType()));
    }
    auto& quote = dynamic_cast<CQuoteModeData&>(settings);
    quote.SetGroupIDs(ids);
    quote.SetGroupTypes(types);
    quote.SetSelectedGroups(ticked);
}
