/*
 * Shows the nodes of one content in a tree and reports the user's choices back to it. Each item
 * has its node in m_nodes, and both must come and go together, because expanding, selecting and
 * right clicks look the node up by its item. Show replaces everything, while folders without
 * entries are filled in OnItemExpanding. While the tree changes itself, m_isSyncing keeps
 * selections from the content. The arrow button at the end is independent of the tree.
 */
#include "app/frame/help/HelpTreeCtrl.h"

#include "platform/toolkit/core/PaintManager.h"

namespace {

constexpr UINT ImagesBitmap = 9265;
constexpr int ImageWidth = 16;
constexpr COLORREF ImageMask = RGB(192, 192, 192);

}

BEGIN_MESSAGE_MAP(CWVHelpTreeCtrl, CTreeCtrl)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_RBUTTONUP()
ON_WM_KEYDOWN()
END_MESSAGE_MAP()

BOOL CWVHelpTreeCtrl::Create(CWnd& panel, CWnd& frame)
{
    // The panel is the parent window, but the content's messages go to this frame.
    m_frame = &frame;
    if (!CTreeCtrl::Create(WS_CHILD | WS_VISIBLE | TVS_SHOWSELALWAYS, CRect(), &panel, ControlId))
        return FALSE;
    // A tree without pictures still works, so a failure here doesn't fail the creation.
    if (m_images.Create(ImagesBitmap, ImageWidth, 0, ImageMask))
        SetImageList(&m_images, TVSIL_NORMAL);
    return TRUE;
}

void CWVHelpTreeCtrl::Show(CWVHelpTreeDataBase* content)
{
    // The map is emptied before the items go: a selection change raised by the deletion then finds
    // no node and doesn't reach the null content.
    m_content = nullptr;
    m_nodes.clear();
    DeleteAllItems();
    m_content = content;
    if (content)
        Insert(content->GetRoots(), TVI_ROOT);
}

void CWVHelpTreeCtrl::Refill()
{
    auto selected = GetSelectedItem() ? GetItemText(GetSelectedItem()) : CString();
    std::vector<CString> openPath;
    // Goes down at an open item and along at a closed one, so it collects one path. With A closed,
    // B open and C open below B, the path is B, C.
    for (auto item = GetRootItem(); item; item = IsOpen(item) ? GetChildItem(item) : GetNextSiblingItem(item)) {
        if (IsOpen(item))
            openPath.push_back(GetItemText(item));
    }
    // This makes all item handles invalid, which is why texts were kept instead.
    Show(m_content);
    HTREEITEM parent = nullptr;
    for (auto& text : openPath) {
        auto item = FindChild(parent, text);
        // Below a folder that is gone nothing can be found, so the last one reached stays the
        // parent for the selection.
        if (!item)
            break;
        Expand(parent = item, TVE_EXPAND);
    }
    if (auto item = FindChild(parent, selected))
        SelectQuietly(item);
}

// A null parent means the top level. The first entry with the text wins, and null says there is
// none.
HTREEITEM CWVHelpTreeCtrl::FindChild(HTREEITEM parent, const CString& text) const
{
    auto item = parent ? GetChildItem(parent) : GetRootItem();
    while (item && GetItemText(item) != text)
        item = GetNextSiblingItem(item);
    return item;
}

void CWVHelpTreeCtrl::Insert(std::vector<HelpNode> nodes, HTREEITEM parent)
{
    auto images = m_content->GetImages();
    for (auto& node : nodes) {
        int image = node.isFolder ? images.closed : images.leaf;
        auto item = InsertItem(node.text, image, image, parent);
        // Gives the folder its expand button although it has no items below it yet.
        TVITEM folder { .mask = TVIF_CHILDREN, .hItem = item, .cChildren = node.isFolder };
        SetItem(&folder);
        // Works on a copy of the children, so the stored node keeps its own. That they are there
        // later tells OnItemExpanding not to read the folder again.
        Insert(node.children, item);
        m_nodes[item] = std::move(node);
    }
}

// Goes to the bottom first, as deleting an item takes its descendants along and would leave their
// nodes in the map under dead handles.
void CWVHelpTreeCtrl::Forget(HTREEITEM parent)
{
    while (auto child = GetChildItem(parent)) {
        Forget(child);
        m_nodes.erase(child);
        DeleteItem(child);
    }
}

void CWVHelpTreeCtrl::CloseOthers(HTREEITEM item)
{
    auto parent = GetParentItem(item);
    for (auto other = parent ? GetChildItem(parent) : GetRootItem(); other; other = GetNextSiblingItem(other)) {
        if (other != item)
            Expand(other, TVE_COLLAPSE);
    }
}

void CWVHelpTreeCtrl::OnItemExpanding(HTREEITEM item, bool opens)
{
    auto found = m_nodes.find(item);
    if (found == m_nodes.end())
        return;
    if (opens && found->second.children.empty()) {
        // The old value is put back afterwards instead of false, so that nested calls don't end
        // the silence too early.
        bool wasSyncing = std::exchange(m_isSyncing, true);
        CloseOthers(item);
        Forget(item);
        // The iterator is still good: Forget erases only nodes below the item, and inserting into
        // a map moves none.
        Insert(m_content->GetChildren(found->second), item);
        m_isSyncing = wasSyncing;
    }
    auto images = m_content->GetImages();
    int image = opens && ItemHasChildren(item) ? images.open : images.closed;
    SetItemImage(item, image, image);
}

// The content gets a copy: what it opens may bring another tree.
void CWVHelpTreeCtrl::OnSelChanged(HTREEITEM item)
{
    // Drops items without a node and the selections that the tree makes itself.
    if (auto found = m_nodes.find(item); found != m_nodes.end() && !m_isSyncing)
        m_content->OnSelChanged(HelpNode(found->second), *m_frame);
}

void CWVHelpTreeCtrl::SelectQuietly(HTREEITEM item)
{
    bool wasSyncing = std::exchange(m_isSyncing, true);
    SelectItem(item);
    m_isSyncing = wasSyncing;
}

void CWVHelpTreeCtrl::MarkEntry(const CString& id)
{
    // Finds only entries that are already in the tree. An empty id is refused, as it would match
    // entries that have none.
    auto found = std::ranges::find(m_nodes, id, [](auto& entry) { return entry.second.id; });
    if (id.IsEmpty() || found == m_nodes.end())
        return;
    for (auto folder = GetParentItem(found->first); folder; folder = GetParentItem(folder))
        Expand(folder, TVE_EXPAND);
    SelectQuietly(found->first);
}

void CWVHelpTreeCtrl::OnLButtonDown(UINT, CPoint point)
{
    auto item = HitTest(point);
    SetFocus();
    if (!item)
        return;
    Expand(item, TVE_TOGGLE);
    SelectQuietly(item);
    // The selection above was quiet, so the content hears of the click once. It comes last because
    // the item may no longer exist afterwards.
    OnSelChanged(item); // also for the selected one: the page may have gone elsewhere since
}

void CWVHelpTreeCtrl::OnRButtonDown(UINT, CPoint point)
{
    SetFocus();
    if (auto item = HitTest(point))
        SelectItem(item);
}

void CWVHelpTreeCtrl::OnRButtonUp(UINT, CPoint point)
{
    // A click beside the items gives a null item, which has no node.
    if (auto found = m_nodes.find(HitTest(point)); found != m_nodes.end())
        m_content->OnRightClick(HelpNode(found->second), *m_frame);
}

// The other keys are the frame's.
void CWVHelpTreeCtrl::OnKeyDown(UINT key, UINT, UINT)
{
    // The four arrow keys have consecutive codes: left, up, right, down.
    if (key >= VK_LEFT && key <= VK_DOWN)
        Default();
}

// ---- The arrow ----------------------------------------------------------------------------------------------------

void CArrowButton::SetDirection(Direction direction)
{
    m_direction = direction;
    // The direction may be set before the window exists; the first painting then uses it.
    if (m_hWnd)
        Invalidate();
}

void CArrowButton::DrawItem(DRAWITEMSTRUCT* draw)
{
    constexpr int Margin = 2, Surplus = 15;
    auto& dc = *CDC::FromHandle(draw->hDC);
    CRect area = draw->rcItem;
    dc.FillSolidRect(area, XTPPaintManager()->GetColor(xtpColorHot));
    area.DeflateRect(Margin, Margin);
    // Keeps the triangle from filling a long button. A button of 12 by 100 leaves 8 by 96 inside
    // the margin; longest is 23, so 36 go off at each end and 8 by 24 remain.
    int longest = std::min(area.Width(), area.Height()) + Surplus;
    area.DeflateRect(std::max(0, area.Width() - longest) / 2, std::max(0, area.Height() - longest) / 2);
    auto middle = area.CenterPoint();
    // One row for each Direction, in the order of the enum.
    const POINT corners[][3] = {
        { { middle.x, area.top }, { area.right, area.bottom }, { area.left, area.bottom } },
        { { middle.x, area.bottom }, { area.left, area.top }, { area.right, area.top } },
        { { area.right, area.top }, { area.left, middle.y }, { area.right, area.bottom } },
        { { area.left, area.top }, { area.right, middle.y }, { area.left, area.bottom } },
    };
    CBrush brush(XTPPaintManager()->GetColor(xtpColorBarText));
    int state = dc.SaveDC();
    dc.SelectObject(&brush);
    dc.SelectStockObject(NULL_PEN);
    dc.Polygon(corners[m_direction], 3);
    // Takes the brush out of the device context before it is destroyed.
    dc.RestoreDC(state);
}
