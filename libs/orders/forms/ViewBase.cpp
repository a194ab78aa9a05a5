#include "libs/orders/forms/ViewBase.h"

#include "platform/dlg/dialog.h"

IMPLEMENT_DYNAMIC(CViewBase, CFormView)

BEGIN_MESSAGE_MAP(CViewBase, CFormView)
ON_WM_MOUSEACTIVATE()
ON_COMMAND(IDCANCEL, OnCancel)
END_MESSAGE_MAP()

// The frame's active view stays the one around the page, which has the document.
int CViewBase::OnMouseActivate(CWnd* top, UINT hitTest, UINT message)
{
    return CWnd::OnMouseActivate(top, hitTest, message);
}

// Escape closes the floating window around the page.
void CViewBase::OnCancel()
{
    if (auto* window = dynamic_cast<CDialog*>(GetTopLevelParent()))
        window->SendMessage(WM_COMMAND, IDCANCEL);
}
