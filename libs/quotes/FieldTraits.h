#pragma once

#include <cstdint>

// How the value of a quote field is written.
enum class FieldKind : std::uint8_t {
    Number, // or by a calculator
    Integer,
    Average,
    Price,
    Change,
    Percent,
    Volume,
    Seconds,
    Day,
    Code,
    Text
};

// What a cell of a quote table shows, and so what is drawn beside its text and how wide it has to be.
enum class FieldFace : std::uint8_t {
    Number,
    Count,
    SignedCount,
    Amount,
    Share,
    Price,
    TradePrice, // with the state of trading
    OddLotPrice,
    Rate,
    Change, // with a triangle in place of the sign
    ChangeRatio, // its "%" stands in the title
    RatioBar,
    RangeBar,
    SignedRangeBar,
    TrendMarks,
    Candle,
    Time,
    Date,
    Name,
    Text,
    Message
};

// Where a quote table takes text and value from.
enum class FieldRule : std::uint8_t {
    Plain,
    Volume, // compared across markets in shares or contracts
    VolumeInShares, // the value of an emerging stock counts shares
    Counted, // as a volume that is never money
    DepthSum,
    Decimal,
    InnerOuterRatio,
    PreviousPrice,
    Contract,
    Entitled,
    Ratio,
    TradingUnit,
    NotForForeignFutures,
    Abbreviated,
    Signed,
    // From here on there is a text, but no value.
    Currency,
    EntitledText,
    TradedValue,
    OddLotValue,
    WarrantKind,
    Underlying,
    CloseDelay,
    ThreeDecimals,
};

// All that tables, colors and texts know about a quote field.
struct FieldTraits {
    enum Mark : std::uint16_t {
        Lasting = 1 << 0, // holds beyond one trading day
        Quiet = 1 << 1, // its changes aren't marked
        Compared = 1 << 2, // colored as a rise or fall unless the user chose otherwise
        FollowsPrice = 1 << 3, // its cell changes with the last price and the limits
        FollowsOddLotPrice = 1 << 4,
        RealTimeOnly = 1 << 5, // hidden from users with delayed quotes
        OddLot = 1 << 6, // of the odd-lot market
        Derived = 1 << 7, // computed by the warrant and option calculators
        OfUnderlying = 1 << 8, // needs the underlying beside the symbol
    };

    FieldKind kind = FieldKind::Number;
    FieldFace face = FieldFace::Number;
    std::uint16_t marks = 0;
    FieldRule rule = FieldRule::Plain;

    constexpr bool Is(Mark mark) const { return (marks & mark) != 0; }
    constexpr bool operator==(const FieldTraits&) const = default;
};

const FieldTraits& GetFieldTraits(int field);

inline FieldKind GetFieldKind(int field)
{
    return GetFieldTraits(field).kind;
}
