/*
 * Puts the two pages of the option settings into one sheet and resets column widths and scroll
 * positions in settings that become a template or have been restored.
 */
#include "panes/option/settings/ModePS_Option.h"

#include "shell/PaneKinds.h"

IMPLEMENT_DYNCREATE(CModePS_Option, CModePropertySheet)

namespace {

constexpr UINT GeneralDialog = 311, ColumnsDialog = 312;
constexpr const char* SheetName = "90509C04-73F6-4620-A16A-05F2FEE41C07";

// Widths and positions fit one pane as it was last used, so they are not carried over to others.
void ForgetPlaces(COptionModeData& settings)
{
    settings.SetCallGridColWidths({});
    settings.SetPutGridColWidths({});
    settings.SetSpreadQuoteGridColWidths({});
    settings.SetFirstCol(0);
    settings.SetScrollPosInfo(",0"); // of no month: the rows begin where the market is
}

}

CModePP_Option_1::CModePP_Option_1()
    : CModePropertyPage(GeneralDialog, ModeOption)
{
}

CModePP_Option_2::CModePP_Option_2()
    : CModePropertyPage(ColumnsDialog, ModeOption)
{
}

CModePS_Option::CModePS_Option(CWnd* parent)
    : CModePropertySheet(SheetName, parent, ModeOption)
{
    // The sheet keeps pointers to the pages, which live as long as it does because they are its
    // members.
    AddPage(&m_general);
    AddPage(&m_columns);
}

void CModePS_Option::TidyTemplate(CModeData& defaults)
{
    ForgetPlaces(dynamic_cast<COptionModeData&>(defaults));
}

void CModePS_Option::TidyRestored(CModeData&)
{
    // Works on m_settings, the object that GetWorkingCopy hands out, so the argument is not
    // needed.
    ForgetPlaces(m_settings);
}
