/*
 * Makes the records of sets that do not come from a symbol's own trades: market figures for sample
 * instruments, rankings of stocks, and bill deals. Each reader resets the records to a layout and
 * then appends rows whose values must follow the order of that layout. Rankings and bills are
 * derived from seeds, so the same moment gives the same rows.
 */
#include "libs/market/SetReading.h"

namespace market {
namespace {

// Records keep a pointer to their layout and compare it by address in IsOf, so layouts have to
// outlive the records and exist once. The static ones inside ReadSample follow the same rule.
const SetLayout PriceVolumeLayout { FieldTime, FieldPrice, FieldLastVolume };
const SetLayout SidesLayout { FieldTime, FieldInnerIssues, FieldOuterIssues };
const SetLayout SideValuesLayout { FieldTime, FieldInnerVolume, FieldOuterVolume };
const SetLayout DepthLayout { FieldTime, FieldDepthBidVolume, FieldDepthBidValue, FieldDepthAskVolume,
    FieldDepthAskValue };
const SetLayout RecordsLayout { FieldTime, FieldNewHighIssues, FieldNewLowIssues };
const SetLayout RankLayout { FieldTime, FieldId, FieldPrice, FieldLastVolume, FieldRankOrderVolume, FieldRankAmount,
    FieldRankAmountFactor, FieldRankTime, FieldRankMembers };
const SetLayout BillLayout { FieldTime, FieldPrice, FieldLastVolume, FieldBillSerial, FieldBillType, FieldBillDeal,
    FieldBillTenor, FieldBillRemark };

}

// Gives one row with the state at the moment, not a history. Before the first bin it returns
// without touching the records.
void ReadSample(const World& world, const Symbol& symbol, int day, int32_t millis, int set, Records& records)
{
    auto breadth = world.BreadthOn(day);
    auto& index = world.SymbolAt(world.universe.marketIndex);
    int bin = Breadth::BinAt(millis);
    if (bin < 0)
        return;
    Quote quote;
    FillCounts([&](Count count) { return breadth->Index(index, count, bin); }, quote);
    // Held at 13:30 and rounded down to an even second: 10:00:05.3 becomes 10:00:04.
    int32_t time = ClockOf(std::min(millis, SecondsOfClock(1330) * 1000) / 2000 * 2000);
    static const SetLayout ups { FieldTime, FieldUpIssues, FieldDownIssues },
        values { FieldTime, FieldUpVolume, FieldDownVolume };
    auto add = [&](const SetLayout& layout, std::initializer_list<int> fields) {
        records.Reset(layout, symbol.number, day);
        // The time takes column 0 and the fields follow from column 1, so callers list them in
        // layout order without the time.
        int32_t row[SetLayout::MaxFields] = { time };
        int i = 0;
        for (int field : fields)
            row[++i] = quote.Get(field);
        records.Append(row);
    };
    switch (set) {
    case SetLeadingIndex: {
        auto trading = world.TradingOn(index.number, day);
        int count = trading->CountAt(millis);
        // Reset comes before the test, so without a trade the set is empty rather than left with
        // old rows.
        records.Reset(PriceVolumeLayout, symbol.number, day);
        if (count)
            records.Append({ time, trading->trades[count - 1].price, trading->VolumeOf(count - 1) });
        return;
    }
    case SetLeadingSideIssues:
        return add(SidesLayout, { FieldInnerIssues, FieldOuterIssues });
    case SetLeadingSideValues:
        return add(SideValuesLayout, { FieldInnerVolume, FieldOuterVolume });
    case SetLeadingDepth:
    case SetLeadingEffectiveDepth:
    case SetLeadingHeavyweightDepth: {
        int depth = set == SetLeadingDepth    ? SetDepth
            : set == SetLeadingEffectiveDepth ? SetEffectiveDepth
                                              : SetHeavyweightDepth;
        // Has to run before add, which reads the depth fields from the quote.
        FillMarketDepth(world, *breadth, index, day, depth, bin, quote);
        return add(DepthLayout, { FieldDepthBidVolume, FieldDepthBidValue, FieldDepthAskVolume, FieldDepthAskValue });
    }
    case SetLeadingUpDownIssues:
        return add(ups, { FieldUpIssues, FieldDownIssues });
    case SetLeadingUpDownValues:
        return add(values, { FieldUpVolume, FieldDownVolume });
    case SetLeadingNewHighsLows:
        return add(RecordsLayout, { FieldNewHighIssues, FieldNewLowIssues });
    }
}

// Ranks the stocks of one board by a hash instead of by their trades. The hash takes in the minute
// divided by 5, so the order changes every five minutes; outside 9:30 to 15:00 the nearest end of
// the session is used.
void ReadRanking(const World& world, const Symbol& symbol, int day, int32_t millis, int set, Records& records)
{
    auto& all = world.universe.symbols;
    std::vector<std::pair<uint64_t, const Symbol*>> rows;
    char board = symbol.id[2];
    bool isIndustry = symbol.id.starts_with("02");
    int minute = std::clamp(millis, SecondsOfClock(930) * 1000, SecondsOfClock(1500) * 1000) / 60000;
    for (auto& other : all)
        if (other.exchange == 8 && other.type == 16 && other.board == board)
            rows.emplace_back(world.Seed(480, symbol.number, other.number, minute / 5), &other);
    std::ranges::sort(rows, std::greater {});
    // There may be fewer stocks on the board than places in the ranking.
    rows.resize(std::min<size_t>(rows.size(), set == SetSpecialTrades ? 30 : 10));
    records.Reset(RankLayout, symbol.number, day);
    int32_t volume = 90000;
    for (auto& [hash, stock] : rows) {
        // Each row keeps 0.75 to 0.95 of the volume above it, so volumes fall down the list as a
        // ranking needs.
        volume = int32_t(volume * (0.75 + 0.2 * Unit(hash)));
        // The remainder plus 1 picks entries 1 to 22 and passes over entry 0.
        auto code = isIndustry && set == SetTrades ? Industries()[1 + hash % 22].name : stock->id.substr(0, 6);
        int32_t price = world.InstrumentAt(stock->number).basePrice;
        // The product of volume and price can exceed 32 bits, hence the wider type before the
        // division. Adding 100 and dropping the first digit pads the minutes: 605 becomes 10:05.
        records.Append({ minute * 60, Records::TextNumber(code), price, volume / 3, volume,
            int32_t(int64_t(volume) * price / 10000), 10000,
            Records::TextNumber(std::to_string(minute / 60) + ":" + std::to_string(100 + minute % 60).substr(1)),
            isIndustry ? 3 : NoValue });
    }
}

void ReadBills(const World& world, const Symbol& symbol, int day, int32_t millis, Records& records)
{
    records.Reset(BillLayout, symbol.number, day);
    constexpr int tenors[] = { 10, 20, 30, 60, 90, 120, 180 };
    for (int i = 0; i < 160; ++i) {
        // One entry every 100 seconds from 9:00, so the last of the 160 is at 13:25.
        int32_t time = SecondsOfClock(900) + i * 100;
        if (time > millis / 1000)
            break;
        // Every fortieth entry corrects the one before it, every seventieth cancels it.
        int remark = i % 40 == 39 ? 1 : i % 70 == 69 ? 2 : 0;
        // A correction or cancellation takes the hash of the entry before it and so repeats its
        // tenor, volume and type. Entry 39 uses the hash of 38 and also its serial, 39; only the
        // price of a correction is 1 higher.
        uint64_t hash = world.Seed(490, day, remark ? i - 1 : i);
        // The remainder by 7 and the divisions by 7 and 35 below take separate digits of one hash,
        // so tenor, type and deal vary independently.
        int tenor = tenors[hash % 7];
        records.Append({ time, 120 + tenor / 5 + Below(hash, 9) + (remark == 1), (1 + Below(Mix(hash), 40)) * 1000,
            remark ? i : i + 1, 1 + int(hash / 7 % 5), 1 + int(hash / 35 % 2), tenor, remark });
    }
}

}
