/*
 * Carries the settings of a tick pane between CTickModeData and the controls of its pages. Show
 * fills a group's controls, OnControl keeps them consistent while the user works, and Write stores
 * the result. The layout and tab groups both start from GetChoosableChildTypes and add what the
 * settings already hold, so that confirming a page does not lose it. The symbol is stored before
 * Write, because the chart group reads it from the shared settings to decide what it offers.
 */
#include "panes/tick/settings/TickGroups.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockAttr.h"
#include "panes/tick/chart/TickChartOptions.h"
#include "panes/tick/TickModeData.h"
#include "panes/tick/TickPlaces.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"

#include <numeric>

namespace {

// Ids are unique only within one dialog: 1178 is a lock button here, a tab place and a chart style
// below. Each group must therefore look them up in its own page.
constexpr int SymbolEdit = 1121, SymbolSearchButton = 1101, ShowIdBox = 1199, LockedButton = 1178, FreeButton = 1179;

constexpr UINT LayoutPictures = 54, FirstLayoutTip = 43600;
constexpr int FirstLayoutIcon = 1103, ChildBox = 1275, ShowTabsBox = 1198, TitleBox = 1199, GroupsBox = 1203;
constexpr int TabPlaceButtons[] = { 1178, 1179 };

// Radio buttons in the order of their values, from 1.
constexpr int StyleButtons[] = { 1178, 1179, 1180, 1190, 1191, 1192 };
constexpr int ScaleButtons[] = { 1181, 1182, 1183, 1184, 1189 };
constexpr int LabelButtons[] = { 1185, 1186 }, ColorButtons[] = { 1187, 1188 };
// The percent button is also the fourth of ScaleButtons, so choosing it means scale 4.
constexpr int PercentButton = 1184, PercentBox = 1121;
constexpr int BenchmarkBox = 1201, OrdersBox = 1202, ExtremesBox = 1198, CdpBox = 1199, AverageBox = 1207;
constexpr int SpreadBox = 1206, OddSpreadBox = 1209, OddPriceBox = 1210;

constexpr int VolumeBox = 1198, VolumeInsideBox = 1199, LargestVolumeBox = 1201, IndicatorBox = 1200;
constexpr int VolumeScaleButtons[] = { 1189, 1190 };

// A cast to a reference throws std::bad_cast for settings of another kind instead of giving null.
CTickModeData& AsTick(CModeData& settings)
{
    return dynamic_cast<CTickModeData&>(settings);
}

// Sets or clears each button in turn. Value 3 checks the third, 1180 among the styles; a value
// outside the list leaves all of them clear.
void CheckValue(CWnd& page, std::span<const int> buttons, int value)
{
    for (int each = 1; int id : buttons)
        page.CheckDlgButton(id, each++ == value);
}

// The reverse of CheckValue: with 1190 checked among the styles it gives 4. If none is checked the
// answer is 1, so a valid value is stored in any case.
int GetCheckedValue(const CWnd& page, std::span<const int> buttons)
{
    auto found = std::ranges::find_if(buttons, [&](int id) { return page.IsDlgButtonChecked(id) != 0; });
    return found == buttons.end() ? 1 : static_cast<int>(found - buttons.begin()) + 1;
}

// Buttons of one value need not stand together in their dialog.
void KeepOneChecked(CWnd& page, std::span<const int> buttons, int clicked)
{
    // An id that is not in the list changes nothing, so callers may pass on whatever was clicked.
    if (auto found = std::ranges::find(buttons, clicked); found != buttons.end())
        CheckValue(page, buttons, static_cast<int>(found - buttons.begin()) + 1);
}

}

std::vector<UINT> GetChoosableChildTypes()
{
    // Types that came later stand before their relatives.
    constexpr std::pair<UINT, UINT> Moves[] = { { ChildDirectors, ChildRevenue }, { ChildVolumeTable, ChildPriceChart },
        { ChildBasicInfo, ChildKChart }, { ChildDividends, ChildCalendar }, { ChildCapital, ChildCalendar },
        { ChildPerformance, ChildCalendar }, { ChildBestBidAsk, ChildSupport }, { ChildOddQuote, ChildBidAskTable } };
    constexpr UINT NeverOffered[]
        = { ChildValuation, ChildForecast, ChildRatings, ChildOwnership, ChildControlDetail, ChildMajorDetail };
    // The run is LastChildType long, so it ends exactly at LastChildType only while ChildChart is
    // 1.
    std::vector<UINT> types(LastChildType);
    std::iota(types.begin(), types.end(), UINT { ChildChart });
    // Each type is taken out and put directly before its relative. Several moved before the same
    // one keep the order of the table: dividends, capital, performance, calendar. If the relative
    // were not in the list, the type would go to the end.
    for (auto [type, before] : Moves) {
        std::erase(types, type);
        types.insert(std::ranges::find(types, before), type);
    }
    // Comes after the moves, so a type that is dropped here can still have marked a place for
    // others. Types without a window class go too.
    std::erase_if(types, [&](UINT type) {
        return std::ranges::count(NeverOffered, type) || !FindTickChildClass(static_cast<int>(type));
    });
    return types;
}

// ---- Symbol -------------------------------------------------------------------------------------------------------

CTickSymbolGroup::CTickSymbolGroup(CModePropertyPage& page)
    : CControlGroup(page)
    , m_symbol(page, { .edit = SymbolEdit, .search = SymbolSearchButton })
    , m_rotation(page, { .check = 1198, .seconds = 1123 })
    , m_list(page, { .name = 1122, .choose = 1102, .edit = 0 })
{
}

void CTickSymbolGroup::Show(CModeData& settings)
{
    auto& tick = AsTick(settings);
    auto symbol = tick.GetSymbolID();
    // A pane without a symbol of its own starts with the first of its list. If there is no hub the
    // symbol stays empty.
    if (auto list = *tick.GetListID(TRUE); symbol.IsEmpty() && GetSymbolHub())
        GetSymbolHub()->GetFirstListSymbol(symbol, &list);
    m_symbol.SetSymbol(symbol);
    // Reads the symbol back from the edit control, so it has to follow SetSymbol.
    StoreSymbol(settings);
    Check(ShowIdBox, tick.GetShowSymbolID());
    m_rotation.SetOn(tick.GetSymbolRotate());
    m_rotation.SetValue(tick.GetSymbolCycleTime());
    Check(LockedButton, tick.GetLockSymbol());
    Check(FreeButton, !tick.GetLockSymbol());
    // A locked symbol does not rotate; OnControl applies the same rule when the buttons change.
    m_rotation.Allow(!tick.GetLockSymbol());
}

void CTickSymbolGroup::Write(CModeData& settings)
{
    auto& tick = AsTick(settings);
    StoreSymbol(settings);
    tick.SetShowSymbolID(IsChecked(ShowIdBox));
    tick.SetSymbolRotate(m_rotation.IsOn());
    tick.SetSymbolCycleTime(m_rotation.GetValue());
    tick.SetLockSymbol(IsChecked(LockedButton));
}

// At once: what the chart's page offers depends on it.
void CTickSymbolGroup::OnControl(int id, int)
{
    if (id == LockedButton || id == FreeButton)
        m_rotation.Allow(!IsChecked(LockedButton));
    // The page may have no settings at this moment; then the symbol waits for Write.
    if (auto* settings = m_page.GetSettings())
        StoreSymbol(*settings);
}

void CTickSymbolGroup::StoreSymbol(CModeData& settings) const
{
    // An emptied box leaves the former symbol in the settings.
    if (!m_symbol.GetSymbol().IsEmpty())
        settings.SetActiveSymbol(m_symbol.GetSymbol(), TRUE, FALSE);
}

// ---- Layout -------------------------------------------------------------------------------------------------------

CTickLayoutGroup::CTickLayoutGroup(CModePropertyPage& page)
    : CControlGroup(page)
    , m_font(page, { .size = 1276, .textFace = 1277, .digitFace = 1278 })
    , m_rotation(page, { .check = 1200, .seconds = 1121 })
{
}

void CTickLayoutGroup::Exchange(CDataExchange* exchange)
{
    // The exchange runs again on each load and save, but the icons may be created only once, as
    // that destroys the buttons they replace. The attached list tells that it has been done.
    if (m_children.GetSafeHwnd())
        return;
    DDX_Control(exchange, ChildBox, m_children);
    m_icons.Create(m_page, { LayoutPictures, FirstLayoutTip, FirstLayoutIcon });
}

void CTickLayoutGroup::Show(CModeData& settings)
{
    auto& tick = AsTick(settings);
    ShowLayout(tick.GetLayout(), tick.GetSubchart());
    Check(ShowTabsBox, tick.GetShowTab());
    CheckValue(m_page, TabPlaceButtons, tick.GetTabAlignType());
    // Reads the check of ShowTabsBox, so it must come after that is set.
    EnableTabPlaces();
    m_rotation.SetOn(tick.GetRotate());
    m_rotation.SetValue(tick.GetCycleTime());
    Check(TitleBox, tick.GetShowTitle());
    Check(GroupsBox, tick.GetShowGroupInfo());
}

// Selects the picture and refills the list of children for this layout. It serves both the first
// showing and a click on another layout, and touches only the controls and m_layout, not the
// settings.
void CTickLayoutGroup::ShowLayout(int layout, int childType)
{
    m_layout = layout;
    m_icons.Select(layout - LayoutSingle);
    // A child that the layout contains anyway cannot be its changeable one, so the layout's
    // default takes its place.
    if (IsFixedLayoutType(childType, layout))
        childType = GetDefaultSwitchType(layout);
    auto types = GetChoosableChildTypes();
    if (!std::ranges::count(types, static_cast<UINT>(childType)))
        types.push_back(static_cast<UINT>(childType)); // chosen by its tab; OK must not change it
    m_children.ResetContent();
    for (int type : types) {
        if (IsFixedLayoutType(type, layout))
            continue;
        int row = m_children.AddString(GetTickChildTitle(type));
        // The type travels with the row, because the rows shift with the types a layout leaves
        // out.
        m_children.SetItemData(row, static_cast<DWORD_PTR>(type));
        if (type == childType)
            m_children.SetCurSel(row);
    }
}

int CTickLayoutGroup::GetChildType() const
{
    // Needs a selected row; without one the control returns its error value, which would pass for
    // a type.
    return static_cast<int>(m_children.GetItemData(m_children.GetCurSel()));
}

void CTickLayoutGroup::Write(CModeData& settings)
{
    auto& tick = AsTick(settings);
    tick.SetLayout(m_layout);
    tick.SetSubchart(GetChildType());
    tick.SetShowTab(IsChecked(ShowTabsBox));
    tick.SetTabAlignType(GetCheckedValue(m_page, TabPlaceButtons));
    tick.SetRotate(m_rotation.IsOn());
    tick.SetCycleTime(m_rotation.GetValue());
    tick.SetShowTitle(IsChecked(TitleBox));
    tick.SetShowGroupInfo(IsChecked(GroupsBox));
}

void CTickLayoutGroup::OnControl(int id, int notification)
{
    // The child chosen so far is read before ShowLayout empties the list, and it is kept unless
    // the new layout has it as a fixed part. Id 1105 is index 2 and gives LayoutSingle + 2.
    if (auto index = m_icons.IndexOf(id); notification == BN_CLICKED && index)
        ShowLayout(LayoutSingle + *index, GetChildType());
    else if (id == ShowTabsBox)
        EnableTabPlaces();
}

void CTickLayoutGroup::EnableTabPlaces()
{
    for (int id : TabPlaceButtons)
        Enable(id, IsChecked(ShowTabsBox));
}

// ---- Chart --------------------------------------------------------------------------------------------------------

CTickChartGroup::CTickChartGroup(CModePropertyPage& page)
    : CControlGroup(page)
    , m_percent(page, PercentBox, 1, 100)
    , m_lineWidth(page, 1275)
{
}

void CTickChartGroup::CPercentBox::Exchange(CDataExchange* exchange)
{
    // Loading always fills the box. Saving reads it only when percent is the chosen scale, so a
    // leftover number that is not used cannot hold up the page.
    if (!exchange->m_bSaveAndValidate || IsChecked(PercentButton))
        CNumberGroup::Exchange(exchange);
}

void CTickChartGroup::Show(CModeData& settings)
{
    auto& tick = AsTick(settings);
    m_percent.SetValue(tick.GetPercent());
    m_lineWidth.SetWidth(tick.GetLineWidth());
    CheckValue(m_page, StyleButtons, tick.GetChart());
    CheckValue(m_page, ScaleButtons, tick.GetYScale());
    CheckValue(m_page, LabelButtons, tick.GetYLabel());
    CheckValue(m_page, ColorButtons, tick.GetLineColor());
    Check(BenchmarkBox, tick.GetShowBenchmark());
    Check(OrdersBox, tick.GetShowMOPrice());
    Check(ExtremesBox, tick.GetShowMaxMinPrice());
    Check(CdpBox, tick.GetShowCDP());
    Check(AverageBox, tick.GetShowAvgLine());
    Check(SpreadBox, tick.GetShowPriceDiff());
    Check(OddSpreadBox, tick.GetOddPriceDif());
    Check(OddPriceBox, tick.GetOddPrice());
    // Comes last, because it may clear the CDP box that was set above.
    FitToSymbol();
}

// Offers only what suits the symbol in the shared settings, which CTickSymbolGroup keeps current.
// Hiding a box does not change its check, and Write stores it all the same; only the CDP box is
// cleared.
void CTickChartGroup::FitToSymbol()
{
    auto* settings = m_page.GetSettings();
    if (!settings)
        return;
    CStockAttr symbol(AsTick(*settings).GetSymbolID());
    auto show = [&](int id, bool isShown) { m_page.GetDlgItem(id)->ShowWindow(isShown ? SW_SHOW : SW_HIDE); };
    // Only for futures, and not for those that are spreads themselves.
    show(SpreadBox, symbol.GetSymbolType() == market::TypeFutures && symbol.GetSubType() != market::SubTypeSpread);
    show(OddSpreadBox, HasOddLotSession(&symbol));
    show(OddPriceBox, HasOddLotSession(&symbol));
    bool hasCdp = !market::IsTypeAmong(symbol.GetSymbolType(), market::TypeBondMarket, market::TypeBond);
    // Once cleared for a bond, the box stays clear when another symbol follows, until Show or the
    // user sets it.
    Check(CdpBox, hasCdp && IsChecked(CdpBox));
    Enable(CdpBox, hasCdp);
}

void CTickChartGroup::Write(CModeData& settings)
{
    auto& tick = AsTick(settings);
    tick.SetChart(GetCheckedValue(m_page, StyleButtons));
    tick.SetYScale(GetCheckedValue(m_page, ScaleButtons));
    // With another scale chosen, the former percentage stays in the settings for the next time.
    if (IsChecked(PercentButton))
        tick.SetPercent(m_percent.GetValue());
    tick.SetYLabel(GetCheckedValue(m_page, LabelButtons));
    tick.SetLineColor(GetCheckedValue(m_page, ColorButtons));
    tick.SetLineWidth(m_lineWidth.GetWidth());
    tick.SetShowBenchmark(IsChecked(BenchmarkBox));
    tick.SetShowMOPrice(IsChecked(OrdersBox));
    // No control on this page stands for this setting, so each write puts it to 0.
    tick.SetShowAlertPrice(0);
    tick.SetShowMaxMinPrice(IsChecked(ExtremesBox));
    tick.SetShowCDP(IsChecked(CdpBox));
    tick.SetShowAvgLine(IsChecked(AverageBox));
    tick.SetShowPriceDiff(IsChecked(SpreadBox));
    tick.SetOddPriceDif(IsChecked(OddSpreadBox));
    tick.SetOddPrice(IsChecked(OddPriceBox));
}

void CTickChartGroup::OnControl(int id, int notification)
{
    // Going into the number box chooses the percent scale without a click on its button.
    if (id == PercentBox && notification == EN_SETFOCUS)
        KeepOneChecked(m_page, ScaleButtons, PercentButton);
    else if (notification == BN_CLICKED)
        KeepOneChecked(m_page, ScaleButtons, id);
}

// ---- Below the chart ----------------------------------------------------------------------------------------------

void CTickSubChartGroup::Show(CModeData& settings)
{
    auto& tick = AsTick(settings);
    // One setting with three values is spread over two boxes: whether there is volume, and whether
    // it lies inside the chart.
    Check(VolumeBox, tick.GetVolume() != CTickModeData::VolumeNone);
    CheckValue(m_page, VolumeScaleButtons, tick.GetVolumeScale());
    Check(VolumeInsideBox, tick.GetVolume() == CTickModeData::VolumeInside);
    Check(LargestVolumeBox, tick.GetShowMaxMinuteVol());
    Check(IndicatorBox, tick.GetShowInd());
    // Plays a click on the volume box, so that the controls depending on it start out enabled or
    // disabled to match.
    OnControl(VolumeBox, BN_CLICKED);
}

void CTickSubChartGroup::Write(CModeData& settings)
{
    auto& tick = AsTick(settings);
    // The inside box keeps its check while it is disabled, so it counts only together with the
    // volume box: volume off and inside checked still gives VolumeNone.
    int volume = IsChecked(VolumeInsideBox) ? CTickModeData::VolumeInside : CTickModeData::VolumeApart;
    tick.SetVolume(IsChecked(VolumeBox) ? volume : CTickModeData::VolumeNone);
    tick.SetVolumeScale(GetCheckedValue(m_page, VolumeScaleButtons));
    // Likewise stored as off without volume, whatever the disabled box shows.
    tick.SetShowMaxMinuteVol(IsChecked(VolumeBox) && IsChecked(LargestVolumeBox));
    tick.SetShowInd(IsChecked(IndicatorBox));
}

void CTickSubChartGroup::OnControl(int id, int)
{
    if (id != VolumeBox)
        return;
    for (int dependent : { VolumeScaleButtons[0], VolumeScaleButtons[1], VolumeInsideBox, LargestVolumeBox })
        Enable(dependent, IsChecked(VolumeBox));
}

// ---- Tabs ---------------------------------------------------------------------------------------------------------

CTickTabsGroup::CTickTabsGroup(CModePropertyPage& page)
    : CChosenListGroup(page, { .offered = 1225, .chosen = 1226, .add = 1101, .remove = 1102, .up = 1103, .down = 1104 })
{
}

void CTickTabsGroup::Show(CModeData& settings)
{
    auto& tick = AsTick(settings);
    // The choices refer to types by their index in this list, so m_types must stay as Show leaves
    // it until Write has read it.
    m_types = GetChoosableChildTypes();
    // The two block types are offered only to those who may edit the system page; one that is
    // already among the pane's tabs is added again below.
    if (!AppValues().CanEditSystemPage())
        std::erase_if(m_types, [](UINT type) { return type == ChildBlockSingles || type == ChildBlockBaskets; });
    std::vector<Choice> choices;
    for (auto type : tick.GetRotatePaneIDs()) {
        // The index is taken before a missing type is appended, and is then the index of the new
        // entry: with 20 types it is 20. A number outside the known range is not appended, fails
        // the next check and is dropped.
        auto item = static_cast<std::size_t>(std::ranges::find(m_types, type) - m_types.begin());
        if (item == m_types.size() && type >= ChildChart && type <= LastChildType)
            m_types.push_back(type);
        if (item < m_types.size())
            choices.push_back({ item, std::ranges::count(tick.GetSelectRotatePaneIDs(), type) != 0 });
    }
    // Built only now, since the loop above may have lengthened m_types.
    std::vector<CString> titles;
    for (auto type : m_types)
        titles.push_back(GetTickChildTitle(static_cast<int>(type)));
    SetItems(std::move(titles), choices);
}

void CTickTabsGroup::Write(CModeData& settings)
{
    std::vector<UINT> chosen, ticked;
    for (auto choice : GetChoices()) {
        // The order of the choices becomes the order of the tabs. If m_types is 5, 9, 12 and the
        // choices are item 2 ticked and item 0 not, chosen is 12, 5 and ticked is 12.
        chosen.push_back(m_types[choice.item]);
        if (choice.isTicked)
            ticked.push_back(chosen.back());
    }
    AsTick(settings).SetRotatePaneIDs(chosen);
    AsTick(settings).SetSelectRotatePaneIDs(ticked);
}
