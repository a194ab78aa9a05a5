/*
 * Holds the settings of a tick page in one private struct of values with defaults, behind inline
 * getters and setters. A setter only stores: it tells nobody, so the caller has to refresh the
 * children and announce the change. Those written out here take any value, while those defined in
 * the .cpp check it. The layout override lies outside the struct, which keeps a passing zoom out
 * of the page file.
 */
#pragma once

#include "pages/settings/ModeData.h"
#include "panes/tick/BenchList.h"
#include "panes/tick/TickChildTypes.h"

// The settings of a tick page and of all its children.
class CTickModeData : public CModeData {
public:
    // Lets MFC create the class at run time, for which it needs the default constructor, and lets
    // DYNAMIC_DOWNCAST recognise it, as OnModeDataChanged does.
    DECLARE_DYNCREATE(CTickModeData)

    static constexpr int ShortestCycleSeconds = 3, LongestCycleSeconds = 180;
    enum { TabsAtTop = 1, TabsAtBottom = 2 }; // TabAlignType
    // These numbers go into the page file, so existing ones must keep their meaning; 2 has no name
    // here.
    enum { StyleBand = 1, StyleTicks = 3, StyleCloses = 4, StyleSeconds = 5, StyleStrokes = 6 }; // Chart
    // Counts from 1 to 5. OnScaleCommand gets the value by subtracting CmdTickScale from a command
    // id, so the order here is tied to the ids of the menu.
    enum { ScaleBySymbol = 1, ScaleLimits, ScaleAutomatic, ScalePercent, ScaleSymmetric }; // YScale
    enum { LabelPrices = 1, LabelPercents = 2 }; // YLabel
    enum { LinePlain = 1, LineByDirection = 2 }; // LineColor
    enum { VolumeNone = 1, VolumeApart = 2, VolumeInside = 3 }; // Volume

    // The initial values say that no column is sorted; child types without a stored order get them
    // too.
    struct GridSort {
        int column = -1;
        int state = 0;
    };

    CTickModeData() { m_mode = ModeTick; }
    // Takes the layout override along, unlike CopyFrom. ApplySettings makes its picture of the
    // state before an edit this way.
    CTickModeData(const CTickModeData&) = default;
    CTickModeData& operator=(const CTickModeData&) = delete; // CopyFrom, or CopyValuesFrom

    // What the settings sheet edits, but for symbol and list. The children keep what they have set themselves.
    void TakeSheetValues(const CTickModeData& edited);

    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override; // not the layout override
    void ResetFont() override;
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    void ApplyParam(const CString& text, BOOL honourLock) override;
    void ApplyUserOptions() override;
    // Gives out the address, so whoever calls can change UserSubMode as well as read it.
    int* GetOwnUserOption() override { return &UserSubMode; }

    CListID* GetListID(BOOL refresh) override; // never null
    // Neither resolves the list nor stores it; ResolveWatchList and StoreWatchList do that when
    // asked.
    void SetListID(const CListID& id) override { m_values.WatchListID = id; }
    BOOL HasListID() const override { return TRUE; }
    BOOL AcceptsListType(int) const override { return TRUE; }
    // The one to use for comparing lists before and after an edit, because GetListID may refresh
    // the id while it is being asked.
    const CListID& GetStoredListID() const { return m_values.WatchListID; } // as it stands, not resolved
    void ResolveWatchList();
    int StoreWatchList() { return SaveUserSymbolList(m_values.WatchListID); }

    const CString& GetSymbolID() const { return m_values.SymbolID; }
    // TRUE even when the symbol is empty, so the caller has to look at the text itself.
    BOOL GetActiveSymbol(CString& out) override;
    BOOL SetActiveSymbol(const CString& symbol, BOOL force, BOOL checkOnly = FALSE) override;
    using CModeData::IsActiveSymbolValid;
    // Without the using declaration above, this override would hide the overloads of the base
    // class.
    BOOL IsActiveSymbolValid(const CString& symbol) override;
    // Empties the field directly, since SetActiveSymbol takes an empty symbol only by force.
    void ClearActiveSymbol() override { m_values.SymbolID.Empty(); }
    void CheckActiveSymbol() override;
    BOOL GetLockSymbol() const override { return m_values.LockSymbol; }
    void SetLockSymbol(int value) { m_values.LockSymbol = value; }

    // The layout in force: while one child is zoomed, that is not the stored one.
    int GetCurLayout() const { return m_layoutOverride ? m_layoutOverride : m_values.Layout; }
    // 0 when the stored layout is in force; ToggleZoom decides by this which way to switch.
    int GetLayoutOverride() const { return m_layoutOverride; }
    // Pass 0 to go back to the stored layout. ApplySettings does so before it takes an edited
    // layout, which would otherwise stay hidden behind the zoom.
    void SetLayoutOverride(int layout) { m_layoutOverride = layout; }

    // The child types that the user wants as tabs; none: those of the configuration.
    const std::vector<UINT>& GetRotateList() const;
    const std::vector<UINT>& GetRotatePaneIDs() const { return m_values.RotatePaneID; }
    // Has no effect on GetRotateList while SelectRotatePaneID holds any type.
    void SetRotatePaneIDs(const std::vector<UINT>& types) { m_values.RotatePaneID = types; }
    const std::vector<UINT>& GetSelectRotatePaneIDs() const { return m_values.SelectRotatePaneID; }
    // A list with entries overrides RotatePaneID in GetRotateList; an empty one gives the choice
    // back to it.
    void SetSelectRotatePaneIDs(const std::vector<UINT>& types) { m_values.SelectRotatePaneID = types; }

    // Of the page's symbol, by CBenchList::Kind.
    CBenchList* GetBenchmarkList(int index);

    // Of the grids of ChildRelated and ChildReferences.
    GridSort GetGridSortState(int childType) const;
    // Child types other than these two are ignored.
    void SetGridSortState(int column, int state, int childType);

    // The page
    int GetShowTitle() const { return m_values.ShowTitle; }
    void SetShowTitle(int value) { m_values.ShowTitle = value; }
    int GetShowGroupInfo() const { return m_values.ShowGroupInfo; }
    void SetShowGroupInfo(int value) { m_values.ShowGroupInfo = value; }
    int GetShowSymbolID() const { return m_values.ShowSymbolID; }
    void SetShowSymbolID(int value) { m_values.ShowSymbolID = value; }
    int GetLayout() const { return m_values.Layout; }
    void SetLayout(int value) { m_values.Layout = value; }
    int GetSubchart() const { return m_values.Subchart; }
    void SetSubchart(int value) { m_values.Subchart = value; }
    int GetShowTab() const { return m_values.ShowTab; }
    void SetShowTab(int value) { m_values.ShowTab = value; }
    int GetTabAlignType() const { return m_values.TabAlignType; }
    void SetTabAlignType(int value); // only TabsAtTop and TabsAtBottom
    int GetRotate() const { return m_values.Rotate; }
    void SetRotate(int value) { m_values.Rotate = value; }
    int GetCycleTime() const { return m_values.CycleTime; }
    // In seconds and stored unchecked. Only BringIntoRange limits it, to 1 up to
    // LongestCycleSeconds, when the page is loaded or normalized.
    void SetCycleTime(int value) { m_values.CycleTime = value; }
    int GetSymbolRotate() const { return m_values.SymbolRotate; }
    void SetSymbolRotate(int value) { m_values.SymbolRotate = value; }
    int GetSymbolCycleTime() const { return m_values.SymbolCycleTime; }
    void SetSymbolCycleTime(int value) { m_values.SymbolCycleTime = value; }

    // The intraday chart
    int GetChart() const { return m_values.Chart; }
    void SetChart(int value) { m_values.Chart = value; }
    int GetYScale() const { return m_values.YScale; }
    void SetYScale(int value) { m_values.YScale = value; }
    int GetPercent() const { return m_values.Percent; }
    // Stored unchecked; BringIntoRange holds it to 1 to 100 at the next load or Normalize.
    void SetPercent(int value) { m_values.Percent = value; }
    int GetYLabel() const { return m_values.YLabel; }
    void SetYLabel(int value) { m_values.YLabel = value; }
    int GetLineColor() const { return m_values.LineColor; }
    void SetLineColor(int value) { m_values.LineColor = value; }
    int GetLineWidth() const { return m_values.LineWidth; }
    void SetLineWidth(int value) { m_values.LineWidth = value; }
    int GetVolume() const { return m_values.Volume; }
    void SetVolume(int value) { m_values.Volume = value; }
    int GetVolumeScale() const { return m_values.VolumeScale; }
    void SetVolumeScale(int value) { m_values.VolumeScale = value; }
    int GetShowInd() const { return m_values.ShowInd; }
    void SetShowInd(int value) { m_values.ShowInd = value; }
    int GetInd() const { return m_values.Ind; }
    void SetInd(int value) { m_values.Ind = value; }
    bool GetShowBenchmark() const { return m_values.ShowBenchmark; }
    void SetShowBenchmark(bool value) { m_values.ShowBenchmark = value; }
    int GetBenchmarkListIndex() const { return m_values.BenchmarkListIndex; }
    void SetBenchmarkListIndex(int value) { m_values.BenchmarkListIndex = value; }
    int GetShowMOPrice() const { return m_values.ShowMOPrice; }
    void SetShowMOPrice(int value) { m_values.ShowMOPrice = value; }
    int GetShowAlertPrice() const { return m_values.ShowAlertPrice; }
    void SetShowAlertPrice(int value) { m_values.ShowAlertPrice = value; }
    int GetShowMaxMinPrice() const { return m_values.ShowMaxMinPrice; }
    void SetShowMaxMinPrice(int value) { m_values.ShowMaxMinPrice = value; }
    int GetShowCDP() const { return m_values.ShowCDP; }
    void SetShowCDP(int value) { m_values.ShowCDP = value; }
    int GetShowAvgLine() const { return m_values.ShowAvgLine; }
    void SetShowAvgLine(int value) { m_values.ShowAvgLine = value; }
    int GetShowPriceDiff() const { return m_values.ShowPriceDiff; }
    void SetShowPriceDiff(int value) { m_values.ShowPriceDiff = value; }
    int GetShowMaxMinuteVol() const { return m_values.ShowMaxMinuteVol; }
    void SetShowMaxMinuteVol(int value) { m_values.ShowMaxMinuteVol = value; }
    bool GetOddPriceDif() const { return m_values.OddPriceDif; }
    void SetOddPriceDif(bool value) { m_values.OddPriceDif = value; }
    bool GetOddPrice() const { return m_values.OddPrice; }
    void SetOddPrice(bool value) { m_values.OddPrice = value; }

    // The other children
    int GetPVHFreq() const { return m_values.PVHFreq; }
    void SetPVHFreq(int value); // only 1 (today) and 2 (ten days)
    int GetPVHZoom() const { return m_values.PVHZoom; }
    void SetPVHZoom(int value); // only 0 (automatic) to 6
    int GetBestBuySellQdtType() const { return m_values.BestBuySellQdtType; }
    void SetBestBuySellQdtType(int value); // only 3 and 4
    int GetFreqType() const override { return m_values.FreqType; }
    void SetFreqType(int value) { m_values.FreqType = value; }
    int GetBAVertical() const { return m_values.BAVertical; }
    void SetBAVertical(int value) { m_values.BAVertical = value; }
    int GetBAShow() const { return m_values.BAShow; }
    void SetBAShow(int value) { m_values.BAShow = value; }
    int GetBAMarket() const { return m_values.BAMarket; }
    void SetBAMarket(int value) { m_values.BAMarket = value; }
    int GetNoUpDown() const { return m_values.NoUpDown; }
    void SetNoUpDown(int value) { m_values.NoUpDown = value; }
    int GetRankType() const { return m_values.RankType; }
    void SetRankType(int value); // only 1 and 2
    int GetLatestAtTop() const { return m_values.LatestAtTop; }
    void SetLatestAtTop(int value) { m_values.LatestAtTop = value; }
    int GetTSEMarket() const { return m_values.TSEMarket; }
    void SetTSEMarket(int value) { m_values.TSEMarket = value; }
    int GetSubMarket() const { return m_values.SubMarket; }
    void SetSubMarket(int value) { m_values.SubMarket = value; }
    int GetOpenBAMarket() const { return m_values.OpenBAMarket; }
    void SetOpenBAMarket(int value) { m_values.OpenBAMarket = value; }
    int GetPreMarketSim() const { return m_values.PreMarketSim; }
    void SetPreMarketSim(int value) { m_values.PreMarketSim = value; }
    int GetHTType() const { return m_values.HTType; }
    void SetHTType(int value) { m_values.HTType = value; }
    const CString& GetHtmlSetting() const { return m_values.HtmlSetting; }
    void SetHtmlSetting(const CString& value) { m_values.HtmlSetting = value; }
    bool GetOddTSSimulate() const { return m_values.OddTSSimulate; }
    void SetOddTSSimulate(bool value) { m_values.OddTSSimulate = value; }
    bool GetShowTickChartForOdd() const { return m_values.ShowTickChartForOdd; }
    void SetShowTickChartForOdd(bool value) { m_values.ShowTickChartForOdd = value; }
    bool GetShowHighLowPriceForOdd() const { return m_values.ShowHighLowPriceForOdd; }
    void SetShowHighLowPriceForOdd(bool value) { m_values.ShowHighLowPriceForOdd = value; }
    bool GetShowOddPriceDifForOdd() const { return m_values.ShowOddPriceDifForOdd; }
    void SetShowOddPriceDifForOdd(bool value) { m_values.ShowOddPriceDifForOdd = value; }
    int GetChartCoordTypeForOdd() const { return m_values.ChartCoordTypeForOdd; }
    void SetChartCoordTypeForOdd(int value) { m_values.ChartCoordTypeForOdd = value; }

    // While this is 0, ApplyUserOptions clears both tab selections. It is no part of Values, so
    // Load and Save treat it separately and assigning m_values does not carry it along.
    int UserSubMode = 0; // 1: a delivered page prescribes its tabs

private:
    // Named as they are stored.
    struct Values {
        CString SymbolID;
        // The symbol as Load found it, untouched by later changes of SymbolID. Empty if the page
        // named none or nothing has been loaded.
        CString LoadedSymbolID;
        CListID WatchListID;
        int LockSymbol = 0;
        std::vector<UINT> RotatePaneID;
        std::vector<UINT> SelectRotatePaneID;
        // The position is the kind: GetBenchmarkList is called with Relative or Absolute as its
        // index, so the order must follow the enumeration. None of the field visitors names the
        // lists.
        std::array<CBenchList, 2> BenchmarkLists { CBenchList(CBenchList::Relative), CBenchList(CBenchList::Absolute) };
        // -1 stands for no sorted column. As the default it is not written to the page file.
        int TickDerivedGridSortedCol = -1;
        int TickDerivedGridSortedState = 0;
        int TickCompareGridSortedCol = -1;
        int TickCompareGridSortedState = 0;
        int ShowTitle = 1;
        int ShowGroupInfo = 0;
        int ShowSymbolID = 1;
        int Layout = LayoutChartLeftOfTwo;
        int Subchart = ChildTrades;
        int ShowTab = 1;
        int TabAlignType = TabsAtBottom;
        int Rotate = 0;
        int CycleTime = 5;
        int SymbolRotate = 0;
        int SymbolCycleTime = 5;
        int Chart = StyleBand;
        int YScale = ScaleBySymbol;
        // Also the figure that ShowPageMenu puts into the text of the percent entry.
        int Percent = 5;
        // Load requires this key and YScaleU, so both have to be written whatever scale is chosen.
        int YScaleL = 0;
        int YScaleU = 0;
        int YLabel = LabelPrices;
        int LineColor = LinePlain;
        int LineWidth = 2;
        int Volume = VolumeApart;
        int VolumeScale = 1;
        int ShowInd = 0;
        int Ind = 0;
        bool ShowBenchmark = true;
        // Not named by any field visitor, so it is not stored with the page, though CopyFrom
        // carries it over.
        int BenchmarkListIndex = 0;
        int ShowMOPrice = 0;
        int ShowAlertPrice = 0;
        int ShowMaxMinPrice = 0;
        int ShowCDP = 0;
        // On by default, unlike the settings around it, so the key appears in a page file only
        // once the value is no longer 1.
        int ShowAvgLine = 1;
        int ShowPriceDiff = 0;
        int ShowMaxMinuteVol = 0;
        bool OddPriceDif = false;
        bool OddPrice = false;
        int PVHFreq = 1;
        int PVHZoom = 0;
        // New settings start with 3, while Load gives pages below version 110 the other permitted
        // value, 4.
        int BestBuySellQdtType = 3;
        int FreqType = 8;
        int BAVertical = 0;
        int BAShow = 1;
        int BAMarket = 1;
        int NoUpDown = 0;
        int RankType = 1;
        int LatestAtTop = 0;
        int TSEMarket = 2;
        int SubMarket = 2;
        int OpenBAMarket = 2;
        int PreMarketSim = 1;
        int StockSimBtnState = 0;
        int HTType = 0;
        CString HtmlSetting;
        bool OddTSSimulate = false;
        // Written to the page file even at its default, so a new default here would not alter
        // pages that are already saved with the key.
        bool ShowTickChartForOdd = true;
        bool ShowHighLowPriceForOdd = false;
        bool ShowOddPriceDifForOdd = true;
        int ChartCoordTypeForOdd = 0;
    };

    // Calls the visitor once for each field with its key and a pointer to the member. The three
    // templates are defined in the .cpp and can be used only there. A field belongs in one group;
    // in two it would be read and written twice.
    template <class Visitor> static void ForEachRequiredField(Visitor visit);
    template <class Visitor> static void ForEachUsualField(Visitor visit);
    template <class Visitor> static void ForEachRareField(Visitor visit);
    // Runs at both exits of Load and in Normalize. The unchecked setters do not call it, so a bad
    // value given to them stays until then.
    void BringIntoRange();

    // One struct, so that CopyFrom needs a single assignment and a fresh Values() can supply any
    // default.
    Values m_values;
    // 0 stands for none, and GetCurLayout depends on it, so no layout may have that number.
    int m_layoutOverride = 0;
};
