/*
 * Carries a performance pane's settings between CEffectModeData and the controls of three pages.
 * Show fills the controls, Exchange attaches and validates them, and Write copies them back. The
 * symbol group stores its symbol and rotation already in Exchange, because the comparison group
 * reads both when it looks for doubles. Dates take a detour: the edits are checked into m_checked,
 * and Write takes them from there, so it needs an Exchange that has succeeded before it.
 */
#include "charts/special/performance/settings/PerformanceGroups.h"

#include "libs/controls/SelectDate.h"
#include "libs/text/Texts.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "util/DatePeriods.h"

namespace {

using Settings = CEffectModeData;

// Ids are unique only within a page: 1178 is the lock button beside the main symbol but the first
// range button beside the comparison, and 1275 and 1276 come again among the fonts.
constexpr int LockedButton = 1178, FreeButton = 1179;
constexpr int FrequencyList = 1275, PeriodList = 1276, FirstRangeButton = 1178, LastRangeButton = 1180;
constexpr int FirstOtherEdit = 1121, FirstOtherSearch = 1104;
constexpr UINT FirstFrequencyText = 60002, FirstPeriodText = 60012, PickDateText = 43611;
constexpr UINT TooShortText = 60050, FirstPeriodWord = 60051, UnreadableDateText = 60072, ImpossibleDateText = 60073;
constexpr UINT IconStrip = 57;
constexpr int IconSize = 16, CalendarIcon = 4;

// Show and Write both walk this table, so a new check box needs only a row here. The third is
// checked when the price is hidden.
constexpr std::pair<int, bool Settings::*> Switches[]
    = { { 1198, &Settings::DrawGrid }, { 25002, &Settings::DrawTitle }, { 25003, &Settings::HidePrice } };

// The cast of a reference throws std::bad_cast when a page is given another mode's settings.
Settings& AsPerformance(CModeData& settings)
{
    return dynamic_cast<Settings&>(settings);
}

// The position in the list is the stored setting, so the texts must have consecutive ids in the
// order of the setting's values: position 4 of the frequencies shows text 60006.
void Fill(CComboBox& box, UINT firstText, int count, int selected)
{
    box.ResetContent();
    for (int index = 0; index < count; ++index)
        box.AddString(GetString(firstText + static_cast<UINT>(index)));
    box.SetCurSel(selected);
}

}

// ---- Symbol -------------------------------------------------------------------------------------------------------

CMainSymbolGroup::CMainSymbolGroup(CModePropertyPage& page)
    : CSymbolGroup(page, { .edit = 1121, .search = 1101 })
    , m_rotation(page, { .check = 1199, .seconds = 1123 })
    , m_list(page, { .name = 1122, .choose = 1102, .edit = 0 })
{
}

// The other pages compare with it.
void CMainSymbolGroup::Exchange(CDataExchange* exchange)
{
    CSymbolGroup::Exchange(exchange);
    if (!exchange->m_bSaveAndValidate || !m_page.IsInitialized())
        return;
    // CheckOthers reads these from its page's settings, and Write would come too late for it. An
    // empty symbol leaves the former one in place.
    auto& settings = AsPerformance(*m_page.GetSettings());
    settings.Rotate = m_rotation.IsOn();
    if (!GetSymbol().IsEmpty())
        settings.SymbolID = GetSymbol();
}

void CMainSymbolGroup::Show(CModeData& data)
{
    auto& settings = AsPerformance(data);
    auto symbol = settings.SymbolID;
    // Without a symbol of its own the pane proposes the first of its list. This changes the copy
    // alone; the settings get it when the page is saved.
    if (auto list = *settings.GetListID(TRUE); symbol.IsEmpty() && GetSymbolHub())
        GetSymbolHub()->GetFirstListSymbol(symbol, &list);
    SetSymbol(symbol);
    Check(1200, settings.ShowSymbolID);
    m_page.CheckRadioButton(LockedButton, FreeButton, settings.LockSymbol ? LockedButton : FreeButton);
    m_rotation.SetValue(settings.CycleTime);
    m_rotation.SetOn(settings.Rotate);
    m_rotation.Allow(!settings.LockSymbol);
}

void CMainSymbolGroup::OnControl(int id, int notification)
{
    // The button's state decides, not the id, so it doesn't matter which of the two has sent this.
    if (id == LockedButton || id == FreeButton)
        m_rotation.Allow(!IsChecked(LockedButton));
    CSymbolGroup::OnControl(id, notification);
}

void CMainSymbolGroup::Write(CModeData& data)
{
    auto& settings = AsPerformance(data);
    if (!GetSymbol().IsEmpty())
        settings.SymbolID = GetSymbol();
    settings.ShowSymbolID = IsChecked(1200);
    settings.LockSymbol = IsChecked(LockedButton);
    settings.Rotate = m_rotation.IsOn();
    // The seconds survive while rotation is off and are shown again the next time.
    if (settings.Rotate)
        settings.CycleTime = m_rotation.GetValue();
}

// ---- Comparison ---------------------------------------------------------------------------------------------------

const CComparedGroup::DateField CComparedGroup::DateFields[3] = { { 1127, 1101, RangeSince, &Settings::HistDate },
    { 1128, 1102, RangeBetween, &Settings::StartDate }, { 1129, 1103, RangeBetween, &Settings::EndDate } };

// One field for each place, with ids counted up from the first: place 5 has edit 1126 and search
// button 1109. A seventh would collide with the date edit 1127.
template <int... place> static auto MakeOtherFields(CWnd& page, std::integer_sequence<int, place...>)
{
    return std::array { CSymbolField(page, { FirstOtherEdit + place, FirstOtherSearch + place })... };
}

CComparedGroup::CComparedGroup(CModePropertyPage& page)
    : CControlGroup(page)
    , m_others(MakeOtherFields(page, std::make_integer_sequence<int, Settings::MostOthers>()))
{
}

void CComparedGroup::Exchange(CDataExchange* exchange)
{
    for (auto& other : m_others)
        other.Bind(exchange);
    // Typed symbols are taken over before anything is compared. A failed check throws out of here,
    // so doubles are looked for only once the dates are accepted.
    if (exchange->m_bSaveAndValidate) {
        for (auto& other : m_others)
            other.TakeTypedText();
        CheckDates(*exchange);
        CheckOthers(*exchange);
        return;
    }
    // The tooltip's window tells that an earlier load has set up the controls; doing it twice
    // would add the tools again.
    if (m_toolTip.GetSafeHwnd())
        return;
    DDX_Control(exchange, FrequencyList, m_frequency);
    DDX_Control(exchange, PeriodList, m_period);
    m_toolTip.Create(&m_page, 0);
    // The buttons run in step with DateFields; the pointer moves on in the last statement of the
    // body.
    for (auto* button = m_dateButtons; auto& field : DateFields) {
        DDX_Control(exchange, field.button, *button);
        button->SetBitmap(IconStrip, IconSize, IconSize, CalendarIcon);
        button->SetXButtonStyle(xtpButtonThemed);
        button->SetNoFocus(FALSE);
        m_toolTip.AddWindowTool(button++, GetString(PickDateText));
    }
}

void CComparedGroup::Show(CModeData& data)
{
    auto& settings = AsPerformance(data);
    // The stored dates count as accepted until the user enters others.
    m_checked.CopyFrom(settings);
    Fill(m_frequency, FirstFrequencyText, Settings::FrequencyCount, settings.FreqType);
    Fill(m_period, FirstPeriodText, StandardPeriodCount, settings.RangeType);
    for (auto& field : DateFields)
        m_page.SetDlgItemText(field.edit, FormatDate(settings.*field.member));
    SetRangeMode(settings.RangeMode);
    ShowOthers(settings.OthersID);
}

void CComparedGroup::Write(CModeData& data)
{
    auto& settings = AsPerformance(data);
    settings.FreqType = m_frequency.GetCurSel();
    settings.RangeType = m_period.GetCurSel();
    settings.RangeMode = GetRangeMode();
    // Not from the edits, which may hold unreadable text where the range mode has disabled them.
    for (auto& field : DateFields)
        settings.*field.member = m_checked.*field.member;
    settings.OthersID = GetOthers();
}

int CComparedGroup::GetRangeMode() const
{
    // The buttons' ids follow the order of the modes, so 1179 gives 1. One of them must be
    // checked: without any, GetCheckedRadioButton returns 0 and the result is negative.
    return m_page.GetCheckedRadioButton(FirstRangeButton, LastRangeButton) - FirstRangeButton;
}

void CComparedGroup::SetRangeMode(int mode)
{
    // Only the fields of the chosen mode can be typed in. The calendar buttons stay enabled, since
    // a click on one switches to its mode.
    m_page.CheckRadioButton(FirstRangeButton, LastRangeButton, FirstRangeButton + mode);
    Enable(PeriodList, mode == RangeRecent);
    for (auto& field : DateFields)
        Enable(field.edit, mode == field.mode);
}

CString CComparedGroup::TextOf(int id) const
{
    CString text;
    m_page.GetDlgItemText(id, text);
    return text;
}

std::optional<int> CComparedGroup::ReadDate(CDataExchange& exchange, const DateField& field)
{
    auto entry = ParseDateEntry(TextOf(field.edit));
    if (entry.date) {
        // The user sees the date as it was understood, in the usual format.
        m_page.SetDlgItemText(field.edit, FormatDate(*entry.date));
        return entry.date;
    }
    // Fail puts the focus on the control named here and then throws, so the return below is never
    // reached and CheckDates may use the result untested.
    exchange.PrepareEditCtrl(field.edit);
    ShowMessageBoxById(&m_page, entry.isReadable ? ImpossibleDateText : UnreadableDateText);
    exchange.Fail();
    return {};
}

bool CComparedGroup::IsLongEnough(DateRange range)
{
    // From the list rather than the settings, as the user may have just changed it.
    int type = m_frequency.GetCurSel();
    if (HasSeveralBars(type, range))
        return true;
    // Types three apart share a word for their period: 1 and 4 both take text 60052.
    ShowMessageBox(
        &m_page, FormatText(GetString(TooShortText), GetString(FirstPeriodWord + static_cast<UINT>(type % 3))));
    return false;
}

void CComparedGroup::CheckDates(CDataExchange& exchange)
{
    int mode = GetRangeMode();
    // Works on a copy, so a refused entry leaves the accepted dates untouched.
    auto dates = m_checked;
    for (auto& field : DateFields) {
        if (field.mode == mode)
            dates.*field.member = *ReadDate(exchange, field);
    }
    dates.RangeMode = mode;
    // A recent period is chosen from the list and isn't measured here.
    if (mode != RangeRecent && !IsLongEnough(dates.GetRange(GetMarketToday()))) {
        exchange.PrepareEditCtrl(mode == RangeSince ? DateFields[0].edit : DateFields[1].edit);
        exchange.Fail();
    }
    m_checked.CopyFrom(dates);
}

Settings::Others CComparedGroup::GetOthers() const
{
    Settings::Others others(m_others.size());
    std::ranges::transform(m_others, others.begin(), &CSymbolField::GetSymbol);
    return others;
}

void CComparedGroup::ShowOthers(const Settings::Others& others)
{
    // The list must have an entry for each field; empty ones clear theirs.
    for (size_t place = 0; auto& other : m_others)
        other.SetSymbol(others[place++]);
}

// The user sees which are left before the page goes.
void CComparedGroup::CheckOthers(CDataExchange& exchange)
{
    auto others = GetOthers();
    auto& settings = AsPerformance(*m_page.GetSettings());
    // A symbol whose turn it is as the main one is compared again afterwards.
    if (RemoveDoubles(others, settings.Rotate ? CString() : settings.SymbolID) == 0)
        return;
    // The page stays open with the shortened list in its fields, so confirming again finds no
    // doubles.
    ShowOthers(others);
    ShowMessageBoxById(&m_page, texts::DoublesRemoved);
    exchange.PrepareEditCtrl(FirstOtherEdit);
    exchange.Fail();
}

void CComparedGroup::OnControl(int id, int notification)
{
    // The symbol fields get every notification, the ranges and calendars below only clicks.
    for (auto& other : m_others)
        other.OnControl(id, notification);
    if (notification != BN_CLICKED)
        return;
    if (id >= FirstRangeButton && id <= LastRangeButton)
        SetRangeMode(id - FirstRangeButton);
    if (auto* field = std::ranges::find(DateFields, id, &DateField::button); field != std::end(DateFields))
        PickDate(*field);
}

// Asks again until the range is long enough.
void CComparedGroup::PickDate(const DateField& field)
{
    // The mode changes at once and stays so even when the calendar is cancelled.
    SetRangeMode(field.mode);
    // Opens on the typed date, or on the last accepted one when the text is no date. The other end
    // of a range always comes from m_checked, even if its edit has been changed since.
    int date = ParseDateEntry(TextOf(field.edit)).date.value_or(m_checked.*field.member);
    auto dates = m_checked;
    dates.RangeMode = field.mode;
    do {
        // 20240229 becomes 2024, 2 and 29.
        SYSTEMTIME day { .wYear = static_cast<WORD>(date / 10000),
            .wMonth = static_cast<WORD>(date / 100 % 100),
            .wDay = static_cast<WORD>(date % 100) };
        // The page's window may have gone while the calendar was open, and then nothing below may
        // touch it.
        if (!qoSelectDate(day, &m_page) || !m_page.GetSafeHwnd())
            return;
        // Kept in date as well, so that after a refusal the calendar opens on the day just picked.
        dates.*field.member = date = day.wYear * 10000 + day.wMonth * 100 + day.wDay;
    } while (!IsLongEnough(dates.GetRange(GetMarketToday())));
    m_checked.CopyFrom(dates);
    m_page.SetDlgItemText(field.edit, FormatDate(date));
}

bool CComparedGroup::TakesKey(const MSG& message)
{
    bool isReturn = message.message == WM_KEYDOWN && message.wParam == VK_RETURN;
    // Other keys never reach the fields, and the first field that takes Return ends the search.
    return isReturn && std::ranges::any_of(m_others, [&](auto& other) { return other.TakesKey(message); });
}

// ---- Looks --------------------------------------------------------------------------------------------------------

CLooksGroup::CLooksGroup(CModePropertyPage& page)
    : CFontGroup(page, { .size = 1275, .textFace = 1276, .digitFace = 1277 })
    , m_lineWidth(page, 1278)
{
}

void CLooksGroup::Show(CModeData& data)
{
    CFontGroup::Show(data);
    auto& settings = AsPerformance(data);
    m_lineWidth.SetWidth(settings.LineWidth);
    for (auto [box, option] : Switches)
        Check(box, settings.*option);
}

void CLooksGroup::Write(CModeData& data)
{
    CFontGroup::Write(data);
    auto& settings = AsPerformance(data);
    settings.LineWidth = m_lineWidth.GetWidth();
    for (auto [box, option] : Switches)
        settings.*option = IsChecked(box);
}
