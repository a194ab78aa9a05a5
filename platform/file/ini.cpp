/*
 * Keeps settings as [section] heads with key=value lines below them. An IniFile holds the text as
 * a list of lines and works by line numbers, so a change touches only the lines it concerns and
 * comments and order stay. Readers share one parsed file through ReadIniFile for as long as its
 * stamp stays the same. A writer locks the path, reads the file anew, changes the lines and saves
 * them all.
 */
#include "platform/file/ini.h"

#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/file/stamp.h"
#include "platform/text/mbcs.h"

#include <charconv>
#include <memory>
#include <mutex>
#include <vector>

namespace {

constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF";

CString Trimmed(std::string_view text)
{
    return CString(text).Trim();
}

// "&#128200;" back to its character, where Big5 has none; other references are the text's own.
CString DecodeReferences(const CString& text)
{
    std::string result;
    std::string_view rest = text;
    // Where no reference of ours follows, only "&#" is copied and the search goes on behind it. So
    // "&#65;" stays, as Big5 has that letter, and so does a number without ";" or too big for 32
    // bits.
    for (auto at = rest.find("&#"); at != std::string_view::npos; at = rest.find("&#")) {
        result += rest.substr(0, at);
        rest.remove_prefix(at);
        std::uint32_t number = 0;
        auto [end, error] = std::from_chars(rest.data() + 2, rest.data() + rest.size(), number);
        std::string character;
        AppendCharacter(character, number);
        bool isOurs
            = error == std::errc() && end != rest.data() + rest.size() && *end == ';' && !ToBig5Exact(character);
        result += isOurs ? character : "&#";
        rest.remove_prefix(isOurs ? static_cast<std::size_t>(end + 1 - rest.data()) : 2);
    }
    return result.append(rest);
}

class IniFile {
public:
    explicit IniFile(std::string_view path)
    {
        auto content = ReadWholeFile(path);
        // A missing file counts as readable, so that Save may create it. One that is there but
        // can't be read must not be written over with an empty list.
        m_isReadable = content || !PathFileExists(path);
        if (!content)
            return;
        if (content->find('\0') != std::string::npos) {
            PutFileAside(path, "it holds zero bytes");
            return;
        }
        m_isUtf8 = content->starts_with(Utf8Mark);
        CString text = m_isUtf8 ? CString(std::string_view(*content).substr(Utf8Mark.size())) : FromBig5(*content);
        std::string_view rest = text;
        while (!rest.empty()) {
            auto end = std::min(rest.find('\n'), rest.size());
            m_lines.push_back(CString(rest.substr(0, end)).TrimRight("\r"));
            rest.remove_prefix(std::min(end + 1, rest.size()));
        }
    }

    bool IsReadable() const { return m_isReadable; }

    bool Save(std::string_view path) const
    {
        if (!m_isReadable)
            return false;
        std::string text;
        for (auto& line : m_lines)
            text.append(line).append("\r\n");
        return WriteWholeFile(path, m_isUtf8 ? std::string(Utf8Mark) + text : ToBig5(text));
    }

    // Where its lines stand, without its head; both -1 when it is missing.
    struct Section {
        int first = -1;
        int end = -1;
    };
    Section FindSection(std::string_view name) const
    {
        Section result;
        for (int i = 0; i < std::ssize(m_lines); ++i) {
            auto line = Trimmed(Line(i));
            if (line.Left(1) != "[")
                continue;
            if (result.first >= 0) {
                result.end = i;
                return result;
            }
            if (Trimmed(line.Mid(1).SpanExcluding("]")).CompareNoCase(Trimmed(name)) == 0)
                result.first = i + 1;
        }
        if (result.first >= 0)
            result.end = static_cast<int>(m_lines.size());
        return result;
    }

    // For a missing section both ends are -1, so the loop doesn't run and callers needn't test the
    // section first.
    int FindKey(Section section, std::string_view key) const
    {
        for (int i = section.first; i < section.end; ++i) {
            auto line = Trimmed(Line(i));
            auto equals = line.Find('=');
            if (equals >= 0 && line[0] != ';' && Trimmed(line.Left(equals)).CompareNoCase(Trimmed(key)) == 0)
                return i;
        }
        return -1;
    }

    CString GetValue(int at) const
    {
        auto& line = Line(at);
        auto value = Trimmed(line.Mid(line.Find('=') + 1));
        auto last = value.GetLength() - 1;
        // A lone quote has last 0 and an empty value -1; both stay as they are. For "ab" in its
        // quotes last is 3, and Mid(1, 2) leaves ab.
        if (last > 0 && (value[0] == '"' || value[0] == '\'') && value[last] == value[0])
            value = value.Mid(1, last - 1);
        return DecodeReferences(value);
    }

    void Set(std::string_view sectionName, const CString& key, const CString& text)
    {
        auto section = FindSection(sectionName);
        // A new section goes to the end of the file. Its first and end both stand behind its head,
        // so that FindKey finds nothing and the line is inserted there.
        if (section.first < 0) {
            m_lines.push_back("[" + CString(sectionName) + "]");
            section.first = section.end = static_cast<int>(m_lines.size());
        }
        auto line = key + "=" + text;
        auto at = FindKey(section, key);
        if (at >= 0) {
            m_lines[at] = line;
            return;
        }
        // Before the empty lines that part it from the next section.
        auto end = section.end;
        while (end > section.first && Trimmed(Line(end - 1)).IsEmpty())
            --end;
        m_lines.insert(m_lines.begin() + end, line);
    }

    void Remove(int first, int end) { m_lines.erase(m_lines.begin() + first, m_lines.begin() + end); }

private:
    const CString& Line(int at) const { return m_lines[at]; }

    std::vector<CString> m_lines;
    bool m_isUtf8 = false;
    bool m_isReadable = true; // else it must not be replaced
};

// The last one stays known: a start asks the same file for dozens of values, and each reading of it may take long.
std::shared_ptr<const IniFile> ReadIniFile(std::string_view path)
{
    struct Known {
        CString path;
        FileStamp stamp;
        std::shared_ptr<const IniFile> file;
    };
    static auto* lock = new std::mutex;
    static auto* known = new Known;
    CString native = ToNativePath(path);
    auto stamp = FileStamp::Of(native); // before reading: a change in between is read again
    {
        std::lock_guard guard(*lock);
        if (known->file && known->path == native && known->stamp == stamp)
            return known->file;
    }
    // Read without the lock, so that a slow disk doesn't hold up threads whose file is known. Two
    // threads may then read the same file; each keeps its own through the shared pointer.
    auto file = std::make_shared<const IniFile>(native);
    std::lock_guard guard(*lock);
    if (file->IsReadable()) // else it may be in a moment
        *known = { native, stamp, file };
    return file;
}

// A line break or quotes at the ends would not come back.
CString ToStoredValue(const char* text)
{
    CString value(text);
    value.Remove('\r');
    value.Replace('\n', ' ');
    // GetValue trims blanks and drops one pair of quotes. Text that begins with a quote therefore
    // gets another pair: 'a' is stored as "'a'" and comes back whole.
    bool needsQuotes = value != Trimmed(value) || value.Left(1) == "\"" || value.Left(1) == "'";
    return needsQuotes ? "\"" + value + "\"" : value;
}

}

CString GetPrivateProfileString(
    std::string_view section, std::string_view key, std::string_view defaultText, std::string_view path)
{
    auto file = ReadIniFile(path);
    auto at = file->FindKey(file->FindSection(section), key);
    return at < 0 ? CString(defaultText) : file->GetValue(at);
}

UINT GetPrivateProfileInt(std::string_view section, std::string_view key, int defaultValue, std::string_view path)
{
    // An empty value gives the default too. Other text is read up to the first character that
    // doesn't belong to a number: "12px" gives 12, "abc" 0, and "-1" wraps to the largest UINT.
    auto text = GetPrivateProfileString(section, key, "", path);
    return text.IsEmpty() ? static_cast<UINT>(defaultValue) : static_cast<UINT>(std::strtoll(text, nullptr, 10));
}

BOOL WritePrivateProfileString(std::string_view section, const char* key, const char* text, std::string_view path)
{
    // Taken before the file is read, else a change that another process saves in between would be
    // lost.
    FileLock lock(path);
    IniFile file(path);
    if (key && text) {
        file.Set(section, key, ToStoredValue(text));
        return file.Save(path);
    }
    auto found = file.FindSection(section);
    // For a whole section its first line tells whether it is there. Removing what is missing
    // counts as done and writes nothing.
    auto at = key ? file.FindKey(found, key) : found.first;
    if (at < 0)
        return TRUE;
    // The head stands one line before first and goes with its section.
    if (key)
        file.Remove(at, at + 1);
    else
        file.Remove(found.first - 1, found.end);
    return file.Save(path);
}

CString GetSiteSetting(std::string_view key, std::string_view defaultText)
{
    return GetPrivateProfileString("Site", key, defaultText, FindInstalledFile("qo.ini"));
}
