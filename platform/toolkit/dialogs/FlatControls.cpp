/*
 * Swaps the sunken or static edge of an edit, combo box or check list for a plain border as soon
 * as its window is attached, be it created or subclassed.
 */
#include "platform/toolkit/dialogs/FlatControls.h"

IMPLEMENT_DYNCREATE(CXTFlatEdit, CEdit)
IMPLEMENT_DYNCREATE(CXTFlatComboBox, CComboBox)
IMPLEMENT_DYNCREATE(CXTCheckListBox, CCheckListBox)

namespace {

void MakeFlat(CWnd& window)
{
    if (window.GetExStyle() & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE)) {
        window.ModifyStyleEx(WS_EX_CLIENTEDGE | WS_EX_STATICEDGE, 0);
        // SWP_FRAMECHANGED makes the window work out its frame again; otherwise the old edge would
        // stay on the screen.
        window.ModifyStyle(0, WS_BORDER, SWP_FRAMECHANGED);
    }
}

}

void CXTFlatEdit::PreSubclassWindow()
{
    CEdit::PreSubclassWindow();
    MakeFlat(*this);
}

void CXTFlatComboBox::PreSubclassWindow()
{
    CComboBox::PreSubclassWindow();
    MakeFlat(*this);
}

void CXTCheckListBox::PreSubclassWindow()
{
    CCheckListBox::PreSubclassWindow();
    MakeFlat(*this);
}
