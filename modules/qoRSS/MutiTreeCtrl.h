#pragma once

#include "platform/ctl/treectrl.h"

// A tree whose boxes keep parents and children in step: a parent is partly checked while its children differ.
class CMutiTreeCtrl : public CTreeCtrl {
public:
    enum Box { None, Unchecked, PartlyChecked, Checked };

    Box GetBox(HTREEITEM item) const { return static_cast<Box>(GetItemState(item, TVIS_STATEIMAGEMASK) >> 12); }
    // With all below it and what follows for its parents.
    void SetItemCheckState(HTREEITEM item, Box box);
    void Toggle(HTREEITEM item) { SetItemCheckState(item, GetBox(item) == Checked ? Unchecked : Checked); }

private:
    void SetBox(HTREEITEM item, Box box);
    void SetChildrenState(HTREEITEM item, Box box);
    void UpdateParentState(HTREEITEM item);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    void OnClick(NMHDR*, LRESULT* result);

    bool m_hitBox = false;

    DECLARE_MESSAGE_MAP()
};
