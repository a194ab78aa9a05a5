#pragma once

#include "ui/intraday/PriceLine.h"

class CTickModeData;

// What an intraday chart shows of a symbol, and how. A kind of chart begins with Read and changes what it has of its
// own.
struct TickChartOptions {
    // What the settings ask for, as far as the symbol has it.
    static TickChartOptions Read(CTickModeData& settings, CStockKey& key);
    static TickChartOptions ReadPricesOnly(const CTickModeData& settings, CStockKey& key);
    bool operator==(const TickChartOptions&) const = default;

    CString symbol;
    ChartFamily family = ChartFamily::Main;
    TimeAxis sessions;
    int tradeSet = market::SetTrades;
    SeriesSource minutes;

    bool hasTickAxis = false;
    bool prefersSeconds = false; // slots shorter than a minute, where the screen has room for them
    PriceLine::Shape shape = PriceLine::Band;
    int lineWidth = 2;
    bool showsDirection = false;
    int scaleMode = ScaleOfSymbol;
    int percent = 5;
    bool labelsPercents = false;

    VolumeLayout volume = VolumeLayout::None;
    bool isVolumeLogarithmic = false;
    int indicator = 0;

    std::vector<CString> benchmarks;
    bool areBenchmarksAbsolute = false; // by their prices, not by their change

    bool isTransparent = false; // over the window's own background
    bool showsStatus = false;
    bool showsAverage = false;
    bool showsSpread = false;
    // The symbol's other prices as a second line: of its odd lots, or of the board lots beside these. 0: none
    int otherPriceSet = 0;
    bool showsOddDifference = false;
    bool showsCdp = false;
    bool marksPrices = false;
    bool marksVolume = false;
};

bool HasOddLotSession(const CStockAttr* symbol);
