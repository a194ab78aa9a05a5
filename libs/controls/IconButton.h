#pragma once

#include "libs/controls/Pictures.h"
#include "platform/gdi/icon.h"
#include "platform/toolkit/dialogs/Button.h"

#include <array>

// A push button with a picture, left of its caption. A click leaves the focus where it is.
class CQOIconButton : public CXTButton {
public:
    DECLARE_DYNCREATE(CQOIconButton)

    BOOL SetBitmap(UINT strip, int cellWidth, int cellHeight, int index, COLORREF mask = StripMask);

    // Icons are copied: the one under the mouse with the one at rest, or the one at rest alone.
    void SetActiveIcon(CSize hotSize, HICON hot, CSize size, HICON normal);

    void SetStyle(int style) { SetXButtonStyle(static_cast<DWORD>(style)); }
    void SetNoFocus(BOOL noFocus) { m_leavesFocus = noFocus; }

    // That cell, centred in the button's size, at the context's origin.
    void Printing(CDC* dc, UINT strip, int cellWidth, int cellHeight, int index);

    void DrawItem(DRAWITEMSTRUCT* draw) override;

protected:
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point) { OnLButtonDown(flags, point); }
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnCaptureChanged(CWnd* window);
    DECLARE_MESSAGE_MAP()

private:
    void ShowIcons();

    Picture m_picture; // of a strip, as it is on a light ground
    bool m_isOnDark = false;
    IconData m_normal;
    IconData m_hot;
    CSize m_iconSize;
    BOOL m_leavesFocus = TRUE;
    bool m_isHeld = false;
};

// Shows one of two looks. A click only tells the owner, who calls SetCheck.
class CQOTwoStateBtn : public CQOIconButton {
public:
    DECLARE_DYNCREATE(CQOTwoStateBtn)

    // The picture's column; its first row is off, its second one on.
    BOOL InitBitmap(UINT strip, CSize cell, int index);
    void SetBackColor(COLORREF color); // else its parent's
    void SetCheck(int check);
    int GetCheck() const { return m_check; }
    void Printing(CDC* dc);

    void DrawItem(DRAWITEMSTRUCT* draw) override;

protected:
    virtual void Draw(CDC& dc, const CRect& rect, bool isDown);

private:
    int m_check = 0;
    COLORREF m_back = CLR_NONE;
    Picture m_pictures[2];
    CSize m_cell;
};

// The same with a caption in two sets of colors.
class CQOTwoStateTextBtn : public CQOTwoStateBtn {
public:
    DECLARE_DYNCREATE(CQOTwoStateTextBtn)

    void SetTowStateFaceColor(COLORREF off, COLORREF on) { SetPair(m_face, off, on); }
    void SetTwoStateTextColor(COLORREF off, COLORREF on) { SetPair(m_text, off, on); }
    void SetTowStateBorderColor(COLORREF off, COLORREF on) { SetPair(m_border, off, on); }

protected:
    void Draw(CDC& dc, const CRect& rect, bool isDown) override;

private:
    using Pair = std::array<COLORREF, 2>;
    void SetPair(Pair& pair, COLORREF off, COLORREF on);

    Pair m_face { RGB(240, 240, 240), RGB(255, 214, 140) };
    Pair m_text { RGB(0, 0, 0), RGB(0, 0, 0) };
    Pair m_border { RGB(160, 160, 160), RGB(214, 160, 72) };
};
