/*
 * Writes printf-like texts from arguments that carry their own types. Formatter copies plain text
 * up to each '%', parses the specifier behind it and appends the next argument; the argument's
 * type picks the way of writing and the letter only refines it, so a letter that does not fit does
 * no harm. Numbers try std::to_chars first and fall back to snprintf, while texts are cut and
 * padded by columns. All parts append to one result and share the index of the next argument,
 * which '*' advances too.
 */
#include "platform/text/format.h"

#include "platform/text/mbcs.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>

namespace {

// What stands between '%' and its letter.
struct Specifier {
    std::string flags;
    int width = 0;
    // Negative means that none was given, which snprintf understands in the same way.
    int precision = -1;
    // Stays 0 when no known letter follows; AppendSpecifier then writes the '%' as text.
    char letter = 0;
    std::size_t end = 0; // behind the letter
};

// Limits width and precision, so that no format or '*' argument can ask for an enormous text. It
// also keeps ParseNumber from overflowing: its value never exceeds 10000 * 10 + 9 before it is
// cut.
constexpr int WidestField = 10000;

bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}

class Formatter {
public:
    Formatter(std::string_view format, std::span<const FormatArgument> arguments)
        : m_format(format)
        , m_arguments(arguments)
    {
    }

    std::string Run()
    {
        std::size_t at = 0;
        while (at < m_format.size()) {
            auto percent = std::min(m_format.find('%', at), m_format.size());
            m_result.append(m_format, at, percent - at);
            if (percent == m_format.size())
                break;
            at = AppendSpecifier(percent);
        }
        // Moves the result out, so a Formatter runs only once.
        return std::move(m_result);
    }

private:
    // Returns where the text goes on. What is no specifier, or has no argument left, stays as it stands.
    std::size_t AppendSpecifier(std::size_t percent)
    {
        if (m_format.substr(percent, 2) == "%%") {
            m_result += '%';
            return percent + 2;
        }
        // Parse may use up arguments for '*', and they are given back if the specifier fails.
        // "%*d" with a single argument takes it as the width, finds none for the 'd', and so
        // prints "%*d" unchanged.
        auto firstArgument = m_next;
        auto specifier = Parse(percent + 1);
        if (!specifier.letter || m_next >= m_arguments.size()) {
            m_next = firstArgument;
            m_result += '%';
            return percent + 1;
        }
        AppendArgument(specifier, m_arguments[m_next++]);
        return specifier.end;
    }

    Specifier Parse(std::size_t at)
    {
        Specifier result;
        // Yields 0 at the end of the text, so a format that stops in the middle of a specifier
        // ends up without a letter.
        auto current = [&] { return at < m_format.size() ? m_format[at] : '\0'; };
        while (current() && std::string_view("-+ #0").find(current()) != std::string_view::npos)
            result.flags += m_format[at++];
        result.width = ParseNumber(at);
        // Only '*' can give a negative width: -8 means eight columns, aligned left.
        if (result.width < 0) {
            result.flags += '-';
            result.width = -result.width;
        }
        // A '.' without digits means precision 0; a negative one from '*' counts as none.
        if (current() == '.')
            result.precision = std::max(ParseNumber(++at), -1);
        // Must come before the loop below, which would take the 'I' alone and leave a digit where
        // the letter is expected.
        if (m_format.substr(at, 3) == "I64" || m_format.substr(at, 3) == "I32")
            at += 3;
        // Sizes are skipped without effect, because each argument knows its own.
        while (current() && std::string_view("hlLqjztwI").find(current()) != std::string_view::npos)
            ++at;
        if (current() && std::string_view("diuoxXcCsSfFeEgGaAp").find(current()) != std::string_view::npos)
            result.letter = current();
        result.end = at + 1;
        return result;
    }

    int ParseNumber(std::size_t& at)
    {
        if (at < m_format.size() && m_format[at] == '*') {
            ++at;
            auto* value = m_next < m_arguments.size() ? std::get_if<long long>(&m_arguments[m_next].Get()) : nullptr;
            // Advances even when no argument is left, so that AppendSpecifier sees the shortage.
            // An argument that is no signed integer is used up as well and counts as 0.
            ++m_next;
            return value ? static_cast<int>(std::clamp<long long>(*value, -WidestField, WidestField)) : 0;
        }
        int value = 0;
        for (; at < m_format.size() && IsDigit(m_format[at]); ++at)
            value = std::min(value * 10 + (m_format[at] - '0'), WidestField);
        return value;
    }

    void AppendArgument(const Specifier& specifier, const FormatArgument& argument)
    {
        auto& value = argument.Get();
        if (auto* text = std::get_if<std::string_view>(&value))
            return AppendText(specifier, *text);
        if (auto* pointer = std::get_if<const void*>(&value))
            return AppendPrinted(specifier, "p", *pointer);
        if (auto* real = std::get_if<double>(&value))
            return AppendReal(specifier, *real);
        AppendInteger(specifier, argument);
    }

    void AppendInteger(const Specifier& specifier, const FormatArgument& argument)
    {
        auto* asSigned = std::get_if<long long>(&argument.Get());
        auto bits
            = asSigned ? static_cast<unsigned long long>(*asSigned) : std::get<unsigned long long>(argument.Get());
        switch (specifier.letter) {
        case 'x':
        case 'X':
        case 'o':
            // A negative value was widened to 64 bits with its sign, so the bits above its own
            // size are cleared: an int of -1 prints ffffffff, not sixteen digits. Eight-byte
            // values skip this, as a shift by 64 is undefined.
            if (argument.Size() < sizeof bits)
                bits &= (1ULL << (8 * argument.Size())) - 1;
            return AppendPrinted(specifier, std::string("ll") + specifier.letter, bits);
        case 'c':
        case 'C':
            return AppendText(specifier, ToCharacter(bits, argument.Size()));
        case 's':
        case 'S':
            // A single signed byte under %s is taken as a character; other integers go on to be
            // printed as decimal numbers.
            if (asSigned && argument.Size() == 1)
                return AppendText(specifier, ToCharacter(bits, 1));
            break;
        default:
            if (IsRealLetter(specifier.letter))
                return AppendReal(specifier, asSigned ? static_cast<double>(*asSigned) : static_cast<double>(bits));
        }
        // A precision sets the least number of digits for integers, which only snprintf handles
        // here.
        if (specifier.precision < 0 && (asSigned ? AppendPlain(specifier, *asSigned) : AppendPlain(specifier, bits)))
            return;
        if (asSigned)
            AppendPrinted(specifier, "lld", *asSigned);
        else
            AppendPrinted(specifier, "llu", bits);
    }

    void AppendReal(const Specifier& specifier, double value)
    {
        if (IsRealLetter(specifier.letter)) {
            constexpr int UsualPrecision = 6;
            auto start = m_result.size();
            // Infinity and NaN are left to snprintf, which does not fill them up with zeros.
            bool isPlain = specifier.letter == 'f' && std::isfinite(value);
            int precision = specifier.precision < 0 ? UsualPrecision : specifier.precision;
            if (!isPlain || !AppendPlain(specifier, value, std::chars_format::fixed, precision))
                AppendPrinted(specifier, std::string(1, specifier.letter), value);
            // Looks at the written digits rather than the value, since rounding can make a zero:
            // -0.001 under %.2f gives "-0.00". It is then taken back and written again from 0.0,
            // which also keeps the width right.
            bool isZero = std::isfinite(value) && m_result.find_first_of("123456789", start) == std::string::npos;
            if (!isZero || !std::signbit(value))
                return;
            m_result.resize(start); // nobody reads "-0.00"
            return AppendPrinted(specifier, std::string(1, specifier.letter), 0.0);
        }
        // The letter asks for no real number, as in %d with a double: the shortest digits that
        // read back as the same value are written. They need at most 24 characters.
        char plain[32];
        auto end = std::to_chars(plain, plain + sizeof plain, value).ptr;
        Pad(specifier, std::string_view(plain, static_cast<std::size_t>(end - plain)));
    }

    void AppendText(const Specifier& specifier, std::string_view text)
    {
        bool isText = std::string_view("sScC").find(specifier.letter) != std::string_view::npos;
        // The precision counts columns and applies to text letters only; a text that meets %.2f is
        // not cut.
        if (isText && specifier.precision >= 0)
            Pad(specifier, MbLeft(text, specifier.precision));
        else
            Pad(specifier, text);
    }

    // Widths of texts count as columns do: a Chinese character takes two.
    void Pad(const Specifier& specifier, std::string_view text)
    {
        // "%6s" with two Chinese characters adds two blanks, though the text already has six
        // bytes.
        std::string blanks(static_cast<std::size_t>(std::max(0, specifier.width - MbLen(text))), ' ');
        bool isLeft = specifier.flags.find('-') != std::string::npos;
        if (isLeft)
            m_result.append(text).append(blanks);
        else
            m_result.append(blanks).append(text);
    }

    // Nearly all numbers, as snprintf writes them, in a fraction of its time. False: this one is for snprintf.
    template <class Value, class... Style> bool AppendPlain(const Specifier& specifier, Value value, Style... style)
    {
        // Handles no flags or a lone '0'. Whenever it returns false it has appended nothing, so
        // the caller can go straight on to AppendPrinted.
        bool hasZeros = specifier.flags == "0";
        if (!specifier.flags.empty() && !hasZeros)
            return false;
        char buffer[64];
        auto [end, error] = std::to_chars(buffer, std::end(buffer), value, style...);
        // A large real number in fixed notation can need more than the buffer holds, for instance
        // 1e300.
        if (error != std::errc())
            return false;
        std::string_view digits(buffer, static_cast<std::size_t>(end - buffer));
        auto missing = static_cast<std::size_t>(std::max<std::ptrdiff_t>(0, specifier.width - (end - buffer)));
        // The sign goes before the zeros but counts in the width: "%05d" of -42 lacks two
        // characters and becomes "-0042".
        if (hasZeros && digits.front() == '-') {
            m_result += '-';
            digits.remove_prefix(1);
        }
        m_result.append(missing, hasZeros ? '0' : ' ').append(digits);
        return true;
    }

    template <class Value> void AppendPrinted(const Specifier& specifier, const std::string& letters, Value value)
    {
        // Width and precision are passed as arguments, and `letters` must match the type of
        // `value`, since snprintf cannot check it.
        auto format = "%" + specifier.flags + "*.*" + letters;
        auto length = std::snprintf(nullptr, 0, format.c_str(), specifier.width, specifier.precision, value);
        if (length < 0)
            return;
        auto start = m_result.size();
        // One more than the length, for the zero that snprintf puts at the end; pop_back removes
        // it again.
        m_result.resize(start + static_cast<std::size_t>(length) + 1);
        std::snprintf(m_result.data() + start, static_cast<std::size_t>(length) + 1, format.c_str(), specifier.width,
            specifier.precision, value);
        m_result.pop_back();
    }

    static std::string ToCharacter(unsigned long long value, std::size_t size)
    {
        std::string text;
        // A single byte is kept as it is, as it may be part of a UTF-8 sequence that is printed
        // byte by byte. Wider values are code points.
        if (size == 1)
            text += static_cast<char>(value);
        else
            AppendCharacter(text, static_cast<char32_t>(value));
        return text;
    }

    static bool IsRealLetter(char letter)
    {
        return std::string_view("fFeEgGaA").find(letter) != std::string_view::npos;
    }

    std::string_view m_format;
    std::span<const FormatArgument> m_arguments;
    // The first argument not yet used, by a specifier or by a '*'.
    std::size_t m_next = 0;
    std::string m_result;
};

}

std::string FormatText(std::string_view format, std::span<const FormatArgument> arguments)
{
    return Formatter(format, arguments).Run();
}
