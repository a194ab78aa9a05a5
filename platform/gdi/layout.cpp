/*
 * Turns a text into the measured lines that are to be drawn. The constructor does all the work in
 * a fixed order: prefix marks go first, then tabs, then the text is divided, and last the lines
 * that are too wide are shortened. Lines and mnemonic are views into m_text or m_shortened, so
 * m_text must not change once lines exist.
 */
#include "platform/gdi/layout.h"

#include "platform/text/mbcs.h"

namespace {

constexpr std::string_view Ellipsis = "...";
constexpr int TabCharacters = 8;

std::size_t FindBreak(std::string_view text, std::size_t from)
{
    return std::min(text.find_first_of("\r\n", from), text.size());
}

bool IsWide(char32_t character)
{
    return character >= 0x2E80;
}

// Punctuation that belongs to the character before it.
bool ClosesText(char32_t character)
{
    return std::u32string_view(U"，。、；：？！）」』】》〉％").find(character) != std::u32string_view::npos;
}

// Where the first line ends that is not longer than `limit` bytes: behind a blank or beside a Chinese character. 0 when
// its first word is longer.
std::size_t LastBreakWithin(std::string_view text, std::size_t limit)
{
    std::size_t best = 0;
    char32_t previous = 0;
    for (std::size_t position = 0; position <= limit && position < text.size();) {
        auto start = position;
        auto character = NextCharacter(text, position);
        // A break lies before the character at `start`. For "ab cd" and a limit of 4, the blank
        // before 'c' makes 3 the best place.
        bool canBreak = start > 0 && character != ' ' && !ClosesText(character)
            && (previous == ' ' || IsWide(previous) || IsWide(character));
        if (canBreak)
            best = start;
        previous = character;
    }
    return best;
}

}

TextLayout::TextLayout(const FontFace& face, std::string_view text, UINT format, int width)
    : m_text(text)
{
    if (!(format & DT_NOPREFIX))
        RemovePrefixes();
    if (format & DT_EXPANDTABS)
        ExpandTabs(face);
    std::string_view all = m_text;
    if (format & DT_SINGLELINE)
        m_lines.push_back({ all });
    // An empty text still gives one empty line.
    for (std::size_t start = 0; !(format & DT_SINGLELINE) && start <= all.size();) {
        auto end = FindBreak(all, start);
        auto line = all.substr(start, end - start);
        if (format & DT_WORDBREAK)
            Wrap(face, line, width, format & DT_EDITCONTROL);
        else
            m_lines.push_back({ line });
        if (end == all.size())
            break;
        // CR LF counts as one break, a lone CR or LF as one each.
        start = end + (all.substr(end, 2) == "\r\n" ? 2 : 1);
        if (start == all.size())
            break; // a closing line feed opens no further line
    }
    constexpr UINT Shortens = DT_END_ELLIPSIS | DT_WORD_ELLIPSIS | DT_PATH_ELLIPSIS;
    for (auto& line : m_lines) {
        line.width = face.Measure(line.text);
        if ((format & Shortens) && line.width > width) {
            line.text = Shorten(face, line.text, width, format);
            line.width = face.Measure(line.text);
        }
    }
}

int TextLayout::Width() const
{
    int width = 0;
    for (auto& line : m_lines)
        width = std::max(width, line.width);
    return width;
}

void TextLayout::RemovePrefixes()
{
    std::size_t marked = std::string::npos, to = 0;
    for (std::size_t from = 0; from < m_text.size(); ++from) {
        // Skips the mark and copies what follows, so "&&" leaves one '&' and a mark at the very
        // end vanishes. The last mark wins: "&Save && E&xit" becomes "Save & Exit" with the 'x' at
        // 8 marked.
        if (m_text[from] == '&' && ++from < m_text.size() && m_text[from] != '&')
            marked = to;
        if (from < m_text.size())
            m_text[to++] = m_text[from];
    }
    m_text.resize(to);
    if (marked != std::string::npos) {
        auto end = marked;
        NextCharacter(m_text, end);
        // Taken only now that the text has its final length; `end` covers all bytes of the
        // character.
        m_mnemonic = std::string_view(m_text).substr(marked, end - marked);
    }
}

void TextLayout::ExpandTabs(const FontFace& face)
{
    // Blanks up to the next stop; close enough to it for the few aligned texts there are.
    int stop = std::max(1, TabCharacters * face.Metrics().averageWidth), blank = std::max(1, face.Measure(" "));
    std::size_t lineStart = 0;
    for (std::size_t i = 0; i < m_text.size(); ++i) {
        if (m_text[i] == '\n')
            lineStart = i + 1;
        if (m_text[i] != '\t')
            continue;
        int x = face.Measure(std::string_view(m_text).substr(lineStart, i - lineStart));
        // Rounded up, so the text reaches the stop or passes it slightly. With a stop of 48, a
        // blank of 3 and x = 50, 46 are missing, which takes 16 blanks. Exactly on a stop, a whole
        // further one is added.
        auto blanks = static_cast<std::size_t>((stop - x % stop + blank - 1) / blank);
        m_text.replace(i, 1, blanks, ' ');
        // replace can move the buffer and shifts what follows, so the view would no longer hold.
        m_mnemonic = {};
        i += blanks - 1;
    }
}

void TextLayout::Wrap(const FontFace& face, std::string_view text, int width, bool breaksWords)
{
    while (true) {
        auto fitting = face.Fit(text, width);
        if (fitting == text.size())
            break;
        auto end = LastBreakWithin(text, fitting);
        if (end == 0 && breaksWords)
            end = std::max(fitting, std::size_t { 1 });
        if (end == 0)
            end = std::min(text.find(' ', fitting), text.size() - 1) + 1; // the word stays whole and sticks out
        // Moves on past UTF-8 continuation bytes, so that no character is split.
        while (end < text.size() && (text[end] & 0xC0) == 0x80)
            ++end;
        if (end >= text.size())
            break;
        auto line = text.substr(0, end);
        // Blanks at the break are not drawn or measured. A line of blanks alone becomes empty, as
        // npos + 1 is 0.
        line = line.substr(0, line.find_last_not_of(' ') + 1);
        m_lines.push_back({ line });
        text.remove_prefix(end);
    }
    m_lines.push_back({ text });
}

std::string_view TextLayout::Shorten(const FontFace& face, std::string_view text, int width, UINT format)
{
    int room = std::max(0, width - face.Measure(Ellipsis));
    std::string_view tail;
    if (format & DT_PATH_ELLIPSIS) {
        auto slash = text.find_last_of("/\\");
        // The last part of the path is kept only if it fits beside the dots. With a width of 100,
        // dots of 9 and a tail of 40, the head gets 51.
        if (slash != std::string_view::npos && face.Measure(text.substr(slash)) <= room)
            tail = text.substr(slash);
    }
    auto head = text.substr(0, face.Fit(text, room - face.Measure(tail)));
    // Each string has its own allocation, so views of earlier ones hold when the vector grows.
    m_shortened.push_back(std::make_unique<std::string>(std::string(head) + std::string(Ellipsis) + std::string(tail)));
    return *m_shortened.back();
}
