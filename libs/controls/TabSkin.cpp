/*
 * Draws the strip picture with the tabs of one color style, chosen and other, as slices at fixed
 * places. DrawSkin fills the strip with the back color and gives each slice a SliceBrush, which
 * paints tab shapes clipped to that slice. Where two tabs meet, both are drawn into the same
 * slice, and the later one lies in front.
 */
#include "libs/controls/TabSkin.h"

#include "platform/backend/painter.h"

#include <array>
#include <vector>

namespace {

constexpr int Height = 18;
constexpr int Slant = 10;
// The widest slice is 56 and a slant adds 10, so an edge at 80 or -80 is always clipped away.
constexpr int Far = 80; // beyond every slice

struct Look {
    COLORREF fill;
    COLORREF border;
    COLORREF mark; // along the lower edge
};

struct Point {
    double x;
    double y;
};

// Draws into the part of the strip that belongs to one slice.
class SliceBrush {
public:
    SliceBrush(Surface& surface, int left, int width)
        : m_surface(surface)
        , m_left(left)
        , m_clip(left, 0, left + width, Height)
    {
    }

    // A tab whose edges cross the slice: it hangs from the top and narrows downwards.
    void EndTab(const Look& look) { DrawTab(look, -Far, 0); }
    void StartTab(const Look& look) { DrawTab(look, 0, Far); }
    void Body(const Look& look) { DrawTab(look, -Far, Far); }
    // The first tab has a straight edge.
    void FirstEdge(const Look& look)
    {
        Body(look);
        Fill({ { { 0, 0 }, { 1, 0 }, { 1, Height }, { 0, Height } } }, look.border);
    }

private:
    // A negative start or a positive end stands for a straight edge out of sight; 0 puts a slanted
    // edge into the slice. With end 0 the right edge runs from x = 10 at the top to x = 0 at the
    // bottom.
    void DrawTab(const Look& look, double start, double end)
    {
        constexpr double Edge = 1.15; // across, for one pixel along a slanted border
        auto shape = [&](double inset, double top, double bottom) {
            auto left = [&](double y) { return start < 0 ? start : start + Slant * y / Height + inset; };
            auto right = [&](double y) { return end > 0 ? end : end + Slant * (Height - y) / Height - inset; };
            return std::array<Point, 4> { { { left(top), top }, { right(top), top }, { right(bottom), bottom },
                { left(bottom), bottom } } };
        };
        // The whole shape is painted in the border color first. The fill is inset at the slanted
        // edges and ends one unit higher, so what remains of the first is the outline.
        Fill(shape(0, 0, Height), look.border);
        Fill(shape(Edge, 0, Height - 1), look.fill);
        if (look.mark != look.fill)
            Fill(shape(Edge, Height - 3, Height - 1), look.mark);
    }

    void Fill(const std::array<Point, 4>& corners, COLORREF color)
    {
        std::vector<PathElement> path;
        // Corners count from the left edge of the slice and are moved to its place in the strip
        // here.
        for (auto& corner : corners)
            path.push_back({ path.empty() ? PathElement::Move : PathElement::Line, { m_left + corner.x, corner.y } });
        path.push_back({ PathElement::Close, {} });
        GetPainterBackend().FillPath(m_surface, { &m_clip, 1 }, path, color, true);
    }

    Surface& m_surface;
    int m_left;
    CRect m_clip;
};

std::shared_ptr<Surface> DrawSkin(int colorStyle, int scale)
{
    auto& colors = GetControlColors(colorStyle);
    // Border and face are the same color, so the chosen tab shows no outline, only its mark.
    Look selected { colors.face, colors.face, colors.accent };
    Look other { colors.track, colors.border, colors.track };

    auto surface = std::make_shared<Surface>(450, Height, scale);
    // Places that no slice covers, such as 62 to 72, keep this color.
    for (int y = 0; y < surface->DeviceHeight(); ++y)
        std::fill_n(surface->Row(y), surface->DeviceWidth(), ToPixel(colors.back));
    auto slice = [&](int left, int width) { return SliceBrush(*surface, left, width); };

    slice(0, 10).FirstEdge(selected);
    slice(10, 42).Body(selected);
    slice(52, 10).EndTab(selected);
    slice(72, 10).FirstEdge(other);
    slice(82, 56).Body(other);
    auto between = slice(138, 10);
    // The edges cross in this slice, so the order matters: here the left tab lies in front. In the
    // next two slices the chosen tab is drawn last, on the right at 256 and on the left at 308.
    between.StartTab(other), between.EndTab(other);
    auto before = slice(256, 10);
    before.EndTab(other), before.StartTab(selected);
    auto after = slice(308, 10);
    after.StartTab(other), after.EndTab(selected);
    slice(440, 10).EndTab(other);
    return surface;
}

}

Picture DrawTabSkin(int colorStyle)
{
    // The strip is drawn afresh at double scale, not enlarged, so the slanted edges stay smooth.
    return { DrawSkin(colorStyle, 1), DrawSkin(colorStyle, 2) };
}
