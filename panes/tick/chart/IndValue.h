#pragma once

#include "panes/tick/chart/IndicatorCatalog.h"
#include "ui/intraday/DaySeries.h"

struct IndValueItem {
    int position = 0; // as of a DaySlot
    int Time = 0;
    std::array<double, 3> Value { NoNumber, NoNumber, NoNumber };
    bool operator==(const IndValueItem&) const = default;
};

// The values of an intraday indicator: one item for each minute with data, the state of its last record, or in
// tick-axis mode one for each second. Each pass reads the new records, and the one before them again.
class CIndValue {
public:
    // Subscribes the indicator's data sets on the key, which has to outlive it.
    CIndValue(const IntradayIndicator& indicator, CStockKey& key, const TimeAxis& axis, bool isTickAxisMode);

    std::optional<int> Calculate(); // the position of the first item that has changed, if any
    bool IsFedBy(const char* otherSymbol) const; // the underlying, the index of its volatility

    const IntradayIndicator& GetIndicator() const { return m_indicator; }
    IntradayIndicator::LineStyle GetLineStyle() const { return m_indicator.GetLineStyle(m_type); }
    std::size_t GetFirstDrawnValue() const;
    std::span<const IndValueItem> GetItems() const { return m_items; }
    const IndValueItem* FindItemOfTrade(int time) const; // the newest that there was at that time; null: none

private:
    bool IsWithheld() const;
    int CountRecords(CStockKey& source) const;
    int GetPosition(int time) const;
    std::optional<IndValueItem> ReadRecord(CStockKey& source, int index) const;
    double ReadField(CStockKey& source, int index, int field) const;
    void ReadOwnValues(CStockKey& source, int index, IndValueItem& item) const;
    void ReadPower(int index, IndValueItem& item) const;
    bool Store(const IndValueItem& item);

    const IntradayIndicator& m_indicator;
    CStockKey& m_key;
    int m_type;
    const IntradayIndicator::Source& m_source;
    TimeAxis m_axis;
    int m_itemSeconds;
    int m_processedCount = 0;
    std::vector<IndValueItem> m_items;
};

// The volatility index is computed at the hours of another market.
void ExtendSessionsForVix(CStockKey& key, TimeAxis& axis);
