/*
 * Implements a month calendar and a date field, together with the date arithmetic that both rest
 * on. The CWnd wrappers only send messages; the behaviour classes behind the two window classes
 * hold the day, the range and the painting. The field opens a month calendar as a popup that never
 * takes the focus: keys go from the field to the popup's OnKey, and chosen days come back through
 * Choose and Take. Notifications can run code that destroys the window, so the code checks IsAlive
 * before it goes on using the control. Days travel in the messages as pointers to CalendarDay.
 */
#include "platform/ctl/datetime.h"

#include "platform/backend/display.h"
#include "platform/base/clock.h"
#include "platform/ctl/behaviour.h"
#include "platform/gdi/readable.h"
#include "platform/text/time.h"
#include "platform/win/adapt.h"

#include <chrono>

IMPLEMENT_DYNCREATE(CMonthCalCtrl, CWnd)
IMPLEMENT_DYNCREATE(CDateTimeCtrl, CWnd)

using namespace std::chrono;

CalendarDay CalendarDay::Today()
{
    auto now = CTime::GetCurrentTime();
    return { now.GetYear(), now.GetMonth(), now.GetDay() };
}

namespace {

// Does no checking: the result may be a day that doesn't exist, which callers detect with ok().
year_month_day ToChrono(const CalendarDay& day)
{
    return std::chrono::year(day.year) / std::chrono::month(static_cast<unsigned>(day.month))
        / std::chrono::day(static_cast<unsigned>(day.day));
}

CalendarDay FromChrono(const year_month_day& day)
{
    return { static_cast<int>(day.year()), static_cast<int>(static_cast<unsigned>(day.month())),
        static_cast<int>(static_cast<unsigned>(day.day())) };
}

}

bool CalendarDay::IsValid() const
{
    // The signs are tested before the conversion because ToChrono casts month and day to unsigned.
    // ok() then refuses days that the month lacks: 29 February passes for 2024 but not for 2023.
    return year >= 1900 && year <= 9999 && month > 0 && day > 0 && ToChrono(*this).ok();
}

CalendarDay CalendarDay::AddDays(int days) const
{
    // Going through a count of days carries over month and year ends: 2024-02-28 plus 2 gives
    // 2024-03-01. The starting day must be valid, but the result may fall outside the years that
    // IsValid accepts.
    return FromChrono(sys_days(ToChrono(*this)) + std::chrono::days(days));
}

CalendarDay CalendarDay::AddMonths(int months) const
{
    // Moves year and month but keeps the day number, then falls back to the last day of the month
    // if that number doesn't exist there: 2024-01-31 plus 1 gives 2024-02-29. Going back one month
    // from there gives 2024-01-29, so the step can't always be undone.
    auto moved = ToChrono(*this) + std::chrono::months(months);
    return FromChrono(moved.ok() ? moved : year_month_day(moved.year() / moved.month() / last));
}

// Counts from 0 for Sunday to 6 for Saturday, the order of the calendar's columns.
int CalendarDay::DayOfWeek() const
{
    return static_cast<int>(weekday(sys_days(ToChrono(*this))).c_encoding());
}

BOOL CMonthCalCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("SysMonthCal32", "", style, rect, parent, id);
}

CalendarDay CMonthCalCtrl::GetCurSel() const
{
    CalendarDay day;
    ::SendMessage(m_hWnd, MCM_GETCURSEL, 0, reinterpret_cast<LPARAM>(&day));
    return day;
}

BOOL CMonthCalCtrl::SetCurSel(CalendarDay day)
{
    return static_cast<BOOL>(SendMessage(MCM_SETCURSEL, 0, reinterpret_cast<LPARAM>(&day)));
}

void CMonthCalCtrl::SetRange(CalendarDay first, CalendarDay last)
{
    // The message carries only the address of the first element; the receiver reads exactly two
    // days from it, first and then last.
    CalendarDay range[] = { first, last };
    SendMessage(MCM_SETRANGE, 0, reinterpret_cast<LPARAM>(range));
}

BOOL CDateTimeCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("SysDateTimePick32", "", style, rect, parent, id);
}

CalendarDay CDateTimeCtrl::GetDate() const
{
    CalendarDay day;
    ::SendMessage(m_hWnd, DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&day));
    return day;
}

BOOL CDateTimeCtrl::SetDate(CalendarDay day)
{
    return static_cast<BOOL>(SendMessage(DTM_SETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&day)));
}

void CDateTimeCtrl::SetRange(CalendarDay first, CalendarDay last)
{
    CalendarDay range[] = { first, last };
    SendMessage(DTM_SETRANGE, 0, reinterpret_cast<LPARAM>(range));
}

namespace {

constexpr int CellWidth = 27;
constexpr int CellHeight = 19;
constexpr int TitleHeight = 25;
constexpr int NamesHeight = 19;
constexpr int FootHeight = 22;
constexpr int Edge = 5;
// Works out to 199 by 180: 7 * 27 + 2 * 5 across, and 25 + 19 + 6 * 19 + 22 down. This is the
// client area, without a window border.
constexpr CSize CalendarSize { 7 * CellWidth + 2 * Edge, TitleHeight + NamesHeight + 6 * CellHeight + FootHeight };

// An end that isn't a valid day leaves that side open, so a range with two invalid ends admits
// every day.
struct DayRange {
    CalendarDay first;
    CalendarDay last;

    bool Contains(const CalendarDay& day) const
    {
        return (!first.IsValid() || day >= first) && (!last.IsValid() || day <= last);
    }
    CalendarDay Clamp(const CalendarDay& day) const
    {
        return first.IsValid() && day < first ? first : last.IsValid() && day > last ? last : day;
    }
};

class MonthBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    // With isFinal false the day is only being browsed, as with the arrow keys; true means a click
    // that settles the choice and closes a popup.
    void Choose(CalendarDay day, bool isFinal);
    bool OnKey(int key);
    void SetPicker(HWND picker) { m_picker = picker; }
    void SetRange(const DayRange& range) { m_range = range; }
    void Show(CalendarDay day)
    {
        m_selected = day;
        m_month = { day.year, day.month, 1 };
        Redraw();
    }

private:
    void Paint(CDC& dc, const CRect& clip) override;
    void OnPress(CPoint point);
    CRect GetArrow(bool isNext) const;
    // Gives the Sunday that fills the first cell. A month that itself begins on a Sunday is moved
    // down a whole week, so that days of the month before are visible in any case: for September
    // 2024 the grid starts at 25 August. At most 7 leading days plus 31 still fit into the 42
    // cells.
    CalendarDay FirstShown() const { return m_month.AddDays(-(m_month.DayOfWeek() ? m_month.DayOfWeek() : 7)); }
    // Cells run row by row: index 10 is column 3 of row 1, with its corner at x = 5 + 3 * 27 = 86
    // and y = 25 + 19 + 19 = 63.
    CRect GetCell(int index) const
    {
        return { CPoint(Edge + index % 7 * CellWidth, TitleHeight + NamesHeight + index / 7 * CellHeight),
            CSize(CellWidth, CellHeight) };
    }

    // The date field that opened this calendar, or null when it stands alone as a control. It
    // decides who hears of a choice and whether a click takes the focus.
    HWND m_picker = nullptr;
    DayRange m_range;
    CalendarDay m_selected = CalendarDay::Today();
    // Always the first of the displayed month, which may differ from the selected one after
    // paging. Initialised from m_selected, so it has to be declared after it.
    CalendarDay m_month { m_selected.year, m_selected.month, 1 };
};

class DateBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Take(CalendarDay day, bool isFinal);
    void Close();

private:
    enum Part { Year, Month, Day };

    void Paint(CDC& dc, const CRect& clip) override;
    void Open();
    void Change(int by);
    void Type(int digit);
    void GoOn();
    void SetDay(CalendarDay day, bool tells);
    CRect GetButton() const
    {
        auto rect = ClientRect();
        rect.left = rect.right - 18;
        return rect;
    }
    CRect GetPart(CDC& dc, int part) const;

    CalendarDay m_day = CalendarDay::Today();
    DayRange m_range;
    HWND m_calendar = nullptr;
    int m_part = Day;
    // Digits entered so far; emptied whenever another part is chosen, so that they can't run on
    // into it.
    CString m_typed; // of that part
};

// Registers both window classes during static initialisation, through the initialiser of a
// constant that serves no other purpose. Only the month asks for double-click messages.
const bool areDateTimeRegistered = [] {
    RegisterControlClass({ { .style = CS_DBLCLKS, .lpszClassName = "SysMonthCal32" }, MakeBehaviour<MonthBehaviour>,
        MakeControlObject<CMonthCalCtrl> });
    RegisterControlClass(
        { { .lpszClassName = "SysDateTimePick32" }, MakeBehaviour<DateBehaviour>, MakeControlObject<CDateTimeCtrl> });
    return true;
}();

// ---- The month --------------------------------------------------------------------------------------------------

LRESULT MonthBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    // Meaningful only for the MCM_ messages; for the others lParam holds something else and this
    // pointer must not be read.
    auto* day = reinterpret_cast<CalendarDay*>(lParam);
    switch (message) {
    case WM_MOUSEACTIVATE:
        // Refusing activation leaves the focus in the date field, which would otherwise get
        // WM_KILLFOCUS and close the popup under the click.
        if (m_picker)
            return MA_NOACTIVATE;
        break;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case WM_LBUTTONDOWN:
    // The second of two quick clicks arrives as this message, so it is handled as a press;
    // otherwise fast clicking on an arrow would skip every other month.
    case WM_LBUTTONDBLCLK:
        OnPress(CPoint(lParam));
        return 0;
    case WM_CAPTURECHANGED:
        // The popup relies on the capture to see clicks elsewhere, so once that is lost it has to
        // close.
        if (auto* picker = GetBehaviour<DateBehaviour>(m_picker))
            picker->Close();
        return 0;
    case WM_KEYDOWN:
        if (OnKey(static_cast<int>(wParam)))
            return 0;
        break;
    case WM_MOUSEWHEEL:
        // Turning the wheel forward shows an earlier month. Only the view moves; the selected day
        // stays.
        m_month = m_month.AddMonths(static_cast<short>(HIWORD(wParam)) > 0 ? -1 : 1);
        Redraw();
        return 0;
    case MCM_GETCURSEL:
        *day = m_selected;
        return TRUE;
    case MCM_SETCURSEL:
        if (!day->IsValid())
            return FALSE;
        Show(*day);
        return TRUE;
    case MCM_SETRANGE:
        m_range = { day[0], day[1] };
        Redraw();
        return TRUE;
    }
    return StandardControl::Handle(message, wParam, lParam);
}

void MonthBehaviour::Choose(CalendarDay day, bool isFinal)
{
    // A refused day leaves the selection and the shown month untouched and notifies nobody, so
    // keys simply stop at the end of the range.
    if (!day.IsValid() || !m_range.Contains(day))
        return;
    Show(day);
    // A popup reports to its field and not to a parent. A final choice makes Take destroy this
    // window, so nothing here may be used after the call.
    if (auto* picker = GetBehaviour<DateBehaviour>(m_picker))
        return picker->Take(day, isFinal);
    NMDATETIMECHANGE change { .st = day };
    NotifyParent(m_window, change.nmhdr, MCN_SELCHANGE);
    // The parent may have destroyed the calendar while handling the first notification.
    if (isFinal && IsAlive())
        NotifyParent(m_window, change.nmhdr, MCN_SELECT);
}

// Tells whether the key belongs to the calendar, not whether the day moved: a step that Choose
// refuses still returns true. The date field calls this too, as its popup has no focus of its own.
bool MonthBehaviour::OnKey(int key)
{
    switch (key) {
    case VK_LEFT:
        return Choose(m_selected.AddDays(-1), false), true;
    case VK_RIGHT:
        return Choose(m_selected.AddDays(1), false), true;
    case VK_UP:
        return Choose(m_selected.AddDays(-7), false), true;
    case VK_DOWN:
        return Choose(m_selected.AddDays(7), false), true;
    case VK_PRIOR:
        return Choose(m_selected.AddMonths(-1), false), true;
    case VK_NEXT:
        return Choose(m_selected.AddMonths(1), false), true;
    default:
        return false;
    }
}

CRect MonthBehaviour::GetArrow(bool isNext) const
{
    int left = isNext ? ClientRect().right - Edge - 20 : Edge;
    return { left, 3, left + 20, TitleHeight - 3 };
}

void MonthBehaviour::OnPress(CPoint point)
{
    // Presses outside arrive here because the popup holds the capture. A press on the field's own
    // button is used up this way too, so it closes the calendar without opening it again at once.
    if (!ClientRect().PtInRect(point)) {
        if (auto* picker = GetBehaviour<DateBehaviour>(m_picker))
            picker->Close();
        return;
    }
    if (!m_picker)
        ::SetFocus(m_window);
    for (bool isNext : { false, true }) {
        if (GetArrow(isNext).PtInRect(point)) {
            m_month = m_month.AddMonths(isNext ? 1 : -1);
            return Redraw();
        }
    }
    // The whole foot strip acts as a button for today, which Choose still refuses if it lies
    // outside the range.
    if (point.y >= ClientRect().bottom - FootHeight)
        return Choose(CalendarDay::Today(), true);
    for (int i = 0; i < 42; ++i) {
        // The index of the cell is also its distance in days from the first shown day. A click on
        // a pale day of a neighbouring month selects it and turns to that month.
        if (GetCell(i).PtInRect(point))
            return Choose(FirstShown().AddDays(i), true);
    }
}

void MonthBehaviour::Paint(CDC& dc, const CRect&)
{
    constexpr const char* names[] = { "日", "一", "二", "三", "四", "五", "六" };
    constexpr UINT centred = DT_SINGLELINE | DT_CENTER | DT_VCENTER;
    auto client = ClientRect();
    dc.FillSolidRect(client, theme::Adapt(theme::Field));
    CRect title(client.left, client.top, client.right, TitleHeight);
    theme::DrawHeaderItem(dc, { title.left, title.top, title.right + 1, title.bottom }, {});
    theme::DrawArrow(dc, GetArrow(false), theme::Arrow::Left, theme::Adapt(theme::Accent));
    theme::DrawArrow(dc, GetArrow(true), theme::Arrow::Right, theme::Adapt(theme::Accent));
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(theme::Adapt(theme::Text));
    CString text;
    text.Format("%d年%d月", m_month.year, m_month.month);
    dc.DrawText(text, &title, centred);

    for (int i = 0; i < 7; ++i) {
        CRect name(CPoint(Edge + i * CellWidth, TitleHeight), CSize(CellWidth, NamesHeight));
        // Index 0 and 6 are Sunday and Saturday, which get the reddish colour.
        dc.SetTextColor(
            MakeReadable(i == 0 || i == 6 ? RGB(190, 70, 60) : RGB(28, 72, 138), theme::Adapt(theme::Field)));
        dc.DrawText(names[i], &name, centred);
    }
    dc.FillSolidRect(Edge, TitleHeight + NamesHeight - 1, 7 * CellWidth, 1, theme::Adapt(theme::LightBorder));

    auto today = CalendarDay::Today();
    for (int i = 0; i < 42; ++i) {
        auto day = FirstShown().AddDays(i);
        auto cell = GetCell(i);
        bool isSelected = day == m_selected;
        if (isSelected)
            theme::FillRoundRect(dc, { cell.left + 1, cell.top + 1, cell.right - 1, cell.bottom }, 2, theme::Selection,
                theme::Selection, theme::Selection);
        else if (day == today)
            dc.Draw3dRect(CRect(cell.left + 1, cell.top + 1, cell.right - 1, cell.bottom),
                theme::Adapt(theme::HotBorder), theme::Adapt(theme::HotBorder));
        // Days of other months and days out of range look alike, though the former can still be
        // clicked if the range allows them.
        bool isPale = day.month != m_month.month || !m_range.Contains(day);
        dc.SetTextColor(isSelected ? theme::SelectionText
                : isPale           ? theme::Adapt(theme::DisabledText)
                                   : theme::Adapt(theme::Text));
        text.Format("%d", day.day);
        dc.DrawText(text, &cell, centred);
    }
    CRect foot(client.left, client.bottom - FootHeight, client.right, client.bottom);
    dc.FillSolidRect(Edge, foot.top, 7 * CellWidth, 1, theme::Adapt(theme::LightBorder));
    dc.SetTextColor(theme::Adapt(theme::Accent));
    text.Format("今天: %d/%02d/%02d", today.year, today.month, today.day);
    dc.DrawText(text, &foot, centred);
}

// ---- The field --------------------------------------------------------------------------------------------------

LRESULT DateBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_NCCALCSIZE:
        return 0; // draws its own border
    case WM_DESTROY:
        // The member is cleared before the popup is destroyed, so a Close that the destruction
        // sets off finds nothing left to do.
        if (::IsWindow(m_calendar))
            ::DestroyWindow(std::exchange(m_calendar, nullptr));
        break;
    case WM_GETDLGCODE: {
        // The dialog manager passes the message in question here, or null for a general query.
        // While the calendar is open, Return and Escape are claimed so that they close it instead
        // of pressing the dialog's default or cancel button.
        auto* key = reinterpret_cast<const MSG*>(lParam);
        bool closes
            = m_calendar && key && key->message == WM_KEYDOWN && (key->wParam == VK_RETURN || key->wParam == VK_ESCAPE);
        return DLGC_WANTARROWS | DLGC_WANTCHARS | (closes ? DLGC_WANTMESSAGE : 0);
    }
    case WM_KILLFOCUS:
    case WM_CANCELMODE:
        m_typed.Empty();
        Close();
        break;
    case WM_LBUTTONDOWN: {
        ::SetFocus(m_window);
        // Moving the focus runs other windows' handlers, which may have destroyed this one.
        if (!IsAlive())
            return 0;
        CPoint point(lParam);
        if (GetButton().PtInRect(point)) {
            m_calendar ? Close() : Open();
            return 0;
        }
        // Used only for measuring, with the control's font selected so that GetPart returns the
        // right text widths.
        CClientDC dc(nullptr);
        CContextObjHandler font(&dc, Font());
        for (int part = Year; part <= Day; ++part) {
            // The last part that starts at or before the point wins, with 3 pixels of tolerance,
            // so a click on a slash or right of the day still picks a part.
            if (point.x >= GetPart(dc, part).left - 3)
                m_part = part;
        }
        m_typed.Empty();
        Redraw();
        return 0;
    }
    case WM_SYSKEYDOWN:
        if (wParam == VK_DOWN) {
            Open();
            return 0;
        }
        break;
    case WM_KEYDOWN:
        // With the calendar open every key stops here, even one that OnKey doesn't know. Escape
        // keeps the day just as Return does, since each arrow key has already passed its day to
        // Take.
        if (auto* calendar = GetBehaviour<MonthBehaviour>(m_calendar)) {
            if (wParam == VK_RETURN || wParam == VK_ESCAPE || wParam == VK_F4)
                Close();
            else
                calendar->OnKey(static_cast<int>(wParam));
            return 0;
        }
        if (wParam == VK_F4)
            Open();
        else if (wParam == VK_LEFT || wParam == VK_RIGHT) {
            m_part = std::clamp(m_part + (wParam == VK_LEFT ? -1 : 1), static_cast<int>(Year), static_cast<int>(Day));
            m_typed.Empty();
            Redraw();
        } else if (wParam == VK_UP || wParam == VK_DOWN)
            Change(wParam == VK_UP ? 1 : -1);
        else
            break;
        return 0;
    case WM_CHAR:
        // Digits fill the current part. Another printable character ends it early, but only once
        // something has been typed, so a stray slash doesn't skip a part.
        if (wParam >= '0' && wParam <= '9')
            Type(static_cast<int>(wParam - '0'));
        else if (wParam > ' ' && !m_typed.IsEmpty()) // a separator
            GoOn();
        return 0;
    case WM_MOUSEWHEEL:
        // Without the focus the wheel message goes on to the base class, so that scrolling past
        // doesn't change the date.
        if (::GetFocus() != m_window)
            break;
        Change(static_cast<short>(HIWORD(wParam)) > 0 ? 1 : -1);
        return 0;
    case DTM_GETSYSTEMTIME:
        *reinterpret_cast<CalendarDay*>(lParam) = m_day;
        return 0;
    case DTM_SETSYSTEMTIME:
        if (!reinterpret_cast<const CalendarDay*>(lParam)->IsValid())
            return FALSE;
        SetDay(*reinterpret_cast<const CalendarDay*>(lParam), false);
        return TRUE;
    case DTM_SETRANGE: {
        auto* days = reinterpret_cast<const CalendarDay*>(lParam);
        m_range = { days[0], days[1] };
        // Setting the current day again pulls it into the new range. As with DTM_SETSYSTEMTIME the
        // parent isn't told, because the change came from the program.
        SetDay(m_day, false);
        return TRUE;
    }
    }
    return StandardControl::Handle(message, wParam, lParam);
}

void DateBehaviour::SetDay(CalendarDay day, bool tells)
{
    // The limit is applied before the comparison, so stepping further at the end of the range
    // counts as no change and sends nothing.
    day = m_range.Clamp(day);
    if (day == m_day)
        return;
    m_day = day;
    Redraw();
    if (!tells)
        return;
    NMDATETIMECHANGE change { .st = day };
    NotifyParent(m_window, change.nmhdr, DTN_DATETIMECHANGE);
}

void DateBehaviour::Take(CalendarDay day, bool isFinal)
{
    // Closing comes first, so the parent receives DTN_CLOSEUP before DTN_DATETIMECHANGE, and its
    // handler for the former may already have destroyed the field.
    if (isFinal)
        Close();
    if (IsAlive())
        SetDay(day, true);
}

void DateBehaviour::Change(int by)
{
    m_typed.Empty();
    // A year is stepped as 12 months, so that AddMonths deals with leap days: 2024-02-29 plus one
    // year becomes 2025-02-28.
    SetDay(m_part == Day ? m_day.AddDays(by) : m_day.AddMonths(m_part == Month ? by : 12 * by), true);
}

void DateBehaviour::Type(int digit)
{
    m_typed += static_cast<char>('0' + digit);
    int value = std::atoi(m_typed);
    CalendarDay next = m_day;
    bool isWhole;
    if (m_part == Year) {
        isWhole = value >= 1000;
        next.year = value;
    } else {
        // A part is whole when no further digit could fit. For the month 2 is already whole, while
        // 1 may become 10 to 12; for the day 4 is whole, while 3 may become 30 or 31. Two digits
        // always finish it.
        isWhole = m_typed.GetLength() == 2 || value > (m_part == Month ? 1 : 3);
        (m_part == Month ? next.month : next.day) = value;
    }
    // A new month or year may be too short for the present day; it then takes the last day, found
    // as the first of the next month less one. Typing month 2 on 2024-01-31 gives 2024-02-29.
    if (m_part != Day && next.month >= 1 && next.month <= 12 && !next.IsValid() && isWhole)
        next = CalendarDay { next.year, next.month, 1 }.AddMonths(1).AddDays(-1);
    // Month and day take effect with each digit that makes a valid date: typing 12 sets January
    // first, then December. A year waits for its fourth digit. An impossible value such as month
    // 13 is dropped, yet still moves on to the next part.
    if (next.IsValid() && (m_part != Year || isWhole))
        SetDay(next, true);
    if (isWhole && IsAlive())
        GoOn();
}

void DateBehaviour::GoOn()
{
    m_typed.Empty();
    // The day is the last part and stays chosen, so further digits there start a new number.
    m_part = std::min(m_part + 1, static_cast<int>(Day));
    Redraw();
}

void DateBehaviour::Open()
{
    if (m_calendar || !IsEnabled())
        return;
    CRect box;
    ::GetWindowRect(m_window, &box);
    // The extra 2 pixels make room for a one-pixel border on both sides, giving 201 by 182. With
    // DTS_RIGHTALIGN the right edges of popup and field coincide.
    CRect drop(CPoint(Style() & DTS_RIGHTALIGN ? box.right - CalendarSize.cx - 2 : box.left, box.bottom),
        CSize(CalendarSize.cx + 2, CalendarSize.cy + 2));
    for (auto& monitor : GetDisplay().GetMonitors()) {
        // Flips the popup above the field if it would reach below the work area of the monitor
        // holding the field's centre. With the field from 1000 to 1022 and a work area ending at
        // 1040, 1022 + 182 is too low, so the top becomes 818.
        if (monitor.bounds.PtInRect(box.CenterPoint()) && drop.bottom > monitor.workArea.bottom)
            drop.MoveToXY(drop.left, box.top - drop.Height());
    }
    CWnd calendar;
    calendar.CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, "SysMonthCal32", "", WS_POPUP | WS_BORDER,
        drop.left, drop.top, drop.Width(), drop.Height(), m_window, nullptr);
    // Detaching keeps the window alive when the local CWnd goes out of scope; from here on
    // m_calendar owns it.
    m_calendar = calendar.Detach();
    auto* month = GetBehaviour<MonthBehaviour>(m_calendar);
    if (!month)
        return;
    month->SetPicker(m_window);
    month->SetRange(m_range);
    month->Show(m_day);
    NMHDR header;
    NotifyParent(m_window, header, DTN_DROPDOWN);
    // The parent's handler for the drop-down notification may have destroyed the field or closed
    // the calendar again.
    if (!IsAlive() || !m_calendar)
        return;
    auto* window = CWnd::FromHandle(m_calendar);
    // Shown without activation, as losing the focus would make the field close it straight away.
    window->ShowWindow(SW_SHOWNOACTIVATE);
    // Sends every mouse press to the popup, which is how OnPress notices a click outside and
    // closes it.
    window->SetCapture();
    Redraw();
}

void DateBehaviour::Close()
{
    // Clearing the member first stops recursion: destroying the popup can release the capture,
    // whose message calls Close again, and that call then finds no window.
    auto calendar = std::exchange(m_calendar, nullptr);
    if (!::IsWindow(calendar))
        return;
    ::DestroyWindow(calendar);
    if (!IsAlive())
        return;
    Redraw();
    NMHDR header;
    NotifyParent(m_window, header, DTN_CLOSEUP);
}

// Measures fixed probe strings instead of the real values, so parts don't shift as digits change.
// If a digit is 7 wide and the slash 4, the year spans 5 to 33 and the month starts at 5 + 28 + 4
// + 2 = 39.
CRect DateBehaviour::GetPart(CDC& dc, int part) const
{
    static constexpr const char* probes[] = { "0000", "00", "00" };
    auto rect = ClientRect();
    int left = 5, slash = dc.GetTextExtent("/").cx;
    for (int i = 0; i < part; ++i)
        left += dc.GetTextExtent(probes[i]).cx + slash + 2;
    return { left, rect.top + 3, static_cast<int>(left + dc.GetTextExtent(probes[part]).cx), rect.bottom - 3 };
}

void DateBehaviour::Paint(CDC& dc, const CRect&)
{
    theme::DrawComboBox(dc, ClientRect(), GetButton(),
        { .isHot = IsHot(), .isPressed = m_calendar != nullptr, .isDisabled = !IsEnabled(), .isFocused = HasFocus() });
    dc.SetBkMode(TRANSPARENT);
    constexpr UINT centred = DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOCLIP;
    const int values[] = { m_day.year, m_day.month, m_day.day };
    auto ink = theme::Adapt(IsEnabled() ? theme::Text : theme::DisabledText);
    for (int part = Year; part <= Day; ++part) {
        CRect rect = GetPart(dc, part);
        // No part is highlighted while the calendar is open, because the arrow keys then move its
        // selection and not the parts.
        bool isChosen = part == m_part && HasFocus() && !m_calendar;
        if (isChosen)
            dc.FillSolidRect(CRect(rect.left - 1, rect.top, rect.right + 1, rect.bottom), theme::Selection);
        dc.SetTextColor(isChosen ? theme::SelectionText : ink);
        CString text;
        text.Format(part == Year ? "%d" : "%02d", values[part]);
        dc.DrawText(text, &rect, centred);
        // Nothing follows the day, and asking GetPart for a fourth part would read past its
        // probes.
        if (part == Day)
            break;
        dc.SetTextColor(ink);
        CRect slash(rect.right, rect.top, GetPart(dc, part + 1).left, rect.bottom);
        dc.DrawText("/", &slash, centred);
    }
}

}

CSize CMonthCalCtrl::GetMinimumSize() const
{
    return CalendarSize;
}
