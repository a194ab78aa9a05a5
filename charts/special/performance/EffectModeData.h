#pragma once

#include "charts/special/performance/PerformanceLines.h"
#include "pages/settings/ModeData.h"

enum PerformanceRangeMode { RangeRecent, RangeSince, RangeBetween, RangeModeCount };

// The settings of a performance pane: one symbol and those that it is compared with. The members are named as pages
// store them.
class CEffectModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CEffectModeData)

    static constexpr size_t MostOthers = 6;
    static constexpr int FrequencyCount = 6; // days, weeks and months, then the same of restored prices
    using Others = std::vector<CString>;

    CEffectModeData();

    CListID WatchListID;
    CString SymbolID;
    Others OthersID = Others(MostOthers); // an entry's place is its color; empty: free
    bool LockSymbol = false;
    bool ShowSymbolID = true;
    bool Rotate = false;
    int CycleTime = 5; // seconds
    int FreqType = 0;
    int RangeMode = RangeRecent;
    int RangeType = 5; // a standard period, from 0
    int HistDate = 0; // yyyymmdd
    int StartDate = 0;
    int EndDate = 0;
    int LineWidth = 1;
    bool DrawGrid = true;
    bool DrawTitle = true;
    bool HidePrice = false;

    int GetFrequency() const; // of the charts
    DateRange GetRange(int today) const;

    // ---- CModeData
    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override { *this = dynamic_cast<const CEffectModeData&>(sameClass); }
    void ResetFont() override;
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    void ApplyParam(const CString& text, BOOL honourLock) override;
    void ApplyUserOptions() override;
    CListID* GetListID(BOOL refresh) override;
    void SetListID(const CListID& id) override { WatchListID = id; }
    BOOL HasListID() const override { return TRUE; }
    BOOL GetActiveSymbol(CString& out) override;
    BOOL SetActiveSymbol(const CString& symbol, BOOL force, BOOL checkOnly) override;
    using CModeData::IsActiveSymbolValid;
    BOOL IsActiveSymbolValid(const CString& symbol) override;
    void ClearActiveSymbol() override { SymbolID.Empty(); }
    void CheckActiveSymbol() override;
    BOOL GetLockSymbol() const override { return LockSymbol; }
    BOOL GetTitleText(CString& out) override { return out = SymbolID, TRUE; }

private:
    void ResetDates();

    CString m_storedSymbol; // as the page named it
};

// The market's, or that of this computer while no market is known.
int GetMarketToday();

// Frees the places that hold the main symbol, or one that stands before them. How many there were.
int RemoveDoubles(CEffectModeData::Others& others, const CString& mainSymbol);

bool HasSeveralBars(int freqType, DateRange range);
