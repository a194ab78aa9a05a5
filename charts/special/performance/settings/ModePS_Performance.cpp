/*
 * Builds the sheet from three groups in fixed order; a test picks the comparison by index 1.
 */
#include "charts/special/performance/settings/ModePS_Performance.h"

IMPLEMENT_DYNCREATE(CModePS_Performance, CModePropertySheet)

CModePS_Performance::CModePS_Performance(CWnd* parent)
    : CModePropertySheet("CModePS_Performance", parent, ModePerformance)
{
    AddPage(&m_symbol);
    AddPage(&m_comparison);
    AddPage(&m_looks);
}
