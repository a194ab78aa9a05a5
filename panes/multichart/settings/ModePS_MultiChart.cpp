/*
 * Builds the settings sheet from a single page, whose two control groups are constructed with a
 * reference to it.
 */
#include "panes/multichart/settings/ModePS_MultiChart.h"

IMPLEMENT_DYNCREATE(CModePS_MultiChart, CModePropertySheet)

CModePS_MultiChart::Page::Page()
    : CModePropertyPage(327, ModeMultiChart)
    , list(*this, 1201)
    , grid(*this)
{
}

CModePS_MultiChart::CModePS_MultiChart(CWnd* parent)
    : CModePropertySheet("CModePS_MultiChart", parent, ModeMultiChart)
{
    AddPage(&m_page);
}
