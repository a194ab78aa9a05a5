#include "platform/ctl/popup.h"
#include "platform/toolkit/bars/CommandBars.h"

UINT ShowPopupMenu(CMenu& menu, CPoint screen, CWnd& owner)
{
    return CXTPCommandBars::TrackPopupMenu(
        &menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, screen.x, screen.y, &owner);
}
