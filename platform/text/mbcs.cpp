/*
 * Converts between UTF-8 and the Chinese character sets Big5 and GBK, and measures, cuts and
 * compares UTF-8 texts. NextCharacter and AppendCharacter read and write single code points, and
 * nearly everything else is built on them. Big5 goes through the tables of CodePage950, which are
 * filled once from the system's iconv and then only read; GBK calls iconv for each text. Broken
 * input becomes the replacement character, and what a target set lacks becomes a numeric
 * reference, except in ToBig5Exact, which gives no result then.
 */
#include "platform/text/mbcs.h"

#include "platform/base/assert.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <iconv.h>
#include <utility>

namespace {

constexpr char32_t Replacement = 0xFFFD;

// ---- The system's converter, one character or text at a time -----------------------------------------------------

class Converter {
public:
    Converter(const char* to, const char* from)
        : m_handle(iconv_open(to, from))
    {
        ASSERT(m_handle != reinterpret_cast<iconv_t>(-1)); // the C library comes with these character sets
    }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;
    ~Converter() { iconv_close(m_handle); }

    // Converts as much as it can of `input`, which moves on.
    std::string Convert(std::string_view& input)
    {
        std::string result;
        // Puts the converter back to its initial state, so that nothing remains from a text that
        // stopped halfway.
        iconv(m_handle, nullptr, nullptr, nullptr, nullptr);
        auto* from = const_cast<char*>(input.data());
        auto left = input.size();
        std::array<char, 1024> buffer;
        while (left > 0) {
            auto* to = buffer.data();
            auto room = buffer.size();
            auto status = iconv(m_handle, &from, &left, &to, &room);
            result.append(buffer.data(), buffer.size() - room);
            // E2BIG only means that the buffer is full, and the loop goes on with an empty one.
            // Any other error leaves `from` at the sequence that cannot be converted.
            if (status == static_cast<std::size_t>(-1) && errno != E2BIG)
                break;
        }
        // What remains begins with the character that stopped the conversion; an empty rest tells
        // the caller that all was converted.
        input.remove_prefix(input.size() - left);
        return result;
    }

private:
    iconv_t m_handle;
};

// The only character of a text, or 0.
char32_t SingleCharacter(std::string_view utf8)
{
    std::size_t end = 0;
    auto character = utf8.empty() ? 0 : NextCharacter(utf8, end);
    // A text of several characters ends behind the first one and gives 0.
    return end == utf8.size() ? character : 0;
}

// ---- Code page 950 ------------------------------------------------------------------------------------------------

constexpr int FirstLead = 0x81;
constexpr int LastLead = 0xFE;

constexpr bool IsTrail(unsigned char byte)
{
    return (byte >= 0x40 && byte <= 0x7E) || (byte >= 0xA1 && byte <= 0xFE);
}
// 63 trail bytes from 0x40 to 0x7E and 94 from 0xA1 to 0xFE.
constexpr int TrailsOfLead = 157;
constexpr int TrailIndex(int trail)
{
    // Closes the gap between the two ranges: 0x7E gives 62 and 0xA1 gives 63.
    return trail <= 0x7E ? trail - 0x40 : trail - 0xA1 + 63;
}

// The four ranges that users fill with characters of their own, as private code points.
char32_t PrivateCharacter(int lead, int trail)
{
    struct Range {
        int firstLead;
        int lastLead;
        char32_t start;
    };
    // The ranges follow each other without a gap in the private area: five leads of 157 characters
    // are 0x311, so the second starts at 0xE311; the 19 leads of that one lead to 0xEEB8, and the
    // 13 of the third to 0xF6B1, where the last range below begins.
    constexpr Range ranges[] = { { 0xFA, 0xFE, 0xE000 }, { 0x8E, 0xA0, 0xE311 }, { 0x81, 0x8D, 0xEEB8 } };
    for (auto& range : ranges) {
        if (lead >= range.firstLead && lead <= range.lastLead)
            return range.start + static_cast<char32_t>((lead - range.firstLead) * TrailsOfLead + TrailIndex(trail));
    }
    if (lead < 0xC6 || lead > 0xC8 || (lead == 0xC6 && trail < 0xA1))
        return 0;
    // This range starts in the middle of a lead, so the index of 0xA1 is taken off: C6A1 gives
    // 0xF6B1, and C740 gives 0xF6B1 + 157 - 63 = 0xF70F.
    return 0xF6B1 + static_cast<char32_t>((lead - 0xC6) * TrailsOfLead + TrailIndex(trail) - TrailIndex(0xA1));
}

// Both directions as plain arrays: names are converted and compared by the thousand.
class CodePage950 {
public:
    static const CodePage950& Get()
    {
        static const auto* table = new CodePage950; // static objects write their files to the very end
        return *table;
    }

    CodePage950()
    {
        Converter standard("UTF-8", "CP950");
        ForEachCode([&](WORD code, const char* bytes) {
            std::string_view input(bytes, 2);
            auto character = SingleCharacter(standard.Convert(input));
            Add(code, character ? character : PrivateCharacter(HIBYTE(code), LOBYTE(code)));
        });
        // These two characters stand twice in the code page; the later place is the one that is written.
        m_codes[U'十'] = 0xA451;
        m_codes[U'卅'] = 0xA4CA;
        // Needs the standard characters in place, as it adds only those that have no code yet.
        AddKana();
        // Bytes 0x80 and 0xFF stand alone in the code page. FromBig5 reads them as these same two
        // characters, so both survive the way there and back.
        m_codes[0x80] = 0x80;
        m_codes[0xF8F8] = 0xFF;
    }

    // The lead must lie in 0x81 to 0xFE and the trail must pass IsTrail, or the index misses the
    // array. Gives 0 for a pair without a character.
    char32_t Decode(unsigned char lead, unsigned char trail) const { return m_characters[Index(lead, trail)]; }
    // 0 when the code page lacks the character; below 0x100: one byte.
    WORD Encode(char32_t character) const { return character < m_codes.size() ? m_codes[character] : 0; }

private:
    static std::size_t Index(int lead, int trail)
    {
        // Runs from 0 for 8140 to 125 * 157 + 156 = 19781 for FEFE, the last place of the array.
        return static_cast<std::size_t>((lead - FirstLead) * TrailsOfLead + TrailIndex(trail));
    }

    template <class Visitor> static void ForEachCode(Visitor visit)
    {
        // Codes come in ascending order, on which Add relies when a character stands twice.
        for (int lead = FirstLead; lead <= LastLead; ++lead) {
            for (int trail = 0x40; trail <= 0xFE; ++trail) {
                const char bytes[] = { static_cast<char>(lead), static_cast<char>(trail) };
                if (IsTrail(static_cast<unsigned char>(trail)))
                    visit(static_cast<WORD>(lead << 8 | trail), bytes);
            }
        }
    }

    void Add(WORD code, char32_t character)
    {
        m_characters[Index(HIBYTE(code), LOBYTE(code))] = static_cast<char16_t>(character);
        // The first code of a character stays the one that is written; later ones are only read.
        // The character must be below 0x10000.
        if (character && !m_codes[character])
            m_codes[character] = code;
    }

    // Kana, circled numbers and signs that every system in Taiwan keeps in the private range from C6A1 on. They are
    // read as what they show; a code whose sign exists elsewhere in the page keeps its private character, so that every
    // text goes back to the same bytes.
    void AddKana()
    {
        Converter extended("UTF-8", "BIG5-HKSCS");
        ForEachCode([&](WORD code, const char* bytes) {
            if (code < 0xC6A1 || code > 0xC8FE)
                return;
            std::string_view input(bytes, 2);
            auto character = SingleCharacter(extended.Convert(input));
            bool isPrivate = character >= 0xE000 && character < 0xF900;
            // Add replaces what the code is read as, but the private character keeps its entry in
            // m_codes, so texts that already hold it are still written to the same code.
            if (character && character < m_codes.size() && !isPrivate && !m_codes[character])
                Add(code, character);
        });
    }

    // By Index of the code, and below it by character; 0 means that there is no counterpart.
    std::array<char16_t, TrailsOfLead*(LastLead - FirstLead + 1)> m_characters {};
    std::array<WORD, 0x10000> m_codes {};
};

// What a text is ordered by: Big5 bytes, ASCII letters without case, and behind them what Big5 lacks.
char32_t SortKey(char32_t character)
{
    if (character >= U'A' && character <= U'Z')
        return character + (U'a' - U'A');
    if (character < 0x80)
        return character;
    auto code = CodePage950::Get().Encode(character);
    // Codes have 16 bits, so adding 0x10000 puts every character without one behind all that have
    // one: U+1F600 gets 0x2F600.
    return code ? code : 0x10000 + character;
}

void AppendReference(std::string& text, char32_t character)
{
    // In decimal, as HTML writes it: U+1F600 becomes "&#128512;".
    text += "&#" + std::to_string(static_cast<std::uint32_t>(character)) + ";";
}

// How many bytes at its start are ASCII; eight at a time.
std::size_t CountAscii(std::string_view text)
{
    std::size_t count = 0;
    for (std::uint64_t eight; count + sizeof eight <= text.size(); count += sizeof eight) {
        // Copied because the text may start at any address; the mask then tests the top bit of all
        // eight bytes at once.
        std::memcpy(&eight, text.data() + count, sizeof eight);
        if (eight & 0x8080808080808080)
            break;
    }
    // Finds the exact place within the eight bytes that stopped the loop above, and counts the
    // last bytes of a text, which are fewer than eight.
    while (count < text.size() && static_cast<signed char>(text[count]) >= 0)
        ++count;
    return count;
}

bool IsAscii(std::string_view text)
{
    return CountAscii(text) == text.size();
}

// Converts to Big5 and calls `missing` for every character that it lacks; false from there ends it.
template <class Missing> std::string EncodeBig5(std::string_view utf8, Missing missing)
{
    if (IsAscii(utf8))
        return std::string(utf8);
    auto& page = CodePage950::Get();
    std::string result;
    result.reserve(utf8.size());
    for (std::size_t at = 0; at < utf8.size();) {
        auto character = NextCharacter(utf8, at);
        auto code = character < 0x80 ? static_cast<WORD>(character) : page.Encode(character);
        // The zero character has code 0 too but is not missing; it is written as a zero byte.
        if (!code && character) {
            if (!missing(result, character))
                break;
            continue;
        }
        if (code > 0xFF)
            result += static_cast<char>(HIBYTE(code));
        result += static_cast<char>(LOBYTE(code));
    }
    return result;
}

}

// ---- UTF-8 --------------------------------------------------------------------------------------------------------

char32_t NextCharacter(std::string_view text, std::size_t& position)
{
    // Behind the end it yields 0, which is no continuation byte, so a sequence that is cut off
    // counts as broken and nothing is read outside the text.
    auto byte = [&](std::size_t at) { return at < text.size() ? static_cast<unsigned char>(text[at]) : 0U; };
    auto first = byte(position);
    if (first < 0x80) {
        ++position;
        return first;
    }

    // The smallest character that needs each length. Anything less is an overlong form and is
    // refused: C0 80 would decode to 0.
    constexpr char32_t smallest[] = { 0, 0, 0x80, 0x800, 0x10000 };
    std::size_t length = first >= 0xF0 && first < 0xF8 ? 4
        : first >= 0xE0 && first < 0xF0                ? 3
        : first >= 0xC0 && first < 0xE0                ? 2
                                                       : 0;
    // Keeps the bits of the lead byte that belong to the character. E4 B8 AD has length 3 and mask
    // 0x0F: 4, then 0x138, then 0x4E2D.
    char32_t character = length ? first & (0x7FU >> length) : 0;
    for (std::size_t i = 1; i < length; ++i) {
        auto next = byte(position + i);
        // Marks the sequence as broken and ends the loop as well.
        if ((next & 0xC0) != 0x80)
            length = 0;
        character = character << 6 | (next & 0x3F);
    }
    bool isSurrogate = character >= 0xD800 && character < 0xE000;
    if (length == 0 || character < smallest[length] || character > 0x10FFFF || isSurrogate) {
        // Moves by a single byte, however long the sequence claimed to be, so that a sound
        // character right behind a broken lead is still read. Callers also rely on every call
        // moving on.
        ++position;
        return Replacement;
    }
    position += length;
    return character;
}

void AppendCharacter(std::string& text, char32_t character)
{
    // Surrogates and values beyond Unicode have no valid UTF-8 form.
    if (character > 0x10FFFF || (character >= 0xD800 && character < 0xE000))
        character = Replacement;
    auto append = [&](char32_t bits) { text += static_cast<char>(bits); };
    if (character < 0x80)
        return append(character);
    if (character < 0x800)
        append(0xC0 | character >> 6);
    else if (character < 0x10000) {
        append(0xE0 | character >> 12);
        append(0x80 | (character >> 6 & 0x3F));
    } else {
        append(0xF0 | character >> 18);
        append(0x80 | (character >> 12 & 0x3F));
        append(0x80 | (character >> 6 & 0x3F));
    }
    // The last byte of every form longer than one.
    append(0x80 | (character & 0x3F));
}

bool IsValidUtf8(std::string_view text)
{
    constexpr std::string_view replacement = "\xEF\xBF\xBD";
    for (std::size_t at = 0; at < text.size();) {
        auto start = at;
        // NextCharacter gives the same value for broken bytes and for a genuine U+FFFD; only the
        // latter stands in the text as these three bytes.
        if (NextCharacter(text, at) == Replacement && text.substr(start, at - start) != replacement)
            return false;
    }
    return true;
}

// ---- Lengths, order -----------------------------------------------------------------------------------------------

int MbLen(std::string_view text)
{
    int units = 0;
    // One column for ASCII and two for everything else, a broken byte included.
    for (std::size_t at = 0; at < text.size();)
        units += NextCharacter(text, at) < 0x80 ? 1 : 2;
    return units;
}

CString MbLeft(std::string_view text, int units)
{
    std::size_t end = 0;
    for (std::size_t at = 0; at < text.size();) {
        units -= NextCharacter(text, at) < 0x80 ? 1 : 2;
        if (units < 0)
            break;
        // Moves only behind a character that fits whole: two units of "a中" give "a", as the second
        // character would need a third. Zero or negative units give an empty text.
        end = at;
    }
    return text.substr(0, end);
}

int MbCompareNoCase(std::string_view a, std::string_view b)
{
    std::size_t atA = 0;
    std::size_t atB = 0;
    while (atA < a.size() && atB < b.size()) {
        auto keyA = SortKey(NextCharacter(a, atA));
        auto keyB = SortKey(NextCharacter(b, atB));
        if (keyA != keyB)
            return keyA < keyB ? -1 : 1;
    }
    // One text has ended: the one with characters left is the greater, and 0 means that both ended
    // together.
    return (atA < a.size()) - (atB < b.size());
}

void CopyFixed(char* destination, std::size_t size, std::string_view text)
{
    if (size == 0)
        return;
    auto length = std::min(text.size(), size - 1);
    // Steps back while the first byte left out is a continuation byte, so no character is split.
    // For "a中" in three bytes, the length goes from 2 to 1 and only "a" is copied.
    while (length > 0 && length < text.size() && (text[length] & 0xC0) == 0x80)
        --length;
    std::memcpy(destination, text.data(), length);
    // Clears the whole rest, so the field ends with at least one zero and keeps nothing of its
    // former content.
    std::memset(destination + length, 0, size - length);
}

// ---- Big5, GBK ----------------------------------------------------------------------------------------------------

std::string ToBig5(std::string_view utf8)
{
    return EncodeBig5(utf8, [](std::string& text, char32_t character) {
        AppendReference(text, character);
        return true;
    });
}

std::optional<std::string> ToBig5Exact(std::string_view utf8)
{
    bool isWhole = true;
    // The assignment notes the loss and, being false, also ends the conversion at the first
    // missing character.
    auto result = EncodeBig5(utf8, [&](std::string&, char32_t) { return isWhole = false; });
    return isWhole ? std::optional(std::move(result)) : std::nullopt;
}

CString FromBig5(std::string_view big5)
{
    if (IsAscii(big5))
        return big5;
    auto& page = CodePage950::Get();
    std::string result;
    // Two bytes of Big5 become at most three of UTF-8.
    result.reserve(big5.size() * 3 / 2);
    for (std::size_t at = 0; at < big5.size(); ++at) {
        auto first = static_cast<unsigned char>(big5[at]);
        // A lead at the very end gets 0, which is no trail, and is handled as a broken pair.
        auto second = at + 1 < big5.size() ? static_cast<unsigned char>(big5[at + 1]) : 0;
        if (first < 0x80) { // most of a document
            auto length = CountAscii(big5.substr(at));
            result.append(big5, at, length);
            // The loop itself adds the last one.
            at += length - 1;
        } else if (first == 0x80) {
            AppendCharacter(result, first);
        } else if (first == 0xFF) {
            AppendCharacter(result, 0xF8F8);
        } else if (!IsTrail(static_cast<unsigned char>(second))) {
            AppendCharacter(result, Replacement); // a broken pair takes no ASCII character with it
        } else {
            auto character = page.Decode(first, static_cast<unsigned char>(second));
            // A well-formed pair without a character is used up whole, unlike a broken one.
            AppendCharacter(result, character ? character : Replacement);
            ++at;
        }
    }
    return result;
}

std::string ToGbk(std::string_view utf8)
{
    Converter converter("GBK", "UTF-8");
    std::string result;
    while (!utf8.empty()) {
        result += converter.Convert(utf8);
        if (utf8.empty())
            break;
        // Conversion stopped at a character that GBK lacks or at a broken byte. NextCharacter
        // tells how many bytes to leave out, at least one, so the loop comes to an end.
        std::size_t length = 0;
        AppendReference(result, NextCharacter(utf8, length));
        utf8.remove_prefix(length);
    }
    return result;
}

CString FromGbk(std::string_view gbk)
{
    Converter converter("UTF-8", "GBK");
    std::string result;
    while (!gbk.empty()) {
        result += converter.Convert(gbk);
        if (gbk.empty())
            break;
        // Gives up one byte for each replacement and tries again from the next, which may begin a
        // valid character.
        AppendCharacter(result, Replacement);
        gbk.remove_prefix(1);
    }
    return result;
}
