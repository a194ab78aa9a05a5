#pragma once

#include "platform/afx.h"
#include "util/Values.h"

// A day's trading sessions laid end to end. Times are seconds of the day; an offset counts the seconds along the axis.
// Only the last session has a tail, which leaves room for the closing trades.
class TimeAxis {
public:
    struct Label {
        enum Rank { Close, Break, Plain }; // who keeps its place when two collide
        int offset = 0;
        CString text;
        Rank rank = Plain;
    };

    TimeAxis() = default;
    TimeAxis(const std::vector<TradeSection>& sessions, int tailMinutes);
    TimeAxis(const CStockAttr& symbol, int tailMinutes);
    bool operator==(const TimeAxis&) const = default;

    static int GetTailMinutes(const CStockAttr& symbol, bool showsBenchmarks);

    void Merge(const TimeAxis& other); // it then runs whenever one of both does
    void MergeOddSessions(const CStockAttr& symbol); // those after the close
    void Cover(int firstTime, int lastTime); // stretches both ends as far as needed

    bool CrossesMidnight() const;
    int GetLength() const;
    int GetOpeningTime() const;
    bool Contains(int time) const;
    // Times past midnight go on counting, so that the day's times ascend.
    int Unwrap(int time) const;
    // A time between two sessions lies on their joint, one before or after all of them on that end.
    int OffsetOf(int time) const;

    int OffsetToX(const CRect& area, int offset) const;
    int TimeToX(const CRect& area, int time) const { return OffsetToX(area, OffsetOf(time)); }

    std::vector<Label> GetSessionLabels() const; // "9", "10", "12/13", "13:30"; "08:45", "08:50" within an hour
    std::vector<Label> GetHourLabels() const; // "9:00", "10:00"

private:
    struct Session {
        int start = 0; // unwrapped
        int end = 0;
        bool operator==(const Session&) const = default;
    };

    int GetEnd(const Session& session) const { return session.end + (&session == &m_sessions.back() ? m_tail : 0); }

    std::vector<Session> m_sessions;
    int m_tail = 0; // seconds
};

// One slot for each tick, the newest ones in view.
struct TickAxis {
    int first = 0; // in the leftmost slot
    int step = 1; // pixels
    bool operator==(const TickAxis&) const = default;

    static int CalcTickStep(int windowWidth) { return windowWidth <= 100 ? 1 : windowWidth <= 200 ? 2 : 4; }

    void KeepNewestAtRight(int count, int width);
    // Stands still until the line reaches the right edge, and then frees a fifth of the width.
    void PageToNewest(int count, int width);

    int SlotToX(const CRect& area, int tick) const { return area.left + 1 + std::max(0, tick - first) * step; }
    int XToSlot(const CRect& area, int x) const
    {
        return first + (std::max<int>(0, x - area.left - 1) + step / 2) / step;
    }
};

CString FormatClock(int time); // "09:05:30"; dashes for what is no time
