#pragma once

#include "platform/backend/printer.h"
#include "platform/gdi/data.h"
#include "platform/gdi/dc.h"
#include "platform/gdi/raster.h"

#include <optional>

struct DeviceContextOptions {
    Surface* surface = nullptr;
    CPoint origin; // where the client area starts on the surface
    std::vector<CRect> clip; // client coordinates
    HWND window = nullptr;
    void (*onDrawn)(HWND window, const CRect& clientRect) = nullptr; // told once, when the context is released

    PrinterPage printer; // of a printer's context; its surface is the printable part
};
HDC CreateDeviceContext(const DeviceContextOptions& options);
void ReleaseDeviceContext(HDC dc);

// What an HDC points to: a surface, the part of it that may be drawn on, and the state that programs set.
//
// Three kinds of coordinates meet here. Programs speak of logical points; the map mode turns them into points of the
// client area, which the viewport functions use; pixels are those of the surface, `scale` to a point.
struct DeviceContext {
    struct State {
        Held<PenData> pen;
        Held<BrushData> brush;
        Held<FontData> font;
        Held<BitmapData> bitmap; // of a memory context

        COLORREF textColor = RGB(0, 0, 0);
        COLORREF backColor = RGB(255, 255, 255);
        int backMode = OPAQUE;
        int drawMode = R2_COPYPEN;
        UINT textAlign = 0;
        int stretchMode = 0;
        CPoint position;
        std::int64_t dashPhase = 0; // points since MoveTo

        int mapMode = MM_TEXT;
        CPoint windowOrigin;
        CPoint viewportOrigin;
        CSize windowExtent { 1, 1 };
        CSize viewportExtent { 1, 1 };
        std::optional<Region> clip; // client points
    };

    explicit DeviceContext(const DeviceContextOptions& deviceOptions);
    ~DeviceContext();

    bool IsPrinter() const { return options.printer.dotsPerInch > 0; }
    int Scale() const { return options.surface ? options.surface->Scale() : 1; }
    // Pixels of one logical point, as lines and texts are made.
    int Unit() const { return m_unit; }

    CPoint ToClient(POINT logical) const;
    CPoint ToLogical(POINT client) const;
    CPoint ToPixel(POINT logical) const
    {
        if (m_isPlain)
            return { (logical.x + m_offset.x) * m_unit, (logical.y + m_offset.y) * m_unit };
        return MapToPixel(logical);
    }
    CRect ToPixels(const RECT& logical) const
    {
        CRect pixels { ToPixel({ logical.left, logical.top }), ToPixel({ logical.right, logical.bottom }) };
        pixels.NormalizeRect();
        return pixels;
    }
    CRect ToClient(const RECT& logical) const;
    CRect ToLogical(const RECT& client) const;
    CRect PixelsToClient(const CRect& pixels) const;

    // Call after a change of the mapping, of the clip region or of the surface.
    void UpdateMapping();
    void UpdateClip();

    // The visible part in pixels; empty when nothing can be drawn.
    const std::vector<CRect>& Clip() const { return m_clip; }
    const CRect& ClipBounds() const { return m_clipBounds; }
    // In whole points of the surface, for the painter.
    std::vector<CRect> SurfaceClip() const;
    // The visible region in client points.
    Region ClientClip() const;

    // Remembers what changed; false when nothing of it is visible.
    bool Touch(const CRect& pixels)
    {
        CRect seen = pixels & m_clipBounds;
        if (seen.IsRectEmpty())
            return false;
        drawn.UnionRect(drawn, seen);
        if (state.bitmap && state.bitmap->sharp)
            state.bitmap->sharp.reset();
        return true;
    }

    // The printer's page in hand; null between pages.
    void SetPage(std::unique_ptr<Surface> page);

    Surface& Pixels() const { return *options.surface; }
    void SelectBitmap(BitmapData* bitmap);
    // Keeps an object that its owner deleted alive until callers have had their chance to select it again.
    void KeepForAWhile(Held<GdiObjectData> object);

    DeviceContextOptions options;
    const bool isMemory;
    State state;
    std::vector<State> saved;
    CRect drawn; // pixels
    struct {
        PrinterSettings settings;
        std::unique_ptr<PrintJob> job;
        std::unique_ptr<Surface> page;
    } print;
    CDC* owner = nullptr;
    std::unique_ptr<CDC> alias;

private:
    CPoint MapToPixel(POINT logical) const;
    CSize ViewportExtent() const;

    bool m_isPlain = true;
    int m_unit = 1;
    CPoint m_offset;
    Region m_drawable; // client points; programs clip it further
    std::vector<CRect> m_clip;
    CRect m_clipBounds;
    std::vector<Held<GdiObjectData>> m_recent;
    std::size_t m_nextRecent = 0;
};
