#pragma once

#include "pages/settings/AddressedSettings.h"
#include "pages/settings/ModeData.h"
#include "services/signal/SignalConditions.h"

// The settings of a quote list pane.
class CQuoteModeData : public CModeData, public IAddressedSettings {
public:
    DECLARE_DYNCREATE(CQuoteModeData)

    static constexpr int MostGrids = 5; // across, and down
    static constexpr int ShortestCycleSeconds = 3, LongestCycleSeconds = 180;
    static constexpr int NoSortColumn = -1;
    enum { AlignFromFirst = 1, AlignFromLast = 2 }; // GridAlign
    enum { ShowQuotes = 1, ShowWarrantAnalysis = 2 }; // ShowType

    CQuoteModeData() { m_mode = ModeQuote; }
    CQuoteModeData(const CQuoteModeData&) = default;
    CQuoteModeData& operator=(const CQuoteModeData&) = delete; // CopyFrom, or CopyValuesFrom

    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override; // not AutoColumnWidth
    void ResetFont() override;
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    void ApplyParam(const CString& text, BOOL honourLock) override; // "[symbol]|<list id>[;<column set>]"
    void ApplyUserOptions() override;
    void SwapAddressed() override; // the column set
    bool IsForShownTab(const CString&) const override { return false; }
    bool CanShow(const CString& parameter) const override; // an analysis of warrants: a stock, not a future

    CListID* GetListID(BOOL refresh) override; // never null
    void SetListID(const CListID& id) override { m_values.ListID = id; }
    BOOL HasListID() const override { return TRUE; }
    BOOL AcceptsListType(int) const override { return TRUE; }
    BOOL CanChooseList(UINT selector) const override;
    const CListID& GetStoredListID() const { return m_values.ListID; } // as it stands, not resolved
    CListID& GetBoundListID(); // resolved; holdings stay as they are
    void LoadListSymbols() { LoadListIDSymbols(m_values.ListID); }
    int SaveUserList() { return SaveUserSymbolList(m_values.ListID); }

    BOOL GetActiveSymbol(CString& out) override;
    BOOL SetActiveSymbol(const CString& symbol, BOOL force, BOOL checkOnly) override;
    using CModeData::IsActiveSymbolValid;
    BOOL IsActiveSymbolValid(const CString& symbol) override;
    void ClearActiveSymbol() override { m_values.ActiveSymbolID.Empty(); }
    void CheckActiveSymbol() override;
    BOOL GetLockSymbol() const override { return m_values.LockSymbol; }
    void SetLockSymbol(int value) { m_values.LockSymbol = value; }
    BOOL GetTitleText(CString& out) override;

    // The list
    bool GetLockGroup() const { return m_values.LockGroup; }
    void SetLockGroup(bool value) { m_values.LockGroup = value; }
    int GetShowSubTitle() const { return m_values.ShowSubTitle; }
    void SetShowSubTitle(int value) { m_values.ShowSubTitle = value; }
    int GetSubTitleCnt() const { return m_values.SubTitleCnt; }
    void SetSubTitleCnt(int value) { m_values.SubTitleCnt = value; }
    int GetCycleMode() const { return m_values.CycleMode; }
    void SetCycleMode(int value) { m_values.CycleMode = value; }
    int GetCycleTime() const { return m_values.CycleTime; }
    void SetCycleTime(int value) { m_values.CycleTime = value; }
    int GetScreenStart() const { return m_values.ScreenStart; }
    void SetScreenStart(int value) { m_values.ScreenStart = value; }

    // Grids and columns
    int GetRow() const { return m_values.Row; }
    void SetRow(int value) { m_values.Row = value; }
    int GetColumn() const override { return m_values.Column; }
    void SetColumn(int value) override { m_values.Column = value; }
    int GetBlockOrder() const { return m_values.BlockOrder; }
    int GetGridAlign() const { return m_values.GridAlign; }
    void SetGridAlign(int value) { m_values.GridAlign = value; }
    const CString& GetTitleListID() const { return m_values.TitleListID; }
    void SetTitleListID(const CString& value) { m_values.TitleListID = value; }
    int GetFirstCol() const { return m_values.FirstCol; }
    void SetFirstCol(int value) { m_values.FirstCol = value; }
    std::vector<UINT>& GetColumnWidths() { return m_values.ColumnWidth; }
    const std::vector<UINT>& GetColumnWidths() const { return m_values.ColumnWidth; }
    int GetColumnWidthCount() const { return static_cast<int>(m_values.ColumnWidth.size()); }
    void ResetColumnWidths(int count); // that many zeros
    void SetColumnWidth(int column, int width, BOOL addsMargin); // nothing for a column that has no entry
    int IsAutoColumnWidth() const { return m_autoColumnWidth; } // the pane computes the widths; they are not saved
    void SetAutoColumnWidth(int value) { m_autoColumnWidth = value; }

    // Sorting
    int GetSortColumn() const { return m_values.SortColumn; }
    int GetAscending() const { return m_values.Ascending; }
    void SetSort(int column, int ascending);
    bool GetPartialSort() const { return m_values.PartialSort; }
    void SetPartialSort(bool value) { m_values.PartialSort = value; }
    const std::vector<UINT>& GetSortIdxInList() const { return m_values.SortIdxInList; }
    void SetSortIdxInList(const std::vector<UINT>& value) { m_values.SortIdxInList = value; }
    const std::vector<UINT>& GetSortIdx() const { return m_values.SortIdx; }
    void SetSortIdx(const std::vector<UINT>& value) { m_values.SortIdx = value; }

    // Looks
    int GetShowTitle() const { return m_values.ShowTitle; }
    void SetShowTitle(int value) { m_values.ShowTitle = value; }
    int GetShowHeader() const { return m_values.ShowHeader; }
    void SetShowHeader(int value) { m_values.ShowHeader = value; }
    int GetShowUpDownSymbol() const { return m_values.ShowUpDownSymbol; }
    void SetShowUpDownSymbol(int value) { m_values.ShowUpDownSymbol = value; }
    int GetShowSuttle() const { return m_values.ShowSuttle; }
    void SetShowSuttle(int value) { m_values.ShowSuttle = value; }
    int GetBkCue() const { return m_values.BkCue; }
    void SetBkCue(int value) { m_values.BkCue = value; }
    int GetSignalCue() const { return m_values.SignalCue; }
    int ShowCursor = 0; // despite its stored name, non-zero hides the cursor

    // Related groups; SelectedGroups are indexes into the other two
    const std::vector<CString>& GetGroupIDs() const { return m_values.GroupID; }
    void SetGroupIDs(const std::vector<CString>& value) { m_values.GroupID = value; }
    const std::vector<UINT>& GetGroupTypes() const { return m_values.GroupType; }
    void SetGroupTypes(const std::vector<UINT>& value) { m_values.GroupType = value; }
    const std::vector<UINT>& GetSelectedGroups() const { return m_values.SelectedGroup; }
    void SetSelectedGroups(const std::vector<UINT>& value) { m_values.SelectedGroup = value; }

    // Signals
    const std::vector<CString>& GetSelectAlertIDs() const { return m_values.SelectAlertID; }
    void SetSelectAlertIDs(const std::vector<CString>& value) { m_values.SelectAlertID = value; }
    const std::vector<CString>& GetCheckedAlertIDs() const { return m_values.CheckedAlertID; }
    void SetCheckedAlertIDs(const std::vector<CString>& value) { m_values.CheckedAlertID = value; }
    const SignalConditions& GetAlertConditions() const { return m_values.AlertCondition; }
    void SetAlertConditions(const SignalConditions& value) { m_values.AlertCondition = value; }
    void RebuildCheckedAlertIDs() { NormalizeAlertIDs(m_values.AlertCondition, m_values.CheckedAlertID); }
    int GetShowMessageField() const { return m_values.ShowMessageField; }
    void SetShowMessageField(int value) { m_values.ShowMessageField = value; }

    // Warrant analysis
    int GetShowType() const { return m_values.ShowType; }
    const CString& GetBaseSymbol() const { return m_values.BaseSymbol; }
    void SetBaseSymbol(const CString& value) { m_values.BaseSymbol = value; }
    const CString& GetBasePrice() const { return m_values.BasePrice; }
    void SetBasePrice(const CString& value) { m_values.BasePrice = value; }
    const CString& GetVolatility() const { return m_values.Volatility; }
    void SetVolatility(const CString& value) { m_values.Volatility = value; }
    const CString& GetHoldDays() const { return m_values.HoldDays; }
    void SetHoldDays(const CString& value) { m_values.HoldDays = value; }
    const CString& GetWrtActiveID() const { return m_values.WrtActiveID; }
    void SetWrtActiveID(const CString& value) { m_values.WrtActiveID = value; }
    int GetWrtChartType() const { return m_values.WrtChartType; }
    void SetWrtChartType(int value) { m_values.WrtChartType = value; }

private:
    // Named as they are stored.
    struct Values {
        int ShowTitle = 1;
        int ShowSubTitle = 1;
        int SubTitleCnt = 0;
        int LockSymbol = 0;
        bool LockGroup = false;
        int Row = 1;
        int Column = 1;
        CString TitleListID;
        int CycleMode = 0;
        bool PartialSort = true;
        std::vector<UINT> ColumnWidth;
        int SortColumn = NoSortColumn; // a field id
        int Ascending = 0;
        CListID ListID;
        CString ActiveSymbolID;
        CString LoadedActiveSymbolID;
        int CycleTime = ShortestCycleSeconds;
        std::vector<UINT> SortIdxInList;
        std::vector<UINT> SortIdx;
        std::vector<CString> GroupID;
        std::vector<UINT> GroupType;
        std::vector<UINT> SelectedGroup;
        int FirstCol = -1;
        int ScreenStart = 0;
        int GridAlign = AlignFromFirst;
        int ShowHeader = 1;
        int ShowUpDownSymbol = 1;
        int ShowSuttle = 1;
        int BkCue = 0;
        int SignalCue = 0;
        int BlockOrder = 0; // grids are numbered 0: down first, else across first
        std::vector<CString> SelectAlertID;
        std::vector<CString> CheckedAlertID;
        SignalConditions AlertCondition;
        int ShowMessageField = 0;
        int ShowType = ShowQuotes;
        CString BaseSymbol = "TSE.TW";
        CString BasePrice = "--";
        CString Volatility = "--";
        CString HoldDays = "0";
        int WrtChartType = 0;
        CString WrtActiveID;
    };

    template <class Visitor> static void ForEachViewField(Visitor visit);
    template <class Visitor> static void ForEachRareField(Visitor visit);
    void BringIntoRange();
    void AnalyzeWarrantsFor(const CString& symbol);

    Values m_values;
    int m_autoColumnWidth = 0;
    CString m_addressedTitle, m_replacedTitle; // what an address gave, and what stood there
};
