/*
 * Loads, saves and checks the stored settings of a tick page, with its symbol and its watch list.
 * Three visitors pair stored keys with members of Values, and Load and Save both walk them, so
 * such a key is spelled in one place. Load brings the values into range whether or not the reading
 * succeeds; Normalize does so again, then stores the list and fills in a missing symbol. The
 * setters defined here refuse a value out of range instead of correcting it.
 */
#include "panes/tick/TickModeData.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/Frequency.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/StrUtil.h"
#include "pages/settings/StoredValues.h"
#include "services/StockList.h"
#include "services/StockMgr.h"

IMPLEMENT_DYNCREATE(CTickModeData, CModeData)

namespace {

// Load gives pages of a lower version ShowInd 0 and OldLadderType, whatever they contain. A page
// of version 110 keeps what it says.
constexpr int FirstVersionWithIndicator = 110;
constexpr int OldLadderType = 4;
constexpr int LargestZoom = 6;

// The span rests on the order of the numbers in SymbolTypes.h; the second test takes out the types
// inside it that have no tick page.
bool HasTickPage(int symbolType)
{
    return symbolType >= market::TypeStock && symbolType <= market::TypeBond
        && !market::IsTypeAmong(symbolType, 5, market::TypeOtherIndex, 21, 22, market::TypeAlertKey);
}

// Empty without a symbol hub or when no list comes of the id. ApplyParam then leaves the symbol as
// it was.
CString FirstSymbolOf(CListID id)
{
    CString symbol;
    if (auto list = GetSymbolHub() ? GetSymbolHub()->CreateStockList(&id) : nullptr)
        list->GetSymbolCodeText(0, symbol);
    return symbol;
}

// A value outside the bounds is dropped and the field keeps what it had: SetPVHZoom(7) leaves a
// zoom of 2 at 2, as LargestZoom is 6.
void StoreWithin(int& field, int value, int low, int high)
{
    if (value >= low && value <= high)
        field = value;
}

}

// A missing key of this group ends Load with an exception, so a new setting belongs in one of the
// other two groups, or pages saved before it no longer load completely. The visitor must accept
// members of different types, here int and bool.
template <class Visitor> void CTickModeData::ForEachRequiredField(Visitor visit)
{
    visit("LockSymbol", &Values::LockSymbol);
    visit("ShowTitle", &Values::ShowTitle);
    visit("Layout", &Values::Layout);
    visit("Subchart", &Values::Subchart);
    visit("ShowTab", &Values::ShowTab);
    visit("Chart", &Values::Chart);
    visit("YScale", &Values::YScale);
    visit("Percent", &Values::Percent);
    visit("YScaleL", &Values::YScaleL);
    visit("YScaleU", &Values::YScaleU);
    visit("YLabel", &Values::YLabel);
    visit("LineColor", &Values::LineColor);
    visit("ShowBenchmark", &Values::ShowBenchmark);
    visit("Volume", &Values::Volume);
    visit("VolumeScale", &Values::VolumeScale);
    visit("Ind", &Values::Ind);
}

// Optional when read, always written.
template <class Visitor> void CTickModeData::ForEachUsualField(Visitor visit)
{
    visit("ShowGroupInfo", &Values::ShowGroupInfo);
    visit("TabAlignType", &Values::TabAlignType);
    visit("ShowInd", &Values::ShowInd);
    visit("PVHFreq", &Values::PVHFreq);
    visit("OddTSSimulate", &Values::OddTSSimulate);
    visit("CycleTime", &Values::CycleTime);
    visit("LineWidth", &Values::LineWidth);
    visit("SymbolCycleTime", &Values::SymbolCycleTime);
    visit("ShowSymbolID", &Values::ShowSymbolID);
    visit("BAVertical", &Values::BAVertical);
    visit("BAShow", &Values::BAShow);
    visit("ShowMOPrice", &Values::ShowMOPrice);
    visit("OpenBAMarket", &Values::OpenBAMarket);
    visit("StockSimBtnState", &Values::StockSimBtnState);
    visit("OddPriceDif", &Values::OddPriceDif);
    visit("OddPrice", &Values::OddPrice);
    visit("ShowTickChartForOdd", &Values::ShowTickChartForOdd);
    visit("ShowHighLowPriceForOdd", &Values::ShowHighLowPriceForOdd);
    visit("ChartCoordTypeForOdd", &Values::ChartCoordTypeForOdd);
    visit("ShowOddPriceDifForOdd", &Values::ShowOddPriceDifForOdd);
}

// Optional when read, written only when they differ from their defaults.
template <class Visitor> void CTickModeData::ForEachRareField(Visitor visit)
{
    // Since defaults are not written, changing one in Values also changes what saved pages without
    // the key mean.
    visit("BestBuySellQdtType", &Values::BestBuySellQdtType);
    visit("PVHZoom", &Values::PVHZoom);
    visit("FreqType", &Values::FreqType);
    visit("Rotate", &Values::Rotate);
    visit("RotatePaneID", &Values::RotatePaneID);
    visit("SelectRotatePaneID", &Values::SelectRotatePaneID);
    visit("SymbolRotate", &Values::SymbolRotate);
    visit("TickDerivedGridSortedCol", &Values::TickDerivedGridSortedCol);
    visit("TickDerivedGridSortedState", &Values::TickDerivedGridSortedState);
    visit("TickCompareGridSortedCol", &Values::TickCompareGridSortedCol);
    visit("TickCompareGridSortedState", &Values::TickCompareGridSortedState);
    visit("RankType", &Values::RankType);
    visit("ShowAlertPrice", &Values::ShowAlertPrice);
    visit("ShowMaxMinPrice", &Values::ShowMaxMinPrice);
    visit("ShowCDP", &Values::ShowCDP);
    visit("ShowAvgLine", &Values::ShowAvgLine);
    visit("ShowPriceDiff", &Values::ShowPriceDiff);
    visit("ShowMaxMinuteVol", &Values::ShowMaxMinuteVol);
    visit("HtmlSetting", &Values::HtmlSetting);
    visit("LatestAtTop", &Values::LatestAtTop);
    visit("BAMarket", &Values::BAMarket);
    visit("TSEMarket", &Values::TSEMarket);
    visit("SubMarket", &Values::SubMarket);
    visit("PreMarketSim", &Values::PreMarketSim);
    visit("NoUpDown", &Values::NoUpDown);
    visit("HTType", &Values::HTType);
}

void CTickModeData::CopyFrom(const CModeData& sameClass)
{
    CModeData::CopyFrom(sameClass);
    // The cast to a reference throws std::bad_cast for an object of another class; the base part
    // has been copied by then.
    m_values = dynamic_cast<const CTickModeData&>(sameClass).m_values;
}

void CTickModeData::TakeSheetValues(const CTickModeData& edited)
{
    // The fold assigns through each member's own pointer type, so one call can mix int, bool and
    // vector members. What is not listed, such as PVHZoom or the benchmark lists, stays as it is.
    auto take = [&](auto... fields) { ((m_values.*fields = edited.m_values.*fields), ...); };
    m_font = edited.m_font;
    take(&Values::LockSymbol, &Values::ShowSymbolID, &Values::SymbolRotate, &Values::SymbolCycleTime, &Values::Layout,
        &Values::Subchart, &Values::ShowTab, &Values::TabAlignType, &Values::Rotate, &Values::CycleTime,
        &Values::ShowTitle, &Values::ShowGroupInfo, &Values::RotatePaneID, &Values::SelectRotatePaneID, &Values::Chart,
        &Values::YScale, &Values::Percent, &Values::YLabel, &Values::LineColor, &Values::LineWidth,
        &Values::ShowBenchmark, &Values::Volume, &Values::VolumeScale, &Values::ShowInd, &Values::ShowMOPrice,
        &Values::ShowAlertPrice, &Values::ShowMaxMinPrice, &Values::ShowCDP, &Values::ShowAvgLine,
        &Values::ShowPriceDiff, &Values::ShowMaxMinuteVol, &Values::OddPriceDif, &Values::OddPrice);
}

void CTickModeData::Normalize()
{
    CModeData::Normalize();
    BringIntoRange();
    StoreWatchList();
    // A page with an explicit list gets neither of the steps below: no first symbol and no
    // replaced exchange code.
    if (GetListID(FALSE)->GetType() == ListExplicit)
        return;
    if (m_values.SymbolID.IsEmpty() && GetSymbolHub())
        GetSymbolHub()->GetFirstListSymbol(m_values.SymbolID, GetListID(TRUE));
    CQOSymbolListMgr::ReplaceSymbolListExchID(m_values.SymbolID, "TE", "TW");
}

// A page file may say anything.
void CTickModeData::BringIntoRange()
{
    // Both bounds belong to the range, so TabAlignType may be 1 or 2.
    auto keepWithin = stored_values::KeepWithin(m_values);
    keepWithin(&Values::Layout, LayoutSingle, LayoutHongKong);
    keepWithin(&Values::Subchart, ChildChart, LastChildType);
    keepWithin(&Values::TabAlignType, TabsAtTop, TabsAtBottom);
    keepWithin(&Values::CycleTime, 1, LongestCycleSeconds);
    keepWithin(&Values::SymbolCycleTime, 1, LongestCycleSeconds);
    keepWithin(&Values::YScale, ScaleBySymbol, ScaleSymmetric);
    keepWithin(&Values::Percent, 1, 100);
    keepWithin(&Values::LineWidth, 1, 10);
    keepWithin(&Values::Volume, VolumeNone, VolumeInside);
    keepWithin(&Values::PVHFreq, 1, 2);
    keepWithin(&Values::BestBuySellQdtType, 3, 4);
    keepWithin(&Values::PVHZoom, 0, LargestZoom);
    // Here CFrequencyUtility decides instead of two bounds, and a refused number gives way to the
    // default in Values.
    if (!CFrequencyUtility::IsValid(m_values.FreqType))
        m_values.FreqType = Values().FreqType;
}

// Resets more than the font: the watch list becomes a user list with an empty id, and the symbol
// is cleared.
void CTickModeData::ResetFont()
{
    CModeData::ResetFont();
    m_values.WatchListID = CListID(ListUser, {});
    ClearActiveSymbol();
}

int CTickModeData::Load(IAttrSet* set, int version)
try {
    CAttrSetHelper attributes(set);
    auto readOptional = stored_values::ReadOptional(attributes, m_values);

    LoadFont(attributes);
    readOptional("SymbolID", &Values::SymbolID);
    // Kept apart because Normalize may fill in SymbolID later; CheckActiveSymbol needs to know
    // what the page itself named.
    m_values.LoadedSymbolID = m_values.SymbolID;
    m_values.WatchListID = LoadListID(attributes, "WatchListID");
    ForEachRequiredField([&](const char* key, auto field) { attributes.GetAttr(key, m_values.*field); });
    ForEachUsualField(readOptional);
    ForEachRareField(readOptional);
    LoadUserOptions(attributes);
    attributes.GetOptionalAttr("UserSubMode", UserSubMode, 0);
    attributes.GetOptionalAttr("SyncTradeBar", SyncTradeBar, 0);
    // Has to follow the visitors, which would otherwise overwrite both values with those of the
    // old page.
    if (version < FirstVersionWithIndicator) {
        m_values.ShowInd = 0;
        m_values.BestBuySellQdtType = OldLadderType;
    }
    BringIntoRange();
    return 1;
} catch (const CAttrSetException&) {
    // What was read before the failure stays in m_values, so it needs the same check as after a
    // complete load.
    BringIntoRange();
    return 0;
}

int CTickModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    auto write = stored_values::Write(attributes, m_values);

    SaveFont(attributes);
    // Otherwise the page is written without symbol and list. SymbolID is optional when read, so
    // its absence does not make Load fail.
    if (IsInit()) {
        attributes.SetAttr("SymbolID", m_values.SymbolID);
        attributes.SetAttr("WatchListID", m_values.WatchListID.ToString());
    }
    ForEachRequiredField(write);
    ForEachUsualField(write);
    ForEachRareField(stored_values::WriteChanged(attributes, m_values));
    SaveUserOptions(attributes);
    // Left out when 0, the value that Load assumes for a missing key.
    if (UserSubMode)
        attributes.SetAttr("UserSubMode", UserSubMode);
    if (SyncTradeBar)
        attributes.SetAttr("SyncTradeBar", SyncTradeBar);
    return 1;
}

// Takes a symbol, a list id, or both with a bar between them; what follows a semicolon is cut off.
// From "ABC|XYZ" the symbol is ABC, and XYZ is ignored because it has no comma. From "XYZ" alone
// the symbol is XYZ.
void CTickModeData::ApplyParam(const CString& text, BOOL honourLock)
{
    auto rest = CStrUtil::GetSubstringBefore(text, ";");
    CString symbol;
    if (int bar = rest.Find('|'); bar >= 0) {
        symbol = rest.Left(bar);
        rest = rest.Mid(bar + 1);
    }
    // A comma marks a list id, but not at the very start, where nothing stands before it.
    if (rest.Find(',') <= 0) {
        if (symbol.IsEmpty())
            symbol = rest;
    } else if (CListID list; list.FromString(rest)) {
        // The list is taken on a locked page too; the lock is asked only about the symbol.
        SetListID(list);
        if (symbol.IsEmpty())
            symbol = FirstSymbolOf(list);
    }
    // A symbol that is still empty here changes nothing, as SetActiveSymbol does not store it
    // without force.
    if (!(honourLock && GetLockSymbol()) && symbol.CompareNoCase(m_values.SymbolID) != 0)
        SetActiveSymbol(symbol, FALSE);
}

void CTickModeData::ApplyUserOptions()
{
    CModeData::ApplyUserOptions();
    // Unless the page prescribes its tabs both selections go, and GetRotateList returns an empty
    // list.
    if (!UserSubMode) {
        m_values.RotatePaneID.clear();
        m_values.SelectRotatePaneID.clear();
    }
}

// The argument makes no difference here: any list but an explicit one is refreshed at each call.
// The pointer leads into m_values, so what a caller changes through it changes the settings.
CListID* CTickModeData::GetListID(BOOL refresh)
{
    if (m_values.WatchListID.GetType() != ListExplicit)
        RefreshListID(m_values.WatchListID);
    return &m_values.WatchListID;
}

void CTickModeData::ResolveWatchList()
{
    LoadListIDSymbols(*GetListID(FALSE));
}

BOOL CTickModeData::GetActiveSymbol(CString& out)
{
    out = m_values.SymbolID;
    return TRUE;
}

// With force the symbol is stored unexamined, even an empty one. Otherwise it must be known and of
// a type with a tick page, and checkOnly must be off. TRUE without force means that the symbol is
// known, not that it was stored; callers compare GetSymbolID before and after to learn that.
BOOL CTickModeData::SetActiveSymbol(const CString& symbol, BOOL force, BOOL checkOnly)
{
    auto type = force || symbol.IsEmpty() ? std::nullopt : GetSymbolType(symbol);
    if (force || (type && HasTickPage(*type) && !checkOnly))
        m_values.SymbolID = symbol;
    return force || type;
}

BOOL CTickModeData::IsActiveSymbolValid(const CString& symbol)
{
    return GetSymbolType(symbol).has_value();
}

// Drops a symbol that was filled in later, for example by Normalize from the list, when the page
// file named none.
void CTickModeData::CheckActiveSymbol()
{
    if (m_values.LoadedSymbolID.IsEmpty())
        ClearActiveSymbol();
}

// SelectRotatePaneID goes first; RotatePaneID counts only while that is empty.
const std::vector<UINT>& CTickModeData::GetRotateList() const
{
    return m_values.SelectRotatePaneID.empty() ? m_values.RotatePaneID : m_values.SelectRotatePaneID;
}

// Null for an index other than 0 and 1.
CBenchList* CTickModeData::GetBenchmarkList(int index)
{
    auto& lists = m_values.BenchmarkLists;
    return index >= 0 && index < std::ssize(lists) ? &lists[index] : nullptr;
}

CTickModeData::GridSort CTickModeData::GetGridSortState(int childType) const
{
    if (childType == ChildRelated)
        return { m_values.TickDerivedGridSortedCol, m_values.TickDerivedGridSortedState };
    if (childType == ChildReferences)
        return { m_values.TickCompareGridSortedCol, m_values.TickCompareGridSortedState };
    // Other children have no stored order and get column -1 with state 0.
    return {};
}

void CTickModeData::SetGridSortState(int column, int state, int childType)
{
    if (childType == ChildRelated) {
        m_values.TickDerivedGridSortedCol = column;
        m_values.TickDerivedGridSortedState = state;
    } else if (childType == ChildReferences) {
        m_values.TickCompareGridSortedCol = column;
        m_values.TickCompareGridSortedState = state;
    }
}

void CTickModeData::SetTabAlignType(int value)
{
    StoreWithin(m_values.TabAlignType, value, TabsAtTop, TabsAtBottom);
}

void CTickModeData::SetPVHFreq(int value)
{
    StoreWithin(m_values.PVHFreq, value, 1, 2);
}

void CTickModeData::SetPVHZoom(int value)
{
    StoreWithin(m_values.PVHZoom, value, 0, LargestZoom);
}

void CTickModeData::SetBestBuySellQdtType(int value)
{
    StoreWithin(m_values.BestBuySellQdtType, value, 3, 4);
}

void CTickModeData::SetRankType(int value)
{
    StoreWithin(m_values.RankType, value, 1, 2);
}
