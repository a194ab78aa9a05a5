/*
 * Searches, cuts and edits the std::string inside CString, counting in bytes. Positions outside
 * the text are clamped, ignored or answered with -1 instead of throwing. Cutting and searching
 * leave the object alone and return new values, while trimming, replacing, inserting, deleting and
 * changing case work in place. Bytes of multi-byte characters pass through the case functions
 * unchanged.
 */
#include "platform/text/string.h"

#include <algorithm>
#include <cstring>
#include <ostream>

namespace {

char ToLower(char c)
{
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}
char ToUpper(char c)
{
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - ('a' - 'A')) : c;
}

int ToIndex(std::size_t position)
{
    return position == std::string::npos ? -1 : static_cast<int>(position);
}

}

int CString::CompareNoCase(std::string_view other) const
{
    auto common = std::min(m_text.size(), other.size());
    for (std::size_t i = 0; i < common; ++i) {
        // Compared unsigned, so bytes from 0x80 sort behind ASCII even where char is signed.
        auto a = static_cast<unsigned char>(ToLower(m_text[i]));
        auto b = static_cast<unsigned char>(ToLower(other[i]));
        if (a != b)
            return a < b ? -1 : 1;
    }
    return m_text.size() == other.size() ? 0 : m_text.size() < other.size() ? -1 : 1;
}

CString CString::Right(int count) const
{
    count = std::clamp(count, 0, GetLength());
    return Mid(GetLength() - count, count);
}

CString CString::Mid(int first, int count) const
{
    first = std::clamp(first, 0, GetLength());
    // Must follow the clamping of first, since it depends on what is left behind it: Mid(2, 99) of
    // "2330" becomes first 2, count 2 and gives "30".
    count = std::clamp(count, 0, GetLength() - first);
    return std::string_view(m_text).substr(static_cast<std::size_t>(first), static_cast<std::size_t>(count));
}

CString CString::SpanIncluding(std::string_view characters) const
{
    // When no other character follows, find_first_not_of gives npos and substr takes the whole
    // text.
    return std::string_view(m_text).substr(0, m_text.find_first_not_of(characters));
}

CString CString::SpanExcluding(std::string_view characters) const
{
    return std::string_view(m_text).substr(0, m_text.find_first_of(characters));
}

int CString::Find(std::string_view text, int start) const
{
    // A start equal to the length still goes on; only an empty text can be found there.
    if (start > GetLength())
        return -1;
    return ToIndex(m_text.find(text, static_cast<std::size_t>(std::max(start, 0))));
}

int CString::ReverseFind(char character) const
{
    return ToIndex(m_text.rfind(character));
}

int CString::FindOneOf(std::string_view characters) const
{
    return ToIndex(m_text.find_first_of(characters));
}

int CString::Replace(std::string_view old, std::string_view replacement)
{
    // An empty text is found at each position without moving the search on, so the loop below
    // would not end.
    if (old.empty())
        return 0;

    std::string result;
    int count = 0;
    std::size_t from = 0;
    // The search runs over the unchanged text and goes on behind the match, so replacements are
    // not searched again: "e" to "ee" doubles each letter once. As m_text is assigned only
    // afterwards, both arguments may point into it.
    for (auto at = m_text.find(old); at != std::string::npos; at = m_text.find(old, from)) {
        result.append(m_text, from, at - from).append(replacement);
        from = at + old.size();
        ++count;
    }
    if (count > 0)
        m_text = result.append(m_text, from);
    return count;
}

int CString::Replace(char old, char replacement)
{
    return Replace(std::string_view(&old, 1), std::string_view(&replacement, 1));
}

int CString::Remove(char character)
{
    return static_cast<int>(std::erase(m_text, character));
}

int CString::Insert(int index, std::string_view text)
{
    m_text.insert(static_cast<std::size_t>(std::clamp(index, 0, GetLength())), text);
    return GetLength();
}

int CString::Delete(int index, int count)
{
    // An index outside the text changes nothing; a count that reaches too far is cut at the end by
    // erase.
    if (index >= 0 && index < GetLength() && count > 0)
        m_text.erase(static_cast<std::size_t>(index), static_cast<std::size_t>(count));
    return GetLength();
}

CString& CString::TrimLeft(std::string_view characters)
{
    // A text of nothing but these characters gives npos, and erase then empties it.
    m_text.erase(0, m_text.find_first_not_of(characters));
    return *this;
}

CString& CString::TrimRight(std::string_view characters)
{
    // With nothing to keep, npos + 1 wraps to 0 and the whole text goes.
    m_text.erase(m_text.find_last_not_of(characters) + 1);
    return *this;
}

CString& CString::MakeLower()
{
    std::transform(m_text.begin(), m_text.end(), m_text.begin(), ToLower);
    return *this;
}

CString& CString::MakeUpper()
{
    std::transform(m_text.begin(), m_text.end(), m_text.begin(), ToUpper);
    return *this;
}

CString CString::Tokenize(std::string_view separators, int& start) const
{
    auto first = start < 0 ? std::string::npos : m_text.find_first_not_of(separators, static_cast<std::size_t>(start));
    if (first == std::string::npos) {
        start = -1;
        return {};
    }
    auto last = std::min(m_text.find_first_of(separators, first), m_text.size());
    // Steps over the one separator that ended the piece. A last piece leaves start at the length,
    // not at -1, so a loop that tests for -1 still handles it: for "a,b" start goes 0, 2, 3, -1.
    start = static_cast<int>(last) + (last < m_text.size() ? 1 : 0);
    return std::string_view(m_text).substr(first, last - first);
}

char* CString::GetBuffer(int minimumLength)
{
    // The buffer only grows, filled with zeros; a longer text keeps its length.
    if (minimumLength > GetLength())
        m_text.resize(static_cast<std::size_t>(minimumLength));
    return m_text.data();
}

void CString::ReleaseBuffer(int length)
{
    // A negative length means up to the first zero. A given length can shorten the text but not
    // lengthen it.
    auto end = length < 0 ? std::strlen(m_text.c_str()) : static_cast<std::size_t>(length);
    m_text.resize(std::min(end, m_text.size()));
}

std::ostream& operator<<(std::ostream& stream, const CString& text)
{
    return stream << text.m_text;
}
