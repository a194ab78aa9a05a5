/*
 * Invents quotes for a fixed table of instruments. A price is the listed price moved by smooth
 * noise and rounded down to the tick ladder; the noise is hashed from the seed, the code and the
 * second. Nothing is stored between calls, so the same seed, instrument and time give the same
 * quote, in whatever order times are asked. At builds the whole quote from that one price, adding
 * auction fields for regular stocks and daily limits outside Market::HongKong.
 */
#include "demo/broker/PriceSource.h"

#include "demo/broker/Text.h"

#include <algorithm>
#include <cmath>

namespace broker {

namespace {

// One step of a tick ladder: `tick` holds for prices from `from` upward. Ladders run from high to
// low and end at 0, because TickAt takes the first band that fits and relies on finding one.
struct Band {
    double from;
    double tick;
};

constexpr Band StockBands[] = { { 1000, 5 }, { 500, 1 }, { 100, 0.5 }, { 50, 0.1 }, { 10, 0.05 }, { 0, 0.01 } };
constexpr Band HongKongBands[] = { { 500, 0.5 }, { 200, 0.2 }, { 100, 0.1 }, { 20, 0.05 }, { 10, 0.02 }, { 0, 0.01 } };
constexpr Band OptionBands[] = { { 1000, 10 }, { 500, 5 }, { 50, 1 }, { 10, 0.5 }, { 0, 0.1 } };
constexpr Band FuturesBands[] = { { 0, 1 } };
constexpr Band CentBands[] = { { 0, 0.01 } };

struct Listed {
    Instrument instrument;
    double price;
};

Instrument Stock(const char* code, const char* name, bool isEmerging = false)
{
    return { .code = code,
        .id = std::string(code) + (isEmerging ? ".TE" : ".TW"),
        .name = name,
        .isEmerging = isEmerging,
        .hours = { { 900, isEmerging ? 1500 : 1330 } } };
}

// The second session ends at a smaller number than it starts, as it runs past midnight: 15:00 to
// 05:00.
Instrument Contract(const char* code, const char* name, int multiplier, int margin, bool isOption = false)
{
    return { .market = Market::Futures,
        .code = code,
        .id = std::string(code) + ".TF",
        .name = name,
        .lot = 1,
        .multiplier = multiplier,
        .margin = margin,
        .isOption = isOption,
        .hours = { { 845, 1345 }, { 1500, 500 } } };
}

// Hong Kong and US shares both go under Market::HongKong. The currency decides their hours and
// ladder, while a lot of 1 decides the ".US" suffix.
Instrument Foreign(const char* code, const char* name, const char* currency, int lot)
{
    std::vector<std::pair<int, int>> hours = { { 930, 1200 }, { 1300, 1600 } };
    if (std::string_view(currency) == "USD")
        hours = { { 2130, 400 } };
    return { .market = Market::HongKong,
        .code = code,
        .id = std::string(code) + (lot == 1 ? ".US" : ".HK"),
        .name = name,
        .currency = currency,
        .lot = lot,
        .hours = hours };
}

const std::vector<Listed>& Table()
{
    static const std::vector<Listed> table = {
        { Stock("2330", "示範積體"), 585 },
        { Stock("2317", "示範精密"), 104.5 },
        { Stock("1101", "示範水泥"), 42.3 },
        { Stock("2888", "示範金控"), 9.12 },
        { Stock("0050", "示範五十"), 132 },
        { Stock("2454", "示範晶片"), 1080 },
        { Stock("6488", "示範晶圓"), 468 },
        { Stock("7777", "示範興櫃", true), 63.4 },
        { Contract("FITX01", "示範台指01", 200, 184000), 17850 },
        { Contract("FITX02", "示範台指02", 200, 184000), 17790 },
        { Contract("FIMTX01", "示範小台01", 50, 46000), 17850 },
        { Contract("TXO17800A6", "示範台指買權17800", 50, 45000, true), 212 },
        { Contract("TXO17800M6", "示範台指賣權17800", 50, 45000, true), 158 },
        { Contract("TXO18000A6", "示範台指買權18000", 50, 45000, true), 118 },
        { Foreign("0700", "示範網路", "HKD", 100), 312.4 },
        { Foreign("0001", "示範實業", "HKD", 500), 41.5 },
        { Foreign("AAPL", "示範科技", "USD", 1), 189.5 },
    };
    return table;
}

// Each step can be undone, since the multipliers are odd, so different inputs never share a
// result.
std::uint64_t Hash(std::uint64_t value)
{
    value ^= value >> 33;
    value *= 0xff51afd7ed558ccd;
    value ^= value >> 33;
    value *= 0xc4ceb9fe1a85ec53;
    return value ^ value >> 33;
}

// Folds in the values one after another, so swapping `a` and `b` gives another result.
std::uint64_t Hash(std::uint64_t seed, const std::string& code, std::int64_t a, std::int64_t b)
{
    for (char c : code)
        seed = Hash(seed + (unsigned char)c);
    return Hash(Hash(seed + std::uint64_t(a)) + std::uint64_t(b));
}

class WalkingPrices : public PriceSource {
public:
    explicit WalkingPrices(std::uint64_t seed)
        : m_seed(seed)
    {
        // The market's number is the index, so m_lists needs a place for each market in the table.
        for (auto& listed : Table())
            m_lists[int(listed.instrument.market)].push_back(listed.instrument);
    }

    std::optional<Instrument> Find(Market market, const std::string& code) override
    {
        auto* listed = Look(market, code);
        return listed ? std::optional(listed->instrument) : std::nullopt;
    }

    const std::vector<Instrument>& List(Market market) override { return m_lists[int(market)]; }

    Quote At(const Instrument& instrument, Time time) override
    {
        auto* listed = Look(instrument.market, instrument.code);
        if (!listed)
            return {};
        // Equals the sum of the three noise weights in PriceAt: 0.015 + 0.004 + 0.001. The quote's
        // low is therefore the bottom of the possible range, not a minimum gathered over the day.
        constexpr double Farthest = 0.02; // from the listed price
        bool hasAuctions = instrument.market == Market::Stocks && !instrument.isEmerging;
        Time opening = time.Midnight() + 9 * 3600000, closing = opening + 270 * 60000;
        // For stocks with auctions time stands still at 13:30 (9:00 plus 270 minutes), so later
        // quotes repeat the closing one.
        std::int64_t second = (hasAuctions ? std::min(time, closing) : time).Ms() / 1000;
        double price = PriceAt(*listed, second);
        double tick = TickAt(instrument, price);
        // Sizes run from 1 to 80 and change every three seconds. The side numbers 1 and 2, and the
        // 9 below, keep the draws apart.
        auto size = [&](int side) { return int(1 + Hash(m_seed, instrument.code, second / 3, side) % 80); };
        // Decides whether the last trade was at the ask or at the bid; the spread is one tick
        // either way.
        bool isUp = Hash(m_seed, instrument.code, second, 9) & 1;
        Quote quote { .tick = second,
            .bid = isUp ? price - tick : price,
            .ask = isUp ? price : price + tick,
            .last = price,
            .low = Snap(instrument, listed->price * (1 - Farthest)),
            .bidSize = size(1),
            .askSize = size(2),
            .reference = listed->price };
        if (hasAuctions) {
            quote.opening = time < opening ? 0 : PriceAt(*listed, opening.Ms() / 1000);
            // After the close `price` already is the closing price, because `second` was held
            // there.
            quote.closing = time < closing ? 0 : price;
            // The last five minutes, from 13:25. A negative amount is added because Time's minus
            // takes another Time.
            quote.isCollecting = time >= closing + -5 * 60000 && time < closing;
        }
        if (instrument.market != Market::HongKong) {
            // Limits round inward. A listed 585 gives 643.5, down to 643, and 526.5, which the
            // added 0.999 of a tick lifts to 527.
            quote.upperLimit = Snap(instrument, listed->price * 1.1);
            quote.lowerLimit = Snap(instrument, listed->price * 0.9 + tick * 0.999);
        }
        return quote;
    }

    bool IsOnLadder(const Instrument& instrument, Decimal price) override
    {
        // The remainder is taken on Decimal's raw numbers, where steps like 0.05 suffer no
        // floating-point error. A stock at 100.5 fits its step of 0.5, while 100.3 does not.
        auto tick = Decimal(TickAt(instrument, std::abs(price.ToDouble()))).Raw();
        return price.Raw() % tick == 0;
    }

private:
    // The pointer leads into the static table and stays valid; null means the code is not listed
    // in that market.
    static const Listed* Look(Market market, const std::string& code)
    {
        for (auto& listed : Table())
            if (listed.instrument.market == market && listed.instrument.code == code)
                return &listed;
        return nullptr;
    }

    double PriceAt(const Listed& listed, std::int64_t second) const
    {
        auto& code = listed.instrument.code;
        // A slow swing of half an hour carries most of the movement, with two-minute and
        // ten-second ripples on top.
        double change
            = 0.015 * Noise(code, second, 1800) + 0.004 * Noise(code, second, 120) + 0.001 * Noise(code, second, 10);
        return Snap(listed.instrument, listed.price * (1 + change));
    }

    // Needs a price of at least 0. A stock at 104.5 passes over 1000 and 500 and stops at 100,
    // with tick 0.5.
    static double TickAt(const Instrument& instrument, double price)
    {
        auto find = [&](auto& bands) {
            return std::find_if(std::begin(bands), std::end(bands), [&](auto& band) {
                return price >= band.from;
            })->tick;
        };
        if (instrument.market == Market::Futures)
            return instrument.isOption ? find(OptionBands) : find(FuturesBands);
        if (instrument.market == Market::HongKong)
            return instrument.currency == "HKD" ? find(HongKongBands) : find(CentBands);
        return find(StockBands);
    }

    static double Snap(const Instrument& instrument, double price)
    {
        double tick = TickAt(instrument, price);
        // The small addend saves prices already on a tick: 0.3 / 0.1 comes out just below 3 and
        // would drop to 0.2. The result is at least one tick.
        return std::max(tick, std::floor(price / tick + 1e-9) * tick);
    }

    // Smooth noise between -1 and 1 that turns every `period` seconds.
    double Noise(const std::string& code, std::int64_t second, int period) const
    {
        // Draws a fixed value for point `n`, in thousandths from -1 to 1.
        auto point = [&](std::int64_t n) { return double(Hash(m_seed, code, period, n) % 2001) / 1000 - 1; };
        double part = double(second % period) / period;
        // Flattens the curve at both ends, so neighbouring stretches join without a kink. Three
        // seconds into a period of ten, 0.3 becomes 0.216.
        part = part * part * (3 - 2 * part);
        return point(second / period) * (1 - part) + point(second / period + 1) * part;
    }

    std::uint64_t m_seed;
    std::vector<Instrument> m_lists[3];
};

}

std::shared_ptr<PriceSource> MakeWalkingPrices(std::uint64_t seed)
{
    return std::make_shared<WalkingPrices>(seed);
}

}
