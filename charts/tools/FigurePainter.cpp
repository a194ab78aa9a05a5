/*
 * Paints one chart figure from its record. DrawFigure asks the figure for its shape, skips what
 * lies outside the area to be painted, then draws the inside of the chart and the labels in two
 * separate steps. The inside is clipped to the shape's clip and goes from the filled body over the
 * strokes to the comment text; labels come after that clip is lifted, since those on an axis may
 * lie beyond it. Colors come from the record but are mapped to the present style. InvertShape
 * draws a shape by inverting pixels instead, and GetAxisLabelRect tells where an axis label lands.
 */
#include "charts/tools/FigurePainter.h"

#include "pages/pane/ToolPaneBase.h"
#include "platform/gdi/guards.h"
#include "platform/text/mbcs.h"
#include "util/ColorSet.h"
#include "util/FontSize.h"

namespace {

constexpr int WidestPen = 5, LastPenStyle = 4, LargestFont = 96, PointsPerInch = 72;
constexpr CSize LabelReach { 400, 100 }; // more than any label takes

// Restoring to the saved level, rather than by one step, also undoes saves left open in between.
class SavedState {
public:
    explicit SavedState(CDC& dc)
        : m_dc(dc)
        , m_level(dc.SaveDC())
    {
    }
    ~SavedState() { m_dc.RestoreDC(m_level); }

private:
    CDC& m_dc;
    int m_level;
};

// Most paintings lay bare a strip, such as the titles that follow the cross-hair. Few figures reach into it.
bool IsInReach(const std::vector<CPoint>& points, CRect seen)
{
    // The points run along the middle of a line, so one just outside may still color pixels inside
    // when its pen is wide.
    seen.InflateRect(WidestPen, WidestPen);
    auto isSeen = [&](CPoint from, CPoint to) { return ClipSegment({ from, to }, seen).has_value(); };
    return std::ranges::adjacent_find(points, isSeen) != points.end();
}

bool IsBodyInReach(const std::vector<CPoint>& body, const CRect& seen)
{
    if (body.empty())
        return false;
    auto [left, right] = std::ranges::minmax(body, {}, &CPoint::x);
    auto [top, bottom] = std::ranges::minmax(body, {}, &CPoint::y);
    // Compares bounding boxes only: a slanted body may be painted although just its box touches
    // the strip, but none that shows is missed.
    return left.x < seen.right && right.x >= seen.left && top.y < seen.bottom && bottom.y >= seen.top;
}

// A stroke that leads far out of the chart is cut first, or its dashes would be counted all the way.
void DrawStroke(CDC& dc, const std::vector<CPoint>& points, CRect clip)
{
    // Now three times as wide and as high as the chart, 0 to 800 becoming -800 to 1600, so the cut
    // ends stay out of sight behind the caller's clip region.
    clip.InflateRect(clip.Width(), clip.Height());
    if (std::ranges::all_of(points, [&](CPoint point) { return clip.PtInRect(point); })) {
        dc.Polyline(points.data(), static_cast<int>(points.size()));
        return;
    }
    for (size_t index = 1; index < points.size(); ++index) {
        if (auto line = ClipSegment({ points[index - 1], points[index] }, clip)) {
            dc.MoveTo(line->from);
            dc.LineTo(line->to);
        }
    }
}

void DrawStrokes(CDC& dc, const Shape& shape, const CRect& seen, Shape::Pen kind, int style, int width, COLORREF color)
{
    auto isSeen = [&](const Shape::Stroke& stroke) { return stroke.pen == kind && IsInReach(stroke.points, seen); };
    if (std::ranges::none_of(shape.strokes, isSeen))
        return;
    CPen pen(style, width, color);
    CContextObjHandler selected(&dc, &pen);
    for (auto& stroke : shape.strokes) {
        if (isSeen(stroke))
            DrawStroke(dc, stroke.points, shape.clip);
    }
}

void FillBody(CDC& dc, const std::vector<CPoint>& body, COLORREF color)
{
    CBrush brush(color);
    CContextObjHandler selected(&dc, &brush);
    // Polygon would outline the body with the current pen. The null pen stays selected until the
    // SavedState in DrawInside restores the context.
    dc.SelectStockObject(NULL_PEN);
    dc.Polygon(body.data(), static_cast<int>(body.size()));
}

bool IsOnAxis(const Shape::Label& label)
{
    return label.place == Shape::Place::OnValueAxis || label.place == Shape::Place::OnTimeAxis;
}

// Empty when there is no room for it.
CRect PlaceOnAxis(const Shape::Label& label, const CRect& area, CSize size)
{
    auto [x, y] = label.at;
    if (label.place == Shape::Place::OnTimeAxis)
        return { CPoint(x - size.cx / 2, y), size };
    // The label must lie wholly between top and bottom: with a height of 14 and a top of 0, y = 7
    // is refused and y = 8 is taken. Labels on the time axis are centred without such a test.
    bool fits = y - size.cy / 2 > area.top && y + size.cy / 2 < area.bottom;
    return fits ? CRect(CPoint(x, y - size.cy / 2), size) : CRect();
}

void DrawLabel(CDC& dc, const Shape::Label& label, const CRect& area, int height)
{
    auto [x, y] = label.at;
    dc.SetBkMode(IsOnAxis(label) ? OPAQUE : TRANSPARENT); // over the axis' own line and labels
    if (IsOnAxis(label)) {
        auto place = PlaceOnAxis(label, area, { dc.GetTextExtent(label.text).cx, height });
        if (!place.IsRectEmpty())
            dc.TextOut(place.left, place.top, label.text);
    } else if (label.place == Shape::Place::AboveLine) {
        if (y - height > label.ceiling)
            dc.TextOut(x, y - height, label.text);
    } else {
        dc.TextOut(x - dc.GetTextExtent(label.text).cx / 2, y, label.text);
    }
}

// A figure keeps the colors that it was made in. One that a style gave it becomes that of the present style, or it
// could hardly be seen on another background and on paper.
COLORREF FollowStyle(const CColorSet& colors, int id, COLORREF stored)
{
    // The stored color is looked up among those that this id has in each style. A match in one of
    // them yields the present one, while a color that matches none is kept.
    for (int style = 0; style < ColorStyleCount; ++style) {
        if (stored == colors.GetStyleColor(id, style))
            return colors.GetColor(id);
    }
    return stored;
}

void DrawComment(CDC& dc, const CRect& box, const ToolData& comment, COLORREF color)
{
    CFont font;
    font.CreateFontIndirect(GetCommentFont(dc, comment));
    CContextObjHandler selected(&dc, &font);
    dc.SetTextColor(color);
    // At least 1, since the height divides the box below.
    int height = std::max<int>(dc.GetTextExtent("0").cy, 1), y = box.top;
    auto getRoom = [&](const CString& line) { return box.Width() - dc.GetTextExtent(line).cx; };
    auto fits = [&](const CString& line) { return getRoom(line) >= 0; };
    for (auto& line : BreakIntoLines(comment.Text, box.Height() / height, fits)) {
        // The room left over is shifted by halves: with 30 pixels to spare a line starts 0, 15 or
        // 30 pixels in when aligned left, centred or right.
        int halves = comment.TextAlign == TextRight ? 2 : comment.TextAlign == TextCentred ? 1 : 0;
        dc.TextOut(box.left + getRoom(line) * halves / 2, y, line);
        y += height;
    }
}

COLORREF GetLineColor(const FigureKind& kind, const ToolData& record, const CColorSet& colors)
{
    bool wouldVanish = kind.fillColorId && record.LineColor == colors.GetColor(ColorBackground);
    bool isDefault = kind.Has(FigureKind::HasFixedStyle) || record.LineColor == ToolData::NoColor || wouldVanish;
    return isDefault ? colors.GetColor(kind.lineColorId) : FollowStyle(colors, kind.lineColorId, record.LineColor);
}

void DrawInside(CDC& dc, const Shape& shape, const CRect& seen, const FigureKind& kind, const ToolData& record,
    const CColorSet& colors)
{
    SavedState state(dc);
    dc.IntersectClipRect(shape.clip);
    dc.SetBkMode(TRANSPARENT);
    auto color = GetLineColor(kind, record, colors);
    bool isFixed = kind.Has(FigureKind::HasFixedStyle);
    auto fill = record.FillColor == ToolData::NoColor ? colors.GetColor(ColorBackground)
                                                      : FollowStyle(colors, kind.fillColorId, record.FillColor);
    if (!shape.body.empty())
        FillBody(dc, shape.body, isFixed ? color : fill);
    // Style and width from the record are forced into the ranges that are drawn; a width of 0
    // becomes 1.
    int style = isFixed ? PS_SOLID : std::clamp<int>(record.PenStyle, PS_SOLID, LastPenStyle);
    int width = isFixed ? 1 : std::clamp(record.PenWidth, 1, WidestPen);
    DrawStrokes(dc, shape, seen, Shape::Pen::Dotted, PS_DOT, 1, color);
    DrawStrokes(dc, shape, seen, Shape::Pen::DottedInDefaultColor, PS_DOT, 1, colors.GetColor(kind.lineColorId));
    DrawStrokes(dc, shape, seen, Shape::Pen::Own, style, width, color);
    if (!shape.textBox.IsRectEmpty())
        DrawComment(dc, shape.textBox, record, FollowStyle(colors, kind.lineColorId, record.TextColor));
}

}

void DrawFigure(CDC& dc, const Figure& figure, const ToolData& record, const CColorSet& colors)
{
    auto shape = figure.GetShape();
    CRect seen;
    dc.GetClipBox(&seen);
    seen = seen & shape.clip;
    bool reachesInside = IsBodyInReach(shape.body, seen) || !(shape.textBox & seen).IsRectEmpty()
        || std::ranges::any_of(shape.strokes, [&](auto& stroke) { return IsInReach(stroke.points, seen); });
    // The empty test is needed by itself: IsInReach widens an empty rectangle at 0, 0 into one of
    // 10 by 10 pixels, which strokes near the origin would hit.
    if (!seen.IsRectEmpty() && reachesInside)
        DrawInside(dc, shape, seen, figure.kind, record, colors);
    auto isLabelSeen = [&](const Shape::Label& label) {
        return dc.RectVisible(CRect(label.at - LabelReach, label.at + LabelReach));
    };
    auto* font = std::ranges::any_of(shape.labels, isLabelSeen) ? figure.host.GetToolFontSize().GetFontRef(FontDigit)
                                                                : nullptr;
    if (!font)
        return;
    SavedState state(dc);
    dc.SelectObject(font->GetFont());
    dc.SetTextColor(GetLineColor(figure.kind, record, colors));
    dc.SetBkColor(colors.GetColor(ColorPaneBack));
    for (auto& label : shape.labels)
        DrawLabel(dc, label, shape.clip, font->GetHeight());
}

CRect GetAxisLabelRect(const Figure& figure)
{
    auto shape = figure.GetShape();
    auto label = std::ranges::find_if(shape.labels, IsOnAxis);
    auto* font = label == shape.labels.end() ? nullptr : figure.host.GetToolFontSize().GetFontRef(FontDigit);
    if (!font)
        return {};
    CClientDC dc(nullptr);
    return PlaceOnAxis(*label, shape.clip, { font->CalcValueSizeCached(&dc, label->text).cx, font->GetHeight() });
}

void InvertShape(CDC& dc, const Shape& shape)
{
    SavedState state(dc);
    dc.IntersectClipRect(shape.clip);
    dc.SelectStockObject(BLACK_PEN);
    // Inverting twice gives back the first color, so the same shape has to be passed again to
    // erase it.
    dc.SetROP2(R2_NOT);
    for (auto& stroke : shape.strokes)
        DrawStroke(dc, stroke.points, shape.clip);
    if (!shape.band.IsRectEmpty())
        dc.InvertRect(shape.band);
}

LOGFONT GetCommentFont(const CDC& dc, const ToolData& comment)
{
    // A negative value such as -1 has all bits set and would switch on every style; it counts as
    // no flags.
    int flags = std::max(comment.TextFlags, 0);
    // A printed chart is scaled as a whole, so its texts keep the sizes of the screen.
    int dotsPerInch = dc.IsPrinting() ? CClientDC(nullptr).GetDeviceCaps(LOGPIXELSY) : dc.GetDeviceCaps(LOGPIXELSY);
    LOGFONT font {};
    // Negative, so that it measures the characters without internal leading: 12 points at 96 dots
    // per inch give -16.
    font.lfHeight = -MulDiv(std::clamp(comment.FontSize, 1, LargestFont), dotsPerInch, PointsPerInch);
    font.lfWeight = flags & TextBold ? FW_BOLD : FW_NORMAL;
    font.lfItalic = (flags & TextItalic) != 0;
    font.lfUnderline = (flags & TextUnderlined) != 0;
    return font;
}

std::vector<CString> BreakIntoLines(const CString& text, int mostLines, const std::function<bool(const CString&)>& fits)
{
    std::vector<CString> lines;
    // Each round adds one line, so mostLines ends the loop even when not a single character fits
    // and start stays where it is.
    for (int start = 0; start < text.GetLength() && std::ssize(lines) < mostLines;) {
        int feed = text.Find('\n', start), end = feed < 0 ? text.GetLength() : feed;
        auto line = text.Mid(start, end - start);
        line.TrimRight("\r");
        if (fits(line)) {
            lines.push_back(line);
            start = end + 1;
            continue;
        }
        // Offsets at which the line may be cut, each after a whole character, so one of several
        // bytes is not torn apart.
        std::vector<int> ends; // of its characters
        for (std::size_t end = 0; end < line.Std().size(); ends.push_back(static_cast<int>(end)))
            NextCharacter(line, end);
        // A binary search, which holds as long as a longer piece never fits when a shorter one
        // does not. The last end that fits stands just before the first that does not.
        auto tooLong = std::ranges::partition_point(ends, [&](int end) { return fits(line.Left(end)); });
        int length = tooLong == ends.begin() ? 0 : tooLong[-1];
        lines.push_back(line.Left(length));
        start += length;
    }
    return lines;
}
