/*
 * Lays out, paints and hit-tests a row of group names with a menu button, and turns a click into
 * the address of a group's page. BuildGroupInfo sets the groups for a symbol and must be followed
 * by LayoutGroupRow, whose rectangles serve both painting and the mouse. m_itemRects runs parallel
 * to m_groupItems, except that without groups it holds one rectangle for a notice. Each group is
 * expected to have at least one subgroup, whose name and code stand for it in the row.
 */
#include "panes/tick/TickGroupRow.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "pages/XmlConfig.h"
#include "platform/gdi/guards.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT IconStrip = 84, HotIconStrip = 85, NoGroupsText = 39148;
constexpr CSize IconSize { 13, 13 };
constexpr COLORREF IconMask = RGB(127, 127, 127);
constexpr int GroupRowColorFrame = 130;
constexpr int GroupPageItem = 9;
constexpr int MarginAbove = 4, FrameRoom = 4, MarginBelow = 2, MarginBeside = 2, ButtonRoom = 21;

}

void CTickGroupRow::ApplyColors(const CColorSet& colors)
{
    int style = std::max(colors.GetStyleColumn(), 0);
    m_icon = CutStrip(IconStrip, IconSize, style, 0, IconMask);
    m_hotIcon = CutStrip(HotIconStrip, IconSize, style, 0, IconMask);
}

void CTickGroupRow::BuildGroupInfo(const CStockKey* key)
{
    m_groupItems = key ? FindSymbolGroups(*key) : std::vector<SymbolGroup>();
    // The old rectangles would not match the new groups, so until the next layout no name is drawn
    // or hit.
    m_itemRects.clear();
    m_hot = -1;
}

int CTickGroupRow::GetGroupRowHeight(int lineHeight)
{
    // A line of 16 gives a row of 26. LayoutGroupRow takes the margins off again, which leaves a
    // frame of 20 and rectangles of 17 for the names.
    return MarginAbove + lineHeight + FrameRoom + MarginBelow;
}

CRect CTickGroupRow::GetButtonRect() const
{
    // A hidden row has no button, so neither painting nor the mouse finds one at a stray place.
    if (m_groupRect.IsRectEmpty())
        return {};
    return { CPoint(m_groupRect.left + 4, m_groupRect.CenterPoint().y - IconSize.cy / 2), IconSize };
}

void CTickGroupRow::LayoutGroupRow(CDC& dc, CFontRef& font, const CRect& place)
{
    m_groupRect = place;
    m_groupRect.DeflateRect(MarginBeside, MarginAbove, MarginBeside, MarginBelow);

    m_itemRects.clear();
    auto free = m_groupRect;
    free.DeflateRect(ButtonRoom, 2, 4, 1);
    for (auto& group : m_groupItems) {
        auto rect = free;
        rect.right = std::min(free.right, free.left + font.CalcTextSizeCached(&dc, group.subGroups[0].name).cx);
        // A name without room gets an empty rectangle instead of none, to keep the indexes in
        // step. With 100 free, a gap of 15 and names of 60, 50 and 30, the second is cut to
        // 75..100 and the third is empty.
        m_itemRects.push_back(rect.IsRectEmpty() ? CRect() : rect);
        free.left = rect.right + font.CalcTextSizeCached(&dc, "國").cx;
    }
    if (m_groupItems.empty())
        m_itemRects.push_back(free);
}

void CTickGroupRow::DrawGroupRow(CDC& dc, CFontRef& font, const CColorSet& colors) const
{
    if (m_groupRect.IsRectEmpty())
        return;
    CContextObjHandler<CFont> selected(&dc, font.GetFont());
    CColorText textColor(&dc, colors.GetColor(ColorPlain));
    CColorBk backColor(&dc, colors.GetColor(ColorPaneBack));
    for (std::size_t index = 0; index < m_itemRects.size(); ++index) {
        auto rect = m_itemRects[index];
        if (rect.IsRectEmpty())
            continue;
        --rect.bottom;
        dc.DrawText(m_groupItems.empty() ? GetString(NoGroupsText) : m_groupItems[index].subGroups[0].name, rect,
            DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
        if (static_cast<int>(index) == m_hot)
            dc.FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, colors.GetColor(ColorPlain));
        // FillSolidRect leaves its own colour as the background of the context, and the next name
        // would be drawn on it.
        backColor.SetBkColor(colors.GetColor(ColorPaneBack));
    }
    PaintPicture(dc, GetButtonRect().TopLeft(), m_isButtonHot ? m_hotIcon : m_icon);
    CDrawFunc::DrawChartBorder(&dc, m_groupRect, colors.GetColor(GroupRowColorFrame));
}

int CTickGroupRow::FindItem(CPoint point) const
{
    auto found = std::ranges::find_if(m_itemRects, [&](auto& rect) { return rect.PtInRect(point); });
    // The rectangle of the notice can't be hit: without groups the answer is -1 wherever the point
    // is.
    return m_groupItems.empty() || found == m_itemRects.end() ? -1 : static_cast<int>(found - m_itemRects.begin());
}

bool CTickGroupRow::Holds(CPoint point) const
{
    return FindItem(point) >= 0 || GetButtonRect().PtInRect(point);
}

void CTickGroupRow::TrackHover(std::optional<CPoint> point)
{
    // No point means that the mouse has left, which ends both highlights.
    int hot = point ? FindItem(*point) : -1;
    bool isButtonHot = point && GetButtonRect().PtInRect(*point);
    if (hot != m_hot || isButtonHot != m_isButtonHot)
        m_page.InvalidateRect(m_groupRect, FALSE);
    m_hot = hot;
    m_isButtonHot = isButtonHot;
}

CString CTickGroupRow::OnClick(CPoint point) const
{
    if (GetButtonRect().PtInRect(point))
        return ShowGroupMenu();
    int index = FindItem(point);
    if (index < 0)
        return {};
    auto& group = m_groupItems[index];
    return FillConfigUrl(GroupPageItem, { group.code, group.subGroups[0].code });
}

CString CTickGroupRow::ShowGroupMenu() const
{
    CMenu menu;
    menu.CreatePopupMenu();
    std::vector<CString> addresses; // the page may end while the menu is open
    for (auto& group : m_groupItems) {
        for (auto& sub : group.subGroups) {
            // Added for unnamed subgroups too. The menu id is the size after adding, so it is the
            // index plus 1 and 0 remains free for a menu closed without a choice.
            addresses.push_back(FillConfigUrl(GroupPageItem, { group.code, sub.code }));
            if (!sub.name.IsEmpty())
                menu.AppendMenu(MF_STRING, addresses.size(), EscapeMenuText(sub.name));
        }
    }
    if (addresses.empty())
        return {};
    auto button = GetButtonRect();
    m_page.ClientToScreen(&button);
    auto chosen = CXTPCommandBars::TrackPopupMenu(
        &menu, TPM_RETURNCMD | TPM_NONOTIFY, button.right, button.bottom, &m_page, button);
    // From here on only locals are used, because members may be gone with the page.
    return chosen ? addresses[chosen - 1] : CString();
}
