/*
 * Keeps three-state boxes in the tree's state image bits and carries a change both ways. A click
 * on a box or the space key ends in SetItemCheckState, which sets the item, copies its box to all
 * below and then works out the boxes above. Items without a box stay without one.
 */
#include "modules/qoRSS/MutiTreeCtrl.h"

BEGIN_MESSAGE_MAP(CMutiTreeCtrl, CTreeCtrl)
ON_WM_LBUTTONDOWN()
ON_WM_KEYDOWN()
ON_NOTIFY_REFLECT(NM_CLICK, OnClick)
END_MESSAGE_MAP()

void CMutiTreeCtrl::SetBox(HTREEITEM item, Box box)
{
    // State images sit in bits 12 to 15, so Checked (3) becomes 0x3000. An item at None must not
    // gain a box from its relatives.
    if (GetBox(item) != None)
        SetItemState(item, static_cast<UINT>(box) << 12, TVIS_STATEIMAGEMASK);
}

void CMutiTreeCtrl::SetItemCheckState(HTREEITEM item, Box box)
{
    SetItemState(item, static_cast<UINT>(box) << 12, TVIS_STATEIMAGEMASK);
    if (box == None)
        return;
    SetChildrenState(item, box);
    UpdateParentState(item);
}

void CMutiTreeCtrl::SetChildrenState(HTREEITEM item, Box box)
{
    for (auto child = GetChildItem(item); child; child = GetNextSiblingItem(child)) {
        SetBox(child, box);
        SetChildrenState(child, box);
    }
}

void CMutiTreeCtrl::UpdateParentState(HTREEITEM item)
{
    auto box = GetBox(item);
    for (auto parent = GetParentItem(item); parent; parent = GetParentItem(parent)) {
        for (auto child = GetChildItem(parent); child; child = GetNextSiblingItem(child)) {
            // Once PartlyChecked, box stays so for all levels above, since a partly checked child
            // makes its parent partly checked.
            if (GetBox(child) != None && GetBox(child) != box)
                box = PartlyChecked;
        }
        SetBox(parent, box);
    }
}

void CMutiTreeCtrl::OnLButtonDown(UINT flags, CPoint point)
{
    UINT place = 0;
    auto item = HitTest(point, &place);
    m_hitBox = item && (place & TVHT_ONITEMSTATEICON);
    if (m_hitBox)
        Toggle(item);
    if (item)
        SelectItem(item);
    CTreeCtrl::OnLButtonDown(flags, point);
}

void CMutiTreeCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    auto item = GetSelectedItem();
    if (key == VK_SPACE && item && GetBox(item) != None)
        Toggle(item);
    else
        CTreeCtrl::OnKeyDown(key, repeat, flags);
}

// Keeps the control from toggling the box as well.
void CMutiTreeCtrl::OnClick(NMHDR*, LRESULT* result)
{
    *result = m_hitBox;
}
