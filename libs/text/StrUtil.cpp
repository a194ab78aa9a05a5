/*
 * Helpers for cutting texts, looking up attributes, grouping digits, rounding to LONG and
 * percent-encoding. They keep no state between calls. GetAttr and ConvertNumber walk a view over
 * the caller's text and drop from its front what has been read.
 */
#include "libs/text/StrUtil.h"

#include "platform/text/mbcs.h"

#include <cmath>
#include <limits>

CString CStrUtil::LoadResourceString(UINT id)
{
    CString text;
    text.LoadString(id);
    return text;
}

CString CStrUtil::TrimNumberString(const CString& text)
{
    // Without a point the zeros at the end count: "100" must not become "1".
    if (text.Find('.') < 0)
        return text;
    auto trimmed = text;
    // Zeros go before the point, so "100.00" becomes "100." and then "100".
    trimmed.TrimRight('0');
    trimmed.TrimRight('.');
    return trimmed;
}

CString CStrUtil::GetShortText(const CString& text, int bytes)
{
    const CString rest = "...";
    // The dots count towards the limit: with 10 bytes, a longer text keeps at most 7 of its own.
    return MbLen(text) <= bytes ? text : MbLeft(text, bytes - rest.GetLength()) + rest;
}

CString CStrUtil::GetSubstringBefore(const CString& text, const char* separator)
{
    auto place = text.Find(separator);
    return place < 0 ? text : text.Left(place);
}

CString CStrUtil::GetSubstringAfter(const CString& text, const char* separator)
{
    auto place = text.Find(separator);
    return place < 0 ? CString() : text.Mid(place + CString(separator).GetLength());
}

BOOL CStrUtil::GetAttr(const CString& text, const char* name, CString& value)
{
    constexpr std::string_view Separators = "&; ";
    std::string_view rest = text;
    while (!rest.empty()) {
        // The search gives npos when only separators are left; min turns that into the whole rest,
        // which ends the loop.
        rest.remove_prefix(std::min(rest.find_first_not_of(Separators), rest.size()));
        auto equals = rest.find('=');
        if (equals == std::string_view::npos)
            return FALSE;
        auto key = rest.substr(0, equals);
        rest.remove_prefix(equals + 1);
        // A quoted value runs to the same kind of quote, so it may hold separators: 'a b' is one
        // value.
        auto isQuoted = !rest.empty() && (rest.front() == '"' || rest.front() == '\'');
        auto end = isQuoted ? rest.find(rest.front(), 1) : rest.find_first_of(Separators);
        // A value without a further separator, or without its closing quote, runs to the end of
        // the text.
        end = std::min(end, rest.size());
        auto found = isQuoted ? rest.substr(1, end - 1) : rest.substr(0, end);
        // The whole key is compared, so "id" doesn't match in "xid=1".
        if (key == name) {
            value = found;
            return TRUE;
        }
        rest.remove_prefix(std::min(end + (isQuoted ? 1 : 0), rest.size()));
    }
    return FALSE;
}

CString CNumberUtil::ConvertNumber(const CString& text, int decimals)
{
    std::string_view rest = text;
    std::string result;
    if (!rest.empty() && (rest.front() == '-' || rest.front() == '+')) {
        result += rest.front();
        rest.remove_prefix(1);
    }
    auto length = std::min(rest.find_first_not_of("0123456789,"), rest.size());
    CString whole = rest.substr(0, length);
    whole.Remove(',');
    // No digits after the sign, as in "--": the text goes back untouched.
    if (whole.IsEmpty())
        return text;
    rest.remove_prefix(length);
    std::string_view fraction;
    if (rest.starts_with('.')) {
        fraction = rest.substr(1, std::min(rest.find_first_not_of("0123456789", 1), rest.size()) - 1);
        rest.remove_prefix(fraction.size() + 1);
    }
    CString digits = fraction;
    if (decimals >= 0) {
        // Rounding comes before grouping because it can add a digit: "999.5" with no decimals
        // becomes "1000", then "1,000".
        auto rounded = FormatText("%.*f", decimals, std::strtod((whole + "." + digits).GetString(), nullptr));
        auto point = rounded.find('.');
        whole = std::string_view(rounded).substr(0, point);
        digits = point == std::string::npos ? std::string_view() : std::string_view(rounded).substr(point + 1);
    }
    for (int i = 0, count = whole.GetLength(); i < count; ++i) {
        // A comma goes where a multiple of three digits remains: of 7 digits, before those at 1
        // and 4, as in "1,234,567".
        if (i > 0 && (count - i) % 3 == 0)
            result += ',';
        result += whole[i];
    }
    if (!digits.IsEmpty())
        result += "." + digits.Std();
    return result + std::string(rest);
}

LONG CDataTypeConvert::DoubleToLong(double value)
{
    using Limits = std::numeric_limits<LONG>;
    // NaN compares false with both limits, so clamp would let it through to the cast.
    if (std::isnan(value))
        return 0;
    // Clamping precedes the cast, as converting a double outside the range of LONG is undefined.
    return static_cast<LONG>(std::clamp(std::round(value), double(Limits::min()), double(Limits::max())));
}

CString CUrlEncoder::Encode(const CString& text)
{
    std::string result;
    // Unsigned, or a byte above 127 would become a negative int and print as eight hex digits
    // instead of two.
    for (unsigned char character : text.Std()) {
        auto isPlain = (character >= '0' && character <= '9') || (character >= 'A' && character <= 'Z')
            || (character >= 'a' && character <= 'z');
        if (isPlain)
            result += static_cast<char>(character);
        else
            result += FormatText("%%%02X", int(character));
    }
    return result;
}

CString CUrlEncoder::Decode(const CString& text)
{
    std::string result;
    for (int i = 0; i < text.GetLength(); ++i) {
        auto code = text[i] == '%' ? text.Mid(i + 1, 2) : CString();
        // Both characters must be hex digits; otherwise, as with "%" near the end, the percent
        // sign is kept as text.
        if (code.GetLength() == 2 && code.SpanIncluding("0123456789abcdefABCDEF") == code) {
            result += static_cast<char>(std::strtol(code, nullptr, 16));
            i += 2;
        } else
            result += text[i] == '+' ? ' ' : text[i];
    }
    return result;
}
