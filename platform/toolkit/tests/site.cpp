/*
 * Routes the two bar messages and commands 90 to 99 to BarSite.
 */
#include "platform/toolkit/tests/site.h"

BEGIN_MESSAGE_MAP(BarSite, CWnd)
    ON_MESSAGE(WM_XTP_CREATECONTROL, OnCreateControl)
    ON_MESSAGE(WM_XTP_POPUPOPENING, OnPopup)
    ON_UPDATE_COMMAND_UI_RANGE(90, 99, OnUpdate)
END_MESSAGE_MAP()
