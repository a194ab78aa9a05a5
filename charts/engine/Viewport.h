#pragma once

#include "pages/pane/ChartGeometry.h"

// Which bars a chart shows and where. Bars count from the oldest loaded one; blank slots follow the newest. Every x of
// a chart comes from here, so that bars, marks, tools and repainted columns agree to the pixel.
class Viewport {
public:
    // The slots lie between these pixels; what is left over is shared by both sides. Keeps the last slot's bar.
    void SetBand(int left, int right, int barWidth);
    void SetBlankSlots(int count) { m_wantedBlank = count; }

    void Reset(int barCount); // shows the newest bars
    // A view of the newest bar follows: at once, or only when the blank slots are used up. Whether it moved.
    bool Append(int added, bool usesBlankFirst);
    void Prepend(int added); // stays on its bars
    bool ScrollBy(int bars) { return ScrollTo(m_first + bars); }
    bool ScrollTo(int first);

    int GetFirst() const { return m_first; }
    int GetLast() const { return m_first + m_capacity - 1; } // may be a blank slot
    int GetCapacity() const { return m_capacity; }
    int GetBarCount() const { return m_barCount; }
    int GetBarWidth() const { return m_barWidth; }
    int GetBlankSlots() const;
    int GetMaxFirst() const;
    BarSpan GetShownBars() const; // with data
    bool ShowsNewest() const { return GetLast() >= m_barCount - 1; }
    bool ShowsAll() const { return GetMaxFirst() == 0; }

    int SlotLeft(int bar) const { return m_left + (bar - m_first) * m_barWidth; }
    int BarToX(int bar) const { return SlotLeft(bar) + m_barWidth / 2; }
    int XToBar(int x) const;
    BarSpan GetBarsBetween(int left, int right) const; // the shown ones that touch these pixels

    bool operator==(const Viewport&) const = default;

private:
    int m_left = 0;
    int m_barWidth = 1;
    int m_capacity = 1;
    int m_wantedBlank = 0;
    int m_barCount = 0;
    int m_first = 0;
};
