/*
 * Keeps which lights a pane has and which of them it shows, and loads and saves both as
 * attributes. BarID gives the order, while Select just marks some of its codes; Normalize brings
 * both lists back to known codes with at least one in each.
 */
#include "panes/bar/BarModeData.h"

#include "libs/files/AttrSet.h"
#include "panes/bar/LightCatalog.h"

#include <algorithm>

IMPLEMENT_DYNCREATE(CBarModeData, CModeData)

void CBarModeData::Normalize()
{
    CModeData::Normalize();
    std::erase_if(BarID, [](int code) { return !FindLight(code); });
    if (BarID.empty())
        BarID = { DefaultLight };
    // Comes after BarID is settled, since a code dropped there must leave Select too.
    std::erase_if(Select, [this](int code) { return !std::ranges::count(BarID, code); });
    if (Select.empty())
        Select = { BarID.front() };
}

int CBarModeData::Load(IAttrSet* set, int)
try {
    CAttrSetHelper attributes(set);
    LoadFont(attributes);
    attributes.GetAttr("ShowTitle", ShowTitle);
    attributes.GetAttr("BarID", BarID);
    attributes.GetAttr("Select", Select);
    LoadUserOptions(attributes);
    return 1;
} catch (const CAttrSetException&) {
    // What was read before the failure stays in the members.
    return 0;
}

int CBarModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    SaveFont(attributes);
    attributes.SetAttr("ShowTitle", ShowTitle);
    attributes.SetAttr("BarID", BarID);
    attributes.SetAttr("Select", Select);
    SaveUserOptions(attributes);
    return 1;
}

std::vector<int> CBarModeData::GetShownLights() const
{
    std::vector<int> shown;
    // Walks through BarID, so 3, 5, 7 with 7 and 3 selected gives 3, 7.
    std::ranges::copy_if(
        BarID, std::back_inserter(shown), [this](int code) { return std::ranges::count(Select, code) > 0; });
    return shown;
}

void CBarModeData::ToggleLight(int code)
{
    if (auto found = std::ranges::find(Select, code); found == Select.end())
        Select.push_back(code);
    else if (Select.size() > 1)
        Select.erase(found);
}
