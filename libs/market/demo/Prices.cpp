/*
 * Computes demo prices as a pure function of seed, symbol and day, so that bars, shapes, minute
 * paths and histories agree however they are asked for. Random logs at a few knots of the day form
 * a walk that runs forward and backward from a given price on the origin day. Futures, options,
 * warrants and spreads have no walk: they are priced from the shape of their underlying. Each
 * reference follows from the neighbouring day, so references near the first day and whole
 * histories are kept, the former behind call_once and the latter behind a lock.
 */
#include "libs/market/demo/Prices.h"

#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Pricing.h"
#include "libs/market/Random.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>

namespace market {
namespace {

constexpr int SectorCount = 33;
// Together a ring of 3100 trading days, of which a piece of 100 is computed when one of its days
// is first asked for.
constexpr int PieceDays = 100, Pieces = 31;
constexpr int FactorDaysBack = 27 * PieceDays; // beyond the pieces the days come round again
constexpr int MaxHistories = 1000; // about 60 MB
constexpr int StepsBack = 10; // days before the origin that are found step by step

// Standard deviations of a day: the market as a whole, one industry.
constexpr double MarketVolatility[RegionCount] = { 0.0095, 0.0105, 0.0125, 0.009, 0.0035 };
constexpr double SectorVolatility = 0.0065;
constexpr double YearlyDrift[RegionCount] = { 0.07, 0.02, 0.01, 0.08, 0 };

// Share of a day's standard deviation in the opening gap and each tenth of the session: lively at both ends.
constexpr float StepShare[Prices::Knots]
    = { 0.42f, 0.46f, 0.34f, 0.28f, 0.25f, 0.23f, 0.22f, 0.23f, 0.25f, 0.28f, 0.32f };

// Streams of random numbers.
enum Stream : uint64_t {
    // Each value goes into a hash as a tag, so that draws for the same symbol and day differ by
    // purpose. Changing a value changes the prices made from it.
    MarketStep = 100,
    MarketSwing,
    SectorStep,
    OwnStep,
    OwnSwing,
    MinuteMarket,
    MinuteSector,
    MinuteOwn,
    DayVolume,
    SlowVolume,
    DerivedNoise,
    Basis,
    Event,
    Night,
    VolatilityStream
};

// Logarithms of a fall that ends at the limits before eleven.
constexpr std::array<float, Prices::Knots> Fall
    = { -0.03f, -0.045f, -0.06f, -0.085f, -0.14f, -0.15f, -0.15f, -0.15f, -0.15f, -0.15f, -0.15f };
// Exp(-0.105) is about 0.9, so an index stops at a loss of nearly 10 percent although the logs of
// the fall reach -0.15.
constexpr float FallOfIndex = -0.105f; // all its issues are at their limits

// Stands in as the upper bound of a clamp where there is no limit; it still fits into 32 bits.
constexpr int NoLimit = 2'000'000'000;

// Which of the knots the i-th of `count` trades touches; the close is always among them.
int KnotAt(int i, int count)
{
    // The first trade falls on knot 0 and the last on the final knot: with 11 knots, 4 trades
    // touch 0, 3, 6 and 10. A single trade is the close, which also avoids a division by zero.
    return count == 1 ? Prices::Knots - 1 : i * (Prices::Knots - 1) / (count - 1);
}

// Lifts the highest point within the day and lowers the lowest, so that the day has a peak and a trough and not a lid.
void Peak(std::array<float, Prices::Knots>& logs, float scale, uint64_t hash)
{
    // The first and last knots are left out, so the open and the close keep their values. The
    // shift is 0.12 to 0.42 of the scale.
    auto inside = std::span(logs).subspan(1, Prices::Knots - 2);
    *std::ranges::max_element(inside) += scale * float(0.12 + 0.3 * Unit(hash));
    *std::ranges::min_element(inside) -= scale * float(0.12 + 0.3 * Unit(Mix(hash)));
}

// 1: the symbol ends at its upper limit, -1: at the lower one.
int LimitSideOn(std::string_view id, int day)
{
    constexpr int Cycle = 17, Place = 9; // the trading days 2024-09-23 and 2026-01-05 are among them
    // One day in 17 qualifies; on the others neither symbol is forced to a limit.
    if (day % Cycle != Place)
        return 0;
    // The side changes from one cycle to the next: day 26 is 17 + 9, an odd cycle, and gives 1,
    // while day 43 is 2 * 17 + 9 and gives -1. The two symbols take opposite sides on the same
    // day.
    int side = day / Cycle % 2 ? 1 : -1;
    return id == ScriptSymbols::LimitUp ? side : id == ScriptSymbols::LimitDown ? -side : 0;
}

DayBar BarOf(const DayShape& shape, int32_t reference, int32_t volume)
{
    // Without trades only the reference is known, and the other fields stay at zero.
    if (!shape.count)
        return { .reference = reference };
    auto prices = std::span(shape.price).first(size_t(shape.count));
    return { reference, prices.front(), std::ranges::max(prices), std::ranges::min(prices), prices.back(), volume };
}

}

// Turns up to four sessions, each packed as start * 10000 + end in clock digits and ended by a
// zero, into parts whose starts are minutes from midnight of the date. Parts of the evening before
// get negative starts.
DayHours::DayHours(const std::array<int32_t, 4>& sessions, int date)
{
    // The index of a session that starts earlier on the clock than the one before it, which means
    // that midnight lies between them.
    int wrap = -1;
    for (int i = 0; i < 4 && sessions[i] > 0; ++i)
        if (i && sessions[i] / 10000 < sessions[i - 1] / 10000)
            wrap = i;
    int evening = 0;
    // A night leads to the day session behind it. Without one, the day is that of its evening.
    bool hasDaySession = wrap > 0 && wrap < 3 && sessions[wrap + 1] > 0;
    // The evening belongs to the previous trading day, not to yesterday: for a Monday after a
    // Friday it is -3 * 1440 = -4320 minutes away.
    if (hasDaySession)
        evening = (DaysSince1970(TradingDate(TradingDayNumber(date) - 1)) - DaysSince1970(date)) * 1440;
    for (int i = 0; i < 4 && sessions[i] > 0; ++i) {
        int from = SecondsOfClock(sessions[i] / 10000) / 60, to = SecondsOfClock(sessions[i] % 10000) / 60;
        // With a night before a Monday, a 15:00 part starts at 900 - 4320 = -3420, the part from
        // midnight at -4320 + 1440 = -2880, which is Saturday, and the day session keeps its own
        // clock.
        int offset = wrap < 0 ? 0 : i < wrap ? evening : i == wrap ? evening + 1440 : 0;
        parts[count++] = { from + offset, to - from };
        minutes += to - from;
    }
}

// Counts trading minutes, so breaks take no time. With parts 9:00 to 12:00 and from 13:00, minute
// 180 is 13:00 and not 12:00, as a boundary belongs to the part that begins there. Past the end it
// runs on within the last part.
int32_t DayHours::MillisAt(double minute) const
{
    int part = 0;
    while (part + 1 < count && minute >= parts[part].length)
        minute -= parts[part++].length;
    return int32_t((parts[part].start + minute) * 60000);
}

// The way back from MillisAt. During a break the count stands still: for the same parts, 12:30
// gives min(180, 210) = 180. Before the first part it is 0, after the last one the whole length.
int DayHours::MinuteAt(int32_t millis) const
{
    int passed = 0;
    for (int i = 0; i < count; ++i) {
        if (millis < parts[i].start * 60000)
            break;
        passed += std::min(parts[i].length, (millis - parts[i].start * 60000) / 60000);
    }
    return passed;
}

// Needs at least one part, as it moves the last one to the front.
DayHours DayHours::LastPart() const
{
    auto last = *this;
    last.parts[0] = parts[count - 1];
    last.count = 1;
    last.minutes = last.parts[0].length;
    return last;
}

// The day members build on each other, so the class has to declare m_originDay before m_recentDay,
// and that before m_nearDay. The kept references end at firstDay + 1 unless the origin pushes them
// later. From m_nearDay on, a day can be found without a whole history.
Prices::Prices(uint64_t seed, const Universe& universe, int firstDay, bool isFalling)
    : m_seed(seed)
    , m_universe(universe)
    , m_firstDay(firstDay)
    , m_isFalling(isFalling)
    , m_originDay(std::min(TradingDayNumber(OriginDate), firstDay))
    , m_recentDay(std::max(m_originDay, firstDay + 2 - Recent::Days))
    , m_nearDay(m_recentDay > m_originDay ? m_recentDay : m_originDay - StepsBack)
    , m_factors(new FactorPiece[(RegionCount + SectorCount) * Pieces])
    , m_recent(new Recent[universe.symbols.size()])
{
}

std::array<int32_t, 4> Prices::SessionsOn(SymbolNo symbol, int day) const
{
    constexpr int LastClose = 1330; // of a contract, on its last day
    auto& info = m_universe.symbols[symbol];
    // Days before the first day take the sessions of the first day.
    auto sessions = market::SessionsOn(info, TradingDate(std::max(day, m_firstDay)));
    if (info.exchange != ExchangeTaiwanFutures || !IsContract(info) || ExpiryOn(symbol, day) != TradingDate(day))
        return sessions;
    // The entry before the first zero is the last session, so at least one session is needed.
    auto& last = sessions[std::ranges::find(sessions, 0) - sessions.begin() - 1];
    // Replaces the end and keeps the start: 8451345 becomes 845 * 10000 + 1330 = 8451330.
    last = last / 10000 * 10000 + LastClose;
    return sessions;
}

DayHours Prices::HoursOn(SymbolNo symbol, int day, Session session) const
{
    DayHours hours { SessionsOn(symbol, day), TradingDate(day) };
    // The day session is taken to be the last part, behind a night.
    return session == Session::Daytime ? hours.LastPart() : hours;
}

// Logarithms of price over reference at the knots: the market of a region, or the own part of an industry.
const Prices::Logs& Prices::Factor(int region, int sector, int day) const
{
    constexpr int all = PieceDays * Pieces;
    // The origin has index 2700 and origin + 399 has 3099; origin + 400 comes back to 0, the slot
    // of origin - 2700. The second modulo keeps the index from being negative for days still
    // further back.
    int index = ((day - m_originDay + FactorDaysBack) % all + all) % all;
    // Sector 0 means the market of the region; other sectors have rows behind those of the
    // regions. The row ignores the region but the swing hash below does not, so callers must pass
    // the same region for a sector; WalkLogs passes 0.
    auto& piece = m_factors[(sector ? RegionCount + sector : region) * Pieces + index / PieceDays];
    // Lets several threads ask at once while one fills the piece. The piece isn't changed
    // afterwards, so the returned reference stays good.
    std::call_once(piece.once, [&] {
        piece.days.resize(PieceDays);
        uint64_t swing = Hash(m_seed, MarketSwing, region, sector);
        for (int i = 0; i < PieceDays; ++i) {
            // Taken from the slot and not from the day asked for; otherwise the first caller would
            // decide what a slot holds once the days come round again.
            int number = m_originDay - FactorDaysBack + index / PieceDays * PieceDays + i;
            uint64_t seed = Hash(m_seed, sector ? SectorStep : MarketStep, sector ? sector : region, number);
            // Calm and nervous months, and now and then a day that everybody remembers.
            double scale = Exp(0.3 * SlowNoise(swing, number, 45) + 0.2 * SlowNoise(swing + 1, number, 9)) * 0.92;
            // About one day in forty moves 2.3 times as far.
            if (Unit(seed) < 0.025)
                scale *= 2.3;
            scale *= sector ? SectorVolatility : MarketVolatility[region];
            // The yearly drift is spread over 245 days and the knots: 0.07 gives about 0.000026
            // for each of 11 knots. Industries have none, since it would count twice.
            double sum = 0, drift = sector ? 0 : YearlyDrift[region] / 245 / Knots;
            for (int j = 0; j < Knots; ++j) {
                // The squares of the shares add up to about 1.04, so the sum at the last knot has
                // a standard deviation close to `scale`.
                sum += StepShare[j] * scale * Normal(Hash(seed, j)) + drift;
                piece.days[i][j] = float(sum);
            }
            // The tag 91 lies beyond the knot numbers hashed above, so the peak doesn't reuse the
            // draw of a step.
            Peak(piece.days[i], float(scale), Hash(seed, 91));
        }
    });
    return piece.days[index % PieceDays];
}

bool Prices::FallsOn(SymbolNo symbol, int day) const
{
    // True just for the first day, in the Taiwan region, and when the fall was asked for at
    // construction.
    return m_isFalling && day == m_firstDay && m_universe.instruments[symbol].region == Taiwan;
}

// Adds up the loaded market, the loaded industry, the symbol's own steps and the pull, as logs of
// price over reference. No price is needed, so the same logs serve walks in both directions.
Prices::Logs Prices::WalkLogs(SymbolNo symbol, int day, double pull) const
{
    auto& instrument = m_universe.instruments[symbol];
    bool isFalling = FallsOn(symbol, day);
    auto& market = isFalling ? Fall : Factor(instrument.region, 0, day);
    // A null pointer leaves the industry out and spares building its factor piece.
    const Logs* sector = instrument.sector && instrument.sectorLoading ? &Factor(0, instrument.sector, day) : nullptr;
    // Hashed by source and not by symbol, so symbols with the same source take the same own steps.
    uint64_t seed = Hash(m_seed, OwnStep, instrument.source, day);
    float noise = instrument.noise;
    if (noise > 0) {
        // The own part varies by day between 0.75 and 1.25 of its usual size, and on one day in
        // twenty it is 2.4 times that.
        noise *= float(0.75 + 0.5 * Unit(Hash(seed, 90)));
        if (Unit(seed) < 0.05)
            noise *= 2.4f;
    }
    Logs logs;
    std::array<float, Knots> owns = {};
    // Without noise the own steps stay at zero and the symbol follows its factors and the pull
    // alone.
    if (noise > 0) {
        float sum = 0;
        for (int j = 0; j < Knots; ++j)
            owns[j] = sum += StepShare[j] * noise * float(Normal(Hash(seed, j)));
        Peak(owns, noise, Hash(seed, 91));
    }
    for (int j = 0; j < Knots; ++j) {
        // The pull grows evenly over the day and is complete at the last knot: a pull of 0.011
        // over 11 knots adds 0.001 at each.
        logs[j] = instrument.marketLoading * market[j] + (sector ? instrument.sectorLoading * (*sector)[j] : 0)
            + owns[j] + float(pull * (j + 1) / Knots);
        if (isFalling && instrument.model == Model::Index)
            logs[j] = std::max(logs[j], FallOfIndex);
    }
    return logs;
}

// Returns the upper limit first, then the lower one; both are zero where the symbol has no limits,
// which callers test by `up`.
std::pair<int32_t, int32_t> Prices::LimitsOf(SymbolNo symbol, int day, int32_t reference) const
{
    auto& info = m_universe.symbols[symbol];
    auto& instrument = m_universe.instruments[symbol];
    auto& ladder = LadderOf(symbol);
    double range = 0;
    switch (info.type) {
    case TypeStock:
        if (info.subType != 2) {
            range = reference * (info.board == 'O' && info.subType == 4 ? 0.2 : 0.1);
            break;
        }
        [[fallthrough]];
    case TypeOption: {
        // As far as the underlying may move.
        double spot = ReferenceOn(instrument.underlying, day) * (info.type == TypeStock ? info.ratio : 1);
        // The range is in units of the underlying, scaled by the ratio for a warrant and not for
        // an option, so a cheap one may move by many times its own price.
        range = spot * 0.1;
        break;
    }
    case TypeFutures:
        // For subtype 1 the range comes from the spot behind the leg, as a difference of two
        // prices can be near zero and its own tenth would be no range at all.
        if (info.exchange == ExchangeTaiwanFutures)
            range = info.subType == 1 ? ReferenceOn(m_universe.instruments[instrument.underlying].underlying, day) * 0.1
                                      : reference * 0.1;
        break;
    case TypeGeneralStock:
        if (info.exchange == ExchangeShanghai || info.exchange == ExchangeShenzhen)
            range = reference * 0.1;
        break;
    }
    if (range <= 0)
        return { 0, 0 };
    // Both limits are rounded inwards, so neither exceeds the range. The 0.0001 absorbs
    // floating-point error: from 1000 with a range of 100, a sum of 1099.9999999 would otherwise
    // be cut to 1099.
    int up = SnapDown(ladder, int(reference + range + 0.0001)),
        down = SnapUp(ladder, int(std::ceil(reference - range - 0.0001)));
    // Keeps the lower limit at one tick or more where prices can't be negative.
    if (!ladder.allowsNegative)
        down = std::max(down, TickAt(ladder, 0));
    return { up, down };
}

int32_t Prices::VolumeOn(SymbolNo symbol, int day, double change, Session session) const
{
    auto& instrument = m_universe.instruments[symbol];
    if (instrument.volume <= 0)
        return 0;
    // By source, so a continuous contract has the volume of the month it stands for on that day.
    auto source = SourceOn(symbol, day);
    uint64_t seed = Hash(m_seed, DayVolume, source, day);
    double mood = 0.6 * SlowNoise(Hash(m_seed, SlowVolume, source), day, 17) + 0.3 * Normal(seed);
    // Large moves bring trade: the last factor is 0.75 on a flat day, 0.97 at 1 percent and at
    // most 2.95 from 10 percent on. The cap of 2e8 keeps the result within 32 bits.
    return int32_t(
        std::min(2e8, UsualVolumeOn(symbol, day, session) * Exp(mood) * (0.75 + 22 * std::min(0.1, std::abs(change)))));
}

double Prices::UsualVolumeOn(SymbolNo symbol, int day, Session session) const
{
    constexpr double WithNight = 1.5;
    // The whole day has half as much again as the day session, so a third of the trade falls in
    // the night. The call ends only because HasNight is false for Daytime.
    if (HasNight(symbol, session))
        return WithNight * UsualVolumeOn(symbol, day, Session::Daytime);
    auto& info = m_universe.symbols[symbol];
    auto& instrument = m_universe.instruments[symbol];
    if (instrument.model == Model::Option)
        return OptionVolume(info, instrument, TradingDate(day), ReferenceOn(instrument.underlying, day));
    bool isContract = instrument.model == Model::Future || instrument.model == Model::Spread;
    return isContract ? ContractVolume(instrument, ExpiryOn(symbol, day), TradingDate(day)) : instrument.volume;
}

// The day's bar, and on request the shape it comes from.
DayBar Prices::WalkBar(
    SymbolNo symbol, int day, int32_t reference, int32_t close, const Logs& logs, DayShape* shape) const
{
    // Reference and close are given; the logs supply just the way between them. The same knots and
    // the same bend make both the bar and the shape, so the two agree.
    auto& instrument = m_universe.instruments[symbol];
    auto& ladder = LadderOf(symbol);
    // Other models that come here have no trades of their own: they get no limits and use all
    // knots whatever their volume.
    bool hasTrades = instrument.model == Model::Walk;
    auto [up, down] = hasTrades ? LimitsOf(symbol, day, reference) : std::pair(0, 0);
    int least = std::max(down, TickAt(ladder, 0)), most = up ? up : NoLimit;
    auto priceOf
        = [&, &least = least](double log) { return std::clamp(SnapNear(ladder, reference * Exp(log)), least, most); };
    // Spread over the knots, it makes the last log end at the given close: logs[10] + 11 * bend is
    // Log(close / reference).
    double bend = (Log(double(close) / reference) - logs[Knots - 1]) / Knots;
    int32_t volume = VolumeOn(symbol, day, double(close) / reference - 1);
    // A quiet symbol can't touch more prices than it has trades.
    int count = hasTrades ? std::min(Knots, volume) : Knots;
    DayBar bar { .reference = reference, .volume = volume };
    // A day without trades keeps its reference and has no prices.
    if (!count)
        return bar;
    if (shape) {
        int minutes = HoursOn(symbol, day).minutes;
        for (int i = 0; i < count; ++i) {
            int j = KnotAt(i, count);
            // The last knot takes the close as given; snapping it again could move it off the
            // close that the next day starts from.
            shape->Add(j * minutes / (Knots - 1), j == Knots - 1 ? close : priceOf(logs[j] + bend * (j + 1)));
        }
    }
    bar.open = bar.high = bar.low = bar.close = close;
    if (count == 1)
        return bar;
    // The extremes are sought among logs, so only two of them need snapping. The start values lie
    // outside the logs of a day.
    double high = -100, low = 100;
    for (int i = 0; i < count - 1; ++i) {
        int j = KnotAt(i, count);
        double log = logs[j] + bend * (j + 1);
        high = std::max(high, log);
        low = std::min(low, log);
    }
    bar.open = priceOf(logs[0] + bend);
    // The loop stops short of the last knot, so the close has to be compared here.
    bar.high = std::max(close, priceOf(high));
    bar.low = std::min(close, priceOf(low));
    return bar;
}

// The day that follows from its reference. The close comes first, held within the limits, and
// WalkBar then bends the knots towards it.
DayBar Prices::WalkForward(SymbolNo symbol, int day, int32_t reference, DayShape* shape) const
{
    auto logs = WalkLogs(symbol, day, PullOn(symbol, day, reference));
    auto [up, down] = LimitsOf(symbol, day, reference);
    int close = std::max(SnapNear(LadderOf(symbol), reference * Exp(logs[Knots - 1])), TickAt(LadderOf(symbol), 0));
    int side = LimitSideOn(m_universe.symbols[symbol].id, day);
    // A forced side counts only where there are limits; without them, the close is whatever the
    // logs give.
    if (up)
        close = side > 0 ? up : side < 0 ? down : std::clamp(close, down, up);
    auto bar = WalkBar(symbol, day, reference, close, logs, shape);
    if (side != 0) {
        // Opens within reach of the limit and stays there from ten o'clock on.
        bar.open = bar.high = bar.low = bar.close = close;
        (side > 0 ? bar.low : bar.high) = bar.open = SnapNear(LadderOf(symbol), reference + (close - reference) * 0.6);
        for (int i = 0; shape && i < shape->count; ++i)
            shape->price[i] = i < 2 ? bar.open : close;
    }
    return bar;
}

// Prices wander, but not away for ever from the long way up that leads through the origin.
double Prices::PullOn(SymbolNo symbol, int day, int32_t price) const
{
    auto& instrument = m_universe.instruments[symbol];
    double trend = YearlyDrift[instrument.region] * instrument.marketLoading * (day - m_originDay) / 245;
    // Zero on the trend and larger the further away: at twice the trend price it is -0.0009 *
    // 0.693, about -0.0006 a day. Both prices must be above zero for the logarithm.
    return -0.0009 * (Log(double(price) / instrument.basePrice) - trend);
}

// The day before the one with the given reference price.
DayBar Prices::WalkBack(SymbolNo symbol, int day, int32_t nextReference, ExEvent& event, DayShape* shape) const
{
    // Undoes tomorrow's event first, then finds a reference from which the day's logs lead to that
    // close. The event is handed out so that a history can record it.
    auto& ladder = LadderOf(symbol);
    int32_t close = nextReference;
    event = EventOn(symbol, day + 1, nextReference);
    if (event.day) {
        // The reverse of ReferenceAfter: 1000 with a rate of 100 and a dividend of 50 gives 1000 *
        // 1.1 + 50 = 1150.
        event.previousClose = close = SnapNear(ladder, nextReference * (1 + event.rate / 1000.) + event.dividend);
        event.reference = nextReference;
    }
    // The sign is turned because the change is taken off the close: above the trend the change
    // grows, and the earlier price comes out lower and nearer to it.
    auto logs = WalkLogs(symbol, day, -PullOn(symbol, day, close));
    // Exp(0.09) is about 1.094 and Exp(-0.09) about 0.914, so the given close stays inside a 10
    // percent range around the reference found here.
    double change = std::clamp(double(logs[Knots - 1]), -0.09, 0.09);
    int reference = std::max(SnapNear(ladder, close * Exp(-change)), TickAt(ladder, 0));
    return WalkBar(symbol, day, reference, close, logs, shape);
}

// Dividends and new shares of a Taiwan company, once a summer.
ExEvent Prices::EventOn(SymbolNo symbol, int day, int32_t price) const
{
    auto& info = m_universe.symbols[symbol];
    if (info.type != TypeStock || info.subType > 1)
        return {};
    // A cheap test that spares the hashes for most of the year; the window has to cover all days
    // that the draw below can choose.
    int date = TradingDate(day), monthDay = date % 10000;
    if (monthDay < 610 || monthDay > 920)
        return {};
    // Hashed by year and not by day, so each day of a summer works out the same event day and just
    // that one matches.
    uint64_t seed = Hash(m_seed, Event, symbol, date / 10000);
    // Fifteen summers in a hundred have no event; otherwise the day is one of the 60 trading days
    // from June 12 on.
    if (Unit(seed) < 0.15 || day != TradingDayNumber(date / 10000 * 10000 + 612) + Below(Hash(seed, 1), 60))
        return {};
    ExEvent event { .day = day };
    // Between 1.5 and 5.5 percent, cut to a multiple of 10: a price of 1000 gives 10 to 50, a
    // price of 100 gives nothing.
    event.dividend = int32_t(price * (0.015 + 0.04 * Unit(Hash(seed, 2)))) / 10 * 10;
    // One event in five also has new shares, 10 to 100 for each thousand held.
    if (Unit(Hash(seed, 3)) < 0.2)
        event.rate = 10 * (1 + Below(Hash(seed, 4), 10));
    // An event that changes nothing counts as none; callers test `day` for zero.
    return event.dividend || event.rate ? event : ExEvent {};
}

namespace {

int32_t ReferenceAfter(const SpreadRule& ladder, const ExEvent& event, int32_t close)
{
    // The dividend comes off before the new shares dilute the rest: (1150 - 50) * 1000 / 1100 =
    // 1000, never less than one tick.
    return std::max(SnapNear(ladder, (close - event.dividend) * 1000. / (1000 + event.rate)), TickAt(ladder, 0));
}

}

int32_t Prices::ReferenceAfterWalk(SymbolNo symbol, int day, int32_t reference) const
{
    // One link of the chain: the close of this day, corrected by an event on the next, is the next
    // day's reference.
    int32_t close = WalkForward(symbol, day, reference).LastPrice();
    auto event = EventOn(symbol, day + 1, close);
    return event.day ? ReferenceAfter(LadderOf(symbol), event, close) : close;
}

std::vector<int32_t> Prices::ReferencesUntil(SymbolNo symbol, int day) const
{
    // Entry i belongs to the day m_originDay + i, so the last entry is the reference of `day`
    // itself.
    std::vector<int32_t> references { m_universe.instruments[symbol].basePrice };
    for (int i = m_originDay; i < day; ++i)
        references.push_back(ReferenceAfterWalk(symbol, i, references.back()));
    return references;
}

// Needs a day not before m_recentDay, as the kept references start there.
int32_t Prices::WalkTo(SymbolNo symbol, int day) const
{
    auto& recent = m_recent[symbol];
    std::call_once(recent.once, [&] {
        // The list reaches back to the origin, which is not after m_recentDay, so it has at least
        // Recent::Days entries for the copy.
        auto references = ReferencesUntil(symbol, m_recentDay + Recent::Days - 1);
        std::ranges::copy(std::span(references).last(Recent::Days), recent.references.begin());
    });
    int from = std::min(day - m_recentDay, Recent::Days - 1);
    int32_t reference = recent.references[from];
    // Later days than those kept are walked anew on each call, one day at a time.
    for (int i = m_recentDay + from; i < day; ++i)
        reference = ReferenceAfterWalk(symbol, i, reference);
    return reference;
}

// Finds a reference in the cheapest way the day allows, then walks the day from it. The walk is
// repeated even where a history has the bar, since a history keeps no shapes.
DayBar Prices::WalkOn(SymbolNo symbol, int day, DayShape* shape) const
{
    if (day >= m_recentDay && day >= m_firstDay - m_universe.instruments[symbol].listedDays)
        return WalkForward(symbol, day, WalkTo(symbol, day), shape);
    // Not yet listed: an empty bar.
    if (day < m_firstDay - m_universe.instruments[symbol].listedDays)
        return {};
    if (day >= m_originDay) {
        auto history = HistoryBefore(symbol, m_firstDay);
        return WalkForward(symbol, day, history->bars[day - history->firstDay].reference, shape);
    }
    ExEvent event;
    int32_t next = m_universe.instruments[symbol].basePrice;
    int from = m_originDay - 1;
    // Down to 10 days before the origin, stepping is cheaper than a history; further back, one
    // lookup replaces the steps.
    if (day < m_originDay - StepsBack) {
        // Far back, the reference of the following day comes from the kept history.
        auto history = HistoryBefore(symbol, m_firstDay);
        // Makes the loop below do nothing, as the next reference is already known.
        from = day;
        next = history->bars[day + 1 - history->firstDay].reference;
    }
    for (; from > day; --from)
        next = WalkBack(symbol, from, next, event).reference;
    return WalkBack(symbol, day, next, event, shape);
}

bool Prices::OpensHigher(SymbolNo symbol, int day) const
{
    // Leaves out the pull, which would need the reference price and with it the walk to that day.
    return WalkLogs(symbol, day, 0)[0] > 0;
}

// A continuous contract is, on each day, the one that was near then.
int Prices::ExpiryOn(SymbolNo symbol, int day) const
{
    int expiry = m_universe.symbols[symbol].expiry, months = m_universe.instruments[symbol].nearMonth;
    if (!months)
        return expiry;
    // Months are counted through the years. From 24299, which is December 2024, the second near
    // month is 24300: 24300 / 12 = 2025 and 24300 % 12 + 1 = 1, January 2025.
    int month = NextSettlementMonth(TradingDate(day)) + months - 1;
    return SettlementDate(month / 12, month % 12 + 1);
}

SymbolNo Prices::SourceOn(SymbolNo symbol, int day) const
{
    auto& instrument = m_universe.instruments[symbol];
    // Steps back by as many months as the contract near on that day expired before the present
    // one. This relies on sources of successive months being successive numbers.
    return instrument.nearMonth
        ? instrument.source - MonthsBetween(ExpiryOn(symbol, day), m_universe.symbols[symbol].expiry)
        : instrument.source;
}

// All months of a future stray from their fair price together, as the one that ends next.
SymbolNo Prices::NoiseSourceOn(SymbolNo symbol, int day) const
{
    auto source = SourceOn(symbol, day);
    if (m_universe.instruments[symbol].model != Model::Future)
        return source;
    // Takes off the months by which the contract ends after the next settlement, so all months of
    // a future arrive at one source. The date 100 is the first month of year 0, which gives the
    // same month count as NextSettlementMonth.
    return source - (MonthsBetween(100, ExpiryOn(symbol, day)) - NextSettlementMonth(TradingDate(day)));
}

static int DaysUntil(int expiry, int day)
{
    // Zero on the last day, after it, and for symbols without an expiry.
    return expiry ? std::max(0, TradingDayNumber(expiry) - day) : 0;
}

static double YearsOf(double tradingDays)
{
    // Five trading days make seven calendar days, so 5 gives 7 / 365.
    return tradingDays / 365 * 7 / 5;
}

int Prices::DaysToExpiry(SymbolNo symbol, int day) const
{
    return DaysUntil(ExpiryOn(symbol, day), day);
}

double Prices::YearsToExpiry(SymbolNo symbol, int day) const
{
    return YearsOf(DaysToExpiry(symbol, day));
}

double Prices::VolatilityOf(SymbolNo symbol, int day) const
{
    auto& instrument = m_universe.instruments[symbol];
    // A derived symbol has the volatility of what it is derived from.
    if (instrument.underlying != NoSymbol)
        return VolatilityOf(instrument.underlying, day);
    double market = MarketVolatility[instrument.region] * instrument.marketLoading;
    double sector = SectorVolatility * instrument.sectorLoading;
    // The three parts are drawn independently, so their squares add up.
    double daily = std::sqrt(market * market + sector * sector + double(instrument.noise) * instrument.noise);
    // The factor 16 is roughly the root of the trading days in a year and turns a daily deviation
    // into a yearly one.
    return daily * 16 * (1.1 + 0.12 * SlowNoise(Hash(m_seed, VolatilityStream, instrument.source), day, 12));
}

// The fair price of a contract for a price of its underlying, both in price units.
double Prices::Derive(SymbolNo symbol, int day, double spot, int expiry, double dayLeft) const
{
    auto& info = m_universe.symbols[symbol];
    auto& instrument = m_universe.instruments[symbol];
    int days = DaysUntil(expiry, day);
    // Beyond 0.55 years the distance between contract and spot grows no further.
    double years = std::min(0.55, YearsOf(days));
    double basis = 0.0012 * SlowNoise(Hash(m_seed, Basis, instrument.underlying), day, 6);
    switch (instrument.model) {
    // The basis fades over the last month and both terms are zero at expiry, so a future ends at
    // its spot. A quarter of a year before, one on the market index stands 0.25 * 0.021, about 0.5
    // percent, below it.
    case Model::Future:
        // Index futures stand below the index by the dividends to come.
        return spot
            * (1 + basis * std::min(1., years * 12)
                + years * (instrument.underlying == m_universe.marketIndex ? -0.021 : 0.012));
    case Model::Spread: // `spot` is the near leg
        // Second leg minus first, each with its own expiry; the `expiry` passed in isn't used
        // here.
        return Derive(instrument.secondLeg, day, spot, ExpiryOn(instrument.secondLeg, day), dayLeft)
            - Derive(instrument.underlying, day, spot, ExpiryOn(instrument.underlying, day), dayLeft);
    case Model::Option:
    case Model::Warrant: {
        double spotUnits = spot, strike = info.strike;
        // These rights are worth their distance from the strike plus 2 percent, and at least 1,
        // with no volatility involved.
        if (info.right == 'U' || info.right == 'B')
            return std::max(1., (info.right == 'U' ? spotUnits - strike : strike - spotUnits) * info.ratio * 1.02);
        // Strikes below the spot get a higher volatility than those above: a distance of -0.1
        // gives a factor of 1.044, one of 0.1 gives 0.974.
        double distance = Log(strike / spotUnits);
        double volatility
            = VolatilityOf(instrument.underlying, day) * (1 + 0.9 * distance * distance - 0.35 * distance);
        // Only on the last day does the rest of that day count, as whole days would leave no time
        // value from the opening on.
        OptionTerms terms { spotUnits, strike, days ? years : YearsOf(dayLeft),
            volatility * (instrument.model == Model::Warrant ? 1.15 : 1), InterestRate, info.right == 'C' };
        return OptionPrice(terms) * (instrument.model == Model::Warrant ? info.ratio : 1);
    }
    default:
        return spot;
    }
}

// Contracts run ahead of a falling market, as far as their limits.
int32_t Prices::FollowFall(SymbolNo symbol, int day, int32_t price) const
{
    if (!FallsOn(symbol, day))
        return price;
    // The reference is derived from the day before, which isn't a falling one, so this doesn't
    // come back here.
    int32_t reference = ReferenceOn(symbol, day);
    auto [up, down] = LimitsOf(symbol, day, reference);
    // With a reference of 20000, a fair price of 19000 becomes 18900, and the clamp then holds it
    // at the limits.
    if (m_universe.instruments[symbol].model == Model::Future)
        price = SnapNear(LadderOf(symbol), price + (price - reference) * 0.1);
    return up ? std::clamp(price, down, up) : price;
}

// The expiry is passed in because ReferenceOn asks for yesterday's close of the contract that is
// near today.
int32_t Prices::DerivedClose(SymbolNo symbol, int day, int expiry) const
{
    auto& instrument = m_universe.instruments[symbol];
    auto& ladder = LadderOf(symbol);
    SymbolNo spot = instrument.model == Model::Spread ? m_universe.instruments[instrument.underlying].underlying
                                                      : instrument.underlying;
    int price = FollowFall(symbol, day, SnapNear(ladder, Derive(symbol, day, BarOn(spot, day).LastPrice(), expiry, 0)));
    return ladder.allowsNegative ? price : std::max(price, TickAt(ladder, 0));
}

// An option ends at exactly what its index tells, without a step of its own and be it nothing.
int32_t Prices::SettlementOn(SymbolNo symbol, int day) const
{
    auto& instrument = m_universe.instruments[symbol];
    int expiry = ExpiryOn(symbol, day);
    if (instrument.model != Model::Option || expiry != TradingDate(day))
        return DerivedClose(symbol, day, expiry);
    return int32_t(std::lround(Derive(symbol, day, BarOn(instrument.underlying, day).LastPrice(), expiry, 0)));
}

int32_t Prices::DerivedPrice(SymbolNo symbol, int day, double underlyingPrice, double noise, double dayLeft) const
{
    auto& ladder = LadderOf(symbol);
    // Where negative prices are allowed, the floor is set so low that it has no effect.
    double least = ladder.allowsNegative ? -1e9 : TickAt(ladder, 0);
    double fair = Derive(symbol, day, underlyingPrice, ExpiryOn(symbol, day), dayLeft);
    return FollowFall(symbol, day, SnapNear(ladder, std::max(fair + noise, least)));
}

// A quiet symbol can't touch more prices than it has trades.
static DayShape Thin(const DayShape& shape, int32_t trades)
{
    if (trades >= shape.count)
        return shape;
    DayShape few;
    // Keeps the first and last points and spreads the rest: of 11 points, 3 trades keep 0, 5 and
    // 10. With no trades the shape stays empty.
    for (int i = 0; i < trades; ++i) {
        int j = trades == 1 ? shape.count - 1 : i * (shape.count - 1) / (trades - 1);
        few.Add(shape.minute[j], shape.price[j]);
    }
    return few;
}

DayShape Prices::DerivedShape(SymbolNo symbol, int day, const DayShape& spot, int32_t volume, Session session) const
{
    // NightAndDay calls back with Daytime for the second half, which then takes the path below.
    if (HasNight(symbol, session))
        return NightAndDay(symbol, day, spot, volume);
    auto& instrument = m_universe.instruments[symbol];
    SymbolNo spotSymbol = instrument.model == Model::Spread ? m_universe.instruments[instrument.underlying].underlying
                                                            : instrument.underlying;
    auto hours = HoursOn(symbol, day, session), spotHours = HoursOn(spotSymbol, day);
    // The shared noise source lets all months of a future stray alike, so their spreads don't
    // jump.
    uint64_t seed = Hash(m_seed, DerivedNoise, NoiseSourceOn(symbol, day), day);
    constexpr double SpreadNoise = 0.00007; // of the underlying
    double noiseShare = instrument.model == Model::Spread ? SpreadNoise : instrument.noise;
    DayShape shape;
    for (int i = 0; i < spot.count; ++i) {
        bool isClose = i == spot.count - 1; // at the fair price: tomorrow's reference
        double noise = isClose ? 0 : noiseShare * spot.price[i] * Normal(Hash(seed, i));
        // Points meet by the clock: 27 minutes after a 9:00 opening is minute 42 of a contract
        // that opens at 8:45. The first and last points are moved to the contract's own opening
        // and close.
        int minute = isClose ? hours.minutes : i ? hours.MinuteAt(spotHours.MillisAt(spot.minute[i])) : 0;
        shape.Add(minute, DerivedPrice(symbol, day, spot.price[i], noise, 1 - double(minute) / hours.minutes));
    }
    return Thin(shape, volume);
}

// The night leads from yesterday's close to this morning's opening; the day is that of the contract without a night.
DayShape Prices::NightAndDay(SymbolNo symbol, int day, const DayShape& spot, int32_t volume) const
{
    constexpr int Points = 6;
    auto& instrument = m_universe.instruments[symbol];
    int minutes = HoursOn(symbol, day).minutes - HoursOn(symbol, day, Session::Daytime).minutes;
    uint64_t seed = Hash(m_seed, DerivedNoise, NoiseSourceOn(symbol, day), day);
    // If the underlying doesn't trade that day, the night has nowhere to lead and just swings
    // around the reference.
    double from = ReferenceOn(instrument.underlying, day), way = spot.count ? spot.price[0] - from : 0;
    double swing = MarketVolatility[instrument.region] * 0.35 * from;
    DayShape night;
    for (int i = 0; i < Points; ++i) {
        // The first point is the reference itself and the last lies five sixths of the way, so the
        // day's opening completes the move.
        double price
            = from + way * i / Points + (i ? swing * Normal(Hash(m_seed, Night, instrument.underlying, day, i)) : 0);
        // Tags from 100 on keep the noise of the night apart from that of the day, which uses the
        // same seed.
        night.Add(i * minutes / Points,
            DerivedPrice(symbol, day, price, instrument.noise * price * Normal(Hash(seed, 100 + i)), 1));
    }
    // The night gets what the day session leaves: of 3000 trades, 2000 belong to the day and 1000
    // to the night.
    int32_t dayVolume = VolumeOn(symbol, day, Session::Daytime);
    auto shape = Thin(night, std::max(0, volume - dayVolume));
    auto session = DerivedShape(symbol, day, spot, dayVolume, Session::Daytime);
    // Day points follow behind the minutes of the night. With a full spot shape that makes up to 6
    // + 11 points, for which DayShape needs room.
    for (int i = 0; i < session.count; ++i)
        shape.Add(minutes + session.minute[i], session.price[i]);
    return shape;
}

DayShape Prices::ShapeOn(SymbolNo symbol, int day, Session session) const
{
    DayShape shape;
    auto& instrument = m_universe.instruments[symbol];
    switch (instrument.model) {
    case Model::Walk:
    case Model::Index:
        WalkOn(symbol, day, &shape);
        return shape;
    case Model::Mirror:
        return ShapeOn(instrument.underlying, day);
    case Model::Future:
    case Model::Option:
    case Model::Warrant:
        return DerivedShape(
            symbol, day, ShapeOn(instrument.underlying, day), VolumeOn(symbol, day, 0, session), session);
    case Model::Spread:
        // A spread takes the spot behind its first leg, since Derive prices both legs from that
        // one value.
        return DerivedShape(symbol, day, ShapeOn(m_universe.instruments[instrument.underlying].underlying, day),
            VolumeOn(symbol, day, 0), session);
    default:
        return shape;
    }
}

int32_t Prices::ReferenceOn(SymbolNo symbol, int day) const
{
    auto& instrument = m_universe.instruments[symbol];
    switch (instrument.model) {
    case Model::Walk:
    case Model::Index:
        // Near the first day the kept references answer without working out the day's bar.
        return day >= m_recentDay ? WalkTo(symbol, day) : WalkOn(symbol, day, nullptr).reference;
    case Model::Mirror:
        return ReferenceOn(instrument.underlying, day);
    case Model::Future:
    case Model::Option:
    case Model::Warrant:
    case Model::Spread:
        // Yesterday's close, but for today's expiry: when a continuous contract moves on to the
        // next month, its reference is that month's close and the change of month doesn't show as
        // a price move.
        return DerivedClose(symbol, day - 1, ExpiryOn(symbol, day));
    default:
        return 0;
    }
}

// A bar stands for the day's trades.
static double MoneyOf(const DayBar& bar)
{
    return double(bar.volume) * (double(bar.open) + bar.high + bar.low + bar.close) / 4 / 1000;
}

// Nearly what the trades of these issues will add up to, in units of 10,000.
int32_t Prices::TurnoverOn(const Issues& issues, int day) const
{
    double sum = 0;
    for (SymbolNo issue : issues.symbols)
        sum += MoneyOf(BarOn(issue, day));
    // The cap keeps the sum within 32 bits.
    return int32_t(std::min(2e9, sum * issues.part));
}

// Far back, the largest issues stand for all.
void Prices::AddTurnover(SymbolNo index, int day, History& history) const
{
    // Relies on the issues being sorted with the largest first. The others count with a constant
    // usual amount that rises and falls with the index.
    constexpr size_t Largest = 12;
    auto& issues = m_universe.issues.at(index);
    auto largest = std::span(issues.symbols).first(std::min(Largest, issues.symbols.size()));
    double others = 0;
    for (SymbolNo issue : std::span(issues.symbols).subspan(largest.size()))
        others += UsualMoney(m_universe.instruments[issue]) * UsualActivity;

    // Days before `last` are estimated from histories; those from m_nearDay on are summed over all
    // issues, just as VolumeOn does, so both ways give the same number.
    int last = std::min(m_nearDay, day);
    std::vector<double> money(size_t(std::max(0, last - history.firstDay)));
    for (size_t i = 0; i < money.size(); ++i)
        money[i] = others * history.bars[i].LastPrice() / m_universe.instruments[index].basePrice;
    for (SymbolNo issue : largest) {
        auto past = HistoryBefore(issue, day);
        // An issue listed later than the index counts from its own first day.
        for (int i = std::max(history.firstDay, past->firstDay); i < last; ++i)
            money[size_t(i - history.firstDay)] += MoneyOf(past->bars[size_t(i - past->firstDay)]);
    }
    for (size_t i = 0; i < money.size(); ++i)
        history.bars[i].volume = int32_t(std::min(2e9, money[i] * issues.part));
    for (int i = std::max(m_nearDay, history.firstDay); i < day; ++i)
        history.bars[size_t(i - history.firstDay)].volume = TurnoverOn(issues, i);
}

int32_t Prices::VolumeOn(SymbolNo symbol, int day, Session session) const
{
    auto model = m_universe.instruments[symbol].model;
    if (model == Model::Mirror)
        return VolumeOn(m_universe.instruments[symbol].underlying, day);
    if (auto issues = m_universe.issues.find(symbol); issues != m_universe.issues.end()) {
        // A near day is cheap to sum over the issues; earlier ones are read from the history of
        // the index.
        if (day >= m_nearDay)
            return TurnoverOn(issues->second, day);
        auto history = HistoryBefore(symbol, m_firstDay);
        return day < history->firstDay ? 0 : history->bars[size_t(day - history->firstDay)].volume;
    }
    // The comparison relies on the order of the Model values: the models between Future and
    // Warrant have a volume that needs no bar.
    return model >= Model::Future && model <= Model::Warrant ? VolumeOn(symbol, day, 0, session)
                                                             : BarOn(symbol, day).volume;
}

DayBar Prices::BarOn(SymbolNo symbol, int day, Session session) const
{
    auto& instrument = m_universe.instruments[symbol];
    switch (instrument.model) {
    case Model::Walk:
    case Model::Index:
        return WalkOn(symbol, day, nullptr);
    case Model::Mirror:
        return BarOn(instrument.underlying, day);
    case Model::Future:
    case Model::Option:
    case Model::Warrant:
    case Model::Spread:
        // Open, high, low and close are read off the shape, so a contract's bar agrees with its
        // path.
        return BarOf(ShapeOn(symbol, day, session), ReferenceOn(symbol, day), VolumeOn(symbol, day, 0, session));
    default:
        return {};
    }
}

// Fills the days from the listing up to the one before `day`. Contracts are derived day by day;
// walks run forward and backward from the origin.
void Prices::BuildHistory(SymbolNo symbol, int day, History& history) const
{
    auto& instrument = m_universe.instruments[symbol];
    int first = m_firstDay - instrument.listedDays;
    if (instrument.model == Model::Mirror) {
        history = *HistoryBefore(instrument.underlying, day);
        return;
    }
    history.firstDay = first;
    // Nothing to fill, but firstDay is set, so readers can still compare days with it.
    if (day <= first)
        return;
    history.bars.resize(size_t(day - first));
    if (instrument.model != Model::Walk && instrument.model != Model::Index) {
        auto spot = instrument.model == Model::Spread ? m_universe.instruments[instrument.underlying].underlying
                                                      : instrument.underlying;
        int32_t reference = ReferenceOn(symbol, first);
        for (int i = first; i < day; ++i) {
            int32_t volume = VolumeOn(symbol, i, 0);
            auto& bar = history.bars[i - first]
                = BarOf(DerivedShape(symbol, i, ShapeOn(spot, i), volume, Session::WholeDay), reference, volume);
            // Who trades by night alone leaves no closing price.
            bool isFair = bar.close && !instrument.nearMonth && !HasNight(symbol, Session::WholeDay);
            // The close is at the fair price and thus tomorrow's reference, which saves deriving
            // it again. It doesn't hold for a continuous contract, whose month may change
            // overnight.
            reference = isFair ? bar.close : ReferenceOn(symbol, i + 1);
        }
        return;
    }
    auto& ladder = LadderOf(symbol);
    int32_t reference = instrument.basePrice;
    // Starts at the origin even when the symbol is listed later, because each reference depends on
    // all days before it.
    for (int i = m_originDay; i < day; ++i) {
        auto bar = WalkForward(symbol, i, reference);
        if (i >= first)
            history.bars[i - first] = bar;
        auto event = EventOn(symbol, i + 1, bar.LastPrice());
        reference = bar.LastPrice();
        // The event belongs to the following day, so the last one may fall on `day` itself, which
        // has no bar yet.
        if (event.day) {
            event.previousClose = reference;
            event.reference = reference = ReferenceAfter(ladder, event, reference);
            if (i >= first)
                history.events.push_back(event);
        }
    }
    // Backwards from the origin, whose reference is given.
    std::vector<ExEvent> earlier;
    int32_t next = instrument.basePrice;
    for (int i = m_originDay - 1; i >= first; --i) {
        ExEvent event;
        auto bar = WalkBack(symbol, i, next, event);
        // When `day` is before the origin, the days between are walked for their references but
        // not stored.
        if (i < day)
            history.bars[i - first] = bar;
        if (event.day && event.day <= day)
            earlier.push_back(event);
        next = bar.reference;
    }
    // Collected from late to early, so they are turned round to keep all events ascending.
    history.events.insert(history.events.begin(), earlier.rbegin(), earlier.rend());
    // Comes last, as it scales its estimate by the prices of the finished bars.
    if (m_universe.issues.contains(symbol))
        AddTurnover(symbol, day, history);
}

// The result may reach beyond `day`, since a longer kept history serves as well; callers must go
// by firstDay and not by the end.
std::shared_ptr<const History> Prices::HistoryBefore(SymbolNo symbol, int day) const
{
    {
        std::lock_guard guard(m_historyLock);
        auto found = m_histories.find(symbol);
        if (found != m_histories.end()
            && found->second.history->firstDay + std::ssize(found->second.history->bars) >= day) {
            found->second.used = ++m_uses;
            return found->second.history;
        }
    }
    // Built without the lock, because BuildHistory may ask for histories of other symbols and the
    // mutex can't be taken twice. Two threads may build the same one; both get equal data and the
    // later one is kept.
    auto history = std::make_shared<History>();
    BuildHistory(symbol, day, *history);
    std::lock_guard guard(m_historyLock);
    if (m_histories.size() >= MaxHistories) {
        // Each use has its own number, so at most half stay: after 5000 uses, entries last used at
        // 4500 or before go. Holders of a dropped history keep it through their pointer.
        auto limit = m_uses > MaxHistories / 2 ? m_uses - MaxHistories / 2 : 0;
        std::erase_if(m_histories, [&](auto& entry) { return entry.second.used <= limit; });
    }
    m_histories[symbol] = { history, ++m_uses };
    return history;
}

std::vector<float> Prices::PathOn(SymbolNo symbol, int day, Session session) const
{
    auto& instrument = m_universe.instruments[symbol];
    if (instrument.model == Model::Mirror)
        return PathOn(instrument.underlying, day);
    auto shape = ShapeOn(symbol, day, session);
    auto hours = HoursOn(symbol, day, session);
    // One price for each minute and one for the close. Minutes that nothing overwrites show the
    // reference, as does a whole day without trades.
    std::vector<float> path(size_t(hours.minutes) + 1, float(ReferenceOn(symbol, day)));
    if (!shape.count)
        return path;
    auto prices = std::span(shape.price).first(size_t(shape.count));
    int low = std::ranges::min(prices), high = std::ranges::max(prices);

    // The first entry still holds the reference here, so this has to come before the path is
    // filled.
    auto [up, down] = LimitsOf(symbol, day, int32_t(path[0]));

    bool isDerived = IsDerived(symbol);
    // Contracts wander with the factors of their underlying, other symbols with their own, and a
    // spread with none, as both its legs move alike.
    SymbolNo market = instrument.model == Model::Spread ? NoSymbol : isDerived ? instrument.underlying : symbol;
    double level = isDerived && market != NoSymbol ? ReferenceOn(market, day) : prices[0];
    auto& factors = market == NoSymbol ? instrument : m_universe.instruments[market];
    // How far the price goes when its underlying moves by one.
    constexpr double Noon = 0.5;
    auto derive = [&](double spot) { return Derive(symbol, day, spot, ExpiryOn(symbol, day), Noon); };
    // Measured between 0.2 percent below and above the level: about 1 for a future, a fraction for
    // an option, negative for one that gains when the underlying falls.
    double slope
        = isDerived && market != NoSymbol ? (derive(level * 1.002) - derive(level * 0.998)) / (level * 0.004) : 1;
    // Independent steps grow with the root of their number, so a day's deviation is divided by it:
    // 270 minutes give 0.92 / 16.4, or 0.056 of it.
    double perMinute = 0.92 / std::sqrt(double(hours.minutes)) * level * slope;
    double marketStep = market == NoSymbol ? 0 : perMinute * factors.marketLoading * MarketVolatility[factors.region];
    double sectorStep
        = market == NoSymbol || !factors.sector ? 0 : perMinute * factors.sectorLoading * SectorVolatility;
    // A contract strays by a tenth of its market step; for a spread that is zero, which leaves
    // straight lines between its points.
    double ownStep = isDerived ? 0.1 * std::abs(marketStep) : perMinute * factors.noise;
    uint64_t marketSeed = Hash(m_seed, MinuteMarket, factors.region, day),
             sectorSeed = Hash(m_seed, MinuteSector, factors.sector, day);
    uint64_t ownSeed = Hash(m_seed, MinuteOwn, NoiseSourceOn(symbol, day), day),
             spotSeed = isDerived && market != NoSymbol ? Hash(m_seed, MinuteOwn, factors.source, day) : 0;
    // Repeats the underlying's own minute steps from the same seed, scaled by the slope, so that a
    // contract follows its underlying minute by minute.
    double spotStep = spotSeed ? perMinute * factors.noise : 0;

    for (int knot = 0; knot + 1 < shape.count; ++knot) {
        int from = shape.minute[knot], to = shape.minute[knot + 1], length = to - from;
        // Points that share a minute leave nothing to fill between them.
        if (length <= 0)
            continue;
        // Room for a gap of 1440 minutes and its starting point; two points must not lie further
        // apart.
        std::array<double, 1441> wander;
        double sum = wander[0] = 0;
        for (int i = 1; i <= length; ++i) {
            // Minutes are those of the clock, so that all symbols of a market move together.
            int clock = hours.MillisAt(from + i) / 60000;
            sum += marketStep * Normal(Hash(marketSeed, clock));
            if (sectorStep != 0)
                sum += sectorStep * Normal(Hash(sectorSeed, clock));
            if (ownStep > 0)
                sum += ownStep * Normal(Hash(ownSeed, clock));
            if (spotStep != 0)
                sum += spotStep * Normal(Hash(spotSeed, clock));
            wander[i] = sum;
        }
        double start = shape.price[knot], end = shape.price[knot + 1];
        // At a limit the price stands still and doesn't wander between two equal points.
        bool isAtLimit = up && start == end && (start == up || start == down);
        for (int i = 0; i < length; ++i) {
            double part = double(i) / length;
            // Taking off the sum in proportion makes the way zero at both ends, so the path meets
            // the points: with a sum of 5 over 10 minutes and 3 after 4 of them, it is 3 - 5 * 0.4
            // = 1.
            double line = start + (end - start) * part, way = isAtLimit ? 0 : wander[i] - sum * part;
            // The nearer the day's high or low, the harder to get on; only a knot touches it.
            double room = way > 0 ? high - line : line - low;
            // The way is squeezed to stay under the room: with 10 of each it becomes 10 * 10 / 20
            // = 5.
            double price = line + (room > 0 ? way * room / (room + std::abs(way)) : 0);
            path[from + i] = float(std::clamp(price, double(low), double(high)));
        }
    }
    // The loop above stops before the last point, so that point and the minutes behind it get the
    // last price here.
    for (size_t i = size_t(shape.minute[shape.count - 1]); i < path.size(); ++i)
        path[i] = float(prices.back());
    // The tail is replaced by the path of the day session, so that asking for the whole day or for
    // the day alone gives the same minutes.
    if (HasNight(symbol, session)) {
        auto daytime = PathOn(symbol, day, Session::Daytime);
        std::ranges::copy(daytime, path.end() - std::ssize(daytime));
    }
    return path;
}

}
