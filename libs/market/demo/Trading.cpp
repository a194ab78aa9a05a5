/*
 * Makes up a symbol's trading day from a seed, so that the same inputs give the same trades. The
 * constructor takes hours, bar and limits from Prices, then fills trades through MakeValues for an
 * index or MakeTrades otherwise, and joins the daytime session to a night one. Trades lie in order
 * of time and carry running totals, on which the searches and sums rest. Checkpoints over the
 * finished list spare the sums a walk from the start, and odd lots are derived from it on first
 * use.
 */
#include "libs/market/demo/Trading.h"

#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Random.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>

namespace market {
namespace {

// Sets how many trades SumUp has to add at most after copying a checkpoint; a smaller value costs
// more memory.
constexpr int CheckEvery = 16;

int32_t VolumeAt(const std::vector<Trade>& trades, int index)
{
    return trades[index].total - (index ? trades[index - 1].total : 0);
}

// [i]: the totals after i * CheckEvery trades.
std::vector<Totals> MakeChecks(const std::vector<Trade>& trades)
{
    std::vector<Totals> checks;
    checks.reserve(trades.size() / CheckEvery + 1);
    Totals totals;
    for (int i = 0; i < std::ssize(trades); ++i) {
        // Stored before the trade is added, so the first checkpoint is empty and 32 trades give
        // two checkpoints, for 0 and 16.
        if (i % CheckEvery == 0)
            checks.push_back(totals);
        totals.Add(trades[i], VolumeAt(trades, i));
    }
    return checks;
}

Totals SumUp(const std::vector<Trade>& trades, const std::vector<Totals>& checks, int count)
{
    // Has to come first: without trades there are no checkpoints to read.
    if (!count)
        return {};
    // Taking count - 1 keeps the index in range. For 32 of 32 trades it picks checkpoint 1 and
    // adds trades 16 to 31, where 32 / 16 would point past the last one.
    int check = (count - 1) / CheckEvery;
    Totals totals = checks[check];
    for (int i = check * CheckEvery; i < count; ++i)
        totals.Add(trades[i], VolumeAt(trades, i));
    return totals;
}

// How busy a minute is: most at the open, more towards the close.
double ActivityAt(int minute, int minutes)
{
    double fromOpen = minute, toClose = minutes - minute;
    // Minute 0 of 270 gets 1 + 3.2 + 0.8 / 23.5, about 4.23 times the base of 1.
    return 1 + 3.2 / (1 + fromOpen / 5 + fromOpen * fromOpen / 260) + 0.8 / (1 + toClose / 12);
}

// Element m is the share of the day's volume usually traded before minute m, hence one element
// more than minutes, running from 0 to 1.
std::vector<float> MakeUsualShares(int minutes)
{
    constexpr double OpeningAuction = 4; // trades as much as so many ordinary minutes
    std::vector<float> shares(size_t(minutes) + 1);
    for (int m = 0; m < minutes; ++m)
        shares[m + 1] = shares[m] + float(ActivityAt(m, minutes) + (m ? 0 : OpeningAuction));
    // The divisor is the last element itself. It is divided last, so the others still see the full
    // sum.
    for (auto& share : shares)
        share /= shares.back();
    return shares;
}

}

// Trades must come in order of time, as up and down compare with the previous price. The first
// trade and those at an unchanged price count as neither. Auction trades without a side are left
// out of inner and outer, so these two may add up to less than the whole volume.
void Totals::Add(const Trade& trade, int32_t volume)
{
    high = count ? std::max(high, trade.price) : trade.price;
    low = count ? std::min(low, trade.price) : trade.price;
    if (count && trade.price != last)
        (trade.price > last ? up : down) += volume;
    last = trade.price;
    ++count;
    value += int64_t(trade.price) * volume;
    if (trade.side == '1') {
        inner += volume;
        ++innerCount;
    } else if (trade.side == '2') {
        outer += volume;
        ++outerCount;
    }
}

Pause PauseOf(const Symbol& symbol, bool isFirstDay)
{
    // The pauses below are minutes counted from the open, and an empty one stands for no pause.
    if (!isFirstDay)
        return {};
    if (symbol.id == ScriptSymbols::Suspended)
        return { 60, 90 };
    if (symbol.id == ScriptSymbols::OpenDelayed)
        return { 0, 2 };
    if (symbol.id == ScriptSymbols::ListedLate)
        return { 0, 100 };
    if (symbol.id == ScriptSymbols::CoolingOff)
        return { 80, 85 };
    if (symbol.id == ScriptSymbols::DeferredFalling || symbol.id == ScriptSymbols::DeferredRising)
        return { 120, 122 };
    return {};
}

TradingDay::TradingDay(uint64_t seed, const Prices& prices, const Universe& universe, SymbolNo symbol, int day,
    double activity, const MoneyAt& moneyAt, int leastTrades, Session session)
    : symbol(symbol)
    , day(day)
    , midnight(MidnightOf(TradingDate(day)))
    , hours(prices.HoursOn(symbol, day, session))
    , bar(prices.BarOn(symbol, day, session))
    , usualShares(MakeUsualShares(hours.minutes))
    , m_seed(Hash(seed, 200, prices.SourceOn(symbol, day), day))
    , m_ladder(&prices.LadderOf(symbol))
{
    // The limits have to be known before the trades are made, since MakeTrades compares the day's
    // high with upLimit.
    std::tie(upLimit, downLimit) = prices.LimitsOf(symbol, day, bar.reference);
    previousVolume = prices.VolumeOn(symbol, day - 1);
    usualVolume = prices.UsualVolumeOn(symbol, day);
    if (universe.instruments[symbol].model == Model::Index)
        MakeValues(prices, moneyAt);
    else
        MakeTrades(prices, universe, activity, leastTrades, session);
    // The daytime session is a whole day object built by this same constructor. The recursion ends
    // only because HasNight has to be false for Session::Daytime.
    if (prices.HasNight(symbol, session))
        AddSession(TradingDay(seed, prices, universe, symbol, day, activity, {}, leastTrades, Session::Daytime));
    // Comes after AddSession, so that the checkpoints cover the joined list.
    m_checks = MakeChecks(trades);
}

void TradingDay::MakeValues(const Prices& prices, const MoneyAt& moneyAt)
{
    constexpr int PerMinute = 12;
    auto path = prices.PathOn(symbol, day);
    if (!bar.close)
        return;
    if (!moneyAt)
        bar.volume = prices.VolumeOn(symbol, day);
    trades.reserve(size_t(hours.minutes) * PerMinute + 1);
    int32_t total = 0, last = bar.reference;
    auto add = [&](int32_t millis, int32_t price, double part) {
        auto money = moneyAt ? moneyAt(millis) : int64_t(bar.volume * part);
        // The total is capped to fit 32 bits, and never falls even if moneyAt does.
        total = std::max(total, int32_t(std::min<int64_t>(money, 2'000'000'000)));
        trades.push_back({ millis, price, total, price >= last ? '2' : '1', 0 });
        last = price;
    };
    for (int m = 0; m < hours.minutes; ++m) {
        // Small steps on the way that are back on the path with the next minute.
        double step = 0.35 * std::abs(path[m + 1] - path[m]) + bar.reference * 0.00001;
        int32_t start = hours.MillisAt(m);
        for (int i = 0; i < PerMinute; ++i) {
            double part = double(i) / PerMinute;
            // The first value of a minute has no noise and lies on the path; the other eleven
            // stray from the line to the next minute.
            double price = path[m] + (path[m + 1] - path[m]) * part + (i ? step * Normal(Hash(m_seed, 7, m, i)) : 0);
            add(start + i * 5000, std::clamp(int32_t(price + 0.5), bar.low, bar.high),
                usualShares[m] + (usualShares[m + 1] - usualShares[m]) * part);
        }
    }
    add(hours.CloseMillis(), bar.close, 1);
}

// One contract has one price: the trades of the day are the same with the night and without.
void TradingDay::AddSession(const TradingDay& session)
{
    // Night trades are already in the list, so daytime totals go on from here: after a night of
    // 500, a daytime total of 20 becomes 520.
    int32_t night = TotalOf(int(trades.size()));
    for (auto trade : session.trades) {
        trade.total += night;
        trades.push_back(trade);
    }
    bar.volume = night + session.bar.volume;
    usualShares = MakeUsualShares(hours.minutes - session.hours.minutes);
    float nightShare = bar.volume ? float(night) / float(bar.volume) : 0;
    for (auto& share : usualShares)
        share *= nightShare;
    // The night's last share equals the first one of the daytime, so one of them goes and the
    // length stays at minutes + 1. With 30 percent traded at night, the shares run from 0 to 0.3
    // and on to 1.
    usualShares.pop_back();
    for (auto share : session.usualShares)
        usualShares.push_back(nightShare + (1 - nightShare) * share);
}

void TradingDay::MakeTrades(
    const Prices& prices, const Universe& universe, double activity, int leastTrades, Session session)
{
    auto shape = prices.ShapeOn(symbol, day, session);
    int minutes = hours.minutes, volume = bar.volume;
    bool isNight = prices.HasNight(symbol, session);
    // Hours and bar cover both sessions here. Minutes, volume and knots of the daytime are taken
    // off, as AddSession brings them in later.
    if (isNight) {
        minutes -= prices.HoursOn(symbol, day, Session::Daytime).minutes;
        volume -= prices.VolumeOn(symbol, day, Session::Daytime);
        while (shape.count && shape.minute[shape.count - 1] >= minutes)
            --shape.count;
    } else {
        volume = bar.volume = std::max<int>(volume, 3 * leastTrades);
    }
    if (!shape.count || volume <= 0)
        return;
    auto& info = universe.symbols[symbol];
    auto path = prices.PathOn(symbol, day, session);
    m_pause = PauseOf(info, day == prices.FirstDay());
    bool hasClosingAuction = info.type == TypeStock;
    int lastContinuous = hasClosingAuction ? minutes - 5 : minutes;

    // Each knot is touched by a trade of its own, the last one before the minute ends; all others fall between.
    std::array<int16_t, DayShape::MaxKnots> knotMinute;
    for (int i = 0; i < shape.count; ++i) {
        // In a stock's day of 270 minutes, continuous trading ends with minute 264: earlier knots
        // are held to that, and the closing one goes to minute 269. A knot within the pause moves
        // to its end.
        int minute = i ? std::max(0, shape.minute[i] - 1) : 0;
        if (m_pause.Holds(minute))
            minute = m_pause.to;
        knotMinute[i] = int16_t(i == shape.count - 1 && !isNight ? minutes - 1 : std::min(minute, lastContinuous - 1));
    }
    // The number of trades grows with the volume to the power 0.83, about 2700 for a volume of
    // 10000 and an activity of 1. It is held to the units left beside the knots, unless
    // leastTrades asks for more.
    int free = int(std::min(double(volume - shape.count), 1.3 * activity * Exp(0.83 * Log(double(volume)))));
    free = std::max(free, leastTrades);

    std::vector<float> busy(size_t(minutes), 0);
    double allBusy = 0;
    for (int m = 0; m < lastContinuous; ++m)
        if (!m_pause.Holds(m)) {
            double burst = Unit(Hash(m_seed, 1, m));
            // Squaring makes quiet minutes more frequent than busy ones. Paused minutes keep 0 and
            // so get no free trades.
            busy[m] = float(ActivityAt(m, minutes) * (0.35 + 1.9 * burst * burst));
            allBusy += busy[m];
        }
    trades.reserve(size_t(free + shape.count));
    std::vector<float> sizes;
    sizes.reserve(size_t(free + shape.count));
    double allSizes = 0, passed = 0;
    int made = 0, knot = 0;
    auto add = [&](int32_t millis, int price, char side, double size) {
        // The total stays 0 until the sizes of all trades are known; sizes runs parallel to
        // trades.
        trades.push_back({ millis, price, 0, side, side ? char(0) : 'A' });
        sizes.push_back(float(size));
        allSizes += size;
    };
    for (int m = 0; m < minutes; ++m) {
        int32_t start = hours.MillisAt(m);
        if (knot == 0 && knotMinute[0] == m) {
            // Times within a minute keep the list sorted: the opening falls before 1800 ms, free
            // trades from 1800 to below 58800, and knots from 59000 on.
            add(start + 300 + Below(Hash(m_seed, 2), 1500), shape.price[0], 0, shape.count == 1 ? 1 : 22);
            ++knot;
        }
        passed += busy[m];
        // Counting from the running sum loses nothing to rounding: 10 trades over three equal
        // minutes reach 3, 6 and 10, so the minutes get 3, 3 and 4. Nothing is made before the
        // opening knot.
        int upTo = allBusy > 0 ? int(free * (passed / allBusy)) : 0;
        int count = knot ? upTo - made : 0;
        for (int i = 0; i < count; ++i) {
            uint64_t hash = Hash(m_seed, made + i, 3);
            double part = (i + Unit(hash)) / count;
            double middle = path[m] + (path[m + 1] - path[m]) * part;
            int bid = SnapDown(*m_ladder, int(std::floor(middle + 0.001)));
            int tick = TickAt(*m_ladder, bid);
            // Buyers and sellers come in runs.
            double mood = (hash & 15) < 2 ? Unit(Mix(hash)) : Unit(Hash(m_seed, (made + i) / 9, 4));
            // The nearer the path is to the ask, the more often a buyer takes it: 0.3 of a tick
            // above the bid makes about 30 percent outer trades.
            bool isOuter = mood * tick < middle - bid;
            if (bid >= bar.high)
                isOuter = bar.high == upLimit; // nobody sells below the limit
            int price = std::clamp(isOuter && bid < bar.high ? bid + tick : bid, bar.low, bar.high);
            double rare = Unit(Hash(hash, 5));
            // Most sizes are small, near 0.4, while a rare draw close to 0 gives up to about 3.7.
            add(start + 1800 + int32_t(part * 57000), price, isOuter ? '2' : '1', 0.25 + 0.12 / (0.035 + rare));
            if (info.exchange == ExchangeHongKong && hash % 61 == 0)
                trades.back().mark = "PDM"[hash / 61 % 3];
            else if (info.exchange == ExchangeTaiwan && hash % 1499 == 0)
                trades.back().mark = '*';
        }
        if (count > 0)
            made = upTo;
        for (; knot < shape.count && knotMinute[knot] == m; ++knot) {
            bool isClose = knot == shape.count - 1;
            int32_t millis = isClose && hasClosingAuction ? hours.CloseMillis() : start + 59000 + knot % 8 * 100;
            if (isClose && info.id == ScriptSymbols::CloseDelayed)
                millis += 120000;
            char side = isClose && hasClosingAuction ? 0 : shape.price[knot] >= path[m] ? '2' : '1';
            add(millis, shape.price[knot], side, isClose && hasClosingAuction ? 0.035 * allSizes + 6 : 1);
        }
    }
    // Each trade has one unit; the others go by size, so that the day's volume comes out exactly.
    double scale = (volume - double(trades.size())) / allSizes, sum = 0;
    for (size_t i = 0; i < trades.size(); ++i) {
        sum += sizes[i];
        trades[i].total = i + 1 == trades.size() ? volume : int32_t(i) + 1 + int32_t(sum * scale);
    }
}

// The number of trades up to and including millis, so the latest one is at this count minus 1.
int TradingDay::CountAt(int32_t millis) const
{
    return int(std::ranges::upper_bound(trades, millis, {}, &Trade::millis) - trades.begin());
}

Totals TradingDay::TotalsAt(int count) const
{
    return SumUp(trades, m_checks, count);
}
Totals TradingDay::OddTotalsAt(int count) const
{
    // OddTrades() fills m_oddChecks on first use. The checks are passed by reference, so SumUp
    // sees them filled.
    return SumUp(OddTrades(), m_oddChecks, count);
}

int TradingDay::OddTrialsAt(int32_t millis) const
{
    int32_t since = millis - hours.OpenMillis();
    // The first trial comes at the open itself, and the count stops growing just before
    // OddOpeningMillis.
    return trades.empty() || since < 0 ? 0 : std::min(since, OddOpeningMillis - 1) / OddTrialMillis + 1;
}

Trade TradingDay::OddTrial(int index) const
{
    int32_t millis = hours.OpenMillis() + index * OddTrialMillis;
    uint64_t hash = Hash(m_seed, 8, index);
    // The way is -1, 0 or 1 price steps from the last board lot price, or from the reference
    // before any trade.
    int count = CountAt(millis), way = Below(hash, 3) - 1;
    int price = StepBy(*m_ladder, count ? trades[count - 1].price : bar.reference, way);
    if (upLimit)
        price = std::clamp(price, downLimit, upLimit);
    // The volume rises with each trial: 90 to 179 for the first, 180 to 269 for the second.
    return { millis, price, (index + 1) * 90 + Below(Mix(hash), 90), way < 0 ? '1' : '2', 0 };
}

const std::vector<Trade>& TradingDay::OddTrades() const
{
    // Makes the list once even when several threads ask at the same time, and later calls return
    // the same vector. The board lot trades must be complete by then.
    std::call_once(m_oddOnce, [&] {
        MakeOddTrades();
        m_oddChecks = MakeChecks(m_oddTrades);
    });
    return m_oddTrades;
}

// Odd lots are matched at most every five seconds from 9:10 on, near the last price of the board lots.
void TradingDay::MakeOddTrades() const
{
    if (trades.empty())
        return;
    int32_t total = 0;
    size_t next = 0;
    // The chance of a match at each step: 1000 board lot trades give 0.05 + 0.25 = 0.3, and from
    // 3400 on it stays at 0.9.
    double busy = std::min(0.9, 0.05 + trades.size() / 4000.);
    for (int32_t millis = hours.OpenMillis() + OddOpeningMillis; millis <= hours.CloseMillis() - 300000;
        millis += 5000) {
        uint64_t hash = Hash(m_seed, 6, millis);
        if (Unit(hash) > busy || m_pause.Holds(hours.MinuteAt(millis)))
            continue;
        // Times only go up, so next moves through the board lots once for the whole day.
        while (next < trades.size() && trades[next].millis <= millis)
            ++next;
        if (!next)
            continue;
        int price = trades[next - 1].price, way = int(hash & 7);
        // Of eight equal cases, one goes a step up, one a step down and six keep the board lot
        // price.
        price = way == 0 ? NextUp(*m_ladder, price) : way == 1 ? NextDown(*m_ladder, price) : price;
        if (upLimit)
            price = std::clamp(price, downLimit, upLimit);
        // At least one share is added, so totals rise strictly; multiplying two draws makes small
        // trades the usual ones.
        total += 1 + Below(Mix(hash), 7) * Below(Mix(hash + 1), 180);
        m_oddTrades.push_back({ millis, price, total, way & 4 ? '2' : '1', 0 });
    }
    // One more auction is held an hour after the close.
    if (!m_oddTrades.empty())
        m_oddTrades.push_back({ hours.CloseMillis() + 3600000, trades.back().price, total + total / 40 + 1, '2', 'A' });
}

}
