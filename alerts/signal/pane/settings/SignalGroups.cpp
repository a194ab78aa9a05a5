/*
 * Carries the settings of a signal pane to the controls of its property pages and back. A group
 * fills its controls in Show and stores them in Write; CheckChoices refuses choices that
 * contradict each other or leave nothing to show, and OnControl keeps dependent controls in step
 * in between. CSignalLimitButtons differs: a click there changes the page's settings at once,
 * without waiting for a Write.
 */
#include "alerts/signal/pane/settings/SignalGroups.h"

#include "libs/market/Exchanges.h"
#include "libs/quotes/RwProxy.h"
#include "libs/text/Texts.h"
#include "shell/AppValues.h"

using enum market::ExchangeId;

namespace {

// Casts a reference, so settings of another mode throw std::bad_cast instead of being misread.
CSignalModeData& AsSignal(CModeData& settings)
{
    return dynamic_cast<CSignalModeData&>(settings);
}

}

// ---- Alerts -----------------------------------------------------------------------------------------------------

bool CSignalAlertGroup::CheckChoices()
{
    constexpr UINT NoneChosenText = 43523, NoneTickedText = 43509;
    // An empty list and a list without a tick get different messages, as the user has to do
    // something different about each.
    return !GetTickedIDs().empty() || Refuse(GetChosenIDs().empty() ? NoneChosenText : NoneTickedText);
}

void CSignalAlertGroup::Show(CModeData& settings)
{
    SetAlerts(AsSignal(settings).AlertSelectID, AsSignal(settings).AlertID);
}

void CSignalAlertGroup::Write(CModeData& settings)
{
    auto& signal = AsSignal(settings);
    // Both lists are kept, because an alert may stay chosen without being ticked. The tabs are
    // updated last, when the new alerts are in place.
    signal.AlertSelectID = GetChosenIDs();
    signal.AlertID = GetTickedIDs();
    signal.UpdateTabs();
}

CSignalTradeGroup::CSignalTradeGroup(CModePropertyPage& page, Ids ids)
    : CThresholdGroup(page,
          [&] {
              // The base class wants the rows in its constructor, so they are built inside the
              // initializer.
              constexpr int FirstCheck = 1198, FirstBox = 1121, FirstUpDown = 1245, FirstUnit = 651;
              constexpr int MostTrades = 999999, LeastPercent = 3, MostPercent = 10;
              constexpr int Markets[] = { ExchangeTaiwan, ExchangeHongKong, ExchangeShanghai };
              constexpr int Least[] = { 100, 15, 1000 }, Steps[] = { 50, 5, 500 };
              std::vector<Row> rows;
              auto add = [&](int market, int kind, int check, int least, int most, int step) {
                  // The controls of a row are equally far from the first of their kind: check 1201
                  // has the offset 3, which leads to box 1124, up-down 1248 and unit 654.
                  auto offset = check - FirstCheck;
                  rows.push_back({ market, kind, check, FirstBox + offset, FirstUpDown + offset, FirstUnit + offset,
                      least, most, step });
              };
              // Each market gets two rows: kind 0 for a number, in Taiwan from 100 in steps of 50,
              // and kind 1 for a percentage from 3 to 10. The ids have to come in the order of
              // Markets.
              for (std::size_t i = 0; i < std::size(Markets); ++i) {
                  add(Markets[i], 0, ids.numbers[i], Least[i], MostTrades, Steps[i]);
                  add(Markets[i], 1, ids.shares[i], LeastPercent, MostPercent, 1);
              }
              return rows;
          }(),
          {})
{
}

void CSignalTradeGroup::Show(CModeData& settings)
{
    SetConditions(AsSignal(settings).Condition);
}

void CSignalTradeGroup::Write(CModeData& settings)
{
    AsSignal(settings).Condition = GetConditions();
    // Done here as well as in the alert group, so the tabs are current whichever of the two is
    // written last.
    AsSignal(settings).UpdateTabs();
}

// ---- Exchanges --------------------------------------------------------------------------------------------------

void CSignalExchangeGroup::Exchange(CDataExchange* exchange)
{
    // Data exchange can run more than once for a page, but the list is bound only the first time.
    if (!m_exchanges.GetSafeHwnd())
        DDX_Control(exchange, m_ids.exchanges, m_exchanges);
}

bool CSignalExchangeGroup::CheckChoices()
{
    return !IsChecked(m_ids.filter) || IsAnyTicked() || Refuse(texts::NoExchangeTicked);
}

void CSignalExchangeGroup::AddEntry(const CString& name, Entry entry, const SignalSettings& settings)
{
    auto row = m_exchanges.AddString(name);
    // An entry with a flag needs both the id and the flag: if Taiwan is named, TSE is 1 and OTC is
    // 0, only the first of its two entries is ticked.
    auto isNamed = std::ranges::count(settings.ExchID, entry.exchange) > 0;
    m_exchanges.SetCheck(row, isNamed && (!entry.flag || settings.*entry.flag));
    // Row and entry share their index, which Write relies on, so the list has to keep its strings
    // in the order in which they are added.
    m_entries.push_back(entry);
}

void CSignalExchangeGroup::Show(CModeData& settings)
{
    constexpr UINT ListedText = 43200, CounterText = 43201, StocksText = 43202, WarrantsText = 43203;
    auto& signal = AsSignal(settings);
    m_exchanges.ResetContent();
    m_entries.clear();
    for (auto& exchange : RwGetExch()) {
        if (!exchange.listed)
            continue;
        if (exchange.id == ExchangeTaiwan) {
            AddEntry(GetString(ListedText), { ExchangeTaiwan, &SignalSettings::TSE }, signal);
            AddEntry(GetString(CounterText), { ExchangeTaiwan, &SignalSettings::OTC }, signal);
        } else if (exchange.id == ExchangeHongKong) {
            AddEntry(GetString(StocksText), { ExchangeHongKong, &SignalSettings::HKSTOCK }, signal);
            AddEntry(GetString(WarrantsText), { ExchangeHongKong, &SignalSettings::HKFUTOPT }, signal);
        } else {
            // Shanghai and Shenzhen have one entry each with a flag. Any other exchange has no
            // flag and goes by its id alone.
            auto flag = exchange.id == ExchangeShanghai ? &SignalSettings::SHSHANGHAI
                : exchange.id == ExchangeShenzhen       ? &SignalSettings::SHSHENZHEN
                                                        : nullptr;
            AddEntry(exchange.name, { exchange.id, flag }, signal);
        }
    }
    Check(m_ids.filter, signal.FilterByExch);
}

void CSignalExchangeGroup::Write(CModeData& settings)
{
    auto& signal = AsSignal(settings);
    signal.FilterByExch = IsChecked(m_ids.filter);
    signal.ExchID.clear();
    // The loop below only sets flags, so one whose entry is unticked or no longer listed has to be
    // cleared first.
    for (auto flag : { &SignalSettings::TSE, &SignalSettings::OTC, &SignalSettings::HKSTOCK, &SignalSettings::HKFUTOPT,
             &SignalSettings::SHSHANGHAI, &SignalSettings::SHSHENZHEN })
        signal.*flag = 0;
    for (int row = 0; auto& entry : m_entries) {
        // The row advances in the test itself, so that skipped entries count too.
        if (!m_exchanges.GetCheck(row++))
            continue;
        // With both of its entries ticked, Taiwan is stored twice. Show only asks whether the id
        // occurs.
        signal.ExchID.push_back(entry.exchange);
        if (entry.flag)
            signal.*entry.flag = 1;
    }
}

bool CSignalExchangeGroup::IsAnyTicked() const
{
    for (int row = 0; row < m_exchanges.GetCount(); ++row) {
        if (m_exchanges.GetCheck(row))
            return true;
    }
    return false;
}

void CSignalExchangeGroup::OnControl(int id, int notification)
{
    // The filter follows the list: it goes on with the first tick and off with the last. Clearing
    // the filter empties the list, while setting it ticks nothing, which CheckChoices then
    // refuses.
    if (id == m_ids.exchanges && notification == CLBN_CHKCHANGE)
        Check(m_ids.filter, IsAnyTicked());
    else if (id == m_ids.filter && notification == BN_CLICKED && !IsChecked(id)) {
        for (int row = 0; row < m_exchanges.GetCount(); ++row)
            m_exchanges.SetCheck(row, 0);
    }
}

// ---- The list ---------------------------------------------------------------------------------------------------

void CSignalListGroup::Show(CModeData& settings)
{
    // The base class deals with the list itself; only the switch that applies it is added here.
    CSymbolListGroup::Show(settings);
    Check(m_filter, AsSignal(settings).SymbolList);
}

void CSignalListGroup::Write(CModeData& settings)
{
    CSymbolListGroup::Write(settings);
    AsSignal(settings).SymbolList = IsChecked(m_filter);
}

// ---- Limits -----------------------------------------------------------------------------------------------------

CSignalLimitGroup::CSignalLimitGroup(CModePropertyPage& page)
    : CControlGroup(page)
    , m_prices(page, CSignalLimits::Price)
    , m_volumes(page, CSignalLimits::AverageVolume, true)
{
}

void CSignalLimitGroup::Exchange(CDataExchange* exchange)
{
    m_prices.Exchange(exchange);
    m_volumes.Exchange(exchange);
}

void CSignalLimitGroup::Show(CModeData& settings)
{
    m_prices.Show(AsSignal(settings), false);
    m_volumes.Show(AsSignal(settings), false);
}

void CSignalLimitGroup::Write(CModeData& settings)
{
    m_prices.Write(AsSignal(settings));
    m_volumes.Write(AsSignal(settings));
}

void CSignalLimitGroup::OnControl(int id, int notification)
{
    // Both parts get every notification and have to pick out their own controls.
    m_prices.OnControl(id, notification);
    m_volumes.OnControl(id, notification);
}

namespace {

constexpr int PriceBox = 1198, VolumeBox = 1199, PriceButton = 1101, VolumeButton = 1102;

using Limits = std::array<SignalSettings::Limit, SignalSettings::CategoryCount>;

// The check boxes have no setting of their own: one is ticked if the limit of at least one
// category is on.
bool IsAnyOn(const Limits& limits)
{
    return std::ranges::any_of(limits, [](auto& limit) { return limit.isOn != 0; });
}

void SwitchOff(Limits& limits)
{
    for (auto& limit : limits)
        limit.isOn = 0;
}

}

bool CSignalLimitButtons::CheckChoices()
{
    constexpr UINT NoPriceText = 43527, NoVolumeText = 43528;
    auto& signal = AsSignal(*m_page.GetSettings());
    // The user can tick a box without having set a limit in its dialog, and that is refused here.
    if (IsChecked(PriceBox) && !IsAnyOn(signal.price))
        return Refuse(NoPriceText);
    return !IsChecked(VolumeBox) || IsAnyOn(signal.averageVolume) || Refuse(NoVolumeText);
}

void CSignalLimitButtons::Show(CModeData& settings)
{
    Check(PriceBox, IsAnyOn(AsSignal(settings).price));
    Check(VolumeBox, IsAnyOn(AsSignal(settings).averageVolume));
}

void CSignalLimitButtons::OnControl(int id, int notification)
{
    auto* settings = m_page.GetSettings();
    if (notification != BN_CLICKED || !settings)
        return;
    auto& signal = AsSignal(*settings);
    // Only the switches are cleared; the other values of the limits stay as they were. Ticking a
    // box changes no setting.
    if (id == PriceBox && !IsChecked(id))
        SwitchOff(signal.price);
    else if (id == VolumeBox && !IsChecked(id))
        SwitchOff(signal.averageVolume);
    if (id != PriceButton && id != VolumeButton)
        return;
    // The dialog runs its own message loop, during which the page may be destroyed, so the guard
    // is asked before the controls are touched again.
    WindowGuard alive(&m_page);
    auto result = id == PriceButton ? CDlg_Price_Condition(signal).DoModal() : CDlg_AvgVol_Condition(signal).DoModal();
    // Reads the boxes anew from the limits: if none is on any more, the box loses its tick.
    if (alive && result == IDOK)
        Show(signal);
}

// ---- Look -------------------------------------------------------------------------------------------------------

namespace {

constexpr int TickerButton = 1178, TableButton = 1179, TabsBox = 1198, RotationBox = 1199, SecondsBox = 1122;
constexpr int FieldList = 1225, UpButton = 1101, DownButton = 1102, SpeedBox = 1278;
constexpr UINT FirstFieldText = 60066; // of the first movable field

}

CSignalLookGroup::CSignalLookGroup(CModePropertyPage& page)
    : CControlGroup(page)
    , m_speed(page, SpeedBox)
    , m_rotation(page, { .check = RotationBox, .seconds = SecondsBox })
    , m_font(page, { .size = 1276, .textFace = 1277, .digitFace = 1279 })
{
}

void CSignalLookGroup::Exchange(CDataExchange* exchange)
{
    // The list stands for all that is set up here; a second pass would add the tips again.
    if (m_fields.GetSafeHwnd())
        return;
    DDX_Control(exchange, FieldList, m_fields);
    DDX_Control(exchange, UpButton, m_up);
    DDX_Control(exchange, DownButton, m_down);
    SetButtonImage(m_up, SettingsImage::Up, xtpButtonFlat);
    SetButtonImage(m_down, SettingsImage::Down, xtpButtonFlat);
    m_tips.Create(&m_page, 0);
    m_tips.AddWindowTool(&m_up, GetString(texts::MoveUp));
    m_tips.AddWindowTool(&m_down, GetString(texts::MoveDown));
}

bool CSignalLookGroup::CheckChoices()
{
    constexpr UINT NoneTickedText = 43529;
    return !GetFields(true).empty() || Refuse(NoneTickedText);
}

void CSignalLookGroup::AddField(int row, int field, bool isTicked)
{
    // Text ids start with the first movable field: with two frozen columns, field 4 takes the
    // third text, 60068.
    m_fields.InsertString(row, GetString(FirstFieldText + static_cast<UINT>(field - FrozenSignalColumns)));
    // The field travels with its row as item data, since the row number changes with each move.
    m_fields.SetItemData(row, static_cast<DWORD_PTR>(field));
    m_fields.SetCheck(row, isTicked);
    // Keeps a moved field selected, so that it can be moved on with the next click.
    m_fields.SetCurSel(row);
}

std::vector<int> CSignalLookGroup::GetFields(bool onlyTicked) const
{
    std::vector<int> fields;
    for (int row = 0; row < m_fields.GetCount(); ++row) {
        if (!onlyTicked || m_fields.GetCheck(row))
            fields.push_back(static_cast<int>(m_fields.GetItemData(row)));
    }
    return fields;
}

void CSignalLookGroup::Show(CModeData& settings)
{
    auto& signal = AsSignal(settings);
    Check(TickerButton, signal.Type == SignalLook::Ticker);
    Check(TableButton, signal.Type != SignalLook::Ticker);
    Check(TabsBox, signal.ShowTab);
    m_speed.SetSpeed(signal.Speed);
    m_rotation.SetValue(signal.CycleTime);
    m_rotation.SetOn(signal.Rotate != 0);
    m_fields.ResetContent();
    for (auto field : signal.AllFieldSort) {
        // The fields that can't be moved are left out of the list, and Write puts them back.
        if (IsMovableSignalField(field))
            AddField(m_fields.GetCount(), field, std::ranges::count(signal.SelectField, field) > 0);
    }
    EnableControls();
}

void CSignalLookGroup::Write(CModeData& settings)
{
    auto& signal = AsSignal(settings);
    signal.Type = IsChecked(TableButton) ? SignalLook::Table : SignalLook::Ticker;
    signal.Speed = m_speed.GetSpeed();
    signal.ShowTab = IsChecked(TabsBox);
    signal.Rotate = m_rotation.IsOn();
    signal.CycleTime = m_rotation.GetValue();
    auto order = GetFields(false);
    // The stored order has to name every field, so time and symbol return to the front and the
    // message to the end: 5 movable fields make 8. The ticked ones are passed separately.
    order.insert(order.begin(), { SignalTime, SignalSymbol });
    order.push_back(SignalMessage);
    signal.SetColumns(order, GetFields(true));
}

void CSignalLookGroup::EnableControls()
{
    auto isTable = IsChecked(TableButton);
    m_speed.EnableSpeed(!isTable);
    for (auto id : { TabsBox, RotationBox, FieldList })
        Enable(id, isTable);
    Enable(SecondsBox, isTable && m_rotation.IsOn());
    auto row = m_fields.GetCurSel();
    // LB_ERR is -1, so this test also covers a list without a selection. The one for the down
    // button has to ask for it, as -1 would pass as a row above the last.
    Enable(UpButton, isTable && row > 0);
    Enable(DownButton, isTable && row != LB_ERR && row < m_fields.GetCount() - 1);
}

void CSignalLookGroup::MoveField(int by)
{
    auto row = m_fields.GetCurSel();
    if (row == LB_ERR || row + by < 0 || row + by >= m_fields.GetCount())
        return;
    // Field and tick are read before the row is deleted, because they go with it.
    auto field = static_cast<int>(m_fields.GetItemData(row));
    auto isTicked = m_fields.GetCheck(row) != 0;
    m_fields.DeleteString(static_cast<UINT>(row));
    // The target still holds after the deletion: row 2 moved down is taken out, the former row 3
    // slips to 2, and the field goes in at 3, behind it.
    AddField(row + by, field, isTicked);
}

void CSignalLookGroup::OnControl(int id, int notification)
{
    if ((id == UpButton || id == DownButton) && notification == BN_CLICKED)
        MoveField(id == UpButton ? -1 : 1);
    else if (id != TickerButton && id != TableButton && (id != FieldList || notification != LBN_SELCHANGE))
        return;
    // Reached after a move, a change of look or a new selection, each of which can change what the
    // buttons may do.
    EnableControls();
}
