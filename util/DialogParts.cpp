/*
 * Gives a window the program's icon in both sizes, and frees the place of a dialog control for
 * another window.
 */
#include "util/DialogParts.h"

void SetProgramIcon(CWnd& window)
{
    constexpr int SmallSize = 16;
    window.SetIcon(LoadIcon(ProgramIconId), TRUE);
    window.SetIcon(LoadIcon(ProgramIconId, SmallSize, SmallSize), FALSE);
}

CRect TakeControlPlace(CWnd& dialog, int id)
{
    CRect place;
    if (auto* control = dialog.GetDlgItem(id)) {
        // The place must be read before the control is destroyed.
        control->GetWindowRect(&place);
        dialog.ScreenToClient(&place);
        control->DestroyWindow();
    }
    return place;
}
