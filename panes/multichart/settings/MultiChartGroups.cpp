/*
 * Moves multi-chart settings between CModeData and dialog controls. Show fills the controls and
 * Write reads them back, each letting the base group do its share first. Exchange stands between
 * them: it stops a save while the mark is ticked but has no usable symbol.
 */
#include "panes/multichart/settings/MultiChartGroups.h"

#include "panes/multichart/MultiChartModeData.h"
#include "shell/AppValues.h"

namespace {

constexpr int KeepListBox = 1198, MarkBox = 1199, VolumeBox = 1200, MarkEdit = 1125;
constexpr UINT MissingMarkText = 43519;

// The cast is to a reference, so settings of another kind throw std::bad_cast instead of giving
// null.
CMultiChartModeData& AsMultiChart(CModeData& settings)
{
    return dynamic_cast<CMultiChartModeData&>(settings);
}

}

CChartedListGroup::CChartedListGroup(CModePropertyPage& page, int showCodesId)
    : CSymbolListGroup(page, { .name = 1121, .choose = 1101, .edit = 0 })
    , m_showCodesId(showCodesId)
{
}

void CChartedListGroup::Show(CModeData& settings)
{
    CSymbolListGroup::Show(settings);
    Check(KeepListBox, AsMultiChart(settings).LockSymbol);
    Check(m_showCodesId, AsMultiChart(settings).ShowSymbolID);
}

void CChartedListGroup::Write(CModeData& settings)
{
    CSymbolListGroup::Write(settings);
    AsMultiChart(settings).LockSymbol = IsChecked(KeepListBox);
    AsMultiChart(settings).ShowSymbolID = IsChecked(m_showCodesId);
}

CChartGridGroup::CChartGridGroup(CModePropertyPage& page)
    : CFontGroup(page, { .size = 1278, .textFace = 1276, .digitFace = 1277 })
    , m_columns(page, 1124, 1, CMultiChartModeData::MostAcross)
    , m_rows(page, 1123, 1, CMultiChartModeData::MostAcross)
    , m_mark(page, { .edit = MarkEdit, .search = 1102 })
    , m_lineWidth(page, 1275)
    , m_cycle(page, { .check = 1202, .seconds = 1122 })
{
}

// An unticked mark may name no symbol, or one that doesn't matter.
void CChartGridGroup::Exchange(CDataExchange* exchange)
{
    CFontGroup::Exchange(exchange);
    m_mark.Bind(exchange);
    // While the controls are being filled there is nothing to check.
    if (!exchange->m_bSaveAndValidate || !IsChecked(MarkBox))
        return;
    bool isUnderstood = m_mark.TakeTypedText();
    if (isUnderstood && !m_mark.GetSymbol().IsEmpty())
        return;
    // Only a missing symbol is reported here; text that wasn't understood fails without this
    // message.
    if (isUnderstood)
        ShowMessageBoxById(&m_page, MissingMarkText);
    // Names the field that gets the focus, so it must come before Fail, which throws and ends the
    // exchange.
    exchange->PrepareEditCtrl(MarkEdit);
    exchange->Fail();
}

void CChartGridGroup::Show(CModeData& data)
{
    CFontGroup::Show(data);
    auto& settings = AsMultiChart(data);
    m_columns.SetValue(settings.Col);
    m_rows.SetValue(settings.Row);
    Check(MarkBox, settings.Mark);
    m_mark.SetSymbol(settings.MarkID);
    Check(VolumeBox, settings.VolChart);
    m_lineWidth.SetWidth(settings.LineWidth);
    m_cycle.SetValue(settings.CycleTime);
    m_cycle.SetOn(settings.CycleMode);
}

void CChartGridGroup::Write(CModeData& data)
{
    CFontGroup::Write(data);
    auto& settings = AsMultiChart(data);
    settings.Col = m_columns.GetValue();
    settings.Row = m_rows.GetValue();
    settings.Mark = IsChecked(MarkBox);
    // With the box unticked the stored symbol is kept, so ticking it later finds the old one
    // again.
    if (settings.Mark)
        settings.MarkID = m_mark.GetSymbol();
    settings.VolChart = IsChecked(VolumeBox);
    settings.LineWidth = m_lineWidth.GetWidth();
    settings.CycleMode = m_cycle.IsOn();
    // The stored time likewise outlives a cycle that is switched off.
    if (settings.CycleMode)
        settings.CycleTime = m_cycle.GetValue();
}
