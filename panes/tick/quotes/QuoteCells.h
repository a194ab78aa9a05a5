#pragma once

#include "ui/table/DepthLadder.h"

#include <set>
#include <span>

class BestQuoteChanges;

constexpr int ColorSuspended = 470, ColorTrialMark = 474;
constexpr int FieldBidAskRatio = 1000; // of a market index; the panel works it out

// A symbol's quote at this moment, as the labels and values of a panel.
class QuoteCells {
public:
    // A market index may leave out its warrants; GetWarrantlessSets have to be subscribed then.
    QuoteCells(CStockKey& key, const CColorSet& colors, bool excludesWarrants = false);

    ValueCell GetFieldLabel(int field) const;
    MarkedCell GetFieldValue(int field) const;

private:
    ValueCell ReadValue(int field) const;
    ValueCell ReadText(int field, int color = ColorValue) const;
    ValueCell ReadTime() const;
    ValueCell ReadLastVolume() const;
    ValueCell ReadTradedValue() const;
    std::optional<ValueCell> ReadOfMarketIndex(int field) const;
    int ReadMarketTotal(int field) const;
    int ReadLastRecord(int set, int field) const;
    int GetSource(int field) const;
    void MarkPrice(MarkedCell& cell) const;

    CStockKey& m_key;
    const CColorSet& m_colors;
    PriceLimits m_limits;
    int m_type;
    bool m_showsTrial;
    bool m_excludesWarrants;
};

std::span<const int> GetWarrantlessSets();
char GetTickMark(int price, int previousPrice);
// As much of it as the user may see.
DepthBlock ReadDepth(CStockKey& key, int levels, const BestQuoteChanges* changes = nullptr);
int GetDepthLevels(const CStockKey& key); // 0 to 5
