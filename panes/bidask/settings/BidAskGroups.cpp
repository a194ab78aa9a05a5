/*
 * Moves a bid/ask pane's settings between CBidAskModeData and the dialog controls, in groups that
 * the sheet and the wizard share. Show fills the controls from the settings and Write stores them
 * back. Exchange attaches the combo box on its first pass and on later saving passes refuses a
 * choice that would show or count nothing. OnControl keeps dependent controls in step while the
 * user clicks. Control numbers that differ between sheet and wizard come in through Ids; the
 * constants here hold for both.
 */
#include "panes/bidask/settings/BidAskGroups.h"

#include "libs/text/Texts.h"
#include "shell/AppValues.h"

namespace {

using Settings = CBidAskModeData;

constexpr int MarketBox = 1275;
constexpr int ChartBox = 1199, StatisticBox = 1276, TabsBox = 1198, SecondsBox = 1121;
constexpr int TableBox = 1200, ByPeriodButton = 1181, RunningButton = 1182;
constexpr std::pair<int, int> FrequencyButtons[]
    = { { 1179, EveryFiveMinutes }, { 1180, EveryMinute }, { 1187, EveryRecord } };
// The same number as TabsBox. The two controls sit on different pages, and each group looks only
// in its own.
constexpr int TitleBox = 1198;
constexpr UINT NoCategoryText = 43533;

// Boards that only one market has; the other categories are everywhere.
constexpr std::pair<int, const char*> BoardCategories[] = { { 4, "TSE.TW" }, { 5, "OTC.TW" } };

Settings& AsBidAsk(CModeData& settings)
{
    // A reference cast throws std::bad_cast if the settings belong to another kind of pane.
    return dynamic_cast<Settings&>(settings);
}

void FailExchange(CModePropertyPage& page, CDataExchange& exchange, int control, UINT text)
{
    // Fail puts the focus on the control prepared last and leaves by an exception, so both the
    // preparation and the message must come before it.
    exchange.PrepareCtrl(control);
    ShowMessageBoxById(&page, text);
    exchange.Fail();
}

}

// ---- Market -------------------------------------------------------------------------------------------------------

void CBidAskMarketGroup::Exchange(CDataExchange* exchange)
{
    // The first pass finds no window behind m_box and only attaches it. Checks start with later
    // passes, and only when saving; the whole market needs no category.
    if (!m_box.GetSafeHwnd())
        DDX_Control(exchange, MarketBox, m_box);
    else if (exchange->m_bSaveAndValidate && !IsChecked(m_ids.wholeMarket) && GetCheckedCategories() == 0)
        FailExchange(m_page, *exchange, m_ids.firstCategory, NoCategoryText);
}

void CBidAskMarketGroup::Show(CModeData& data)
{
    auto& settings = AsBidAsk(data);
    // GetMarket uses the item number as an index into m_markets, so the box and the vector must be
    // filled together and in the same order.
    m_markets = GetBidAskMarkets();
    m_box.ResetContent();
    for (auto& market : m_markets) {
        int item = m_box.AddString(market.name);
        // The first market is selected as a fallback, and a later one that matches the settings
        // replaces it.
        if (item == 0 || market.id.CompareNoCase(settings.ID) == 0)
            m_box.SetCurSel(item);
    }
    Check(m_ids.withLimits, settings.UpDownLimit);
    // The alternative of a pair of buttons has the next number, so exactly one of the two is
    // checked.
    Check(m_ids.withLimits + 1, !settings.UpDownLimit);
    Check(m_ids.wholeMarket, settings.IsWholeMarket());
    Check(m_ids.wholeMarket + 1, !settings.IsWholeMarket());
    for (int category = 0; category < Settings::CategoryCount; ++category)
        Check(m_ids.firstCategory + category, settings.BidAskSet[category]);
    // Comes last, as it reads the market and the whole-market button set above.
    OfferCategories();
}

void CBidAskMarketGroup::Write(CModeData& data)
{
    auto& settings = AsBidAsk(data);
    // Without a selected market the former ID stays.
    if (auto market = GetMarket(); !market.IsEmpty())
        settings.ID = market;
    settings.UpDownLimit = IsChecked(m_ids.withLimits);
    // 0 means the whole market. Otherwise each ticked category adds its decimal digit: the first
    // and the fourth together give 100100. The ticks themselves are stored below in either case,
    // so they return when the user goes back to categories.
    settings.DataType = IsChecked(m_ids.wholeMarket) ? 0 : GetCheckedCategories();
    for (int category = 0; category < Settings::CategoryCount; ++category)
        settings.BidAskSet[category] = IsChecked(m_ids.firstCategory + category);
}

void CBidAskMarketGroup::OnControl(int id, int notification)
{
    // A click may land on either button of the pair, and both change what can be ticked.
    if ((id == MarketBox && notification == CBN_SELCHANGE) || id == m_ids.wholeMarket || id == m_ids.wholeMarket + 1)
        OfferCategories();
}

CString CBidAskMarketGroup::GetMarket() const
{
    // No selection is -1, which becomes a huge number when unsigned, so one comparison covers that
    // and an index past the end.
    auto item = static_cast<std::size_t>(m_box.GetCurSel());
    return item < m_markets.size() ? m_markets[item].id : CString();
}

int CBidAskMarketGroup::GetCheckedCategories() const
{
    int digits = 0;
    for (int category = 0; category < Settings::CategoryCount; ++category)
        digits += IsChecked(m_ids.firstCategory + category) ? Settings::GetCategoryDigit(category) : 0;
    return digits;
}

void CBidAskMarketGroup::OfferCategories()
{
    // With the whole market chosen the categories are greyed but keep their ticks.
    for (int category = 0; category < Settings::CategoryCount; ++category)
        Enable(m_ids.firstCategory + category, !IsChecked(m_ids.wholeMarket));
    for (auto [category, market] : BoardCategories) {
        int id = m_ids.firstCategory + category;
        bool isOffered = GetMarket().CompareNoCase(market) == 0;
        m_page.GetDlgItem(id)->ShowWindow(isOffered ? SW_SHOW : SW_HIDE);
        // A hidden tick would still count in GetCheckedCategories. With TSE.TW, category 4 is
        // shown, while 5 is hidden and cleared.
        if (!isOffered)
            Check(id, false);
    }
}

// ---- View ---------------------------------------------------------------------------------------------------------

CBidAskViewGroup::CBidAskViewGroup(CModePropertyPage& page, Ids ids)
    : CControlGroup(page)
    , m_ids(ids)
    , m_lineWidth(page, ids.lineWidth)
    , m_rotation(page, { .check = ids.rotation, .seconds = SecondsBox })
{
}

void CBidAskViewGroup::Exchange(CDataExchange* exchange)
{
    if (!m_statistic.GetSafeHwnd())
        return DDX_Control(exchange, StatisticBox, m_statistic);
    // Either part may be switched off, but not both.
    if (exchange->m_bSaveAndValidate && !IsChecked(ChartBox) && !IsChecked(TableBox))
        FailExchange(m_page, *exchange, ChartBox, texts::NothingShown);
}

bool CBidAskViewGroup::CheckChoices()
{
    // Columns matter only while the table is shown; a chart alone passes with none ticked.
    return !IsChecked(TableBox) || HasColumn() || Refuse(texts::NoColumnChosen);
}

bool CBidAskViewGroup::HasColumn() const
{
    for (int column = 0; column < Settings::ColumnCount; ++column) {
        if (IsChecked(m_ids.firstColumn + column))
            return true;
    }
    return false;
}

void CBidAskViewGroup::Show(CModeData& data)
{
    auto& settings = AsBidAsk(data);
    m_statistic.ResetContent();
    for (UINT statistic = 0; statistic < StatisticCount; ++statistic)
        m_statistic.AddString(GetStatisticName(statistic));
    // Type counts from 1 and the items from 0, so Type 1 selects the first statistic. Write adds
    // the 1 again.
    m_statistic.SetCurSel(settings.Type - 1);
    m_lineWidth.SetWidth(settings.LineWidth);
    m_rotation.SetValue(settings.CycleTime);
    m_rotation.SetOn(settings.Rotate);
    Check(ChartBox, settings.ShowChart);
    Check(TabsBox, settings.ShowTab);
    Check(TableBox, settings.ShowTable);
    Check(ByPeriodButton, settings.DataMode);
    Check(RunningButton, !settings.DataMode);
    for (auto [button, frequency] : FrequencyButtons)
        Check(button, settings.Freq == frequency);
    for (int column = 0; column < Settings::ColumnCount; ++column)
        Check(m_ids.firstColumn + column, settings.ShowCol[column]);
    // Must follow the ticks above, since it reads them.
    EnableParts();
}

void CBidAskViewGroup::Write(CModeData& data)
{
    auto& settings = AsBidAsk(data);
    settings.Type = m_statistic.GetCurSel() + 1;
    settings.LineWidth = m_lineWidth.GetWidth();
    settings.Rotate = m_rotation.IsOn();
    // While rotation is off the stored time is left alone, so switching it on again brings back
    // the old one.
    if (settings.Rotate)
        settings.CycleTime = m_rotation.GetValue();
    settings.ShowChart = IsChecked(ChartBox);
    settings.ShowTab = IsChecked(TabsBox);
    settings.ShowTable = IsChecked(TableBox);
    settings.DataMode = IsChecked(ByPeriodButton);
    for (auto [button, frequency] : FrequencyButtons) {
        // If no button is checked, the former frequency stays.
        if (IsChecked(button))
            settings.Freq = frequency;
    }
    for (int column = 0; column < Settings::ColumnCount; ++column)
        settings.ShowCol[column] = IsChecked(m_ids.firstColumn + column);
}

void CBidAskViewGroup::OnControl(int id, int)
{
    // The other controls have nothing that depends on them.
    if (id == ChartBox || id == TableBox || id == m_ids.rotation)
        EnableParts();
}

void CBidAskViewGroup::EnableParts()
{
    bool hasChart = IsChecked(ChartBox), hasTable = IsChecked(TableBox);
    for (int id : { StatisticBox, TabsBox, m_ids.rotation, m_ids.lineWidth })
        Enable(id, hasChart);
    // The seconds need both a chart and rotation. Nothing is unticked here, so choices for a
    // hidden part are not lost.
    Enable(SecondsBox, hasChart && m_rotation.IsOn());
    for (int id : { ByPeriodButton, RunningButton })
        Enable(id, hasTable);
    for (int column = 0; column < Settings::ColumnCount; ++column)
        Enable(m_ids.firstColumn + column, hasTable);
}

// ---- Tabs and looks -----------------------------------------------------------------------------------------------

CBidAskTabsGroup::CBidAskTabsGroup(CModePropertyPage& page)
    : CChosenListGroup(page, { .offered = 1225, .chosen = 1226, .add = 1101, .remove = 1102, .up = 1103, .down = 1104 })
{
}

void CBidAskTabsGroup::Show(CModeData& data)
{
    auto& settings = AsBidAsk(data);
    std::vector<CString> names;
    // Names are added in the order of the statistics, so an item's number is the statistic itself,
    // and Write can cast it straight back.
    for (UINT statistic = 0; statistic < StatisticCount; ++statistic)
        names.push_back(GetStatisticName(statistic));
    std::vector<Choice> choices;
    // ChartID gives the order and SelectChartID the ticks. A statistic that is only in
    // SelectChartID gets no entry and is gone after Write.
    for (auto statistic : settings.ChartID)
        choices.push_back({ statistic, std::ranges::count(settings.SelectChartID, statistic) != 0 });
    SetItems(std::move(names), choices);
}

void CBidAskTabsGroup::Write(CModeData& data)
{
    auto& settings = AsBidAsk(data);
    settings.ChartID.clear();
    settings.SelectChartID.clear();
    // Items 2, 5 and 8 with 5 unticked give ChartID 2, 5, 8 and SelectChartID 2, 8; both lists
    // keep the order shown.
    for (auto choice : GetChoices()) {
        settings.ChartID.push_back(static_cast<UINT>(choice.item));
        if (choice.isTicked)
            settings.SelectChartID.push_back(static_cast<UINT>(choice.item));
    }
}

void CBidAskLooksGroup::Show(CModeData& data)
{
    // The base class handles the fonts; only the title is added here.
    CFontGroup::Show(data);
    Check(TitleBox, AsBidAsk(data).ShowTitle);
}

void CBidAskLooksGroup::Write(CModeData& data)
{
    CFontGroup::Write(data);
    AsBidAsk(data).ShowTitle = IsChecked(TitleBox);
}
