#pragma once

#include "libs/market/FieldSet.h"

// What all tables know about quote fields.

using market::FieldKBar;
using market::FieldMessage;

// Its values are texts, not numbers.
inline bool IsTextQuoteField(int field)
{
    using enum market::Field;
    static constexpr FieldSet Others { FieldCurrency, FieldBank, FieldSecondBank, FieldCompanyText,
        FieldSecondCompanyText, FieldWarrantKind, FieldUnderlying, FieldExtraText1, FieldExtraText2, FieldExtraText3,
        FieldExtraText4, FieldCloseDelay };
    return IsSymbolLabelField(field) || Others.Has(field);
}
