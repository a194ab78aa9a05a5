#pragma once

#include "libs/market/Notice.h"
#include "libs/market/Quote.h"
#include "libs/market/Records.h"
#include "libs/market/Types.h"

#include <functional>
#include <memory>
#include <optional>
#include <string_view>

namespace market {

class NoticeQueue;

// What a stock is called on the other of the two boards between which it keeps its code; empty: it has no other.
std::string GetIdOnOtherBoard(std::string_view id);

// The symbol table at one time; replaced as a whole when symbols come, go or change. Numbers stay.
class SymbolTable {
public:
    virtual ~SymbolTable() = default;
    virtual SymbolNo Find(std::string_view id) const = 0; // case ignored, blanks at the end too; or NoSymbol
    virtual const Symbol& At(SymbolNo) const = 0; // also of a symbol that has left
    virtual const std::vector<SymbolNo>& OfExchange(int exchange) const = 0; // in table order
    virtual SymbolNo FindTradeId(int exchange, std::string_view tradeId) const = 0; // exchange -1 = any
    virtual int Size() const = 0; // highest number + 1

    // Also a stock that has gone to another board since its id was stored.
    SymbolNo FindPresent(std::string_view id) const;
};

// How far behind the market a user may see a symbol.
struct Lateness {
    enum Hold : int8_t { None, AtSunrise, AtLastClose }; // where the symbol stands until its day has closed
    int16_t minutes = 0;
    Hold hold = None;

    bool operator==(const Lateness&) const = default;
};

// Where every quote, symbol, table and headline of the program comes from. Readers name the moment that they want to
// see, normally that of the notification in hand; the answer for a past moment never changes, except after a notice
// that says so. All functions may be called from any thread.
class Feed {
public:
    virtual ~Feed() = default;

    virtual Moment Now() const = 0;
    virtual int TradingDate(SymbolNo, Moment) const = 0; // yyyymmdd, 0 before the first sunrise

    virtual std::shared_ptr<const SymbolTable> Symbols() const = 0;
    virtual const std::vector<Exchange>& Exchanges() const = 0;

    // Fills the whole quote as of the moment; false when the symbol has no data today.
    virtual bool Read(SymbolNo, Moment, Quote&) const = 0;
    // Brings a data set up to the moment: appends to what `records` holds, or fills it anew when it belongs to
    // another day or symbol, or when the set is replaced as a whole. False when the symbol has no such set.
    virtual bool Read(SymbolNo, int set, Moment, Records&) const = 0;
    // Ascending. A page that is shorter than asked for is the last one in that direction.
    virtual std::vector<Bar> Bars(SymbolNo, const BarQuery&, Moment) const = 0;

    // Notices reach a queue from Attach to Detach: those of the whole market always, those of a symbol while it is
    // subscribed. Subscriptions count; set 0 is the quote.
    virtual void Attach(NoticeQueue&) = 0;
    virtual void Detach(NoticeQueue&) = 0; // returns when nothing can reach the queue any more
    virtual void Subscribe(NoticeQueue&, SymbolNo, int set = 0) = 0;
    virtual void Unsubscribe(NoticeQueue&, SymbolNo, int set = 0) = 0;

    // What the user's rights allow, for all readers; those of a symbol that changes are told to read it anew.
    virtual void SetLateness(const std::function<Lateness(const Symbol&)>&) = 0;
    virtual void Stop() = 0; // its threads end; whoever still holds it may go on reading

    // ---- Where a service has nothing of the kind, these stay as they are.

    virtual Moment NowOf(SymbolNo) const { return Now(); } // the newest that the user may see of the symbol
    virtual const std::vector<SpreadRule>& SpreadRules() const; // without its rule no order of a symbol has price steps
    virtual std::string ExtendedAttribute(SymbolNo, int kind) const { return {}; } // V1=".." tokens, empty = none
    virtual std::vector<std::pair<int, std::string>> ExtendedAttributes(SymbolNo) const { return {}; }
    virtual std::vector<Relation> Relations(SymbolNo, int kind) const { return {}; } // kinds 1 to 7
    virtual std::vector<Relation> Benchmarks(SymbolNo) const { return {}; }
    virtual std::shared_ptr<const std::vector<Group>> Groups(int kind) const; // never null
    // A text that changes with the quote: fields 81, 99, 100, 126, 168 and the like; empty = no value.
    virtual std::string QuoteText(SymbolNo, Moment, int field) const { return {}; }

    virtual int HistoryDate(SymbolNo, int frequency, Moment) const { return 0; } // last date that history holds, 0 none
    virtual int BarLotSize(SymbolNo, int frequency) const { return 1; }
    virtual std::vector<SeriesRecord> Series(SymbolNo, const SeriesQuery&, Moment) const { return {}; }
    virtual bool HasSeries(SymbolNo, int kind, int frequency) const { return false; }

    virtual std::shared_ptr<const Table> DatabaseItem(SymbolNo, int item, Moment) const { return {}; } // null = none
    virtual std::shared_ptr<const Table> InfoTable(int table) const { return {}; } // null = unknown table
    virtual std::optional<FixedPage> ReadPage(SymbolNo, int page, Moment) const { return {}; }
    virtual std::optional<std::string> HtmlData(SymbolNo, std::string_view page, Moment) const { return {}; }

    // Those behind a sequence number, ascending.
    virtual std::vector<Signal> Signals(SymbolNo alert, int date, Moment, int after = 0) const { return {}; }
    virtual std::vector<std::string> StrategyHits(Moment) const { return {}; } // the messages of that day up to then

    virtual std::vector<NewsProvider> NewsProviders() const { return {}; }
    virtual std::vector<NewsCategory> NewsCategories() const { return {}; }
    virtual std::vector<NewsDate> NewsDates(std::string_view provider, Moment) const { return {}; }
    virtual std::vector<Headline> Headlines(std::string_view provider, int date, int first, int count, Moment) const
    {
        return {};
    }
    virtual std::vector<Headline> SymbolHeadlines(SymbolNo, int lastDate, int days, Moment) const { return {}; }
    virtual std::string NewsText(std::string_view provider, int date, int sequence) const { return {}; }
};

}
