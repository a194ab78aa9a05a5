/*
 * Moves the settings of a monitor between RIRModeData and the controls of a page. Exchange
 * attaches and fills the combo boxes, Show puts the settings into the controls, Write reads them
 * back, and OnControl adapts the page while the user works. The choice between trades and alerts
 * is made in the content group, but it also decides which columns the other group offers; that
 * group therefore remembers for which content it was last shown.
 */
#include "alerts/monitor/settings/MonitorGroups.h"

#include "alerts/monitor/MonitorColumns.h"
#include "libs/text/Texts.h"
#include "shell/AppValues.h"

namespace {

// The same in the sheet and in the wizard.
constexpr int Contents = 1280, TableCounts = 1278, Speeds = 1276;
constexpr int TickerButton = 1178, TablesButton = 1179;
constexpr int ByTimeButton = 1180, BySymbolButton = 1181, OnlyListBox = 1202;
constexpr CSymbolListGroup::Ids TradeList { .name = 1121, .choose = 1101 }, AlertList { .name = 1122, .choose = 1102 };
constexpr int ListLabel = 1151, UnitLabel = 1152, TableCountLabel = 1153;
// The distance between neighbouring speeds. A speed divided by it gives the position in the combo
// box, and a position multiplied by it gives the speed.
constexpr int SpeedStep = CMarqueeData::Medium - CMarqueeData::Fast;

// These numbers also occur on the content page, where 1198 is the lock in the sheet and the header
// in the wizard. They hold for the page of columns alone.
constexpr int CodeBox = 1198, NameBox = 1199, Names = 1275, NameKinds = 5;
constexpr UINT NoSymbolColumnText = 43521;

// The cast is to a reference, so settings of another kind throw std::bad_cast instead of giving
// null.
RIRModeData& AsMonitor(CModeData& settings)
{
    return dynamic_cast<RIRModeData&>(settings);
}

}

// ---- Content

void CMonitorListGroup::OnListChosen()
{
    // Write has to come first: the twin is filled from the same settings and would otherwise show
    // the list chosen before.
    auto& settings = *m_page.GetSettings();
    Write(settings);
    m_twin.Show(settings);
}

// Each list takes a reference to the other. m_alertList is not yet constructed when m_tradeList
// gets it, so the constructor may store the reference but must not use it.
CMonitorContentGroup::CMonitorContentGroup(CModePropertyPage& page, Ids ids)
    : CControlGroup(page)
    , m_ids(ids)
    , m_tradeList(page, TradeList, m_alertList)
    , m_alertList(page, AlertList, m_tradeList)
{
}

void CMonitorContentGroup::Exchange(CDataExchange* exchange)
{
    // An exchange can run more than once in the life of a page. Without this check the boxes would
    // be attached again and their entries doubled.
    if (m_contents.GetSafeHwnd())
        return;
    DDX_Control(exchange, Contents, m_contents);
    DDX_Control(exchange, TableCounts, m_tableCounts);
    DDX_Control(exchange, Speeds, m_speeds);
    // Entries are added in the order of the contents, because Write and OnControl use the position
    // in the box as UIType.
    for (auto content : { MonitorTrades, MonitorAlerts })
        m_contents.AddString(GetString(texts::TradeTicker + static_cast<UINT>(content)));
    for (int count = 1; count <= RIRModeData::MostTables; ++count)
        m_tableCounts.AddString(CString(FormatText("%d", count)));
    for (UINT speed = 0; speed < 3; ++speed)
        m_speeds.AddString(GetString(texts::FirstSpeed + speed));
}

void CMonitorContentGroup::Show(CModeData& settings)
{
    auto& monitor = AsMonitor(settings);
    // What is shown can differ from UIType: without m_canShowTrades the page is that of alerts,
    // although the stored choice may still be trades.
    auto content = monitor.ShowsAlerts() ? MonitorAlerts : MonitorTrades;
    m_contents.SetCurSel(content);
    Enable(Contents, monitor.m_canShowTrades);
    m_tableCounts.SetCurSel(monitor.GetColumn() - 1);
    m_speeds.SetCurSel(monitor.GetMarqueeSpeed() / SpeedStep);
    Check(m_ids.lockSymbol, monitor.LockSymbol);
    Check(m_ids.header, monitor.ShowHeader);
    Check(m_ids.upDownSigns, monitor.ShowUpDownSymbol);
    Check(TablesButton, monitor.Type == MonitorTables);
    Check(TickerButton, monitor.Type != MonitorTables);
    Check(OnlyListBox, monitor.FilterProd);
    Check(ByTimeButton, monitor.SortField != MonitorBySymbol);
    Check(BySymbolButton, monitor.SortField == MonitorBySymbol);
    ShowContent(content);
    EnableForm();
}

void CMonitorContentGroup::Write(CModeData& settings)
{
    auto& monitor = AsMonitor(settings);
    if (monitor.m_canShowTrades) // else the choice waits for an account that has them
        monitor.UIType = m_contents.GetCurSel();
    monitor.SetColumn(m_tableCounts.GetCurSel() + 1);
    // Written only when the position has changed, so that confirming an untouched page leaves the
    // stored speed as it was.
    if (monitor.GetMarqueeSpeed() / SpeedStep != m_speeds.GetCurSel())
        monitor.SetMarqueeSpeed(m_speeds.GetCurSel() * SpeedStep);
    monitor.LockSymbol = IsChecked(m_ids.lockSymbol);
    monitor.ShowHeader = IsChecked(m_ids.header);
    monitor.ShowUpDownSymbol = IsChecked(m_ids.upDownSigns);
    monitor.Type = IsChecked(TablesButton) ? MonitorTables : MonitorTicker;
    monitor.FilterProd = IsChecked(OnlyListBox);
    monitor.SortField = IsChecked(BySymbolButton) ? MonitorBySymbol : MonitorByTime;
}

void CMonitorContentGroup::OnControl(int id, int notification)
{
    auto* settings = m_page.GetSettings();
    if (!settings)
        return;
    if (id == Contents && notification == CBN_SELCHANGE) {
        AsMonitor(*settings).UIType = m_contents.GetCurSel(); // the page of columns asks for it
        ShowContent(m_contents.GetCurSel());
    } else if (id == TickerButton || id == TablesButton)
        EnableForm();
}

// Both sets of controls lie on the same dialog, and one is hidden while the other is shown. An id
// that the dialog lacks is passed over. SW_SHOWNA shows a control without activating it.
void CMonitorContentGroup::ShowContent(int content)
{
    auto show = [&](std::initializer_list<int> ids, bool isShown) {
        for (auto id : ids) {
            if (auto* control = m_page.GetDlgItem(id))
                control->ShowWindow(isShown ? SW_SHOWNA : SW_HIDE);
        }
    };
    show({ ListLabel, UnitLabel, TableCountLabel, TradeList.name, TradeList.choose, TableCounts, Speeds, TickerButton,
             TablesButton, m_ids.lockSymbol, m_ids.header, m_ids.upDownSigns },
        content == MonitorTrades);
    show({ AlertList.name, AlertList.choose, ByTimeButton, BySymbolButton, OnlyListBox }, content != MonitorTrades);
}

// Speed matters to the ticker alone; table count, header and signs matter to tables. It reads the
// button, not the settings, because a click is not stored until Write.
void CMonitorContentGroup::EnableForm()
{
    auto hasTables = IsChecked(TablesButton);
    Enable(Speeds, !hasTables);
    for (auto id : { TableCounts, m_ids.header, m_ids.upDownSigns })
        Enable(id, hasTables);
}

// ---- Columns

CMonitorColumnsGroup::CMonitorColumnsGroup(CModePropertyPage& page)
    : CChosenListGroup(page, { .offered = 1225, .chosen = 1226, .add = 1101, .remove = 1102, .up = 1103, .down = 1104 })
{
}

void CMonitorColumnsGroup::Exchange(CDataExchange* exchange)
{
    CChosenListGroup::Exchange(exchange);
    if (!m_names.GetSafeHwnd()) {
        DDX_Control(exchange, Names, m_names);
        for (int kind = 0; kind < NameKinds; ++kind)
            m_names.AddString(GetNameTitle(kind));
    }
}

// A row needs the code or the name to tell its symbol. Refuse is reached only if both are
// unticked, and its result then becomes the answer.
bool CMonitorColumnsGroup::CheckChoices()
{
    return IsChecked(CodeBox) || IsChecked(NameBox) || Refuse(NoSymbolColumnText);
}

void CMonitorColumnsGroup::Show(CModeData& settings)
{
    auto& monitor = AsMonitor(settings);
    Check(CodeBox, monitor.ShowSymbolIDField);
    Check(NameBox, monitor.ShowSymbolnNameField);
    // A stored value outside 0 to 4 would select nothing; 7, for instance, is shown as 4.
    m_names.SetCurSel(std::clamp(monitor.NameField, 0, NameKinds - 1));
    Enable(Names, monitor.ShowSymbolnNameField);

    m_areOfAlerts = monitor.ShowsAlerts();
    // m_codes, the titles and the items of the choices share one index. If field "4" stands third
    // in m_codes, it becomes item 2 here, and Write turns item 2 into "4" again.
    m_codes = GetOfferedColumnCodes(m_areOfAlerts);
    std::vector<CString> titles;
    for (auto code : m_codes) {
        titles.push_back(GetColumnTitle(code));
        if (code > 0)
            titles.back().Remove('%');
    }
    std::vector<Choice> choices;
    // The order of the stored fields becomes the order of the chosen list. A field that is not
    // offered is skipped, and so is gone from the settings after the next Write.
    for (auto& field : monitor.GetSelectFields()) {
        auto found = std::ranges::find(m_codes, std::atoi(field));
        if (found != m_codes.end()) {
            choices.push_back({ static_cast<std::size_t>(found - m_codes.begin()),
                std::ranges::count(monitor.GetCheckFields(), field) > 0 });
        }
    }
    SetItems(std::move(titles), choices);
}

// GetSelectFields and GetCheckFields give the lists of the present content. Codes from m_codes may
// go into them only while that is still the content shown here, or alert columns would end up
// among those of trades.
void CMonitorColumnsGroup::Write(CModeData& settings)
{
    auto& monitor = AsMonitor(settings);
    monitor.ShowSymbolIDField = IsChecked(CodeBox);
    monitor.ShowSymbolnNameField = IsChecked(NameBox);
    if (monitor.ShowSymbolnNameField)
        monitor.NameField = m_names.GetCurSel();
    if (monitor.ShowsAlerts() != m_areOfAlerts)
        return; // they were stored when the page was left for the other content
    monitor.GetSelectFields().clear();
    monitor.GetCheckFields().clear();
    for (auto [item, isTicked] : GetChoices()) {
        CString field = FormatText("%d", m_codes[item]);
        monitor.GetSelectFields().push_back(field);
        if (isTicked)
            monitor.GetCheckFields().push_back(field);
    }
}

void CMonitorColumnsGroup::OnControl(int id, int notification)
{
    if (id == NameBox)
        Enable(Names, IsChecked(NameBox));
    else
        CChosenListGroup::OnControl(id, notification);
}
