/*
 * Keeps a tree of entries and shows it as a flat list of rows. Each entry owns its children, and
 * m_root, which has no row, owns the top ones. Rows() derives the visible order from the children
 * and their expanded state, and scrolling, hit tests and painting work on row numbers in that
 * list. User actions go through Select, Expand, ToggleCheck and the edit field. The raw Item
 * pointers held here own nothing, so they must not outlive the entry they point to.
 */
#pragma once

#include "platform/ctl/behaviour.h"
#include "platform/ctl/treectrl.h"

#include <memory>
#include <vector>

// One entry; the tree's root is one without a text.
struct TreeItemData {
    TreeItemData* parent = nullptr;
    // Held by pointer, so an entry's address stays the same when its siblings' vector grows or is
    // sorted.
    std::vector<std::unique_ptr<TreeItemData>> children;
    CString text;
    int image = 0;
    int selectedImage = 0;
    UINT state = 0;
    LPARAM data = 0;
    bool showsButton = false; // before it has children
    // The default of -1 fits the root, one step above the top entries, which are drawn as level 0.
    int level = -1;
};

// The entries and looks of a tree control: treeview.cpp has messages, entries and notifications, treeviewplaces.cpp
// rows, places and drawing, treeviewinput.cpp mouse, keys and the field over a text.
class TreeBehaviour : public StandardControl, public MessageObserver {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // The state image number sits in bits 12 to 15: 0x1000 is image 1, and 0x2000 is image 2,
    // which PaintRow draws as ticked.
    static constexpr UINT Unchecked = 0x1000;
    static constexpr UINT Checked = 0x2000;
    static constexpr int CheckWidth = 17;
    static constexpr int EditId = 1;
    static constexpr int TextMargin = 3;

    using Item = TreeItemData;
    using Items = std::vector<std::unique_ptr<Item>>;

    LRESULT HandleTreeMessage(UINT message, WPARAM wParam, LPARAM lParam);

    // The tree
    bool IsRoot(HTREEITEM item) const { return !item || item == TVI_ROOT || item == &m_root; }
    // Needs an entry with a parent, so not m_root.
    Items& Siblings(Item& item) const { return item.parent->children; }
    std::size_t IndexOf(Item& item) const;
    Item* Sibling(Item& item, int step) const;
    static bool IsInside(const Item* item, const Item& ancestor);
    Item* Insert(const TVINSERTSTRUCT& insert);
    bool SetItem(const TVITEM& change);
    bool GetItem(TVITEM& answer) const;
    bool Delete(Item* item);
    void TellDeleted(Item& item);
    void SortChildren(Item& item);
    Item* GetRelative(UINT relation, Item* item);

    // What can be seen: the rows in order
    const std::vector<Item*>& Rows();
    void AddRows(Item& item);
    int RowOf(const Item* item);
    // Due after a change to children or to TVIS_EXPANDED; otherwise m_rows keeps the old order and
    // may point to deleted entries.
    void ForgetRows() { m_areRowsKnown = false; }
    int GetRowHeight() const;
    // At least 1, so that paging moves on even in a very low window.
    int GetPageRows() const { return std::max(1, ClientRect().Height() / GetRowHeight()); }
    // Relative to the scroll position: with m_top 10 and rows 20 high, row 12 spans 40 to 60. Rows
    // above the top get negative places.
    CRect GetRowRect(int row) const
    {
        return { 0, (row - m_top) * GetRowHeight(), ClientRect().right, (row - m_top + 1) * GetRowHeight() };
    }
    struct Places {
        CRect button;
        CRect check;
        CRect image;
        CRect text;
    };
    Places GetPlaces(const Item& item, const CRect& row, CDC& dc) const;
    CRect GetTextRect(Item& item);
    Item* HitTest(CPoint point, UINT& flags);
    void LayOut();
    void Scroll(int top);
    void EnsureVisible(Item* item);

    // Changes that notify
    bool Select(Item* item, UINT action);
    bool Expand(Item* item, UINT action);
    void ToggleCheck(Item& item);
    bool NotifyItems(UINT code, UINT action, const Item* oldItem, const Item* newItem, CPoint point = {});
    static TVITEM Describe(const Item* item);

    // The user
    void OnMouseDown(CPoint point, bool isDouble, bool isRight);
    bool OnKey(int key);
    void OnCharacter(char32_t character);

    // The field over a text
    void BeginEdit(Item* item);
    void EndEdit(bool takes);
    bool OnObserved(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) override;

    void Paint(CDC& dc, const CRect& clip) override;
    void PaintRow(CDC& dc, Item& item, const CRect& row);
    void PaintLines(CDC& dc, Item& item, const CRect& row);
    void OnHotChanged() override { }

    Item m_root;
    std::vector<Item*> m_rows;
    bool m_areRowsKnown = false;
    Item* m_selected = nullptr;
    Item* m_dropTarget = nullptr;
    Item* m_edited = nullptr;
    Item* m_dragged = nullptr;
    CPoint m_pressedAt;
    HWND m_edit = nullptr;
    CImageList* m_images = nullptr;
    CImageList* m_stateImages = nullptr;
    int m_count = 0;
    int m_top = 0;
    int m_left = 0;
    int m_indent = 17;
    // 0 means that GetRowHeight works it out from the font and images.
    int m_rowHeight = 0;
    bool m_isLayingOut = false;
    bool m_isLayoutDue = false;
    // CLR_NONE leaves the choice to the theme.
    COLORREF m_back = CLR_NONE;
    COLORREF m_textColor = CLR_NONE;
    TypeAhead m_typed;
};
