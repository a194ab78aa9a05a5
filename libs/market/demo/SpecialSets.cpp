/*
 * Fills Records with sets that are made on request: samples of the whole market, rankings of
 * Shanghai stocks and dealings in bills. Each reader resets the records to a layout and then
 * appends rows whose values stand in the order of that layout, so the two must be changed
 * together. What is shown is limited by the asked time. Invented figures come from World::Seed
 * with fixed arguments, which makes a repeated request give the same rows.
 */
#include "libs/market/demo/SetReading.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <cstdio>
#include <map>

namespace market {
namespace {

const SetLayout PriceVolumeLayout { FieldTime, FieldPrice, FieldLastVolume };
const SetLayout SampleSidesLayout { FieldTime, FieldInnerIssues, FieldOuterIssues };
const SetLayout SampleSideValuesLayout { FieldTime, FieldInnerVolume, FieldOuterVolume };
const SetLayout SampleDepthLayout { FieldTime, FieldDepthBidVolume, FieldDepthBidValue, FieldDepthAskVolume,
    FieldDepthAskValue };
const SetLayout SampleRecordsLayout { FieldTime, FieldNewHighIssues, FieldNewLowIssues };
// Shared by the rankings of stocks and of industries; columns that do not apply to a row hold
// NoValue.
const SetLayout RankLayout { FieldTime, FieldId, FieldPrice, FieldLastVolume, FieldRankOrderVolume, FieldRankAmount,
    FieldRankAmountFactor, FieldRankTime, FieldRankMembers };
const SetLayout BillLayout { FieldTime, FieldPrice, FieldLastVolume, FieldBillSerial, FieldBillType, FieldBillDeal,
    FieldBillTenor, FieldBillRemark };

}

// Gives the state at one moment, hence one row at most. The counts go into a Quote first, from
// which the rows pick their fields.
void ReadSample(const World& world, const Symbol& symbol, int day, int32_t millis, int set, Records& records)
{
    auto breadth = world.BreadthOn(day);
    auto& index = world.SymbolAt(world.universe.marketIndex);
    int bin = Breadth::BinAt(millis);
    // There is no sample for a negative bin, so the records are emptied.
    if (bin < 0)
        return records.Truncate(0);
    Quote quote;
    FillCounts([&](Count count) { return breadth->Index(index, count, bin); }, quote);
    // Stops at 13:30 and rounds down to even seconds: 36,003,500 ms become 36,002,000.
    int32_t time = ClockOf(std::min(millis, SecondsOfClock(1330) * 1000) / 2000 * 2000);
    static const SetLayout ups { FieldTime, FieldUpIssues, FieldDownIssues },
        values { FieldTime, FieldUpVolume, FieldDownVolume };
    // The time takes the first column, so the fields must be listed in the order of the layout
    // from its second column on.
    auto add = [&](const SetLayout& layout, std::initializer_list<int> fields) {
        records.Reset(layout, symbol.number, day);
        int32_t row[SetLayout::MaxFields] = { time };
        int i = 0;
        for (int field : fields)
            row[++i] = quote.Get(field);
        records.Append(row);
    };
    switch (set) {
    case SetLeadingIndex: {
        auto trading = world.TradingOn(index.number, day);
        // The count is also the place after the last trade so far; at zero there is no trade to
        // show and the set stays empty.
        int count = trading->CountAt(millis);
        records.Reset(PriceVolumeLayout, symbol.number, day);
        if (count)
            records.Append({ time, trading->trades[count - 1].price, trading->VolumeOf(count - 1) });
        return;
    }
    case SetLeadingSideIssues:
        return add(SampleSidesLayout, { FieldInnerIssues, FieldOuterIssues });
    case SetLeadingSideValues:
        return add(SampleSideValuesLayout, { FieldInnerVolume, FieldOuterVolume });
    case SetLeadingDepth:
    case SetLeadingEffectiveDepth:
    case SetLeadingHeavyweightDepth: {
        // Translates the set of samples into the matching set of depth. FillMarketDepth must run
        // before add, which reads the depth from the same quote.
        int depth = set == SetLeadingDepth    ? SetDepth
            : set == SetLeadingEffectiveDepth ? SetEffectiveDepth
                                              : SetHeavyweightDepth;
        FillMarketDepth(world, *breadth, index, day, depth, bin, quote);
        return add(
            SampleDepthLayout, { FieldDepthBidVolume, FieldDepthBidValue, FieldDepthAskVolume, FieldDepthAskValue });
    }
    case SetLeadingUpDownIssues:
        return add(ups, { FieldUpIssues, FieldDownIssues });
    case SetLeadingUpDownValues:
        return add(values, { FieldUpVolume, FieldDownVolume });
    case SetLeadingNewHighsLows:
        return add(SampleRecordsLayout, { FieldNewHighIssues, FieldNewLowIssues });
    }
}

int32_t RankingTimeAt(int32_t millis)
{
    constexpr int32_t Open = SecondsOfClock(930), Noon = SecondsOfClock(1130), Afternoon = SecondsOfClock(1300),
                      Close = SecondsOfClock(1500);
    // Whole minutes within the session; the midday break keeps showing its start. 11:45 gives
    // 11:30, 13:00 stays, and 9:10 gives 9:30.
    int32_t time = std::clamp(millis / 60000 * 60, Open, Close);
    return time > Noon && time < Afternoon ? Noon : time;
}

namespace {

struct Ranked {
    // Points into the symbols of the universe, which must outlive the list.
    const Symbol* stock;
    int industry;
    int32_t price;
    int32_t volume; // lots
    int64_t value; // whole currency units
    // Left at 0 by ReadBoard; ReadRanking fills it with the figure it sorts by.
    int32_t rankedBy;
};

// What the stocks of a board of Shanghai have traded by then.
std::vector<Ranked> ReadBoard(const World& world, char board, int day, int32_t millis)
{
    std::vector<Ranked> stocks;
    int place = 0;
    for (auto& symbol : world.universe.symbols) {
        if (symbol.exchange != ExchangeShanghai || symbol.type != TypeGeneralStock)
            continue;
        // The place counts the general stocks of Shanghai on both sides of the filter below.
        // Counting after the filter would give the stocks other industries.
        int industry = ChineseIndustryAt(place++);
        if (symbol.board != board || symbol.subType == SubTypeChineseFund)
            continue;
        auto trading = world.TradingOn(symbol.number, day);
        int count = trading ? trading->CountAt(millis) : 0;
        if (count)
            stocks.push_back({ &symbol, industry, trading->trades[count - 1].price, trading->TotalOf(count),
                trading->TotalsAt(count).value, 0 });
    }
    return stocks;
}

int32_t RankValue(int64_t value) // in hundreds
{
    // Capped instead of overflowing: a value of 300,000,000,000 would be 3,000,000,000 in hundreds
    // and becomes 2,147,483,647.
    return int32_t(std::min<int64_t>(value / 100, std::numeric_limits<int32_t>::max()));
}

// The industries by what they have traded, in SetTrades, and the leading stocks of each in SetSpecialTrades.
void ReadIndustryRanking(std::vector<Ranked> stocks, int32_t time, int set, Records& records)
{
    constexpr int Leaders = 5;
    std::map<int, std::pair<int64_t, std::vector<Ranked>>> industries;
    // Sorting before grouping leaves the members of each industry in falling order of value, so
    // its leaders come first.
    std::ranges::stable_sort(stocks, std::greater {}, &Ranked::value);
    for (auto& stock : stocks) {
        auto& [value, members] = industries[stock.industry];
        value += stock.value;
        members.push_back(stock);
    }
    std::vector<std::pair<int64_t, int>> order;
    for (auto& [industry, traded] : industries)
        order.emplace_back(traded.first, industry);
    // Compares the value first and, where it is equal, puts the higher industry number first.
    std::ranges::sort(order, std::greater {});
    auto add = [&](const std::string& code, int64_t value, int32_t members) {
        // The value travels in the column of FieldLastVolume.
        records.Append({ time, Records::TextNumber(code), NoValue, RankValue(value), NoValue, NoValue, NoValue, NoValue,
            members });
    };
    for (auto& [value, industry] : order) {
        auto& members = industries[industry].second;
        // This can only shorten the list, so the fill value is not used. An industry enters the
        // map together with its first stock, so members[0] exists.
        members.resize(std::min<size_t>(members.size(), Leaders), members[0]);
        if (set == SetTrades)
            add(Industries()[industry].name, value, int32_t(members.size()));
        else
            for (auto& stock : members)
                add(stock.stock->id.substr(0, 6), stock.value, NoValue);
    }
}

}

void ReadRanking(const World& world, const Symbol& symbol, int day, int32_t millis, int set, Records& records)
{
    constexpr size_t Places = 10;
    int32_t time = RankingTimeAt(millis);
    // The second character of the id chooses the ranking and the third the board, so the id needs
    // at least three.
    char kind = symbol.id[1], board = symbol.id[2];
    records.Reset(RankLayout, symbol.number, day);
    // Before 9:30 the ranking time lies ahead of the asked one; the minimum keeps later trades
    // out.
    auto stocks = ReadBoard(world, board, day, std::min(millis, time * 1000));
    if (kind == '2')
        return ReadIndustryRanking(std::move(stocks), time, set, records);
    // These rankings have rows in SetTrades alone; for other sets the records stay reset and
    // empty.
    if (set != SetTrades)
        return;

    // All that was ordered, the largest order taken back, or all of those.
    auto seedOf = [&](const Ranked& stock) { return world.Seed(480, symbol.number, stock.stock->number, day); };
    for (auto& stock : stocks) {
        double chance = Unit(seedOf(stock));
        // From 1,000 traded lots this makes about 1,200 to 2,000 for kind 1, 2 to 22 for kind 3
        // and 100 to 400 for the rest.
        stock.rankedBy = int32_t(stock.volume
            * (kind == '1'        ? 1.2 + 0.8 * chance
                    : kind == '3' ? 0.002 + 0.02 * chance
                                  : 0.1 + 0.3 * chance));
    }
    std::ranges::stable_sort(stocks, std::greater {}, &Ranked::rankedBy);
    stocks.resize(std::min(stocks.size(), Places), Ranked {});
    for (auto& stock : stocks) {
        // Less than 25 minutes before the ranking time, but not before 9:30. Mix makes this draw
        // differ from the one that set the amount.
        int32_t ordered = std::max(time - Below(Mix(seedOf(stock)), 1500), SecondsOfClock(930));
        char clock[16];
        std::snprintf(clock, sizeof clock, "%02d:%02d:%02d", ordered / 3600, ordered / 60 % 60, ordered % 60);
        // Kind 1 shows the traded volume beside the larger ordered one; the others show the same
        // figure in both columns. The 100 is the factor by which RankValue has divided.
        records.Append({ time, Records::TextNumber(stock.stock->id.substr(0, 6)), stock.price,
            kind == '1' ? stock.volume : stock.rankedBy, stock.rankedBy, RankValue(stock.value), 100,
            Records::TextNumber(clock), NoValue });
    }
}

void ReadBills(const World& world, const Symbol& symbol, int day, int32_t millis, Records& records)
{
    records.Reset(BillLayout, symbol.number, day);
    constexpr int tenors[] = { 10, 20, 30, 60, 90, 120, 180 };
    for (int i = 0; i < 160; ++i) {
        // One entry every 100 seconds from 9:00, the last of the 160 at 13:25.
        int32_t time = SecondsOfClock(900) + i * 100;
        if (time > millis / 1000)
            break;
        // Every fortieth entry corrects the one before it, every seventieth cancels it.
        int remark = i % 40 == 39 ? 1 : i % 70 == 69 ? 2 : 0;
        // A remark repeats the draw of the entry before it, and below also its serial: entry 39
        // takes the hash of entry 38 and serial 39. The entry before is an ordinary one, as the
        // two patterns do not meet.
        uint64_t hash = world.Seed(490, day, remark ? i - 1 : i);
        int tenor = tenors[hash % 7];
        // Successive divisions take separate parts of one hash, so tenor, type and deal vary
        // independently. A correction differs from its original by one in price.
        records.Append({ time, 120 + tenor / 5 + Below(hash, 9) + (remark == 1), (1 + Below(Mix(hash), 40)) * 1000,
            remark ? i : i + 1, 1 + int(hash / 7 % 5), 1 + int(hash / 35 % 2), tenor, remark });
    }
}

}
