#include "libs/orders/forms/ViewBase.h"

#include "platform/dlg/dialog.h"

IMPLEMENT_DYNAMIC(CViewBase, CFormView)

BEGIN_MESSAGE_MAP(CViewBase, CFormView)
ON_WM_SIZE()
ON_WM_MOUSEACTIVATE()
ON_COMMAND(IDCANCEL, OnCancel)
END_MESSAGE_MAP()

void CViewBase::OnSize(UINT type, int width, int height)
{
    // A page lays itself out in whatever room it has: the size of its template is no reason to scroll.
    SetScrollSizes(MM_TEXT, CSize(0, 0));
    CFormView::OnSize(type, width, height);
}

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
