#pragma once

#include "libs/market/Feed.h"
#include "libs/quotes/StockSource.h"
#include "platform/text/string.h"

#include <map>
#include <memory>

// What is known of one symbol, shared by all its handles. It answers as of the symbol's newest notice, so all windows
// of one pass see the same state.
class StockData {
public:
    explicit StockData(market::SymbolNo symbol);
    ~StockData();
    StockData(const StockData&) = delete;
    StockData& operator=(const StockData&) = delete;

    static std::shared_ptr<StockData> Get(market::SymbolNo symbol);
    // As it is now, for a worker thread; never changes and subscribes nothing.
    std::shared_ptr<StockData> Freeze();
    static StockData* Find(market::SymbolNo symbol); // null when nobody holds it

    market::SymbolNo GetSymbol() const { return m_symbol; }
    const market::Quote& GetQuote();
    bool HasQuote() { return GetQuote().date > 0; }
    CString GetText(int field); // a text that changes with the quote

    // Counted, so that the symbol's notices flow as long as one handle wants them.
    void Subscribe(int set);
    void Unsubscribe(int set);
    const market::Records& GetRecords(int set);
    bool IsSubscribed(int set) const { return m_sets.contains(set); }

    std::shared_ptr<const market::Table> GetItem(int item);
    int GetOldClose(int days); // of so many trading days ago, less the dividends since; 0: unknown

    void Apply(const market::Notice& notice);
    void Renew(market::Feed& feed, market::NoticeQueue& queue);
    void Forget(bool quote, bool items);
    market::Moment GetMoment() const { return m_moment; }

private:
    struct DataSet {
        market::Records records;
        int users = 0;
        bool isCurrent = false;
    };

    market::SymbolNo m_symbol;
    market::Moment m_moment = 0;
    market::Moment m_toldMoment = 0; // what its windows have heard of; a new one may read more
    market::Quote m_quote;
    bool m_isQuoteCurrent = false;
    bool m_isFrozen = false;
    std::map<int, DataSet> m_sets; // 0 is the quote itself
    std::map<int, std::shared_ptr<const market::Table>> m_items;
    std::map<int, int> m_oldCloses; // of this trading day, by the days since
};
