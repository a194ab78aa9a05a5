#pragma once

#include <cstdint>
#include <vector>

// One row of a price-volume distribution.
struct CSession {
    CSession() = default;
    CSession(
        std::int32_t price, std::int32_t high, std::int32_t low, double volume, double innerRatio, double outerRatio)
        : price(price)
        , high(high)
        , low(low)
        , volume(volume)
        , innerRatio(innerRatio)
        , outerRatio(outerRatio)
    {
    }

    std::int32_t price = 0;
    std::int32_t high = 0;
    std::int32_t low = 0;
    double volume = 0;
    double innerRatio = 0;
    double outerRatio = 0;
};

// The volume traded at each price, kept in ascending order of price.
class CSessionArray {
public:
    void fnRemoveAll();
    int fnGetSize() const { return static_cast<int>(m_sessions.size()); }
    // By ascending price, or in the order of fnSortByVolumeEx. Null outside.
    const CSession* fnGetSession(int index, bool byPrice = true) const;

    // Adds a trade to its price's row; 0 = refused. The first admits prices at or below 0 (spreads).
    int fnReplaceTick(std::int32_t price, double volume);
    int fnReplaceTickVerT(std::int32_t price, double volume);
    int fnAddRangeVerT(const CSession& session);
    void fnAppendArray(const CSessionArray& other); // equal prices are summed

    // Merges neighbouring prices until at most that many rows remain: equal bands of the price range, each named by the
    // price of its largest volume.
    void fnShrink(int count);
    void fnSortByVolumeEx(); // largest first
    double fnGetMaxVolume() const;

private:
    CSession& RowAt(std::int32_t price);

    std::vector<CSession> m_sessions;
    std::vector<int> m_byVolume;
};
