#pragma once

#include "charts/indicators/IndexList.h"

#include <vector>

class IAttrSet;

enum MainChartType {
    ChartCloseLine,
    ChartCandles,
    ChartBars,
    ChartPointAndFigure,
    ChartTwoSymbols,
    ChartHidden,
    ChartLineBreak,
    MainChartTypeCount,
};
constexpr bool IsSpecialChart(int type)
{
    return type == ChartPointAndFigure || type == ChartTwoSymbols || type == ChartLineBreak;
}

enum ChartCoord { CoordLinear = 1, CoordLogarithmic = 2 };
enum AreaState { AreaNormal = 1, AreaAlone, AreaHidden }; // while one area is magnified; not stored

constexpr int StyleSetVersion = 109; // of the page format: style sets are written as that, in today's meaning

// The main chart at one frequency. The members are named as pages store them.
struct CKChartMainSetting {
    using PerAverage = std::array<int, MovingAverageCount>;

    int Type = ChartCandles;
    int Coord = CoordLinear;
    std::array<int, 3> OX { 1, 50, 3 };
    int TLB = 3;
    PerAverage bMA { 1, 1, 1, 1 };
    PerAverage MA {};
    PerAverage MACalcType {};
    PerAverage MABasisType {};
    bool Alligator = false;
    bool bMAChnnel = false;
    std::array<int, 4> MAChannel { 10, 3, 3, 1 };
    bool bBBand = false;
    std::array<int, 4> BBand { 20, 200, 200, 1 };
    bool bSAR = false;
    std::array<int, 3> SAR { 2, 2, 2 };
    bool CDP = false;
    bool bIKH = false;
    std::array<int, 3> IKH { 9, 26, 52 };
    bool bPVHAccum = false;
    std::array<int, 1> PVHAccum { 10 };
    int PVDisplayType = 0;
    bool bZigZag = false;
    int ZGParam = 5;
    int ZGParamType = 0;
    int ZGCalcBasis = 3;
    bool bCtrlCost = false;
    double YRatio = 0; // its share of the height; 0 in any shown area: laid out afresh
    CString CompareSymbol;
    int LayoutState = AreaNormal;

    int GetType() const { return LayoutState == AreaHidden ? ChartHidden : Type; }
    bool* FindOverlaySwitch(int id); // null for the averages and what is no overlay
    std::vector<CTAIndexArgument> GetOverlays(int symbolType) const; // those switched on

    // What is missing is as in `defaults`. False: a value is malformed; those before it are read.
    bool ReadMainSetting(IAttrSet* set, int version, const CKChartMainSetting& defaults);
    void WriteMainSetting(IAttrSet* set, const CKChartMainSetting& reference) const; // what differs
    bool operator==(const CKChartMainSetting& other) const; // in what is stored and has an effect
};

// One slot for a sub chart at one frequency.
struct CKChartSubSetting {
    bool SubChart = false;
    std::array<int, 2> ID { 1000, IndicatorRSI }; // group and indicator
    IndicatorParams nParam { 6, 12, 2, 3 };
    CString Param;
    double YRatio = 0;
    int LabelShowType = 0;
    std::array<int, 4> ShowLine { 1, 1, 0, 0 };
    int LayoutState = AreaNormal;

    bool IsShown() const { return SubChart && LayoutState != AreaHidden; }
    int GetIndicator() const { return ID[1]; }
    void SetIndicator(int id); // leaves the parameters
    TAIndexParam GetParams() const { return { nParam, Param, LabelShowType, ShowLine }; }
    void SetParams(const TAIndexParam& params);
    CTAIndexArgument GetArgument(int symbolType) const { return { ID[1], symbolType, Param, nParam, ShowLine }; }

    bool ReadSubSetting(IAttrSet* set, int version, const CKChartSubSetting& defaults);
    void WriteSubSetting(IAttrSet* set, const CKChartSubSetting& reference) const;
    bool operator==(const CKChartSubSetting& other) const;
};

int GetIndicatorGroup(int id); // 1000, 2000, or 0 for a data series
void SetDefaultMAPeriods(int frequency, CKChartMainSetting& record);
// For the indicators whose defaults depend on the frequency, and those that have none.
void ApplyIndicatorDefaults(int frequency, CKChartSubSetting& record);
// A shown sub chart with that indicator's defaults.
CKChartSubSetting MakeSubSetting(int frequency, int id);
