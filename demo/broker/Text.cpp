/*
 * Converts text between UTF-8 and code page 950 and holds the URL, splitting and matching helpers
 * that form parsing rests on. FromBig5 and ToBig5 run the same conversion loop and differ in what
 * they put in place of text that cannot be converted. A form body passes through Split, UrlDecode
 * and FromBig5 in that order, so escaped separators stay inside their field and escaped bytes are
 * joined before they are read as characters. Each thread has its own converters, so calls need no
 * lock.
 */
#include "demo/broker/Text.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <iconv.h>

namespace broker {

namespace {

// Owns one iconv handle; copying is barred because two owners would close it twice.
class Converter {
public:
    Converter(const char* to, const char* from)
        : m_handle(iconv_open(to, from))
    {
    }
    ~Converter() { iconv_close(m_handle); }
    Converter(const Converter&) = delete;

    // Calls `onBad` with the rest of the text at each unconvertible place; it answers how many bytes to pass over.
    template <class OnBad> std::string Convert(std::string_view text, OnBad onBad)
    {
        std::string result;
        result.reserve(text.size());
        auto* in = const_cast<char*>(text.data());
        std::size_t left = text.size();
        // Each round copies an ASCII run, converts at most 32 bytes behind it and goes on where
        // iconv stopped. That is the start of a character, so the second byte of a Big5 pair,
        // which may lie in the ASCII range, is not taken for a letter.
        while (left) {
            // ASCII is the same on both sides, and most of a page.
            auto* other = std::find_if(in, in + left, [](unsigned char c) { return c >= 0x80; });
            result.append(in, other);
            left -= std::size_t(other - in);
            in = other;

            char buffer[4 * PieceBytes];
            char* out = buffer;
            std::size_t space = sizeof buffer;
            std::size_t piece = std::min(left, PieceBytes), beyond = left - piece;
            bool hasStopped = iconv(m_handle, &in, &piece, &out, &space) == std::size_t(-1);
            bool isBad = hasStopped && !(errno == EINVAL && beyond); // a piece may end within a character
            left = piece + beyond;
            result.append(buffer, out);
            if (!isBad)
                continue;
            // Passing over at least one byte keeps the loop moving, and the upper bound keeps a
            // character cut off at the end from leading past the text.
            std::size_t skip = std::min(left, std::max<std::size_t>(1, onBad(std::string_view(in, left), result)));
            in += skip;
            left -= skip;
        }
        return result;
    }

private:
    static constexpr std::size_t PieceBytes = 32;

    iconv_t m_handle;
};

// Continuation bytes (0x80 to 0xbf) count as 1, so after a stray one reading resumes at the very
// next byte.
std::size_t CharacterLength(unsigned char first)
{
    return first < 0xc0 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : 4;
}

// The lead byte gives its low bits and each further byte six more: C3 A9 has length 2, so 3 << 6 |
// 0x29 = 233. A stray or cut-off byte yields the code of "?".
unsigned CodePoint(std::string_view text)
{
    std::size_t length = std::min(CharacterLength(text[0]), text.size());
    if (length == 1)
        return '?';
    unsigned code = (unsigned char)text[0] & (0x7f >> length);
    for (std::size_t i = 1; i < length; ++i)
        code = code << 6 | ((unsigned char)text[i] & 0x3f);
    return code;
}

int HexDigit(char c)
{
    return c >= '0' && c <= '9' ? c - '0'
        : c >= 'A' && c <= 'F'  ? c - 'A' + 10
        : c >= 'a' && c <= 'f'  ? c - 'a' + 10
                                : -1;
}

}

std::string FromBig5(std::string_view bytes)
{
    static const Converter first("UTF-8", "CP950"); // keeps the tables loaded when threads come and go
    // An iconv handle carries conversion state, so threads cannot use one at the same time.
    thread_local Converter converter("UTF-8", "CP950");
    return converter.Convert(bytes, [](std::string_view, std::string& out) {
        out += '?';
        return 1;
    });
}

std::string ToBig5(std::string_view text, Missing missing)
{
    static const Converter first("CP950", "UTF-8");
    thread_local Converter converter("CP950", "UTF-8");
    return converter.Convert(text, [&](std::string_view rest, std::string& out) {
        out += missing == Missing::XmlReference ? "&#" + std::to_string(CodePoint(rest)) + ";" : "?";
        // Skipping the whole character leaves one mark for it instead of one for each of its
        // bytes.
        return CharacterLength(rest[0]);
    });
}

// Malformed escapes stay as they are: "%41+b%4" gives "A b%4". The result is raw bytes, still in
// the sender's encoding.
std::string UrlDecode(std::string_view text)
{
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%' && i + 2 < text.size() && HexDigit(text[i + 1]) >= 0 && HexDigit(text[i + 2]) >= 0) {
            result += char(HexDigit(text[i + 1]) << 4 | HexDigit(text[i + 2]));
            i += 2;
        } else {
            result += text[i] == '+' ? ' ' : text[i];
        }
    }
    return result;
}

std::string UrlEncode(std::string_view bytes)
{
    std::string result;
    for (unsigned char c : bytes) {
        if (std::isalnum(c) && c < 128) {
            result += char(c);
        } else if (c == ' ') {
            result += '+';
        } else {
            result += '%';
            result += "0123456789ABCDEF"[c >> 4];
            result += "0123456789ABCDEF"[c & 15];
        }
    }
    return result;
}

// A separator at the end yields a last empty part: "a&" gives "a" and "", and "&" gives two empty
// parts.
std::vector<std::string> Split(std::string_view text, char separator)
{
    std::vector<std::string> parts;
    while (!text.empty()) {
        auto end = text.find(separator);
        parts.emplace_back(text.substr(0, end));
        if (end == text.npos)
            return parts;
        text.remove_prefix(end + 1);
        if (text.empty())
            parts.emplace_back();
    }
    return parts;
}

std::string Join(const std::vector<std::string>& parts, char separator)
{
    std::string result;
    for (auto& part : parts) {
        // The first part is known by its address, so empty parts still get their separators.
        if (&part != parts.data())
            result += separator;
        result += part;
    }
    return result;
}

std::string Lower(std::string_view text)
{
    std::string result(text);
    for (char& c : result)
        c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
    return result;
}

bool MatchesPattern(std::string_view pattern, std::string_view text)
{
    if (pattern.empty())
        return text.empty();
    // A star either stands for nothing or takes one more byte and is tried again.
    if (pattern[0] == '*')
        return MatchesPattern(pattern.substr(1), text) || (!text.empty() && MatchesPattern(pattern, text.substr(1)));
    return !text.empty() && (pattern[0] == '?' || std::tolower(pattern[0]) == std::tolower(text[0]))
        && MatchesPattern(pattern.substr(1), text.substr(1));
}

// A field without "=" is kept with an empty value, so Has finds it.
Form::Form(std::string_view body)
{
    for (auto& field : Split(body, '&')) {
        auto equals = field.find('=');
        m_fields.emplace_back(FromBig5(UrlDecode(field.substr(0, equals))),
            equals == field.npos ? "" : FromBig5(UrlDecode(std::string_view(field).substr(equals + 1))));
    }
}

bool Form::Has(std::string_view name) const
{
    return std::any_of(m_fields.begin(), m_fields.end(), [&](auto& field) { return field.first == name; });
}

// The reference points into the form, or to a shared empty string, and must not outlive the form.
const std::string& Form::Get(std::string_view name) const
{
    static const std::string empty;
    for (auto& field : m_fields)
        if (field.first == name)
            return field.second;
    return empty;
}

}
