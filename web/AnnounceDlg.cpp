#include "web/AnnounceDlg.h"

namespace {

constexpr UINT TemplateId = 242, MessageId = 235;

}

BEGIN_MESSAGE_MAP(CAnnounceDlg, CDialog)
ON_WM_SIZE()
END_MESSAGE_MAP()

CAnnounceDlg::CAnnounceDlg(CWnd* parent, int width, int height)
    : CDialog(TemplateId, parent)
    , m_size(width, height)
{
}

BOOL CAnnounceDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    if (!m_message.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, {}, this, MessageId)) {
        EndDialog(-1);
        return FALSE;
    }
    if (!m_caption.IsEmpty())
        SetWindowText(m_caption);
    if (m_buttonMode != YesAndNo) {
        SetDlgItemText(IDOK, GetString(m_firstTextId));
        SetDlgItemText(IDCANCEL, GetString(m_secondTextId));
    }
    if (m_buttonMode == OneButton) {
        GetDlgItem(IDCANCEL)->ShowWindow(SW_HIDE);
        SetDefID(IDOK);
    }
    if (m_size.cx && m_size.cy)
        SetWindowPos(nullptr, 0, 0, m_size.cx, m_size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    CenterWindow();
    Layout();
    if (!m_html.IsEmpty())
        m_message.SetHtmlText(m_html);
    else if (!m_address.IsEmpty())
        m_message.SetHtmlUrl(m_address);
    if (m_bringsToTop)
        BringWindowToTop();
    return TRUE;
}

void CAnnounceDlg::Layout()
{
    constexpr int Border = 6, BelowButtons = 8, FromMiddle = 12, FromRight = 18;
    if (!m_message.GetSafeHwnd())
        return;
    CRect client, button;
    GetClientRect(client);
    GetDlgItem(IDOK)->GetWindowRect(button);
    int top = client.bottom - button.Height() - BelowButtons;
    auto place = [&](int id, int left) { GetDlgItem(id)->MoveWindow(left, top, button.Width(), button.Height()); };
    place(
        IDOK, (m_buttonMode == OneButton ? client.right - FromRight : client.right / 2 - FromMiddle) - button.Width());
    place(IDCANCEL, client.right / 2 + FromMiddle);
    m_message.MoveWindow(CRect(Border, Border, client.right - Border, top - Border));
}

void CAnnounceDlg::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    if (type != SIZE_MINIMIZED && width && height)
        Layout();
}
