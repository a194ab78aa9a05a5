/*
 * Keeps the choices of a bid/ask pane and carries them between the page file and the windows. Load
 * and Save share lists that pair a stored key with a member, so a new plain option needs just one
 * more line there. Load does not check ranges; Normalize does that afterwards, and code that uses
 * the frequency or statistic as an index relies on it. The rest derives what the windows ask for:
 * the tabs, the statistic that comes next, the unit of the lots, the markets on offer and the
 * texts.
 */
#include "panes/bidask/BidAskModeData.h"

#include "libs/files/AttrSet.h"
#include "libs/symbols/SymbolListMgr.h"
#include "services/StockMgr.h"

#include <numeric>

IMPLEMENT_DYNCREATE(CBidAskModeData, CModeData)

namespace {

using Settings = CBidAskModeData;

constexpr UINT FirstStatisticText = 44030, FirstTabText = 42030, HundredLotsText = 42040, HundredOrdersText = 42041;
constexpr const char* EmergingMarket = "FqEI.TE";
constexpr int TenThousands = 10000, Hundreds = 100;

// Save leaves out an option here that equals its default, and Load puts the default back. A
// changed default therefore also changes stored pages that lack the key.
void ForEachOption(auto visit)
{
    visit("ShowTitle", &Settings::ShowTitle);
    visit("ShowChart", &Settings::ShowChart);
    visit("ShowTab", &Settings::ShowTab);
    visit("ShowTable", &Settings::ShowTable);
    visit("Type", &Settings::Type);
    visit("TopSize", &Settings::TopSize);
    visit("DownSize", &Settings::DownSize);
    visit("Rotate", &Settings::Rotate);
    visit("LineWidth", &Settings::LineWidth);
}

// Written even when they are the defaults.
void ForEachUsualOption(auto visit)
{
    visit("CycleTime", &Settings::CycleTime);
    visit("DataMode", &Settings::DataMode);
    visit("DataType", &Settings::DataType);
    visit("UpDownLimit", &Settings::UpDownLimit);
}

// Built once and kept for the life of the program, so GetEffectiveChartIDs can return a reference
// to it.
const Settings::Statistics& GetAllStatistics()
{
    static const auto all = [] {
        Settings::Statistics statistics(StatisticCount);
        std::iota(statistics.begin(), statistics.end(), UINT {});
        return statistics;
    }();
    return all;
}

// A value outside the range is replaced, not moved to the nearest limit: a LineWidth of 9 becomes
// the default 2, not 5.
void KeepWithin(int& value, int low, int high, int otherwise)
{
    if (value < low || value > high)
        value = otherwise;
}

}

// Multiplies by ten for each category after this one: category 0 gives 100000, category 3 gives
// 100 and category 5 gives 1.
int CBidAskModeData::GetCategoryDigit(int category)
{
    int digit = 1;
    for (int lower = category + 1; lower < CategoryCount; ++lower)
        digit *= 10;
    return digit;
}

// With DataType 100100, category 3 gives 100100 / 100 = 1001, whose last digit is 1, so it is
// included; category 4 gives 10010 and is not.
bool CBidAskModeData::HasCategory(int category) const
{
    return DataType / GetCategoryDigit(category) % 10 != 0;
}

// An empty ChartID stands for all statistics, even if some are ticked in SelectChartID. The
// reference may point into this object, so it must not be kept across a change of the lists.
const CBidAskModeData::Statistics& CBidAskModeData::GetEffectiveChartIDs() const
{
    return ChartID.empty() ? GetAllStatistics() : SelectChartID.empty() ? ChartID : SelectChartID;
}

UINT CBidAskModeData::GetNextStatistic(int step) const
{
    auto& offered = GetEffectiveChartIDs();
    auto count = std::ssize(offered);
    auto place = std::ranges::find(offered, GetStatistic()) - offered.begin();
    // Adding count keeps the remainder from going negative: with three tabs, step -1 from place 0
    // gives (0 - 1 + 3) % 3 = 2, the last one. A statistic that is not among the tabs leads to the
    // first.
    return offered[place == count ? 0 : (place + step + count) % count];
}

int CBidAskModeData::GetUnit() const
{
    // The market is tested before the categories, so this one stays unscaled whatever DataType
    // says. Elsewhere 110 gives hundreds, and 0 or 100100 gives ten thousands.
    return ID.CompareNoCase(EmergingMarket) == 0 ? 1 : UsesHundredUnits() ? Hundreds : TenThousands;
}

// A page file may say anything.
void CBidAskModeData::Normalize()
{
    const CBidAskModeData defaults;
    if (!ShowChart && !ShowTable)
        ShowTable = 1;
    if (Freq != EveryMinute && Freq != EveryRecord)
        Freq = EveryFiveMinutes;
    // Type counts from 1; a 0 would wrap round to a huge number in GetStatistic.
    KeepWithin(Type, 1, StatisticCount, defaults.Type);
    KeepWithin(CycleTime, ShortestCycleSeconds, LongestCycleSeconds, defaults.CycleTime);
    KeepWithin(LineWidth, 1, WidestLine, defaults.LineWidth);
    // The upper limit is 10 * 100000 - 1 = 999999, the largest number with a digit for each
    // category.
    KeepWithin(DataType, 0, 10 * GetCategoryDigit(0) - 1, defaults.DataType);
    for (auto* weight : { &TopSize, &DownSize })
        KeepWithin(*weight, 1, SHRT_MAX, 1);
    for (auto* statistics : { &ChartID, &SelectChartID })
        std::erase_if(*statistics, [](UINT statistic) { return statistic >= StatisticCount; });
    // Short lists are filled up and long ones cut, so that they can be indexed by category or
    // column. Added columns are shown, added categories get 0.
    BidAskSet.resize(CategoryCount);
    ShowCol.resize(ColumnCount + 1, 1);
    CModeData::Normalize();
}

int CBidAskModeData::Load(IAttrSet* set, int)
try {
    constexpr std::pair<int, int> FormerFrequencies[] = { { 1, EveryMinute }, { 5, EveryFiveMinutes } };
    const CBidAskModeData defaults;
    CAttrSetHelper attributes(set);
    auto read = [&](const char* key, auto member) { attributes.GetOptionalAttr(key, this->*member, defaults.*member); };
    LoadFont(attributes);
    attributes.GetAttr("ID", ID);
    attributes.GetAttr("Freq", Freq);
    // Plain minutes become the present codes: 1 turns into 101 and 5 into 105. Neither result
    // matches the other entry, so nothing is converted twice.
    for (auto [minutes, frequency] : FormerFrequencies) {
        if (Freq == minutes)
            Freq = frequency;
    }
    ForEachOption(read);
    ForEachUsualOption(read);
    attributes.GetOptionalAttr("ChartID", ChartID, GetAllStatistics());
    attributes.GetOptionalAttr("SelectChartID", SelectChartID, GetAllStatistics());
    attributes.GetOptionalAttr("ShowCol", ShowCol, defaults.ShowCol, ColumnCount + 1);
    // The list is both target and fallback here, hence the copy.
    attributes.GetOptionalAttr("BidAskSet", BidAskSet, std::vector(BidAskSet), CategoryCount);
    LoadUserOptions(attributes);
    return 1;
} catch (const CAttrSetException&) {
    // Members that were read before the exception keep their new values.
    return 0;
}

int CBidAskModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    const CBidAskModeData defaults;
    CAttrSetHelper attributes(set);
    auto write = [&](const char* key, auto member) { attributes.SetAttr(key, this->*member); };
    SaveFont(attributes);
    write("ID", &Settings::ID);
    write("Freq", &Settings::Freq);
    ForEachOption([&](const char* key, auto member) {
        if (this->*member != defaults.*member)
            write(key, member);
    });
    ForEachUsualOption(write);
    write("ChartID", &Settings::ChartID);
    write("SelectChartID", &Settings::SelectChartID);
    write("ShowCol", &Settings::ShowCol);
    write("BidAskSet", &Settings::BidAskSet);
    SaveUserOptions(attributes);
    return 1;
}

BOOL CBidAskModeData::IsActiveSymbolValid(const CString& symbol)
{
    return std::ranges::any_of(GetBidAskMarkets(), [&](auto& market) { return market.id.CompareNoCase(symbol) == 0; });
}

// Walks two levels, groups and the markets inside them. A market whose symbol list can't be read
// or is empty is left out, and without the symbol lists the result is empty.
std::vector<BidAskMarket> GetBidAskMarkets()
{
    constexpr int MarketGroups = 4;
    auto* lists = GetSymbolLists();
    std::vector<BidAskMarket> markets;
    GroupInfo group, market;
    for (int index = 0; lists && lists->GetGroupInfo(MarketGroups, nullptr, index, &group); ++index) {
        // Starts as null for each group, so the handle of the previous group can't be walked
        // again.
        void* parent = nullptr;
        lists->GetGroupHandle(MarketGroups, group.id, &parent);
        for (int place = 0; parent && lists->GetGroupInfo(MarketGroups, parent, place, &market); ++place) {
            void* handle = nullptr;
            CString symbols;
            lists->GetGroupHandle(MarketGroups, CString(group.id) + "," + market.id, &handle);
            if (lists->GetGroupListIDs(handle, symbols) && !symbols.IsEmpty())
                markets.push_back({ symbols, market.name });
        }
    }
    return markets;
}

CString GetStatisticName(UINT statistic)
{
    // The texts must have consecutive ids in the order of the enum: StatTotalLots, which is 4,
    // takes 44034.
    return GetString(FirstStatisticText + statistic);
}

CString GetStatisticTabName(UINT statistic, const CBidAskModeData& settings)
{
    // Just these two have texts that differ by unit. Unscaled is tested first because
    // UsesHundredUnits looks at DataType alone; the text is then cut before its first parenthesis.
    bool isCounted = statistic == StatLots || statistic == StatOrders;
    if (isCounted && settings.IsUnscaled())
        return GetString(FirstTabText + statistic).SpanExcluding("(");
    if (isCounted && settings.UsesHundredUnits())
        return GetString(statistic == StatLots ? HundredLotsText : HundredOrdersText);
    return GetString(FirstTabText + statistic);
}
