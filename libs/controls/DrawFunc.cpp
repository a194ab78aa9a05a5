/*
 * Draws the small parts of charts and tables, such as frames, arrows, bars and candles, mostly
 * from filled rectangles, which gives exact pixels. DrawArrow builds on DrawTriangle, which takes
 * its color from the DC's text color, and DrawKBar frames its body with DrawChartBorder. CWVMemDC
 * lends out one memory DC again and again: each GetDC undoes what the previous user set and
 * enlarges the bitmap when needed. A DC obtained earlier is thus the same one and must not be in
 * use any more.
 */
#include "libs/controls/DrawFunc.h"

#include "platform/gdi/dots.h"
#include "platform/gdi/guards.h"

#include <climits>
#include <cmath>

void CDrawFunc::DrawChartBorder(CDC* dc, const CRect& rect, COLORREF color, int width)
{
    if (rect.IsRectEmpty())
        return;
    // Too thin to have an inside, so the border is all there is.
    if (rect.Width() <= width || rect.Height() <= width) {
        dc->FillSolidRect(rect, color);
        return;
    }
    dc->FillSolidRect(rect.left, rect.top, rect.Width(), width, color);
    dc->FillSolidRect(rect.left, rect.bottom - width, rect.Width(), width, color);
    // The sides run between the top and bottom lines: a 10 by 10 frame of width 2 has sides 6
    // high, and the corners are not painted twice.
    dc->FillSolidRect(rect.left, rect.top + width, width, rect.Height() - 2 * width, color);
    dc->FillSolidRect(rect.right - width, rect.top + width, width, rect.Height() - 2 * width, color);
}

void CDrawFunc::DrawArtLine(CDC* dc, CPoint from, CPoint to, BYTE pattern, COLORREF color, COLORREF background)
{
    auto dx = to.x - from.x, dy = to.y - from.y;
    // In transparent mode the gaps keep what is beneath them; in opaque mode they get the
    // background color.
    auto gap = dc->GetBkMode() == OPAQUE ? background : CLR_NONE;
    if (dx == 0 || dy == 0)
        return DrawDottedLine(*dc, from, to, pattern, color, gap);
    auto length = std::max(std::abs(dx), std::abs(dy));
    for (int step = 0; step < length; ++step) {
        // The highest bit comes first and the pattern repeats after 8 steps, so 0xF0 draws four
        // pixels and leaves four. Stepping along the longer axis leaves no holes: from (0, 0) to
        // (10, 4), step 5 lands on (5, 2). The end point itself is not drawn.
        if (auto point = pattern & (0x80 >> (step & 7)) ? color : gap; point != CLR_NONE)
            dc->SetPixel(from.x + dx * step / length, from.y + dy * step / length, point);
    }
}

void CDrawFunc::DrawTriangle(CDC* dc, const CRect& rect, BOOL up)
{
    auto width = rect.Width(), height = rect.Height();
    for (int row = 0; row < height; ++row) {
        // The same on both sides, or a small triangle looks bent.
        auto fromTip = up ? row : height - 1 - row;
        // With width 9 and height 5, the insets from the tip are 4, 3, 2, 1 and 0, so the rows are
        // 1, 3, 5, 7 and 9 wide.
        auto inset = ((width + 1) / 2) * (height - 1 - fromTip) / height;
        dc->FillSolidRect(rect.left + inset, rect.top + row, width - 2 * inset, 1, dc->GetTextColor());
    }
}

void CDrawFunc::DrawArrow(CDC* dc, int up, COLORREF color, int x, int top, int width, int height, int rowHeight)
{
    CColorText text(dc, color);
    auto y = top + (rowHeight - height) / 2;
    auto head = std::min((width + 1) / 2, height);
    // A width of 9 gives an inset of 4 and a shaft of 1 pixel; the head is then 5 high, or less in
    // a lower arrow.
    auto inset = (width + 1) * 2 / 5;
    dc->FillSolidRect(x + inset, y, std::max(width - 2 * inset, 1), height, color);
    auto headTop = up ? y : y + height - head;
    DrawTriangle(dc, CRect(x, headTop, x + width, headTop + head), up);
}

void CDrawFunc::DrawEven(CDC* dc, COLORREF color, int x, int top, int width, int height, int rowHeight)
{
    auto y = top + (rowHeight - height) / 2;
    auto thickness = std::max(height / 4, 1);
    dc->FillSolidRect(x, y + thickness / 2, width, thickness, color);
    // Mirrors the upper bar: at height 8 both are 2 thick, with 1 pixel free above the first and
    // below the second.
    dc->FillSolidRect(x, y + height - thickness - thickness / 2, width, thickness, color);
}

void CDrawFunc::DrawTextICON(CDC* dc, const CRect& rect, const char* text, COLORREF textColor, COLORREF fillColor)
{
    CColorText color(dc, textColor);
    CColorBk ground(dc, fillColor); // the caller keeps his own
    dc->FillSolidRect(rect, fillColor);
    auto mode = dc->SetBkMode(TRANSPARENT);
    CRect place = rect;
    dc->DrawText(text, place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    dc->SetBkMode(mode);
}

void CDrawFunc::Draw3DTriangle(CDC* dc, const CRect& rect, int up)
{
    auto light = GetSysColor(COLOR_3DHIGHLIGHT), dark = GetSysColor(COLOR_3DDKSHADOW);
    auto tip = CPoint(rect.left + rect.Width() / 2, up ? rect.top : rect.bottom - 1);
    auto baseY = up ? rect.bottom - 1 : rect.top;
    CPen lightPen(PS_SOLID, 1, light), darkPen(PS_SOLID, 1, dark);
    {
        // The light pen is put back before the dark one is selected. Both guards end before the
        // pens do, so no pen is deleted while selected.
        CContextObjHandler<CPen> pen(dc, &lightPen);
        dc->MoveTo(rect.left, baseY);
        dc->LineTo(tip);
    }
    CContextObjHandler<CPen> pen(dc, &darkPen);
    dc->MoveTo(tip);
    dc->LineTo(rect.right - 1, baseY);
    dc->LineTo(rect.left, baseY);
}

void CDrawFunc::DrawAdumbrate(CDC* dc, const CString& text, const CRect& rect, COLORREF color, UINT format)
{
    CColorText textColor(dc, color);
    auto mode = dc->SetBkMode(TRANSPARENT);
    for (int dy = -1; dy <= 1; ++dy) {
        for (int dx = -1; dx <= 1; ++dx) {
            // The eight shifted copies form an outline; the text in its own place is not drawn
            // here.
            if (dx == 0 && dy == 0)
                continue;
            auto place = rect + CPoint(dx, dy);
            dc->DrawText(text, place, format);
        }
    }
    dc->SetBkMode(mode);
}

void CDrawFunc::DrawGradientFill(CDC* dc, const CRect& rect, COLORREF left, COLORREF right)
{
    dc->GradientFill(rect, left, right, false);
}

int CDrawFunc::MapMinuteX(const CRect& rect, int time, int open, int close)
{
    if (close <= open)
        return rect.left;
    auto inside = std::clamp(time, open, close) - open;
    // Multiplied in 64 bits before dividing, which avoids overflow and keeps precision. With 270
    // pixels for 540 to 810, a time of 600 lies 60 pixels from the left. Times outside the range
    // land on the nearer edge.
    return rect.left + static_cast<int>(static_cast<std::int64_t>(rect.Width()) * inside / (close - open));
}

void CBar::DrawBar(CDC* dc, CRect rect, UINT maximum, UINT value, COLORREF color, int kind)
{
    constexpr int FromLeft = 2;
    constexpr UINT NoValue = 0x80000000;
    if (maximum == 0 || maximum == NoValue || value == 0 || value == NoValue || rect.IsRectEmpty())
        return;
    auto share = static_cast<double>(std::min(value, maximum)) / maximum;
    // A value other than zero shows at least 1 pixel, and one above the maximum fills the whole
    // width. 100 of 400 in 200 pixels gives 50.
    auto length = std::max(static_cast<int>(rect.Width() * share), 1);
    if (kind == FromLeft)
        rect.right = rect.left + length;
    else
        rect.left = rect.right - length;
    dc->FillSolidRect(rect, color);
}

void CKBar::DrawKBar(CDC* dc, const CRect& rect, double open, double high, double low, double close, double scaleTop,
    double scaleBottom, COLORREF body, COLORREF outline)
{
    if (scaleTop <= scaleBottom || rect.IsRectEmpty())
        return;
    auto yOf = [&](double value) {
        // Prices beyond the scale stick to its edge. On a scale from 110 down to 100 with a height
        // of 101, a price of 105 is in row 50.
        auto share = std::clamp((scaleTop - value) / (scaleTop - scaleBottom), 0.0, 1.0);
        return rect.top + static_cast<int>(std::lround(share * (rect.Height() - 1)));
    };
    auto centre = rect.left + rect.Width() / 2;
    // The wick goes first, so a filled body covers it; with CLR_NONE it stays visible through the
    // body. The high must not be below the low.
    dc->FillSolidRect(centre, yOf(high), 1, yOf(low) - yOf(high) + 1, outline);
    // The added row keeps the box 1 pixel high when open and close are equal.
    CRect box(rect.left, yOf(std::max(open, close)), rect.right, yOf(std::min(open, close)) + 1);
    if (body != CLR_NONE)
        dc->FillSolidRect(box, body);
    CDrawFunc::DrawChartBorder(dc, box, outline);
}

CDC* CWVMemDC::GetDC(int width, int height)
{
    if (width <= 0 || height <= 0)
        return nullptr;
    if (!m_dc.GetSafeHdc() && !m_dc.CreateCompatibleDC(nullptr))
        return nullptr;
    // Must come before a change of bitmap: restoring later would bring back the old bitmap, which
    // is deleted by then.
    if (m_state != 0)
        m_dc.RestoreDC(m_state);
    m_state = 0;
    if (width > m_size.cx || height > m_size.cy) {
        // Neither side shrinks: 200 by 100 followed by 100 by 300 makes 200 by 300.
        CSize size(std::max<int>(width, m_size.cx), std::max<int>(height, m_size.cy));
        CBitmap larger;
        if (!larger.CreateCompatibleBitmap(&m_dc, size.cx, size.cy))
            return nullptr;
        // Selecting the new bitmap frees the old one from the DC, as a selected bitmap cannot be
        // deleted. The handle then moves to the member, so that the local object does not delete
        // it.
        m_dc.SelectObject(&larger);
        m_bitmap.DeleteObject();
        m_bitmap.Attach(larger.Detach());
        m_size = size;
    }
    // Saved with the bitmap already selected, so the next restore keeps it. The pixels are not
    // cleared; a reused bitmap still holds the earlier drawing.
    m_state = m_dc.SaveDC();
    m_dc.SetTextColor(RGB(0, 0, 0));
    m_dc.SetBkColor(RGB(255, 255, 255));
    m_dc.SetBkMode(OPAQUE);
    return &m_dc;
}
