#pragma once

#include "platform/gdi/dc.h"

// The contexts of windows. Implemented in win/paint.cpp, which knows surfaces and update regions.

// The client area without its child windows. Null: for measuring texts and the screen; what is drawn on it appears
// nowhere (outlines that are dragged over windows: tracker.h).
HDC GetDC(HWND window);
// The whole window; the same as GetDC for windows without a frame of their own.
HDC GetWindowDC(HWND window);
int ReleaseDC(HWND window, HDC dc);

struct PAINTSTRUCT {
    HDC hdc = nullptr;
    BOOL fErase = FALSE;
    RECT rcPaint;
};

// Takes the update region: it becomes the clip, and the window counts as painted.
HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
void EndPaint(HWND window, const PAINTSTRUCT* paint);

class CWnd;

// The window's pixels at any time, outside painting too. The clip box is the whole client area.
class CClientDC : public CDC {
public:
    DECLARE_DYNAMIC(CClientDC)
    explicit CClientDC(CWnd* window); // null: the screen, for measuring
    ~CClientDC() override;
};

class CWindowDC : public CDC {
public:
    DECLARE_DYNAMIC(CWindowDC)
    explicit CWindowDC(CWnd* window);
    ~CWindowDC() override;
};

// Only inside a WM_PAINT handler. The clip box is the update region's bounding box.
class CPaintDC : public CDC {
public:
    DECLARE_DYNAMIC(CPaintDC)
    explicit CPaintDC(CWnd* window);
    ~CPaintDC() override;

    PAINTSTRUCT m_ps;

private:
    HWND m_window = nullptr;
};
