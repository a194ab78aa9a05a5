#pragma once

#include "ui/table/ValueCell.h"

#include <map>

class CStockKey;

// By how much the volume of each depth level, and of each side, moved at the last change of the book. When a price has
// moved, nothing is comparable and all changes are 0.
class BestQuoteChanges {
public:
    // True when the book differs from the one last seen. Five levels, or ten.
    bool UpdateBestQuoteChanges(CStockKey& key, int levels = 5);
    void ResetBestQuotes() { m_bestQuotes.clear(); }

    // In shares, by the field of a level's volume, FieldBidVolumeSum or FieldAskVolumeSum.
    std::int64_t GetChange(int field) const;
    ValueCell GetChangeCell(CStockKey& key, int field) const; // in the unit of the volume beside it; empty for none

private:
    struct BestQuoteEntry {
        int price = 0;
        std::int64_t value = 0;
        std::int64_t change = 0;
    };

    std::map<int, BestQuoteEntry> m_bestQuotes;
};
