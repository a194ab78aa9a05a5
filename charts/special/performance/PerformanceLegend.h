#pragma once

#include "charts/engine/ChartFrame.h"
#include "ui/TradingState.h"

#include <functional>

// The names of the compared symbols with what they cost and how they have done, in as many rows as they need.
class PerformanceLegend {
public:
    struct Entry {
        CString symbol;
        CString name;
        COLORREF color = 0;
        std::optional<StateBadge> badge;
        CString badgeTip;
        CString price; // empty: the names alone
        CString change;
        // Where its parts lie; empty where there was no room.
        CRect badgeRect, nameRect, alertRect, priceRect, changeRect;
    };

    // Gives the height. Where that is more than the room, prices go first, then changes, then the last names.
    int LayOut(const ChartLook& look, CSize room, std::vector<Entry> entries, bool hasAlertMarks);
    void Draw(CDC& dc, const ChartLook& look) const;

    const std::vector<Entry>& GetEntries() const { return m_entries; }

private:
    std::vector<Entry> m_entries;
};

// Cut to the width, with up to three points for what is missing. Empty where not even the first digit fits.
CString ShortenPrice(const CString& price, int width, const std::function<int(const CString&)>& measure);
