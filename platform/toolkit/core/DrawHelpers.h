#pragma once

#include "platform/toolkit/core/XtDefs.h"

// Drawing off the screen: what is drawn here is copied to the window when it goes out of scope.
class CXTMemDC : public CDC {
public:
    CXTMemDC(CDC* target, const CRect& rect, COLORREF background = CLR_NONE);
    ~CXTMemDC() override;

    void Discard() { m_isDiscarded = true; }
    CBitmap& GetBitmap() { return m_bitmap; }

private:
    CDC* m_target;
    CRect m_rect;
    CBitmap m_bitmap;
    CBitmap* m_oldBitmap = nullptr;
    bool m_isDiscarded = false;
};

// The same, starting with what the target shows.
class CXTPBufferDC : public CXTMemDC {
public:
    CXTPBufferDC(CDC* target, const CRect& rect);
};

// A pen or brush of that color for the scope.
class CXTPPenDC : public CDCHandler {
public:
    CXTPPenDC(CDC* dc, COLORREF color)
        : CDCHandler(dc)
    {
        SetColor(color);
    }
    ~CXTPPenDC();
    void SetColor(COLORREF color);

private:
    std::unique_ptr<CPen> m_pen;
    HGDIOBJ m_old = nullptr;
};

class CXTPBrushDC : public CDCHandler {
public:
    CXTPBrushDC(CDC* dc, COLORREF color)
        : CDCHandler(dc)
    {
        SetColor(color);
    }
    ~CXTPBrushDC();
    void SetColor(COLORREF color);

private:
    std::unique_ptr<CBrush> m_brush;
    HGDIOBJ m_old = nullptr;
};

class CXTPDrawHelpers {
public:
    static void GradientFill(CDC* dc, const CRect& rect, COLORREF from, COLORREF to, BOOL isHorizontal);
    // Of the monitor that shows the point, most of the rectangle or the window.
    static CRect GetWorkArea(CPoint point);
    static CRect GetWorkArea(const CRect& rect);
    static CRect GetWorkArea(const CWnd* window);
    static CPoint MoveIntoView(const CRect& place); // its corner then, on that monitor
    // `share` of the first color, 0 to 1.
    static COLORREF BlendColors(COLORREF first, COLORREF second, double share);
};

// A window's rectangle on the screen.
class CXTPWindowRect : public CRect {
public:
    CXTPWindowRect() = default;
    CXTPWindowRect(HWND window) { GetWindowRect(window, this); }
    CXTPWindowRect(const CWnd* window)
        : CXTPWindowRect(HandleOf(window))
    {
    }
};

class CXTPClientRect : public CRect {
public:
    CXTPClientRect(HWND window) { GetClientRect(window, this); }
    CXTPClientRect(const CWnd* window)
        : CXTPClientRect(HandleOf(window))
    {
    }
};

// A control that paints off the screen.
template <class Base> class CXTPNoFlickerWnd : public Base {
protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_ERASEBKGND)
            return TRUE;
        if (message != WM_PAINT)
            return Base::WindowProc(message, wParam, lParam);
        CPaintDC dc(this);
        CXTMemDC buffer(&dc, CXTPClientRect(this), m_background);
        Base::WindowProc(WM_PRINTCLIENT, reinterpret_cast<WPARAM>(buffer.GetSafeHdc()), PRF_CLIENT);
        return 0;
    }

public:
    COLORREF m_background = GetSysColor(COLOR_WINDOW);
};
