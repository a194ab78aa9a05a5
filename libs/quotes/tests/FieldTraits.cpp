/*
 * Sets each whole-number field of a quote to 1 and reads it back, so that a field added without
 * room in the quote fails here with its number. Fields of other kinds and those listed as kept
 * elsewhere are passed over.
 */
#include "libs/quotes/FieldTraits.h"

#include "libs/market/FieldSet.h"
#include "libs/market/Quote.h"

#include <gtest/gtest.h>

TEST(FieldTraits, AQuoteHasRoomForEachWholeNumber)
{
    using enum market::Field;
    // Those of records, and the rates, which are the prices of a currency.
    constexpr FieldSet elsewhere { FieldOrderSide, FieldRate, FieldPreviousRate,
        { FieldBarOpen, FieldBarTotalVolume } };
    market::Quote quote;
    for (int field = 0; field < market::FieldLimit; ++field) {
        auto kind = GetFieldKind(field);
        if (kind == FieldKind::Number || kind == FieldKind::Text || quote.IsNumber(field) || elsewhere.Has(field))
            continue;
        quote.Set(field, 1);
        EXPECT_EQ(quote.Get(field), 1) << "add field " << field << " to Quote::Ranges";
    }
}
