/*
 * Draws the parts of standard controls into a device context, in colours chosen from the control's
 * State. Straight parts are solid rectangles. Curves and slanted edges go through ForEachPixel,
 * which visits device pixels, and Blend, which takes a distance from the shape's edge as coverage,
 * so that edges are smooth at any scale. The shape helpers StrokeLine, FillPolygon, FillCircle and
 * FillRoundRect use colours just as given, whereas FillShape and FrameRect pass theirs through
 * Adapt first. Apart from the default font nothing is kept between calls.
 */
#include "platform/win/theme.h"

#include "platform/gdi/context.h"
#include "platform/win/adapt.h"
#include "platform/win/scheme.h"

#include <cmath>

namespace theme {
namespace {

constexpr int ThemeCheckSize = 13;

// Share 0 gives `from` and 1 gives `to`; halfway from 0 to 255 rounds to 128. The share is not
// clamped here: FillRoundRect keeps it in range by dividing a row inside the shape by the height.
COLORREF Mix(COLORREF from, COLORREF to, double share)
{
    auto part = [share](int a, int b) { return static_cast<int>(std::lround(a + (b - a) * share)); };
    return RGB(part(GetRValue(from), GetRValue(to)), part(GetGValue(from), GetGValue(to)),
        part(GetBValue(from), GetBValue(to)));
}

// Lays the colour over what the pixel holds. Callers pass a raw distance plus a half, which may be
// far below 0 or above 1, so the clamp here is what makes it a coverage. The top byte is mixed
// towards 255: painting can only make a pixel more opaque.
void Blend(std::uint32_t& pixel, COLORREF color, double coverage)
{
    auto alpha = static_cast<std::uint32_t>(std::lround(std::clamp(coverage, 0.0, 1.0) * 255));
    if (alpha == 0)
        return;
    auto mix = [alpha](std::uint32_t under, std::uint32_t over) {
        // The two weights add up to 255, so the result stays within a byte. The 127 rounds to the
        // nearest: alpha 128 with 255 over 0 gives 32767 / 255 = 128.
        return (over * alpha + under * (255 - alpha) + 127) / 255;
    };
    auto above = ToPixel(color);
    pixel = (mix(pixel >> 24, 255) << 24) | (mix((pixel >> 16) & 255, (above >> 16) & 255) << 16)
        | (mix((pixel >> 8) & 255, (above >> 8) & 255) << 8) | mix(pixel & 255, above & 255);
}

// Calls `shade(x, y, pixel)` for every visible pixel of the rectangle; x and y are logical, from its corner, at the
// pixel's centre. `unit` pixels make one logical point.
template <class Shade> void ForEachPixel(CDC& dc, const CRect& rect, Shade shade)
{
    auto* context = dc.GetSafeHdc();
    if (!context || rect.IsRectEmpty())
        return;
    // From here on everything is in device pixels; the shapes get logical points back by the
    // division by `unit`.
    CRect pixels = context->ToPixels(rect);
    if (!context->Touch(pixels))
        return;
    double unit = context->Unit();
    for (auto& clip : context->Clip()) {
        // Where the clip and the shape don't meet, the part is empty and neither loop runs.
        CRect part = clip & pixels;
        for (int y = part.top; y < part.bottom; ++y) {
            auto* row = context->Pixels().Row(y);
            // Coordinates count from the whole rectangle, not from the clipped part, so a
            // half-hidden shape keeps its place. The added half is the pixel's centre: at 2 pixels
            // to the point the first two columns get x = 0.25 and 0.75.
            for (int x = part.left; x < part.right; ++x)
                shade((x - pixels.left + 0.5) / unit, (y - pixels.top + 0.5) / unit, unit, row[x]);
        }
    }
}

// Projects the point onto the line and clamps the place to the segment, so beyond an end the
// distance is that to the end point. This gives strokes their round ends. The two ends must
// differ, or the division is by zero.
double DistanceToSegment(double x, double y, double ax, double ay, double bx, double by)
{
    double dx = bx - ax, dy = by - ay;
    double along = std::clamp(((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy), 0.0, 1.0);
    return std::hypot(x - ax - along * dx, y - ay - along * dy);
}

struct ExactPoint {
    double x;
    double y;
};

// A line of that width through the points, in coordinates of the rectangle.
void StrokeLine(CDC& dc, const CRect& rect, std::initializer_list<ExactPoint> points, double width, COLORREF color)
{
    ForEachPixel(dc, rect, [&](double x, double y, double unit, std::uint32_t& pixel) {
        // The nearest segment decides, and the pixel is blended once for the whole line; stroking
        // each segment by itself would blend the joints twice. With a single point there is no
        // segment and nothing shows.
        double distance = 1e9;
        for (auto* from = points.begin(); from + 1 != points.end(); ++from)
            distance = std::min(distance, DistanceToSegment(x, y, from[0].x, from[0].y, from[1].x, from[1].y));
        // Half coverage lies exactly on the stroke's edge. For a width of 1.7 at one pixel to the
        // point, a centre 0.85 away gets 0.5, one 0.35 away gets 1 and one 1.35 away gets 0.
        Blend(pixel, color, (width / 2 - distance) * unit + 0.5);
    });
}

// A convex figure, corners clockwise.
void FillPolygon(CDC& dc, const CRect& rect, std::initializer_list<ExactPoint> corners, COLORREF color)
{
    ForEachPixel(dc, rect, [&](double x, double y, double unit, std::uint32_t& pixel) {
        // For each edge the cross product gives the signed distance to its line, negative on the
        // inner side when corners run clockwise with y pointing down. The largest one tells how
        // far outside the point is. The other direction would turn the signs round.
        double outside = -1e9;
        auto* last = corners.end() - 1;
        // Starts with the edge from the last corner to the first, which closes the figure.
        // Neighbouring corners must differ, as their distance is the divisor.
        for (auto* corner = corners.begin(); corner != corners.end(); last = corner++) {
            double dx = corner->x - last->x, dy = corner->y - last->y;
            outside = std::max(outside, ((x - last->x) * dy - (y - last->y) * dx) / std::hypot(dx, dy));
        }
        Blend(pixel, color, 0.5 - outside * unit);
    });
}

// The circle sits in the middle of the box and is cut off at its sides, so the radius should not
// exceed half the box.
void FillCircle(CDC& dc, const CRect& box, double radius, COLORREF color)
{
    double cx = box.Width() / 2.0, cy = box.Height() / 2.0;
    ForEachPixel(dc, box, [&](double x, double y, double unit, std::uint32_t& pixel) {
        Blend(pixel, color, (radius - std::hypot(x - cx, y - cy)) * unit + 0.5);
    });
}

struct ThemeFill {
    COLORREF face;
    COLORREF border;
};

// The order is the precedence: disabled hides everything else, and pressed wins over hot. A
// default button rests in the face that others have only when hot, so its own hot face is one step
// stronger.
ThemeFill ButtonFill(const State& state)
{
    if (state.isDisabled)
        return { DisabledField, LightBorder };
    if (state.isPressed)
        return { HotFill, Accent };
    if (state.isDefault)
        return { state.isHot ? HotFill : HotRow, Accent };
    return state.isHot ? ThemeFill { HotRow, Accent } : ThemeFill { Field, Border };
}

void FillShape(CDC& dc, const CRect& rect, int radius, ThemeFill fill)
{
    auto face = Adapt(fill.face);
    FillRoundRect(dc, rect, radius, face, face, Adapt(fill.border));
}

// Scroll bars also stand in the lists and grids of dark frames.
COLORREF GetScrollColor(XTPColor role)
{
    return CXTPColorTable().Get(role);
}

// An odd remainder goes to the right and the bottom: 13 in a width of 20 leaves 3 on the left and
// 4 on the right. A figure larger than the rectangle sticks out on both sides or, by a single
// point, on one.
CRect Centred(const CRect& rect, int width, int height)
{
    return { CPoint(rect.left + (rect.Width() - width) / 2, rect.top + (rect.Height() - height) / 2),
        CSize(width, height) };
}

void FrameRect(CDC& dc, const CRect& rect, COLORREF color)
{
    dc.Draw3dRect(rect, Adapt(color), Adapt(color));
}

}

// Fills the body and the straight borders with rectangles and leaves the corner squares to the
// end, where they are blended over the background. What lies outside the arcs therefore stays
// visible.
void FillRoundRect(CDC& dc, const CRect& rect, int radius, COLORREF top, COLORREF bottom, COLORREF border)
{
    int width = rect.Width(), height = rect.Height();
    if (width <= 0 || height <= 0)
        return;
    // Keeps opposite corners from overlapping: a 10 x 4 shape with radius 3 gets min(3, 5, 2) = 2.
    radius = std::min({ radius, width / 2, height / 2 });
    auto fillAt = [&](double y) { return top == bottom ? top : Mix(top, bottom, y / height); };

    // With one colour the rows between the corners are a single rectangle; the loop below then
    // skips them. A gradient needs each row by itself.
    if (top == bottom)
        dc.FillSolidRect(rect.left + 1, rect.top + radius, width - 2, height - 2 * radius, top);
    for (int y = 0; y < height; ++y) {
        bool isCornerRow = y < radius || y >= height - radius;
        if (!isCornerRow && top == bottom)
            continue;
        // Corner rows leave out the whole corner squares, the others only the border column at
        // each side.
        int inset = isCornerRow ? radius : 1;
        dc.FillSolidRect(rect.left + inset, rect.top + y, width - 2 * inset, 1, fillAt(y + 0.5));
    }
    dc.FillSolidRect(rect.left + radius, rect.top, width - 2 * radius, 1, border);
    dc.FillSolidRect(rect.left + radius, rect.bottom - 1, width - 2 * radius, 1, border);
    dc.FillSolidRect(rect.left, rect.top + radius, 1, height - 2 * radius, border);
    dc.FillSolidRect(rect.right - 1, rect.top + radius, 1, height - 2 * radius, border);

    for (int corner = 0; corner < 4 && radius > 0; ++corner) {
        // Bit 0 means right and bit 1 low, so 0 to 3 are top left, top right, bottom left and
        // bottom right.
        bool isRight = corner & 1, isLow = corner & 2;
        CRect box { CPoint(isRight ? rect.right - radius : rect.left, isLow ? rect.bottom - radius : rect.top),
            CSize(radius, radius) };
        ForEachPixel(dc, box, [&](double x, double y, double unit, std::uint32_t& pixel) {
            // The arc's centre is the corner of the square that points into the shape: x = radius
            // in a left square, x = 0 in a right one.
            double distance = std::hypot(x - (isRight ? 0 : radius), y - (isLow ? 0 : radius));
            // A disc in the border colour, then one smaller by 1 in the fill, leaves an arc one
            // point wide that meets the straight borders. In the low squares y is moved on by
            // height - radius, so that a gradient goes on without a step.
            Blend(pixel, border, (radius - distance) * unit + 0.5);
            Blend(pixel, fillAt(isLow ? height - radius + y : y), (radius - 1 - distance) * unit + 0.5);
        });
    }
}

void DrawPushButton(CDC& dc, const CRect& rect, const State& state)
{
    FillShape(dc, rect, 3, ButtonFill(state));
    if (!state.isFocused)
        return;
    CRect ring = rect;
    ring.DeflateRect(3, 3);
    DrawFocusRing(dc, ring);
}

void DrawCheckMark(CDC& dc, const CRect& rect, const State& state)
{
    CRect box = Centred(rect, ThemeCheckSize, ThemeCheckSize);
    // Only a checked, enabled box is filled with the accent; its mark then takes the field's
    // colour to stand out. The indeterminate state keeps the plain field with an accent square.
    bool isFilled = state.check == BST_CHECKED && !state.isDisabled;
    COLORREF border = state.isDisabled ? LightBorder : state.isHot || isFilled ? Accent : StrongBorder;
    FillShape(dc, box, 2,
        { isFilled                 ? Accent
                : state.isDisabled ? DisabledField
                : state.isPressed  ? HotFill
                                   : Field,
            border });
    COLORREF mark = state.isDisabled ? DisabledText : isFilled ? Field : Accent;
    if (state.check == BST_CHECKED)
        StrokeLine(dc, box, { { 3.2, 6.6 }, { 5.6, 9.2 }, { 9.9, 3.8 } }, 1.7, Adapt(mark));
    else if (state.check == BST_INDETERMINATE) {
        // Leaves 13 - 2 * 3 = 7 points for the square.
        box.DeflateRect(3, 3);
        dc.FillSolidRect(box, Adapt(mark));
    }
}

void DrawRadioMark(CDC& dc, const CRect& rect, const State& state)
{
    CRect box = Centred(rect, ThemeCheckSize, ThemeCheckSize);
    // The second disc covers all but the rim of the first: 6.5 - 5.5 leaves a border one point
    // wide.
    FillCircle(dc, box, 6.5, Adapt(state.isDisabled ? LightBorder : state.isHot ? HotBorder : StrongBorder));
    FillCircle(dc, box, 5.5, Adapt(state.isDisabled ? DisabledField : state.isPressed ? HotFill : Field));
    if (state.check)
        FillCircle(dc, box, 3, Adapt(state.isDisabled ? DisabledText : Accent));
}

void DrawGroupFrame(CDC& dc, const CRect& rect, const CRect& gap)
{
    constexpr int Radius = 4;
    int width = rect.Width(), height = rect.Height();
    // Anything smaller would make the lines between the corners negative in length.
    if (width < 2 * Radius || height < 2 * Radius)
        return;
    auto border = Adapt(Border);
    auto horizontal = [&](int y, int from, int to) { dc.FillSolidRect(from, y, to - from, 1, border); };
    if (gap.IsRectEmpty())
        horizontal(rect.top, rect.left + Radius, rect.right - Radius);
    else {
        // Clamped to the straight part of the top: a title starting 2 points from the left gives
        // max(2, 4) = 4, hence a line of no length instead of one running backwards.
        horizontal(rect.top, rect.left + Radius, std::max<int>(gap.left, rect.left + Radius));
        horizontal(rect.top, std::min<int>(gap.right, rect.right - Radius), rect.right - Radius);
    }
    horizontal(rect.bottom - 1, rect.left + Radius, rect.right - Radius);
    dc.FillSolidRect(rect.left, rect.top + Radius, 1, height - 2 * Radius, border);
    dc.FillSolidRect(rect.right - 1, rect.top + Radius, 1, height - 2 * Radius, border);
    for (int corner = 0; corner < 4; ++corner) {
        bool isRight = corner & 1, isLow = corner & 2;
        CRect box { CPoint(isRight ? rect.right - Radius : rect.left, isLow ? rect.bottom - Radius : rect.top),
            CSize(Radius, Radius) };
        ForEachPixel(dc, box, [&](double x, double y, double unit, std::uint32_t& pixel) {
            double distance = std::hypot(x - (isRight ? 0 : Radius), y - (isLow ? 0 : Radius));
            // Draws only the rim, as the inside belongs to whatever is behind the group. The line
            // runs at 3.5 from the centre and covers 3 to 4, in step with the straight borders.
            Blend(pixel, border, (0.5 - std::abs(distance - (Radius - 0.5))) * unit + 0.5);
        });
    }
}

void DrawFieldFrame(CDC& dc, const CRect& rect, const State& state)
{
    FrameRect(dc, rect,
        state.isDisabled      ? LightBorder
            : state.isFocused ? Accent
            : state.isHot     ? StrongBorder
                              : Border);
}

void DrawComboBox(CDC& dc, const CRect& rect, const CRect& button, const State& state)
{
    dc.FillSolidRect(rect, Adapt(state.isDisabled ? DisabledField : Field));
    DrawFieldFrame(dc, rect, state);
    CRect face = button;
    // Spares the field's frame, drawn just before, at the top, right and bottom.
    face.DeflateRect(0, 1, 1, 1);
    if (!state.isDisabled && (state.isHot || state.isPressed))
        dc.FillSolidRect(face, Adapt(ButtonFill(state).face));
    DrawArrow(dc, face, Arrow::Down, Adapt(state.isDisabled ? DisabledText : Text));
}

void DrawSpinButton(CDC& dc, const CRect& rect, Arrow arrow, const State& state)
{
    FillShape(dc, rect, 1, ButtonFill(state));
    DrawArrow(dc, rect, arrow, Adapt(state.isDisabled ? DisabledText : Text));
}

void DrawHeaderItem(CDC& dc, const CRect& rect, const State& state)
{
    dc.FillSolidRect(rect, Adapt(state.isPressed ? HotFill : state.isHot ? HotRow : Face));
    dc.FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, Adapt(LightBorder));
    // The separator stops 3 points short of the top and of the bottom line: at a height of 20 it
    // covers rows 3 to 15, and the line is row 19.
    dc.FillSolidRect(rect.right - 1, rect.top + 3, 1, rect.Height() - 7, Adapt(LightBorder));
}

void DrawTab(CDC& dc, const CRect& rect, bool isSelected, bool isBelow, const State& state)
{
    constexpr int Mark = 2;
    CRect face = rect;
    // An unselected tab gives up one point at the edge where the selected one carries its accent
    // bar: the top with `isBelow`, else the bottom. The bools count as 0 or 1.
    if (!isSelected)
        face.DeflateRect(0, isBelow, 0, !isBelow);
    dc.FillSolidRect(face, Adapt(isSelected ? Field : state.isHot ? HotRow : Face));
    if (isSelected)
        dc.FillSolidRect(rect.left, isBelow ? rect.top : rect.bottom - Mark, rect.Width(), Mark, Adapt(Accent));
}

void DrawTabPane(CDC& dc, const CRect& rect)
{
    dc.FillSolidRect(rect, Adapt(Face));
    FrameRect(dc, rect, LightBorder);
}

void DrawProgress(CDC& dc, const CRect& rect, const CRect& filled, COLORREF color)
{
    FillShape(dc, rect, 2, { Field, Border });
    // Cut to the inside, so a full bar can't cover the border or the round corners.
    dc.FillSolidRect(filled & CRect(rect.left + 2, rect.top + 2, rect.right - 2, rect.bottom - 2), color);
}

void DrawSlider(CDC& dc, const CRect& channel, const CRect& thumb, const State& state)
{
    FillShape(dc, channel, 2, { LightBorder, Border });
    DrawPushButton(dc, thumb, state);
}

void DrawScrollTrack(CDC& dc, const CRect& rect)
{
    dc.FillSolidRect(rect, GetScrollColor(xtpColorSite));
}

void DrawScrollThumb(CDC& dc, const CRect& rect, bool isVertical, const State& state)
{
    CRect box = rect;
    // A quarter goes off each long side: a bar 16 wide gets a thumb 8 wide, whose ends the radius
    // of 4 makes half circles.
    int margin = (isVertical ? rect.Width() : rect.Height()) / 4;
    box.DeflateRect(isVertical ? margin : 0, isVertical ? 0 : margin);
    auto face = GetScrollColor(state.isPressed ? xtpColorDimText : state.isHot ? xtpColorDisabledText : xtpColorShadow);
    FillShape(dc, box, 4, { face, face });
}

void DrawScrollArrow(CDC& dc, const CRect& rect, Arrow arrow, const State& state)
{
    DrawScrollTrack(dc, rect);
    if (!state.isDisabled && (state.isHot || state.isPressed))
        dc.FillSolidRect(rect, GetScrollColor(state.isPressed ? xtpColorPressed : xtpColorHot));
    DrawArrow(dc, rect, arrow, GetScrollColor(state.isDisabled ? xtpColorShadow : xtpColorDimText));
}

void DrawExpandBox(CDC& dc, const CRect& rect, bool isExpanded)
{
    CRect box = Centred(rect, 9, 9);
    FillShape(dc, box, 1, { Field, StrongBorder });
    // The minus is 5 wide in the middle row of the 9; a collapsed box adds the upright stroke
    // through the same centre.
    dc.FillSolidRect(box.left + 2, box.top + 4, 5, 1, Adapt(Accent));
    if (!isExpanded)
        dc.FillSolidRect(box.left + 4, box.top + 2, 1, 5, Adapt(Accent));
}

void DrawFocusRing(CDC& dc, const CRect& rect)
{
    constexpr COLORREF Ring = RGB(120, 160, 214);
    for (int x = rect.left; x < rect.right; x += 2) {
        dc.SetPixel(x, rect.top, Ring);
        dc.SetPixel(x, rect.bottom - 1, Ring);
    }
    // Every second pixel is set. Starting two below the top goes on with the pattern from the top
    // left corner, and the bottom row is left to the loop above.
    for (int y = rect.top + 2; y < rect.bottom - 1; y += 2) {
        dc.SetPixel(rect.left, y, Ring);
        dc.SetPixel(rect.right - 1, y, Ring);
    }
}

void DrawArrow(CDC& dc, const CRect& rect, Arrow arrow, COLORREF color)
{
    // Arrows that point up or down are wider than high, the others are turned. Below 12 points in
    // either direction the small size is used: in 16 x 10 a down arrow is 5 x 3, in 16 x 16 it is
    // 7 x 4.
    bool isFlat = arrow == Arrow::Up || arrow == Arrow::Down;
    bool isSmall = std::min(rect.Width(), rect.Height()) < 12;
    int length = isSmall ? 5 : 7, depth = isSmall ? 3 : 4;
    CRect box = Centred(rect, isFlat ? length : depth, isFlat ? depth : length);
    double l = length, d = depth;
    switch (arrow) {
    case Arrow::Up:
        return FillPolygon(dc, box, { { l / 2, 0 }, { l, d }, { 0, d } }, color);
    case Arrow::Down:
        return FillPolygon(dc, box, { { 0, 0 }, { l, 0 }, { l / 2, d } }, color);
    case Arrow::Left:
        return FillPolygon(dc, box, { { 0, l / 2 }, { d, 0 }, { d, l } }, color);
    case Arrow::Right:
        return FillPolygon(dc, box, { { 0, 0 }, { d, l / 2 }, { 0, l } }, color);
    }
}

void DrawSortMark(CDC& dc, CPoint centre, bool isAscending)
{
    // The 10 x 8 box is below DrawArrow's limit of 12, so the mark is the small arrow.
    DrawArrow(dc, CRect(centre.x - 5, centre.y - 4, centre.x + 5, centre.y + 4), isAscending ? Arrow::Up : Arrow::Down,
        Accent);
}

// An icon value not listed here draws nothing.
void DrawMessageIcon(CDC& dc, CPoint at, UINT icon)
{
    CRect box { at, CSize(32, 32) };
    constexpr COLORREF White = RGB(255, 255, 255);
    switch (icon) {
    case MB_ICONERROR:
        FillCircle(dc, box, 16, RGB(172, 32, 32));
        FillCircle(dc, box, 15, RGB(218, 58, 54));
        StrokeLine(dc, box, { { 10.5, 10.5 }, { 21.5, 21.5 } }, 3.6, White);
        StrokeLine(dc, box, { { 21.5, 10.5 }, { 10.5, 21.5 } }, 3.6, White);
        break;
    case MB_ICONWARNING:
        ForEachPixel(dc, box, [](double x, double y, double unit, std::uint32_t& pixel) {
            // A triangle with round corners: the distance to its inner one.
            constexpr ExactPoint corners[] = { { 16, 5 }, { 28, 27 }, { 4, 27 } };
            double inside = -1e9, edge = 1e9;
            auto* last = &corners[2];
            for (auto& corner : corners) {
                double dx = corner.x - last->x, dy = corner.y - last->y;
                inside = std::max(inside, ((x - last->x) * dy - (y - last->y) * dx) / std::hypot(dx, dy));
                edge = std::min(edge, DistanceToSegment(x, y, last->x, last->y, corner.x, corner.y));
                last = &corner;
            }
            // The sign comes from the edge lines and the size from the nearest side. Outside a
            // corner that is the distance to the corner point, so the outlines at 4 and 3 are
            // round there. The outer one reaches from 0 to 32 across and from 1 to 31 down, which
            // just fits the box.
            double distance = inside < 0 ? -edge : edge;
            Blend(pixel, RGB(196, 132, 16), (4 - distance) * unit + 0.5);
            Blend(pixel, RGB(255, 205, 66), (3 - distance) * unit + 0.5);
        });
        StrokeLine(dc, box, { { 16, 11 }, { 16, 19.5 } }, 3.2, RGB(70, 48, 8));
        // The dot is a stroke 0.1 long: the round ends make it a disc, and a length of zero would
        // divide by zero in DistanceToSegment.
        StrokeLine(dc, box, { { 16, 24 }, { 16, 24.1 } }, 3.6, RGB(70, 48, 8));
        break;
    case MB_ICONQUESTION:
        FillCircle(dc, box, 16, RGB(30, 84, 160));
        FillCircle(dc, box, 15, RGB(62, 124, 206));
        StrokeLine(dc, box,
            { { 11.6, 12 }, { 12.4, 9.7 }, { 14.2, 8.5 }, { 16.4, 8.2 }, { 18.8, 8.9 }, { 20.3, 10.8 }, { 20.3, 13 },
                { 19.2, 14.9 }, { 17.2, 16.4 }, { 16.2, 17.8 }, { 16, 19.6 } },
            3, White);
        StrokeLine(dc, box, { { 16, 24 }, { 16, 24.1 } }, 3.6, White);
        break;
    case MB_ICONINFORMATION:
        FillCircle(dc, box, 16, RGB(30, 84, 160));
        FillCircle(dc, box, 15, RGB(62, 124, 206));
        StrokeLine(dc, box, { { 16, 15 }, { 16, 23.5 } }, 3.4, White);
        StrokeLine(dc, box, { { 16, 9.4 }, { 16, 9.5 } }, 3.8, White);
        break;
    }
}

CFont& GetDefaultFont()
{
    // Never destroyed: windows may ask for it at exit.
    static auto* font = [] {
        auto* made = new CFont;
        made->Attach(GetStockObject(DEFAULT_GUI_FONT));
        return made;
    }();
    return *font;
}

}
