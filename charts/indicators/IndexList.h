#pragma once

#include "charts/indicators/IndexArgument.h"

#include <optional>
#include <vector>

// The five lists that offer indicators for a sub chart, and their parameters.

constexpr std::array<int, 5> TAIndexGroups = { 1000, 2000, 0, 100, 200 }; // in the order of the dialogs

struct TAIndexEntry {
    int id = 0;
    CString name;
};

struct TAIndexPlace {
    int group = 0;
    int index = 0;
    bool operator==(const TAIndexPlace&) const = default;
};

int GetTAIndexGroupIndex(int group); // its place in TAIndexGroups; 5 for an unknown one
int GetTAIndexGroupCount(int listIndex);
int GetTAIndexGroupTitle(int group, CString& title); // gives the number of entries
TAIndexEntry GetTAIndexGroup(int group, int index); // id 0 outside the list
std::vector<TAIndexEntry> GetTAIndexEntries(int group);
std::optional<TAIndexPlace> FindTAIndexPlace(int id);

struct TAIndexParam {
    IndicatorParams params {};
    CString text;
    int labelType = 0;
    std::array<int, 4> showLines {};
    bool operator==(const TAIndexParam&) const = default;
};

// None for indicators without parameters, and for those whose defaults the chart's settings give.
std::optional<TAIndexParam> GetDefaultTAIndexParam(int id);
