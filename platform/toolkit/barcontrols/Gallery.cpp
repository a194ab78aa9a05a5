/*
 * Shows a list of items as a scrolling grid. SetRect leads to LayOut, which fills m_places with
 * rectangles measured from the top of the content; drawing, hit testing and the arrow keys all
 * work from these, shifted by m_scroll where they meet the screen. Mouse and keys move m_hot, and
 * OnClick turns an item into m_selected and executes the command. The list is not owned, and
 * m_places holds indexes into it, so after the items change SetRect has to run before the next
 * drawing, hit test or key.
 */
#include "platform/toolkit/barcontrols/Gallery.h"

#include "platform/toolkit/bars/CommandBars.h"

IMPLEMENT_DYNAMIC(CXTPControlGalleryItem, CObject)
IMPLEMENT_DYNCREATE(CXTPControlGallery, CXTPControl)

namespace {

constexpr int LabelHeight = 20;

}

// ---- Items ------------------------------------------------------------------------------------------------------

CXTPControlGalleryItem* CXTPControlGalleryItems::AddItem(CXTPControlGalleryItem* item)
{
    // The list owns the item from here on. The returned pointer survives later additions, as the
    // vector moves only the owning pointers, but not RemoveAll.
    m_items.emplace_back(item);
    return item;
}

CXTPControlGalleryItem* CXTPControlGalleryItems::AddItem(int id, UINT imageId)
{
    return AddItem(new CXTPControlGalleryItem(id, imageId));
}

CXTPControlGalleryItem* CXTPControlGalleryItems::AddLabel(const char* caption)
{
    // Labels share the id -1 with "nothing checked", which is why Draw also asks for m_checkedItem
    // >= 0 before it compares ids.
    auto* label = AddItem(-1);
    label->m_isLabel = TRUE;
    label->SetCaption(caption);
    return label;
}

void CXTPControlGalleryItem::DrawLabel(CDC* dc, CXTPControlGallery* gallery, CRect rect)
{
    auto* painter = gallery->GetPaintManager();
    dc->FillSolidRect(rect, painter->GetColor(xtpColorCaption));
    dc->FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, painter->GetColor(xtpColorSeparator));
    CContextObjHandler font(dc, painter->GetRegularBoldFont());
    dc->SetTextColor(painter->GetColor(xtpColorBarText));
    rect.left += 6;
    dc->DrawText(m_caption, &rect, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

void CXTPControlGalleryItem::Draw(
    CDC* dc, CXTPControlGallery* gallery, CRect rect, BOOL isEnabled, int selected, int pressed, int checked)
{
    if (m_isLabel) {
        DrawLabel(dc, gallery, rect);
        return;
    }
    auto* painter = gallery->GetPaintManager();
    painter->DrawRectangle(dc, rect, selected, pressed, isEnabled, checked, FALSE, xtpBarTypeNormal, xtpBarPopup);
    auto* bars = gallery->GetCommandBars();
    // The icon is asked for 4 pixels narrower than the cell, so 28 in a cell of 32. With an image
    // id of 0, or when GetImage returns null, the caption is drawn instead.
    auto* icon = m_imageId ? (bars ? bars->GetImageManager() : XTPImageManager())->GetImage(m_imageId, rect.Width() - 4)
                           : nullptr;
    if (icon) {
        auto size = icon->GetSize();
        icon->Draw(dc, { rect.left + (rect.Width() - size.cx) / 2, rect.top + (rect.Height() - size.cy) / 2 },
            isEnabled ? xtpImageNormal : xtpImageDisabled);
        return;
    }
    CContextObjHandler font(dc, painter->GetRegularFont());
    dc->SetTextColor(
        painter->GetRectangleTextColor(selected, pressed, isEnabled, checked, FALSE, xtpBarTypePopup, xtpBarPopup));
    dc->DrawText(m_caption, &rect, DT_SINGLELINE | DT_VCENTER | DT_CENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

// ---- The grid ---------------------------------------------------------------------------------------------------

CSize CXTPControlGallery::GetSize(CDC*)
{
    // A size set from outside wins. Otherwise there is room for four by four items: at 32 by 32
    // that is 130 high, 128 for the items and 2 for the borders.
    if (m_size.cx > 0)
        return m_size;
    auto item = m_items ? m_items->GetItemSize() : CSize(32, 32);
    return { item.cx * 4 + ScrollBarPart::Thickness + 2, item.cy * 4 + 2 };
}

CRect CXTPControlGallery::GetItemArea() const
{
    CRect area = GetRect();
    if (m_showsBorders)
        area.DeflateRect(1, 1);
    if (m_fullHeight > area.Height())
        area.right -= ScrollBarPart::Thickness;
    return area;
}

CRect CXTPControlGallery::GetScrollRect() const
{
    CRect bar = GetRect();
    if (m_showsBorders)
        bar.DeflateRect(1, 1);
    // The same test as in GetItemArea. The two have to agree, or items would lie under the scroll
    // bar or leave a gap where none is drawn.
    if (m_fullHeight <= bar.Height())
        return {};
    bar.left = bar.right - ScrollBarPart::Thickness;
    return bar;
}

void CXTPControlGallery::LayOut()
{
    // Once more with the scroll bar's room gone, when it is needed.
    m_fullHeight = 0;
    // With m_fullHeight at 0 the first pass sees no scroll bar and uses the whole width. Twenty
    // items of 32 by 32 in an area of 128 by 128 make five rows, 160 high; that is too much, so
    // the second pass runs with the narrower width and fits at most three in a row.
    for (int pass = 0; pass < 2; ++pass) {
        int width = GetItemArea().Width();
        int x = 0, y = 0, rowHeight = 0;
        m_places.clear();
        for (int i = 0; m_items && i < m_items->GetCount(); ++i) {
            auto* item = m_items->GetItem(i);
            if (item->IsLabel() && !m_showsLabels)
                continue;
            auto size = item->IsLabel()  ? CSize(width, LabelHeight)
                : item->GetSize().cx > 0 ? item->GetSize()
                                         : m_items->GetItemSize();
            // In a width of 100, items of 32 stand at 0, 32 and 64; the fourth would end at 128
            // and starts a new row. An item wider than the area stays in the row it begins,
            // because x is 0 there.
            if (x > 0 && (item->IsLabel() || x + size.cx > width)) {
                x = 0;
                y += std::exchange(rowHeight, 0);
            }
            m_places.push_back({ i, { CPoint(x, y), size } });
            rowHeight = std::max<int>(rowHeight, size.cy);
            x += size.cx;
            if (item->IsLabel()) {
                x = 0;
                y += std::exchange(rowHeight, 0);
            }
        }
        bool hadScrollBar = !GetScrollRect().IsRectEmpty();
        // The last row is still open and not yet part of y; after a label rowHeight is already 0.
        m_fullHeight = y + rowHeight;
        if (hadScrollBar == !GetScrollRect().IsRectEmpty())
            break;
    }
    // The range includes nMax, hence the - 1: content of 160 with a page of 128 can scroll up to
    // 159 - 127 = 32.
    SCROLLINFO info { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
        .nMax = std::max(0, m_fullHeight - 1),
        .nPage = static_cast<UINT>(std::max(0, GetItemArea().Height())),
        .nPos = m_scroll };
    m_scroll = m_scrollBar.SetInfo(info);
}

void CXTPControlGallery::SetRect(CRect rect)
{
    CXTPControl::SetRect(rect);
    LayOut();
}

void CXTPControlGallery::ScrollTo(int offset)
{
    SCROLLINFO info { .fMask = SIF_POS, .nPos = offset };
    // The offset may lie outside the range, as callers just add a step or a page; what counts is
    // the position SetInfo returns.
    int position = m_scrollBar.SetInfo(info);
    if (std::exchange(m_scroll, position) != position)
        Redraw();
}

void CXTPControlGallery::Draw(CDC* dc)
{
    auto* painter = GetPaintManager();
    dc->FillSolidRect(GetRect(), painter->GetColor(xtpColorWindow));
    if (m_showsBorders)
        dc->Draw3dRect(GetRect(), painter->GetColor(xtpColorSeparator), painter->GetColor(xtpColorSeparator));
    auto area = GetItemArea();
    auto saved = dc->SaveDC();
    dc->IntersectClipRect(area);
    dc->SetBkMode(TRANSPARENT);
    for (auto& place : m_places) {
        // From content to bar coordinates: a top of 40 with m_scroll at 32 and the area starting
        // at 1 is drawn at 9. HitTest does the reverse.
        CRect rect = place.rect + CPoint(area.left, area.top - m_scroll);
        if ((rect & area).IsRectEmpty())
            continue;
        auto* item = m_items->GetItem(place.index);
        item->Draw(dc, this, rect, GetEnabled(), place.index == m_hot, 0,
            m_checkedItem >= 0 && item->GetID() == m_checkedItem);
    }
    // Lifts the clipping to the item area, which leaves out the strip of the scroll bar drawn
    // next.
    dc->RestoreDC(saved);
    if (auto bar = GetScrollRect(); !bar.IsRectEmpty())
        m_scrollBar.Draw(*dc, bar);
}

int CXTPControlGallery::HitTest(CPoint point) const
{
    auto area = GetItemArea();
    if (!area.PtInRect(point))
        return -1;
    CPoint inside { point.x - area.left, point.y - area.top + m_scroll };
    for (auto& place : m_places) {
        if (place.rect.PtInRect(inside) && !m_items->GetItem(place.index)->IsLabel())
            return place.index;
    }
    return -1;
}

BOOL CXTPControlGallery::OnMouse(UINT message, CPoint point, int wheelSteps)
{
    auto bar = GetScrollRect();
    auto scroll = [this](int code, int position) {
        int step = m_items ? m_items->GetItemSize().cy : 20, page = GetItemArea().Height();
        // The thumb gives an absolute position, the line and page codes a distance from m_scroll.
        // Codes above SB_PAGEDOWN other than the two thumb codes do nothing.
        if (code == SB_THUMBTRACK || code == SB_THUMBPOSITION)
            ScrollTo(position);
        else if (code <= SB_PAGEDOWN)
            ScrollTo(m_scroll
                + (code == SB_LINEUP          ? -step
                        : code == SB_LINEDOWN ? step
                        : code == SB_PAGEUP   ? -page
                                              : page));
    };
    if (message == WM_MOUSEWHEEL) {
        ScrollTo(m_scroll - wheelSteps * (m_items ? m_items->GetItemSize().cy : 20));
        return !bar.IsRectEmpty();
    }
    if (message == WM_LBUTTONDOWN && bar.PtInRect(point)) {
        m_scrollBar.Press(bar, point, scroll);
        return TRUE;
    }
    // While the thumb is held, moves go to the scroll bar even when the mouse has left it, and
    // m_hot stays as it is.
    if (m_scrollBar.IsTracking()) {
        if (message == WM_LBUTTONUP)
            m_scrollBar.Release(scroll);
        else
            m_scrollBar.Move(bar, point, scroll);
        Redraw();
        return TRUE;
    }
    if (message == WM_MOUSEMOVE) {
        if (int hot = HitTest(point); std::exchange(m_hot, hot) != hot)
            Redraw();
    }
    return FALSE;
}

void CXTPControlGallery::OnClick(BOOL isKeyboard, CPoint point)
{
    // The keyboard has no useful point and takes the hot item. Neither way leads to a label, since
    // HitTest and OnHookKeyDown both pass over them.
    int index = isKeyboard ? m_hot : HitTest(point);
    auto* item = m_items && index >= 0 ? m_items->GetItem(index) : nullptr;
    if (!item || !GetEnabled())
        return;
    m_selected = item->GetID();
    OnExecute();
}

BOOL CXTPControlGallery::OnSetSelected(int selected)
{
    if (!selected)
        m_hot = -1;
    return CXTPControl::OnSetSelected(selected);
}

int CXTPControlGallery::OnHookKeyDown(UINT key, LPARAM)
{
    auto hot = std::ranges::find(m_places, m_hot, &Place::index);
    auto isItem = [this](auto& place) { return !m_items->GetItem(place.index)->IsLabel(); };
    auto next = m_places.end();
    if (key == VK_RIGHT)
        next = std::find_if(hot == m_places.end() ? m_places.begin() : hot + 1, m_places.end(), isItem);
    else if (key == VK_LEFT && hot != m_places.end()) {
        // A reverse iterator made from hot starts at the place before it, and base() lies one past
        // the place found, hence the prev. With no item further left hot stays, and the key still
        // counts as taken.
        auto back = std::find_if(std::make_reverse_iterator(hot), m_places.rend(), isItem);
        next = back == m_places.rend() ? hot : std::prev(back.base());
    } else if ((key == VK_DOWN || key == VK_UP) && hot != m_places.end()) {
        // The nearest item of the next row in that direction; beyond the last one the menu goes on.
        auto from = hot->rect.CenterPoint();
        int best = 1 << 30;
        for (auto place = m_places.begin(); place != m_places.end(); ++place) {
            // Negative for places in the same row or on the wrong side, which are left out. The
            // factor of 100 favours the nearer row: an item 64 aside in the adjoining row scores
            // 64, one straight below but a row of 32 further on scores 3200.
            int down = key == VK_DOWN ? place->rect.top - hot->rect.bottom : hot->rect.top - place->rect.bottom;
            int distance = down * 100 + std::abs(place->rect.CenterPoint().x - from.x);
            if (down >= 0 && isItem(*place) && distance < best)
                best = distance, next = place;
        }
        if (next == m_places.end())
            return xtpKeyIgnored;
    } else if (key == VK_DOWN || key == VK_UP)
        next = std::find_if(m_places.begin(), m_places.end(), isItem);
    if (next == m_places.end())
        return xtpKeyIgnored;
    m_hot = next->index;
    int height = GetItemArea().Height();
    // Scrolls just far enough to show the whole item: a bottom of 160 in a height of 128 gives
    // offset 32.
    if (next->rect.top < m_scroll)
        ScrollTo(next->rect.top);
    else if (next->rect.bottom > m_scroll + height)
        ScrollTo(next->rect.bottom - height);
    Redraw();
    return xtpKeyTaken;
}

void CXTPControlGallery::Copy(const CXTPControl* source, BOOL isRecursive)
{
    CXTPControl::Copy(source, isRecursive);
    auto* other = static_cast<const CXTPControlGallery*>(source);
    // Both galleries now point to the same list, which must outlive them. Places, scroll offset
    // and hot item are not taken over; the copy works out its own places in SetRect.
    m_items = other->m_items;
    m_size = other->m_size;
    m_showsLabels = other->m_showsLabels;
    m_showsBorders = other->m_showsBorders;
    m_checkedItem = other->m_checkedItem;
}
