#pragma once

#include "libs/market/FieldSet.h"
#include "libs/quotes/FieldTraits.h"

// What all tables know about quote fields.

using market::FieldKBar;
using market::FieldMessage;

// Its values are texts, not numbers.
inline bool IsTextQuoteField(int field)
{
    auto face = GetFieldTraits(field).face;
    return face == FieldFace::Text || face == FieldFace::Name;
}

// A price with the state of trading beside it.
inline bool IsTradePriceField(int field)
{
    return GetFieldTraits(field).face == FieldFace::TradePrice || field == market::FieldRate;
}
