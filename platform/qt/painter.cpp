/*
 * Measures and renders text, fills and strokes paths, scales pictures and reads and writes image
 * files with Qt, painting into views of the program's surfaces. A face that the program names is
 * looked up in a table of substitutes, which gives MakeFont the installed family and QtFont the
 * measures of the cell. QtFont measures at scale 1 and multiplies positions when it renders, so
 * the layout is the same at every scale. Substitutes belong set before fonts are made: a QtFont
 * takes its measures once, in its constructor.
 */
#include "platform/backend/painter.h"

#include "platform/qt/application.h"
#include "platform/res/edition.h"
#include "platform/text/mbcs.h"

#include <QBuffer>
#include <QFontDatabase>
#include <QFontMetricsF>
#include <QImageReader>
#include <QPainter>
#include <QPainterPath>

#include <array>
#include <cmath>
#include <mutex>
#include <numbers>
#include <unordered_map>

namespace {

// What stands for a face that the program names. Cells of the Chinese faces are as high as their characters: dialogs
// and rows are laid out for that. 0: the font's own measures.
struct Substitute {
    QString face;
    QString installed;
    // Shares of the pixel height: 0.86 and 0.14 make a cell as high as the font, 1.0 and 0.25 one
    // that is a quarter higher.
    double ascent = 0;
    double descent = 0;
};

// Its commas and the shapes of its characters are those of the language.
QString ChineseFace(const char* kind = "Sans")
{
    // "Sans Mono" with simplified resources gives "Noto Sans Mono CJK SC".
    return QString("Noto %1 CJK %2").arg(kind, HasSimplifiedResources() ? "SC" : "TC");
}

std::vector<Substitute>& Substitutes()
{
    // Built at the first call, so the entries keep the language that HasSimplifiedResources told
    // then.
    static std::vector<Substitute> substitutes = [] {
        std::vector<Substitute> result;
        struct {
            const char* face;
            QString installed;
            double ascent;
            double descent;
        } defaults[] = {
            { "新細明體", ChineseFace(), 0.86, 0.14 },
            { "PMingLiU", ChineseFace(), 0.86, 0.14 },
            { "細明體", ChineseFace("Sans Mono"), 0.86, 0.14 },
            { "MingLiU", ChineseFace("Sans Mono"), 0.86, 0.14 },
            { "微軟正黑體", ChineseFace(), 1.0, 0.25 },
            { "Microsoft JhengHei", ChineseFace(), 1.0, 0.25 },
            { "標楷體", "AR PL UMing TW", 0.86, 0.14 },
            { "Arial", "Liberation Sans", 0, 0 },
            { "Tahoma", "DejaVu Sans Condensed", 0, 0 },
            { "Verdana", "DejaVu Sans", 0, 0 },
            { "MS Shell Dlg", ChineseFace(), 0.86, 0.14 },
            { "System", ChineseFace(), 0.86, 0.14 },
            { "Courier New", "Liberation Mono", 0, 0 },
            { "Times New Roman", "Liberation Serif", 0, 0 },
        };
        for (auto& each : defaults)
            result.push_back({ ToQt(each.face), each.installed, each.ascent, each.descent });
        return result;
    }();
    return substitutes;
}

// "@" before a face: its Chinese characters stand upright in a text that runs downwards.
bool IsVerticalFace(const CString& face)
{
    return face.GetLength() > 0 && face[0] == '@';
}

// The table goes before the installed fonts: a listed face is replaced even if the system has it.
// An installed face that is not listed stands for itself with its own measures, and an empty or
// unknown name gets the Chinese face.
Substitute FindSubstitute(const CString& face)
{
    auto name = ToQt(face);
    if (IsVerticalFace(face))
        name = name.mid(1);
    for (auto& each : Substitutes())
        if (each.face.compare(name, Qt::CaseInsensitive) == 0)
            return each;
    if (name.isEmpty() || !QFontDatabase::hasFamily(name))
        return { name, ChineseFace(), 0.86, 0.14 };
    return { name, name };
}

// Characters are placed one by one on whole pixels, so that a text is as wide as its parts and the same at every scale.
class QtFont : public FontBackend {
public:
    explicit QtFont(const FontDescription& description)
        : m_description(description)
        , m_isVertical(IsVerticalFace(description.face))
        , m_font(MakeFont(description))
        , m_qtMetrics(m_font)
    {
        auto substitute = FindSubstitute(description.face);
        auto height = description.pixelHeight;
        if (substitute.ascent > 0) {
            m_metrics.ascent = static_cast<int>(std::lround(substitute.ascent * height));
            // The descent is what the rounded ascent leaves of the rounded whole. At a height of
            // 25 the shares are 21.5 and 3.5; rounded one by one they would make 26, while 22 and
            // 3 keep the cell at 25.
            m_metrics.descent
                = static_cast<int>(std::lround((substitute.ascent + substitute.descent) * height)) - m_metrics.ascent;
            // Half the height, rounded up: 15 gives 8.
            m_metrics.averageWidth = (height + 1) / 2;
        } else {
            m_metrics.ascent = static_cast<int>(std::lround(m_qtMetrics.ascent()));
            m_metrics.descent = static_cast<int>(std::lround(m_qtMetrics.descent()));
            m_metrics.leading = std::max(0, static_cast<int>(std::lround(m_qtMetrics.leading())));
            m_metrics.averageWidth = static_cast<int>(std::lround(m_qtMetrics.horizontalAdvance('x')));
        }
        m_metrics.maximumWidth = std::max(height, static_cast<int>(std::ceil(m_qtMetrics.maxWidth())));
    }

    FontMetrics GetMetrics() const override { return m_metrics; }

    // The sum of the single advances, without kerning, so two parts of a text measure as much as
    // the whole. The lock is needed although the method is const, because GetAdvance fills the
    // caches.
    int MeasureText(std::string_view text) const override
    {
        std::lock_guard lock(m_mutex);
        int width = 0;
        for (std::size_t position = 0; position < text.size();)
            width += GetAdvance(NextCharacter(text, position));
        return width;
    }

    // Lays the characters out at scale 1, paints them in white on a transparent image large enough
    // for the turned text, and keeps the alpha of the painted part. The origin of the mask is
    // relative to the top left of the text's cell, in scaled pixels.
    TextMask RenderText(std::string_view text, int scale) const override
    {
        std::lock_guard lock(m_mutex);
        std::vector<Glyph> glyphs;
        int width = 0;
        for (std::size_t position = 0; position < text.size();) {
            auto character = NextCharacter(text, position);
            auto advance = GetAdvance(character);
            // A combining accent has no width and joins the character before it, so that Qt shapes
            // both together. At the start of a text it has to stand alone.
            if (advance == 0 && !glyphs.empty())
                glyphs.back().text += QString::fromUcs4(&character, 1);
            else
                glyphs.push_back({ QString::fromUcs4(&character, 1), width, advance, IsWide(character) });
            width += advance;
        }
        if (glyphs.empty())
            return {};

        // Italics and accents reach out of their cell.
        auto reach = m_description.pixelHeight / 2 + 2;
        // The escapement counts tenths of a degree against the clock, Qt whole degrees with it:
        // 900 becomes -90, and the text runs upwards.
        auto turn = -m_description.escapement / 10.0;
        QTransform transform;
        transform.scale(scale, scale);
        transform.rotate(turn);
        // For a text 40 wide in a cell 16 high, with a pixel height of 16, the reach is 10 and the
        // rectangle runs from -10, -10 with a size of 60 by 36. Unturned at scale 2 that makes an
        // image of 120 by 72.
        QRectF cell(-reach, -reach, width + 2 * reach, m_metrics.ascent + m_metrics.descent + 2 * reach);
        auto bounds = transform.mapRect(cell).toAlignedRect();

        QImage image(bounds.size(), QImage::Format_ARGB32_Premultiplied);
        image.fill(0);
        QPainter painter(&image);
        // The painter is shifted and turned but not scaled, as the font and the positions below
        // are already multiplied. The shift puts the corner of the bounds at 0, 0 of the image.
        painter.translate(-bounds.topLeft());
        painter.rotate(turn);
        // A font made for the scale has sharp outlines, where a stretched one would be blurred;
        // the advances are still those of scale 1.
        painter.setFont(scale == 1 ? m_font : MakeFont(m_description, scale));
        // The colour is of no account, since CutMask reads only the alpha.
        painter.setPen(Qt::white);
        for (auto& glyph : glyphs)
            DrawGlyph(painter, glyph, scale);
        DrawRules(painter, width, scale);
        painter.end();
        return CutMask(image, bounds.topLeft());
    }

private:
    struct Glyph {
        QString text;
        int left;
        int advance;
        bool isWide;
    };

    // The CJK blocks of Unicode start here. Only vertical faces ask, to know which characters to
    // turn upright.
    static bool IsWide(char32_t character) { return character >= 0x2E80; }

    // The caller must hold m_mutex. In the table for ASCII -1 means not measured yet, since 0 is a
    // proper advance.
    int GetAdvance(char32_t character) const
    {
        if (character < m_latin.size()) {
            auto& advance = m_latin[character];
            if (advance < 0)
                advance = Measure(character);
            return advance;
        }
        if (character >= 0x4E00 && character < 0xA000)
            character = 0x4E00; // ideographs are all alike
        // A new entry starts at 0 and is measured in place, which spares a second lookup.
        auto [found, isNew] = m_others.try_emplace(character, 0);
        if (isNew)
            found->second = Measure(character);
        return found->second;
    }

    int Measure(char32_t character) const
    {
        // Control characters such as tabs and line breaks take no room.
        if (character < 0x20)
            return 0;
        return static_cast<int>(std::lround(m_qtMetrics.horizontalAdvance(QString::fromUcs4(&character, 1))));
    }

    // With an escapement of 2700 the line is turned a quarter with the clock and runs downwards. A
    // wide character is turned back by 90 degrees around the middle of its cell and so stands
    // upright; others lie with the line.
    void DrawGlyph(QPainter& painter, const Glyph& glyph, int scale) const
    {
        if (!m_isVertical || !glyph.isWide) {
            painter.drawText(QPointF(glyph.left * scale, m_metrics.ascent * scale), glyph.text);
            return;
        }
        painter.save();
        auto height = m_metrics.ascent + m_metrics.descent;
        painter.translate((glyph.left + glyph.advance / 2.0) * scale, height / 2.0 * scale);
        painter.rotate(-90);
        // drawText wants the baseline, here seen from the middle of the cell: with an ascent of 14
        // and a descent of 2 it lies 14 - 8 = 6 below.
        painter.drawText(QPointF(-glyph.advance / 2.0 * scale, (m_metrics.ascent - height / 2.0) * scale), glyph.text);
        painter.restore();
    }

    void DrawRules(QPainter& painter, int width, int scale) const
    {
        // A height of 28 gives 2 and one of 13 still 1. The division comes before the scale, so
        // the rule grows evenly with the text.
        auto thickness = std::max(1, m_description.pixelHeight / 14) * scale;
        if (m_description.underline)
            painter.fillRect(0, (m_metrics.ascent + 1) * scale, width * scale, thickness, Qt::white);
        if (m_description.strikeOut)
            painter.fillRect(0, m_metrics.ascent * 2 / 3 * scale, width * scale, thickness, Qt::white);
    }

    // The painted part alone; masks are kept in a cache.
    static TextMask CutMask(const QImage& image, QPoint origin)
    {
        auto isPainted
            = [&image](int x, int y) { return qAlpha(reinterpret_cast<const QRgb*>(image.constScanLine(y))[x]) != 0; };
        // Starts inside out, so that the first painted pixel sets all four sides. If there is
        // none, as with a text of spaces, the rectangle stays empty and so does the mask. Right
        // and bottom lie one past the last pixel.
        CRect used(image.width(), image.height(), 0, 0);
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (isPainted(x, y)) {
                    used.left = std::min(used.left, x);
                    used.right = std::max(used.right, x + 1);
                    used.top = std::min(used.top, y);
                    // Rows are visited downwards, so the latest painted one is the lowest.
                    used.bottom = y + 1;
                }
        TextMask mask;
        if (used.IsRectEmpty())
            return mask;
        mask.width = used.Width();
        mask.height = used.Height();
        mask.origin = { origin.x() + used.left, origin.y() + used.top };
        // One byte per pixel, row after row without padding; 255 is fully covered.
        mask.coverage.reserve(static_cast<std::size_t>(mask.width) * static_cast<std::size_t>(mask.height));
        for (int y = used.top; y < used.bottom; ++y)
            for (int x = used.left; x < used.right; ++x)
                mask.coverage.push_back(
                    static_cast<std::uint8_t>(qAlpha(reinterpret_cast<const QRgb*>(image.constScanLine(y))[x])));
        return mask;
    }

    FontDescription m_description;
    bool m_isVertical;
    // Must stay declared before m_qtMetrics, which is built from it; members are initialized in
    // the order of their declaration.
    QFont m_font;
    QFontMetricsF m_qtMetrics;
    FontMetrics m_metrics;
    // Guards the two caches of advances, which const methods fill.
    mutable std::mutex m_mutex;
    mutable std::array<int, 128> m_latin = [] {
        std::array<int, 128> unknown;
        unknown.fill(-1);
        return unknown;
    }();
    mutable std::unordered_map<char32_t, int> m_others;
};

QRegion ToRegion(std::span<const CRect> clip)
{
    QRegion region;
    for (auto& rect : clip)
        region += ToQt(rect);
    return region;
}

QPainterPath ToPath(std::span<const PathElement> elements)
{
    QPainterPath path;
    // A shape inside another one becomes a hole, whichever way the two run.
    path.setFillRule(Qt::OddEvenFill);
    for (auto& element : elements) {
        auto& p = element.points;
        switch (element.kind) {
        case PathElement::Move:
            path.moveTo(p[0], p[1]);
            break;
        case PathElement::Line:
            path.lineTo(p[0], p[1]);
            break;
        case PathElement::Curve:
            // Two control points, then the end.
            path.cubicTo(p[0], p[1], p[2], p[3], p[4], p[5]);
            break;
        case PathElement::Close:
            path.closeSubpath();
            break;
        }
    }
    return path;
}

QColor ToQtColor(COLORREF color)
{
    return { GetRValue(color), GetGValue(color), GetBValue(color) };
}

class QtPainter : public PainterBackend {
public:
    std::unique_ptr<FontBackend> CreateFont(const FontDescription& font) override
    {
        return std::make_unique<QtFont>(font);
    }

    // Lists a replaced face only if its substitute is installed, so that each name offered leads
    // to a real font.
    std::vector<CString> GetFontFaces() override
    {
        std::vector<CString> faces;
        for (auto& each : Substitutes())
            if (QFontDatabase::hasFamily(each.installed))
                faces.push_back(FromQt(each.face));
        for (auto& family : QFontDatabase::families())
            if (QFontDatabase::isSmoothlyScalable(family) && !family.startsWith('@'))
                faces.push_back(FromQt(family));
        // std::unique drops only neighbours, so the names must be sorted first. A face may come
        // both from the table and from the system.
        std::sort(faces.begin(), faces.end());
        faces.erase(std::unique(faces.begin(), faces.end()), faces.end());
        return faces;
    }

    // A face already in the table keeps its measures and changes only the font: PMingLiU stays at
    // 0.86 and 0.14. A new one has none and takes those of the font.
    void SetFaceSubstitute(const CString& face, const CString& installed) override
    {
        for (auto& each : Substitutes())
            if (each.face == ToQt(face)) {
                each.installed = ToQt(installed);
                return;
            }
        Substitutes().push_back({ ToQt(face), ToQt(installed) });
    }

    void FillPath(Surface& target, std::span<const CRect> clip, std::span<const PathElement> path, COLORREF color,
        bool antialias) override
    {
        auto image = ViewSurface(target);
        QPainter painter(&image);
        painter.setClipRegion(ToRegion(clip));
        painter.setRenderHint(QPainter::Antialiasing, antialias);
        painter.fillPath(ToPath(path), ToQtColor(color));
    }

    void StrokePath(Surface& target, std::span<const CRect> clip, std::span<const PathElement> path,
        const StrokeStyle& style, bool antialias) override
    {
        // Indexed by style.cap, so the order must follow the values of that enumeration.
        constexpr Qt::PenCapStyle caps[] = { Qt::FlatCap, Qt::SquareCap, Qt::RoundCap };
        auto image = ViewSurface(target);
        QPainter painter(&image);
        painter.setClipRegion(ToRegion(clip));
        painter.setRenderHint(QPainter::Antialiasing, antialias);
        QPen pen(ToQtColor(style.color), style.width, style.isDotted ? Qt::DotLine : Qt::SolidLine, caps[style.cap],
            style.cap == StrokeStyle::Round ? Qt::RoundJoin : Qt::MiterJoin);
        painter.strokePath(ToPath(path), pen);
    }

    void DrawScaled(Surface& target, std::span<const CRect> clip, const CRect& to, const Surface& source,
        const CRect& from, bool smooth) override
    {
        auto image = ViewSurface(target);
        auto picture = ViewSurface(source);
        QPainter painter(&image);
        painter.setClipRegion(ToRegion(clip));
        painter.setRenderHint(QPainter::SmoothPixmapTransform, smooth);
        // A picture shrunk by more than half needs every pixel counted, which the painter does not do.
        auto scale = source.Scale();
        // From here on the part counts in pixels of the source and the size in pixels of the
        // target, each by its own scale, because the shrinking is judged by real pixels.
        QRect part(from.left * scale, from.top * scale, from.Width() * scale, from.Height() * scale);
        QSize size(to.Width() * target.Scale(), to.Height() * target.Scale());
        // A part 300 wide that goes to 100 is more than twice as large and is first shrunk to
        // exactly 100, averaging all its pixels; one of 200 is left to the painter. An empty size
        // cannot be scaled to.
        if (smooth && (part.width() > 2 * size.width() || part.height() > 2 * size.height()) && !size.isEmpty()) {
            picture = picture.copy(part).scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
            // The shrunk copy holds nothing but the part, so the whole of it is drawn now.
            part = picture.rect();
        }
        painter.drawImage(QRectF(ToQt(to)), picture, QRectF(part));
    }

    std::unique_ptr<Surface> DecodeImage(std::span<const std::uint8_t> bytes, int scale) override
    {
        // The array refers to the caller's bytes without a copy; they are needed only until read()
        // returns.
        auto data = QByteArray::fromRawData(
            reinterpret_cast<const char*>(bytes.data()), static_cast<qsizetype>(bytes.size()));
        QBuffer buffer(&data);
        QImageReader reader(&buffer);
        reader.setDecideFormatFromContent(true);
        // Turns a photograph the way its orientation tag says.
        reader.setAutoTransform(true);
        return CopyToSurface(reader.read(), scale);
    }

    std::vector<std::uint8_t> EncodeImage(const Surface& surface, const char* format) override
    {
        QByteArray bytes;
        QBuffer buffer(&bytes);
        buffer.open(QIODevice::WriteOnly);
        // A copy of its own, so that the new ratio does not touch the surface. The result is empty
        // if Qt cannot write the format.
        auto image = ViewSurface(surface).copy();
        image.setDevicePixelRatio(1);
        if (!image.save(&buffer, format))
            return {};
        return { bytes.begin(), bytes.end() };
    }
};

}

QFont MakeFont(const FontDescription& description, int scale)
{
    EnsureApplication();
    // Qt takes a character that the first family lacks from the next ones, so Chinese text shows
    // in a Latin face too.
    QFont font(
        QStringList { FindSubstitute(description.face).installed, ChineseFace(), "AR PL UMing TW", "DejaVu Sans" });
    // Qt accepts no pixel size below 1.
    font.setPixelSize(std::max(1, description.pixelHeight * scale));
    font.setWeight(static_cast<QFont::Weight>(std::clamp(description.weight, 1, 1000)));
    font.setItalic(description.italic);
    font.setHintingPreference(QFont::PreferVerticalHinting);
    // Smooth edges in grey only: a mask has one coverage for each pixel and no room for separate
    // colours.
    font.setStyleStrategy(static_cast<QFont::StyleStrategy>(QFont::PreferAntialias | QFont::NoSubpixelAntialias));
    font.setKerning(false);
    return font;
}

PainterBackend& GetPainterBackend()
{
    // Fonts and the font database of Qt need the application object, so it comes before anything
    // else here.
    EnsureApplication();
    static QtPainter painter;
    return painter;
}
