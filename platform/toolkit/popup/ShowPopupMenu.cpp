/*
 * Shows a CMenu as a CXTPPopupBar and returns the chosen command, blocking until the menu has
 * closed.
 */
#include "platform/ctl/popup.h"
#include "platform/toolkit/bars/CommandBars.h"

UINT ShowPopupMenu(CMenu& menu, CPoint screen, CWnd& owner)
{
    return DropPopupMenu(menu, CRect(screen, CSize()), owner);
}

UINT DropPopupMenu(CMenu& menu, const CRect& field, CWnd& owner, UINT current)
{
    auto* popup = new CXTPPopupBar;
    popup->SetCommandBars(CXTPCommandBars::FromWindow(&owner));
    popup->SetOwnerSite(&owner);
    popup->LoadMenu(&menu);
    // The current entry starts out selected; 0 means that there is none.
    if (auto* control = current ? popup->GetControls()->FindControl(static_cast<int>(current)) : nullptr)
        popup->SetSelected(control, TRUE);
    auto chosen = CXTPCommandBars::TrackPopupMenu(
        popup, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, field.left, field.bottom, &owner, field);
    // Freed only after tracking has returned, as the loop works on this object.
    popup->Free();
    return chosen;
}
