#pragma once

#include "libs/market/Types.h"

#include <condition_variable>
#include <functional>
#include <mutex>
#include <unordered_map>

namespace market {

// Kinds of notices: the numbers that windows see.
enum NoticeKind : int16_t {
    NoticeStatus = 0, // value: LineStands, LineLost or another code of a connection
    NoticeExchange = 1, // value: exchange
    NoticeExchangeSymbols = 2, // value: exchange, first: 1 added, 2 removed, 3 changed; text: comma-joined ids
    NoticeSunrise = 3,
    NoticeSymbol = 4, // quote fields changed without a trade
    NoticeTick = 5,
    NoticeTickList = 6, // value: set, first, count
    NoticeItem = 8, // value: database item
    NoticeSeries = 9, // value: kind, first: frequency
    NoticeHistory = 10, // value: frequency, first: date
    NoticeInfo = 11, // value: table
    NoticeDirectory = 12,
    NoticeGroupType = 13, // value: group kind
    NoticeGroup = 14, // value: group kind, text: group id
    NoticeSpreads = 15,
    NoticeNewsProviders = 16,
    NoticeNewsSunrise = 17, // text: provider, value: date
    NoticeNews = 18, // the same, first: sequence
    NoticeNewsList = 19, // the same, count
    NoticeNewsText = 20,
    NoticeSymbolNews = 21, // value: date, first: sequence
    NoticeSymbolNewsText = 22,
    NoticeNewsCategories = 23,
    NoticePage = 24, // value: page; text: first field and count, pairs; empty = all
    NoticeExchangeStart = 35, // value: exchange
    NoticeExchangeEnd = 36,
    NoticeServerTime = 38,
    NoticeWarning = 43, // value: kind, first: seconds, count: 1 show
    NoticeMessage = 99, // text: a notice for all users; not for windows
};

enum LineStatus : int32_t { LineStands = 100, LineLost = 101 };

constexpr uint64_t SetBit(int set)
{
    return uint64_t(1) << set;
} // sets 1 to 63
constexpr uint64_t AllSets = 0; // everything may have changed

struct Notice {
    int16_t kind = NoticeStatus;
    SymbolNo symbol = NoSymbol;
    Moment moment = 0; // what a reader should now ask for
    uint64_t sets = AllSets; // kinds 4 and 5: the data sets that have changed
    int32_t value = 0, first = 0, count = 0;
    // Kind 5: the newest trade.
    int32_t price = NoValue, lastVolume = NoValue, volume = NoValue;
    std::string text;
};

// Hands notices from a feed to one reader in order. Trades and quote changes of a symbol wait as one entry, at the
// place of the first, that lists all changed sets and holds the newest values; no other kind is ever merged, and none
// is overtaken.
class NoticeQueue {
public:
    // Called when the queue is no longer empty, once until it has been emptied. The feed waits meanwhile, so all it may
    // do is to wake the reader.
    explicit NoticeQueue(std::function<void()> onWaiting = {});

    void Post(const Notice&);
    bool Take(Notice&); // false when empty
    bool Wait(int timeoutMs); // false when still empty
    void Clear();
    size_t Size() const;
    bool IsIdle() const; // everything taken, and the reader has come back for more

private:
    static uint64_t KeyOf(const Notice& notice) { return uint64_t(uint32_t(notice.symbol)) << 1 | (notice.kind & 1); }

    mutable std::mutex m_lock;
    std::condition_variable m_filled;
    std::function<void()> m_onWaiting;
    std::vector<Notice> m_waiting; // from m_next on
    size_t m_next = 0;
    bool m_isIdle = true;
    std::vector<uint32_t> m_open; // by key: position in m_waiting + 1 of the entry that takes further ticks
    size_t m_barrier = 0; // entries before this one are closed
};

}
