/*
 * The functions through which callers look up symbols, groups, rules and tables, and subscribe to
 * quotes. Most take the feed's current symbol table, find the symbol by its trimmed id and copy
 * the result into fixed-width records, so that callers hold no pointers into the market. Changes
 * go the other way: subscriptions and updates put notices into the data service's queue, which
 * RwGetNotify empties. The quote lists are the state kept here, under a lock of their own.
 */
#include "libs/quotes/RwProxy.h"

#include "libs/program/QOLog.h"
#include "libs/quotes/RwFeed.h"
#include "libs/quotes/ServerMoment.h"
#include "platform/text/mbcs.h"

#include <algorithm>
#include <cstring>
#include <functional>

using namespace rw;

namespace {

// Blank-filled or terminated.
std::string_view IdOf(const char* text)
{
    // The view points into the caller's text and lives no longer than that. For a list of ids,
    // only the blanks at its very end are cut.
    std::string_view id = text ? text : "";
    while (!id.empty() && id.back() == ' ')
        id.remove_suffix(1);
    return id;
}

RwSymbolInfo InfoOf(const market::Symbol& symbol)
{
    RwSymbolInfo info {};
    info.exch = symbol.exchange;
    info.kind = symbol.type;
    CopyFixed(info.id, symbol.id);
    CopyFixed(info.name, symbol.name);
    return info;
}

// The result points into the table, so callers must hold their shared pointer for as long as they
// use it.
const market::Symbol* FindSymbol(const std::shared_ptr<const market::SymbolTable>& symbols, std::string_view id)
{
    auto number = symbols->Find(id);
    return number == market::NoSymbol ? nullptr : &symbols->At(number);
}

RwRelation RelationOf(const market::SymbolTable& symbols, const market::Relation& relation)
{
    auto& symbol = symbols.At(relation.symbol);
    RwRelation record { symbol.exchange, {}, relation.isSelected };
    CopyFixed(record.id, symbol.id);
    return record;
}

// Keeps the number instead of a pointer, so a handle doesn't depend on the lifetime of one symbol
// table.
struct SymbolHandle {
    market::SymbolNo number;
};

std::vector<RwRelation> RelationsOf(const std::vector<market::Relation>& relations)
{
    auto symbols = Feed().Symbols();
    std::vector<RwRelation> records;
    for (auto& relation : relations)
        records.push_back(RelationOf(*symbols, relation));
    return records;
}

}

void RwSetNotifyWnd(HWND window)
{
    DataService::Get().SetWindow(window);
}
int RwGetNotify(int* kind, void* buffer, int size)
{
    return static_cast<int>(DataService::Get().Take(*kind, buffer, static_cast<std::size_t>(size)));
}

int RwGetNotifyCount()
{
    return static_cast<int>(DataService::Get().Queue().Size());
}

std::vector<RwExch> RwGetExch()
{
    std::vector<RwExch> records;
    for (auto& exchange : Feed().Exchanges()) {
        auto& record = records.emplace_back();
        record = { .id = exchange.id, .code = {}, .name = {}, .listed = exchange.isListed };
        CopyFixed(record.code, exchange.code);
        CopyFixed(record.name, exchange.name);
    }
    return records;
}

int RwGetTradeID(const char* id, char (&tradeId)[20])
{
    // Ended at once, so that a failed lookup leaves an empty string and not the caller's old
    // bytes.
    tradeId[0] = '\0';
    auto symbols = Feed().Symbols();
    auto* symbol = FindSymbol(symbols, IdOf(id));
    if (!symbol)
        return 0;
    CopyFixed(tradeId, symbol->tradeId);
    return 1;
}

int RwGetWVID(int exchange, const char* foreignCode, char (&id)[20])
{
    id[0] = '\0';
    auto symbols = Feed().Symbols();
    auto number = symbols->FindTradeId(exchange, IdOf(foreignCode));
    if (number == market::NoSymbol)
        return 0;
    CopyFixed(id, symbols->At(number).id);
    return 1;
}

int RwGetSymbolInfo(const char* id, RwSymbolInfo* info)
{
    *info = {};
    auto symbols = Feed().Symbols();
    auto* symbol = FindSymbol(symbols, IdOf(id));
    if (!symbol)
        return 0;
    *info = InfoOf(*symbol);
    return 1;
}

int RwGetTradeSymbolInfo2(const char* id, RwSymbolInfo* info)
{
    char tradeId[20];
    // The symbol must be known and must also have a trade id; otherwise the info is cleared and
    // the result is 0.
    if (RwGetTradeID(id, tradeId) && tradeId[0])
        return RwGetSymbolInfo(id, info);
    *info = {};
    return 0;
}

std::vector<RwBaseAttr> RwGetBaseAttrs(const char* ids)
{
    auto symbols = Feed().Symbols();
    std::vector<RwBaseAttr> records;
    ForEachId(IdOf(ids), [&](std::string_view id) {
        auto* symbol = FindSymbol(symbols, id);
        if (!symbol)
            return;
        auto& record = records.emplace_back();
        record = {};
        record.exch = symbol->exchange;
        record.dir = static_cast<std::uint16_t>(symbol->subType);
        CopyFixed(record.id, symbol->id);
        CopyFixed(record.name, symbol->name);
        CopyFixed(record.product, symbol->product);
    });
    return records;
}

RwHandle RwGetSymbol(const char* id)
{
    auto number = Feed().Symbols()->Find(IdOf(id));
    // An unknown id gives a null handle, for which the relation functions return an empty list.
    return { number == market::NoSymbol ? nullptr : new SymbolHandle { number }, RwReleaseSymbol };
}

void RwReleaseSymbol(void* symbol)
{
    delete static_cast<SymbolHandle*>(symbol);
}

std::vector<RwRelation> RwGetSymbolRelation(void* symbol, int kind)
{
    if (!symbol)
        return {};
    return RelationsOf(Feed().Relations(static_cast<SymbolHandle*>(symbol)->number, kind));
}

std::vector<RwRelation> RwGetSymbolBenchmark(void* symbol)
{
    if (!symbol)
        return {};
    return RelationsOf(Feed().Benchmarks(static_cast<SymbolHandle*>(symbol)->number));
}

std::vector<RwExtAttr> RwGetExtendedAttr(const char* id)
{
    std::vector<RwExtAttr> records;
    auto number = Feed().Symbols()->Find(IdOf(id));
    if (number == market::NoSymbol)
        return records;
    for (auto& [kind, text] : Feed().ExtendedAttributes(number)) {
        auto& record = records.emplace_back();
        record.kind = static_cast<std::int16_t>(kind);
        CopyFixed(record.text, text);
    }
    return records;
}

std::vector<RwSpreadRule> RwGetSpreadRule()
{
    std::vector<RwSpreadRule> records;
    for (auto& rule : Feed().SpreadRules()) {
        auto& record = records.emplace_back();
        record = {};
        record.id = rule.id;
        record.decimals = rule.decimals;
        record.fixedTick = static_cast<std::int16_t>(rule.fixedTick);
        // Copies as many bands as the record can take; the rest stay zero. The rule's last band
        // gets -1 as its upper end: bands 0 to 10, 10 to 50 and 50 to 100 end in 10, 50 and -1. If
        // the rule has more bands than fit, the last one copied keeps its own end.
        for (std::size_t i = 0; i < std::min(rule.bands.size(), std::size(record.bands)); ++i)
            record.bands[i]
                = { rule.bands[i].low, i + 1 == rule.bands.size() ? -1 : rule.bands[i].high, rule.bands[i].tick };
    }
    return records;
}

namespace {

GroupInfo GroupOf(int kind, const market::Group& group)
{
    GroupInfo info { static_cast<std::int16_t>(kind), {}, {}, !group.groups.empty() };
    CopyFixed(info.id, group.id);
    CopyFixed(info.name, group.name);
    return info;
}

bool Holds(const market::Group& group, std::string_view id)
{
    return std::ranges::find(group.symbols, id) != group.symbols.end();
}

constexpr int SystemGroups = 1;
constexpr int TeletextGroups = 7;

}

// Looks only into the subgroups, not at symbols that a top group lists itself. A group with
// subgroups A and B that both hold the symbol gives three records: the group with kind 1, then A
// and B with kind 0.
std::vector<GroupInfo> RwFindSymbolGroup(const char* id, const char*, const char*)
{
    std::vector<GroupInfo> records;
    auto all = Feed().Groups(SystemGroups);
    for (auto& group : *all) {
        auto isNew = true;
        for (auto& sub : group.groups) {
            if (!Holds(sub, IdOf(id)))
                continue;
            // True for the first match only, so the parent is written once and ahead of its
            // subgroups.
            if (std::exchange(isNew, false))
                records.push_back(GroupOf(1, group));
            records.push_back(GroupOf(0, sub));
        }
    }
    return records;
}

// Without a name it gives the top groups; with one, the direct subgroups of each top group whose
// id or name matches.
std::vector<GroupInfo> RwGetSubGroup(int, const char* group)
{
    std::vector<GroupInfo> records;
    auto all = Feed().Groups(TeletextGroups);
    for (auto& known : *all) {
        if (!group || !*group)
            records.push_back(GroupOf(TeletextGroups, known));
        else if (known.id == group || known.name == group)
            std::ranges::transform(
                known.groups, std::back_inserter(records), [](auto& sub) { return GroupOf(TeletextGroups, sub); });
    }
    return records;
}

std::vector<RwSymbolInfo> RwGetGroupSymbol(int, const char* group)
{
    auto symbols = Feed().Symbols();
    auto all = Feed().Groups(TeletextGroups);
    std::vector<RwSymbolInfo> records;
    // A std::function, because the visitor calls itself for the subgroups. A match doesn't end the
    // search: groups at every depth are compared, and a symbol in two matching groups is listed
    // twice. Subgroups of a match add their symbols only if they match as well.
    std::function<void(const market::Group&)> visit = [&](const market::Group& known) {
        if (known.id == group || known.name == group) {
            for (auto& id : known.symbols) {
                // Groups hold ids as text, and those that the symbol table doesn't know are left
                // out.
                if (auto* symbol = FindSymbol(symbols, id))
                    records.push_back(InfoOf(*symbol));
            }
        }
        std::ranges::for_each(known.groups, visit);
    };
    std::ranges::for_each(*all, visit);
    return records;
}

void RwSymbolInfoToLog()
{
    static CQOLog log;
    log(LogInformation).Write("Symbols: %d", Feed().Symbols()->Size());
}

// No background job is started, hence the job number 0.
int RwBackProcHist(const char*, int, int, int* jobId)
{
    *jobId = 0;
    return 1;
}

void RwApplyRights()
{
    DataService::Get().ApplyRights();
}

int RwUpdateData(const char* ids, int, const char*)
{
    auto& service = DataService::Get();
    auto symbols = Feed().Symbols();
    // Posts a notice for each known id without reading the quote; unknown ids are skipped.
    ForEachId(IdOf(ids), [&](std::string_view id) {
        if (auto number = symbols->Find(id); number != market::NoSymbol)
            service.Queue().Post({ .kind = market::NoticeSymbol, .symbol = number, .moment = Feed().Now() });
    });
    return 1;
}

namespace {

// Remembers what each list subscribed to, so that RwRemoveQuote can undo just that from the number
// alone.
struct QuoteLists {
    std::mutex lock;
    std::unordered_map<unsigned long, std::vector<market::SymbolNo>> lists;
    unsigned long last = 0;
};

QuoteLists& TheQuoteLists()
{
    // Never destroyed, so calls made late in the program's end still find the lock and the map.
    static auto* lists = new QuoteLists;
    return *lists;
}

}

// An id that occurs twice is subscribed twice and recorded twice, which keeps it in balance with
// RwRemoveQuote. A list without known ids still gets a number; the first number is 1.
unsigned long RwAddQuote(const char* ids, int, int)
{
    auto& service = DataService::Get();
    auto symbols = Feed().Symbols();
    std::vector<market::SymbolNo> subscribed;
    ForEachId(IdOf(ids), [&](std::string_view id) {
        if (auto number = symbols->Find(id); number != market::NoSymbol) {
            Feed().Subscribe(service.Queue(), number);
            subscribed.push_back(number);
        }
    });
    auto& lists = TheQuoteLists();
    std::lock_guard lock(lists.lock);
    lists.lists[++lists.last] = std::move(subscribed);
    return lists.last;
}

int RwRemoveQuote(unsigned long list)
{
    auto& lists = TheQuoteLists();
    std::vector<market::SymbolNo> subscribed;
    {
        std::lock_guard lock(lists.lock);
        // Taking the entry out under the lock lets only one of two calls with the same number
        // unsubscribe; the other returns 0. The feed is called after the lock is released.
        auto found = lists.lists.extract(list);
        if (found.empty())
            return 0;
        subscribed = std::move(found.mapped());
    }
    for (auto number : subscribed)
        Feed().Unsubscribe(DataService::Get().Queue(), number);
    return 1;
}

void RwAddMsgDataNotify(int16_t type, const char* text)
{
    RwMsgData data { type, {} };
    CopyFixed(data.text, text ? text : "");
    DataService::Get().Post(RWS_MsgData, &data, sizeof data);
}

// Tabs go between cells, and a line feed after each row, the last included: rows (a, b) and (c)
// give "a\tb\nc\n". An unknown table gives an empty text.
std::string RwGetInfoData(int table)
{
    std::string joined;
    auto source = Feed().InfoTable(table);
    if (!source)
        return joined;
    for (auto& row : source->rows) {
        for (auto& cell : row)
            joined += (&cell == &row.front() ? "" : "\t") + cell;
        joined += "\n";
    }
    return joined;
}

long RwGetServerDate()
{
    return GetServerMoment().date;
}
long RwGetServerTime()
{
    return GetServerMoment().time;
}
