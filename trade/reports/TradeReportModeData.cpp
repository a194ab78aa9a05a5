#include "trade/reports/TradeReportModeData.h"

#include "libs/files/RegConfig.h"

IMPLEMENT_DYNCREATE(CTradeReportModeData, CModeData)

namespace {

constexpr auto ReportSection = "Setting";

}

PaneRatios PaneRatios::Parse(const CString& text)
{
    int comma = text.Find(',');
    return { atof(text), comma < 0 ? 0 : atof(text.Mid(comma + 1)) };
}

void CTradeReportModeData::SetLayout(int layout)
{
    if (layout >= Combined && layout <= Horizontal)
        m_layout = static_cast<Layout>(layout);
}

void CTradeReportModeData::BeginDocked()
{
    m_isDocked = true;
    m_layout = Horizontal;
}

bool CTradeReportModeData::LoadSetting(const CRegConfig* config)
{
    if (!config)
        return false;
    ratios = PaneRatios::Parse(config->Load(ReportSection, "PaneRatio", ""));
    SetLayout(config->Load(ReportSection, "Layout", int { Combined }));
    if (m_isDocked && m_layout == Combined)
        m_layout = Horizontal;
    return true;
}

bool CTradeReportModeData::SaveSetting(CRegConfig* config) const
{
    return config && config->Save(ReportSection, "PaneRatio", ratios.ToString())
        && config->Save(ReportSection, "Layout", m_layout);
}
