#pragma once

#include "ui/intraday/DayPlot.h"

// The path of a series' prices over a plot. On a time axis it starts at the left edge, on the level of its reference.
struct PriceLine {
    enum Shape {
        Closes, // from close to close
        Strokes, // through open, high, low and close of each slot
        Band, // only as far as a slot leaves the range of the one before
    };

    // Calls `visit` for at least all stretches that reach between `left` and `right`, with the change of their slot's
    // close.
    void Trace(
        const DayPlot& plot, int left, int right, const std::function<void(CPoint, CPoint, int change)>& visit) const;
    bool PassesThrough(const DayPlot& plot, CPoint point) const; // or within a pixel of it

    DaySlots slots;
    int reference = 0;
    int width = 1;
    Shape shape = Closes;
    bool endsInStub = false; // a short level stretch at the last close
    double factor = 1; // turns another symbol's prices into those of the plot
};
