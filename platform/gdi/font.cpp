/*
 * Finds, measures and draws fonts. A font's data gets its face from FontFace::Find and keeps the
 * pointer; equal descriptions share one face, which is never freed. Measure, Fit and Draw hold one
 * mutex while they use Advance, Glyph and the text cache, which lock nothing themselves; as that
 * mutex is not recursive, these helpers must not call back into the three. Plain ASCII text is put
 * together from ready glyphs with the same advances that Measure adds up, while other or rotated
 * text is rendered whole and kept in the cache.
 */
#include "platform/gdi/font.h"

#include "platform/gdi/data.h"
#include "platform/gdi/raster.h"
#include "platform/gdi/symbolfont.h"
#include "platform/text/mbcs.h"

#include <list>
#include <map>
#include <mutex>

namespace {

constexpr std::size_t CacheBytes = 8 << 20;
constexpr char32_t FirstWideIdeograph = 0x4E00, LastIdeograph = 0x9FFF;
constexpr int DefaultHeight = 12;

// Guards widths, glyphs and the cache: a second window thread may draw too.
std::mutex mutex;

// The masks of whole texts; the one that was not drawn for longest goes first.
class TextCache {
public:
    struct Key {
        const FontBackend* font;
        int scale;
        // Only a view: into the caller's text for a lookup, into the entry's own string once it is
        // in the index.
        std::string_view text;
        bool operator==(const Key&) const = default;
    };

    const TextMask& Find(const Key& key)
    {
        auto found = m_index.find(key);
        if (found != m_index.end()) {
            // Moving the list node leaves its iterator valid, so the index needs no change.
            m_entries.splice(m_entries.begin(), m_entries, found->second);
            return found->second->mask;
        }
        auto& entry = m_entries.emplace_front(
            std::string(key.text), key.font, key.scale, key.font->RenderText(key.text, key.scale));
        // The key has to view the entry's string, since the caller's text may be gone by the next
        // lookup. List nodes stay in place, so the view holds.
        m_index.emplace(Key { entry.font, entry.scale, entry.text }, m_entries.begin());
        m_bytes += entry.Bytes();
        // The newest entry stays even if it exceeds the limit alone, because its mask is about to
        // be returned.
        while (m_bytes > CacheBytes && m_entries.size() > 1) {
            auto& last = m_entries.back();
            m_bytes -= last.Bytes();
            // Has to come before pop_back, which destroys the string that the key views.
            m_index.erase(Key { last.font, last.scale, last.text });
            m_entries.pop_back();
        }
        return entry.mask;
    }

private:
    struct Entry {
        Entry(std::string entryText, const FontBackend* entryFont, int entryScale, TextMask entryMask)
            : text(std::move(entryText))
            , font(entryFont)
            , scale(entryScale)
            , mask(std::move(entryMask))
        {
        }

        std::size_t Bytes() const { return sizeof *this + text.size() + mask.coverage.size() + 64; }

        std::string text;
        const FontBackend* font;
        int scale;
        TextMask mask;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const
        {
            return std::hash<std::string_view> {}(key.text)
                ^ (std::hash<const void*> {}(key.font) * 31 + static_cast<std::size_t>(key.scale));
        }
    };

    std::list<Entry> m_entries;
    std::unordered_map<Key, std::list<Entry>::iterator, Hash> m_index;
    std::size_t m_bytes = 0;
};

TextCache& Cache()
{
    static auto* cache = new TextCache; // texts may still be drawn at exit
    return *cache;
}

bool IsPlain(std::string_view text)
{
    return std::ranges::all_of(text, [](char c) { return static_cast<signed char>(c) >= 0; });
}

std::unique_ptr<FontBackend> MakeBackend(const FontDescription& description)
{
    if (description.face.CompareNoCase("Marlett") == 0)
        return MakeSymbolFont(description.pixelHeight);
    return GetPainterBackend().CreateFont(description);
}

// The largest characters whose cell is not higher than that.
std::unique_ptr<FontBackend> MakeForCell(FontDescription& description, int cellHeight)
{
    description.pixelHeight = cellHeight;
    auto cellOf = [](const FontBackend& font) { return font.GetMetrics().ascent + font.GetMetrics().descent; };
    auto backend = MakeBackend(description);
    int cell = cellOf(*backend);
    if (cell <= cellHeight)
        return backend;
    // Starts from the proportion, rounded and one up, and goes down until the cell fits. If 16
    // gave a cell of 19, 256 / 19 rounds to 13 and the search begins at 14.
    description.pixelHeight = MulDiv(cellHeight, cellHeight, cell) + 1;
    for (; description.pixelHeight > 1; --description.pixelHeight) {
        backend = MakeBackend(description);
        if (cellOf(*backend) <= cellHeight)
            break;
    }
    return backend;
}

}

const FontFace& FontData::Face() const
{
    auto* face = m_face.load(std::memory_order_acquire);
    // Two threads may both get here; Find gives them the same face, so the second store changes
    // nothing.
    if (!face) {
        face = &FontFace::Find(font);
        m_face.store(face, std::memory_order_release);
    }
    return *face;
}

const FontFace& FontFace::Find(const LOGFONT& font)
{
    using Key = std::tuple<std::string, int, int, bool, bool, bool, int>;
    static auto* faces = new std::map<Key, std::unique_ptr<FontFace>>; // never destroyed: fonts keep pointers
    static std::mutex facesMutex;

    // Above 0 this is the height of the cell, below 0 that of the characters. Defaults are put in
    // before the key is made, so 0 and -12 share a face.
    int height = font.lfHeight == 0 ? -DefaultHeight : font.lfHeight;
    int weight = font.lfWeight == 0 ? FW_NORMAL : font.lfWeight;
    Key key { font.lfFaceName, height, weight, font.lfItalic != 0, font.lfUnderline != 0, font.lfStrikeOut != 0,
        font.lfEscapement };
    std::lock_guard lock(facesMutex);
    auto& face = (*faces)[key];
    if (!face) {
        FontDescription description { font.lfFaceName, std::abs(height), weight, font.lfItalic != 0,
            font.lfUnderline != 0, font.lfStrikeOut != 0, font.lfEscapement };
        auto backend = height > 0 ? MakeForCell(description, height) : MakeBackend(description);
        face = std::make_unique<FontFace>(std::move(backend), description.pixelHeight, font.lfEscapement != 0);
    }
    return *face;
}

// The metrics are read through m_backend because the parameter has been moved from, so m_backend
// must be declared before m_metrics.
FontFace::FontFace(std::unique_ptr<FontBackend> backend, int pixelHeight, bool isRotated)
    : m_backend(std::move(backend))
    , m_metrics(m_backend->GetMetrics())
    , m_pixelHeight(pixelHeight)
    , m_isRotated(isRotated)
{
    // Negative means not measured yet.
    m_latin.fill(-1);
}

// ---- Widths ------------------------------------------------------------------------------------------------------

int FontFace::Advance(char32_t character) const
{
    auto measure = [&] {
        std::string text;
        AppendCharacter(text, character);
        return m_backend->MeasureText(text);
    };
    if (character < m_latin.size()) {
        auto& width = m_latin[character];
        if (width < 0)
            width = static_cast<std::int16_t>(measure());
        return width;
    }
    // One measurement stands for the whole range, which relies on its characters being equally
    // wide.
    if (character >= FirstWideIdeograph && character <= LastIdeograph) {
        if (m_ideograph < 0)
            m_ideograph = measure();
        return m_ideograph;
    }
    auto [found, isNew] = m_others.try_emplace(character, 0);
    if (isNew)
        found->second = measure();
    return found->second;
}

int FontFace::Measure(std::string_view text) const
{
    std::lock_guard lock(mutex);
    int width = 0;
    for (std::size_t position = 0; position < text.size();) {
        auto byte = static_cast<unsigned char>(text[position]);
        width += byte < 0x80 ? (++position, Advance(byte)) : Advance(NextCharacter(text, position));
    }
    return width;
}

std::size_t FontFace::Fit(std::string_view text, int width) const
{
    std::lock_guard lock(mutex);
    std::size_t position = 0;
    while (position < text.size()) {
        // Works on a copy so that a character counts whole or not at all. With 20 pixels and
        // advances of 7 the third leaves -1, and the result is the length of the first two.
        auto next = position;
        width -= Advance(NextCharacter(text, next));
        if (width < 0)
            break;
        position = next;
    }
    return position;
}

// ---- Drawing -----------------------------------------------------------------------------------------------------

const TextMask& FontFace::Glyph(char character, int scale) const
{
    auto index = static_cast<std::size_t>(scale);
    // The scale itself is the index. Growing moves only pointers, so the masks stay where they
    // are.
    if (m_glyphs.size() <= index)
        m_glyphs.resize(index + 1);
    auto& glyphs = m_glyphs[index];
    if (!glyphs) {
        glyphs = std::make_unique<Glyphs>();
        // Space and control characters keep an empty mask, which Draw skips while still moving on
        // by their width.
        for (int c = 0x21; c < 0x7F; ++c) {
            char text = static_cast<char>(c);
            (*glyphs)[c] = m_backend->RenderText({ &text, 1 }, scale);
        }
    }
    // Needs a character below 0x80, which Draw ensures through IsPlain.
    return (*glyphs)[character];
}

void FontFace::Draw(
    Surface& surface, std::span<const CRect> clip, CPoint at, int scale, std::string_view text, COLORREF color) const
{
    std::lock_guard lock(mutex);
    std::uint32_t pixel = ToPixel(color);
    auto blend = [&](const TextMask& mask, int x) {
        if (mask.coverage.empty())
            return;
        for (auto& part : clip)
            BlendMask(surface, part, { x + mask.origin.x, at.y + mask.origin.y }, mask.coverage.data(), mask.width,
                mask.height, pixel);
    };
    // Rotated text does not run along x, so it cannot be put together from glyphs side by side.
    if (m_isRotated || !IsPlain(text)) {
        blend(Cache().Find({ m_backend.get(), scale, text }), at.x);
        return;
    }
    int x = at.x;
    for (char character : text) {
        blend(Glyph(character, scale), x);
        // Advances are measured at scale 1: a width of 7 moves on by 14 pixels at scale 2.
        x += Advance(static_cast<unsigned char>(character)) * scale;
    }
}
