/*
 * Builds the settings sheet from six pages, or from the two overlay pages alone. OK stores the
 * pages into the working copy and closes the sheet only if StoreKChartPages agrees.
 */
#include "charts/kchart/settings/ModePS_K.h"

IMPLEMENT_DYNCREATE(CModePS_K, CModePropertySheet)

BEGIN_MESSAGE_MAP(CModePS_K, CModePropertySheet)
ON_COMMAND(IDOK, OnOK)
END_MESSAGE_MAP()

CModePS_K::CModePS_K(CWnd* parent, Pages pages)
    : CModePropertySheet("CModePS_K", parent, ModeKChart)
{
    // The commands for the main chart and for the indicators open the first and the second.
    for (auto* page : std::initializer_list<CPropertyPage*> {
             &m_mainChart, &m_subCharts, &m_averages, &m_overlays, &m_symbol, &m_font }) {
        if (pages == AllPages || page == &m_averages || page == &m_overlays)
            AddPage(page);
    }
    ShowDefaultButtons(pages == AllPages);
}

void CModePS_K::OnOK()
{
    if (StoreKChartPages(*this, m_settings, GetPageIndex(&m_subCharts)))
        EndDialog(IDOK);
}

// Defaults select area 0 and count no layout as changed. Frequencies start at 1, so the loop
// includes size.
void CModePS_K::TidyTemplate(CModeData& defaults)
{
    auto& chart = AsKChart(defaults);
    chart.SelChartIndex = 0;
    for (int frequency = 1; frequency <= CFrequencyUtility::size; ++frequency)
        chart.GetAreas(frequency).ResetLayoutChanged();
}
