#pragma once

#include "platform/toolkit/bars/Control.h"
#include "platform/win/scrollpart.h"

class CXTPControlGallery;

// One picture or text in a gallery.
class CXTPControlGalleryItem : public CObject {
public:
    DECLARE_DYNAMIC(CXTPControlGalleryItem)

    explicit CXTPControlGalleryItem(int id = 0, UINT imageId = 0)
        : m_id(id)
        , m_imageId(imageId)
    {
    }

    int GetID() const { return m_id; }
    const CString& GetCaption() const { return m_caption; }
    void SetCaption(const char* caption) { m_caption = caption; }
    const CString& GetTooltip() const { return m_tooltip; }
    void SetTooltip(const char* tip) { m_tooltip = tip; }
    CSize GetSize() const { return m_size; } // empty: the gallery's
    void SetSize(CSize size) { m_size = size; }
    BOOL IsLabel() const { return m_isLabel; }

    virtual void Draw(
        CDC* dc, CXTPControlGallery* gallery, CRect rect, BOOL isEnabled, int selected, int pressed, int checked);

protected:
    friend class CXTPControlGalleryItems;
    void DrawLabel(CDC* dc, CXTPControlGallery* gallery, CRect rect);

    int m_id;
    UINT m_imageId;
    CString m_caption;
    CString m_tooltip;
    CSize m_size;
    BOOL m_isLabel = FALSE;
};

// What galleries show; kept by the command bars under an id.
class CXTPControlGalleryItems {
public:
    CXTPControlGalleryItem* AddItem(int id, UINT imageId = 0);
    CXTPControlGalleryItem* AddItem(CXTPControlGalleryItem* item); // takes it over
    CXTPControlGalleryItem* AddLabel(const char* caption); // a heading across the gallery
    void RemoveAll() { m_items.clear(); }
    int GetCount() const { return static_cast<int>(m_items.size()); }
    CXTPControlGalleryItem* GetItem(int index) const
    {
        return index >= 0 && index < GetCount() ? m_items[index].get() : nullptr;
    }
    CSize GetItemSize() const { return m_itemSize; }
    void SetItemSize(CSize size) { m_itemSize = size; }

private:
    std::vector<std::unique_ptr<CXTPControlGalleryItem>> m_items;
    CSize m_itemSize { 32, 32 };
};

// A grid of items in a pop-up. A click ends the pop-up with the gallery's command; the caller asks which item it was.
class CXTPControlGallery : public CXTPControl {
public:
    DECLARE_DYNCREATE(CXTPControlGallery)

    XTPControlType GetType() const override { return xtpControlGallery; }

    CXTPControlGalleryItems* GetItems() const { return m_items; }
    void SetItems(CXTPControlGalleryItems* items) { m_items = items; }
    void SetControlSize(CSize size) { m_size = size; }
    int GetSelectedItem() const { return m_selected; } // its id, -1: none
    void SetSelectedItem(int id) { m_selected = id; }

    CSize GetSize(CDC* dc) override;
    void SetRect(CRect rect) override;
    void Draw(CDC* dc) override;
    void OnClick(BOOL isKeyboard = FALSE, CPoint point = CPoint()) override;
    BOOL OnSetSelected(int selected) override;
    int OnHookKeyDown(UINT key, LPARAM lParam) override;
    void Copy(const CXTPControl* source, BOOL isRecursive) override;

    // The bar passes the mouse on.
    BOOL OnMouse(UINT message, CPoint point, int wheelSteps);
    int HitTest(CPoint point) const; // an index, -1: none

private:
    struct Place {
        int index;
        CRect rect;
    };
    void LayOut();
    CRect GetItemArea() const;
    CRect GetScrollRect() const;
    void ScrollTo(int offset);

    CXTPControlGalleryItems* m_items = nullptr;
    CSize m_size;
    BOOL m_showsLabels = TRUE;
    BOOL m_showsBorders = TRUE;
    int m_selected = -1;
    int m_checkedItem = -1;
    int m_hot = -1;
    int m_scroll = 0;
    int m_fullHeight = 0;
    std::vector<Place> m_places; // from the top of the content
    ScrollBarPart m_scrollBar { true };
};
