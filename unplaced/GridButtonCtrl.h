#pragma once

#include "platform/afx.h"

// To the parent of a button grid: low word 0 left or 2 right click, high word the cell.
constexpr UINT WM_GRIDBUTTON_CLICKED = WM_USER + 0x138;

// Buttons with texts, in as many columns as are readable.
class CGridButtonCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CGridButtonCtrl)

    BOOL Init(int columns, int cells);
    void Term();
    int GetCellCount() const { return static_cast<int>(m_cells.size()); }
    int GetNeededHeight() const;

protected:
    virtual void DrawCell(CDC& dc, int cell, const CRect& rect, bool isHot, bool isPressed);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnRButtonUp(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    DECLARE_MESSAGE_MAP()

private:
    int GetRowHeight() const;
    CRect GetCellRect(int cell) const;
    int HitTest(CPoint point) const;
    void Tell(int kind, int cell);

    std::vector<CString> m_cells;
    int m_columns = 1;
    int m_hot = -1;
    int m_pressed = -1;
};
