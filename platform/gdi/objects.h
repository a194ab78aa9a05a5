#pragma once

#include "platform/backend/painter.h"
#include "platform/base/constants.h"
#include "platform/base/object.h"
#include "platform/text/string.h"

#include <memory>
#include <vector>

// Pens, brushes, fonts, bitmaps and regions. A handle (HPEN, HFONT ...) points to shared data of gdi/; the classes
// below own theirs and delete it; what FromHandle returns does not own, and lives as long as the handle.

constexpr int LF_FACESIZE = 96; // bytes of UTF-8

struct LOGFONT {
    LONG lfHeight = 0;
    LONG lfWidth = 0;
    LONG lfEscapement = 0;
    LONG lfOrientation = 0;
    LONG lfWeight = 0;
    BYTE lfItalic = 0;
    BYTE lfUnderline = 0;
    BYTE lfStrikeOut = 0;
    BYTE lfCharSet = 0;
    BYTE lfOutPrecision = 0;
    BYTE lfClipPrecision = 0;
    BYTE lfQuality = 0;
    BYTE lfPitchAndFamily = 0;
    char lfFaceName[LF_FACESIZE] = {};
};

struct LOGPEN {
    UINT lopnStyle = 0;
    POINT lopnWidth;
    COLORREF lopnColor = 0;
};

struct BITMAP {
    LONG bmWidth = 0;
    LONG bmHeight = 0;
    LONG bmWidthBytes = 0;
    WORD bmBitsPixel = 0;
    void* bmBits = nullptr; // null for bitmaps in screen resolution where that is not 1
};

class CDC;
class Region; // gdi/region.h

class CGdiObject : public CObject {
public:
    DECLARE_DYNAMIC(CGdiObject)

    CGdiObject() = default;
    ~CGdiObject() override { DeleteObject(); }

    HGDIOBJ m_hObject = nullptr;

    HGDIOBJ GetSafeHandle() const { return m_hObject; }
    BOOL Attach(HGDIOBJ object);
    HGDIOBJ Detach();
    // A device context that still holds the object keeps its data alive.
    BOOL DeleteObject();

protected:
    static CGdiObject* ObjectOfKind(HGDIOBJ object, UINT kind);

    bool m_ownsObject = true;

private:
    friend CGdiObject* ObjectOf(HGDIOBJ object);
    void AttachAlias(HGDIOBJ object);
};

class CPen : public CGdiObject {
public:
    DECLARE_DYNAMIC(CPen)

    CPen() = default;
    CPen(int style, int width, COLORREF color) { CreatePen(style, width, color); }
    BOOL CreatePen(int style, int width, COLORREF color);
    BOOL GetLogPen(LOGPEN* pen) const;
    operator HPEN() const { return GetSafeHandle(); }
    static CPen* FromHandle(HPEN object) { return static_cast<CPen*>(ObjectOfKind(object, 1)); }
};

class CBrush : public CGdiObject {
public:
    DECLARE_DYNAMIC(CBrush)

    CBrush() = default;
    explicit CBrush(COLORREF color) { CreateSolidBrush(color); }
    BOOL CreateSolidBrush(COLORREF color);
    operator HBRUSH() const { return GetSafeHandle(); }
    static CBrush* FromHandle(HBRUSH object) { return static_cast<CBrush*>(ObjectOfKind(object, 2)); }
};

class CFont : public CGdiObject {
public:
    DECLARE_DYNAMIC(CFont)

    CFont() = default;
    // Height as in LOGFONT: negative = characters, positive = cell, 0 = default.
    CFont(const char* face, int height, int weight = FW_NORMAL);
    BOOL CreateFont(int height, int width, int escapement, int orientation, int weight, BYTE italic, BYTE underline,
        BYTE strikeOut, BYTE charSet, BYTE outPrecision, BYTE clipPrecision, BYTE quality, BYTE pitchAndFamily,
        const char* face);
    BOOL CreateFontIndirect(const LOGFONT& font);
    BOOL CreateFontIndirect(const LOGFONT* font) { return font && CreateFontIndirect(*font); }
    // Tenths of a point.
    BOOL CreatePointFont(int pointSize, const char* face);
    int GetLogFont(LOGFONT* font) const;
    operator HFONT() const { return GetSafeHandle(); }
    static CFont* FromHandle(HFONT object) { return static_cast<CFont*>(ObjectOfKind(object, 6)); }
};

class CBitmap : public CGdiObject {
public:
    DECLARE_DYNAMIC(CBitmap)

    // From the resource library; FALSE when there is none of that number.
    BOOL LoadBitmap(UINT id);
    BOOL CreateCompatibleBitmap(CDC* dc, int width, int height);
    // 24 or 32 bits a pixel, rows top down, 4-byte aligned; scale 1.
    BOOL CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits);
    BOOL CreateFromSurface(std::shared_ptr<Surface> surface);
    int GetBitmap(BITMAP* bitmap) const;
    CSize GetSize() const;
    Surface* GetSurface() const;
    BOOL SaveAsBmp(const char* path) const;
    operator HBITMAP() const { return GetSafeHandle(); }
    static CBitmap* FromHandle(HBITMAP object) { return static_cast<CBitmap*>(ObjectOfKind(object, 7)); }
};

class CRgn : public CGdiObject {
public:
    DECLARE_DYNAMIC(CRgn)

    BOOL CreateRectRgn(int left, int top, int right, int bottom);
    BOOL CreateRoundRectRgn(int left, int top, int right, int bottom, int cornerWidth, int cornerHeight);
    BOOL CreatePolygonRgn(const POINT* points, int count, int mode);
    int CombineRgn(const CRgn* a, const CRgn* b, int mode);
    BOOL PtInRegion(int x, int y) const;
    BOOL PtInRegion(POINT point) const { return PtInRegion(point.x, point.y); }
    // Disjoint rectangles, top to bottom.
    const std::vector<CRect>& GetRects() const;
    BOOL SetRegion(Region region);
    operator HRGN() const { return GetSafeHandle(); }
    static CRgn* FromHandle(HRGN object) { return static_cast<CRgn*>(ObjectOfKind(object, 8)); }
};

HGDIOBJ GetStockObject(int index);
BOOL DeleteObject(HGDIOBJ object);
COLORREF GetSysColor(int index);
HBRUSH GetSysColorBrush(int index);

// Icons and cursors of the resource library or of the system (IDI_*, IDC_*).
HICON LoadIcon(UINT id);
HICON LoadIcon(UINT id, int width, int height);
HCURSOR LoadCursor(UINT id);
BOOL DestroyIcon(HICON icon);
const Surface* GetIconSurface(HICON icon);
CSize GetIconSize(HICON icon);
CPoint GetCursorHotSpot(HCURSOR cursor);
// IDC_* for a system cursor, 0 for a picture of its own.
int GetSystemCursorId(HCURSOR cursor);
