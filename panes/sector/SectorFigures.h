#pragma once

#include "libs/quotes/StockKey.h"

#include <optional>

// In percent and rounded as it is shown, so that nothing reads "-0.00" in the color of a fall.
double SubtractShares(double share, double usual);

// What the table and the bars show of one industry.
struct SectorFigures {
    CString time = "--";
    CString index = "--";
    CString changeText = "--";
    CString changeRatioText = "--";
    std::optional<int> change; // in the decimals of the index
    std::optional<int> changeRatio; // hundredths of a percent
    std::optional<int> turnover; // units of 10,000
    std::optional<double> share; // of the market's turnover, in percent
    std::optional<double> averageShare;

    std::optional<double> GetShareDifference() const;
    // What the bars compare: one of the kinds of CSectorModeData.
    std::optional<double> GetCompared(int kind) const;

    bool operator==(const SectorFigures&) const = default;
    bool IsSameIn(int column, const SectorFigures& other) const; // of SectorColumn
};

// Without a quote of the market there are no shares.
SectorFigures ReadSectorFigures(CStockKey& key, bool hasMarketQuote, bool hasShortTime);
