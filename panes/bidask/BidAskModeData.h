#pragma once

#include "pages/settings/ModeData.h"

#include <array>

enum BidAskFrequency { EveryMinute = 101, EveryFiveMinutes = 105, EveryRecord = 115 };

// What the chart can show; pages store the numbers. "Total" is since the opening, the others by period.
enum BidAskStatistic : UINT {
    StatAverages, // lots per order
    StatLots,
    StatOrders,
    StatTotalAverages,
    StatTotalLots,
    StatTotalOrders,
    StatUnfilled, // lots that were ordered but not traded
    StatTotalUnfilled,
    StatDifference, // bid lots less offered lots
    StatTotalDifference,
    StatisticCount,
};

// The settings of a bid/ask pane. The members are named as pages store them.
class CBidAskModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CBidAskModeData)

    static constexpr int CategoryCount = 6, ColumnCount = 12;
    static constexpr int ShortestCycleSeconds = 3, LongestCycleSeconds = 180, WidestLine = 5;
    using Statistics = std::vector<UINT>;

    CBidAskModeData() { m_mode = ModeBidAsk; }

    CString ID = "TSE.TW"; // the market, by the symbol of its index
    int DataType = 0; // 0: the whole market; else see HasCategory
    int UpDownLimit = 1; // with the orders at the limit prices
    std::vector<int> BidAskSet = std::vector<int>(CategoryCount); // the ticks of the categories, used or not
    int Freq = EveryFiveMinutes;

    int ShowTitle = 1;
    int ShowChart = 1;
    int ShowTable = 1;
    int TopSize = 1; // the heights of chart and table, as weights
    int DownSize = 1;

    int Type = StatTotalLots + 1; // the statistic in the chart, from 1
    int ShowTab = 1;
    int Rotate = 0;
    int CycleTime = 5; // seconds
    int LineWidth = 2;
    Statistics ChartID; // those that the user chose as tabs
    Statistics SelectChartID; // and ticked

    int DataMode = 1; // the table shows each period by itself
    std::vector<int> ShowCol = std::vector<int>(ColumnCount + 1, 1); // the last one has no column

    // A decimal digit of DataType stands for each category; that of the first is the highest of six.
    static int GetCategoryDigit(int category); // from 0
    bool HasCategory(int category) const;
    bool IsWholeMarket() const { return DataType == 0; }

    UINT GetStatistic() const { return static_cast<UINT>(Type - 1); }
    const Statistics& GetEffectiveChartIDs() const; // the tabs, never none
    UINT GetNextStatistic(int step) const; // round the tabs
    bool UsesHundredUnits() const { return DataType >= 1 && DataType <= 999; }
    int GetUnit() const; // the lots or orders that make 1 in chart and table
    bool IsUnscaled() const { return GetUnit() == 1; }

    void CopyFrom(const CModeData& sameClass) override { *this = dynamic_cast<const CBidAskModeData&>(sameClass); }
    void Normalize() override;
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    using CModeData::IsActiveSymbolValid;
    BOOL IsActiveSymbolValid(const CString& symbol) override;
};

// The markets that have such statistics.
struct BidAskMarket {
    CString id;
    CString name;
};
std::vector<BidAskMarket> GetBidAskMarkets();

CString GetStatisticName(UINT statistic); // in menus and lists
CString GetStatisticTabName(UINT statistic, const CBidAskModeData& settings); // short, with its unit
