#pragma once

#include "charts/engine/ChartSettings.h"
#include "libs/quotes/Frequency.h"
#include "pages/settings/ModeData.h"

#include <optional>

constexpr int IndicatorSlotCount = 5;
constexpr int NewsSlot = IndicatorSlotCount; // the last slot shows headlines

// In the order of menus and lists.
constexpr int OfferedChartTypes[]
    = { ChartCloseLine, ChartCandles, ChartBars, ChartPointAndFigure, ChartTwoSymbols, ChartLineBreak, ChartHidden };

// What a chart shows at one frequency. Area 0 is the main chart, area n the n-th shown slot.
struct KChartAreas {
    CKChartMainSetting main;
    std::array<CKChartSubSetting, IndicatorSlotCount + 1> subs;

    int GetMainChartType() const; // candles where nothing else would be shown
    int GetChosenType() const; // the same, whichever area is magnified
    bool IsMainChartShown() const { return GetMainChartType() != ChartHidden; }
    std::vector<int> GetShownSlots() const;
    int CountShownAreas() const;
    std::optional<int> GetSlotOfArea(int area) const;

    // Behind that area. Gives the new one's number; none when all slots are taken.
    std::optional<int> InsertSubChart(int behindArea, const CKChartSubSetting& sub);
    void ResetHeights();

    bool IsLayoutChanged() const; // an area is magnified
    void ResetLayoutChanged();
    void SetLayoutFocus(std::optional<int> slot); // none: the main chart

    bool operator==(const KChartAreas&) const = default;
};

// The settings of a K-line chart pane. The members are named as pages store them.
class CKChartModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CKChartModeData)

    static constexpr int DefaultZoom = 3;
    static constexpr int DefaultInspectorWidth = 165;
    enum Panel { PanelTitle, PanelInspector, PanelScrollBar };

    CKChartModeData();

    CString SymbolID;
    CListID WatchListID;
    int Freq = FreqDay;
    int StatusIdx = DefaultZoom;
    int LineWidth = 1;
    int SymbolCycleTime = 5; // seconds
    int InspWndWidth = DefaultInspectorWidth;
    int NullSize = 3; // blank slots at the right
    int TickNullSize = 3;
    int ShowDR = 0;
    int ShowTickSignal = 0; // kept for the page's file: there are no such signals to draw
    int UserDualSymbol = 0;
    std::vector<int> ShowPan { 1, 1, 1, 1 };
    bool ShowTitle = true;
    bool LockSymbol = false;
    bool ShowGrid = true;
    bool SymbolRotate = false;
    bool ShowSymbolID = true;
    bool ShowHighLowPrice = false;
    bool FixedShowInspectWnd = false;

    // Not stored
    int SelChartIndex = 0; // the selected area
    bool ShowYCoord = true;
    bool ShowMABackMark = true;
    bool ShowAllTAIndexTitle = true;
    bool ShowMATitle = true;

    // ---- By frequency; one that is none counts as days
    KChartAreas& GetAreas(int frequency);
    const KChartAreas& GetAreas(int frequency) const;
    KChartAreas& GetAreas() { return GetAreas(Freq); }
    const KChartAreas& GetAreas() const { return GetAreas(Freq); }
    CKChartMainSetting& GetMainSetting(int frequency) { return GetAreas(frequency).main; }
    CKChartSubSetting* GetSubSetting(int frequency, int slot); // null for no such slot
    int GetMainChartType() const { return GetAreas().GetMainChartType(); }
    void CopyChartSettingsFrom(const CKChartModeData& other); // but not whom it is compared with

    // ---- In all frequencies; a value out of range changes nothing
    void SetMainChartTypeAll(int type);
    void SetMainChartCoordAll(int coord);
    void SetTLBAll(int lines);
    void SetOXAll(int index, int value);
    void SetCompareSymbolAll(const CString& symbol);
    CString GetCompareSymbol() const;
    void EnsureCompareSymbol(); // the symbol's benchmark, else one of the list

    // ---- Indicators
    TAIndexParam GetTAIndexParam(int frequency, int slot, int id) const; // the slot's when it shows it, else built in

    // ---- View
    int GetBarWidth() const; // 0 for no such zoom
    bool ZoomIn() { return StepZoom(1); } // false: no change
    bool ZoomOut() { return StepZoom(-1); }
    bool ResetZoom() { return std::exchange(StatusIdx, DefaultZoom) != DefaultZoom; }
    int GetNullSize(int frequency) const { return CFrequencyUtility::IsTick(frequency) ? TickNullSize : NullSize; }
    bool GetShowPan(int panel) const { return panel >= 0 && panel < std::ssize(ShowPan) && ShowPan[panel]; }
    bool GetShowDR() const { return ShowDR && Freq >= FreqDay && Freq <= FreqYear; }

    // ---- As a style set: the frequency and what each frequency shows
    bool LoadGraSet(IAttrSet* set);
    bool SaveGraSet(IAttrSet* set) const;

    // ---- CModeData
    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override { *this = dynamic_cast<const CKChartModeData&>(sameClass); }
    void ResetFont() override;
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    void ApplyParam(const CString& text, BOOL honourLock) override;
    void ApplySymbolParam(const CString& text) override;
    void ApplyOptionParam(const CString& text) override;
    void ApplyUserOptions() override;
    CListID* GetListID(BOOL refresh) override;
    void SetListID(const CListID& id) override { WatchListID = id; }
    BOOL HasListID() const override { return TRUE; }
    BOOL AcceptsListType(int) const override { return TRUE; }
    BOOL GetActiveSymbol(CString& out) override;
    BOOL SetActiveSymbol(const CString& symbol, BOOL force, BOOL mustBeKnown) override;
    using CModeData::IsActiveSymbolValid;
    BOOL IsActiveSymbolValid(const CString& symbol) override;
    void ClearActiveSymbol() override { SymbolID.Empty(); }
    void CheckActiveSymbol() override;
    BOOL GetLockSymbol() const override { return LockSymbol; }
    int GetFreqType() const override { return Freq; }
    int* GetOwnUserOption() override { return &UserDualSymbol; }

private:
    void LoadChartSettings(IAttrSet* set, int version, bool hasOldNumbers);
    bool SaveChartSettings(IAttrSet* set) const;
    void BringIntoRange();
    CString TakeSymbolParam(const CString& text);
    bool StepZoom(int step);

    CString m_storedSymbol; // as the page named it
    std::array<KChartAreas, CFrequencyUtility::size> m_areas; // by frequency, from 1
};
