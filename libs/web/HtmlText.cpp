/*
 * Turns the HTML of simple pages into plain text and lists of links without building a document
 * tree. ReadHtml cuts a page into tags and text in one pass and hands them to two callbacks; these
 * feed a TextBuilder, which folds white space, decodes entities and places line breaks. The
 * scanning works on views into the caller's text, which must stay alive until the call returns.
 * Broken markup raises no error: a missing end mostly means that the rest of the text is taken or
 * dropped. DecodeHtml stands apart and turns a page's raw bytes into text.
 */
#include "libs/web/HtmlText.h"

#include "libs/web/HtmlEntities.h"
#include "platform/text/mbcs.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <set>

namespace {

// Folds ASCII letters only, so bytes of multi-byte characters are compared as they are. Different
// lengths are never equal; a caller that wants to match a beginning cuts the text first.
bool EqualsNoCase(std::string_view a, std::string_view b)
{
    return std::ranges::equal(a, b,
        [](char x, char y) { return (x >= 'A' && x <= 'Z' ? x + 32 : x) == (y >= 'A' && y <= 'Z' ? y + 32 : y); });
}

bool ContainsName(std::span<const std::string_view> names, std::string_view name)
{
    return std::ranges::any_of(names, [&](std::string_view each) { return EqualsNoCase(each, name); });
}

// "&amp;" at the front of the text; the character and how long its name was.
std::pair<std::string, std::size_t> ReadEntity(std::string_view text)
{
    constexpr std::size_t LongestName = 10;
    constexpr char32_t NoBreakSpace = 0xa0;
    // The semicolon must be among the first ten bytes, and "&;" has no name. Otherwise just the
    // ampersand is used up and what follows is read as ordinary text, so "a & b" stays whole.
    auto end = text.substr(0, LongestName).find(';');
    if (end == text.npos || end < 2)
        return { "&", 1 };
    auto name = text.substr(1, end - 1);
    std::string character;
    if (name.front() != '#') {
        auto known = CharacterOfEntity(name);
        if (!known)
            return { "&", 1 };
        AppendCharacter(character, known == NoBreakSpace ? ' ' : known);
        return { character, end + 1 };
    }
    bool isHex = name.size() > 1 && (name[1] == 'x' || name[1] == 'X');
    auto digits = name.substr(isHex ? 2 : 1);
    unsigned code = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), code, isHex ? 16 : 10);
    // Control characters and numbers beyond Unicode give an empty text, but the whole reference is
    // still used up. "&#x41;" has the digits "41", read as hex: 65, the letter A.
    if (code >= ' ' && code < 0x110000)
        AppendCharacter(character, CharacterOfNumber(code));
    return { character, end + 1 };
}

std::size_t FindEndTag(std::string_view html, std::string_view name)
{
    for (auto at = html.find("</"); at != html.npos; at = html.find("</", at + 1)) {
        if (EqualsNoCase(html.substr(at + 2, name.size()), name))
            return at;
    }
    // Without an end tag the element reaches to the end of the page.
    return html.size();
}

// "<30%" and "<NT$5" are text.
bool BeginsTag(std::string_view html)
{
    if (html.size() < 2 || html.front() != '<')
        return false;
    auto isLetter = [](char each) { return (each >= 'a' && each <= 'z') || (each >= 'A' && each <= 'Z'); };
    auto isOfName = [&](char each) {
        return isLetter(each) || (each >= '0' && each <= '9') || std::string_view("-_:.").find(each) != html.npos;
    };
    if (!isLetter(html[1]))
        return html[1] == '/' || html[1] == '!' || html[1] == '?';
    // The name must be followed by white space, a slash, ">" or the end of the text. In "<NT$5"
    // the name stops at "$", so it begins no tag.
    auto end = std::ranges::find_if_not(html.substr(2), isOfName);
    return end == html.end() || std::string_view(" \t\r\n/>").find(*end) != html.npos;
}

std::size_t FindTag(std::string_view html)
{
    auto at = html.find('<');
    while (at != html.npos && !BeginsTag(html.substr(at)))
        at = html.find('<', at + 1);
    return at;
}

// Goes over a page: tags with their names, and the text between them.
template <class OnTag, class OnText> void ReadHtml(std::string_view html, OnTag onTag, OnText onText)
{
    static constexpr std::array<std::string_view, 3> Hidden { "script", "style", "title" };
    while (!html.empty()) {
        if (!BeginsTag(html)) {
            // The front is no tag here, so FindTag finds a later place or none and the text is
            // never empty. The loop relies on that to move on.
            auto text = html.substr(0, FindTag(html));
            onText(text);
            html.remove_prefix(text.size());
            continue;
        }
        if (html.starts_with("<!--")) {
            auto end = html.find("-->");
            html.remove_prefix(end == html.npos ? html.size() : end + 3);
            continue;
        }
        auto tag = html.substr(1, html.find('>') == html.npos ? html.npos : html.find('>') - 1);
        // Two more than the tag for its angle brackets. A tag that is never closed takes the rest
        // of the page, hence the limit.
        html.remove_prefix(std::min(html.size(), tag.size() + 2));
        bool isEnd = tag.starts_with('/');
        if (isEnd)
            tag.remove_prefix(1);
        auto name = tag.substr(0, tag.find_first_of(" \t\r\n/"));
        // Jumps to the end tag without looking for tags between, as a script may well contain "<".
        // The end tag itself is read in the next round.
        if (!isEnd && ContainsName(Hidden, name))
            html.remove_prefix(FindEndTag(html, name));
        else
            onTag(name, isEnd, tag);
    }
}

// Collects text as a reader would see it. White space is only noted as due and written before the
// next character, so runs become one space and none is left at the end of a line.
class TextBuilder {
public:
    void Add(std::string_view text)
    {
        while (!text.empty()) {
            char first = text.front();
            if (first == '&') {
                auto [character, length] = ReadEntity(text);
                // Appended past the white space check, so two "&nbsp;" in a row stay two spaces.
                Append(character);
                text.remove_prefix(length);
                continue;
            }
            bool isSpace = first == ' ' || first == '\n' || first == '\r' || first == '\t';
            if (isSpace && m_keepsSpaces)
                m_text += first == '\r' ? "" : std::string(1, first);
            else if (isSpace)
                m_isSpaceDue = !m_text.empty() && m_text.back() != '\n' && m_text.back() != '\t';
            else
                Append({ &first, 1 });
            text.remove_prefix(1);
        }
    }

    void KeepSpaces(bool keeps) { m_keepsSpaces = keeps; }
    // Ends the line and leaves `empty` blank lines, counting the breaks that are there: after
    // "a\n" EndLine(1) adds one more. So an end tag followed by a start tag doesn't double the
    // gap. The tab behind a row's last cell is dropped, and nothing is added before the first
    // text.
    void EndLine(int empty = 0)
    {
        m_isSpaceDue = false;
        while (!m_text.empty() && m_text.back() == '\t')
            m_text.pop_back();
        if (m_text.empty())
            return;
        std::size_t wanted = static_cast<std::size_t>(empty) + 1, breaks = 0;
        while (breaks < std::min(wanted, m_text.size()) && m_text[m_text.size() - 1 - breaks] == '\n')
            ++breaks;
        m_text.append(wanted - breaks, '\n');
    }
    void BreakLine() { m_isSpaceDue = false, m_text += '\n'; }
    void EndCell() { m_isSpaceDue = false, m_text += '\t'; }
    void Append(std::string_view text)
    {
        if (std::exchange(m_isSpaceDue, false))
            m_text += ' ';
        m_text += text;
    }

    std::string Take()
    {
        while (!m_text.empty() && (m_text.back() == '\n' || m_text.back() == '\t'))
            m_text.pop_back();
        return std::move(m_text);
    }

private:
    std::string m_text;
    bool m_isSpaceDue = false;
    bool m_keepsSpaces = false;
};

// Looks at the word before each "=" and compares it whole, so "data-href" isn't taken for "href".
// The value runs to its closing quote or, unquoted, to white space. Its entities are decoded:
// "a=1&amp;b=2" gives "a=1&b=2".
std::string AttributeOf(std::string_view tag, std::string_view name)
{
    std::size_t start = 0; // behind the last "="
    for (auto at = tag.find('='); at != tag.npos; start = at + 1, at = tag.find('=', start)) {
        auto before = tag.substr(start, at - start);
        auto space = before.find_last_of(" \t\r\n");
        if (space == before.npos || !EqualsNoCase(before.substr(space + 1), name))
            continue;
        auto value = tag.substr(at + 1);
        char quote = value.empty() ? ' ' : value.front();
        bool isQuoted = quote == '"' || quote == '\'';
        value
            = isQuoted ? value.substr(1, value.substr(1).find(quote)) : value.substr(0, value.find_first_of(" \t\r\n"));
        TextBuilder text;
        text.Add(value);
        return text.Take();
    }
    return {};
}

}

CString TextOfHtml(std::string_view html)
{
    static constexpr std::array<std::string_view, 8> Paragraphs { "p", "h1", "h2", "h3", "h4", "table", "ul", "ol" };
    static constexpr std::array<std::string_view, 7> Lines { "div", "tr", "li", "center", "hr", "body", "pre" };
    TextBuilder text;
    bool beginsLines = false;
    ReadHtml(
        html,
        [&](std::string_view name, bool isEnd, std::string_view) {
            if (EqualsNoCase(name, "br"))
                text.BreakLine();
            else if (isEnd && (EqualsNoCase(name, "td") || EqualsNoCase(name, "th")))
                text.EndCell();
            else if (ContainsName(Paragraphs, name))
                text.EndLine(1);
            else if (ContainsName(Lines, name))
                text.EndLine();
            // After EndLine above, so that the bullet begins a line of its own.
            if (!isEnd && EqualsNoCase(name, "li"))
                text.Append("• ");
            if (EqualsNoCase(name, "pre")) {
                text.KeepSpaces(!isEnd);
                beginsLines = !isEnd;
            }
        },
        [&](std::string_view part) {
            if (std::exchange(beginsLines, false)) // the break behind the tag isn't shown
                part.remove_prefix(part.starts_with("\r\n") ? 2 : part.starts_with('\n') ? 1 : 0);
            text.Add(part);
        });
    return text.Take();
}

CString TextWithAddresses(std::string_view html)
{
    auto text = TextOfHtml(html);
    std::set<CString> shown;
    for (auto& link : LinksOfHtml(html)) {
        // Only addresses with a scheme and "://" are listed. The insertion comes last, so an
        // address skipped because its own link shows it can still be listed for a later link with
        // other words.
        if (link.address.Find("://") > 0 && link.text.Find(link.address) < 0 && shown.insert(link.address).second)
            text += "\n" + link.text + ": " + link.address;
    }
    return text;
}

bool HasTags(std::string_view text)
{
    return FindTag(text) != text.npos;
}

CString TextOfTag(std::string_view html, std::string_view tag)
{
    // The head is read too: a page's title stands there.
    for (std::size_t at = html.find('<'); at != html.npos; at = html.find('<', at + 1)) {
        auto rest = html.substr(at + 1);
        // The character behind the name is checked so that "b" doesn't match "body"; the size is
        // checked before it to keep the index within the text.
        if (!EqualsNoCase(rest.substr(0, tag.size()), tag) || rest.size() <= tag.size()
            || (rest[tag.size()] != '>' && rest[tag.size()] != ' '))
            continue;
        auto start = rest.find('>');
        if (start == rest.npos)
            return {};
        rest.remove_prefix(start + 1);
        return TextOfHtml(rest.substr(0, FindEndTag(rest, tag)));
    }
    return {};
}

std::vector<HtmlLink> LinksOfHtml(std::string_view html)
{
    std::vector<HtmlLink> links;
    TextBuilder text;
    std::string address;
    ReadHtml(
        html,
        [&](std::string_view name, bool isEnd, std::string_view tag) {
            if (!EqualsNoCase(name, "a"))
                return;
            // Each start or end of a link empties the builder: at a start this drops the words
            // before the link, at an end it yields the link's own.
            auto shown = text.Take();
            text = {};
            // Taking the address out clears it, so a second end tag adds no link. An anchor
            // without "href" adds none either.
            if (isEnd && !address.empty())
                links.push_back({ shown, std::exchange(address, {}) });
            else if (!isEnd)
                address = AttributeOf(tag, "href");
        },
        [&](std::string_view part) { text.Add(part); });
    return links;
}

CString DecodeHtml(std::string_view bytes, std::string_view contentType)
{
    constexpr std::size_t HeadSize = 1024;
    auto names = std::string(contentType) + std::string(bytes.substr(0, HeadSize));
    std::ranges::transform(names, names.begin(),
        [](char each) { return each >= 'A' && each <= 'Z' ? static_cast<char>(each + 32) : each; });
    // The name may stand in the content type or in the first 1024 bytes, and it decides before the
    // bytes are tested for UTF-8. Only the lowered copy is searched; the page keeps its letters.
    if (names.find("gb2312") != names.npos || names.find("gbk") != names.npos)
        return FromGbk(bytes);
    return IsValidUtf8(bytes) ? CString(bytes) : FromBig5(bytes);
}
