#pragma once

#include "ui/intraday/DaySeries.h"

// The trades of a symbol, or the records of another set with times and prices, in the order of a day's axis. A light
// view: key and axis have to outlive it. Searches bisect.
class TickList {
public:
    TickList(CStockKey& key, const TimeAxis& axis, int set = market::SetTrades)
        : m_key(key)
        , m_axis(axis)
        , m_set(set)
    {
    }

    CStockKey& GetKey() const { return m_key; }
    int GetTickCount() const;
    int GetTickField(int tick, int field) const;
    CString GetTickFieldText(int tick, int field, int mode = 0) const;
    int GetTime(int tick) const { return GetTickField(tick, market::FieldTime); }
    int GetPrice(int tick) const; // INT_MIN: none
    int GetVolume(int tick) const; // in trading units

    CString DescribeTrade(int tick) const; // with the day's prices, for the status bar

    int CountUpTo(int time) const; // that time included
    std::optional<int> FindLastAtOrBefore(int time) const; // with a price
    // The last of those on the nearest pixel column; of two as near, the later. None without ticks.
    std::optional<int> FindNearestToX(const CRect& area, int x) const;

    // For a TickAxis: a slot for each tick from `first` on.
    std::vector<DaySlot> ReadSlots(int first, const MarkedTrades* marked = nullptr) const;
    // Its price at the time of each of another symbol's slots.
    std::vector<DaySlot> SampleAt(DaySlots slots) const;

private:
    // How many ticks at the front satisfy it; one without a time counts as the one before it.
    int CountWhile(const std::function<bool(int time)>& isBefore) const;

    CStockKey& m_key;
    const TimeAxis& m_axis;
    int m_set;
};

std::unique_ptr<CStockKey> OpenStockKey(const CString& symbol); // with its quote; null: unknown
// The single trades of Hong Kong stocks are for real-time users.
bool AreTradesWithheld(const CStockAttr& symbol);
