/*
 * Ties the controls of each overlay to its fields in a chart record by a table. GetOverlays builds
 * the table anew for the record it is given, with pointers and spans into that record, so a table
 * must not outlive it. The base class walks the table to bind, show, check, read and write, and
 * finds numbers and lists by control id. The derived groups supply the tables and the rules of
 * single overlays.
 */
#include "charts/kchart/settings/OverlayGroups.h"

#include "shell/AppValues.h"

namespace {

constexpr int OverlayFrequencyList = 1275, SarStartEdit = 1137, ZigZagEdit = 1144, ZigZagKindList = 1293;
constexpr UINT SarStartText = 43517;

// In the order of their values.
constexpr UINT AverageKinds[] = { 44090, 44091, 44092 };
constexpr UINT AverageBases[] = { 44093, 44094, 44095, 44096, 44097, 44098 };
constexpr UINT ProfileLabels[] = { 44082, 44083, 44084, 44085 };
constexpr UINT ZigZagKinds[] = { 44084, 40050 };
constexpr UINT ZigZagBases[] = { 41225, 41226, 41227, 41228 };

// An indicator without a switch of its own is taken for an average, whose line is its distance
// from IndicatorFirstMA.
bool IsOn(CKChartMainSetting& record, int indicator)
{
    auto* flag = record.FindOverlaySwitch(indicator);
    return flag ? *flag : record.bMA[indicator - IndicatorFirstMA] != 0;
}

void SetOn(CKChartMainSetting& record, int indicator, bool isOn)
{
    if (auto* flag = record.FindOverlaySwitch(indicator))
        *flag = isOn;
    else
        record.bMA[indicator - IndicatorFirstMA] = isOn;
}

// The start is in hundredths, the maximum in tenths.
bool HasSoundSar(const CKChartMainSetting& record)
{
    // The integer division loses nothing: 19 / 10 is 1 and below 2, as 0.19 is below 0.2, while 10
    // / 10 is not below 1.
    return !record.bSAR || record.SAR[0] / 10 < record.SAR[2];
}

}

COverlayGroupBase::COverlayGroupBase(CModePropertyPage& page)
    : CFrequencyGroup(page, OverlayFrequencyList)
{
}

void COverlayGroupBase::Bind(CDataExchange* exchange)
{
    // Any record will do, since only the ids, the texts and the number of edits are used here.
    CKChartMainSetting any;
    for (auto& overlay : GetOverlays(any)) {
        for (int id = overlay.firstEdit; id < overlay.firstEdit + std::ssize(overlay.numbers); ++id)
            m_numbers[id].Bind(exchange, id);
        for (auto& choice : overlay.choices) {
            DDX_Control(exchange, choice.list, m_lists[choice.list]);
            for (auto text : choice.texts)
                m_lists[choice.list].AddString(GetString(text));
        }
    }
}

void COverlayGroupBase::ShowRecord(KChartAreas& record)
{
    for (auto& overlay : GetOverlays(record.main)) {
        Check(overlay.check, IsOn(record.main, overlay.indicator));
        auto& parameters = FindIndicatorSpec(overlay.indicator)->parameters;
        for (int place = 0; place < std::ssize(overlay.numbers); ++place)
            m_numbers[overlay.firstEdit + place].Show(parameters[place], overlay.numbers[place]);
        for (auto& choice : overlay.choices)
            m_lists[choice.list].SetCurSel(*choice.value);
    }
}

void COverlayGroupBase::CheckControls(CDataExchange* exchange)
{
    for (auto& overlay : GetOverlays(m_records[m_shown].main)) {
        for (int place = 0; IsChecked(overlay.check) && place < std::ssize(overlay.numbers); ++place)
            m_numbers[overlay.firstEdit + place].Check(exchange);
    }
}

void COverlayGroupBase::ReadControls(KChartAreas& record)
{
    for (auto& overlay : GetOverlays(record.main)) {
        SetOn(record.main, overlay.indicator, IsChecked(overlay.check));
        for (int id = overlay.firstEdit; int& number : overlay.numbers)
            number = m_numbers[id++].Read();
        for (auto& choice : overlay.choices) {
            // Without a selection the record keeps its value instead of taking CB_ERR.
            if (int item = m_lists[choice.list].GetCurSel(); item != CB_ERR)
                *choice.value = item;
        }
    }
}

void COverlayGroupBase::WriteRecord(KChartAreas& record, KChartAreas& stored)
{
    // Both tables list the same overlays in the same order, so target walks along with overlay and
    // must also advance past those that are off.
    auto targets = GetOverlays(stored.main);
    for (auto target = targets.begin(); auto& overlay : GetOverlays(record.main)) {
        bool isOn = IsOn(record.main, overlay.indicator);
        SetOn(stored.main, overlay.indicator, isOn);
        if (isOn) {
            std::ranges::copy(overlay.numbers, target->numbers.begin());
            for (size_t place = 0; place < overlay.choices.size(); ++place)
                *target->choices[place].value = *overlay.choices[place].value;
        }
        ++target;
    }
}

auto CAveragesGroup::GetOverlays(CKChartMainSetting& record) const -> std::vector<Overlay>
{
    std::vector<Overlay> overlays;
    for (int line = 0; line < MovingAverageCount; ++line) {
        overlays.push_back({ IndicatorFirstMA + line, 1198 + line, 1121 + line, { &record.MA[line], 1 },
            { { 1276 + line, &record.MACalcType[line], AverageKinds },
                { 1284 + line, &record.MABasisType[line], AverageBases } } });
    }
    return overlays;
}

auto COverlaysGroup::GetOverlays(CKChartMainSetting& record) const -> std::vector<Overlay>
{
    // Rows without a first edit have just a check box. The edits count up from the first: the
    // third number of SAR, its maximum, stands in 1139.
    return {
        { IndicatorAlligator, 1206 },
        { IndicatorMAChannel, 1207, 1129, record.MAChannel },
        { IndicatorBBands, 1208, 1133, record.BBand },
        { IndicatorSAR, 1209, SarStartEdit, record.SAR },
        { IndicatorCDP, 1210 },
        { IndicatorIKH, 1211, 1140, record.IKH },
        { IndicatorVolumeProfile, 1212, 1143, record.PVHAccum, { { 1292, &record.PVDisplayType, ProfileLabels } } },
        { IndicatorZigZag, 1213, ZigZagEdit, { &record.ZGParam, 1 },
            { { ZigZagKindList, &record.ZGParamType, ZigZagKinds }, { 1294, &record.ZGCalcBasis, ZigZagBases } } },
    };
}

void COverlaysGroup::ShowRecord(KChartAreas& record)
{
    COverlayGroupBase::ShowRecord(record);
    // The base class used the indicator's own range, in which a large amount by price turns into
    // the default. The record's amount is therefore shown again, with the range of its kind.
    ShowZigZagAmount(record.main.ZGParamType, record.main.ZGParam);
}

void COverlaysGroup::ShowZigZagAmount(int kind, std::optional<int> amount)
{
    // The maximum is raised in a copy, so the indicator's specification stays as it is. After a
    // change of kind there is no amount, and the default appears.
    constexpr int ByPrice = 1, MostPriceDifference = 200;
    auto parameter = FindIndicatorSpec(IndicatorZigZag)->parameters.front();
    if (kind == ByPrice)
        parameter.maximum = MostPriceDifference;
    m_numbers[ZigZagEdit].Show(parameter, amount.value_or(parameter.value));
}

void COverlaysGroup::OnControl(int id, int notification)
{
    if (id == ZigZagKindList && notification == CBN_SELCHANGE)
        ShowZigZagAmount(m_lists[id].GetCurSel(), {});
    else
        COverlayGroupBase::OnControl(id, notification);
}

// Looks at the records of all frequencies held by the page, not at its controls, so these must
// have been read before. If the shown record is wrong the page stays there; otherwise it turns to
// the first wrong one.
bool COverlaysGroup::CheckChoices()
{
    auto wrong = std::ranges::find_if(m_records, [](auto& each) { return !HasSoundSar(each.second.main); });
    if (wrong == m_records.end())
        return true;
    if (HasSoundSar(m_records[m_shown].main))
        ShowFrequency(wrong->first);
    return Refuse(SarStartText);
}
