/*
 * Turns the fills, lines and figures of CDC into changes of device pixels. The public methods
 * check the handle, convert logical coordinates and call the helpers, which read pen, brush and
 * draw mode from the context's state. Rectangles go through Fill, thin and dashed lines through
 * ScanLine, curves and solid slanting wide lines to the painter. The painter's smoothed rims reach
 * the target only in R2_COPYPEN; other modes change whole pixels, since a second drawing must undo
 * the first. Touch is called before pixels change, and fills that replace what was there also drop
 * the recorded texts they cover.
 */
#include "platform/gdi/context.h"
#include "platform/gdi/outline.h"
#include "platform/gdi/recorder.h"
#include "platform/gdi/scan.h"

#include <cmath>

// Fills, lines and figures of CDC.

namespace {

void Fill(DeviceContext& dc, const CRect& pixels, PixelOperation operation)
{
    if (!dc.Touch(pixels))
        return;
    // An operation that keeps no old bits hides what was there, so texts recorded under it no
    // longer count. One that keeps some leaves the records alone.
    if (operation.keep == 0)
        ForgetCoveredTexts(dc, pixels);
    FillPixels(dc.Pixels(), dc.Clip(), pixels, operation);
}

void FillColor(DeviceContext& dc, const CRect& pixels, COLORREF color)
{
    Fill(dc, pixels, { 0, ToPixel(color) });
}

// A brush whose fill is not Solid draws nothing here, so callers need not test for a hollow one.
void FillWithBrush(DeviceContext& dc, const CRect& pixels, const BrushData& brush, int rule)
{
    if (brush.fill == BrushData::Fill::Solid)
        Fill(dc, pixels, PixelOperation::Make(rule, brush.color));
}

// A pen operation (1 to 16) out of the bits that a raster operation has for pattern and target.
int RuleOf(DWORD operation)
{
    // Bit numbers of the table are made of pattern 4, source 2 and target 1; the four without
    // source make up the pen operation. PATCOPY has the table 0xF0: bits 4 and 5 are set, which
    // gives 1 + 4 + 8 = 13, R2_COPYPEN.
    auto table = operation >> 16;
    auto bit = [&](int from, int to) { return static_cast<int>((table >> from) & 1) << to; };
    return 1 + (bit(0, 0) | bit(1, 1) | bit(4, 2) | bit(5, 3));
}

DashPattern DashOf(const PenData& pen, std::int64_t phase)
{
    // Dashes, dots, dash and dot, dash and two dots; a wide pen's points are as long as it is wide.
    constexpr DashPattern Thin[] = { { 18, 6 }, { 3, 3 }, { 9, 3, 0, 1 }, { 9, 3, 0, 2 } };
    constexpr DashPattern Wide[] = { { 4, 2 }, { 1, 1 }, { 4, 1, 0, 1 }, { 4, 1, 0, 2 } };
    if (!pen.IsDotted())
        return {};
    // The rows stand in the order of PS_DASH, PS_DOT, PS_DASHDOT and PS_DASHDOTDOT. IsDotted must
    // hold for no other style, or the index leaves the table.
    auto pattern = (pen.width > 1 ? Wide : Thin)[pen.Line() - PS_DASH];
    pattern.phase = phase;
    return pattern;
}

// A width of 0 counts as thin too and is drawn one point wide.
bool IsThin(const PenData& pen)
{
    return pen.width <= 1;
}

// One stretch without its last point. `from` and `to` are pixels; dots go on where the stretch before ended.
void DrawThinLine(DeviceContext& dc, CPoint from, CPoint to, std::int64_t& phase)
{
    auto& pen = *dc.state.pen;
    auto operation = PixelOperation::Make(dc.state.drawMode, pen.color);
    auto gap = PixelOperation::Make(dc.state.drawMode, dc.state.backColor);
    bool drawsGaps = dc.state.backMode == OPAQUE;
    // Gaps are drawn in the background color under the same draw mode, and only while the
    // background mode is OPAQUE.
    ScanLine(from, to, dc.Unit(), dc.ClipBounds(), DashOf(pen, phase), [&](const CRect& piece, bool isOn) {
        if (!isOn && !drawsGaps)
            return;
        dc.Touch(piece);
        FillPixels(dc.Pixels(), dc.Clip(), piece, isOn ? operation : gap);
    });
    // The phase counts points along the longer axis, not pixels: at 2 pixels a point, a run of 20
    // by 6 pixels adds 10. The 64-bit type keeps the difference of far-apart coordinates from
    // overflowing.
    phase += std::max(std::abs(std::int64_t { to.x } - from.x), std::abs(std::int64_t { to.y } - from.y)) / dc.Unit();
}

// Goes from device pixels to the painter's units, each Scale pixels long. A positive inset moves
// all four sides inward.
Frame ToFrame(const DeviceContext& dc, const CRect& pixels, double inset = 0)
{
    double scale = dc.Scale();
    return { pixels.left / scale + inset, pixels.top / scale + inset, pixels.right / scale - inset,
        pixels.bottom / scale - inset };
}

StrokeStyle StyleOf(const DeviceContext& dc)
{
    auto& pen = *dc.state.pen;
    StrokeStyle style;
    // In painter units: a pen of width 3 with a unit of 2 pixels at scale 2 gives 3.
    style.width = static_cast<double>(std::max(1, pen.width) * dc.Unit()) / dc.Scale();
    style.color = pen.color;
    style.isDotted = pen.IsDotted();
    if (pen.style & PS_ENDCAP_FLAT)
        style.cap = StrokeStyle::Flat;
    else if (pen.style & PS_ENDCAP_SQUARE)
        style.cap = StrokeStyle::Square;
    return style;
}

// The painter mixes colors at the rims; where figures must cancel bit for bit its picture only tells which pixels
// count.
void PaintExactly(DeviceContext& dc, const CRect& pixels, COLORREF color, const std::function<void(Surface&)>& paint)
{
    CRect part = pixels & dc.ClipBounds();
    if (part.IsRectEmpty())
        return;
    // One for all figures: a new one of a window's size would cost more than the figure.
    thread_local Surface mask(0, 0);
    // The mask is addressed with the target's own coordinates, so it must be at least as large and
    // have the same scale.
    if (mask.Width() < dc.Pixels().Width() || mask.Height() < dc.Pixels().Height() || mask.Scale() != dc.Scale())
        mask = Surface(dc.Pixels().Width(), dc.Pixels().Height(), dc.Scale(), false);
    // Only the part that is read back needs clearing. What an earlier figure left there would
    // otherwise count as part of this one.
    for (int y = part.top; y < part.bottom; ++y)
        std::fill(mask.Row(y) + part.left, mask.Row(y) + part.right, 0);
    paint(mask);
    auto operation = PixelOperation::Make(dc.state.drawMode, color);
    for (int y = part.top; y < part.bottom; ++y) {
        auto* seen = mask.Row(y);
        auto* to = dc.Pixels().Row(y);
        for (int x = part.left; x < part.right; ++x) {
            // The top byte tells how far the figure covers the pixel. From 128 on, about half, the
            // pixel takes the whole operation; below that it stays as it was.
            if (seen[x] >> 24 >= 128)
                to[x] = operation(to[x]);
        }
    }
}

void StrokeCurve(DeviceContext& dc, const Path& path, const CRect& bounds)
{
    if (!dc.state.pen->IsVisible())
        return;
    auto style = StyleOf(dc);
    CRect pixels = bounds;
    // The stroke sticks out of the path's bounds, so a full width and one more pixel are allowed
    // on each side: width 3 at scale 2 gives 7.
    int reach = static_cast<int>(style.width * dc.Scale()) + 1;
    pixels.InflateRect(reach, reach);
    if (!dc.Touch(pixels))
        return;
    auto clip = dc.SurfaceClip();
    if (dc.state.drawMode == R2_COPYPEN)
        GetPainterBackend().StrokePath(dc.Pixels(), clip, path, style, true);
    else
        PaintExactly(dc, pixels, style.color,
            [&](Surface& mask) { GetPainterBackend().StrokePath(mask, clip, path, style, false); });
}

void FillCurve(DeviceContext& dc, const Path& path, const CRect& bounds)
{
    auto& brush = *dc.state.brush;
    if (brush.fill == BrushData::Fill::Hollow || !dc.Touch(bounds))
        return;
    if (dc.state.drawMode == R2_COPYPEN) {
        GetPainterBackend().FillPath(dc.Pixels(), dc.SurfaceClip(), path, brush.color, true);
        return;
    }
    // Outside R2_COPYPEN the figure is filled in rows of whole pixels. The scan is held to the
    // clip's rows, as a figure may reach far beyond them.
    PolygonRules rules {
        .corners = Corners::BetweenPixels, .top = dc.ClipBounds().top, .bottom = dc.ClipBounds().bottom
    };
    ScanPolygon(Flatten(path, dc.Scale()), rules,
        [&](int y, int left, int right) { FillWithBrush(dc, { left, y, right, y + 1 }, brush, dc.state.drawMode); });
}

void DrawCurve(DeviceContext& dc, const CRect& bounds, const Path& path, bool isFilled)
{
    // The outline comes second so that it lies over the fill's rim.
    if (isFilled)
        FillCurve(dc, path, bounds);
    StrokeCurve(dc, path, bounds);
}

// Where the pen's middle runs around a figure with these outer bounds.
Frame PenFrame(const DeviceContext& dc, const CRect& pixels)
{
    // The inset is half a point whatever the pen's width, which puts the middle of the pen on the
    // centers of the outermost points. Without a visible pen the fill reaches the bounds
    // themselves.
    return ToFrame(dc, pixels, dc.state.pen->IsVisible() ? static_cast<double>(dc.Unit()) / dc.Scale() / 2 : 0);
}

// A wide stretch along an axis, as a rectangle with its caps.
CRect WideStretch(const DeviceContext& dc, CPoint from, CPoint to)
{
    auto& pen = *dc.state.pen;
    // `after` includes the point itself. With a unit of 1, width 3 splits into 1 and 2, so a row
    // from (10, 5) to (20, 5) covers rows 4 to 6, and columns 9 to 21 with caps or 10 to 19 with
    // flat ends.
    int unit = dc.Unit(), before = pen.width / 2 * unit, after = pen.width * unit - before;
    int cap = pen.style & PS_ENDCAP_FLAT ? 0 : 1;
    CRect rect { from, to };
    rect.NormalizeRect();
    if (from.y == to.y)
        return { rect.left - cap * before, rect.top - before, rect.right + cap * after, rect.top + after };
    return { rect.left - before, rect.top - cap * before, rect.left + after, rect.bottom + cap * after };
}

// Unsmoothed, and a hundred times as fast as the painter.
void ScanWideLines(DeviceContext& dc, std::span<const POINT> pixels)
{
    auto& pen = *dc.state.pen;
    auto operation = PixelOperation::Make(dc.state.drawMode, pen.color);
    int width = pen.width * dc.Unit();
    CSize toCorner(pen.width / 2 * dc.Unit(), pen.width / 2 * dc.Unit());
    // Gaps stay untouched here, whatever the background mode.
    auto fill = [&](const CRect& piece, bool isOn) {
        if (isOn && dc.Touch(piece))
            FillPixels(dc.Pixels(), dc.Clip(), piece, operation);
    };
    std::int64_t length = 0;
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        CPoint from = CPoint(pixels[i]) - toCorner;
        // A square at each point closes corners and ends. It overlaps the stretches, so it is left
        // out where a second pass would change pixels again, and for dashes, whose gaps it would
        // fill.
        fill(CRect(from, CSize(width, width)), operation.keep == 0 && !pen.IsDotted());
        if (i + 1 == pixels.size())
            break;
        CPoint to = CPoint(pixels[i + 1]) - toCorner;
        CSize run(std::abs(to.x - from.x), std::abs(to.y - from.y));
        // Along the line it starts in the middle of the corner's square.
        int inset = ((run.cy > run.cx ? to.y < from.y : to.x < from.x) ? -1 : 1) * (width / 2);
        CSize shift = run.cy > run.cx ? CSize(0, inset) : CSize(inset, 0);
        // `length` is in pixels while a wide pattern counts in pen widths, hence the division.
        // Adding up over the stretches carries the pattern round corners.
        ScanLine(from + shift, to + shift, width, dc.ClipBounds(), DashOf(pen, length / width), fill);
        length += std::max(run.cx, run.cy);
    }
}

void DrawWideLines(DeviceContext& dc, std::span<const POINT> pixels)
{
    // A single level or upright stretch is one rectangle, which changes each pixel once and so
    // suits every draw mode.
    bool isStraight = pixels.size() == 2 && (pixels[0].x == pixels[1].x || pixels[0].y == pixels[1].y);
    if (isStraight && !dc.state.pen->IsDotted()) {
        Fill(dc, WideStretch(dc, pixels[0], pixels[1]), PixelOperation::Make(dc.state.drawMode, dc.state.pen->color));
        return;
    }
    // The painter gets solid strokes without square ends, and only in R2_COPYPEN; the rest is
    // scanned.
    if (dc.state.pen->IsDotted() || (dc.state.pen->style & PS_ENDCAP_SQUARE) || dc.state.drawMode != R2_COPYPEN)
        return ScanWideLines(dc, pixels);
    Path path;
    CRect bounds { pixels[0], pixels[0] };
    // A pixel position is the top left of its point, so half a unit leads to the center: pixel 10
    // with unit and scale 2 becomes 5.5.
    double scale = dc.Scale(), middle = dc.Unit() / scale / 2;
    for (auto point : pixels) {
        path.push_back({ path.empty() ? PathElement::Move : PathElement::Line,
            { point.x / scale + middle, point.y / scale + middle } });
        bounds = { std::min(bounds.left, point.x), std::min(bounds.top, point.y), std::max(bounds.right, point.x),
            std::max(bounds.bottom, point.y) };
    }
    // Until here the bounds hold top left corners only; this takes in the pixels of the last
    // points.
    bounds.InflateRect(0, 0, dc.Unit(), dc.Unit());
    StrokeCurve(dc, path, bounds);
}

// `phase` reaches thin lines only; a wide pen starts its pattern anew with each call.
void DrawLines(DeviceContext& dc, std::span<const POINT> logical, bool isClosed, std::int64_t phase = 0)
{
    if (!dc.state.pen->IsVisible() || logical.size() < 2 || dc.Clip().empty())
        return;
    std::vector<POINT> pixels;
    pixels.reserve(logical.size() + 1);
    for (auto point : logical)
        pixels.push_back(dc.ToPixel(point));
    if (isClosed)
        pixels.push_back(pixels[0]);
    if (!IsThin(*dc.state.pen)) {
        DrawWideLines(dc, pixels);
        return;
    }
    // Each stretch leaves out its last point and the next one draws it, so an inverting mode does
    // not change a corner twice.
    for (std::size_t i = 0; i + 1 < pixels.size(); ++i)
        DrawThinLine(dc, pixels[i], pixels[i + 1], phase);
}

// The four sides of a frame, each pixel once.
std::array<CRect, 4> Sides(const CRect& outer, int thickness)
{
    // The limits keep the sides apart when the frame is thinner than two strokes: 10 by 3 with
    // thickness 2 gives a top of two rows, a bottom of one, and an empty left and right.
    int across = std::min(thickness, outer.Width()), down = std::min(thickness, outer.Height());
    CRect top { outer.left, outer.top, outer.right, outer.top + down };
    CRect bottom { outer.left, std::max(top.bottom, outer.bottom - down), outer.right, outer.bottom };
    CRect left { outer.left, top.bottom, outer.left + across, bottom.top };
    CRect right { std::max(left.right, outer.right - across), top.bottom, outer.right, bottom.top };
    return { top, left, right, bottom };
}

}

// ---- Fills -------------------------------------------------------------------------------------------------------

void CDC::FillSolidRect(const RECT* rect, COLORREF color)
{
    if (!m_hDC || !rect)
        return;
    // Stays set after the call, even when the rectangle turns out to be invisible.
    m_hDC->state.backColor = color;
    FillColor(*m_hDC, m_hDC->ToPixels(*rect), color);
}

void CDC::FillSolidRect(int x, int y, int width, int height, COLORREF color)
{
    CRect rect { x, y, x + width, y + height };
    FillSolidRect(&rect, color);
}

void CDC::FillRect(const RECT* rect, CBrush* brush)
{
    auto* data = brush ? BrushOf(brush->GetSafeHandle()) : nullptr;
    if (m_hDC && rect && data)
        FillWithBrush(*m_hDC, m_hDC->ToPixels(*rect), *data, R2_COPYPEN);
}

void CDC::InvertRect(const RECT* rect)
{
    if (m_hDC && rect)
        Fill(*m_hDC, m_hDC->ToPixels(*rect), PixelOperation::Make(R2_NOT, 0));
}

BOOL CDC::PatBlt(int x, int y, int width, int height, DWORD operation)
{
    if (!m_hDC)
        return FALSE;
    int rule = RuleOf(operation);
    CRect pixels = m_hDC->ToPixels(CRect { x, y, x + width, y + height });
    // These three do not depend on the pattern, so they work with a hollow brush selected too.
    if (rule == R2_BLACK || rule == R2_WHITE || rule == R2_NOT)
        Fill(*m_hDC, pixels, PixelOperation::Make(rule, 0));
    else
        FillWithBrush(*m_hDC, pixels, *m_hDC->state.brush, rule);
    return TRUE;
}

void CDC::GradientFill(const RECT* rect, COLORREF from, COLORREF to, bool vertical)
{
    if (!m_hDC || !rect)
        return;
    CRect pixels = m_hDC->ToPixels(*rect);
    if (!m_hDC->Touch(pixels))
        return;
    // The gradient replaces pixels without going through Fill, so it has to drop the covered texts
    // itself.
    ForgetCoveredTexts(*m_hDC, pixels);
    ::FillGradient(m_hDC->Pixels(), m_hDC->Clip(), pixels, from, to, vertical);
}

// ---- Edges -------------------------------------------------------------------------------------------------------

void CDC::Draw3dRect(const RECT* rect, COLORREF topLeft, COLORREF bottomRight)
{
    if (rect)
        Draw3dRect(rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top, topLeft, bottomRight);
}

void CDC::Draw3dRect(int x, int y, int width, int height, COLORREF topLeft, COLORREF bottomRight)
{
    if (!m_hDC)
        return;
    // No two sides share a pixel, and the top right and bottom left corners belong to the second
    // color. At 10 by 5 from the origin the top takes columns 0 to 8 and the left side rows 1 to
    // 3.
    CRect sides[] = { { x, y, x + width - 1, y + 1 }, { x, y + 1, x + 1, y + height - 1 },
        { x + width - 1, y, x + width, y + height }, { x, y + height - 1, x + width - 1, y + height } };
    for (int i = 0; i < 4; ++i) {
        if (!sides[i].IsRectEmpty())
            FillColor(*m_hDC, m_hDC->ToPixels(sides[i]), i < 2 ? topLeft : bottomRight);
    }
}

BOOL CDC::DrawEdge(RECT* rect, UINT edge, UINT flags)
{
    if (!m_hDC || !rect)
        return FALSE;
    struct Shades {
        int topLeft;
        int bottomRight;
    };
    // Draws one ring and shrinks `rect` by it, so that the next ring lands inside. Raised wins
    // when both bits are set; with neither, nothing is drawn or shrunk.
    auto ring = [&](UINT raised, UINT sunken, Shades whenRaised, Shades whenSunken) {
        if (!(edge & (raised | sunken)))
            return;
        auto shades = edge & raised ? whenRaised : whenSunken;
        if (flags & BF_FLAT)
            shades = { COLOR_BTNSHADOW, COLOR_BTNSHADOW };
        CRect r = *rect;
        auto side = [&](UINT flag, const CRect& part, int shade) {
            if ((flags & flag) && !part.IsRectEmpty())
                FillColor(*m_hDC, m_hDC->ToPixels(part), GetSysColor(shade));
        };
        side(BF_TOP, { r.left, r.top, r.right, r.top + 1 }, shades.topLeft);
        side(BF_LEFT, { r.left, r.top, r.left + 1, r.bottom }, shades.topLeft);
        // Bottom and right come after top and left and so take over the corners they share.
        side(BF_BOTTOM, { r.left, r.bottom - 1, r.right, r.bottom }, shades.bottomRight);
        side(BF_RIGHT, { r.right - 1, r.top, r.right, r.bottom }, shades.bottomRight);
        r.DeflateRect(
            flags & BF_LEFT ? 1 : 0, flags & BF_TOP ? 1 : 0, flags & BF_RIGHT ? 1 : 0, flags & BF_BOTTOM ? 1 : 0);
        *rect = r;
    };
    CRect whole = *rect;
    ring(
        BDR_RAISEDOUTER, BDR_SUNKENOUTER, { COLOR_3DLIGHT, COLOR_3DDKSHADOW }, { COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT });
    ring(
        BDR_RAISEDINNER, BDR_SUNKENINNER, { COLOR_BTNHIGHLIGHT, COLOR_BTNSHADOW }, { COLOR_3DDKSHADOW, COLOR_3DLIGHT });
    // By now `rect` is what the rings left: 20 by 10 with both rings on all sides leaves 16 by 6.
    if (flags & BF_MIDDLE)
        FillColor(*m_hDC, m_hDC->ToPixels(*rect), GetSysColor(COLOR_BTNFACE));
    if (!(flags & BF_ADJUST))
        *rect = whole;
    return TRUE;
}

// ---- Lines -------------------------------------------------------------------------------------------------------

COLORREF CDC::GetPixel(int x, int y) const
{
    if (!m_hDC)
        return CLR_NONE;
    CPoint pixel = m_hDC->ToPixel({ x, y });
    return m_hDC->ClipBounds().PtInRect(pixel) ? ToColor(m_hDC->Pixels().Row(pixel.y)[pixel.x]) : CLR_NONE;
}

COLORREF CDC::SetPixel(int x, int y, COLORREF color)
{
    // Fills every device pixel of the logical point, which are several when the unit is above 1.
    if (m_hDC)
        FillColor(*m_hDC, m_hDC->ToPixels(CRect { x, y, x + 1, y + 1 }), color);
    return color;
}

CPoint CDC::MoveTo(int x, int y)
{
    if (!m_hDC)
        return {};
    m_hDC->state.dashPhase = 0;
    return std::exchange(m_hDC->state.position, CPoint { x, y });
}

BOOL CDC::LineTo(int x, int y)
{
    if (!m_hDC)
        return FALSE;
    POINT points[] = { m_hDC->state.position, { x, y } };
    DrawLines(*m_hDC, points, false, m_hDC->state.dashPhase);
    // DrawLines works on a copy of the phase, so it is moved on here, in points along the longer
    // axis: (0, 0) to (10, 4) adds 10. The next LineTo then continues the pattern.
    m_hDC->state.dashPhase += std::max(std::abs(points[1].x - points[0].x), std::abs(points[1].y - points[0].y));
    m_hDC->state.position = points[1];
    return TRUE;
}

BOOL CDC::Polyline(const POINT* points, int count)
{
    if (!m_hDC || !points || count < 2)
        return FALSE;
    DrawLines(*m_hDC, { points, static_cast<std::size_t>(count) }, false);
    return TRUE;
}

// ---- Figures -----------------------------------------------------------------------------------------------------

BOOL CDC::Polygon(const POINT* points, int count)
{
    if (!m_hDC || !points || count < 2)
        return FALSE;
    std::vector<POINT> pixels;
    for (int i = 0; i < count; ++i)
        pixels.push_back(m_hDC->ToPixel(points[i]));
    ScanPolygon(pixels, { .top = m_hDC->ClipBounds().top, .bottom = m_hDC->ClipBounds().bottom },
        [&](int y, int left, int right) {
            FillWithBrush(*m_hDC, { left, y, right, y + 1 }, *m_hDC->state.brush, m_hDC->state.drawMode);
        });
    // Takes the logical points, not `pixels`, because DrawLines converts them itself.
    DrawLines(*m_hDC, { points, static_cast<std::size_t>(count) }, true);
    return TRUE;
}

BOOL CDC::Rectangle(int left, int top, int right, int bottom)
{
    if (!m_hDC)
        return FALSE;
    CRect outer = m_hDC->ToPixels(CRect { left, top, right, bottom });
    auto& pen = *m_hDC->state.pen;
    if (!pen.IsVisible()) {
        FillWithBrush(*m_hDC, outer, *m_hDC->state.brush, m_hDC->state.drawMode);
        return TRUE;
    }
    int unit = m_hDC->Unit(), thickness = std::max(1, pen.width) * unit;
    if (pen.IsDotted()) {
        CRect inner = outer;
        // The dashed outline runs over the outermost points, so the fill begins one point further
        // in.
        inner.DeflateRect(unit, unit);
        FillWithBrush(*m_hDC, inner, *m_hDC->state.brush, m_hDC->state.drawMode);
        POINT corners[] = { { left, top }, { right - 1, top }, { right - 1, bottom - 1 }, { left, bottom - 1 } };
        DrawLines(*m_hDC, corners, true);
        return TRUE;
    }
    // A wide pen's middle runs along the outermost points, unless it was made to stay inside.
    if (pen.Line() != PS_INSIDEFRAME) {
        int outside = pen.width / 2 * unit;
        // Width 3 on 0 to 10 at a unit of 1 grows the frame to -1 to 11. Its sides then cover -1
        // to 1 and 8 to 10, centered on the outermost points 0 and 9.
        outer.InflateRect(
            outside, outside, std::max(0, thickness - unit - outside), std::max(0, thickness - unit - outside));
    }
    for (auto& side : Sides(outer, thickness))
        Fill(*m_hDC, side, PixelOperation::Make(m_hDC->state.drawMode, pen.color));
    // The fill takes only what the frame leaves, so no pixel goes through the draw mode twice.
    outer.DeflateRect(thickness, thickness);
    if (!outer.IsRectEmpty())
        FillWithBrush(*m_hDC, outer, *m_hDC->state.brush, m_hDC->state.drawMode);
    return TRUE;
}

BOOL CDC::Ellipse(int left, int top, int right, int bottom)
{
    CRect rect { left, top, right, bottom };
    if (!m_hDC || rect.IsRectEmpty())
        return FALSE;
    CRect pixels = m_hDC->ToPixels(rect);
    DrawCurve(*m_hDC, pixels, EllipsePath(PenFrame(*m_hDC, pixels)), true);
    return TRUE;
}
