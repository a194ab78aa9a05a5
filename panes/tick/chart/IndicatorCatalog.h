#pragma once

#include "platform/text/string.h"

#include <array>
#include <vector>

// One of the 78 indicators that the intraday chart can show below its prices.
struct IntradayIndicator {
    enum LineStyle { NoLine = 0, OneLine = 1, TwoLines = 2, ThreeLines = 3, Bars = 21 }; // one line and bars: value 2

    // The three values of a record: each a field, divided by its count field, if any, and by the divisor.
    struct Source {
        int set = 0;
        std::array<int, 3> fields {};
        std::array<int, 3> counts {};
        double divisor = 1;
    };
    // How value 2 follows from the other two, and which of them have to be above zero for it.
    enum Step { AsRead, Share, Difference, Quotient };
    enum Needs { NeedsNothing, NeedsFirst, NeedsSecond, NeedsBoth };

    enum Kind { Percent, Volume, Average, Orders, Count, Amount, Price, Greek, Ratio, Volatility }; // of its texts
    enum Unit { NoUnit, Lots, Contracts, Issues, Trades, PlainLots, PercentSign };

    bool IsRatio() const { return companion != 0; } // its axis is fixed from 0 to 100
    const Source& GetSource(int symbolType) const;
    LineStyle GetLineStyle(int symbolType) const;
    std::vector<int> GetDataSets(int symbolType) const;
    CString GetName() const;
    std::array<CString, 3> GetLegendNames(int symbolType) const; // empty: that value isn't listed
    CString GetUnitText(int symbolType) const;

    int id = 0;
    Source source;
    Source marketSource; // in its place for the market index, when it names a set
    LineStyle lineStyle = OneLine;
    Kind kind = Percent;
    Unit unit = NoUnit;
    Step step = AsRead;
    Needs needs = NeedsNothing;
    int companion = 0; // of a ratio: the indicator that shows what it is the ratio of
};

// Those that are read in a way of their own.
enum IntradayIndicatorId {
    IndicatorBidEagerness = 21,
    IndicatorAskEagerness = 22,
    IndicatorMoneyFlow = 36,
    IndicatorBasis = 37,
    IndicatorIntrinsicValue = 44,
    IndicatorTimeValue = 62,
    IndicatorSpread = 63,
    IndicatorVix = 64,
    IndicatorBidsLessTrades = 67,
    IndicatorAsksLessTrades = 68,
    IndicatorOrdersLessTrades = 72,
    IndicatorLargePower = 74,
    IndicatorRetailPower = 75,
    IndicatorLargeMinutePower = 76,
    IndicatorRetailMinutePower = 77,
    IndicatorBorrowable = 78,
};

const IntradayIndicator* FindIntradayIndicator(int id); // also by the ids 501, 502 and 701 to 712; null: none

constexpr int UnknownTypeIndicator = -100;
std::vector<int> GetOfferedIndicators(int symbolType, int subType); // as the chooser lists them
bool IsIndicatorOffered(int symbolType, int subType, int id);
int GetDefaultIndicator(int symbolType, int subType); // 0 for a type without any
