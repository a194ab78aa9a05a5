/*
 * Listens to all trades of the event hub and passes on those whose symbol is in the list. The
 * exchange number of a record is turned into a suffix to get the full symbol, because the list is
 * searched by that.
 */
#include "alerts/monitor/trades/MatchSource.h"

#include "libs/market/Feed.h"
#include "libs/quotes/StockSource.h"

namespace {

constexpr const char* UsualSuffix = "TW";

}

MatchSource::MatchSource(const CSharedSymbolList& symbols, Receiver receiver)
    : m_symbols(symbols)
    , m_receiver(std::move(receiver))
{
    if (auto* feed = stock_source::GetFeed()) {
        for (auto& exchange : feed->Exchanges())
            m_suffixes[exchange.id] = exchange.code;
    }
    // Listening starts last, when the suffixes and the receiver are ready, since a trade can come
    // on the service's thread at once.
    GetAlertTSEventHub().AddListener(this);
}

MatchSource::~MatchSource()
{
    GetAlertTSEventHub().RemoveListener(this);
}

void MatchSource::OnTSEvent(const RwTradeTS& record)
{
    CString symbol = record.code;
    // The code comes padded with spaces. "2330" with an exchange that isn't in the table becomes
    // "2330.TW".
    symbol.TrimRight();
    auto suffix = m_suffixes.find(record.exch);
    symbol += "." + (suffix == m_suffixes.end() ? CString(UsualSuffix) : suffix->second);
    if (int index = 0; m_symbols.FindSymbol(symbol, index))
        m_receiver({ symbol, record.trade });
}
