/*
 * Holds the settings of a comparison, stores them and turns them into a date range. Most options
 * are listed once as a key with a member pointer, and both Load and Save walk these lists, so an
 * option added there is read and written alike. Load does no clamping of numbers; Normalize brings
 * them into range, gives the list of others its fixed length and looks for a symbol if there is
 * none.
 */
#include "charts/special/performance/EffectModeData.h"

#include "charts/engine/Periods.h"
#include "libs/files/AttrSet.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/RwProxy.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/StrUtil.h"
#include "services/StockMgr.h"
#include "util/DatePeriods.h"

IMPLEMENT_DYNCREATE(CEffectModeData, CModeData)

namespace {

using Settings = CEffectModeData;

constexpr int OneYear = 6; // among the standard periods
constexpr int WidestLine = 5, LongestCycleSeconds = 3600;

// Stored only once the settings were set.
void ForEachPaneOption(auto visit)
{
    visit("LineWidth", &Settings::LineWidth);
    visit("DrawGrid", &Settings::DrawGrid);
    visit("SymbolID", &Settings::SymbolID);
    visit("ShowSymbolID", &Settings::ShowSymbolID);
    visit("LockSymbol", &Settings::LockSymbol);
    visit("DrawTitle", &Settings::DrawTitle);
    visit("HidePrice", &Settings::HidePrice);
}

// Save writes these whether or not the settings were set, unlike the options above.
void ForEachComparisonOption(auto visit)
{
    visit("OthersID", &Settings::OthersID);
    visit("Rotate", &Settings::Rotate);
    visit("CycleTime", &Settings::CycleTime);
    visit("FreqType", &Settings::FreqType);
    visit("RangeMode", &Settings::RangeMode);
    visit("RangeType", &Settings::RangeType);
}

constexpr std::pair<const char*, int Settings::*> Dates[]
    = { { "HistDate", &Settings::HistDate }, { "StartDate", &Settings::StartDate }, { "EndDate", &Settings::EndDate } };

std::optional<int> ReadDate(const CString& text)
{
    // Splits eight digits into four, two and two: 12345678 gives 1234, 56 and 78. Text of another
    // length becomes 0, and MakeDate decides whether the parts form a date.
    int number = text.GetLength() == 8 ? std::atoi(text) : 0;
    return MakeDate(number / 10000, number / 100 % 100, number % 100);
}

}

int GetMarketToday()
{
    auto date = static_cast<int>(RwGetServerDate());
    return date > 0 ? date : GetLocalToday();
}

int RemoveDoubles(Settings::Others& others, const CString& mainSymbol)
{
    int count = 0;
    for (auto other = others.begin(); other != others.end(); ++other) {
        // Looks only at the main symbol and at entries before this one, so the first of several
        // equals stays. With A as the main symbol, the others B, a, b, C become B, empty, empty,
        // C, and 2 is returned.
        auto isSame = [&](const CString& before) { return before.CompareNoCase(*other) == 0; };
        if (other->IsEmpty() || (!isSame(mainSymbol) && std::none_of(others.begin(), other, isSame)))
            continue;
        other->Empty();
        ++count;
    }
    return count;
}

bool HasSeveralBars(int freqType, DateRange range)
{
    int frequency = FreqDay + freqType;
    // The ends must fall into different periods: two dates within one period make a single bar and
    // give false.
    return GetPeriodOf(frequency, range.start) < GetPeriodOf(frequency, range.end);
}

CEffectModeData::CEffectModeData()
{
    m_mode = ModePerformance;
    ResetDates();
}

void CEffectModeData::ResetDates()
{
    EndDate = GetMarketToday();
    // If no start can be worked out, both start dates fall on the end date.
    StartDate = HistDate = GetPeriodStart(OneYear, EndDate).value_or(EndDate);
}

int CEffectModeData::GetFrequency() const
{
    return FreqDay + FreqType;
}

DateRange CEffectModeData::GetRange(int today) const
{
    if (RangeMode == RangeSince)
        return { HistDate, today };
    if (RangeMode == RangeBetween)
        return { StartDate, EndDate };
    // RangeType counts from 0 and the standard periods from 1, so the period OneYear, 6, is stored
    // as 5. Without a start the range shrinks to today.
    return { GetPeriodStart(RangeType + 1, today).value_or(today), today };
}

CListID* CEffectModeData::GetListID(BOOL refresh)
{
    if (refresh)
        RefreshListID(WatchListID);
    return &WatchListID;
}

BOOL CEffectModeData::GetActiveSymbol(CString& out)
{
    out = SymbolID;
    return !SymbolID.IsEmpty();
}

BOOL CEffectModeData::SetActiveSymbol(const CString& symbol, BOOL, BOOL checkOnly)
{
    // A mere check leaves the symbol as it is and still answers TRUE.
    if (!checkOnly)
        SymbolID = symbol;
    return TRUE;
}

BOOL CEffectModeData::IsActiveSymbolValid(const CString& symbol)
{
    return GetSymbolType(symbol).has_value();
}

void CEffectModeData::CheckActiveSymbol()
{
    // m_storedSymbol is what Load read, so a symbol that was filled in later, with none in
    // storage, is dropped here.
    if (m_storedSymbol.IsEmpty())
        SymbolID.Empty();
}

void CEffectModeData::ResetFont()
{
    CModeData::ResetFont();
    WatchListID = CListID(ListUser, {});
    SymbolID.Empty();
    if (RangeMode == RangeRecent) // the others only wait to be chosen, and the template's grow old
        ResetDates();
}

// The symbol stays, as the one that the comparison was made for.
void CEffectModeData::ApplyUserOptions()
{
    if (!UseUserFont)
        m_font = {};
    if (!UseUserList)
        WatchListID = CListID(ListUser, {});
}

// "<symbol>", "<list id>" or "<symbol>|<list id>".
void CEffectModeData::ApplyParam(const CString& text, BOOL honourLock)
{
    auto target = CStrUtil::GetSubstringBefore(text, ";");
    // A bar in the first place doesn't count as a separator, since no symbol stands before it. The
    // comma tells a list id from a symbol: "X|1,2" names symbol X and list 1,2, while "X" alone is
    // a symbol.
    int bar = target.Find('|');
    CString symbol = bar > 0 ? target.Left(bar) : CString(), rest = bar > 0 ? target.Mid(bar + 1) : target;
    if (CListID list; rest.Find(',') > 0 && list.FromString(rest)) {
        SetListID(list);
        if (symbol.IsEmpty() && GetSymbolHub())
            GetSymbolHub()->GetFirstListSymbol(symbol, &list);
    } else if (symbol.IsEmpty() && rest.Find(',') <= 0) {
        symbol = rest;
    }
    // By now the list has been taken over, even if the lock keeps the symbol from changing.
    if (symbol.IsEmpty() || (honourLock && LockSymbol))
        return;
    SetActiveSymbol(symbol, FALSE, FALSE);
    if (!Rotate) // whoever opens an index with which the page compares has named nothing twice
        RemoveDoubles(OthersID, SymbolID);
}

void CEffectModeData::Normalize()
{
    CModeData::Normalize();
    // Short lists gain empty slots, which adding a symbol relies on, and longer ones lose their
    // tail.
    OthersID.resize(MostOthers);
    FreqType = std::clamp(FreqType, 0, FrequencyCount - 1);
    RangeMode = std::clamp<int>(RangeMode, RangeRecent, RangeModeCount - 1);
    RangeType = std::clamp(RangeType, 0, StandardPeriodCount - 1);
    LineWidth = std::clamp(LineWidth, 1, WidestLine);
    CycleTime = std::clamp(CycleTime, 1, LongestCycleSeconds);
    SaveUserSymbolList(WatchListID);
    // Refreshed before the search below, so that the first symbol comes from the list as it is
    // now.
    auto list = *GetListID(TRUE);
    if (SymbolID.IsEmpty() && GetSymbolHub())
        GetSymbolHub()->GetFirstListSymbol(SymbolID, &list);
    CQOSymbolListMgr::ReplaceSymbolListExchID(SymbolID, "TE", "TW");
}

// The try covers the whole body: an attribute exception at any point ends in 0, and members read
// before it keep their new values.
int CEffectModeData::Load(IAttrSet* set, int)
try {
    if (!set)
        return 0;
    Settings defaults;
    // Fallbacks for missing keys come from a fresh object, apart from these two, which loading
    // sets for itself.
    defaults.CycleTime = 3;
    defaults.RangeType = 0;
    CAttrSetHelper attributes(set);
    auto read = [&](const char* key, auto member) { attributes.GetOptionalAttr(key, this->*member, defaults.*member); };
    CString textFace, digitFace;
    LoadFont(attributes);
    attributes.GetOptionalAttr("WordFont", textFace, GetTextFontFace());
    attributes.GetOptionalAttr("DigitalFont", digitFace, GetDigitFontFace());
    SetTextFontFace(textFace);
    SetDigitFontFace(digitFace);
    ForEachPaneOption(read);
    m_storedSymbol = SymbolID;
    WatchListID = LoadListID(attributes, "WatchListID");
    ForEachComparisonOption(read);
    for (auto [key, date] : Dates) {
        CString text;
        attributes.GetOptionalAttr(key, text, "");
        // A missing date takes its own default, but one that can't be read takes the default end
        // date.
        this->*date = text.IsEmpty() ? defaults.*date : ReadDate(text).value_or(defaults.EndDate);
    }
    LoadUserOptions(attributes);
    return 1;
} catch (const CAttrSetException&) {
    return 0;
}

int CEffectModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    auto write = [&](const char* key, auto member) { attributes.SetAttr(key, this->*member); };
    // Only a font other than the default is written, and of it only the parts that are set.
    if (IsInit() && !HasDefaultFont()) {
        if (GetFontSize() != 0)
            attributes.SetAttr("FontSize", GetFontSize());
        if (!GetTextFontFace().IsEmpty())
            attributes.SetAttr("WordFont", GetTextFontFace());
        if (!GetDigitFontFace().IsEmpty())
            attributes.SetAttr("DigitalFont", GetDigitFontFace());
    }
    if (IsInit())
        ForEachPaneOption(write);
    attributes.SetAttr("WatchListID", WatchListID.ToString());
    ForEachComparisonOption(write);
    // Written as numbers; ReadDate accepts them again only as text of eight characters.
    for (auto [key, date] : Dates)
        attributes.SetAttr(key, this->*date);
    SaveUserOptions(attributes);
    return 1;
}
