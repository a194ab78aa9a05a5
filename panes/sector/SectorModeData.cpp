/*
 * Loads and saves the settings of a sector pane as named attributes. Both directions walk the same
 * two field lists with a visitor that reads or writes, so a field added to a list is handled both
 * ways. The remaining fields are named separately in Load and Save and have to be kept in step by
 * hand. After loading, also after a failed one, the values are brought into range, because the
 * other code uses them without checking.
 */
#include "panes/sector/SectorModeData.h"

#include "pages/settings/StoredValues.h"

IMPLEMENT_DYNCREATE(CSectorModeData, CModeData)
IMPLEMENT_DYNCREATE(CSectorModeData_Unused, CSectorModeData)

// Written only when they differ from their defaults.
template <class Visitor> void CSectorModeData::ForEachRareField(Visitor visit)
{
    // The text is the attribute's name in stored pages. Renaming it would make the values saved so
    // far unreadable, while the member itself may be renamed freely.
    visit("ShowTitle", &Values::ShowTitle);
    visit("ShowTable", &Values::ShowTable);
    visit("ShowChart", &Values::ShowChart);
    visit("Layout", &Values::Layout);
    visit("ShowTab", &Values::ShowTab);
    visit("Type", &Values::Type);
    visit("SortType", &Values::SortType);
    visit("ShowHeader", &Values::ShowHeader);
    visit("ShowUpDownSymbol", &Values::ShowUpDownSymbol);
    visit("ShowSuttle", &Values::ShowSuttle);
    visit("ShowIdxInfo", &Values::ShowIdxInfo);
    visit("ShowScrollbar", &Values::ShowScrollbar);
    visit("ChartRotate", &Values::ChartRotate);
    visit("ChartCycleTime", &Values::ChartCycleTime);
    visit("ShowScatter", &Values::ShowScatter);
    visit("CSTabType", &Values::CSTabType);
    visit("FITabType", &Values::FITabType);
    visit("NationalIndex", &Values::NationalIndex);
    visit("Dynamic", &Values::Dynamic);
    visit("SortColumn", &Values::SortColumn);
}

template <class Visitor> void CSectorModeData::ForEachList(Visitor visit)
{
    // Save writes these lists each time, without comparing them to their defaults.
    visit("ActiveSymbolID", &Values::ActiveSymbolID);
    visit("SortFieldId", &Values::SortFieldId);
    visit("ScreenStart", &Values::ScreenStart);
    visit("SortState", &Values::SortState);
    visit("SeparateRate", &Values::SeparateRate);
}

// A page file may say anything.
void CSectorModeData::BringIntoRange()
{
    auto keepWithin = stored_values::KeepWithin(m_values);
    keepWithin(&Values::Layout, LayoutBeside, LayoutBelow);
    keepWithin(&Values::Type, KindChange, KindShareDifference);
    keepWithin(&Values::SortType, SortNone, SortAscending);
    // From -1 for no column up to 9, with eight column flags.
    keepWithin(&Values::SortColumn, -1, ColumnFlagCount + 1);
    keepWithin(&Values::CycleSec, 1, LongestCycleSeconds);
    keepWithin(&Values::ChartCycleTime, 1, LongestCycleSeconds);
    // Not a plain copy of the value to itself: the setter turns the column into -1 when there is
    // no sorting. With SortType 0 a stored column 4 becomes -1. SortType has to be in range before
    // this.
    SetSortColumn(m_values.SortColumn);
}

int CSectorModeData::Load(IAttrSet* set, int)
try {
    CAttrSetHelper attributes(set);
    auto readOptional = stored_values::ReadOptional(attributes, m_values);

    LoadFont(attributes);
    attributes.GetAttr("GroupID", m_values.GroupID);
    ForEachRareField(readOptional);
    attributes.GetOptionalAttr("CycleMode", m_values.CycleMode, 1);
    readOptional("CycleSec", &Values::CycleSec);
    readOptional("GroupIdx", &Values::GroupIdx);
    readOptional("GroupSubIdx", &Values::GroupSubIdx);
    attributes.GetOptionalAttr("ShowField", m_values.ShowField, Values().ShowField, 1);
    // A page may hold a list of another length, but SetShowField relies on eight entries. Five
    // stored flags get three zeros added, and entries beyond the eighth are dropped.
    m_values.ShowField.resize(ColumnFlagCount);
    ForEachList(readOptional);
    LoadUserOptions(attributes);
    BringIntoRange();
    return 1;
} catch (const CAttrSetException&) {
    // What was read before the exception stays in the settings, so it needs the same check as
    // after a complete load.
    BringIntoRange();
    return 0;
}

int CSectorModeData::Save(IAttrSet* set, int)
{
    // Without a set nothing is written and the result is 0, as for a failed load.
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    auto write = stored_values::Write(attributes, m_values);

    SaveFont(attributes);
    write("GroupID", &Values::GroupID);
    write("GroupIdx", &Values::GroupIdx);
    write("GroupSubIdx", &Values::GroupSubIdx);
    ForEachRareField(stored_values::WriteChanged(attributes, m_values));
    write("CycleMode", &Values::CycleMode);
    write("CycleSec", &Values::CycleSec);
    write("ShowField", &Values::ShowField);
    ForEachList(write);
    SaveUserOptions(attributes);
    return 1;
}

int CSectorModeData::GetShowField(int index) const
{
    // An index outside the list gives 0.
    return GetSlot(m_values.ShowField, index);
}

void CSectorModeData::SetShowField(int index, int value)
{
    // Other indexes are ignored. The write itself relies on the list having ColumnFlagCount
    // entries, which its initial value and Load provide.
    if (index >= 0 && index < ColumnFlagCount)
        m_values.ShowField[index] = value;
}
