/*
 * Reads, checks and writes the settings of a fill-report pane as attributes. Load and Save use the
 * same attribute names and have to stay in step, while Normalize brings values outside the known
 * ranges back to usable ones.
 */
#include "trade/customers/MatchReportModeData.h"

#include "libs/files/AttrSet.h"

IMPLEMENT_DYNCREATE(CMatchReportModeData, CModeData)

void CMatchReportModeData::Normalize()
{
    constexpr int Fast = 1, Medium = 2, Slow = 3;
    CModeData::Normalize();
    // Any value other than Ticker, such as 5, becomes Table.
    if (ShowType != Ticker)
        ShowType = Table;
    // A speed outside 1 to 3 becomes the medium one: 0 and 4 both give 2.
    if (Speed < Fast || Speed > Slow)
        Speed = Medium;
}

int CMatchReportModeData::Load(IAttrSet* set, int)
try {
    // A newly built object supplies the defaults, so they are stated only once, at the members.
    const CMatchReportModeData standard;
    CAttrSetHelper attributes(set);
    LoadFont(attributes);
    attributes.GetOptionalAttr("ShowType", ShowType, standard.ShowType);
    attributes.GetOptionalAttr("ShowTitle", ShowTitle, standard.ShowTitle);
    LoadAccounts(attributes);
    attributes.GetOptionalAttr("Speed", Speed, standard.Speed);
    std::vector<int> types;
    attributes.GetOptionalAttr("DisType", types, types);
    SetDisTypes(types);
    return 1;
} catch (const CAttrSetException&) {
    return 0;
}

int CMatchReportModeData::Save(IAttrSet* set, int)
{
    CAttrSetHelper attributes(set);
    SaveFont(attributes);
    attributes.SetAttr("ShowType", ShowType);
    attributes.SetAttr("ShowTitle", ShowTitle);
    SaveAccounts(attributes);
    attributes.SetAttr("Speed", Speed);
    attributes.SetAttr("DisType", m_types);
    return 1;
}
