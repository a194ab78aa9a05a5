/*
 * Turns the market feed into the broker's source of instruments and quotes. On construction the
 * feed's symbols are sorted into one list per market, with an index of codes that Find searches.
 * At then reads the feed for a given time and translates its integer prices and special marks into
 * a Quote. Listed instruments stay in place for good, while Find refreshes what may change about
 * them. One quote buffer is shared by the methods, so calls must not overlap.
 */
#include "demo/broker/FeedPrices.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>
#include <cstdlib>
#include <unordered_map>

using enum market::SymbolType;

namespace broker {

namespace {

constexpr int SpreadLegs = 22; // extended attribute
constexpr int Funds = 1, Warrants = market::SubTypeWarrant, ClosedFunds = 3; // among the stocks

// Nothing means that the symbol isn't offered. Foreign shares go under HongKong, whatever their
// exchange, except ids ending in ".TW".
std::optional<Market> MarketOf(const market::Symbol& symbol)
{
    if (symbol.type == TypeStock || symbol.type == TypeEmergingStock)
        return Market::Stocks;
    if (symbol.exchange == market::ExchangeTaiwanFutures)
        return IsTypeAmong(symbol.type, TypeFutures, TypeOption) ? std::optional(Market::Futures) : std::nullopt;
    bool isForeign = symbol.type == TypeGeneralStock && !symbol.id.ends_with(".TW");
    return isForeign ? std::optional(Market::HongKong) : std::nullopt;
}

// The feed's prices are integers with an implied number of decimals: 58550 with 2 is 585.5, raw
// 5855000. A missing value becomes 0, which the callers take for "none".
Decimal Convert(std::int64_t price, int decimals)
{
    if (price == market::NoValue)
        return {};
    std::int64_t raw = price * Decimal::Scale;
    for (int i = 0; i < decimals; ++i)
        raw /= 10;
    return Decimal::FromRaw(raw);
}

// V1="first" V2="second"
std::string ValueOf(const std::string& attribute, const std::string& name)
{
    auto start = attribute.find(name + "=\"");
    if (start == attribute.npos)
        return {};
    // Skips the name, the equals sign and the opening quote.
    start += name.size() + 2;
    return attribute.substr(start, attribute.find('"', start) - start);
}

// Sessions as hhmm pairs. The part after midnight is joined to the evening before.
std::vector<std::pair<int, int>> HoursOf(const market::Symbol& symbol)
{
    std::vector<std::pair<int, int>> hours;
    // A session is one number, 8451345 for 08:45 to 13:45; a 0 ends the list.
    for (int session : symbol.sessions) {
        if (!session)
            break;
        int from = session / 10000;
        int to = session % 10000;
        // 15002400 followed by 500 becomes the single pair 1500, 500. A start later than its end
        // therefore marks hours that run past midnight, which Add relies on.
        if (from == 0 && !hours.empty() && hours.back().second == 2400)
            hours.back().second = to;
        else
            hours.emplace_back(from, to);
    }
    return hours;
}

class FeedPrices : public PriceSource {
public:
    FeedPrices(std::shared_ptr<const market::Feed> feed, bool sharesClock)
        : m_feed(std::move(feed))
        , m_firstSymbols(m_feed->Symbols())
        , m_sharesClock(sharesClock)
    {
        for (auto& exchange : m_feed->Exchanges())
            for (auto number : m_firstSymbols->OfExchange(exchange.id))
                Add(m_firstSymbols->At(number));
    }

    std::optional<Instrument> Find(Market market, const std::string& code) override
    {
        auto& places = m_places[int(market)];
        auto found = places.find(code);
        if (found == places.end())
            return {};
        // A reference into the list, so that what is refreshed here also shows in List. When the
        // symbol is no longer present, the last known data stay.
        auto& instrument = m_lists[int(market)][found->second];
        auto symbols = m_feed->Symbols();
        if (auto number = symbols->FindPresent(instrument.id); number != market::NoSymbol) {
            auto& symbol = symbols->At(number);
            instrument.id = symbol.id; // a stock may have gone to another board
            instrument.isEmerging = symbol.type == TypeEmergingStock;
            instrument.hours = HoursOf(symbol); // New York's follow its clock
        }
        return instrument;
    }

    // The reference stays valid, as the lists grow only during construction.
    const std::vector<Instrument>& List(Market market) override { return m_lists[int(market)]; }

    Quote At(const Instrument& instrument, Time time) override
    {
        auto symbols = instrument.lastDate.empty() ? m_feed->Symbols() : m_firstSymbols; // settled once it has left
        auto number = symbols->FindPresent(instrument.id);
        if (number == market::NoSymbol)
            return {};
        // Without a quote for that moment, the day's bar supplies at least a last price.
        if (!m_feed->Read(number, time.Ms(), m_quote))
            return LastOf(symbols->At(number), time);
        auto& symbol = symbols->At(number);
        auto price = [&](int field) { return Convert(m_quote.Get(field), symbol.decimals); };
        auto size = [&](int field) { return std::max(m_quote.Get(field), 0); };
        Quote quote { .bid = price(market::FieldBid),
            .ask = price(market::FieldAsk),
            .last = price(market::FieldPrice),
            .low = price(market::FieldLow),
            .bidSize = size(market::FieldBidVolumes),
            .askSize = size(market::FieldAskVolumes),
            .reference = price(market::FieldReference),
            .upperLimit = price(market::FieldUpLimit),
            .lowerLimit = price(market::FieldDownLimit) };
        // A bid at the market price would pay anything, so it counts as one at the upper limit;
        // such an ask counts as one at the lower limit.
        if (m_quote.Get(market::FieldBid) == market::MarketPrice)
            quote.bid = quote.upperLimit;
        // The mark is recognised with either sign. Widening to 64 bits first keeps std::abs
        // defined for the smallest int.
        if (std::abs(std::int64_t(m_quote.Get(market::FieldAsk))) == market::MarketPrice)
            quote.ask = quote.lowerLimit;
        // Before the first trade the reference stands in. This has to come before the low, which
        // falls back on the last price.
        if (quote.last == 0)
            quote.last = quote.reference;
        if (quote.low == 0)
            quote.low = quote.last;
        int state = m_quote.Get(market::FieldState);
        quote.isHalted = state == market::StateSuspended;
        quote.isCollecting = state == market::StateOpeningTrial || state == market::StateOpenDelayed
            || state == market::StateClosingTrial || state == market::StateCloseDelayed;
        quote.opening = OpeningOf(symbol, time).value_or(price(market::FieldOpen));
        if (state == market::StateClosed)
            quote.closing = price(market::FieldPrice);
        if (m_quote.Get(market::FieldSettlement) != market::NoValue)
            quote.settlement = price(market::FieldSettlement);
        // A fingerprint of volume, best prices and sizes: it stays the same while they do and
        // practically always changes with them. The arithmetic is unsigned because it is meant to
        // wrap, and the mask keeps the result positive as a signed number.
        for (std::int64_t part : { std::int64_t(size(market::FieldVolume)), quote.bid.Raw(), quote.ask.Raw(),
                 quote.bidSize.Raw(), quote.askSize.Raw() })
            quote.tick = std::int64_t((std::uint64_t(quote.tick) * 1000003 + std::uint64_t(part)) & 0x3fffffffffffffff);
        return quote;
    }

    bool IsOnLadder(const Instrument& instrument, Decimal price) override
    {
        auto symbols = m_feed->Symbols();
        auto number = symbols->Find(instrument.id);
        if (number == market::NoSymbol)
            return false;
        auto& symbol = symbols->At(number);
        for (auto& rule : m_feed->SpreadRules()) {
            if (rule.id != symbol.spreadRule)
                continue;
            // Prices of spreads can be negative; the ladder is the same on both sides of zero.
            std::int64_t magnitude = std::abs(price.Raw());
            std::int64_t tick = rule.fixedTick;
            // A rule has either one fixed tick or bands by price. A band whose high isn't above
            // its low has no upper end, and the last band that matches counts.
            if (!tick)
                for (auto& band : rule.bands)
                    if (magnitude >= Convert(band.low, rule.decimals).Raw()
                        && (band.high <= band.low || magnitude < Convert(band.high, rule.decimals).Raw()))
                        tick = band.tick;
            std::int64_t step = Convert(tick, rule.decimals).Raw();
            // A tick of 5 with 2 decimals is raw 500: 585.05 passes, 585.03 leaves 300 and fails.
            // With no matching band the step is 0 and the price is refused.
            return step > 0 && magnitude % step == 0;
        }
        // A symbol whose rule isn't known accepts any price.
        return true;
    }

    std::optional<Time> Clock() override
    {
        return m_sharesClock ? std::optional(Time::FromMs(m_feed->Now())) : std::nullopt;
    }

private:
    // A day that began in the evening opens once more in the morning.
    std::optional<Decimal> OpeningOf(const market::Symbol& symbol, Time time) const
    {
        constexpr int OneMinute = 2;
        // Takes the last session of the day, so the symbol must have at least one.
        auto [from, to] = HoursOf(symbol).back();
        // True when the first session starts later by the clock than the last, and `time` lies
        // within the last: with 15:00 to 05:00 and 08:45 to 13:45, at 09:00 but not at 20:00.
        // Otherwise At uses the feed's own opening price.
        bool hadNight
            = symbol.sessions[0] / 10000 > from && time.TimeOfDay() / 100 >= from && time.TimeOfDay() / 100 < to;
        if (!hadNight)
            return {};
        auto bars = m_feed->Bars(symbol.number,
            { .frequency = OneMinute,
                .date = time.Date(),
                .time = from * 100,
                .count = 1,
                .isBackward = false,
                .hasRunningPeriod = true },
            time.Ms());
        // No bar yet means 0, not the evening's opening price.
        return bars.empty() ? Decimal() : Convert(bars.front().open, symbol.decimals);
    }

    // Of a day that only the history knows.
    Quote LastOf(const market::Symbol& symbol, Time time) const
    {
        auto bars = m_feed->Bars(symbol.number, { .date = time.Date(), .count = 1 }, m_feed->Now());
        return bars.empty() ? Quote() : Quote { .last = Convert(bars.back().close, symbol.decimals) };
    }

    void Add(const market::Symbol& symbol)
    {
        auto market = MarketOf(symbol);
        if (!market || !symbol.readId.empty())
            return;
        Instrument instrument { .market = *market,
            .code = symbol.tradeId,
            .id = symbol.id,
            .name = symbol.name,
            .currency = symbol.currency.data(),
            .lot = symbol.unitShares,
            .isEmerging = symbol.type == TypeEmergingStock,
            .isOption = symbol.type == TypeOption,
            .lastDate = symbol.expiry ? std::to_string(symbol.expiry) : "",
            .hours = HoursOf(symbol) };
        // Without a code for trading, the id up to its last dot serves: "2330.TW" gives "2330".
        if (instrument.code.empty())
            instrument.code = symbol.id.substr(0, symbol.id.rfind('.'));
        if (*market == Market::Futures) {
            instrument.lot = 1;
            instrument.multiplier = Decimal(symbol.ratio);
            instrument.canBeNegative = symbol.type == TypeFutures && symbol.subType == 1;
            // HoursOf has joined the night, so a start after the end means a contract that also
            // trades overnight. Its twin is then the day contract, and the other way round.
            bool isAllDay = instrument.hours.front().first > instrument.hours.front().second;
            (isAllDay ? instrument.daySession : instrument.nightSession) = symbol.twinId;
            std::string legs = instrument.canBeNegative ? m_feed->ExtendedAttribute(symbol.number, SpreadLegs) : "";
            instrument.nearLeg = ValueOf(legs, "V1");
            instrument.farLeg = ValueOf(legs, "V2");
            // A spread takes the margin of its near leg, provided that the leg has been added
            // before it; otherwise the margin is worked out from the reference price.
            auto leg = Find(Market::Futures, instrument.nearLeg);
            instrument.margin = leg ? leg->margin : MarginOf(symbol, instrument);
        }
        if (symbol.type == TypeStock && market::IsTypeAmong(symbol.subType, Funds, Warrants, ClosedFunds))
            instrument.taxRate = Decimal(0.001);
        auto& list = m_lists[int(*market)];
        // Three spellings lead to the same place. They must be entered before the push, while the
        // size is still the new instrument's index and its code hasn't been moved away. Where a
        // key exists already, the earlier instrument keeps it.
        m_places[int(*market)].emplace(instrument.code, list.size());
        m_places[int(*market)].emplace(symbol.id, list.size());
        m_places[int(*market)].emplace(symbol.id.substr(0, symbol.id.rfind('.')), list.size());
        list.push_back(std::move(instrument));
    }

    // A twentieth of the contract's value, in whole thousands.
    Decimal MarginOf(const market::Symbol& symbol, const Instrument& instrument)
    {
        if (instrument.isOption)
            return 45000;
        m_feed->Read(symbol.number, m_feed->Now(), m_quote);
        Decimal value = Convert(m_quote.Get(market::FieldReference), symbol.decimals) * instrument.multiplier;
        // Dividing by 20000 and cutting before multiplying by 1000 gives whole thousands:
        // 4,610,000 yields 230 and so 230,000. The least is 1000.
        return std::max(Decimal(1000), Decimal((value / Decimal(20000)).Whole() * 1000));
    }

    // Has to stay declared before m_firstSymbols, whose initializer reads from it.
    std::shared_ptr<const market::Feed> m_feed;
    std::shared_ptr<const market::SymbolTable> m_firstSymbols; // with all contracts that can be held
    bool m_sharesClock;
    // Indexed by the number of the Market, like the places below, which hold positions in these
    // lists.
    std::vector<Instrument> m_lists[3];
    std::unordered_map<std::string, std::size_t> m_places[3];
    market::Quote m_quote;
};

}

Time StartOf(const market::MarketOptions& market)
{
    // Adding 1000000 and dropping the first digit pads the time: 84500 becomes "084500".
    return Time::FromText(std::to_string(market.date) + " " + std::to_string(1000000 + market.time).substr(1));
}

std::shared_ptr<PriceSource> MakeFeedPrices(std::shared_ptr<const market::Feed> feed, bool sharesClock)
{
    return std::make_shared<FeedPrices>(std::move(feed), sharesClock);
}

}
