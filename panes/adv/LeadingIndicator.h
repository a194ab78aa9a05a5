#pragma once

#include "platform/text/string.h"
#include "util/Values.h"

#include <array>

class CStockKey;

// One moment of an indicator. NoNumber: no value.
struct LeadingRecord {
    enum Value { First, Second, Third };

    int time = 0;
    std::array<double, 3> values { NoNumber, NoNumber, NoNumber };
};

// How one of an indicator's values is read, drawn and told.
struct LeadingValue {
    enum Shape { None, Line, Bars };
    enum Unit { Points, Percent, Money, Issues };

    Shape shape = None;
    Unit unit = Points;
    int set = 0; // of the index, since the open
    int latestSet = 0; // of the newest sample
    int field = 0;
    int otherField = 0; // of a ratio: what the field is a part of, beside it
    int color = 0;
    UINT caption = 0;
    UINT name = 0; // 0: the indicator's own

    bool IsRatio() const { return otherField != 0; }
    double Read(CStockKey& key, int set, int index) const;
    CString Format(double value, bool isSample = false) const; // with its unit
};

// The indicators that a pane can show. Pages store their numbers.
struct LeadingIndicator {
    static constexpr int Count = 12, OfferedCount = 10;

    int id = 0;
    const char* index = "";
    std::array<LeadingValue, 3> values;

    static const LeadingIndicator& Get(int id); // the first for a number that means nothing

    CString GetName() const;
    bool HasSamples() const { return id <= OfferedCount; } // else only a chart since the open
    bool HasVolume() const { return values[1].shape == LeadingValue::Bars; }
    std::vector<int> GetSets(bool ofSamples) const;
    int CountRecords(CStockKey& key) const; // since the open
    LeadingRecord Read(CStockKey& key, int index) const;
    LeadingRecord ReadSample(CStockKey& key) const;
};
