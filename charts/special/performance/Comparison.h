#pragma once

#include "charts/engine/BarSeries.h"
#include "charts/special/performance/EffectModeData.h"

class CStockAttr;
class DataNotify;

// As users of its exchange write them.
CString FormatPriceOf(const CStockAttr& symbol, int price);
CString FormatChangeOf(const CStockAttr& symbol, int change); // without its sign

// A performance pane's symbols with their data: the main one, then those that it is compared with.
class Comparison {
public:
    struct Symbol {
        CString id; // empty: a free place
        std::unique_ptr<CStockKey> key; // null for an unknown symbol
        BarSeries bars;
    };
    static constexpr size_t SymbolCount = 1 + CEffectModeData::MostOthers;

    void Load(const CEffectModeData& settings); // keeps what hasn't changed
    void Reload(const CEffectModeData& settings); // all of it
    void Clear();

    enum class Change { None, Quote, Data };
    Change OnDataNotify(const DataNotify& notify, const CEffectModeData& settings);

    const std::array<Symbol, SymbolCount>& GetSymbols() const { return m_symbols; }
    bool IsComplete() const; // every symbol is known, and shown on its present board
    CStockKey* GetMainKey() const { return m_symbols.front().key.get(); }
    const PerformanceLines& GetLines() const { return m_lines; } // in the same order

private:
    void LoadBars(Symbol& symbol, int frequency);
    void BuildLines(const CEffectModeData& settings);

    std::array<Symbol, SymbolCount> m_symbols;
    PerformanceLines m_lines;
    int m_frequency = 0;
};
