/*
 * Fetches bars, series and present values of a symbol and turns them into the record types its
 * callers use. Bars and series are read as of the moment of the key's StockData, so they agree
 * with its quote; without a feed, data or a positive count the lists are empty. CTAStockKey builds
 * bars of today from a second query or from the trades themselves. Its GetInstant methods collect
 * values from the quote or the sets and pass them to Instant, which gives no record at all if one
 * of them is missing.
 */
#include "libs/quotes/StockKey.h"

#include "libs/market/Calendar.h"
#include "libs/market/DataSets.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/Quote.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/TradeVolume.h"

#include <cmath>
#include <ranges>

using enum market::Field;
using enum market::ExchangeId;

namespace {

QOHistData ToHistory(const market::Bar& bar)
{
    // The values go by position, and close stands before open here.
    return { bar.date, bar.lastDate, bar.time, bar.volume, bar.stamp, bar.close, bar.open, bar.high, bar.low };
}

const char* MarketIndexOf(const market::Symbol& symbol)
{
    switch (symbol.exchange) {
    case ExchangeTaiwan:
        return symbol.board == 'O' ? "OTC.TW" : "TSE.TW";
    case ExchangeEmerging:
        return "FqEI.TE";
    case ExchangeHongKong:
        return "HSI.HK";
    case ExchangeShanghai:
        return "000001.SH";
    case ExchangeShenzhen:
        return "399001.SZ";
    default:
        return "";
    }
}

double FromHundredths(double value)
{
    // The mark for no value must pass unchanged, as a hundredth of it would look like a real
    // number. 250 becomes 2.5.
    return value == market::NoNumber ? value : value / 100;
}

}

std::vector<QOHistData> CStockKey::ReadBars(const market::BarQuery& query) const
{
    auto* feed = stock_source::GetFeed();
    if (!feed || !m_data || query.count <= 0)
        return {};
    auto bars = feed->Bars(m_symbol, query, m_data->GetMoment());
    std::vector<QOHistData> records(bars.size());
    std::ranges::transform(bars, records.begin(), ToHistory);
    return records;
}

std::vector<QOHistData> CStockKey::GetNewHistData(
    int frequency, int date, int time, int count, int stamp, bool backward, bool inclusive)
{
    return ReadBars({ frequency, date, time, stamp, count, backward, inclusive, false });
}

// Differs from GetNewHistData in the last flag alone, which GetNewMinTickData also sets when it
// asks for the bars of today.
std::vector<QOHistData> CStockKey::GetNewKData(
    int frequency, int date, int time, int count, int stamp, bool backward, bool inclusive)
{
    return ReadBars({ frequency, date, time, stamp, count, backward, inclusive, true });
}

int CStockKey::GetHistAckDate(int frequency)
{
    auto* feed = stock_source::GetFeed();
    return feed && m_data ? feed->HistoryDate(m_symbol, frequency, m_data->GetMoment()) : 0;
}

int CStockKey::GetDBLotSize(int frequency)
{
    auto* feed = stock_source::GetFeed();
    auto size = feed && m_symbol != market::NoSymbol ? feed->BarLotSize(m_symbol, frequency) : 1;
    // At least 1, even if the feed answers 0, so that callers can divide by it.
    return std::max(size, 1);
}

BOOL CStockKey::IsAdjustDataAvailable()
{
    return !GetNewHistData(FreqAdjustedDay, -1, 0, 1, 0, true, true).empty();
}

BOOL CStockKey::IsTADataTypeSupported(int type, int frequency)
{
    auto* feed = stock_source::GetFeed();
    return feed && m_symbol != market::NoSymbol && feed->HasSeries(m_symbol, type, frequency);
}

std::vector<TAData> CStockKey::GetNewTAData(
    int type, int frequency, const char* param, int date, int count, bool backward)
{
    auto* feed = stock_source::GetFeed();
    if (!feed || !m_data || count <= 0)
        return {};
    market::SeriesQuery query { type, frequency, param ? param : "", date, count, backward };
    auto found = feed->Series(m_symbol, query, m_data->GetMoment());
    std::vector<TAData> records(found.size());
    std::ranges::transform(found, records.begin(), [](auto& record) {
        TAData result { record.date, record.time };
        // The copy goes by the length of record.values, so TAData::Values must be at least as
        // long.
        std::ranges::copy(record.values, result.Values);
        return result;
    });
    return records;
}

double CStockKey::GetFundFlowTickField(int index)
{
    // Set up at the first call and kept, so that later calls find its set subscribed already. If
    // the setup fails it is kept too, and has no records.
    if (!m_marketIndex) {
        m_marketIndex = std::make_unique<CStockKey>();
        m_marketIndex->Setup(MarketIndexOf(Info()));
    }
    auto time = GetTickField(market::SetChartMinutes, index, FieldTime);
    // Minutes without a trade have no record, so the two sets meet by time.
    auto minutes = std::views::iota(0, m_marketIndex->UpdateTick(market::SetChartMinutes));
    // Finds the first minute later than time; the record before it is the latest that is not. With
    // records at 540, 541 and 543, time 542 gives position 2 and so record 1. The times must be in
    // rising order, and a time before the first record gives index -1.
    auto later = std::ranges::upper_bound(minutes, time, {},
        [this](int minute) { return m_marketIndex->GetTickField(market::SetChartMinutes, minute, FieldTime); });
    return m_marketIndex->GetTickField(
        market::SetChartMinutes, static_cast<int>(later - minutes.begin()) - 1, FieldBarTotalVolume);
}

std::vector<QOMinTick> CTAStockKey::GetNewMinTickData(int set, int frequency, bool all)
{
    // Also subscribes the set. If it has no records there are no bars either, not even for
    // frequencies in minutes.
    auto count = UpdateTick(set);
    auto minutes = CFrequencyUtility::GetMinutes(frequency);
    std::vector<QOMinTick> bars;
    if (count <= 0)
        return bars;
    if (minutes > 0) {
        // The service cuts today's bars as it cuts those of history: from the opening, and around breaks.
        auto* feed = stock_source::GetFeed();
        auto last = feed->Bars(m_symbol, { .frequency = frequency, .count = 1 }, GetData()->GetMoment());
        // Runs forward from the last bar found above and leaves that one out, so the answer holds
        // just what follows it. Without such a bar it starts at date 1, before any real one. The
        // count is in effect no limit.
        market::BarQuery query { frequency, last.empty() ? 1 : last[0].date, last.empty() ? 0 : last[0].time, 0,
            INT_MAX - 1, false, false, true };
        for (auto& bar : feed->Bars(m_symbol, query, GetData()->GetMoment())) {
            bars.push_back({ static_cast<int>(bars.size()), market::SecondsOfClock(bar.time / 100), bar.open, bar.high,
                bar.low, bar.close, static_cast<int>(bar.volume) });
        }
    }
    // Here each trade is a bar with four equal prices. If only the last is wanted, the loop starts
    // there: of 50 records it takes number 49, which keeps its own index.
    for (int i = all ? 0 : count - 1; minutes == 0 && i < count; ++i) {
        int price = GetTickField(set, i, market::FieldPrice);
        bars.push_back(
            { i, GetTickField(set, i, market::FieldTime), price, price, price, price, GetTradeLots(*this, set, i) });
    }
    // Minute bars are cut down only now, so that the last one still carries its number within the
    // whole list.
    if (!all && !bars.empty())
        bars.erase(bars.begin(), bars.end() - 1);
    return bars;
}

// Writes to out only when the date and all values are there, so after a 0 the caller's record is
// as it was. There may be no more values than out->Values holds.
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
    constexpr int OpeningMinute = 0; // the record in the sets of each minute
    // The records begin before the first orders are counted.
    int count = UpdateTick(market::SetOrderStatistics), first = 0;
    // A missing volume is INT_MIN and so is passed over like a zero.
    while (first < count && GetTickField(market::SetOrderStatistics, first, FieldTotalBidVolume) <= 0)
        ++first;
    if (first >= count)
        return 0;
    double bid = GetTickField(market::SetOrderStatistics, first, FieldTotalBidVolume);
    double ask = GetTickField(market::SetOrderStatistics, first, FieldTotalAskVolume);
    if (excludeWarrants && UpdateTick(market::SetMarketOrders) > 0) {
        for (auto set : { market::SetCallWarrantOrders, market::SetPutWarrantOrders }) {
            if (UpdateTick(set) <= 0)
                continue;
            // A missing volume counts as 0; INT_MIN would otherwise add some two billion. A bid of
            // 5000 with 300 for calls and none known for puts gives 4700.
            bid -= std::max(GetTickField(set, OpeningMinute, FieldTotalBidVolume), 0);
            ask -= std::max(GetTickField(set, OpeningMinute, FieldTotalAskVolume), 0);
        }
    }
    return Instant(out, { bid, ask });
}

int CTAStockKey::GetInstant_InOut(TAData_2* out)
{
    return Instant(out, { double(GetField(FieldInnerVolume)), double(GetField(FieldOuterVolume)) });
}
int CTAStockKey::GetInstant_BidAsk(TAData_3* out)
{
    // The volume of an index is money, its orders are lots.
    auto traded = GetField(IsShowStockValueFieldAsVol(GetSymbolType()) ? FieldTradedLots : FieldVolume);
    return Instant(
        out, { double(GetField(FieldTotalBidVolume)), double(GetField(FieldTotalAskVolume)), double(traded) });
}
int CTAStockKey::GetInstant_AvgBidAsk(TAData_2* out)
{
    return Instant(
        out, { FromHundredths(GetField(FieldAverageBidSize)), FromHundredths(GetField(FieldAverageAskSize)) });
}
int CTAStockKey::GetInstant_AvgTrade(TAData_1* out)
{
    return Instant(out, { FromHundredths(GetField(FieldAverageTradeSize)) });
}
int CTAStockKey::GetInstant_OI(TAData_1* out)
{
    return Instant(out, { double(GetField(FieldOpenInterest)) });
}

int CTAStockKey::GetInstant_BasDif(TAData_1* out)
{
    CString text;
    // The text is not used, but the method wants a place for it.
    return Instant(out, { GetDoubleFieldString(FieldBasis, text) });
}

int CTAStockKey::GetInstant_StockValue(TAData_1* out)
{
    constexpr double IndexUnit = 10000;
    double value = GetStockValue();
    // NoNumber must not be multiplied, or it would no longer be known as missing. For an index,
    // 3.5 becomes 35000.
    bool isInIndexUnits = value != market::NoNumber && IsShowStockValueFieldAsVol(GetSymbolType());
    return Instant(out, { isInIndexUnits ? value * IndexUnit : value });
}

int CTAStockKey::GetInstant_Option(int series, TAData_1* out)
{
    struct {
        int series, field;
    } constexpr fields[] = { { 24, FieldIntrinsicValue }, { 28, FieldTimeValue }, { 29, FieldVolatility },
        { 30, FieldDelta }, { 31, FieldGamma }, { 32, FieldTheta }, { 33, FieldVega }, { 34, FieldRho },
        { 35, FieldTheoryPrice }, { 36, FieldExerciseProbability }, { 37, FieldImpliedVolatility },
        { 38, FieldImpliedExerciseProbability }, { 39, FieldPutCallVolume }, { 40, FieldPutCallOpenInterest } };
    // A series number that is not in the table gives no record.
    auto* entry = std::ranges::find(fields, series, &std::remove_reference_t<decltype(fields[0])>::series);
    if (entry == std::end(fields))
        return 0;
    CString text;
    // Numbers that the quote holds itself are read from it. The others need the spot, which is
    // null if Setup attached none.
    auto value = market::Quote::IsNumber(entry->field) ? GetDoubleFieldString(entry->field, text)
                                                       : GetOptFieldString(entry->field, next.get(), {}, text, 0, true);
    // The series hold fractions where the quote has percent.
    bool isPercent = entry->field == FieldExerciseProbability || entry->field == FieldImpliedVolatility
        || entry->field == FieldImpliedExerciseProbability;
    // The same division by 100 serves here: 45 percent becomes 0.45.
    return Instant(out, { isPercent ? FromHundredths(value) : value });
}
