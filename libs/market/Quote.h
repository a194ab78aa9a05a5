#pragma once

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/market/Types.h"

#include <algorithm>
#include <array>

namespace market {

// The fields of one symbol at one moment. Fields with a text as their value stand in Symbol or Feed::QuoteText;
// option values come from Pricing.h.
class Quote {
public:
    Moment moment = 0;
    int32_t date = 0; // trading date yyyymmdd, 0 none
    int32_t endDate = 0; // date of the session that closes the day

    Quote() { Clear(); }

    void Clear()
    {
        date = endDate = 0;
        m_values.fill(NoValue);
        m_numbers.fill(NoNumber);
    }

    int32_t Get(int field) const { return m_values[Slot(field)]; }
    double GetNumber(int field) const { return m_numbers[NumberSlot(field)]; } // fields with a double as their value

    void Set(int field, int32_t value)
    {
        if (auto slot = Slot(field))
            m_values[slot] = value;
    }

    void SetNumber(int field, double value)
    {
        if (auto slot = NumberSlot(field))
            m_numbers[slot] = value;
    }

    static constexpr bool IsNumber(int field) { return NumberSlot(field) != 0; }

private:
    struct Range {
        int first, last;
    };

    static constexpr Range Ranges[] = { { 3, 65 }, { 72, 85 }, { 96, 98 }, { 101, 102 }, { 106, 107 }, { 110, 112 },
        { 115, 128 }, { 149, 154 }, { 161, 171 }, { 176, 186 }, { 193, 204 }, { 210, 211 }, { 226, 260 }, { 268, 270 },
        { 302, 311 }, { 347, 357 }, { 375, 378 }, { 393, 416 }, { 467, 480 }, { 535, 535 }, { 670, 699 }, { 714, 723 },
        { 794, 801 }, { 826, 873 }, { 960, 960 }, { 1001, 1004 } };
    static constexpr int Numbers[]
        = { 66, 129, 130, 131, 132, 145, 146, 158, 159, 160, 177, 206, 214, 217, 219, 225, 272, 273, 476, 644, 976 };

    static constexpr int ValueCount = [] {
        int count = 1; // slot 0 stands for all fields without an integer and is never written
        for (auto range : Ranges)
            count += range.last - range.first + 1;
        return count;
    }();

    static constexpr auto Slots = [] {
        std::array<uint16_t, FieldLimit> slots {};
        uint16_t next = 1;
        for (auto range : Ranges)
            for (int field = range.first; field <= range.last; ++field)
                slots[field] = next++;
        return slots;
    }();

    static constexpr auto NumberSlots = [] {
        std::array<uint8_t, FieldLimit> slots {};
        uint8_t next = 1;
        for (int field : Numbers)
            slots[field] = next++;
        return slots;
    }();

    static constexpr int Slot(int field) { return unsigned(field) < FieldLimit ? Slots[field] : 0; }
    static constexpr int NumberSlot(int field) { return unsigned(field) < FieldLimit ? NumberSlots[field] : 0; }

    std::array<int32_t, ValueCount> m_values;
    std::array<double, std::size(Numbers) + 1> m_numbers;
};

}
