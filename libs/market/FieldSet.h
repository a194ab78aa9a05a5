#pragma once

#include "libs/market/Fields.h"

#include <array>
#include <initializer_list>

// One field id, or all from `first` to `last`.
struct FieldRun {
    constexpr FieldRun(int field)
        : FieldRun(field, field)
    {
    }
    constexpr FieldRun(int first, int last)
        : first(first)
        , last(last)
    {
    }

    int first;
    int last;
};

// The five fields of one side of a depth.
constexpr FieldRun Levels(market::Field best)
{
    return { best, LastLevel(best) };
}

// Something for every quote field, made at compile time. Fields that no row names have Value {}; none stands in two.
template <class Value> class FieldTable {
public:
    struct Row {
        Value value;
        std::initializer_list<FieldRun> fields;
    };

    constexpr FieldTable(std::initializer_list<Row> rows)
    {
        for (auto& row : rows) {
            for (auto run : row.fields) {
                for (int field = run.first; field <= run.last; ++field)
                    m_values[field] = m_values[field] == Value {} ? row.value : throw "a field with two rows";
            }
        }
    }

    constexpr const Value& operator[](int field) const
    {
        return m_values[field >= 0 && field < market::FieldLimit ? field : 0]; // no field has the id 0
    }

private:
    std::array<Value, market::FieldLimit> m_values {};
};

class FieldSet {
public:
    constexpr FieldSet(std::initializer_list<FieldRun> fields)
        : m_table({ FieldTable<bool>::Row { true, fields } })
    {
    }

    constexpr bool Has(int field) const { return m_table[field]; }

private:
    FieldTable<bool> m_table;
};

// Code, name and the other labels of a symbol.
constexpr bool IsSymbolLabelField(int field)
{
    using enum market::Field;
    return field == FieldId || field == FieldName || field == FieldFullName || field == FieldShortEnglishName
        || field == FieldFullEnglishName || field == FieldShortName;
}
