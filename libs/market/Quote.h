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

    int32_t Get(int field) const { return m_values[unsigned(field) < FieldLimit ? field : 0]; } // no field has the id 0
    void Set(int field, int32_t value) { m_values.at(size_t(field)) = value; }

    double GetNumber(int field) const { return m_numbers[NumberSlot(field)]; } // fields with a double as their value
    template <Field field> void SetNumber(double value)
    {
        static_assert(IsNumber(field), "add it to Numbers");
        m_numbers[NumberSlot(field)] = value;
    }

    static constexpr bool IsNumber(int field) { return NumberSlot(field) != 0; }

private:
    static constexpr int Numbers[] = { FieldBasis, FieldPerShareFigure, FieldEarningsPerShare,
        FieldSecondPerShareFigure, FieldMarketValue, FieldPutCallVolume, FieldPutCallOpenInterest, FieldValue,
        FieldTurnoverShare, FieldVolumeRatio, FieldAverageTurnoverShare, FieldPriceEarnings, FieldExtraContractValue1,
        FieldSpread, FieldSpotVolatility, FieldAmplitude, FieldOutstandingShare, FieldIssuedVolume,
        FieldExtraContractValue2, FieldMinuteBasis, FieldBorrowableVolume };

    static constexpr auto NumberSlots = [] {
        std::array<uint8_t, FieldLimit> slots {};
        uint8_t next = 1; // slot 0 stands for all other fields and is never written
        for (int field : Numbers)
            slots[field] = next++;
        return slots;
    }();

    static constexpr int NumberSlot(int field) { return unsigned(field) < FieldLimit ? NumberSlots[field] : 0; }

    std::array<int32_t, FieldLimit> m_values;
    std::array<double, std::size(Numbers) + 1> m_numbers;
};

}
