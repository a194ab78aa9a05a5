#pragma once

#include "libs/market/Fields.h"
#include "libs/market/Types.h"

#include <bit>
#include <memory>

namespace market {

// The columns of a data set: one field each, in storage order.
class SetLayout {
public:
    static constexpr int MaxFields = 24;

    SetLayout(std::initializer_list<int> fields);

    int FieldCount() const { return m_count; }
    int FieldAt(int column) const { return m_fields[column]; }
    int ColumnOf(int field) const { return unsigned(field) < FieldLimit ? m_columns[field] - 1 : -1; } // -1 none

private:
    int m_count = 0;
    std::array<int16_t, MaxFields> m_fields = {};
    std::array<uint8_t, FieldLimit> m_columns = {};
};

// The records of one data set, stored by column. Blocks are shared between copies and never move, so a copy costs
// little and stays as it was while the original grows: a record that a copy may hold is never written in place.
// Texts are stored as numbers, see Text. Fields with a double as their value hold it in price units.
class Records {
public:
    Records() = default;
    Records(Records&&) = default;
    Records& operator=(Records&&) = default;
    Records(const Records&);
    Records& operator=(const Records& other) { return *this = Records(other); }

    int Size() const { return m_size; }
    const SetLayout* Layout() const { return m_layout; }

    int32_t Get(int index, int field) const
    {
        int column = m_layout ? m_layout->ColumnOf(field) : -1;
        return column < 0 || unsigned(index) >= unsigned(m_size) ? NoValue : *Cell(index, column);
    }

    static const std::string& Text(int32_t number); // "" for NoValue and unknown numbers
    static int32_t TextNumber(std::string_view text); // the same number for the same text

    // For feeds.
    void Reset(const SetLayout&, SymbolNo, int32_t date);
    bool IsOf(const SetLayout& layout, SymbolNo symbol, int32_t date) const
    {
        return m_layout == &layout && m_symbol == symbol && m_date == date;
    }
    void Append(std::initializer_list<int32_t> values) { Append(values.begin()); }
    void Append(const int32_t* values); // one for each column

    void Truncate(int size); // the last record of a running minute is written again

    // What the feed needs to go on from here; kept with the records, of no meaning to readers.
    int64_t cursor = 0;
    int64_t revision = 0;

private:
    static constexpr int FirstBlock = 32;

    struct Place {
        int block, capacity, offset;
    };

    static Place PlaceOf(int index)
    {
        auto position = unsigned(index) + FirstBlock;
        int block = std::bit_width(position) - std::bit_width(unsigned(FirstBlock));
        return { block, FirstBlock << block, int(position) - (FirstBlock << block) };
    }

    int32_t* Cell(int index, int column) const
    {
        auto place = PlaceOf(index);
        return m_blocks[place.block].get() + size_t(column) * place.capacity + place.offset;
    }

    const SetLayout* m_layout = nullptr;
    SymbolNo m_symbol = NoSymbol;
    int32_t m_date = 0;
    int m_size = 0;
    int m_written = 0; // records before this one may be part of a copy
    std::vector<std::shared_ptr<int32_t[]>> m_blocks; // each twice as long as the one before it
};

}
