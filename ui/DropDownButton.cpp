/*
 * Fills and drops a button's menu, and draws the button with its text centred beside a down arrow.
 * AddItem ties a handler to an id, and TrackMenu looks it up once the menu has closed.
 */
#include "ui/DropDownButton.h"

#include "platform/ctl/popup.h"
#include "platform/win/theme.h"

namespace {

constexpr int ArrowWidth = 10;

}

void CDropDownButton::AddItem(UINT id, const CString& text, std::function<void()> handler)
{
    m_menu.AppendMenu(MF_STRING, id, text);
    if (handler)
        m_handlers[id] = std::move(handler);
}

void CDropDownButton::ClearMenu()
{
    // From the end, so that a removal doesn't shift the positions still to come.
    for (auto position = m_menu.GetMenuItemCount(); position-- > 0;)
        m_menu.DeleteMenu(position, MF_BYPOSITION);
    m_handlers.clear();
}

UINT CDropDownButton::TrackMenu()
{
    CRect rect;
    GetWindowRect(&rect);
    // The button may be destroyed while the menu is open; its handlers can't be touched then.
    WindowGuard alive(this);
    auto id = DropPopupMenu(m_menu, rect, *GetParent());
    if (!alive)
        return 0;
    if (auto found = m_handlers.find(id); found != m_handlers.end())
        std::function(found->second)(); // a copy: it may fill the menu anew
    return id;
}

void CDropDownButton::DrawItem(DRAWITEMSTRUCT* draw)
{
    auto* dc = CDC::FromHandle(draw->hDC);
    CRect inner(draw->rcItem);
    inner.DeflateRect(GetBorderGap(), 0);
    CRect arrow(inner.right - ArrowWidth, inner.top, inner.right, inner.bottom);
    auto size = dc->GetTextExtent(GetButtonText());
    // With an inside from 4, an arrow from 86 and a text of 41, x is 4 + (85 - 41 - 4) / 2 = 24.
    CPoint text(inner.left + (arrow.left - 1 - size.cx - inner.left) / 2, inner.top + (inner.Height() - size.cy) / 2);
    SetTextAndImagePos(GetImagePoint(), text, FALSE);
    CXTButton::DrawItem(draw);
    theme::DrawArrow(*dc, arrow, theme::Arrow::Down, GetTextColor(GetFaceState(*draw)));
}
