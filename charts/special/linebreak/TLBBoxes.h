#pragma once

#include "charts/engine/TABar.h"
#include "charts/indicators/LineBreak.h"

#include <span>

struct TLBBox {
    LineBreak::Block block;
    int firstBar = 0; // whose close it starts from
    int lastBar = 0; // that made it
    int GetTop() const { return std::max(block.start, block.end); }
    int GetBottom() const { return std::min(block.start, block.end); }
    bool operator==(const TLBBox&) const = default;
};

// The boxes that a run of bars makes. A bar makes one or none.
class TLBBoxes {
public:
    void Build(std::span<const TABar> bars, int linesToBreak);
    void Update(std::span<const TABar> bars, int firstChanged); // the bars before are those it knows

    int GetCount() const { return static_cast<int>(m_boxes.size()); }
    const TLBBox& operator[](int box) const { return m_boxes[box]; }
    const std::vector<TLBBox>& GetAll() const { return m_boxes; }
    int FindFrom(int bar) const; // the first that this bar or a later one made; the count: none
    bool HasTurned(int box) const; // against the box before; the first one too

private:
    void Add(std::span<const TABar> bars, int from);

    LineBreak m_rule { 1 };
    int m_linesToBreak = 1;
    std::vector<TLBBox> m_boxes;
};
