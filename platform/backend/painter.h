#pragma once

#include "platform/backend/surface.h"
#include "platform/text/string.h"

#include <memory>
#include <span>
#include <string_view>

// What gdi/ leaves to the backend: glyphs, curves, wide pens, scaled pictures. Implemented in qt/.

struct FontDescription {
    CString face;
    int pixelHeight = 12; // of the characters, in logical pixels
    int weight = 400;
    bool italic = false;
    bool underline = false;
    bool strikeOut = false;
    int escapement = 0; // tenths of a degree
    bool operator==(const FontDescription&) const = default;
};

struct FontMetrics {
    int ascent = 0;
    int descent = 0;
    int leading = 0;
    int averageWidth = 0;
    int maximumWidth = 0;
};

// The coverage of a drawn text, one byte a device pixel. `origin` is the mask's top left relative to the top left of
// the text's cell (the ascent lies above the baseline), in device pixels. No pixels: nothing to draw.
struct TextMask {
    int width = 0;
    int height = 0;
    CPoint origin;
    std::vector<std::uint8_t> coverage;
};

class FontBackend {
public:
    virtual ~FontBackend() = default;
    virtual FontMetrics GetMetrics() const = 0;
    // Whole logical pixels from one text's start to the next.
    virtual int MeasureText(std::string_view text) const = 0;
    virtual TextMask RenderText(std::string_view text, int scale) const = 0;
};

struct PathElement {
    enum Kind { Move, Line, Curve, Close } kind;
    double points[6]; // x, y of up to two control points and the end
};

struct StrokeStyle {
    double width = 1;
    COLORREF color = 0;
    bool isDotted = false;
    enum Cap { Flat, Square, Round } cap = Round;
};

class PainterBackend {
public:
    virtual ~PainterBackend() = default;
    virtual std::unique_ptr<FontBackend> CreateFont(const FontDescription& font) = 0;
    // Installed scalable faces and the names that one of them stands for.
    virtual std::vector<CString> GetFontFaces() = 0;
    // From the settings: draws `face` with that installed one. For fonts made from now on.
    virtual void SetFaceSubstitute(const CString& face, const CString& installed) = 0;
    // Paths in logical pixels, clipped to the rectangles.
    virtual void FillPath(
        Surface& target, std::span<const CRect> clip, std::span<const PathElement> path, COLORREF color, bool antialias)
        = 0;
    virtual void StrokePath(Surface& target, std::span<const CRect> clip, std::span<const PathElement> path,
        const StrokeStyle& style, bool antialias)
        = 0;
    virtual void DrawScaled(Surface& target, std::span<const CRect> clip, const CRect& to, const Surface& source,
        const CRect& from, bool smooth)
        = 0;
    virtual std::unique_ptr<Surface> DecodeImage(std::span<const std::uint8_t> bytes, int scale) = 0;
    virtual std::vector<std::uint8_t> EncodeImage(const Surface& surface, const char* format) = 0;
};

// The one backend of the process; made at the first call.
PainterBackend& GetPainterBackend();
