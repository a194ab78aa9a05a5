/*
 * Converts Traditional to Simplified characters through a table that ICU fills on the first call.
 * ToSimplified walks the UTF-8 text, looks up the characters from U+4E00 to U+9FFF and copies the
 * bytes of the others as they are. The table is shared by later calls and stays constant.
 */
#include "platform/text/simplified.h"

#include "platform/text/mbcs.h"

#include <memory>
#include <unicode/translit.h>
#include <vector>

namespace {

constexpr char32_t FirstIdeograph = 0x4E00, EndOfIdeographs = 0xA000;

std::vector<char32_t> MakeTable()
{
    icu::UnicodeString text;
    for (auto character = FirstIdeograph; character < EndOfIdeographs; ++character)
        text.append(static_cast<char16_t>(character)).append(u'\n'); // no word is found across it
    auto error = U_ZERO_ERROR;
    std::unique_ptr<icu::Transliterator> converter(
        icu::Transliterator::createInstance("Traditional-Simplified", UTRANS_FORWARD, error));
    // If the converter can't be made, the text stays as built and the table maps each character to
    // itself.
    if (U_SUCCESS(error))
        converter->transliterate(text);
    std::vector<char32_t> table;
    // Takes the first character of each line, so entry 0 belongs to U+4E00. Behind the last line
    // break the position equals the length, which ends the loop.
    for (std::int32_t at = 0; at < text.length(); at = text.indexOf(u'\n', at) + 1)
        table.push_back(static_cast<char32_t>(text.char32At(at)));
    return table;
}

}

std::string ToSimplified(std::string_view traditional)
{
    static const auto table = MakeTable();
    std::string result;
    result.reserve(traditional.size());
    for (std::size_t at = 0; at < traditional.size();) {
        auto start = at;
        auto character = NextCharacter(traditional, at);
        if (character >= FirstIdeograph && character < EndOfIdeographs)
            AppendCharacter(result, table[character - FirstIdeograph]);
        else
            result += traditional.substr(start, at - start);
    }
    return result;
}
