/*
 * Builds the news settings sheet, content page before filter page.
 */
#include "news/pane/settings/ModePS_News.h"

CModePS_News::CModePS_News(CWnd* parent)
    : CModePropertySheet("CModePS_News", parent, ModeNews)
{
    AddPage(&m_general);
    AddPage(&m_filters);
}
