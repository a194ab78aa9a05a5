/*
 * Decides which data sets a symbol offers and sends each request to the function that makes its
 * records. SetsOf gives the offer as a mask with one bit a set, and ReadSet checks it before
 * anything else. Sample instruments and symbols of types 20 and 32 go to readers of their own; the
 * rest need trading data for the day and find their reader in the Groups table.
 */
#include "libs/market/SetReading.h"

namespace market {
namespace {

constexpr uint64_t Mask(std::initializer_list<int> sets)
{
    uint64_t mask = 0;
    for (int set : sets)
        mask |= SetBit(set);
    return mask;
}

struct SetGroup {
    uint64_t sets;
    SetReader read;
};

constexpr SetGroup Groups[] = {
    { Mask({ 1, 52 }), ReadTrades },
    { Mask({ 11, 50, 51 }), ReadMinuteBars }, // 11: the leading index of a Chinese market
    { Mask({ 54 }), ReadPriceVolumes },
    { Mask({ 55 }), ReadRunningTotals },
    { Mask({ 28 }), ReadSpecialTrades },
    { Mask({ 48, 49, 59 }), ReadTrials },
    { Mask({ 58, 60, 62 }), ReadOddLots },
    { Mask({ 2 }), ReadOrderStatistics },
    { Mask({ 4, 5, 6, 7, 26, 44, 45, 46, 47 }), ReadBreadth },
    { Mask({ 33, 34, 35, 36, 37, 63 }), ReadMarketOrders },
    { Mask({ 8, 19, 20 }), ReadDepths },
    { Mask({ 21, 22 }), ReadOptionValues },
    { Mask({ 38 }), ReadVolatilityIndex },
    { Mask({ 3 }), ReadPriceList },
    { Mask({ 9 }), ReadMakers },
    { Mask({ 29 }), ReadBrokerLevels },
    { Mask({ 30, 31 }), ReadOrderQueue },
    { Mask({ 32 }), ReadSingleOrders },
    { Mask({ 39, 40, 42, 43, 53 }), ReadBlocks },
};

// The result of the search is used without a test for the end, so the set must stand in Groups. A
// set added to SetsOf for a symbol that gets this far needs an entry there too.
SetReader FindReader(int set)
{
    return std::ranges::find_if(Groups, [set](auto& group) { return group.sets & SetBit(set); })->read;
}

}

uint64_t SetsOf(const World& world, SymbolNo number)
{
    auto& symbol = world.SymbolAt(number);
    auto model = world.InstrumentAt(number).model;
    // The model goes before the type: a sample instrument offers these sets whatever its type is.
    if (model == Model::Samples)
        return Mask({ 11, 12, 13, 14, 15, 16, 17, 18, 23 });
    switch (symbol.type) {
    case 1:
        // The odd lot sets are offered only when the first entry of oddSessions is not zero.
        return Mask({ 1, 3, 8, 28, 49, 50, 51, 54, 55 }) | (symbol.oddSessions[0] ? Mask({ 58, 59, 60, 62 }) : 0);
    case 2:
        return Mask({ 1, 2, 4, 5, 6, 7, 8, 19, 20, 26, 33, 34, 35, 36, 37, 44, 45, 46, 47, 50, 51, 54, 55, 63 });
    case 3:
        return Mask({ 1, 4, 5, 6, 7, 8, 19, 20, 50, 51, 54, 55 });
    case 4:
    case 15:
        return Mask({ 1, 4, 5, 6, 7, 50, 51, 54, 55 })
            | (symbol.id == "000001.SH" || symbol.id == "399001.SZ" ? SetBit(11) : 0);
    case 6:
        return Mask({ 1, 2, 8, 39, 40, 42, 43, 48, 50, 51, 53, 54, 55 });
    case 9:
        return Mask({ 1, 2, 8, 21, 22, 39, 40, 42, 43, 48, 50, 51, 53, 54, 55 });
    case 7:
    case 10:
    case 24:
        return Mask({ 1, 38, 50 });
    case 14:
    case 19:
        return Mask({ 1, 50 });
    case 11:
        return Mask({ 1, 2, 5, 6, 7, 50, 51, 54, 55 });
    case 12:
        return Mask({ 1, 9, 50, 51, 54, 55 });
    case 13:
        return Mask({ 1, 50, 51, 54, 55 });
    case 16:
        // Exchange 7 adds sets 9 and 29, other exchanges below 10 add 30 to 32, and the rest add
        // nothing.
        return Mask({ 1, 28, 50, 51, 52, 54, 55 })
            | (symbol.exchange == 7        ? Mask({ 9, 29 })
                    : symbol.exchange < 10 ? Mask({ 30, 31, 32 })
                                           : 0);
    case 17:
    case 18:
        return Mask({ 1, 50, 51, 54 });
    case 20:
        return Mask({ 1, 28 });
    case 27:
        return Mask({ 1, 9 });
    case 32:
        return SetBit(1);
    default:
        return 0;
    }
}

// False means that the symbol does not offer the set or has no trading data for the day; records
// are then left as they were. True does not promise a record: ReadSample, for one, may return
// without adding any.
bool ReadSet(const World& world, SymbolNo number, int set, Moment moment, Records& records)
{
    // The range is tested first because the mask has 64 bits, and only sets 1 to 63 have a place
    // in it.
    if (set < 1 || set > 63 || !(SetsOf(world, number) & SetBit(set)))
        return false;
    auto& symbol = world.SymbolAt(number);
    int day = world.DayAt(number, moment);
    int32_t millis = MillisOn(day, moment);
    if (world.InstrumentAt(number).model == Model::Samples)
        return ReadSample(world, symbol, day, millis, set, records), true;
    if (symbol.type == 20)
        return ReadRanking(world, symbol, day, millis, set, records), true;
    if (symbol.type == 32)
        return ReadBills(world, symbol, day, millis, records), true;
    auto trading = world.TradingOn(number, day);
    if (!trading)
        return false;
    Reading reading { world, symbol, *trading, millis, set, records };
    FindReader(set)(reading);
    // Only the readers from the table get here; the three special ones return earlier and leave
    // the revision to themselves.
    records.revision = millis;
    return true;
}

}
