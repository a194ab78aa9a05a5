/*
 * Draws a button as a centred picture, with a rounded ground behind it while it is checked or
 * under the mouse, and offers a tip for its whole area. The setters only store what DrawItem and
 * OnToolHitTest read later, so they may be called in any order.
 */
#include "libs/controls/ModeIcon.h"

#include "platform/toolkit/core/ToolTipContext.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CQOModeIcon, CXTButton)

void CQOModeIcon::SetImage(CImageList* images, int index, CSize size)
{
    m_images = images;
    m_index = index;
    m_size = size;
    // The picture may be set before the window exists.
    if (m_hWnd)
        Invalidate();
}

void CQOModeIcon::SetTipText(const char* text)
{
    m_tip = text;
    EnableToolTips();
}

void CQOModeIcon::DrawItem(DRAWITEMSTRUCT* draw)
{
    auto* dc = CDC::FromHandle(draw->hDC);
    CRect rect = draw->rcItem;
    bool isHot = draw->itemState & ODS_HOTLIGHT;
    // Checked wins over hot.
    if (GetChecked() || isHot)
        theme::FillRoundRect(*dc, rect, 4, GetChecked() ? theme::HotFill : theme::HotRow,
            GetChecked() ? theme::HotFill : theme::HotRow, GetChecked() ? theme::HotBorder : theme::Border);
    // A picture 16 wide in a button 24 wide starts 4 from its left.
    CPoint at { rect.left + (rect.Width() - m_size.cx) / 2, rect.top + (rect.Height() - m_size.cy) / 2 };
    if (m_images && draw->itemState & ODS_DISABLED)
        m_images->DrawDisabled(dc, m_index, at);
    else if (m_images)
        m_images->Draw(dc, m_index, at, ILD_TRANSPARENT);
    if (draw->itemState & ODS_FOCUS)
        theme::DrawFocusRing(*dc, rect);
}

INT_PTR CQOModeIcon::OnToolHitTest(CPoint, TOOLINFO* info) const
{
    if (m_tip.IsEmpty())
        return -1;
    CRect client;
    GetClientRect(client);
    CXTPToolTipContext::FillInToolInfo(info, this, client, 1, m_tip);
    return 1;
}
