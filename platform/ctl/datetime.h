#pragma once

#include "platform/ctl/common.h"

constexpr DWORD DTS_SHORTDATEFORMAT = 0;
constexpr DWORD DTS_UPDOWN = 1;
constexpr DWORD DTS_LONGDATEFORMAT = 4;
constexpr DWORD DTS_RIGHTALIGN = 0x20;

constexpr UINT DTM_GETSYSTEMTIME = 0x1001;
constexpr UINT DTM_SETSYSTEMTIME = 0x1002;
constexpr UINT DTM_SETRANGE = 0x1004;
constexpr UINT MCM_GETCURSEL = 0x1001;
constexpr UINT MCM_SETCURSEL = 0x1002;
constexpr UINT MCM_SETTODAY = 0x100C;
constexpr UINT MCM_SETRANGE = 0x1012;

constexpr UINT DTN_CLOSEUP = -753;
constexpr UINT DTN_DROPDOWN = -754;
constexpr UINT DTN_DATETIMECHANGE = -759;
constexpr UINT MCN_SELECT = -746; // a day was clicked
constexpr UINT MCN_SELCHANGE = -749;

// A day of the calendar, as these controls' messages carry it.
struct CalendarDay {
    int year = 0;
    int month = 0;
    int day = 0;

    auto operator<=>(const CalendarDay&) const = default;

    static CalendarDay Today();
    bool IsValid() const;
    CalendarDay AddDays(int days) const;
    CalendarDay AddMonths(int months) const; // the last day where the month is shorter
    int DayOfWeek() const; // 0: Sunday
};

struct NMDATETIMECHANGE {
    NMHDR nmhdr;
    DWORD dwFlags = 0;
    CalendarDay st;
};

class CMonthCalCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CMonthCalCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    CalendarDay GetCurSel() const;
    BOOL SetCurSel(CalendarDay day);
    void SetRange(CalendarDay first, CalendarDay last); // an invalid day: no limit
    CSize GetMinimumSize() const;
};

// A date field that drops a month calendar. Its window is shown by DTN_DROPDOWN's time, so that handlers can set it up.
class CDateTimeCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CDateTimeCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    CalendarDay GetDate() const;
    BOOL SetDate(CalendarDay day);
    void SetRange(CalendarDay first, CalendarDay last);
};
