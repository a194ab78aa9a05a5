/*
 * Holds the settings of a sector pane in one private struct, behind getters and setters that the
 * pane, its panels and the settings sheet share. Simple values are stored as given, while
 * selection, sorting and scroll position are kept in lists with one slot for each part of the
 * pane. Copying the object copies all of it, which lets a dialog edit a copy and the pane compare
 * before and after. Ranges are enforced when loading and not in the setters, so callers have to
 * pass valid values.
 */
#pragma once

#include "pages/settings/ModeData.h"

#include <array>

// Colors of the plots.
enum SectorPlotColor { ColorPlot = 41, ColorPlotBorder = 70, ColorPlotGrid = 73 };

// The settings of a sector pane: which group of which market, and how it is shown.
class CSectorModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CSectorModeData)

    static constexpr int ColumnFlagCount = 8;
    static constexpr int ShortestCycleSeconds = 3, LongestCycleSeconds = 180;
    enum { LayoutBeside = 1, LayoutBelow = 2 }; // Layout: bars inside the table, or a chart below it
    enum { KindChange = 1, KindShare = 2, KindShareDifference = 3 }; // Type
    enum { SortNone, SortDescending, SortAscending }; // SortType
    // The numbers are positions in the stored lists, so a new order would give old pages' values
    // to the wrong part. PartCount is also the length that SetSlot gives a list.
    enum Part { PartTable, PartFundFlow, PartIndexInfo, PartCount };

    CSectorModeData() { m_mode = ModeSector; }

    // The cast throws std::bad_cast if the argument is of another settings class. The assignment
    // also copies what the base class holds, such as the font.
    void CopyFrom(const CModeData& sameClass) override { *this = dynamic_cast<const CSectorModeData&>(sameClass); }
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;

    // By table column, from 0 for the first behind the name.
    int GetShowField(int index) const;
    // Writes inside the eight flags and ignores other indexes.
    void SetShowField(int index, int value);

    // By part of the pane.
    CString GetActiveSymbolID(int part) const { return GetSlot(m_values.ActiveSymbolID, part); }
    void SetActiveSymbolID(int part, const CString& symbol) { SetSlot(m_values.ActiveSymbolID, part, symbol); }
    // A part that has no slot yet gives 0, the first row.
    UINT GetScreenStart(int part) const { return GetSlot(m_values.ScreenStart, part); }
    void SetScreenStart(int part, UINT row) { SetSlot(m_values.ScreenStart, part, row); }
    UINT GetSortFieldId(int part) const { return GetSlot(m_values.SortFieldId, part); }
    void SetSortFieldId(int part, UINT field) { SetSlot(m_values.SortFieldId, part, field); }
    UINT GetSortState(int part) const { return GetSlot(m_values.SortState, part); }
    void SetSortState(int part, UINT state) { SetSlot(m_values.SortState, part, state); }

    // Positions of the dividers, as pairs of position and extent.
    const std::vector<UINT>& GetSeparateRate() const { return m_values.SeparateRate; }
    // Two numbers for the left divider, followed by two more for the upper one if the panels show.
    // FromPairs checks the length when it reads them.
    void SetSeparateRate(const std::vector<UINT>& pairs) { m_values.SeparateRate = pairs; }

    int GetSortColumn() const { return m_values.SortColumn; } // -1 none
    // The result depends on the current SortType, so SetSortType has to be called first. With
    // SortDescending column 3 stays 3; with SortNone it becomes -1.
    void SetSortColumn(int column) { m_values.SortColumn = m_values.SortType ? column : -1; }

    int GetShowTitle() const { return m_values.ShowTitle; }
    void SetShowTitle(int value) { m_values.ShowTitle = value; }
    int GetShowTable() const { return m_values.ShowTable; }
    void SetShowTable(int value) { m_values.ShowTable = value; }
    int GetShowChart() const { return m_values.ShowChart; }
    void SetShowChart(int value) { m_values.ShowChart = value; }
    int GetLayout() const { return m_values.Layout; }
    void SetLayout(int value) { m_values.Layout = value; }
    int GetShowTab() const { return m_values.ShowTab; }
    void SetShowTab(int value) { m_values.ShowTab = value; }
    int GetType() const { return m_values.Type; }
    // The kinds count from 1, and the pane subtracts 1 when it steps through the tabs.
    void SetType(int value) { m_values.Type = value; }
    int GetSortType() const { return m_values.SortType; }
    // This leaves SortColumn as it is, so a change to SortNone needs a call of SetSortColumn after
    // it to clear the column.
    void SetSortType(int value) { m_values.SortType = value; }
    int GetCycleMode() const { return m_values.CycleMode; }
    void SetCycleMode(int value) { m_values.CycleMode = value; }
    int GetCycleSec() const { return m_values.CycleSec; }
    void SetCycleSec(int value) { m_values.CycleSec = value; }
    int GetShowHeader() const { return m_values.ShowHeader; }
    void SetShowHeader(int value) { m_values.ShowHeader = value; }
    int GetShowUpDownSymbol() const { return m_values.ShowUpDownSymbol; }
    void SetShowUpDownSymbol(int value) { m_values.ShowUpDownSymbol = value; }
    int GetShowSuttle() const { return m_values.ShowSuttle; }
    void SetShowSuttle(int value) { m_values.ShowSuttle = value; }
    int GetShowIdxInfo() const { return m_values.ShowIdxInfo; }
    void SetShowIdxInfo(int value) { m_values.ShowIdxInfo = value; }
    int GetChartRotate() const { return m_values.ChartRotate; }
    void SetChartRotate(int value) { m_values.ChartRotate = value; }
    int GetChartCycleTime() const { return m_values.ChartCycleTime; }
    void SetChartCycleTime(int value) { m_values.ChartCycleTime = value; }
    int GetShowScatter() const { return m_values.ShowScatter; }
    void SetShowScatter(int value) { m_values.ShowScatter = value; }
    int GetCSTabType() const { return m_values.CSTabType; }
    void SetCSTabType(int value) { m_values.CSTabType = value; }
    int GetFITabType() const { return m_values.FITabType; }
    void SetFITabType(int value) { m_values.FITabType = value; }
    int GetNationalIndex() const { return m_values.NationalIndex; }
    void SetNationalIndex(int value) { m_values.NationalIndex = value; }
    int GetDynamic() const { return m_values.Dynamic; }
    void SetDynamic(int value) { m_values.Dynamic = value; }
    CString GetGroupID() const { return m_values.GroupID; }
    void SetGroupID(const CString& value) { m_values.GroupID = value; }
    CString GetGroupIdx() const { return m_values.GroupIdx; }
    void SetGroupIdx(const CString& value) { m_values.GroupIdx = value; }
    CString GetGroupSubIdx() const { return m_values.GroupSubIdx; }
    void SetGroupSubIdx(const CString& value) { m_values.GroupSubIdx = value; }

private:
    // Named as they are stored.
    struct Values {
        // Many of these values are left out of a saved page while they equal the default here.
        // Changing a default therefore also changes how pages look that were saved with the old
        // one.
        int ShowTitle = 1;
        int ShowTable = 1;
        int ShowChart = 1;
        int Layout = 2;
        int ShowTab = 1;
        int Type = 1;
        int SortType = 0;
        int CycleMode = 0;
        int CycleSec = 5;
        int ShowHeader = 1;
        int ShowUpDownSymbol = 1;
        int ShowSuttle = 1;
        int ShowIdxInfo = 0;
        int ShowScrollbar = 1;
        int ChartRotate = 0;
        int ChartCycleTime = 5;
        int ShowScatter = 0;
        // Counts from 1, whereas FITabType below counts from 0.
        int CSTabType = 1;
        int FITabType = 0;
        int NationalIndex = 0;
        int Dynamic = 0;
        int SortColumn = -1;
        CString GroupID;
        CString GroupIdx;
        CString GroupSubIdx;
        // The round brackets matter: they make eight flags of 1, while braces would make a list of
        // the two numbers 8 and 1.
        std::vector<int> ShowField = std::vector<int>(ColumnFlagCount, 1);
        // The lists by part start empty and get their slots with the first SetSlot; until then the
        // getters return defaults.
        std::vector<CString> ActiveSymbolID;
        std::vector<UINT> SortFieldId;
        std::vector<UINT> ScreenStart;
        std::vector<UINT> SortState;
        // Not by part, unlike the lists above, so GetSlot and SetSlot don't apply to it.
        std::vector<UINT> SeparateRate;
    };

    template <class Visitor> static void ForEachRareField(Visitor visit);
    template <class Visitor> static void ForEachList(Visitor visit);
    void BringIntoRange();

    template <class Item> static Item GetSlot(const std::vector<Item>& slots, int part)
    {
        // std::ssize is signed, so the comparison with an int part has no unsigned conversion. A
        // stored list that is too short gives a default value and not an access beyond its end.
        return part >= 0 && part < std::ssize(slots) ? slots[part] : Item();
    }
    template <class Item> static void SetSlot(std::vector<Item>& slots, int part, const Item& value)
    {
        // This comes before the write, so that the slot exists. Setting part 2 in a list of one
        // keeps slot 0, leaves slot 1 at its default and fills slot 2. A part out of range changes
        // at most the length.
        slots.resize(PartCount);
        if (part >= 0 && part < PartCount)
            slots[part] = value;
    }

    Values m_values;
};

// Stored pages may name this class.
class CSectorModeData_Unused : public CSectorModeData {
public:
    DECLARE_DYNCREATE(CSectorModeData_Unused)
};
