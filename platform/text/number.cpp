/*
 * Brings numbers and codes that were typed or pasted into plain ASCII writing. Text is narrowed
 * character by character; ToPlainNumber then trims it, drops a leading plus and the thousands
 * commas, and hands back the typed text if something other than digits, points and minuses is
 * left. ReadNumber first parses the text as it stands and takes that longer way only when this
 * fails.
 */
#include "platform/text/number.h"

#include "platform/text/mbcs.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

constexpr char32_t FirstWide = 0xFF01, LastWide = 0xFF5E; // as '!' to '~'
constexpr char32_t WideSpace = 0x3000, HardSpace = 0xA0, FullStop = 0x3002, MinusSign = 0x2212;

char32_t ToNarrow(char32_t character)
{
    // '５' is U+FF15, 0x14 behind the first wide character; '!' is 0x21, and 0x21 + 0x14 = 0x35 is
    // '5'.
    if (character >= FirstWide && character <= LastWide)
        return character - FirstWide + '!';
    if (character == WideSpace || character == HardSpace)
        return ' ';
    return character == FullStop ? '.' : character == MinusSign ? '-' : character;
}

bool IsNumberDigit(char character)
{
    return character >= '0' && character <= '9';
}

// Commas only part thousands.
std::optional<std::string> WithoutThousands(std::string_view text)
{
    std::string plain;
    // Without a point, find gives npos and the end of the text takes its place.
    auto point = std::min(text.size(), text.find('.'));
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Groups are counted back from the point, three digits and a comma each, so the distance
        // must be a multiple of four. In "1,234,567" the commas at 1 and 5 are 8 and 4 from the
        // end; in "2,5" the distance is 2 and the whole text is refused.
        if (text[i] != ',')
            plain += text[i];
        else if (i == 0 || !IsNumberDigit(text[i - 1]) || i > point || (point - i) % 4)
            return {};
    }
    return plain;
}

std::optional<double> ReadPlain(std::string_view text)
{
    double number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // from_chars stops quietly at the first character it can't use, so "12張" shows only in the end
    // pointer. It also accepts "nan" and "inf", which isfinite turns away.
    bool isWhole = error == std::errc() && end == text.data() + text.size() && std::isfinite(number);
    return isWhole ? std::optional(number) : std::nullopt;
}

}

CString ToPlainNumber(std::string_view typed)
{
    std::string narrow;
    for (std::size_t at = 0; at < typed.size();)
        AppendCharacter(narrow, ToNarrow(NextCharacter(typed, at)));
    auto text = CString(narrow).Trim();
    // The plus stays in "+-3"; without it the text would be read as -3.
    if (text.GetLength() > 1 && text[0] == '+' && text[1] != '-')
        text = text.Mid(1);
    auto plain = WithoutThousands(text);
    auto isOfNumber = [](char each) { return IsNumberDigit(each) || each == '.' || each == '-'; };
    // Only the characters are checked, not their order: "." and "1-2" pass here, and IsPlainNumber
    // or ReadPlain must still judge the result.
    return plain && std::ranges::all_of(*plain, isOfNumber) ? CString(*plain) : CString(typed);
}

CString ToPlainCodes(std::string_view typed)
{
    std::string text, word, narrow;
    auto endWord = [&] {
        // A word is narrowed as a whole or not at all, so the wide letter in "深發展Ａ" survives
        // beside its ideographs.
        bool isCode = std::ranges::all_of(narrow, [](unsigned char each) { return each < 0x80; });
        text += isCode ? narrow : word;
        word.clear();
        narrow.clear();
    };
    for (std::size_t at = 0; at < typed.size();) {
        auto character = NextCharacter(typed, at), plain = ToNarrow(character);
        if (plain == ' ') {
            endWord();
            text += ' ';
            continue;
        }
        AppendCharacter(word, character);
        AppendCharacter(narrow, plain);
    }
    // The last word has no blank behind it that would have ended it.
    endWord();
    return CString(text).Trim();
}

bool IsPlainNumber(std::string_view text)
{
    // The bool counts as 1 or 0 characters, so one minus at most is skipped.
    text.remove_prefix(text.starts_with('-'));
    return std::ranges::any_of(text, IsNumberDigit) && std::ranges::count(text, '.') <= 1
        && std::ranges::all_of(text, [](char each) { return IsNumberDigit(each) || each == '.'; });
}

std::optional<double> ReadNumber(std::string_view text)
{
    auto number = ReadPlain(text);
    return number ? number : ReadPlain(ToPlainNumber(text));
}
