/*
 * Carries the look and the kinds of a fill report between dialog controls and the mode data. Show
 * fills the controls from the settings and Write stores them again. Both reach the type they need
 * by a dynamic_cast to a reference, so settings of another type throw std::bad_cast. The speed
 * control is usable just while the ticker is chosen: Show sets that at first, and OnControl keeps
 * it so after a click.
 */
#include "trade/customers/settings/FillGroups.h"

#include <algorithm>

namespace {

enum : int {
    TableButton = 1178,
    TickerButton = 1179,
    SpeedBox = 1275,
    TitleBox = 1198,
    SecuritiesBox = 1199,
    FuturesBox = 1200,
};

}

void CFillTypeGroup::Show(CModeData& settings)
{
    auto types = dynamic_cast<FollowedAccounts&>(settings).GetDisTypes();
    Check(m_ids.securities, std::ranges::count(types, FollowedAccounts::Securities) > 0);
    Check(m_ids.futures, std::ranges::count(types, FollowedAccounts::FuturesAndOptions) > 0);
}

void CFillTypeGroup::Write(CModeData& settings)
{
    std::vector<int> types;
    if (IsChecked(m_ids.securities))
        types.push_back(FollowedAccounts::Securities);
    if (IsChecked(m_ids.futures))
        types.push_back(FollowedAccounts::FuturesAndOptions);
    dynamic_cast<FollowedAccounts&>(settings).SetDisTypes(types);
}

CFillLookGroup::CFillLookGroup(CModePropertyPage& page)
    : CControlGroup(page)
    , m_speed(page, SpeedBox)
    , m_types(page, { .securities = SecuritiesBox, .futures = FuturesBox })
    , m_font(page, { .size = 1276, .textFace = 1277, .digitFace = 1278 }, TitleBox)
{
}

void CFillLookGroup::Show(CModeData& settings)
{
    auto& fills = dynamic_cast<CMatchReportModeData&>(settings);
    // Any other ShowType shows as the table, so exactly one of the two buttons is checked.
    bool isTicker = fills.ShowType == CMatchReportModeData::Ticker;
    Check(TableButton, !isTicker);
    Check(TickerButton, isTicker);
    m_speed.SetSpeed(fills.Speed);
    m_speed.EnableSpeed(isTicker);
}

void CFillLookGroup::Write(CModeData& settings)
{
    auto& fills = dynamic_cast<CMatchReportModeData&>(settings);
    // If neither button is checked, the table is stored.
    fills.ShowType = IsChecked(TickerButton) ? CMatchReportModeData::Ticker : CMatchReportModeData::Table;
    // Taken for a table too, though its control is disabled then.
    fills.Speed = m_speed.GetSpeed();
}

void CFillLookGroup::OnControl(int id, int)
{
    // The state of the ticker button decides, not the id, so one line serves both buttons.
    if (id == TableButton || id == TickerButton)
        m_speed.EnableSpeed(IsChecked(TickerButton));
}
