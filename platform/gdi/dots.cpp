/*
 * Works out one cycle of the pattern in device pixels, then repeats it over those parts of the
 * line that the clip lets through.
 */
#include "platform/gdi/dots.h"

#include "platform/gdi/context.h"

void DrawDottedLine(CDC& dc, CPoint from, CPoint to, BYTE pattern, COLORREF color, COLORREF gapColor)
{
    HDC context = dc.GetSafeHdc();
    if (!context || from == to)
        return;
    bool isRow = from.y == to.y, isBackward = to.x < from.x || to.y < from.y;
    CRect points(std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x), std::max(from.y, to.y));
    ++(isRow ? points.bottom : points.right);
    // A line from 10 back to 4 has to cover 5 to 10, so that its start is drawn and its end is
    // not.
    if (isBackward)
        points.OffsetRect(isRow, !isRow);
    CRect line = context->ToPixels(points);
    if (!context->Touch(line))
        return;

    int period = 8 * context->Unit();
    std::vector<std::uint32_t> cycle(static_cast<std::size_t>(period)); // 0: left as it is
    int length = isRow ? line.Width() : line.Height();
    for (int place = 0; place < period; ++place) {
        // Backward lines count from their far end. The second remainder keeps places beyond a
        // short line from going negative: length 6 and place 7 give -2, then 6.
        int step = isBackward ? ((length - 1 - place) % period + period) % period : place;
        bool isOn = pattern & (0x80 >> step / context->Unit());
        cycle[place] = isOn ? ToPixel(color) : gapColor != CLR_NONE ? ToPixel(gapColor) : 0;
    }
    for (auto& part : context->Clip()) {
        CRect seen = part & line;
        for (int y = seen.top; y < seen.bottom; ++y) {
            auto* row = context->Pixels().Row(y);
            int place = (isRow ? seen.left - line.left : y - line.top) % period;
            for (int x = seen.left; x < seen.right; ++x) {
                if (cycle[place])
                    row[x] = cycle[place];
                if (isRow && ++place == period)
                    place = 0;
            }
        }
    }
}
