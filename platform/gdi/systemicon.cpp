/*
 * Paints the message and application icons from simple figures. The drawing functions give
 * positions on a grid, and IconPainter turns them into points of the wanted size and passes them
 * to the painter backend. Later figures cover earlier ones, so each icon starts with its
 * background. DrawSystemIcon runs the chosen function twice, on surfaces of scale 1 and 2.
 */
#include "platform/gdi/icon.h"
#include "platform/gdi/outline.h"

namespace {

// Draws on a grid of 32 by 32 points.
class IconPainter {
public:
    // The factor leads from the grid to points, 1.5 at size 48; the scale goes to the surface
    // alone, and the coordinates do not contain it.
    IconPainter(int size, int scale)
        : m_surface(std::make_shared<Surface>(size, size, scale, false))
        , m_factor(size / 32.0)
        , m_all(0, 0, size, size)
    {
    }

    // Takes the path by value, since it scales the points in place; the path must still be in grid
    // units.
    void Fill(Path path, COLORREF color)
    {
        for (auto& element : path) {
            for (auto& coordinate : element.points)
                coordinate *= m_factor;
        }
        GetPainterBackend().FillPath(*m_surface, { &m_all, 1 }, path, color, true);
    }
    void Polygon(std::initializer_list<std::pair<double, double>> corners, COLORREF color)
    {
        Path path;
        for (auto [x, y] : corners)
            path.push_back({ path.empty() ? PathElement::Move : PathElement::Line, { x, y } });
        path.push_back({ PathElement::Close, {} });
        Fill(path, color);
    }
    void Disc(double x, double y, double radius, COLORREF color)
    {
        Fill(EllipsePath({ x - radius, y - radius, x + radius, y + radius }), color);
    }
    void Line(std::initializer_list<std::pair<double, double>> corners, double width, COLORREF color)
    {
        Path path;
        for (auto [x, y] : corners)
            path.push_back({ path.empty() ? PathElement::Move : PathElement::Line, { x * m_factor, y * m_factor } });
        Stroke(path, width, color);
    }
    // Scales the width but not the path, unlike Fill: Line and Arc scale their points before they
    // call it, and doing it again here would move the figure.
    void Stroke(const Path& path, double width, COLORREF color)
    {
        GetPainterBackend().StrokePath(
            *m_surface, { &m_all, 1 }, path, { .width = width * m_factor, .color = color }, true);
    }
    void Arc(const Frame& frame, double from, double to, double width, COLORREF color)
    {
        Frame scaled { frame.left * m_factor, frame.top * m_factor, frame.right * m_factor, frame.bottom * m_factor };
        Stroke(ArcPath(scaled, from, to), width, color);
    }

    // Gives the surface away, so this must be the last call on the painter.
    std::shared_ptr<Surface> Take() { return std::move(m_surface); }

private:
    std::shared_ptr<Surface> m_surface;
    double m_factor;
    CRect m_all;
};

constexpr COLORREF White = RGB(255, 255, 255);
constexpr COLORREF Blue = RGB(45, 108, 192);
constexpr COLORREF Red = RGB(204, 51, 51);
constexpr COLORREF Yellow = RGB(255, 196, 37);
constexpr COLORREF Brown = RGB(96, 64, 0);

void DrawInformation(IconPainter& icon)
{
    icon.Disc(16, 16, 14, Blue);
    icon.Disc(16, 9.5, 2, White);
    icon.Line({ { 16, 15 }, { 16, 23 } }, 3.2, White);
}

void DrawQuestion(IconPainter& icon)
{
    icon.Disc(16, 16, 14, Blue);
    icon.Arc({ 11.5, 7.5, 20.5, 16.5 }, -1.1, 3.0, 3, White);
    icon.Line({ { 18.0, 16.0 }, { 16, 18.0 }, { 16, 19.2 } }, 3, White);
    icon.Disc(16, 24, 1.9, White);
}

void DrawError(IconPainter& icon)
{
    icon.Disc(16, 16, 14, Red);
    icon.Line({ { 11, 11 }, { 21, 21 } }, 3.4, White);
    icon.Line({ { 21, 11 }, { 11, 21 } }, 3.4, White);
}

void DrawWarning(IconPainter& icon)
{
    icon.Polygon({ { 16, 4 }, { 29, 27 }, { 3, 27 } }, Yellow);
    // Strokes the edge in the same color, which widens the triangle by half of 2.5 on each side.
    // The first corner is repeated because Line does not close its path.
    icon.Line({ { 16, 4 }, { 29, 27 }, { 3, 27 }, { 16, 4 } }, 2.5, Yellow);
    icon.Line({ { 16, 12 }, { 16, 19 } }, 3, Brown);
    icon.Disc(16, 24, 1.8, Brown);
}

void DrawApplication(IconPainter& icon)
{
    icon.Fill(RoundRectPath({ 3, 5, 29, 27 }, { 4, 4 }), Blue);
    // Leaves 2 units of the blue shape as a frame and 6 at the top as a title bar.
    icon.Polygon({ { 5, 11 }, { 27, 11 }, { 27, 25 }, { 5, 25 } }, White);
    icon.Line({ { 8, 21 }, { 13, 17 }, { 17, 19.5 }, { 24, 14 } }, 2, Blue);
}

}

Picture DrawSystemIcon(UINT id, int size)
{
    auto draw = [&](int scale) {
        IconPainter icon(size, scale);
        switch (id) {
        case IDI_ERROR:
            DrawError(icon);
            break;
        case IDI_QUESTION:
            DrawQuestion(icon);
            break;
        case IDI_WARNING:
            DrawWarning(icon);
            break;
        case IDI_INFORMATION:
            DrawInformation(icon);
            break;
        // Other ids, unknown ones included, get the application icon.
        default:
            DrawApplication(icon);
        }
        return icon.Take();
    };
    // The plain surface comes first, then the sharp one, which is drawn anew and not enlarged.
    return { draw(1), draw(2) };
}
