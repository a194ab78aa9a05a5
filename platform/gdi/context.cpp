#include "platform/gdi/context.h"

#include "platform/gdi/stock.h"

#include <numeric>

namespace {

constexpr std::size_t RecentObjects = 16;

int RoundedRatio(int value, int numerator, int denominator)
{
    return denominator == 1 ? value * numerator : MulDiv(value, numerator, denominator);
}

}

DeviceContext::DeviceContext(const DeviceContextOptions& deviceOptions)
    : options(deviceOptions)
    , isMemory(!options.surface && !IsPrinter())
    , m_drawable(options.clip)
{
    state.pen = Held(StockPen(BLACK_PEN));
    state.brush = Held(StockBrush(WHITE_BRUSH));
    state.font = Held(StockFont());
    if (isMemory)
        SelectBitmap(StockBitmap());
    else
        UpdateMapping();
}

DeviceContext::~DeviceContext()
{
    if (owner)
        owner->m_hDC = nullptr;
    if (alias)
        alias->m_hDC = nullptr;
    if (options.onDrawn && !drawn.IsRectEmpty())
        options.onDrawn(options.window, PixelsToClient(drawn));
}

void DeviceContext::SelectBitmap(BitmapData* bitmap)
{
    state.bitmap = Held(bitmap);
    options.surface = bitmap->surface.get();
    m_drawable
        = bitmap->isStock ? Region() : Region(CRect { 0, 0, options.surface->Width(), options.surface->Height() });
    UpdateMapping();
}

void DeviceContext::SetPage(std::unique_ptr<Surface> page)
{
    print.page = std::move(page);
    options.surface = print.page.get();
    m_drawable = options.surface ? Region(CRect(CPoint(), options.printer.printable)) : Region();
    UpdateMapping();
}

void DeviceContext::KeepForAWhile(Held<GdiObjectData> object)
{
    if (!object || object->isStock || object->users.load(std::memory_order_relaxed) > 1)
        return;
    if (m_recent.size() < RecentObjects)
        m_recent.push_back(std::move(object));
    else
        m_recent[m_nextRecent++ % RecentObjects] = std::move(object);
}

// ---- Mapping -----------------------------------------------------------------------------------------------------

CSize DeviceContext::ViewportExtent() const
{
    CSize extent = state.viewportExtent, window = state.windowExtent;
    if (state.mapMode != MM_ISOTROPIC)
        return extent;
    // The smaller of both factors serves both directions.
    auto across = std::int64_t { extent.cx } * window.cy, down = std::int64_t { extent.cy } * window.cx;
    if (std::abs(across) > std::abs(down))
        extent.cx = MulDiv(extent.cy, window.cx, window.cy);
    else if (std::abs(across) < std::abs(down))
        extent.cy = MulDiv(extent.cx, window.cy, window.cx);
    return extent;
}

CPoint DeviceContext::ToClient(POINT logical) const
{
    int x = logical.x - state.windowOrigin.x, y = logical.y - state.windowOrigin.y;
    if (state.mapMode != MM_TEXT) {
        CSize extent = ViewportExtent();
        x = RoundedRatio(x, extent.cx, state.windowExtent.cx);
        y = RoundedRatio(y, extent.cy, state.windowExtent.cy);
    }
    return { x + state.viewportOrigin.x, y + state.viewportOrigin.y };
}

CPoint DeviceContext::ToLogical(POINT client) const
{
    int x = client.x - state.viewportOrigin.x, y = client.y - state.viewportOrigin.y;
    if (state.mapMode != MM_TEXT) {
        CSize extent = ViewportExtent();
        x = RoundedRatio(x, state.windowExtent.cx, extent.cx);
        y = RoundedRatio(y, state.windowExtent.cy, extent.cy);
    }
    return { x + state.windowOrigin.x, y + state.windowOrigin.y };
}

CPoint DeviceContext::MapToPixel(POINT logical) const
{
    CSize extent = ViewportExtent();
    int scale = Scale();
    CPoint origin = state.viewportOrigin + options.origin;
    return { RoundedRatio(logical.x - state.windowOrigin.x, extent.cx * scale, state.windowExtent.cx)
            + origin.x * scale,
        RoundedRatio(logical.y - state.windowOrigin.y, extent.cy * scale, state.windowExtent.cy) + origin.y * scale };
}

CRect DeviceContext::ToClient(const RECT& logical) const
{
    CRect client { ToClient(POINT { logical.left, logical.top }), ToClient(POINT { logical.right, logical.bottom }) };
    client.NormalizeRect();
    return client;
}

CRect DeviceContext::ToLogical(const RECT& client) const
{
    CRect logical { ToLogical(POINT { client.left, client.top }), ToLogical(POINT { client.right, client.bottom }) };
    logical.NormalizeRect();
    return logical;
}

CRect DeviceContext::PixelsToClient(const CRect& pixels) const
{
    int scale = Scale();
    CRect points { pixels.left / scale, pixels.top / scale, (pixels.right + scale - 1) / scale,
        (pixels.bottom + scale - 1) / scale };
    return points - options.origin;
}

void DeviceContext::UpdateMapping()
{
    CSize extent = ViewportExtent();
    m_isPlain = state.mapMode == MM_TEXT || extent == state.windowExtent;
    m_offset = state.viewportOrigin + options.origin;
    m_offset -= state.windowOrigin;
    m_unit = Scale();
    if (!m_isPlain)
        m_unit = std::max(1, std::abs(MulDiv(m_unit, extent.cx, state.windowExtent.cx)));
    UpdateClip();
}

// ---- Clip --------------------------------------------------------------------------------------------------------

Region DeviceContext::ClientClip() const
{
    if (!options.surface)
        return {};
    return state.clip ? m_drawable & *state.clip : m_drawable;
}

void DeviceContext::UpdateClip()
{
    m_clip.clear();
    m_clipBounds = {};
    if (!options.surface)
        return;
    int scale = Scale();
    CRect all { 0, 0, options.surface->DeviceWidth(), options.surface->DeviceHeight() };
    auto add = [&](const CRect& client) {
        CRect points = client + options.origin;
        CRect pixels
            = CRect { points.left * scale, points.top * scale, points.right * scale, points.bottom * scale } & all;
        if (!pixels.IsRectEmpty()) {
            m_clip.push_back(pixels);
            m_clipBounds.UnionRect(m_clipBounds, pixels);
        }
    };
    if (state.clip)
        std::ranges::for_each(ClientClip().Rects(), add);
    else
        std::ranges::for_each(m_drawable.Rects(), add);
}

std::vector<CRect> DeviceContext::SurfaceClip() const
{
    int scale = Scale();
    std::vector<CRect> clip = m_clip;
    for (auto& rect : clip)
        rect = CRect { rect.left / scale, rect.top / scale, rect.right / scale, rect.bottom / scale };
    return clip;
}

HDC CreateDeviceContext(const DeviceContextOptions& options)
{
    return new DeviceContext(options);
}

void ReleaseDeviceContext(HDC dc)
{
    delete dc;
}
