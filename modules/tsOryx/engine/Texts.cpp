/*
 * Turns text from one form into another: lists are joined or merged, form values percent-encoded
 * and decoded, document bytes brought to UTF-8. The functions keep no state between calls. The
 * readable form builds on the decoder: each field is split off, its name is checked first, and its
 * value is then either starred or decoded and converted from Big5.
 */
#include "modules/tsOryx/engine/Texts.h"

#include "platform/text/mbcs.h"
#include "platform/text/number.h"

#include <algorithm>
#include <memory>
#include <tuple>

namespace oryx {

namespace {

// Takes capitals only, as AppendUrlEncoded writes them; -1 for the rest, so "%2f" ends UrlDecode.
int HexDigitValue(char c)
{
    return c >= '0' && c <= '9' ? c - '0' : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
}

bool IsSecretField(std::string_view name)
{
    constexpr std::string_view secrets[] = { "u3", "u4", "u9", "s0", "s1", "t1" };
    return name.starts_with("ca") || std::find(std::begin(secrets), std::end(secrets), name) != std::end(secrets);
}

}

CString JoinTexts(const TSTexts& texts, char separator)
{
    std::string joined;
    for (auto& text : texts) {
        // Compares addresses, not contents, so a later text equal to the first still gets its
        // separator: "a", "", "a" give "a,,a".
        if (&text != &texts.front())
            joined += separator;
        joined += text;
    }
    return joined;
}

void AddMissing(TSTexts& list, const TSTexts& more)
{
    for (auto& text : more) {
        if (std::find(list.begin(), list.end(), text) == list.end())
            list.push_back(text);
    }
}

int CompareIntPair(int date1, int time1, int date2, int time2)
{
    return CompareIntDoublePair(date1, time1, date2, time2);
}

int CompareIntDoublePair(int date1, double time1, int date2, double time2)
{
    auto first = std::tie(date1, time1);
    auto second = std::tie(date2, time2);
    return first < second ? -1 : second < first ? 1 : 0;
}

void AppendUrlEncoded(std::string& target, std::string_view bytes)
{
    for (char c : bytes) {
        if ((c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z')) {
            target += c;
        } else if (c == ' ') {
            target += '+';
        } else {
            constexpr char digits[] = "0123456789ABCDEF";
            target += '%';
            // Without the cast a byte above 127 could be negative and index before the digits.
            target += digits[static_cast<unsigned char>(c) >> 4];
            target += digits[c & 15];
        }
    }
}

std::string UrlDecode(std::string_view text)
{
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '+') {
            decoded += ' ';
        } else if (text[i] == '%') {
            int high = i + 2 < text.size() ? HexDigitValue(text[i + 1]) : -1;
            int low = high < 0 ? -1 : HexDigitValue(text[i + 2]);
            // Also stops at "%00", so no escape puts a zero byte into the result.
            if (low < 0 || high + low == 0)
                break;
            decoded += static_cast<char>(high << 4 | low);
            i += 2;
        } else {
            decoded += text[i];
        }
    }
    return decoded;
}

CString ReadableForm(std::string_view form, bool hidesParameters)
{
    std::string readable;
    while (!form.empty()) {
        auto field = form.substr(0, form.find('&'));
        form.remove_prefix(std::min(form.size(), field.size() + 1));
        auto name = field.substr(0, field.find('='));
        // Without "=" the name is the whole field; the bound keeps substr from throwing and leaves
        // the value empty.
        auto value = field.substr(std::min(field.size(), name.size() + 1));
        bool isHidden = IsSecretField(name) || (hidesParameters && name.starts_with('p'));
        readable += readable.empty() ? "" : "&";
        (readable += name) += '=';
        readable += isHidden && !value.empty() ? "*" : FromBig5(UrlDecode(value)).Std();
    }
    return readable;
}

std::int64_t ReadInteger(std::string_view text)
{
    constexpr double Limit = 1e15;
    // Clamped before the cast, which is undefined for a double beyond 64 bits. The cast cuts
    // toward zero: -2.7 becomes -2.
    return static_cast<std::int64_t>(std::clamp(ReadNumber(text).value_or(0), -Limit, Limit));
}

CString DecodeDocument(std::string bytes)
{
    if (bytes.starts_with("\xEF\xBB\xBF"))
        return bytes.substr(3);
    auto head = CString(std::string_view(bytes).substr(0, 100)).MakeLower();
    // Without "?>" in the first 100 bytes the head becomes empty, and only the validity of the
    // bytes decides.
    head = head.Left(std::max(0, head.Find("?>")));
    bool isBig5 = head.Find("big5") >= 0 || (head.Find("utf-8") < 0 && !IsValidUtf8(bytes));
    return isBig5 ? FromBig5(bytes) : CString(std::move(bytes));
}

}
