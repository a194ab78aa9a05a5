/*
 * Moves the chart settings between the mode data and the controls of a page. Exchange has to bind
 * the list before the other methods use it. Show fills the controls and ends with FitToIndicator,
 * which limits them to what the selected indicator offers; OnControl calls that again after a new
 * selection, and Write reads the controls as they then stand.
 */
#include "panes/adv/settings/LeadingGroups.h"

#include "panes/adv/LeadingIndicator.h"

namespace {

constexpr int LeadingIndicators = 1275, OverlapBox = 1200, MinuteButton = 1178, DayButton = 1179;

}

void CLeadingChartGroup::Exchange(CDataExchange* exchange)
{
    DDX_Control(exchange, LeadingIndicators, m_indicators);
}

void CLeadingChartGroup::Show(CModeData& settings)
{
    auto& own = dynamic_cast<CAdvModeData&>(settings);
    m_indicators.ResetContent();
    for (int id = 1; id <= LeadingIndicator::Count; ++id) {
        // The Chinese ones are no longer offered; a page that has one keeps it.
        if (id > LeadingIndicator::OfferedCount && id != own.AdvID)
            continue;
        // The id goes along as the item's data, because skipped ids make places and ids differ.
        auto item = m_indicators.AddString(LeadingIndicator::Get(id).GetName());
        m_indicators.SetItemData(item, static_cast<DWORD_PTR>(id));
        // An item at place 0 is selected as well, so that GetIndicator finds a selection when no
        // id matches.
        if (id == own.AdvID || item == 0)
            m_indicators.SetCurSel(item);
    }
    Check(OverlapBox, own.Overlap);
    Check(MinuteButton, own.Type == CAdvModeData::LatestMinute);
    Check(DayButton, own.Type != CAdvModeData::LatestMinute);
    m_lineWidth.SetWidth(own.LineWidth);
    FitToIndicator();
}

int CLeadingChartGroup::GetIndicator() const
{
    return static_cast<int>(m_indicators.GetItemData(m_indicators.GetCurSel()));
}

void CLeadingChartGroup::FitToIndicator()
{
    auto& indicator = LeadingIndicator::Get(GetIndicator());
    Enable(OverlapBox, indicator.HasSamples() && indicator.HasVolume());
    for (auto button : { MinuteButton, DayButton })
        Enable(button, indicator.HasSamples());
    if (indicator.HasSamples())
        return;
    // Write then stores no overlap and SinceOpen, whatever was checked for the indicator before.
    Check(OverlapBox, false);
    Check(MinuteButton, false);
    Check(DayButton, true);
}

void CLeadingChartGroup::OnControl(int id, int notification)
{
    if (id == LeadingIndicators && notification == CBN_SELCHANGE)
        FitToIndicator();
}

void CLeadingChartGroup::Write(CModeData& settings)
{
    auto& own = dynamic_cast<CAdvModeData&>(settings);
    own.AdvID = GetIndicator();
    own.Overlap = IsChecked(OverlapBox);
    own.Type = IsChecked(MinuteButton) ? CAdvModeData::LatestMinute : CAdvModeData::SinceOpen;
    own.LineWidth = m_lineWidth.GetWidth();
}
