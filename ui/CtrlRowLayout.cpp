/*
 * Places a row of dialog controls inside an area and moves their windows there. An item keeps its
 * rectangle in the parent's client coordinates, together with a least and a greatest width.
 * Arrange measures the visible items, lets FitWidths share out the spare or lacking width, then
 * places the left, right and centred groups. FindRowItem hands out a copy, so a change to it takes
 * effect only through UpdateRowItem.
 */
#include "ui/CtrlRowLayout.h"

CCtrlRowItem::CCtrlRowItem(const CWnd* parent, int id, bool isVisible, bool isEnabled, int alignment)
    : m_id(id)
    , m_isVisible(isVisible)
    , m_isEnabled(isEnabled)
    , m_alignment(alignment == Left || alignment == Right ? alignment : Centre)
{
    if (auto* control = parent ? parent->GetDlgItem(id) : nullptr) {
        control->GetWindowRect(&m_rect);
        parent->ScreenToClient(&m_rect);
    }
    // A control that isn't there leaves an empty rectangle, so both limits become 0.
    m_minWidth = m_maxWidth = m_rect.Width();
}

void CCtrlRowItem::SetRect(const CRect& rect)
{
    m_rect = rect;
    // The greatest width is applied last and wins if the limits cross: least 100 and greatest 80
    // give 80.
    m_rect.right = m_rect.left + std::min(std::max(m_minWidth, m_rect.Width()), m_maxWidth);
}

void CCtrlRowItem::SetWidth(int least)
{
    m_minWidth = least;
    SetRect(m_rect);
}

void CCtrlRowItem::SetMaxWidth(int greatest)
{
    m_maxWidth = greatest;
    SetRect(m_rect);
}

int CCtrlRowLayout::GetTotalWidth() const
{
    int width = 0;
    for (auto& item : items)
        width += item.m_isVisible ? item.m_rect.Width() : 0;
    return width;
}

CSize CCtrlRowLayout::GetExtent(const CWnd* parent) const
{
    if (!parent || !parent->m_hWnd)
        return {};
    int height = 0;
    for (auto& item : items)
        height = std::max(height, item.m_isVisible ? item.m_rect.Height() : 0);
    return { GetTotalWidth(), height + 2 * margin };
}

int CCtrlRowLayout::CountVisible() const
{
    return static_cast<int>(std::ranges::count(items, true, &CCtrlRowItem::m_isVisible));
}

int CCtrlRowLayout::GetGap(const CRect& area) const
{
    int count = CountVisible();
    // There is one gap more than there are controls, for the two ends. With 190 of 200 pixels
    // taken by 3 controls, 10 / 4 gives 2; an overfull row gives 0.
    return count ? std::clamp((area.Width() - GetTotalWidth()) / (count + 1), 0, gap) : gap;
}

// The first items give or take first. False when too little was given.
bool CCtrlRowLayout::FitWidths(int spare)
{
    for (auto& item : items) {
        if (!item.m_isVisible)
            continue;
        auto rect = item.m_rect;
        int before = rect.Width();
        rect.right += spare;
        item.SetRect(rect);
        // What this item couldn't take passes on. With -30 to share and an item that can only go
        // from 80 to 60, -10 is left for the next.
        spare -= item.m_rect.Width() - before;
    }
    return spare >= 0;
}

std::vector<CCtrlRowItem*> CCtrlRowLayout::GetGroup(int alignment, const CWnd& parent)
{
    std::vector<CCtrlRowItem*> group;
    for (auto& item : items) {
        if (item.m_isVisible && item.m_alignment == alignment && parent.GetDlgItem(item.m_id))
            group.push_back(&item);
    }
    return group;
}

int CCtrlRowLayout::Arrange(const CRect& area, CWnd* parent)
{
    auto extent = GetExtent(parent);
    int count = CountVisible();
    if (!count || !extent.cy || !FitWidths(area.Width() - extent.cx - GetGap(area) * (count + 1)))
        return extent.cy;

    // Computed anew, as FitWidths has changed the widths it depends on.
    int space = GetGap(area);
    auto place = [&](CCtrlRowItem* item, int x) {
        auto& rect = item->m_rect;
        rect.OffsetRect(x - rect.left, area.top + (extent.cy - rect.Height()) / 2 - rect.top);
        parent->GetDlgItem(item->m_id)->MoveWindow(&rect);
        return rect;
    };
    int left = area.left, right = area.right;
    for (auto* item : GetGroup(CCtrlRowItem::Left, *parent))
        left = place(item, left + space).right;
    // The first item of this group ends up rightmost, the next to its left.
    for (auto* item : GetGroup(CCtrlRowItem::Right, *parent))
        right = place(item, right - space - item->m_rect.Width()).left;

    auto centred = GetGroup(CCtrlRowItem::Centre, *parent);
    int width = space;
    for (auto* item : centred)
        width += item->m_rect.Width() + space;
    // `width` counts a gap at both ends: two controls of 40 with gaps of 5 need 95, so in an area
    // of 300 they start from 102. The left group can push them right, but the limit set by the
    // right group comes last and prevails.
    int x = std::min(std::max(left, area.left + (area.Width() - width) / 2), right - width);
    for (auto* item : centred)
        x = place(item, x + space).right;
    return extent.cy;
}

CCtrlRowItem FindRowItem(const std::vector<CCtrlRowLayout>& rows, int id)
{
    for (auto& row : rows) {
        if (auto item = std::ranges::find(row.items, id, &CCtrlRowItem::GetId); item != row.items.end())
            return *item;
    }
    return {};
}

void UpdateRowItem(std::vector<CCtrlRowLayout>& rows, const CCtrlRowItem& item)
{
    for (auto& row : rows)
        std::ranges::replace_if(row.items, [&](auto& old) { return old.GetId() == item.GetId(); }, item);
}
