/*
 * Shares one StockData per symbol among its handles, and caches the quotes, records, tables and
 * old closes it reads from the feed. stock_source::Open must run before a StockData is made, since
 * the constructor asks the feed for the time. Notices come in through stock_source::Apply, which
 * renews the symbol table if needed and passes them to the StockData in question; that moves its
 * moment on and marks what is stale. The next getter then reads again, as of that moment. Renew
 * works the other way round and posts such notices itself.
 */
#include "libs/quotes/StockData.h"

#include "libs/quotes/Frequency.h"
#include "libs/quotes/InfoTables.h"
#include "libs/quotes/WorkerSymbols.h"

#include <vector>

namespace {

struct Source {
    std::shared_ptr<market::Feed> feed;
    market::NoticeQueue* queue = nullptr;
    std::shared_ptr<const market::SymbolTable> symbols; // other threads may copy it: replaced by std::atomic_store
    // Weak, so that the handles alone decide how long a StockData lives; an expired slot is filled
    // again by Get.
    std::vector<std::weak_ptr<StockData>> data; // by symbol number
};

Source& TheSource()
{
    static auto* source = new Source; // handles in static objects outlive every other order of destruction
    return *source;
}

// A bare pointer: the WorkerSymbols that set it must live as long as the thread looks symbols up.
thread_local const market::SymbolTable* symbolsOfWorker = nullptr;

bool ChangesSymbols(int kind)
{
    return kind == market::NoticeExchange || kind == market::NoticeExchangeSymbols || kind == market::NoticeDirectory
        || kind == market::NoticeSpreads || kind == market::NoticeExchangeEnd;
}

}

namespace stock_source {

void Open(std::shared_ptr<market::Feed> feed, market::NoticeQueue& queue)
{
    auto& source = TheSource();
    source.feed = std::move(feed);
    source.queue = &queue;
    std::atomic_store(&source.symbols, source.feed->Symbols());
}

void Close()
{
    auto& source = TheSource();
    source.data.clear();
    std::atomic_store(&source.symbols, {});
    // A StockData that outlives this finds neither queue nor feed, and its destructor then
    // unsubscribes nothing.
    source.queue = nullptr;
    source.feed.reset();
}

market::Feed* GetFeed()
{
    return TheSource().feed.get();
}

void Apply(const market::Notice& notice)
{
    auto& source = TheSource();
    // The table is replaced first, so that whatever the notice sets off looks symbols up in the
    // new one.
    if (source.feed && ChangesSymbols(notice.kind))
        std::atomic_store(&source.symbols, source.feed->Symbols());
    if (auto* data = StockData::Find(notice.symbol))
        data->Apply(notice);
}

void Renew()
{
    auto& source = TheSource();
    if (!source.feed || !source.queue)
        return;
    std::atomic_store(&source.symbols, source.feed->Symbols());
    for (auto& known : source.data) {
        if (auto data = known.lock())
            data->Renew(*source.feed, *source.queue);
    }
    for (int table : FindChangedInfoTables(*source.feed))
        source.queue->Post({ .kind = market::NoticeInfo, .moment = source.feed->Now(), .value = table });
}

const market::SymbolTable* GetSymbols()
{
    return symbolsOfWorker ? symbolsOfWorker : TheSource().symbols.get();
}

std::shared_ptr<const market::SymbolTable> ShareSymbols()
{
    return std::atomic_load(&TheSource().symbols);
}

market::SymbolNo Find(std::string_view id)
{
    auto* symbols = GetSymbols();
    return symbols && !id.empty() ? symbols->FindPresent(id) : market::NoSymbol;
}

bool HasMoved(market::SymbolNo symbol)
{
    // A symbol has moved when its id is now found under another number. An id that is no longer
    // found does not count as moved.
    auto present = symbol == market::NoSymbol ? symbol : Find(GetSymbols()->At(symbol).id);
    return present != market::NoSymbol && present != symbol;
}

}

WorkerSymbols::WorkerSymbols()
    : m_symbols(TheSource().symbols)
{
}

void WorkerSymbols::UseHere() const
{
    symbolsOfWorker = m_symbols.get();
}

StockData::StockData(market::SymbolNo symbol)
    : m_symbol(symbol)
    , m_moment(TheSource().feed->NowOf(symbol))
{
}

StockData::~StockData()
{
    // A frozen copy took over the sets without subscribing them, so the subscriptions are not its
    // own to give back.
    if (m_isFrozen)
        return;
    auto& source = TheSource();
    if (!source.feed || !source.queue)
        return;
    for (auto& [set, data] : m_sets)
        source.feed->Unsubscribe(*source.queue, m_symbol, set);
}

std::shared_ptr<StockData> StockData::Get(market::SymbolNo symbol)
{
    auto& source = TheSource();
    if (symbol == market::NoSymbol || !source.feed)
        return nullptr;
    auto place = static_cast<std::size_t>(symbol);
    // Grows to fit and never shrinks: symbol 7 in a list of 3 makes it 8 long. The reference below
    // is taken afterwards, because growing moves the slots.
    source.data.resize(std::max(source.data.size(), place + 1));
    auto& known = source.data[place];
    auto data = known.lock();
    if (!data)
        known = data = std::make_shared<StockData>(symbol);
    else if (data->m_sets.empty()) { // nobody has told it of any change
        // So it starts over at the present moment, and its tables go as well, having been read as
        // of the old one.
        data->m_moment = source.feed->NowOf(symbol);
        data->Forget(true, true);
    }
    return data;
}

std::shared_ptr<StockData> StockData::Freeze()
{
    auto copy = std::make_shared<StockData>(m_symbol);
    // The constructor took the present moment, but the copied data belongs to this one.
    copy->m_moment = m_moment;
    copy->m_quote = GetQuote();
    for (auto& [set, data] : m_sets) {
        // Brings the entry that data refers to up to date before it is copied, as a frozen object
        // reads no records itself. Set 0 has none.
        if (set != 0)
            GetRecords(set);
        copy->m_sets[set] = data;
    }
    copy->m_items = m_items;
    copy->m_isFrozen = true;
    return copy;
}

// The pointer keeps nothing alive: it is good only while some handle holds the object.
StockData* StockData::Find(market::SymbolNo symbol)
{
    auto& known = TheSource().data;
    return symbol >= 0 && symbol < std::ssize(known) ? known[symbol].lock().get() : nullptr;
}

const market::Quote& StockData::GetQuote()
{
    auto* feed = stock_source::GetFeed();
    if (!m_isQuoteCurrent && !m_isFrozen && feed) {
        // A failed read leaves an empty quote that still counts as current, so the feed is not
        // asked again until something makes it stale.
        if (!feed->Read(m_symbol, m_moment, m_quote))
            m_quote.Clear();
        m_isQuoteCurrent = true;
    }
    return m_quote;
}

CString StockData::GetText(int field)
{
    auto* feed = stock_source::GetFeed();
    return feed ? CString(feed->QuoteText(m_symbol, m_moment, field)) : CString();
}

void StockData::Subscribe(int set)
{
    if (m_isFrozen)
        return;
    auto& source = TheSource();
    // Must be asked before m_sets[set] below creates the entry.
    bool isFirst = m_sets.empty();
    if (m_sets[set].users++ > 0 || !source.queue)
        return;
    source.feed->Subscribe(*source.queue, m_symbol, set);
    // What happened while nobody listened is in the first reading.
    m_moment = source.feed->NowOf(m_symbol);
    // When other sets were held already, their windows have yet to hear of what came since. Renew
    // needs the older moment to notice a new day for them.
    if (isFirst)
        m_toldMoment = m_moment;
    Forget(true, false);
}

void StockData::Unsubscribe(int set)
{
    if (m_isFrozen)
        return;
    auto found = m_sets.find(set);
    if (found == m_sets.end() || --found->second.users > 0)
        return;
    auto& source = TheSource();
    if (source.feed && source.queue)
        source.feed->Unsubscribe(*source.queue, m_symbol, set);
    // The records go with the entry. Once the last set is gone, Get treats the object as out of
    // date.
    m_sets.erase(found);
}

const market::Records& StockData::GetRecords(int set)
{
    static const market::Records none;
    auto found = m_sets.find(set);
    auto* feed = stock_source::GetFeed();
    if (found == m_sets.end() || !feed)
        return none;
    auto& data = found->second;
    if (!data.isCurrent && !m_isFrozen) {
        feed->Read(m_symbol, set, m_moment, data.records);
        data.isCurrent = true;
    }
    return data.records;
}

std::shared_ptr<const market::Table> StockData::GetItem(int item)
{
    auto* feed = stock_source::GetFeed();
    if (!feed)
        return nullptr;
    auto [found, isNew] = m_items.try_emplace(item);
    // A null table is kept too, so the feed is asked once until NoticeItem or Forget removes the
    // entry.
    if (isNew)
        found->second = feed->DatabaseItem(m_symbol, item, m_moment);
    return found->second;
}

int StockData::GetOldClose(int days)
{
    // A new entry holds 0, and keeps it if no frequency has enough bars. Unknown closes are thus
    // remembered as well, until m_oldCloses is cleared.
    auto [known, isNew] = m_oldCloses.try_emplace(days);
    auto* feed = stock_source::GetFeed();
    if (!isNew || !feed)
        return known->second;
    for (int frequency : { FreqAdjustedDay, FreqDay }) {
        auto bars = feed->Bars(m_symbol, { .frequency = frequency, .count = days }, m_moment);
        // Only a full run counts. With days 5, four bars would put the close of a wrong day in
        // front, so the next frequency is tried.
        if (std::ssize(bars) == days)
            return known->second = bars.front().close;
    }
    return 0;
}

// Needs an open feed. At moment 100 with NowOf at 120, a notice of 90 leaves 100, one of 110 gives
// 110, and one of 130 is held at 120.
void StockData::Apply(const market::Notice& notice)
{
    // It goes back only when the clock was set, or the user's rights have become fewer.
    m_moment = std::min(std::max(m_moment, notice.moment), TheSource().feed->NowOf(m_symbol));
    m_toldMoment = m_moment;
    switch (notice.kind) {
    case market::NoticeSunrise:
        m_quote.Clear();
        Forget(true, true);
        break;
    case market::NoticeSymbol:
    case market::NoticeTick:
        m_isQuoteCurrent = false;
        for (auto& [set, data] : m_sets) {
            if (notice.sets == market::AllSets || (notice.sets & market::SetBit(set)) != 0)
                data.isCurrent = false;
        }
        break;
    case market::NoticeTickList:
        if (auto found = m_sets.find(notice.value); found != m_sets.end()) {
            // Emptied as well as marked, so that the next Read starts from nothing; a tick leaves
            // the old records in place for it.
            found->second.records = {};
            found->second.isCurrent = false;
        }
        break;
    case market::NoticeItem:
        m_items.erase(notice.value);
        break;
    case market::NoticeHistory:
        m_oldCloses.clear();
        break;
    default:
        break;
    }
}

void StockData::Renew(market::Feed& feed, market::NoticeQueue& queue)
{
    auto now = feed.NowOf(m_symbol);
    // Tables can be read without any subscription, so they are announced before the check for one.
    for (auto& [item, table] : m_items)
        queue.Post({ .kind = market::NoticeItem, .symbol = m_symbol, .moment = now, .value = item });
    if (m_sets.empty())
        return;
    // Measured from what the windows have heard: m_moment may already lie in the new day because
    // of a later Subscribe.
    bool isNewDay = feed.TradingDate(m_symbol, m_toldMoment) != feed.TradingDate(m_symbol, now);
    if (isNewDay)
        queue.Post({ .kind = market::NoticeSunrise, .symbol = m_symbol, .moment = now });
    queue.Post({ .kind = market::NoticeSymbol, .symbol = m_symbol, .moment = now, .sets = market::AllSets });
    // What was read before may have been corrected since: the past, and trades.
    if (!isNewDay)
        queue.Post({ .kind = market::NoticeHistory, .symbol = m_symbol, .moment = now, .value = FreqDay });
    // After a sunrise this is not needed, as its Forget makes all sets stale. A set without
    // records has nothing to correct.
    for (auto& [set, data] : m_sets) {
        if (int count = data.records.Size(); count > 0 && !isNewDay)
            queue.Post(
                { .kind = market::NoticeTickList, .symbol = m_symbol, .moment = now, .value = set, .count = count });
    }
    // Quotes count as live at once, and an order may be quicker than these notices.
    m_moment = now;
    Forget(true, false);
}

void StockData::Forget(bool quote, bool items)
{
    // Old closes depend on the moment, so they go whatever the flags say.
    m_oldCloses.clear();
    if (quote) {
        m_isQuoteCurrent = false;
        for (auto& [set, data] : m_sets)
            data.isCurrent = false;
    }
    if (items)
        m_items.clear();
}
