#include "app/dialogs/TabPages.h"

BEGIN_MESSAGE_MAP(CTabPages, CXTTabCtrl)
ON_NOTIFY_REFLECT(TCN_SELCHANGE, OnSelChange)
ON_WM_DESTROY()
END_MESSAGE_MAP()

bool CTabPages::AddPage(CDialog& page, UINT titleId, int image)
{
    if (!page.Create(page.GetTemplateId(), GetParent()))
        return false;
    InsertItem(GetItemCount(), GetString(titleId), image);
    m_pages.push_back(&page);
    CRect place;
    GetWindowRect(&place);
    GetParent()->ScreenToClient(&place);
    AdjustRect(FALSE, &place);
    page.ModifyStyleEx(0, WS_EX_CONTROLPARENT);
    page.SetWindowPos(&wndTop, place.left, place.top, place.Width(), place.Height(), SWP_HIDEWINDOW | SWP_NOACTIVATE);
    return true;
}

bool CTabPages::SelectPage(int index)
{
    if (index < 0 || index >= std::ssize(m_pages))
        return false;
    SetCurSel(index);
    for (int i = 0; i < std::ssize(m_pages); ++i)
        m_pages[i]->ShowWindow(i == index ? SW_SHOWNA : SW_HIDE);
    return true;
}

void CTabPages::OnDestroy()
{
    m_pages.clear();
    CXTTabCtrl::OnDestroy();
}
