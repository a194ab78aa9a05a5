/*
 * Feeds closes to the line-break rule and records for each new block which bars it spans. m_rule
 * and m_boxes hold the same blocks in the same order, so Update cuts both to one length before it
 * adds the changed bars again.
 */
#include "charts/special/linebreak/TLBBoxes.h"

void TLBBoxes::Build(std::span<const TABar> bars, int linesToBreak)
{
    m_linesToBreak = std::max(linesToBreak, 1);
    m_rule = LineBreak(m_linesToBreak);
    m_boxes.clear();
    Add(bars, 0);
}

void TLBBoxes::Update(std::span<const TABar> bars, int firstChanged)
{
    if (firstChanged <= 0)
        return Build(bars, m_linesToBreak);
    m_boxes.resize(static_cast<size_t>(FindFrom(firstChanged)));
    m_rule.KeepFirst(m_boxes.size());
    Add(bars, firstChanged);
}

void TLBBoxes::Add(std::span<const TABar> bars, int from)
{
    for (int bar = from; bar < std::ssize(bars); ++bar) {
        if (!m_rule.Add(bars[bar].close))
            continue;
        TLBBox box { m_rule.GetBlocks().back(), 0, bar };
        if (int count = GetCount(); count > 0) {
            bool turns = box.block.IsRising() != m_boxes.back().block.IsRising();
            // A turning box starts as many boxes back as the rule has lines: with 5 boxes and 3
            // lines, where box 2 ended. One that goes on starts where box 4 did.
            box.firstBar = m_boxes[turns ? std::max(count - m_linesToBreak, 0) : count - 1].lastBar;
        }
        m_boxes.push_back(box);
    }
}

int TLBBoxes::FindFrom(int bar) const
{
    // Works by bisection, as later boxes have later bars.
    return static_cast<int>(std::ranges::lower_bound(m_boxes, bar, {}, &TLBBox::lastBar) - m_boxes.begin());
}

bool TLBBoxes::HasTurned(int box) const
{
    return box == 0 || (*this)[box].block.IsRising() != (*this)[box - 1].block.IsRising();
}
