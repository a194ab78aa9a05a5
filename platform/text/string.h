/*
 * Wraps one std::string in a text class with int positions that converts freely from and to C
 * strings and views. Small members are inline and rest on a few general ones: Left and Mid(first)
 * on the clamping Mid, single characters on one-byte views. Overloads for the different kinds of
 * text keep calls from being ambiguous, since a CString turns into a pointer as readily as into a
 * view. Format and LoadString replace the whole content, and GetBuffer opens it for writing until
 * ReleaseBuffer sets the length again.
 */
#pragma once

#include "platform/base/types.h"
#include "platform/text/format.h"

#include <compare>
#include <iosfwd>
#include <string>
#include <string_view>

// A text in UTF-8. Positions and lengths are bytes; mbcs.h counts and cuts by character.
class CString {
public:
    CString() = default;
    // Null becomes an empty text, because std::string must not be built from a null pointer.
    CString(const char* text)
        : m_text(text ? text : "")
    {
    }
    // Takes exactly that many bytes, zeros included, so the pointer must be valid for all of them
    // and the length not negative.
    CString(const char* text, int length)
        : m_text(text, static_cast<std::size_t>(length))
    {
    }
    CString(std::string_view text)
        : m_text(text)
    {
    }
    CString(std::string text)
        : m_text(std::move(text))
    {
    }
    // Explicit, so that a lone character or number doesn't silently become a text.
    explicit CString(char character, int count = 1)
        : m_text(static_cast<std::size_t>(count), character)
    {
    }

    // The pointer and the view below hold only until the text is changed or destroyed.
    operator const char*() const { return m_text.c_str(); }
    operator std::string_view() const { return m_text; }
    const std::string& Std() const { return m_text; }
    const char* GetString() const { return m_text.c_str(); }

    // Narrowed to int like the other positions, so texts must stay below 2 GB.
    int GetLength() const { return static_cast<int>(m_text.size()); }
    bool IsEmpty() const { return m_text.empty(); }
    void Empty() { m_text.clear(); }
    // at() throws std::out_of_range behind the end, and for a negative index too, as that turns
    // into a huge unsigned one.
    char GetAt(int index) const { return m_text.at(index); }
    void SetAt(int index, char character) { m_text.at(index) = character; }
    // The position just behind the end reads as zero, as in a C string, so text[0] works on an
    // empty text. Further out GetAt throws.
    char operator[](int index) const { return index == GetLength() ? '\0' : GetAt(index); }

    CString& operator+=(std::string_view text) { return m_text += text, *this; }
    // A CString converts to a view and to a pointer equally well; without this overload += between
    // two of them would be ambiguous.
    CString& operator+=(const CString& text) { return m_text += text.m_text, *this; }
    // Null adds nothing.
    CString& operator+=(const char* text) { return m_text += text ? text : "", *this; }
    CString& operator+=(char character) { return m_text += character, *this; }
    void Append(std::string_view text) { m_text += text; }

    // Ordered by bytes; NoCase folds ASCII letters only.
    int Compare(std::string_view other) const { return m_text.compare(other); }
    int CompareNoCase(std::string_view other) const;

    CString Left(int count) const { return Mid(0, count); }
    CString Right(int count) const;
    // The full length is more than can be left behind first; the other Mid cuts it down.
    CString Mid(int first) const { return Mid(first, GetLength()); }
    CString Mid(int first, int count) const;
    CString SpanIncluding(std::string_view characters) const;
    CString SpanExcluding(std::string_view characters) const;

    // -1 when not found.
    int Find(std::string_view text, int start = 0) const;
    // Looks for a single byte, so it can find ASCII characters but no longer ones.
    int Find(char character, int start = 0) const { return Find(std::string_view(&character, 1), start); }
    int ReverseFind(char character) const;
    int FindOneOf(std::string_view characters) const;

    // The number of places changed.
    int Replace(std::string_view old, std::string_view replacement);
    int Replace(char old, char replacement);
    int Remove(char character);
    int Insert(int index, std::string_view text);
    int Delete(int index, int count = 1);

    // Changes the text itself, unlike Left and Mid, and returns it so that calls can be chained.
    CString& Trim() { return TrimLeft(), TrimRight(); }
    CString& Trim(std::string_view characters) { return TrimLeft(characters), TrimRight(characters); }
    CString& TrimLeft(std::string_view characters = Blanks);
    CString& TrimRight(std::string_view characters = Blanks);
    CString& TrimLeft(char character) { return TrimLeft(std::string_view(&character, 1)); }
    CString& TrimRight(char character) { return TrimRight(std::string_view(&character, 1)); }

    // ASCII letters only.
    CString& MakeLower();
    CString& MakeUpper();

    // The next non-empty piece between the separators; start moves behind it and becomes -1 at the end.
    CString Tokenize(std::string_view separators, int& start) const;

    // The new text is complete before it replaces the old one, so this text may be among its own
    // arguments.
    template <class... Arguments> void Format(const char* format, const Arguments&... arguments)
    {
        m_text = FormatText(std::string_view(format), arguments...);
    }
    template <class... Arguments> void Format(UINT formatId, const Arguments&... arguments)
    {
        // The format is loaded into a text of its own, which leaves m_text intact while the
        // arguments are read.
        CString format;
        format.LoadString(formatId);
        m_text = FormatText(std::string_view(format.m_text), arguments...);
    }
    template <class... Arguments> void AppendFormat(const char* format, const Arguments&... arguments)
    {
        m_text += FormatText(std::string_view(format), arguments...);
    }

    // The resource text of that number; FALSE and empty when there is none.
    BOOL LoadString(UINT id);

    // A buffer of at least that length that the caller fills; ReleaseBuffer takes the text up to its zero.
    char* GetBuffer(int minimumLength = 0);
    // Needed after writing into GetBuffer: until then the length is that of the buffer, with the
    // zeros behind the written text.
    void ReleaseBuffer(int length = -1);

    // The left side is taken by value and extended, so the operand itself stays as it was.
    friend CString operator+(CString left, const CString& right) { return left += right; }
    friend CString operator+(CString left, const char* right) { return left += right; }
    friend CString operator+(CString left, std::string_view right) { return left += right; }
    // A std::string could become a CString or a view here; the cast picks the view.
    friend CString operator+(CString left, const std::string& right) { return left += std::string_view(right); }
    friend CString operator+(CString left, char right) { return left += right; }
    friend CString operator+(const char* left, const CString& right) { return CString(left) += right; }
    friend CString operator+(char left, const CString& right) { return CString(left) += right; }

    friend bool operator==(const CString& left, const CString& right) { return left.m_text == right.m_text; }
    // Null equals an empty text, in line with the constructor.
    friend bool operator==(const CString& left, const char* right) { return left.m_text == (right ? right : ""); }
    friend bool operator==(const CString& left, std::string_view right) { return left.m_text == right; }
    friend bool operator==(const CString& left, const std::string& right) { return left.m_text == right; }
    // Bytes compare as unsigned values, which for UTF-8 is also the order of code points.
    friend std::strong_ordering operator<=>(const CString& left, const CString& right)
    {
        return left.m_text <=> right.m_text;
    }
    // Without them std::less<>, std::greater<> and std::ranges::less take texts for pointers and compare addresses.
    friend bool operator<(const CString& left, const CString& right) { return left.m_text < right.m_text; }
    friend bool operator>(const CString& left, const CString& right) { return left.m_text > right.m_text; }
    friend std::strong_ordering operator<=>(const CString& left, const char* right)
    {
        return left.m_text <=> std::string_view(right ? right : "");
    }
    friend std::ostream& operator<<(std::ostream& stream, const CString& text);

private:
    // ASCII only. The wide space U+3000 is not among them, so ToPlainNumber narrows its text
    // before it trims.
    static constexpr std::string_view Blanks = " \t\r\n\v\f";

    // May hold zeros inside; a reader of the C string stops at the first, while GetLength counts
    // on.
    std::string m_text;
};

// The resource text of that number; empty when there is none.
inline CString GetString(UINT id)
{
    CString text;
    text.LoadString(id);
    return text;
}

// Hashes the same std::string that == compares, so equal texts get equal hashes in unordered
// containers.
template <> struct std::hash<CString> {
    std::size_t operator()(const CString& text) const noexcept { return std::hash<std::string> {}(text.Std()); }
};
