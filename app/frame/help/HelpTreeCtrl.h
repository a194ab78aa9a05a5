#pragma once

#include "app/frame/help/HelpTreeData.h"
#include "platform/ctl/button.h"
#include "platform/ctl/treectrl.h"
#include "platform/gdi/imagelist.h"

// Shows one content. A single click opens a folder, which reads its entries anew and closes the others of its level;
// folders that came with their entries stay as the user leaves them.
class CWVHelpTreeCtrl : public CTreeCtrl {
public:
    static constexpr UINT ControlId = 1315;

    BOOL Create(CWnd& panel, CWnd& frame);
    void Show(CWVHelpTreeDataBase* content);
    void Refill(); // what was open and selected stays so, as far as it still exists
    void MarkEntry(const CString& id); // selects it without telling the content
    void OnItemExpanding(HTREEITEM item, bool opens);
    void OnSelChanged(HTREEITEM item);

private:
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT, CPoint) { } // its first click has done everything
    void OnRButtonDown(UINT flags, CPoint point);
    void OnRButtonUp(UINT flags, CPoint point);
    void OnKeyDown(UINT key, UINT, UINT);

    void Insert(std::vector<HelpNode> nodes, HTREEITEM parent);
    void Forget(HTREEITEM parent); // all below it
    void CloseOthers(HTREEITEM item);
    void SelectQuietly(HTREEITEM item);
    HTREEITEM FindChild(HTREEITEM parent, const CString& text) const;
    bool IsOpen(HTREEITEM item) const { return GetItemState(item, TVIS_EXPANDED) & TVIS_EXPANDED; }

    CWnd* m_frame = nullptr;
    CWVHelpTreeDataBase* m_content = nullptr;
    std::map<HTREEITEM, HelpNode> m_nodes;
    CImageList m_images;
    bool m_isSyncing = false;

    DECLARE_MESSAGE_MAP()
};

// A narrow button with a triangle, in the colors of its frame.
class CArrowButton : public CButton {
public:
    enum Direction { Up, Down, Left, Right };

    void SetDirection(Direction direction);
    void DrawItem(DRAWITEMSTRUCT* draw) override;

private:
    Direction m_direction = Left;
};
