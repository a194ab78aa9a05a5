#pragma once

#include "charts/indicators/Calculation.h"
#include "libs/quotes/StockKey.h"

// The records of one data series of a symbol, laid beside its bars.
class SeriesData {
public:
    SeriesData(const IndicatorSpec& spec, const CTAIndexArgument& argument, CStockKey& symbol, int frequency);

    void Load(std::span<const TABar> bars);
    void Update(std::span<const TABar> bars, int firstChanged); // from the live quote

    std::span<const Figures> GetFigures() const { return m_figures; } // one for each bar
    double GetTradingUnit();

private:
    void Fetch(std::span<const TABar> bars, int first);
    std::optional<TAData> ReadInstant();
    void MergeInstant(std::span<const TABar> bars);

    CTAStockKey m_key;
    int m_kind;
    int m_frequency;
    int m_restoredFrequency = 0; // of the bars, when the figures are prices that lie among them
    CString m_text;
    bool m_isSupported = false;
    std::vector<Figures> m_figures;
    TAData m_newest; // as the service has it, without today
};
