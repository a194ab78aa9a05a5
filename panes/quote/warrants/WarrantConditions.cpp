/*
 * Checks the conditions while they are still text and turns them into numbers. CheckConditions
 * compares the three inputs with Ranges and builds one message for all that are wrong;
 * WarrantAssumptions::Of reports nothing and replaces what it can't read with NoNumber or 0 days.
 * GetYears then gives the time left to a warrant after the holding days.
 */
#include "panes/quote/warrants/WarrantConditions.h"

#include "platform/text/number.h"

#include <array>
#include <cmath>

namespace {

constexpr UINT RangeText = 40143, LengthText = 40144, NoUnderlyingText = 40145;

struct InputRange {
    UINT label;
    const char *least, *most;
};
// In the order of WarrantInput, because CheckConditions casts the index to it. The upper limit
// also sets the longest input and, by its point, whether fractions may be typed.
constexpr std::array<InputRange, 3> Ranges { { { 40138, "1.00", "99999.99" }, { 40139, "1.00", "999.99" },
    { 40140, "0", "720" } } };

bool IsOpen(const CString& text)
{
    return text == OpenCondition;
}

bool IsWithin(const CString& text, const InputRange& range)
{
    if (IsOpen(text))
        return true;
    const CString most(range.most);
    auto value = ReadNumber(text);
    bool isWhole = value && std::floor(*value) == *value;
    // For the days, 7.5 fails because "720" has no point, and 0100 because it has four characters.
    return value && (isWhole || most.Find('.') >= 0) && text.GetLength() <= most.GetLength()
        && *value >= std::atof(range.least) && *value <= std::atof(range.most);
}

double ToLimit(const CString& text)
{
    return ReadNumber(text).value_or(NoNumber);
}

}

std::optional<WarrantInputError> CheckConditions(const WarrantConditions& conditions)
{
    if (conditions.underlying.IsEmpty())
        return WarrantInputError { GetString(NoUnderlyingText), {} };
    const std::array texts { conditions.price, conditions.volatility, conditions.holdingDays };
    WarrantInputError error;
    for (std::size_t i = 0; i < texts.size(); ++i) {
        auto& range = Ranges[i];
        if (IsWithin(texts[i], range))
            continue;
        // The first wrong input is kept while the loop goes on to list the others: a price of 0
        // and 800 days give two lines and Price.
        if (!error.input)
            error.input = static_cast<WarrantInput>(i);
        auto length = CString(range.most).GetLength();
        error.message += "\n" + GetString(range.label) + range.least + "~" + range.most + ","
            + FormatText(GetString(LengthText).GetString(), length);
    }
    if (!error.input)
        return {};
    error.message = GetString(RangeText) + "\n" + error.message;
    return error;
}

WarrantAssumptions WarrantAssumptions::Of(const WarrantConditions& conditions)
{
    constexpr double Percent = 100;
    auto volatility = ToLimit(conditions.volatility);
    // NoNumber must not be divided, or it would no longer be recognized as missing. A volatility
    // of 25 becomes 0.25.
    return { .underlying = conditions.underlying,
        .price = ToLimit(conditions.price),
        .volatility = volatility == NoNumber ? volatility : volatility / Percent,
        .holdingDays = static_cast<int>(ReadNumber(conditions.holdingDays).value_or(0)) };
}

double WarrantAssumptions::GetYears(std::optional<int> remainingDays) const
{
    constexpr double DaysOfYear = 365, Shortest = 1e-10;
    if (!remainingDays)
        return NoNumber;
    auto days = *remainingDays - holdingDays;
    // With 100 days remaining and 27 held, 73 / 365 gives 0.2 years.
    return days > 0 ? days / DaysOfYear : Shortest;
}
