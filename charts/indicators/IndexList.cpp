/*
 * Keeps five fixed lists of indicator ids and answers by group number which ids a list holds, what
 * they are called and where an id stands. A group number is first turned into its position in
 * TAIndexGroups, and that position picks the list, so both must keep the same order. Names and
 * default parameters come from the indicator specs.
 */
#include "charts/indicators/IndexList.h"

#include "charts/indicators/IndicatorSpec.h"
#include "util/SymbolSearch.h"

namespace {

struct IndexList {
    UINT title = 0;
    std::vector<int> ids;
};

IndexList MakeList(UINT title, std::initializer_list<std::pair<int, int>> runs)
{
    IndexList list { title };
    for (auto [first, last] : runs) {
        // Both ends of a run belong to it: { 10, 11 } adds 10 and 11.
        for (int id = first; id <= last; ++id)
            list.ids.push_back(id);
    }
    return list;
}

// An empty one outside the five.
const IndexList& GetList(int listIndex)
{
    static const IndexList lists[] = {
        MakeList(44100, { { FirstOscillator, LastOscillator } }),
        MakeList(44121, { { 2001, 2017 } }),
        MakeList(44128, { { 1, 9 }, { 12, 21 }, { 27, 30 }, { 36, 46 } }),
        MakeList(44190, { { 10, 11 }, { 22, 26 }, { 34, 35 }, { 101, 101 }, { 103, 103 }, { 105, 107 } }),
        MakeList(44191, { { 31, 33 }, { 201, 236 } }),
        {},
    };
    // The cast turns a negative index into a huge one, so it too ends at the sixth, empty list.
    return lists[std::min(static_cast<size_t>(listIndex), TAIndexGroups.size())];
}

}

int GetTAIndexGroupIndex(int group)
{
    return static_cast<int>(std::ranges::find(TAIndexGroups, group) - TAIndexGroups.begin());
}

int GetTAIndexGroupCount(int listIndex)
{
    return static_cast<int>(GetList(listIndex).ids.size());
}

int GetTAIndexGroupTitle(int group, CString& title)
{
    auto& list = GetList(GetTAIndexGroupIndex(group));
    title = list.title ? GetString(list.title) : CString();
    return static_cast<int>(list.ids.size());
}

TAIndexEntry GetTAIndexGroup(int group, int index)
{
    auto& ids = GetList(GetTAIndexGroupIndex(group)).ids;
    if (index < 0 || index >= std::ssize(ids))
        return {};
    // Each id put in a list must have a spec, since its name is read straight from there.
    return { ids[index], GetString(FindIndicatorSpec(ids[index])->name) };
}

std::vector<TAIndexEntry> GetTAIndexEntries(int group)
{
    std::vector<TAIndexEntry> entries;
    for (int index = 0; index < GetTAIndexGroupCount(GetTAIndexGroupIndex(group)); ++index)
        entries.push_back(GetTAIndexGroup(group, index));
    return entries;
}

std::optional<TAIndexPlace> FindTAIndexPlace(int id)
{
    for (int group : TAIndexGroups) {
        auto& ids = GetList(GetTAIndexGroupIndex(group)).ids;
        // The position counts entries, not ids: id 12 follows the run 1 to 9 in group 0, so its
        // index is 9.
        if (auto found = std::ranges::find(ids, id); found != ids.end())
            return TAIndexPlace { group, static_cast<int>(found - ids.begin()) };
    }
    return {};
}

std::optional<TAIndexParam> GetDefaultTAIndexParam(int id)
{
    constexpr int GivenBySettings[]
        = { IndicatorKD, IndicatorMACD, IndicatorKDJ, IndicatorVolume, IndicatorDistribution };
    auto* spec = FindIndicatorSpec(id);
    if (!spec || std::ranges::count(GivenBySettings, id) > 0)
        return {};
    // An indicator without numeric parameters still gets defaults if it picks an item from a
    // table, or if it is IndicatorControlCost, whose params then stay as GetDefaults fills them.
    if (spec->parameters.empty() && !spec->infoTable && id != IndicatorControlCost)
        return {};
    TAIndexParam defaults { spec->GetDefaults() };
    if (spec->infoTable)
        defaults.text = GetStockInfoFirstText(spec->infoTable);
    else if (id == IndicatorComparedSymbol)
        defaults.text = "TSE.TW";
    else if (id >= IndicatorFirstMA && id < IndicatorFirstMA + MovingAverageCount)
        defaults.showLines = { 1, 1, 0, 0 };
    return defaults;
}
