/*
 * Finds the groups that a symbol belongs to and puts them in the order fixed for its exchange.
 * FindSymbolGroups collects the flat records for the symbol, Gather nests them into groups with
 * subgroups, and ArrangeSymbolGroups deals the subgroups out to the places of the exchange's
 * table. A group can be split over several places, so one code may occur more than once in the
 * result.
 */
#include "panes/tick/SymbolGroups.h"

#include "libs/market/DataSets.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "services/StockMgr.h"

using enum market::ExchangeId;

namespace {

struct Place {
    const char* group;
    const char* subGroup = nullptr; // null: all that have no place of their own
};

std::vector<Place> GetPlaces(int exchange)
{
    // The order of a table is the order of the result. A place without a subgroup must stand
    // before those of the same group that name one, since the fallback in ArrangeSymbolGroups
    // takes the first place with the group's code.
    switch (exchange) {
    case ExchangeTaiwan:
    case ExchangeEmerging:
        return { { "G04510" }, { "G04510", "G14510064" }, { "G04510", "G14510067" }, { "G04010" }, { "G00020" },
            { "G00030" }, { "G00040" }, { "G04510", "G14510065" }, { "G04210" }, { "G04410" }, { "G05010" } };
    case ExchangeHongKong:
        return { { "G04010" }, { "G03020" }, { "G04210" }, { "G04410" }, { "G05012" } };
    case ExchangeShanghai:
    case ExchangeShenzhen:
        return { { "G04010" }, { "G02030" }, { "G04210" }, { "G04410" }, { "G05011" } };
    case 10:
        return { { "G01420" }, { "G04010" } };
    case ExchangeJapan:
        return { { "G01320" }, { "G04010" } };
    case ExchangeUnitedStates:
        return { { "G01520" }, { "G04010" } };
    default:
        return {};
    }
}

void SortSubGroups(SymbolGroup& group)
{
    constexpr std::string_view Leading[]
        = { "G14510063", "G14010050", "G14010070", "G14010060", "G14010020", "G14010045" };
    std::ranges::sort(group.subGroups, {}, [&](auto& sub) {
        auto code = CString(sub.code).MakeUpper().Std();
        // Sorts by position in Leading, then by code. G14010070 gets 2; codes not listed there all
        // get 6, so they follow the listed ones in order of their codes.
        return std::pair(std::ranges::find(Leading, code) - std::begin(Leading), code);
    });
}

std::vector<SymbolGroup> Gather(std::span<const GroupInfo> records)
{
    std::vector<SymbolGroup> groups;
    std::size_t current = 0;
    for (auto& record : records) {
        // A record with a kind opens a group, and those without one belong to the group opened
        // last. A repeated heading returns to its existing group; members before the first heading
        // are dropped.
        if (record.kind) {
            current = static_cast<std::size_t>(
                std::ranges::find(groups, CString(record.id), &SymbolGroup::code) - groups.begin());
            if (current == groups.size())
                groups.push_back({ record.id });
        } else if (current < groups.size()) {
            groups[current].subGroups.push_back({ record.id, record.name });
        }
    }
    return groups;
}

}

std::vector<SymbolGroup> ArrangeSymbolGroups(int exchange, std::span<const GroupInfo> records)
{
    auto found = Gather(records);
    auto places = GetPlaces(exchange);
    auto placeOf = [&](const SymbolGroup& group, const CString& subGroup) {
        auto own = std::ranges::find_if(places, [&](auto& place) {
            return group.code == place.group && place.subGroup && !subGroup.CompareNoCase(place.subGroup);
        });
        // A place that names the subgroup wins over the general one. With neither, the end is
        // returned and the subgroup is left out.
        return own != places.end()
            ? own
            : std::ranges::find_if(places, [&](auto& place) { return group.code == place.group; });
    };

    // An exchange without a table keeps the groups as they were found; the loop below then places
    // nothing.
    auto groups = places.empty() ? found : std::vector<SymbolGroup>(places.size());
    for (auto& group : found) {
        for (auto& sub : group.subGroups) {
            if (auto place = placeOf(group, sub.code); place != places.end()) {
                auto& target = groups[place - places.begin()];
                target.code = group.code;
                target.subGroups.push_back(sub);
            }
        }
    }
    // Removes places that got nothing, as well as headings without members.
    std::erase_if(groups, [](auto& group) { return group.subGroups.empty(); });
    std::ranges::for_each(groups, SortSubGroups);
    return groups;
}

std::vector<SymbolGroup> FindSymbolGroups(const CStockKey& key)
{
    CString id, exchange;
    key.GetID(id);
    CStringArray* row = nullptr;
    if (GetSymbolHub() && GetSymbolHub()->LookUpSymbolGetString(market::FieldExchange, id, exchange))
        CStockKey::GetInfoStringArray(market::InfoGroupQualifiers, exchange, &row);
    // If the hub, the exchange or the row can't be had, or the row is too short, the qualifier is
    // empty and the search still runs.
    auto qualifier = [&](int column) { return row && column < row->GetSize() ? (*row)[column] : CString(); };
    return ArrangeSymbolGroups(key.GetExchID(), RwFindSymbolGroup(id, qualifier(2), qualifier(3)));
}
