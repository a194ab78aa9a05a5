/*
 * Carries the layout and the splitter ratios of the report windows to and from one section of the
 * config; without a chosen layout none is written, so the usual one goes on applying.
 */
#include "trade/reports/TradeReportModeData.h"

#include "libs/files/RegConfig.h"

IMPLEMENT_DYNCREATE(CTradeReportModeData, CModeData)

namespace {

constexpr auto ReportSection = "Setting";

}

PaneRatios PaneRatios::Parse(const CString& text)
{
    // atof stops at the comma, so "0.4,0.6" gives 0.4 and 0.6; without a comma the horizontal
    // ratio is 0, that is never moved.
    int comma = text.Find(',');
    return { atof(text), comma < 0 ? 0 : atof(text.Mid(comma + 1)) };
}

void CTradeReportModeData::SetLayout(int layout)
{
    if (layout >= Combined && layout <= Horizontal)
        m_chosen = static_cast<Layout>(layout);
}

bool CTradeReportModeData::LoadSetting(const CRegConfig* config)
{
    if (!config)
        return false;
    ratios = PaneRatios::Parse(config->Load(ReportSection, "PaneRatio", ""));
    constexpr int Unset = -1;
    // Cleared first, because SetLayout ignores -1 and would leave an earlier choice standing.
    m_chosen.reset();
    SetLayout(config->Load(ReportSection, "Layout", Unset));
    return true;
}

bool CTradeReportModeData::SaveSetting(CRegConfig* config) const
{
    return config && config->Save(ReportSection, "PaneRatio", ratios.ToString())
        && (!m_chosen || config->Save(ReportSection, "Layout", *m_chosen));
}
