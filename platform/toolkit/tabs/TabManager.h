#pragma once

#include "platform/gdi/imagelist.h"
#include "platform/toolkit/core/XtDefs.h"
#include "platform/toolkit/tabs/TabPaintManager.h"

#include <memory>
#include <vector>

class CXTPTabManager;

constexpr DWORD xtpTabNavigateButtons = 1; // arrows when the tabs do not fit
constexpr DWORD xtpTabNavigateClose = 2;

// One tab.
class CXTPTabManagerItem : public CObject {
public:
    DECLARE_DYNAMIC(CXTPTabManagerItem)

    explicit CXTPTabManagerItem(CXTPTabManager* manager)
        : m_manager(manager)
    {
    }

    int GetIndex() const;
    const CString& GetCaption() const { return m_caption; }
    void SetCaption(const char* caption);
    int GetImageIndex() const { return m_image; }
    HWND GetHandle() const { return m_window; } // the window that shows with the tab
    void SetHandle(HWND window) { m_window = window; }
    DWORD_PTR GetData() const { return m_data; }
    void SetData(DWORD_PTR data) { m_data = data; }
    const CString& GetTooltip() const { return m_tooltip; }
    void SetTooltip(const char* tip) { m_tooltip = tip; }
    BOOL IsVisible() const { return m_isVisible; }
    void SetVisible(BOOL visible);
    BOOL IsEnabled() const { return m_isEnabled; }
    void SetEnabled(BOOL enabled);
    BOOL IsSelected() const;
    void Select();
    void Remove();
    const CRect& GetRect() const { return m_rect; } // in the strip's window; empty when it is scrolled away

private:
    friend class CXTPTabManager;
    CXTPTabManager* m_manager;
    CString m_caption;
    CString m_tooltip;
    int m_image = -1;
    HWND m_window = nullptr;
    DWORD_PTR m_data = 0;
    BOOL m_isVisible = TRUE;
    BOOL m_isEnabled = TRUE;
    CRect m_rect;
};

// A strip of tabs inside any window: places, draws and hits them. The owner paints and passes the mouse on.
class CXTPTabManager {
public:
    CXTPTabManager();
    virtual ~CXTPTabManager();
    CXTPTabManager(const CXTPTabManager&) = delete;
    CXTPTabManager& operator=(const CXTPTabManager&) = delete;

    CXTPTabManagerItem* AddItem(int index, const char* caption, HWND window = nullptr, int image = -1);
    virtual void DeleteItem(int index);
    virtual void DeleteAllItems();
    void MoveItem(int from, int to);
    int GetItemCount() const { return static_cast<int>(m_items.size()); }
    CXTPTabManagerItem* GetItem(int index) const
    {
        return index >= 0 && index < GetItemCount() ? m_items[index].get() : nullptr;
    }
    int GetCurSel() const;
    int SetCurSel(int index); // returns the tab before; asks nobody
    CXTPTabManagerItem* GetSelectedItem() const { return m_selected; }
    // The way of a click: may be refused, then tells the owner.
    virtual void SetSelectedItem(CXTPTabManagerItem* item);
    CXTPTabManagerItem* HitTest(CPoint point) const;

    CXTPTabPaintManager* GetPaintManager() const { return m_paintManager.get(); }
    virtual void SetPaintManager(CXTPTabPaintManager* manager); // takes it over
    void SetPosition(XTPTabPosition position) { GetPaintManager()->SetPosition(position), Reposition(); }
    void SetNavigateButtons(DWORD flags);

    // The strip takes its share of the rectangle; what remains is for the windows of the tabs.
    CRect LayOut(const CRect& rect);
    int GetStripThickness() const; // 0 when it shows nothing
    const CRect& GetStripRect() const { return m_strip; }
    virtual void Reposition(); // after a change
    void DrawTabs(CDC* dc);
    void EnsureVisible(CXTPTabManagerItem* item);

    // The mouse over the strip. TRUE: taken.
    BOOL PerformMouseDown(CPoint point);
    BOOL PerformMouseMove(CPoint point);
    BOOL PerformMouseUp(CPoint point);
    void PerformMouseLeave();
    INT_PTR PerformToolHitTest(const CWnd* window, CPoint point, TOOLINFO* info) const;

    // ---- What the owner answers
    virtual void RedrawTabs(const CRect& rect) = 0;
    virtual CImageList* GetTabImages() const { return nullptr; }
    virtual HICON GetItemIcon(const CXTPTabManagerItem*) const { return nullptr; }
    virtual int GetItemImageWidth() const { return 16; }

protected:
    // Before a click selects; TRUE refuses.
    virtual BOOL OnBeforeItemClick(CXTPTabManagerItem* item) { return FALSE; }
    virtual void OnItemClick(CXTPTabManagerItem* item);
    virtual void OnItemShown(CXTPTabManagerItem* previous) { } // the page of the chosen tab takes the other's place
    virtual void OnSelectionChanged(CXTPTabManagerItem* previous) { } // by the user
    virtual void OnItemMoved(CXTPTabManagerItem*, int from, int to) { }
    virtual void OnCloseClicked() { }

private:
    friend class CXTPTabManagerItem;
    friend class CXTPTabPaintManager;
    struct Button {
        int kind; // -1 back, 1 forward, 0 close
        CRect rect;
        bool isEnabled;
    };
    void Place();
    int FindButton(CPoint point) const;

    std::vector<std::unique_ptr<CXTPTabManagerItem>> m_items;
    CXTPTabManagerItem* m_selected = nullptr;
    CXTPTabManagerItem* m_hot = nullptr;
    CXTPTabManagerItem* m_pressed = nullptr;
    std::unique_ptr<CXTPTabPaintManager> m_paintManager;
    DWORD m_navigateButtons = xtpTabNavigateButtons;
    CRect m_area;
    CRect m_strip;
    int m_first = 0; // scrolled to
    std::vector<Button> m_buttons;
    int m_hotButton = -1;
    int m_pressedButton = -1;
};
