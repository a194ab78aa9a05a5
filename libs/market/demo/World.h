#pragma once

#include "libs/market/demo/Breadth.h"
#include "libs/market/demo/Signals.h"
#include "libs/market/Feed.h"
#include "libs/market/Random.h"
#include "libs/market/Translation.h"

#include <atomic>
#include <future>

namespace market {

struct MarketOptions {
    uint64_t seed = 2330;
    int date = 20240923; // first trading date
    int time = 90000; // hhmmss at which the clock starts
    double activity = 1; // trades a day, as a multiple of the ordinary number
    bool isSmall = false; // a tenth of the companies, for tests
    bool tellsRanksBySymbol = false; // as some services do; else as changed groups
    bool isFalling = false; // Taiwan falls to its limits on the first date
    Translator translator = nullptr; // of all texts that a feed hands out
};

// Everything that follows from the options: readers ask it for what a symbol does on a day and cut that off at their
// moment. Nothing in it changes but the caches.
class World {
public:
    explicit World(const MarketOptions&);

    const MarketOptions options;
    const Universe universe;
    const int firstDay;
    const Prices prices;
    const SymbolNo allDayContract; // the day of all contracts of Taiwan begins with its own, in the evening before

    const Symbol& SymbolAt(SymbolNo number) const { return universe.symbols[number]; }
    const Instrument& InstrumentAt(SymbolNo number) const { return universe.instruments[number]; }

    int DayAt(SymbolNo, Moment) const; // trading day that the symbol shows at the moment
    Moment SunriseOf(SymbolNo, int day) const;
    std::shared_ptr<const TradingDay> TradingOn(SymbolNo, int day) const;
    std::shared_ptr<const Breadth> BreadthOn(int day) const;
    std::vector<int64_t> MoneyOf(const Issues&, int day) const; // by bin of the breadth
    std::shared_ptr<const HitsByAlert> HitsOn(int exchange, int day) const;
    void SetLeastTrades(SymbolNo, int count) const;
    size_t GetCachedBytes() const; // of trading days, which a live service would keep for itself
    bool IsListed(SymbolNo, Moment) const;
    std::pair<SymbolNo, SymbolNo> CallAndPutOf(const Symbol& option) const; // of its strike; the put may be missing
    Symbol ContractAt(const Symbol&, Moment) const; // with the hours of its day, a continuous one with its month
    uint64_t Seed(auto... what) const { return Hash(options.seed, what...); }

private:
    int ContractDayAt(SymbolNo, Moment) const; // whose contracts are listed

    struct Cached {
        std::shared_ptr<const TradingDay> day;
        uint64_t used;
    };

    mutable std::mutex m_daysLock;
    mutable std::unordered_map<uint64_t, Cached> m_days;
    mutable std::atomic<SymbolNo> m_busySymbol = NoSymbol;
    mutable std::atomic<int> m_busyTrades = 0;
    mutable size_t m_dayBytes = 0;
    mutable uint64_t m_uses = 0;
    mutable std::mutex m_breadthLock;
    using SharedBreadth = std::shared_future<std::shared_ptr<const Breadth>>;
    mutable std::vector<std::pair<int, SharedBreadth>> m_breadths; // newest last; some may still be in the making
    struct DayHits {
        int exchange, day;
        std::shared_ptr<const HitsByAlert> hits;
    };
    mutable std::mutex m_hitsLock;
    mutable std::vector<DayHits> m_hits; // newest last
};

// Milliseconds from midnight of a trading day to a moment.
int32_t MillisOn(int day, Moment);

int32_t RankingTimeAt(int32_t millis); // of the last ranking, in seconds
void ReadQuote(const World&, SymbolNo, Moment, Quote&);
std::string ReadQuoteText(const World&, SymbolNo, Moment, int field);
bool ReadSet(const World&, SymbolNo, int set, Moment, Records&);
std::vector<Bar> ReadBars(const World&, SymbolNo, const BarQuery&, Moment);
std::vector<SeriesRecord> ReadSeries(const World&, SymbolNo, const SeriesQuery&, Moment);
bool HasSeries(const Symbol&, int kind, int frequency);
double SharesOf(const World&, SymbolNo company); // in hundreds of millions
int32_t OpenInterestOf(const World&, SymbolNo, int day); // at its close
// Emerging stocks trade parts of lots: the shares beyond the whole lots of a day's first trades, and of all.
int32_t OddSharesOf(const World&, const TradingDay&, int count);
int32_t OddSharesAtClose(const World&, SymbolNo, int day);
uint64_t SetsOf(const World&, SymbolNo); // data sets that a symbol has, as a mask

std::vector<std::pair<int, std::string>> ReadAttributes(const World&, SymbolNo); // kind and tokens
std::vector<Relation> ReadRelations(const World&, SymbolNo, int kind);
std::vector<Relation> ReadBenchmarks(const World&, SymbolNo);
std::vector<Group> MakeGroups(const World&, int kind);
std::shared_ptr<const Table> ReadItem(const World&, SymbolNo, int item, Moment);
std::shared_ptr<const Table> MakeInfoTable(const World&, int table);
constexpr int FixedPageFields = 17;
constexpr int FixedPageTemplate = 101; // an info table
constexpr int TextPage = 3; // of the Hong Kong service
constexpr int TextPageLines = 23, TextPageColumns = 80;
FixedPage MakeTextPage(const World&, const Symbol&, Moment);
std::string VolumeText(const Symbol&, int lots); // counts shares where the terminal's lists do
std::optional<FixedPage> MakePage(const World&, SymbolNo, int page, Moment);
std::vector<Signal> ReadSignals(const World&, SymbolNo alert, int date, Moment, int after);

// The fields of market breadth and order statistics.
void FillCounts(const std::function<int64_t(Count)>& at, Quote&);
// For markets whose issues we don't hold one by one: most of them go where the index goes.
void FillGuessedBreadth(const Symbol&, const TradingDay&, int32_t millis, Quote&);

// Five levels of each side, best first; 0 = no level. Volumes in trading units.
struct Depth {
    std::array<int32_t, 10> bid = {}, ask = {}, bidVolume = {}, askVolume = {};
};
Depth ReadDepth(const World&, const TradingDay&, int count, int32_t millis, int levels = 5);
void FillDepthValues(const Depth&, Quote&); // what its orders are worth

}
