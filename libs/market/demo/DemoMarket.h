#pragma once

#include "libs/market/demo/World.h"

#include <atomic>
#include <thread>

namespace market {

class NewsDesk;

// The market that the program comes with: seeded, repeatable and as fast as one likes.
class DemoMarket : public Feed {
public:
    static constexpr int StepMillis = 50;

    explicit DemoMarket(const MarketOptions& = {});
    ~DemoMarket() override;

    // The clock. Between Run and Stop a thread moves it, otherwise only Advance and Seek do.
    static constexpr double FlatOut = 0; // a step starts as soon as every reader has taken the last one
    void Run(double speed = 1); // times real time
    void Stop() override;
    void Advance(int64_t millis);
    void AdvanceTo(Moment);
    void Sleep(int64_t millis); // what is missed meanwhile is told at its end, as of then
    void Seek(int date, int hhmmss); // any time, earlier ones too; readers are told to read anew
    void NextDay(); // to the sunrise of the next trading date
    void Reconnect(); // the connection is lost and comes back

    // For measuring: from now on the symbol's days have at least so many trades. Before anybody reads it.
    void SetLeastTrades(SymbolNo symbol, int count) { m_world.SetLeastTrades(symbol, count); }

    const World& TheWorld() const { return m_world; }

    Moment Now() const override { return m_now.load(std::memory_order_acquire); }
    Moment NowOf(SymbolNo symbol) const override { return ShownAt(symbol, Now()); }
    int TradingDate(SymbolNo, Moment) const override;
    std::shared_ptr<const SymbolTable> Symbols() const override { return std::atomic_load(&m_table); }
    const std::vector<Exchange>& Exchanges() const override { return m_exchanges; }
    const std::vector<SpreadRule>& SpreadRules() const override { return DemoSpreadRules(); }
    std::string ExtendedAttribute(SymbolNo, int kind) const override;
    std::vector<std::pair<int, std::string>> ExtendedAttributes(SymbolNo) const override;
    std::vector<Relation> Relations(SymbolNo, int kind) const override;
    std::vector<Relation> Benchmarks(SymbolNo) const override;
    std::shared_ptr<const std::vector<Group>> Groups(int kind) const override;
    bool Read(SymbolNo, Moment, Quote&) const override;
    std::string QuoteText(SymbolNo, Moment, int field) const override;
    bool Read(SymbolNo, int set, Moment, Records&) const override;
    std::vector<Bar> Bars(SymbolNo, const BarQuery&, Moment) const override;
    int HistoryDate(SymbolNo, int frequency, Moment) const override;
    int BarLotSize(SymbolNo, int frequency) const override;
    std::vector<SeriesRecord> Series(SymbolNo, const SeriesQuery&, Moment) const override;
    bool HasSeries(SymbolNo, int kind, int frequency) const override;
    std::shared_ptr<const Table> DatabaseItem(SymbolNo, int item, Moment) const override;
    std::shared_ptr<const Table> InfoTable(int table) const override;
    std::optional<FixedPage> ReadPage(SymbolNo, int page, Moment) const override;
    std::optional<std::string> HtmlData(SymbolNo, std::string_view page, Moment) const override;
    std::vector<Signal> Signals(SymbolNo alert, int date, Moment, int after = 0) const override;
    std::vector<NewsProvider> NewsProviders() const override;
    std::vector<NewsCategory> NewsCategories() const override;
    std::vector<NewsDate> NewsDates(std::string_view provider, Moment) const override;
    std::vector<Headline> Headlines(std::string_view provider, int date, int first, int count, Moment) const override;
    std::vector<Headline> SymbolHeadlines(SymbolNo, int lastDate, int days, Moment) const override;
    std::string NewsText(std::string_view provider, int date, int sequence) const override;
    std::vector<std::string> StrategyHits(Moment moment) const override;
    void SetLateness(const std::function<Lateness(const Symbol&)>&) override;
    void Attach(NoticeQueue&) override;
    void Detach(NoticeQueue&) override;
    void Subscribe(NoticeQueue&, SymbolNo, int set = 0) override;
    void Unsubscribe(NoticeQueue&, SymbolNo, int set = 0) override;

private:
    // A symbol that somebody watches, with the place that the clock has reached in its day.
    struct Watched {
        struct Reader {
            NoticeQueue* queue;
            int count;
        };
        std::vector<Reader> readers;
        std::shared_ptr<const TradingDay> trading; // null for symbols without trades of their own
        int day = 0;
        int next = 0; // first trade that has not been told
        uint64_t sets = 0;
        int64_t dueStep = -1; // its valid entry among those due
    };

    struct Due {
        int64_t step;
        SymbolNo symbol;
        bool operator>(const Due& other) const { return std::tie(step, symbol) > std::tie(other.step, other.symbol); }
    };

    struct Event {
        Moment moment;
        Notice notice;
    };

    class SymbolList;

    void MoveTo(Moment target, int seeks);
    // False when nothing happens up to the limit, or when the clock has been set since `seeks`.
    bool StepOnce(Moment limit, int seeks);
    void TellAll(Notice);
    void Tell(const Watched&, const Notice&);
    void TellSymbol(SymbolNo, Watched&, Moment);
    void Enter(SymbolNo, Watched&, Moment); // takes up the day of the moment
    void Plan(SymbolNo, Watched&, Moment after);
    Moment ShownAt(SymbolNo, Moment) const;
    Moment WhenShown(SymbolNo, Moment) const; // the other way round
    void PlanDate(int date);
    const std::vector<Symbol>& ShownSymbols() const
    {
        return m_world.options.translator ? m_shownSymbols : m_world.universe.symbols;
    }
    std::vector<Moment> ContractChanges(int date) const; // since its midnight
    bool IsInOtherSeason(int date) const; // than the first trading date
    void RebuildTable(Moment);
    void RunClock(double speed);
    bool AllTaken();
    template <class Value> Value Shown(Value value) const
    {
        return Translated(m_world.options.translator, std::move(value));
    }
    static int64_t StepOf(Moment moment) { return (moment + StepMillis - 1) / StepMillis; }

    const World m_world;
    const std::vector<Exchange> m_exchanges;
    const std::vector<Symbol> m_shownSymbols; // in another script; else none, and those of the world are shown
    const std::unordered_map<SymbolNo, Symbol> m_inOtherSeason; // those of New York
    std::unique_ptr<const NewsDesk> m_news;
    std::atomic<Moment> m_now;
    // By std::atomic_load and std::atomic_store. (What std::atomic loads itself is a race in libstdc++ 12.)
    std::shared_ptr<const SymbolTable> m_table;

    std::vector<std::atomic<Lateness>> m_lateness; // by symbol

    std::mutex m_lock; // guards all below; held while a step is told
    std::vector<NoticeQueue*> m_readers;
    std::unordered_map<SymbolNo, Watched> m_watched;
    std::vector<Due> m_due; // heap, the earliest first
    std::vector<Event> m_events; // script and news of the planned date, in order
    size_t m_nextEvent = 0;
    int m_plannedDate = 0;
    int m_seeks = 0; // how often the clock has been set

    mutable std::mutex m_tablesLock;
    mutable std::unordered_map<int, std::shared_ptr<const std::vector<Group>>> m_groups;
    mutable std::pair<Moment, std::shared_ptr<const std::vector<Group>>> m_ranking; // of that minute
    mutable std::unordered_map<int, std::shared_ptr<const Table>> m_tables;

    std::thread m_thread;
    std::atomic<bool> m_isStopping = false;
};

}
