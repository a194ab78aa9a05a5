/*
 * Measures and draws the texts of a CDC. DrawText places lines in a rectangle, by a short path for
 * plain single lines and through TextLayout for the rest, while TextOut goes through ExtTextOut,
 * which starts from a reference point. Both end in DrawLine, which fills the background, records
 * the text and lets the font face draw. Positions are worked out in logical units and become
 * pixels just before drawing. Without a context the calls return zero, FALSE or an empty size.
 */
#include "platform/gdi/context.h"
#include "platform/gdi/font.h"
#include "platform/gdi/layout.h"
#include "platform/gdi/recorder.h"
#include "platform/text/mbcs.h"

#include <cstring>

// The texts of CDC.

namespace {

// The parts of the clip region within a rectangle, without memory for the usual one or two.
class ClipParts {
public:
    // The span refers either to the context's own clip list or to a member of this object. So the
    // object must outlive the span's use, the clip must not change meanwhile, and a copy would
    // still refer to the first object.
    ClipParts(const DeviceContext& dc, const CRect* within)
    {
        if (!within || (*within & dc.ClipBounds()) == dc.ClipBounds()) {
            m_parts = dc.Clip();
            return;
        }
        if (dc.Clip().size() == 1) {
            m_one = dc.Clip()[0] & *within;
            m_parts = { &m_one, m_one.IsRectEmpty() ? std::size_t { 0 } : std::size_t { 1 } };
            return;
        }
        for (auto& part : dc.Clip()) {
            if (CRect common = part & *within; !common.IsRectEmpty())
                m_many.push_back(common);
        }
        // Set only after the loop, since push_back may move the elements.
        m_parts = m_many;
    }

    operator std::span<const CRect>() const { return m_parts; }

private:
    CRect m_one;
    std::vector<CRect> m_many;
    std::span<const CRect> m_parts;
};

void FillBackground(DeviceContext& dc, std::span<const CRect> clip, const CRect& pixels)
{
    if (!dc.Touch(pixels))
        return;
    // Old records go before DrawLine adds the new one; the other way round the text would wipe out
    // its own record.
    ForgetCoveredTexts(dc, pixels);
    FillPixels(dc.Pixels(), clip, pixels, { 0, ToPixel(dc.state.backColor) });
}

// One line from its top left point. `within` is in pixels; null: the whole clip region.
void DrawLine(DeviceContext& dc, const FontFace& face, CPoint at, std::string_view text, int width, const CRect* within)
{
    if (text.empty() || dc.Clip().empty())
        return;
    int unit = dc.Unit();
    CPoint pixel = dc.ToPixel(at);
    CRect bounds { pixel, SIZE { width * unit, face.LineHeight() * unit } };
    CRect reach = bounds;
    // Glyphs may stick out of their box, by up to half a line height as reckoned here. A rotated
    // text can run in any direction, so its box grows by its longer side all around.
    int overhang = face.IsRotated() ? std::max(bounds.Width(), bounds.Height()) : face.LineHeight() * unit / 2;
    reach.InflateRect(overhang, overhang);
    if (within)
        reach = reach & *within;
    ClipParts clip(dc, within);
    // The box is upright and would not match the shape of a rotated text.
    if (dc.state.backMode == OPAQUE && !face.IsRotated())
        FillBackground(dc, clip, bounds);
    if (!dc.Touch(reach))
        return;
    AddDrawnText(dc, text, bounds, dc.state.textColor);
    face.Draw(dc.Pixels(), clip, pixel, unit, text, dc.state.textColor);
}

// Where a text that stands at the reference point starts.
CPoint Aligned(const DeviceContext& dc, const FontFace& face, int x, int y, int width)
{
    UINT align = dc.state.textAlign;
    // TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM. So the full masks
    // are compared first; testing single bits would take centered text for right-aligned.
    if ((align & TA_CENTER) == TA_CENTER)
        x -= width / 2;
    else if (align & TA_RIGHT)
        x -= width;
    if ((align & TA_BASELINE) == TA_BASELINE)
        y -= face.Metrics().ascent;
    else if (align & TA_BOTTOM)
        y -= face.LineHeight();
    return { x, y };
}

std::string_view View(const char* text, int length)
{
    // Null gives an empty text; a negative length means that the text ends at its zero.
    if (!text)
        return {};
    return length < 0 ? std::string_view(text) : std::string_view(text, static_cast<std::size_t>(length));
}

int LeftOf(const RECT& rect, int width, UINT format)
{
    // A text wider than the rectangle sticks out on both sides: 120 in 10 to 110 starts at 10 - 10
    // = 0.
    if (format & DT_CENTER)
        return rect.left + (rect.right - rect.left - width) / 2;
    return format & DT_RIGHT ? rect.right - width : rect.left;
}

int TopOf(const RECT& rect, int height, UINT format)
{
    if (!(format & DT_SINGLELINE))
        return rect.top;
    if (format & DT_VCENTER)
        return rect.top + (rect.bottom - rect.top - height) / 2;
    return format & DT_BOTTOM ? rect.bottom - height : rect.top;
}

void UnderlineMnemonic(DeviceContext& dc, const FontFace& face, CPoint at, std::string_view line, std::string_view mark,
    const CRect* within)
{
    // The mark is a view into the text of the layout, and the caller passes it with each line.
    // Comparing addresses finds the line that contains it; the others return here.
    if (mark.data() < line.data() || mark.data() + mark.size() > line.data() + line.size())
        return;
    int before = face.Measure(line.substr(0, static_cast<std::size_t>(mark.data() - line.data())));
    int y = at.y + face.Metrics().ascent + 1;
    CRect pixels = dc.ToPixels(CRect { at.x + before, y, at.x + before + face.Measure(mark), y + 1 });
    if (dc.Touch(pixels))
        FillPixels(dc.Pixels(), ClipParts(dc, within), pixels, { 0, ToPixel(dc.state.textColor) });
}

// What nearly all cells of tables are: one line that needs no care.
bool IsSimple(std::string_view text, UINT format)
{
    // Line breaks are not looked for, because DT_SINGLELINE keeps them from starting a line. An
    // '&' needs the layout unless DT_NOPREFIX makes it an ordinary character.
    constexpr UINT Special = DT_CALCRECT | DT_EXPANDTABS;
    return (format & DT_SINGLELINE) && !(format & Special)
        && ((format & DT_NOPREFIX) || text.find('&') == std::string_view::npos);
}

}

int CDC::DrawText(const CString& text, RECT* rect, UINT format)
{
    return DrawText(text.GetString(), text.GetLength(), rect, format);
}

int CDC::DrawText(const char* chars, int length, RECT* rect, UINT format)
{
    if (!m_hDC || !rect)
        return 0;
    auto& dc = *m_hDC;
    auto text = View(chars, length);
    auto& face = dc.state.font->Face();
    int width = rect->right - rect->left, lineHeight = face.LineHeight();

    auto drawLine = [&](std::string_view line, int lineWidth, int y, std::string_view mnemonic) {
        CPoint at { LeftOf(*rect, lineWidth, format), y };
        // A line whose box lies inside the rectangle is drawn without clipping to it, which saves
        // work for table cells but lets overhanging parts of glyphs pass the edge.
        bool fits = at.x >= rect->left && lineWidth <= width && y >= rect->top && y + lineHeight <= rect->bottom;
        CRect pixels = dc.ToPixels(*rect);
        const CRect* within = (format & DT_NOCLIP) || fits ? nullptr : &pixels;
        DrawLine(dc, face, at, line, lineWidth, within);
        if (!mnemonic.empty())
            UnderlineMnemonic(dc, face, at, line, mnemonic, within);
    };

    if (IsSimple(text, format)) {
        int textWidth = face.Measure(text);
        constexpr UINT Shortens = DT_END_ELLIPSIS | DT_WORD_ELLIPSIS | DT_PATH_ELLIPSIS;
        // The shortening flags matter only for a text that is too wide; that one goes on to the
        // layout.
        if (!(format & Shortens) || textWidth <= width) {
            int top = TopOf(*rect, lineHeight, format);
            drawLine(text, textWidth, top, {});
            // The result runs from the rectangle's top to the end of the text: a line of 16
            // centered in 20 to 60 starts at 32 and gives 28.
            return top + lineHeight - rect->top;
        }
    }

    bool measures = format & DT_CALCRECT;
    // A measured line may grow; only wrapping keeps the width.
    int limit = measures && !(format & DT_WORDBREAK) ? INT_MAX : width;
    TextLayout layout(face, text, format, limit);
    // drawLine refers to this variable, so the larger height also counts when it tests whether a
    // line fits.
    if (format & DT_EXTERNALLEADING)
        lineHeight += std::max(face.Metrics().leading, lineHeight / 5); // Chinese characters fill their lines
    int height = lineHeight * static_cast<int>(layout.Lines().size());
    if (measures) {
        rect->right = rect->left + layout.Width();
        rect->bottom = rect->top + height;
        return height;
    }
    int top = TopOf(*rect, height, format), y = top;
    for (auto& line : layout.Lines()) {
        // An edit control shows no partly visible line except the first. With a height of 40 and
        // lines of 16, the third would end at 48 and is left out, though the result still counts
        // it.
        bool isCutOff = (format & DT_EDITCONTROL) && y + lineHeight > rect->bottom && y > top;
        if (!isCutOff)
            drawLine(line.text, line.width, y, layout.Mnemonic());
        y += lineHeight;
    }
    return top + height - rect->top;
}

BOOL CDC::TextOut(int x, int y, const CString& text)
{
    return ExtTextOut(x, y, 0, nullptr, text.GetString(), static_cast<UINT>(text.GetLength()), nullptr);
}

BOOL CDC::TextOut(int x, int y, const char* text, int length)
{
    return ExtTextOut(x, y, 0, nullptr, text, static_cast<UINT>(View(text, length).size()), nullptr);
}

BOOL CDC::ExtTextOut(int x, int y, UINT options, const RECT* rect, const CString& text, const int* widths)
{
    return ExtTextOut(x, y, options, rect, text.GetString(), static_cast<UINT>(text.GetLength()), widths);
}

BOOL CDC::ExtTextOut(int x, int y, UINT options, const RECT* rect, const char* chars, UINT length, const int* widths)
{
    if (!m_hDC)
        return FALSE;
    auto& dc = *m_hDC;
    auto text = View(chars, static_cast<int>(length));
    auto& face = dc.state.font->Face();
    CRect box = rect ? dc.ToPixels(*rect) : CRect {};
    // Filled before any text and over the whole clip region, so this happens for an empty text
    // too.
    if (rect && (options & ETO_OPAQUE))
        FillBackground(dc, dc.Clip(), box);
    const CRect* within = rect && (options & ETO_CLIPPED) ? &box : nullptr;
    if (!widths) {
        int width = face.Measure(text);
        DrawLine(dc, face, Aligned(dc, face, x, y, width), text, width, within);
        return TRUE;
    }
    // `widths` needs an entry for each character that NextCharacter steps over, not for each byte.
    // The sum comes first because alignment needs it: widths 10 and 6 with TA_RIGHT start at x -
    // 16, and the second character at x - 6.
    int total = 0, count = 0;
    for (std::size_t position = 0; position < text.size(); NextCharacter(text, position))
        total += widths[count++];
    CPoint at = Aligned(dc, face, x, y, total);
    count = 0;
    for (std::size_t position = 0; position < text.size();) {
        auto start = position;
        NextCharacter(text, position);
        auto character = text.substr(start, position - start);
        DrawLine(dc, face, at, character, face.Measure(character), within);
        at.x += widths[count++];
    }
    return TRUE;
}

CSize CDC::GetTextExtent(const CString& text) const
{
    return GetTextExtent(text.GetString(), text.GetLength());
}

CSize CDC::GetTextExtent(const char* text, int length) const
{
    if (!m_hDC)
        return {};
    auto& face = m_hDC->state.font->Face();
    // An empty text still has the height of a line.
    return { face.Measure(View(text, length)), face.LineHeight() };
}

BOOL CDC::GetTextMetrics(TEXTMETRIC* metrics) const
{
    if (!m_hDC || !metrics)
        return FALSE;
    auto& font = *m_hDC->state.font;
    auto& face = font.Face();
    auto& measures = face.Metrics();
    // Fields not set below keep what the caller had in them.
    metrics->tmHeight = face.LineHeight();
    metrics->tmAscent = measures.ascent;
    metrics->tmDescent = measures.descent;
    metrics->tmInternalLeading = std::max(0, face.LineHeight() - face.CharacterHeight());
    metrics->tmExternalLeading = measures.leading;
    metrics->tmAveCharWidth = measures.averageWidth;
    metrics->tmMaxCharWidth = measures.maximumWidth;
    // A weight of 0 leaves the choice to the system and is reported as normal.
    metrics->tmWeight = font.font.lfWeight ? font.font.lfWeight : FW_NORMAL;
    return TRUE;
}
