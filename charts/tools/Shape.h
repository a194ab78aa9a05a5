#pragma once

#include "platform/afx.h"

#include <optional>
#include <vector>

struct Segment {
    CPoint from;
    CPoint to;
    bool operator==(const Segment&) const = default;
};

// What of a line lies in the box, edges included.
std::optional<Segment> ClipSegment(Segment line, const CRect& box);
std::optional<Segment> ClipRay(Segment line, const CRect& box); // runs on behind `to`
std::optional<Segment> ClipEndlessLine(Segment line, const CRect& box);

// A figure in pixels: the same for drawing it, tracking it and hitting it.
struct Shape {
    enum class Pen { Own, Dotted, DottedInDefaultColor };
    struct Stroke {
        std::vector<CPoint> points;
        Pen pen = Pen::Own;
        bool operator==(const Stroke&) const = default;
    };

    enum class Place { OnValueAxis, OnTimeAxis, AboveLine, BelowPoint };
    struct Label {
        CString text;
        CPoint at;
        Place place = Place::BelowPoint;
        int ceiling = 0; // above a line: it is left out unless it stays below this row
        bool operator==(const Label&) const = default;
    };

    CRect clip;
    std::vector<Stroke> strokes;
    std::vector<Label> labels;
    std::vector<CPoint> body; // a filled polygon
    CRect textBox;
    CRect band; // inverted

    void Add(std::optional<Segment> line, Pen pen = Pen::Own);
    void AddOutline(std::vector<CPoint> corners, Pen pen = Pen::Own);
    bool IsHitBy(CPoint point) const;
    bool operator==(const Shape&) const = default;
};
