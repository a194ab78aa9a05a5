/*
 * Fetches bars, indicator series and momentary values of a symbol and hands them out as plain
 * records. The history calls build a query, pass it to the feed together with the moment of
 * m_data, and copy the answer into a new array that the caller must free with delete[]. The minute
 * bars and the GetInstant methods work on tick sets and quote fields instead, where INT_MIN marks
 * a missing value. Without a feed the history calls return 0 and leave the out pointer null.
 */
#include "libs/qoStock/StockKey.h"

#include "libs/market/Quote.h"
#include "libs/qoUtil/Frequency.h"

#include <cmath>
#include <ranges>

namespace {

// The values are matched by position, so their order here has to follow the declaration of
// QOHistData; ToTick depends on QOHistTick in the same way.
QOHistData ToHistory(const market::Bar& bar)
{
    return { bar.date, bar.lastDate, bar.time, bar.volume, bar.stamp, bar.close, bar.open, bar.high, bar.low };
}

QOHistTick ToTick(const market::Bar& bar)
{
    return { bar.date, bar.lastDate, bar.time, bar.volume, bar.stamp, bar.close };
}

// Gives the index whose volume GetFundFlowTickField reads. Exchange 1 has two: board 'O' leads to
// OTC.TW, its other boards to TSE.TW. An exchange without a case gives an empty id.
const char* MarketIndexOf(const market::Symbol& symbol)
{
    switch (symbol.exchange) {
    case 1:
        return symbol.board == 'O' ? "OTC.TW" : "TSE.TW";
    case 2:
        return "FqEI.TE";
    case 7:
        return "HSI.HK";
    case 8:
        return "000001.SH";
    case 9:
        return "399001.SZ";
    default:
        return "";
    }
}

// Ownership of the array passes to the caller, who frees it with delete[]. When there are no bars
// nothing is allocated, *out stays null and the result is 0, so the count and the pointer agree.
template <class Record, class Convert> int HandOut(const std::vector<market::Bar>& bars, Record** out, Convert convert)
{
    *out = nullptr;
    if (bars.empty())
        return 0;
    *out = new Record[bars.size()];
    std::ranges::transform(bars, *out, convert);
    return static_cast<int>(bars.size());
}

}

int CStockKey::GetNewHistData(
    int frequency, int date, int time, int count, int stamp, QOHistData** out, int backward, int inclusive)
{
    *out = nullptr;
    auto* feed = stock_source::GetFeed();
    if (!feed || !m_data || count <= 0)
        return 0;
    market::BarQuery query { frequency, date, time, stamp, count, backward != 0, inclusive != 0, false };
    return HandOut(feed->Bars(m_symbol, query, m_data->GetMoment()), out, ToHistory);
}

// Differs from GetNewHistData only in the last flag of the query, which is true here. CStockKey2
// takes its bars from this method.
int CStockKey::GetNewKData(
    int frequency, int date, int time, int count, int stamp, QOHistData** out, int backward, int inclusive)
{
    *out = nullptr;
    auto* feed = stock_source::GetFeed();
    if (!feed || !m_data || count <= 0)
        return 0;
    market::BarQuery query { frequency, date, time, stamp, count, backward != 0, inclusive != 0, true };
    return HandOut(feed->Bars(m_symbol, query, m_data->GetMoment()), out, ToHistory);
}

// Asks the same query as GetNewHistData, but the records carry only the close of each bar, without
// open, high and low.
int CStockKey::GetNewTickData(
    int frequency, int date, int time, int count, int stamp, QOHistTick** out, int backward, int inclusive)
{
    *out = nullptr;
    auto* feed = stock_source::GetFeed();
    if (!feed || !m_data || count <= 0)
        return 0;
    market::BarQuery query { frequency, date, time, stamp, count, backward != 0, inclusive != 0, false };
    return HandOut(feed->Bars(m_symbol, query, m_data->GetMoment()), out, ToTick);
}

int CStockKey::GetHistAckDate(int frequency)
{
    auto* feed = stock_source::GetFeed();
    return feed && m_data ? feed->HistoryDate(m_symbol, frequency, m_data->GetMoment()) : 0;
}

int CStockKey::GetHistDataCount(int frequency)
{
    // Asks for up to 1,048,576 bars. They are all fetched just to be counted, so this is no call
    // for a loop.
    constexpr int All = 1 << 20;
    auto* feed = stock_source::GetFeed();
    if (!feed || !m_data)
        return 0;
    return static_cast<int>(feed->Bars(m_symbol, { .frequency = frequency, .count = All }, m_data->GetMoment()).size());
}

int CStockKey::GetDBLotSize(int frequency)
{
    auto* feed = stock_source::GetFeed();
    auto size = feed && m_symbol != market::NoSymbol ? feed->BarLotSize(m_symbol, frequency) : 1;
    // At least 1 whatever the feed answers, so a caller can divide by it.
    return std::max(size, 1);
}

BOOL CStockKey::IsAdjustDataAvailable()
{
    // One bar is enough to know. It stays null when none is found, and delete[] accepts null, so
    // freeing needs no test.
    QOHistData* bar = nullptr;
    auto count = GetNewHistData(FreqAdjustedDay, -1, 0, 1, 0, &bar, 1, 1);
    delete[] bar;
    return count > 0;
}

BOOL CStockKey::IsTADataTypeSupported(int type, int frequency)
{
    auto* feed = stock_source::GetFeed();
    return feed && m_symbol != market::NoSymbol && feed->HasSeries(m_symbol, type, frequency);
}

int CStockKey::GetNewTAData(
    int type, int frequency, const char* param, int date, int count, TAData** out, int* outCount, int backward)
{
    *out = nullptr;
    *outCount = 0;
    auto* feed = stock_source::GetFeed();
    if (!feed || !m_data || count <= 0)
        return 0;
    market::SeriesQuery query { type, frequency, param ? param : "", date, count, backward != 0 };
    auto records = feed->Series(m_symbol, query, m_data->GetMoment());
    // No records is not yet a failure: the result is 1 if the feed has such a series at all, with
    // *out null and *outCount 0. Callers must go by *outCount before they read the array.
    if (records.empty())
        return feed->HasSeries(m_symbol, type, frequency);
    *out = new TAData[records.size()];
    std::ranges::transform(records, *out, [](auto& record) {
        TAData result { record.date, record.time };
        std::ranges::copy(record.values, result.Values);
        return result;
    });
    *outCount = static_cast<int>(records.size());
    return 1;
}

double CStockKey::GetFundFlowTickField(int index)
{
    constexpr int MinuteSet = 51, DayVolume = 517;
    // The key of the market index is made at the first call and kept for the later ones, so its
    // tick set need not be set up for every index.
    if (!m_marketIndex) {
        m_marketIndex = std::make_unique<CStockKey>();
        m_marketIndex->Setup(MarketIndexOf(Info()));
    }
    auto time = GetTickField(MinuteSet, index, market::FieldTime);
    // Minutes without a trade have no record, so the two sets meet by time.
    auto minutes = std::views::iota(0, m_marketIndex->UpdateTick(MinuteSet));
    // Finds the first minute of the index that is later than the given time; the one before it is
    // the last at or before that time. With minutes at 540, 600 and 720 and a time of 660, later
    // stands at 2 and record 1 is read. The times must ascend for this search.
    auto later = std::ranges::upper_bound(minutes, time, {},
        [this](int minute) { return m_marketIndex->GetTickField(MinuteSet, minute, market::FieldTime); });
    return m_marketIndex->GetTickField(MinuteSet, static_cast<int>(later - minutes.begin()) - 1, DayVolume);
}

int CTAStockKey::GetNewMinTickData(int set, int frequency, QOMinTick** out, bool all)
{
    *out = nullptr;
    auto count = UpdateTick(set);
    auto minutes = CFrequencyUtility::GetMinutes(frequency);
    if (count <= 0)
        return 0;
    constexpr int FieldOpen = 511, FieldHigh = 512, FieldLow = 513, FieldClose = 514, FieldVolume = 515;
    std::vector<QOMinTick> bars;
    // Merging needs the records from the start, as a bar of several minutes is built from many. If
    // only the newest is wanted and a record is a bar by itself, the last record will do.
    for (int i = all || minutes > 1 ? 0 : count - 1; i < count; ++i) {
        QOMinTick record { i, GetTickField(set, i, market::FieldTime), GetTickField(set, i, FieldOpen),
            GetTickField(set, i, FieldHigh), GetTickField(set, i, FieldLow), GetTickField(set, i, FieldClose),
            GetTickField(set, i, FieldVolume) };
        // A record without a close is a single trade, whose price serves as open, high, low and
        // close, so that it merges like a bar.
        if (record.Close == INT_MIN) { // a trade
            record.Open = record.High = record.Low = record.Close = GetTickField(set, i, market::FieldPrice);
            record.Volume = GetTickField(set, i, market::FieldLastVolume);
        }
        // Rounds up to the end of the period, in seconds. With 5 minutes, 301 becomes (301 + 299)
        // / 300 * 300 = 600, while 300 stays 300: a time on the boundary belongs to the bar that
        // ends there. With 0 minutes the time is kept and nothing is merged.
        auto period = minutes > 0 ? (record.Time + minutes * 60 - 1) / (minutes * 60) * minutes * 60 : record.Time;
        // Comparing with the last bar alone is enough because records of one period follow each
        // other.
        if (minutes > 0 && !bars.empty() && bars.back().Time == period) {
            auto& bar = bars.back();
            bar.High = std::max(bar.High, record.High);
            bar.Low = std::min(bar.Low, record.Low);
            bar.Close = record.Close;
            bar.Volume += record.Volume;
            continue;
        }
        record.Time = period;
        record.Stamp = static_cast<int>(bars.size());
        bars.push_back(record);
    }
    // The count was above 0, so there is at least one bar and end() - 1 is valid.
    if (!all)
        bars.erase(bars.begin(), bars.end() - 1);
    *out = new QOMinTick[bars.size()];
    std::ranges::copy(bars, *out);
    return static_cast<int>(bars.size());
}

// Writes nothing unless the trading date and all the values are there. INT_MIN is exact as a
// double, so the comparison also works for converted integers. The values fill out->Values in the
// order given.
template <class Record> int CTAStockKey::Instant(Record* out, std::initializer_list<double> values)
{
    auto date = GetTradingDate();
    if (date == INT_MIN || std::ranges::any_of(values, [](double value) { return value == INT_MIN; }))
        return 0;
    out->Date = date;
    std::ranges::copy(values, out->Values);
    return 1;
}

int CTAStockKey::GetInstant_OpenBidAsk(TAData_2* out, bool excludeWarrants)
{
    constexpr int WholeMarket = 33, CallWarrants = 36, PutWarrants = 37, OpeningStatistics = 2, BidVolume = 40,
                  AskVolume = 42;
    if (UpdateTick(OpeningStatistics) <= 0)
        return 0;
    double bid = GetTickField(OpeningStatistics, 0, BidVolume);
    double ask = GetTickField(OpeningStatistics, 0, AskVolume);
    // The warrants are taken off only when the set of the whole market has data too.
    if (excludeWarrants && UpdateTick(WholeMarket) > 0) {
        for (auto set : { CallWarrants, PutWarrants }) {
            if (UpdateTick(set) <= 0)
                continue;
            // A missing value is INT_MIN and counts as 0 here; subtracting it would add over two
            // thousand million. A bid of 1000 with 100 in calls and none known in puts gives 900.
            bid -= std::max(GetTickField(set, 0, BidVolume), 0);
            ask -= std::max(GetTickField(set, 0, AskVolume), 0);
        }
    }
    return Instant(out, { bid, ask });
}

// Like its neighbours below, it only picks fields: 14 goes to the first value, 15 to the second,
// and if either is missing the result is 0.
int CTAStockKey::GetInstant_InOut(TAData_2* out)
{
    return Instant(out, { double(GetField(14)), double(GetField(15)) });
}
int CTAStockKey::GetInstant_BidAsk(TAData_3* out)
{
    return Instant(out, { double(GetField(40)), double(GetField(42)), double(GetField(52)) });
}
int CTAStockKey::GetInstant_AvgBidAsk(TAData_2* out)
{
    return Instant(out, { double(GetField(117)), double(GetField(118)) });
}
int CTAStockKey::GetInstant_AvgTrade(TAData_1* out)
{
    return Instant(out, { double(GetField(119)) });
}
int CTAStockKey::GetInstant_OI(TAData_1* out)
{
    return Instant(out, { double(GetField(37)) });
}

int CTAStockKey::GetInstant_BasDif(TAData_1* out)
{
    CString text;
    return Instant(out, { GetDoubleFieldString(66, text) });
}

int CTAStockKey::GetInstant_StockValue(TAData_1* out)
{
    return Instant(out, { GetStockValue() });
}

// Translates the series number into a quote field, for example 24 into 114. A series that is not
// in the table gives 0 and leaves out as it was.
int CTAStockKey::GetInstant_Option(int series, TAData_1* out)
{
    struct {
        int series, field;
    } constexpr fields[] = { { 24, 114 }, { 28, 151 }, { 29, 141 }, { 30, 137 }, { 31, 138 }, { 32, 139 }, { 33, 140 },
        { 34, 144 }, { 35, 143 }, { 36, 147 }, { 37, 142 }, { 38, 148 }, { 39, 145 }, { 40, 146 } };
    auto* entry = std::ranges::find(fields, series, &std::remove_reference_t<decltype(fields[0])>::series);
    if (entry == std::end(fields))
        return 0;
    CString text;
    // The field decides the reader: numeric ones are read as doubles, the others go through
    // GetOptFieldString. Only the returned value is used, not the text.
    auto value = market::Quote::IsNumber(entry->field) ? GetDoubleFieldString(entry->field, text)
                                                       : GetOptFieldString(entry->field, next, {}, text, 0, true);
    return Instant(out, { value });
}
