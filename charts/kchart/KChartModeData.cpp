/*
 * Keeps the settings of a K-line pane: a set of chart areas for each frequency, and with them the
 * symbol, watch list, zoom and display options. KChartAreas works out from switches and layout
 * states which areas are visible. Load starts from built-in defaults and lays the stored values
 * over them, translating older versions; Save writes chart areas only where they differ from those
 * defaults. Load does not check ranges, which is left to Normalize, while LoadGraSet does it
 * itself. Texts with a symbol, a list and options are taken apart by TakeSymbolParam and
 * ApplyOptionParam.
 */
#include "charts/kchart/KChartModeData.h"

#include "libs/files/AttrSet.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/StrUtil.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "util/TextLists.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CKChartModeData, CModeData)

namespace {

using Settings = CKChartModeData;

constexpr int LastVersionWithOldNumbers = 111; // 20 minutes had the number that quarters have now
constexpr int LastVersionWithOneChart = 108; // for all frequencies
constexpr int WidestLine = 5, MostBlankSlots = 200, LongestCycleSeconds = 3600;
constexpr int NarrowestInspector = 60, WidestInspector = 600;
constexpr int DefaultSeriesId = 27;

struct Zoom {
    int level;
    int barWidth;
};
// Ordered by bar width, not by level: level 21 is the narrowest and stands before level 0.
// StepZoom therefore moves by place in this table, and a new width belongs where it fits by size,
// with any unused level.
constexpr Zoom Zooms[] = { { 21, 1 }, { 0, 3 }, { 1, 4 }, { 2, 6 }, { 3, 8 }, { 4, 10 }, { 5, 12 }, { 6, 14 },
    { 7, 16 }, { 8, 18 }, { 9, 20 }, { 10, 22 }, { 11, 24 }, { 12, 27 }, { 13, 30 }, { 14, 33 }, { 15, 36 }, { 16, 39 },
    { 17, 42 }, { 18, 46 }, { 19, 50 }, { 20, 54 } };

// Frequencies count from 1 and array places from 0. An invalid frequency gets the place of days,
// so callers need no check of their own.
size_t PlaceOf(int frequency)
{
    return static_cast<size_t>((CFrequencyUtility::IsValid(frequency) ? frequency : FreqDay) - 1);
}

KChartAreas MakeDefaultAreas(int frequency)
{
    constexpr int Shown[] = { IndicatorVolume, IndicatorMACD, IndicatorKD };
    KChartAreas areas;
    SetDefaultMAPeriods(frequency, areas.main);
    for (size_t slot = 0; slot < areas.subs.size(); ++slot) {
        areas.subs[slot] = MakeSubSetting(frequency, slot < std::size(Shown) ? Shown[slot] : IndicatorRSI);
        // The first three slots are shown. The others get RSI as their setting but stay off, the
        // news slot among them.
        areas.subs[slot].SubChart = slot < std::size(Shown);
    }
    return areas;
}

const auto& GetDefaultAreas()
{
    // Built once, at the first call, and shared from then on. The frequency counts up from 1 along
    // the array, which is the order PlaceOf expects.
    static const auto all = [] {
        std::array<KChartAreas, CFrequencyUtility::size> made;
        for (int frequency = 1; auto& areas : made)
            areas = MakeDefaultAreas(frequency++);
        return made;
    }();
    return all;
}

// Optional when read, always written.
void ForEachOption(auto visit)
{
    // Load and Save both walk this list, so a key and its member are paired in one place, and an
    // option added here is read and written without further change.
    visit("ShowGrid", &Settings::ShowGrid);
    visit("LineWidth", &Settings::LineWidth);
    visit("SymbolRotate", &Settings::SymbolRotate);
    visit("SymbolCycleTime", &Settings::SymbolCycleTime);
    visit("ShowSymbolID", &Settings::ShowSymbolID);
    visit("ShowHighLowPrice", &Settings::ShowHighLowPrice);
    visit("FixedShowInspectWnd", &Settings::FixedShowInspectWnd);
    visit("InspWndWidth", &Settings::InspWndWidth);
    visit("ShowPan", &Settings::ShowPan);
    visit("ShowDR", &Settings::ShowDR);
    visit("ShowTickSignal", &Settings::ShowTickSignal);
}

// Written only when they differ from their defaults.
void ForEachRareOption(auto visit)
{
    // Leaving out a default loses nothing, because reading a missing key gives the default again.
    // Changing a default thus also changes the pages that relied on it.
    visit("NullSize", &Settings::NullSize);
    visit("TickNullSize", &Settings::TickNullSize);
    visit("UserDualSymbol", &Settings::UserDualSymbol);
    visit("SyncTradeBar", &Settings::SyncTradeBar);
}

// `number`: the frequency less one; empty for the chart that old pages had for all of them.
AttrSetPtr GetMainElement(IAttrSet* set, const CString& number)
{
    return set->GetChildSet("Main" + number);
}

AttrSetPtr GetSubElement(IAttrSet* set, const CString& number, size_t slot)
{
    // The sub charts of a frequency share one element name and are told apart by their Index
    // attribute.
    return set->GetChildSet("Sub" + number, "Index", attr_text::Write(static_cast<int>(slot)));
}

CString NumberOf(int frequency)
{
    // Frequency 1 is stored as "0", so its main chart is "Main0".
    return attr_text::Write(frequency - 1);
}

// What has no element stays as it is.
void ReadAreas(IAttrSet* set, const CString& number, int version, const KChartAreas& defaults, KChartAreas& areas)
{
    // Callers rely on areas keeping their values when there is no element: LoadChartSettings first
    // puts defaults, or the common chart of old pages, into them and reads over that.
    if (auto element = GetMainElement(set, number))
        areas.main.ReadMainSetting(element.get(), version, defaults.main);
    for (size_t slot = 0; slot < areas.subs.size(); ++slot) {
        if (auto element = GetSubElement(set, number, slot))
            areas.subs[slot].ReadSubSetting(element.get(), version, defaults.subs[slot]);
    }
}

int ReadToken(const CStringArray& tokens, int index, int otherwise)
{
    // Only a missing token gives `otherwise`. One that is there but holds no number becomes 0, as
    // atoi has it.
    return index < tokens.GetSize() ? std::atoi(tokens[index]) : otherwise;
}

CString GetFirstSymbolOf(CListID list)
{
    CString symbol;
    if (auto symbols = GetSymbolHub() ? GetSymbolHub()->CreateStockList(&list) : nullptr)
        symbols->GetSymbolCodeText(0, symbol);
    return symbol;
}

}

// ---- The areas of one frequency -----------------------------------------------------------------------------------

int KChartAreas::GetMainChartType() const
{
    // Only the indicator slots count, so a news area alone does not let the main chart be hidden;
    // candles are shown instead.
    bool hasSubChart
        = std::any_of(subs.begin(), subs.begin() + IndicatorSlotCount, [](auto& sub) { return sub.IsShown(); });
    return main.GetType() == ChartHidden && !hasSubChart ? ChartCandles : main.GetType();
}

// The type without regard to a magnified area: the layout is put back on a copy, and these areas
// keep theirs.
int KChartAreas::GetChosenType() const
{
    auto whole = *this;
    whole.ResetLayoutChanged();
    return whole.GetMainChartType();
}

std::vector<int> KChartAreas::GetShownSlots() const
{
    std::vector<int> slots;
    for (int slot = 0; slot <= NewsSlot; ++slot) {
        if (subs[slot].IsShown())
            slots.push_back(slot);
    }
    return slots;
}

int KChartAreas::CountShownAreas() const
{
    return IsMainChartShown() + static_cast<int>(GetShownSlots().size());
}

std::optional<int> KChartAreas::GetSlotOfArea(int area) const
{
    auto slots = GetShownSlots();
    // Area 0 is the main chart, and the shown slots follow from 1. With slots 0 and 2 shown, area
    // 2 is slot 2, and area 3 gives nothing.
    return area >= 1 && area <= std::ssize(slots) ? std::optional(slots[area - 1]) : std::nullopt;
}

std::optional<int> KChartAreas::InsertSubChart(int behindArea, const CKChartSubSetting& sub)
{
    auto slots = std::span(subs).first(IndicatorSlotCount);
    // All indicator slots are in use, and nothing is changed. The news slot is outside this span
    // and is never taken.
    if (std::ranges::all_of(slots, &CKChartSubSetting::SubChart))
        return {};
    // Moves the slots in use to the front in their order, takes the first free one and rotates it
    // into place. With A on, B off, C on and behindArea 1: the partition gives A C B, the new
    // chart N replaces B, and the rotation gives A N C. The result is 2, the place 1 plus one for
    // the main chart.
    auto unused = std::ranges::stable_partition(slots, &CKChartSubSetting::SubChart).begin();
    auto place = slots.begin() + std::clamp<std::ptrdiff_t>(behindArea, 0, unused - slots.begin());
    *unused = sub;
    unused->SubChart = true;
    std::rotate(place, unused, unused + 1);
    // The old height ratios were for another set of areas.
    ResetHeights();
    return static_cast<int>(place - slots.begin()) + 1;
}

void KChartAreas::ResetHeights()
{
    main.YRatio = 0;
    for (auto& sub : subs)
        sub.YRatio = 0;
}

bool KChartAreas::IsLayoutChanged() const
{
    // Asking the main chart is enough: SetLayoutFocus sets it to hidden or alone, never to normal,
    // and ResetLayoutChanged puts all areas back together.
    return main.LayoutState != AreaNormal;
}

void KChartAreas::ResetLayoutChanged()
{
    main.LayoutState = AreaNormal;
    for (auto& sub : subs)
        sub.LayoutState = AreaNormal;
}

void KChartAreas::SetLayoutFocus(std::optional<int> slot)
{
    if (slot && (*slot < 0 || *slot > NewsSlot))
        return;
    main.LayoutState = slot ? AreaHidden : AreaAlone;
    // An empty `slot` equals no number, so with the focus on the main chart every sub chart is
    // hidden.
    for (int each = 0; auto& sub : subs)
        sub.LayoutState = each++ == slot ? AreaAlone : AreaHidden;
}

// ---- The pane's settings ------------------------------------------------------------------------------------------

CKChartModeData::CKChartModeData()
    : m_areas(GetDefaultAreas())
{
    m_mode = ModeKChart;
}

KChartAreas& CKChartModeData::GetAreas(int frequency)
{
    return m_areas[PlaceOf(frequency)];
}

const KChartAreas& CKChartModeData::GetAreas(int frequency) const
{
    return m_areas[PlaceOf(frequency)];
}

CKChartSubSetting* CKChartModeData::GetSubSetting(int frequency, int slot)
{
    // A wrong slot gives null, unlike a wrong frequency, which falls back to days.
    return slot >= 0 && slot <= NewsSlot ? &GetAreas(frequency).subs[slot] : nullptr;
}

void CKChartModeData::SetMainChartTypeAll(int type)
{
    // A type out of range leaves each frequency with the one it had.
    for (auto& areas : m_areas)
        areas.main.Type = type >= 0 && type < MainChartTypeCount ? type : areas.main.Type;
}

void CKChartModeData::SetMainChartCoordAll(int coord)
{
    for (auto& areas : m_areas)
        areas.main.Coord = coord == CoordLinear || coord == CoordLogarithmic ? coord : areas.main.Coord;
}

void CKChartModeData::SetTLBAll(int lines)
{
    for (auto& areas : m_areas)
        areas.main.TLB = lines;
}

void CKChartModeData::SetOXAll(int index, int value)
{
    for (auto& areas : m_areas) {
        if (index >= 0 && index < std::ssize(areas.main.OX))
            areas.main.OX[index] = value;
    }
}

void CKChartModeData::CopyChartSettingsFrom(const CKChartModeData& other)
{
    // Everything comes from the other settings except the compared symbols, which are put back
    // frequency by frequency from the old areas that the exchange returned.
    auto own = std::exchange(m_areas, other.m_areas);
    for (size_t place = 0; auto& areas : m_areas)
        areas.main.CompareSymbol = own[place++].main.CompareSymbol;
}

void CKChartModeData::SetCompareSymbolAll(const CString& symbol)
{
    for (auto& areas : m_areas)
        areas.main.CompareSymbol = symbol;
}

CString CKChartModeData::GetCompareSymbol() const
{
    auto& own = GetAreas().main.CompareSymbol;
    // The areas of ticks hold the symbol that serves any frequency without one of its own.
    return own.IsEmpty() ? GetAreas(FreqTick).main.CompareSymbol : own;
}

void CKChartModeData::EnsureCompareSymbol()
{
    auto* hub = GetSymbolHub();
    // A symbol at ticks means that this has been done before, since the loop below fills the empty
    // ones of all frequencies together.
    if (!hub || !GetAreas(FreqTick).main.CompareSymbol.IsEmpty())
        return;
    CString symbol;
    CListID list = WatchListID;
    // The benchmark of the symbol comes first, then the first symbol of the watch list. The list
    // is passed as a copy, so WatchListID cannot change here.
    if (!hub->GetBenchmarkSymbol(SymbolID, symbol) && !hub->GetFirstListSymbol(symbol, &list))
        return;
    for (auto& areas : m_areas) {
        if (areas.main.CompareSymbol.IsEmpty()) // another may have been chosen for one frequency
            areas.main.CompareSymbol = symbol;
    }
}

TAIndexParam CKChartModeData::GetTAIndexParam(int frequency, int slot, int id) const
{
    auto& subs = GetAreas(frequency).subs;
    // A slot's own parameters count only while it is shown with this very indicator. Otherwise the
    // defaults for the indicator at this frequency are given.
    bool showsIt = slot >= 0 && slot <= NewsSlot && subs[slot].IsShown() && subs[slot].GetIndicator() == id;
    return (showsIt ? subs[slot] : MakeSubSetting(frequency, id)).GetParams();
}

int CKChartModeData::GetBarWidth() const
{
    auto* zoom = std::ranges::find(Zooms, StatusIdx, &Zoom::level);
    // Zero stands for a level that is not in the table; BringIntoRange takes it as the sign to
    // reset the zoom.
    return zoom == std::end(Zooms) ? 0 : zoom->barWidth;
}

bool CKChartModeData::StepZoom(int step)
{
    auto place = std::ranges::find(Zooms, StatusIdx, &Zoom::level) - Zooms;
    // An unknown level or a step past either end changes nothing. From level 0, at place 1, a step
    // of -1 leads to place 0 and so to level 21; another one is refused.
    if (place == std::ssize(Zooms) || place + step < 0 || place + step >= std::ssize(Zooms))
        return false;
    StatusIdx = Zooms[place + step].level;
    return true;
}

// ---- Symbol and list ----------------------------------------------------------------------------------------------

CListID* CKChartModeData::GetListID(BOOL refresh)
{
    RefreshListID(WatchListID);
    return &WatchListID;
}

BOOL CKChartModeData::GetActiveSymbol(CString& out)
{
    // Without a symbol `out` keeps what the caller had in it.
    if (!SymbolID.IsEmpty())
        out = SymbolID;
    return !SymbolID.IsEmpty();
}

BOOL CKChartModeData::SetActiveSymbol(const CString& symbol, BOOL force, BOOL mustBeKnown)
{
    // An unknown symbol is refused only if it must be known and is not forced. The old symbol then
    // stays.
    if (!force && mustBeKnown && !IsActiveSymbolValid(symbol))
        return FALSE;
    SymbolID = symbol;
    return TRUE;
}

BOOL CKChartModeData::IsActiveSymbolValid(const CString& symbol)
{
    return GetSymbolType(symbol).has_value();
}

void CKChartModeData::CheckActiveSymbol()
{
    // With no symbol stored in the page, one that Normalize took from the watch list is dropped
    // again.
    if (m_storedSymbol.IsEmpty())
        SymbolID.Empty();
}

void CKChartModeData::ResetFont()
{
    CModeData::ResetFont();
    WatchListID = CListID(ListUser, {});
    SymbolID.Empty();
}

void CKChartModeData::ApplyUserOptions()
{
    CModeData::ApplyUserOptions();
    InspWndWidth = DefaultInspectorWidth;
    // Unless the user's compared symbol is to be kept, all are emptied, which also lets
    // EnsureCompareSymbol choose again.
    if (!UserDualSymbol)
        SetCompareSymbolAll({});
}

// ---- Page addresses -----------------------------------------------------------------------------------------------

// "<symbol>", "<list id>" or "<symbol>|<list id>": takes the list, gives the symbol.
CString CKChartModeData::TakeSymbolParam(const CString& text)
{
    int bar = text.Find('|');
    CString symbol = bar > 0 ? text.Left(bar) : CString(), rest = bar > 0 ? text.Mid(bar + 1) : text;
    // A comma past the first character marks a list id. "A" gives A; "A|1,2" sets the list and
    // gives A; "1,2" sets the list and gives its first symbol. A bar at the very start does not
    // count as a separator.
    if (rest.Find(',') <= 0)
        return bar > 0 ? symbol : rest;
    CListID list;
    if (!list.FromString(rest))
        return symbol;
    SetListID(list);
    return bar > 0 ? symbol : GetFirstSymbolOf(list);
}

void CKChartModeData::ApplyParam(const CString& text, BOOL honourLock)
{
    auto symbol = TakeSymbolParam(CStrUtil::GetSubstringBefore(text, ";"));
    // The lock holds back only the symbol. A list in the text has been taken over by then, and the
    // options are applied in any case.
    if (!symbol.IsEmpty() && !(honourLock && LockSymbol))
        SetActiveSymbol(symbol, FALSE, TRUE);
    ApplyOptionParam(CStrUtil::GetSubstringAfter(text, ";"));
}

void CKChartModeData::ApplySymbolParam(const CString& text)
{
    // The compared symbol comes after the symbol has been accepted, because the benchmark is
    // looked up by SymbolID.
    if (auto symbol = TakeSymbolParam(text); !symbol.IsEmpty() && SetActiveSymbol(symbol, FALSE, TRUE))
        EnsureCompareSymbol();
}

// For the chart of days: "M_<type>_<coord>", "S<slot>_<id>_<four parameters>[_<text>]" and "N" (news), between commas.
void CKChartModeData::ApplyOptionParam(const CString& text)
{
    CStringArray items;
    SplitToArray(text, &items, ',', TRUE);
    auto& days = GetAreas(FreqDay);
    if (!text.IsEmpty())
        days.ResetLayoutChanged();
    // One sub chart in the text is enough to switch off all the present ones, so that the text
    // alone decides which are shown. A text with only a main chart leaves them alone.
    if (std::ranges::any_of(items, [](const CString& item) { return item[0] == 'S'; })) {
        for (auto& sub : days.subs)
            sub.SubChart = false;
    }
    for (auto& item : items) {
        CStringArray tokens;
        SplitToArray(item, &tokens, '_', TRUE);
        if (item[0] == 'M') {
            int type = ReadToken(tokens, 1, ChartCandles);
            days.main.Type = type >= 0 && type < MainChartTypeCount ? type : ChartCandles;
            days.main.Coord = ReadToken(tokens, 2, CoordLinear) == CoordLogarithmic ? CoordLogarithmic : CoordLinear;
        } else if (item[0] == 'N') {
            GetAreas().subs[NewsSlot].SubChart = true;
        } else if (auto* sub
            = item[0] == 'S' && item.GetLength() > 1 ? GetSubSetting(FreqDay, item[1] - '0') : nullptr) {
            *sub = MakeSubSetting(FreqDay, ReadToken(tokens, 1, DefaultSeriesId));
            // The parameters are tokens 2 to 5, and a missing one keeps the default just set.
            // "S1_5_10" puts indicator 5 into slot 1 with 10 as its first parameter and defaults
            // for the other three.
            for (int index = 2; int& parameter : sub->nParam)
                parameter = ReadToken(tokens, index++, parameter);
            if (constexpr int TextToken = 6; tokens.GetSize() > TextToken)
                sub->Param = tokens[TextToken];
        }
    }
}

// ---- Storing ------------------------------------------------------------------------------------------------------

void CKChartModeData::Normalize()
{
    CModeData::Normalize();
    BringIntoRange();
    SaveUserSymbolList(WatchListID);
    // The list is taken after BringIntoRange and before the symbol is settled. A page without a
    // symbol gets the first one of its list, except when that list is explicit or there is no
    // symbol hub.
    auto list = *GetListID(FALSE);
    if (SymbolID.IsEmpty() && list.GetType() != ListExplicit && GetSymbolHub())
        GetSymbolHub()->GetFirstListSymbol(SymbolID, &list);
    CQOSymbolListMgr::ReplaceSymbolListExchID(SymbolID, "TE", "TW");
}

// A page file may say anything.
void CKChartModeData::BringIntoRange()
{
    if (!CFrequencyUtility::IsValid(Freq))
        Freq = FreqDay;
    if (GetBarWidth() == 0)
        ResetZoom();
    LineWidth = std::clamp(LineWidth, 1, WidestLine);
    SymbolCycleTime = std::clamp(SymbolCycleTime, 1, LongestCycleSeconds);
    InspWndWidth = std::clamp(InspWndWidth, NarrowestInspector, WidestInspector);
    NullSize = std::clamp(NullSize, 0, MostBlankSlots);
    TickNullSize = std::clamp(TickNullSize, 0, MostBlankSlots);
    // Brings the vector to exactly four entries: stored ones stay, missing ones become 1 and
    // further ones are dropped.
    ShowPan.resize(4, 1);
    for (int frequency = 1; auto& areas : m_areas) {
        for (auto& sub : areas.subs) {
            // A -1 among the first three parameters makes the whole set count as unset, and all of
            // them are replaced by the indicator's defaults, not just the one.
            if (std::count(sub.nParam.begin(), sub.nParam.begin() + 3, -1))
                sub.SetParams(MakeSubSetting(frequency, sub.GetIndicator()).GetParams());
        }
        // Makes the fallback to candles permanent for a hidden main chart with no indicator chart.
        // In a changed layout areas are hidden only for the time being, so the chosen type must
        // not be overwritten then.
        if (!areas.IsLayoutChanged())
            areas.main.Type = areas.GetMainChartType();
        ++frequency;
    }
}

// A store exception ends the reading with 0. What was read until then stays in the members, so a
// caller should not go on with this object as if it were untouched.
int CKChartModeData::Load(IAttrSet* set, int version)
try {
    const CKChartModeData defaults;
    CAttrSetHelper attributes(set);
    auto readOptional
        = [&](const char* key, auto member) { attributes.GetOptionalAttr(key, this->*member, defaults.*member); };
    LoadFont(attributes);
    readOptional("SymbolID", &Settings::SymbolID);
    // Keeps what the page itself said, because SymbolID may be filled in later; CheckActiveSymbol
    // compares against this.
    m_storedSymbol = SymbolID;
    WatchListID = LoadListID(attributes, "WatchListID");
    readOptional("StatusIdx", &Settings::StatusIdx);
    attributes.GetAttr("ShowTitle", ShowTitle);
    attributes.GetAttr("LockSymbol", LockSymbol);
    attributes.GetAttr("Freq", Freq);
    bool hasOldNumbers = version <= LastVersionWithOldNumbers;
    // In those versions the number meant 20 minutes. LoadChartSettings makes the same translation
    // for the charts.
    if (hasOldNumbers && Freq == FreqQuarter)
        Freq = FreqMin20;
    if (Freq == FreqTick)
        Freq = FreqMin1;
    ForEachOption(readOptional);
    ForEachRareOption(readOptional);
    LoadUserOptions(attributes);
    LoadChartSettings(set, version, hasOldNumbers);
    return 1;
} catch (const CAttrSetException&) {
    return 0;
}

void CKChartModeData::LoadChartSettings(IAttrSet* set, int version, bool hasOldNumbers)
{
    auto& defaults = GetDefaultAreas();
    m_areas = defaults;
    // The one chart of such pages has an element without a number. It is read over the defaults of
    // days and copied to all frequencies; numbered elements, read next, still override it.
    if (version <= LastVersionWithOneChart) {
        auto& days = defaults[PlaceOf(FreqDay)];
        auto common = days;
        ReadAreas(set, {}, version, days, common);
        m_areas.fill(common);
    }
    for (int frequency = 1; frequency <= CFrequencyUtility::size; ++frequency) {
        // With old numbers the element of quarters holds the chart of 20 minutes. It is skipped
        // here, so quarters keep what they started with, and is read into the right areas after
        // the loop, where it has the last word.
        if (!hasOldNumbers || frequency != FreqQuarter)
            ReadAreas(set, NumberOf(frequency), version, defaults[PlaceOf(frequency)], GetAreas(frequency));
    }
    if (hasOldNumbers)
        ReadAreas(set, NumberOf(FreqQuarter), version, defaults[PlaceOf(FreqMin20)], GetAreas(FreqMin20));
}

int CKChartModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    const CKChartModeData defaults;
    CAttrSetHelper attributes(set);
    attributes.SetAttr("ShowTitle", ShowTitle);
    SaveFont(attributes);
    // Symbol, list and zoom are stored only under this condition; the settings around it are
    // written regardless.
    if (IsInit()) {
        attributes.SetAttr("SymbolID", SymbolID);
        attributes.SetAttr("WatchListID", WatchListID.ToString());
        attributes.SetAttr("StatusIdx", StatusIdx);
    }
    attributes.SetAttr("LockSymbol", LockSymbol);
    attributes.SetAttr("Freq", Freq);
    ForEachOption([&](const char* key, auto member) { attributes.SetAttr(key, this->*member); });
    ForEachRareOption([&](const char* key, auto member) {
        if (this->*member != defaults.*member)
            attributes.SetAttr(key, this->*member);
    });
    SaveUserOptions(attributes);
    return SaveChartSettings(set);
}

bool CKChartModeData::SaveChartSettings(IAttrSet* set) const
{
    for (auto each = CFrequencyUtility::FreqBegin(); each != CFrequencyUtility::FreqEnd(); ++each) {
        auto &areas = GetAreas(*each), &defaults = GetDefaultAreas()[PlaceOf(*each)];
        // Unchanged areas get no element, and loading gives them their defaults again. The same
        // goes for each sub chart below.
        if (areas.main != defaults.main) {
            auto element = GetMainElement(set, NumberOf(*each));
            // Ends the saving at the first element that cannot be had; those written before
            // remain.
            if (!element)
                return false;
            areas.main.WriteMainSetting(element.get(), defaults.main);
        }
        for (size_t slot = 0; slot < areas.subs.size(); ++slot) {
            if (areas.subs[slot] == defaults.subs[slot])
                continue;
            auto element = GetSubElement(set, NumberOf(*each), slot);
            if (!element)
                return false;
            areas.subs[slot].WriteSubSetting(element.get(), defaults.subs[slot]);
        }
    }
    return true;
}

bool CKChartModeData::LoadGraSet(IAttrSet* set)
try {
    CAttrSetHelper(set).GetAttr("Freq", Freq);
    // Style sets are read as one fixed version with the present frequency numbers, so no
    // translation of quarters takes place.
    LoadChartSettings(set, StyleSetVersion, false);
    // Called directly, since Normalize would also deal with the symbol and the watch list, which a
    // style set does not contain.
    BringIntoRange();
    return true;
} catch (const CAttrSetException&) {
    return false;
}

bool CKChartModeData::SaveGraSet(IAttrSet* set) const
{
    CAttrSetHelper(set).SetAttr("Freq", Freq);
    // The main element without a number has to be obtainable, though nothing is written into it
    // here. If it is not, the charts are not saved and the result is false.
    return GetMainElement(set, {}) && SaveChartSettings(set);
}
