/*
 * Shrinks an opaque image straight into the 32-bit image that a painter draws on. DrawReduced
 * checks that the case fits and goes through the clip's rectangles; for each row of the screen,
 * Reduce averages the image's rows into one line, then that line's columns into pixels. FindShares
 * supplies the weights for both directions.
 */
#include "platform/qt/reduce.h"

#include <QPaintEngine>

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr int Whole = 256;
// Enough for steps up to 2: a span of 2 that starts within a pixel touches three.
constexpr int MostCovered = 3; // of the image's pixels by one of the screen's, each way

struct Share {
    int index = 0;
    std::uint32_t weight = 0;
};
using Shares = std::array<Share, MostCovered>;

// For the screen's pixels from `first` on, counted from the image's edge.
std::vector<Shares> FindShares(double first, int count, double step, int imageLength)
{
    std::vector<Shares> all(static_cast<std::size_t>(count));
    for (auto& shares : all) {
        double start = first++ * step;
        auto index = static_cast<int>(std::floor(start));
        std::uint32_t given = 0;
        for (auto& share : shares) {
            // Weights are differences of rounded running totals, so they add up to exactly 256.
            // With step 1.5, pixel 1 starts at 1.5: the totals 85, 256, 256 give pixels 1, 2 and 3
            // the weights 85, 171 and 0.
            auto upToHere = static_cast<std::uint32_t>(std::lround(std::min(1.0, (index + 1 - start) / step) * Whole));
            // At the image's edges the outermost pixel stands in for those beyond.
            share = { std::clamp(index++, 0, imageLength - 1), upToHere - given };
            given = upToHere;
        }
    }
    return all;
}

template <class Pixel> std::uint32_t Average(const Shares& shares, Pixel pixelAt)
{
    // Red and blue are summed in one number: 255 * 256 is below 65536, so blue never spills into
    // red.
    std::uint32_t redAndBlue = 0, green = 0;
    for (auto [index, weight] : shares) {
        auto pixel = pixelAt(index);
        redAndBlue += (pixel & 0xFF00FF) * weight;
        green += (pixel & 0xFF00) * weight;
    }
    return 0xFF000000 | (redAndBlue / Whole & 0xFF00FF) | (green / Whole & 0xFF00);
}

void Reduce(const QImage& image, QImage& target, const QRect& part, QPointF origin, double step)
{
    // Counted from the image's origin, not the part's, so a pixel gets the same weights whichever
    // part it falls in.
    auto columns = FindShares(part.left() - origin.x(), part.width(), step, image.width());
    auto rows = FindShares(part.top() - origin.y(), part.height(), step, image.height());
    auto* source = reinterpret_cast<const std::uint32_t*>(image.constBits());
    auto stride = image.bytesPerLine() / 4;
    std::vector<std::uint32_t> line(static_cast<std::size_t>(image.width()));
    for (int y = part.top(); auto& row : rows) {
        for (int x = columns.front().front().index; x <= columns.back().back().index; ++x)
            line[x] = Average(row, [&](int index) { return source[index * stride + x]; });
        auto* pixel = reinterpret_cast<std::uint32_t*>(target.scanLine(y++)) + part.left();
        for (auto& column : columns)
            *pixel++ = Average(column, [&](int index) { return line[index]; });
    }
}

}

bool DrawReduced(QPainter& painter, const QImage& image)
{
    auto* device = painter.paintEngine()->paintDevice();
    auto transform = painter.deviceTransform();
    double step = image.devicePixelRatio() / transform.m11();
    // A step is the number of image pixels per screen pixel: ratio 2 at scale 1.25 gives 1.6.
    if (device->devType() != QInternal::Image || device->depth() != 32 || image.hasAlphaChannel() || step <= 1
        || step > MostCovered - 1)
        return false;
    auto& target = *static_cast<QImage*>(device);
    for (auto& part : painter.paintEngine()->systemClip() & target.rect())
        Reduce(image, target, part, { transform.dx(), transform.dy() }, step);
    return true;
}
