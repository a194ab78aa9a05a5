#include "platform/ctl/treeview.h"

#include "platform/text/mbcs.h"
#include <cstring>

namespace {

const bool isTreeViewRegistered = RegisterControlClass({ { .style = CS_DBLCLKS, .lpszClassName = "SysTreeView32" },
    MakeBehaviour<TreeBehaviour>, MakeControlObject<CTreeCtrl> });

}

LRESULT TreeBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_DESTROY:
        EndEdit(false);
        for (auto& child : m_root.children)
            TellDeleted(*child);
        break;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SIZE:
    case WM_SETFONT: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        LayOut();
        Redraw();
        return result;
    }
    case WM_SETREDRAW: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        if (wParam)
            LayOut(), Redraw();
        return result;
    }
    case WM_SETFOCUS:
    case WM_KILLFOCUS: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        NMHDR header;
        NotifyParent(m_window, header, message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS);
        return result;
    }
    case WM_VSCROLL: {
        SCROLLINFO info;
        CWnd::FromHandle(m_window)->GetScrollInfo(SB_VERT, &info);
        int code = LOWORD(wParam), page = GetPageRows();
        Scroll(code == SB_LINEUP       ? m_top - 1
                : code == SB_LINEDOWN  ? m_top + 1
                : code == SB_PAGEUP    ? m_top - page
                : code == SB_PAGEDOWN  ? m_top + page
                : code == SB_TOP       ? 0
                : code == SB_BOTTOM    ? info.nMax
                : code == SB_ENDSCROLL ? m_top
                                       : info.nTrackPos);
        return 0;
    }
    case WM_HSCROLL: {
        SCROLLINFO info;
        CWnd::FromHandle(m_window)->GetScrollInfo(SB_HORZ, &info);
        int code = LOWORD(wParam), page = static_cast<int>(info.nPage);
        m_left = code == SB_LINELEFT ? m_left - 10
            : code == SB_LINERIGHT   ? m_left + 10
            : code == SB_PAGELEFT    ? m_left - page
            : code == SB_PAGERIGHT   ? m_left + page
            : code == SB_ENDSCROLL   ? m_left
                                     : info.nTrackPos;
        LayOut();
        Redraw();
        return 0;
    }
    case WM_MOUSEWHEEL:
        Scroll(m_top - static_cast<short>(HIWORD(wParam)) * 3 / WHEEL_DELTA);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
        OnMouseDown(CPoint(lParam), message == WM_LBUTTONDBLCLK, message == WM_RBUTTONDOWN);
        return 0;
    case WM_MOUSEMOVE:
        if (CPoint point(lParam);
            m_dragged && std::max(std::abs(point.x - m_pressedAt.x), std::abs(point.y - m_pressedAt.y)) >= 4) {
            auto* dragged = std::exchange(m_dragged, nullptr);
            ::ReleaseCapture();
            if (IsAlive() && !(Style() & TVS_DISABLEDRAGDROP))
                NotifyItems(TVN_BEGINDRAG, 0, nullptr, dragged, m_pressedAt);
            return 0;
        }
        break;
    case WM_LBUTTONUP:
        m_dragged = nullptr;
        if (::GetCapture() == m_window)
            ::ReleaseCapture();
        return 0;
    case WM_RBUTTONUP: {
        NMHDR header;
        if (NotifyParent(m_window, header, NM_RCLICK) || !IsAlive())
            return 0;
        break;
    }
    case WM_KEYDOWN: {
        NMTVKEYDOWN key { .wVKey = static_cast<WORD>(wParam) };
        NotifyParent(m_window, key.hdr, TVN_KEYDOWN);
        if (!IsAlive() || OnKey(static_cast<int>(wParam)))
            return 0;
        break;
    }
    case WM_CHAR:
        OnCharacter(static_cast<char32_t>(wParam));
        return 0;
    }
    if (message >= TVM_INSERTITEM && message <= TVM_SETTEXTCOLOR)
        return HandleTreeMessage(message, wParam, lParam);
    return StandardControl::Handle(message, wParam, lParam);
}

LRESULT TreeBehaviour::HandleTreeMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto* item = reinterpret_cast<HTREEITEM>(lParam);
    auto action = static_cast<UINT>(wParam);
    switch (message) {
    case TVM_INSERTITEM:
        return reinterpret_cast<LRESULT>(Insert(*reinterpret_cast<const TVINSERTSTRUCT*>(lParam)));
    case TVM_DELETEITEM:
        return Delete(item);
    case TVM_EXPAND:
        return !IsRoot(item) && Expand(item, action);
    case TVM_GETITEMRECT: {
        auto& rect = *reinterpret_cast<RECT*>(lParam);
        HTREEITEM which;
        std::memcpy(&which, &rect, sizeof which);
        int row = RowOf(which);
        if (row < 0)
            return FALSE;
        rect = wParam ? GetTextRect(*which) : GetRowRect(row);
        return TRUE;
    }
    case TVM_GETCOUNT:
        return m_count;
    case TVM_GETINDENT:
        return m_indent;
    case TVM_SETINDENT:
        m_indent = static_cast<int>(wParam);
        Redraw();
        return 0;
    case TVM_GETIMAGELIST:
        return reinterpret_cast<LRESULT>(action == TVSIL_STATE ? m_stateImages : m_images);
    case TVM_SETIMAGELIST: {
        auto& images = action == TVSIL_STATE ? m_stateImages : m_images;
        auto* old = std::exchange(images, reinterpret_cast<CImageList*>(lParam));
        LayOut();
        Redraw();
        return reinterpret_cast<LRESULT>(old);
    }
    case TVM_GETNEXTITEM:
        return reinterpret_cast<LRESULT>(GetRelative(action, item));
    case TVM_SELECTITEM:
        if (action == TVGN_DROPHILITE) {
            m_dropTarget = item;
            Redraw();
            return TRUE;
        }
        return Select(IsRoot(item) ? nullptr : item, TVC_UNKNOWN);
    case TVM_GETITEM:
        return GetItem(*reinterpret_cast<TVITEM*>(lParam));
    case TVM_SETITEM:
        return SetItem(*reinterpret_cast<const TVITEM*>(lParam));
    case TVM_EDITLABEL:
        BeginEdit(item);
        return reinterpret_cast<LRESULT>(m_edit);
    case TVM_GETEDITCONTROL:
        return reinterpret_cast<LRESULT>(m_edit);
    case TVM_ENDEDITLABELNOW:
        EndEdit(!wParam);
        return TRUE;
    case TVM_GETVISIBLECOUNT:
        return GetPageRows();
    case TVM_HITTEST: {
        auto& info = *reinterpret_cast<TVHITTESTINFO*>(lParam);
        return reinterpret_cast<LRESULT>(info.hItem = HitTest(info.pt, info.flags));
    }
    case TVM_SORTCHILDREN:
        SortChildren(IsRoot(item) ? m_root : *item);
        return TRUE;
    case TVM_ENSUREVISIBLE:
        EnsureVisible(item);
        return TRUE;
    case TVM_SETITEMHEIGHT: {
        int old = GetRowHeight();
        m_rowHeight = std::max(0, static_cast<int>(wParam));
        LayOut();
        Redraw();
        return old;
    }
    case TVM_GETITEMHEIGHT:
        return GetRowHeight();
    case TVM_SETBKCOLOR:
        Redraw();
        return static_cast<LRESULT>(std::exchange(m_back, static_cast<COLORREF>(lParam)));
    case TVM_SETTEXTCOLOR:
        Redraw();
        return static_cast<LRESULT>(std::exchange(m_textColor, static_cast<COLORREF>(lParam)));
    default:
        return 0;
    }
}

// ---- The tree -------------------------------------------------------------------------------------------------------

std::size_t TreeBehaviour::IndexOf(Item& item) const
{
    auto& siblings = Siblings(item);
    return static_cast<std::size_t>(std::find_if(siblings.begin(), siblings.end(), [&](auto& each) {
        return each.get() == &item;
    }) - siblings.begin());
}

TreeBehaviour::Item* TreeBehaviour::Sibling(Item& item, int step) const
{
    auto index = static_cast<std::ptrdiff_t>(IndexOf(item)) + step;
    auto& siblings = Siblings(item);
    return index >= 0 && index < std::ssize(siblings) ? siblings[index].get() : nullptr;
}

bool TreeBehaviour::IsInside(const Item* item, const Item& ancestor)
{
    while (item && item != &ancestor)
        item = item->parent;
    return item;
}

TreeBehaviour::Item* TreeBehaviour::Insert(const TVINSERTSTRUCT& insert)
{
    auto& parent = IsRoot(insert.hParent) ? m_root : *insert.hParent;
    auto made = std::make_unique<Item>();
    auto* item = made.get();
    item->parent = &parent;
    item->level = parent.level + 1;
    if (Style() & TVS_CHECKBOXES)
        item->state = Unchecked;

    auto& siblings = parent.children;
    auto place = siblings.end();
    if (insert.hInsertAfter == TVI_FIRST)
        place = siblings.begin();
    else if (insert.hInsertAfter == TVI_SORT)
        place = std::upper_bound(siblings.begin(), siblings.end(), insert.item.pszText,
            [](const char* text, auto& other) { return MbCompareNoCase(text, other->text) < 0; });
    else if (insert.hInsertAfter && insert.hInsertAfter != TVI_LAST && insert.hInsertAfter->parent == &parent)
        place = siblings.begin() + IndexOf(*insert.hInsertAfter) + 1;
    siblings.insert(place, std::move(made));
    ++m_count;
    auto description = insert.item;
    description.hItem = item;
    SetItem(description);
    ForgetRows();
    m_isLayoutDue = true; // once for many of them
    Redraw();
    return item;
}

bool TreeBehaviour::SetItem(const TVITEM& change)
{
    auto* item = change.hItem;
    if (IsRoot(item))
        return false;
    if (change.mask & TVIF_TEXT)
        item->text = change.pszText;
    if (change.mask & TVIF_IMAGE)
        item->image = change.iImage;
    if (change.mask & TVIF_SELECTEDIMAGE)
        item->selectedImage = change.iSelectedImage;
    if (change.mask & TVIF_PARAM)
        item->data = change.lParam;
    if (change.mask & TVIF_CHILDREN)
        item->showsButton = change.cChildren != 0;
    if (change.mask & TVIF_STATE) {
        item->state = (item->state & ~change.stateMask) | (change.state & change.stateMask);
        if (change.stateMask & TVIS_EXPANDED)
            ForgetRows(), LayOut();
    }
    Redraw();
    return true;
}

bool TreeBehaviour::GetItem(TVITEM& answer) const
{
    auto* item = answer.hItem;
    if (IsRoot(item))
        return false;
    if (answer.mask & TVIF_TEXT)
        CopyToBuffer(item->text, answer.pszText, answer.cchTextMax);
    answer.iImage = item->image;
    answer.iSelectedImage = item->selectedImage;
    answer.lParam = item->data;
    answer.cChildren = !item->children.empty() || item->showsButton;
    answer.state
        = (item->state | (item == m_selected ? TVIS_SELECTED : 0)) & (answer.stateMask ? answer.stateMask : ~0u);
    return true;
}

void TreeBehaviour::TellDeleted(Item& item)
{
    for (auto& child : item.children)
        TellDeleted(*child);
    NotifyItems(TVN_DELETEITEM, 0, &item, nullptr);
}

bool TreeBehaviour::Delete(Item* item)
{
    EndEdit(false);
    auto countItems = [](auto& self, const Item& of) -> int {
        int count = 1;
        for (auto& child : of.children)
            count += self(self, *child);
        return count;
    };
    m_dropTarget = m_dragged = nullptr;
    if (IsRoot(item)) {
        for (auto& child : m_root.children)
            TellDeleted(*child);
        m_selected = nullptr;
        m_root.children.clear();
        m_count = 0;
    } else {
        if (IsInside(m_selected, *item)) {
            auto* next = Sibling(*item, 1);
            next = next ? next : Sibling(*item, -1);
            next = next ? next : item->parent != &m_root ? item->parent : nullptr;
            Select(next, TVC_UNKNOWN);
            if (!IsAlive())
                return true;
        }
        TellDeleted(*item);
        m_count -= countItems(countItems, *item);
        auto& siblings = Siblings(*item);
        siblings.erase(siblings.begin() + IndexOf(*item));
    }
    ForgetRows();
    LayOut();
    Redraw();
    return true;
}

void TreeBehaviour::SortChildren(Item& item)
{
    std::stable_sort(item.children.begin(), item.children.end(),
        [](auto& a, auto& b) { return MbCompareNoCase(a->text, b->text) < 0; });
    ForgetRows();
    Redraw();
}

TreeBehaviour::Item* TreeBehaviour::GetRelative(UINT relation, Item* item)
{
    auto firstChild = [](const Item& of) { return of.children.empty() ? nullptr : of.children.front().get(); };
    auto rowAt = [this](int row) { return row >= 0 && row < std::ssize(Rows()) ? Rows()[row] : nullptr; };
    switch (relation) {
    case TVGN_ROOT:
        return firstChild(m_root);
    case TVGN_CARET:
        return m_selected;
    case TVGN_DROPHILITE:
        return m_dropTarget;
    case TVGN_CHILD:
        return firstChild(IsRoot(item) ? m_root : *item);
    }
    if (IsRoot(item))
        return nullptr;
    switch (relation) {
    case TVGN_NEXT:
        return Sibling(*item, 1);
    case TVGN_PREVIOUS:
        return Sibling(*item, -1);
    case TVGN_PARENT:
        return item->parent == &m_root ? nullptr : item->parent;
    case TVGN_NEXTVISIBLE:
        return rowAt(RowOf(item) + 1);
    case TVGN_PREVIOUSVISIBLE:
        return rowAt(RowOf(item) - 1);
    default:
        return nullptr;
    }
}

// ---- Changes that notify --------------------------------------------------------------------------------------------

TVITEM TreeBehaviour::Describe(const Item* item)
{
    if (!item)
        return {};
    return { .mask = TVIF_HANDLE | TVIF_STATE | TVIF_PARAM,
        .hItem = const_cast<Item*>(item),
        .state = item->state,
        .iImage = item->image,
        .iSelectedImage = item->selectedImage,
        .lParam = item->data };
}

bool TreeBehaviour::NotifyItems(UINT code, UINT action, const Item* oldItem, const Item* newItem, CPoint point)
{
    NMTREEVIEW notification {
        .action = action, .itemOld = Describe(oldItem), .itemNew = Describe(newItem), .ptDrag = point
    };
    return NotifyParent(m_window, notification.hdr, code) != 0;
}

bool TreeBehaviour::Select(Item* item, UINT action)
{
    if (item == m_selected)
        return true;
    if (NotifyItems(TVN_SELCHANGING, action, m_selected, item) || !IsAlive())
        return false;
    auto* old = std::exchange(m_selected, item);
    EnsureVisible(item);
    Redraw();
    NotifyItems(TVN_SELCHANGED, action, old, item);
    return true;
}

bool TreeBehaviour::Expand(Item* item, UINT action)
{
    bool isExpanded = item->state & TVIS_EXPANDED;
    bool expands = action == TVE_TOGGLE ? !isExpanded : action == TVE_EXPAND;
    if (expands == isExpanded || (item->children.empty() && !item->showsButton))
        return false;
    UINT told = expands ? TVE_EXPAND : TVE_COLLAPSE;
    // The handler may add the children now.
    if (NotifyItems(TVN_ITEMEXPANDING, told, nullptr, item) || !IsAlive())
        return false;
    if (expands && item->children.empty())
        return false;
    item->state = expands ? item->state | TVIS_EXPANDED | TVIS_EXPANDEDONCE : item->state & ~TVIS_EXPANDED;
    ForgetRows();
    if (!expands && m_selected != item && IsInside(m_selected, *item))
        Select(item, TVC_UNKNOWN);
    if (!IsAlive())
        return true;
    LayOut();
    Redraw();
    NotifyItems(TVN_ITEMEXPANDED, told, nullptr, item);
    return true;
}

void TreeBehaviour::ToggleCheck(Item& item)
{
    item.state
        = (item.state & ~TVIS_STATEIMAGEMASK) | ((item.state & TVIS_STATEIMAGEMASK) == Checked ? Unchecked : Checked);
    Redraw();
}
