/*
 * Holds the settings of a signal pane, brings them into range and moves them to and from stored
 * attributes. Load fills the fields, Normalize repairs what is out of range, and Save writes the
 * same keys again; ForEachFilter serves both directions, so the filter keys can't drift apart.
 * ColumnWidth and StartColumn need one entry for each tab. UpdateTabs sees to that and has to run
 * after a change of the alerts or conditions, before a tab is used as an index.
 */
#include "alerts/signal/pane/SignalModeData.h"

#include "libs/files/AttrSet.h"
#include "libs/market/Exchanges.h"
#include "libs/symbols/SymbolListMgr.h"
#include "services/StockMgr.h"

#include <algorithm>
#include <memory>

using enum market::ExchangeId;

IMPLEMENT_DYNCREATE(CSignalModeData, CModeData)

namespace {

constexpr int AlertAttributes = 21; // kind of attributes
constexpr int FewestSeconds = 3, MostSeconds = 180;
constexpr int WidestColumn = 4000;
constexpr const char* FirstAlert = "AL000001.TW";
constexpr const char* WidthKey = "ColumnWidth";

// True for a rearrangement of 0 to 7 that leaves time, symbol and message in their places: { 0, 1,
// 4, 2, 3, 5, 6, 7 } passes, { 1, 0, 2, 3, 4, 5, 6, 7 } doesn't. The comparison of the sorted copy
// comes first and fails for any other length, which keeps the indexes after it in range.
bool IsWholeOrder(const std::vector<int>& order)
{
    auto sorted = order;
    std::ranges::sort(sorted);
    return sorted == SignalLook().AllFieldSort && order[SignalTime] == SignalTime && order[SignalSymbol] == SignalSymbol
        && order[SignalMessage] == SignalMessage;
}

// The widths of an alert's tab are stored under the alert's id, not the tab's number: with
// AL000001.TW as the first alert, tab 1 has the key "AL000001.TWColumnWidth". Tab 0 has the bare
// key.
CString GetWidthKey(const std::vector<CString>& alertIds, std::size_t tab)
{
    return tab == 0 ? CString(WidthKey) : alertIds[tab - 1] + WidthKey;
}

}

// ---- Columns

bool SignalLook::IsShown(int position) const
{
    // Takes a position, not a field number; the two differ once the user has rearranged the
    // columns.
    return position >= 0 && position < std::ssize(AllFieldSort)
        && std::ranges::count(SelectField, AllFieldSort[position]) > 0;
}

// With the default order and only field 5 chosen this is position 5. If no movable field is
// chosen, it is the position right after the frozen columns.
int SignalLook::GetFirstColumn() const
{
    for (int position = FrozenSignalColumns; position < std::ssize(AllFieldSort); ++position) {
        if (IsShown(position))
            return position;
    }
    return FrozenSignalColumns;
}

void SignalLook::SetColumns(const std::vector<int>& order, const std::vector<int>& shown)
{
    // The order has to match exactly, but the chosen fields may be listed in any sequence. Widths
    // are kept by position, so they lose their meaning when the order changes.
    if (order == AllFieldSort && std::ranges::is_permutation(shown, SelectField))
        return;
    AllFieldSort = order;
    SelectField = shown;
    ResetColumns(ColumnWidth.size());
}

// Drops the widths of all tabs. The order and the chosen fields must be set before, because
// GetFirstColumn reads them.
void SignalLook::ResetColumns(std::size_t tabs)
{
    ColumnWidth.assign(tabs, {});
    StartColumn.assign(tabs, GetFirstColumn());
}

// ---- The settings

CSignalModeData::CSignalModeData()
{
    m_mode = ModeSignal;
    // A new pane includes these markets, whereas Load gives 0 to a stored page that lacks the
    // attributes.
    HKSTOCK = HKFUTOPT = SHSHANGHAI = SHSHENZHEN = 1;
    FillDefaultAlertID();
    AlertSelectID = AlertID;
    UpdateTabs();
}

void CSignalModeData::FillDefaultAlertID()
{
    auto* lists = GetSymbolLists();
    auto alerts = lists ? lists->GetBaseAttrs(ExchangeTaiwan, AlertAttributes) : std::vector<RwBaseAttr>();
    AlertID = { alerts.empty() ? FirstAlert : alerts[0].id };
}

// Older pages name whole exchanges.
void CSignalModeData::TakeFormerExchanges()
{
    auto take = [this](int exchange, std::initializer_list<int*> flags) {
        // Flags that are already set win over the old list: with HKSTOCK on and HKFUTOPT off, Hong
        // Kong in ExchID changes nothing.
        if (!std::ranges::count(ExchID, exchange) || std::ranges::any_of(flags, [](int* flag) { return *flag != 0; }))
            return;
        for (auto* flag : flags)
            *flag = 1;
        FilterByExch = 1;
    };
    take(ExchangeHongKong, { &HKSTOCK, &HKFUTOPT });
    take(ExchangeShanghai, { &SHSHANGHAI });
    take(ExchangeShenzhen, { &SHSHENZHEN });
}

void CSignalModeData::Normalize()
{
    CModeData::Normalize();
    TakeFormerExchanges();
    Type = std::clamp<int>(Type, Table, Ticker);
    Speed = std::clamp(Speed, 1, 3);
    CycleTime = std::clamp(CycleTime, FewestSeconds, MostSeconds);
    std::erase_if(SelectField, [](int field) { return !IsMovableSignalField(field); });
    for (auto& widths : ColumnWidth) {
        // A tab's widths are taken as a whole or not at all. One value outside 0 to 4000, or a
        // count other than 8, empties the list, and the columns are then as wide as needed.
        auto isUsable = widths.size() == SignalFieldCount
            && std::ranges::all_of(widths, [](int width) { return width >= 0 && width <= WidestColumn; });
        if (!isUsable)
            widths.clear();
    }
    if (SymbolList) {
        SaveUserSymbolList(WatchListID);
        RefreshListID(WatchListID);
    }
    // Comes after the chosen fields are cleaned, since the first column is found from them.
    UpdateTabs();
}

void CSignalModeData::UpdateTabs()
{
    // This call can change the alerts, so the tabs are counted only afterwards.
    NormalizeAlertIDs(Condition, AlertID);
    auto tabs = GetTabCount();
    // Another number of tabs resets them all, not just the added one: going from two alerts to
    // three makes four tabs out of three, each with new widths.
    if (ColumnWidth.size() != tabs || StartColumn.size() != tabs)
        ResetColumns(tabs);
    for (auto& column : StartColumn) {
        if (column < FrozenSignalColumns || column >= SignalFieldCount)
            column = GetFirstColumn();
    }
}

CListID* CSignalModeData::GetListID(BOOL refresh)
{
    RefreshListID(WatchListID);
    return &WatchListID;
}

// ---- Storing

// Each with its default for pages that don't have it.
template <class Visitor> void CSignalModeData::ForEachFilter(Visitor visit)
{
    constexpr const char* Categories[CategoryCount]
        = { "ShanghaiA", "ShanghaiB", "ShenzhenA", "ShenzhenB", "HK", "TWC" };
    visit("TSE", TSE, 1);
    visit("OTC", OTC, 1);
    visit("HKSTOCK", HKSTOCK, 0);
    visit("HKFUTOPT", HKFUTOPT, 0);
    visit("SHSHANGHAI", SHSHANGHAI, 0);
    visit("SHSHENZHEN", SHSHENZHEN, 0);
    visit("FilterByExch", FilterByExch, 0);
    for (std::size_t i = 0; i < CategoryCount; ++i) {
        // Each limit has a switch and a value. The first category gives "FilterByShanghaiAPrice"
        // and "ShanghaiAPrice", then the same pair ending in "AvgVol".
        auto visitLimit = [&](Limit& limit, const char* kind) {
            visit(CString("FilterBy") + Categories[i] + kind, limit.isOn, 0);
            visit(CString(Categories[i]) + kind, limit.lowest, 0);
        };
        visitLimit(price[i], "Price");
        visitLimit(averageVolume[i], "AvgVol");
    }
}

int CSignalModeData::Load(IAttrSet* set, int)
try {
    const SignalLook defaults;
    CAttrSetHelper attributes(set);
    LoadFont(attributes);
    attributes.GetAttr("AlertID", AlertID);
    attributes.GetAttr("ExchID", ExchID);
    ForEachFilter([&](const char* key, int& value, int missing) { attributes.GetOptionalAttr(key, value, missing); });

    attributes.GetOptionalAttr("Type", Type, defaults.Type);
    attributes.GetOptionalAttr("Speed", Speed, defaults.Speed);
    // The default is the list of alerts just read, so AlertID has to be read before.
    attributes.GetOptionalAttr("AlertSelectID", AlertSelectID, AlertID);
    attributes.GetOptionalAttr("ShowTab", ShowTab, defaults.ShowTab);
    attributes.GetOptionalAttr("Rotate", Rotate, defaults.Rotate);
    attributes.GetOptionalAttr("CycleTime", CycleTime, defaults.CycleTime);
    attributes.GetOptionalAttr("SymbolList", SymbolList, 0);
    WatchListID = LoadListID(attributes, "WatchListID");

    const std::vector<int> AllMovable { 2, 3, 4, 5, 6 };
    attributes.GetOptionalAttr("AllFieldSort", AllFieldSort, defaults.AllFieldSort);
    attributes.GetOptionalAttr("SelectField", SelectField, AllMovable);
    // A broken order also discards the chosen fields, and all five movable ones are shown.
    if (AllFieldSort.size() != SignalFieldCount || !IsWholeOrder(AllFieldSort)) {
        AllFieldSort = defaults.AllFieldSort;
        SelectField = AllMovable;
    }
    // Needs the alerts and the order from above: the alerts give the number of tabs and the keys
    // of the widths, the order gives the first column.
    ResetColumns(GetTabCount());
    for (std::size_t tab = 0; tab < ColumnWidth.size(); ++tab)
        attributes.GetOptionalAttr(GetWidthKey(AlertID, tab), ColumnWidth[tab], std::vector<int>());
    // The default is a copy of the values just reset, because the same vector is the target.
    attributes.GetOptionalAttr("StartColumn", StartColumn, std::vector(StartColumn));
    attributes.GetOptionalAttr("ShowDB", ShowDB, defaults.ShowDB);
    LoadUserOptions(attributes);

    CString conditions;
    attributes.GetOptionalAttr("Condition", conditions, "");
    Condition.clear();
    attr_text::Read(conditions, Condition);
    return 1;
} catch (const CAttrSetException&) {
    return 0;
}

int CSignalModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    // The alerts must be settled before they are written: the width keys below are made from them,
    // and Load counts the tabs by them.
    UpdateTabs();
    SaveFont(attributes);
    attributes.SetAttr("AlertID", AlertID);
    attributes.SetAttr("ExchID", ExchID);
    ForEachFilter([&](const char* key, int& value, int) { attributes.SetAttr(key, value); });

    attributes.SetAttr("Type", Type);
    attributes.SetAttr("Speed", Speed);
    attributes.SetAttr("AlertSelectID", AlertSelectID);
    attributes.SetAttr("ShowTab", ShowTab);
    attributes.SetAttr("Rotate", Rotate);
    attributes.SetAttr("CycleTime", CycleTime);
    attributes.SetAttr("SymbolList", SymbolList);
    attributes.SetAttr("WatchListID", WatchListID.ToString());
    attributes.SetAttr("AllFieldSort", AllFieldSort);
    attributes.SetAttr("SelectField", SelectField);
    for (std::size_t tab = 0; tab < ColumnWidth.size(); ++tab)
        attributes.SetAttr(GetWidthKey(AlertID, tab), ColumnWidth[tab]);
    attributes.SetAttr("StartColumn", StartColumn);
    attributes.SetAttr("ShowDB", ShowDB);
    SaveUserOptions(attributes);
    attributes.SetAttr("Condition", attr_text::Write(Condition));
    return 1;
}
