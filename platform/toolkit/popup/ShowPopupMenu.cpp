#include "platform/ctl/popup.h"
#include "platform/toolkit/bars/CommandBars.h"

UINT ShowPopupMenu(CMenu& menu, CPoint screen, CWnd& owner, UINT current)
{
    auto* popup = new CXTPPopupBar;
    popup->SetCommandBars(CXTPCommandBars::FromWindow(&owner));
    popup->SetOwnerSite(&owner);
    popup->LoadMenu(&menu);
    if (auto* control = current ? popup->GetControls()->FindControl(static_cast<int>(current)) : nullptr)
        popup->SetSelected(control, TRUE);
    auto chosen = CXTPCommandBars::TrackPopupMenu(
        popup, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, screen.x, screen.y, &owner);
    popup->Free();
    return chosen;
}
