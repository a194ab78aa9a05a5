/*
 * Keeps the tabs and their selection, places them along a strip, draws them and turns mouse input
 * into selection, scrolling or closing. LayOut sets the strip, and Place then works out the
 * rectangles of tabs and buttons, which drawing and hit testing both read, so a change that
 * affects sizes or order must be followed by Reposition. SetCurSel switches tabs silently;
 * SetSelectedItem is the user's way and also reports the change. The selected, hot and pressed
 * tabs are plain pointers into m_items and have to be cleared before their item dies.
 */
#include "platform/toolkit/tabs/TabManager.h"

#include "platform/toolkit/core/ToolTipContext.h"

IMPLEMENT_DYNAMIC(CXTPTabManagerItem, CObject)

namespace {

constexpr int ButtonSize = 16;

}

// ---- One tab ----------------------------------------------------------------------------------------------------

int CXTPTabManagerItem::GetIndex() const
{
    // Searched each time, because inserting, deleting and moving tabs shift the positions. An item
    // already taken out of the list gets -1.
    auto& items = m_manager->m_items;
    auto found = std::ranges::find_if(items, [this](auto& item) { return item.get() == this; });
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

BOOL CXTPTabManagerItem::IsSelected() const
{
    return m_manager->m_selected == this;
}
void CXTPTabManagerItem::Select()
{
    m_manager->SetSelectedItem(this);
}
void CXTPTabManagerItem::Remove()
{
    // This destroys the item, so the caller's pointer is dead afterwards.
    m_manager->DeleteItem(GetIndex());
}

void CXTPTabManagerItem::SetCaption(const char* caption)
{
    if (m_caption == caption)
        return;
    m_caption = caption;
    m_manager->Reposition();
}

void CXTPTabManagerItem::SetVisible(BOOL visible)
{
    if (std::exchange(m_isVisible, visible) != visible)
        m_manager->Reposition();
}

void CXTPTabManagerItem::SetEnabled(BOOL enabled)
{
    // Being enabled changes colours but not sizes, so a redraw is enough.
    if (std::exchange(m_isEnabled, enabled) != enabled)
        m_manager->RedrawTabs(m_rect);
}

// ---- Tabs -------------------------------------------------------------------------------------------------------

CXTPTabManager::CXTPTabManager()
    : m_paintManager(std::make_unique<CXTPTabPaintManager>())
{
}

CXTPTabManager::~CXTPTabManager() = default;

void CXTPTabManager::SetPaintManager(CXTPTabPaintManager* manager)
{
    if (!manager)
        return;
    // The old painter is deleted here. The new one must refresh its metrics before Reposition,
    // which measures the tabs with them.
    m_paintManager.reset(manager);
    manager->RefreshMetrics();
    Reposition();
}

void CXTPTabManager::SetNavigateButtons(DWORD flags)
{
    m_navigateButtons = flags;
    Reposition();
}

CXTPTabManagerItem* CXTPTabManager::AddItem(int index, const char* caption, HWND window, int image)
{
    auto item = std::make_unique<CXTPTabManagerItem>(this);
    auto* added = item.get();
    added->m_caption = caption;
    added->m_window = window;
    added->m_image = image;
    // An index out of range appends: with three tabs, -1 and 5 both put the new one last.
    auto at = index < 0 || index > GetItemCount() ? m_items.end() : m_items.begin() + index;
    m_items.insert(at, std::move(item));
    // Goes through SetCurSel, so the first tab becomes selected without OnSelectionChanged being
    // called.
    if (!m_selected)
        SetCurSel(added->GetIndex());
    Reposition();
    return added;
}

void CXTPTabManager::DeleteItem(int index)
{
    auto* item = GetItem(index);
    if (!item)
        return;
    // Clear the plain pointers now, or they would dangle once the item is gone.
    if (m_hot == item)
        m_hot = nullptr;
    if (m_pressed == item)
        m_pressed = nullptr;
    // It lives until the others have heard of the new choice.
    auto removed = std::move(m_items[index]);
    m_items.erase(m_items.begin() + index);
    if (m_selected == item) {
        m_selected = nullptr;
        // The tab that slid into the gap is chosen, or the new last one. Of three tabs, deleting 0
        // selects the new 0, while deleting 2 gives min(2, 1) = 1. With none left the index is -1
        // and nothing is selected.
        SetCurSel(std::min(index, GetItemCount() - 1));
    }
    Reposition();
}

void CXTPTabManager::DeleteAllItems()
{
    m_selected = m_hot = m_pressed = nullptr;
    m_items.clear();
    m_first = 0;
    Reposition();
}

void CXTPTabManager::MoveItem(int from, int to)
{
    if (!GetItem(from) || !GetItem(to) || from == to)
        return;
    auto item = std::move(m_items[from]);
    auto* moved = item.get();
    m_items.erase(m_items.begin() + from);
    // The target counts positions after the removal, so the tab ends up exactly at that index:
    // moving 0 to 2 in A B C D leaves B C D, then B C A D. The item itself stays where it is in
    // memory, so the selected, hot and pressed pointers remain valid.
    m_items.insert(m_items.begin() + to, std::move(item));
    Reposition();
    OnItemMoved(moved, from, to);
}

int CXTPTabManager::GetCurSel() const
{
    return m_selected ? m_selected->GetIndex() : -1;
}

int CXTPTabManager::SetCurSel(int index)
{
    int before = GetCurSel();
    // An index out of range gives null and so clears the selection. Disabled tabs are accepted
    // here; only SetSelectedItem refuses them.
    auto* item = GetItem(index);
    if (item == m_selected)
        return before;
    auto* previous = std::exchange(m_selected, item);
    // The hook runs after m_selected has changed, so GetSelectedItem already returns the new tab
    // in it.
    OnItemShown(previous);
    Reposition();
    if (item)
        EnsureVisible(item);
    return before;
}

void CXTPTabManager::SetSelectedItem(CXTPTabManagerItem* item)
{
    if (!item || item == m_selected || !item->m_isEnabled)
        return;
    auto* previous = m_selected;
    SetCurSel(item->GetIndex());
    OnSelectionChanged(previous);
}

void CXTPTabManager::OnItemClick(CXTPTabManagerItem* item)
{
    SetSelectedItem(item);
}

CXTPTabManagerItem* CXTPTabManager::HitTest(CPoint point) const
{
    // Tabs that are hidden or scrolled away have empty rectangles and cannot be hit. On the line
    // two neighbours share, the earlier tab wins.
    auto found = std::ranges::find_if(m_items, [point](auto& item) { return item->m_rect.PtInRect(point); });
    return found == m_items.end() ? nullptr : found->get();
}

// ---- Places -----------------------------------------------------------------------------------------------------

int CXTPTabManager::GetStripThickness() const
{
    auto* painter = m_paintManager.get();
    auto& margin = painter->GetHeaderMargin();
    return painter->GetTabHeight(const_cast<CXTPTabManager*>(this)) + margin.top + margin.bottom;
}

CRect CXTPTabManager::LayOut(const CRect& rect)
{
    m_area = rect;
    // Limited to the rectangle, so that in a very small window the rest becomes empty instead of
    // turning inside out.
    int thickness = std::min(GetStripThickness(), m_paintManager->IsVertical() ? rect.Width() : rect.Height());
    m_strip = rect;
    CRect rest = rect;
    switch (m_paintManager->GetPosition()) {
    case xtpTabTop:
        // With a rectangle 200 high and a thickness of 26, the strip takes 0 to 26 and the rest
        // runs from 26 to 200.
        rest.top = m_strip.bottom = rect.top + thickness;
        break;
    case xtpTabBottom:
        rest.bottom = m_strip.top = rect.bottom - thickness;
        break;
    case xtpTabLeft:
        rest.left = m_strip.right = rect.left + thickness;
        break;
    case xtpTabRight:
        rest.right = m_strip.left = rect.right - thickness;
        break;
    }
    Place();
    return rest;
}

void CXTPTabManager::Place()
{
    m_buttons.clear();
    bool isVertical = m_paintManager->IsVertical();
    auto& margin = m_paintManager->GetHeaderMargin();
    // A screen DC, used only to measure text.
    CClientDC dc(nullptr);
    std::vector<int> lengths;
    int total = 0;
    for (auto& item : m_items) {
        // Upright strips stack the tabs.
        lengths.push_back(!item->m_isVisible ? 0
                : isVertical                 ? m_paintManager->GetTabHeight(this)
                                             : m_paintManager->GetTabLength(&dc, this, item.get()));
        total += lengths.back();
    }
    // From here on positions run along the strip, downwards if it is upright, and the left and
    // right margins serve as its start and end.
    int from = (isVertical ? m_strip.top : m_strip.left) + margin.left;
    int to = (isVertical ? m_strip.bottom : m_strip.right) - margin.right;

    auto addButton = [&](int kind, bool isEnabled) {
        // Each button takes its piece off the far end, so the tabs get only what is left before
        // the final value of to. If to starts at 300, close gets 284 to 300, forward 268 to 284
        // and back 252 to 268.
        to -= ButtonSize;
        CRect rect = isVertical ? CRect(m_strip.left, to, m_strip.right, to + ButtonSize)
                                : CRect(to, m_strip.top, to + ButtonSize, m_strip.bottom);
        // Centres the button across the strip: at a height of 26 the excess is 10, and 5 comes off
        // each side.
        int excess = (isVertical ? rect.Width() : rect.Height()) - ButtonSize;
        rect.DeflateRect(isVertical ? excess / 2 : 0, isVertical ? 0 : excess / 2);
        m_buttons.push_back({ kind, rect, isEnabled });
    };
    if (m_navigateButtons & xtpTabNavigateClose)
        addButton(0, m_selected != nullptr);
    bool overflows = total > to - from;
    // The scroll position falls back to 0 as soon as the tabs fit and is otherwise kept within the
    // list. Callers may therefore change m_first without checking it.
    m_first = overflows ? std::clamp(m_first, 0, std::max(0, GetItemCount() - 1)) : 0;
    if (overflows && m_navigateButtons & xtpTabNavigateButtons) {
        int shown = 0;
        for (int i = m_first; i < GetItemCount(); ++i)
            shown += lengths[i];
        addButton(1, shown > to - ButtonSize - from);
        addButton(-1, m_first > 0);
    }

    int at = from;
    for (int i = 0; i < GetItemCount(); ++i) {
        auto& item = *m_items[i];
        int length = lengths[i];
        // Emptied first, so that a tab skipped below is neither drawn nor hit.
        item.m_rect.SetRectEmpty();
        if (i < m_first || !length || at >= to)
            continue;
        // The last tab that fits only in part is cut off at the buttons or the end of the strip.
        int end = std::min(at + length, to);
        item.m_rect
            = isVertical ? CRect(m_strip.left, at, m_strip.right, end) : CRect(at, m_strip.top, end, m_strip.bottom);
        // The margin lies at the outer side.
        switch (m_paintManager->GetPosition()) {
        // margin.top is the outer margin for all four positions; the side towards the page is left
        // alone so that the tab reaches it.
        case xtpTabTop:
            item.m_rect.top += margin.top;
            break;
        case xtpTabBottom:
            item.m_rect.bottom -= margin.top;
            break;
        case xtpTabLeft:
            item.m_rect.left += margin.top;
            break;
        case xtpTabRight:
            item.m_rect.right -= margin.top;
            break;
        }
        at += length - 1; // neighbours share a line
    }
}

void CXTPTabManager::Reposition()
{
    // Nothing has been laid out yet, so there are no places to update.
    if (m_area.IsRectEmpty())
        return;
    Place();
    RedrawTabs(m_strip);
}

void CXTPTabManager::EnsureVisible(CXTPTabManagerItem* item)
{
    int index = item ? item->GetIndex() : -1;
    if (index < 0 || m_strip.IsRectEmpty())
        return;
    // A tab before the scroll position has no rectangle, so scrolling back makes it the first one
    // shown.
    if (index < m_first) {
        m_first = index;
        Reposition();
        return;
    }
    CClientDC dc(nullptr);
    bool isVertical = m_paintManager->IsVertical();
    auto isCut = [&] {
        // The full length, measured as in Place. A shorter rectangle means that Place cut the tab
        // or left it out.
        int wanted = isVertical ? m_paintManager->GetTabHeight(this) : m_paintManager->GetTabLength(&dc, this, item);
        return (isVertical ? item->m_rect.Height() : item->m_rect.Width()) < wanted;
    };
    while (m_first < index && isCut()) {
        ++m_first;
        Place();
    }
    RedrawTabs(m_strip);
}

void CXTPTabManager::DrawTabs(CDC* dc)
{
    m_paintManager->FillStrip(dc, this, m_strip);
    // The chosen one lies over its neighbours.
    auto draw = [&](CXTPTabManagerItem* item) {
        // 3 is selected, 2 pressed, 1 hot and 0 plain. Selected comes first, even for a disabled
        // tab; a disabled one otherwise stays plain under the mouse.
        int state = item == m_selected ? 3 : !item->m_isEnabled ? 0 : item == m_pressed ? 2 : item == m_hot ? 1 : 0;
        m_paintManager->DrawTab(dc, this, item, item->m_rect, state);
    };
    for (auto& item : m_items) {
        if (item.get() != m_selected && !item->m_rect.IsRectEmpty())
            draw(item.get());
    }
    if (m_selected && !m_selected->m_rect.IsRectEmpty())
        draw(m_selected);
    for (int i = 0; i < std::ssize(m_buttons); ++i) {
        auto& button = m_buttons[i];
        m_paintManager->DrawNavigateButton(
            dc, button.rect, button.kind, button.isEnabled, i == m_hotButton, i == m_pressedButton);
    }
}

// ---- The mouse --------------------------------------------------------------------------------------------------

int CXTPTabManager::FindButton(CPoint point) const
{
    // Disabled buttons are passed over, so they neither light up nor take a press.
    auto found = std::ranges::find_if(
        m_buttons, [point](auto& button) { return button.isEnabled && button.rect.PtInRect(point); });
    return found == m_buttons.end() ? -1 : static_cast<int>(found - m_buttons.begin());
}

BOOL CXTPTabManager::PerformMouseDown(CPoint point)
{
    // A button only notes the press and acts on release, whereas a tab is selected as soon as it
    // is pressed.
    if (m_pressedButton = FindButton(point); m_pressedButton >= 0) {
        RedrawTabs(m_buttons[m_pressedButton].rect);
        return TRUE;
    }
    auto* item = HitTest(point);
    if (!item || !item->m_isEnabled)
        return FALSE;
    m_pressed = item;
    // The hook may delete the tab. DeleteItem then clears m_pressed, so the comparison keeps a
    // dead item from being clicked.
    if (!OnBeforeItemClick(item) && m_pressed == item)
        OnItemClick(item);
    return TRUE;
}

BOOL CXTPTabManager::PerformMouseMove(CPoint point)
{
    auto* item = HitTest(point);
    int button = FindButton(point);
    if (item == m_hot && button == m_hotButton)
        return item != nullptr;
    auto* old = std::exchange(m_hot, item);
    m_hotButton = button;
    if (old)
        RedrawTabs(old->m_rect);
    if (item)
        RedrawTabs(item->m_rect);
    for (auto& each : m_buttons)
        RedrawTabs(each.rect);
    return item != nullptr || button >= 0;
}

BOOL CXTPTabManager::PerformMouseUp(CPoint point)
{
    m_pressed = nullptr;
    // The press is over whatever follows, so the index is reset before the early returns.
    int button = std::exchange(m_pressedButton, -1);
    if (button < 0)
        return FALSE;
    RedrawTabs(m_strip);
    if (FindButton(point) != button) // which may have gone since the press
        return TRUE;
    // The kind doubles as the scroll step: back adds -1 and forward 1, and Place limits the
    // result. No member is touched after OnCloseClicked.
    if (int kind = m_buttons[button].kind; !kind)
        OnCloseClicked();
    else {
        m_first += kind;
        Reposition();
    }
    return TRUE;
}

void CXTPTabManager::PerformMouseLeave()
{
    m_hot = nullptr;
    m_hotButton = -1;
    RedrawTabs(m_strip);
}

INT_PTR CXTPTabManager::PerformToolHitTest(const CWnd* window, CPoint point, TOOLINFO* info) const
{
    auto* item = HitTest(point);
    if (!item || item->m_tooltip.IsEmpty())
        return -1;
    // Counted from 1, and different for each tab, so moving to a neighbour counts as a new tool.
    // -1 above means there is no tip here.
    int id = item->GetIndex() + 1;
    CXTPToolTipContext::FillInToolInfo(info, window, item->m_rect, id, item->m_tooltip);
    return id;
}
