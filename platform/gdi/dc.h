/*
 * Gives the program one object to draw through, whatever the raster behind it. CDC holds little
 * more than a handle; the pen, brush, colors, modes and current position lie in the context behind
 * that handle, so a setting made by one call governs the drawing calls after it. Lines and figures
 * follow the selected pen, brush and draw mode, while FillSolidRect and FillRect take their color
 * or brush from the arguments. The inline overloads for points and rectangles take these apart and
 * pass the numbers on to the overloads with plain coordinates.
 */
#pragma once

#include "platform/gdi/objects.h"

#include <memory>

struct TEXTMETRIC {
    LONG tmHeight = 0;
    LONG tmAscent = 0;
    LONG tmDescent = 0;
    LONG tmInternalLeading = 0;
    LONG tmExternalLeading = 0;
    LONG tmAveCharWidth = 0;
    LONG tmMaxCharWidth = 0;
    LONG tmWeight = 0;
};

class Surface;
struct PrinterSettings;

// Draws into a raster surface: a window's, a bitmap's or a printed page's. Coordinates are logical pixels; lines, fills
// and inversions are never smoothed, so that drawing a figure twice with R2_NOT or R2_XORPEN restores every pixel.
class CDC : public CObject {
public:
    DECLARE_DYNAMIC(CDC)

    CDC();
    ~CDC() override;

    static CDC* FromHandle(HDC dc);
    HDC GetSafeHdc() const { return m_hDC; }
    // Hands out the bare handle; the object keeps its own hold on the context.
    operator HDC() const { return m_hDC; }
    BOOL Attach(HDC dc);
    HDC Detach();
    BOOL DeleteDC();

    BOOL CreateCompatibleDC(CDC* like);
    // FALSE when there is no such printer.
    BOOL CreatePrinterDC(const PrinterSettings& settings);
    // Positive when it worked. Nothing can be drawn outside a page; a document that is not ended is cancelled.
    int StartDoc(const char* title);
    int StartPage();
    int EndPage();
    int EndDoc();
    int AbortDoc();
    BOOL IsPrinting() const;

    // Returns what was selected before; null objects are ignored.
    CPen* SelectObject(CPen* pen);
    CBrush* SelectObject(CBrush* brush);
    CFont* SelectObject(CFont* font);
    CBitmap* SelectObject(CBitmap* bitmap);
    HGDIOBJ SelectObject(HGDIOBJ object);
    CGdiObject* SelectStockObject(int index);
    CFont* GetCurrentFont() const;
    int SaveDC();
    BOOL RestoreDC(int level);

    COLORREF SetTextColor(COLORREF color);
    COLORREF GetTextColor() const;
    // Also fills the gaps of thin dashed lines while the background mode is OPAQUE. FillSolidRect
    // overwrites it.
    COLORREF SetBkColor(COLORREF color);
    COLORREF GetBkColor() const;
    int SetBkMode(int mode);
    int GetBkMode() const;
    // Governs lines, figures and the fills of figures. FillRect, FillSolidRect and InvertRect go
    // by rules of their own.
    int SetROP2(int mode);
    int SetStretchBltMode(int mode);
    int GetDeviceCaps(int index) const;

    // Leaves `color` behind as the context's background color.
    void FillSolidRect(const RECT* rect, COLORREF color);
    void FillSolidRect(int x, int y, int width, int height, COLORREF color);
    void FillRect(const RECT* rect, CBrush* brush);
    void InvertRect(const RECT* rect);
    void Draw3dRect(const RECT* rect, COLORREF topLeft, COLORREF bottomRight);
    void Draw3dRect(int x, int y, int width, int height, COLORREF topLeft, COLORREF bottomRight);
    // `rect` comes back shrunk by the drawn edges only with BF_ADJUST; otherwise it has its old
    // value again.
    BOOL DrawEdge(RECT* rect, UINT edge, UINT flags);
    void GradientFill(const RECT* rect, COLORREF from, COLORREF to, bool vertical);
    BOOL PatBlt(int x, int y, int width, int height, DWORD operation);

    int DrawText(const CString& text, RECT* rect, UINT format);
    int DrawText(const char* text, int length, RECT* rect, UINT format);
    BOOL TextOut(int x, int y, const CString& text);
    BOOL TextOut(int x, int y, const char* text, int length);
    BOOL ExtTextOut(int x, int y, UINT options, const RECT* rect, const CString& text, const int* widths = nullptr);
    BOOL ExtTextOut(int x, int y, UINT options, const RECT* rect, const char* text, UINT length, const int* widths);
    CSize GetTextExtent(const CString& text) const;
    CSize GetTextExtent(const char* text, int length) const;
    BOOL GetTextMetrics(TEXTMETRIC* metrics) const;

    BOOL BitBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY, DWORD operation);
    BOOL StretchBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY, int sourceWidth,
        int sourceHeight, DWORD operation);
    BOOL DrawIcon(int x, int y, HICON icon);
    BOOL DrawIcon(POINT point, HICON icon) { return DrawIcon(point.x, point.y, icon); }
    BOOL DrawIconEx(int x, int y, HICON icon, int width, int height);
    // Copies a picture with its own alpha, at the target's scale.
    void DrawSurface(int x, int y, const Surface& picture);

    // CLR_NONE without a context or outside the clip's bounds.
    COLORREF GetPixel(int x, int y) const;
    COLORREF SetPixel(int x, int y, COLORREF color);
    // Gives the position before the call and starts the dash pattern afresh.
    CPoint MoveTo(int x, int y);
    CPoint MoveTo(POINT point) { return MoveTo(point.x, point.y); }
    BOOL LineTo(int x, int y); // the end point is not drawn
    BOOL LineTo(POINT point) { return LineTo(point.x, point.y); }
    // Neither starts at the current position nor moves it.
    BOOL Polyline(const POINT* points, int count);
    // Fills first and then draws the outline over it, closed from the last point to the first.
    BOOL Polygon(const POINT* points, int count);
    // With a thin pen `right` and `bottom` lie just outside the figure.
    BOOL Rectangle(int left, int top, int right, int bottom);
    BOOL Rectangle(const RECT* rect) { return Rectangle(rect->left, rect->top, rect->right, rect->bottom); }
    BOOL Ellipse(int left, int top, int right, int bottom);
    BOOL Ellipse(const RECT* rect) { return Ellipse(rect->left, rect->top, rect->right, rect->bottom); }

    int GetClipBox(RECT* box) const;
    int IntersectClipRect(const RECT* rect);
    int IntersectClipRect(int left, int top, int right, int bottom);
    int ExcludeClipRect(const RECT* rect);
    BOOL RectVisible(const RECT* rect) const;

    CPoint SetViewportOrg(int x, int y);
    CPoint SetViewportOrg(POINT point) { return SetViewportOrg(point.x, point.y); }
    CPoint OffsetViewportOrg(int dx, int dy);
    CPoint GetViewportOrg() const;
    CPoint SetWindowOrg(int x, int y);
    CPoint GetWindowOrg() const;
    int SetMapMode(int mode);
    int GetMapMode() const;
    CSize SetWindowExt(int width, int height);
    CSize GetWindowExt() const;
    CSize SetViewportExt(int width, int height);
    CSize GetViewportExt() const;
    void LPtoDP(POINT* points, int count = 1) const;
    // Treats the rectangle as its two corner points, which relies on RECT having its four numbers
    // in the order of two POINTs.
    void LPtoDP(RECT* rect) const { LPtoDP(reinterpret_cast<POINT*>(rect), 2); }

    // Lines, fills and figures do nothing while this is null.
    HDC m_hDC = nullptr;

private:
    bool m_ownsContext = true;
};
