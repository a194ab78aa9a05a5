/*
 * Reads, writes and compares the stored settings of a main chart and its sub charts, and supplies
 * defaults by bar frequency. ForEachMember names the stored members of each record once; Read,
 * Write and IsEqual all walk that list, so a member added there takes part in all three. Reading
 * fills gaps from a default record, then replaces main chart values that are out of range and
 * converts those of older page versions. Writing leaves out what equals a reference record, so a
 * reader must be given the same record as defaults to get the settings back.
 */
#include "charts/engine/ChartSettings.h"

#include "libs/files/AttrSet.h"
#include "libs/quotes/Frequency.h"

#include <algorithm>

namespace {

using Main = CKChartMainSetting;
using Sub = CKChartSubSetting;

// Pages may still hold the retired ID, so it is replaced on reading. It also marks the upper end
// of group 2000 in GetIndicatorGroup.
constexpr int RetiredVolumeId = 2018, ItsSuccessor = 2004;
// Fills the parameter slots for which an indicator has no default of its own.
constexpr int UnusedParameter = 2;

// What depends on the bar frequency: one period for each moving average line, the first parameter
// of KD, the first three of MACD and the first two of Volume. ApplyIndicatorDefaults fills the
// remaining slots with fixed values.
struct FrequencyDefaults {
    int frequency;
    Main::PerAverage averages;
    int kd;
    std::array<int, 3> macd;
    std::array<int, 2> volume;
};

// clang-format off
constexpr FrequencyDefaults Defaults[] = {
    { FreqTick,     { 5, 10, 20, 30, 60, 240, 300, 360 },    9, { 12, 26, 9 },  { 5, 10 } },
    { FreqMin1,     { 8, 17, 34, 68, 135, 270, 90, 120 },   90, { 18, 32, 12 }, { 40, 80 } },
    { FreqMin2,     { 8, 17, 34, 68, 135, 270, 90, 120 },   90, { 18, 32, 12 }, { 40, 80 } },
    { FreqMin3,     { 5, 10, 20, 30, 40, 60, 90, 100 },     90, { 18, 32, 12 }, { 40, 80 } },
    { FreqMin5,     { 13, 27, 54, 81, 108, 135, 108, 162 }, 36, { 12, 26, 9 },  { 20, 60 } },
    { FreqMin10,    { 13, 27, 54, 81, 108, 135, 108, 162 }, 48, { 8, 20, 12 },  { 45, 80 } },
    { FreqMin15,    { 9, 18, 36, 54, 72, 108, 90, 180 },    36, { 15, 19, 10 }, { 18, 72 } },
    { FreqMin20,    { 9, 18, 32, 45, 63, 98, 67, 135 },     36, { 15, 19, 10 }, { 18, 72 } },
    { FreqMin30,    { 9, 18, 27, 36, 54, 90, 45, 90 },      18, { 18, 32, 12 }, { 9, 36 } },
    { FreqMin45,    { 2, 4, 6, 12, 15, 18, 20, 24 },        18, { 18, 32, 12 }, { 9, 36 } },
    { FreqMin60,    { 4, 9, 13, 18, 27, 45, 22, 45 },        9, { 12, 26, 9 },  { 5, 23 } },
    { FreqMin90,    { 2, 3, 6, 9, 10, 12, 15, 30 },          9, { 12, 26, 9 },  { 5, 23 } },
    { FreqMin120,   { 2, 9, 15, 27, 25, 30, 45, 50 },        9, { 12, 26, 9 },  { 5, 23 } },
    { FreqMin180,   { 3, 6, 15, 18, 20, 30, 33, 90 },        9, { 12, 26, 9 },  { 5, 23 } },
    { FreqDay,      { 5, 10, 20, 60, 120, 240, 300, 360 },   9, { 12, 26, 9 },  { 5, 10 } },
    { FreqWeek,     { 4, 13, 26, 52, 104, 260, 104, 156 },   5, { 9, 18, 5 },   { 4, 6 } },
    { FreqMonth,    { 3, 6, 12, 24, 60, 120, 36, 60 },       5, { 4, 9, 3 },    { 2, 5 } },
    { FreqQuarter,  { 3, 6, 12, 24, 60, 120, 36, 48 },       5, { 4, 9, 3 },    { 2, 5 } },
    { FreqHalfYear, { 3, 6, 12, 24, 60, 120, 36, 48 },       5, { 4, 9, 3 },    { 2, 5 } },
    { FreqYear,     { 3, 6, 12, 24, 60, 120, 36, 48 },       5, { 4, 9, 3 },    { 2, 5 } },
};
// clang-format on

// Restored bars have the defaults of the plain ones.
const FrequencyDefaults* FindDefaults(int frequency)
{
    // The shift needs the adjusted frequencies to be numbered in the same order and distance as
    // the plain ones: FreqAdjustedDay becomes FreqDay, the one after it the one after FreqDay.
    if (CFrequencyUtility::IsAdjustDWM(frequency))
        frequency -= FreqAdjustedDay - FreqDay;
    auto* found = std::ranges::find(Defaults, frequency, &FrequencyDefaults::frequency);
    // Null for a frequency outside the table; SetDefaultMAPeriods then changes nothing, and
    // ApplyIndicatorDefaults uses the daily row.
    return found == std::end(Defaults) ? nullptr : found;
}

// ---- The stored members. A list gives the fewest values that older programs wrote.

void ForEachMember(const Main*, auto visit)
{
    // The keys are part of the page format, so renaming one loses the value in pages already
    // stored. LayoutState isn't visited, so it is neither stored nor compared.
    visit("Type", &Main::Type);
    visit("OX", &Main::OX, 3);
    visit("TLB", &Main::TLB);
    visit("bMA", &Main::bMA, 6);
    visit("MA", &Main::MA, 6);
    visit("Alligator", &Main::Alligator);
    visit("bMAChnnel", &Main::bMAChnnel);
    visit("MAChannel", &Main::MAChannel, 3);
    visit("bBBand", &Main::bBBand);
    visit("BBand", &Main::BBand, 3);
    visit("bSAR", &Main::bSAR);
    visit("SAR", &Main::SAR, 3);
    visit("CDP", &Main::CDP);
    visit("bIKH", &Main::bIKH);
    visit("IKH", &Main::IKH, 3);
    visit("bPVHAccum", &Main::bPVHAccum);
    visit("PVHAccum", &Main::PVHAccum, 1);
    visit("PVDisplayType", &Main::PVDisplayType);
    visit("bZigZag", &Main::bZigZag);
    visit("ZGParam", &Main::ZGParam);
    visit("ZGParamType", &Main::ZGParamType);
    visit("ZGCalcBasis", &Main::ZGCalcBasis);
    visit("bCtrlCost", &Main::bCtrlCost);
    visit("YRatio", &Main::YRatio);
    visit("Coord", &Main::Coord);
    visit("CompareSymbol", &Main::CompareSymbol);
    visit("MACalcType", &Main::MACalcType, 6);
    visit("MABasisType", &Main::MABasisType, 6);
}

void ForEachMember(const Sub*, auto visit)
{
    visit("SubChart", &Sub::SubChart);
    visit("ID", &Sub::ID, 2);
    visit("nParam", &Sub::nParam, 4);
    visit("Param", &Sub::Param);
    visit("YRatio", &Sub::YRatio);
    visit("LabelShowType", &Sub::LabelShowType);
    visit("ShowLine", &Sub::ShowLine, 4);
}

// Single values pass through as they are; the overload below is the better match for arrays and
// turns them into vectors, the form in which they are read and written.
template <class Value> const Value& AsStored(const Value& value)
{
    return value;
}
template <size_t Count> std::vector<int> AsStored(const std::array<int, Count>& values)
{
    return { values.begin(), values.end() };
}

// A malformed value ends the walk. Members after it keep what the record held before the call, not
// the defaults, because those are applied member by member.
template <class Record> bool Read(Record& record, IAttrSet* set, const Record& defaults)
try {
    CAttrSetHelper attributes(set);
    ForEachMember(&record, [&](const char* key, auto member, auto... leastCount) {
        auto stored = AsStored(defaults.*member);
        attributes.GetOptionalAttr(key, stored, AsStored(defaults.*member), leastCount...);
        // The least count tells arrays from single values. An array visited without one fails to
        // compile, as a vector can't be assigned to it. The copy takes the array's full length, so
        // the vector must still be that long when the page gave fewer values.
        if constexpr (sizeof...(leastCount) > 0)
            std::copy_n(stored.begin(), (record.*member).size(), (record.*member).begin());
        else
            record.*member = stored;
    });
    return true;
} catch (const CAttrSetException&) {
    return false;
}

template <class Record> void Write(const Record& record, IAttrSet* set, const Record& reference)
{
    CAttrSetHelper attributes(set);
    ForEachMember(&record, [&](const char* key, auto member, auto...) {
        // An array is written whole as soon as one of its values differs.
        if (record.*member != reference.*member)
            attributes.SetAttr(key, AsStored(record.*member));
    });
}

template <class Record> bool IsEqual(const Record& a, const Record& b)
{
    bool isEqual = true;
    ForEachMember(&a, [&](const char*, auto member, auto...) { isEqual = isEqual && a.*member == b.*member; });
    return isEqual;
}

// A value out of range is replaced, not moved to the nearest limit: a Type beyond the last one
// becomes candles, not the last type.
void KeepWithin(int& value, int least, int most, int otherwise)
{
    if (value < least || value > most)
        value = otherwise;
}

// Brings the parameters of older pages to today's meaning, going by the indicator and the page
// version. The limits differ from step to step: a page of version 113 keeps its KD parameters but
// still has its fourth line switched off.
void ConvertOldParameters(Sub& record, int version)
{
    auto& params = record.nParam;
    int id = record.GetIndicator();
    if (version <= 107 && id == IndicatorCCI)
        params = { params[0], 28, 42, 3 };
    // Style sets carry this older number but are written in today's meaning, so the steps below,
    // which would apply to 109 by number alone, must not touch them.
    if (version == StyleSetVersion)
        return;
    // The new values are put together from the old ones before they are assigned. KDJ moves its
    // second parameter to the end, so { 9, 1, 5, 7 } becomes { 9, 3, 3, 1 }; KD keeps its fourth,
    // so { 9, 5, 7, 2 } becomes { 9, 3, 3, 2 }.
    if (version < 113 && (id == IndicatorKD || id == IndicatorKDJ))
        params = { params[0], 3, 3, id == IndicatorKDJ ? params[1] : params[3] };
    if (version < 113 && id == IndicatorFastKD)
        params[1] = 3;
    if (version < 113 && id == IndicatorVolume)
        params = { params[0], params[1], 20, 60 };
    if (version < 115 && id == IndicatorComparedSymbol)
        params[0] = 1;
    if (version <= 113 && (id == IndicatorKD || id == IndicatorKDJ))
        record.ShowLine[3] = 0;
    // Volume got its third and fourth parameters in the step above; their lines start switched
    // off, so an old chart doesn't suddenly show more.
    if (version <= 113 && id == IndicatorVolume)
        record.ShowLine = { 1, 1, 0, 0 };
}

}

// ---- The main chart -----------------------------------------------------------------------------------------------

bool* CKChartMainSetting::FindOverlaySwitch(int id)
{
    // The order must be that of the indicator IDs, which have to run without gaps from
    // IndicatorAlligator to IndicatorControlCost, since the ID's distance from the first is the
    // index.
    bool* const switches[] = { &Alligator, &bMAChnnel, &bBBand, &bSAR, &CDP, &bIKH, &bPVHAccum, &bZigZag, &bCtrlCost };
    return id >= IndicatorAlligator && id <= IndicatorControlCost ? switches[id - IndicatorAlligator] : nullptr;
}

std::vector<CTAIndexArgument> CKChartMainSetting::GetOverlays(int symbolType) const
{
    std::vector<CTAIndexArgument> overlays;
    auto add = [&](bool isOn, int id, IndicatorParams params = {}) {
        if (isOn)
            overlays.push_back({ .id = id, .symbolType = symbolType, .params = params });
    };
    for (int line = 0; line < MovingAverageCount; ++line)
        add(bMA[line], IndicatorFirstMA + line, { MA[line], MACalcType[line], MABasisType[line] });
    add(Alligator, IndicatorAlligator);
    add(bMAChnnel, IndicatorMAChannel, MAChannel);
    add(bBBand, IndicatorBBands, BBand);
    // SAR stores three values where an indicator takes four; the last one becomes 0. The same
    // holds for IKH below.
    add(bSAR, IndicatorSAR, { SAR[0], SAR[1], SAR[2] });
    add(CDP, IndicatorCDP);
    add(bIKH, IndicatorIKH, { IKH[0], IKH[1], IKH[2] });
    add(bPVHAccum, IndicatorVolumeProfile, { PVHAccum[0], PVDisplayType });
    add(bZigZag, IndicatorZigZag, { ZGParam, ZGParamType, ZGCalcBasis });
    add(bCtrlCost, IndicatorControlCost);
    return overlays;
}

bool CKChartMainSetting::ReadMainSetting(IAttrSet* set, int version, const CKChartMainSetting& defaults)
{
    bool isRead = Read(*this, set, defaults);
    // The checks run even after a failed read, because the values before the malformed one have
    // been taken over.
    KeepWithin(Type, 0, MainChartTypeCount - 1, ChartCandles);
    KeepWithin(Coord, CoordLinear, CoordLogarithmic, CoordLinear);
    for (int line = 0; line < MovingAverageCount; ++line) {
        KeepWithin(MACalcType[line], AverageSimple, AverageWeighted, defaults.MACalcType[line]);
        KeepWithin(MABasisType[line], BasisClose, BasisAverage, defaults.MABasisType[line]);
    }
    // Only widths that come from the page are scaled: 2 becomes 200. The defaults are in
    // hundredths already, so without the test for the attribute a default of 200 would become
    // 20000. The clamp keeps the product at 1000000 or less.
    if (version <= 107 && set && set->GetNode().HasAttribute("BBand")) { // its widths were whole numbers
        for (int width : { 1, 2 })
            BBand[width] = std::clamp(BBand[width], 0, 10000) * 100;
    }
    return isRead;
}

void CKChartMainSetting::WriteMainSetting(IAttrSet* set, const CKChartMainSetting& reference) const
{
    Write(*this, set, reference);
}

bool CKChartMainSetting::operator==(const CKChartMainSetting& other) const
{
    // The compared symbol matters only in a chart of two symbols. Otherwise it is made equal in a
    // copy, so that a leftover symbol doesn't count as a difference.
    auto compared = other;
    if (Type != ChartTwoSymbols)
        compared.CompareSymbol = CompareSymbol;
    return IsEqual(*this, compared);
}

// ---- Sub charts ---------------------------------------------------------------------------------------------------

void CKChartSubSetting::SetIndicator(int id)
{
    // The index list decides the group; an indicator that isn't in it gets its group from the
    // range of its ID.
    auto place = FindTAIndexPlace(id);
    ID = { place ? place->group : GetIndicatorGroup(id), id };
}

void CKChartSubSetting::SetParams(const TAIndexParam& params)
{
    nParam = params.params;
    Param = params.text;
    LabelShowType = params.labelType;
    ShowLine = params.showLines;
}

bool CKChartSubSetting::ReadSubSetting(IAttrSet* set, int version, const CKChartSubSetting& defaults)
{
    bool isRead = Read(*this, set, defaults);
    // Replaced before the conversion, which chooses its steps by the indicator ID.
    if (ID[1] == RetiredVolumeId)
        ID[1] = ItsSuccessor;
    ConvertOldParameters(*this, version);
    return isRead;
}

void CKChartSubSetting::WriteSubSetting(IAttrSet* set, const CKChartSubSetting& reference) const
{
    Write(*this, set, reference);
}

bool CKChartSubSetting::operator==(const CKChartSubSetting& other) const
{
    return IsEqual(*this, other);
}

// ---- Defaults -----------------------------------------------------------------------------------------------------

int GetIndicatorGroup(int id)
{
    if (id >= FirstOscillator && id <= LastOscillator)
        return 1000;
    return id >= IndicatorVolume && id <= RetiredVolumeId ? 2000 : 0;
}

void SetDefaultMAPeriods(int frequency, CKChartMainSetting& record)
{
    if (auto* defaults = FindDefaults(frequency))
        record.MA = defaults->averages;
}

void ApplyIndicatorDefaults(int frequency, CKChartSubSetting& record)
{
    auto* found = FindDefaults(frequency);
    // The daily row is in the table, so this second search can't return null.
    auto& defaults = found ? *found : *FindDefaults(FreqDay);
    record.Param.Empty();
    // Label type and line switches stay as they are; only the text and the four numbers are set.
    // For example, KD at FreqMin10 gets { 48, 3, 3, 2 } and MACD at FreqWeek { 9, 18, 5, 2 }.
    record.nParam = [&]() -> IndicatorParams {
        switch (record.GetIndicator()) {
        case IndicatorKD:
            return { defaults.kd, 3, 3, UnusedParameter };
        case IndicatorMACD:
            return { defaults.macd[0], defaults.macd[1], defaults.macd[2], UnusedParameter };
        case IndicatorKDJ:
            return { 9, 3, 3, 1 };
        case IndicatorVolume:
            return { defaults.volume[0], defaults.volume[1], 20, 60 };
        case IndicatorDistribution:
            return { 5, 20, UnusedParameter, UnusedParameter };
        default:
            return { UnusedParameter, UnusedParameter, UnusedParameter, UnusedParameter };
        }
    }();
}

CKChartSubSetting MakeSubSetting(int frequency, int id)
{
    CKChartSubSetting record { .SubChart = true };
    // Has to come first, because ApplyIndicatorDefaults chooses by the record's indicator.
    record.SetIndicator(id);
    if (auto params = GetDefaultTAIndexParam(id))
        record.SetParams(*params);
    else
        ApplyIndicatorDefaults(frequency, record);
    return record;
}
