/*
 * Keeps the rows of a list as plain data in m_rows, while the header control that m_header names
 * keeps the columns' widths and formats. Messages enter through Handle and end in row, column,
 * input or scroll methods, which change this state and ask for a redraw. Places follow from m_top,
 * counted in rows, and m_left, counted in pixels, so both have to be within range before anything
 * is drawn or hit.
 */
#pragma once

#include "platform/ctl/behaviour.h"
#include "platform/ctl/listctrl.h"
#include "platform/ctl/tooltip.h"

#include <vector>

constexpr DWORD TipStyles = LVS_EX_INFOTIP | LVS_EX_LABELTIP;
// Row 2, column 5 gives 2006. The + 1 keeps the first cell's id from being 0, and ids stay
// distinct for columns 0 to 999.
constexpr UINT_PTR ColumnsInId = 1000; // the id of a cell's tip is row * this + column + 1

// The rows, columns and looks of a list control: listview.cpp has messages and rows, listviewplaces.cpp columns, places
// and drawing, listviewinput.cpp mouse and keys.
class ListControlBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // State images 1 and 2, shifted into LVIS_STATEIMAGEMASK. A row with neither bit counts as
    // unchecked.
    static constexpr UINT Unchecked = 0x1000;
    static constexpr UINT Checked = 0x2000;
    static constexpr int CheckWidth = 18;
    static constexpr int TextMargin = 6;
    static constexpr int DragDistance = 4;
    static constexpr int TextSize = 1024; // of a text that the program gives on request

    struct Cell {
        CString text;
        int image = -1;
        bool isOnRequest = false;
    };
    struct Row {
        // May be shorter than the number of columns.
        std::vector<Cell> cells;
        LPARAM data = 0;
        UINT state = 0;
        // In steps of 16 pixels.
        int indent = 0;
    };
    struct Column {
        // Only left and right are set; they already include the shift by m_left.
        CRect rect; // in the list's client area
        int format = 0;
    };

    int GetCount() const { return static_cast<int>(m_rows.size()); }
    // The pointer holds only until m_rows changes, so look the row up again after a call that may
    // run the program's code.
    Row* Find(int index) { return index >= 0 && index < GetCount() ? &m_rows[index] : nullptr; }
    bool IsReport() const { return (Style() & LVS_TYPEMASK) == LVS_REPORT; }
    bool HasHeader() const { return IsReport() && !(Style() & LVS_NOCOLUMNHEADER); }
    bool IsOwnerDrawn() const { return Style() & LVS_OWNERDRAWFIXED; }
    bool IsSingle() const { return Style() & LVS_SINGLESEL; }
    bool HasChecks() const { return m_extended & LVS_EX_CHECKBOXES; }

    LRESULT HandleListMessage(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleHeader(const NMHEADER& header);
    void AnswerTip(TOOLTIPTEXT& request);
    void MakeHeader();

    // Rows and their texts
    int Insert(const LVITEM& item);
    bool SetItem(const LVITEM& item);
    bool GetItem(LVITEM& item);
    Cell GetCell(int index, int column);
    bool Delete(int index);
    void DeleteAll();
    void SetCount(int count);
    bool ChangeState(int index, UINT state, UINT mask);
    void Sort(CListCtrl::Compare compare, LPARAM param);
    int FindRow(int after, const LVFINDINFO& info);
    int GetNext(int after, int flags);

    // Columns
    int GetColumnCount() const { return static_cast<int>(::SendMessage(m_header, HDM_GETITEMCOUNT)); }
    const std::vector<Column>& GetColumns() const;
    int GetColumnWidth(int column) const;
    bool SetColumnWidth(int column, int width);
    int MeasureColumn(int column, bool withHeading);
    int InsertColumn(int index, const LVCOLUMN& column);
    bool SetColumn(int index, const LVCOLUMN& column);
    bool GetColumn(int index, LVCOLUMN& column) const;

    // Places
    int GetHeaderHeight() const { return HasHeader() ? LineHeight() + 8 : 0; }
    int GetRowHeight() const;
    // Whole rows only, and at least 1 in a tiny window: 176 pixels under the header with rows of
    // 20 give 8.
    int GetPageRows() const { return std::max(1, (ClientRect().Height() - GetHeaderHeight()) / GetRowHeight()); }
    CRect GetRowRect(int index) const;
    CRect GetCellRect(int index, int column) const;
    int HitTest(LVHITTESTINFO& info, bool withColumns);
    void Scroll(int top);
    void ScrollAcross(int left);
    void EnsureVisible(int index);
    void LayOut();
    void RedrawRow(int index)
    {
        // The <= takes in the row that is cut off at the bottom, which GetPageRows leaves out.
        if (index >= m_top && index <= m_top + GetPageRows())
            Redraw(GetRowRect(index));
    }

    // The user
    void OnMouseDown(CPoint point, bool isRight);
    void OnMouseMove(CPoint point);
    void OnMouseUp(CPoint point);
    bool OnKey(int key);
    void OnCharacter(char32_t character);
    void ChooseOnly(int index, bool extends);
    void MoveTo(int index);
    LRESULT Notify(UINT code, int index = -1, int column = 0, CPoint point = {});

    // Drawing
    void Paint(CDC& dc, const CRect& clip) override;
    void PaintRow(CDC& dc, int index, const std::vector<Column>& columns, LRESULT drawing);
    void PaintCell(CDC& dc, int index, int column, const CRect& rect, int format);
    void OnHotChanged() override { }

    std::vector<Row> m_rows;
    // The rectangles contain m_left, so a change of it must empty this too.
    mutable std::vector<Column> m_columns; // forgotten when a column or the client area changes
    HWND m_header = nullptr;
    CImageList* m_images[3] = {};
    DWORD m_extended = 0;
    COLORREF m_back = CLR_DEFAULT;
    COLORREF m_textColor = CLR_DEFAULT;
    COLORREF m_textBack = CLR_DEFAULT;
    int m_top = 0;
    int m_left = 0;
    int m_focused = -1;
    // The fixed end of a range chosen with Shift.
    int m_anchor = -1;
    // Must match the rows' LVIS_SELECTED bits, as ChooseOnly stops clearing once this is 0.
    int m_selectedCount = 0;
    // 0 derives the height from font and images.
    int m_ownRowHeight = 0;
    int m_pressed = -1;
    CPoint m_pressedAt;
    bool m_isLayingOut = false;
    TypeAhead m_typed;
};
