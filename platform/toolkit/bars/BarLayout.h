#pragma once

#include "platform/toolkit/bars/ToolBar.h"

// Where tool bars stand: in rows along a side of the site, or in a small frame of their own.

class CXTPDockBar : public CWnd {
public:
    CXTPDockBar(CXTPCommandBars* bars, XTPBarPosition side)
        : m_bars(bars)
        , m_side(side)
    {
    }

    BOOL Create(CWnd* site);
    BOOL IsVertical() const { return m_side == xtpBarLeft || m_side == xtpBarRight; }
    // Arranges the bars along that length; the thickness that they need together.
    int LayOut(int length);
    void PlaceBars(); // as LayOut found

    struct Row {
        int top; // in the dock bar; of upright rows the left and right edge
        int bottom;
        int number;
    };
    const std::vector<Row>& GetRows() const { return m_rows; }
    std::vector<CXTPToolBar*> GetBars() const; // the visible ones, row by row

protected:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnRButtonDown(UINT flags, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    CXTPCommandBars* m_bars;
    XTPBarPosition m_side;
    std::vector<Row> m_rows;
    std::vector<std::pair<CXTPToolBar*, CRect>> m_places;
};

// Around a floating bar. Deletes itself with its window.
class CXTPFloatingFrame : public CWnd {
public:
    explicit CXTPFloatingFrame(CXTPToolBar* bar)
        : m_bar(bar->GetSafeHwnd())
    {
    }

    BOOL Create(CWnd* site);
    void FitBar(CPoint at); // as large as its bar, there
    void PostNcDestroy() override { DeleteSelf(); }

protected:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnClose();
    DECLARE_MESSAGE_MAP()

private:
    CXTPToolBar* GetBar() const;
    CRect GetCaptionRect() const;
    CRect GetCloseRect() const;

    HWND m_bar;
    bool m_isCloseHot = false;
};

// A bar that the mouse moves: it docks where the pointer comes near a side, else it floats.
class BarDrag {
public:
    BarDrag(CXTPToolBar* bar, CPoint grip); // where it was taken, in the bar

    void Move(CPoint screen);
    void Cancel();
    const CXTPToolBar* GetBar() const { return m_bar; }

private:
    bool DockAt(XTPBarPosition side, CPoint screen);

    CXTPToolBar* m_bar;
    CXTPCommandBars* m_bars;
    CPoint m_grip;
    CPoint m_start;
    bool m_isMoving = false;
    // Where it was.
    XTPBarPosition m_position;
    int m_row;
    int m_order;
    CRect m_floatingRect;
};

// Copies of the controls that found no room on the bar.
void AddOverflowControls(CXTPToolBar& bar, CXTPPopupBar& popup);
