#include "libs/market/SetReading.h"

namespace market {
namespace {

const SetLayout PriceVolumeLayout { 47, 48, 51 };
const SetLayout SidesLayout { 47, 54, 55 };
const SetLayout SideValuesLayout { 47, 14, 15 };
const SetLayout DepthLayout { 47, 72, 73, 74, 75 };
const SetLayout RecordsLayout { 47, 165, 166 };
const SetLayout RankLayout { 47, 1, 48, 51, 255, 150, 149, 258, 256 };
const SetLayout BillLayout { 47, 48, 51, 220, 221, 222, 223, 224 };

}

void ReadSample(const World& world, const Symbol& symbol, int day, int32_t millis, int set, Records& records)
{
    auto breadth = world.BreadthOn(day);
    auto& index = world.SymbolAt(world.universe.marketIndex);
    int bin = Breadth::BinAt(millis);
    if (bin < 0)
        return;
    Quote quote;
    FillCounts([&](Count count) { return breadth->Index(index, count, bin); }, quote);
    int32_t time = ClockOf(std::min(millis, SecondsOfClock(1330) * 1000) / 2000 * 2000);
    static const SetLayout ups { 47, 56, 57 }, values { 47, 61, 62 };
    auto add = [&](const SetLayout& layout, std::initializer_list<int> fields) {
        records.Reset(layout, symbol.number, day);
        int32_t row[SetLayout::MaxFields] = { time };
        int i = 0;
        for (int field : fields)
            row[++i] = quote.Get(field);
        records.Append(row);
    };
    switch (set) {
    case 11: {
        auto trading = world.TradingOn(index.number, day);
        int count = trading->CountAt(millis);
        records.Reset(PriceVolumeLayout, symbol.number, day);
        if (count)
            records.Append({ time, trading->trades[count - 1].price, trading->VolumeOf(count - 1) });
        return;
    }
    case 12:
        return add(SidesLayout, { 54, 55 });
    case 13:
        return add(SideValuesLayout, { 14, 15 });
    case 14:
    case 15:
    case 16: {
        double share = set == 14 ? 0.22 : set == 15 ? 0.14 : 0.08;
        quote.Set(72, int32_t(quote.Get(40) * share));
        quote.Set(73, int32_t(quote.Get(40) * share * 5));
        quote.Set(74, int32_t(quote.Get(42) * share));
        quote.Set(75, int32_t(quote.Get(42) * share * 5));
        return add(DepthLayout, { 72, 73, 74, 75 });
    }
    case 17:
        return add(ups, { 56, 57 });
    case 18:
        return add(values, { 61, 62 });
    case 23:
        return add(RecordsLayout, { 165, 166 });
    }
}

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
    rows.resize(std::min<size_t>(rows.size(), set == 28 ? 30 : 10));
    records.Reset(RankLayout, symbol.number, day);
    int32_t volume = 90000;
    for (auto& [hash, stock] : rows) {
        volume = int32_t(volume * (0.75 + 0.2 * Unit(hash)));
        auto code = isIndustry && set == 1 ? Industries()[1 + hash % 22].name : stock->id.substr(0, 6);
        int32_t price = world.InstrumentAt(stock->number).basePrice;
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
        int32_t time = SecondsOfClock(900) + i * 100;
        if (time > millis / 1000)
            break;
        // Every fortieth entry corrects the one before it, every seventieth cancels it.
        int remark = i % 40 == 39 ? 1 : i % 70 == 69 ? 2 : 0;
        uint64_t hash = world.Seed(490, day, remark ? i - 1 : i);
        int tenor = tenors[hash % 7];
        records.Append({ time, 120 + tenor / 5 + Below(hash, 9) + (remark == 1), (1 + Below(Mix(hash), 40)) * 1000,
            remark ? i : i + 1, 1 + int(hash / 7 % 5), 1 + int(hash / 35 % 2), tenor, remark });
    }
}

}
