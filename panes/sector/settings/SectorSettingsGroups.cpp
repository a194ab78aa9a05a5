/*
 * Moves a sector pane's settings between the controls and CSectorModeData. Show fills the boxes
 * and Write takes them back, but a choice of market or group goes into the settings at once. The
 * national flag set with it is what ties the groups together: the view group reads it through
 * HasGroups to decide which boxes are enabled, counted and stored. FitToMarket therefore has to
 * run after a change of market, of the table or chart box, or of a rotation.
 */
#include "panes/sector/settings/SectorSettingsGroups.h"

#include "libs/text/Texts.h"
#include "panes/sector/SectorModeData.h"
#include "platform/ctl/button.h"
#include "shell/AppValues.h"

namespace {

// The same in the sheet and in the wizard.
constexpr int TableBox = 1199, ChartBox = 1200, TabsBox = 1198, HeaderBox = 1205, TitleBox = 1201;
constexpr CSecondsGroup::Ids TableRotationIds { .check = 1202, .seconds = 1121 };
constexpr CSecondsGroup::Ids ChartRotationIds { .check = 1203, .seconds = 1122 };
constexpr int KindButtons[] = { 1178, 1179, 1180 };
constexpr int BesideButton = 1183, BelowButton = 1184;
// Column flags 0 to 3 can be shown for a market without groups; those from 4 on can't.
constexpr int FirstTurnoverColumn = 4;
constexpr UINT NoColumnText = 43522;

// A reference cast throws std::bad_cast for settings of another mode, so nothing is written to the
// wrong kind.
CSectorModeData& AsSector(CModeData& settings)
{
    return dynamic_cast<CSectorModeData&>(settings);
}

// Boxes and lists are matched by position alone, so a box must keep the order in which its items
// were added; a sorted one would yield the wrong item. With nothing selected GetCurSel gives -1
// and the result is null.
template <class Item> const Item* GetSelected(const CComboBox& box, const std::vector<Item>& items)
{
    int index = box.GetCurSel();
    return index >= 0 && index < std::ssize(items) ? &items[index] : nullptr;
}

}

// ---- Market and group

void CSectorChoiceGroup::Exchange(CDataExchange* exchange)
{
    DDX_Control(exchange, m_ids.market, m_markets);
    DDX_Control(exchange, m_ids.group, m_groups);
}

void CSectorChoiceGroup::Show(CModeData& settings)
{
    m_catalog = SectorCatalog::Read();
    m_markets.ResetContent();
    // Position 0 stands if the stored market isn't in the catalog; ShowGroups then puts the first
    // market into the settings instead.
    int selected = 0;
    for (auto& market : m_catalog.GetMarkets()) {
        int index = m_markets.AddString(market.name);
        if (market.id.CompareNoCase(AsSector(settings).GetGroupIdx()) == 0)
            selected = index;
    }
    m_markets.SetCurSel(selected);
    ShowGroups(AsSector(settings));
}

void CSectorChoiceGroup::ShowGroups(CSectorModeData& settings)
{
    m_groups.ResetContent();
    auto* market = GetSelected(m_markets, m_catalog.GetMarkets());
    Enable(m_ids.group, market && market->hasGroups);
    if (!market)
        return;
    int selected = 0;
    for (auto& group : market->groups) {
        int index = m_groups.AddString(group.name);
        if (group.key.CompareNoCase(settings.GetGroupSubIdx()) == 0)
            selected = index;
    }
    m_groups.SetCurSel(selected);
    // The settings follow the boxes even when this runs from Show, so a stored group that belongs
    // to another market is replaced by the first one of this market.
    settings.SetGroupIdx(market->id);
    settings.SetGroupSubIdx(GetSelected(m_groups, market->groups)->key);
    settings.SetNationalIndex(!market->hasGroups);
}

// The wizard may end before its page of what to show.
void CSectorChoiceGroup::Write(CModeData& settings)
{
    auto& sector = AsSector(settings);
    if (!sector.GetNationalIndex())
        return;
    // Resets what FitToMarket would have greyed or turned back on the page that may not have been
    // seen.
    for (int column = FirstTurnoverColumn; column < CSectorModeData::ColumnFlagCount; ++column)
        sector.SetShowField(column, 0);
    sector.SetType(CSectorModeData::KindChange);
    sector.SetChartRotate(0);
    sector.SetShowScatter(0);
    sector.SetShowIdxInfo(0);
}

void CSectorChoiceGroup::OnControl(int id, int notification)
{
    // The pointer cast also gives null for a page without settings, so early notifications are
    // passed over.
    auto* settings = dynamic_cast<CSectorModeData*>(m_page.GetSettings());
    if (notification != CBN_SELCHANGE || !settings)
        return;
    if (id == m_ids.market) {
        ShowGroups(*settings);
    } else if (id == m_ids.group) {
        auto* market = GetSelected(m_markets, m_catalog.GetMarkets());
        if (auto* group = market ? GetSelected(m_groups, market->groups) : nullptr)
            settings->SetGroupSubIdx(group->key);
    }
}

// ---- Table and bars

CSectorViewGroup::CSectorViewGroup(CModePropertyPage& page, const Ids& ids)
    : CControlGroup(page)
    , m_ids(ids)
    , m_tableRotation(page, TableRotationIds)
    , m_chartRotation(page, ChartRotationIds)
{
}

bool CSectorViewGroup::HasGroups() const
{
    auto* settings = dynamic_cast<CSectorModeData*>(m_page.GetSettings());
    return !settings || !settings->GetNationalIndex();
}

void CSectorViewGroup::Exchange(CDataExchange* exchange)
{
    // Checks only on the way back from the controls. Fail throws, which ends the exchange and
    // makes UpdateData return FALSE.
    if (!exchange->m_bSaveAndValidate || IsChecked(TableBox) || IsChecked(ChartBox))
        return;
    ShowMessageBoxById(&m_page, texts::NothingShown);
    exchange->Fail();
}

bool CSectorViewGroup::CheckChoices()
{
    // Columns from 4 on may still be ticked though greyed, as FitToMarket doesn't clear them.
    // Without groups they must not count: with just the fifth box ticked the choice is refused.
    int choosable = HasGroups() ? CSectorModeData::ColumnFlagCount : FirstTurnoverColumn;
    return std::any_of(m_ids.columns.begin(), m_ids.columns.begin() + choosable, [&](int id) { return IsChecked(id); })
        || Refuse(NoColumnText);
}

void CSectorViewGroup::Show(CModeData& settings)
{
    auto& sector = AsSector(settings);
    Check(TableBox, sector.GetShowTable());
    m_tableRotation.SetOn(sector.GetCycleMode());
    m_tableRotation.SetValue(sector.GetCycleSec());
    for (int column = 0; int id : m_ids.columns)
        Check(id, sector.GetShowField(column++));
    Check(HeaderBox, sector.GetShowHeader());
    Check(m_ids.upDownSigns, sector.GetShowUpDownSymbol());
    Check(ChartBox, sector.GetShowChart());
    Check(TabsBox, sector.GetShowTab());
    m_chartRotation.SetOn(sector.GetChartRotate());
    m_chartRotation.SetValue(sector.GetChartCycleTime());
    // Relies on the kinds being numbered in a row from KindChange, in the order of the buttons;
    // Write counts the same way.
    for (int kind = CSectorModeData::KindChange; int id : KindButtons)
        Check(id, sector.GetType() == kind++);
    Check(BelowButton, sector.GetLayout() == CSectorModeData::LayoutBelow);
    Check(BesideButton, sector.GetLayout() != CSectorModeData::LayoutBelow);
    Check(m_ids.scatter, sector.GetShowScatter());
    Check(m_ids.indexInfo, sector.GetShowIdxInfo());
    // Comes last because it reads the boxes set above.
    FitToMarket();
}

void CSectorViewGroup::Write(CModeData& settings)
{
    auto& sector = AsSector(settings);
    bool hasGroups = HasGroups();
    sector.SetShowTable(IsChecked(TableBox));
    sector.SetCycleMode(m_tableRotation.IsOn());
    // While rotation is off the stored seconds stay as they were and are there again when it is
    // turned on.
    if (m_tableRotation.IsOn())
        sector.SetCycleSec(m_tableRotation.GetValue());
    for (int column = 0; int id : m_ids.columns) {
        // A tick in column 5 is stored as off when the market has no groups, whatever the greyed
        // box says.
        sector.SetShowField(column, IsChecked(id) && (hasGroups || column < FirstTurnoverColumn));
        ++column;
    }
    sector.SetShowHeader(IsChecked(HeaderBox));
    sector.SetShowUpDownSymbol(IsChecked(m_ids.upDownSigns));
    sector.SetShowChart(IsChecked(ChartBox));
    sector.SetShowTab(IsChecked(TabsBox));
    sector.SetChartRotate(hasGroups && m_chartRotation.IsOn());
    if (m_chartRotation.IsOn())
        sector.SetChartCycleTime(m_chartRotation.GetValue());
    for (int kind = CSectorModeData::KindChange; int id : KindButtons) {
        if (IsChecked(id))
            sector.SetType(kind);
        ++kind;
    }
    sector.SetLayout(IsChecked(BelowButton) ? CSectorModeData::LayoutBelow : CSectorModeData::LayoutBeside);
    sector.SetShowScatter(hasGroups && IsChecked(m_ids.scatter));
    sector.SetShowIdxInfo(hasGroups && IsChecked(m_ids.indexInfo));
}

// In the sheet the market's box is on the same page, so a new selection there matters as much as a
// click here.
void CSectorViewGroup::OnControl(int, int notification)
{
    if (notification == BN_CLICKED || notification == CBN_SELCHANGE)
        FitToMarket();
}

// Indexes of whole markets have no turnover to compare, and no parts.
void CSectorViewGroup::FitToMarket()
{
    bool hasGroups = HasGroups(), hasTable = IsChecked(TableBox), hasChart = IsChecked(ChartBox);
    if (!hasGroups) {
        // Goes back to the first kind, so that Write can't store one the market has no figures
        // for.
        for (int id : KindButtons)
            Check(id, id == KindButtons[0]);
    }
    for (int id : { HeaderBox, m_ids.upDownSigns, TableRotationIds.check })
        Enable(id, hasTable);
    Enable(TableRotationIds.seconds, hasTable && m_tableRotation.IsOn());
    // The count moves on only where it is compared, with the table on and no groups. Then
    // positions 0 to 3 are enabled and 4 to 7 greyed.
    for (int column = 0; int id : m_ids.columns)
        Enable(id, hasTable && (hasGroups || column++ < FirstTurnoverColumn));
    for (int id : { KindButtons[0], BesideButton, BelowButton, TabsBox })
        Enable(id, hasChart);
    for (int id : { KindButtons[1], KindButtons[2], ChartRotationIds.check })
        Enable(id, hasChart && hasGroups);
    Enable(ChartRotationIds.seconds, hasChart && hasGroups && m_chartRotation.IsOn());
    for (int id : { m_ids.scatter, m_ids.indexInfo })
        Enable(id, hasGroups);
}

// ---- Fonts and caption

void CSectorLookGroup::Show(CModeData& settings)
{
    Check(TitleBox, AsSector(settings).GetShowTitle());
}

void CSectorLookGroup::Write(CModeData& settings)
{
    AsSector(settings).SetShowTitle(IsChecked(TitleBox));
}
