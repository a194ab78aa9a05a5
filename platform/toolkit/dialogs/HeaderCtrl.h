/*
 * Declares a header control that owns a theme and hands it each part of its drawing. A derived
 * theme overrides just the parts it wants to change and is passed to SetTheme; it gets the header
 * with each call and can ask it for texts and formats.
 */
#pragma once

#include "platform/ctl/header.h"

class CXTHeaderCtrl;

// How a header looks; replaceable piece by piece.
class CXTHeaderCtrlTheme : public CObject {
public:
    DECLARE_DYNCREATE(CXTHeaderCtrlTheme)

    virtual void OnDrawBackground(CDC* dc, CXTHeaderCtrl* header, const CRect& rect);
    // isPressed is set only together with isHot.
    virtual void OnDrawItemBackground(
        CDC* dc, CXTHeaderCtrl* header, int index, const CRect& rect, BOOL isHot, BOOL isPressed);
    // The rectangle is a copy and already lacks the room of the sort arrow.
    virtual void OnDrawItemText(CDC* dc, CXTHeaderCtrl* header, int index, CRect rect);
    virtual void OnDrawSortArrow(CDC* dc, CXTHeaderCtrl* header, const CRect& rect, BOOL isAscending);
};

// Takes the place of a list's own header: SubclassWindow(list.GetHeaderCtrl()->m_hWnd).
class CXTHeaderCtrl : public CHeaderCtrl {
public:
    DECLARE_DYNCREATE(CXTHeaderCtrl)

    CXTHeaderCtrl()
        : m_theme(std::make_unique<CXTHeaderCtrlTheme>())
    {
    }

    void SetTheme(CXTHeaderCtrlTheme* theme); // owned
    // Not null; valid until the next SetTheme.
    CXTHeaderCtrlTheme* GetTheme() const { return m_theme.get(); }

    // The arrow; -1: none.
    void SetSortImage(int column, BOOL isAscending);
    int GetSortColumn() const { return m_sortColumn; }
    BOOL IsSortAscending() const { return m_isAscending; }
    // Takes effect with the next drag or release of the button, not at once; 0: no limit.
    void SetMinSize(int width) { m_minimumWidth = width; } // of every column

    CString GetItemText(int index) const;
    int GetItemFormat(int index) const;

protected:
    void OnPaint();
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnMouseLeave();
    DECLARE_MESSAGE_MAP()

private:
    void Draw(CDC& dc);
    void KeepWidths();

    std::unique_ptr<CXTHeaderCtrlTheme> m_theme;
    int m_minimumWidth = 0;
    int m_sortColumn = -1;
    BOOL m_isAscending = TRUE;
    // The item under the pointer; -1: none.
    int m_hot = -1;
    bool m_isPressed = false;
};

// Adds only a runtime class of its own.
class CXTFlatHeaderCtrl : public CXTHeaderCtrl {
public:
    DECLARE_DYNCREATE(CXTFlatHeaderCtrl)
};
