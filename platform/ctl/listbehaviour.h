#pragma once

#include "platform/ctl/behaviour.h"

#include <optional>
#include <vector>

// The rows of a list box: the control itself and the list that a combo box drops.
class ListBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

    struct Item {
        CString text;
        DWORD_PTR data = 0;
        bool isSelected = false;
        bool isEnabled = true;
        std::uint8_t check = 0;
        int height = 0; // of variable rows
        std::optional<COLORREF> color;
    };

    int GetCount() const { return static_cast<int>(m_items.size()); }
    const Item* FindItem(int index) const { return index >= 0 && index < GetCount() ? &m_items[index] : nullptr; }
    int GetRowHeight(int index) const;
    int GetSelected() const;
    // Without a notification.
    void Select(int index);
    void EnsureVisible(int index);
    int FindPrefix(int after, std::string_view prefix) const;
    int FindExact(int after, std::string_view text) const;
    int HitTest(CPoint point) const; // the row, -1 for none
    CRect GetItemRect(int index) const;
    // One row as the list shows it; a closed combo box draws its choice with it.
    void DrawItem(CDC& dc, const CRect& rect, int index, UINT state);
    int MoveBy(int from, int rows) const; // to the next row that may be chosen

protected:
    enum class OwnerDraw { None, Fixed, Variable };
    virtual OwnerDraw GetOwnerDraw() const;
    virtual bool HasStrings() const;
    virtual bool IsSorted() const;
    virtual bool IsMultiple() const;
    virtual void Notify(int code);
    virtual void SendDraw(CDC& dc, const CRect& rect, int index, UINT state);
    virtual int MeasureRow(int index, int standard);
    virtual bool ShowsFocus() const { return HasFocus(); }
    // Looks chosen.
    virtual bool IsMarked(int index) const { return FindItem(index)->isSelected; }

    void Paint(CDC& dc, const CRect& clip) override;
    int GetPageRows() const;
    void Scroll(int top);
    void UpdateScrollBar();

private:
    void OnHotChanged() override { }

    LRESULT HandleListMessage(UINT message, WPARAM wParam, LPARAM lParam);
    int Insert(int index, LPARAM textOrData);
    int InsertSorted(LPARAM textOrData);
    bool Delete(int index);
    void Clear();
    int GetSelectedItems(int maximum, int* indices) const;
    void OnScroll(int code);
    void OnKey(int key);
    void OnCharacter(char32_t character);
    void OnMouseDown(CPoint point, bool isDouble);
    void OnMouseMove(CPoint point);
    void MoveCaret(int index, bool extends, bool keeps);
    void SelectRange(int from, int to);
    void ToggleCheck(int index);
    bool IsOnCheck(CPoint point) const { return m_hasChecks && point.x < CheckWidth; }
    int GetTotalHeight(int from, int to) const;

    static constexpr int CheckWidth = 18;

    std::vector<Item> m_items;
    int m_top = 0;
    int m_caret = -1;
    int m_anchor = -1;
    int m_rowHeight = 0; // set by the program or measured; 0: the font's
    bool m_hasChecks = false;
    bool m_hasScrollBar = false;
    bool m_isDragging = false;
    TypeAhead m_typed;
};
