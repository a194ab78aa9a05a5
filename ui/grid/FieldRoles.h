#pragma once

#include <algorithm>

// What all tables know about quote fields.

constexpr int FieldAssociatedSymbol = 208;
constexpr int FieldKBar = 253;
constexpr int FieldMessage = 1000; // the column of signal messages; no field of a symbol

// Code, name and the other labels of a symbol.
constexpr bool IsSymbolLabelField(int field)
{
    return field == 1 || field == 2 || (field >= 155 && field <= 157) || field == 164;
}

// Its values are texts, not numbers.
constexpr bool IsTextQuoteField(int field)
{
    constexpr int Others[] = { 81, 99, 100, 134, 135, 207, 208, 380, 382, 385, 386, 393 };
    return IsSymbolLabelField(field) || std::ranges::binary_search(Others, field);
}
