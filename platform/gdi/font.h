#pragma once

#include "platform/backend/painter.h"
#include "platform/gdi/objects.h"

#include <array>
#include <string_view>
#include <unordered_map>

// One face in one size, shared by all fonts that look alike. Its texts are drawn from masks that are kept: single
// characters for plain ASCII, whole texts for the rest. Widths are whole points and add up, so that a text is as wide
// as its parts.
class FontFace {
public:
    static const FontFace& Find(const LOGFONT& font);

    explicit FontFace(std::unique_ptr<FontBackend> backend, int pixelHeight, bool isRotated);

    const FontMetrics& Metrics() const { return m_metrics; }
    int LineHeight() const { return m_metrics.ascent + m_metrics.descent; }
    int CharacterHeight() const { return m_pixelHeight; }
    bool IsRotated() const { return m_isRotated; }

    int Measure(std::string_view text) const;
    // The bytes of the longest start of a text that is not wider than `width`.
    std::size_t Fit(std::string_view text, int width) const;

    // `at` is the pixel of the text's top left; `scale` pixels make a point.
    void Draw(Surface& surface, std::span<const CRect> clip, CPoint at, int scale, std::string_view text,
        COLORREF color) const;

private:
    using Glyphs = std::array<TextMask, 128>;

    int Advance(char32_t character) const;
    const TextMask& Glyph(char character, int scale) const;

    std::unique_ptr<FontBackend> m_backend;
    FontMetrics m_metrics;
    int m_pixelHeight;
    bool m_isRotated;
    mutable std::array<std::int16_t, 128> m_latin;
    mutable int m_ideograph = -1;
    mutable std::unordered_map<char32_t, int> m_others;
    mutable std::vector<std::unique_ptr<Glyphs>> m_glyphs; // by scale
};
