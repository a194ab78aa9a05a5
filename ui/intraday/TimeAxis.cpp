/*
 * Maps clock times to positions on a day axis whose sessions lie end to end, and places its
 * labels. The constructors unwrap the sessions, so that those after midnight count on beyond
 * 86400; the merging methods keep them ascending. A time passes through Unwrap, then OffsetOf sums
 * the seconds inside the sessions and OffsetToX scales them to pixels. TickAxis scrolls by the
 * number of ticks instead, without regard to time.
 */
#include "ui/intraday/TimeAxis.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockAttr.h"

#include <algorithm>

namespace {

constexpr int Minute = 60, Hour = 3600, Day = 86400;

std::vector<TradeSection> SessionsOf(const CStockAttr& symbol)
{
    std::vector<TradeSection> sessions;
    GetTradeSections(&symbol, sessions);
    return sessions;
}

int SecondsOf(int hhmm)
{
    return hhmm / 100 * Hour + hhmm % 100 * Minute;
}

int HourOf(int time)
{
    // Midnight reads as 24, the end of an evening session; an unwrapped 25:00 reads as 1.
    return time % Day == 0 ? 24 : time % Day / Hour;
}

CString FormatShortTime(int time)
{
    return time % Hour == 0 ? FormatText("%d", HourOf(time))
                            : FormatText("%d:%02d", HourOf(time), time % Hour / Minute);
}

}

TimeAxis::TimeAxis(const std::vector<TradeSection>& sessions, int tailMinutes)
    : m_tail(tailMinutes * Minute)
{
    std::vector<TradeSection> unwrapped;
    ConvertTradeSections(nullptr, sessions, unwrapped, false);
    for (auto [start, end] : unwrapped) {
        // Sections that touch become one session: 15:00 to 24:00 and 24:00 to 29:00 leave 15:00 to
        // 29:00, with no break at midnight.
        if (!m_sessions.empty() && m_sessions.back().end == start)
            m_sessions.back().end = end;
        else if (end > start)
            m_sessions.push_back({ start, end });
    }
}

TimeAxis::TimeAxis(const CStockAttr& symbol, int tailMinutes)
    : TimeAxis(SessionsOf(symbol), tailMinutes)
{
}

int TimeAxis::GetTailMinutes(const CStockAttr& symbol, bool showsBenchmarks)
{
    using namespace market;
    int type = symbol.GetSymbolType();
    return showsBenchmarks || IsExchangeIndex(type) || IsTypeAmong(type, TypeEmergingIndex, TypeGeneralIndex) ? 10 : 7;
}

void TimeAxis::Merge(const TimeAxis& other)
{
    // The day of a night contract begins on the evening before.
    auto& longer = CrossesMidnight() ? *this : other;
    std::vector<Session> all;
    for (auto* axis : { static_cast<const TimeAxis*>(this), &other }) {
        for (auto session : axis->m_sessions) {
            // A session moves as a whole, by nothing or by one day. On a night axis that opens at
            // 15:00, 09:00 to 13:30 becomes 33:00 to 37:30. Unwrap still needs the old sessions
            // here, so they are cleared only after this loop.
            int shift = axis->CrossesMidnight() ? 0 : longer.Unwrap(session.start) - session.start;
            all.push_back({ session.start + shift, session.end + shift });
        }
    }
    std::ranges::sort(all, {}, &Session::start);
    m_sessions.clear();
    for (auto session : all) {
        if (!m_sessions.empty() && session.start <= m_sessions.back().end)
            m_sessions.back().end = std::max(m_sessions.back().end, session.end);
        else
            m_sessions.push_back(session);
    }
}

void TimeAxis::MergeOddSessions(const CStockAttr& symbol)
{
    constexpr int MostSessions = 4;
    for (int i = 0; i < MostSessions; ++i) {
        // Both times are packed into one number: 14001430 gives 14:00 to 14:30.
        int times = symbol.GetOddTradeTime(i);
        Session odd { SecondsOf(times / 10000), SecondsOf(times % 10000) };
        if (times > 0 && odd.end > odd.start && (m_sessions.empty() || odd.start > m_sessions.back().end))
            m_sessions.push_back(odd);
    }
}

void TimeAxis::Cover(int firstTime, int lastTime)
{
    if (m_sessions.empty())
        return;
    int first = Unwrap(firstTime), last = Unwrap(lastTime);
    m_sessions.front().start = std::min(m_sessions.front().start, first / Minute * Minute);
    // With a close at 13:30 and a tail of 7 minutes, a last time of 13:36 changes nothing, while
    // 13:40:20 moves the close to 13:40, and the tail follows it.
    if (last > m_sessions.back().end + m_tail)
        m_sessions.back().end = last / Minute * Minute;
}

bool TimeAxis::CrossesMidnight() const
{
    return !m_sessions.empty() && m_sessions.back().end + m_tail > Day;
}

int TimeAxis::GetLength() const
{
    int length = 0;
    for (auto& session : m_sessions)
        length += GetEnd(session) - session.start;
    return length;
}

int TimeAxis::GetOpeningTime() const
{
    return m_sessions.empty() ? 0 : m_sessions.front().start;
}

bool TimeAxis::Contains(int time) const
{
    time = Unwrap(time);
    return std::ranges::any_of(m_sessions, [&](auto& each) { return time >= each.start && time <= GetEnd(each); });
}

// The pause between the close and the next opening belongs half to each.
int TimeAxis::Unwrap(int time) const
{
    if (!CrossesMidnight())
        return time;
    // For sessions from 15:00 to 37:45 with a tail of 7 minutes this is halfway between 13:52 and
    // 15:00, at 14:26. So 14:00 belongs to the old day and becomes 38:00, while 14:50 belongs to
    // the new one.
    int dayEnd = (m_sessions.back().end + m_tail - Day + m_sessions.front().start) / 2;
    return time < std::min(dayEnd, m_sessions.front().start) ? time + Day : time;
}

int TimeAxis::OffsetOf(int time) const
{
    time = Unwrap(time);
    int offset = 0;
    // A session before the time adds its full length and a later one nothing, so 12:05 in a break
    // from 12:00 keeps the offset of 12:00.
    for (auto& session : m_sessions)
        offset += std::clamp(time, session.start, GetEnd(session)) - session.start;
    return offset;
}

int TimeAxis::OffsetToX(const CRect& area, int offset) const
{
    int length = GetLength();
    if (length == 0)
        return area.left;
    return area.left + static_cast<int>(std::int64_t { area.Width() - 1 } * std::clamp(offset, 0, length) / length);
}

std::vector<TimeAxis::Label> TimeAxis::GetSessionLabels() const
{
    bool isShort = GetLength() <= Hour;
    int step = isShort ? 5 * Minute : Hour;
    auto format = [isShort](int time) { return isShort ? FormatClock(time).Left(5) : FormatShortTime(time); };
    std::vector<Label> labels;
    int offset = 0;
    for (auto& [start, end] : m_sessions) {
        // A later opening shares its offset with the close before it and takes over that label: 12
        // and 13 become 12/13.
        if (labels.empty())
            labels.push_back({ 0, format(start) });
        else
            labels.back() = { offset, labels.back().text + "/" + format(start), Label::Break };
        // Starts strictly after the opening, which already has its label: 9:00 and 9:30 both go on
        // at 10:00.
        for (int time = (start / step + 1) * step; time < end; time += step)
            labels.push_back({ offset + time - start, format(time) });
        offset += end - start;
        labels.push_back({ offset, format(end), Label::Close });
    }
    return labels;
}

std::vector<TimeAxis::Label> TimeAxis::GetHourLabels() const
{
    std::vector<Label> labels;
    int offset = 0;
    for (auto& session : m_sessions) {
        for (int hour = (session.start + Hour - 1) / Hour * Hour; hour <= GetEnd(session); hour += Hour)
            labels.push_back({ offset + hour - session.start, FormatText("%d:00", HourOf(hour)) });
        offset += session.end - session.start;
    }
    return labels;
}

void TickAxis::KeepNewestAtRight(int count, int width)
{
    first = std::max(0, count - std::max(1, (width - 3) / step));
}

void TickAxis::PageToNewest(int count, int width)
{
    // Four fifths of the width, less a pixel: 101 pixels at step 1 give a page of 79 ticks.
    int page = std::max(1, ((width * 80 - 80) / 100 - 1) / step);
    if (count - first >= (width - 1) / step || count - first < page)
        first = std::max(0, count - page);
}

CString FormatClock(int time)
{
    if (!IsValidTimeSeconds(time))
        return "--:--:--";
    return FormatText("%02d:%02d:%02d", time / Hour, time % Hour / Minute, time % Minute);
}
