/*
 * Turns a CBarSeries into bars that grow rightwards or that stand on a zero line. Both Draw
 * methods take the key range of the series, fit the text font to the thinnest bar and map keys and
 * values to rectangles with MapToPixel. NoBarValue marks a bar without a value: it keeps its place
 * among the keys but doesn't count for the largest or smallest value. With an empty key range
 * nothing is drawn.
 */
#include "ui/chart/BarChart.h"

#include "platform/gdi/guards.h"

#include <algorithm>
#include <cmath>

namespace {

// In pixels. On a bar thinner than three, a frame of one pixel per side would leave no inside.
constexpr int ShortestBar = 5, ThinnestFramed = 3;

// From the pixel of `low` to that of `high`.
int MapToPixel(double value, double low, double high, int lowPixel, int highPixel)
{
    if (high <= low)
        return std::min(lowPixel, highPixel);
    // Adding 0.5 before the floor rounds to the nearest pixel, also where pixels run downwards: 25
    // within -50 to 50, mapped from pixel 100 to pixel 0, gives 25.
    return static_cast<int>(std::floor(lowPixel + (highPixel - lowPixel) * (value - low) / (high - low) + 0.5));
}

// The first and the last bar of three or more only fill the plot.
int FindThinnest(const CBarSeries& series, int axisLength)
{
    // Callers return early on an empty key range, which also rules out an empty series here. A
    // single bar is measured itself; of two, only the second is.
    auto& bars = series.GetBars();
    auto range = series.GetKeyRange();
    int count = series.GetCount(), thinnest = axisLength;
    for (int index = std::min(1, count - 1); index < std::max(count - 1, std::min(count, 2)); ++index) {
        auto keys = bars[index].keys;
        thinnest = std::min(thinnest, static_cast<int>((keys.high - keys.low) * axisLength / (range.high - range.low)));
    }
    return thinnest;
}

void MakeFittingFont(CDC& dc, int thickness, CFont& font)
{
    // Copies the font selected at this moment, so it must run before the new font is selected. A
    // height of 0 would mean GDI's default size, hence at least 1; the upper limit is twice the
    // current digit height.
    LOGFONT face {};
    if (auto* current = dc.GetCurrentFont())
        current->GetLogFont(&face);
    face.lfHeight = std::clamp(thickness, 1, 2 * std::max<int>(dc.GetTextExtent("9").cy, 1));
    font.CreateFontIndirect(&face);
}

void DrawBarText(CDC& dc, const CBarSeries::Bar& bar, CRect place, UINT format)
{
    CColorText color(&dc, bar.textColor);
    int mode = dc.SetBkMode(TRANSPARENT);
    dc.DrawText(bar.text, place, format | DT_SINGLELINE | DT_NOPREFIX);
    dc.SetBkMode(mode);
}

template <class IsBetter> double FindValue(const std::vector<CBarSeries::Bar>& bars, IsBetter isBetter)
{
    // NoBarValue also stands for "nothing found yet", so the first real value is taken without a
    // comparison.
    double found = NoBarValue;
    for (auto& bar : bars) {
        if (bar.value != NoBarValue && (found == NoBarValue || isBetter(bar.value, found)))
            found = bar.value;
    }
    return found == NoBarValue ? 0 : found;
}

}

void CBarSeries::AddBar(Keys keys, double value, COLORREF fill, COLORREF edge, const CString& text, COLORREF textColor)
{
    m_bars.push_back({ keys, value, fill, edge, text, textColor });
}

void CBarSeries::AddIndexedBar(double value, COLORREF fill, COLORREF edge, const CString& text, COLORREF textColor)
{
    // The count is read before the bar is added, so the first bar gets the keys 0 to 1.
    AddBar({ double(GetCount()), GetCount() + 1.0 }, value, fill, edge, text, textColor);
}

CBarSeries::Keys CBarSeries::GetKeyRange() const
{
    // Looks at the two ends only, which relies on the bars being added in the order of their keys.
    return m_bars.empty() ? Keys {} : Keys { m_bars.front().keys.low, m_bars.back().keys.high };
}

double CBarSeries::MaxValue() const
{
    return FindValue(m_bars, std::greater());
}

double CBarSeries::MinValue() const
{
    return FindValue(m_bars, std::less());
}

void CBarLeftOdr::Draw(CDC& dc, const CBarSeries& series, bool drawsTexts) const
{
    auto keys = series.GetKeyRange();
    if (keys.high <= keys.low || m_plot.Width() <= 0)
        return;
    int thinnest = FindThinnest(series, m_plot.Height());
    CFont font;
    MakeFittingFont(dc, thinnest, font);
    // Declared after the font and so destroyed before it: a font must not be deleted while a
    // context has it selected.
    CContextObjHandler<CFont> selected(&dc, &font);
    int textWidth = 0;
    for (auto& bar : series.GetBars())
        textWidth = std::max<int>(textWidth, dc.GetTextExtent(bar.text).cx);
    if (textWidth >= m_plot.Width())
        return;
    int gap = textWidth > 0 ? dc.GetTextExtent("9").cx / 2 : 0;
    double room = m_plot.Width() - textWidth - gap, largest = series.MaxValue();
    auto toY = [&](double key) { return MapToPixel(key, keys.low, keys.high, m_plot.bottom, m_plot.top); };
    for (auto& bar : series.GetBars()) {
        // A positive value makes the largest positive too, so it can't be 0 here. NoBarValue is
        // negative and gets no length. In a room of 200, the values 50, 0.1 and 100 give 100, 5
        // and 200 pixels.
        int length = bar.value > 0 ? std::max(static_cast<int>(room * bar.value / largest), ShortestBar) : 0;
        // The extra pixel at the top parts the bar from the one above it.
        CRect body(m_plot.left, toY(bar.keys.high) + 1, m_plot.left + length, toY(bar.keys.low));
        if (!body.IsRectEmpty())
            dc.FillSolidRect(body, bar.fillColor);
        // The thinnest inner bar counts as well, so one that is too thin turns off the frames of
        // all.
        if (std::min({ thinnest, body.Width(), body.Height() }) >= ThinnestFramed)
            dc.Draw3dRect(body, bar.fillColor, bar.edgeColor);
        if (drawsTexts)
            DrawBarText(dc, bar, { body.right + gap, body.top - 1, m_plot.right, body.bottom }, DT_VCENTER);
    }
}

CRect CBarBottomUp::GetBarRect(const CBarSeries& series, CBarSeries::Keys keys, double value) const
{
    if (series.GetCount() == 0)
        return {};
    auto range = series.GetKeyRange();
    double lowest = std::min(m_minimum, series.MinValue()), highest = std::max(m_maximum, series.MaxValue());
    auto toX = [&](double key) { return MapToPixel(key, range.low, range.high, m_plot.left, m_plot.right); };
    auto toY = [&](double level) { return MapToPixel(level, lowest, highest, m_plot.bottom, m_plot.top); };
    value = value == NoBarValue ? 0 : value;
    int base = toY(0);
    // Pixels grow downwards, so a negative bar has the zero line as its top. Short bars are
    // stretched to ShortestBar; NoBarValue, taken as 0, gives such a bar standing upright.
    if (value < 0)
        return { toX(keys.low), base, toX(keys.high), std::max(toY(value), base + ShortestBar) };
    return { toX(keys.low), std::min(toY(value), base - ShortestBar), toX(keys.high), base };
}

void CBarBottomUp::Draw(CDC& dc, const CBarSeries& series, bool drawsTexts) const
{
    auto keys = series.GetKeyRange();
    if (keys.high <= keys.low)
        return;
    CFont font;
    if (drawsTexts)
        MakeFittingFont(dc, FindThinnest(series, m_plot.Width()), font);
    CContextObjHandler<CFont> selected(&dc, &font);
    for (auto& bar : series.GetBars()) {
        auto body = GetBarRect(series, bar.keys, bar.value);
        // When the largest value itself sets the range, its bar reaches the top of the plot and is
        // skipped.
        if (bar.value == NoBarValue || body.top <= m_plot.top || body.bottom >= m_plot.bottom)
            continue;
        dc.FillSolidRect(body, bar.fillColor);
        // The place is as wide as the text, not the bar, so a narrow bar doesn't cut it.
        if (drawsTexts)
            DrawBarText(dc, bar, { body.left, m_plot.top + 1, body.left + dc.GetTextExtent(bar.text).cx, body.top - 2 },
                DT_BOTTOM);
    }
}
