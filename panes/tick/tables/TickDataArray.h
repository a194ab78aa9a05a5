#pragma once

#include <algorithm>
#include <climits>
#include <cstdint>
#include <vector>

struct CTickData {
    int price = INT_MIN;
    int volume = 0;
};

// The waiting orders of one side. Entries of the same price are not merged.
class CTickDataArray {
public:
    void Add(CTickData entry)
    {
        m_entries.push_back(entry);
        m_totalVolume += entry.volume;
    }
    void SortByPrice() { std::ranges::stable_sort(m_entries, {}, &CTickData::price); } // the lowest first

    int GetLastIndex() const { return static_cast<int>(m_entries.size()) - 1; }
    const CTickData& operator[](int index) const { return m_entries[index]; }
    std::int64_t GetTotalVolume() const { return std::max<std::int64_t>(m_totalVolume, 0); }

private:
    std::vector<CTickData> m_entries;
    std::int64_t m_totalVolume = 0;
};
