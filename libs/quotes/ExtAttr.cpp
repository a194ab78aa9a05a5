/*
 * Reads values out of attribute texts made of key="value" tokens, and builds the series name of an
 * option from two of them.
 */
#include "libs/quotes/ExtAttr.h"

bool ParseAttribute(std::string_view text, std::string_view key, CString& value)
{
    while (!text.empty()) {
        // With only blanks left the search gives npos; the minimum then empties the text instead
        // of cutting beyond its end.
        text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
        auto equals = text.find("=\"");
        auto end = equals == std::string_view::npos ? equals : text.find('"', equals + 2);
        if (end == std::string_view::npos)
            return false;
        // The whole key has to match, so V1 doesn't find V10. In V1="2027" equals is 2 and end is
        // 8, which leaves four characters from position 4. A false return leaves value untouched.
        if (text.substr(0, equals) == key) {
            value = text.substr(equals + 2, end - equals - 2);
            return true;
        }
        text.remove_prefix(end + 1);
    }
    return false;
}

CString ParseOptionSeries(std::string_view attributes)
{
    constexpr auto Monthly = "W6";
    CString kind, number;
    // V5="W" and V6="2" give "W2"; a missing or empty part gives no series, and neither does "W6",
    // in either case of the letter.
    if (!ParseAttribute(attributes, "V5", kind) || !ParseAttribute(attributes, "V6", number) || kind.IsEmpty()
        || number.IsEmpty() || (kind + number).CompareNoCase(Monthly) == 0)
        return {};
    return kind + number;
}
