/*
 * Turns a notice into the binary record that belongs to its kind. WritePayload looks up the
 * symbol's id, picks the record and lets Put copy it into the caller's buffer, while TickOf,
 * SymbolChangeOf and NewsKeyOf build the records that take more than a few fields. The size
 * returned is that of the record, so it differs from kind to kind.
 */
#include "libs/market/Payload.h"

#include "libs/market/Calendar.h"
#include "libs/market/rwtypes.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstring>

namespace market {
namespace {

// Cuts what doesn't fit and always ends with a zero. Bytes after that zero are left alone, which
// is why the records here start out zeroed.
template <size_t N> void Copy(char (&to)[N], std::string_view from)
{
    size_t length = std::min(from.size(), N - 1);
    std::copy_n(from.data(), length, to);
    to[length] = 0;
}

template <typename Record> size_t Put(void* buffer, const Record& record)
{
    static_assert(sizeof(Record) <= MaxPayload);
    std::memcpy(buffer, &record, sizeof record);
    return sizeof record;
}

RwTick TickOf(const std::string& id, const Notice& notice)
{
    RwTick tick {};
    Copy(tick.id, id);
    // With more sets than the array holds, none is listed and count stays 0, the same result as
    // for AllSets, which has no bits.
    int sets = std::popcount(notice.sets);
    // Each round takes the lowest bit and then clears it: bits 3 and 5 are listed as 3, then 5.
    if (sets <= int(std::size(tick.sets)))
        for (uint64_t left = notice.sets; left; left &= left - 1)
            tick.sets[tick.count++] = int16_t(std::countr_zero(left));
    if (notice.kind == NoticeTick) {
        // The order must match TickValueFields; the assertion compares only the lengths. For
        // NoticeSymbol the values stay zero.
        int32_t values[] = { notice.price, notice.lastVolume, notice.volume, SecondsOf(notice.moment) };
        static_assert(std::size(values) == std::size(TickValueFields));
        std::ranges::copy(values, tick.values);
    }
    return tick;
}

RwExchSymbolChange SymbolChangeOf(const Notice& notice)
{
    RwExchSymbolChange change {};
    // These ids are padded with spaces and have no closing zero, so Copy can't be used for them.
    // Ids beyond the capacity of the array are dropped.
    std::memset(change.ids, ' ', sizeof change.ids);
    std::string_view left = notice.text;
    while (!left.empty() && change.count < int(std::size(change.ids))) {
        auto id = left.substr(0, left.find(','));
        std::copy_n(id.data(), std::min(id.size(), sizeof change.ids[0]), change.ids[change.count++]);
        // Skips the id and its comma. The last id has no comma, and remove_prefix must not go past
        // the end: "AB,CD" loses 3 characters, then 2.
        left.remove_prefix(std::min(left.size(), id.size() + 1));
    }
    change.exch = int16_t(notice.value);
    change.update = notice.first;
    return change;
}

NewsKey NewsKeyOf(const Notice& notice)
{
    NewsKey key {};
    Copy(key.code, notice.text);
    // Without a date the field stays empty and doesn't read "0".
    if (notice.value)
        Copy(key.date, std::to_string(notice.value));
    key.seq = notice.first;
    key.count = notice.count;
    return key;
}

}

size_t WritePayload(const Feed& feed, const Notice& notice, void* buffer)
{
    auto symbols = feed.Symbols();
    std::string id = notice.symbol == NoSymbol ? std::string() : symbols->At(notice.symbol).id;
    // Takes the record by value, so callers can pass a temporary with an empty id that is filled
    // in here.
    auto withId = [&](auto record) {
        Copy(record.id, id);
        return Put(buffer, record);
    };
    switch (notice.kind) {
    case NoticeStatus:
        // The status goes out with 32 bits, the plain numbers of the next group with 16.
        return Put(buffer, notice.value);
    case NoticeExchange:
    case NoticeInfo:
    case NoticeGroupType:
    case NoticeExchangeStart:
    case NoticeExchangeEnd:
        return Put(buffer, int16_t(notice.value));
    case NoticeExchangeSymbols:
        return Put(buffer, SymbolChangeOf(notice));
    case NoticeSunrise:
        return withId(RwSunrise {});
    case NoticeSymbol:
    case NoticeTick:
        return Put(buffer, TickOf(id, notice));
    case NoticeTickList:
        return withId(RwTickListChange { {}, int16_t(notice.value), notice.first, notice.count });
    case NoticeItem:
        return withId(RwItemChange { {}, notice.value });
    case NoticeSeries:
        return withId(RwSeriesChange { {}, int16_t(notice.value), int16_t(notice.first), 0 });
    case NoticeHistory:
        return withId(RwHistoryChange { {}, int16_t(notice.value), notice.first });
    case NoticeGroup: {
        RwGroupChange change { int16_t(notice.value), {} };
        Copy(change.groupId, notice.text);
        return Put(buffer, change);
    }
    case NoticeNewsProviders:
    case NoticeNewsSunrise:
    case NoticeNews:
    case NoticeNewsList:
    case NoticeNewsText:
        return Put(buffer, NewsKeyOf(notice));
    case NoticeSymbolNews:
    case NoticeSymbolNewsText: {
        StockNewsKey key {};
        Copy(key.symbol, id);
        Copy(key.date, std::to_string(notice.value));
        key.seq = notice.first;
        return Put(buffer, key);
    }
    case NoticePage: {
        RwPageChange change { {}, int16_t(notice.value), {} };
        Copy(change.text, notice.text);
        return withId(change);
    }
    case NoticeWarning:
        return Put(buffer, RwWarning { notice.value, notice.first, notice.count });
    case NoticeDirectory:
    case NoticeSpreads:
    case NoticeNewsCategories:
    case NoticeServerTime:
        return Put(buffer, int32_t(0)); // nothing to tell, but readers expect a valid pointer
    default:
        return 0;
    }
}

}
