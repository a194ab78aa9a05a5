#include "libs/controls/SelectDate.h"

#include "libs/program/Common.h"
#include "platform/ctl/button.h"
#include "platform/ctl/datetime.h"
#include "platform/dlg/dialog.h"
#include "platform/res/texts.h"

namespace {

constexpr DialogText Title { 61501, "選擇日期" };
constexpr UINT CalendarId = 100;
constexpr UINT TodayId = 101;
constexpr DialogText TodayText { 61502, "今天(&T)" };

class DateDialog : public CDialog {
public:
    DateDialog(CalendarDay day, CWnd* parent)
        : m_day(day)
    {
        m_template.title = Title;
        m_template.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
        m_template.rect = { 0, 0, 160, 140 };
        InitModalIndirect(&m_template, parent);
    }

    CalendarDay GetDay() const { return m_day; }

private:
    BOOL OnInitDialog() override
    {
        constexpr int Margin = 8, ButtonHeight = 26, ButtonWidth = 74;
        CDialog::OnInitDialog();
        m_calendar.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP, {}, this, CalendarId);
        auto size = m_calendar.GetMinimumSize();
        auto width = std::max<LONG>(size.cx, 3 * ButtonWidth + 16);
        m_calendar.MoveWindow(Margin + (width - size.cx) / 2, Margin, size.cx, size.cy);
        m_calendar.SetCurSel(m_day);
        int top = size.cy + 2 * Margin, right = Margin + width;
        auto place = [&](CButton& button, const DialogText& text, UINT id, int left, DWORD style) {
            button.Create(CString(text), WS_CHILD | WS_VISIBLE | WS_TABSTOP | style,
                { left, top, left + ButtonWidth, top + ButtonHeight }, this, id);
        };
        place(m_today, TodayText, TodayId, Margin, 0);
        place(m_ok, dialog_text::Ok, IDOK, right - 2 * ButtonWidth - 6, BS_DEFPUSHBUTTON);
        place(m_cancel, dialog_text::Cancel, IDCANCEL, right - ButtonWidth, 0);
        CRect window, client;
        GetWindowRect(window);
        GetClientRect(client);
        SetWindowPos(nullptr, 0, 0, window.Width() - client.Width() + right + Margin,
            window.Height() - client.Height() + top + ButtonHeight + Margin, SWP_NOMOVE | SWP_NOZORDER);
        CenterWindow();
        m_calendar.SetFocus();
        return FALSE;
    }

    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override
    {
        if (LOWORD(wParam) == TodayId)
            m_calendar.SetCurSel(CalendarDay::Today());
        return CDialog::OnCommand(wParam, lParam);
    }

    void OnOK() override
    {
        m_day = m_calendar.GetCurSel();
        CDialog::OnOK();
    }

    DialogTemplate m_template;
    CalendarDay m_day;
    CMonthCalCtrl m_calendar;
    CButton m_today, m_ok, m_cancel;
};

}

BOOL qoSelectDate(SYSTEMTIME& date, CWnd* parent)
{
    CalendarDay day { date.wYear, date.wMonth, date.wDay };
    DateDialog dialog(day.IsValid() ? day : CalendarDay::Today(), parent);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return FALSE;
    day = dialog.GetDay();
    date.wYear = static_cast<WORD>(day.year);
    date.wMonth = static_cast<WORD>(day.month);
    date.wDay = static_cast<WORD>(day.day);
    date.wDayOfWeek = static_cast<WORD>(day.DayOfWeek());
    return TRUE;
}
