#pragma once

#include <algorithm>
#include <optional>
#include <vector>

// Says whether the trend goes on or has turned.
constexpr unsigned GetTrendText(bool isRising, bool hasTurned)
{
    constexpr unsigned StillRising = 41196, StillFalling = 41197, TurnedRising = 41198, TurnedFalling = 41199;
    return hasTurned ? (isRising ? TurnedRising : TurnedFalling) : (isRising ? StillRising : StillFalling);
}

// The rule of line-break charts: a close beyond the last block adds one; against the trend it must pass that many.
class LineBreak {
public:
    struct Block {
        int start = 0;
        int end = 0;
        bool IsRising() const { return end > start; }
        bool operator==(const Block&) const = default;
    };

    explicit LineBreak(int blocksToBreak)
        : m_blocksToBreak(blocksToBreak)
    {
    }

    bool Add(int close); // whether it opened a block
    void KeepFirst(size_t count) { m_blocks.resize(std::min(count, m_blocks.size())); } // as if the others never came
    const std::vector<Block>& GetBlocks() const { return m_blocks; }

private:
    std::optional<int> FindStart(int close) const;

    int m_blocksToBreak;
    std::optional<int> m_firstClose;
    std::vector<Block> m_blocks;
};
