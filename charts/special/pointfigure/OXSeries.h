#pragma once

#include "charts/engine/BarSeries.h"

#include <array>

// Prices of this chart count ten-thousandths, whatever decimals the symbol has. They outgrow 32 bits at 214,748.
using BoxPrice = std::int64_t;
constexpr BoxPrice BoxPriceUnit = 10000;
BoxPrice NormalizePrice(int price, int decimals);

// Of X for rising and O for falling prices.
struct OXColumn {
    bool isRising = false;
    // The bar at which it starts.
    int Date = 0; // yyyymmdd
    int Time = 0; // hhmmss
    int Seq = 0; // among the columns that start on that date, from 0
    // Both on the box grid.
    BoxPrice Bottom = 0;
    BoxPrice Top = 0;
    // Of its bars. The close is the latest high or low, whichever way the column goes.
    BoxPrice Open = 0;
    BoxPrice High = 0;
    BoxPrice Low = 0;
    BoxPrice Close = 0;

    BoxPrice GetEnd() const { return isRising ? Top : Bottom; } // where it grows
    bool operator==(const OXColumn&) const = default;
};

// Turns bars into columns: a column goes on while prices fill further boxes, and the next one begins when they have
// come back by so many.
class OXBuilder {
public:
    struct Rule {
        BoxPrice BoxSize = 1;
        int Reversal = 1;
        int decimals = 0; // of the bars' prices
        bool isOfTicks = false; // their first column starts with the first whole box
    };

    explicit OXBuilder(const Rule& rule)
        : m_rule(rule)
    {
    }

    void Add(const TABar& bar);
    void Undo(); // the last bar; once after each Add
    const std::vector<OXColumn>& GetColumns() const { return m_columns; }
    const Rule& GetRule() const { return m_rule; }
    // The lowest and the highest box of all columns; without one, those that hold the prices so far.
    BoxPrice GetMinBox() const { return m_columns.empty() ? FindBox(m_state.LowRun) : m_state.MinBox; }
    BoxPrice GetMaxBox() const { return m_columns.empty() ? FindBox(m_state.HighRun) : m_state.MaxBox; }
    bool IsEmpty() const { return !m_state.hasBars; }

private:
    struct State {
        bool hasBars = false;
        int Date = 0;
        int Time = 0;
        int DateSeq = 0;
        BoxPrice FirstHigh = 0;
        BoxPrice FirstLow = 0;
        BoxPrice HighRun = 0;
        BoxPrice LowRun = 0;
        BoxPrice MinBox = 0;
        BoxPrice MaxBox = 0;
        BoxPrice PrevBox = 0;
    };
    struct Bar {
        const TABar& source;
        BoxPrice high;
        BoxPrice low;
        BoxPrice close;
        BoxPrice FloorBox; // the boxes that its range fills completely lie between these
        BoxPrice CeilBox;
    };

    BoxPrice FindBox(BoxPrice price) const { return price / m_rule.BoxSize * m_rule.BoxSize; }
    void StartFirstColumn(const Bar& bar);
    bool StartFromTicks(const Bar& bar, OXColumn& first);
    bool StartFromBars(const Bar& bar, OXColumn& first);
    void Turn(const Bar& bar);

    Rule m_rule;
    std::vector<OXColumn> m_columns;
    State m_state;
    // Before the last bar, which changes the last column or adds one.
    State m_stateBefore;
    std::optional<OXColumn> m_columnBefore;
    size_t m_countBefore = 0;
};

// The point-and-figure columns of a symbol, with today's trades in them.
class COXSeries {
public:
    // The settings' values of these charts.
    enum Parameter { BoxMode, BoxValue, Reversal };
    enum BoxModeValue { FixedBox, BoxOfPrice }; // 1/10000 price units; ten-thousandths of the price
    using Parameters = std::array<int, 3>;

    // The key must outlive it, or the next Load or Clear. False: there are no bars.
    bool Load(CStockKey& key, int frequency, const Parameters& parameters, int leastColumns);
    void Clear();
    bool HasOlder() const { return m_bars.HasOlder(); }
    int LoadOlder(int leastColumns); // how many more there are; the oldest may be others now
    enum class Change { None, Newest, Withdrawn }; // the last: load anew
    Change Update();

    const BarSeries& GetBars() const { return m_bars; }
    const std::vector<OXColumn>& GetColumns() const { return m_builder.GetColumns(); }
    int GetCount() const { return static_cast<int>(GetColumns().size()); }
    std::optional<int> Find(int date, int sequence) const;
    const OXBuilder& GetBuilder() const { return m_builder; }
    BoxPrice GetBoxSize() const { return m_builder.GetRule().BoxSize; }

private:
    void Rebuild();

    BarSeries m_bars;
    OXBuilder m_builder { {} };
};

// Of a box that is a share of the price, that price counts.
BoxPrice ComputeBoxSize(const COXSeries::Parameters& parameters, BoxPrice reference);
